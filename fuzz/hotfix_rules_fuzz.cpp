/*
 * Applies the input as hotfix rules to the shared sample content, then checks the prices in the
 * shop and the chest catalog.
 */
#include "content/catalogs/shop_catalog.h"
#include "content/configuration.h"
#include "fuzz/sample_game.h"
#include "progression/chests/chest_catalog.h"
#include "updates/hotfix/hotfix_engine.h"

#include <cstdlib>

using namespace lumivex;

/// Any text is applied as rules or refused, and leaves no negative price behind.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Copied once, before the first rules are applied. Restoring it for every input keeps price
    // changes from piling up, so a failure can be repeated from its input alone.
    static const std::vector<ShopItemRecord> loadedShop = SampleContent().Shop().ShopItems;
    std::vector<ShopItemRecord>& shop = SampleContent().Shop().ShopItems;
    shop = loadedShop;

    SetVirtualConfigText("hotfix_rules.json", eng::textOf({data, size}));
    ApplyHotfixToDataManager();
    for (const ShopItemRecord& item : shop) {
        if (item.GoldPrice < 0) std::abort();
    }
    const auto chests = OfficialChestCatalog();
    for (const PcChestCatalogEntry& chest : *chests) {
        if (chest.Code.empty() || chest.ChestGoldPrice < 0 || chest.KeyGoldPrice < 0) std::abort();
    }
    return 0;
}
