/*
 * Covers the rules that turn a weapon's name or path into a class, a subtype and the occupations
 * allowed to use it, and the model catalog built from mesh paths in the archives. The first tests
 * call free functions on plain strings and need no files. Those based on Catalogs put empty or
 * tiny meshes in place and then query the catalog. One test changes a global table of overrides
 * and has to empty it again.
 */
#include "catalog_fixture.h"
#include "content/catalogs/weapon_classes.h"

namespace lumivex {
namespace {

// A blank text gives the default smg_01. A path gives the folder that holds the mesh, in lower
// case. A suffix is cut off only if it is eight hexadecimal digits, so the one ending in g stays.
TEST(WeaponClasses, FolderTokens) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", "smg_01"},
        {"  ", "smg_01"},
        {"mesh/weapon/knives_47/rv1_lod0.mesh.cache", "knives_47"},
        {"\\Mesh\\Weapon\\SMG_02", "smg_02"},
        {"smg_03/rv1_lod0", "smg_03"},
        {"mesh/character/thirdperson/avatar/indie/wing/mesh_wing07_indie_lod0", "wing"},
        {"pistol_12_0a1b2c3d", "pistol_12"},
        {"a_0a1b2c3d", "a_0a1b2c3d"}, // too short to carry a suffix
        {"pistol_12_0a1b2c3g", "pistol_12_0a1b2c3g"},
    };
    for (const auto& [text, token] : cases) EXPECT_EQ(ExtractWeaponFolderToken(text), token) << text;
}

TEST(WeaponClasses, EveryClassIsKnownByItsNameAndByItsModels) {
    // Runs over the class numbers from 0, so the enumeration must have no gaps. A new class is
    // covered once the count includes it, and needs both a findable name and a matching "_01"
    // model.
    for (int number = 0; number < kWeaponClassCount; ++number) {
        const auto weapon = static_cast<WeaponClass>(number);
        const std::string name(TraitsOf(weapon).Name);
        EXPECT_EQ(FindWeaponClass(name), weapon) << name;
        EXPECT_EQ(ClassifyWeapon("mesh/weapon/" + name + "_01/rv1_lod0"), weapon) << name;
    }
}

TEST(WeaponClasses, KindsByName) {
    struct Case {
        std::string_view name;
        int subType;
        std::string_view className;
    };
    // Several names contain another class: "grenadelauncher" starts with "grenade", and "crossbow"
    // ends in "bow". The longer one has to win, also behind a prefix as in ichigoz1_crossbow.
    const Case cases[] = {
        {"grenadelauncher_51", 14, "grenadelauncher"},
        {"grenade_01", 10, "grenade"},
        {"crossbow_47", 16, "crossbow"},
        {"bow_47", 12, "bow"},
        {"yumi_01", 12, "bow"},
        {"ichigoz1_knives", 6, "knives"},
        {"ichigoz1_crossbow", 16, "crossbow"},
        {"stick_sh01", 6, "knives"},
        {"sniper_9", 2, "sniperrifle"},
        {"mesh/weapon/rpg_02/rv1_lod0", 11, "rpg"},
        {"smg_01", 1, "smg"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(ResolveWeaponSubTypeFromId(c.name), c.subType) << c.name;
        EXPECT_EQ(ResolveCanonicalWeaponClass(c.name, 0), c.className) << c.name;
    }
    // The name beats the subtype: "rocketman" is an rpg despite the 5. A name that says nothing
    // leaves it to the number, and without either the answer is smg.
    EXPECT_EQ(ResolveCanonicalWeaponClass("rocketman", 5), "rpg");
    EXPECT_EQ(ResolveCanonicalWeaponClass("nameless", 13), "shield");
    EXPECT_EQ(ResolveCanonicalWeaponClass("", 0), "smg");
}

TEST(WeaponClasses, WhoMayUseThem) {
    // One list for each occupation, in ascending order, because the loop below collects the
    // subtypes that way.
    const PerClass<std::vector<int>> allowed{
        {{1, 4, 10, 12}, {3, 10, 11, 13}, {2, 5, 6, 7, 10}, {10, 14, 15, 16}}};
    for (const Occupation occupation : kOccupations) {
        std::vector<int> usable;
        // Starts below zero and ends above the highest known subtype, 16, so that numbers in no
        // list, such as 8 and 9, are shown to be refused.
        for (int subType = -1; subType < 20; ++subType) {
            if (CanOccupationUseWeaponSubType(occupation, subType)) usable.push_back(subType);
        }
        EXPECT_EQ(usable, allowed[occupation]) << NumberOf(occupation);
    }
    EXPECT_TRUE(CanOccupationUseWeapon(Occupation{7}, "smg_01")); // an unknown class is the first
    // The rpg has subtype 11, which is in the second list and not in the first.
    EXPECT_FALSE(CanOccupationUseWeapon(Occupation{7}, "rpg_01"));
    EXPECT_EQ(ResolvePrimaryOccupationForWeapon("sprayer_01"), Occupation::Chemist);
    // Subtype 10 is in all four lists, so no single occupation is the primary one.
    EXPECT_EQ(ResolvePrimaryOccupationForWeapon("grenade_01"), Occupation::None);
}

TEST(WeaponClasses, SpecialWeapons) {
    // Weapon, occupation mask, expected answer. The mask matters for some names only: smg_44 is
    // special with -1 and 0 but not with 1, whereas smg_43 stays special with 1.
    const std::tuple<std::string_view, int, bool> cases[] = {
        {"smg_44", -1, true},   {"smg_44", 0, true},      {"smg_44", 1, false},      {"smg_43", 1, true},
        {"smg_45", -1, true},   {"smg_02", -1, false},    {"ichigoz1_smg", 4, true}, {"grenade_01", 4, true},
        {"knives_47", 4, true}, {"knives_sh03", 4, true}, {"", -1, false},
    };
    for (const auto& [weapon, mask, special] : cases)
        EXPECT_EQ(IsSpecialOrOtherWeapon(weapon, mask), special) << weapon << " " << mask;
    EXPECT_TRUE(IsMechanicalPetalGrenadeModel("mesh/weapon/GRENADE_91/rv1_lod0"));
    EXPECT_FALSE(IsMechanicalPetalGrenadeModel("grenade_01"));
}

TEST(WeaponClasses, DualWieldingBelongsToTheRules) {
    EXPECT_FALSE(IsDualWieldSingleMeshKnife("knives_20"));
    // The override is stored under the folder name and must also be found through a full mesh
    // path.
    HotfixDualWieldOverrides.set("knives_20", true);
    EXPECT_TRUE(IsDualWieldSingleMeshKnife("mesh/weapon/knives_20/rv1_lod0"));
    // The table is global, so an entry left behind would reach other tests and break the first
    // expectation here if it ran again.
    HotfixDualWieldOverrides.clear();
}

using ModelCatalogTest = Catalogs;

TEST_F(ModelCatalogTest, ListsEveryMeshOnce) {
    const std::string indie = "mesh/character/thirdperson/avatar/indie/";
    // Mixed case, to show that ids are lower case and that the bundle entry below, spelled
    // differently, replaces this one.
    Have("Mesh/Weapon/SMG_01/rv1_lod0.MESH.CACHE", 100);
    Have("mesh/scene/level1/scene.mesh.cache");
    Have("mesh/weapon/smg_02/rv1_lod0.mesh"); // without ".cache" it isn't listed
    Have(indie + "ring/mesh_ring05_indie_l_lod0.mesh.cache");
    Have(indie + "ring/mesh_ring05_indie_r_lod0.mesh.cache");
    Have(indie + "badge/mesh_badge08_lod0.mesh.cache");
    Have(indie + "wing/mesh_wing07_indie_lod0.mesh.cache");
    Have(indie + "pet/mesh_cat_lod0.mesh.cache");
    Have("mesh/character/thirdperson/boss/boss_01_01/mesh.mesh.cache");

    // A later bundle takes precedence.
    eng::ByteWriter bundle;
    const std::string_view name = "mesh/weapon/smg_01/rv1_lod0.mesh.cache";
    // Bundle layout: number of entries, then for each a 16-bit name length, the name, a 32-bit
    // data length and the data.
    bundle.add(std::uint32_t{1}).add(static_cast<std::uint16_t>(name.size())).add(name);
    bundle.add(std::uint32_t{5}).add(std::string_view("12345"));
    ASSERT_EQ(archives.MountRawVirtualBundleBytes(bundle.bytes(), "patch"), 1);
    models.BuildModelCatalog();

    // Ten files were added in all; smg_02 isn't listed and both smg_01 entries count as one.
    ASSERT_EQ(models.AllModels.size(), 8u);
    const auto weapon = std::find_if(models.AllModels.begin(), models.AllModels.end(),
                                     [](const auto& model) { return model.Category == "weapon"; });
    EXPECT_EQ(weapon->Id, "mesh/weapon/smg_01/rv1_lod0");
    EXPECT_EQ(weapon->Name, "smg_01/rv1_lod0");
    EXPECT_EQ(weapon->SubCategory, "smg");
    EXPECT_EQ(weapon->PdePath, name);
    // 5 bytes come from the bundle; the archive's own mesh has 100.
    EXPECT_EQ(weapon->SizeBytes, 5);
    // Sorting by id puts "mesh/weapon" after "mesh/character" and "mesh/scene".
    EXPECT_EQ(models.AllModels.back().Name, "smg_01/rv1_lod0"); // by id
    EXPECT_EQ(models.WingModels.size(), 1u);
    EXPECT_EQ(models.PetModels.size(), 1u);
    // The left and right mesh make one ring.
    EXPECT_EQ(models.RingResources, std::vector<std::string>{"ring05_indie"});
    EXPECT_EQ(models.BadgeResources, std::vector<std::string>{"badge08"});

    // Drops the bundle as well. Building again must then empty the lists instead of keeping old
    // models.
    archives.DisposePdeReaders();
    models.BuildModelCatalog();
    EXPECT_TRUE(models.AllModels.empty() && models.RingResources.empty());
}

TEST(ModelKinds, FollowFromTheId) {
    // Id, then the expected category, subcategory and name. The name is usually the last two parts
    // of the path, but the folder "_x" is left out of it. An id outside the known folders becomes
    // "other" and "misc".
    const std::tuple<std::string_view, std::string_view, std::string_view, std::string_view> cases[] = {
        {"mesh/scene/level1/scene", "scene", "level1", "level1/scene"},
        {"mesh/weapon/_x/y", "weapon", "_x", "y"},
        {"mesh/character/thirdperson/boss/boss_01_01/mesh", "boss", "boss_01_01", "boss_01_01/mesh"},
        {"mesh/character/thirdperson/avatar/basemodel/body01", "character", "basemodel", "body01"},
        {"mesh/character/x", "character", "avatar", "x"},
        {"lv1_x", "other", "misc", "/lv1_x"},
    };
    for (const auto& [id, category, subCategory, name] : cases) {
        std::string c, s, n;
        ClassifyModel(id, c, s, n);
        EXPECT_EQ(std::tie(c, s, n), std::tie(category, subCategory, name)) << id;
    }
}

TEST_F(ModelCatalogTest, WeaponMeshes) {
    HaveWeapon("smg_09");
    // A shield's mesh is named rvr1 instead of rv1, and here it lacks the ".cache" ending.
    Have("mesh/weapon/shield_02/rvr1_lod0.mesh");
    EXPECT_TRUE(models.HasValidWeaponMesh("smg_09"));
    EXPECT_FALSE(models.HasValidWeaponMesh("smg_10"));
    EXPECT_FALSE(models.HasValidWeaponMesh(""));
    // A mesh that exists wins over the subtype. Otherwise the path leads to the "_01" model of a
    // class: the one in the name for 0, the one of the number for 16, and smg for 8, which belongs
    // to no class. That model isn't checked itself, as none of those meshes was added.
    const std::tuple<std::string_view, int, std::string_view> cases[] = {
        {"smg_09", 5, "mesh/weapon/smg_09/rv1_lod0"},
        {"shield_02", 0, "mesh/weapon/shield_02/rvr1_lod0"},
        {"shield_03", 0, "mesh/weapon/shield_01/rvr1_lod0"},
        {"pistol_77", 0, "mesh/weapon/pistol_01/rv1_lod0"},
        {"pistol_77", 16, "mesh/weapon/crossbow_01/rv1_lod0"},
        {"pistol_77", 8, "mesh/weapon/smg_01/rv1_lod0"},
    };
    for (const auto& [weapon, fallback, id] : cases)
        EXPECT_EQ(models.ResolveVerifiedWeaponMeshPath(weapon, fallback), id) << weapon;
}

} // namespace
} // namespace lumivex
