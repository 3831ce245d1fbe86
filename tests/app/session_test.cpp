/*
 * Checks that a sign-out leaves nothing of one account for the next one on the same device.
 * EverythingSeenBy signs in, walks through the lobby and returns the visible texts as one string.
 * The first test fills the client with traces of alice, signs her out, runs that walk as bob in
 * this client and again in a SecondClient, and compares the two results. The second test checks
 * that a routine which never ends by itself is dropped at the sign-out.
 */
#include "battle/battle_controller.h"
#include "battle/state/match_setup.h"
#include "engine/text.h"
#include "engine/ui_widgets.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "tests/support/game_fixture.h"
#include "tests/support/second_client.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/toast_stack.h"

#include <gmock/gmock.h>

#include <regex>

namespace {

using namespace lumivex;

/// The text of every widget on the screen, one a line. What changes by itself is left out.
std::string ShownTexts() {
    std::string all;
    const eng::Ref<eng::Object> canvas = GameDriver::ui().Root().CanvasObject();
    const eng::Ref<eng::Object> toasts = &GameDriver::ui().Toasts().Stack()->object();
    const auto add = [&](const eng::Object& widget, const std::string& text) {
        if (widget.activeInHierarchy() && !widget.isBelow(toasts.get()) && widget.name() != "LobbyPingTxt")
            all += "  " + widget.parent()->name() + "/" + widget.name() + ": " + text + "\n";
    };
    for (const auto& text : canvas->getAllInSubtree<eng::Text>()) add(text->object(), text->text());
    for (const auto& input : canvas->getAllInSubtree<eng::InputField>()) add(input->object(), input->text());
    // Chat lines carry the time of the sign-in, lots the time that is left.
    return std::regex_replace(all, std::regex(R"(\[\d\d:\d\d\]|\d+ giờ \d+ phút)"), "");
}

/// Signs in and looks at every page and dialog of the lobby without changing anything.
std::string EverythingSeenBy(const std::vector<std::string>& account) {
    using Path = std::vector<std::string_view>;
    GameDriver::signIn(account.at(0), false);
    std::string all = "roster\n" + ShownTexts();
    // The walk needs an account that already has a role. It waits for the lobby socket and another
    // half second, so that both clients start from a settled lobby.
    GameDriver::tap("EnterExistingRoleBtn");
    if (!GameDriver::runUntil([] { return LumivexCloudOnlineService::Instance()->IsLobbyWsConnected(); }))
        throw std::runtime_error("no lobby socket");
    GameDriver::run(0.5f);
    GameDriver::ui().Toasts().Hide();
    const auto look = [&all](const Path& taps) {
        for (const std::string_view tap : taps) GameDriver::tap(tap);
        GameDriver::run(0.3f);
        // The last tap becomes the heading of its texts, so a difference can be traced to its
        // page: after NavTab_0 and HubPlate_Zombie the heading is HubPlate_Zombie.
        all.append(taps.empty() ? "lobby" : taps.back()).append("\n") += ShownTexts();
    };
    look({});
    for (const std::string_view plate : {"HubPlate_Practice", "HubPlate_Zombie", "HubPlate_Park",
                                         "HubPlate_Expedition", "HubPlate_Battlefield"}) {
        look({"NavTab_0", plate});
        if (plate == "HubPlate_Practice") {
            look({"BtnCreateRoom"});
            GameDriver::tap("BtnCreateRoomClose");
        }
        GameDriver::tap("BtnBackToSkyHub");
    }
    // The order matters: the buttons inside a page come after the tab that holds them, and the
    // closing NavTab_0 returns to the hub before the dialogs are opened.
    for (const std::string_view page :
         {"NavTab_1",   "BagFolderTab_1", "BagFolderTab_2", "BagFolderTab_3", "BtnBagOpenSkills",
          "DepotSub_5", "DepotSub_0",     "NavTab_2",       "BtnAvatarTao",   "BtnWorkshopCancel",
          "NavTab_3",   "ShopF_2",        "ShopF_3",        "ShopF_4",        "ShopF_5",
          "ShopF_6",    "NavTab_4",       "EnhSub_1",       "EnhSub_2",       "EnhSub_3",
          "EnhSub_4",   "NavTab_5",       "SubTabPets",     "NavTab_6",       "NavTab_7",
          "AhTab_1",    "AhTab_2",        "AhTab_3",        "NavTab_0"})
        look({page});
    for (const std::string_view dialog : {"BtnWorldChat", "BtnMilRank", "BtnFriend", "BtnSign", "BtnGuild",
                                          "BtnMis", "BtnCode", "BtnMail", "BtnCfg", "HdrVipBtn"}) {
        look({dialog});
        GameDriver::ui().Modals().CloseActiveModal();
    }
    return all;
}
// Runs while the globals are initialised, so the function can be called by this name before a test
// starts.
const bool kOffered = SecondClient::offer("EverythingSeenBy", EverythingSeenBy);

class Session : public GameTest {};

TEST_F(Session, TheNextAccountSeesWhatAFreshDeviceShows) {
    ASSERT_TRUE(kOffered);
    // Gives bob a role before the walk, which enters with EnterExistingRoleBtn.
    SecondClient(service.Url()).enterLobby("bob");
    enterLobby("alice", Occupation::Assassin);
    growAccount();

    tap("BtnWorldChat");
    type("ExpInpWorldChat", "nửa câu");
    tap("ExpLoaToggle");
    tap("Close");
    tap("BtnFriend");
    tap("OnlineOnlyBtn");
    tap("InviteProtectBtn");
    tap("Close");
    tap("HubPlate_Practice");
    tap("BtnCreateRoom");
    type("InpRoomName", "Của alice");
    type("InpRoomPass", "bi-mat");
    tap("BtnCreateRoomOk");
    ASSERT_TRUE(runUntil([] { return shown("BtnLeavePracticeRoom"); }));
    tap("BtnLeavePracticeRoom");
    tap("NavTab_0");
    tap("HubPlate_Zombie");
    tap("ZombieSubMode_2");
    tap("BtnBackToSkyHub");
    // These logs, the password and the elapsed time are written straight into the state. The words
    // in the chat line are what the search in bob's texts looks for later.
    RoomState& rooms = ui().Rooms();
    for (std::vector<std::string>* log :
         {&rooms.Practice.ChatLog, &rooms.Party.ChatLog, &rooms.Expedition.ChatLog})
        log->push_back("[alice]: riêng tư");
    rooms.Expedition.RoomPassword = "bi-mat";
    // The reference is read again after the sign-out, so the value has to be reset in this same
    // object.
    MatchSetup& setup = LumivexBattleController::Instance()->Setup();
    setup.ParkStayElapsedSeconds = 500;
    tap("NavTab_3");
    tap("BtnCfg");
    tap("LogoutOrClearAccBtn");
    ASSERT_EQ(screen(), ScreenState::Login);
    run(0.1f);
    EXPECT_EQ(ui().Rooms().Expedition.RoomPassword, "");
    EXPECT_EQ(setup.ParkStayElapsedSeconds, 0);

    const std::string here = EverythingSeenBy({"bob"});
    // This catches the private line even if both clients showed it, which the comparison below
    // would let pass.
    EXPECT_EQ(here.find("riêng tư"), std::string::npos);
    SecondClient freshDevice(service.Url());
    const std::string there = freshDevice.call("EverythingSeenBy", {"bob"});
    EXPECT_THAT(eng::split(here, '\n'), testing::ElementsAreArray(eng::split(there, '\n')));
}

TEST_F(Session, WhatAScreenWaitsForEndsWithTheSignIn) {
    enterLobby();
    // The pointer is a probe: one count is held here and one by the closure that the running
    // routine needs. The loop has no exit, so the count can fall back to 1 only when the routine
    // is dropped.
    const auto held = std::make_shared<int>();
    ui().run([held]() -> eng::Routine {
        while (true) co_await eng::nextFrame();
    });
    ASSERT_EQ(held.use_count(), 2);
    tap("BtnCfg");
    tap("LogoutOrClearAccBtn");
    run(0.1f);
    EXPECT_EQ(held.use_count(), 1);
}

} // namespace
