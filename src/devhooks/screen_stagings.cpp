/*
 * Puts the lobby, the character screen, the matchmaking queue and the pause overlay into a chosen
 * state, and reads a few widgets back. A lobby staging writes its choice into the view state first
 * and switches the screen afterwards, so the switch finds the staged values in place. The
 * character screen runs the other way round: its class is set after the switch. Steps that need
 * the battle controller or the game systems look the instance up and are skipped without one.
 */
#include "devhooks/screen_stagings.h"

#include "avatar/face/face_animator.h"
#include "battle/battle_controller.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/state/battle_state.h"
#include "content/occupation.h"
#include "devhooks/hud_hooks.h"
#include "engine/ui_layout.h"
#include "progression/cards/diy_appearance.h"
#include "progression/game_systems.h"
#include "progression/social/leaderboard.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/settings.h"
#include "ui/screens/novice_choice.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/toast_stack.h"
#include "ui/sprites/art_sheets.h"

#include <algorithm>
#include <vector>

namespace lumivex {

namespace {

// The tab is stored before the switch and isn't checked, so a caller with a raw number has to
// limit it first where that matters.
void ShowLobbyTab(MobileUIManager& ui, LobbyTab tab) {
    ui.Lobby().Tab = tab;
    ShowScreen(ScreenState::Lobby);
}

// The stage hangs on the battle controller, so without a controller this does nothing and a
// staging can call it regardless.
void RefreshShowroomHero() {
    if (auto* battle = LumivexBattleController::Instance()) battle->Showroom().Stage().RefreshShowroomHero();
}

// Takes the first row that isn't the local player's, which is the best one as long as the rows are
// ordered by rank. Rows of local, A, B give index 1, and rows of A, local give 0. An empty list,
// or one with just the local player, gives 0 as well. Without lobby services the earlier selection
// stays.
void InspectBestOtherPlayer(RankingTab& ranking, int weaponSlot) {
    const auto game = FindLobbyServices();
    if (!game) return;
    // The tab's own rows, so that the index means the row that it shows.
    const std::vector<LeaderboardEntryInfo> rows = ranking.Rows(*game);
    const auto other = std::ranges::find(rows, false, &LeaderboardEntryInfo::IsLocalPlayer);
    ranking.SelectedEntryIdx = other == rows.end() ? 0 : static_cast<int>(other - rows.begin());
    RankStage& stage = ranking.Stage();
    // The throne setting is passed back as it stands, so this call changes the weapon slot alone.
    stage.ChooseView(stage.ShowsThrone(), weaponSlot);
    stage.SetIsolatedRank3DYaw(RankStage::kWeaponYaw);
}

/// Entering the screen makes a choice of its own, so a staged one has to follow. None on the login screen.
ClassChoice* ShowCharacterScreen(MobileUIManager& ui, Occupation occupation) {
    ShowScreen(ScreenState::CharSelect);
    // The switch can end on another screen than the one asked for, so the result is checked before
    // the choice is touched. A null tells the caller to stop staging.
    if (ui.Screen() != ScreenState::CharSelect) return nullptr;
    ClassChoice& choice = ui.Features().CharSelect.Choice();
    choice.CharSelectOcc = ClampOccupation(occupation);
    return &choice;
}

// Writes the four parts into the caller's profile itself, not into a copy, and sets no other part.
void BorrowFaceParts(CustomAvatarDiyProfile& profile) {
    for (const auto& [part, token] :
         {std::pair(AvatarPart::Eye, "guardman_eye"), std::pair(AvatarPart::Mouth, "guardman_mouth"),
          std::pair(AvatarPart::Nose, "guardman_nose"), std::pair(AvatarPart::Hair, "heavyman_hair_lod0")})
        profile.SetPart(static_cast<int>(part), token);
}

// A missing widget and an inactive one both read as false, so a probe can't tell a HUD that lacks
// the widget from one that hides it.
bool IsHudWidgetActive(MobileUIManager& ui, std::string_view name) {
    const eng::Ref<eng::Object> widget = DebugHudWidget(ui, name);
    return widget && widget->active();
}

} // namespace

// The text is compared exactly, so "Login" with a capital opens the lobby. The tab number matters
// in that last branch alone.
void DebugNavigateForVerification(MobileUIManager& ui, std::string_view screen, int lobbyTab) {
    DebugHideToastForVerification(ui);
    if (screen == "login")
        ShowScreen(ScreenState::Login);
    else if (screen == "char")
        ShowScreen(ScreenState::CharSelect);
    else if (screen == "battle")
        ShowScreen(ScreenState::Battle);
    else
        ShowLobbyTab(ui, static_cast<LobbyTab>(lobbyTab));
}

// Depot page 4 opens the bag at its items and page 1 at its equipment. These two are caught before
// the cast to DepotPage, so the remaining numbers go to the page of the same number, and one past
// the end, such as 99, becomes SpecialSkills.
void DebugSelectLobbyTabAndSubTab(MobileUIManager& ui, int lobbyTab, int depotSubTab) {
    constexpr int kEquipmentFolder = 1, kItemsFolder = 4;
    LobbyState& lobby = ui.Lobby();
    lobby.Tab = static_cast<LobbyTab>(std::clamp(lobbyTab, 0, kLobbyTabCount - 1));
    if (depotSubTab == kEquipmentFolder || depotSubTab == kItemsFolder) {
        lobby.Depot.SubTab = DepotPage::Bag;
        lobby.Depot.BagTopTab = depotSubTab == kItemsFolder ? BagFolder::Items : BagFolder::Equipment;
        // The page number belonged to the folder shown before and could lie past the end of this
        // one.
        lobby.Depot.BagPage = 0;
    } else if (depotSubTab >= 0) {
        // An upper limit is enough, because the branch has already ruled out negative numbers.
        lobby.Depot.SubTab = std::min(static_cast<DepotPage>(depotSubTab), DepotPage::SpecialSkills);
    }
    // Without a ShowScreen call, the framing, the highlights, the content and the header have to
    // be brought up to the new tab one by one.
    ApplyShowroomFramingForTab(lobby.Tab);
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    RefreshLobbyHeader();
}

// Resets the weapon filter, so a kind chosen on an earlier visit doesn't hide the others.
void DebugOpenDepotWeaponsForVerification(MobileUIManager& ui) {
    ui.Lobby().Depot.WeaponSubFilter = kAllWeaponKinds;
    ui.Lobby().Depot.SubTab = DepotPage::Bag;
    ShowLobbyTab(ui, LobbyTab::Depot);
}

// The filter number is stored as given, so the caller has to pass a valid one.
void DebugOpenDepotAccessorySubTabForVerification(MobileUIManager& ui, int filterIdx) {
    // Accessories lie in the bag.
    ui.Lobby().Depot.AccFilter = filterIdx;
    ui.Lobby().Depot.SubTab = DepotPage::Bag;
    ShowLobbyTab(ui, LobbyTab::Depot);
}

void DebugOpenDepotSkillsForVerification(MobileUIManager& ui) {
    ui.Lobby().Depot.SubTab = DepotPage::JobSkills;
    ShowLobbyTab(ui, LobbyTab::Depot);
}

// Limits the number before handing it on: -1 becomes 0, and one past Salvage becomes Salvage.
void DebugOpenEnhanceSubTab(MobileUIManager& ui, int subTab) {
    DebugOpenEnhanceSubTabForVerification(ui, std::clamp(subTab, 0, static_cast<int>(WorkshopPage::Salvage)));
}

// The number is cast as it is, so it has to be that of a WorkshopPage.
void DebugOpenEnhanceSubTabForVerification(MobileUIManager& ui, int subTab) {
    ui.Lobby().Workshop.SubTab = static_cast<WorkshopPage>(subTab);
    ShowLobbyTab(ui, LobbyTab::Workshop);
}

// The two ids are stored without a lookup, so they should name items that the player owns. The oil
// flag is written either way, which clears one left from an earlier staging.
void DebugStageUp01CookingOilForVerification(MobileUIManager& ui, std::string_view targetInstId,
                                             std::string_view matInstId, bool useOil) {
    WorkshopViewState& view = ui.Lobby().Workshop;
    view.SubTab = WorkshopPage::Enhance;
    view.TargetInstId = targetInstId;
    view.MatInstId = matInstId;
    view.UseOil = useOil;
    ShowLobbyTab(ui, LobbyTab::Workshop);
    // Draws the right side from the staged ids without relying on the switch to do it.
    RebuildLobbyRightContent();
}

void DebugOpenEnhancePreviewForVerification(MobileUIManager& ui, int previewRefitLv) {
    ui.Lobby().Workshop.SubTab = WorkshopPage::Enhance;
    ShowLobbyTab(ui, LobbyTab::Workshop);
    // The level is set after the switch, so the hero, the header and the content are refreshed
    // below to pick it up. It stays set when this function returns.
    if (auto* systems = LumivexGameSystems::Instance()) systems->PreviewRefitLevelOverride = previewRefitLv;
    RefreshShowroomHero();
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

// Numbers from 1 up open the pets; 0 and negative ones open the chests.
void DebugOpenPetChestSubTab(MobileUIManager& ui, int subTab) {
    ui.Features().Pets.SubTab = subTab >= 1 ? PetsTab::Page::Pets : PetsTab::Page::Chests;
    ShowLobbyTab(ui, LobbyTab::Pets);
}

// Changes the mode alone and keeps the studio's other choices, unlike the DIY stagings below,
// which replace them.
void DebugOpenAvatarCardsTabForVerification(MobileUIManager& ui) {
    ui.Lobby().Cards.Studio.AvatarSubMode = CardStudioState::Mode::Cards;
    ShowLobbyTab(ui, LobbyTab::Cards);
}

// Hair is the part selected when the caller names none.
void DebugOpenAvatarDiyForVerification(MobileUIManager& ui, bool closeUp) {
    DebugOpenAvatarDiyPartForVerification(ui, static_cast<int>(AvatarPart::Hair), closeUp);
}

void DebugOpenAvatarDiyPartForVerification(MobileUIManager& ui, int partType, bool closeUp) {
    // Replaces the whole studio state, so fields not named here fall back to their defaults and
    // nothing from an earlier staging carries over.
    ui.Lobby().Cards.Studio = {.AvatarSubMode = CardStudioState::Mode::Diy,
                               .DiySelectedPartType = partType,
                               .DiyCloseUpCamera = closeUp};
    ShowLobbyTab(ui, LobbyTab::Cards);
}

void DebugOpenShopWeaponsForVerification(MobileUIManager& ui) {
    DebugOpenShopFilterForVerification(ui, kShopWeapons);
}

// The boss books' number has to lie between the two limits, or the staging for them would land on
// another filter.
void DebugOpenShopFilterForVerification(MobileUIManager& ui, int filterIdx) {
    ui.Lobby().Shop.Filter = std::clamp(filterIdx, kShopWeapons, kShopSpecialWeapons);
    ShowLobbyTab(ui, LobbyTab::Shop);
}

void DebugOpenShopBossBooksForVerification(MobileUIManager& ui) {
    DebugOpenShopFilterForVerification(ui, kShopBossBooks);
}

void DebugOpenRankOrLeaderboardForVerification(MobileUIManager& ui, int subTab, int category, bool inspectTop,
                                               int weaponSlot) {
    constexpr int kLeaderboardSubTab = 1;
    RankingTab& ranking = ui.Features().Ranking;
    // The category goes first, because InspectBestOtherPlayer asks the tab for its rows and has to
    // get those of this category.
    ranking.Category = category;
    if (subTab == kLeaderboardSubTab && inspectTop) InspectBestOtherPlayer(ranking, weaponSlot);
    ShowLobbyTab(ui, LobbyTab::Ranking);
}

void DebugOpenSettingsForVerification() { OpenSettingsModal(); }

void DebugCloseActiveModalForVerification() { CloseActiveModal(); }

void DebugHideToastForVerification(MobileUIManager& ui) { ui.Toasts().Hide(); }

void DebugOpenClassSwitchRosterForVerification(MobileUIManager& ui, Occupation selectedOcc) {
    ClassChoice* choice = ShowCharacterScreen(ui, selectedOcc);
    if (!choice) return;
    // Both flags are cleared, since an earlier creation staging may have left the face zoom on.
    choice->IsCreatingNewCharSlot = choice->CharFaceZoom = false;
    choice->ShowChosenClass();
    // Raised last, so listeners find the flags and the class already in place.
    choice->Changed.raise();
}

void DebugOpenNoviceVsVeteranModalForVerification(MobileUIManager& ui) {
    ShowScreen(ScreenState::CharSelect);
    OpenNoviceVsVeteranModal(ui.Modals());
}

// Works from the screen inwards: class and focused part, then gender and face parts in the game
// systems, then the hero, and last the forced expression. Without game systems the gender and the
// parts are skipped and the rest still runs.
void DebugOpenCharCreateFaceForVerification(MobileUIManager& ui, const StagedFace& face) {
    ClassChoice* choice = ShowCharacterScreen(ui, face.Occ);
    if (!choice) return;
    choice->CharFaceZoom = face.FaceZoom;
    ui.Features().CharSelect.Form().Parts().CharCustomPartType = static_cast<AvatarPart>(face.PartFocus);
    choice->ShowChosenClass();
    if (auto* systems = LumivexGameSystems::Instance()) {
        systems->SelectedGender = std::clamp(face.Gender, 0, 1);
        // Uses the class held by the choice rather than `face.Occ`, because ShowCharacterScreen
        // has clamped it. The borrowed parts below go to the same class.
        systems->ActiveDiyOccupation = choice->CharSelectOcc;
        if (face.CustomizeBioFace) BorrowFaceParts(systems->Appearance().GetClassDiy(choice->CharSelectOcc));
    }
    // Follows the changes to gender and parts, so that the hero is refreshed with them.
    RefreshShowroomHero();
    choice->Changed.raise();

    // One frame is enough to force an expression, and the other then counts as 0: eye 3 with mouth
    // -1 sets the frames 3 and 0.
    if (face.ForcedEyeFrame < 0 && face.ForcedMouthFrame < 0) return;
    if (const auto animator = eng::findComponent<ChibiFaceExpressionAnimator>())
        animator->SetExpressionState(std::max(face.ForcedEyeFrame, 0), std::max(face.ForcedMouthFrame, 0),
                                     12);
}

// The submit runs on through the manager, so a caller that needs its outcome has to look for it
// later.
void DebugTriggerCharEnterLobby(MobileUIManager& ui) {
    ui.run(ui.Features().CharSelect.Form().SubmitCharCreationAndEnterLobbyAsync());
}

void DebugOpenMatchmakingQueueForVerification(MobileUIManager& ui, int queueMode) {
    if (auto* battle = LumivexBattleController::Instance()) {
        // The mode is limited to 0 to 6 and stored before the queue window opens, so the window
        // can start from it.
        battle->Setup().SelectedMatchmakingQueueMode = static_cast<QueueMode>(std::clamp(queueMode, 0, 6));
        battle->Setup().BotDifficultyTier = 2;
    }
    ShowLobbyTab(ui, LobbyTab::Arena);
    MatchQueue& queue = ui.Features().Arena.Queue;
    queue.OpenMatchmakingQueueModal();
    // Has to come before the tick, or the time added there could let the queue enter a battle.
    queue.DisableAutoEnter();
    queue.UpdateMatchmakingQueueTick(1.45f);
}

// The overlay and the battle's pause are set independently: without the widget the battle still
// pauses, and without a battle controller the overlay still changes.
void DebugSetPauseOverlayOpen(MobileUIManager& ui, bool open) {
    if (const eng::Ref<eng::Object> overlay = DebugHudWidget(ui, "PauseOvl")) {
        overlay->setActive(open);
        if (open) overlay->moveToLast();
    }
    if (auto* battle = LumivexBattleController::Instance()) battle->SetPaused(open);
}

// Recognises the window by the path of a card inside it, so renaming an object on that path makes
// this false. Another open window also gives false.
bool DebugIsNoviceModalOpen(MobileUIManager& ui) {
    const eng::Ref<eng::Object> modal = ui.Modals().Active();
    return modal && modal->find("ModalBox/ModalInnerBody/NoviceCard");
}

// This probe and the two below find their widgets by name, so the texts must match the names in
// the HUD.
bool DebugObjectiveInteractVisible(MobileUIManager& ui) { return IsHudWidgetActive(ui, "ObjInteractBtn"); }

bool DebugCtfStripVisible(MobileUIManager& ui) { return IsHudWidgetActive(ui, "CtfFlagStrip"); }

bool DebugTreasureBarVisible(MobileUIManager& ui) { return IsHudWidgetActive(ui, "TreasureStatusBar"); }

// Walks from the lobby to its right panel to the grid, and a gap at one step passes through the
// later ones as null, ending in zero.
glm::vec2 DebugGetActiveRightGridCellSize(MobileUIManager& ui) {
    const eng::Ref<eng::Object> lobby = ui.Screens().Panel(ScreenState::Lobby);
    const eng::Ref<eng::Object> panel = lobby ? lobby->findInSubtree("LobbyRightPanel") : nullptr;
    const eng::Ref<eng::GridLayout> grid = panel ? panel->getInSubtree<eng::GridLayout>(true) : nullptr;
    return grid ? grid->cellSize : glm::vec2(0);
}

// One missing sprite among the ten makes the result false, without telling which.
bool DebugVerifyAiUiV29SkinsLoaded() {
    const AiUiSkins& skins = EnsureAiUiV28SkinsLoaded();
    return skins._aiCtaGoldSprite && skins._aiCtaBlueSprite && skins._aiCtaGreenSprite &&
           skins._aiPanelFrameSprite && skins._aiHudFireSprite && skins._aiHudCyanSprite &&
           skins._aiHudEmeraldSprite && skins._aiHudGoldSprite && skins._aiJoyRingSprite &&
           skins._aiJoyPuckSprite;
}

bool DebugVerifyAiUiV28SkinsLoaded() { return DebugVerifyAiUiV29SkinsLoaded(); }

} // namespace lumivex
