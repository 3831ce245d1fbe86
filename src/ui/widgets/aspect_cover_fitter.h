#pragma once

#include "engine/ui.h"

namespace lumivex {

/// Lets a picture cover its rectangle without being stretched: what is too much is cut off on both sides.
class AspectCoverRawImageFitter final : public eng::Component {
public:
    // Change freely, then call `ApplyFitNow`.
    eng::Ref<eng::RawImage> Raw;     ///< its own object's unless another is set
    eng::Rect BaseUv{0, 0, 1, 1};    ///< the part of the texture to show
    float SrcAspect = 1.5f;          ///< width / height of that part
    float ExpectedTargetAspect = -1; ///< while the rectangle isn't laid out yet; none at 0.05 and below

    /// Also runs by itself whenever the rectangle changes.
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
