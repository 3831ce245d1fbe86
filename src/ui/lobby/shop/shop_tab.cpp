/*
 * Builds the shop panel of the lobby from a small view state: the category, the weapon sub-filter
 * and the page. A build draws the category row and then hands the panel to the builder of the
 * chosen category, which adds its filters or header and a grid of cards, paged except for the boss
 * books. The filter and page buttons do not edit widgets; they change the state and ask for a
 * rebuild, so state has to be written before the rebuild call. The accessory sub-filter, the book
 * scroll position and the time of the last price fetch are members of the tab and are not covered
 * by a reset of the view state.
 */
#include "ui/lobby/shop/shop_tab.h"

#include "content/catalogs/weapon_classes.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "net/cloud/online_shop.h"
#include "net/cloud_service.h"
#include "progression/growth/boss_mastery.h"
#include "progression/items/quick_item_catalog.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/shop/shop_cards.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/shop.h"
#include "ui/shell/lobby_services.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/pagination.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <set>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Has to match the cell grid below, whose two columns and three rows hold six cards.
constexpr int kPageSize = 6;
constexpr double kPriceRefreshSeconds = 25;
// The cells fill the grid's area: the second column ends at 0.002 + 0.506 + 0.49 = 0.998, and the
// third row at 2 × 0.34267 + 0.31467, which is about 1. Changing the height or pitch alone makes
// the rows overlap or run out of the grid.
constexpr CellGrid kCells{.Columns = 2,
                          .Left = 0.002f,
                          .PitchX = 0.506f,
                          .PitchY = 0.34266666f,
                          .Width = 0.49f,
                          .Height = 0.31466666f};
constexpr float kLeft = 0.025f, kRight = 0.975f;
constexpr Anchors kSubTabBand{kLeft, 0.805f, kRight, 0.875f};
constexpr float kSubTabGap = 0.008f;
// Fits between the two rows below: the pager ends at 0.076 and the header starts at 0.818.
constexpr Anchors kGridBelowHeader{kLeft, 0.088f, kRight, 0.808f};
constexpr Anchors::Span kHeaderRow{0.818f, 0.878f}, kPagerRow{0.014f, 0.076f};

// A button's text with the state value it selects: a shop filter in the category row, a weapon
// sub-filter in the special groups.
struct Choice {
    std::string_view Label;
    int Value;
};
constexpr std::array<Choice, 6> kCategories{{{"Vũ Khí", kShopWeapons},
                                             {"Vũ Khí Khác", kShopSpecialWeapons},
                                             {"Dược Phẩm", kShopMedicine},
                                             {"Nhẫn & Pet", kShopAccessories},
                                             {"Sách Boss", kShopBossBooks},
                                             {"Rương & Đạo Cụ", kShopChests}}};
constexpr std::array<Choice, 3> kSpecialGroups{{{"Cận Chiến & Vuốt", kMeleeGroup},
                                                {"Bom & Cúp Lễ Hội", kBombGroup},
                                                {"Súng Đặc Biệt", kSpecialGunGroup}}};

ButtonStyle SubTabStyle(const Anchors& at, bool selected) {
    return {.At = at,
            .Fill = selected ? ColCyanDark : ColCardGlass,
            .Border = selected ? Color{} : ColTextDim,
            .Fit = {8, 12}};
}

// `right` is where the text must end, so that a button can stand in the same row; the medicine
// header stops at 0.77 and its button starts at 0.78.
void AddHeader(std::string_view name, Object& panel, std::string_view text, float right) {
    AddLabel(name, &panel, text,
             {.At = Anchors::Spans({kLeft, right}, kHeaderRow),
              .Size = 12,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {9, 12}});
}

ButtonStyle HeaderButtonStyle(float left) {
    return {.At = Anchors::Spans({left, kRight}, kHeaderRow),
            .Fill = ColCardActive,
            .Border = ColCyan,
            .Size = 11,
            .Fit = {8, 11}};
}

void AddPageText(std::string_view name, Object& panel, std::string_view text, float left) {
    AddLabel(name, &panel, text,
             {.At = Anchors::Spans({left, kRight}, kPagerRow),
              .Size = 11,
              .Align = Align::MiddleRight,
              .Fit = {8, 11}});
}

Object& AddGrid(std::string_view name, Object& panel, const Anchors& at) {
    const Ref<Object> grid = CreateFullscreenPanel(name, &panel);
    SetAnchors(grid, at);
    return *grid;
}

// The pointers hold only while the vector lives and is not resized. Taking it by non-const
// reference keeps a temporary from being passed.
ShopList PointersTo(std::vector<ShopItemRecord>& records) {
    ShopList list;
    for (ShopItemRecord& record : records) list.push_back(&record);
    return list;
}

} // namespace

// Returns a reference into the lobby state, so assigning to it changes the shop for the next build
// as well.
ShopViewState& ShopTab::View() { return _ui.Lobby().Shop; }

void ShopTab::OpenShopView(int shopFilter, int weaponSubFilter, int accessorySubFilter, int page) {
    // The whole state is replaced, so a field that is not named here falls back to its default
    // instead of keeping a value from the last visit.
    View() = {.Filter = shopFilter, .WeaponSubFilter = weaponSubFilter, .Page = page};
    _shopAccessorySubFilter = accessorySubFilter;
    _ui.Lobby().Tab = LobbyTab::Shop;
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
}

// Keeps the category and the sub-filters. The sub-filter buttons also end here with page 0,
// because their old page number belonged to a list of another length.
void ShopTab::ShowPage(int page) {
    View().Page = page;
    RebuildLobbyRightContent();
}

void ShopTab::BuildTab3FullShop(Object& panel) {
    const auto game = FindLobbyServices();
    if (!game) return;
    RefreshOnlinePrices();
    // Rewritten before the category row is built, because the row finds its highlighted button by
    // comparing the filter with the category values.
    if (View().Filter == kShopChestsOldId) View().Filter = kShopChests;
    BuildCategoryRow(panel);
    switch (View().Filter) {
    case kShopWeapons:
        return BuildWeapons(panel, *game);
    case kShopSpecialWeapons:
        return BuildSpecialWeapons(panel, *game);
    case kShopMedicine:
        return BuildMedicine(panel, *game);
    case kShopAccessories:
        return BuildAccessories(panel, *game);
    case kShopBossBooks:
        return BuildBossBooks(panel, *game);
    case kShopChests:
        return BuildChests(panel, *game);
    // A filter without a category button still gets a page: the chest and prop records of the item
    // catalog, with the grid reaching up into the unused sub-tab band.
    default:
        BuildItemGrid(panel, *game, ListChestsAndProps(game->Content),
                      {.HasSubTabs = false, .OffersRarityJump = false});
    }
}

void ShopTab::RefreshOnlinePrices() {
    LumivexCloudOnlineService* cloud = SignedInCloud();
    // The comparison includes the limit: after a fetch at second 100, a build at second 125 is
    // still skipped and a later one fetches. Without a signed-in cloud nothing is stamped, so the
    // first build after signing in is not held back by earlier ones.
    if (!cloud || realSeconds() - _lastOnlineShopSyncTime <= kPriceRefreshSeconds) return;
    // Stamped first: the answer rebuilds the panel, which must not start another fetch.
    _lastOnlineShopSyncTime = realSeconds();
    cloud->Shop().FetchAndApplyOnlineShopOverridesAsync();
}

void ShopTab::BuildCategoryRow(Object& panel) {
    int index = 0;
    for (const Choice& category : kCategories) {
        const bool selected = View().Filter == category.Value;
        AddButton(format("ShopF_{0}", category.Value), &panel, category.Label,
                  {.At = RailCell(index++, kCategories.size(), {kLeft, 0.89f, kRight, 0.975f}, 0.006f),
                   .Fill = selected ? ColGoldDark : ColCardGlass,
                   .Border = selected ? Color{} : ColCyan,
                   .Fit = {8, 12}},
                  [this, id = category.Value] {
                      // These two live outside the view state, so the assignment below does not
                      // reset them. That assignment also clears the weapon sub-filter and the
                      // page.
                      _shopAccessorySubFilter = 0;
                      _bookScroll.Reset();
                      View() = {.Filter = id};
                      RebuildLobbyRightContent();
                  });
    }
}

void ShopTab::AddWeaponFilter(Object& panel, std::string_view name, std::string_view label, const Anchors& at,
                              int value) {
    AddButton(name, &panel, label, SubTabStyle(at, View().WeaponSubFilter == value),
              [this, value] {
                  View().WeaponSubFilter = value;
                  ShowPage(0);
              })
        .Face->object()
        .add<RectangleMask>();
}

void ShopTab::BuildWeapons(Object& panel, const LobbyServices& game) {
    ShopList items = ListWeapons(game.Content, game.Occupation(), false);
    std::set<int> subtypes;
    // The set removes duplicates and orders the buttons by subtype number, so only kinds that this
    // class can buy get a button.
    for (const ShopItemRecord* item : items) subtypes.insert(item->Subtype);
    int& filter = View().WeaponSubFilter;
    // The stored value may come from another class or from the special weapons, such as 1001 for
    // melee. `filter` is a reference, so the correction reaches the state before the buttons read
    // it for their highlight.
    if (filter >= 0 && !subtypes.contains(filter)) filter = kAllWeaponKinds;

    // One more than the subtypes, for the button that shows everything; three subtypes share the
    // band as four cells.
    const int buttons = static_cast<int>(subtypes.size()) + 1;
    int index = 0;
    const auto addFilter = [&](std::string_view label, int value) {
        AddWeaponFilter(panel, format("ShopSub_{0}", index), label,
                        RailCell(index, buttons, kSubTabBand, kSubTabGap), value);
        ++index;
    };
    // Counted before the list is narrowed, so the total stays the same whichever kind is selected.
    addFilter(format("Tất Cả ({0})", items.size()), kAllWeaponKinds);
    for (const int subtype : subtypes) {
        const std::string_view label = GetWeaponSubTypeLabel(subtype);
        // Cuts a bracketed suffix, so "Rifle (AR)" becomes "Rifle". Without " (" the search gives
        // npos and the whole label is kept.
        addFilter(label.substr(0, label.find(" (")), subtype);
    }

    if (filter >= 0)
        std::erase_if(items, [&](const ShopItemRecord* item) { return item->Subtype != filter; });
    BuildItemGrid(panel, game, items, {});
}

void ShopTab::BuildSpecialWeapons(Object& panel, const LobbyServices& game) {
    ShopList items = ListWeapons(game.Content, game.Occupation(), true);
    int& group = View().WeaponSubFilter;
    // The ordinary weapons keep their subtype in the same field, so a value that is no special
    // group is turned back into the full list.
    if (std::ranges::count(kSpecialGroups, group, &Choice::Value) == 0) group = kAllWeaponKinds;

    int index = 0;
    const auto addFilter = [&](std::string_view label, int value) {
        AddWeaponFilter(panel, format("ShopSpecSub_{0}", index), label,
                        RailCell(index, kSpecialGroups.size() + 1, kSubTabBand, kSubTabGap), value);
        ++index;
    };
    addFilter(format("Tất Cả ({0})", items.size()), kAllWeaponKinds);
    for (const Choice& choice : kSpecialGroups) addFilter(choice.Label, choice.Value);

    // Needs no test for the full list, since a value outside the three groups makes the predicate
    // accept every weapon.
    std::erase_if(items, [&](const ShopItemRecord* item) { return !IsInSpecialGroup(*item, group); });
    BuildItemGrid(panel, game, items, {});
}

void ShopTab::BuildAccessories(Object& panel, const LobbyServices& game) {
    // Both vectors own records that the lists below only point to, so they have to stay in scope
    // until the grid is built.
    std::vector<ShopItemRecord> pets = MakePetRecords(game.Content), builtInBadges;
    ShopList badges = ListBadges(game.Content);
    if (badges.empty()) {
        builtInBadges = MakeBadgeRecords(game.Content);
        badges = PointersTo(builtInBadges);
    }
    // The three lists are built whichever sub-tab is open, because the button labels show their
    // sizes.
    const std::array lists{ListRings(game.Content), PointersTo(pets), std::move(badges)};
    const std::array labels{format("Nhẫn Chiến Thuật ({0})", lists[0].size()),
                            format("Thú Cưng Pet ({0})", lists[1].size()),
                            format("Huy Hiệu ({0})", lists[2].size())};
    const int count = static_cast<int>(lists.size());

    // Callers of `OpenShopView` can pass any number, and it indexes the array below: 7 becomes 2
    // and -1 becomes 0.
    _shopAccessorySubFilter = std::clamp(_shopAccessorySubFilter, 0, count - 1);
    for (int i = 0; i < count; ++i) {
        AddButton(format("ShopAccSub_{0}", i), &panel, labels[i],
                  SubTabStyle(RailCell(i, count, kSubTabBand, 0.01f), i == _shopAccessorySubFilter),
                  [this, i] {
                      PlayUiTab();
                      _shopAccessorySubFilter = i;
                      ShowPage(0);
                  });
    }
    // Only the rings were sorted by rarity. In the other two lists a jump would find the first
    // item of a rarity but not a run of them.
    const bool showsRings = _shopAccessorySubFilter == 0;
    BuildItemGrid(panel, game, lists[_shopAccessorySubFilter], {.OffersRarityJump = showsRings});
}

void ShopTab::BuildPagination(Object& panel, const PageRange& range, float centerX) {
    BuildV508NumberedPagination(
        &panel, View().Page, range.PageCount, kPagerRow.From, kPagerRow.To,
        [this](int page) { ShowPage(page); }, centerX);
}

// Shows one page of a ready list and leaves its order alone. With 14 items there are three pages,
// and the last puts items 12 and 13 in cells 0 and 1.
void ShopTab::BuildItemGrid(Object& panel, const LobbyServices& game, const ShopList& items,
                            GridOptions options) {
    const PageRange range = ClampPage(View().Page, static_cast<int>(items.size()), kPageSize);
    const bool paged = range.PageCount > 1;
    if (paged) {
        if (options.OffersRarityJump) BuildRarityJumps(panel, game, items);
        // The rarity buttons take the left end of the pager row, so the page numbers move a little
        // to the right.
        BuildPagination(panel, range, options.OffersRarityJump ? 0.525f : 0.5f);
        AddPageText("ShopTotalInfo", panel,
                    format("Trang {0}/{1} • {2} món", View().Page + 1, range.PageCount, items.size()), 0.75f);
    }
    // With a single page the pager row is empty and the grid grows down to 0.022; without sub-tabs
    // it grows up to 0.87.
    Object& grid = AddGrid("ShopBalanced2x3Grid", panel,
                           {kLeft, paged ? 0.088f : 0.022f, kRight, options.HasSubTabs ? 0.79f : 0.87f});
    // A class may have no weapon of a kind.
    if (items.empty())
        AddLabel("NothingForSale", &panel, "Mục này chưa có món nào dành cho bạn.",
                 {.At = {0.05f, 0.4f, 0.95f, 0.5f}, .Size = 14});
    for (int i = range.First; i < range.End; ++i)
        BuildShopItemCard(grid, kCells[i - range.First], game, *items[i]);
}

// Adds a button for each rarity found in the list, leading to the page with its first item. The
// list has to be the same one, in the same order, that the grid pages through.
void ShopTab::BuildRarityJumps(Object& panel, const LobbyServices& game, const ShopList& items) {
    struct Rarity {
        std::string_view Label;
        Color Tint;
    };
    // The position in this array is the bucket number that `RarityBucketOf` returns, so the order
    // must not change.
    constexpr std::array<Rarity, 4> kRarities{{{"Xanh Lá", ColRarityGreen},
                                               {"Xanh Dương", ColRarityBlue},
                                               {"Tím", ColRarityPurple},
                                               {"Cam", ColRarityOrange}}};
    // Four buttons end at 0.015 + 3 × 0.059 + 0.055 = 0.247, left of the page numbers.
    constexpr CellGrid kButtons{
        .Columns = 4, .Left = 0.015f, .Top = 0.074f, .PitchX = 0.059f, .Width = 0.055f, .Height = 0.058f};
    int built = 0;
    for (int bucket = 0; bucket < std::ssize(kRarities); ++bucket) {
        const auto first = std::ranges::find_if(
            items, [&](const ShopItemRecord* item) { return RarityBucketOf(game.Content, *item) == bucket; });
        if (first == items.end()) continue;
        // Integer division gives the zero-based page: a first item at index 13 is on page 2.
        const int page = static_cast<int>(first - items.begin()) / kPageSize;
        const Rarity& rarity = kRarities[bucket];
        const LabeledButton button = AddButton(
            format("RarJump_{0}", bucket), &panel, rarity.Label,
            {.At = kButtons[built++], .Border = rarity.Tint, .Size = 9, .Fit = {7, 9}}, [this, page] {
                PlayUiClick();
                ShowPage(page);
            });
        AddOutline(&button.Face->object(), rarity.Tint, 1.1f);
    }
}

void ShopTab::BuildMedicine(Object& panel, const LobbyServices& game) {
    AddHeader("MedShopHdr", panel,
              "Dược Phẩm Chiến Đấu Gốc PC (Ô 4 • Ô 5 • Ô 6) — Băng Y Tế, Túi Cấp Cứu Giải Hiệu Ứng, Trợ Tim, "
              "Kháng Độc & Thực Phẩm 60s",
              0.77f);
    AddButton("BtnGoDepotMed", &panel, "Quản Lý Ô 4-5-6 →", HeaderButtonStyle(0.78f), [this] {
        PlayUiTab();
        // Both the tab and its page are set before the rebuild, which draws whatever the lobby
        // state names.
        _ui.Lobby().Tab = LobbyTab::Depot;
        _ui.Lobby().Depot.SubTab = DepotPage::Bag;
        UpdateNavTabHighlights();
        RebuildLobbyRightContent();
    });

    const int count = static_cast<int>(AllBattleQuickItems.size());
    const PageRange range = ClampPage(View().Page, count, kPageSize);
    // The pager is drawn even for a single page, so this grid can use fixed anchors, unlike the
    // one in `BuildItemGrid`.
    BuildPagination(panel, range, 0.48f);
    AddPageText("MedShopPg", panel,
                format("Trang {0}/{1} • {2} dược phẩm", View().Page + 1, range.PageCount, count), 0.72f);
    Object& grid = AddGrid("ShopMedicine2x3Grid", panel, kGridBelowHeader);
    for (int i = range.First; i < range.End; ++i)
        BuildShopMedicineCard(grid, kCells[i - range.First], game.Player, AllBattleQuickItems[i]);
}

void ShopTab::BuildBossBooks(Object& panel, const LobbyServices& game) {
    AddLabel(
        "BookShopHdr", &panel,
        format("Sách Kỹ Năng Boss — Rơi trực tiếp khi diệt Boss hoặc mua nhanh bằng Vàng (S.Viễn Chinh: {0})",
               game.Player.CommonBossBookCount),
        {.At = {kLeft, 0.8f, kRight, 0.875f}, .Size = 14, .Ink = InkGold, .Align = Align::MiddleLeft});
    const Ref<Object> grid =
        CreateScrollGrid(&panel, {kLeft, 0.022f, kRight, 0.785f}, 2, {368, 136}, {12, 12});
    // Every build creates a new grid, so the scroll member has to be attached again; choosing a
    // category resets it.
    _bookScroll.Attach(*grid);
    // The bound is inclusive: the last index, `kBosses`, is the shared expedition book. The books
    // scroll in one list, so the stored page is not used here.
    for (int book = 0; book <= kBosses; ++book) BuildShopBookCard(*grid, game.Player, book);
}

void ShopTab::BuildChests(Object& panel, const LobbyServices& game) {
    // Runs before the cards are built, because they address the player's chests by catalog index.
    game.Player.EnsureChestArraysSized();
    AddHeader("ChestShopHdr", panel,
              "Cửa Hàng Bảo Rương — Mua Rương tại đây rồi mở bằng Chìa Khóa (gồm Rương Cánh 40 Cánh 3D rơi "
              "3 Ngày / 7 Ngày / Vĩnh Viễn)",
              0.775f);
    AddButton("BtnGoChestMachine", &panel, "Đến Khu Mở Rương →", HeaderButtonStyle(0.785f), [] {
        PlayUiClick();
        // A negative result from the lookup becomes 0, so the machine then opens on the first
        // chest of the catalog.
        OpenPcChestMachineModal(std::max(0, FindPcChestCatalogIndexByCode("ruong_canh")));
    });

    // One handle serves the whole build, so the indices and the entries they address come from the
    // same catalog.
    const auto catalog = OfficialChestCatalog();
    const std::vector<int> indices = ListChestIndices(*catalog);
    const PageRange range = ClampPage(View().Page, static_cast<int>(indices.size()), kPageSize);
    BuildPagination(panel, range, 0.5f);
    AddPageText("ChestShopPg", panel,
                format("Trang {0}/{1} • {2} loại rương", View().Page + 1, range.PageCount, indices.size()),
                0.73f);
    Object& grid = AddGrid("ShopChest2x3Grid", panel, kGridBelowHeader);
    // The card gets the chest's catalog index, not its place in the list: if chest 12 is active it
    // fills the first cell of the first page, yet is still passed as 12.
    for (int i = range.First; i < range.End; ++i)
        BuildShopChestCard(grid, kCells[i - range.First], game.Player, indices[i], (*catalog)[indices[i]]);
}

} // namespace lumivex
