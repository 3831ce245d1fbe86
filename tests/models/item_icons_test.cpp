/*
 * Checks which picture stands for an item, weapon, pet, rank or class, and that missing pictures
 * are replaced in a fixed way. The tests mount small images of different widths and ask the
 * resolvers for a sprite, so its width tells which file was chosen. Two further tests go beyond
 * looking up files: weapons without an icon are rendered from their mesh into a sprite, and the
 * rank throne gets a texture composed from an image and a mask. Both also check that the result is
 * made once and then shared.
 */
#include "models/item_icons.h"

#include "content/sprites/sprite_library.h"
#include "engine/display.h"
#include "engine/log.h"
#include "models/material_factory.h"
#include "models/model_factory.h"
#include "models/rank_throne.h"
#include "progression/items/quick_item_catalog.h"
#include "tests/models/model_stage.h"
#include "tests/support/stage.h"

namespace lumivex {
namespace {

using sample::MeshPiece;

class Icons : public OwnModels {
protected:
    /// Each image is identified by its width.
    static void Add(const std::string& path, int width) {
        Bitmap(path, eng::Bitmap(width, 4, {255, 255, 255, 255}));
    }
    // Returns 0 for a null sprite, which no mounted image has as its width, so "nothing found" can
    // stand in the same tables.
    static int WidthOf(const eng::Ref<eng::Sprite>& sprite) {
        return sprite ? static_cast<int>(sprite->rect().width) : 0;
    }
};

TEST_F(Icons, AreFoundUnderTheNamesThatItemsCarry) {
    const std::string lobby = "ui/skinf/lobby/";
    Add(lobby + "baoxiang_jin.tga", 5);
    Add(lobby + "ring05_indie.tga", 6);
    Add(lobby + "piece_wing07.tga", 7);
    Add(lobby + "gem_01.tga", 8);
    Add(lobby + "grenade_92.tga", 9);
    Add(lobby + "cure.tga", 10);
    Add("ui/avatarui/itemicons/smg_05.tga", 11);
    Add("ui/ingamef/weapon_ammo_icon/pistol_12.tga", 12);
    Add(lobby + "smg_01.tga", 13);
    Add(lobby + "rpg_01.tga", 14);
    Add(lobby + "cat05.tga", 15);
    Add("ui/skinf/skin_pet_icon01.tga", 16);
    struct Case {
        eng::Ref<eng::Sprite> (*resolve)(std::string_view);
        const char* name;
        int width;
    };
    // An empty or unknown item falls back to the chest. Other names are reduced first: folders,
    // endings, lod and hash suffixes and capitals do not count, so "MESH_Ring_05_lod0" finds
    // ring05 and "pistol_12_0a1b2c3d" finds pistol_12. An unknown weapon takes the first icon of
    // its own class, so rpg_77 gives rpg_01, and smg_01 serves when there is no name. Pets have a
    // fallback of their own.
    for (const Case& c : {Case{&ResolveItemIconSprite, "", 5},
                          {&ResolveItemIconSprite, "never_seen", 5},
                          {&ResolveItemIconSprite, "mesh/indie/ring/ring05_indie.mesh.cache", 6},
                          {&ResolveItemIconSprite, "MESH_Ring_05_lod0", 6},
                          {&ResolveItemIconSprite, "wing07_indie", 7},
                          {&ResolveItemIconSprite, "item_gem_blue", 8},
                          {&ResolveItemIconSprite, "tactical_smoke_bomb", 9},
                          {&ResolveItemIconSprite, "small_bandage", 10},
                          {&ResolveItemIconSprite, "mesh/weapon/smg_05/rv1_lod0.mesh", 11},
                          {&ResolveItemIconSprite, "pistol_12_0a1b2c3d", 12},
                          {&ResolveWeaponIconSprite, "", 13},
                          {&ResolveWeaponIconSprite, "Mesh/Weapon/SMG_05/rv1_lod0.mesh", 11},
                          {&ResolveWeaponIconSprite, "smg_77", 13},
                          {&ResolveWeaponIconSprite, "rpg_77", 14},
                          {&ResolvePetIconSprite, "mesh/pet/cat/mesh", 15},
                          {&ResolvePetIconSprite, " ", 16},
                          {&ResolvePetIconSprite, "dragon", 16}}) {
        EXPECT_EQ(WidthOf(c.resolve(c.name)), c.width) << c.name;
    }
    const auto ofBattleItem = [](const char* id) {
        return WidthOf(ResolveIconSprite(*FindBattleQuickItemDef(id)));
    };
    EXPECT_EQ(ofBattleItem("tactical_smoke_bomb"), 9);
    EXPECT_EQ(ofBattleItem("bandage_02"), 10); // no icon of its own
}

// Both loops walk the list in the same order, so the widths count up alike. If two items shared a
// path, one image would stand for both and one of the widths would be wrong.
TEST_F(Icons, EveryBattleItemHasItsOwn) {
    constexpr int kFirstWidth = 5;
    int width = kFirstWidth;
    for (const BattleQuickItemDef& item : AllBattleQuickItems) Add(std::string(item.IconPath), width++);
    width = kFirstWidth;
    for (const BattleQuickItemDef& item : AllBattleQuickItems) {
        EXPECT_EQ(WidthOf(ResolveIconSprite(item)), width) << item.Id;
        // The width moves on here, once per item, after both lookups have been compared with the
        // same value.
        EXPECT_EQ(WidthOf(ResolveItemIconSprite(item.Id)), width++) << item.Id;
    }
}

TEST_F(Icons, AMissingOneIsLoggedOnce) {
    const eng::LogCapture log;
    for (int i = 0; i < 2; ++i) ResolveItemIconSprite("never_seen");
    EXPECT_TRUE(log.contains("never_seen"));
    // The first and the last occurrence are at the same place exactly when there is one. The check
    // before it is needed, because two failed searches would be equal as well.
    EXPECT_EQ(log.text().find("never_seen"), log.text().rfind("never_seen"));
}

// Numbers outside the range go to the nearest or the first picture instead of to a missing file:
// occupation 7 shows the first badge, grade 0 uses background 02 and grade 9 uses 05. Enhancement
// 25 uses the picture for 20, and level 0 has no badge at all.
TEST_F(Icons, BadgesStayInTheirRange) {
    Add("ui/skinf/skin_common_icon01.tga", 5);
    Add("ui/skinf/skin_common_icon04.tga", 6);
    Add("ui/skinf/skin_zhiye02_icon.tga", 7);
    Add("ui/skinf/skin_tooltips_level20.tga", 8);
    Add("ui/skinf/skin_enhancelv_02.tga", 9);
    Add("ui/skinf/skin_common_weapon_bg02.tga", 10);
    Add("ui/skinf/skin_common_weapon_bg05.tga", 11);
    EXPECT_EQ(WidthOf(LoadOfficialClassBadgeSprite(Occupation{7})), 5);
    EXPECT_EQ(WidthOf(LoadOfficialClassBadgeSprite(Occupation::Chemist)), 6);
    EXPECT_EQ(WidthOf(LoadOfficialClassPortraitSprite(Occupation{7})), 7);
    struct Case {
        eng::Ref<eng::Sprite> (*load)(int);
        int number, width;
    };
    for (const Case& c : {Case{&LoadWeaponEnhanceLevelBadge, 25, 8},
                          {&LoadWeaponEnhanceLevelBadge, 12, 9},
                          {&LoadWeaponEnhanceLevelBadge, 0, 0},
                          {&LoadItemGradeSlotBgSprite, 0, 10},
                          {&LoadItemGradeSlotBgSprite, 9, 11}}) {
        EXPECT_EQ(WidthOf(c.load(c.number)), c.width) << c.number;
    }
}

TEST_F(Icons, WeaponsWithoutAnIconAreRenderedSeparately) {
    // A long thin bar along the given axis. One weapon lies along z and the other stands along y,
    // so their pictures are bright in different places.
    const auto bar = [](const glm::vec3& size) {
        return sample::MeshFile{{MeshPiece{sample::Box(size, 0.01f), "", "w_cartoon"}}, {}};
    };
    Mesh("mesh/weapon/smg_05/rv1_lod0", bar({0.1f, 0.1f, 0.9f}));
    Mesh("mesh/weapon/smg_06/rv1_lod0", bar({0.1f, 0.9f, 0.1f}));
    const std::size_t objects = eng::rootObjects().size();
    // A target other than null is active during the rendering, so that putting the old one back
    // can be told apart from merely resetting it.
    const auto target = eng::RenderTarget::create({});
    eng::setActiveTarget(target);
    const auto lying = ResolveWeaponIconSprite("smg_05"), standing = ResolveWeaponIconSprite("smg_06");
    ASSERT_TRUE(lying && standing);
    EXPECT_EQ(eng::activeTarget(), target);
    eng::setActiveTarget(nullptr);
    EXPECT_EQ(eng::rootObjects().size(), objects) << "the stage is empty again";
    EXPECT_EQ(ResolveWeaponIconSprite("smg_05"), lying) << "drawn once";
    EXPECT_EQ(lying->rect(), eng::Rect(0, 0, 160, 112));

    // Shown as the interface would; the second shows nothing of the first.
    const auto show = [](const eng::Ref<eng::Sprite>& sprite) {
        // The quad has the proportions of the 160 by 112 thumbnail, so the picture is not
        // distorted.
        const auto quad = stage::thing(eng::shapeMesh(eng::Shape::Quad),
                                       stage::material("Lumivex/UnlitTexture", {}, sprite->texture()), {},
                                       {1.6f, 1.12f, 1});
        eng::Camera& eye = Look({0, 0, -2}, {});
        eye.background = {0, 0, 0, 1};
        const eng::Bitmap seen = frame("thumbnail");
        // Two points off the centre: the first is covered by the lying bar and the second by the
        // standing one.
        const std::array<int, 2> light{stage::brightness(stage::at(seen, eye, {0.25f, 0, 0})),
                                       stage::brightness(stage::at(seen, eye, {0, 0.25f, 0}))};
        // Removed at once, or the next call would still see this quad in front of the camera.
        eng::destroyNow(quad.get());
        return light;
    };
    EXPECT_GT(show(lying)[0], 60);
    EXPECT_GT(show(standing)[1], 60);
    // The place that the lying bar lit has to be dark in the standing one's picture, which shows
    // that the first rendering did not leak into the second.
    EXPECT_LT(show(standing)[0], 10);
    EXPECT_FALSE(RenderOffscreenWeaponThumbnailSprite(""));
}

TEST_F(Icons, ThroneTakesTheColourOfItsRank) {
    // Nothing has been mounted yet, so there is no throne to build and the result is null.
    EXPECT_FALSE(InstantiateRankThrone(5));
    for (const auto& [tier, bracket] : {std::pair{-1, 0}, {3, 0}, {4, 1}, {11, 2}, {12, 3}})
        EXPECT_EQ(ThroneBracket(tier), bracket);
    // The right half of the mask is red and the left half black. The composed image is much larger
    // than its inputs, and the pixels at x = 100 and x = 900 are taken from the untinted and the
    // tinted side.
    eng::Bitmap mask(16, 16, {0, 0, 0, 255});
    for (int y = 0; y < 16; ++y) {
        for (int x = 8; x < 16; ++x) mask.at(x, y) = {255, 0, 0, 255};
    }
    const eng::Bitmap gray(8, 8, {128, 128, 128, 255});
    Bitmap("mesh/prop/gaddi/tex_gaddi_d.dds", gray);
    Bitmap("mesh/prop/gaddi/tex_gaddi_m.dds", mask);
    Mesh("mesh/prop/gaddi/gaddi", {{MeshPiece{sample::Box({1, 1, 1}, 0.05f), "", "w_cartoon"}}, {}});
    const eng::Bitmap gold = ComposeThroneImage(gray, mask, 2);
    const eng::Pixel plain = gold.at(100, 500), tinted = gold.at(900, 500);
    // 0.502 x (0.14 x 0.502 + 0.94), and mixed with the shaded gold by 0.5525.
    EXPECT_TRUE(stage::near(plain, {129, 129, 129, 255}, 1));
    EXPECT_TRUE(stage::near(tinted, {173, 157, 90, 255}, 2));

    Bitmap("vfx/textures/vfx_glow.dds", GetSoftRadialVfxTexture()->bitmap());
    Bitmap("vfx/textures/vfx_ringglow.dds", GetSoftRadialVfxTexture()->bitmap());
    const auto throne = InstantiateRankThrone(9);
    ASSERT_TRUE(throne);
    const auto texture = throne->get<eng::MeshRenderer>()->material()->mainTexture();
    EXPECT_EQ(texture->name(), "tex_gaddi_hd_b2");
    // Ranks 9 and 10 fall into the same bracket, 2, so they have to share one composed texture
    // instead of making it twice.
    const auto second = InstantiateRankThrone(10);
    EXPECT_EQ(second->get<eng::MeshRenderer>()->material()->mainTexture(), texture);
    eng::destroyNow(second.get());
    const auto ring = throne->findInSubtree("ThroneGoldRuneRing"),
               orbit = throne->findInSubtree("ThroneStarOrbsOrbit");
    ASSERT_TRUE(ring && orbit);
    const auto before = orbit->rotation();
    eng::runFrame();
    // The orbs turn 22 degrees a second, which is about 0.37 degrees in a frame of 1/60 s.
    EXPECT_NEAR(eng::angleBetween(before, orbit->rotation()), 22 / 60.0f, 0.01f);
}

} // namespace
} // namespace lumivex
