#include "tests/app/rooms/rooms_fixture.h"

namespace {

using namespace lumivex;
using testing::HasSubstr;

using Queue = RoomsTest;

TEST_F(Queue, ANewPlayerQueuesGetsBotsPlaysToTheEndAndIsBackInTheLobby) {
    MatchmakingAutoBotFallbackSeconds = 4;
    tap("BtnQuickMatch");
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_THAT(text("MmPlayerSlot_0"), HasSubstr("★ alice"));
    EXPECT_THAT(text("MmStatus"), HasSubstr("(1/10) • Tự bù 9 Bot"));

    ASSERT_TRUE(toastSays("Tự động bù 9 Bot"));
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Actors.Count(), 9);
    EXPECT_TRUE(runUntil([&] { return received("enable_bot_fallback") == 1; }));
    run(1);

    finishMatch();
    EXPECT_TRUE(shown("BtnQuickMatch"));
    EXPECT_FALSE(room().IsRoomWsConnected());
}

} // namespace
