#pragma once

/// What other folders call of the settings. Without an interface nothing happens.
namespace lumivex {

/// A negative tab opens the one that was open last.
void OpenSettingsModal(int forceTab = -1);
void OpenMatchReportAndVoteKickModal();

} // namespace lumivex
