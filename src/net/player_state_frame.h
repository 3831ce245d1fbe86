#pragma once

#include "net/battle_room.h"

#include <array>
#include <cstdint>

namespace lumivex {

using PlayerStateBytes = std::array<std::uint8_t, kPlayerStateFrameSize>;

/// `PlayerStateLayout` has the fields. Values that don't fit are limited.
void PackPlayerStateFrame(const PlayerStateFrame& state, int slotId, RoomTeam team, PlayerStateBytes& out);

} // namespace lumivex
