#pragma once

#include "engine/task.h"
#include "net/network_state.h"
#include "progression/outcome.h"

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

class GameSocket;
class NetworkContext;
class RoomOperations;
struct PlayerState;

/// The account's characters: from the class slots while the cloud session is signed in, else from the game
/// server. Messages are ready to show.
class CharacterOperations {
public:
    CharacterOperations(NetworkContext& context, GameSocket& game, RoomOperations& rooms)
        : _context(context), _game(game), _rooms(rooms) {}

    /// Rebuilds `Characters` and `ActiveCharacter`; `player` may be null. A blank name becomes
    /// `fallbackName`.
    void SyncCharactersFromSystems(const PlayerState* player, std::string_view fallbackName);
    eng::Task<> RefreshCharactersAsync();
    /// The caller has already saved the class slot.
    eng::Task<Outcome> CreateCharacterAsync(std::string charName, Occupation occupationZeroBased);
    eng::Task<> SelectAndEnterLobbyAsync(std::optional<RemoteCharacterInfo> character);
    eng::Task<Outcome> BuyShopItemAsync(int sid, int type, int subtype);

private:
    NetworkContext& _context;
    GameSocket& _game;
    RoomOperations& _rooms;
};

} // namespace lumivex
