/*
 * Takes the room's text messages, parsed into one struct per type, and sends each to its overload
 * of Take. Types without an overload of their own go to the template, which just raises their
 * event. Handlers that change the room copy do so before they raise anything, so listeners find
 * the new state there. Chat lines and knockbacks are corrected on a private copy of the message
 * first.
 */
#include "net/cloud/room_reader.h"

#include "net/cloud/cloud_state.h"
#include "net/cloud/live_room.h"
#include "net/cloud/local_loadout.h"
#include "net/cloud/round_trip_meter.h"
#include "net/service_clock.h"

#include <algorithm>
#include <optional>
#include <string>

namespace lumivex {
namespace {

constexpr int kDefaultKnockbackSkill = 3;
constexpr float kMinKnockbackForce = 0.1f;
constexpr float kDefaultKnockbackForce = 15;
constexpr float kDefaultKnockbackLift = 2.5f;

} // namespace

void RoomReader::HandleRoomWsJsonOnMainThread(std::string_view rawJson) {
    // For each parsed type, overload resolution prefers the plain Take to the template, so a new
    // overload takes effect without a change here.
    ReadServiceMessage<RoomMessages>(rawJson, [this](const auto& message) { Take(message); });
}

template <class Message> void RoomReader::Take(const Message& message) { Raise(message); }

template <class Message> void RoomReader::Raise(const Message& message) {
    // The event is chosen by the message's static type.
    _room.On<Message>().raise(message);
}

// The waiting room

template <class Message> void RoomReader::TakeMetaAndRoster(const Message& message) {
    // A part that the message lacks leaves the copy as it was, whereas a roster that was sent
    // empty does clear the members.
    if (message.meta) {
        _room.TakeRecord(*message.meta);
        SetServiceTime(message.meta->serverNowMs);
    }
    if (message.members) _room.Copy.ActiveRoomMembers = *message.members;
}

template <class Message> void RoomReader::TakeLocalTeam(const Message& message) {
    if (!message.members) return;
    for (const CloudRoomMemberDto& member : *message.members) {
        // Relies on the slot id stored on joining. When no member has that slot, the team stays
        // unchanged.
        if (member.slotId == _room.Copy.LocalRoomSlotId) _room.Copy.LocalRoomTeam = member.team;
    }
}

void RoomReader::Take(const RoomJoined& message) {
    // Slot ids start at 1 here, so a reply with 0 is stored as 1. CountKill depends on this, since
    // it gets 0 for "nobody".
    _room.Copy.LocalRoomSlotId = std::max(message.yourSlotId, 1);
    _room.Copy.LocalRoomTeam = std::max(message.yourTeam, RoomTeam::Blue);
    TakeMetaAndRoster(message);
    // Slot, team and roster are stored by now, so these calls and the roster listeners work with
    // the new room.
    _room.SendWaitingChoices();
    _room.SendBinaryWsPing();
    _room.SendRoomSyncAppearanceAsync();
    _room.OnRoomRosterUpdated.raise();
}

void RoomReader::Take(const RoomStateUpdate& message) {
    TakeMetaAndRoster(message);
    TakeLocalTeam(message);
    _room.ShowChoices();
    _room.OnRoomRosterUpdated.raise();
}

void RoomReader::Take(const RoomMemberLeft& message) {
    TakeMetaAndRoster(message);
    _room.ShowChoices();
    // Slot and names come from the message, because the roster taken above may no longer contain
    // the member.
    _room.OnRoomMemberLeft.raise(message.slotId, message.username, message.charName);
    _room.OnRoomRosterUpdated.raise();
}

void RoomReader::Take(const RoomClosed& message) {
    // Read before the disconnect, so that the event names the closed room whatever the disconnect
    // resets.
    const std::string roomId = _room.ActiveOnlineRoomId();
    _room.DisconnectRoomWebSocket(true);
    _room.OnRoomClosed.raise(roomId, false);
    if (IsBattleRunning()) _events.LobbyScreenRequested.raise();
    _events.ToastRequested.raise(message.reason.empty() ? "Phòng đấu đã đóng." : message.reason);
}

void RoomReader::Take(const RoomChatLine& message) {
    RoomChatLine line = message;
    line.rankTier = std::max(line.rankTier, 1);
    Raise(line);
}

void RoomReader::Take(const SystemToast& message) {
    if (!message.text.empty()) _events.ToastRequested.raise(message.text);
}

void RoomReader::Take(const SocketPong& pong) {
    _room.TakePong(pong.seq);
    // Yields a sample only if the socket thread has not already consumed this sequence number.
    _meter.TryMeasureMainThreadFallbackPongRtt(pong.seq, pong.clientTs);
}

// The match

void RoomReader::Take(const RoomMatchStarted& message) {
    TakeMetaAndRoster(message);
    TakeLocalTeam(message);
    _room.ShowStart();
    // The listeners get a pointer into the message, or null without a meta record. It must not be
    // kept after the event.
    _room.OnRoomMatchStarted.raise(message.meta ? &*message.meta : nullptr);
}

void RoomReader::Take(const RoomMatchResult& message) {
    TakeMetaAndRoster(message);
    Raise(message);
}

template <class Message> void RoomReader::MergeScores(const Message& message) {
    std::optional<CloudRoomDto>& meta = _room.Copy.ActiveRoomMeta;
    if (!meta) return;
    // Keeps the larger value, so a message that arrives late cannot take points back: 5 stays 5
    // when an older message says 4.
    meta->scoreBlue = std::max(meta->scoreBlue, message.scoreBlue);
    meta->scoreRed = std::max(meta->scoreRed, message.scoreRed);
}

/// Whoever is still loading the match takes them from the roster.
void RoomReader::CountKill(int killerSlot, int victimSlot) {
    for (CloudRoomMemberDto& member : _room.Copy.ActiveRoomMembers) {
        // Two separate tests, so a player who killed himself gets both a kill and a death.
        if (member.slotId == killerSlot) ++member.kills;
        if (member.slotId == victimSlot) ++member.deaths;
    }
}

void RoomReader::Take(const RoomCombatDamage& message) {
    MergeScores(message);
    if (message.killed) CountKill(message.attackerSlot, message.targetSlot);
    Raise(message);
}

void RoomReader::Take(const RoomNpcKill& message) {
    MergeScores(message);
    // No member has slot 0, so only the killer's count changes.
    CountKill(message.killerSlot, 0);
    Raise(message);
}

void RoomReader::Take(const RoomKnockback& message) {
    RoomKnockback knockback = message;
    if (knockback.skillId <= 0) knockback.skillId = kDefaultKnockbackSkill;
    // The negated comparison also catches NaN, which would pass a test for `<=`. A force of
    // exactly 0.1 becomes 15, while a lift of 0 below is valid and stays.
    if (!(knockback.force > kMinKnockbackForce)) knockback.force = kDefaultKnockbackForce;
    if (!(knockback.lift >= 0)) knockback.lift = kDefaultKnockbackLift;
    Raise(knockback);
}

void RoomReader::Take(const RoomAllyBuff& message) {
    // A target of 0 or less addresses everyone; a buff for another player's slot is dropped.
    if (message.targetSlot <= 0 || message.targetSlot == _room.LocalRoomSlotId()) Raise(message);
}

void RoomReader::Take(const RoomObjectiveSync& message) {
    MergeScores(message);
    if (std::optional<CloudRoomDto>& meta = _room.Copy.ActiveRoomMeta) {
        // A stage of 0 or less, like an empty objective text below, keeps the stored value.
        if (message.bossStage > 0) meta->bossStage = message.bossStage;
        if (const float ratio = message.bossHpRatio.value_or(0); ratio >= 0) meta->bossHpRatio = ratio;
        if (!message.objectiveJson.empty()) meta->objectiveJson = message.objectiveJson;
    }
    // Listeners get the message as it came, so its scores can be lower than the merged ones in the
    // room copy.
    Raise(message);
}

} // namespace lumivex
