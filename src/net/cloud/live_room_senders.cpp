/*
 * Sends what the local player does in a room and shows choices such as ready, team and settings
 * before the service confirms them. A choice is noted in `_choices`, drawn over the room copy by
 * ShowChoices, and sent behind a ping. Once the pong of the latest such ping arrives, the noted
 * choices are dropped and the service's own state counts again. Choices made before the room is
 * known stay noted until SendWaitingChoices sends them. Match starts take another path: their text
 * is kept in the visit so that RepeatStart can send it again.
 */
#include "engine/clock.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/local_loadout.h"
#include "net/cloud/round_trip_meter.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr int kMaxBots = 15;

/// Overwrites the fields that have a value in `from`.
template <class To> void CopySettings(RoomConfigUpdate from, To& to) {
    engFields(from, [&]<class Value>(std::string_view name, const std::optional<Value>& value) {
        engFields(to, [&]<class Field>(std::string_view target, Field& field) {
            if (name != target || !value) return;
            if constexpr (std::is_same_v<Field, std::optional<Value>>)
                field = value;
            else if constexpr (std::is_same_v<Field, Value>)
                field = *value;
        });
    });
}

bool IsWaiting(const CloudRoomDto& meta) { return meta.status == RoomStatus::Waiting; }

// A negative map index leaves out the title as well, and GameMode::Any leaves out the mode. So
// index -1 with a title and GameMode::Zombie gives a stage that sets only the mode.
RoomStage StageOf(int mapIndex, std::string_view mapTitle, GameMode engineMode) {
    RoomStage stage;
    if (mapIndex >= 0) {
        stage.mapIndex = mapIndex;
        if (!mapTitle.empty()) stage.mapTitle = mapTitle;
    }
    if (engineMode != GameMode::Any) stage.engineMode = engineMode;
    return stage;
}

} // namespace

template <class Message> eng::Task<> LiveRoom::SendAsync(const Message& message) {
    return SendRoomJsonAsync(ClientMessageJson(message));
}

/// The service answers in order. So whatever follows its answer to the ping tells what has become of the
/// choice.
template <class Message> eng::Task<> LiveRoom::SendChoice(const Message& message) {
    // The caller has already noted its choice, so this also discards that one when choices aren't
    // taken now.
    if (!TakesChoices()) _choices = {};
    ShowChoices();
    // What is chosen before the first message of a room follows it.
    if (!IsRoomWsConnected() || !Copy.ActiveRoomMeta) co_return;
    // Only the newest ping counts. If two quick choices go out with pings 7 and 8, the pong for 7
    // leaves both on show and the pong for 8 ends them.
    _lastChoicePing = _meter->AllocatePingSequenceAndStampNow();
    const SocketPing ping{.seq = _lastChoicePing, .clientTs = eng::unixMillis()};
    SendAsync(ping);
    // The message becomes JSON before this coroutine first suspends. Keep it so, as callers pass
    // temporaries by reference.
    co_await SendAsync(message);
}

void LiveRoom::ExpectRoom(bool isExpected) {
    _isExpected = isExpected;
    if (!TakesChoices()) _choices = {};
}

void LiveRoom::TakePong(int seq) {
    if (seq == _lastChoicePing) _choices = {};
}

// Null unless the room is known and has a member in the local slot, so a caller with a seat may
// dereference ActiveRoomMeta. The pointer goes into the member list and lasts only until that list
// changes.
CloudRoomMemberDto* LiveRoom::OwnSeat() {
    const auto found =
        std::ranges::find(Copy.ActiveRoomMembers, Copy.LocalRoomSlotId, &CloudRoomMemberDto::slotId);
    return Copy.ActiveRoomMeta && found != Copy.ActiveRoomMembers.end() ? &*found : nullptr;
}

// Draws the noted choices over the copy of the room, and only while the room is waiting. Applying
// them twice gives the same result.
void LiveRoom::ShowChoices() {
    CloudRoomMemberDto* seat = OwnSeat();
    if (!seat || !IsWaiting(*Copy.ActiveRoomMeta)) return;
    seat->ready = _choices.ready.value_or(seat->ready);
    if (_choices.team) seat->team = Copy.LocalRoomTeam = *_choices.team;
    CloudRoomDto& meta = *Copy.ActiveRoomMeta;
    // With bot fallback the count already in the room copy wins over the chosen one: with 6 there
    // and 2 chosen, CopySettings writes 2 and the 6 is put back.
    const int bots = meta.botCount;
    CopySettings(_choices.config, meta);
    if (meta.botFallback) meta.botCount = bots;
    if (_choices.config.password) meta.hasPassword = !_choices.config.password->empty();
}

// The text and time are kept before sending, and each repeat renews the time, so repeats are over
// two seconds apart. RepeatStart passes the stored text itself, which the assignment leaves
// unchanged.
eng::Task<> LiveRoom::SendStart(const std::string& json) {
    if (_visit) {
        _visit->start = json;
        _visit->startSentAt = eng::realSeconds();
    }
    return SendRoomJsonAsync(json);
}

void LiveRoom::RepeatStart() {
    constexpr double kSeconds = 2;
    if (_visit && !_visit->start.empty() && eng::realSeconds() - _visit->startSentAt > kSeconds)
        SendStart(_visit->start);
}

// Takes the choices out first, because the send methods below note them again one by one. If there
// is no seat or the room is no longer waiting, they are dropped.
void LiveRoom::SendWaitingChoices() {
    RoomChoices choices = std::exchange(_choices, {});
    const CloudRoomMemberDto* seat = OwnSeat();
    if (!seat || !IsWaiting(*Copy.ActiveRoomMeta)) return;
    if (choices.team) ChooseTeam(*choices.team);
    // Ready is sent only if it differs from the seat.
    if (choices.ready && *choices.ready != seat->ready) SendRoomSetReadyAsync(*choices.ready);
    bool hasSettings = false;
    engFields(choices.config, [&](std::string_view, const auto& value) { hasSettings |= value.has_value(); });
    if (hasSettings) SendRoomSettingsAsync(choices.config);
}

eng::Task<> LiveRoom::SendRoomSetReadyAsync(bool ready) {
    _choices.ready = ready;
    return SendChoice(RoomSetReady{ready});
}

// The message names no team, so the expected result is worked out here: Red becomes Blue, anything
// else becomes Red.
eng::Task<> LiveRoom::SendRoomSwapTeamAsync() {
    _choices.team = Copy.LocalRoomTeam == RoomTeam::Red ? RoomTeam::Blue : RoomTeam::Red;
    return SendChoice(RoomSwapTeam{});
}

// A swap only toggles, so it is sent just when the room is known and the player isn't on the
// wanted team. Otherwise the wish is noted, to be compared again in SendWaitingChoices.
void LiveRoom::ChooseTeam(RoomTeam team) {
    if (Copy.ActiveRoomMeta && Copy.LocalRoomTeam != team)
        SendRoomSwapTeamAsync();
    else if (TakesChoices())
        _choices.team = team;
}

// Merges into the settings already noted, so a new bot count doesn't wipe a map chosen just
// before. The message itself carries only the new settings.
eng::Task<> LiveRoom::SendRoomSettingsAsync(const RoomConfigUpdate& settings) {
    CopySettings(settings, _choices.config);
    return SendChoice(settings);
}

eng::Task<> LiveRoom::SendRoomChatAsync(std::string_view text) {
    if (eng::blank(text)) co_return;
    const RoomChatLine line{.text = std::string(eng::trim(text))};
    co_await SendAsync(line);
}

// Always sends the player limit, bot count and auto balance: absent ones become kMinRoomSize, 0
// and false, and 20 bots become 15. Other absent fields stay absent. To change the bot count
// alone, use SendRoomUpdateBotCountAsync.
eng::Task<> LiveRoom::SendRoomConfigUpdateAsync(const RoomConfigUpdate& config) {
    RoomConfigUpdate limited = config;
    limited.maxPlayers = std::clamp(config.maxPlayers.value_or(0), kMinRoomSize, kMaxRoomSize);
    limited.botCount = std::clamp(config.botCount.value_or(0), 0, kMaxBots);
    limited.autoBalance = config.autoBalance.value_or(false);
    return SendRoomSettingsAsync(limited);
}

eng::Task<> LiveRoom::SendRoomUpdateBotCountAsync(int botCount) {
    const RoomConfigUpdate settings{.botCount = std::clamp(botCount, 0, kMaxBots)};
    return SendRoomSettingsAsync(settings);
}

eng::Task<> LiveRoom::SendRoomStartMatchAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                              GameMode resolvedEngineMode) {
    return SendStart(
        ClientMessageJson(RoomStartMatch{StageOf(resolvedMapIndex, resolvedMapTitle, resolvedEngineMode)}));
}

eng::Task<> LiveRoom::SendRoomEnableBotFallbackAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                                     GameMode resolvedEngineMode) {
    return SendStart(ClientMessageJson(
        RoomEnableBotFallback{StageOf(resolvedMapIndex, resolvedMapTitle, resolvedEngineMode)}));
}

eng::Task<> LiveRoom::SendRoomMatchEndedAsync(std::optional<int> matchNo) {
    return SendAsync(RoomMatchEnded{matchNo});
}

eng::Task<> LiveRoom::SendRoomSyncAppearanceAsync() {
    // Asked first so that no loadout is gathered and no avatar JSON built for a closed socket.
    if (!IsRoomWsConnected()) co_return;
    const LocalLoadout loadout = GatherLocalLoadout(Username());
    const RoomAppearance appearance{.charName = loadout.charName,
                                    .occ = loadout.occ,
                                    .gender = loadout.gender,
                                    .formIdx = loadout.formIdx,
                                    .rankTier = loadout.rankTier,
                                    .cardSid = loadout.cardSid,
                                    .maxHp = loadout.maxHp,
                                    .weapon0 = loadout.weapons[0],
                                    .weapon1 = loadout.weapons[1],
                                    .weapon2 = loadout.weapons[2],
                                    .refit0 = loadout.refits[0],
                                    .refit1 = loadout.refits[1],
                                    .refit2 = loadout.refits[2],
                                    .wingId = loadout.wingId,
                                    .petId = loadout.petId,
                                    .avatarJson = BuildAvatarJson(loadout)};
    co_await SendAsync(appearance);
}

} // namespace lumivex
