#pragma once

#include "ui/lobby/lobby_header.h"
#include "ui/lobby/lobby_stage.h"
#include "ui/lobby/lobby_tab.h"
#include "ui/lobby/party_notices.h"
#include "ui/lobby/ping_badge.h"
#include "ui/widgets/builders.h"

#include <array>

namespace lumivex {

class MobileUIManager;

/// The lobby screen: header, the hero's stage, the dock of eight tabs and the right panel that the selected
/// tab fills.
class LobbyFrame {
public:
    explicit LobbyFrame(MobileUIManager& ui) : _ui(ui), _header(ui), _stage(ui), _notices(ui) {}

    eng::Ref<eng::Object> BuildLobbyScreen(eng::Object& safeArea);
    /// Each time the lobby is shown, after the rooms are settled.
    void Enter();
    /// Each time another screen is shown.
    void Leave();
    /// Every frame while the lobby is shown.
    void Step(float dt);

    /// What a tap on the tab does.
    void SelectTab(LobbyTab tab);
    void UpdateNavTabHighlights();
    void RefreshLobbyHeader();
    /// A rebuild that is asked for during a build follows it.
    void RebuildLobbyRightContent();
    /// The player's state changed.
    void HandleSystemsChanged();
    void ResetLobbyUiStateForCleanClassEntry();

    LobbyHeader& Header() { return _header; }
    LobbyStage& Stage() { return _stage; }
    PartyNotices& Notices() { return _notices; }

private:
    void BuildDock(eng::Object& panel);
    void EnsureWebStreamerHook();
    void BuildSelectedTab();
    void PlaceRightPanel(LobbyTab tab);
    void CloseAvatarWorkshop();
    void MoveHeroToTab(LobbyTab tab);

    MobileUIManager& _ui;
    LobbyHeader _header;
    LobbyStage _stage;
    PingBadge _ping;
    PartyNotices _notices;
    eng::Ref<eng::Image> _lobbyRightContent;
    std::array<LabeledButton, kLobbyTabCount> _navTabs;
    eng::Subscription _packGroupMounted;
    LobbyTab _builtTab = LobbyTab::Arena;
    bool _building = false, _rebuildAgain = false;
};

} // namespace lumivex
