/*
 * Lists, creates and selects characters and buys shop items, each through one of two back ends.
 * While the cloud session is signed in, the list is rebuilt from the local class slots and changes
 * are uploaded as a whole profile. Otherwise each step is an RPC on the game socket, whose text
 * reply is read by the Lua parser. On that path a refresh or a creation can lead on into the
 * lobby, which fetches the wallet and then the rooms.
 */
#include "net/account/character_operations.h"

#include "engine/text.h"
#include "net/account/room_operations.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "net/network_context.h"
#include "net/sockets/game_packets.h"
#include "net/sockets/game_socket.h"
#include "net/sockets/lua_light_parser.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slot.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr int kSlotCharacterBattleForce = 4200;
/// The game server still knows five classes.
constexpr int kServerClasses = 5;

// The first key wins; the second is its fallback, and with neither the result is kAbsentAmount. A
// reply with only gold = 500 gives 500 for the pair gp and gold.
int WalletValue(std::string_view reply, std::string_view key, std::string_view otherKey) {
    return LuaLightParser::ExtractInt(reply, key, LuaLightParser::ExtractInt(reply, otherKey, kAbsentAmount));
}

} // namespace

void CharacterOperations::SyncCharactersFromSystems(const PlayerState* player,
                                                    std::string_view fallbackName) {
    NetworkState& state = _context.State;
    // Cleared before the null test, so a missing player leaves an empty list and no active
    // character, not stale ones.
    state.Characters.clear();
    state.ActiveCharacter.reset();
    if (!player) return;
    for (const Occupation occ : kOccupations) {
        const SavedClassCharacterSlot& slot = player->SavedClassSlots[occ];
        if (!slot.Created) continue;
        // Ids start at 1: occupation number 0 gets id 1. A stored level below 1 is shown as 1.
        state.Characters.push_back({.Id = NumberOf(occ) + 1,
                                    .Name = eng::blank(slot.Name) ? std::string(fallbackName) : slot.Name,
                                    .Level = std::max(slot.Level, 1),
                                    .Occupation = occ,
                                    .BattleForce = kSlotCharacterBattleForce});
        // The first created slot is taken provisionally, and the slot of the active profile
        // replaces it. With slots 0 and 2 created and 2 active, the choice goes from 0 to 2; if
        // the active profile's slot is not created, 0 stays.
        if (occ == player->ActiveProfileOccupation() || !state.ActiveCharacter)
            state.ActiveCharacter = state.Characters.back();
    }
}

eng::Task<> CharacterOperations::RefreshCharactersAsync() {
    if (const LumivexCloudOnlineService* const cloud = SignedInCloud()) {
        SyncCharactersFromSystems(LumivexGameSystems::Instance(), cloud->Username());
        co_return;
    }
    // Without a connection, and likewise after a reply that cannot be parsed, the previous list
    // stays as it was.
    if (!_game.IsConnected()) co_return;
    const auto alive = _context.shared_from_this();
    const RpcArguments none;
    const std::string reply = co_await _game.CallRpcAsync("player_list", none);
    auto characters = LuaLightParser::ParseCharacterList(reply);
    if (!characters) co_return;
    NetworkState& state = _context.State;
    state.Characters = std::move(*characters);
    // Picks the first character just when none is active, so a refresh does not override an
    // existing choice.
    if (!state.Characters.empty() && !state.ActiveCharacter)
        co_await SelectAndEnterLobbyAsync(state.Characters.front());
}

eng::Task<Outcome> CharacterOperations::CreateCharacterAsync(std::string charName,
                                                             Occupation occupationZeroBased) {
    const auto alive = _context.shared_from_this();
    if (LumivexCloudOnlineService* const cloud = SignedInCloud()) {
        // The slot is already saved, so the list is rebuilt from it before the upload; the new
        // name serves as fallback for blank slots.
        SyncCharactersFromSystems(LumivexGameSystems::Instance(), charName);
        co_await cloud->Profile().SaveProfileToCloudAsync();
        co_return Done("Đã tạo & lưu nhân vật lên máy chủ Online thành công!");
    }

    // The server numbers its classes from 1 to 5. Occupation 0 becomes 1, and anything from 4 up
    // becomes 5.
    const int classNumber = std::clamp(NumberOf(occupationZeroBased), 0, kServerClasses - 1) + 1;
    const RpcArguments arguments{{"name", charName}, {"id", std::to_string(classNumber)}};
    const std::string reply = co_await _game.CallRpcAsync("player_create", arguments);
    // A reply without an OK still counts as success if it mentions "player".
    if (!LuaLightParser::IsOk(reply) && reply.find("player") == std::string::npos) {
        co_return Refused(LuaLightParser::ExtractString(
            reply, "error", "Không thể tạo nhân vật (trùng tên hoặc lỗi dữ liệu)"));
    }
    co_await RefreshCharactersAsync();
    // The new character is taken to be the last in the refreshed list. This also replaces the
    // first one, which the refresh selects when none was active.
    if (!_context.State.Characters.empty())
        co_await SelectAndEnterLobbyAsync(_context.State.Characters.back());
    co_return Done("Tạo nhân vật thành công!");
}

// Taken by value, because callers pass an element of the character list, and that list may be
// rebuilt during the awaits. An empty value clears the selection.
eng::Task<> CharacterOperations::SelectAndEnterLobbyAsync(std::optional<RemoteCharacterInfo> character) {
    // Set before the connection test, so the choice holds even when nothing can be sent.
    _context.State.ActiveCharacter = character;
    if (!character || !_game.IsConnectedToGame()) co_return;
    const auto alive = _context.shared_from_this();
    // Without a game socket nobody would answer, and the request would only run into its time-out.
    if (_game.IsConnected()) {
        co_await _game.SendGamePacketAsync(BuildEnterLobbyPacket(character->Id));
        const RpcArguments none;
        const std::string info = co_await _game.CallRpcAsync("player_info", none);
        _context.SyncWalletToGameSystems(WalletValue(info, "gp", "gold"), WalletValue(info, "mb", "diamond"),
                                         WalletValue(info, "tb", "tk"));
    }
    // Outside the socket test, so the rooms are refreshed even when the wallet could not be asked
    // for.
    co_await _rooms.RefreshLobbyRoomsAsync();
}

eng::Task<Outcome> CharacterOperations::BuyShopItemAsync(int sid, int type, int subtype) {
    // In a cloud session no purchase request goes out; the profile is uploaded as it stands.
    if (LumivexCloudOnlineService* const cloud = SignedInCloud()) {
        co_await cloud->Profile().SaveProfileToCloudAsync();
        co_return Done(eng::format("Đã đồng bộ mua vật phẩm #{0} lên máy chủ Online!", sid));
    }
    if (!_game.IsConnected()) co_return Refused(kNotConnectedText);

    // The three ids are followed by three fixed ones: item 12 of type 3 and subtype 1 is sent as
    // "12,3,1,1,1,1".
    const RpcArguments arguments{{"buy", eng::format("{0},{1},{2},1,1,1", sid, type, subtype)}};
    const std::string reply = co_await _game.CallRpcAsync("shop_buy", arguments);
    if (LuaLightParser::IsOk(reply)) co_return Done(eng::format("Mua thành công vật phẩm #{0}!", sid));
    co_return Refused("Mua thất bại: " +
                      LuaLightParser::ExtractString(reply, "error", "Không đủ tiền hoặc sai loại"));
}

} // namespace lumivex
