#pragma once

#include "engine/ui.h"

namespace lumivex {

/// Makes an image cover its rectangle without stretching; the excess is cropped on both sides.
class AspectCoverRawImageFitter final : public eng::Component {
public:
    // Change freely, then call `ApplyFitNow`.
    eng::Ref<eng::RawImage> Raw;     ///< defaults to the one on its own object
    eng::Rect BaseUv{0, 0, 1, 1};    ///< the part of the texture to show
    float SrcAspect = 1.5f;          ///< width / height of that part
    float ExpectedTargetAspect = -1; ///< used until the rectangle is laid out; unset at 0.05 and below

    /// Also runs automatically whenever the rectangle changes.
    void ApplyFitNow();

    void start() override { ApplyFitNow(); }
    void becameEnabled() override { ApplyFitNow(); }
    void resized() override { ApplyFitNow(); }
    void lateUpdate() override;

private:
    float TargetAspect(const glm::vec2& size) const;
    glm::vec2 _lastSize{-1};
};

} // namespace lumivex
