#pragma once

#include "engine/input.h"
#include "engine/object.h"
#include "engine/ui_focus.h"

namespace lumivex {

inline bool IsPointerDown() { return !eng::touches().empty() || eng::held(eng::Key::MouseLeft); }

/// A rebuild now would swallow a tap between press and release, or close the keyboard in the middle of a
/// word.
inline bool IsPlayerBusyWith(const eng::Object& panel) {
    const eng::Object* const input = eng::focusedInput();
    return IsPointerDown() || (input && input->isBelow(&panel));
}

} // namespace lumivex
