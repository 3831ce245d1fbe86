#include "ui/hud/kill_feed.h"

#include "battle/state/battle_events.h"
#include "battle/state/weapon_titles.h"
#include "content/teams.h"
#include "ui/hud/hud_sprites.h"
#include "ui/palette.h"

#include <algorithm>

namespace lumivex::hud {

using eng::Align;

namespace {

constexpr int kMaxName = 64; // The host of a room chooses the names of its bots.
constexpr float kRowSeconds = 7.5f, kBannerSeconds = 2.2f, kPopSeconds = 0.16f, kPopScale = 1.16f;
/// From the top of the panel.
constexpr float kFirstRow = 270, kRowStep = 28, kRowHeight = 25;
constexpr Color kLocalSide{0.32f, 0.86f, 1}, kOtherSide{1, 0.5f, 0.3f};
constexpr std::string_view kFirstMedal = "ui/ingamef/skin_ingame_kill_icon1.tga";

std::string_view MedalPath(const KillBannerEvent& kill) {
    if (kill.IsRevenge) return "ui/ingamef/skin_ingame_kill_fuchou.tga";
    if (kill.Streak <= 1) return kFirstMedal;
    return kill.Streak == 2 ? "ui/ingamef/skin_ingame_kill_icon2.tga"
                            : "ui/ingamef/skin_ingame_kill_icon3.tga";
}

} // namespace

void KillFeed::Build(eng::Object& panel) {
    for (int i = 0; i < kRows; ++i) {
        Row& row = _rows[i];
        const Placement placement =
            At(kTopRight, {-8, -kFirstRow - kRowStep * static_cast<float>(i)}, {236, kRowHeight}, kTopRight);
        row.Root = ObjectOf(Hidden(
            AddSliced(eng::format("KF_Row_{0}", i), &panel, placement, kWhite, GetV48KillFeedPillSprite())));
        row.Killer = AddText("Killer", row.Root, {0.03f, 0.06f, 0.43f, 0.94f}, "",
                             {.Size = 11, .Align = Align::MiddleRight, .FitMin = 8, .FitMax = 11});
        row.WeaponIcon = AddHudIcon("WIcon", row.Root, {0.445f, 0.12f, 0.585f, 0.88f}, nullptr);
        row.Victim = AddText("Victim", row.Root, {0.6f, 0.06f, 0.97f, 0.94f}, "",
                             {.Size = 11, .Align = Align::MiddleLeft, .FitMin = 8, .FitMax = 11});
    }
}

void KillFeed::AdoptLayout(float panelHeight, float clusterScale, bool hasWheel) {
    constexpr float kLastRowEnd = kFirstRow + (kRows - 1) * kRowStep + kRowHeight;
    // The upper edges of the two highest skill buttons, from the bottom.
    constexpr float kSkillBelowRadar = 442, kSkillBesideRadar = 526;
    glm::vec2 first{-8, kFirstRow};
    float step = kRowStep;
    // On a phone the rows would cover a skill.
    if (panelHeight - kSkillBelowRadar * clusterScale < kLastRowEnd) {
        step = kRowHeight;
        if (hasWheel) {
            constexpr float kLeftOfSkill = -328, kBelowWheel = 206;
            first = {kLeftOfSkill * clusterScale, kBelowWheel};
        } else {
            constexpr float kLeftOfEmotes = -254, kUtilityButtons = 61;
            first = {kLeftOfEmotes, std::max(panelHeight - kSkillBesideRadar * clusterScale - kRows * step,
                                             kUtilityButtons)};
        }
    }
    for (int i = 0; i < kRows; ++i)
        _rows[i].Root->rectangle()->setAnchoredPosition({first.x, -first.y - step * static_cast<float>(i)});
}

void KillFeed::Raise() {
    for (const Row& row : _rows) row.Root->moveToLast();
}

void KillFeed::HandleKillFeed(std::string_view killer, std::string_view victim, BattleTeam team,
                              std::string_view iconPath) {
    std::shift_right(_kills.begin(), _kills.end(), 1);
    const SpriteRef icon = ArchiveSprite(iconPath);
    const auto shown = [](std::string_view name) { return eng::literal(eng::left16(name, kMaxName)); };
    _kills.front() = {shown(killer), shown(victim), team == BattleTeam::Local,
                      icon ? icon : ArchiveSprite(kKillIconDefault), kRowSeconds};
    for (int i = 0; i < kRows; ++i) {
        const Kill& kill = _kills[i];
        Row& row = _rows[i];
        row.Root->setActive(kill.SecondsLeft > 0);
        row.Killer.Set(kill.Killer);
        row.Killer.SetColor(kill.ByLocalSide ? kLocalSide : kOtherSide);
        SetIcon(row.WeaponIcon, kill.WeaponIcon);
        // A fall off the map is reported in place of the victim's name.
        const bool fell = kill.Victim.find("Rơi") != std::string::npos;
        row.Victim.Set(kill.Victim);
        row.Victim.SetColor(fell ? ColGold : kill.ByLocalSide ? kOtherSide : kLocalSide);
    }
}

void KillFeed::Update(float dt) {
    for (int i = 0; i < kRows; ++i) {
        float& left = _kills[i].SecondsLeft;
        left = std::max(left - dt, 0.0f);
        _rows[i].Root->setActive(left > 0);
    }
}

void KillFeed::Clear() {
    _kills = {};
    Update(0);
}

void KillBanner::Build(eng::Object& panel) {
    _root = AddGroup("KillMedalBanner", &panel, {0.41f, 0.695f, 0.59f, 0.795f});
    _medal = AddHudIcon("Medal", _root, {0.06f, 0.06f, 0.5f, 0.94f}, nullptr);
    _multiplier = AddGroup("MultDigits", _root, {0.48f, 0.14f, 0.94f, 0.86f});
    AddHudIcon("X", _multiplier, {0, 0.14f, 0.34f, 0.78f},
               TrimmedArchiveSprite("ui/ingamef/skin_ingame_kill_x.tga"));
    _tens = AddHudIcon("Tens", _multiplier, {0.34f, 0.04f, 0.66f, 0.94f}, nullptr);
    _ones = AddHudIcon("Ones", _multiplier, {}, nullptr);
    Hide();
}

void KillBanner::HandleKillStreak(int streak) {
    HandleKillBannerDetailed({.Streak = streak, .IsFirstBlood = streak == 1});
}

void KillBanner::HandleKillBannerDetailed(const KillBannerEvent& kill) {
    _root->setActive(true);
    _secondsLeft = kBannerSeconds;
    SetScale(*_root, kPopScale);
    const SpriteRef medal = TrimmedArchiveSprite(MedalPath(kill));
    SetIcon(_medal, medal ? medal : TrimmedArchiveSprite(kFirstMedal));

    const int streak = std::clamp(kill.Streak, 1, 99);
    Show(_tens, streak >= 10);
    SetIcon(_tens, _streakDigits.Digit(streak / 10));
    SetIcon(_ones, _streakDigits.Digit(streak % 10));
    Place(_ones->rectangle(),
          streak >= 10 ? Placement(0.66f, 0.04f, 0.98f, 0.94f) : Placement(0.35f, 0.04f, 0.72f, 0.94f));
}

void KillBanner::Update(float dt) {
    if (_secondsLeft <= 0) return;
    _secondsLeft -= dt;
    SetScale(*_root, eng::lerp(kPopScale, 1.0f, (kBannerSeconds - _secondsLeft) / kPopSeconds));
    if (_secondsLeft <= 0) Hide();
}

void KillBanner::Hide() {
    _root->setActive(false);
    _secondsLeft = 0;
}

} // namespace lumivex::hud
