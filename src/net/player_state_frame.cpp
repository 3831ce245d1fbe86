#include "net/player_state_frame.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>

namespace lumivex {
namespace {

constexpr int kMaxFrameHealth = 65000;
constexpr int kMaxPitchHalfDegrees = 120;
constexpr int kMaxVelocityHundredths = 32000;

/// The product is formed in single precision, and halves go to the even integer, as every peer does it.
int Quantize(float value, float scale, int limit) {
    const float product = value * scale;
    if (std::isnan(product)) return 0;
    return static_cast<int>(std::clamp<double>(std::nearbyint(double(product)), -limit, limit));
}

class FrameWriter {
public:
    explicit FrameWriter(PlayerStateBytes& out) : _out(out) {}
    void Byte(unsigned value) { _out[_offset++] = static_cast<std::uint8_t>(value); }
    void Short(unsigned value) {
        Byte(value);
        Byte(value >> 8);
    }
    void Float(float value) {
        const auto bits = std::bit_cast<std::uint32_t>(value);
        Short(bits);
        Short(bits >> 16);
    }

private:
    PlayerStateBytes& _out;
    std::size_t _offset = 0;
};

} // namespace

void PackPlayerStateFrame(const PlayerStateFrame& state, int slotId, int team, PlayerStateBytes& out) {
    FrameWriter writer(out);
    writer.Byte(kFrameKindPlayerState);
    writer.Byte(slotId);
    writer.Byte(team);
    writer.Byte(unsigned(state.occ) << 4 | (unsigned(state.wpnSlot) & 7));
    writer.Byte(state.actionFlags);
    for (int axis = 0; axis < 3; ++axis) writer.Float(state.pos[axis]);
    writer.Float(state.yaw);
    writer.Short(std::clamp(state.hp, 0, kMaxFrameHealth));
    writer.Short(std::clamp(state.maxHp, 1, kMaxFrameHealth));
    writer.Byte(Quantize(state.aimPitchDeg, 2, kMaxPitchHalfDegrees));
    for (int axis = 0; axis < 3; ++axis)
        writer.Short(Quantize(state.velocity[axis], 100, kMaxVelocityHundredths));
}

} // namespace lumivex
