#pragma once

#include "content/occupation.h"
#include "engine/object.h"

#include <string_view>

/// Puts the interface into a chosen state in one step, past the checks of its buttons. While nobody is signed
/// in, a staging that shows a screen shows the login screen instead. Tabs and pages are given by their
/// numbers.
namespace lumivex {

class MobileUIManager;

/// "login", "char" or "battle"; any other text shows the lobby with that tab, unclamped. It hides the toasts.
void DebugNavigateForVerification(MobileUIManager& ui, std::string_view screen, int lobbyTab);
/// Redraws the lobby without a screen switch. Depot pages 1 and 4 are the bag's first two folders; a negative
/// one leaves the depot as it is.
void DebugSelectLobbyTabAndSubTab(MobileUIManager& ui, int lobbyTab, int depotSubTab);

void DebugOpenDepotWeaponsForVerification(MobileUIManager& ui);
void DebugOpenDepotAccessorySubTabForVerification(MobileUIManager& ui, int filterIdx);
void DebugOpenDepotSkillsForVerification(MobileUIManager& ui);

void DebugOpenEnhanceSubTab(MobileUIManager& ui, int subTab);
/// The same, unclamped.
void DebugOpenEnhanceSubTabForVerification(MobileUIManager& ui, int subTab);
void DebugStageUp01CookingOilForVerification(MobileUIManager& ui, std::string_view targetInstId,
                                             std::string_view matInstId, bool useOil);
/// The hero shows its weapon at that refit level.
void DebugOpenEnhancePreviewForVerification(MobileUIManager& ui, int previewRefitLv);

/// 0 is the chest machine, 1 the pets.
void DebugOpenPetChestSubTab(MobileUIManager& ui, int subTab);
void DebugOpenAvatarCardsTabForVerification(MobileUIManager& ui);
// These two set the choices of the card studio, and show the same tab as the one above.
void DebugOpenAvatarDiyForVerification(MobileUIManager& ui, bool closeUp);
void DebugOpenAvatarDiyPartForVerification(MobileUIManager& ui, int partType, bool closeUp);

void DebugOpenShopWeaponsForVerification(MobileUIManager& ui);
void DebugOpenShopFilterForVerification(MobileUIManager& ui, int filterIdx);
void DebugOpenShopBossBooksForVerification(MobileUIManager& ui);
/// With sub-tab 1, `inspectTop` selects the best player other than the local one, turned to show that weapon.
void DebugOpenRankOrLeaderboardForVerification(MobileUIManager& ui, int subTab, int category, bool inspectTop,
                                               int weaponSlot);

void DebugOpenSettingsForVerification();
void DebugCloseActiveModalForVerification();
void DebugHideToastForVerification(MobileUIManager& ui);

void DebugOpenClassSwitchRosterForVerification(MobileUIManager& ui, Occupation selectedOcc);
void DebugOpenNoviceVsVeteranModalForVerification(MobileUIManager& ui);
struct StagedFace {
    Occupation Occ = Occupation::Guardian;
    int Gender = 0;
    bool FaceZoom = false;
    /// Held for 12 seconds. The face is left alone when both are negative.
    int ForcedEyeFrame = -1, ForcedMouthFrame = -1;
    bool CustomizeBioFace = false; ///< takes eyes, mouth, nose and hair of other classes
    int PartFocus = 1;
};
void DebugOpenCharCreateFaceForVerification(MobileUIManager& ui, const StagedFace& face);
/// Starts the creation form's submit and doesn't wait for it.
void DebugTriggerCharEnterLobby(MobileUIManager& ui);

/// The queue stands at 1.45 seconds and doesn't launch the battle by itself.
void DebugOpenMatchmakingQueueForVerification(MobileUIManager& ui, int queueMode);
void DebugSetPauseOverlayOpen(MobileUIManager& ui, bool open);

// Probes. They change nothing.
bool DebugIsNoviceModalOpen(MobileUIManager& ui);
bool DebugObjectiveInteractVisible(MobileUIManager& ui);
bool DebugCtfStripVisible(MobileUIManager& ui);
bool DebugTreasureBarVisible(MobileUIManager& ui);
/// Of the first grid in the lobby's right panel, shown or not; zero without one.
glm::vec2 DebugGetActiveRightGridCellSize(MobileUIManager& ui);
/// Whether the skin sheets gave every sprite but the red button. Both are the same check.
bool DebugVerifyAiUiV29SkinsLoaded();
bool DebugVerifyAiUiV28SkinsLoaded();

} // namespace lumivex
