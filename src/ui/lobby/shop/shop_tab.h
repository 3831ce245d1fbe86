/*
 * Declares the shop tab, which draws one category of the shop at a time into a panel that the
 * caller hands in. `OpenShopView` chooses the category, the filters and the page, and
 * `BuildTab3FullShop` builds from that choice and corrects it where it is out of range. The
 * category lives in `ShopViewState`, while the accessory filter and the scroll memory for books
 * stay in the tab itself.
 */
#pragma once

#include "engine/object.h"
#include "ui/lobby/shop/shop_lists.h"
#include "ui/widgets/kept_scroll.h"

#include <string_view>

namespace lumivex {

// Forward declarations are enough here, because these types appear below only as references.
struct Anchors;
struct LobbyServices;
struct ShopViewState;
class MobileUIManager;
struct PageRange;

// The ids in `ShopViewState::Filter`. Any other id lists the catalog's chests and props.
inline constexpr int kShopWeapons = 0, kShopChestsOldId = 1, kShopAccessories = 2, kShopBossBooks = 3,
                     kShopChests = 4, kShopSpecialWeapons = 5, kShopMedicine = 6;

/// The shop: categories, filters and pages. Its cells are in `shop_cards.h`.
class ShopTab {
public:
    explicit ShopTab(MobileUIManager& ui) : _ui(ui) {}

    void BuildTab3FullShop(eng::Object& panel);
    /// The build corrects values that are out of range.
    void OpenShopView(int shopFilter, int weaponSubFilter, int accessorySubFilter, int page);
    /// 0 rings, 1 pets, 2 badges.
    int AccessorySubFilter() const { return _shopAccessorySubFilter; }

private:
    // Both extras are on by default, so a category passes options only to switch one off.
    struct GridOptions {
        bool HasSubTabs = true;
        bool OffersRarityJump = true;
    };

    ShopViewState& View();
    void ShowPage(int page);
    void RefreshOnlinePrices();
    void BuildCategoryRow(eng::Object& panel);
    void BuildWeapons(eng::Object& panel, const LobbyServices& game);
    void BuildSpecialWeapons(eng::Object& panel, const LobbyServices& game);
    void BuildAccessories(eng::Object& panel, const LobbyServices& game);
    void BuildMedicine(eng::Object& panel, const LobbyServices& game);
    void BuildBossBooks(eng::Object& panel, const LobbyServices& game);
    void BuildChests(eng::Object& panel, const LobbyServices& game);
    void BuildItemGrid(eng::Object& panel, const LobbyServices& game, const ShopList& items,
                       GridOptions options);
    void BuildRarityJumps(eng::Object& panel, const LobbyServices& game, const ShopList& items);
    void BuildPagination(eng::Object& panel, const PageRange& range, float centerX);
    void AddWeaponFilter(eng::Object& panel, std::string_view name, std::string_view label, const Anchors& at,
                         int value);

    // Held by reference, so the manager must outlive the tab.
    MobileUIManager& _ui;
    int _shopAccessorySubFilter = 0;
    // Starts far below zero, so the first difference against a clock that counts up from zero is
    // already large.
    double _lastOnlineShopSyncTime = -999;
    KeptScroll _bookScroll;
};

} // namespace lumivex
