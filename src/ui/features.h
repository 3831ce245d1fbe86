#pragma once

#include "ui/hud/battle_hud.h"
#include "ui/lobby/cards/cards_tab.h"
#include "ui/lobby/depot/depot_tab.h"
#include "ui/lobby/lobby_frame.h"
#include "ui/lobby/online_bridge.h"
#include "ui/lobby/ranking/rank_modal.h"
#include "ui/lobby/ranking/ranking_tab.h"
#include "ui/lobby/shop/auction_tab.h"
#include "ui/lobby/shop/chest_machine_panel.h"
#include "ui/lobby/shop/pets_tab.h"
#include "ui/lobby/shop/shop_tab.h"
#include "ui/lobby/social/friends_modal.h"
#include "ui/lobby/social/guild_modal.h"
#include "ui/lobby/social/mail_modal.h"
#include "ui/lobby/social/reward_modals.h"
#include "ui/lobby/social/world_chat.h"
#include "ui/lobby/workshop/workshop_tab.h"
#include "ui/rooms/arena_tab.h"
#include "ui/rooms/battle_return.h"
#include "ui/screens/char_select_screen.h"
#include "ui/settings/hud_customizer.h"
#include "ui/settings/settings_modal.h"

namespace lumivex {

class MobileUIManager;

/// Every feature of the screens but the login. They live as long as a sign-in, so what one remembers never
/// reaches the next account. To add one, declare it here with its dependencies and call it from
/// `routes/routes.cpp` or from one of the ordered lists. A constructor may keep references to the shell, the
/// shared state and the members above it, but calls no other feature.
///
/// Features don't include this header, so a change here recompiles only a few files.
struct UiFeatures {
    explicit UiFeatures(MobileUIManager& ui) : Ui(ui) {}

    MobileUIManager& Ui;

    // screens/
    CharSelectScreen CharSelect{Ui};

    // lobby/
    LobbyFrame Lobby{Ui};
    OnlineBridge Bridge{Ui, Lobby.Notices()};

    // lobby/depot/, lobby/workshop/
    DepotTab Depot{Ui};
    WorkshopTab Workshop{Ui};
    // lobby/shop/, lobby/cards/, lobby/ranking/
    ShopTab Shop{Ui};
    ChestMachinePanel Chests{Ui};
    PetsTab Pets{Chests};
    CardsTab Cards{Ui};
    RankingTab Ranking{Ui};
    RankModal MilitaryRanks{Ui};

    // rooms/
    BattleReturn Return{Ui};
    ArenaTab Arena{Ui};

    // lobby/social/ and the auction house
    WorldChat Chat{Ui};
    MailModal Mail{Ui};
    VipModal Vip{Ui};
    SignInModal SignIn{Ui};
    MissionsModal Missions{Ui};
    GiftCodeModal GiftCode{Ui};
    FriendsModal Friends{Ui};
    GuildModal Guild{Ui};
    AuctionTab Auction{Ui};

    // settings/
    HudCustomizer Customizer{Ui};
    SettingsModal Settings{Ui, Customizer};

    // hud/
    BattleHud Hud{Ui};
};

} // namespace lumivex
