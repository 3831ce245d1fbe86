#pragma once

namespace eng {

/// An input field has the focus. Keys then belong to the text, and are no commands of the game.
bool typingText();

} // namespace eng
