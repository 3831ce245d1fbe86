/*
 * Checks the lobby around the tabs: header, showroom stage, return pill, live room events,
 * invitations and the ping badge. Every test begins in the lobby. Some then tap as a player would,
 * while others write to the local copy of the cloud state or raise its events, so no second player
 * is needed. To see a rebuild, they put a marker into the right panel and watch whether it
 * survives. Events may arrive at any time, so a rebuild has to wait for a lifted finger or a
 * closed dialog. One test does use a second client on the same service.
 */
#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/social/leaderboard.h"
#include "tests/support/game_fixture.h"
#include "tests/support/second_client.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/live_ping.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/widget_factory.h"

#include <gmock/gmock.h>

namespace {

using namespace lumivex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

class Lobby : public GameTest {
protected:
    void SetUp() override { enterLobby(); }
    static LumivexCloudOnlineService& cloud() { return *LumivexCloudOnlineService::Instance(); }
    static RoomState& rooms() { return ui().Rooms(); }
    /// An object that the next rebuild of the right panel destroys.
    static eng::Ref<eng::Object> marker() { return CreateFullscreenPanel("Marker", find("LobbyRightPanel")); }
    // Puts the player into a practice room without asking the service, by filling both the room
    // model and the cloud's copy. The two room ids differ in upper and lower case, yet room
    // updates are still expected to reach the model.
    static void waitInPracticeRoom() {
        rooms().Practice.ActiveRoom = std::make_shared<V508PracticeRoomModel>(
            V508PracticeRoomModel{.RoomNumber = 107, .CloudRoomId = "ROOM-7"});
        rooms().View = ArenaView::PracticeRoom;
        cloud().Room().Copy = {.ActiveOnlineRoomId = "room-7", .SimulatedOpen = true};
    }
};

TEST_F(Lobby, TheHeaderFollowsThePlayersState) {
    LumivexGameSystems& player = *LumivexGameSystems::Instance();
    const eng::Ref<eng::Object> old = marker();
    player.LocalGold = 1234567;
    player.NotifyChanged();
    EXPECT_EQ(text("HdrGold"), "1,234,567");
    // The reference turns false once its object is destroyed, which shows that the panel was
    // rebuilt.
    EXPECT_FALSE(old);

    tap("BtnOut");
    picture("lobby_class_switch");
    tap("StayInLobbyBtn");
    EXPECT_EQ(screen(), ScreenState::Lobby);
}

TEST_F(Lobby, TabsPlaceThePanelAndPoseTheHero) {
    const ShowroomAccess showroom = *FindShowroom();
    const eng::Ref<eng::Image> panel = find("LobbyRightPanel")->get<eng::Image>();
    EXPECT_FALSE(panel->enabled()) << "the hub has no background";
    tap("NavTab_6");
    // This tab takes the width of the stage as well, so its panel starts near the left edge and
    // the showroom is hidden.
    EXPECT_FALSE(shown("LobbyStageArea") || showroom.Stage.ShowroomVisible());
    EXPECT_FLOAT_EQ(panel->rectangle().anchorMin().x, 0.032f);
    tap("NavTab_2");
    EXPECT_TRUE(shown("LobbyStageArea") && showroom.Stage.ShowroomVisible() && panel->enabled());
    EXPECT_EQ(showroom.Shown.ShowroomPoseKey, kPoseOutfit);
    // Leaves the workshop in its editor, to check that opening the tab always begins with the
    // deck.
    ui().Lobby().Cards.Workshop = AvatarWorkshopState::Editor;
    tap("NavTab_4");
    EXPECT_EQ(showroom.Shown.ShowroomPoseKey, kPoseArmedIdle);
    EXPECT_EQ(ui().Lobby().Cards.Workshop, AvatarWorkshopState::Deck);
    EXPECT_TRUE(showroom.Battle.Outside().IsWorkshopPreviewActive());
    tap("PetSlot");
    EXPECT_EQ(ui().Lobby().Tab, LobbyTab::Pets);
    EXPECT_NEAR(ComputeShowroomStageViewportCenterX(0), 0.20064f, 1e-5f);
    tap("NavTab_1");
    // Leaves the bag on the skills, so that the tap on the wing slot has to switch it back to the
    // folders.
    tap("BtnBagOpenSkills");
    tap("WingSlot");
    EXPECT_TRUE(shown("BagFolderTab_0")) << "what can be worn there is in the bag, not among the skills";
}

TEST_F(Lobby, TheStageSwitchesWeaponsAndEndsATryOn) {
    const ShowroomAccess showroom = *FindShowroom();
    tap("StageWpn_2");
    EXPECT_EQ(showroom.Battle.State().Loadout->ActiveWeaponSlot, 2);
    EXPECT_TRUE(shown("StageWpn_2/ActiveTag") && !shown("StageWpn_0/ActiveTag"));
    // The preview is started past the UI, so the header has to be refreshed by hand before the
    // banner is read.
    showroom.Previews.PreviewTryOnItem("Súng Thử", "smg_01", "", -1, kDefaultStageCenterX);
    RefreshLobbyHeader();
    EXPECT_EQ(text("InspTxt"), "Xem Trước: Súng Thử");
    EXPECT_EQ(text("StageFrontPreviewBtn"), "Đang Thử Đồ");
    picture("lobby_try_on");
    tap("BackSelfBtn");
    EXPECT_FALSE(shown("InspectBanner") || showroom.Shown.TryOn.HasTemporaryTryOnPreview());
    tap("Pose_Victory");
    EXPECT_EQ(showroom.Shown.ShowroomPoseKey, "victory");
    // With no try-on running, the same button ends the pose and returns the hero to the armed
    // idle.
    tap("StageFrontPreviewBtn");
    EXPECT_EQ(showroom.Shown.ShowroomPoseKey, kPoseArmedIdle);
}

TEST_F(Lobby, AGestureEndsWhateverIsShownInPlaceOfTheOwnHero) {
    const ShowroomAccess showroom = *FindShowroom();
    // The wing is the visible sign of the guest: it must be mounted while the banner shows and
    // gone once the own hero is back.
    const std::string wing = LumivexDataManager::Instance()->Models().WingModels.front().Id;
    // There are two ways to replace the own hero, another player's look and a try-on, and a
    // gesture has to end both.
    const std::function<void()> guests[] = {
        [&] { showroom.Stagings.InspectLeaderboardEntry({.PlayerName = "Lan", .WingMeshId = wing}); },
        [&] { showroom.Previews.PreviewTryOnItem("Cánh", "", wing, -1, kDefaultStageCenterX); }};
    for (const auto& show : guests) {
        show();
        RefreshLobbyHeader();
        ASSERT_TRUE(shown("InspectBanner") && showroom.Stage.HasShowroomWingMounted());
        tap("StageEmoteBtn");
        tap("GestureBtn_gesture_salute");
        EXPECT_FALSE(shown("InspectBanner") || showroom.Stage.HasShowroomWingMounted());
    }
}

TEST_F(Lobby, AnyWayOutOfTheCardsArmsTheHeroAndEndsTheTryOn) {
    const ShowroomAccess showroom = *FindShowroom();
    // The card must not be owned, so that the tap on its slot shows it as a try-on.
    LumivexGameSystems::Instance()->OwnedCardSids.erase(
        LumivexDataManager::Instance()->Cards().AvatarCards[3]->Sid);
    tap("NavTab_2");
    tap("AvatarSlotWell_3");
    ASSERT_TRUE(shown("InspectBanner"));
    // The hero holds no weapon among the cards, so the active socket further down shows that he
    // was armed again.
    ASSERT_FALSE(showroom.Stage.RightSocket()->active());
    tap("PetSlot");
    EXPECT_FALSE(shown("InspectBanner"));
    EXPECT_TRUE(showroom.Stage.RightSocket()->active());
    // Repeats the way out with an inspected player instead of a try-on, and through another slot.
    showroom.Stagings.InspectLeaderboardEntry({.PlayerName = "Lan"});
    RefreshLobbyHeader();
    tap("WingSlot");
    EXPECT_FALSE(shown("InspectBanner")) << "a guest stays behind too";
}

TEST_F(Lobby, ThePillLeadsBackToTheWaitingRoom) {
    waitInPracticeRoom();
    tap("NavTab_3");
    EXPECT_EQ(text("ActivePartyReturnPill"), "★ PHÒNG ĐẤU TẬP #107 • QUAY LẠI");
    tap("ActivePartyReturnPill");
    EXPECT_EQ(ui().Lobby().Tab, LobbyTab::Arena);
    // The pill is of no use in the room that it leads to.
    EXPECT_FALSE(shown("ActivePartyReturnPill"));
    tap("NavTab_6");
    EXPECT_FALSE(shown("ActivePartyReturnPill")) << "it would lie over the boards' tabs";
    // Returns to a tab where the pill was seen before, so that its absence below can only come
    // from leaving the room.
    tap("NavTab_3");
    LeaveAllLobbyWaitingRoomsAndDisconnect(false);
    EXPECT_FALSE(shown("ActivePartyReturnPill") || cloud().IsRoomWsConnected());
}

TEST_F(Lobby, RoomEventsRebuildOnceAndNeverUnderAFingerOrADialog) {
    waitInPracticeRoom();
    LiveRoom& room = cloud().Room();
    // None of these values can be used as they are. The unknown mode becomes TeamBattle, the map
    // index -1 a random map, and 99 players and 99 bots are cut to 16 and 15.
    room.Copy.ActiveRoomMeta = CloudRoomDto{
        .roomId = "room-7", .engineMode = GameMode{99}, .mapIndex = -1, .maxPlayers = 99, .botCount = 99};
    room.Copy.ActiveRoomMembers = {{.slotId = 1, .ready = true}};
    eng::Ref<eng::Object> old = marker();
    // Keeps the finger down while 21 events arrive. A rebuild now would destroy what is being
    // touched, so it has to wait for the release.
    const glm::vec2 finger = press("LobbyStageArea");
    room.OnRoomRosterUpdated.raise();
    for (int i = 0; i < 20; ++i) room.OnRoomChatReceived.raise({.sender = "Lan", .text = std::to_string(i)});
    run(0.1f);
    EXPECT_TRUE(old);
    release(finger);
    run(0.05f);
    EXPECT_FALSE(old);

    const V508PracticeRoomModel& practice = *rooms().Practice.ActiveRoom;
    EXPECT_TRUE(rooms().LocalRoomReady && practice.IsRandomMap);
    EXPECT_EQ(practice.EngineMode, GameMode::TeamBattle);
    // Sixteen places with fifteen bots leave one for the player.
    EXPECT_THAT((std::array{practice.MaxPlayers, practice.SimulatedBotCount}), ElementsAre(16, 15));
    // The log keeps the last 16 of the 20 messages, so it ends with number 19.
    EXPECT_EQ(rooms().Practice.ChatLog.size(), 16u);
    EXPECT_EQ(rooms().Practice.ChatLog.back(), "[Lan]: 19");

    old = marker();
    // The park with id 2 is the channel at index 1, and its 99 players are cut to 16.
    cloud().RoomList().UpdateLiveRoomsAndParks({}, {{.parkId = 2, .currentPlayers = 99}, {.parkId = 6}});
    EXPECT_EQ(rooms().Parks.Channels[1].CurrentPlayers, 16);
    run(0.05f);
    EXPECT_TRUE(old) << "a waiting room shows no list of rooms";
    // The dialog holds back the rebuild in the same way as the finger did, and closing it lets the
    // waiting one through.
    tap("BtnOut");
    room.OnRoomRosterUpdated.raise();
    run(0.05f);
    EXPECT_TRUE(old);
    tap("Close");
    run(0.05f);
    EXPECT_FALSE(old);
}

TEST_F(Lobby, AMatchStartChecksWhatTheServiceChose) {
    // The first case raises one player to 2, and its 7 bots drop to 1 so that a place stays free.
    // The second passes through unchanged. The third cuts 99 players to 16, raises -1 bots to 0
    // and replaces the unknown mode 77.
    const struct {
        CloudRoomDto meta;
        GameMode mode;
        int maxPlayers, bots;
    } cases[] = {{{.engineMode = GameMode::Bla, .mapIndex = 9999, .maxPlayers = 1, .botCount = 7},
                  GameMode::FreeForAll,
                  2,
                  1},
                 {{.category = "team", .engineMode = GameMode::Domination, .mapIndex = -1, .maxPlayers = 10},
                  GameMode::Domination,
                  10,
                  0},
                 {{.engineMode = GameMode{77}, .mapIndex = -1, .maxPlayers = 99, .botCount = -1},
                  GameMode::Domination,
                  16,
                  0}};
    const MatchSetup& setup = LumivexBattleController::Instance()->Setup();
    RoomCopy& room = cloud().Room().Copy;
    room.SimulatedOpen = true;
    // Pretends that a match is already loading, so the room that is playing must not change the
    // setup.
    rooms().Queue.IsLoadingIntoBattle = true;
    room.ActiveRoomMeta = CloudRoomDto{.engineMode = GameMode::Domination, .status = RoomStatus::Playing};
    eng::runFrame();
    EXPECT_EQ(setup.SelectedGameMode, GameMode::TeamBattle) << "one start at a time";
    for (const auto& one : cases) {
        // Clears the loading flag left by the case before, which would block this start.
        rooms().Queue = {};
        room.ActiveRoomMeta = one.meta;
        // A countdown starts the match just as a room that is already playing would, so both
        // states lead into the same checks.
        room.ActiveRoomMeta->status = RoomStatus::Countdown;
        eng::runFrame();
        EXPECT_EQ(setup.SelectedGameMode, one.mode);
        EXPECT_EQ(setup.CustomPracticeRoomMaxPlayers, one.maxPlayers);
        EXPECT_EQ(setup.CustomPracticeBotCount, one.bots);
    }
}

TEST_F(Lobby, AnInvitationShowsItsBannerOnlyInTheLobby) {
    const CloudRoomInviteDto invite{.fromUsername = "bob", .roomName = "Phòng 7", .mapTitle = "Cảng"};
    tap("NavTab_1");
    cloud().Events().OnRoomInviteReceived.raise(invite);
    EXPECT_EQ(text("InvTxt"), "📩 [bob] mời bạn vào Phòng 7 (Cảng)!");
    picture("lobby_invite");
    tap("BtnDeclineLiveInvite");
    // Declining must also drop the stored invitation, or the banner could come back later.
    EXPECT_FALSE(shown("LiveRoomInviteBanner") || TakePendingInvite());

    // An invitation that arrives outside the lobby is kept, and its banner appears after the
    // return.
    ShowScreen(ScreenState::CharSelect);
    cloud().Events().OnRoomInviteReceived.raise(invite);
    ShowScreen(ScreenState::Lobby);
    EXPECT_TRUE(runUntil([] { return shown("LiveRoomInviteBanner"); }));
    EXPECT_TRUE(TakePendingInvite());

    tap("BtnWorldChat");
    // The sender is blank, so the toast and the banner must each fall back to their own name for
    // the game master.
    cloud().Events().OnGmAnnouncement.raise(" ", "Bảo trì lúc 9 giờ");
    EXPECT_EQ(toast(), "[GM] Bảo trì lúc 9 giờ");
    EXPECT_EQ(text("ExpandedLoaBanner"), "[LOA THẾ GIỚI] GM HỆ THỐNG: Bảo trì lúc 9 giờ");
}

TEST_F(Lobby, ThePingBadgeKeepsItsNumbersInRange) {
    // A ping of 0 is shown as 22 and one of 2 is raised to 4. 80 stays as it is, and 5000 is cut
    // to 999.
    EXPECT_THAT((std::array{ShownPingMs(0), ShownPingMs(2), ShownPingMs(80), ShownPingMs(5000)}),
                ElementsAre(22, 4, 80, 999));
    run(2);
    EXPECT_THAT(text("LobbyPingTxt"), HasSubstr("ms  •  60 FPS"));
}

TEST_F(Lobby, TheVisualCheckFindsWhatLooksBroken) {
    const eng::Ref<eng::Object> body =
        ui().Modals().CreateModalShell("THỬ", Anchors::Spans({0.2f, 0.8f}, {0.2f, 0.8f}));
    // An image without a sprite is drawn as a plain white box.
    SetAnchors(CreateSprite("Missing", body, nullptr), {0, 0, 0.2f, 0.2f});
    AddLabel("Long", body, "một hai ba bốn năm sáu bảy tám chín mười",
             {.At = {0.5f, 0.2f, 0.6f, 0.24f}, .Fit = {9, 13}});
    // This text may shrink from 30 to 9 until it fits, so it must not be reported.
    AddLabel("Fitted", body, "một hai ba bốn năm sáu",
             {.At = {0.7f, 0.2f, 0.9f, 0.26f}, .Size = 30, .Fit = {9, 30}});
    AddLabel("A", body, "Chồng lên", {.At = {0, 0.8f, 1, 1}});
    AddLabel("B", body, "nhau", {.At = {0, 0.8f, 1, 1}});
    // The list has to match in number and order, so a false report for the fitted label would fail
    // here.
    EXPECT_THAT(visualFaults(),
                ElementsAre(StartsWith("white box"), StartsWith("cut text"), StartsWith("overlap")));
    EXPECT_THROW(tap("NavTab_1"), std::runtime_error) << "the dialog covers it";
}

TEST_F(Lobby, TwoGamesShareTheService) {
    // Runs a whole second game against the service of this test, with a player and a screen of its
    // own.
    SecondClient bob(service.Url());
    bob.enterLobby("bob", Occupation::Assassin);
    EXPECT_EQ(bob.text("HdrName"), "bob");
    bob.tap("BtnOut");
    bob.tapText("ĐỒNG Ý");
    EXPECT_EQ(bob.screen(), ScreenState::CharSelect);
    // The lobby's button is out of reach after the switch to the character selection, so the tap
    // must throw.
    EXPECT_THROW(bob.tap("BtnOut"), std::runtime_error);
    tap("BtnOut");
    tap("ConfirmClassSwitchBtn");
    tap("BackLoginBtn");
    // Signs in here with the account that the second client used. Its hero can be listed only if
    // the service has stored it.
    signIn("bob", false);
    EXPECT_THAT(text("RoleSlotCard_2/RoleName"), HasSubstr("bob"));
}

TEST_F(Lobby, Pictures) {
    pictures("lobby_winter");
    // Must come after the winter pictures, as it takes the seasonal theme off the lobby.
    ui().Season().ApplyChristmasThemeState(false);
    growAccount();
    tap("NavTab_1");
    pictures("lobby_summer");
}

} // namespace
