/*
 * Checks when a wing flight may start, what it does to the hero and how long the wings rest
 * afterwards. The tests write flight values straight into the WingState, call the WingSwitch and
 * read the same state back. No time is stepped, so each outcome comes from the call alone.
 */
#include "battle/actors/wing_switch.h"

#include "battle/state/hero_motion.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "tests/battle/modes/mode_test.h"

namespace lumivex {
namespace {

class WingSwitchTest : public ModeTest {
protected:
    void SetUp() override {
        // The wing is equipped before the match starts. It belongs to the player rather than the
        // match, so a restart doesn't bring it back.
        BattleMatch::Player().EquippedWingId = "wing01";
        StartAlone(GameMode::TeamBattle);
    }
    // Both references are bound before SetUp runs, so StartAlone must keep these objects instead
    // of replacing them.
    WingSwitch& wings = match.Battle().Actors().Wings();
    WingState& wing = state.Motion->Wing;
};

TEST_F(WingSwitchTest, TheCooldownGrowsWithTheFractionFlown) {
    // The values fit cooldown * (0.45 + 0.55 * fraction), with the fraction of the 6 flown kept
    // from 0.25 to 1: flying 3 gives 15 * 0.725 = 10.875, and flying 0.2 counts as 0.25 and gives
    // 8.8125. Full flights with 30 and 5 end at the limits of 22 and 8.
    for (const auto& [profileCooldown, flown, cooldown] :
         {std::array{15.0f, 0.2f, 8.8125f}, std::array{15.0f, 3.0f, 10.875f}, std::array{15.0f, 9.0f, 15.0f},
          std::array{30.0f, 6.0f, 22.0f}, std::array{5.0f, 6.0f, 8.0f}}) {
        wing.ActiveWingSpec = WingFlightSpec{.Duration = 6, .Cooldown = profileCooldown};
        wing.WingFlightElapsed = flown;
        wing.WingCooldownRemaining = 0;
        wings.EndAuthenticPcWingFlight(true);
        EXPECT_NEAR(wing.WingCooldownRemaining, cooldown, 0.001f) << profileCooldown << " " << flown;
    }
}

TEST_F(WingSwitchTest, TheButtonEndsAFlightWithoutCooldownAndAResumedOneKeepsItsEnergy) {
    state.Input->AimToggled = true;
    wings.ToggleOrTriggerWingFlight();
    ASSERT_TRUE(wing.IsWingFlying);
    EXPECT_GE(state.Motion->VerticalVel, 3.3f);
    EXPECT_FALSE(state.Input->AimToggled);

    wing.WingEnergy = 40;
    wing.WingFlightElapsed = 2;
    wings.ToggleOrTriggerWingFlight();
    EXPECT_FALSE(wing.IsWingFlying);
    EXPECT_EQ(wing.WingCooldownRemaining, 0);

    // Passing false resumes the flight, so the energy isn't refilled and the rise is kept short.
    wings.BeginAuthenticPcWingFlight(false);
    EXPECT_EQ(wing.WingEnergy, 40);
    EXPECT_LE(wing.WingRiseTimer, 0.18f);
}

TEST_F(WingSwitchTest, ALaunchIsRefused) {
    const std::vector<std::function<void()>> obstacles{
        [&] { state.Goals->Treasure.PlayerCarryingTreasure = true; },
        [&] { wing.WingCooldownRemaining = 0.1f; },
        [&] { wing.WingExhaustedUntilLanded = true; },
        [&] { wing.WingEnergy = 1; },
        [&] { wing.WingFlightElapsed = wing.GetMaxWingFlightDuration(); },
        [&] { BattleMatch::Player().EquippedWingId.clear(); }};
    // Each obstacle must be enough by itself. The one that clears the equipped wing has to stay
    // last, because nothing in the loop equips it again.
    for (std::size_t i = 0; i < obstacles.size(); ++i) {
        StartAlone(GameMode::TeamBattle);
        // Reset by hand so that the used up flight time of the fifth obstacle can't be what blocks
        // the sixth.
        wing.WingFlightElapsed = 0;
        obstacles[i]();
        wings.ToggleOrTriggerWingFlight();
        EXPECT_FALSE(wing.IsWingFlying) << i;
    }
}

} // namespace
} // namespace lumivex
