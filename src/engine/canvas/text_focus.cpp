/*
 * Typing counts as active while some input field holds the focus.
 */
#include "engine/text_focus.h"

#include "engine/canvas/text_input.h"

namespace eng {

bool typingText() { return canvas::textInput().field() != nullptr; }

} // namespace eng
