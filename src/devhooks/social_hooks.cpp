/*
 * Finds option buttons in the open settings window, opens social screens and the HUD customizer,
 * and reads the chat. The button probes differ just in the row name that they give to one shared
 * helper.
 */
#include "devhooks/social_hooks.h"

#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/modal_shell.h"

#include <algorithm>
#include <string_view>

namespace lumivex {
namespace {

// Gives none without an open window or without the row in it. A row that is found must have a
// child `Opt_0`, because the button is read from it directly.
eng::Ref<eng::Button> FirstOptionOf(MobileUIManager& ui, std::string_view rowId) {
    const eng::Ref<eng::Object> modal = ui.Modals().Active();
    const eng::Ref<eng::Object> row = modal ? modal->findInSubtree(rowId) : nullptr;
    return row ? row->find("Opt_0")->get<eng::Button>() : nullptr;
}

} // namespace

// The row names in these five probes must match those of the settings window; a renamed row reads
// as none.
eng::Ref<eng::Button> DebugAimAssistToggleBtn(MobileUIManager& ui) {
    return FirstOptionOf(ui, "RowAimAssist");
}
eng::Ref<eng::Button> DebugSniperHoldFireToggleBtn(MobileUIManager& ui) {
    return FirstOptionOf(ui, "RowSniperHold");
}
eng::Ref<eng::Button> DebugFixedAimScopeToggleBtn(MobileUIManager& ui) {
    return FirstOptionOf(ui, "RowFixedAim");
}
eng::Ref<eng::Button> DebugGyroInvertHToggleBtn(MobileUIManager& ui) {
    return FirstOptionOf(ui, "RowGyroInvH");
}
eng::Ref<eng::Button> DebugGyroInvertVToggleBtn(MobileUIManager& ui) {
    return FirstOptionOf(ui, "RowGyroInvV");
}

void DebugOpenHudCustomizerForVerification(MobileUIManager& ui) {
    ui.Features().Customizer.OpenHudCustomizerOverlay();
}
bool DebugHudCustomizerActive(MobileUIManager& ui) { return ui.Features().Customizer.IsOpen(); }

bool DebugV511WorldChatModalOpen(MobileUIManager& ui) { return ui.Features().Chat.IsModalOpen(); }
// Counts the lines that the log holds now, whether or not the chat window is open.
int DebugV511WorldChatCount(MobileUIManager& ui) {
    return static_cast<int>(ui.Features().Chat.Log().Lines().size());
}

// The cast comes before the limit, so the comparison is between pages: -1 opens Shelf and 9 opens
// Exchange.
void DebugOpenAuctionHouseTabForVerification(MobileUIManager& ui, int auctionSubTab) {
    ui.Features().Auction.Show(
        std::clamp(static_cast<AuctionPage>(auctionSubTab), AuctionPage::Shelf, AuctionPage::Exchange));
}

// The arena tab is shown first, so the friends window opens after the screen switch and not before
// it.
void DebugOpenFriendsModalForVerification(MobileUIManager& ui) {
    ui.Lobby().Tab = LobbyTab::Arena;
    ShowScreen(ScreenState::Lobby);
    ui.Features().Friends.OpenPcFriendsModal();
}

} // namespace lumivex
