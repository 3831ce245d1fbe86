#pragma once

#include "engine/object.h"
#include "engine/render.h"

#include <string>

/// Staging and probes of the shop, the cards tab, the chest machine and the rankings.
namespace lumivex {

class MobileUIManager;

/// Keeps the page.
void DebugOpenShopTabForVerification(MobileUIManager& ui, int shopFilter, int weaponSubFilter);
void DebugSetV510ShopSpecialTab(MobileUIManager& ui, int specSubFilter);
void DebugSetV511ShopTabAndPage(MobileUIManager& ui, int shopFilter, int page, int subFilter);

void DebugSetV508AvatarCardPage(MobileUIManager& ui, int page);
/// 0 deck, 1 editor, 2 checkout.
int DebugV531AvatarWorkshopState(MobileUIManager& ui);

/// With `openReveal` it also opens a gold treasure chest and shows the result, whatever it is.
void DebugOpenTab5ChestsAndPreviewForVerification(MobileUIManager& ui, bool openReveal);
void DebugOpenChestRevealShowcaseForVerification(MobileUIManager& ui, int chestIdx, int openCount);

bool DebugMilitaryRankModalOpen(MobileUIManager& ui);
void SelectIsolatedRankEntryForVerification(MobileUIManager& ui, int rankRowIndex, int weaponSlot,
                                            bool showThrone);
eng::Ref<eng::RenderTarget> DebugRank3DRenderTexture(MobileUIManager& ui);
eng::Ref<eng::Object> DebugRank3DHeroGo(MobileUIManager& ui);
std::string DebugRank3DInspectedName(MobileUIManager& ui);
std::string DebugRank3DInspectedWeapon(MobileUIManager& ui);
int DebugRank3DInspectedRefit(MobileUIManager& ui);
float DebugRank3DYaw(MobileUIManager& ui);
bool DebugRank3DShowThrone(MobileUIManager& ui);
/// Both are 0 before the stage exists.
float DebugRank3DCamAspect(MobileUIManager& ui);
glm::ivec2 DebugRank3DRtSize(MobileUIManager& ui);
/// May be written.
float& DebugRank3DViewportLiveAspect(MobileUIManager& ui);

} // namespace lumivex
