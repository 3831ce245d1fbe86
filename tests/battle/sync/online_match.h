/*
 * Runs a battle against a recorded room instead of a network, with the test playing the other
 * member. Sit fills the room, StartAs then starts the match, and the Receive methods raise the
 * room's events as if a message had come in. Player frames and bot snapshots are packed into bytes
 * first, so the match's own decoding is tested along with its reaction.
 */
#pragma once

#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/sync/npc_snapshots.h"
#include "net/player_state_frame.h"
#include "tests/support/battle_match.h"
#include "tests/support/recording_room.h"

#include <stdexcept>
#include <string>
#include <vector>

namespace lumivex {

/// The room must outlive the match that points at it.
struct WithRecordingRoom {
    // Bases are destroyed in reverse order, so this one must stay listed before BattleMatch.
    RecordingRoom Room;
};

/// A match in a room of two: "An" in slot 1 is the host, of the blue team; "Bình" in slot 2 is red.
class OnlineMatch : public WithRecordingRoom, public BattleMatch {
public:
    static constexpr int kHost = 1, kGuest = 2;

    // Wider than what is sent: ReceiveSnapshot casts Id to one byte and the last three fields to
    // two, so an Id of 300 arrives as 44.
    struct NpcRecord {
        int Id = 0;
        std::uint8_t Flags = 0;
        glm::vec3 Position{0};
        int Health = 1000, MaxHealth = 1000, StageOrTally = 0;
    };
    // kMother is 128 + 64 and so contains kVictim's bit; testing that bit alone does not tell the
    // two apart.
    static constexpr std::uint8_t kAlive = 1, kBoss = 2, kFiring = 16, kVictim = 64, kMother = 192;

    OnlineMatch() { State().Outside->Room = &Room; }

    /// Recreates the room and takes that seat in it.
    void Sit(int slotId, int bots = 0) {
        Room.members = {{.slotId = kHost, .username = "an", .charName = "An", .team = RoomTeam::Blue},
                        {.slotId = kGuest, .username = "binh", .charName = "Bình", .team = RoomTeam::Red}};
        Room.meta = CloudRoomDto{.hostUsername = "an", .botCount = bots};
        Room.slotId = slotId;
        Room.team = TeamOf(slotId);
        Room.host = slotId == kHost;
    }

    /// On the flat floor.
    void StartAs(int slotId, GameMode mode = GameMode::TeamBattle, int bots = 0) {
        // Sit raises no roster event, so it comes before the start.
        Sit(slotId, bots);
        Start({.Map = kFlatFloor, .Mode = mode, .Bots = bots, .Players = 2 + bots});
    }

    static RoomTeam TeamOf(int slotId) { return slotId == kHost ? RoomTeam::Blue : RoomTeam::Red; }
    int OtherSlot() const { return Room.slotId == kHost ? kGuest : kHost; }
    BotActor& Other() { return *State().Actors->FindRemotePlayer(OtherSlot()); }
    /// The bot of that number, counted from 0.
    BotActor& Npc(int number) {
        // The number is lowered for bots only, as && skips the right side for remote players.
        for (BotActor& actor : *State().Actors) {
            if (!actor.IsRemoteOnlinePlayer && number-- == 0) return actor;
        }
        throw std::out_of_range("no such bot");
    }

    static PlayerStateFrame Standing(const glm::vec3& position, std::uint8_t flags = kActionAlive) {
        return {.actionFlags = flags, .pos = position, .hp = 2000, .maxHp = 2300};
    }

    /// From the other member, unless a slot is given.
    void ReceiveFrame(const PlayerStateFrame& frame, int slotId = 0,
                      std::size_t size = kPlayerStateFrameSize) {
        PlayerStateBytes bytes;
        // Packs the whole frame and then cuts it, so a short one lacks its tail. The size must not
        // exceed the buffer.
        PackPlayerStateFrame(frame, slotId > 0 ? slotId : OtherSlot(), TeamOf(OtherSlot()), bytes);
        Room.OnRemotePlayerBinaryState.raise(std::span(bytes).first(size));
    }

    void ReceiveSnapshot(const std::vector<NpcRecord>& records, int sender = kHost) {
        eng::ByteWriter packet;
        // The count is one byte. Each record takes 22: 1 + 1 + 12 for the position + 2 zero bytes
        // + 3 × 2.
        packet.add(kFrameKindNpcSnapshot).add(std::uint8_t(sender)).add(std::uint8_t(records.size()));
        for (const NpcRecord& record : records) {
            packet.add(std::uint8_t(record.Id)).add(record.Flags);
            packet.add(record.Position.x).add(record.Position.y).add(record.Position.z).add(std::int16_t(0));
            packet.add(std::uint16_t(record.Health)).add(std::uint16_t(record.MaxHealth));
            packet.add(std::uint16_t(record.StageOrTally));
        }
        Room.OnRemoteNpcBinarySnapshot.raise(packet.bytes());
    }

    void ReceiveObjective(const RoomObjectiveSync& message) { Room.OnRemoteObjectiveFullSync.raise(message); }
};

} // namespace lumivex
