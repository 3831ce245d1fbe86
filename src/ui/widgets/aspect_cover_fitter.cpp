/*
 * Crops a raw image by narrowing the texture region it shows, never by resizing its rectangle.
 * `ApplyFitNow` does the work and remembers the size it used; `lateUpdate` compares against that
 * and refits after a change.
 */
#include "ui/widgets/aspect_cover_fitter.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {
constexpr float kMinAspect = 0.05f;
}

float AspectCoverRawImageFitter::TargetAspect(const glm::vec2& size) const {
    // Possibly the unset -1, on which `ApplyFitNow` leaves the image as it is.
    if (size.x <= 4 || size.y <= 4) return ExpectedTargetAspect;
    const float aspect = size.x / size.y;
    // It has not reached its final size yet.
    const bool small = size.y < 35 || size.x < 60;
    const bool unexpectedAspect =
        ExpectedTargetAspect > kMinAspect && std::abs(ExpectedTargetAspect - aspect) > 0.35f;
    // With 2.25 expected, a 50 x 30 rectangle has aspect 1.67 and is small, so 2.25 is used.
    return small && unexpectedAspect ? ExpectedTargetAspect : aspect;
}

void AspectCoverRawImageFitter::ApplyFitNow() {
    constexpr float kSame = 0.015f, kMinShown = 0.08f;
    if (!Raw) Raw = object().get<eng::RawImage>();
    const eng::Rectangle* own = object().rectangle();
    if (!Raw || !own || SrcAspect <= kMinAspect) return;
    _lastSize = own->size();
    const float target = TargetAspect(_lastSize);
    if (target <= kMinAspect) return;
    // The share of `BaseUv` to show on each axis. Target 2 with source 1.5 gives shown.y = 0.75,
    // cutting an eighth off the top and the bottom.
    glm::vec2 shown(1);
    if (target > SrcAspect + kSame)
        shown.y = std::max(SrcAspect / target, kMinShown);
    else if (target < SrcAspect - kSame)
        shown.x = std::max(target / SrcAspect, kMinShown);
    const glm::vec2 size = shown * BaseUv.size();
    const glm::vec2 corner = BaseUv.center() - size * 0.5f;
    Raw->setTextureRect({corner.x, corner.y, size.x, size.y});
}

void AspectCoverRawImageFitter::lateUpdate() {
    const eng::Rectangle* own = object().rectangle();
    if (!own) return;
    const glm::vec2 change = glm::abs(own->size() - _lastSize);
    if (change.x > 0.25f || change.y > 0.25f) ApplyFitNow();
}

} // namespace lumivex
