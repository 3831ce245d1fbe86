/*
 * Builds the chest machine, in a dialog or in a parent it is given: the chest list, the gift bar,
 * the chamber with the selected chest and, if open, the rewards drawer. Each build first settles
 * on a listed chest, then makes one ChestActions that the button callbacks share. Selection,
 * drawer, reward page and opening glow live in View, which outlasts the widgets. Callbacks that
 * alter the display change View first and then call RefreshMachine, which builds the widgets anew
 * instead of updating them.
 */
#include "ui/lobby/shop/chest_machine_panel.h"

#include "content/catalogs/wing_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "progression/chests/chest_rewards.h"
#include "progression/game_systems.h"
#include "progression/player_state.h"
#include "ui/lobby/shop/chest_actions.h"
#include "ui/lobby/shop/chest_art.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/scopes.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Has to match the grid in BuildRewardsDrawer: 3 columns by 4 rows.
constexpr int kRewardsPerPage = 12;
/// The gold, silver and bronze chests have drawer emblems of their own.
constexpr int kTreasureChests = 3;
constexpr Color kPanelFill{0.13f, 0.115f, 0.1f, 0.96f}, kGoldBrown{0.62f, 0.48f, 0.26f, 0.85f};
constexpr Color kPillFill{0.06f, 0.1f, 0.18f, 0.94f};
constexpr Color kGlow{1, 0.84f, 0.28f};
// Height shared by the chamber and the rewards drawer, so that their edges line up.
constexpr Anchors::Span kUpperRow{0.272f, 0.992f};

/// Stretched art; without it a flat card with an outline.
Ref<Image> AddArt(std::string_view name, Object& parent, std::string_view path, const Anchors& at,
                  const Color& fallback = kPanelFill) {
    // Both outcomes give an image with the same name and anchors, so callers can tint it, fill it
    // or make it tappable without knowing whether the art was found.
    const Ref<Sprite> art = ArchiveSprite({path});
    if (!art)
        return AddCard(name, &parent, {.At = at, .Fill = fallback, .Outline = kGoldBrown, .Thickness = 1.2f});
    const Ref<Image> image = CreateSprite(name, &parent, art);
    SetAnchors(image, at);
    return image;
}

void AddGlow(std::string_view name, Object& parent, const Anchors& at, float alpha) {
    // The aspect is released so that the round glow stretches over the whole rectangle, such as
    // the flat strips between the panels.
    const Ref<Image> glow = AddIcon(name, &parent, GetSoftRadialGlowUiSprite(), at);
    glow->setKeepsAspect(false);
    glow->setColor(kGlow.withAlpha(alpha));
}

// The handler is attached even to a dimmed button, so a tap on a claimed milestone is still passed
// to ClaimMilestone.
void AddCrimsonButton(std::string_view name, Object& parent, std::string_view text, const Anchors& at,
                      std::function<void()> onClick, bool dimmed = false) {
    const Ref<Button> button =
        CreatePcCrimsonButton(name, &parent, LumivexDataManager::Instance(), text, 11, dimmed);
    SetAnchors(button, at);
    // Lets the label shrink from 11 down to 7 in narrow columns such as the gift bar's.
    button->object().getInSubtree<Text>()->setBestFit(7, 11);
    button->clicked.add(std::move(onClick));
}

/// An event's chests can be opened after it, but no longer bought.
bool IsListed(const PlayerState& player, const PcChestCatalogEntry& chest) {
    return chest.Active || CountAt(player.OwnedChestCounts, chest.Index) > 0;
}

// Tries the emblem of the first three chests, then the drawer icon or the icon named by code, then
// the trimmed picture of the closed chest. The first step goes by catalog position, so a chest
// moved to index 3 or beyond loses its special emblem.
Ref<Sprite> DrawerEmblem(const PcChestCatalogEntry& chest) {
    Ref<Sprite> emblem;
    if (chest.Index < kTreasureChests)
        emblem = ArchiveSprite({"ui/skinf/skin_baoxiang_drawer_" + chest.DrawerStyle + ".tga"});
    if (!emblem)
        emblem = ArchiveSprite({chest.DrawerIconPath, "ui/skinf/lobby/baoxiang_" + chest.Code + ".tga"});
    return emblem ? emblem : TrimmedArchiveSprite(chest.ClosedSpritePath);
}

Image& BuildDrawerRow(Object& list, const PcChestCatalogEntry& chest, int owned, bool selected) {
    const Ref<Image> frame =
        AddArt("ChestDrawer_" + chest.Code, list, "ui/skinf/skin_baoxiang_drawer.tga", {});
    // Scales the colour the frame already has instead of setting one, so the dimming works on art
    // and on the flat card alike.
    if (!selected) frame->setColor(frame->color() * Color{0.8f, 0.8f, 0.84f, 0.94f});
    Object& row = frame->object();
    // The frame was given empty anchors; this height is what the row states to the scroll list.
    row.add<RowHeight>(82.0f);
    AddIcon("Emblem", &row, DrawerEmblem(chest), {0.1f, 0.34f, 0.9f, 0.96f});
    Object& plate = AddArt("Plate", row,
                           selected ? "ui/skinf/skin_common_select_box_down.tga"
                                    : "ui/skinf/skin_common_select_box_normal.tga",
                           {0.05f, 0.05f, 0.95f, 0.35f})
                        ->object();
    if (selected) AddOutline(&plate, ColGold, 1.6f);
    // The count is added from 1 up. An unowned chest that is still sold shows its bare name.
    AddLabel("Nm", &plate, owned >= 1 ? format("{0} ({1})", chest.DisplayName, owned) : chest.DisplayName,
             {.At = {0.03f, 0, 0.97f, 1}, .Size = 11, .Ink = selected ? InkGold : InkWhite, .Fit = {8, 11}});
    return *frame;
}

// One row of the table below. ArtPrefix is completed with _normal, _hover or _down, and
// FallbackLabel appears just when the normal art is missing.
struct OpenButton {
    std::string_view Name, ArtPrefix, FallbackLabel;
    Anchors::Span X;
    int Count;
};
// Count goes to ChestActions::Open. The texts there and in ShowDrops treat any count but 1 as ten,
// so another batch size needs new wording as well as a new row.
constexpr std::array<OpenButton, 2> kOpenButtons{
    {{"BtnOpen1", "ui/skinf/skin_baoxiang_icon01", "MỞ", {0.2173f, 0.3808f}, 1},
     {"BtnOpen10", "ui/skinf/skin_baoxiang_icon02", "10 Lần", {0.6729f, 0.8364f}, 10}}};

void AddOpenButton(Object& chamber, const OpenButton& spec, const PcChestCatalogEntry& chest,
                   std::function<void()> onClick) {
    const auto path = [&](std::string_view state) { return format("{0}_{1}.tga", spec.ArtPrefix, state); };
    const Ref<Image> face =
        AddArt(spec.Name, chamber, path("normal"), Anchors::Spans(spec.X, {0.2208f, 0.3688f}), ColCardActive);
    const Ref<Button> button = MakeTappable(*face, std::move(onClick));
    button->setSubject(chest.Code);
    // Looked up again because AddArt does not tell whether it found the art or drew a card. A card
    // gets a text label and no state sprites.
    const Ref<Sprite> normal = ArchiveSprite({path("normal")});
    if (!normal) {
        AddLabel("Lbl", &face->object(), spec.FallbackLabel, {.Size = 12, .Ink = InkGold, .Fit = {8, 12}});
        return;
    }
    face->setKeepsAspect(true);
    // With neither state picture the button keeps its plain face. With one, the other state
    // borrows: if just the down art exists, highlighted uses normal and pressed uses down; if just
    // hover exists, both use hover.
    if (!ArchiveSprite({path("hover"), path("down")})) return;
    ButtonSprites states;
    states.highlighted = ArchiveSprite({path("hover"), path("normal")});
    states.pressed = ArchiveSprite({path("down"), path("hover")});
    button->setSprites(states);
}

void AddCounter(std::string_view name, Object& chamber, Sprite* icon, int count, Anchors::Span y) {
    AddIcon(format("{0}Icon", name), &chamber, icon, Anchors::Spans({0.418f, 0.51f}, y));
    AddLabel(
        name, &chamber, format("x {0}", count),
        {.At = Anchors::Spans({0.516f, 0.644f}, y), .Size = 12, .Align = Align::MiddleLeft, .Fit = {7, 12}});
}

// Weapons are resolved by resource path. Other rewards prefer their own icon and fall back to the
// item icon, looked up by wing id or by bonus item id.
Ref<Sprite> RewardIcon(const PcChestRewardPreviewItem& item) {
    if (item.IsWeapon) return ResolveWeaponIconSprite(item.ResourcePath);
    if (const Ref<Sprite> own = ArchiveSprite({item.IconPath})) return own;
    return ResolveItemIconSprite(item.IsWing ? item.WingId : item.BonusItem.ItemId);
}

// Without the data manager there is no flight data, so a general label keeps the toast complete.
std::string FlightLabel(const std::string& wingId) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return "Cánh 3D";
    const WingFlightSpec flight = content->Wings().ResolveWingFlightSpec(wingId);
    return format("{0} ({1:0.#}s)", flight.MechanismLabelVi, flight.Duration);
}

// A weapon opens the detail dialog if its record names a resource. One without it is no wing
// either way it is tested next, and otherwise ends in the bonus item toast.
void ShowRewardDetails(LumivexGameSystems& player, const PcChestRewardPreviewItem& item) {
    PlayUiClick();
    if (item.IsWeapon && !item.WeaponRecord.Resource.empty()) {
        // The pointer leads into the copy of the item held by the cell's click handler, not into
        // the list the drawer was built from.
        OpenWeaponDetailTooltipModal(nullptr, &item.WeaponRecord);
    } else if (item.IsWing) {
        ShowToast(format("★ {0} ({1}★ • {2}) — {3}", item.DisplayName, item.Grade, FlightLabel(item.WingId),
                         item.EffectSummary));
    } else {
        const std::string& id = item.BonusItem.ItemId;
        // An empty id is not looked up and counts as 0 owned.
        ShowToast(format("{0} x{1} — {2} • Đang có: {3:N0}", item.DisplayName, item.Quantity,
                         item.EffectSummary,
                         id.empty() ? 0 : player.ChestPools().GetPcChestBonusItemOwnedCount(id)));
    }
}

void BuildRewardCell(std::string_view name, Object& drawer, const Anchors& at, LumivexGameSystems& player,
                     const PcChestRewardPreviewItem& item) {
    const Ref<Image> cell = AddGradeCell(name, drawer, item.Grade, at);
    AddIcon("Icon", &cell->object(), RewardIcon(item), {0.1f, 0.1f, 0.9f, 0.9f});
    // Wings get a pill with their durations, weapons get none, and other rewards get one from a
    // quantity of 2 up. The wing text is longer, hence the wider pill. It takes no touches, so a
    // tap on it reaches the cell.
    if (item.IsWing || (!item.IsWeapon && item.Quantity > 1)) {
        const Ref<Image> pill = AddCard("Pill", &cell->object(),
                                        {.At = {item.IsWing ? 0.06f : 0.36f, 0.05f, 0.94f, 0.3f},
                                         .Fill = kPillFill,
                                         .TakesTouches = false});
        AddLabel("Tx", &pill->object(), item.IsWing ? "3N/7N/VV" : format("x{0}", item.Quantity),
                 {.Size = 10, .Ink = item.IsWing ? InkGold : InkWhite, .Fit = {7, 10}});
    }
    // The item is captured by value because the preview list is local to BuildRewardsDrawer and
    // gone by the time of a tap.
    MakeTappable(*cell, [&player, item] { ShowRewardDetails(player, item); });
}

// Joins the gift bar to the drawer: it starts at 0.676, just inside the bar's right edge at 0.682,
// and reaches up to 0.285, past the drawer's lower edge at 0.272. It is no touch target, so the
// overlap does not take taps from them.
void BuildDrawerConnector(Object& parent) {
    AddArt("DrawerConnector", parent, "ui/skinf/skin_baoxiang_connector.tga", {0.676f, 0.13f, 0.83f, 0.285f})
        ->setTouchTarget(false);
    // The two glows span 0.57 to 0.622 and so bridge the gap between the chamber, which ends at
    // 0.586, and the drawer, which starts at 0.606.
    AddGlow("UpperLinkGlow", parent, {0.57f, 0.76f, 0.622f, 0.8f}, 0.85f);
    AddGlow("LowerLinkGlow", parent, {0.57f, 0.46f, 0.622f, 0.5f}, 0.85f);
}

} // namespace

// Uses the same test as the chest list, so the number in the dialog's title agrees with the rows
// below it.
int CountListedChests(const PlayerState& player) {
    return static_cast<int>(std::ranges::count_if(
        *OfficialChestCatalog(), [&](const PcChestCatalogEntry& chest) { return IsListed(player, chest); }));
}

void ChestMachinePanel::OpenPcChestMachineModal(int initialChestIdx) {
    const LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!player) return;
    // A negative index means to keep the selection, as RefreshMachine does when it reopens the
    // dialog.
    if (initialChestIdx >= 0) {
        // Copied, because the catalog pointer is a temporary that is released at the end of this
        // statement.
        const std::string code = ChestAt(*OfficialChestCatalog(), initialChestIdx).Code;
        // Select also resets the reward page and the glow, so asking for the chest already shown
        // must not go through it.
        if (code != View.SelectedChest) Select(code);
    }
    const Ref<Object> body = _ui.Modals().CreateModalShell(
        format("MỞ RƯƠNG BÁU LUMIVEX ({0} LOẠI RƯƠNG)", CountListedChests(*player)),
        Anchors::Spans({0.03f, 0.97f}, {0.04f, 0.96f}));
    if (body) BuildPcChestMachinePanel(*body, true);
}

void ChestMachinePanel::BuildPcChestMachinePanel(Object& parent, bool isModalContext) {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!player) return;
    // Comes before the reads of the player's chest lists. BuildGiftBar indexes
    // ClaimedChestMilestones directly, without the range check that CountAt gives.
    player->EnsureChestArraysSized();
    // Must run before ChestActions is made, since its constructor looks up the selected code once
    // and keeps the index.
    SelectListedChest(*player);
    // Each build gets its own. Popups opened from an earlier build go on holding the earlier one
    // with its snapshot.
    const Actions actions = std::make_shared<ChestActions>(_ui, *player, View, isModalContext);

    // Made before the gift bar and the drawer, whose edges it overlaps.
    if (View.RewardsDrawerOpen) BuildDrawerConnector(parent);
    BuildChestList(parent, actions);
    BuildGiftBar(parent, actions);
    BuildChamber(parent, actions);
    if (View.RewardsDrawerOpen) BuildRewardsDrawer(parent, actions);
}

// Keeps the selection while it is listed, so an event chest stays until the last one is opened.
// Otherwise the first listed chest is taken, or the catalog's first entry if none is listed; that
// last step needs a catalog that is not empty.
void ChestMachinePanel::SelectListedChest(const PlayerState& player) {
    // Holding the pointer keeps the catalog, and the iterator found below, valid to the end of the
    // method.
    const auto catalog = OfficialChestCatalog();
    const int selected = FindPcChestCatalogIndexByCode(View.SelectedChest);
    if (selected >= 0 && IsListed(player, (*catalog)[selected])) return;
    const auto first = std::ranges::find_if(
        *catalog, [&](const PcChestCatalogEntry& chest) { return IsListed(player, chest); });
    Select(first == catalog->end() ? catalog->front().Code : first->Code);
}

// Replaces the whole view, so the reward page and the opening glow return to their defaults. The
// drawer's state is carried over, and a new field that should survive a change of chest has to be
// named here too.
void ChestMachinePanel::Select(const std::string& code) {
    View = {.SelectedChest = code, .RewardsDrawerOpen = View.RewardsDrawerOpen};
}

void ChestMachinePanel::BuildChestList(Object& parent, const Actions& actions) {
    const Ref<Object> list = CreateScrollVertical(&parent, {0.006f, 0.285f, 0.232f, 0.988f}, 10);
    list->parent()->get<Image>()->setColor(kTransparent);
    _listScroll.Attach(*list);
    const auto catalog = OfficialChestCatalog();
    const PlayerState& player = actions->Player();
    for (const PcChestCatalogEntry& chest : *catalog) {
        if (!IsListed(player, chest)) continue;
        // The selected row is found by comparing addresses. This works because the loop and the
        // ChestActions of this build refer to the same catalog object; entries from two snapshots
        // would not match.
        Image& row = BuildDrawerRow(*list, chest, CountAt(player.OwnedChestCounts, chest.Index),
                                    &chest == &actions->Chest());
        MakeTappable(row, [this, actions, code = chest.Code] {
            PlayUiClick();
            // The selection has to change before the refresh, which draws from View. These actions
            // still belong to the former chest, but RefreshMachine uses nothing of it.
            Select(code);
            actions->RefreshMachine();
        });
    }
}

void ChestMachinePanel::BuildGiftBar(Object& parent, const Actions& actions) const {
    // With the drawer open the bar moves left, so that the connector, which starts at 0.676, has
    // room beside it.
    const Anchors::Span x =
        View.RewardsDrawerOpen ? Anchors::Span{0.148f, 0.682f} : Anchors::Span{0.242f, 0.782f};
    Object& bar = AddArt("ChestBottomBar", parent, "ui/skinf/skin_baoxiang_zengdiankuang.tga",
                         Anchors::Spans(x, {0.006f, 0.306f}))
                      ->object();
    const LumivexGameSystems& player = actions->Player();
    const int points = player.ChestGiftPoints;

    Object& track = AddCard("GiftTrack", &bar,
                            {.At = {0.086f, 0.568f, 0.852f, 0.644f}, .Fill = {0.04f, 0.04f, 0.05f, 0.96f}})
                        ->object();
    // Clamped, so points beyond the maximum leave the bar full instead of running out of its
    // track.
    const float progress = clamp01(static_cast<float>(points) / kMaxChestGiftPoints);
    if (progress > 0) {
        // Half the maximum puts the right edge at 0.4975. Very small progress such as 0.004 would
        // give 0.00398, left of the 0.005 start, so the edge is held at 0.02 or more. Zero draws
        // no fill.
        AddArt("GiftFill", track, "ui/skinf/skin_hecheng_bg04_bar02.tga",
               {0.005f, 0.1f, std::max(0.02f, 0.995f * progress), 0.9f}, ColGold);
    }
    AddLabel("GiftPoints", &track, format("{0}/150", points), {.At = {0, -0.2f, 1, 1.2f}, .Size = 10});

    for (int i = 0; i < kChestMilestones; ++i) {
        // Columns are 0.144 wide at a pitch of 0.156, which leaves gaps of 0.012: the first runs
        // from 0.082 to 0.226, the second starts at 0.238. Chest, tag and button of a milestone
        // share one column.
        const float left = 0.082f + 0.156f * static_cast<float>(i);
        const Anchors::Span column{left, left + 0.144f};
        // Milestone i opens at (i + 1) steps of points, so the first needs one full step. Claimed
        // is kept apart from locked, as the two are stored and tested separately.
        const bool locked = points < kPointsPerChestMilestone * (i + 1),
                   claimed = player.ClaimedChestMilestones[i];
        AddArt(format("GiftChest_{0}", i), bar,
               format("ui/skinf/baoxiang_zengdian0{0}_{1}.tga", i + 1, locked ? "disabled" : "normal"),
               Anchors::Spans(column, {0.232f, 0.548f}), locked ? Color{0.4f, 0.4f, 0.42f} : ColGold)
            ->setKeepsAspect(true);
        const auto claim = [actions, i] { actions->ClaimMilestone(i); };
        // The tag marks a gift that can be taken now. The button below is built in every state and
        // shares the same handler.
        if (!locked && !claimed) {
            const Ref<Image> tag = AddArt(format("GiftTag_{0}", i), bar, "ui/skinf/skin_menu_2_mail_new2.tga",
                                          Anchors::Spans(column, {0.668f, 0.838f}), ColCrimson);
            AddLabel("Tx", &tag->object(), "Nhấn mở", {.Size = 10, .Fit = {7, 10}});
            MakeTappable(*tag, claim);
        }
        AddCrimsonButton(format("BtnMilestone_{0}", i), bar, claimed ? "Đã nhận" : "Quà",
                         Anchors::Spans(column, {0.068f, 0.214f}), claim, claimed);
    }
}

void ChestMachinePanel::BuildChamber(Object& parent, const Actions& actions) {
    const PcChestCatalogEntry& chest = actions->Chest();
    // The open drawer starts at 0.606, so the chamber moves left and narrows from 0.37 to 0.344 of
    // the width to end at 0.586.
    const Anchors::Span x =
        View.RewardsDrawerOpen ? Anchors::Span{0.242f, 0.586f} : Anchors::Span{0.335f, 0.705f};
    Object& chamber =
        AddArt("ChestChamber", parent, "ui/skinf/skin_baoxiang_bg01.tga", Anchors::Spans(x, kUpperRow))
            ->object();
    AddLabel("ChestTitle", &chamber, chest.DisplayName,
             {.At = {0.08f, 0.905f, 0.92f, 0.985f}, .Size = 16, .Ink = InkGold, .Fit = {10, 16}});
    AddGlow("ChestHalo", chamber, {0.04f, 0.36f, 0.96f, 0.9f}, View.OpeningGlow ? 0.55f : 0.22f);
    // After an opening the open chest is shown with the brighter halo. If that picture is missing,
    // the closed one is used even then, this time untrimmed.
    Ref<Sprite> art = TrimmedArchiveSprite(View.OpeningGlow ? chest.OpenSpritePath : chest.ClosedSpritePath);
    if (!art) art = ArchiveSprite({chest.ClosedSpritePath});
    AddIcon("ChestArt", &chamber, art, {0.18f, 0.42f, 0.82f, 0.84f});

    for (const OpenButton& spec : kOpenButtons)
        AddOpenButton(chamber, spec, chest, [actions, count = spec.Count] { actions->Open(count); });

    Ref<Sprite> smallIcon = ArchiveSprite({chest.DrawerIconPath});
    if (!smallIcon) smallIcon = TrimmedArchiveSprite(chest.ClosedSpritePath);
    // Chests and keys are counted through the actions, which look the index up anew, so a chest
    // withdrawn since the snapshot shows 0.
    AddCounter("ChestCount", chamber, smallIcon, actions->OwnedChests(), {0.19f, 0.264f});
    AddCounter("KeyCount", chamber, ArchiveSprite({chest.KeyIconPath}), actions->OwnedKeys(),
               {0.102f, 0.176f});

    // Nearly the same height as the key counter. The counters lie between 0.418 and 0.644, so the
    // buttons on either side stop at 0.412 and start again at 0.648.
    constexpr Anchors::Span kButtonRow{0.1f, 0.178f};
    AddCrimsonButton("BtnBuyKeys", chamber, "Mua khóa", Anchors::Spans({0.192f, 0.412f}, kButtonRow),
                     [actions] {
                         PlayUiClick();
                         actions->OpenBuyKeyPromptModal();
                     });
    AddCrimsonButton("BtnToggleRewards", chamber, View.RewardsDrawerOpen ? "Quà <<" : "Quà",
                     Anchors::Spans({0.648f, 0.858f}, kButtonRow), [this, actions] {
                         PlayUiClick();
                         // The reward page is left alone, so reopening the drawer returns to the
                         // page last seen for this chest.
                         View.RewardsDrawerOpen = !View.RewardsDrawerOpen;
                         actions->RefreshMachine();
                     });
}

void ChestMachinePanel::BuildRewardsDrawer(Object& parent, const Actions& actions) {
    // Three columns to match kRewardsPerPage. The fourth row ends at 0.875 - 3 x 0.18 - 0.164 =
    // 0.171, just above the pager's top at 0.14, so there is no room for a fifth.
    constexpr CellGrid kCells{.Columns = 3,
                              .Left = 0.128f,
                              .Top = 0.875f,
                              .PitchX = 0.268f,
                              .PitchY = 0.18f,
                              .Width = 0.248f,
                              .Height = 0.164f};
    Object& drawer = AddArt("RewardsDrawer", parent, "ui/skinf/skin_baoxiang_bg02.tga",
                            Anchors::Spans({0.606f, 0.99f}, kUpperRow))
                         ->object();
    AddLabel("RewardsHdr", &drawer, "Thưởng",
             {.At = {0.128f, 0.895f, 0.912f, 0.985f}, .Size = 15, .Ink = InkGold});

    LumivexGameSystems& player = actions->Player();
    const auto items =
        player.ChestPools().GetPcChestFullPreviewItems(actions->Chest().Index, actions->Occupation());
    // The range counts from 0 with End exclusive: 30 rewards make 3 pages, and the last runs from
    // 24 to 30, filling 6 cells.
    const PageRange range = ClampPage(View.RewardPage, static_cast<int>(items.size()), kRewardsPerPage);
    // Runs over all twelve cells whatever the page holds. Those past the end become dark cards, so
    // a short page keeps the same grid.
    for (int cell = 0; cell < kRewardsPerPage; ++cell) {
        const std::string name = format("RewardCell_{0}", cell);
        if (range.First + cell < range.End)
            BuildRewardCell(name, drawer, kCells[cell], player, items[range.First + cell]);
        else
            AddCard(name, &drawer,
                    {.At = kCells[cell],
                     .Fill = {0.07f, 0.07f, 0.08f, 0.7f},
                     .Outline = kGoldBrown.withAlpha(0.35f),
                     .Thickness = 1});
    }

    constexpr Anchors::Span kPagerRow{0.055f, 0.14f};
    const auto turnPage = [&](int step) {
        // The target page is worked out when the button is built, which holds because each turn
        // rebuilds the drawer. Adding PageCount keeps the sum from going negative: with 3 pages,
        // back from 0 gives (0 + 3 - 1) % 3 = 2, and forward from 2 gives 6 % 3 = 0. PageCount
        // must be at least 1.
        return [this, actions, page = (View.RewardPage + range.PageCount + step) % range.PageCount] {
            PlayUiClick();
            View.RewardPage = page;
            actions->RefreshMachine();
        };
    };
    AddCrimsonButton("RewardPrev", drawer, "<", Anchors::Spans({0.18f, 0.34f}, kPagerRow), turnPage(-1));
    // Pages count from 0 in View and from 1 on screen.
    AddLabel("RewardPage", &drawer, format("{0}/{1}", View.RewardPage + 1, range.PageCount),
             {.At = Anchors::Spans({0.35f, 0.71f}, kPagerRow), .Ink = InkGold});
    AddCrimsonButton("RewardNext", drawer, ">", Anchors::Spans({0.72f, 0.88f}, kPagerRow), turnPage(1));
}

} // namespace lumivex
