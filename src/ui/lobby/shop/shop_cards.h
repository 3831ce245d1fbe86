#pragma once

#include "engine/object.h"
#include "ui/widgets/anchors.h"

/// The cells of the shop, with their purchases. A card keeps a copy of what it shows, so the price on it is
/// the price that its button charges.
namespace lumivex {

struct BattleQuickItemDef;
struct LobbyServices;
class LumivexGameSystems;
struct PcChestCatalogEntry;
struct ShopItemRecord;

/// A weapon that is bought has the grade that its card shows.
void BuildShopItemCard(eng::Object& grid, const Anchors& at, const LobbyServices& game,
                       const ShopItemRecord& item);
/// `item` is an entry of the static item table.
void BuildShopMedicineCard(eng::Object& grid, const Anchors& at, LumivexGameSystems& player,
                           const BattleQuickItemDef& item);
/// 0 to 3 are the bosses' books, 4 is the shared expedition book.
void BuildShopBookCard(eng::Object& grid, LumivexGameSystems& player, int book);
void BuildShopChestCard(eng::Object& grid, const Anchors& at, LumivexGameSystems& player, int chestIndex,
                        const PcChestCatalogEntry& chest);

} // namespace lumivex
