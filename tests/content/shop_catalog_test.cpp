/*
 * Pins down how an item's grade is found and how shop records come out of configuration text. The
 * tests write that text through Configure, put weapon folders and small tables in place by hand,
 * run the loaders and compare the public results. Weapon folders have to exist before Load, which
 * builds the model catalog and then the shop from it. Several tests call Load repeatedly on the
 * same catalogs, so a new load must replace the earlier records and not add to them.
 */
#include "catalog_fixture.h"

namespace lumivex {
namespace {

using ItemGradesTest = Catalogs;

// The text is deliberately not valid JSON, since it ends in "t":"a":3, and one number doesn't fit
// 32 bits. The loader must still pick out the usable pairs. The case "a" proves it: with a
// fallback of 5, the expected 3 can come only from the file.
TEST_F(ItemGradesTest, FromTheFileOrTheName) {
    Configure(
        "authentic_item_grades",
        R"({"knives_47": 5, "deep": {"SMG_02" : 1}, "ring07_indie":4, "pistol_33":7, "x":99999999999, "t":"a":3})");
    grades.LoadAuthenticItemGrades();
    // Battle force decides a wing's grade: 210 gives 5, 175 gives 4, 140 gives 3 and 139 gives 2,
    // so one step lies exactly between 139 and 140.
    wings.WingTokenBattleForce = {{"wing01", 210}, {"wing02", 175}, {"wing03", 140}, {"wing04", 139}};
    // Item, fallback, expected grade. Upper case, a mesh path and a hexadecimal suffix all lead to
    // the entry of knives_47. Weapons without an entry go by the number in their name, whatever
    // the fallback: 03 gives 2, 12 gives 3, 20 gives 4 and 77 gives 5. A name with neither uses
    // the fallback, held between 2 and 5, so 9 becomes 5 and 0 becomes 2.
    const std::tuple<std::string_view, int, int> cases[] = {
        {"KNIVES_47", 3, 5},
        {"mesh/weapon/knives_47/rv1_lod0", 3, 5},
        {"knives_47_0a1b2c3d", 3, 5},
        {"smg_02", 4, 2},
        {"pistol_33", 3, 5},
        {"ring07", 3, 4},
        {"mesh/ring/mesh_ring07_indie_l_lod0.mesh", 3, 4},
        {"a", 5, 3},
        {"wing_01", 2, 5},
        {"wing02", 2, 4},
        {"wing03", 2, 3},
        {"wing04", 5, 2},
        {"smg_01", 5, 2},
        {"pistol_03", 5, 2},
        {"pistol_12", 5, 3},
        {"pistol_20", 5, 4},
        {"smg_77", 2, 5},
        {"bengdai", 9, 5},
        {"", 0, 2},
    };
    for (const auto& [item, fallback, grade] : cases)
        EXPECT_EQ(grades.ResolveItemAuthenticGrade(item, fallback), grade) << item;
}

TEST_F(ItemGradesTest, FromTheFirstShopRecord) {
    // Two records share a resource with different grades, so the order of the records decides: the
    // first one, with 4, wins.
    for (const auto& [resource, grade] :
         {std::pair("bengdai", 4), std::pair("bengdai", 5), std::pair("x_44", 1)}) {
        ShopItemRecord record;
        record.Resource = resource;
        record.Grade = grade;
        shop.ShopItems.push_back(record);
    }
    EXPECT_EQ(grades.ResolveItemAuthenticGrade("BENGDAI", 2), 4);
    EXPECT_EQ(grades.ResolveItemAuthenticGrade("x_44", 2), 5); // a grade of 1 says nothing
    shop.ShopItems[0].Resource = "steel";                      // records may change
    // With the first record renamed, the second one answers. A grade remembered from the lookup
    // above would still be 4.
    EXPECT_EQ(grades.ResolveItemAuthenticGrade("bengdai", 2), 5);
}

class ShopCatalogTest : public Catalogs {
protected:
    // The items are pasted into the JSON array as they are, so an empty string stands for an empty
    // shop.
    void Load(const std::string& items) {
        Configure("shop_config", R"({"shop":{"categories":{"all":{"items":[)" + items + "]}}}}");
        models.BuildModelCatalog();
        shop.LoadShopCatalogFromConfig();
    }
    // The pointer leads into ShopItems, so don't keep it across another Load.
    const ShopItemRecord* Find(int sid) const {
        for (const ShopItemRecord& record : shop.ShopItems) {
            if (record.Sid == sid) return &record;
        }
        return nullptr;
    }
};

TEST_F(ShopCatalogTest, WhatIsListed) {
    for (const char* folder : {"smg_09", "smg_10", "smg_11", "smg_62", "katana_01"}) HaveWeapon(folder);
    // Records dropped here: a repeated sid (the second 1), a weapon already listed under another
    // spelling (2), subtype 99 without an origSubtype (3), a weapon without a mesh (5), sid 0, a
    // bare number, a sid given as text (15) and one with hiddenByGm (16). Ring 9 goes too, because
    // record 8 names the same ring, though 8 itself isn't on sale.
    Load(R"(
        {"sid": 1, "resource": "smg_09"}, {"sid": 1, "resource": "bengdai", "type": 3, "isSell": "Y"},
        {"sid": 2, "resource": "mesh/weapon/smg_09/rv1_lod0"},
        {"sid": 3, "resource": "smg_10", "subtype": 99},
        {"sid": 4, "resource": "smg_11", "subtype": 99, "origSubtype": 2, "hiddenByGrade": true,
         "occupation": 32, "origOccupation": 4},
        {"sid": 5, "resource": "smg_12"}, {"sid": 6, "resource": "katana_01"}, {"sid": 0, "resource": "x"}, 7,
        {"sid": 8, "resource": "ring05", "subtype": 103, "prices": [{"price": 5, "sellState": 0}]},
        {"sid": 9, "resource": "ring05_indie", "subtype": 103},
        {"sid": 10, "resource": "ring06", "subtype": 103},
        {"sid": 11, "resource": "wing07", "chestOnly": false},
        {"sid": 12, "resource": "baoxiang_jin", "isSell": " n "},
        {"sid": 13, "resource": "badge08", "isSell": "N"},
        {"sid": 14, "resource": "steel", "type": 7, "grade": 0},
        {"sid": "15", "resource": "a text is no number"},
        {"sid": 16, "resource": "steel2", "type": 7, "hiddenByGm": true}, {"sid": 17, "resource": "smg_62"})");

    std::vector<std::tuple<int, ShopItemKind, bool>> listed;
    for (const ShopItemRecord& r : shop.ShopItems) listed.emplace_back(r.Sid, r.ShopTab, r.ChestOnly);
    using enum ShopItemKind;
    // The third value is ChestOnly. Wing 11 gets true in spite of its "chestOnly": false, and
    // chest 12 stays listed although its isSell is " n ", while the same answer removes badge 13.
    const std::vector<std::tuple<int, ShopItemKind, bool>> expected = {
        {1, Weapon, false}, {4, Weapon, false}, {10, Ring, false},  {11, Wing, true},
        {12, Chest, true},  {14, Prop, false},  {17, Weapon, true},
    };
    EXPECT_EQ(listed, expected);
    // The original subtype and occupation replace the 99 and 32 of the record.
    EXPECT_EQ(Find(4)->Subtype, 2);
    EXPECT_EQ(Find(4)->OccupationMask, 4);
    EXPECT_EQ(Find(10)->Resource, "ring06_indie");
    EXPECT_EQ(Find(14)->Grade, 1);
}

TEST_F(ShopCatalogTest, Prices) {
    // A price of 0 or 1 counts as none. In both mixed lists the currency 2 price gives way
    // although it comes first, but it is used when it stands alone. Without a usable price the
    // formula applies: 1260 + 90 + 450 = 1800.
    const std::pair<std::string_view, int> cases[] = {
        {R"([{"price":0},{"price":500,"currency":2},{"price":300,"currency":1}])", 300},
        {R"([{"price":700,"currency":2}])", 700},
        {R"([5,{"price":500,"currency":2},{"price":40}])", 40},
        {R"([{"price":1}])", 1800}, // grade 3: 3 * 420 + 10 % 9 * 90 + 450
        {R"([])", 1800},
    };
    for (const auto& [prices, price] : cases) {
        Load(R"({"sid":10,"resource":"baoxiang_x","prices":)" + std::string(prices) + "}");
        EXPECT_EQ(shop.ShopItems.at(0).GoldPrice, price) << prices;
    }
}

TEST_F(ShopCatalogTest, Names) {
    HaveWeapon("smg_09");
    HaveWeapon("smg_51");
    // Set once ahead of the loop, so loading the shop must leave these texts alone.
    texts.VietnameseTexts.set("id_named", "Tên Riêng");
    // Resource, configured display, expected name. smg_51 and wing07 have fixed names that beat
    // the display. Otherwise a display that is a known text key is looked up, and a readable one
    // is kept. One that repeats the resource code, is Chinese or is an unknown key gives way to a
    // name made from the resource.
    const std::tuple<std::string_view, std::string_view, std::string_view> cases[] = {
        {"smg_51", "Tên Khác", "Tiểu Liên M5 Quân Dụng"},
        {"smg_09", "id_named", "Tên Riêng"},
        {"smg_09", "Súng Mẫu", "Súng Mẫu"},
        {"smg_09", "SMG_09", "Tiểu Liên (Hộ Vệ) 09"},
        {"smg_09", "冲锋枪", "Tiểu Liên (Hộ Vệ) 09"},
        {"ring08", "Nhẫn Chiến Thuật RING08", "Nhẫn Vàng"},
        {"ring08", "Nhẫn Đặc Biệt", "Nhẫn Đặc Biệt"},
        {"ring08", "ring08_indie", "Nhẫn Vàng"},
        {"wing07", "Cánh Khác", "Tiểu Hoàng Kim Dực"},
        {"wing99", "id_x", "Cánh Huyền Vũ WING99"},
        {"baoxiang_x", "id_missing", "Bảo Rương X"},
    };
    for (const auto& [resource, display, name] : cases) {
        // Doubled braces are literal ones to fmt; {0} and {1} are the two arguments.
        Load(fmt::format(R"({{"sid":1,"subtype":1,"resource":"{0}","display":"{1}"}})", resource, display));
        ASSERT_NE(Find(1), nullptr) << resource;
        EXPECT_EQ(Find(1)->DisplayName, name) << resource << " " << display;
    }
}

TEST_F(ShopCatalogTest, KeepsTheNamesOfWhatItDoesNotOffer) {
    for (const char* folder : {"smg_09", "smg_10", "smg_11", "smg_44"}) HaveWeapon(folder);
    Load(R"(
        {"sid": 1, "resource": "smg_09", "display": "Súng Mẫu"},
        {"sid": 2, "resource": "smg_10", "display": "Súng Ẩn", "hiddenByGm": true},
        {"sid": 3, "resource": "smg_11", "display": "SMG_11", "subtype": 99},
        {"sid": 4, "resource": "ring77", "subtype": 103, "display": "Nhẫn Hè", "isSell": "N"},
        {"sid": 5, "resource": "badge12", "type": 3, "display": "Huy Hiệu Hè", "isSell": "N"})");
    shop.ShopItems.clear(); // as live rules may
    // Names must outlive the records, also for items that were hidden or not for sale. smg_44 has
    // no record, but its mesh is enough for a made-up name; smg_45 has neither and gets the
    // fallback "-".
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"mesh/weapon/smg_09/rv1_lod0", "Súng Mẫu"},
        {"smg_10", "Súng Ẩn"},
        {"smg_11", "Tiểu Liên (Hộ Vệ) 11"},
        {"smg_44", "Tiểu Liên (Hộ Vệ) 44"},
        {"mesh_ring77_l_lod0", "Nhẫn Hè"},
        {"badge12", "Huy Hiệu Hè"},
        {"smg_45", "-"},
    };
    for (const auto& [resource, name] : cases)
        EXPECT_EQ(texts.ResolveShopItemDisplayByResource(resource, "-"), name) << resource;
}

TEST_F(ShopCatalogTest, CompletesTheWeaponsOfTheArchives) {
    // Just three of these six folders become records; smg_02, for one, is not among them.
    for (const char* folder : {"smg_02", "smg_44", "rpgbullet_01", "ba01armlt_001", "yumi_01", "pistol_88"})
        HaveWeapon(folder);
    Have("mesh/weapon/smg_03/other.mesh.cache"); // no weapon mesh
    // Loading must empty this table, even when the shop has no items.
    texts.RingDisplayOverrides.set("ring01_indie", "x");
    Load("");
    ASSERT_EQ(shop.ShopItems.size(), 3u);
    EXPECT_TRUE(texts.RingDisplayOverrides.empty());
    const ShopItemRecord& pistol = shop.ShopItems[0];
    EXPECT_EQ(pistol.Sid, 29100);
    EXPECT_EQ(pistol.Resource, "pistol_88");
    EXPECT_EQ(pistol.DisplayName, "Romulan Hắc Vũ Trụ");
    EXPECT_EQ(pistol.Subtype, 5);
    EXPECT_TRUE(pistol.ChestOnly);
    EXPECT_EQ(pistol.Grade, 5);
    // 2600 + 2 * 100 + 600 = 3400, as 29101 leaves 2 when divided by 7.
    EXPECT_EQ(pistol.GoldPrice, 5 * 520 + 29101 % 7 * 100 + 600);
    EXPECT_EQ(shop.ShopItems[2].Resource, "smg_44");
}

} // namespace
} // namespace lumivex
