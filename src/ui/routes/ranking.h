#pragma once

/// What other folders call of the ranking. Without an interface nothing happens.
namespace lumivex {

void OpenMilitaryRankModal();
/// Switches the ranking tab's own 3D stage on, creating it when missing, or off.
void SetIsolatedRank3DStageActive(bool active);
/// Switches it off and frees its texture, which a mere change of tab keeps.
void ReleaseIsolatedRank3DStage();

} // namespace lumivex
