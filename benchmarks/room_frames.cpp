/*
 * Sets up a local service, signs the player in and fills one room with scripted members. In each
 * iteration the members send their prepared frames while the clock is paused; then the main thread
 * is timed as it takes them in and sends its own. The setup has a fixed order: the service address
 * is set before the session starts, and the session starts before the room is joined.
 */
#include "benchmarks/target.h"

#include "net/cloud/cloud_session.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "net/player_state_frame.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/run_until.h"
#include "tests/support/scripted_client.h"
#include "tools/local_service/service.h"

#include <deque>
#include <string>
#include <vector>

namespace {

using namespace lumivex;

const Target roomFrames{"RoomFrames/members:16/iterations:500", 2};

/// The main thread's cost of one network tick in a full room, over real sockets: the client's update takes a
/// frame from every other member, and one frame is sent.
void RoomFrames(benchmark::State& state) {
    const PreferencesInMemory preferences;
    local_service::Service service;
    CurrentNetSettings().SetServiceUrl(service.Url());
    const ScriptedClient account(service.Url(), "local");
    LumivexCloudOnlineService& cloud = LumivexCloudOnlineService::EnsureExists();
    LiveRoom& room = cloud.Room();
    Await(cloud.Session().BootstrapOnlineSessionAsync(account.token, account.name));
    Await(room.ConnectRoomWebSocketAsync("park-1", "park", GameMode::Park, -1, ""));

    std::deque<ScriptedClient> others;
    // The player is a member too, so an argument of 16 gives 15 scripted clients with a frame
    // each.
    std::vector<PlayerStateBytes> frames(static_cast<std::size_t>(state.range(0) - 1));
    const PlayerStateFrame hero{.actionFlags = kActionAlive, .pos = {1, 2, 3}, .hp = 2300, .maxHp = 2300};
    for (PlayerStateBytes& frame : frames) {
        ScriptedClient& other = others.emplace_back(service.Url(), "member" + std::to_string(others.size()));
        PackPlayerStateFrame(hero, other.OpenRoom("park-1").Take("room_joined").Int("yourSlotId"),
                             RoomTeam::Blue, frame);
    }
    // The count includes the player, so with 15 frames this waits for 16 members before any timing
    // starts.
    RunUntil([&] { return room.ActiveRoomMembers().size() == frames.size() + 1; });
    std::size_t received = 0;
    const eng::Subscription counting =
        room.OnRemotePlayerBinaryState.subscribe([&](eng::ByteView) { ++received; });

    for (auto _ : state) {
        state.PauseTiming();
        eng::runFrame();
        for (std::size_t i = 0; i < frames.size(); ++i) others[i].room->SendBinary(frames[i]);
        // These pongs follow the relayed frames through the same network thread.
        for (ScriptedClient& other : others) other.room->Clear();
        // Only frames delivered by the timed update may count, not those that arrived in the
        // untimed part.
        received = 0;
        state.ResumeTiming();

        cloud.update();
        room.SendBinaryBattleState(hero);
        state.counters["frames"] += static_cast<double>(received);
    }
    // The sum is divided by the number of iterations, so 15 means that one frame from every other
    // member was taken in per tick.
    state.counters["frames"].flags = benchmark::Counter::kAvgIterations;
    eng::clearScene();
    CurrentNetSettings() = {};
}
BENCHMARK(RoomFrames)->ArgName("members")->Arg(16)->Iterations(500);

} // namespace
