/*
 * Checks how internal ids become Vietnamese names, first with the free functions that reduce a
 * path or id to a key and look it up in built-in tables, then with the texts object, which also
 * consults configured texts, shop records and the model catalog. The fixture supplies empty
 * catalogs that each test fills before it asks. Where several sources know a name, the tables of
 * cases fix which one wins and what is returned when none does.
 */
#include "catalog_fixture.h"
#include "content/catalogs/item_names.h"

namespace lumivex {
namespace {

// The token is "wing" and the number after it in lower case, with an underscore between them
// dropped. A folder called just "wing" has no number and is passed over, so
// "indie\wing\wing_20\mesh" gives "wing20".
TEST(ItemNames, WingTokens) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"mesh/character/thirdperson/avatar/indie/wing/mesh_wing_07_indie_lod0.mesh.cache", "wing07"},
        {" Wing19 ", "wing19"},
        {"indie\\wing\\wing_20\\mesh", "wing20"},
        {"wing24_indie", "wing24"},
        {"", ""},
    };
    for (const auto& [text, token] : cases) EXPECT_EQ(ExtractWingToken(text), token) << text;
}

// A numbered ring becomes "ringNN_indie" whatever folder, side, level or file ending surrounds it.
// Text without a number, such as "ring_of_fire", is returned as it is, and blanks give an empty
// key.
TEST(ItemNames, RingKeys) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"ring05", "ring05_indie"},
        {"Ring05_Indie", "ring05_indie"},
        {"mesh/character/thirdperson/avatar/indie/ring/mesh_ring05_indie_l_lod0.mesh.cache", "ring05_indie"},
        {"ui\\ring12.TGA", "ring12_indie"},
        {"ring_of_fire", "ring_of_fire"},
        {"  ", ""},
    };
    for (const auto& [text, key] : cases) EXPECT_EQ(NormalizeCanonicalRingKey(text), key) << text;
}

TEST(ItemNames, BuiltInNames) {
    EXPECT_EQ(TryResolveSpecialWeaponVietnameseName("mesh/weapon/smg_51/rv1_lod0"), "Tiểu Liên M5 Quân Dụng");
    EXPECT_EQ(TryResolveSpecialWeaponVietnameseName("smg_02"), std::nullopt);
    EXPECT_EQ(TryResolveCanonicalRingVietnameseName("ring08"), "Nhẫn Vàng");
    EXPECT_EQ(TryResolveCanonicalRingVietnameseName("ring8"), std::nullopt); // the table has two digits
    EXPECT_EQ(TryResolveCanonicalWingVietnameseName("WING_46"), "Ván Lướt Sóng Hải Vương");
    EXPECT_EQ(TryResolveCanonicalWingVietnameseName("wing06"), std::nullopt);

    // A short name that is present wins over the id, so "cat" with "dragon" is named after the
    // dragon. A word the table lacks is capitalised behind the general pet title, and with nothing
    // to go by the title ends in "3D".
    const std::tuple<std::optional<std::string_view>, std::optional<std::string_view>, std::string_view>
        pets[] = {
            {"mesh/character/thirdperson/avatar/indie/pet/mesh_cat_lod0", std::nullopt, "Thú Cưng Mèo Con"},
            {"cat", "dragon", "Thú Cưng Tiểu Hỏa Long"},
            {"unicorn", std::nullopt, "Thú Cưng Unicorn"},
            {"cat", "", "Thú Cưng 3D"}, // an empty short name is one
            {std::nullopt, std::nullopt, "Thú Cưng 3D"},
        };
    for (const auto& [id, shortName, name] : pets)
        EXPECT_EQ(TryResolveCanonicalPetVietnameseName(id, shortName), name);
}

// The built-in name beats the configured one for wing07. Otherwise the prefix picks a general
// title and the rest is appended in upper case; a text id or Chinese text isn't accepted as a
// name. With no known prefix the configured name is used, or else the resource itself in upper
// case.
TEST(ItemNames, TitlesFromResources) {
    const std::tuple<std::string_view, std::string_view, std::string_view> cases[] = {
        {"wing07", "configured", "Tiểu Hoàng Kim Dực"},
        {"wing99_indie", "", "Cánh Huyền Vũ WING99"},
        {"ring99", "id_ring", "Nhẫn Chiến Thuật RING99"},
        {"baoxiang_gold", "", "Bảo Rương GOLD"},
        {"yaoshi_gold", "黄金钥匙", "Chìa Khóa Rương GOLD"},
        {"badge08", "", "Huy Hiệu Vinh Quang BADGE08"},
        {"bengdai", "Băng Y Tế", "Băng Y Tế"},
        {"bengdai", "", "BENGDAI"},
    };
    for (const auto& [res, disp, title] : cases) EXPECT_EQ(FriendlyItemTitle(res, disp), title) << res;
}

using GameTextsTest = Catalogs;

// Both files feed one table that ignores case, and the later file wins: "a" is "first" and then
// "second". Nested pairs count as well. A value that is empty, Chinese or itself an id is treated
// as no translation.
TEST_F(GameTextsTest, TranslatesOnlyWhatIsText) {
    Configure("game_text_id_to_text",
              R"({"a": "first", "b": "kept", "nested": {"c": "  spaced  "}, "n": 5})");
    Configure("game_text_vi_vn",
              R"({"A": "second", "id1": "id_other", "zh": "狙击枪", "e": "", "q": "\"x\""})");
    texts.LoadGameTexts();
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"a", "second"}, {"b", "kept"}, {"c", "  spaced  "}, {"q", "\"x\""}, {"id1", "-"},
        {"zh", "-"},     {"e", "-"},    {"missing", "-"},    {"", "-"},
    };
    for (const auto& [key, text] : cases) EXPECT_EQ(texts.Translate(key, "-"), text) << key;
    // Without a fallback the key comes back, so a missing text stays visible; an explicit empty
    // fallback is respected.
    EXPECT_EQ(texts.Translate("missing"), "missing");
    EXPECT_EQ(texts.Translate("missing", ""), "");
    EXPECT_EQ(texts.Translate(""), "");
}

// A text under "id_datalist_" plus the weapon id comes first. Failing that, the title is put
// together from the kind of weapon, the class and the number, and an unknown kind gets the general
// word for weapon.
TEST_F(GameTextsTest, WeaponTitles) {
    texts.VietnameseTexts.set("id_datalist_smg_07", "Tiểu Liên Bảy");
    EXPECT_EQ(texts.FriendlyWeaponTitleVi("smg_07", 1), "Tiểu Liên Bảy");
    EXPECT_EQ(texts.FriendlyWeaponTitleVi("smg_08", 1), "Tiểu Liên (Hộ Vệ) 08");
    EXPECT_EQ(texts.FriendlyWeaponTitleVi("cannon", 40), "Vũ Khí CANNON");
}

TEST_F(GameTextsTest, WingMeshes) {
    const std::string folder = "mesh/character/thirdperson/avatar/indie/wing/";
    Have(folder + "mesh_wing_07_indie_lod0.mesh.cache");
    models.BuildModelCatalog();
    // Added after the catalog was built and stored under another ending, yet it is still found.
    // Wing 09 has no file at all and gets the usual path made up from its token.
    Have(folder + "mesh_wing08_lod0.mesh");
    EXPECT_EQ(texts.ResolveVerifiedWingMeshId("WING07"), folder + "mesh_wing_07_indie_lod0");
    EXPECT_EQ(texts.ResolveVerifiedWingMeshId("wing08"), folder + "mesh_wing08_lod0");
    EXPECT_EQ(texts.ResolveVerifiedWingMeshId("wing09"), folder + "mesh_wing09_indie_lod0");
    EXPECT_EQ(texts.ResolveVerifiedWingMeshId(" "), "");
}

TEST_F(GameTextsTest, ItemsByResource) {
    const auto add = [&](int type, ShopItemKind tab, std::string resource, std::string name) {
        ShopItemRecord record;
        record.Type = type;
        record.ShopTab = tab;
        record.Resource = std::move(resource);
        record.DisplayName = std::move(name);
        shop.ShopItems.push_back(record);
    };
    add(2, ShopItemKind::Ring, "ring07_indie", "Nhẫn Cửa Hàng");
    // This record matches smg_09 but has no name, so the search has to go on to the next one.
    add(2, ShopItemKind::Weapon, "SMG_09", "");
    add(2, ShopItemKind::Weapon, "smg_09", "Súng Cửa Hàng");
    add(3, ShopItemKind::Badge, "badge08", "Huy Hiệu Cửa Hàng");
    texts.RingDisplayOverrides.set("ring08_indie", "Nhẫn Mới");
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"ring07", "Nhẫn Cửa Hàng"},
        {"mesh_ring08_l_lod0", "Nhẫn Mới"},
        {"ring01", "Nhẫn Lam"},
        {"wing07", "Tiểu Hoàng Kim Dực"},
        {"mesh\\weapon\\smg_09\\rv1_lod0", "Súng Cửa Hàng"},
        {"smg_88", "Cú Đấm Hắc Vũ Trụ"},
        {"badge08", "Huy Hiệu Cửa Hàng"},
        {"smg_10", "-"},
        {"", "-"},
    };
    // Shop records and overrides come before the built-in names: ring07 is found in the shop,
    // ring08 in the overrides and ring01 in the table. Paths are first cut down to the id, and an
    // unknown weapon such as smg_10 yields the fallback.
    for (const auto& [resource, name] : cases)
        EXPECT_EQ(texts.ResolveShopItemDisplayByResource(resource, "-"), name) << resource;
}

} // namespace
} // namespace lumivex
