#include "devhooks/inventory_hooks.h"

#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/routes.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/result_popup.h"

#include <algorithm>

namespace lumivex {
namespace {

/// The enumerator of that number, clamped between the first and `last`.
template <class Enum> Enum UpTo(int number, Enum last) {
    return static_cast<Enum>(std::clamp(number, 0, static_cast<int>(last)));
}

} // namespace

void DebugOpenDepotBossSkillsForVerification(MobileUIManager& ui) {
    ui.Lobby().Tab = LobbyTab::Depot;
    ui.Lobby().Depot.SubTab = DepotPage::BossMastery;
    ShowScreen(ScreenState::Lobby);
}

int DebugV539BagTopTab(MobileUIManager& ui) { return static_cast<int>(ui.Lobby().Depot.BagTopTab); }
int DebugV539BagPage(MobileUIManager& ui) { return ui.Lobby().Depot.BagPage; }

void DebugSelectV539BagTab(MobileUIManager& ui, int bagTab, int page) {
    ui.Features().Depot.Bag().TurnTo(UpTo(bagTab, BagFolder::AvatarCards), std::max(page, 0));
    ui.Lobby().Tab = LobbyTab::Depot;
    ui.Lobby().Depot.SubTab = DepotPage::Bag;
    ApplyShowroomFramingForTab(LobbyTab::Depot);
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    RefreshLobbyHeader();
}

void DebugOpenEnhanceWorkshopForVerification(MobileUIManager& ui, int subTab, int popupKind,
                                             std::string_view targetInstId, std::string_view matInstId) {
    constexpr float kPopupSeconds = 1.5f;
    WorkshopViewState& view = ui.Lobby().Workshop;
    ui.Lobby().Tab = LobbyTab::Workshop;
    view.SubTab = UpTo(subTab, WorkshopPage::GemInlay);
    if (!targetInstId.empty()) view.TargetInstId = targetInstId;
    view.MatInstId = matInstId;
    ui.Result().Start(UpTo(popupKind, ResultKind::Fusion), kPopupSeconds);
    ShowScreen(ScreenState::Lobby);
}

} // namespace lumivex
