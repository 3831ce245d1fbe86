/*
 * Plays the shared rooms of the lobby from the first tap to the return from battle: parks, zombie
 * outbreaks, battlefield parties, practice rooms, raids, and replies that come after the player
 * has moved on. The player under test, alice, is driven through named widgets. Other players are a
 * ScriptedClient, which exchanges JSON messages with the service directly, or a SecondClient,
 * which has screens of its own to tap and read. They meet through one local service, so a step
 * that depends on somebody else is followed by a wait before the next check. The suite names are
 * aliases of one fixture and only group the tests.
 */
#include "battle/state/actor_list.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/maps/map_level.h"
#include "engine/input.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "tests/support/second_client.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/world_hub.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/toast_stack.h"

#include <set>
#include <stdexcept>

namespace {

using namespace lumivex;
using testing::HasSubstr;

// Reads the code from the shared match setup rather than from the room's data, so it tells what
// this client is going to play. The record is dereferenced unchecked, which requires
// SelectedMapIndex to name an existing map.
std::string SelectedMapCode() {
    return MapLevelAt(RoomContext::Content(), RoomContext::Setup().SelectedMapIndex)->Code;
}

using Park = RoomsTest;

TEST_F(Park, TheBusiestOpenChannelIsEnteredAndItsGiftIsGivenOnce) {
    tap("HubPlate_Park");
    // These counts decide where the player lands. Row 4 with 16 players is refused as full, and
    // automatic entry then takes the highest count below that. Channels 1 and 2 tie at 9 and the
    // first of them wins, which is park-2 because room numbers start at one.
    const int players[] = {3, 9, 9, 0, 16};
    for (int i = 0; i < 5; ++i) rooms().Parks.Channels[i].CurrentPlayers = players[i];
    tap("ParkRow_4");
    tap("BtnParkEnter");
    EXPECT_THAT(toast(), HasSubstr("đã đầy"));
    tap("BtnParkAutoEnter");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(room().ActiveOnlineRoomId(), "park-2");
    EXPECT_EQ(battle().Setup->SelectedGameMode, GameMode::Park);
    EXPECT_EQ(SelectedMapCode(), "LEVEL1");
    // A park uses the battle screen without starting a match, so the room must not be sent a
    // start.
    EXPECT_EQ(received("start_match"), 0);

    const LumivexGameSystems& player = *LumivexGameSystems::Instance();
    // Copied, because player refers to the live object. The gift is asked for twice below, yet the
    // totals may grow by just one gift of 500 gold and 1000 experience.
    const int gold = player.LocalGold, exp = player.PlayerExp;
    tap("BtnParkTalkNpc");
    shoot("park_manager");
    tap("BtnParkNpcGift");
    tap("BtnParkTalkNpc");
    tap("BtnParkNpcGift");
    EXPECT_THAT(toast(), HasSubstr("đã nhận quà"));
    EXPECT_EQ(std::pair(player.LocalGold, player.PlayerExp), std::pair(gold + 500, exp + 1000));
    tap("BtnParkNpcDance");

    // A copy of the room's data is moved to another map and fed to the synchronisation that
    // matched rooms go through. The data may change the map, but not the mode.
    CloudRoomDto elsewhere = *room().ActiveRoomMeta();
    elsewhere.mapIndex = FindMapIndexByCode(RoomContext::Content(), "LEVEL21");
    RoomContext::SyncBattleControllerFromMatchedRoomMeta(&elsewhere);
    EXPECT_EQ(battle().Setup->SelectedGameMode, GameMode::Park) << "another map keeps the park peaceful";

    tap("BtnLeaveParkNow");
    EXPECT_EQ(screen(), ScreenState::Lobby);
    EXPECT_FALSE(room().IsRoomWsConnected());
    const MatchSetup& setup = *battle().Setup;
    // After leaving, a team battle arrives on the very map the park used. The index stays equal,
    // so a refresh that looked for a changed map alone would keep the park channel's name on
    // display.
    const CloudRoomDto onTheSameMap{.engineMode = GameMode::TeamBattle, .mapIndex = setup.SelectedMapIndex};
    RoomContext::SyncBattleControllerFromMatchedRoomMeta(&onTheSameMap);
    EXPECT_EQ(setup.SelectedMapDisplayName, MapTitleOfIndex(RoomContext::Content(), setup.SelectedMapIndex));
}

TEST_F(Park, WhoeverMissesTheLastPlaceVisitsAnotherParkUnderItsOwnName) {
    ScriptedClient bob(service.Url(), "bob");
    // With bob inside, park-3 is the park that has company. The 409 below refuses the connection
    // to park-1 after the player has already chosen it, so the fallback must replace the channel
    // name, the map and the loading title together, or the player would read one park's name while
    // standing in another.
    bob.OpenRoom("park-3").Take("room_joined");
    service.Disturb("/api/ws/room/park-1", local_service::Disturbance{.status = 409});
    tap("HubPlate_Park");
    tap("ParkRow_0");
    tap("BtnParkEnter");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(room().ActiveOnlineRoomId(), "park-3");
    EXPECT_EQ(battle().Setup->SelectedGameMode, GameMode::Park);
    EXPECT_EQ(battle().Setup->ActiveParkChannelName, "Công Viên 3");
    EXPECT_EQ(SelectedMapCode(), "LEVEL21");
    EXPECT_THAT(ui().Loading().Title->text(), HasSubstr("CÔNG VIÊN 3"));
}

TEST_F(Park, WhoeverComesLaterIsListedToo) {
    const auto listsBob = [] { return text("ParkPlayerBoard").find("bob") != std::string::npos; };
    tap("HubPlate_Park");
    tap("BtnParkEnter");
    ASSERT_TRUE(waitForBattle());
    // The board is first checked without bob, so his later appearance must come from an update
    // received while the player is already inside.
    ASSERT_FALSE(listsBob());
    ScriptedClient bob(service.Url(), "bob");
    bob.OpenRoom("park-1").Take("room_joined");
    ASSERT_TRUE(runUntil(listsBob));
    bob.room->Send(R"({"type":"leave_room"})");
    EXPECT_TRUE(runUntil([&] { return !listsBob(); }));
}

using Zombies = RoomsTest;

TEST_F(Zombies, TheChosenSubModeAndMapArePlayed) {
    tap("HubPlate_Zombie");
    tap("ZombieSubMode_2");
    tap("BalancedMapCard_LEVEL44");
    tap("BtnEnterZombieNow");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(SelectedMapCode(), "LEVEL44");
    EXPECT_EQ(battle().Setup->SelectedGameMode, GameMode::Zombie);
    EXPECT_EQ(room().ActiveRoomMeta()->zombieSubMode, kZombieWerewolfNight);
    // Actors leaves out the local player, as the practice tests show, where a host with three bots
    // gets a count of 3. Nine here therefore mean ten fighters.
    EXPECT_EQ(battle().Actors->Count(), 9);
    finishMatch();
    EXPECT_TRUE(shown("V510LacVienZombieRoot"));
}

TEST_F(Zombies, ARunningOutbreakIsLoadedUnderItsOwnName) {
    const int map = FindMapIndexByCode(RoomContext::Content(), "LEVEL39");
    ScriptedClient bob(service.Url(), "bob");
    // Matchmaking only reserves a room for bob. He then opens it and starts it on LEVEL39, and
    // taking match_started makes sure the outbreak runs before alice asks for one. She picks
    // LEVEL38, so both the map and the loading title show whether the running room wins over her
    // own choice.
    const std::string found =
        bob.Post("/rooms/matchmake", R"({"category":"zombie","engineMode":6})").Text("roomId");
    bob.OpenRoom(found).Send(R"({"type":"start_match","mapIndex":)" + std::to_string(map) + "}");
    bob.room->Take("match_started");
    tap("HubPlate_Zombie");
    tap("BalancedMapCard_LEVEL38");
    tap("BtnEnterZombieNow");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(SelectedMapCode(), "LEVEL39");
    EXPECT_THAT(ui().Loading().Title->text(),
                HasSubstr(eng::upper(MapTitleOfIndex(RoomContext::Content(), map))));
}

TEST_F(Zombies, AQuickMatchPlaysTheKindOfItsMap) {
    std::set<std::pair<std::string, int>> outbreaks;
    MatchSetup& setup = *battle().Setup;
    for (int draw = 0; draw < 1000; ++draw) {
        // Leaves a sub-mode from an earlier choice behind, a different one on each draw. For a
        // zombie map the draw has to overwrite it: LEVEL40 with 0, 1 or 2 set beforehand must
        // still come out as kZombieSaviour.
        setup.SelectedZombieSubMode = draw % 3;
        SelectRandomPvpMatchmakingMap();
        if (setup.SelectedGameMode == GameMode::Zombie)
            outbreaks.emplace(SelectedMapCode(), setup.SelectedZombieSubMode);
    }
    // Comparing whole sets checks two things at once: one wrong pair would add an entry, and a map
    // that is not drawn would lack one. The second is why the loop needs so many draws.
    const std::set<std::pair<std::string, int>> expected{
        {"LEVEL38", kZombieInfection},    {"LEVEL39", kZombieInfection}, {"LEVEL40", kZombieSaviour},
        {"LEVEL41", kZombieSaviour},      {"LEVEL42", kZombieSaviour},   {"LEVEL43", kZombieWerewolfNight},
        {"LEVEL44", kZombieWerewolfNight}};
    EXPECT_EQ(outbreaks, expected);
}

using Battlefield = RoomsTest;

TEST_F(Battlefield, EveryModeLeadsIntoItsMatchAndBackToTheParty) {
    tap("HubPlate_Battlefield");
    // Nobody is ready yet, so this tap must end in a toast and not in the queue.
    tap("BtnEnterNow");
    EXPECT_THAT(toast(), HasSubstr("Vui lòng ấn [Sẵn sàng]"));
    // Team battle and domination are played by the queue's tests.
    for (const auto& [card, mode] :
         {std::pair(2, GameMode::CaptureTheFlag), {3, GameMode::Treasure}, {4, GameMode::FreeForAll}}) {
        // Each round starts from the party panel without opening it again. The tap therefore also
        // proves that the previous match led back to the party and that its card can still be
        // changed.
        tap(eng::format("CTMed_{0}", card));
        tap("BtnChienTruongReady");
        tap("BtnEnterNow");
        ASSERT_TRUE(waitForMembers(1));
        skipQueueWait();
        ASSERT_TRUE(waitForBattle());
        EXPECT_EQ(battle().Setup->SelectedGameMode, mode);
        EXPECT_EQ(battle().Actors->Count(), 9);
        finishMatch();
    }
    tap("BtnBackToSkyHub");
    EXPECT_FALSE(HasActiveLobbyWaitingParty(rooms()));
}

TEST_F(Battlefield, TwoRealClientsMeetThroughAnInvitation) {
    SecondClient bob(service.Url());
    bob.enterLobby("bob");
    tap("HubPlate_Battlefield");
    // Taken before the dialog opens, because opening it asks for the list once. The later
    // comparison with one more request would reveal a dialog that asks again whenever an answer
    // comes in.
    const int listRequests = received("online_list");
    tap("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([] { return shown("InviteFriendRow_0"); }));
    // With the creation held, both taps happen while the party has no room yet. The second must
    // wait for the same room instead of creating another, so two invitations go out for one
    // creation.
    service.Hold(kCreatePath);
    tap("BtnSendFriendInvite");
    tap("BtnSendFriendInvite");
    service.Release(kCreatePath);
    ASSERT_TRUE(runUntil([&] { return received("room_invite") == 2 && bob.shown("BtnAcceptLiveInvite"); }));
    EXPECT_EQ(received(kCreatePath), 1) << "both invitations name one room";
    EXPECT_EQ(received("online_list"), listRequests + 1) << "an answer asks for no new list";
    tap("BtnInviteClose");
    bob.tap("BtnAcceptLiveInvite");
    // Each client shows the other player in slot 1, so the two texts differ although the path is
    // the same.
    ASSERT_TRUE(runUntil([&] {
        return bob.shown("PartySlot_1") && text("PartySlot_1").starts_with("bob") &&
               bob.text("PartySlot_1").starts_with("alice");
    }));

    // The guest changes the mode here, and the change has to travel through the room to the
    // leader's setup.
    bob.tap("CTMed_2");
    EXPECT_TRUE(runUntil([] { return battle().Setup->SelectedGameMode == GameMode::CaptureTheFlag; }));
    bob.type("PartyChatInput", "đi thôi");
    bob.tap("BtnPartyChatSend");
    EXPECT_TRUE(runUntil([&] {
        return text("PcPartyChatLogBox").ends_with("[bob]: đi thôi") &&
               bob.text("PcPartyChatLogBox").ends_with("[bob]: đi thôi");
    }));

    getReady("BtnChienTruongReady");
    tap("BtnEnterNow");
    EXPECT_EQ(toast(), "Đồng đội bob chưa ấn Sẵn sàng!");
    bob.tap("BtnChienTruongReady");
    // The leader's client decides by what it has been told, so bob's badge must have arrived
    // before the start is tapped again.
    ASSERT_TRUE(runUntil([] { return text("PartySlot_1/ReadyBadge") == "✓ SẴN SÀNG"; }));
    tap("BtnEnterNow");
    ASSERT_TRUE(waitForBattle());
    // bob has to load the battle as well, hence the longer limit.
    EXPECT_TRUE(runUntil([&] { return bob.screen() == ScreenState::Battle; }, 60));
    finishMatch();
    EXPECT_TRUE(shown("PartySlot_1/ReadyBadge")) << "the party stays together";
}

TEST_F(Battlefield, FriendsMeetWhoseHeroesHaveOneNameAndWhoInviteEachOther) {
    SecondClient bob(service.Url());
    bob.enterLobby("bob");
    tap("BtnFriend");
    tap("FTab_2");
    type("AddFriendInp", "bob");
    tap("ConfirmAddBtn");
    ASSERT_TRUE(runUntil([] { return shown("FriendsBg") && showsText("● ON"); }));
    tap("Close");

    // bob goes back to the character screen and makes a second hero called alice. From here on a
    // hero's name no longer tells the two players apart, so the list, the invitations and the
    // friend's online mark have to go by something else.
    bob.tap("BtnOut");
    bob.tapText("ĐỒNG Ý");
    bob.tap("CreateNew_1");
    bob.type("CharNameInput", "alice");
    bob.tap("EnterLobbyBtn");
    ASSERT_TRUE(runUntil([&] { return bob.screen() == ScreenState::Lobby; }));
    bob.tap("HubPlate_Battlefield");
    bob.tap("BtnInvitePartyMate");
    ASSERT_TRUE(runUntil([&] { return bob.shown("InviteFriendRow_0"); }));
    EXPECT_EQ(bob.text("InviteFriendRow_0/Name"), "[Online] alice");
    bob.tap("BtnSendFriendInvite");
    bob.tap("BtnInviteClose");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    EXPECT_THAT(text("InvTxt"), HasSubstr("(Ngẫu Nhiên)"));

    tap("BtnFriend");
    EXPECT_TRUE(showsText("● ON")) << "he plays another of his heroes";
    // Invites bob while his own invitation is still unanswered on this screen. When he accepts,
    // both are in one party, and the banner left over from him would lead to a room he has
    // abandoned.
    tap("BtnSquadInv");
    tap("Close");
    ASSERT_TRUE(runUntil([&] { return bob.shown("BtnAcceptLiveInvite"); }));
    bob.tap("BtnAcceptLiveInvite");
    ASSERT_TRUE(runUntil([&] { return shown("PartySlot_1/ReadyBadge") && bob.shown("PartySlot_1"); }));
    EXPECT_FALSE(shown("LiveRoomInviteBanner")) << "he has come, so his own invitation is answered";
}

TEST_F(Battlefield, AnInvitationGoesWithTheLastMemberOfItsParty) {
    ScriptedClient bob(service.Url(), "bob");
    // hostRoom is given the inner members of a JSON object, which is why this text has no braces.
    const std::string id = hostRoom(bob, R"("category":"party","maxPlayers":4)");
    bob.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    const int listRequests = received("online_list");
    // Waits for one more list request and then a little longer for its answer. An ordinary refresh
    // must not take the invitation away as long as its room has a member.
    ASSERT_TRUE(runUntil([&] { return received("online_list") > listRequests; }));
    run(0.5f);
    EXPECT_TRUE(shown("BtnAcceptLiveInvite")) << "bob still waits";
    // bob was alone in the party, so his leaving empties the room and the invitation has nowhere
    // to lead.
    bob.room->Send(R"({"type":"leave_room"})");
    EXPECT_TRUE(runUntil([] { return !shown("BtnAcceptLiveInvite"); }));
}

TEST_F(Battlefield, RoomMessagesLeaveAHalfTypedChatLineAndItsFocus) {
    ScriptedClient bob(service.Url(), "bob");
    const std::string id = hostRoom(bob, R"("category":"party","maxPlayers":4)");
    bob.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
    ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
    tap("BtnAcceptLiveInvite");
    ASSERT_TRUE(runUntil([] { return shown("PartySlot_1/ReadyBadge"); }));

    // This rebuild waits for the finger, and so replaces the input right after it has taken the focus.
    rooms().PanelDirty = true;
    type("PartyChatInput", "đi ");
    bob.room->Send(R"({"type":"room_chat","text":"chào"})");
    ASSERT_TRUE(runUntil([] { return text("PcPartyChatLogBox").ends_with("chào"); }))
        << "messages show while the player types";
    // The text is fed to whatever holds the focus. Calling type would touch the field again and
    // hide a lost focus. "đi " plus "thôi" gives the expected line only if both the content and
    // the focus outlived the message.
    eng::feed::text("thôi");
    eng::runFrame();
    EXPECT_EQ(text("PartyChatInput"), "đi thôi");
}

TEST_F(Battlefield, TheInviteDialogStaysClosedAndALonePartyForgetsItsRoomInTheQueue) {
    ScriptedClient bob(service.Url(), "bob");
    bob.OpenLobby();
    tap("HubPlate_Battlefield");
    tap("BtnInvitePartyMate");
    // A name typed by a player may look like markup. It has to appear letter by letter, which is
    // why the label must not read tags.
    type("InpAddRealFriendInvite", "<b>ghost</b>");
    tap("BtnInviteAddFriend");
    EXPECT_EQ(text("InviteFriendRow_0/Name"), "[Bạn bè] <b>ghost</b>");
    EXPECT_FALSE(find("InviteFriendRow_0/Name")->get<eng::Text>()->readsTags());
    ASSERT_TRUE(runUntil([] { return shown("InviteFriendRow_1"); }));
    // Row 0 is the friend just added, and bob comes in row 1 once the list has arrived. The
    // buttons share one name in all rows, so the path picks the row.
    tap("InviteFriendRow_1/BtnSendFriendInvite");
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_TRUE(rooms().Party.RoomId.starts_with("party-"));
    tap("ModalBox/Close");

    getReady("BtnChienTruongReady");
    tap("BtnEnterNow");
    // Raises what an arriving player list would raise, now that the dialog is closed and the queue
    // has been entered. The queue must still be open afterwards.
    cloud().Events().OnOnlinePlayersListUpdated.raise();
    // A lone player swaps the party room for a team room when queueing. The party's id has to go
    // with it, or the party would point at a room that was left.
    ASSERT_TRUE(runUntil([] { return room().ActiveOnlineRoomId().starts_with("team-"); }));
    EXPECT_TRUE(arena().Queue.IsMatchmakingQueueOpen());
    EXPECT_EQ(rooms().Party.RoomId, "");
}

using Practice = RoomsTest;

TEST_F(Practice, ALoneHostAddsBotsPlaysAndIsBackInHisRandomMapRoom) {
    createPracticeRoom();
    EXPECT_TRUE(rooms().Practice.ActiveRoom->IsRandomMap);
    tap("BtnPracticeSetup");
    // Two taps bring the limit to 4 places. The room confirms this below before bots are added,
    // because the limit decides how many fit.
    tap("BtnMaxPlayers");
    tap("BtnMaxPlayers");
    tap("CreateMode_1");
    tap("BtnCreateRoomOk");
    ASSERT_TRUE(runUntil([] { return room().ActiveRoomMeta()->maxPlayers == 4; }));
    // One bot at a time, each awaited in the room's data, so the next tap works with the current
    // count. The host and three bots fill the four places, and the fourth tap is refused.
    for (int bots = 1; bots <= 3; ++bots) {
        tap("BtnAddBot");
        ASSERT_TRUE(runUntil([bots] { return room().ActiveRoomMeta()->botCount == bots; }));
    }
    tap("BtnAddBot");
    EXPECT_EQ(toast(), "Phòng đã đủ tối đa 4 vị trí!");
    EXPECT_THAT(text("BlueSlot_1"), HasSubstr("[BOT] VẩyRồng"));
    tap("BtnStartPracticeMatch");
    EXPECT_THAT(toast(), HasSubstr("Vui lòng ấn [Sẵn sàng]"));

    getReady("BtnPracticeReady");
    tap("BtnStartPracticeMatch");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Setup->SelectedGameMode, GameMode::Domination);
    EXPECT_EQ(battle().Actors->Count(), 3);
    finishMatch();
    EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
    // The match needed a concrete map, but the room was set to a random one. It must return to
    // that setting, and to not ready, so that the next round draws afresh and starts by consent.
    EXPECT_TRUE(runUntil([] { return rooms().Practice.ActiveRoom->IsRandomMap && !rooms().LocalRoomReady; }));
    tap("BtnLeavePracticeRoom");
    EXPECT_TRUE(shown("V508PracticeBrowserRoot"));
    EXPECT_FALSE(room().IsRoomWsConnected());
}

TEST_F(Practice, ABombRoomIsPlayedAsFreeForAllOrOnATeamMapAsTeamBattle) {
    createPracticeRoom();
    tap("BtnAddBot");
    ASSERT_TRUE(runUntil([] { return room().ActiveRoomMeta()->botCount == 1; }));
    const std::vector<int> maps = GetMapIndicesForCoreMode(RoomContext::Content(), GameMode::Bla);
    for (const GameMode played : {GameMode::FreeForAll, GameMode::TeamBattle}) {
        // Finds a bomb map that allows free for all in the first round and one that does not in
        // the second. Both sides of the comparison are truth values, so one condition serves both
        // searches.
        const auto map = std::ranges::find_if(maps, [played](int index) {
            return MapSupportsGameMode(MapLevelAt(RoomContext::Content(), index), GameMode::FreeForAll) ==
                   (played == GameMode::FreeForAll);
        });
        ASSERT_NE(map, maps.end());
        tap("BtnPracticeSetup");
        tap("CreateMode_5");
        // The random card is the first of six on a page.
        if (const auto page = (map - maps.begin() + 1) / 6; page > 0) tap(eng::format("Pg_{0}", page + 1));
        tap("MapCard_" + MapLevelAt(RoomContext::Content(), *map)->Code);
        tap("BtnCreateRoomOk");
        ASSERT_TRUE(runUntil([&] { return room().ActiveRoomMeta()->mapIndex == *map; }));
        getReady("BtnPracticeReady");
        tap("BtnStartPracticeMatch");
        ASSERT_TRUE(waitForBattle());
        EXPECT_EQ(battle().Setup->SelectedGameMode, played);
        EXPECT_EQ(room().ActiveRoomMeta()->engineMode, played) << "the room ends the match by its rules";
        EXPECT_EQ(battle().Actors->Count(), 1);
        finishMatch();
        // The room was switched to the mode that was played. Seeing the bomb mode here again, with
        // readiness cleared, shows that the host's choice came back, which the second round builds
        // on.
        ASSERT_TRUE(runUntil([] { return showsText("Đặt Bom (BLA)") && !rooms().LocalRoomReady; }));
    }
}

TEST_F(Practice, TheSetupOfAnOnlineRoomOffersNoNewPassword) {
    createPracticeRoom();
    tap("BtnPracticeSetup");
    EXPECT_TRUE(showsText("Chỉ đặt được khi tạo phòng"));
    shoot("practice_edit");
    // The helper throws when it cannot type into the input, and here that is the wanted result:
    // the password of an existing room cannot be edited.
    EXPECT_THROW(type("InpRoomPass", "1234"), std::runtime_error);
}

TEST_F(Practice, TwoRealClientsShareALockedRoom) {
    SecondClient bob(service.Url());
    bob.enterLobby("bob");
    createPracticeRoom("s3cret");
    bob.tap("HubPlate_Practice");
    ASSERT_TRUE(runUntil([&] { return bob.text("RoomRow_0").find("🔒 Phòng Đấu Tập") != std::string::npos; }));
    const auto enter = [&](const std::string& password) {
        bob.tap("BtnEnterRoom");
        bob.type("InpJoinRoomPass", password);
        bob.tap("BtnJoinRoomPassOk");
    };
    enter("wrong");
    ASSERT_TRUE(runUntil([&] { return bob.toast().starts_with("Mật mã phòng không đúng"); }));
    enter("s3cret");
    // Waits until both screens show the same part at the same path. bob's widget is looked up
    // first because he may not be in the room yet, and the && then skips reading texts that do not
    // exist on his side.
    const auto bothShow = [&](const std::string& path, std::string_view part) {
        return runUntil([&] {
            return bob.shown(path) && text(path).find(part) != std::string::npos &&
                   bob.text(path).find(part) != std::string::npos;
        });
    };
    ASSERT_TRUE(bothShow("RedSlot_0", "bob"));
    EXPECT_TRUE(bob.shown("BlueSlot_0/HostCrown"));

    bob.type("RoomChatInp", " xin chào ");
    bob.tap("BtnRoomChatSend");
    EXPECT_TRUE(bothShow("PracticeRoomChatBox", "[bob]: xin chào"));
    // Takes the second team map so that the choice differs from the first in the list. at throws
    // if there are fewer than two.
    const int map = GetMapIndicesForCoreMode(RoomContext::Content(), GameMode::TeamBattle).at(1);
    const MapLevelRecord& record = *MapLevelAt(RoomContext::Content(), map);
    tap("GoldRivetedMapCard");
    tap("MapCard_" + record.Code);
    tap("BtnCreateRoomOk");
    EXPECT_TRUE(bothShow("GoldRivetedMapCard", record.ShowName));
    // The host changes sides and joins bob, so red counts 2 and blue is left empty. The bot added
    // next goes to blue and becomes the one opponent that is counted in the battle.
    tap("RedSlot_3");
    EXPECT_TRUE(bothShow("RedWing/Count", "2"));
    tap("BtnAddBot");
    EXPECT_TRUE(bothShow("BlueWing/Count", "1"));

    // For a guest the start button declares readiness instead of starting. bob sat in RedSlot_0
    // before the host came over, and his badge is now expected in RedSlot_1.
    bob.tap("BtnStartPracticeMatch");
    ASSERT_TRUE(runUntil([] { return text("RedSlot_1/ReadyBadge") == "✓ SẴN SÀNG"; }));
    EXPECT_EQ(bob.text("BtnStartPracticeMatch"), "Chờ Chủ");
    getReady("BtnPracticeReady");
    tap("BtnStartPracticeMatch");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(battle().Setup->SelectedMapIndex, map);
    int opponents = 0;
    for (const BotActor& actor : *battle().Actors) opponents += actor.IsAlly() ? 0 : 1;
    EXPECT_EQ(opponents, 1) << "as the waiting room shows it";
    EXPECT_TRUE(runUntil([&] { return bob.screen() == ScreenState::Battle; }, 60));
}

TEST_F(Practice, ARunningMatchIsEnteredDirectly) {
    ScriptedClient bob(service.Url(), "bob");
    hostRoom(bob, R"("category":"practice","roomName":"Bob","maxPlayers":4)");
    // The match is under way before alice opens the list, so she must get into the battle from the
    // row itself, without a stop in the waiting room. That room is where she arrives after the
    // match.
    bob.room->Send(R"({"type":"start_match"})");
    bob.room->Take("match_started");
    tap("HubPlate_Practice");
    ASSERT_TRUE(runUntil([] { return shown("RoomRow_0/V_0"); }));
    tap("RoomRow_0");
    EXPECT_TRUE(toastSays("đang đếm ngược — Vào trận ngay!"));
    ASSERT_TRUE(waitForBattle());
    finishMatch();
    EXPECT_TRUE(shown("V508PracticeWaitingRoom"));
}

TEST_F(Practice, AnInvitationLeadsIntoALockedRoomAndOutOfTheLastOne) {
    createPracticeRoom();
    tap("NavTab_3");
    // The player starts in a practice room of their own and is invited first into a boss room,
    // then into a practice room. Each acceptance has to leave the room before it.
    const std::pair<std::string, const char*> kinds[] = {{"boss", "ExpCoopSlot_1/Name"},
                                                         {"practice", "BlueSlot_0/HostCrown"}};
    for (const auto& [category, hostSeat] : kinds) {
        ScriptedClient host(service.Url(), category + "_host");
        // The neighbouring literals join into one text that ends inside the category value, which
        // the last quote closes. The room has a password, yet accepting must lead in without
        // asking for it.
        const std::string id = hostRoom(host, R"("roomName":"Giao lưu","mapTitle":"Thôn Gió","maxPlayers":4,)"
                                              R"("password":"1234","category":")" +
                                                  category + '"');
        host.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
        ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
        if (category == "boss") shoot("invitation");
        tap("BtnAcceptLiveInvite");
        EXPECT_TRUE(runUntil([seat = hostSeat] { return shown(seat); })) << category;
        EXPECT_EQ(room().ActiveOnlineRoomId(), id);
    }
    // One leave for the player's own room and one for the boss room. The last room is still
    // occupied.
    EXPECT_TRUE(runUntil([&] { return received("leave_room") == 2; }));
}

TEST_F(Practice, ARefusedInvitationLeadsBackToTheFriendsWhoWait) {
    ScriptedClient eve(service.Url(), "eve"), carl(service.Url(), "carl");
    // Two places, taken by eve and carl, make this room full, so an invitation to it is refused
    // each time.
    const std::string full = hostRoom(eve, R"("category":"practice","maxPlayers":2)");
    carl.OpenRoom(full).Take("room_joined");
    // A failed ASSERT in here returns from the lambda and not from the test, so the waits that
    // follow the calls are what stops a round that went wrong.
    const auto accept = [](ScriptedClient& host, const std::string& id) {
        host.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
        ASSERT_TRUE(runUntil([] { return shown("BtnAcceptLiveInvite"); }));
        tap("BtnAcceptLiveInvite");
    };
    for (const auto& [category, friendsSeat] :
         {std::pair<std::string, const char*>("boss", "ExpCoopSlot_1/Name"),
          {"practice", "BlueSlot_0/HostCrown"},
          {"party", "PartySlot_1/ReadyBadge"}}) {
        ScriptedClient bob(service.Url(), "bob_" + category);
        const std::string id =
            hostRoom(bob, R"("maxPlayers":4,"password":"1234","category":")" + category + '"');
        accept(bob, id);
        ASSERT_TRUE(runUntil([seat = friendsSeat] { return shown(seat); })) << category;
        // Accepting this means giving up bob's room first. After the refusal the client has to
        // find its way back into that room, although it is locked, and to the right screen for its
        // category.
        accept(eve, full);
        EXPECT_TRUE(toastSays("Không thể kết nối vào phòng"));
        EXPECT_TRUE(runUntil([&] { return shown(friendsSeat) && room().ActiveOnlineRoomId() == id; }))
            << category;
        // Otherwise toastSays in the next round could be satisfied by this round's message.
        ui().Toasts().Hide();
    }
}

TEST_F(Practice, AFailedEntryDoesNotDropTheRoomThatWasEnteredMeanwhile) {
    ScriptedClient bob(service.Url(), "bob"), carl(service.Url(), "carl");
    const std::string firstPath = "/api/ws/room/" + hostRoom(bob, R"("category":"practice","maxPlayers":4)");
    // Keeps the first entry hanging while the player picks another row and gets into carl's room.
    // The held attempt then ends late, at a time when the current room is no longer the one it was
    // made for.
    service.Hold(firstPath);
    const std::string second = hostRoom(carl, R"("category":"practice","maxPlayers":4)");
    tap("HubPlate_Practice");
    ASSERT_TRUE(runUntil([] { return shown("RoomRow_1/V_0"); }));
    tap("BtnEnterRoom");
    tap("RoomRow_1");
    tap("BtnWatchRoom");
    EXPECT_TRUE(toastSays("Đã vào phòng #2"));
    service.Release(firstPath);
    // The wait is meant to run out: the active room must not disappear at any frame of this span.
    // A single check right after the release could come before the late result is handled.
    EXPECT_FALSE(runUntil([] { return !rooms().Practice.ActiveRoom; }, 0.5));
    EXPECT_EQ(room().ActiveOnlineRoomId(), second);
}

using LateReplies = RoomsTest;

TEST_F(LateReplies, OfACreationLeadIntoNoRoomAfterLeaving) {
    // Each row goes as far as asking for a new room and ends with a tap that leaves again, all
    // while the creation is held. The reply therefore finds nobody who still wants the room.
    const std::vector<std::vector<const char*>> ways = {
        {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk", "BtnLeavePracticeRoom"},
        {"HubPlate_Expedition", "BtnVienChinhTaoDoi", "BtnVcLobbyBack"},
        {"HubPlate_Expedition", "BtnVienChinhVaoDoi", "BtnVienChinhBrowserJoin", "BtnVcLobbyBack"},
        {"HubPlate_Battlefield", "BtnInvitePartyMate", "BtnSendFriendInvite", "BtnInviteClose",
         "BtnBackToSkyHub"}};
    // bob has to be online, or the invite dialog would have no row with a button to tap.
    ScriptedClient bob(service.Url(), "bob");
    bob.OpenLobby();
    for (const auto& taps : ways) {
        service.Hold(kCreatePath);
        for (const char* button : taps) {
            ASSERT_TRUE(runUntil([&] { return shown(button); })) << "the list of players comes late";
            tap(button);
        }
        service.Release(kCreatePath);
        ASSERT_TRUE(runUntil([] { return !rooms().Practice.IsCreatingRoom; }));
        EXPECT_FALSE(room().IsRoomWsConnected() || HasActiveLobbyWaitingParty(rooms())) << taps[1];
        tap("NavTab_0");
    }
    // One creation for each row. Without this count a way that sent no request at all would pass
    // the checks above.
    EXPECT_EQ(received(kCreatePath), 4);
}

TEST_F(LateReplies, OfACreationDoNotJoinInTheMiddleOfALocalMatch) {
    // The room is still without an answer from the service while it gets a bot and starts, so the
    // match runs locally. The late reply must neither open a connection nor alter the list of
    // fighters.
    service.Hold(kCreatePath);
    for (const char* button : {"HubPlate_Practice", "BtnCreateRoom", "BtnCreateRoomOk", "BtnAddBot",
                               "BtnPracticeReady", "BtnStartPracticeMatch"})
        tap(button);
    ASSERT_TRUE(waitForBattle());
    service.Release(kCreatePath);
    ASSERT_TRUE(runUntil([] { return !rooms().Practice.IsCreatingRoom; }));
    EXPECT_EQ(roomConnections(), 0);
    EXPECT_EQ(battle().Actors->Count(), 1);
}

TEST_F(LateReplies, OfAJoinLeadIntoNoRoomAfterGoingBack) {
    ScriptedClient bob(service.Url(), "bob"), carl(service.Url(), "carl");
    const std::string paths[] = {"/api/ws/room/" + hostRoom(bob, R"("category":"practice","maxPlayers":4)"),
                                 "/api/ws/room/" + hostRoom(carl, R"("category":"boss","maxPlayers":4)")};
    struct Way {
        std::vector<const char*> toList;
        const char *row, *join, *back;
        // A reference, so the clients above must outlive the table. The two squad ways share carl.
        ScriptedClient& host;
    };
    const std::vector toSquads{"HubPlate_Expedition", "BtnVienChinhVaoDoi"};
    const Way ways[] = {
        {{"HubPlate_Practice"}, "RoomRow_0/V_0", "BtnEnterRoom", "BtnBackToSkyHub", bob},
        {toSquads, "ExpRoomRow_0/V_0", "BtnVienChinhBrowserJoin", "BtnVienChinhBrowserClose", carl},
        {toSquads, "ExpRoomRow_0/V_0", "BtnVienChinhBrowserJoin", "NavTab_0", carl}};
    for (const Way& way : ways) {
        for (const char* button : way.toList) tap(button);
        ASSERT_TRUE(runUntil([&] { return shown(way.row); }));
        // Read before the join so that the wait below notices the new connection. Going back any
        // earlier could cancel the attempt before it reached the service, and the late reply under
        // test would not occur.
        const int before = roomConnections();
        for (const std::string& path : paths) service.Hold(path);
        tap(way.join);
        ASSERT_TRUE(runUntil([&] { return roomConnections() > before; }));
        tap(way.back);
        for (const std::string& path : paths) service.Release(path);
        // The host hears that a member left, which proves that the join did succeed on the service
        // and was undone by the client. The messages are then cleared because carl serves two
        // rounds, and the old one would end the second wait at once.
        ASSERT_TRUE(runUntil([&] { return way.host.room->Has("member_left"); })) << way.back;
        way.host.room->Clear();
        EXPECT_FALSE(room().IsRoomWsConnected() || HasActiveLobbyWaitingParty(rooms())) << way.back;
        tap("NavTab_0");
    }
}

using Raid = RoomsTest;

TEST_F(Raid, ALoneSquadFightsTheChosenStageAndIsBackInItsRoom) {
    tap("HubPlate_Expedition");
    tap("DiffTab_1");
    tap("BtnExpCanQuet");
    EXPECT_EQ(text("StaminaValue"), "80/100");
    tap("BtnRefillStamina");
    EXPECT_EQ(text("StaminaValue"), "100/100");
    tap("BtnVienChinhTaoDoi");
    ASSERT_TRUE(waitForMembers(1));
    // Raids carry their difficulty in this field. The second tab, DiffTab_1, becomes 2, and after
    // the start the same 2 must arrive in the setup as bot tier and as sub-mode.
    EXPECT_EQ(room().ActiveRoomMeta()->zombieSubMode, 2);
    getReady("BtnVcLobbyReady");
    tap("ExpStageCard_1");
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(SelectedMapCode(), "LEVEL10002");
    EXPECT_EQ(battle().Setup->SelectedGameMode, GameMode::BossRaid);
    EXPECT_EQ(battle().Setup->BotDifficultyTier, 2);
    EXPECT_EQ(battle().Setup->SelectedZombieSubMode, 2);
    EXPECT_GT(battle().Actors->Count(), 0);
    finishMatch();
    EXPECT_TRUE(shown("VienChinhCoopRightPanel"));

    // Here the setup button puts a lock on the squad. The choice outlives the squad: the next one
    // made with the same button is created with a password at once.
    tap("BtnVcLobbySetup");
    EXPECT_EQ(text("PhongMatMaHdr/Lock"), "Mật mã: 7316");
    tap("BtnVcLobbyBack");
    tap("BtnVienChinhTaoDoi");
    ASSERT_TRUE(waitForMembers(1));
    EXPECT_TRUE(room().ActiveRoomMeta()->hasPassword);
    tap("BtnVcLobbyBack");

    // The browser's button makes a squad for everybody.
    tap("BtnVienChinhVaoDoi");
    // The join button can only create a squad when the list offers none to enter, so this waits
    // until the list has no row.
    ASSERT_TRUE(runUntil([] { return !shown("ExpRoomRow_0/V_0"); }));
    tap("BtnVienChinhBrowserJoin");
    EXPECT_EQ(text("PhongMatMaHdr/Lock"), "Công khai");
    tap("BtnVcLobbyBack");
    tap("BtnBossSkillBooks");
    EXPECT_EQ(std::pair(ui().Lobby().Tab, ui().Lobby().Depot.SubTab),
              std::pair(LobbyTab::Depot, DepotPage::BossMastery));
}

TEST_F(Raid, TheChosenStageIsPlayedAlthoughTheServiceHasNotAnsweredTheStart) {
    tap("HubPlate_Expedition");
    tap("BtnVienChinhTaoDoi");
    ASSERT_TRUE(waitForMembers(1));
    getReady("BtnVcLobbyReady");
    tap("ExpStageCard_1");
    // Set after the squad is ready, because the steps before need answers in time. The start is
    // then unanswered while the battle loads, so the map must come from the stage chosen here and
    // not from the service's reply.
    service.DelayRoomMessages(30000);
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    EXPECT_EQ(SelectedMapCode(), "LEVEL10002");
}

TEST_F(Raid, ALeaderAndHisMateStartOneMatchOnceBothAreReady) {
    tap("HubPlate_Expedition");
    tap("BtnVienChinhTaoDoi");
    ASSERT_TRUE(waitForMembers(1));
    ScriptedClient bob(service.Url(), "bob");
    bob.OpenRoom(room().ActiveOnlineRoomId()).Take("room_joined");
    ASSERT_TRUE(runUntil([] { return shown("ExpCoopSlot_1/Name"); }));
    getReady("BtnVcLobbyReady");
    tap("BtnEnterVienChinh");
    // The refused tap must stay local. The final count of one start_match covers it too, as a
    // start sent at this point would make two.
    EXPECT_EQ(toast(), "Đồng đội bob chưa ấn Sẵn sàng!");
    bob.room->Send(R"({"type":"set_ready","ready":true})");
    ASSERT_TRUE(runUntil([] { return text("ExpCoopSlot_1/ReadyBadge") == "✓ SẴN SÀNG"; }));
    tap("BtnEnterVienChinh");
    ASSERT_TRUE(waitForBattle());
    // Compares the map announced to the mate with the map the leader loaded, since both sides must
    // fight on the same one.
    EXPECT_EQ(bob.room->Take("match_started").Int("meta.mapIndex"), battle().Setup->SelectedMapIndex);
    EXPECT_EQ(received("start_match"), 1);
}

TEST_F(Raid, AGuestNeedsThePasswordAndFollowsTheSquadsMap) {
    const int map = FindMapIndexByCode(RoomContext::Content(), "LEVEL10003");
    ScriptedClient bob(service.Url(), "bob");
    // The map number comes last in the text so that it can be appended. The closing brace is not
    // part of what is handed over.
    hostRoom(bob, R"("category":"boss","engineMode":4,"maxPlayers":4,"password":"1234","mapIndex":)" +
                      std::to_string(map));
    tap("HubPlate_Expedition");
    tap("BtnVienChinhVaoDoi");
    ASSERT_TRUE(runUntil([] { return shown("ExpRoomRow_0/V_0"); }));
    const auto join = [](std::string_view password) {
        tap("BtnVienChinhBrowserJoin");
        type("InpJoinRoomPass", password);
        tap("BtnJoinRoomPassOk");
    };
    join("4321");
    EXPECT_TRUE(toastSays("Mật mã phòng không đúng"));
    join("1234");
    ASSERT_TRUE(runUntil([] { return shown("ExpCoopSlot_1/Name"); }));

    // A guest may tap a stage, but the leader's map counts. The tap leaves a competing choice
    // behind that a later rebuild of the panel could write into the setup.
    tap("ExpStageCard_0");
    bob.room->Send(R"({"type":"start_match"})");
    // A rebuild during the loading must not bring the guest's own stage back.
    ASSERT_TRUE(runUntil([] {
        // The condition acts while it waits: it rebuilds the panel on each check between the start
        // of loading and the battle, so the guest's stage gets as many chances as possible to
        // replace the squad's map.
        if (rooms().Queue.IsLoadingIntoBattle && !battle().Match->InBattle) RebuildLobbyRightContent();
        return screen() == ScreenState::Battle;
    }));
    EXPECT_EQ(battle().Setup->SelectedMapIndex, map);
}

} // namespace
