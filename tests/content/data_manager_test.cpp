/*
 * Checks the data manager as a whole: a sample package is written to the game's folders, the
 * manager is added to a scene object, and its archives, texts, maps and sprites are then read
 * through it. The first load is over by the time the component has been added, so a test that
 * needs content has to call Write before Start. Later changes arrive through RemountAndReloadAll,
 * which raises both events.
 */
#include "content/data_manager.h"

#include "content/archive_store.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/maps/map_catalog.h"
#include "content/sprites/sprite_library.h"
#include "engine/log.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tools/sample_content/package.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

class ContentStore : public testing::Test {
protected:
    // Runs before the members below are destroyed, so the manager goes away while its folders,
    // preferences and log still exist.
    ~ContentStore() override { eng::clearScene(); }

    LumivexDataManager& Start() {
        eng::Object::create("root")->add<LumivexDataManager>();
        return *LumivexDataManager::Instance();
    }
    /// Writes what was put into `package` where the game looks for it.
    void Write() {
        package.Write(eng::files::packageFolder());
        eng::resources::refresh();
    }

    GameFolders folders;
    PreferencesInMemory stored;
    sample::Package package;
    eng::LogCapture log;
};

TEST_F(ContentStore, StartsWithoutArchives) {
    LumivexDataManager& content = Start();
    EXPECT_FALSE(content.Archives().HasBasePdesAvailable());
    EXPECT_TRUE(content.VietnameseFont);
    EXPECT_FALSE(content.Maps().MapLevels.empty());
    EXPECT_TRUE(log.contains("[Data] Loaded "));
}

TEST_F(ContentStore, LoadsEverythingInOrderAndOnceMoreAfterAChange) {
    package.Mesh("mesh/weapon/smg_07/rv1_lod0", sample::PaletteMesh(sample::Box({1, 1, 1})));
    package.Image("ui/a.tga", eng::Bitmap(8, 8, {1, 2, 3, 255}));
    package.ResourceText("ServerConfig/game_text_vi_vn.json", R"({"id_datalist_smg_07": "Bão Táp"})");
    Write();
    LumivexDataManager& content = Start();
    EXPECT_TRUE(content.Archives().HasBasePdesAvailable());
    EXPECT_EQ(content.Texts().Translate("id_datalist_smg_07"), "Bão Táp");
    ASSERT_FALSE(content.Shop().ShopItems.empty());
    EXPECT_TRUE(content.Cards().OfficialClassDefaultCards[Occupation::Guardian][0]);

    int loaded = 0, flushed = 0;
    // Subscribed after Start, so the first load isn't counted and the one reload gives exactly 1.
    const auto onLoad = content.ConfigurationLoaded.subscribe([&] { ++loaded; });
    const auto onFlush = content.CachesFlushed.subscribe([&] { ++flushed; });
    // Held across the reload: the flush makes the next lookup read the 16 pixel image, while this
    // texture stays valid at 8.
    const auto before = content.Sprites().LoadTexture("ui/a.tga");
    ASSERT_TRUE(before);
    package.Image("ui/a.tga", eng::Bitmap(16, 16, {1, 2, 3, 255}));
    Write();
    content.Archives().RemountAndReloadAll();
    EXPECT_EQ(loaded, 1);
    EXPECT_EQ(flushed, 1);
    EXPECT_EQ(content.Sprites().LoadTexture("ui/a.tga")->width(), 16);
    EXPECT_EQ(before->width(), 8);
}

TEST_F(ContentStore, EarlySubscribersReceiveTheFirstLoad) {
    int loaded = 0;
    eng::Subscription listener;
    // The callback runs before the manager loads, which is the one chance to hear about the first
    // load.
    eng::Object::create("root")->add<LumivexDataManager>([&](LumivexDataManager& content) {
        listener = content.ConfigurationLoaded.subscribe([&] { ++loaded; });
    });
    EXPECT_EQ(loaded, 1);
}

TEST_F(ContentStore, IsASingleton) {
    LumivexDataManager& first = Start();
    const auto second = eng::Object::create("another");
    // A second manager takes its whole object with it: the handle `second` turns false and the
    // first instance stays.
    second->add<LumivexDataManager>();
    EXPECT_EQ(LumivexDataManager::Instance(), &first);
    EXPECT_FALSE(second);
    eng::destroyNow(&first.object());
    EXPECT_EQ(LumivexDataManager::Instance(), nullptr);
}

} // namespace
