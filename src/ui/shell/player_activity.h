#pragma once

#include "engine/input.h"
#include "engine/ui.h"

#include <algorithm>

namespace lumivex {

inline bool IsPointerDown() { return !eng::touches().empty() || eng::held(eng::Key::MouseLeft); }

/// A rebuild now would swallow a tap between press and release, or close the keyboard in the middle of a
/// word.
inline bool IsPlayerBusyWith(eng::Object& panel) {
    return IsPointerDown() ||
           std::ranges::any_of(panel.getAllInSubtree<eng::InputField>(),
                               [](const eng::Ref<eng::InputField>& input) { return input->focused(); });
}

} // namespace lumivex
