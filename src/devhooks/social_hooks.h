#pragma once

#include "engine/ui_widgets.h"

/// Opens and reads the settings, the chat and the social screens for stagings.
namespace lumivex {

class MobileUIManager;

// The first option of a row on the controls page; none while another page is shown.
eng::Ref<eng::Button> DebugAimAssistToggleBtn(MobileUIManager& ui);
eng::Ref<eng::Button> DebugSniperHoldFireToggleBtn(MobileUIManager& ui);
eng::Ref<eng::Button> DebugFixedAimScopeToggleBtn(MobileUIManager& ui);
eng::Ref<eng::Button> DebugGyroInvertHToggleBtn(MobileUIManager& ui);
eng::Ref<eng::Button> DebugGyroInvertVToggleBtn(MobileUIManager& ui);

void DebugOpenHudCustomizerForVerification(MobileUIManager& ui);
bool DebugHudCustomizerActive(MobileUIManager& ui);

bool DebugV511WorldChatModalOpen(MobileUIManager& ui);
int DebugV511WorldChatCount(MobileUIManager& ui);

/// The page is limited to 0 to 3.
void DebugOpenAuctionHouseTabForVerification(MobileUIManager& ui, int auctionSubTab);
void DebugOpenFriendsModalForVerification(MobileUIManager& ui);

} // namespace lumivex
