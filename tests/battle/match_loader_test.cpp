/*
 * Checks the loader that prepares a match in small steps before it starts. One test steps it to
 * the end with a frame in between and makes sure that its objects vanish with it; the other
 * compares the cards it would load with those the bots really wear.
 */
#include "battle/match/match_preload.h"

#include "battle/actors/actor_factory.h"
#include "battle/modes/roster.h"
#include "battle/state/actor_list.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "engine/render.h"
#include "tests/support/battle_match.h"

#include <gtest/gtest.h>

#include <set>

namespace lumivex {
namespace {

std::size_t Objects() { return eng::findComponents<eng::Renderer>(true).size(); }

TEST(MatchLoader, LoadsInPiecesAndLeavesNothingBehind) {
    BattleMatch match;
    match.Select({.Players = 4});
    const std::size_t objects = Objects();
    // Starts at 1 because the last call of Step returns false and is not counted in the loop.
    int steps = 1;
    {
        MatchLoader loader(match.State());
        EXPECT_LT(loader.Progress(), 1);
        while (loader.Step()) {
            ++steps;
            eng::runFrame();
        }
        EXPECT_EQ(loader.Progress(), 1);
        EXPECT_GT(Objects(), objects) << "the bots' clothes";
    }
    // The loader is gone at the end of the block above; this frame passes before the objects are
    // counted again.
    eng::runFrame();
    EXPECT_GT(steps, 2);
    EXPECT_EQ(Objects(), objects);
    EXPECT_FALSE(match.State().Match->InBattle);
}

TEST(MatchLoader, DressesTheBotsOfEachModeAsTheMatchDoes) {
    BattleMatch match;
    MatchSetup& setup = *match.State().Setup;
    setup.ActiveParkVisitorTargetCount = 5;
    for (const auto& [mode, side] : {std::pair(GameMode::TeamBattle, MapSide::Blue),
                                     {GameMode::TeamBattle, MapSide::Red},
                                     {GameMode::FreeForAll, MapSide::Blue},
                                     {GameMode::Zombie, MapSide::Blue},
                                     {GameMode::Park, MapSide::Blue}}) {
        setup.CustomPracticePlayerTeam = side;
        match.Start({.Map = kFlatFloor, .Mode = mode, .Players = 16});
        // Multisets ignore the order of the bots but still notice when a card is worn a different
        // number of times.
        std::multiset<int> worn, loaded;
        for (const BotActor& bot : *match.State().Actors) worn.insert(bot.AvatarCardIndex);
        for (const int offset : CardOffsetsOfBots(setup)) loaded.insert(CardIndexAt(offset));
        EXPECT_EQ(loaded, worn) << static_cast<int>(mode);
    }
}

} // namespace
} // namespace lumivex
