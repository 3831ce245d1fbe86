/*
 * Draws the battle HUD in each listed mode, layout preset and overlay, and checks the layout while
 * it draws. The tests start a match and call stageFight, which fills the view with actors, effects
 * and messages. picturesOnEveryScreen then draws three screen shapes and runs its checks inside
 * the drawing callback, where the widgets have their places for that size. Overlays are also drawn
 * beside a notch, where the pixels show whether a backdrop stops at the safe area. The match must
 * be running before stageFight, which moves its actors and writes to its state.
 */
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "content/occupation.h"
#include "tests/app/hud_fixture.h"
#include "ui/features.h"
#include "ui/hud/control_registry.h"

#include <cstdlib>
#include <string>
#include <vector>

namespace lumivex {
namespace {

/// Every picture also fails the test for a white box or a cut text.
class HudPictures : public HudTest {
protected:
    /// Brings some actors in front of the hero, and lets hits, kills and buffs show.
    static void stageFight() {
        BattleState& s = state();
        const glm::vec3 hero = s.Body->Position();
        const glm::quat view = eng::euler(0, s.Aim->Yaw, 0);
        int index = 0;
        for (BotActor& actor : *s.Actors) {
            // Moves the five actors with even numbers up to 8. They stand at x from -4 to 4 in
            // steps of 2 and at a depth of 6 or 8, so that their plates spread out; a boss goes
            // back to 16.
            if (index % 2 == 0 && index < 10)
                actor.Root->setPosition(hero +
                                        view * glm::vec3(index - 4, 0, actor.IsBoss ? 16 : 6 + index % 4));
            actor.ScoutMarkedTimer = 9;
            ++index;
        }
        s.Match->ScoreBlue = 12;
        s.Match->ScoreRed = 9;
        s.Vitals->PlayerHp = 0.6f * s.Vitals->PlayerMaxHp;
        s.Vitals->PlayerShield = 420;
        s.Vitals->PlayerSpawnProtection = 60; // The bots fight on while the pictures are taken.
        s.Status->ShieldTimer = s.Status->PlayerSlowTimer = 9;
        s.Loadout->SkillCooldowns[1] = 7;
        // Lets the HUD take in the new state before the events are raised. The run after them is
        // kept short so that their brief effects are still on screen.
        run(0.2f);
        s.Events->OnKillFeed.raise("Sói Xám", "Mèo Ú", BattleTeam::Opponents, std::string(kKillIconRocket));
        s.Events->OnKillFeed.raise("alice", "Chiến Binh Rồng", BattleTeam::Local,
                                   std::string(kKillIconDefault));
        s.Events->OnKillStreakBanner.raise(3);
        s.Events->OnDamageDealt3D.raise(hero + view * glm::vec3(2, 1, 7), 248, true, false);
        s.Events->OnPlayerDamagedDirectional.raise(hero + view * glm::vec3(-5, 0, 1));
        run(0.05f);
    }

    /// Also checks that every control lies inside the safe area.
    void picturesOnEveryScreen(const std::string& name) {
        const struct {
            const char* name;
            int width, height;
            float notch;
        } screens[] = {{"16x9", 1366, 768, 0}, {"20x9_notch", 1600, 720, 70}, {"4x3", 1024, 768, 0}};
        for (const auto& s : screens) {
            // With a notch of 70 on a screen 1600 wide, the area starts at x = 70 and is 1530
            // wide.
            const eng::Rect safe(s.notch, 0, static_cast<float>(s.width) - s.notch,
                                 static_cast<float>(s.height));
            // Must be set before drawing, because the layout depends on it. The area of the last
            // screen stays until the fixture's destructor resets it.
            eng::setSafeArea(safe);
            drawPicture(name + "_" + s.name, s.width, s.height, [&] {
                EXPECT_EQ(visualFaults(), std::vector<std::string>()) << s.name;
                for (const HudControl& control : ui().Features().Hud.Controls().All()) {
                    // Controls that this mode or preset does not show have no place to check.
                    if (!control.Rect->object().activeInHierarchy()) continue;
                    const glm::vec2 center = centerOf(control.Rect->object().name());
                    // The middle of the control is what is tested, so its edge may still reach
                    // past the border.
                    EXPECT_TRUE(center.x > safe.x && center.x < safe.right() && center.y > 0 &&
                                center.y < safe.top())
                        << control.Key << " on " << s.name;
                }
            });
        }
    }
};

/// How much the picture changes across the border between a notch and the safe area, from 0 to 255.
int stripeBesideNotch(const eng::Bitmap& picture, int notch) {
    // Compares the green of two columns close to the border, row by row, and returns the mean
    // difference. For a notch of 80 these are columns 78 and 81, which leaves out the two pixels
    // at the border itself. A sum of 7200 over 720 rows gives 10.
    int sum = 0;
    for (int y = 0; y < picture.height; ++y)
        sum += std::abs(picture.at(notch - 2, y).g - picture.at(notch + 1, y).g);
    return sum / picture.height;
}

struct ModeCase {
    const char *Name, *Map;
    GameMode Mode;
    const char* Widget; ///< what only this mode shows
};
class HudModePictures : public HudPictures, public testing::WithParamInterface<ModeCase> {};

TEST_P(HudModePictures, ShowTheModesOwnWidgets) {
    enterLobby();
    growAccount();
    startMatch({GetParam().Map, GetParam().Mode, -1});
    ASSERT_EQ(state().Setup->SelectedGameMode, GetParam().Mode);
    stageFight();
    EXPECT_TRUE(shown(GetParam().Widget));
    // The three booleans add up to the number of score panels on screen, so two at once fail as
    // surely as none.
    EXPECT_EQ(shown("TopScoreTdm") + shown("TopScoreOccupy") + shown("TopScoreModBg"), 1);
    EXPECT_GT(DebugActiveOverheadPlateCount(ui()), 0);
    picturesOnEveryScreen(std::string("hud_mode_") + GetParam().Name);
}

// The last argument builds the test names, so each Name must be unique and consist of letters,
// digits and underscores. It also ends up in the names of the pictures.
INSTANTIATE_TEST_SUITE_P(
    Modes, HudModePictures,
    testing::Values(ModeCase{"team", "LEVEL13", GameMode::TeamBattle, "TopScoreTdm"},
                    ModeCase{"domination", "LEVEL21", GameMode::Domination, "TopScoreOccupy"},
                    ModeCase{"flags", "LEVEL5", GameMode::CaptureTheFlag, "CtfFlagStrip"},
                    ModeCase{"free_for_all", "LEVEL13", GameMode::FreeForAll, "TopScoreModBg"},
                    ModeCase{"boss", "LEVEL10001", GameMode::BossRaid, "BossBar"},
                    ModeCase{"treasure", "LEVEL14", GameMode::Treasure, "TreasureStatusBar"},
                    ModeCase{"zombie", "LEVEL38", GameMode::Zombie, "TopScoreModBg"}),
    [](const auto& info) { return std::string(info.param.Name); });

class HudPresetPictures : public HudPictures, public testing::WithParamInterface<int> {
protected:
    /// Pairs of round buttons of which one lies partly over the other.
    static std::vector<std::string> overlappingButtons() {
        constexpr std::string_view kRound[] = {"fire", "jump",   "ads",    "reload", "roll",  "swap",
                                               "fly",  "skill0", "skill1", "skill2", "skill3"};
        struct Disc {
            std::string_view Key;
            glm::vec3 Center;
            float Radius;
        };
        std::vector<Disc> discs;
        std::vector<std::string> overlapping;
        for (const std::string_view key : kRound) {
            const auto corners = ui().Features().Hud.Controls().Find(key)->Rect->worldCorners();
            // Corners 0 and 1 share one side of the square, so half their distance is the radius.
            const Disc disc{key, (corners[0] + corners[2]) / 2.0f, glm::distance(corners[0], corners[1]) / 2};
            for (const Disc& other : discs) {
                // Two discs overlap when their centres are closer than the sum of the radii: with
                // 40 and 30, a distance of 65 is too small. Each disc is compared with the earlier
                // ones only, so a pair is reported once.
                if (glm::distance(disc.Center, other.Center) < disc.Radius + other.Radius)
                    overlapping.push_back(eng::format("{0} and {1}", other.Key, key));
            }
            discs.push_back(disc);
        }
        return overlapping;
    }
};

TEST_P(HudPresetPictures, KeepEveryControlOnEveryScreen) {
    enterLobby();
    growAccount();
    // Goes before the match, so that the HUD starts with the preset's layout.
    LumivexSettings::Instance().ApplyHudLayoutPreset(GetParam());
    startMatch({.Bots = -1});
    stageFight();
    // Only presets 0 and 1 must keep the round buttons apart; preset 2 is just checked against the
    // safe area.
    if (GetParam() < 2) EXPECT_EQ(overlappingButtons(), std::vector<std::string>());
    picturesOnEveryScreen(eng::format("hud_preset{0}", GetParam()));
}

// The end of the range is not included, so the presets are 0, 1 and 2.
INSTANTIATE_TEST_SUITE_P(Presets, HudPresetPictures, testing::Range(0, 3));

TEST_F(HudPictures, Overlays) {
    enterLobby("alice", Occupation::Assassin);
    LumivexSettings::Instance().WeaponSwitcherStyle = 0;
    startMatch({.Bots = -1});
    // startMatch has cleared the countdown, so it is set again for this one picture.
    state().Match->PreMatchCountdownRemaining = 3;
    picture("hud_countdown_and_wheel");
    state().Match->PreMatchCountdownRemaining = 0;
    stageFight();
    tap("AdsBtn");
    run(0.3f);
    picture("hud_scope");
    tap("AdsBtn");
    run(2.3f);
    const auto expectNoStripeBesideNotch = [&](const std::string& name) {
        constexpr int kNotch = 80, kWideWidth = 1600, kWideHeight = 720;
        eng::setSafeArea({kNotch, 0, kWideWidth - kNotch, kWideHeight});
        // A mean step below 8 of 255 is left to the scene itself. A backdrop that ended at the
        // safe area would leave a visible edge there.
        EXPECT_LT(stripeBesideNotch(drawPicture(name + "_notch", kWideWidth, kWideHeight), kNotch), 8)
            << name;
        // Goes back to the full screen and lets the layout settle, because the next tap looks for
        // its button there.
        eng::resetSafeArea();
        run(0.05f);
    };
    const struct {
        const char *button, *name, *close;
    } overlays[] = {{"TabKdBtn", "hud_scoreboard", "CloseSbPill"},
                    {"RadarBg", "hud_tactical_map", "CloseFullMap"},
                    {"EmoteHudBtn", "hud_gestures", "CloseGesturePopup"},
                    {"HudCfgBtn", "hud_settings", "CloseSettingsBtn"},
                    {"PauseBtn", "hud_pause", "PClose"}};
    for (const auto& overlay : overlays) {
        tap(overlay.button);
        picture(overlay.name);
        expectNoStripeBesideNotch(overlay.name);
        tap(overlay.close);
        // The close button must be gone before the next round, or the open overlay would lie over
        // the next button.
        EXPECT_FALSE(shown(overlay.close));
    }
    state().Vitals->PlayerAlive = false;
    // The respawn label rounds up, so 2.9 is shown as 3s.
    state().Vitals->RespawnTimer = 2.9f;
    picture("hud_respawn");
    EXPECT_EQ(text("RespTxt"), "ĐÃ HẠ GỤC! HỒI SINH SAU 3s...");
    expectNoStripeBesideNotch("hud_respawn");
    state().Match->MatchTimeRemaining = 0.01f;
    // Waits for the button instead of a fixed time, and stops the test if the result never comes.
    ASSERT_TRUE(runUntil([] { return shown("RBack"); }));
    expectNoStripeBesideNotch("hud_result");
}

TEST_F(HudPictures, TutorialCanBeSkipped) {
    enterLobby();
    // The tutorial has its own way into battle, so startMatch is not used and the screen has to be
    // switched by hand.
    battle().StartNoviceTutorialBattle();
    ShowScreen(ScreenState::Battle);
    run(0.2f);
    picture("hud_tutorial");
    tap("SkipTut");
    EXPECT_EQ(screen(), ScreenState::Lobby);
    EXPECT_FALSE(state().Match->IsNoviceTutorialBattle);
}

} // namespace
} // namespace lumivex
