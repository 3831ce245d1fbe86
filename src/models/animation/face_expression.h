#pragma once

#include "engine/object.h"

namespace lumivex {

/// The face on an animator's own object, as gestures see it.
class FaceExpression : public eng::Component {
public:
    /// Shows these frames of the eyes and the mouth at once and keeps them that long.
    virtual void SetExpressionState(int eyeFrameIdx, int mouthFrameIdx, float holdSeconds) = 0;
};

} // namespace lumivex
