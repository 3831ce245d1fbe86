#include "catalog_fixture.h"

namespace lumivex {
namespace {

/// The catalogs over the texts that come with the program.
class SampleTexts : public Catalogs {
protected:
    SampleTexts() {
        eng::files::setFolders(eng::files::dataFolder(), LUMIVEX_PACKAGE);
        for (const char* name : {"game_text_vi_vn", "avatar_cards", "authentic_item_grades", "shop_config",
                                 "weapon_mechanics", "wing_flight_profiles"})
            Configure(name, "");
    }
};

TEST_F(SampleTexts, FillTheCatalogs) {
    HaveWeapon("smg_09");
    HaveWeapon("sniperrifle_09");
    // Nobody may buy what mutants and the hero of an outbreak fight with.
    HaveWeapon("knives_sh03");
    HaveWeapon("stick_sh01");
    models.BuildModelCatalog();
    texts.LoadGameTexts();
    cards.LoadAvatarCards();
    ASSERT_EQ(cards.AvatarCards.size(), 19u);
    EXPECT_EQ(cards.AvatarCards[0]->DisplayName, "Hộ Vệ Sông Hồng");
    EXPECT_EQ(cards.AvatarCards.back()->DisplayName, "Bộ VIP Bác Học Điên");
    for (const AvatarCardRef& card : cards.AvatarCards) {
        EXPECT_GE(card->DressLayers.size(), 3u) << card->Sid;
        EXPECT_TRUE(card->Hair || card->Helmet) << card->Sid;
    }

    grades.LoadAuthenticItemGrades();
    shop.LoadShopCatalogFromConfig();
    ASSERT_EQ(shop.ShopItems.size(), 7u) << "two weapons, two rings and three badges";
    EXPECT_EQ(shop.ShopItems[0].DisplayName, "Tiểu Liên Mẫu 09");
    EXPECT_EQ(shop.ShopItems[1].DisplayName, "Mắt Ưng Trường Sơn");

    weapons.LoadWeaponMechanics();
    EXPECT_EQ(weapons.WeaponClassMechanics.size(), 13u);
    // The file gives the reload times that starter weapons have anyway.
    for (const auto& [name, spec] : weapons.WeaponClassMechanics) {
        if (name == "knives" || name == "shield") continue; // a file can't make them that quick
        EXPECT_NEAR(spec->ReloadSeconds, weapons.ResolveWeaponMech(name + "_01")->ReloadSeconds, 0.01f)
            << name;
    }
}

} // namespace
} // namespace lumivex
