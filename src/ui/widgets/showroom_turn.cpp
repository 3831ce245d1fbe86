/*
 * Turns pointer events into rotation of the showroom's stage. Drags and clicks rotate it at once
 * through `Turn`, while holding only sets a direction through `Hold`. The showroom is looked up at
 * each event, so without one the gestures do nothing.
 */
#include "ui/widgets/showroom_turn.h"

#include "ui/shell/showroom_access.h"
#include "ui/widgets/ui_cues.h"

namespace lumivex {

using namespace eng;

namespace {

constexpr float kStepPixels = -82;

void Turn(float pixels) {
    if (const auto showroom = FindShowroom()) showroom->Stage.RotateShowroom(pixels);
}

void Hold(float dir) {
    if (const auto showroom = FindShowroom()) showroom->Shown.ShowroomHoldRotateDir = dir;
}

} // namespace

void AttachDragRotate(Object* target) {
    if (!target) return;
    target->add<EventTrigger>()->on(PointerKind::Drag, [](PointerEvent& event) { Turn(event.delta.x); });
}

void AttachHoldRotateButton(Button* button, float dir) {
    if (!button) return;
    button->clicked.add([dir] {
        PlayUiClick();
        // With `dir` 1 this equals a drag of -82 pixels.
        Turn(dir * kStepPixels);
    });
    const Ref<EventTrigger> trigger = button->object().getOrAdd<EventTrigger>();
    trigger->on(PointerKind::Down, [dir](PointerEvent&) { Hold(dir); });
    // Exit and Cancel also end the hold, or a finger sliding off would leave the direction set.
    for (const PointerKind end : {PointerKind::Up, PointerKind::Exit, PointerKind::Cancel})
        trigger->on(end, [](PointerEvent&) { Hold(0); });
}

} // namespace lumivex
