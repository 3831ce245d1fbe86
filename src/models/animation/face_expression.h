#pragma once

#include "engine/object.h"

namespace lumivex {

/// The face component on an animator's object, as used by gestures.
class FaceExpression : public eng::Component {
public:
    /// Shows these eye and mouth frames immediately and holds them for the given time.
    virtual void SetExpressionState(int eyeFrameIdx, int mouthFrameIdx, float holdSeconds) = 0;
};

} // namespace lumivex
