/*
 * Drives the shop, cards, chest and ranking views by writing the state they are built from, then
 * showing or rebuilding the lobby so that the change appears. The chest stagings open chests
 * through the player's own chest machine and pass the result to a popup. The ranking probes all
 * read one stage object, which a selection fills and renders first.
 */
#include "devhooks/collection_hooks.h"

#include "engine/text.h"
#include "progression/chests/chest_machine.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/shop/chest_popups.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"

#include <algorithm>

namespace lumivex {

namespace {

RankStage& StageOf(MobileUIManager& ui) { return ui.Features().Ranking.Stage(); }

// Rebuilds the content only when that tab is the current one. Otherwise the changed state just
// waits in its feature, and the tab that is on screen isn't disturbed.
void RebuildIfShown(MobileUIManager& ui, LobbyTab tab) {
    if (ui.Lobby().Tab == tab) RebuildLobbyRightContent();
}

} // namespace

void DebugOpenShopTabForVerification(MobileUIManager& ui, int shopFilter, int weaponSubFilter) {
    LobbyState& lobby = ui.Lobby();
    lobby.Shop.Filter = shopFilter;
    lobby.Shop.WeaponSubFilter = weaponSubFilter;
    // The filters and the tab are set before the screen switch, so whatever the switch builds
    // already sees them.
    lobby.Tab = LobbyTab::Shop;
    ShowScreen(ScreenState::Lobby);
}

void DebugSetV510ShopSpecialTab(MobileUIManager& ui, int specSubFilter) {
    // Starts at page 0 of the special weapons.
    DebugSetV511ShopTabAndPage(ui, kShopSpecialWeapons, 0, specSubFilter);
}

void DebugSetV511ShopTabAndPage(MobileUIManager& ui, int shopFilter, int page, int subFilter) {
    ShopTab& shop = ui.Features().Shop;
    // The current accessory sub-filter is handed back in, so opening the view doesn't change it. A
    // negative page becomes 0, but a page past the end is passed on as it is.
    shop.OpenShopView(shopFilter, subFilter, shop.AccessorySubFilter(), std::max(page, 0));
}

void DebugSetV508AvatarCardPage(MobileUIManager& ui, int page) {
    ui.Features().Cards.Deck.Page = std::max(page, 0);
    RebuildIfShown(ui, LobbyTab::Cards);
}

int DebugV531AvatarWorkshopState(MobileUIManager& ui) { return static_cast<int>(ui.Lobby().Cards.Workshop); }

void DebugOpenTab5ChestsAndPreviewForVerification(MobileUIManager& ui, bool openReveal) {
    constexpr int kGoldTier = 2;
    ui.Lobby().Tab = LobbyTab::Pets;
    ShowScreen(ScreenState::Lobby);
    const auto game = FindLobbyServices();
    // The tab is on screen by now, so without lobby services the call still leaves it open and
    // merely opens no chest.
    if (!openReveal || !game) return;
    const WeaponOutcome outcome =
        game->Player.Chests().OpenOfficialTreasureChest(kGoldTier, game->Occupation());
    OpenChestRewardRevealModal(ui.Modals(), outcome.Weapon, kGoldTier, outcome.Message);
}

void DebugOpenChestRevealShowcaseForVerification(MobileUIManager& ui, int chestIdx, int openCount) {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!player) return;
    LumivexBattleController* battle = LumivexBattleController::Instance();
    const auto catalog = OfficialChestCatalog();
    const PcChestCatalogEntry& chest = ChestAt(*catalog, chestIdx);
    ChestMachineView& view = ui.Features().Chests.View;
    // The selection is made before the chests are opened, so it stays changed even if the batch
    // fails.
    view.SelectedChest = chest.Code;

    WeaponList drops;
    // The drops fit the occupation chosen in the battle setup, or Guardian when there is no battle
    // controller.
    const Outcome outcome = player->Chests().OpenPcChestBatch(
        chest.Index, openCount, battle ? battle->Setup().SelectedOccupation : Occupation::Guardian, drops);
    // A failed batch shows no popup and leaves the glow as it was; its message is dropped.
    if (!outcome) return;
    view.OpeningGlow = true;
    OpenChestResultPopup(ui.Modals(),
                         {.Title = eng::format("{0} (x{1})", chest.DisplayName, openCount),
                          .Chest = &chest,
                          .Summary = outcome.Message},
                         drops);
}

bool DebugMilitaryRankModalOpen(MobileUIManager& ui) { return ui.Features().MilitaryRanks.IsOpen(); }

void SelectIsolatedRankEntryForVerification(MobileUIManager& ui, int rankRowIndex, int weaponSlot,
                                            bool showThrone) {
    // A negative row selects the first one. There is no upper limit here, so the caller has to
    // pass a row that exists.
    ui.Features().Ranking.SelectedEntryIdx = std::max(0, rankRowIndex);
    StageOf(ui).ChooseView(showThrone, weaponSlot);
    RebuildIfShown(ui, LobbyTab::Ranking);
    // Renders at once instead of waiting for a frame, so the texture and the inspected values can
    // be read right after this call. It must follow the selection and the rebuild, and it runs
    // even when the ranking tab isn't shown.
    StageOf(ui).RenderIsolatedRank3DCameraNow();
}

eng::Ref<eng::RenderTarget> DebugRank3DRenderTexture(MobileUIManager& ui) { return StageOf(ui).Texture(); }
eng::Ref<eng::Object> DebugRank3DHeroGo(MobileUIManager& ui) { return StageOf(ui).Hero(); }
std::string DebugRank3DInspectedName(MobileUIManager& ui) { return StageOf(ui).LastInspected().Name; }
std::string DebugRank3DInspectedWeapon(MobileUIManager& ui) { return StageOf(ui).LastInspected().Weapon; }
int DebugRank3DInspectedRefit(MobileUIManager& ui) { return StageOf(ui).LastInspected().Refit; }
float DebugRank3DYaw(MobileUIManager& ui) { return StageOf(ui).Yaw(); }
bool DebugRank3DShowThrone(MobileUIManager& ui) { return StageOf(ui).ShowsThrone(); }
// Refers to the stage's own field, so a written value changes the stage itself.
float& DebugRank3DViewportLiveAspect(MobileUIManager& ui) { return StageOf(ui).ViewportAspect; }

float DebugRank3DCamAspect(MobileUIManager& ui) {
    const eng::Ref<eng::Camera> camera = StageOf(ui).Camera();
    return camera ? camera->aspect() : 0;
}

glm::ivec2 DebugRank3DRtSize(MobileUIManager& ui) {
    const eng::Ref<eng::RenderTarget> texture = StageOf(ui).Texture();
    return texture ? glm::ivec2(texture->width(), texture->height()) : glm::ivec2(0);
}

} // namespace lumivex
