#pragma once

namespace eng {

class Object;

/// The object of the input field that is being edited, or null.
const Object* focusedInput();

} // namespace eng
