#pragma once

#include "engine/render.h"

namespace lumivex {

/// Draws the camera's optical axis off-centre, so that the showroom hero stands beside the lobby panels
/// without perspective distortion. It is applied before every render and so follows field of view and aspect.
class CameraShowroomLensShift final : public eng::Component {
public:
    static constexpr float kDefaultScreenX = 0.22f;

    bool Active = false;
    float TargetScreenX = kDefaultScreenX; ///< 0 is the left edge, 1 the right edge

    void ApplyNow();
    void beforeCull(eng::Camera&) override { ApplyNow(); }

private:
    eng::Ref<eng::Camera> _c;
};

} // namespace lumivex
