/*
 * Calls the debug hooks that put the game on a chosen screen or into a staged match, then reads
 * back through view state, probes and shown text where it landed. The lobby tests feed tables of
 * steps to one fixture helper, and the HUD tests start a match through another. Steps build on
 * what earlier ones left, so neither table rows nor the calls within a test can be freely
 * reordered. The last test needs no fixture and asks its question in a child process.
 */
#include "avatar/face/face_animator.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "devhooks/cloud_hooks.h"
#include "devhooks/collection_hooks.h"
#include "devhooks/entry_hooks.h"
#include "devhooks/hud_hooks.h"
#include "devhooks/inventory_hooks.h"
#include "devhooks/match_stagings.h"
#include "devhooks/measurements.h"
#include "devhooks/patch_hooks.h"
#include "devhooks/player_hooks.h"
#include "devhooks/room_hooks.h"
#include "devhooks/screen_stagings.h"
#include "devhooks/showroom_hooks.h"
#include "devhooks/social_hooks.h"
#include "devhooks/view_hooks.h"
#include "devhooks/weapon_hooks.h"
#include "engine/physics.h"
#include "engine/render.h"
#include "engine/store.h"
#include "engine/text.h"
#include "engine/texture.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "net/room_protocol.h"
#include "progression/cards/diy_appearance.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profile.h"
#include "progression/social/leaderboard.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_fixture.h"
#include "tests/support/temp_folder.h"
#include "ui/features.h"
#include "ui/hud/touch_widgets.h"
#include "ui/lobby/lobby_state.h"
#include "ui/routes/settings.h"
#include "ui/routes/social.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/result_popup.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_updater.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <vector>

namespace lumivex {
namespace {

using testing::HasSubstr;

// The references at the bottom are bound while the fixture is being constructed, right after its
// GameTest base. The UI and both singletons must therefore exist once the base constructor has
// finished; creating them in SetUp would be too late, as Instance() is dereferenced here at once.
class ScreenHooks : public GameTest {
protected:
    // One step of a walk through the lobby: Stage calls the hook, then Tab and Holds tell what
    // must be true. The lambdas mostly capture locals of the test by reference, which works
    // because the rows are used up before checkInLobby returns.
    struct Row {
        const char* Name;
        std::function<void()> Stage;
        LobbyTab Tab;
        std::function<bool()> Holds;
    };

    /// Each row starts from what the one before has left.
    void checkInLobby(std::initializer_list<Row> rows) {
        // A failed expectation doesn't stop the loop, so one broken row can make later ones fail
        // too; look at the first failure. The trace carries the row's name, since all rows report
        // from the same three checks. Holds is asked after a frame has run, so it sees what the
        // game made of the change and not just the fields the hook wrote.
        for (const Row& row : rows) {
            SCOPED_TRACE(row.Name);
            row.Stage();
            eng::runFrame();
            EXPECT_EQ(screen(), ScreenState::Lobby);
            EXPECT_EQ(lobby.Tab, row.Tab);
            EXPECT_TRUE(row.Holds());
        }
    }
    // The setup is filled before StartBattle, while the countdown is cleared on the match that
    // call has begun. Calling this again in one test starts another match: all four setup fields
    // are written each time, so a bot count or mode from the earlier call can't carry over.
    void startMatch(GameMode mode, int bots = 0) {
        battle.Setup().SelectedMapIndex = -1;
        battle.Setup().SelectedMapSceneId = "mesh/nowhere";
        battle.Setup().SelectedGameMode = mode;
        battle.Setup().CustomPracticeBotCount = bots;
        battle.StartBattle();
        DebugSetPreMatchCountdown(battle, 0);
        DebugNavigateForVerification(shell, "battle", 0);
        run(0.05f);
    }

    MobileUIManager& shell = ui();
    UiFeatures& features = shell.Features();
    LobbyState& lobby = shell.Lobby();
    LumivexBattleController& battle = *LumivexBattleController::Instance();
    LumivexGameSystems& player = *LumivexGameSystems::Instance();
};

TEST_F(ScreenHooks, StageTheDepotAndTheWorkshops) {
    using enum LobbyTab;
    enterLobby();
    growAccount();
    const DepotViewState& depot = lobby.Depot;
    const WorkshopViewState& workshop = lobby.Workshop;
    // Both ids are copied into strings, so rows that change the inventory can't alter what they
    // are compared with. The arrow here needs a weapon in the Guardian's slot 1, and back() below
    // needs a non-empty inventory.
    const std::string weapon =
        player.Weapons().GetEquippedWeaponInstance(Occupation::Guardian, 1)->InstanceId;
    const std::string spare = player.WeaponInventory.back()->InstanceId;
    // Moves the filter to 2 in advance, so the weapons row has to show that its hook sets
    // kAllWeaponKinds and doesn't just find it there.
    lobby.Depot.WeaponSubFilter = 2;
    // Several rows pass numbers outside the valid range. Plain navigation keeps tab 12 as it is
    // and shows no toast, while the tab hook limits its input: 9 ends at Auction and -3 at Arena.
    // Sub-tab 7 gives SpecialSkills, and the -1 after it leaves that page alone. In the bag,
    // folder 9 becomes 3 and page -2 becomes 0. Workshop sub-tab 9 lands on Salvage.
    checkInLobby({
        {"no such tab", [&] { DebugNavigateForVerification(shell, "Login", 12); }, static_cast<LobbyTab>(12),
         [&] { return toast().empty() && DebugGetActiveRightGridCellSize(shell) == glm::vec2(0); }},
        {"too high", [&] { DebugSelectLobbyTabAndSubTab(shell, 9, 7); }, Auction,
         [&] { return depot.SubTab == DepotPage::SpecialSkills; }},
        {"too low", [&] { DebugSelectLobbyTabAndSubTab(shell, -3, -1); }, Arena,
         [&] { return depot.SubTab == DepotPage::SpecialSkills; }},
        {"bag folder", [&] { DebugSelectV539BagTab(shell, 9, -2); }, Depot,
         [&] { return DebugV539BagTopTab(shell) == 3 && DebugV539BagPage(shell) == 0; }},
        {"items", [&] { DebugSelectLobbyTabAndSubTab(shell, 1, 4); }, Depot,
         [&] { return depot.SubTab == DepotPage::Bag && depot.BagTopTab == BagFolder::Items; }},
        {"skills", [&] { DebugOpenDepotSkillsForVerification(shell); }, Depot,
         [&] { return depot.SubTab == DepotPage::JobSkills && shown("DepotSub_2"); }},
        {"accessories", [&] { DebugOpenDepotAccessorySubTabForVerification(shell, 17); }, Depot,
         [&] { return depot.SubTab == DepotPage::Bag && depot.AccFilter == 17; }},
        {"boss skills", [&] { DebugOpenDepotBossSkillsForVerification(shell); }, Depot,
         [&] { return depot.SubTab == DepotPage::BossMastery; }},
        {"weapons", [&] { DebugOpenDepotWeaponsForVerification(shell); }, Depot,
         [&] { return depot.SubTab == DepotPage::Bag && depot.WeaponSubFilter == kAllWeaponKinds; }},
        {"last workshop", [&] { DebugOpenEnhanceSubTab(shell, 9); }, Workshop,
         [&] { return workshop.SubTab == WorkshopPage::Salvage; }},
        {"fusion", [&] { DebugOpenEnhanceSubTabForVerification(shell, 1); }, Workshop,
         [&] { return workshop.SubTab == WorkshopPage::Fusion; }},
        {"result", [&] { DebugOpenEnhanceWorkshopForVerification(shell, -1, 9, spare, ""); }, Workshop,
         [&] { return workshop.TargetInstId == spare && shell.Result().Kind() == ResultKind::Fusion; }},
        {"gems", [&] { DebugOpenEnhanceWorkshopForVerification(shell, 9, 0, "", ""); }, Workshop,
         [&] {
             // The target is still the spare weapon chosen by the row before, so these two rows
             // must stay together. The fusion result which that row brought up has to be gone.
             // Here 9 leads to GemInlay, though the sub-tab hook above turns it into Salvage: each
             // hook has its own limit.
             return workshop.SubTab == WorkshopPage::GemInlay && workshop.TargetInstId == spare &&
                    shell.Result().Kind() == ResultKind::None;
         }},
        {"oil", [&] { DebugStageUp01CookingOilForVerification(shell, weapon, "", true); }, Workshop,
         [&] { return workshop.TargetInstId == weapon && workshop.UseOil; }},
        {"refit preview", [&] { DebugOpenEnhancePreviewForVerification(shell, 12); }, Workshop,
         [&] { return workshop.SubTab == WorkshopPage::Enhance && player.PreviewRefitLevelOverride == 12; }},
    });
}

TEST_F(ScreenHooks, StageTheShopTheCollectionsAndTheRankings) {
    using enum LobbyTab;
    enterLobby();
    growAccount();
    // The arrays need their size before index 0 is written below; on an empty one that write would
    // be out of bounds.
    player.EnsureChestArraysSized();
    player.OwnedChestCounts[0] = player.OwnedChestKeyCounts[0] = 9;
    const ShopViewState& shop = lobby.Shop;
    const CardStudioState& studio = lobby.Cards.Studio;
    // The grown account leads the board, so the best other player stands second.
    const auto inspectsRunnerUp = [&] {
        // Asks for the board on every call, so the comparison follows the current ranking. With
        // fewer than two entries at() throws, which gtest reports as a failure of this test, where
        // plain indexing would read past the end.
        const std::vector<LeaderboardEntryInfo> rows = features.Ranking.Rows(*FindLobbyServices());
        return rows.at(0).IsLocalPlayer && DebugRank3DInspectedName(shell) == rows.at(1).PlayerName;
    };
    const auto modalOpen = [&] { return shell.Modals().Active() != nullptr; };
    // Filter 9 is held at 5 by the filter hook, yet the tab hook accepts 6 as it stands. Negative
    // pages, -4 in the shop and -1 among the cards, become 0. The chest row opens a modal only for
    // the close row to remove it, and the settings row comes last because its modal stays open
    // above the Ranking tab.
    checkInLobby({
        {"boss books", [&] { DebugOpenShopBossBooksForVerification(shell); }, Shop,
         [&] { return shop.Filter == 3 && DebugGetActiveRightGridCellSize(shell).y == 136; }},
        {"last filter", [&] { DebugOpenShopFilterForVerification(shell, 9); }, Shop,
         [&] { return shop.Filter == 5; }},
        {"weapons", [&] { DebugOpenShopWeaponsForVerification(shell); }, Shop,
         [&] { return shop.Filter == 0; }},
        {"medicine", [&] { DebugOpenShopTabForVerification(shell, 6, -1); }, Shop,
         [&] { return shop.Filter == 6; }},
        {"special", [&] { DebugSetV510ShopSpecialTab(shell, 1002); }, Shop,
         [&] { return shop.Filter == 5 && shop.WeaponSubFilter == 1002; }},
        {"page", [&] { DebugSetV511ShopTabAndPage(shell, 2, -4, -1); }, Shop,
         [&] { return shop.Filter == 2 && shop.Page == 0; }},
        {"second page", [&] { DebugSetV511ShopTabAndPage(shell, 0, 1, -1); }, Shop,
         [&] { return shop.Filter == 0 && shop.Page == 1; }},
        {"one part", [&] { DebugOpenAvatarDiyPartForVerification(shell, 3, false); }, Cards,
         [&] {
             // Part 3 is requested without the close-up. The own look row further down turns the
             // camera on and ends at part 7, so together they cover both camera states.
             return studio.AvatarSubMode == CardStudioState::Mode::Diy && studio.DiySelectedPartType == 3 &&
                    !studio.DiyCloseUpCamera;
         }},
        {"cards", [&] { DebugOpenAvatarCardsTabForVerification(shell); }, Cards,
         [&] {
             // The row before left the studio in Diy mode, so this holds only if the hook really
             // switches it back to the cards.
             return studio.AvatarSubMode == CardStudioState::Mode::Cards &&
                    DebugV531AvatarWorkshopState(shell) == 0;
         }},
        {"card page", [&] { DebugSetV508AvatarCardPage(shell, -1); }, Cards,
         [&] { return features.Cards.Deck.Page == 0; }},
        {"pets", [&] { DebugOpenPetChestSubTab(shell, 4); }, Pets,
         [&] { return features.Pets.SubTab == PetsTab::Page::Pets; }},
        {"own look", [&] { DebugOpenAvatarDiyForVerification(shell, true); }, Cards,
         [&] { return studio.DiySelectedPartType == 7 && studio.DiyCloseUpCamera; }},
        {"chest", [&] { DebugOpenTab5ChestsAndPreviewForVerification(shell, true); }, Pets, modalOpen},
        {"close", [&] { DebugCloseActiveModalForVerification(); }, Pets, std::not_fn(modalOpen)},
        {"chests", [&] { DebugOpenChestRevealShowcaseForVerification(shell, 0, 2); }, Pets,
         [&] { return showsText("(X2)"); }},
        {"board", [&] { DebugOpenRankOrLeaderboardForVerification(shell, 0, 2, true, 1); }, Ranking,
         [&] { return features.Ranking.Category == 2 && DebugRank3DShowThrone(shell); }},
        {"inspect", [&] { DebugOpenRankOrLeaderboardForVerification(shell, 1, 1, true, 5); }, Ranking,
         [&] {
             // Checks the inspected player, the weapon slot and the turn of the figure together.
             // The throne row that follows expects a yaw of 180, so the 172 found here must not
             // survive into it.
             return inspectsRunnerUp() && features.Ranking.Stage().WeaponSlot() == 2 &&
                    DebugRank3DYaw(shell) == 172;
         }},
        {"throne", [&] { SelectIsolatedRankEntryForVerification(shell, -1, 0, true); }, Ranking,
         [&] { return DebugRank3DYaw(shell) == 180 && DebugRank3DHeroGo(shell); }},
        {"settings", [&] { DebugOpenSettingsForVerification(); }, Ranking,
         [&] { return modalOpen() && !DebugMilitaryRankModalOpen(shell); }},
    });
    // These probes read the figure left on the stage by the throne row; the settings modal opened
    // since then must not have cleared it.
    EXPECT_TRUE(showsText(DebugRank3DInspectedName(shell)));
    EXPECT_THAT(DebugRank3DInspectedWeapon(shell), testing::Not(testing::IsEmpty()));
    EXPECT_GE(DebugRank3DInspectedRefit(shell), 0);
    EXPECT_EQ(DebugRank3DRtSize(shell).x, DebugRank3DRenderTexture(shell)->width());
    // A camera whose aspect differs from that of its viewport draws the figure stretched. The
    // tolerance accepts a small gap, such as 0.75 against 0.76, but not 0.75 against 0.80.
    EXPECT_NEAR(DebugRank3DCamAspect(shell), DebugRank3DViewportLiveAspect(shell), 0.02f);
}

TEST_F(ScreenHooks, StageTheRoomsAndAQueueThatWaits) {
    using enum LobbyTab;
    enterLobby();
    const RoomState& rooms = shell.Rooms();
    // The create row wants a rebuild count of 0, so merely opening the dialog must not count as
    // one. The listed row asks for 99 bots and gets 15, and finds its room at the front of the
    // list. The expedition row then has to leave the waiting room that the row before it opened.
    checkInLobby({
        {"create", [&] { DebugSetV508ArenaSubView(shell, ArenaView::PracticeBrowser, true); }, Arena,
         [&] { return DebugV508CreateRoomModalOpen(shell) && DebugCreateRoomRebuildCount(shell) == 0; }},
        {"listed", [&] { DebugAddLocalPracticeRoom(shell, " ", GameMode::TeamBattle, -1, false, 99); }, Arena,
         [&] { return rooms.Practice.LocalRooms.front()->SimulatedBotCount == 15; }},
        {"waiting", [&] { DebugOpenCloudPracticeWaitingRoomForVerification(shell, {.RoomNo = 7}); }, Arena,
         [&] {
             // The local room added one row earlier holds 15 bots, so a count of 0 shows that the
             // online waiting room doesn't take over that number.
             return showsText("Phòng Đấu Tập Online") && DebugActivePracticeBotCount(shell) == 0 &&
                    !DebugV533LocalRoomReady(shell) && !DebugV533FriendInviteModalOpen(shell);
         }},
        {"expedition", [&] { DebugSetV532VienChinhState(shell, ExpeditionView::Stages, true); }, Arena,
         [&] { return DebugV508ArenaSubView(shell) == ArenaView::Expedition && rooms.Expedition.Elite; }},
    });
    EXPECT_EQ(DebugVerifiedNavIconCount(shell), 8);
    EXPECT_EQ(DebugVerifiedHdrIconCount(shell), 9);
    EXPECT_TRUE(DebugStageFrontPreviewBtn(shell) && DebugLobbyEmoteBtn(shell) && DebugLobbyPingTxt(shell));
    // Slot 2 has a rectangle and slot 3 has none, which pins the upper end of the weapon slots on
    // the stage.
    EXPECT_TRUE(DebugGetStageWeaponSlotRect(shell, 2) && !DebugGetStageWeaponSlotRect(shell, 3));
    EXPECT_GT(DebugShowroomThroneScale(battle), 0);
    EXPECT_EQ(DebugShowroomYaw(battle), DebugCenteredFacingYaw());
    // Only x is compared: the hero should be centred on the throne from left to right, while the
    // heights of the two centres may differ.
    EXPECT_NEAR(DebugGetShowroomThroneViewportCenter(battle).x, DebugGetShowroomHeroViewportCenter(battle).x,
                0.02f);

    // Mode 9 ends as the Zombie queue. The elapsed time can be compared exactly, without a
    // tolerance, because no frame runs between this call and the check; keep it that way, or a
    // moving clock could break the equality.
    DebugOpenMatchmakingQueueForVerification(shell, 9);
    const MatchQueue& queue = features.Arena.Queue;
    EXPECT_EQ(battle.Setup().SelectedMatchmakingQueueMode, QueueMode::Zombie);
    EXPECT_EQ(battle.Setup().BotDifficultyTier, 2);
    EXPECT_EQ(queue.MatchmakingElapsedSeconds(), 1.45f);
    // What follows is about a queue with a live connection, so the test stops here if the room
    // socket never comes up.
    ASSERT_TRUE(runUntil([&] { return LumivexCloudOnlineService::Instance()->IsRoomWsConnected(); }));
    run(0.1f);
    // A step of 60 is far more than the 1.45 the queue began with. Even so it has to stay open,
    // having tried online and not having filled the match with bots.
    DebugStepMatchmakingQueue(shell, 60);
    EXPECT_TRUE(queue.IsMatchmakingQueueOpen());
    EXPECT_TRUE(DebugLastMatchmakingAttemptedOnline(shell));
    EXPECT_FALSE(DebugLastMatchmakingAutoBotFallback(shell));
}

TEST_F(ScreenHooks, StageTheAuctionTheFriendsAndTheSettings) {
    using enum LobbyTab;
    enterLobby();
    const auto controlsShown = [&] {
        return DebugAimAssistToggleBtn(shell) && DebugSniperHoldFireToggleBtn(shell) &&
               DebugFixedAimScopeToggleBtn(shell);
    };
    // Declared outside the table because two lambdas of the line row share it: Stage stores the
    // count and Holds reads it a frame later.
    int lines = 0;
    const auto gyroShown = [&] {
        return DebugGyroInvertHToggleBtn(shell) && DebugGyroInvertVToggleBtn(shell);
    };

    // Auction tab 9 ends at the exchange box and -2 at the shelf with its categories. The friends
    // row wants a modal that isn't the world chat, which keeps it apart from the chat row. After
    // the controls page has been closed, opening the settings without naming a page must bring the
    // same page back; the closed row in between proves that its buttons had really gone.
    checkInLobby({
        {"auction", [&] { DebugOpenAuctionHouseTabForVerification(shell, 9); }, Auction,
         [&] { return shown("AhExchangeBox"); }},
        {"shelf", [&] { DebugOpenAuctionHouseTabForVerification(shell, -2); }, Auction,
         [&] { return !shown("AhExchangeBox") && shown("AhCat_0"); }},
        {"friends", [&] { DebugOpenFriendsModalForVerification(shell); }, Arena,
         [&] { return shell.Modals().Active() && !DebugV511WorldChatModalOpen(shell); }},
        {"chat", OpenV511ExpandedWorldChatModal, Arena, [&] { return DebugV511WorldChatModalOpen(shell); }},
        {"line",
         [&] {
             // Counted just before the push, so the check asks for one line more, however many the
             // chat already holds.
             lines = DebugV511WorldChatCount(shell);
             PushWorldChatMessage(0, "Bob", 1, "Chào", false);
         },
         Arena, [&] { return DebugV511WorldChatCount(shell) == lines + 1; }},
        {"controls", [] { OpenSettingsModal(static_cast<int>(SettingsPage::Controls)); }, Arena,
         [&] { return controlsShown() && gyroShown(); }},
        {"closed", DebugCloseActiveModalForVerification, Arena, std::not_fn(controlsShown)},
        {"same page", DebugOpenSettingsForVerification, Arena, controlsShown},
        {"layout", [&] { DebugOpenHudCustomizerForVerification(shell); }, Arena,
         [&] { return DebugHudCustomizerActive(shell); }},
    });
}

TEST_F(ScreenHooks, StageTheCharacterScreenOnlyWhenSignedIn) {
    // Nobody is signed in yet, so both hooks must be refused and the login screen has to remain.
    DebugOpenShopWeaponsForVerification(shell);
    DebugOpenClassSwitchRosterForVerification(shell, Occupation::Assassin);
    EXPECT_EQ(screen(), ScreenState::Login);
    EXPECT_TRUE(DebugActiveLoginBackdropSprite(shell));
    EXPECT_FALSE(DebugVerifyAiUiV28SkinsLoaded()) << "the sample package has no skin sheets";

    signIn("alice", true);
    const ClassChoice& choice = features.CharSelect.Choice();
    // Gender 5 is out of range on purpose and must end as 1. The expected hair token below depends
    // on this choice, so changing the occupation or gender here means changing that name too.
    DebugOpenCharCreateFaceForVerification(shell, {.Occ = Occupation::Chemist,
                                                   .Gender = 5,
                                                   .FaceZoom = true,
                                                   .ForcedMouthFrame = 3,
                                                   .CustomizeBioFace = true,
                                                   .PartFocus = 3});
    run(0.2f);
    EXPECT_TRUE(choice.CharFaceZoom && choice.CharSelectOcc == Occupation::Chemist);
    EXPECT_EQ(player.SelectedGender, 1);
    EXPECT_EQ(player.Appearance().AvatarDiy().GetToken(7), "heavyman_hair_lod0");
    const auto face = eng::findComponent<ChibiFaceExpressionAnimator>();
    // The mouth must still show frame 3 after the 0.2 seconds run above, so the animator may not
    // replace a forced frame with one of its own. Without an override on the renderer, at(0)
    // throws and the test fails.
    EXPECT_EQ(face->MouthRenderer->overrides().values().at(0).texture, face->MouthFrames[3]);
    EXPECT_TRUE(DebugCharFrontPreviewBtn(shell) && DebugCharPresetBtn(shell, 2));
    drawPicture("staged_face");

    DebugTriggerCharEnterLobby(shell);
    ASSERT_TRUE(runUntil([&] { return DebugIsNoviceModalOpen(shell); }));
    // The value 4 ends as Guardian. Opening the roster must also leave the creation of a new
    // character, so its preset buttons disappear, and close the novice dialog that the wait above
    // found open.
    DebugOpenClassSwitchRosterForVerification(shell, Occupation{4});
    EXPECT_TRUE(choice.CharSelectOcc == Occupation::Guardian && !choice.IsCreatingNewCharSlot &&
                !DebugCharPresetBtn(shell, 0));
    EXPECT_FALSE(DebugIsNoviceModalOpen(shell) || DebugConfirmClassChangeModalActive(shell));
    DebugOpenNoviceVsVeteranModalForVerification(shell);
    EXPECT_TRUE(DebugIsNoviceModalOpen(shell));
    // An explicit route back to the login works even with a signed-in account, and the character
    // screen can be reached from there.
    DebugNavigateForVerification(shell, "login", 0);
    EXPECT_EQ(screen(), ScreenState::Login);
    DebugNavigateForVerification(shell, "char", 0);
    EXPECT_EQ(screen(), ScreenState::CharSelect);
}

TEST_F(ScreenHooks, StageAndProbeTheHud) {
    enterLobby();
    // Two matches follow each other on the same HUD, so the second one checks not only that its
    // own bar appears but also that the strip of the first is put away.
    startMatch(GameMode::CaptureTheFlag);
    EXPECT_TRUE(DebugCtfStripVisible(shell) && !DebugTreasureBarVisible(shell));
    startMatch(GameMode::Treasure);
    EXPECT_TRUE(!DebugCtfStripVisible(shell) && DebugTreasureBarVisible(shell));
    // The button has to be hidden before the staging; otherwise finding it visible afterwards
    // would prove nothing about the hook.
    EXPECT_FALSE(DebugObjectiveInteractVisible(shell));
    DebugStageTreasureOrCtfShowcaseForVerification(battle, GameMode::Treasure, false);
    DebugStepBattleHudForVerification(shell, 0.2f);
    EXPECT_TRUE(DebugObjectiveInteractVisible(shell));
    drawPicture("staged_treasure");

    // The overlay and the pause flag must change together, both when opening and when closing. If
    // only one moved, the match would run on under the overlay or stand still without it.
    for (const bool open : {true, false}) {
        DebugSetPauseOverlayOpen(shell, open);
        EXPECT_EQ(shown("PauseOvl"), open);
        EXPECT_EQ(battle.State().Match->IsPaused, open);
    }
    // The hit comes from six units along the player's own right-hand direction, so the right
    // indicator must be the stronger whichever way the hero faces. Comparing the two sides avoids
    // relying on an exact alpha, which may already have begun to fade during the step.
    DebugV507TriggerDirectionalDamageOnPlayer(battle, battle.State().Body->PlayerGo->right() * 6.0f, 100);
    DebugStepBattleHudForVerification(shell, 0.02f);
    EXPECT_GT(DebugGetDirectionalHitAlphas(shell).Right, DebugGetDirectionalHitAlphas(shell).Left);
    ResetDirectionalHitIndicatorsForTest(shell);
    EXPECT_EQ(DebugGetDirectionalHitAlphas(shell).Right, 0);

    ASSERT_TRUE(DebugFireBtnWidget(shell));
    EXPECT_EQ(DebugGetHudControlRect(shell, "fire").get(), DebugFireBtnWidget(shell)->object().rectangle());
    // The order counts: the first pass drags by (50, 30) and keeps the finger down, so fire is
    // held and the knob is off its centre. The second lifts the finger, and both must return to
    // rest.
    for (const bool release : {false, true}) {
        DebugSimulate360DragForVerification(*DebugFireBtnWidget(shell), {1100, 250}, {1150, 280}, release);
        EXPECT_EQ(battle.Input().FireHeld, !release);
        EXPECT_EQ(DebugCurrentVisualDragOffset(*DebugFireBtnWidget(shell)) == glm::vec2(0), release);
    }
    const glm::vec2 crosshair = TryGetRenderedReticlePhysicalScreenPositions(shell).value().Crosshair;
    EXPECT_LT(glm::distance(crosshair, glm::vec2(kWidth, kHeight) / 2.0f), 1);

    DebugPushKillFeedForVerification(shell, "Kẻ Săn", "Con Mồi", BattleTeam::Local, "");
    EXPECT_TRUE(showsText("Con Mồi"));
    // The scoreboard is recognised by the number of texts it adds. No frame runs between the
    // counts, so nothing else gets a turn to change them, and returning to exactly the first
    // number means that closing leaves none behind.
    const auto shownTexts = [] { return eng::findComponents<eng::Text>().size(); };
    const std::size_t plain = shownTexts();
    DebugSetTabScoreboardForVerification(shell, true);
    EXPECT_GT(shownTexts(), plain);
    DebugSetTabScoreboardForVerification(shell, false);
    EXPECT_EQ(shownTexts(), plain);
    EXPECT_FALSE(DebugGesturePopupGo(shell));
    DebugOpenGesturePopupForVerification(shell);
    EXPECT_TRUE(DebugGesturePopupGo(shell));

    const auto cardsSaying = [](std::string_view label) {
        return std::ranges::count_if(eng::findComponents<eng::Text>(),
                                     [&](const auto& text) { return text->text() == label; });
    };
    // This also ends the match, so it stands at the end of the test. With two picks, two labels
    // must say the card was received and three that it wasn't chosen, which makes five cards.
    DebugShowMatchEndCardFlipForVerification(shell, true, 2);
    EXPECT_TRUE(battle.State().Match->IsMatchEnded);
    run(0.2f);
    EXPECT_EQ(cardsSaying("ĐÃ NHẬN ✓"), 2);
    EXPECT_EQ(cardsSaying("Chưa chọn"), 3);
}

TEST_F(ScreenHooks, FindTheWidgetsOfTheHudAndCountWhatItShows) {
    enterLobby();
    startMatch(GameMode::FreeForAll, 1);
    // The hooks return different kinds of widget; the shared base class lets one loop handle them
    // all.
    const std::pair<std::string_view, const eng::Component*> widgets[]{
        {"leftfire", DebugLeftFireBtnWidget(shell)},
        {"ads", DebugAdsBtnWidget(shell)},
        {"swap", DebugSwapWeaponBtn(shell)},
        {"emote", DebugBattleEmoteHudBtn(shell)},
        {"wpnslot2", DebugGetHudWeaponCardRect(shell, 2)}};
    for (const auto& [key, widget] : widgets) {
        ASSERT_TRUE(widget) << key;
        // Compares the objects and not the components, because a button and its rectangle can be
        // two components of one object. The key lookup must lead to the very object the widget
        // sits on.
        EXPECT_EQ(&widget->object(), &DebugGetHudControlRect(shell, key)->object()) << key;
    }
    EXPECT_FALSE(DebugGetHudWeaponCardRect(shell, 3));
    EXPECT_TRUE(DebugJoystickWidget(shell));
    EXPECT_TRUE(DebugGetRightClusterRect(shell)->object().findInSubtree("FireBtn"));
    EXPECT_THAT(DebugHudFpsPingTxt(shell)->text(), HasSubstr("FPS"));

    // A hero in the air may miss.
    ASSERT_TRUE(runUntil([&] { return battle.State().Body->PlayerCc->grounded(); }));
    DebugAimAndStageEnemyAheadForVerification(battle, false, 6);
    DebugTriggerFireForVerification(battle, false);
    // The enemy count and the total are both 1, so the only plate is the enemy's and the hero has
    // none. A single damage popup means the one shot landed once.
    DebugStepBattleHudForVerification(shell, 0.02f);
    EXPECT_EQ(DebugActiveEnemyOverheadPlateCount(shell), 1);
    EXPECT_EQ(DebugActiveOverheadPlateCount(shell), 1);
    EXPECT_EQ(DebugActiveDamagePopupCount(shell), 1);
}

TEST_F(ScreenHooks, GrantAnArsenalOnce) {
    for (const Occupation occupation : {Occupation::Guardian, Occupation::Assassin}) {
        // Guardian's weapons are read from the live inventory and Assassin's from the stored class
        // profile. Both are lists of the same type, so the reference binds to the real one and the
        // sizes below follow each grant; a copy would never grow.
        const WeaponList& weapons = occupation == Occupation::Guardian
                                        ? player.WeaponInventory
                                        : player._charProfiles[occupation].Weapons;
        const std::size_t before = weapons.size();
        GrantCustomArsenalForVerification(player, occupation);
        const std::size_t granted = weapons.size();
        ASSERT_GT(granted, before);
        EXPECT_EQ(weapons.back()->Grade, 5);
        // Granting a second time must add nothing, so a staging can call this without checking
        // whether the weapons are already there.
        GrantCustomArsenalForVerification(player, occupation);
        EXPECT_EQ(weapons.size(), granted);
    }
}

TEST_F(ScreenHooks, StageASessionWithoutTheService) {
    LumivexCloudOnlineService& cloud = *LumivexCloudOnlineService::Instance();
    DebugSimulateAuthenticatedSessionForVerification(cloud, "", "room-1", true);
    EXPECT_TRUE(cloud.IsOnlineAuthenticated() && cloud.IsRoomWsConnected());

    DebugSimulateLobbyWsJsonForVerification(cloud, R"({"type":"system_toast","text":"Xin chào"})");
    EXPECT_EQ(toast(), "Xin chào");
    DebugHideToastForVerification(shell);
    EXPECT_EQ(toast(), "");

    std::string heard;
    LiveRoom& room = cloud.Room();
    // The returned subscriptions are held until the test ends. The string they write to is
    // declared before them, so it is destroyed after them. Adding a word for each event records
    // the order of arrival as well as the fact of it.
    const std::array listeners{
        room.OnRemotePlayerRespawned.subscribe([&](const auto&) { heard += "respawn "; }),
        room.OnRemoteNpcBinarySnapshot.subscribe([&](const auto&) { heard += "snapshot "; }),
        room.OnRemotePlayerBinaryState.subscribe([&](const auto&) { heard += "state "; })};
    DebugSimulateRoomWsJsonForVerification(cloud, R"({"type":"player_respawned"})");
    // The same bytes are sent twice and told apart by length: all four arrive as an NPC snapshot,
    // while one byte fewer than kMinNpcSnapshotSize is taken for a player's state. Taking that
    // prefix requires kMinNpcSnapshotSize to be at most 5.
    const std::array<std::uint8_t, 4> snapshot{3, 0, 0, 0};
    DebugSimulateRemoteBinaryPacketForVerification(cloud, snapshot);
    DebugSimulateRemoteBinaryPacketForVerification(cloud, std::span(snapshot).first(kMinNpcSnapshotSize - 1));
    EXPECT_EQ(heard, "respawn snapshot state ");
    // Many equal samples and a tolerance of 10 leave room for a ping that is smoothed and only
    // gradually nears 80.
    for (int sample = 0; sample < 40; ++sample) DebugFeedPingSampleForVerification(cloud, 80, true);
    EXPECT_NEAR(cloud.LastPingMs(), 80, 10);

    LumivexPatchUpdater& updater = *LumivexPatchUpdater::Instance();
    BuildDownloaderOverlayForPreview(updater, "Bản vá", "3 / 9 MB", 0.3f);
    EXPECT_THAT(DebugLastDisplayedTransferStats(updater), HasSubstr("3 / 9 MB"));
    EXPECT_TRUE(DebugPatchOverlayRoot(updater));
    updater.Lock().TriggerMandatoryClientUpdateLock("9.0", 100, false);
    EXPECT_TRUE(DebugForceUpdateGateRoot(updater));
    updater.Lock().ResetForceUpdateLockForTesting();
    EXPECT_FALSE(DebugForceUpdateGateRoot(updater));
}

// Writes four plain sheets into a temporary package, points both file folders at it and only then
// asks the probe. The package has to outlive that call, which it does: the return value is worked
// out before the local folder object is destroyed.
bool ProbeSkinsWithEverySheet() {
    const TempFolder package;
    eng::Bitmap sheet(96, 96, {40, 120, 200, 255});
    for (const std::string_view name : {"cta_buttons", "window_frame", "hud_round_buttons", "joystick"}) {
        const std::string folder = package / "resources/RivivOri/UI_v29";
        eng::files::createFolders(folder);
        eng::files::write(eng::format("{0}/ui_v29_{1}.png", folder, name), eng::encodePng(sheet));
    }
    eng::files::setFolders(package.path(), package.path());
    return DebugVerifyAiUiV29SkinsLoaded();
}

TEST(SkinsProbe, IsTrueWithEverySheet) {
    // The sheets are cut once per process, so this needs a new one.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The child's exit code carries the answer back, since an expectation failing in the child
    // wouldn't be counted by the parent. The changed file folders also end with that process and
    // can't reach other tests. _Exit skips the cleanup of globals, but the probe has returned by
    // then, so its temporary folder object has already been destroyed.
    EXPECT_EXIT(std::_Exit(ProbeSkinsWithEverySheet() ? EXIT_SUCCESS : EXIT_FAILURE),
                testing::ExitedWithCode(EXIT_SUCCESS), "");
}

} // namespace
} // namespace lumivex
