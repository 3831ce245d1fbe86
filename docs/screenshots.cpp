#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "content/occupation.h"
#include "devhooks/battle_stage.h"
#include "devhooks/match_stagings.h"
#include "engine/random.h"
#include "tests/app/hud_fixture.h"
#include "ui/shell/seasonal_theme.h"

#include <string>

/// Draws the README's pictures into build/pictures. It borrows the fixtures of the tests but is not one of
/// them.
namespace lumivex {
namespace {

class Screenshots : public HudTest {
protected:
    /// Takes a well equipped player into the lobby, at the best graphics quality.
    static void enterAs(std::string_view name, Occupation occupation, std::string_view genderButton) {
        signIn("alice", true);
        tap(eng::format("OccTab_{0}", NumberOf(occupation)));
        tap(genderButton);
        type("CharNameInput", name);
        tap("EnterLobbyBtn");
        ASSERT_TRUE(runUntil([] { return shown("GoVeteran"); }));
        growAccount();
        player().LocalGold = 48'350;
        player().LocalTem = 2'140;
        player().LocalStars = 9'620;
        tap("GoVeteran");
        LumivexSettings& settings = LumivexSettings::Instance();
        settings.GraphicsQuality = 4;
        settings.ShowFpsCounter = false;
        settings.SaveAndApply();
        eng::random().seed(1);
        run(1);
    }

    /// Waits for the shields of the spawn protection to fade, then keeps the hero from harm without one.
    static void startFight(const Match& match) {
        startMatch(match);
        run(kHeroSpawnProtectionSeconds + 0.5f);
        state().Vitals->PlayerSpawnProtection = 60;
    }

    static void holdFire() { touch(1, eng::TouchPhase::Began, centerOf("FireBtn")); }
    void take(const std::string& name) { drawPicture("readme_" + name, 1920, 1080); }
};

TEST_F(Screenshots, Lobby) {
    enterAs("Bé Ngọc", Occupation::Guardian, "GenderF");
    take("lobby");
}

TEST_F(Screenshots, Shop) {
    enterAs("Sói Xám", Occupation::Gunner, "GenderM");
    ui().Season().ApplyChristmasThemeState(false);
    tap("NavTab_3");
    ASSERT_TRUE(runUntil([&] { return received("/api/online/shop") > 0; }));
    run(0.2f);
    tap("RarJump_1");
    run(1);
    take("shop");
}

TEST_F(Screenshots, TeamBattle) {
    enterAs("Bé Ngọc", Occupation::Guardian, "GenderF");
    startFight({.Bots = -1});
    BattleStage stage(battle());
    stage.StandHeroAt(stage.Ground(state().Arena->CaptureCenter + glm::vec3(4.5f, 0, 0)));
    stage.Face(-90);
    // The four allies come first in the list.
    constexpr HeroOffset kPlaces[] = {{3, -3.2f}, {1.5f, 2.8f}, {-8, -6}, {-8, 6}, {5.5f, 0.7f},
                                      {7, -2.8f}, {8, 3.8f},    {14, 7},  {14, -6}};
    ASSERT_EQ(state().Actors->Count(), std::ssize(kPlaces));
    for (int i = 0; i < state().Actors->Count(); ++i)
        StandActorAt((*state().Actors)[i], stage.GroundAt(kPlaces[i]));
    state().Match->ScoreBlue = 27;
    state().Match->ScoreRed = 24;
    holdFire();
    run(0.3f);
    take("battle");
}

TEST_F(Screenshots, BossRaid) {
    enterAs("Sói Xám", Occupation::Gunner, "GenderM");
    startFight({"LEVEL10001", GameMode::BossRaid, -1});
    DebugStageBossInFrontAndCastSkills(battle(), 7.5f);
    run(2.2f); // until the hero, whom the boss's shockwave has thrown up, has landed
    state().Aim->Yaw -= 12;
    state().Aim->Pitch = -4;
    holdFire();
    run(0.3f);
    take("raid");
}

} // namespace
} // namespace lumivex
