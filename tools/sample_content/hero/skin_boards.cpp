/*
 * Maps a limb's rectangle in the skin texture to metres on the body, so that painting can go by
 * real size instead of pixels.
 */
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
        // Narrows from 0.15 at height 0.335 to 0.09 at 0.535; 0.435 gives 0.12.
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
    const SkinArea& area = AreaOf(limb);
    const bool arm = limb == Limb::Arm || limb == Limb::Hand;
    const float middle = side == Side::Front ? 0.5f : side == Side::Back ? 0.0f : 0.75f;
    const float low = arm ? 0 : area.to, high = arm ? area.to - area.from : area.from;
    const auto pixel = [](float fraction, int length) {
        return static_cast<int>(std::lround(fraction * static_cast<float>(length)));
    };
    // Each edge is rounded by itself and the size is the difference, so areas that share an edge
    // meet without a gap.
    const int left = pixel(area.left, art.width()), top = pixel(area.top, art.height());
    const int width = pixel(area.right, art.width()) - left, height = pixel(area.bottom, art.height()) - top;
    return {art,
            {left, top, width, height},
            [=](glm::vec2 fraction) {
                const float y = low + (high - low) * fraction.y;
                // Wraps to the shorter way round: for the back, a fraction of 0.9 becomes -0.1,
                // just left of the centre.
                const float turn = eng::repeat(fraction.x - middle + 0.5f, 1) - 0.5f;
                return glm::vec2(turn * eng::kTwoPi * RadiusAt(limb, y), y);
            },
            (high - low) / static_cast<float>(height)};
}

} // namespace sample
