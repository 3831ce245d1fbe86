#pragma once
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "tests/support/game_fixture.h"
#include "tests/support/scripted_client.h"
#include "ui/features.h"
#include "ui/rooms/room_state.h"

#include <gmock/gmock.h>

#include <algorithm>

/// A new player in the lobby's world hub.
class RoomsTest : public GameTest {
protected:
    static constexpr const char* kMatchmakePath = "/api/online/rooms/matchmake";
    static constexpr const char* kCreatePath = "/api/online/rooms/create";

    void SetUp() override {
        // No queue runs out by itself, however slow the machine is.
        lumivex::MatchmakingAutoBotFallbackSeconds = 1000;
        enterLobby();
    }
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
    static void skipQueueWait() {
        arena().Queue.UpdateMatchmakingQueueTick(lumivex::MatchmakingAutoBotFallbackSeconds);
    }

    /// From the hub; waits until the service has the room.
    static void createPracticeRoom(std::string_view password = "") {
        tap("HubPlate_Practice");
        tap("BtnCreateRoom");
        if (!password.empty()) type("InpRoomPass", password);
        tap("BtnCreateRoomOk");
        ASSERT_TRUE(runUntil([] { return !rooms().Practice.IsCreatingRoom && !rooms().PanelDirty; }));
        ASSERT_TRUE(waitForMembers(1));
    }
    /// Taps a ready toggle and waits for the room's confirmation.
    static void getReady(std::string_view button) {
        tap(button);
        ASSERT_TRUE(runUntil([] {
            return std::ranges::any_of(room().ActiveRoomMembers(), [](const auto& member) {
                return member.slotId == room().LocalRoomSlotId() && member.ready;
            });
        }));
    }
    /// Lets another player open a room and sit in it. `settings` are keys of the request.
    static std::string hostRoom(ScriptedClient& host, const std::string& settings) {
        const std::string id = host.Post("/rooms/create", "{" + settings + "}").Text("roomId");
        host.OpenRoom(id).Take("room_joined");
        return id;
    }
    /// How many room sockets the player has begun to open.
    int roomConnections() const {
        return static_cast<int>(std::ranges::count_if(service.Received(), [](const auto& item) {
            return item.username == "alice" && item.channel == local_service::Channel::Http &&
                   item.path.starts_with("/api/ws/room/");
        }));
    }
    /// On a busy machine he may have returned within one frame.
    void breakLine() {
        const int before = roomConnections();
        service.Drop("alice", local_service::Channel::Room);
        ASSERT_TRUE(runUntil([&] { return !room().IsRoomWsConnected() || roomConnections() > before; }));
    }

    /// Draws and checks the screen at 16:9 and 4:3.
    void shoot(const std::string& name) {
        picture("rooms_" + name + "_16x9", 1280, 720);
        picture("rooms_" + name + "_4x3", 1024, 768);
    }

    /// Lets the match clock run out, and taps the result screen's way back.
    static void finishMatch() {
        battle().Match->PreMatchCountdownRemaining = 0;
        battle().Match->MatchTimeRemaining = 0.05f;
        ASSERT_TRUE(runUntil([] { return shown("RBack"); }));
        tap("RBack");
        ASSERT_EQ(screen(), lumivex::ScreenState::Lobby);
    }

private:
    const float _fallbackSeconds = lumivex::MatchmakingAutoBotFallbackSeconds;
};
