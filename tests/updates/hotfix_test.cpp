/*
 * Applies JSON rules to the loaded game content and checks each kind of target: weapons, shop,
 * skills, effects, texts, wings, maps and chests. Most tests call Apply, which writes the rules
 * file and changes the content in place; some of those changes are undone by the next application,
 * others stay. Tests of a reload call Store instead and let the reload read the file, which must
 * bring back built-in values first. Skills, chests and the engine state are global, so the fixture
 * restores them after each test.
 */
#include "updates/hotfix/hotfix_engine.h"

#include "content/archive_store.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/catalogs/wing_catalog.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "content/pde_mini_json.h"
#include "engine/log.h"
#include "models/animation/animation_library.h"
#include "models/effects/effect_overrides.h"
#include "models/effects/vfx_player.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_catalog.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/temp_folder.h"
#include "updates/hotfix/hotfix_sections.h"
#include "updates/patches/patch_updater.h"

#include <gmock/gmock.h>

#include <algorithm>

using namespace lumivex;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Hotfix : public testing::Test {
protected:
    Hotfix() {
        eng::files::setFolders(_data.path(), LUMIVEX_PACKAGE);
        eng::Object::create("Content")->add<LumivexDataManager>();
    }
    ~Hotfix() override {
        // Empty rules are applied while the data manager still lives, because this needs the
        // content. The skill table, the chest catalog and the engine state outlive the scene and
        // would leak into the next test, so they are put back one by one.
        Apply("{}");
        AllOfficialSkills() = _skills;
        ApplyLiveChestCatalogFromHotfix({});
        LumivexHotfixEngine() = {};
        eng::clearScene();
    }

    static LumivexDataManager& content() { return *LumivexDataManager::Instance(); }
    static std::vector<ShopItemRecord>& shop() { return content().Shop().ShopItems; }
    static WeaponMechSpec& spec(std::string_view token) {
        return *content().Weapons().WeaponItemMechanics.get(token);
    }

    static void Store(std::string_view rules) {
        eng::files::createFolders(HotConfigDir());
        eng::files::write(HotConfigDir() + "/hotfix_rules.json", eng::bytesOf(rules));
    }
    static void Apply(std::string_view rules) {
        Store(rules);
        ApplyHotfixToDataManager();
    }
    // Replaces the shop by five items with known grades. Two of them, rpg_09 and ring02_indie,
    // come only from chests, which the filter cases depend on.
    static void UseSmallShop() {
        shop().clear();
        const auto add = [](ShopItemKind tab, const char* resource, int grade, bool chestOnly) {
            ShopItemRecord& item = shop().emplace_back();
            item.ShopTab = tab;
            item.Resource = resource;
            item.Grade = grade;
            item.ChestOnly = chestOnly;
        };
        add(ShopItemKind::Weapon, "smg_01", 1, false);
        add(ShopItemKind::Weapon, "smg_09", 3, false);
        add(ShopItemKind::Weapon, "rpg_09", 5, true);
        add(ShopItemKind::Ring, "ring01_indie", 3, false);
        add(ShopItemKind::Ring, "ring02_indie", 5, true);
    }
    static std::string ShopResources() {
        std::vector<std::string> resources;
        for (const ShopItemRecord& item : shop()) resources.push_back(item.Resource);
        return eng::join(resources, " ");
    }

    eng::LogCapture log;

private:
    TempFolder _data;
    PreferencesInMemory _preferences;
    // Copied while the members are set up, thus before rules can touch the table.
    std::vector<OfficialSkillDef> _skills = AllOfficialSkills();
};

TEST_F(Hotfix, TheBadgeNamesTheRulesElseTheAssetVersion) {
    EXPECT_EQ(ActiveVersionBadgeText(), "v5.4.9");
    eng::Object::create("Updater")->add<LumivexPatchUpdater>()->LatestAssetVersion = 12;
    // Rules that are no object are passed over without a log line, so the badge falls back to
    // asset version 12.
    Apply("[1]");
    EXPECT_FALSE(log.contains("Hotfix"));
    EXPECT_EQ(ActiveVersionBadgeText(), "v5.4.9 • Bản Vá Live #12");
    // The key Version works in this spelling too, and 7 wins over asset version 12. The text true
    // is no boolean and leaves maintenance off.
    Apply(R"({"Version":7,"maintenance_mode":"true","motd_banner":"Chào"})");
    EXPECT_EQ(ActiveVersionBadgeText(), "v5.4.9 • Bản Vá Live #7");
    EXPECT_FALSE(LumivexHotfixEngine().MaintenanceMode);
    EXPECT_TRUE(log.contains("[Hotfix-v2] Applied hotfix_rules v7 (): 0 weapons, 0 skills, 0 VFX."));
    Apply(R"({"maintenance_mode":true})");
    EXPECT_TRUE(LumivexHotfixEngine().MaintenanceMode);
    EXPECT_EQ(LumivexHotfixEngine().MotdBanner, "Chào");
}

TEST_F(Hotfix, WeaponRulesChangeMechanicsShopAndOwnedWeapons) {
    const auto systems = eng::Object::create("Systems")->add<LumivexGameSystems>();
    systems->EnsureInitialized();
    const WeaponRef owned = systems->WeaponInventory.front();
    owned->Resource = "mesh/weapon/smg_09/mesh";
    const std::string ownName = owned->DisplayName;
    UseSmallShop();
    const float damage = spec("smg_09").Damage;
    const auto classSpec = content().Weapons().WeaponClassMechanics.get("rpg");
    // Without an item entry the rule for rpg must reach the class entry, and afterwards both
    // tables share that one object.
    content().Weapons().WeaponItemMechanics.erase("rpg");
    // Keys are trimmed and lowered. A dmg of null still hides damage, so the 300 is not taken; the
    // text 7.5 converts, 40.5 is cut to 40, grade 9 is limited to 5 and price -5 to 0.
    Apply(R"({"weapon_overrides":{
        " SMG_09 ":{"dmg":null,"damage":300,"rate":"7.5","mag":40.5,"grade":9,"name":"Mới","price":-5},
        "rpg":{"damage":900}, "knives_77":{"dual_wield":true}, "pistol_09":4}})");

    // smg_09, rpg and knives_77 count; the rule for pistol_09 is a number, not an object.
    EXPECT_EQ(LumivexHotfixEngine().LastPatchedWeaponCount, 3);
    EXPECT_EQ(spec("smg_09").Damage, damage);
    EXPECT_EQ(spec("smg_09").FireRate, 7.5f);
    EXPECT_EQ(spec("smg_09").Magazine, 40);
    EXPECT_EQ(classSpec->Damage, 900);
    EXPECT_EQ(&spec("rpg"), classSpec.get());
    EXPECT_EQ(spec("knives_77").ClassName, "knives");
    EXPECT_TRUE(IsDualWieldSingleMeshKnife("knives_77"));
    EXPECT_EQ(content().Grades().AuthenticItemGrades.get("smg_09"), 5);
    EXPECT_EQ(std::tie(shop()[1].DisplayName, shop()[1].Grade, shop()[1].GoldPrice), std::tuple("Mới", 5, 0));
    EXPECT_EQ(std::tie(owned->DisplayName, owned->Grade), std::tuple("Mới", 5));
    // Owned names and the dual wield mark do not outlast the rules that set them.
    Apply("{}");
    EXPECT_EQ(owned->DisplayName, ownName);
    EXPECT_FALSE(IsDualWieldSingleMeshKnife("knives_77"));
}

TEST_F(Hotfix, FiltersAndRemovalsLeaveTheRestOfTheShop) {
    // The presence of shop_allowed_grades, even as null, decides which removal list is read. With
    // it the manual list counts, so smg_01 goes and smg_09 stays; without it shop_removed_weapons
    // counts and the result is the reverse. The last ring case reads its manual list in the same
    // way. The chest-only weapon rpg_09 survives even when it is named, while the chest-only
    // ring02_indie can be removed by grade or name.
    const std::pair<const char*, const char*> cases[] = {
        {R"("shop_allowed_grades":[])", "rpg_09 ring01_indie ring02_indie"},
        {R"("shop_allowed_grades":[0,null])", "smg_01 rpg_09 ring01_indie ring02_indie"},
        {R"("shop_removed_weapons":[" ","rpg_09"])", "smg_09 rpg_09 ring01_indie ring02_indie"},
        {R"("shop_removed_weapons":[null])", "smg_01 smg_09 rpg_09 ring01_indie ring02_indie"},
        {R"("shop_manual_removed_weapons":["smg_01"],"shop_removed_weapons":["SMG_09"])",
         "smg_01 rpg_09 ring01_indie ring02_indie"},
        {R"("shop_allowed_grades":null,"shop_manual_removed_weapons":["smg_01"],"shop_removed_weapons":["smg_09"])",
         "smg_09 rpg_09 ring01_indie ring02_indie"},
        {R"("shop_allowed_ring_grades":[3])", "smg_01 smg_09 rpg_09 ring01_indie"},
        {R"("shop_removed_rings":[" Ring02 "])", "smg_01 smg_09 rpg_09 ring01_indie"},
        {R"("shop_allowed_ring_grades":[3,5],"shop_manual_removed_rings":["ring01"],"shop_removed_rings":["ring02"])",
         "smg_01 smg_09 rpg_09 ring02_indie"},
    };
    for (const auto& [rules, left] : cases) {
        UseSmallShop();
        Apply(eng::format("{0}{1}{2}", "{", rules, "}"));
        EXPECT_EQ(ShopResources(), left) << rules;
    }
}

TEST_F(Hotfix, ANewRingIsAddedOnce) {
    UseSmallShop();
    Apply(R"({"ring_overrides":{"ring05":{"grade":3}}})");
    // Applying the same file twice must leave five items plus one. The price of 3000 is not in the
    // rule; it is filled in on adding.
    ApplyHotfixToDataManager();
    ASSERT_EQ(shop().size(), 6u);
    EXPECT_EQ(shop().back().Sid, 630006);
    EXPECT_EQ(shop().back().GoldPrice, 3000);
}

TEST_F(Hotfix, SkillsTakeOnlyIconsThatExistInsideTheGame) {
    const OfficialSkillDef& skill = *FindSkillDef(3);
    const std::string icon = skill.IconName;
    // abc is no number and 9999 no known skill, so one skill counts. The null cooldown keeps the
    // built-in 17, and values after the fifth are dropped.
    Apply(R"({"skill_overrides":{"abc":{},"9999":{},
        "3":{"name":"Sốc","icon":"../RivivOri/UI_v513/ui_v513_loading_scenic_bg","cooldowns":[1,null,3,4,5,6,7]}}})");
    EXPECT_EQ(LumivexHotfixEngine().LastPatchedSkillCount, 1);
    EXPECT_EQ(skill.Name, "Sốc");
    EXPECT_EQ(skill.IconName, icon);
    EXPECT_TRUE(log.contains("for skill 3; keeping '" + icon + "'."));
    EXPECT_THAT(skill.CooldownByLv, ElementsAre(1, 17, 3, 4, 5));
    Apply(R"({"skill_overrides":{"3":{"icon":" cure "}}})");
    EXPECT_EQ(skill.IconName, "cure");
}

TEST_F(Hotfix, EffectsAndClipsAreResetButTextsWingsAndMapsStay) {
    const auto& entries = content().Archives().MainPde()->Entries();
    const std::string clip = std::ranges::find_if(entries, [](const PdeEntry& one) {
                                 return one.Path.ends_with(".anim.cache");
                             })->Path;
    const MapNavRef map = content().Maps().MapNavDatabase.get("LEVEL13");
    const glm::vec3 redBase = map->RedBase;
    // The effect key becomes vfx/a through lower case, forward slashes and no leading slash.
    // force_one_shot needs a real true, so 1 does not set it. blue_base uses its first three
    // numbers, while red_base has too few and is ignored.
    Apply(R"({"text_overrides":{"id_a":12},"vfx_overrides":{"/VFX\\a":{"scale_mul":2,"force_one_shot":1}},
        "wing_overrides":{" Wing01":{"profile":"jet","battle_force":777}},
        "map_spawn_overrides":{"LEVEL13":{"blue_base":[1,2,3,4],"red_base":[1,2],"floor_y":-2},"none":{}},
        "anim_redirects":{"animation/new":")" +
          clip + "\"}}");
    ASSERT_TRUE(PdeVfxPlayer::FindHotfixOverride("vfx/a"));
    EXPECT_EQ(PdeVfxPlayer::FindHotfixOverride("vfx/a")->ScaleMul, 2);
    EXPECT_FALSE(PdeVfxPlayer::FindHotfixOverride("vfx/a")->ForceOneShot);
    EXPECT_TRUE(LoadOrGetClip("animation/new.anim.cache"));

    // Applying in place drops the effect overrides and redirects, but nothing restores texts,
    // wings or map points.
    Apply("{}");
    EXPECT_FALSE(PdeVfxPlayer::FindHotfixOverride("vfx/a"));
    EXPECT_FALSE(LoadOrGetClip("animation/new.anim.cache"));
    EXPECT_EQ(content().Texts().VietnameseTexts.get("id_a"), "12");
    EXPECT_EQ(content().Wings().WingTokenToProfileName.get("wing01"), "jet");
    EXPECT_EQ(content().Wings().WingTokenBattleForce.get("wing01"), 777);
    EXPECT_EQ(map->BlueBase, glm::vec3(1, 2, 3));
    EXPECT_EQ(map->RedBase, redBase);
    EXPECT_EQ(map->FloorY, -2);
}

TEST_F(Hotfix, AValueThatCannotBeConvertedEndsTheApplicationThere) {
    // Each value breaks its field: text or a list instead of a number, a fraction as text for a
    // whole number, 4294967296 beyond 32 bits, NaN, and 1e99 beyond float. Rules ahead of the
    // fault stay applied, and the skills, which follow the weapons, are not reached.
    for (const std::string field : {R"("mag":"abc")", R"("mag":"3.5")", R"("mag":4294967296)", R"("rate":[])",
                                    R"("rate":"NaN")", R"("dmg":1e99)"}) {
        // A capture of its own per round, or the message of an earlier round would satisfy the
        // check.
        const eng::LogCapture lines;
        Apply(R"({"version":4,"weapon_overrides":{"smg_09":{"dmg":1},"rpg_09":{)" + field +
              R"(}},"skill_overrides":{"3":{"name":"Sau"}}})");
        EXPECT_TRUE(lines.contains("[Hotfix-v2] Failed to apply hotfix_rules.json: ")) << field;
        EXPECT_EQ(spec("smg_09").Damage, 1);
        EXPECT_NE(FindSkillDef(3)->Name, "Sau");
    }
}

TEST_F(Hotfix, ChestsTakeDefaultsAndBounds) {
    const JsonValue list =
        PdeMiniJson::Deserialize(R"([3,{"code":" "},{"code":"RUONG_canh","isWingChest":false},
        {"code":"b","name":" ","display_name":" Bê ","minGrade":9,"active":"no","keyGoldPrice":-1,"rates":{"green":60},
         "wingDurationRates":{"perm":-1},"featuredWings":[{"wingId":"x","grade":2,"ratePercent":150},{}],
         "featuredWeapons":[{"folder":"smg_09","refit":25,"ratePercent":-3}],
         "bonusItems":[{"itemId":"a","qty":0},{"itemId":"b","qty":5000000,"kind":" currency "}]},
        {"code":"c","bonusItems":[]}])");
    const std::vector<PcChestCatalogEntry> chests = ReadHotfixChestCatalog(list);
    ASSERT_EQ(chests.size(), 3u);
    const PcChestCatalogEntry &plain = chests[0], &full = chests[1];
    EXPECT_TRUE(plain.IsWingChest && plain.Active && !plain.HasExplicitBonusItems);
    EXPECT_EQ(std::tie(plain.DisplayName, plain.DrawerStyle), std::tuple("RUONG_canh", "RUONG_canh"));
    EXPECT_THAT((std::array{NumberOf(plain.OccLock), plain.ChestGoldPrice, plain.ChestStarPrice,
                            plain.KeyStarPrice, plain.KeyGoldPrice, plain.KeyTemPrice, plain.MinGrade}),
                ElementsAre(-1, 15000, 220, 200, 10000, 0, 2));
    // Without a rates object the rate stays at -1, for not given. Once rates exist, as in the
    // second chest, a colour left out becomes 0.
    EXPECT_EQ(plain.RateBlue, -1);

    // The blank name gives way to the trimmed display_name. minGrade 9 is limited to 5, the text
    // no does not switch active off, and -1 becomes 0.
    EXPECT_EQ(std::tie(full.DisplayName, full.MinGrade, full.Active, full.KeyGoldPrice),
              std::tuple("Bê", 5, true, 0));
    EXPECT_THAT((std::array{full.RateGreen, full.RateOrange, full.WingRateDays3, full.WingRatePerm}),
                ElementsAre(60, 0, 55, 0));
    ASSERT_EQ(full.FeaturedWings.size(), 1u);
    EXPECT_EQ(std::tie(full.FeaturedWings[0].Grade, full.FeaturedWings[0].RatePercent),
              std::tuple(3, 100.0f));
    const PcChestFeaturedWeapon& weapon = full.FeaturedWeapons.at(0);
    EXPECT_EQ(std::tie(weapon.Name, weapon.Refit, weapon.RatePercent), std::tuple("smg_09", 20, 0.0f));
    // Quantities are kept between 1 and 999999: 0 becomes 1 and 5000000 becomes 999999.
    EXPECT_EQ(std::tie(full.BonusItems.at(0).Quantity, full.BonusItems.at(0).Kind),
              std::tuple(1, "material"));
    EXPECT_EQ(std::tie(full.BonusItems.at(1).Quantity, full.BonusItems.at(1).Kind),
              std::tuple(999999, "currency"));
    // An empty list still counts as given, unlike a missing one.
    EXPECT_TRUE(chests[2].HasExplicitBonusItems);
    EXPECT_THAT(chests[2].BonusItems, IsEmpty());
}

TEST_F(Hotfix, OneBadChestKeepsTheWholeCatalog) {
    Apply(R"({"chest_catalog":[{"code":"first"}]})");
    // The price free cannot be converted, so the whole new list is refused, even second, which
    // comes before the fault. Weapon rules differ: there the earlier ones stay.
    Apply(R"({"chest_catalog":[{"code":"second"},{"code":"jin","chestGoldPrice":"free"}]})");
    EXPECT_GE(FindPcChestCatalogIndexByCode("first"), 0);
    EXPECT_EQ(FindPcChestCatalogIndexByCode("second"), -1);
}

TEST_F(Hotfix, AFullReloadKeepsUnsavedProgressAndTheRulesNames) {
    const auto systems = eng::Object::create("Systems")->add<LumivexGameSystems>();
    systems->EnsureInitialized();
    OwnedWeaponInstance& weapon = *systems->WeaponInventory.front();
    // Set in memory and not saved, so a reload that reads the stored progress again would lose it.
    weapon.RefitLevel = 7;
    Store(R"({"weapon_overrides":{")" + weapon.Resource + R"(":{"name":"Mới"}}})");
    FullHotReloadAllSystems(true);
    EXPECT_EQ(systems->WeaponInventory.front()->RefitLevel, 7);
    EXPECT_EQ(systems->WeaponInventory.front()->DisplayName, "Mới");
}

TEST_F(Hotfix, AFullReloadKeepsTheCharacterThatIsBeingCreated) {
    const auto systems = eng::Object::create("Systems")->add<LumivexGameSystems>();
    systems->SelectedGender = 1;
    systems->SelectedDefaultForms[Occupation::Guardian] = 2;
    FullHotReloadAllSystems(true);
    EXPECT_EQ(systems->SelectedGender, 1);
    EXPECT_EQ(systems->SelectedDefaultForms[Occupation::Guardian], 2);
}

TEST_F(Hotfix, TextsNameWhatIsLoadedWithThem) {
    // Item names are resolved while the shop loads, so the text overrides must be in place by
    // then; applying them afterwards would leave the old name.
    const auto nameAfter = [](std::string_view rules) {
        Store(rules);
        content().Archives().RemountAndReloadAll();
        return std::ranges::find(shop(), "smg_03", &ShopItemRecord::Resource)->DisplayName;
    };
    const std::string own = nameAfter("{}");
    EXPECT_EQ(nameAfter(R"({"text_overrides":{"id_datalist_smg_03":"Súng Hè"}})"), "Súng Hè");
    EXPECT_EQ(nameAfter("{}"), own);
}

TEST_F(Hotfix, WithdrawnRulesLeaveNothingBehind) {
    const OfficialSkillDef before = AllOfficialSkills().front();
    const std::size_t chests = OfficialChestCatalog()->size();
    const auto reload = [](std::string_view rules) {
        Store(rules);
        FullHotReloadAllSystems(true);
    };
    const auto isBuiltIn = [&] {
        const OfficialSkillDef& skill = AllOfficialSkills().front();
        return skill.Name == before.Name && skill.CooldownByLv == before.CooldownByLv;
    };
    const std::string skill =
        R"("skill_overrides":{")" + std::to_string(before.Id) + R"(":{"name":"Khác","cooldowns":[1]}})";
    reload(R"({"version":7,"chest_catalog":[{"code":"ruong_moi"}],)" + skill + "}");
    EXPECT_EQ(AllOfficialSkills().front().Name, "Khác");
    EXPECT_EQ(OfficialChestCatalog()->size(), chests + 1);
    reload(R"({"version":8})");
    EXPECT_TRUE(isBuiltIn()) << "later rules no longer name the skill";
    EXPECT_EQ(OfficialChestCatalog()->size(), chests);
    // Here the rules vanish altogether: an empty file must also bring back the skill, the chest
    // count and version 0.
    reload("{" + skill + "}");
    reload("");
    EXPECT_TRUE(isBuiltIn());
    EXPECT_EQ(OfficialChestCatalog()->size(), chests);
    EXPECT_EQ(LumivexHotfixEngine().AppliedVersion, 0);
}

} // namespace
