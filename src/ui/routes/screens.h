#pragma once

#include <string_view>

/// What other folders call of the login screen. Without an interface nothing happens.
namespace lumivex {

void RefreshLoginSavedAccountControls();
void RefreshServerPillText();
void SetLoginStatusMessage(std::string_view message);

} // namespace lumivex
