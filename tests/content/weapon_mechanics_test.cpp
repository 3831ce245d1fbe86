/*
 * Checks how configuration text turns into weapon records and wing flight records, and how lookups
 * fall back when a name has no record of its own. The tests driven by JSON put it in place with
 * Configure, call the matching Load method and then read the catalogs' maps, so Configure has to
 * come before its load. Much of the input is out of range, of the wrong type or left out, and the
 * expected numbers show the limit or default that takes over. The wing tests go on to resolve a
 * wing into a flight record tuned by its battle force.
 */
#include "catalog_fixture.h"

#include <cmath>

namespace lumivex {
namespace {

class WeaponMechanicsTest : public Catalogs {
protected:
    // Dereferences the lookup without a check, so a key that may have no record has to be tested
    // with contains instead. It returns the stored record and not a copy, which lets a test
    // compare addresses.
    const WeaponMechSpec& Item(std::string_view key) const { return *weapons.WeaponItemMechanics.get(key); }
};

TEST_F(WeaponMechanicsTest, ClassesOfTheFile) {
    Configure("weapon_mechanics", R"({"classes": {
        "rpg": {"dmg": 5, "rate": 12, "reload": 2, "mag": 0.4, "crit": 3, "critDmg": 1, "range": 1},
        "bow": {"rate": 9.5, "reload": 0.1, "mag": 2.5},
        "Shotgun": {"mag": 3.5, "spread": -4},
        "smg": {"dmg": "300", "rate": 0, "mag": 1e30},
        "knives": 5}})");
    weapons.LoadWeaponMechanics();
    const auto& classes = weapons.WeaponClassMechanics;
    // The knives entry is a plain number instead of an object and is skipped, which leaves four of
    // the five classes.
    ASSERT_EQ(classes.size(), 4u);
    // Keys match without regard to case in both directions: "RPG" finds rpg here, and "shotgun"
    // finds Shotgun below.
    const WeaponMechSpec& rpg = *classes.get("RPG");
    EXPECT_FLOAT_EQ(rpg.FireRate, 1 / 1.9f);
    EXPECT_FLOAT_EQ(rpg.ReloadSeconds, 2.48f);
    EXPECT_EQ(rpg.Magazine, 1);
    // The configured 5 is lifted to a floor of 15. The critical chance of 3 is cut to 1, while the
    // multiplier of 1 and the range of 1 are lifted to 1.2 and 3.
    EXPECT_EQ(rpg.Damage, 15);
    EXPECT_EQ(rpg.CritChance, 1);
    EXPECT_FLOAT_EQ(rpg.CritMultiplier, 1.2f);
    EXPECT_EQ(rpg.Range, 3);
    EXPECT_FLOAT_EQ(classes.get("bow")->FireRate, 1 / 0.88f);
    EXPECT_FLOAT_EQ(classes.get("bow")->ReloadSeconds, 1.08f);
    // Magazines round a half to the even neighbour: 2.5 becomes 2, while the shotgun's 3.5 becomes
    // 4. The rpg's 0.4 would round to 0 and is kept at 1.
    EXPECT_EQ(classes.get("bow")->Magazine, 2);
    EXPECT_EQ(classes.get("shotgun")->Magazine, 4);
    EXPECT_EQ(classes.get("shotgun")->ShootBulletCount, 8);
    EXPECT_EQ(classes.get("shotgun")->SpreadDeg, 0);
    EXPECT_EQ(classes.get("smg")->Damage, 300);
    EXPECT_FLOAT_EQ(classes.get("smg")->FireRate, 0.25f);
    EXPECT_EQ(classes.get("smg")->Magazine, 30); // no int holds it
}

TEST_F(WeaponMechanicsTest, TooltipsOfTheShop) {
    Configure("weapon_mechanics",
              R"({"items": {"smg_20": {"dmg": 50}, "smg_21": {"dmg": 60}, "wing_boost": {}}})");
    Configure("shop_config", R"({"shop":{"categories":{"a":{"items":[
        {"resource":" SMG_20 ","type":2,"subtype":1,"tip":{"output":[null,"x",200],"fireSpeed":0.1,"ammoOneClip":1.5,
         "coolDown":2,"distance":1000}},
        {"resource":"mesh/weapon/bow_20/rv1_lod0","type":2,"subtype":12,"tip":{"output":90,"coolDown":0.5}},
        {"resource":"rpg_20","type":2,"subtype":11,"tip":{"output":90}},
        {"resource":"knives_20","type":2,"subtype":6,"tip":{"output":9,"shootBulletCount":0,"criticalDamage":1.15}},
        {"resource":"smg_22","type":2,"subtype":1,"tip":{"output":1}},
        {"resource":"smg_23","type":2,"subtype":100,"tip":{"output":90}},
        {"resource":"wing_31_indie","tip":{"battleForce":199.5}}, {"resource":"piece_wing32","tip":{"battleForce":9}}
        ]}}}})");
    weapons.LoadWeaponMechanics();
    // The tooltip wins over the configured 50. Its output is a list, in which null and "x" are
    // passed over until the first number, 200. The resource's spaces and capitals don't keep it
    // from the key.
    EXPECT_EQ(Item("smg_20").Damage, 200);
    // A fireSpeed of 0.1 is an interval whose reciprocal would be 10, so 9.5 is a ceiling.
    EXPECT_FLOAT_EQ(Item("smg_20").FireRate, 9.5f);
    EXPECT_EQ(Item("smg_20").Magazine, 2);
    EXPECT_FLOAT_EQ(Item("smg_20").ReloadSeconds, 1.8f);
    EXPECT_FLOAT_EQ(Item("smg_20").Range, 110);
    // No tooltip names smg_21, so its configured damage stands.
    EXPECT_EQ(Item("smg_21").Damage, 60);
    EXPECT_FALSE(weapons.WeaponItemMechanics.contains("wing_boost"));
    // Here coolDown ends up in the firing rate, while for smg_20 it ended up in the reload time.
    // The rate of 4/3 means an interval of 0.75, longer than the 0.5 in the tooltip.
    EXPECT_FLOAT_EQ(Item("bow_20").FireRate, 1.3333334f);
    EXPECT_EQ(&Item("bow_20"), &Item("mesh/weapon/bow_20/rv1_lod0")); // one record under both names
    EXPECT_FLOAT_EQ(Item("rpg_20").FireRate, 1 / 1.75f);
    EXPECT_FLOAT_EQ(Item("rpg_20").ReloadSeconds, 2.28f);
    EXPECT_EQ(Item("knives_20").Magazine, 99);
    EXPECT_EQ(Item("knives_20").Damage, 15);
    EXPECT_EQ(Item("knives_20").ShootBulletCount, 1);
    EXPECT_FLOAT_EQ(Item("knives_20").CritMultiplier, 1.2f);
    // An output of 1 or a subtype of 100 gives no record at all, unlike the knives' output of 9,
    // which is only lifted to 15.
    EXPECT_FALSE(weapons.WeaponItemMechanics.contains("smg_22"));
    EXPECT_FALSE(weapons.WeaponItemMechanics.contains("smg_23"));
    // The key is cut down from wing_31_indie to wing31, and 199.5 rounds to 200. The piece_wing32
    // entry leaves nothing, so the size stays 1.
    EXPECT_EQ(wings.WingTokenBattleForce.get("wing31"), 200);
    EXPECT_EQ(wings.WingTokenBattleForce.size(), 1u);
}

TEST_F(WeaponMechanicsTest, EveryShopWeaponHasSome) {
    for (const auto& [resource, grade] :
         {std::pair("smg_77", 5), std::pair("knives_88", 5), std::pair("sniperrifle_3", 2)}) {
        // These records go straight into the shop list with no tooltip or configured stats, so the
        // load has to derive the numbers from the resource name and the grade.
        ShopItemRecord record;
        record.ShopTab = ShopItemKind::Weapon;
        record.Resource = resource;
        record.Grade = grade;
        shop.ShopItems.push_back(record);
    }
    weapons.LoadWeaponMechanics();
    EXPECT_EQ(Item("smg_77").Damage, 230); // 180 * 1.28 = 230.4
    EXPECT_FLOAT_EQ(Item("smg_77").CritChance, 0.1f);
    EXPECT_EQ(Item("smg_77").Magazine, 35);
    EXPECT_EQ(Item("sniperrifle_3").Damage, 600);
    EXPECT_EQ(Item("knives_88").Damage, 647);
    EXPECT_EQ(Item("stick_sh01").Damage, 1345); // the only one above its cap
    EXPECT_EQ(Item("smg_01").Damage, 180);
}

TEST_F(WeaponMechanicsTest, DamagesStayWithinTheirSubtype) {
    // Each row holds a subtype, its cap and its event figure. The event figure is the cap plus 5%,
    // with halves rounded to even: 1010 * 1.05 = 1060.5 gives 1060, and 650 * 1.05 = 682.5 gives
    // 682.
    const std::tuple<int, int, int> cases[] = {
        {0, 384, 403},  {1, 384, 403},  {2, 1010, 1060}, {3, 283, 297},    {4, 113, 119},  {5, 365, 383},
        {6, 616, 647},  {9, 384, 403},  {10, 920, 966},  {11, 1105, 1160}, {12, 676, 710}, {13, 567, 595},
        {14, 745, 782}, {15, 291, 306}, {16, 650, 682},  {17, 384, 403},
    };
    for (const auto& [subType, cap, event] : cases) {
        EXPECT_EQ(GetMaxOriginalPcBaseDamageForSubtype(subType), cap);
        EXPECT_EQ(GetEventChestPlus5BaseDamageForSubtype(subType), event);
    }
    Configure("weapon_mechanics",
              R"({"items": {"sniperrifle_77": {"dmg": 1500}, "pistol_62": {"dmg": 20}}})");
    weapons.LoadWeaponMechanics();
    // 1500 is cut to the cap of subtype 2. The pistol goes the other way, from 20 up to 383, the
    // event figure of subtype 5.
    EXPECT_EQ(Item("sniperrifle_77").Damage, 1010);
    EXPECT_EQ(Item("pistol_62").Damage, 383);
}

TEST_F(WeaponMechanicsTest, LookUpNeverFails) {
    // Nothing has been loaded yet, and the lookup still returns a usable smg record.
    EXPECT_EQ(weapons.ResolveWeaponMech("")->ClassName, "smg");
    EXPECT_EQ(weapons.ResolveWeaponMech("")->Damage, 220);
    Configure("weapon_mechanics",
              R"({"classes": {"knives": {}, "bow": {}, "grenade": {}, "smg": {"dmg": 99}}})");
    weapons.LoadWeaponMechanics();
    // The expected pointers are fetched after the load because the comparison below is by
    // identity: a path, a mesh name or a class word has to lead to the very record in the map, not
    // to an equal copy.
    const std::pair<std::string_view, std::shared_ptr<WeaponMechSpec>> cases[] = {
        {"mesh\\weapon\\SMG_51\\rv1_lod0", weapons.WeaponItemMechanics.get("smg_51")},
        {"props/smg_51_1_lod0.mesh", weapons.WeaponItemMechanics.get("smg_51")},
        {"katana_01", weapons.WeaponClassMechanics.get("knives")},
        {"yumi_01", weapons.WeaponClassMechanics.get("bow")},
        {"grenadelauncher_99", weapons.WeaponClassMechanics.get("grenade")}, // the longer word has no record
        {"unheard_of", weapons.WeaponClassMechanics.get("smg")},
    };
    for (const auto& [weapon, spec] : cases) EXPECT_EQ(weapons.ResolveWeaponMech(weapon), spec) << weapon;
}

using WingCatalogTest = Catalogs;

TEST_F(WingCatalogTest, ReadsProfiles) {
    Configure("wing_flight_profiles", R"({"profiles": {
        "plain": {"rise": {"height": 3, "time": 0.6}},
        "short": {"rise": {"height": 0.5, "time": 0.01}},
        "push": {"rise": {"v0": [3, 1], "a0": [0, 2]}, "glideToFlight": {"glideSpeed": 1, "flightSpeed": 10, "duration": 5},
                 "fly": {"v0": [99]}},
        "takeoff-only": {"fly": {"time": 0.3}, "cooldown": "7"},
        "broken": {"rise": {"v0": ["nan", 1e300]}},
        "board-x": {"fly": {"v0": [20], "aa": [-1], "time": 1}, "flyAnimation": "fly04"}},
        "wings": {"wing01": "push", "wing02": null}})");
    wings.LoadWingFlightProfiles();
    const auto profile = [&](std::string_view name) { return *wings.WingFlightProfiles.find(name); };
    // The start speed must cover the height against a fall of 16.9 within the time: (h + 16.9 * t
    // * t / 2) / t, which for 3 m in 0.6 s is about 10.07.
    EXPECT_NEAR(profile("plain").RiseV0Y, (3 + 16.9 * 0.18) / 0.6, 1e-4);
    EXPECT_FLOAT_EQ(profile("plain").RiseA0Y, -16.9f);
    EXPECT_FLOAT_EQ(profile("short").RiseTime, 0.08f);
    // The speed is worked out with a time of at least 0.1, although RiseTime itself goes down to
    // 0.08: (0.5 + 16.9 * 0.005) / 0.1 = 5.845, then lifted to 6.
    EXPECT_NEAR(profile("short").RiseV0Y, 6, 1e-4); // 5.845 is too slow
    EXPECT_FLOAT_EQ(profile("push").RiseV0X, 3);
    EXPECT_FLOAT_EQ(profile("push").RiseV0Y, 2.5f);
    EXPECT_TRUE(profile("push").IsCloakOrLevitate);
    EXPECT_FLOAT_EQ(profile("broken").RiseV0X, 2); // an invalid speed keeps the default
    EXPECT_FLOAT_EQ(profile("broken").RiseV0Y, 10);
    EXPECT_FLOAT_EQ(profile("push").GlideSpeed, 4.5f);
    // The acceleration uses the glide speed after its limit: (10 - 4.5) / 5 = 1.1. The 10 comes
    // from glideToFlight, which goes before the 99 under fly.
    EXPECT_FLOAT_EQ(profile("push").FlightAccel, 1.1f);
    // The shortest duration depends on the profile: 0.3 becomes 0.8 here, while the board's 1
    // becomes 3.
    EXPECT_FLOAT_EQ(profile("takeoff-only").Duration, 0.8f);
    EXPECT_FLOAT_EQ(profile("takeoff-only").Cooldown, 7);
    EXPECT_FALSE(profile("takeoff-only").IsPoweredHorizontal);
    EXPECT_FLOAT_EQ(profile("board-x").FlightSpeed, 20);
    EXPECT_FLOAT_EQ(profile("board-x").Duration, 3);
    EXPECT_EQ(wings.WingTokenToProfileName.get("wing01"), "push");
    EXPECT_FALSE(wings.WingTokenToProfileName.contains("wing02"));
    // The configuration doesn't mention wing46, so a configured wings list adds to the known wings
    // and doesn't replace them.
    EXPECT_EQ(wings.WingTokenToProfileName.get("wing46"), "board-fly04");
}

TEST_F(WingCatalogTest, TunesByBattleForce) {
    Configure(
        "wing_flight_profiles",
        R"({"profiles": {"takeoff-only": {}, "cloak": {}}, "wings": {"wing15": "takeoff-only", "wing13": "cloak"}})");
    wings.LoadWingFlightProfiles();
    // The assignment replaces the whole table, so the forces expected for wing46 and wing13 can't
    // come from it.
    wings.WingTokenBattleForce = {{"wing01", 150}, {"wing02", 201}, {"wing03", 300}, {"wing15", 200}};
    // Speed and duration grow evenly with force at first: 180 lies 30/51 of the way from 150 to
    // 201, so the speed is 7.9 + 0.5 * 30 / 51 = 8.1941. The same line would give 9.37 at 300,
    // where the expected 8.9 shows that it levels off.
    const std::tuple<std::string_view, int, float, float, std::string_view> cases[] = {
        {"wing01", 150, 7.9f, 6.6f, "Vỗ Cánh Thăng Thiên"},
        {"mesh_wing_02_indie_lod0", 201, 8.4f, 7.7f, "Vỗ Cánh Thăng Thiên"},
        {"wing03", 300, 8.9f, 8.8f, "Vỗ Cánh Thăng Thiên"},
        {"wing46", 246, 10.9529f, 9.1529f, "Ván Trượt Đệm Từ"},
        {"wing13", 180, 8.8647f, 8.1529f, "Áo Choàng Khinh Không"},
        {"wing15", 200, 0.55f, 0.85f, "Lò Xo Bật Cao (Đứng)"},
        {"", 180, 8.1941f, 7.2471f, "Vỗ Cánh Thăng Thiên"},
    };
    for (const auto& [wing, force, speed, duration, label] : cases) {
        const WingFlightSpec spec = wings.ResolveWingFlightSpec(wing);
        EXPECT_EQ(spec.BattleForce, force) << wing;
        EXPECT_NEAR(spec.FlightSpeed, speed, 1e-3) << wing;
        EXPECT_NEAR(spec.Duration, duration, 1e-3) << wing;
        EXPECT_EQ(spec.MechanismLabelVi, label) << wing;
    }
    EXPECT_EQ(wings.ResolveWingFlightSpec("wing46").FlyAnimation, "fly04");
    EXPECT_TRUE(wings.ResolveWingFlightSpec("wing15").IsTakeoffOnly);
    EXPECT_FALSE(wings.ResolveWingFlightSpec("wing15").IsPoweredHorizontal);
}

TEST(WingFlight, Energy) {
    WingFlightSpec spec;
    spec.Duration = 0.3f;
    spec.RiseTime = 0.5f;
    spec.IsTakeoffOnly = true;
    spec.Cooldown = 20;
    // The cost divides by 1.2 although the duration and rise time add up to only 0.8, and the
    // recovery divides by 9 although the cooldown is 20.
    EXPECT_FLOAT_EQ(spec.EnergyCost(), 100 / 1.2f);
    EXPECT_FLOAT_EQ(spec.EnergyRecover(), 100 / 9.0f);
}

} // namespace
} // namespace lumivex
