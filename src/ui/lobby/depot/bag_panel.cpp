/*
 * Draws the player's bag as a paged grid and turns taps on it into changes of the player's state.
 * A build first asks for the entries of the open folder, then settles the page and the selection,
 * and hands the result as one Contents to the parts that draw the header, grid, strip and toolbar.
 * Handlers that change something don't patch widgets: they change the view state or the player and
 * then ask for a rebuild. Between builds the panel keeps the selection, by id first and by index
 * when the id is gone, while folder and page live in the shared lobby state.
 */
#include "ui/lobby/depot/bag_panel.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_bag.h"
#include "ui/lobby/depot/bag_actions.h"
#include "ui/lobby/depot/bag_entries.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/item_slots.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>
#include <memory>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kColumns = 6, kRows = 4, kCellsPerPage = kColumns * kRows;
// kMinPages must not fall below kPageButtons: the pager clamps its first button to at most the
// page count less kPageButtons, and a negative upper bound would break that std::clamp.
constexpr int kMinPages = 5, kPageButtons = 5, kQuickSlots = 3;
constexpr Color kBronzeButton = ColCardActive;

/// Handlers share an entry, which stays valid while its action rebuilds the panel.
using EntryRef = std::shared_ptr<const V539BagSlotItem>;

void PlayUiBuy() { PlayCue(&MobileSoundSynthesizer::PlayUiBuy); }

// Cells

void AddEquippedCorner(Object* cell) {
    const Ref<Image> corner = CreateSprite("EquippedCornerE", cell, GetV539EquippedCornerTriangleSprite());
    corner->setTouchTarget(false);
    SetAnchors(corner, {0.02f, 0.02f, 0.44f, 0.5f});
    AddLabel("E", &corner->object(), "E", {.At = {0.04f, 0.02f, 0.5f, 0.56f}});
}

void AddSelectedTag(Object* cell) {
    const Ref<Image> tag =
        AddCard("SelectedCornerTag", cell,
                {.At = {0.04f, 0.72f, 0.3f, 0.95f}, .Fill = ColGold, .TakesTouches = false});
    AddLabel("Txt", &tag->object(), "✓", {.Size = 11, .Ink = {0.2f, 0.09f, 0.02f, 1}});
}

void AddStackPill(Object* cell, int count) {
    Object* pill = AddDarkBox("TopRightStackPill", cell, {0.54f, 0.66f, 0.97f, 0.95f}, ColGold, 1);
    AddLabel("Txt", pill, format("x{0}", count), {.Size = 10, .Ink = InkGold, .Fit = {7, 10}});
}

void FillCell(Object* cell, const V539BagSlotItem& entry, bool selected) {
    if (entry.AvatarCardDef) {
        CreateAuthenticAvatarCardWidget(
            format("BagCard_{0}", entry.AvatarCardDef->Sid), cell, entry.AvatarCardDef.get(),
            {.At = {0.14f, 0.08f, 0.86f, 0.92f}, .IsOwned = true, .IsEquipped = entry.IsEquipped});
    } else if (const Ref<Sprite> icon = entry.Icon()) {
        AddIcon("ItemIcon", cell, icon, {0.09f, 0.1f, 0.91f, 0.9f});
    }
    // The cut counts bytes, as does the size of the prefix, so its accented letters do no harm. A
    // gesture title must be at least as long as the prefix, since substr throws when it starts
    // past the end.
    if (entry.Kind == V539BagEntryKind::Emotion)
        AddLabel(
            "EmLbl", cell, entry.Title.substr(kGestureTitlePrefix.size()),
            {.At = {0.06f, 0.05f, 0.94f, 0.32f}, .Size = 10, .Align = Align::LowerCenter, .Fit = {7, 10}});
    if (entry.IsEquipped) AddEquippedCorner(cell);
    if (selected) AddSelectedTag(cell);
    // Shield and pill share the upper right corner, so a cell shows one of them and the refit
    // level wins: level 3 with a count of 5 shows the shield.
    if (entry.RefitLevel > 0)
        AddRefitShield("AuthenticRefitShield", cell, entry.RefitLevel, {0.58f, 0.56f, 0.97f, 0.97f});
    else if (entry.StackCount > 0)
        AddStackPill(cell, entry.StackCount);
}

// A locked cell stands for the purchase, not for itself: a tap on any cell of a locked page tries
// the same expansion. A refusal goes through ReportAndRefresh as well, without the second cue.
void FillLockedCell(const LobbyServices& game, Image& cell) {
    AddLabel("Locked", &cell.object(), "KHÓA", {.Size = 11});
    MakeTappable(cell, [game] {
        PlayUiClick();
        const Outcome outcome = game.Player.Bag().TryExpandBagPages();
        if (outcome) PlayUiBuy();
        ReportAndRefresh(outcome);
    })->setSubject("page");
}

// The selection strip

Anchors StripSpan(float x0, float x1) { return {x0, 0.12f, x1, 0.88f}; }

struct SlotButtonRow {
    std::string_view NamePrefix;
    float Left, Step;
    int FirstNumber;
};

// onTap gets the slot, counted from 0, for free and held buttons alike, so the caller decides what
// a tap on the held one means. The weapon row starts at 0.625 with step 0.088, so its third button
// runs from 0.801 to 0.883 and ends short of the detail button at 0.892.
void AddSlotButtons(Object* strip, const SlotButtonRow& row, const V539BagSlotItem& entry,
                    const std::function<void(int)>& onTap) {
    const int heldSlot = entry.EquippedSlotHint;
    const std::string subject = entry.Subject();
    for (int slot = 0; slot < kQuickSlots; ++slot) {
        // A hint of -1 matches no slot, so an unequipped entry gets three free buttons.
        const bool held = slot == heldSlot;
        const int number = row.FirstNumber + slot;
        const float x0 = row.Left + row.Step * Number(slot);
        AddButton(format("{0}_{1}", row.NamePrefix, slot), strip,
                  held ? format("✓ Ô {0}", number) : format("Gắn Ô {0}", number),
                  {.At = StripSpan(x0, x0 + row.Step - 0.006f),
                   .Fill = held ? ColEmerald : ColCardGlass,
                   .Border = held ? kWhite : ColGold,
                   .Fit = {8, 12},
                   .Subject = subject},
                  [onTap, slot] {
                      PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
                      onTap(slot);
                  });
    }
}

void AddWeaponControls(const LobbyServices& game, Object* strip, const V539BagSlotItem& entry) {
    // The handlers capture this by value, which copies the handle and not the reference, so they
    // can still reach the weapon once the entry is gone.
    const WeaponRef& weapon = entry.WeaponInst;
    if (CanOccupationEquipOwnedWeapon(game.Occupation(), weapon.get())) {
        AddSlotButtons(strip,
                       {.NamePrefix = "QuickWpnSlot", .Left = 0.625f, .Step = 0.088f, .FirstNumber = 1},
                       entry, [game, weapon](int slot) {
                           EquipWeapon(game, slot, *weapon);
                           SyncLoadoutWithRoom();
                           RefreshHeaderAndPanel();
                       });
    } else {
        AddButton("QuickWpnClassLocked", strip, "Khóa hệ: Chỉ [" + RequiredClassOf(*weapon) + "] được đeo",
                  {.At = StripSpan(0.625f, 0.884f), .Fill = ColCrimson, .Fit = {8, 11}}, [weapon] {
                      PlayUiClick();
                      ShowWrongClassToast(*weapon);
                  });
    }
    AddButton("BtnBagWpnDetail", strip, "Chi tiết",
              {.At = StripSpan(0.892f, 0.99f), .Fill = kBronzeButton, .Fit = {8, 12}}, [weapon] {
                  PlayUiClick();
                  OpenWeaponDetailTooltipModal(weapon.get(), nullptr);
              });
}

void AddBattleItemControls(const LobbyServices& game, Object* strip, const V539BagSlotItem& entry) {
    AddSlotButtons(strip,
                   {.NamePrefix = "QuickMedSlot",
                    .Left = 0.695f,
                    .Step = 0.098f,
                    .FirstNumber = kFirstBattleItemSlotNumber},
                   entry, [game, id = entry.MedicineDef->Id, held = entry.EquippedSlotHint](int slot) {
                       // held is the slot known when the button was built, which is enough because
                       // the tap ends in a rebuild with fresh buttons.
                       game.Player.BattleItems().EquipBattleQuickItem(slot, slot == held ? "" : id);
                       SyncLoadoutWithRoom();
                       RebuildLobbyRightContent();
                   });
}

void AddPrimaryButton(const LobbyServices& game, Object* strip, const EntryRef& entry) {
    const bool chest = entry->Kind == V539BagEntryKind::Chest,
               gesture = entry->Kind == V539BagEntryKind::Emotion;
    const bool takesOff = entry->IsEquipped && !gesture;
    // The cases are tried in order: a chest and a gesture keep their own label whatever IsEquipped
    // says, and the remaining kinds switch between taking off and putting on.
    const std::string_view label = chest      ? "Mở Rương Báu"
                                   : gesture  ? "Biểu Diễn 3D"
                                   : takesOff ? "Tháo Trang Bị"
                                              : "Trang Bị Ngay";
    AddButton("BtnBagQuickPrimary", strip, label,
              {.At = StripSpan(0.76f, 0.988f),
               .Fill = takesOff ? kBronzeButton : ColEmerald,
               .Fit = {9, 13},
               .Subject = entry->Subject()},
              [game, entry] { RunPrimaryBagAction(game, *entry); });
}

// The record that the entry holds picks the controls, not its Kind, since the weapon and battle
// item controls dereference theirs.
void BuildSelectionStrip(const LobbyServices& game, Object* root, const EntryRef& entry) {
    Object* strip = AddDarkBox("BagSelectedActionStrip", root, {0.014f, 0.122f, 0.986f, 0.206f});
    if (!entry) {
        AddLabel("EmptySelHint", strip,
                 "Chạm vào vật phẩm bất kỳ trong Túi 6×4 để xem thông tin hoặc chạm 2 lần để trang bị nhanh.",
                 {.At = StripSpan(0.018f, 0.982f), .Size = 12, .Fit = {9, 12}});
        return;
    }
    // The title passes through literal so that it stays plain text, while SubInfo goes in as it is
    // because its color tags must work. The label ends at 0.615, before the leftmost control at
    // 0.625.
    AddLabel("SelTitle", strip,
             "<b>" + literal(entry->Title) + "</b>   <color=#D8C8A8>" + entry->SubInfo + "</color>",
             {.At = {0.018f, 0.06f, 0.615f, 0.94f},
              .Size = 12,
              .Ink = ResolveAuthenticRarityColor(entry->Grade),
              .Align = Align::MiddleLeft,
              .Fit = {9, 12},
              .Font = FontStyle::Normal});
    if (entry->WeaponInst)
        AddWeaponControls(game, strip, *entry);
    else if (entry->MedicineDef)
        AddBattleItemControls(game, strip, *entry);
    else
        AddPrimaryButton(game, strip, entry);
}

// The toolbar

LabeledButton AddTool(std::string_view name, Object* toolbar, std::string_view label, Anchors::Span x,
                      std::function<void()> onTap, const Color& fill = ColCardGlass) {
    return AddButton(
        name, toolbar, label,
        {.At = Anchors::Spans(x, {0.04f, 0.96f}), .Fill = fill, .Border = ColGold, .Fit = {8, 12}},
        std::move(onTap));
}

struct FolderTab {
    std::string_view Label, Icon, FallbackIcon;
};
/// In the order of `BagFolder`. The first falls back on the icon of the held weapon.
constexpr std::array<FolderTab, 4> kFolderTabs{{
    {"Trang Bị", "ui/skinf/skin_menu_enhance.tga", {}},
    {"Item", "ui/skinf/lobby/leechdom_first_aid_kit.tga", "ui/skinf/skin_common_online_award.tga"},
    {"Emotion", "ui/skinf/skin_pet_icon01.tga", "ui/skinf/skin_sign_icon03.tga"},
    {"Thẻ Avatar", "ui/skinf/skin_avatarcard.tga", "ui/skinf/skin_menu_avatar.tga"},
}};

} // namespace

// Made afresh by each build and gone when it returns, so handlers must copy what they need from it
// instead of keeping a reference.
struct BagPanel::Contents {
    BagEntries Entries;
    // Pages counts the locked ones too; Page is counted from 0 and is already clamped to them.
    int UnlockedPages = 0, Pages = 0, Page = 0;
    bool PageLocked = false;
    EntryRef Selected; ///< none in an empty folder

    int Count() const { return static_cast<int>(Entries.size()); }
    /// The first entry of a page, or the last entry when the page lies beyond it.
    int EntryNearest(int page) const { return std::min(page * kCellsPerPage, std::max(Count() - 1, 0)); }
};

void BagPanel::BuildV539ModernCohesiveBagPanel(const LobbyServices& game, Object& panel) {
    DepotViewState& view = _ui.Lobby().Depot;
    Contents bag{.Entries = BuildV539BagEntriesForTab(view.BagTopTab, game),
                 .UnlockedPages = game.Player.Bag().BagUnlockedPages()};
    // Takes the largest of the pages the entries fill, the minimum, and one more than is unlocked,
    // which leaves a page to buy from. With 130 entries and 3 unlocked pages that is max(6, 5, 4)
    // = 6; with 20 entries and 5 unlocked it is max(1, 5, 6) = 6.
    bag.Pages =
        std::max({(bag.Count() + kCellsPerPage - 1) / kCellsPerPage, kMinPages, bag.UnlockedPages + 1});
    // The list may have shrunk since the page was stored, so the clamped page is written back:
    // page 7 of a bag that now has 6 pages becomes 5.
    bag.Page = view.BagPage = std::clamp(view.BagPage, 0, bag.Pages - 1);
    // Entries past the unlocked space stay reachable. With 2 unlocked pages and 60 entries, page 2
    // starts at entry 48 and is open, while page 3 starts at 72 and is locked.
    bag.PageLocked = view.BagTopTab == BagFolder::Equipment && bag.Page >= bag.UnlockedPages &&
                     bag.Page * kCellsPerPage >= bag.Count();
    // Equipping and new things change the order.
    if (const auto selected = std::ranges::find(bag.Entries, _selectedId, &V539BagSlotItem::Id);
        selected != bag.Entries.end())
        _selectedIdx = static_cast<int>(selected - bag.Entries.begin());
    // Needed when the selected entry was the last and has gone: on page 1 of 30 entries, losing
    // entry 29 leaves index 29 out of range, and it falls back to min(24, 28) = 24. An empty
    // folder gives 0, which the next check keeps from being read.
    if (_selectedIdx < 0 || _selectedIdx >= bag.Count()) _selectedIdx = bag.EntryNearest(bag.Page);
    if (!bag.Entries.empty()) {
        // A copy of its own, because bag ends with this call while the handlers keep the entry.
        bag.Selected = std::make_shared<V539BagSlotItem>(bag.Entries[_selectedIdx]);
        // After Select it was the index that chose the entry, so its id is stored here for later
        // builds to follow it through a new order.
        _selectedId = bag.Selected->Id();
    }

    Object* root = AddDarkBox("V539ModernBagRoot", &panel, {}, ColGold.withAlpha(0.85f), 1.4f);
    BuildHeader(game, root, bag);
    BuildFolderTabs(game, root);
    BuildGrid(game, root, bag);
    BuildSelectionStrip(game, root, bag.Selected);
    BuildToolbar(game, root, bag);
}

// The page isn't checked here: the next build clamps it and replaces an index past the end. In a
// folder of 30 entries, page 4 asks for index 96 and gets the last entry, 29.
void BagPanel::TurnTo(BagFolder folder, int page) {
    DepotViewState& view = _ui.Lobby().Depot;
    view.BagTopTab = folder;
    view.BagPage = page;
    Select(page * kCellsPerPage);
}

// Clearing the id makes the index count. Otherwise the next build would find the old entry by its
// id and overwrite the index.
void BagPanel::Select(int index) {
    _selectedIdx = index;
    _selectedId.clear();
}

void BagPanel::BuildHeader(const LobbyServices& game, Object* root, const Contents& bag) {
    Object* bar = AddWell("BagTopHeaderBar", root, {0.01f, 0.91f, 0.99f, 0.992f});
    // The total never falls below the count of the open folder: 60 entries with 2 unlocked pages
    // read 60/60, not 60/48.
    AddLabel("BagTitle", bar,
             format("Túi  <size=12><color=#DFC896>({0}/{1} ô)</color></size>", bag.Count(),
                    std::max(bag.UnlockedPages * kCellsPerPage, bag.Count())),
             {.At = {0.024f, 0.06f, 0.39f, 0.94f}, .Size = 18, .Ink = ColGold, .Align = Align::MiddleLeft});
    AddButton("BtnBagOpenSkills", bar, "★ Kỹ Năng & T.Thông",
              {.At = {0.405f, 0.1f, 0.695f, 0.9f}, .Border = ColGold, .Fit = {9, 13}}, [this] {
                  PlayUiTab();
                  _ui.Lobby().Depot.SubTab = DepotPage::JobSkills;
                  RebuildLobbyRightContent();
              });
    AddButton("BtnBagRenewAll", bar, "Gia hạn toàn bộ",
              {.At = {0.71f, 0.1f, 0.988f, 0.9f},
               .Fill = kBronzeButton,
               .Border = ColGold,
               .Fit = {9, 13},
               .Subject = "all"},
              [game] {
                  PlayUiBuy();
                  ReportAndRefresh(game.Player.Bag().TryRenewAllBagItems());
              });
}

void BagPanel::BuildFolderTabs(const LobbyServices& game, Object* root) {
    constexpr int kCount = kFolderTabs.size();
    for (int i = 0; i < kCount; ++i) {
        const FolderTab& info = kFolderTabs[i];
        const auto folder = static_cast<BagFolder>(i);
        const bool current = folder == _ui.Lobby().Depot.BagTopTab;
        // The open tab reaches down to 0.812, past the top of the grid frame at 0.818, so it joins
        // the frame; the others end just above it at 0.82.
        const Ref<Image> tab =
            AddCard(format("BagFolderTab_{0}", i), root,
                    {.At = RailCell(i, kCount, {0.016f, current ? 0.812f : 0.82f, 0.984f, 0.902f}, 0.01f),
                     .Fill = current ? Color(0.36f, 0.24f, 0.11f, 0.99f) : Color(0.13f, 0.155f, 0.2f, 0.98f),
                     .Outline = current ? ColGold : kItemBronze,
                     .Thickness = current ? 2.0f : 1.0f});
        const Ref<Button> button = MakeTappable(*tab, [this, folder] {
            PlayUiTab();
            TurnTo(folder, 0);
            RebuildLobbyRightContent();
        });
        const Ref<Text> label = AddLabel("Txt", &tab->object(), info.Label,
                                         {.Ink = current ? InkGold : InkWhite, .Fit = {9, 13}});
        Ref<Sprite> icon = ArchiveSprite({info.Icon, info.FallbackIcon});
        if (!icon && folder == BagFolder::Equipment)
            icon = ResolveWeaponIconSprite(game.Showroom.Battle.State().Loadout->EquippedWeaponId());
        AttachAuthenticButtonIcon(button, label, icon, false);
    }
}

void BagPanel::BuildGrid(const LobbyServices& game, Object* root, const Contents& bag) {
    Object* frame = AddWell("Bag6x4GridFrame", root, {0.014f, 0.214f, 0.986f, 0.818f});
    for (int i = 0; i < kCellsPerPage; ++i) {
        const int index = bag.Page * kCellsPerPage + i;
        // Null past the last entry. The pointer into bag.Entries is good for this build alone.
        const V539BagSlotItem* entry = index < bag.Count() ? &bag.Entries[index] : nullptr;
        // The selection may lie on another page, and then no cell here is marked.
        const bool selected = entry && index == _selectedIdx;
        const Ref<Image> cell =
            CreateSprite(format("BagCell_{0}", i), frame,
                         GetV539BagSquareSlotSprite(entry ? entry->Grade : 0, selected, bag.PageLocked));
        SetAnchors(cell, GridSlot(i, {kColumns, kRows}, {0.024f, 0.036f, 0.976f, 0.964f}, {0.014f, 0.024f}));
        if (selected) AddOutline(&cell->object(), {1, 0.92f, 0.56f, 1}, 2.4f);
        // Must come before the skip of empty cells, because a locked page has nothing but those.
        if (bag.PageLocked) FillLockedCell(game, *cell);
        if (!entry) continue;
        cell->object().add<RectangleMask>();
        FillCell(&cell->object(), *entry, selected);
        // The handler takes a copy of the entry, since bag.Entries is gone by the time of a tap.
        MakeTappable(*cell, [this, game, tapped = *entry] { TapEntry(game, tapped); });
    }
}

void BagPanel::BuildPager(Object* toolbar, const Contents& bag) {
    // Makes a handler that holds its page and selection by value, so each button keeps the target
    // it was built for.
    const auto turnTo = [this](int page, int selection) {
        return [this, page, selection] {
            PlayUiClick();
            _ui.Lobby().Depot.BagPage = page;
            Select(selection);
            RebuildLobbyRightContent();
        };
    };
    const int previous = bag.Page - 1, next = bag.Page + 1;
    // On page 0 this targets page -1, but the button is then disabled. From a page far beyond the
    // entries the index can be too large, and the next build puts it right.
    AddTool("BagPgPrev", toolbar, "◀", {0.142f, 0.198f}, turnTo(previous, previous * kCellsPerPage))
        .Button->setInteractable(previous >= 0);
    // Keeps the open page in the middle except near the ends: of 8 pages, page 3 shows 1 to 5,
    // page 0 shows 0 to 4 and page 7 shows 3 to 7. The labels are one higher.
    const int first = std::clamp(bag.Page - kPageButtons / 2, 0, bag.Pages - kPageButtons);
    for (int page = first; page < first + kPageButtons; ++page) {
        const bool current = page == bag.Page;
        const float x0 = 0.204f + 0.056f * Number(page - first);
        const LabeledButton button =
            AddTool(format("BagPg_{0}", page + 1), toolbar, std::to_string(page + 1), {x0, x0 + 0.05f},
                    turnTo(page, bag.EntryNearest(page)), current ? ColGoldDark : ColCardGlass);
        if (current) AddOutline(&button.Face->object(), ColGold, 1.8f);
    }
    AddTool("BagPgNext", toolbar, "▶", {0.484f, 0.54f}, turnTo(next, bag.EntryNearest(next)))
        .Button->setInteractable(next < bag.Pages);
}

void BagPanel::BuildToolbar(const LobbyServices& game, Object* root, const Contents& bag) {
    const Ref<Object> toolbar = CreateFullscreenPanel("BagBottomToolbar", root);
    SetAnchors(toolbar.get(), {0.014f, 0.012f, 0.986f, 0.112f});
    const EntryRef& entry = bag.Selected;

    const auto remove = [game, entry] {
        PlayUiClick();
        DeleteBagEntry(game, entry.get());
    };
    const auto expand = [game] {
        const Outcome outcome = game.Player.Bag().TryExpandBagPages();
        PlayCue(outcome ? &MobileSoundSynthesizer::PlayUiBuy : &MobileSoundSynthesizer::PlayUiClick);
        ReportAndRefresh(outcome);
    };
    // Runs the primary action for weapons and battle items too, for which the strip has slot
    // buttons instead of a primary one.
    const auto equip = [game, entry] {
        if (entry)
            RunPrimaryBagAction(game, *entry);
        else
            ShowToast("Hãy chọn 1 vật phẩm trong Túi để trang bị!");
    };
    // The id is taken while building, so the handler needs no entry. An entry that is no weapon
    // doesn't stop the call; the outcome of TryRepairWeapon is reported then as well.
    const auto repair = [game, weaponId = entry && entry->WeaponInst ? entry->WeaponInst->InstanceId : ""] {
        PlayUiClick();
        ReportAndRefresh(game.Player.Bag().TryRepairWeapon(weaponId));
    };
    const auto repairAll = [game] {
        PlayUiBuy();
        ReportAndRefresh(game.Player.Bag().TryRepairAllWeapons());
    };

    const std::string subject = entry ? entry->Subject() : "none";
    const LabeledButton bin = AddTool("BagBtnDelete", toolbar, "Xóa", {0, 0.064f}, remove, ColCrimson);
    AttachAuthenticButtonIcon(bin.Button, bin.Label,
                              ArchiveSprite({"ui/skinf/skin_button_icon_deletecard.tga"}), true);
    bin.Button->setSubject(subject);
    AddTool("BagBtnExpand", toolbar, "+Mở Ô", {0.069f, 0.136f}, expand, kBronzeButton)
        .Button->setSubject("page");
    BuildPager(toolbar, bag);
    AddTool("BagBtnEquip", toolbar, "▲ Mặc", {0.546f, 0.614f}, equip, ColEmerald).Button->setSubject(subject);
    AddTool("BagBtnRepairOne", toolbar, "Sửa", {0.62f, 0.696f}, repair).Button->setSubject(subject);
    AddTool("BagBtnRepairAll", toolbar, "Sửa ALL", {0.702f, 0.788f}, repairAll).Button->setSubject("all");
    AddTool(
        "BagBtnEnhance", toolbar, "C.Hóa", {0.794f, 0.884f}, [this, entry] { OpenWorkshop(entry.get()); },
        kBronzeButton);
    AddTool("BagBtnSort", toolbar, "Xếp", {0.89f, 1}, [this, game] { Sort(game); });
}

// The first tap selects, and a further tap on the selected entry uses it. A weapon is the
// exception: each tap opens its details, and equipping is left to the buttons.
void BagPanel::TapEntry(const LobbyServices& game, const V539BagSlotItem& entry) {
    PlayUiClick();
    if (!entry.WeaponInst && entry.Id() == _selectedId) {
        // A double tap selects and uses. On what was selected before, it must not undo what its first tap
        // did.
        constexpr double kDoubleTapSeconds = 0.4;
        // Time runs from the last use, as an ignored tap isn't recorded: after a use at 10.0 s a
        // tap at 10.3 is dropped, and one at 10.5 uses the entry again.
        if (realSeconds() - _usedAt < kDoubleTapSeconds) return;
        _usedAt = realSeconds();
        RunPrimaryBagAction(game, entry);
        return;
    }
    _selectedId = entry.Id();
    // Forgets the last use, so the second tap of a double tap on a new entry is not held back: at
    // 10.2 s the difference is 11.2.
    _usedAt = -1;
    if (entry.Kind == V539BagEntryKind::Emotion) PerformGesture(game, entry);
    RebuildLobbyRightContent();
    if (entry.WeaponInst) OpenWeaponDetailTooltipModal(entry.WeaponInst.get(), nullptr);
}

// Accepts null, which an empty folder gives, and then opens the enhancement page with its earlier
// target.
void BagPanel::OpenWorkshop(const V539BagSlotItem* entry) {
    PlayUiTab();
    LobbyState& lobby = _ui.Lobby();
    lobby.Workshop.SubTab = entry && entry->AvatarCardDef ? WorkshopPage::GemInlay : WorkshopPage::Enhance;
    if (entry && entry->WeaponInst) lobby.Workshop.TargetInstId = entry->WeaponInst->InstanceId;
    // Replaces the whole card state, so what the fields besides TargetSid held for an earlier card
    // goes back to the defaults.
    if (entry && entry->AvatarCardDef) lobby.Workshop.Cards = {.TargetSid = entry->AvatarCardDef->Sid};
    lobby.Tab = LobbyTab::Workshop;
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    RefreshLobbyHeader();
}

void BagPanel::Sort(const LobbyServices& game) {
    PlayUiClick();
    game.Player.Bag().AutoSortWeaponBag(game.Occupation());
    // Turning to page 0 drops the selected id as well. If it stayed, the selection would follow
    // the old entry to its new place instead of going to the first.
    TurnTo(_ui.Lobby().Depot.BagTopTab, 0);
    ShowToast("★ Đã tự động sắp xếp Túi đồ theo trang bị & phẩm chất!");
    RebuildLobbyRightContent();
}

} // namespace lumivex
