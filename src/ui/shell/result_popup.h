#pragma once

#include "engine/object.h"

namespace lumivex {

enum class ResultKind { None, Enhance, Fusion };

/// The workshop's result pop-up, which pops in and dismisses itself.
class ResultPopup {
public:
    static constexpr float kSeconds = 1.85f;

    /// The machine of that kind shows the pop-up from its next build on.
    void Start(ResultKind kind, float seconds = kSeconds);
    /// The overlay of the latest build. The timer runs only while it exists.
    void Attach(eng::Object* overlay);
    void Step(float dt);
    ResultKind Kind() const { return _kind; }

private:
    eng::Ref<eng::Object> _overlay;
    float _timer = 0;
    ResultKind _kind = ResultKind::None;
};

} // namespace lumivex
