#pragma once

#include "engine/object.h"

namespace lumivex {

/// The workshop's result jumps into sight and goes by itself.
class ResultPopup {
public:
    static constexpr float kSeconds = 1.85f;

    /// `kind` tells the workshop what it shows; 0 is nothing.
    void Show(eng::Object* overlay, int kind);
    void Step(float dt);
    int Kind() const { return _kind; }

private:
    eng::Ref<eng::Object> _overlay;
    float _timer = 0;
    int _kind = 0;
};

} // namespace lumivex
