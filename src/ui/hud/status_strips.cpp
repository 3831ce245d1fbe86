/*
 * Fills two strips of small orbs, one for passive skills and one for running buffs. Both work
 * alike: Build creates a fixed number of hidden orbs, and each refresh asks the status feed for
 * the current entries, pairs them with orbs by index and hides the rest. The entry lists are
 * members, so their storage can be reused from one refresh to the next.
 */
#include "ui/hud/status_strips.h"

#include "battle/battle_controller.h"
#include "battle/feeds/feeds_facade.h"
#include "engine/clock.h"
#include "ui/hud/control_registry.h"
#include "ui/palette.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/panels.h"

#include <algorithm>
#include <cmath>

namespace lumivex::hud {

namespace {

constexpr int kOrbsPerRow = 5;
constexpr Color kPlainOrb{0.92f, 0.88f, 0.8f, 0.94f}, kGlow{1, 0.88f, 0.3f, 0.9f};

// Centres each row on its own number of orbs. For index 6 of 7, the row is 1 and holds 2 orbs, so
// x is 37 * (1 - 0.5) = 18.5 and y is -34. The index must be below the count.
glm::vec2 OrbPosition(int index, int count) {
    const int row = index / kOrbsPerRow, inRow = std::min(count - row * kOrbsPerRow, kOrbsPerRow);
    return {37 * (Number(index % kOrbsPerRow) - Number(inRow - 1) / 2), -34 * row};
}

} // namespace

void PassiveStrip::Build(eng::Object& panel, HudControlRegistry& controls) {
    _root = AddGroup("PassiveUnderMapStrip", &panel, At(kTopRight, {-104, -214}, {204, 70}));
    controls.RegisterHudControl("boss", _root->rectangle());
    const int count = static_cast<int>(_orbs.size());
    for (int i = 0; i < count; ++i) {
        Orb& orb = _orbs[i];
        orb.Disc =
            Hidden(AddHudIcon(eng::format("PassiveOrb_{0}", i), _root,
                              At(kCenter, OrbPosition(i, count), {33, 33}), GetV48GoldenPassiveOrbSprite()));
        eng::Object* root = ObjectOf(orb.Disc);
        orb.Glow = Hidden(AddHudIcon("ProcHalo", root, Inset(-0.22f), GetForgeGlowSprite(), kGlow));
        orb.Icon = ArchiveIcon(AddMaskedOrbIcon("Ic", root));
        AddHudIcon("Rim", root, {}, GetV48GoldenOrbRimBezelSprite());
        orb.Badge = AddText("LvTag", root, {0.02f, -0.06f, 0.98f, 0.38f}, "",
                            {.Size = 8, .Tint = InkGold, .Align = eng::Align::LowerRight});
    }
}

void PassiveStrip::RefreshPassiveUnderMapStrip(const Frame& frame) {
    frame.Battle.Feeds().Status().GetPassiveHudSkillEntries(_entries);
    // Entries beyond the ten orbs are not shown.
    const int count = static_cast<int>(std::min(_entries.size(), _orbs.size()));
    // Swings between 0.72 and 1. Taking the absolute value of the sine doubles the rate, giving a
    // beat about every 0.44 seconds.
    const auto pulse = static_cast<float>(std::abs(std::sin(7.2 * eng::realSeconds())) * 0.28 + 0.72);
    for (int i = 0; i < std::ssize(_orbs); ++i) {
        Orb& orb = _orbs[i];
        Show(orb.Disc, i < count);
        if (i >= count) continue;
        const PassiveHudSkillEntry& skill = _entries[i];
        orb.Disc->rectangle().setAnchoredPosition(OrbPosition(i, count));
        // An active skill gets the bright tint even if it is the boss skill; the boss tint applies
        // only while it is idle.
        orb.Disc->setColor(skill.IsTriggeredOrActive ? Color(1, 0.96f, 0.72f)
                           : skill.IsBossSkill       ? Color(1, 0.92f, 0.76f, 0.96f)
                                                     : kPlainOrb);
        orb.Icon.Set(skill.IconPath);
        Show(orb.Glow, skill.IsTriggeredOrActive);
        // This replaces the alpha of the glow colour given in Build.
        orb.Glow->setAlpha(pulse);
        // A status tag outranks the level, and a level below 1 gets a fixed mark instead of a
        // number.
        if (!skill.StatusTag.empty())
            orb.Badge.Set(skill.StatusTag);
        else if (skill.Level < 1)
            orb.Badge.Set("BĐ");
        else
            orb.Badge.Format("L{0}", skill.Level);
    }
}

void BuffStrip::Build(eng::Object& panel) {
    _root = AddGroup("PcBuffStrip", &panel, At(kTopLeft, {10, -24}, {216, 34}, kTopLeft));
    for (int i = 0; i < std::ssize(_orbs); ++i) {
        Orb& orb = _orbs[i];
        // Six orbs of 31 at steps of 35 end at 206, inside the 216 of the strip. More orbs or
        // wider steps need a wider group.
        orb.Disc = Hidden(AddHudIcon(eng::format("BuffSq_{0}", i), _root,
                                     At(kMiddleLeft, {35 * i, 0}, {31, 31}, kMiddleLeft),
                                     GetV48GoldenPassiveOrbSprite()));
        eng::Object* root = ObjectOf(orb.Disc);
        orb.Icon = ArchiveIcon(AddMaskedOrbIcon("Ic", root));
        AddHudIcon("Rim", root, {}, GetV48GoldenOrbRimBezelSprite());
        orb.Seconds = AddText("Tm", root, {-0.05f, -0.1f, 1.05f, 0.38f}, "",
                              {.Size = 9, .Tint = InkGold, .Align = eng::Align::LowerCenter});
    }
}

void BuffStrip::Update(const Frame& frame) {
    frame.Battle.Feeds().Status().GetActiveHudBuffEntries(_entries);
    for (std::size_t i = 0; i < _orbs.size(); ++i) {
        Orb& orb = _orbs[i];
        // Only the first six buffs fit, in the order the feed delivers them.
        Show(orb.Disc, i < _entries.size());
        if (i >= _entries.size()) continue;
        const ActiveBuffHudEntry& buff = _entries[i];
        orb.Disc->setColor(buff.IsHighlightProc ? Color(1, 0.36f, 0.36f, 0.98f) : kPlainOrb);
        orb.Icon.Set(buff.IconPath);
        // Rounded up like the skill cooldowns: 4.2 seconds read as 5s. At 0.1 or less, zero
        // included, the orb stays visible without a number.
        if (buff.RemainingSeconds > 0.1f)
            orb.Seconds.Format("{0}s", Ceiling(buff.RemainingSeconds));
        else
            orb.Seconds.Set("");
    }
}

} // namespace lumivex::hud
