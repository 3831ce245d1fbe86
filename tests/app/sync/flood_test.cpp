/*
 * Floods a running match with one kind of room message after another and checks that the game
 * bears it. SetUp() brings three members into one match, and the test then calls Send() once for
 * each kind. Some messages travel over the hostile member's socket and through the service, the
 * others are put straight into the local room's reader on the main queue. After each flood frames
 * must have kept running, memory must not have grown much, the match must go on, and an action of
 * the honest player must still arrive. The floods share one match, so each meets the state that
 * the earlier ones left.
 */
#include "battle/battle_controller.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "content/catalogs/avatar_card.h"
#include "engine/clock.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/json_message.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "net/player_state_frame.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/address_sanitizer.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/scripted_client.h"
#include "tests/support/second_client.h"
#include "tools/local_service/messages.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <functional>
#include <optional>
#include <string>

namespace lumivex {
namespace {

// These follow the order in which SetUp() lets the members join, and must change along with it.
constexpr int kHonestSlot = 1, kLocalSlot = 2, kHostileSlot = 3;

// The second number in statm is the resident size in pages. With pages of 4096 bytes, 51200 of
// them are 209715200 bytes, and the shift by 20 makes 200 of that.
long ResidentMegabytes() {
    std::ifstream sizes("/proc/self/statm");
    long all = 0, resident = 0;
    sizes >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE) >> 20;
}

/// The whole game in a match with an honest player's, which runs in the second process, and a hostile member
/// on a bare socket.
class Flood : public GameTest {
protected:
    static BattleState& State() { return LumivexBattleController::Instance()->Staging(); }
    static LiveRoom& Room() { return LumivexCloudOnlineService::Instance()->Room(); }
    std::string Honest(const std::vector<std::string>& command) { return _honest->call("play", command); }

    void SetUp() override {
        enterLobby("binh");
        _honest->enterLobby("anna");
        const std::string roomId = Honest({"create", "LEVEL13", "0", "0", "3"});
        Honest({"join", roomId});
        ASSERT_TRUE(Await(Room().ConnectRoomWebSocketAsync(roomId, "practice", GameMode::TeamBattle, 0, "")));
        _hostile->OpenRoom(roomId, "&occ=1");
        // The start waits until the local client knows all three, so that nobody is missing from
        // the match.
        ASSERT_TRUE(runUntil([] { return Room().ActiveRoomMembers().size() == 3; }));
        Honest({"start"});
        // Both remote players need an actor before the floods. ExpectHonestActionsArrive() uses
        // the honest one's without asking whether it is there.
        ASSERT_TRUE(runUntil([] {
            return screen() == ScreenState::Battle && State().Actors->FindRemotePlayer(kHonestSlot) &&
                   State().Actors->FindRemotePlayer(kHostileSlot);
        }));
        Honest({"fight"});
        // The first flood should meet a fight in progress, not a countdown or a protected hero.
        State().Match->PreMatchCountdownRemaining = State().Vitals->PlayerSpawnProtection = 0;
    }

    ScriptedSocket& Hostile() { return *_hostile->room; }
    /// As from a service that passes everything on.
    template <class Message> static void Receive(const Message& message) {
        // The text is made at once and owned by the lambda, so the message may be a temporary. The
        // reader runs later, when the main queue gets to it.
        const auto receive = [text = local_service::Outgoing::Of(message).Text()] { Room().Reader(text); };
        LumivexCloudOnlineService::Instance()->Context().MainQueue->Post(receive);
    }

    /// Two thousand messages a second while frames run.
    void Send(const std::string& what, const std::function<void(int)>& send) {
        // Names the kind of message in every failure below, including those of the honest player's
        // check.
        SCOPED_TRACE(what);
        constexpr double kSeconds = 3;
        constexpr int kPerSecond = 2000;
        const long before = ResidentMegabytes();
        const std::int64_t start = eng::nanoTicks();
        double last = 0, longest = 0;
        int sent = 0, frames = 0;
        const auto seconds = [start] { return static_cast<double>(eng::nanoTicks() - start) * 1e-9; };
        // Serves as the condition of runUntil, so the sending is spread between the frames. The
        // pause is measured from the end of one call to the start of the next, which leaves out
        // the time spent on sending.
        const auto flood = [&] {
            const double now = seconds();
            longest = std::max(longest, now - last);
            ++frames;
            const int due = static_cast<int>(std::min(now, kSeconds) * kPerSecond);
            // At 0.5 s, 1000 messages are due. If only 850 have gone out, this call sends 100 and
            // the next one the rest. A slow frame is thus made up for in portions and not in one
            // burst.
            for (const int end = std::min(due, sent + 100); sent < end; ++sent) send(sent);
            last = seconds();
            return now > kSeconds;
        };
        EXPECT_TRUE(runUntil(flood, 60));
        EXPECT_GT(frames, 10);
        // Comes before the memory is measured, so that the game has run on after the last message.
        ExpectHonestActionsArrive();
        const long grown = ResidentMegabytes() - before;
        fmt::print("{}: {} frames, the longest {:.0f} ms, {} MB more\n", what, frames, longest * 1000, grown);
#ifndef LUMIVEX_ADDRESS_SANITIZER // It keeps freed memory for a while.
        EXPECT_LT(grown, 200);
#endif
        EXPECT_FALSE(State().Match->IsMatchEnded);
    }

    void ExpectHonestActionsArrive() {
        // Always picks a slot other than the present one, or the check would hold without any
        // message.
        const int slot = State().Actors->FindRemotePlayer(kHonestSlot)->ActiveRemoteWeaponSlot == 1 ? 0 : 1;
        Honest({"draw", std::to_string(slot)});
        EXPECT_TRUE(runUntil(
            [&] { return State().Actors->FindRemotePlayer(kHonestSlot)->ActiveRemoteWeaponSlot == slot; }));
    }

private:
    std::optional<SecondClient> _honest{std::in_place, service.Url()};
    std::optional<ScriptedClient> _hostile{std::in_place, service.Url(), "mallory"};
};

TEST_F(Flood, OfOneMemberLeavesTheOthersTheirMatch) {
    const auto own = std::ranges::find(Room().ActiveRoomMembers(), kLocalSlot, &CloudRoomMemberDto::slotId);
    const AvatarCardRef card = CardFromJson(own->avatarJson);
    // The card is changed and sent below, so it must exist and have hair to colour.
    ASSERT_TRUE(card && card->Hair);

    Send("looks", [&](int i) {
        // 997 and 101 have no common factor, so a pair of values comes back only after 100697
        // messages. At most 6000 are sent, and every look is a new one.
        card->Hair.C1 = {static_cast<float>(i % 997) / 997, static_cast<float>(i % 101) / 101, 0.5f};
        Hostile().Send(ClientMessageJson(RoomAppearance{.avatarJson = eng::toJson(*card)}));
    });
    const std::string longText(250'000, 'x');
    // Each extra text is different, so anything kept for each name would show in the memory. One
    // message in a hundred is a grenade with the long text, at most 60 in one flood or about 15
    // MB. Of the others, 3 is a swap, 4 a healing beacon and 5 a trap.
    Send("actions", [&](int i) {
        const bool isGrenade = i % 100 == 0;
        Receive(RoomActionVfx{.slotId = kHostileSlot,
                              .kind = isGrenade ? "grenade"
                                      : i % 3   ? "skill"
                                                : "swap",
                              .skillId = i % 2 ? kSkillTrap : kSkillHealingBeacon,
                              .wpnSlot = i % 3,
                              .extra = isGrenade ? longText + std::to_string(i) : fmt::format("mesh/{}", i),
                              .dir = glm::vec3{0, 0, 1}});
    });
    EXPECT_LE(State().Field->Deployables.size(), 64u);
    // One frame in five lacks the alive flag though its health stays at 2000, so the player keeps
    // dying and coming back.
    Send("frames", [&](int i) {
        PlayerStateBytes bytes;
        const auto flags = static_cast<std::uint8_t>(i % 5 ? kActionAlive : 0);
        PackPlayerStateFrame({.wpnSlot = i % 3, .actionFlags = flags, .hp = 2000, .maxHp = 2300},
                             kHostileSlot, RoomTeam::Blue, bytes);
        Hostile().SendBinary(bytes);
    });
    // The long text isn't JSON at all. The scores of 999 are looked at again in the last check.
    Send("objectives", [&](int i) {
        const bool isLong = i % 100 == 0;
        Receive(RoomObjectiveSync{.scoreBlue = 999,
                                  .scoreRed = 999,
                                  .objectiveJson = isLong ? longText : R"({"treasureCarrierSlot":1})"});
    });

    // Taken before the first push, as the measure for how high the hero rises.
    const float ground = State().Body->Position().y;
    float highest = ground;
    Send("pushes", [&](int) {
        Receive(RoomKnockback{.attackerSlot = kHostileSlot,
                              .targetSlot = kLocalSlot,
                              .skillId = kSkillShockwave,
                              .force = 15,
                              .lift = 14});
        // Read in the same call that posts the push, so it sees the height that earlier pushes
        // have brought about.
        highest = std::max(highest, State().Body->Position().y);
    });
    EXPECT_LT(highest, ground + 8);

    Send("hits and kills", [&](int i) {
        // Odd numbers kill the bots 1 and 3 in turn. Of the even ones, 2 hits the local player and
        // 4 the honest one, each time with a weapon name not used before.
        if (i % 2) return Receive(RoomNpcKill{.npcIndex = i % 4, .killerSlot = kHostileSlot});
        Receive(RoomCombatDamage{.attackerSlot = kHostileSlot,
                                 .targetSlot = i % 4 ? kLocalSlot : kHonestSlot,
                                 .newHp = 2000,
                                 .weaponRes = fmt::format("rpg_{}", i)});
    });
    Send("returns and buffs", [&](int i) {
        if (i % 2)
            return Receive(RoomRespawn{
                .slotId = kHostileSlot, .team = RoomTeam::Blue, .hp = 2000, .maxHp = 2000, .pos = {0, 1, 0}});
        Receive(RoomAllyBuff{.attackerSlot = kHostileSlot,
                             .skillId = kSkillShield,
                             .value = 100,
                             .duration = 5,
                             .targetSlot = kLocalSlot});
    });
    Send("chat and toasts", [&](int i) {
        if (i % 2) return Receive(RoomChatLine{.slotId = kHostileSlot, .text = std::to_string(i)});
        Receive(SystemToast{std::to_string(i)});
    });
    // The end is claimed in two ways, by the member through the service and as a finished result
    // straight to the reader. Send() then expects the match to be still running.
    Send("ends", [&](int i) {
        if (i % 2) return Hostile().Send(ClientMessageJson(RoomMatchEnded{}));
        Receive(RoomMatchResult{.winnerTeam = 1, .scoreBlue = 999});
    });
    // Two kinds of message above carried a score of 999. A sum below 100 shows that neither has
    // stayed on the board.
    EXPECT_LT(State().Match->ScoreBlue + State().Match->ScoreRed, 100);
}

} // namespace
} // namespace lumivex
