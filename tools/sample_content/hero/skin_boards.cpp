#include "tools/sample_content/hero/skin_boards.h"

#include "engine/space.h"

#include <cmath>

namespace sample {

namespace {

float RadiusAt(Limb limb, float height) {
    switch (limb) {
    case Limb::Head:
        return 0.18f;
    case Limb::Torso:
        if (height > 0.6f) return 0.095f;
        return 0.15f - 0.06f * eng::clamp01((height - 0.335f) / 0.2f);
    case Limb::Arm:
        return 0.044f;
    case Limb::Hand:
        return 0.043f;
    case Limb::Leg:
        return 0.055f;
    default:
        return 0.066f;
    }
}

} // namespace

Board SkinBoard(TintedArt& art, Limb limb, Side side) {
    const SkinBand& band = BandOf(limb);
    const bool arm = limb == Limb::Arm || limb == Limb::Hand;
    const float middle = side == Side::Front ? 0.5f : side == Side::Back ? 0.0f : 0.75f;
    const float low = arm ? 0 : band.to, high = arm ? band.to - band.from : band.from;
    const auto row = [&](float v) {
        return static_cast<int>(std::lround(v * static_cast<float>(art.height())));
    };
    const int top = row(band.top), bottom = row(band.bottom);
    return {art,
            {0, top, art.width(), bottom - top},
            [=](glm::vec2 share) {
                const float y = low + (high - low) * share.y;
                const float turn = eng::repeat(share.x - middle + 0.5f, 1) - 0.5f;
                return glm::vec2(turn * 6.2831853f * RadiusAt(limb, y), y);
            },
            0.0014f};
}

} // namespace sample
