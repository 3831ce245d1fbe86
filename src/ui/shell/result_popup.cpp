/*
 * Drives the pop-up's scale and lifetime from one countdown. Start sets it, Step runs it down and
 * hides the overlay at zero, and Attach gives a rebuilt overlay the scale of the current moment.
 */
#include "ui/shell/result_popup.h"

#include "engine/space.h"

#include <algorithm>

namespace lumivex {

namespace {

/// Scales up from 0.68, overshoots slightly, then settles.
float ScaleAt(float t) {
    constexpr float kRise = 0.16f, kSettle = 0.12f;
    if (t < kRise) return 0.68f + 0.40f * eng::clamp01(t / kRise);
    // At 0.16 s both formulas give 1.08, so nothing jumps; at 0.28 s the scale reaches 1.
    if (t < kRise + kSettle) return 1.08f - 0.08f * eng::clamp01((t - kRise) / kSettle);
    return 1;
}

} // namespace

void ResultPopup::Start(ResultKind kind, float seconds) {
    _kind = kind;
    _timer = kind == ResultKind::None ? 0 : seconds;
}

void ResultPopup::Attach(eng::Object* overlay) {
    _overlay = overlay;
    if (_overlay) _overlay->setLocalScale(ScaleAt(kSeconds - _timer));
}

void ResultPopup::Step(float dt) {
    if (_timer <= 0 || !_overlay) return;
    _timer -= dt;
    _overlay->setLocalScale(ScaleAt(std::max(0.0f, kSeconds - _timer)));
    if (_timer > 0) return;
    _kind = ResultKind::None;
    _overlay->setActive(false);
}

} // namespace lumivex
