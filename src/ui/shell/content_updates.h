#pragma once

#include "engine/task.h"
#include "updates/hotfix/hotfix_engine.h"

#include <string>
#include <string_view>

/// The screens' interface to content updates, in addition to `ActiveVersionBadgeText`. Each function works
/// without a patch updater and a pack streamer too.
namespace lumivex {

class LoadingOverlay;
struct MatchSetup;

/// False when this client must be updated first: the updater then shows its own notice or closes the game.
eng::Task<bool> PassVersionGateAsync();
/// Checks for a patch and reports in a toast. During a battle the check waits for its end.
void RunInteractivePatchCheck();
/// Shows a message of the updater as plain text, since it may carry a patch's title.
void ShowUpdateToast(const std::string& message);
/// Shows the images that came with a hotfix. The login screen tells of it, the lobby redraws its tab.
void OnLiveHotfixApplied();
/// Asks the streamer for a group of packs, if the game runs from streamed packs.
void RequestPackGroupInBackground(std::string_view group);
/// Streams the selected map's packs, if the game runs from streamed packs, and shows the progress.
eng::Routine StreamPacksOfSelectedMap(const MatchSetup& setup, LoadingOverlay& overlay);

} // namespace lumivex
