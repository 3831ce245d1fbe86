/*
 * Runs the game against a local server whose content folder, published files and induced faults
 * decide what an update finds. A test usually publishes files, pushes a notice or taps a button,
 * then runs frames until a toast, an updater flag or a screen shows the result. The server, the
 * game's singletons and the version counter are shared by all steps of a test, so files have to be
 * in place before the notice that makes the game fetch them. The checks compare catalog prices,
 * image pixels, texts and recorded requests from before and after the update.
 */
#include "app/bootstrap.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "content/archive_store.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_title.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "devhooks/patch_hooks.h"
#include "engine/ui.h"
#include "net/cloud/online_shop.h"
#include "net/cloud_service.h"
#include "progression/chests/chest_catalog.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slot.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_driver.h"
#include "tests/support/run_until.h"
#include "tests/support/update_server.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/image_file.h"
#include "tools/sample_content/release.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/rooms.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/toast_stack.h"
#include "updates/overlays/update_overlays.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/patch_updater.h"

#include <gmock/gmock.h>

#include <array>
#include <filesystem>
#include <tuple>
#include <vector>

using namespace lumivex;
using local_service::Disturbance;
using testing::HasSubstr;

namespace {

/// The whole game against a service that offers content.
class GameUpdates : public testing::Test, protected UpdateServer, protected GameDriver {
protected:
    // What smg_01 costs once the sample release is installed. Tests that compare against it first
    // or later rely on the unpatched price being different.
    static constexpr int kSamplePrice = 500;

    // Bases are built in the order they are listed, so the server is already running when the
    // driver takes its address.
    GameUpdates() : GameDriver(service.Url()) {}
    // The chest catalog set by live rules is not part of the fixture object, so an empty one is
    // applied here; otherwise one test's event chests could show up in the next.
    ~GameUpdates() override {
        LumivexHotfixEngine() = {};
        ApplyLiveChestCatalogFromHotfix({});
    }

    static LumivexPatchUpdater& updater() { return *LumivexPatchUpdater::Instance(); }
    static LumivexDataManager& store() { return *LumivexDataManager::Instance(); }
    static LumivexBattleController& battle() { return *LumivexBattleController::Instance(); }

    // Searches the current catalog on each call, because patches and the online shop rebuild it. A
    // missing item gives -1, which matches none of the prices the tests expect.
    static int smgPrice() {
        for (const ShopItemRecord& item : store().Shop().ShopItems) {
            if (item.FolderToken() == "smg_01") return item.GoldPrice;
        }
        return -1;
    }
    // Judges the patched image by the blue value of its centre pixel. An image that could not be
    // loaded counts as not patched, and the empty check also keeps the pixel lookup inside the
    // picture.
    static bool showsRoseCoin() {
        const eng::Bitmap coin = store().Sprites().LoadRawPixels(sample::kPatchedImage);
        return !coin.empty() && coin.at(coin.width / 2, coin.height / 2).b == 140;
    }
    // Matches a part of the text, so a toast that is still showing from an earlier step satisfies
    // it at once. Hide the old toast or wait for words that only the new one has.
    [[nodiscard]] static bool waitForToast(std::string_view part) {
        return runUntil([&] { return toast().find(part) != std::string::npos; }, 60);
    }
    // Writes both files but tells the game nothing; a notice or a check has to follow. Without
    // rules an empty object is published, which takes earlier rules back.
    void publishVersion(int version, std::string_view rules = "{}") const {
        Publish("release.json", "{\"assetVersion\":" + std::to_string(version) + "}");
        Publish("configs/hotfix_rules.json", rules);
    }
    /// Publishes these rules and waits until the running game has them.
    void release(std::string_view rules) {
        // The toast of the previous release has the same words and would end the wait below before
        // this release is installed.
        ui().Toasts().Hide();
        // Counts up before publishing, so the first release is version 1 and each later one is
        // higher, also across a restart within the test.
        publishVersion(++_released, rules);
        announceHotfix();
        // A failed ASSERT leaves only this helper, not the test that called it; the test goes on
        // with its next line.
        ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật"));
        // The toast alone does not prove that the updater is idle, and the next release should
        // start from an idle one.
        ASSERT_TRUE(runUntil([] { return !updater().IsUpdating; }, 60));
        ui().Toasts().Hide();
    }
    /// Rules with an event's chest; its keys cost gold only.
    static std::string selling(const std::string& code, int price, std::string_view others = "") {
        // For "tet" and 1000 this gives one entry named "Rương tet" with a chest price and a key
        // price of 1000 gold each. The other entries are pasted in right behind it, so they must
        // begin with a comma.
        return R"({"chest_catalog":[{"code":")" + code + R"(","name":"Rương )" + code +
               R"(","keyStarPrice":0,"chestGoldPrice":)" + std::to_string(price) + R"(,"keyGoldPrice":)" +
               std::to_string(price) + "}" + std::string(others) + "]}";
    }
    // Needs an account that already has a character, because it enters through the button for an
    // existing role.
    static void comeBack() {
        restart();
        signIn("alice", false);
        tap("EnterExistingRoleBtn");
        ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Lobby; }));
    }
    void announceHotfix() {
        // The push carries only a message, no content, and it is addressed to alice, so she has to
        // be the player who is signed in.
        service.Push("alice", local_service::Channel::Lobby,
                     R"({"type":"hotfix_update","message":"Có bản vá"})");
    }
    static void startMatch() {
        // The map and the bot count are set before the battle starts. If the map code is unknown,
        // value() throws and the test fails here instead of playing on another map.
        battle().SelectMapByIndex(FindMapIndexByCode("LEVEL13").value());
        battle().Setup().CustomPracticeBotCount = 0;
        battle().StartBattle();
        ShowScreen(ScreenState::Battle);
    }
    /// Starts again from a package that has only the built-in resources.
    void restartWithoutArchives(ContentSource source) const {
        eng::clearScene();
        // Only the resources folder is linked into the temporary package, so no archives lie
        // beside it. Creating the link throws if it exists already, which limits this helper to
        // one call per test.
        std::filesystem::create_directory_symlink(LUMIVEX_PACKAGE "/resources", _package / "resources");
        // The data folder stays as it was and only the package folder changes. Both must be set
        // before the boot below looks for content.
        eng::files::setFolders(eng::files::dataFolder(), _package.path());
        AutoCreateOnBoot(source);
    }
    // The interface manager is absent until the start has got past its downloads, so its
    // appearance marks the end of the boot.
    [[nodiscard]] static bool waitForInterface() {
        return runUntil([] { return MobileUIManager::Instance() != nullptr; }, 60);
    }

private:
    TempFolder _package;
    int _released = 0;
};

TEST_F(GameUpdates, TheFirstStartDownloadsTheArchivesAndGoesOnToTheLogin) {
    std::filesystem::copy(LUMIVEX_PACKAGE "/data", content / "base");
    // The connection breaks after 3,000,000 bytes, which leaves a partial file for the second
    // attempt to continue.
    service.Disturb("/dl/base/Lumivex.pde", Disturbance{.cutAfterBytes = 3'000'000});
    restartWithoutArchives(ContentSource::Archives);
    ASSERT_TRUE(runUntil([] { return eng::findObject("Btn_THỬ LẠI") != nullptr; }, 60));
    EXPECT_THAT(DebugLastDisplayedTransferStats(updater()), HasSubstr("Gói dữ liệu gốc Lumivex.pde"));
    // Without its base archives the game must not build the interface behind the overlay.
    EXPECT_FALSE(MobileUIManager::Instance());

    // The fault is lifted before the tap, or the retry would be cut off in the same way.
    service.Disturb("/dl/base/Lumivex.pde", std::nullopt);
    TapOverlayButton("Btn_THỬ LẠI");
    ASSERT_TRUE(waitForInterface());
    // Bytes 0 to 2,999,999 are already there, so the last request must ask for the rest from
    // 3,000,000 and not for the whole file.
    EXPECT_EQ(RequestsTo("/dl/base/Lumivex.pde").back().headers["range"], "bytes=3000000-");
    EXPECT_FALSE(DebugPatchOverlayRoot(updater()));
    EXPECT_TRUE(store().Archives().HasBasePdesAvailable());
    drawPicture("updates_first_start_login");
    enterLobby();
    drawPicture("updates_first_start_lobby");

    // The second start has to find the stored archives and fetch nothing.
    restart();
    EXPECT_EQ(DebugLastDownloadedFileCount(updater()), 0);
}

TEST_F(GameUpdates, ArchivesThatArriveAfterTheStartGiveEveryScreenItsIcons) {
    std::filesystem::copy(LUMIVEX_PACKAGE "/data", content / "base");
    // This download fails outright, and closing the overlay lets the game start without its
    // archives. The test then delivers them to an interface that is already built.
    service.Disturb("/dl/base/Lumivex.pde", Disturbance{.status = 500});
    restartWithoutArchives(ContentSource::Archives);
    ASSERT_TRUE(runUntil([] { return eng::findObject("Btn_THỬ LẠI") != nullptr; }, 60));
    TapOverlayButton("Btn_ĐÓNG");
    ASSERT_TRUE(waitForInterface());
    // The failed run has to be over before the fault is lifted, so that it cannot still pick up
    // the archive and spoil the check for missing icons.
    ASSERT_TRUE(runUntil([] { return !updater().IsUpdating; }, 60));
    service.Disturb("/dl/base/Lumivex.pde", std::nullopt);
    run(0.1f);
    // The button itself must exist, while a missing icon child or an icon without a sprite both
    // count as no icon.
    const auto hasIcon = [](std::string_view button) {
        const eng::Ref<eng::Object> icon = eng::findObject(button, true)->findInSubtree("AuthenticPdeIcon");
        return icon && icon->get<eng::Image>()->sprite();
    };
    const auto hasHudIcons = [] { return !!eng::findObject("ChestIc", true)->get<eng::Image>()->sprite(); };
    EXPECT_FALSE(hasIcon("NavTab_0") || hasHudIcons());
    // The half-typed password is there to show that redrawing the login with its new icons keeps
    // what the player has entered.
    type("UserInput", "alice");
    type("PassInput", "mat-");
    tap("PatchBtn");
    ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật"));
    for (const char* button : {"LoginBtn", "NavTab_0", "BtnMis"}) EXPECT_TRUE(hasIcon(button)) << button;
    EXPECT_TRUE(hasHudIcons());
    EXPECT_EQ(text("UserInput") + " " + text("PassInput"), "alice mat-");
    drawPicture("updates_late_archives_login");
    enterLobby();
    drawPicture("updates_late_archives_lobby");
    startMatch();
    run(0.5f);
    drawPicture("updates_late_archives_battle");
    // A tap throws when it cannot be carried out, so these two lines also check that the pause
    // menu still works after the late icons.
    tap("PauseBtn");
    tap("PResume");
}

TEST_F(GameUpdates, APatchChangesTheRunningLobby) {
    enterLobby();
    // An odd width serves as a marker for the patched pictures. The loop below first makes sure
    // that no image in the tested parts has it already.
    constexpr int kPatchedWidth = 11;
    const auto showsPatchedImage = [](std::string_view part) {
        return std::ranges::any_of(
            eng::findObject(part, true)->getAllInSubtree<eng::Image>(true),
            [](const auto& image) { return image->texture() && image->texture()->width() == kPatchedWidth; });
    };
    ASSERT_NE(smgPrice(), kSamplePrice);
    const std::array parts{"LobbyRightPanel", "LobbyHeader", "LobbyNavDock", "BattleHudScreen"};
    for (const char* part : parts) ASSERT_FALSE(showsPatchedImage(part)) << part;
    sample::WriteReleasePatches(content.path());
    sample::ArchiveWriter everyIcon;
    // The paths come from the mounted archive, so each picture in the patch replaces an existing
    // one instead of adding a new entry.
    for (const PdeEntry& entry : store().Archives().MainPde()->Entries()) {
        if (entry.Path.starts_with("ui/") && entry.Path.ends_with(".tga"))
            everyIcon.Add(entry.Path, sample::TgaFile(eng::Bitmap(kPatchedWidth, 8, {0, 200, 0, 255})));
    }
    Publish("patches/patch_000.pde", everyIcon.Build());

    announceHotfix();
    // The sample release alone reports 3 packages, as other tests here show; the icon archive
    // makes it 4.
    ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật & áp dụng Bản Thử (4 gói)!"));
    for (const char* part : parts) EXPECT_TRUE(showsPatchedImage(part)) << part;
    EXPECT_TRUE(showsRoseCoin());
    EXPECT_TRUE(store().Archives().HasPdeEntry(sample::kNewsImage));
    EXPECT_EQ(smgPrice(), kSamplePrice);
    EXPECT_GE(FindPcChestCatalogIndexByCode("ruong_thu"), 0);

    // The service's shop rebuilds the catalog; the rules stay, and its own prices have the last word.
    OnlineShop& onlineShop = LumivexCloudOnlineService::Instance()->Shop();
    EXPECT_TRUE(Await(onlineShop.FetchAndApplyOnlineShopOverridesAsync()));
    EXPECT_EQ(smgPrice(), kSamplePrice);
    service.Disturb(
        "/api/online/shop",
        Disturbance{.status = 200, .body = R"({"ok":true,"weaponOverrides":{"smg_01":{"price":9}}})"});
    // The service now sends a price of its own, 9, which must win over the 500 from the rules.
    EXPECT_TRUE(Await(onlineShop.FetchAndApplyOnlineShopOverridesAsync()));
    EXPECT_EQ(smgPrice(), 9);
    // One small new file makes a second patch. Its toast says 1 package, so the wait cannot be
    // satisfied by the earlier toast with 4.
    Publish("configs/another.json", "{}");
    announceHotfix();
    ASSERT_TRUE(waitForToast("(1 gói)"));
    EXPECT_TRUE(runUntil([] { return smgPrice() == 9; })) << "also after the next patch";
}

TEST_F(GameUpdates, AReleaseDuringASyncFollowsIt) {
    enterLobby();
    publishVersion(1);
    // Holding the manifest keeps the first sync in the middle of its work, so the second release
    // surely arrives during it.
    service.Hold(kManifestPath);
    // Starting the game may have asked for the manifest too, so the test waits for the count to
    // grow, not for a first request.
    const std::size_t before = RequestsTo(kManifestPath).size();
    announceHotfix();
    ASSERT_TRUE(runUntil([&] { return RequestsTo(kManifestPath).size() > before; }));
    publishVersion(2);
    Publish("configs/another.json", "{}");
    announceHotfix();
    // Gives the second notice time to reach the game while the first sync is still stuck.
    run(0.5f);
    service.Release(kManifestPath);
    // No third notice is sent, so the game has to remember the second one and reach version 2 by
    // itself.
    EXPECT_TRUE(runUntil([] { return updater().LatestAssetVersion == 2; }, 60));
}

TEST_F(GameUpdates, TheLoadingScreenKeepsAPatchWaiting) {
    enterLobby();
    sample::WriteReleasePatches(content.path());
    // Set before the notice, so the patch meets the loading screen from its first moment.
    ui().Rooms().Queue.IsLoadingIntoBattle = true;
    announceHotfix();
    ASSERT_TRUE(runUntil([] { return updater().IsUpdating; }));
    // Files have been downloaded by now, so a coin that is still the old one shows that installing
    // waits, not that the download is slow.
    ASSERT_TRUE(runUntil([] { return DebugLastDownloadedFileCount(updater()) > 0; }));
    run(0.5f);
    EXPECT_FALSE(showsRoseCoin());
    // Clearing the flag must be enough to let the waiting patch go on.
    ui().Rooms().Queue.IsLoadingIntoBattle = false;
    ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật"));
    EXPECT_TRUE(showsRoseCoin());
}

TEST_F(GameUpdates, APatchLeavesTheCharacterThatIsBeingCreatedAsItIs) {
    signIn("alice", true);
    // Picks values that the later checks can recognise: the third class, the second gender, the
    // third form, another hair and the second weapon.
    for (const char* button :
         {"OccTab_2", "GenderF", "FormPreset_2", "CharDiyGrp_1", "PartRow_7/Next", "CharWpn_1"})
        tap(button);
    type("CharNameInput", "Bé Na");
    drawPicture("updates_creation_before_patch");
    // The label is read before the patch and compared afterwards, so the test does not depend on
    // what the hair is called.
    const std::string hair = text("PartRow_7/L");
    sample::WriteReleasePatches(content.path());
    announceHotfix();
    ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật"));
    drawPicture("updates_creation_after_patch");
    EXPECT_EQ(text("PartRow_7/L"), hair);
    EXPECT_EQ(battle().State().Loadout->ActiveWeaponSlot, 1) << "as the form shows";
    tap("EnterLobbyBtn");
    ASSERT_TRUE(runUntil([] { return shown("GoVeteran"); }));
    const SavedClassCharacterSlot& created =
        LumivexGameSystems::Instance()->SavedClassSlots[Occupation::Assassin];
    // Gender 1 comes from GenderF and form 2 from FormPreset_2. Comparing them as one tuple with
    // the name shows all three values if one is wrong.
    EXPECT_EQ(std::tuple(created.Name, created.Gender, created.DefaultFormIndex), std::tuple("Bé Na", 1, 2));
}

TEST_F(GameUpdates, AfterAPatchTheHeroWearsOnlyNewArt) {
    enterLobby();
    // From the face down to a leg, in pixels from the lower left corner.
    const auto isRed = [](const eng::Bitmap& picture) {
        std::vector<bool> red;
        // These points fit the present picture size, camera and pose. If one of those changes,
        // they must be chosen again so that they still lie on the hero.
        for (const glm::ivec2& at : {glm::ivec2(262, 533), {286, 437}, {275, 400}, {261, 322}}) {
            const eng::Pixel& pixel = picture.at(at.x, at.y);
            // The art is painted 230, 20, 20. The limits leave room for shading: red may fall to
            // 201 and the other two may rise to 59.
            red.push_back(pixel.r > 200 && pixel.g < 60 && pixel.b < 60);
        }
        return red;
    };
    tap("NavTab_1");
    // No point may be red beforehand, or the check after the patch would prove nothing.
    ASSERT_THAT(isRed(drawPicture("updates_hero_before_patch")), testing::Each(false));
    sample::ArchiveWriter redArt;
    for (const PdeEntry& entry : store().Archives().MainPde()->Entries()) {
        // The replacement keeps the .dds path of the original, since the path decides which
        // texture it stands in for, although its bytes are a TGA picture.
        if (entry.Path.starts_with("mesh/character/thirdperson/avatar/") && entry.Path.ends_with("_c.dds"))
            redArt.Add(entry.Path, sample::TgaFile(eng::Bitmap(64, 64, {230, 20, 20, 255})));
    }
    publishVersion(1);
    Publish("patches/patch_001.pde", redArt.Build());
    announceHotfix();
    ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật"));
    EXPECT_THAT(isRed(drawPicture("updates_hero_after_patch")), testing::Each(true));
}

TEST_F(GameUpdates, AWonWeaponKeepsItsGradeThroughLiveRules) {
    enterLobby();
    Arsenal& weapons = LumivexGameSystems::Instance()->Weapons();
    // Keeps a copy of the id and not the pointer, so the weapon can be looked up afresh after each
    // release.
    const std::string won =
        weapons.GiveWonWeapon({.Resource = "smg_05", .Grade = 5}, Occupation::Guardian)->InstanceId;
    // The rules first give the model the same grade as the won weapon, then a lower one, then
    // none. The weapon must stay at 5 each time, also when a rule that agreed with it is
    // withdrawn.
    for (const char* rules : {R"({"weapon_overrides":{"smg_05":{"grade":5}}})",
                              R"({"weapon_overrides":{"smg_05":{"grade":2}}})", "{}"}) {
        release(rules);
        EXPECT_EQ(weapons.FindWeaponInstance(won)->Grade, 5) << rules;
    }
}

TEST_F(GameUpdates, AnEventsChestsStayWhatWasBought) {
    enterLobby();
    LumivexGameSystems& player = *LumivexGameSystems::Instance();
    player.LocalGold = 1'000'000;
    release(selling("tet", 1000));
    tap("NavTab_3");
    tap("ShopF_4");
    tap("Pg_3");
    tap("ShopChest_tet/Buy10");
    // Ten chests at 1000 gold take 10,000 from the 1,000,000.
    EXPECT_EQ(player.LocalGold, 990'000);

    // The next event takes its place while the keys' prices are shown.
    tap("ShopChest_tet/OpenNow");
    tap("BtnBuyKeys");
    EXPECT_EQ(text("BuyKey10"), "Mua 10 Khóa (10,000 V)");
    // The dialog still offers ten keys for 10,000, but the new rules raise a key of the old event
    // to 2000 and stop the sale of its chest.
    release(selling("he", 50'000,
                    R"(,{"code":"tet","name":"Rương tet","keyStarPrice":0,"keyGoldPrice":2000,)"
                    R"("active":false})"));
    tap("BuyKey10");
    // A purchase at an outdated price must be refused, with no gold taken and a toast that tells
    // the player about the update.
    EXPECT_EQ(player.LocalGold, 990'000);
    EXPECT_THAT(toast(), HasSubstr("vừa được cập nhật"));
    // The old event is no longer sold but stays in the drawer, because the player holds 10 of its
    // chests.
    EXPECT_EQ(text("ChestDrawer_tet/Nm") + ", " + text("ChestDrawer_he/Nm"), "Rương tet (10), Rương he");
    EXPECT_TRUE(showsText("(15 LOẠI RƯƠNG)"));
    drawPicture("updates_event_chests");
    tap("BtnBuyKeys");
    tap("BuyKey10");
    // Opened again, the dialog charges the new price: ten keys at 2000 take 20,000 from 990,000.
    EXPECT_EQ(player.LocalGold, 970'000);

    // Its chests are no longer sold, but can be opened, also from a result that was shown before a release.
    tap("BtnOpen1");
    release(selling("thu", 7, R"(,{"code":"tet","name":"Rương tet","active":false})"));
    tap("BtnOpenAgain");
    EXPECT_THAT(text("Summary"), HasSubstr("Rương tet"));
    tap("BtnConfirm");
    // One chest was opened before the release and one from the old result after it, each with a
    // key, so 8 of 10 are left of both.
    EXPECT_EQ(text("ChestCount") + ", " + text("KeyCount"), "x 8, x 8");
    tap("BtnOpen10");
    // Opening ten needs two more chests than the player has, and those can no longer be bought.
    EXPECT_THAT(toast(), HasSubstr("Cửa Hàng không còn bán Rương tet (hiện có x8)!"));

    // These rules have no chest catalog, so both event chests leave the drawer, even the one of
    // which the player still owns 8.
    release(R"({"weapon_overrides":{}})");
    tap("Close");
    tap("BtnChest");
    EXPECT_FALSE(shown("ChestDrawer_thu") || shown("ChestDrawer_tet")) << "no event is left";
    comeBack();
    // Once a catalog names the old event again, the 8 chests are back, which shows that they were
    // saved over the restart and the time without an event.
    release(selling("xuan", 1, R"(,{"code":"tet","name":"Rương tet","active":false})"));
    tap("BtnChest");
    EXPECT_EQ(text("ChestDrawer_tet/Nm") + ", " + text("ChestDrawer_xuan/Nm"), "Rương tet (8), Rương xuan");
}

TEST_F(GameUpdates, AnEventsNamesEndWithIt) {
    enterLobby();
    LumivexGameSystems::Instance()->LocalGold = 1'000'000;
    // The held weapon's on the stage and in the bag, and that of another which the player doesn't own.
    const auto names = [] {
        tap("NavTab_1");
        tap("BagFolderTab_0");
        // The title goes on after the bold name, so it is cut at the closing tag. The opening tag
        // stays, which is why the expected texts contain it.
        const std::string title = text("SelTitle");
        return text("StageWpn_0/Nm") + ", " + title.substr(0, title.find("</b>")) + ", " +
               ShortWeaponTitle("smg_03");
    };
    // Covers two ways to rename a weapon: an override of the weapon itself and one of the text
    // that holds its name.
    release(R"({"weapon_overrides":{"smg_09":{"name":"Súng Hè"}},
                "text_overrides":{"id_datalist_smg_03":"Súng Thu"}})");
    tap("NavTab_3");
    tap("Pg_3");
    tap("Shop_501/Buy");
    EXPECT_EQ(names(), "Súng Hè, <b>Súng Hè, Súng Thu");
    // The names must come back after a restart without a new release.
    comeBack();
    EXPECT_EQ(names(), "Súng Hè, <b>Súng Hè, Súng Thu");
    // New rules replace the old ones as a whole, so both names return to the built-in ones.
    // Removing the weapon from the shop does not take it from the player who bought it.
    release(R"({"shop_removed_weapons":["smg_09"]})");
    EXPECT_EQ(names(), "Tiểu Liên Mẫu 09, <b>Tiểu Liên Mẫu 09, Tiểu Liên Gỗ Lim");
}

TEST_F(GameUpdates, DuringAMatchAPatchWaitsForItsEnd) {
    enterLobby();
    startMatch();
    sample::WriteReleasePatches(content.path());
    announceHotfix();
    // During a match the notice only shows its message and is remembered for later.
    ASSERT_TRUE(waitForToast("Có bản vá"));
    EXPECT_TRUE(updater().HasPendingPostBattleHotfix);
    // A check the player asks for must be put off as well, with a toast that gives the reason.
    RunInteractivePatchCheck();
    EXPECT_THAT(toast(), HasSubstr("trận đấu kết thúc"));
    run(0.5f);
    EXPECT_FALSE(updater().IsUpdating || showsRoseCoin());
    EXPECT_NE(smgPrice(), kSamplePrice);

    // Leaving the battle is enough to start the remembered update; nothing is announced a second
    // time.
    ShowScreen(ScreenState::Lobby);
    ASSERT_TRUE(waitForToast("✓ Đã tự cập nhật & áp dụng Bản Thử (3 gói)!"));
    EXPECT_TRUE(showsRoseCoin());
    EXPECT_EQ(smgPrice(), kSamplePrice);
    drawPicture("updates_lobby_after_patch");
}

TEST_F(GameUpdates, TheSettingsCheckForUpdates) {
    enterLobby();
    sample::WriteReleasePatches(content.path());
    tap("BtnCfg");
    tapText("Kiểm tra Cập nhật");
    EXPECT_FALSE(shown("V532SettingsOverlay"));
    ASSERT_TRUE(waitForToast("(3 gói)!"));
    EXPECT_EQ(smgPrice(), kSamplePrice);
    // Settings are opened again only when the updater is idle, so that the version label is read
    // after the update and not in the middle of it.
    ASSERT_TRUE(runUntil([] { return !updater().IsUpdating; }));
    tap("BtnCfg");
    EXPECT_THAT(text("SettingsVerTag"), HasSubstr("Bản Vá Live #3"));
}

TEST_F(GameUpdates, ThePatchButtonInstallsRulesThatHoldWithoutTheService) {
    sample::WriteReleasePatches(content.path());
    tap("PatchBtn");
    ASSERT_TRUE(waitForToast("(3 gói)!"));
    EXPECT_THAT(text("LoginStatus"), testing::EndsWith("v5.4.9 • Bản Vá Live #3 (Đã Cập Nhật ✓)"));
    eng::clearScene();
    // The next start gets no manifest, so the image and the price can come only from what was
    // installed before.
    service.Disturb(kManifestPath, Disturbance{.status = 503});
    AutoCreateOnBoot();
    // No frames run between the boot and these checks, so the stored patches and rules must be in
    // force when the boot call returns.
    EXPECT_TRUE(showsRoseCoin());
    EXPECT_EQ(smgPrice(), kSamplePrice);
    // Remounting loads the catalogs from the archives again, and the rules have to be applied on
    // top once more.
    store().Archives().RemountAndReloadAll();
    EXPECT_EQ(smgPrice(), kSamplePrice);
}

TEST_F(GameUpdates, AVersionWithoutFilesIsShownOnTheLogin) {
    // Only the version number changes and there is nothing to download, yet the login must show
    // the new number.
    Publish("release.json", R"({"assetVersion":7})");
    tap("PatchBtn");
    EXPECT_TRUE(runUntil([] { return text("LoginStatus").find("Bản Vá Live #7 (Đã") != std::string::npos; }));
    ASSERT_TRUE(runUntil([] { return !updater().IsUpdating; }));
    drawPicture("login_new_version");
}

TEST_F(GameUpdates, AnOutdatedClientCannotSignIn) {
    // The refusal by the server has to come first: the minimum version, once published, stays in
    // force and would stop the sign-up before it is sent. The minimum of 5.5 lies above the 5.4.9
    // that the login shows.
    for (const bool refusedByLogin : {true, false}) {
        if (refusedByLogin)
            service.Disturb("/api/register", Disturbance{.status = 426});
        else
            Publish("release.json", R"({"minSupportedClientVersion":"5.5"})");
        type("UserInput", "alice");
        type("PassInput", kPassword);
        tap("RegBtn");
        ASSERT_TRUE(runUntil([] { return DebugForceUpdateGateRoot(updater()) != nullptr; }));
        // The first round sends one request and is refused with 426. The count is still 1 in the
        // second round, so there the gate rose before anything was sent.
        EXPECT_EQ(RequestsTo("/api/register").size(), 1u);
        // The gate lies over the login, so its button must be out of reach.
        EXPECT_THROW(tap("LoginBtn"), std::runtime_error);
        TapOverlayButton("Btn_THOÁT TRÒ CHƠI");
        EXPECT_EQ(DebugForceQuitInvokedCount(updater()), 1);
        restart();
    }
}

TEST_F(GameUpdates, TheGameStartsFromStreamedPacks) {
    sample::WriteReleasePatches(content.path());
    sample::WriteReleasePacks(LUMIVEX_PACKAGE, content.path());
    restartWithoutArchives(ContentSource::StreamedPacks);
    ASSERT_TRUE(waitForInterface());
    // A virtual archive shows that the game really runs from the streamed packs and has not found
    // a whole archive somewhere.
    EXPECT_TRUE(store().Archives().MainPde()->IsVirtual());
    EXPECT_EQ(smgPrice(), kSamplePrice);
    enterLobby();
    drawPicture("updates_streamed_lobby");

    // A mounted group redraws the tab.
    const eng::Ref<eng::Object> drawnBefore = find("LobbyRightPanel")->child(0);
    WebGlResourceStreamer& streamer = *WebGlResourceStreamer::Instance();
    streamer.RequestGroupInBackground(kCombatPacks);
    ASSERT_TRUE(runUntil([&] { return streamer.IsGroupLoaded(kCombatPacks); }));
    EXPECT_FALSE(drawnBefore);

    CoLoadAndEnterBattle();
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Battle; }, 60));
    // The scene of the chosen map must be loadable by the time the battle screen is shown.
    EXPECT_TRUE(store().Archives().LoadParsedMesh(battle().Setup().SelectedMapSceneId + "/scene"));
    drawPicture("updates_streamed_battle");
}

} // namespace
