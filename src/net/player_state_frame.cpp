/*
 * Writes one player's state into the fixed-size byte frame that is sent to the other members of a
 * room. Position and yaw go out as raw floats, while velocity, pitch and health are limited and
 * narrowed to smaller integers. PlayerStateLayout supplies the offsets, so sender and receiver
 * have to agree on it.
 */
#include "net/player_state_frame.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstring>

namespace lumivex {
namespace {

// Stays below 65535, the most that the unsigned 16-bit field holds.
constexpr int kMaxFrameHealth = 65000;
// In half degrees, so 60 degrees either way; 120 still fits a signed byte.
constexpr int kMaxPitchHalfDegrees = 120;
// In hundredths, so 320 units per axis, within the signed 16-bit range.
constexpr int kMaxVelocityHundredths = 32000;

/// The product is formed in single precision, and halves go to the even integer, as every peer does it.
int Quantize(float value, float scale, int limit) {
    const float product = value * scale;
    // Clamping does not catch NaN, and converting it to int would be undefined.
    if (std::isnan(product)) return 0;
    // A pitch of 1.25 gives 2.5 and rounds to 2; a pitch of 75 gives 150 and is limited to 120.
    return static_cast<int>(std::clamp<double>(std::nearbyint(double(product)), -limit, limit));
}

template <class T> void Put(PlayerStateBytes& out, std::size_t offset, T value) {
    static_assert(std::endian::native == std::endian::little);
    std::memcpy(&out[offset], &value, sizeof value);
}

} // namespace

void PackPlayerStateFrame(const PlayerStateFrame& state, int slotId, RoomTeam team, PlayerStateBytes& out) {
    using At = PlayerStateLayout;
    out[0] = kFrameKindPlayerState;
    out[At::Slot] = static_cast<std::uint8_t>(slotId);
    out[At::Team] = static_cast<std::uint8_t>(team);
    // The class takes the high four bits and the weapon slot the low three: class 2 with slot 1
    // gives 33.
    out[At::ClassAndWeapon] =
        static_cast<std::uint8_t>(unsigned(state.occ) << 4 | (unsigned(state.wpnSlot) & 7));
    out[At::ActionFlags] = state.actionFlags;
    for (int axis = 0; axis < 3; ++axis) {
        Put(out, At::Position + axis * sizeof(float), state.pos[axis]);
        Put(out, At::Velocity + axis * sizeof(std::int16_t),
            static_cast<std::int16_t>(Quantize(state.velocity[axis], 100, kMaxVelocityHundredths)));
    }
    Put(out, At::Yaw, state.yaw);
    Put(out, At::Health, static_cast<std::uint16_t>(std::clamp(state.hp, 0, kMaxFrameHealth)));
    // At least 1, so a receiver can divide health by it.
    Put(out, At::MaxHealth, static_cast<std::uint16_t>(std::clamp(state.maxHp, 1, kMaxFrameHealth)));
    Put(out, At::Pitch, static_cast<std::int8_t>(Quantize(state.aimPitchDeg, 2, kMaxPitchHalfDegrees)));
}

} // namespace lumivex
