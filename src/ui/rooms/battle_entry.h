#pragma once
#include "engine/task.h"
#include "engine/texture.h"
#include "net/room_records.h"

namespace lumivex {

class LumivexDataManager;
class RoomContext;
struct MatchSetup;

/// The loading artwork for the selected mode and map; none when no artwork is there.
eng::Ref<eng::Sprite> ResolveV533MatchLoadingArtworkSprite(const MatchSetup& setup, LumivexDataManager* dm);

/// The only entry point from the lobby into a battle: shows the loading overlay, finds a room for an online
/// player, and starts the match. Its waits are bounded, so it always ends in the battle, with or without a
/// room, unless the match has ended meanwhile: then it leads back to the lobby.
class BattleEntry {
public:
    explicit BattleEntry(RoomContext& context) : _context(context) {}

    /// A second start while one runs does nothing.
    void CoLoadAndEnterBattle();

private:
    eng::Routine Load();
    void ShowOverlay();
    eng::Routine SettleRoom();
    eng::Routine FindRoom();
    eng::Routine StartWaitingRoom();
    bool HasMatchEnded() const;

    RoomContext& _context;
    RoomMatch _match; ///< that is loading; none before the room is known
};

} // namespace lumivex
