#pragma once

#include "net/cloud/cloud_state.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "tests/support/game_fixture.h"
#include "ui/lobby/cards/card_studio.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/toast_stack.h"
#include "ui/widgets/widget_factory.h"

#include <string>

/// The lobby of a new account, for the tabs that sell and show the player's collection.
class CollectionTest : public GameTest {
protected:
    void SetUp() override { enterLobby(); }

    static lumivex::LumivexGameSystems& player() { return *lumivex::LumivexGameSystems::Instance(); }
    static lumivex::LobbyServices game() { return *lumivex::FindLobbyServices(); }

    /// The prices that the service sends rebuild the panel, so it waits for them.
    void openShop() {
        bool answered = false;
        const auto heard = lumivex::LumivexCloudOnlineService::Instance()
                               ->Events()
                               .LobbyRightContentRebuildRequested.subscribe([&] { answered = true; });
        tap("NavTab_3");
        ASSERT_TRUE(runUntil([&] { return answered; }));
    }

    /// The older form of the cards tab has no button that leads to it, and any rebuild replaces it.
    static void openStudio() {
        tap("NavTab_2");
        const auto panel = find("LobbyRightPanel");
        lumivex::ClearChildren(panel);
        lumivex::BuildTab2AvatarStudio(*panel, ui().Lobby());
    }

    /// Ends the game, starts it again on the same device and signs in.
    static void comeBack() {
        restart();
        signIn("alice", false);
        tap("EnterExistingRoleBtn");
        ASSERT_TRUE(runUntil([] { return screen() == lumivex::ScreenState::Lobby; }));
    }

    /// At 16:9 and 4:3.
    void look(const std::string& name) {
        ui().Toasts().Hide();
        run(0.5f);
        picture(name);
        picture(name + "_4x3", 1024, 768);
    }
};
