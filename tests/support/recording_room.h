/*
 * Stands in for a battle's connection: public fields supply the answers, and the send methods
 * append to lists that a test reads afterwards. State frames and snapshots have lists of their
 * own, while JSON text is parsed and sorted by message type. While `connected` is false nothing is
 * recorded, except that `RepeatStart` still counts.
 */
#pragma once

#include "net/battle_room.h"

#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

namespace lumivex {

/// A room without a socket. A test sets the answers, raises the events and reads what the battle sent.
class RecordingRoom : public BattleRoom {
public:
    bool connected = true;
    bool host = true;
    bool isBusy = false; ///< with another write
    std::optional<CloudRoomDto> meta;
    std::vector<CloudRoomMemberDto> members;
    int slotId = 1;
    RoomTeam team = RoomTeam::Blue;
    std::string username = "local";
    int pingMs = 24;

    std::vector<PlayerStateFrame> states;
    std::vector<std::vector<std::uint8_t>> snapshots;
    int appearanceSyncs = 0, repeatedStarts = 0;

    /// What the service would read, in order.
    template <class Message> std::vector<Message>& Sent() { return std::get<List<Message>>(_sent); }

    bool IsRoomWsConnected() const override { return connected; }
    const CloudRoomDto* LostRecord() const override { return connected ? nullptr : ActiveRoomMeta(); }
    // Without a connection the local player is the host, whatever `host` says.
    bool IsLocalPlayerAuthoritativeRoomHost() const override { return !connected || host; }
    const CloudRoomDto* ActiveRoomMeta() const override { return meta ? &*meta : nullptr; }
    const std::vector<CloudRoomMemberDto>& ActiveRoomMembers() const override { return members; }
    int LocalRoomSlotId() const override { return slotId; }
    RoomTeam LocalRoomTeam() const override { return team; }
    const std::string& Username() const override { return username; }
    int LastPingMs() const override { return pingMs; }

    // A busy room refuses the frame and records nothing. One that is merely disconnected returns
    // true, although `Record` drops the frame.
    bool SendBinaryBattleState(const PlayerStateFrame& state) override {
        if (!isBusy) Record(states, state);
        return !isBusy;
    }
    void SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) override {
        // A span doesn't own its bytes, so they are copied to outlive the call.
        Record(snapshots, std::vector<std::uint8_t>(packet.begin(), packet.end()));
    }
    void SendRoomSyncAppearance() override { appearanceSyncs += connected ? 1 : 0; }
    void RepeatStart() override { ++repeatedStarts; }

private:
    template <class Message> using List = std::vector<Message>;

    void SendRoomText(std::string json) override {
        if (!connected) return;
        try {
            // The lambda's template parameter picks the list, so a test reads typed fields and not
            // JSON.
            RoomMessages::Read<MessageSender::Client>(
                eng::json::Document(json).root(),
                [this]<class Message>(const Message& message) { Sent<Message>().push_back(message); });
        } catch (const eng::JsonError&) {
            // The service drops what it can't read, such as a hostile member's name in a kill.
        }
    }

    template <class T> void Record(std::vector<T>& list, const T& value) const {
        if (connected) list.push_back(value);
    }
    // `Sent` picks a list by its type, which compiles only while each message type occurs once.
    RoomMessages::ForEach<List> _sent;
};

} // namespace lumivex
