#pragma once

#include "net/battle_room.h"

#include <array>
#include <cstdint>

namespace lumivex {

using PlayerStateBytes = std::array<std::uint8_t, kPlayerStateFrameSize>;

/// The binary frame, little-endian: kind (0), slot (1), team (2), class × 16 + weapon slot (3), action flags
/// (4), position and yaw as floats (5), health and max health as 16 bits (21), pitch in half degrees (25),
/// velocity in hundredths as signed 16 bits (26).
void PackPlayerStateFrame(const PlayerStateFrame& state, int slotId, int team, PlayerStateBytes& out);

} // namespace lumivex
