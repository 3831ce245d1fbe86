#pragma once

#include "engine/task.h"

#include <string>
#include <string_view>

/// What the entry screens and the lobby frame ask of the content updates. This build has no patch updater and
/// no pack streamer, so each function does what the screens expect without one.
namespace lumivex {

/// The client's version, with the number of the live patch when one is applied.
std::string ActiveVersionBadgeText();
/// False when this client must be updated first: the updater then shows its own notice or closes the game.
eng::Task<bool> PassVersionGateAsync();
/// Checks for a patch and reports its progress in toasts.
void RunInteractivePatchCheck();
/// Asks a browser build's streamer for a group of packs, once the streamer has booted.
void RequestPackGroupInBackground(std::string_view group);

} // namespace lumivex
