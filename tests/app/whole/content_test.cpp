/*
 * Walks the featured weapons of the chests in the official catalog and expects a valid mesh for
 * each weapon's folder, naming the folder where there is none.
 */
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "progression/chests/chest_catalog.h"
#include "tests/support/game_fixture.h"

namespace {

using namespace lumivex;

using SampleContent = GameTest;

TEST_F(SampleContent, EveryWeaponOfAChestHasAModelOfItsOwn) {
    int weapons = 0;
    for (const PcChestCatalogEntry& chest : *OfficialChestCatalog()) {
        for (const PcChestFeaturedWeapon& weapon : chest.FeaturedWeapons) {
            EXPECT_TRUE(LumivexDataManager::Instance()->Models().HasValidWeaponMesh(weapon.Folder))
                << weapon.Folder;
            ++weapons;
        }
    }
    // An empty catalog would otherwise pass without one check.
    EXPECT_GT(weapons, 0);
}

} // namespace
