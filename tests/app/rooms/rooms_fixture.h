#pragma once
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "tests/support/game_fixture.h"
#include "ui/features.h"
#include "ui/rooms/room_state.h"

#include <gmock/gmock.h>

#include <algorithm>

/// A new player in the lobby's world hub.
class RoomsTest : public GameTest {
protected:
    static constexpr const char* kMatchmakePath = "/api/online/rooms/matchmake";
    static constexpr const char* kCreatePath = "/api/online/rooms/create";

    void SetUp() override { enterLobby(); }
    void TearDown() override { lumivex::MatchmakingAutoBotFallbackSeconds = _fallbackSeconds; }

    static lumivex::RoomState& rooms() { return ui().Rooms(); }
    static lumivex::ArenaTab& arena() { return ui().Features().Arena; }
    static lumivex::LumivexCloudOnlineService& cloud() {
        return *lumivex::LumivexCloudOnlineService::Instance();
    }
    static lumivex::LiveRoom& room() { return cloud().Room(); }
    static lumivex::BattleState& battle() { return lumivex::LumivexBattleController::Instance()->Staging(); }

    /// Waits until the room socket is open and has brought this many members.
    [[nodiscard]] static bool waitForMembers(int count) {
        return runUntil([count] {
            return room().IsRoomWsConnected() && !room().IsRoomConnectInFlight() &&
                   std::ssize(room().ActiveRoomMembers()) == count;
        });
    }
    [[nodiscard]] static bool waitForBattle() {
        return runUntil([] { return screen() == lumivex::ScreenState::Battle; }, 60);
    }
    static void skipQueueWait() { arena().Queue.UpdateMatchmakingQueueTick(_fallbackSeconds); }

    /// Lets the match clock run out, and taps the result screen's way back.
    static void finishMatch() {
        battle().Match.PreMatchCountdownRemaining = 0;
        battle().Match.MatchTimeRemaining = 0.05f;
        ASSERT_TRUE(runUntil([] { return shown("RBack"); }));
        tap("RBack");
        ASSERT_EQ(screen(), lumivex::ScreenState::Lobby);
    }

private:
    static inline const float _fallbackSeconds = lumivex::MatchmakingAutoBotFallbackSeconds;
};
