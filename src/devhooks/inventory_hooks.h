#pragma once

#include "content/occupation.h"

#include <string_view>

/// Stages the depot and the workshops for inspection.
namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;

void DebugOpenDepotBossSkillsForVerification(MobileUIManager& ui);

int DebugV539BagTopTab(MobileUIManager& ui);
int DebugV539BagPage(MobileUIManager& ui);
/// Shows a page of a folder with its first entry selected.
void DebugSelectV539BagTab(MobileUIManager& ui, int bagTab, int page);

/// `popupKind` is 0 for none, 1 for the enhance and 2 for the fusion pop-up. An empty target keeps the chosen
/// one; an empty material is none.
void DebugOpenEnhanceWorkshopForVerification(MobileUIManager& ui, int subTab, int popupKind,
                                             std::string_view targetInstId, std::string_view matInstId);

/// Gives one class a set of the best weapons, but none that it owns already, and saves.
void GrantCustomArsenalForVerification(LumivexGameSystems& player, Occupation occ);

} // namespace lumivex
