#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/local_loadout.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr int kMaxBots = 15;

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

eng::Task<> LiveRoom::SendRoomSetReadyAsync(bool ready) { return SendAsync(RoomSetReady{ready}); }

eng::Task<> LiveRoom::SendRoomSwapTeamAsync() { return SendAsync(RoomSwapTeam{}); }

eng::Task<> LiveRoom::SendRoomChatAsync(std::string_view text) {
    if (eng::blank(text)) co_return;
    const RoomChatLine line{.text = std::string(eng::trim(text))};
    co_await SendAsync(line);
}

eng::Task<> LiveRoom::SendRoomConfigUpdateAsync(const RoomConfigUpdate& config) {
    RoomConfigUpdate limited = config;
    limited.maxPlayers = std::clamp(config.maxPlayers.value_or(0), kMinRoomSize, kMaxRoomSize);
    limited.botCount = std::clamp(config.botCount.value_or(0), 0, kMaxBots);
    limited.autoBalance = config.autoBalance.value_or(false);
    return SendAsync(limited);
}

eng::Task<> LiveRoom::SendRoomUpdateBotCountAsync(int botCount) {
    return SendAsync(RoomConfigUpdate{.botCount = std::clamp(botCount, 0, kMaxBots)});
}

eng::Task<> LiveRoom::SendRoomStartMatchAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                              GameMode resolvedEngineMode) {
    return SendAsync(RoomStartMatch{StageOf(resolvedMapIndex, resolvedMapTitle, resolvedEngineMode)});
}

eng::Task<> LiveRoom::SendRoomEnableBotFallbackAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                                     GameMode resolvedEngineMode) {
    return SendAsync(RoomEnableBotFallback{StageOf(resolvedMapIndex, resolvedMapTitle, resolvedEngineMode)});
}

eng::Task<> LiveRoom::SendRoomMatchEndedAsync() { return SendAsync(RoomMatchEnded{}); }

eng::Task<> LiveRoom::SendRoomSyncAppearanceAsync() {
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
