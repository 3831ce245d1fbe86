/*
 * Measures how much memory traffic one drawn frame causes on a simulated phone's GPU, and how many
 * draw calls a fight needs, and fails when either reaches a fixed limit. Each test brings the game
 * to a screen, applies tier 3 and then counts between gpu::startCounting and gpu::stopCounting.
 * Both run once for a GPU that resolves in the tile and once for one that resolves by a copy, with
 * a separate traffic limit for each.
 */
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "devhooks/battle_stage.h"
#include "engine/display.h"
#include "engine/input.h"
#include "tests/app/hud_fixture.h"
#include "tests/support/gpu_meter.h"

#include <algorithm>

namespace lumivex {
namespace {

// PhoneFrames lists this base first. Bases are built in the order listed, so the phone exists
// before HudTest is constructed and is destroyed after it.
struct OnPhone {
    explicit OnPhone(bool inTileResolve) : phone({.inTileResolve = inTileResolve, .draws = false}) {}
    gpu::SimulatedPhone phone;
};

constexpr glm::ivec2 kDisplay{2400, 1080};
constexpr int kFps = 120;
constexpr std::int64_t kMegabyte = 1'000'000;

/// What frames of the whole game move through the memory of a phone with that display. The parameter tells
/// whether its GPU resolves samples in the tile.
class PhoneFrames : private OnPhone, public HudTest, public testing::WithParamInterface<bool> {
protected:
    PhoneFrames() : OnPhone(GetParam()) {}

    void enterLobbyWithEverything() {
        enterLobby();
        growAccount();
        LumivexSettings::Instance().ShowFpsCounter = false;
        run(1);
    }

    static void setTier(int tier) {
        LumivexSettings& settings = LumivexSettings::Instance();
        settings.GraphicsQuality = tier;
        settings.TargetFps = kFps;
        settings.AutoAdaptiveFps = false;
        settings.SaveAndApply();
        // The resolution follows from the same tier and frame rate as the settings, so frames are
        // counted at the size this tier renders on kDisplay.
        const glm::ivec2 size = LumivexSettings::RenderSize(kDisplay, tier, kFps);
        eng::setResolution(size.x, size.y, false);
        run(0.1f);
    }

    /// A frame after those that upload what it shows.
    gpu::Traffic frame() const {
        for (int i = 0; i < 3; ++i) drawFrame();
        gpu::startCounting();
        drawFrame();
        return gpu::stopCounting();
    }

    /// At most so much on the highest tier that phones get by default.
    void expectSustainable(const char* screen) {
        const gpu::Traffic traffic = frame();
        // The limit is 45 MB a frame with resolves in the tile and 130 MB with copies; exactly
        // 45,000,000 bytes already fails.
        const std::int64_t most = GetParam() ? 45 : 130;
        EXPECT_LT(traffic.moved(), most * kMegabyte) << screen << "\n" << traffic;
    }

    /// Fifteen others around the hero, who fires.
    static void startFight() {
        battle().SelectMapByIndex(FindMapIndexByCode("LEVEL13").value());
        battle().Setup().SelectedGameMode = GameMode::TeamBattle;
        battle().Setup().CustomPracticeBotCount = -1;
        battle().Setup().CustomPracticeRoomMaxPlayers = 16;
        battle().StartBattle();
        state().Match->PreMatchCountdownRemaining = 0;
        ShowScreen(ScreenState::Battle);
        // The wait outlasts the spawn protection by 0.6 seconds. Afterwards the hero alone is
        // given a long one.
        run(kHeroSpawnProtectionSeconds + 0.6f);
        state().Vitals->PlayerSpawnProtection = 600;
        gather();
        // This finger is not lifted, so the hero keeps firing while later frames are counted.
        touch(1, eng::TouchPhase::Began, centerOf("FireBtn"));
    }
    static void gather() {
        BattleStage stage(battle());
        // The hero is placed and turned first because the places below are offsets from him.
        stage.StandHeroAt(stage.Ground(state().Arena->CaptureCenter + glm::vec3(4.5f, 0, 0)));
        stage.Face(-90);
        constexpr HeroOffset kPlaces[] = {{3, -3.2f}, {1.5f, 2.8f}, {8, -6}, {8, 6},   {5.5f, 0.7f},
                                          {7, -2.8f}, {8, 3.8f},    {14, 7}, {14, -6}, {6, -5},
                                          {10, 1},    {11, -1},     {12, 3}, {9, -3},  {5, 4}};
        // There are 15 places, one for each player of 16 besides the hero. Actors beyond that stay
        // where they are.
        const int count = std::min(state().Actors->Count(), static_cast<int>(std::size(kPlaces)));
        for (int i = 0; i < count; ++i) StandActorAt(state().Actors[i], stage.GroundAt(kPlaces[i]));
    }
};

TEST_P(PhoneFrames, MenusAreSustainable) {
    enterLobbyWithEverything();
    setTier(3);
    expectSustainable("lobby");
    // The first pair spells out its type, and the other braces take theirs from it.
    for (const auto& [tab, screen] :
         {std::pair{"NavTab_6", "ranking"}, {"NavTab_2", "card folder"}, {"NavTab_3", "shop"}}) {
        tap(tab);
        if (shown("RankBoard_0")) tap("RankBoard_0");
        run(1);
        expectSustainable(screen);
    }
}

TEST_P(PhoneFrames, FightsAreSustainable) {
    enterLobbyWithEverything();
    startFight();
    setTier(3);
    // Time passes in setTier, so everyone is put back in view before the count.
    gather();
    expectSustainable("fight");

    // Effects come and go.
    int mostDrawCalls = 0;
    for (int i = 0; i < 240; ++i) {
        gpu::startCounting();
        drawFrame();
        mostDrawCalls = std::max(mostDrawCalls, gpu::stopCounting().drawCalls);
        // Regroups after frames 59, 119, 179 and 239, outside the counted span.
        if (i % 60 == 59) gather();
    }
    EXPECT_LT(mostDrawCalls, 270);
}

// testing::Bool() gives false and then true, so a full name reads
// Gpu/PhoneFrames.FightsAreSustainable/ResolvesInTheTile.
INSTANTIATE_TEST_SUITE_P(Gpu, PhoneFrames, testing::Bool(), [](const auto& info) {
    return info.param ? "ResolvesInTheTile" : "ResolvesByACopy";
});

} // namespace
} // namespace lumivex
