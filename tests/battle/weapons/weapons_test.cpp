/*
 * Puts a hero on a simulated firing range, fires weapons at dummies and compares damage, timing,
 * effects and slot state with fixed numbers. A test builds a FiringRange, adds dummies, puts a
 * weapon in a slot with Hold, aims, and then either plays frames with the trigger pressed or calls
 * the weapon code directly. Results are read back from the battle state, from the health a dummy
 * lost, or from the recorded Hits, Kills and Toasts. The table kWeapons drives the checks that
 * weapon classes share; the tests after it cover hit shapes, recoil, bullets, melee, specs, slots
 * and the kill feed. Projectiles need time to land, so damage is compared after further frames
 * have been played.
 */
#include "audio/sound_synthesizer.h"
#include "battle/arena/boss_hit_shapes.h"
#include "battle/arena/hit_shapes.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/hitscan.h"
#include "battle/weapons/recoil.h"
#include "battle/weapons/weapon_specs.h"
#include "content/catalogs/weapon_mechanics.h"
#include "engine/geometry.h"
#include "engine/mesh.h"
#include "models/animation/skeleton_animator.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/firing_range.h"
#include "tests/support/sound_probe.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

// One row of expectations for a weapon class, measured against an enemy that stands straight
// ahead.
struct WeaponCase {
    // Has to be the class name followed by "_01", which the first test asserts. It also becomes
    // part of the test name, so it must be unique and made of letters, digits and underscores.
    const char* Folder;
    // The type is qualified because the member takes the same name, which would otherwise change
    // its meaning inside the struct.
    lumivex::Occupation Occupation;
    // Metres to the dummy. The melee rows use 1.8 to be within reach, and the shotgun 1.5 so that
    // its 8 pellets land together.
    float Distance;
    float Damage;   ///< of one tap, with all pellets and blasts
    float Interval; ///< seconds; the reload of a weapon that holds one round
};
// GoogleTest finds this through argument-dependent lookup, so it must stay in the namespace of
// WeaponCase. Without it the parameter would print as raw bytes, which cannot serve as a test
// name.
void PrintTo(const WeaponCase& weapon, std::ostream* out) { *out << weapon.Folder; }

class EachWeaponClass : public testing::TestWithParam<WeaponCase> {};

// Runs at two frame rates because a flight or swing advanced frame by frame could otherwise deal a
// different amount at a coarser step.
TEST_P(EachWeaponClass, OneTapDealsTheSameDamageAt30And120FramesASecond) {
    const WeaponCase& weapon = GetParam();
    for (const float rate : {30.0f, 120.0f}) {
        FiringRange range(weapon.Occupation, rate);
        const BotActor& enemy = range.AddDummy(0, weapon.Distance);
        // The ally stands close beside the target and a little nearer, so a blast, pellet or swing
        // that ignored teams would show up as lost health.
        const BotActor& ally = range.AddDummy(-0.8f, weapon.Distance - 0.4f, BattleTeam::Local);
        range.Hold(weapon.Folder);
        // A copy, taken before the tap, so that CurrentAmmo still holds the count from before the
        // shot.
        const WeaponSlotDef held = range.Weapon();
        ASSERT_EQ(std::string(TraitsOf(held.WeaponClass).Name) + "_01", weapon.Folder);
        range.AimAt(enemy);
        range.Tap();
        // Slot 0 is read directly because a weapon whose last round is gone may already have been
        // swapped for another. Melee classes use no ammunition.
        EXPECT_EQ(range.State().Loadout->WeaponSlots[0].CurrentAmmo,
                  held.CurrentAmmo - (IsMeleeClass(held.WeaponClass) ? 0 : 1));
        // Gives projectiles time to arrive and explode before the damage is compared.
        range.Play(3.5f);

        EXPECT_EQ(range.Lost(enemy), weapon.Damage) << rate;
        EXPECT_EQ(range.Lost(ally), 0);
    }
}

// Plays a single frame with the trigger down, so a sound or effect that started one frame late
// would fail.
TEST_P(EachWeaponClass, IsSeenAndHeardInTheFrameOfThePress) {
    eng::SoundMix mix;
    FiringRange range(GetParam().Occupation);
    // With this setting on, the sniper rifle would wait for the release of the button and not
    // react to the press.
    LumivexSettings::Instance().SniperHoldToScopeReleaseToFire = false;
    // Mode 2 keeps the emptied weapon in hand, so the frame holds no automatic switch.
    LumivexSettings::Instance().AutoWeaponSwitchMode = 2;
    range.Hold(GetParam().Folder);
    eng::Object::create("Sound")->add<MobileSoundSynthesizer>();
    range.PlayFrame();
    // Silence before the press proves that the peak measured afterwards comes from the shot.
    ASSERT_EQ(peak(mix, 0, 10), 0);
    const int effects = range.State().Probes->DebugTotalPcVfxSpawnCount;

    range.Input().FireHeld = true;
    range.PlayFrame();
    EXPECT_GT(peak(mix, 0, 10), 0.002f);
    EXPECT_GT(range.State().Probes->DebugTotalPcVfxSpawnCount, effects);
}

/// Fires as fast as the weapon allows, and returns the seconds between the shots.
std::vector<float> FireShots(FiringRange& range, const BotActor& target, std::size_t shots, float rate) {
    // Single-round weapons must stay in hand to be timed through their reload, which mode 2
    // ensures.
    LumivexSettings::Instance().AutoWeaponSwitchMode = 2;
    LumivexSettings::Instance().SniperHoldToScopeReleaseToFire = false;
    std::vector<float> gaps;
    range.Input().FireHeld = true;
    // Ends once the wanted gaps are collected, or after 15 simulated seconds if the weapon does
    // not fire. The slowest row, 4.8 s for the grenade, needs 9.6 s for three shots. Writing
    // size() + 1 < shots avoids the unsigned wrap that shots - 1 would have at zero.
    for (int frame = 0, lastShot = 0; gaps.size() + 1 < shots && frame < 15 * eng::roundEven(rate); ++frame) {
        range.AimAt(target);
        range.PlayFrame();
        // The timer reads exactly zero just in a frame that fired, since it grows again with the
        // next one.
        const bool fired = range.State().Loadout->TimeSinceLastShot == 0;
        EXPECT_TRUE(fired || frame > 0) << "the first shot is fired in the frame of the press";
        // The shot of frame 0 has no predecessor, so it yields no gap; lastShot already holds 0
        // for it.
        if (!fired || frame == 0) continue;
        // The exchange returns the frame of the previous shot and stores the current one. Shots in
        // frames 0, 6 and 12 at 30 frames a second give 0.2 s twice.
        gaps.push_back(static_cast<float>(frame - std::exchange(lastShot, frame)) / rate);
    }
    // Released so that the frames a caller plays afterwards add no further shots to the damage.
    range.Input().FireHeld = false;
    return gaps;
}

// Shots fall on frame boundaries, so a gap is the interval rounded up to whole frames. The
// pistol's 1 / 3.85 = 0.260 s is 7.8 frames at 30 a second and becomes 8 frames, 0.267 s, below
// the limit of 0.293 s. The extra 1e-3 absorbs float rounding.
void ExpectWithinOneFrame(const std::vector<float>& gaps, float interval, float rate) {
    for (const float gap : gaps) {
        EXPECT_GE(gap, interval - 1e-3f);
        EXPECT_LE(gap, interval + 1 / rate + 1e-3f);
    }
}

TEST_P(EachWeaponClass, AHeldTriggerKeepsDamageAndCadenceAt30And120FramesASecond) {
    constexpr std::size_t kShots = 3;
    const WeaponCase& weapon = GetParam();
    for (const float rate : {30.0f, 120.0f}) {
        SCOPED_TRACE(rate);
        FiringRange range(weapon.Occupation, rate);
        const BotActor& enemy = range.AddDummy(0, weapon.Distance);
        range.Hold(weapon.Folder);
        const std::vector<float> gaps = FireShots(range, enemy, kShots, rate);
        range.Play(3.5f);

        // Fails if FireShots gave up at its time limit; the cadence check alone would pass on an
        // empty list.
        EXPECT_EQ(gaps.size(), kShots - 1);
        ExpectWithinOneFrame(gaps, weapon.Interval, rate);
        // An exact product, so a shot that missed, or one fired beyond the third, is noticed.
        EXPECT_EQ(range.Lost(enemy), kShots * weapon.Damage);
    }
}

// Sums are left unfolded to show their parts: the shotgun's 8 * 56 = 448 is eight pellets, and the
// bow's 111 + 395 = 506 is arrow plus blast. Most intervals are written as one over the shots per
// second. A changed weapon balance has to be entered here too.
const WeaponCase kWeapons[] = {
    {"smg_01", Occupation::Guardian, 12, 180, 1 / 5.0f},
    {"shotgun_01", Occupation::Guardian, 1.5f, 8 * 56, 1 / 2.0f},
    {"bow_01", Occupation::Guardian, 12, 111 + 395, 1.18f}, // on contact, then the blast
    {"grenade_01", Occupation::Guardian, 12, 640, 4.8f},
    {"machinegun_01", Occupation::Gunner, 12, 132, 1 / 6.25f},
    {"rpg_01", Occupation::Gunner, 12, 620, 2.28f},
    {"shield_01", Occupation::Gunner, 1.8f, 330, 1 / 1.45f},
    {"sniperrifle_01", Occupation::Assassin, 12, 600, 1 / 1.54f},
    {"pistol_01", Occupation::Assassin, 12, 198, 1 / 3.85f},
    {"knives_01", Occupation::Assassin, 1.8f, 390, 1 / 1.55f},
    {"crossbow_01", Occupation::Chemist, 12, 370, 1 / 2.22f},
    {"sprayer_01", Occupation::Chemist, 8, 156, 1 / 5.55f},
    {"grenadelauncher_01", Occupation::Chemist, 12, 420, 1 / 1.67f},
};
// Names the instances after PrintTo, which gives test names ending in "/smg_01" and the like, so
// one weapon can be picked with a filter.
INSTANTIATE_TEST_SUITE_P(Weapons, EachWeaponClass, testing::ValuesIn(kWeapons),
                         testing::PrintToStringParamName());

// At 6.25 shots a second the skill's factor of 1.25 gives 7.8125, an interval of 0.128 s. The test
// needs 120 frames a second: the window then ends near 0.137 s and excludes the unskilled 0.16 s.
// At 30 it would reach 0.162 s and let that pass.
TEST(Firing, HeavyFireSpeedsUpTheMachineGun) {
    FiringRange range(Occupation::Gunner, 120);
    range.Hold("machinegun_01");
    range.Learn(kSkillHeavyFire, 5, false);
    const std::vector<float> gaps = FireShots(range, range.AddDummy(0, 12), 4, 120);
    EXPECT_EQ(gaps.size(), 3u);
    ExpectWithinOneFrame(gaps, 1 / (range.Weapon().FireRate * 1.25f), 120);
}

/// The posed vertices of an actor's skin, hair and helmet that lie above its chin, without pigtails.
std::vector<glm::vec3> PointsOfHead(const BotActor& actor) {
    // Heights and sideways distances below are measured from this point on the ground.
    const glm::vec3 feet = actor.Root->position();
    std::vector<glm::vec3> points;
    for (const auto& part : actor.Root->getAllInSubtree<eng::SkinnedRenderer>()) {
        const eng::Ref<eng::Mesh> posed = part->bake();
        for (const glm::vec3& vertex : posed->data().positions) {
            // Baked vertices are relative to their part, so its rotation and position carry them
            // into the world. No scale is applied here.
            const glm::vec3 point = part->object().position() + part->object().rotation() * vertex;
            // Keeps what is more than 0.9 above the feet and within 0.25 of the vertical axis
            // through them; the second limit drops hair that hangs out sideways.
            if (point.y > feet.y + 0.9f && eng::flatDistance(point, feet) < 0.25f) points.push_back(point);
        }
    }
    return points;
}

// Aims at the drawn vertices themselves, so a head or helmet that sticks out of the invisible hit
// shapes shows up as a miss.
TEST(Firing, TheHitShapesCoverTheVisibleHeadOfAHero) {
    FiringRange range;
    for (int index = 0; index < 10; ++index) {
        const BotActor& actor = range.Battle().Actors().Factory().CreateBot(
            {.Name = "Bot", .Spawn = {3 * index - 30, 0, 20}, .Index = index, .CardOffset = 2 * index});
        // Moves the skeleton 0.4 s into its animation, so the shapes are tested against an
        // animated pose.
        for (int step = 0; step < 4; ++step) actor.Animator->StepAnimation(0.1f);
        int shots = 0, misses = 0;
        for (const glm::vec3& point : PointsOfHead(actor)) {
            // Four directions 45 degrees apart are enough, since the opposite yaws would follow
            // the same lines backwards.
            for (const float yaw : {0.0f, 45.0f, 90.0f, 135.0f}) {
                const glm::vec3 direction = eng::forwardOfYaw(yaw);
                // The ray starts 10 m before the vertex and ends 10 m behind it. The extra radius
                // forgives a vertex that lies up to 2 cm outside the shapes.
                const BodyRay pellet{
                    .Ray = {point - direction * 10.0f, direction}, .MaxDist = 20, .ExtraRadius = 0.02f};
                ++shots;
                misses += TryIntersectRayWithBotSilhouette(range.State(), pellet, actor) ? 0 : 1;
            }
        }
        // Guards against an empty result of PointsOfHead, with which zero misses would prove
        // nothing. At four shots a vertex it demands more than 250 vertices.
        EXPECT_GT(shots, 1000);
        EXPECT_EQ(misses, 0) << "bot " << index;
    }
}

TEST(Firing, AShotAtTheCrownIsAHeadshot) {
    FiringRange range;
    const BotActor& enemy = range.AddDummy(0, 15);
    range.Hold("smg_01");
    bool headshot = false;
    // Keeps the flag of the latest damage event, which is enough because a single round is fired.
    const auto listening = range.Battle().Events().OnDamageDealt3D.subscribe(
        [&](const glm::vec3&, int, bool, bool onHead) { headshot = onHead; });
    const std::vector<glm::vec3> head = PointsOfHead(enemy);
    // Picks the highest vertex by its y. The list must not be empty, since std::ranges::max has no
    // result for an empty range.
    range.AimAt(std::ranges::max(head, {}, [](const glm::vec3& point) { return point.y; }));
    range.Tap();
    EXPECT_TRUE(headshot);
}

// Calls the trigger directly and plays no frame, so whatever is asserted has to happen inside
// FireWeapon itself.
TEST(Firing, AShotShowsInItsOwnFrameBreaksStealthAndTakesItsBonuses) {
    FiringRange range(Occupation::Assassin);
    const BotActor& enemy = range.AddDummy(0, 10);
    range.Hold("pistol_01");
    BattleState& state = range.State();
    // Both timers run: the first must be ended by the shot, the second is what raises the damage
    // by a quarter.
    state.Status->StealthTimer = state.Status->DamageSupplyTimer = 10;
    // Takes chance out of the critical hit, so that the damage can be compared exactly.
    state.Probes->DebugForceCritRollMode = CritRollMode::Always;
    range.AimAt(enemy);
    range.Battle().Weapons().Trigger().FireWeapon();

    ASSERT_EQ(range.Hits.size(), 1u);
    EXPECT_TRUE(range.Hits[0].Crit);
    // Rounding happens twice, first after the bonus and then after the critical multiplier. A base
    // of 198 gives 247.5, rounded to 248, and with a multiplier of 2 that is 496, whereas rounding
    // once at the end would give 495.
    const int nominal = eng::roundEven(static_cast<float>(range.Weapon().BaseDamage) * 1.25f);
    EXPECT_EQ(range.Hits[0].Damage,
              eng::roundEven(static_cast<float>(nominal) * range.Weapon().CritMultiplier));
    EXPECT_EQ(state.Status->StealthTimer, 0);
    EXPECT_FLOAT_EQ(state.Status->PlayerRadarFireTimer, 2.6f);
    EXPECT_EQ(range.Battle().Effects().Shots().ActiveBulletVisualCount(), 1);
}

// A refused shot costs no round, but it still sets the fire timer to 0.55 and shows one message.
TEST(Firing, TheParkRefusesEveryShot) {
    FiringRange range;
    range.State().Setup->SelectedGameMode = GameMode::Park;
    const int ammo = range.Weapon().CurrentAmmo;
    range.Battle().Weapons().Trigger().FireWeapon();
    EXPECT_EQ(range.Weapon().CurrentAmmo, ammo);
    EXPECT_FLOAT_EQ(range.State().Loadout->FireTimer, 0.55f);
    EXPECT_EQ(range.Toasts.size(), 1u);
}

// "ahead" and "beside" lie within the cone, the latter about 16 degrees off its axis. "outside" is
// at 45 degrees, and "far" is nearly straight ahead but 25 m away. "covered" mirrors "beside", so
// the wall is the one thing that can spare it.
TEST(Firing, TheSprayerHitsItsWholeConeButNoActorBehindAWall) {
    FiringRange range(Occupation::Chemist);
    const BotActor &ahead = range.AddDummy(0, 9), &beside = range.AddDummy(2.5f, 9);
    const BotActor &outside = range.AddDummy(6, 6), &covered = range.AddDummy(-2.5f, 9),
                   &far = range.AddDummy(1, 25);
    // Stands one metre in front of the covered dummy, across the line from the hero.
    range.AddBox(covered.Root->position() + glm::vec3(0, 1, -1), {1.5f, 3, 0.2f});
    // Lies at the feet of the covered enemy, behind the same wall, and is still expected to take
    // the damage: the wall shields actors here, not deployables.
    const DeployablePtr trap =
        range.Battle().Ordnance().Placed().PlaceTrap({.Owner = DeployableOwner::Bot,
                                                      .OwnerTeam = BattleTeam::Opponents,
                                                      .Position = covered.Root->position()});
    range.Hold("sprayer_01");
    range.AimAt(ahead);
    range.Tap();
    const auto damage = static_cast<float>(range.Weapon().BaseDamage);
    EXPECT_EQ(range.Lost(ahead), damage);
    EXPECT_EQ(range.Lost(beside), damage);
    EXPECT_EQ(range.Lost(outside) + range.Lost(covered) + range.Lost(far), 0);
    EXPECT_EQ(trap->MaxHp - trap->Hp, damage);
}

// Looks at the projectile right after the shot, before any flight, because the skill values are
// stored on it when it is launched.
TEST(Firing, PassiveSkillsRideOnProjectiles) {
    {
        // Sits in its own block so that this range is destroyed before the Guardian's is built.
        FiringRange range(Occupation::Chemist);
        range.Learn(kSkillLifeSteal, 2, false);
        range.Hold("crossbow_01");
        range.State().Status->ConductionTimer = 5;
        range.Battle().Weapons().Trigger().FireWeapon();
        const ActiveProjectile& bolt = range.Battle().Ordnance().Flying().Active().back();
        // Life steal at level 2 gives 0.26, and running conduction raises it by 45 percent to
        // 0.377.
        EXPECT_FLOAT_EQ(bolt.LifestealRatio, 0.26f * 1.45f);
        EXPECT_FALSE(bolt.Explosive);
        EXPECT_EQ(bolt.SplashRadius, 0);
    }
    FiringRange range(Occupation::Guardian);
    range.Learn(kSkillSmokeArrow, 5, false);
    // The first arrow carries the skill's level 5 and starts its cooldown, so the second one,
    // fired at once, carries 0.
    for (const int smokeLevel : {5, 0}) {
        range.Hold("bow_01");
        range.Battle().Weapons().Trigger().FireWeapon();
        EXPECT_EQ(range.Battle().Ordnance().Flying().Active().back().SmokeArrowSkillLv, smokeLevel);
    }
    // Still close to the full cooldown, which shows that it began with the first arrow.
    EXPECT_NEAR(range.State().Status->PlayerSmokeArrowIcdTimer, 24.5f, 0.05f);
}

// The aim is held by reference, so the values are read live after the recoil calls.
TEST(Recoil, AScopeSoftensItAndSustainedFireMeetsItsCaps) {
    FiringRange range;
    Recoil& recoil = range.Battle().Weapons().Kick();
    const HeroAim& aim = *range.State().Aim;
    EXPECT_FLOAT_EQ(recoil.CrosshairSpreadNormalized(), 0.18f);
    recoil.ApplyAuthentic4ClassWeaponRecoilAndBloom(WeaponClass::SniperRifle, true, true);
    EXPECT_NEAR(aim.SpreadBloom, 0.528f, 1e-3f);
    EXPECT_NEAR(aim.PendingRecoilClimbPitch, 0.566f, 1e-3f);
    // No frame is played between the 60 shots, so nothing can recover and the sums run into their
    // caps: 2.65 for the bloom, 9.5 for the sustained climb and 6.5 for the pitch.
    for (int shot = 0; shot < 60; ++shot) recoil.ApplyPostShotRecoilAndImpulse(WeaponClass::MachineGun);
    EXPECT_FLOAT_EQ(aim.SpreadBloom, 2.65f);
    EXPECT_FLOAT_EQ(aim.SustainedClimbPitch, 9.5f);
    EXPECT_FLOAT_EQ(aim.RecoilPitch, 6.5f);
}

// Calls the hitscan code without trigger, ammunition or cadence, so a test controls the pellet's
// line and damage. GoogleTest builds a new range for each test.
class Bullets : public testing::Test {
protected:
    /// A pellet of 100 along +z at the height of a body, from a camera 3 m behind the hero.
    void Shoot(WeaponClass weaponClass = WeaponClass::Smg, const glm::vec3& muzzleOffset = {}) {
        const glm::vec3 line = range.HeroPosition() + eng::kUp * 0.55f;
        // The muzzle and the aiming ray are separate inputs. Moving the muzzle sideways leaves the
        // ray where it was, which allows an obstacle in front of the gun but not in front of the
        // camera.
        range.Battle().Weapons().Bullets().PerformHitscanShot(
            {.Muzzle = line + muzzleOffset,
             .AimRay = {line - eng::kForward * 3.0f, eng::kForward},
             .MaxDist = 100,
             .Damage = {.Nominal = 100},
             .WeaponClass = weaponClass});
    }
    // Builds a panel 1 m wide, 3 m high and 0.2 m thick. The name matters: "Iron_Door" brings up
    // the metal impact effect.
    void AddWall(const glm::vec3& offset, std::string_view name = "Wall") {
        range.AddBox(range.HeroPosition() + offset, {1, 3, 0.2f}, name);
    }

    FiringRange range;
};

// The camera is 3 m behind the hero, so the dummy at -1.5 and the wall at -2.5 are on the ray but
// must not stop it. The far enemy is added before the near one, so that the order of adding cannot
// produce the right answer.
TEST_F(Bullets, TheNearestEnemyIsHitThroughAlliesAndWhatLiesBehindTheHero) {
    const BotActor &far = range.AddDummy(0, 12), &near = range.AddDummy(0, 8),
                   &behind = range.AddDummy(0, -1.5f);
    range.AddDummy(0, 4, BattleTeam::Local);
    AddWall({0, 1, -2.5f});
    Shoot();
    EXPECT_EQ(range.Lost(near), 100);
    EXPECT_EQ(range.Lost(far) + range.Lost(behind), 0);
}

TEST_F(Bullets, AWallAtTheMuzzleStopsOnlyAShotThatHasNoTarget) {
    // The door spans x from 1.4 to 2.4. The camera ray at x = 0 passes it, but the line from the
    // muzzle at x = 2 to the wall 20 m ahead crosses it at about x = 1.9.
    AddWall({1.9f, 1, 1}, "Iron_Door");
    AddWall({0, 1, 20});
    Shoot(WeaponClass::Smg, {2, 0, 0});
    // The metal effect shows that the shot ended at the door and not at the plain wall behind.
    EXPECT_EQ(range.State().Probes->DebugLastSpawnedPcVfxPath, "vfx/vfx_bullet_metal.vfx.cache");
    const BotActor& enemy = range.AddDummy(0, 10);
    // With an enemy on the camera ray the same muzzle position deals full damage, although the
    // door still stands between gun and target.
    Shoot(WeaponClass::Smg, {2, 0, 0});
    EXPECT_EQ(range.Lost(enemy), 100);
    // The one decal is from the first shot; the hit on the enemy adds none.
    EXPECT_EQ(range.Battle().Effects().Shots().ActiveDecalCount(), 1);
}

TEST_F(Bullets, ShotgunPelletsWeakenWithDistance) {
    BotActor& enemy = range.AddDummy(0, 5);
    // Full damage at 10 m, 73 of 100 at 27.7 m and 46 at 50 m. The same dummy is moved each time
    // and turned by 180 degrees to face the hero.
    for (const auto& [distance, damage] : {std::pair(10.0f, 100), {27.7f, 73}, {50.0f, 46}}) {
        range.MoveDummy(enemy, range.HeroPosition() + eng::kForward * distance, 180);
        Shoot(WeaponClass::Shotgun);
        // Hits keeps growing over the loop, so the last entry belongs to the current distance.
        EXPECT_EQ(range.Hits.back().Damage, damage) << distance;
    }
}

TEST_F(Bullets, ABossTakesMoreAtItsWeakPointAndNothingOnItsArmor) {
    BotActor& boss = range.AddDummy(0, 20, BattleTeam::Opponents, ActorKind::Boss);
    // Must run before the spheres below are added, so that they join lists which have already been
    // built.
    EnsureBossPartHitboxesCached(range.State(), boss);
    // A sphere of radius 1 on the pellet's line, 10 m ahead and so 10 m in front of the boss. Its
    // centre is converted to the bone's local space because it is stored relative to the bone.
    const BossBoneHitSphere inLine{
        .Bone = boss.Root,
        .LocalOffset = boss.Root->pointToLocal(range.HeroPosition() + glm::vec3(0, 0.55f, 10)),
        .Radius = 1};
    boss.BossArmorSpheres.push_back(inLine);
    Shoot();
    // Armor swallows the damage, but the crosshair timer shows that the boss was still struck.
    EXPECT_TRUE(range.Hits.empty());
    EXPECT_FLOAT_EQ(boss.CrosshairRevealTimer, 0.65f);
    // The same sphere now counts as armor and as weak point, and the weak point wins: 100 becomes
    // 150 and is reported as critical.
    boss.BossWeakpointSpheres.push_back(inLine);
    Shoot();
    ASSERT_EQ(range.Hits.size(), 1u);
    EXPECT_EQ(range.Hits[0].Damage, 150);
    EXPECT_TRUE(range.Hits[0].Crit);
}

// The reach depends on direction: slightly behind the hero's side a target about 1.07 m away is
// struck and one at 1.63 m is not, while 1.79 m obliquely ahead is within reach.
TEST(Melee, ASwingStrikesEveryEnemyInItsArcOnceAlsoOneWhoStepsInLate) {
    FiringRange range(Occupation::Assassin);
    const BotActor &beside = range.AddDummy(1.05f, -0.18f), &tooFarBeside = range.AddDummy(-1.6f, -0.3f);
    const BotActor &turnedAway = range.AddDummy(-0.8f, 1.6f), &late = range.AddDummy(0, 8);
    // Yaw 0 turns its back to the hero, who faces +z, which earns the bonus checked at the end.
    range.MoveDummy(turnedAway, turnedAway.Root->position(), 0);
    range.Hold("knives_01");
    range.Tap();
    // Moved into the arc after the press, so it is hit only if the swing keeps looking for targets
    // in later frames.
    range.MoveDummy(late, range.HeroPosition() + glm::vec3(0.5f, 0, 2), 180);
    range.Play(0.3f);

    const auto damage = static_cast<float>(range.Weapon().BaseDamage);
    // Exact equality also proves that the swing's several frames count as one strike.
    EXPECT_EQ(range.Lost(beside), damage);
    EXPECT_EQ(range.Lost(late), damage);
    EXPECT_EQ(range.Lost(tooFarBeside), 0);
    // A blow from behind is critical and gets another 12 percent. A base of 390 with a multiplier
    // of 2 gives 873.6, rounded to 874.
    EXPECT_EQ(range.Lost(turnedAway), eng::roundEven(damage * range.Weapon().CritMultiplier * 1.12f));
}

TEST(Melee, WallsBlockBlowsAndTheComboRestartsAfterAPause) {
    FiringRange range(Occupation::Assassin);
    const BotActor& enemy = range.AddDummy(0, 2);
    range.AddBox(range.HeroPosition() + glm::vec3(0, 1, 1.2f), {3, 3, 0.1f});
    range.Hold("knives_01");
    std::vector<int> steps;
    // Pauses of 0.8 s keep the combo going: 1, 2, 3, then back to 1. The next step would be 2, but
    // the pause of 1.1 s lets the combo lapse and it starts at 1 again.
    for (const float pause : {0.8f, 0.8f, 0.8f, 1.1f, 0.0f}) {
        range.Tap();
        steps.push_back(range.State().Probes->DebugLastMeleeComboStep);
        range.Play(pause);
    }
    EXPECT_EQ(steps, (std::vector{1, 2, 3, 1, 1}));
    EXPECT_EQ(range.Lost(enemy), 0);
    // One block for each of the five swings, so a swing that meets the wall over several frames is
    // counted once.
    EXPECT_EQ(range.State().Probes->DebugMeleeWallBlockedCount, 5);
}

TEST(WeaponSpecs, MechanicsAreLimitedByWeaponClass) {
    // The weapon class follows from the folder within the mesh path, so the same mechanics can be
    // run through different classes.
    const auto slot = [](const char* folder, const WeaponMechSpec& mechanics) {
        return CreateSlotFromMechanics("Name", "mesh/weapon/" + std::string(folder) + "/rv1_lod0", mechanics);
    };
    // The same 4 bullets become 6 for a shotgun and 1 for an smg.
    EXPECT_EQ(slot("shotgun_01", {.ShootBulletCount = 4}).ShootBulletCount, 6);
    EXPECT_EQ(slot("smg_01", {.ShootBulletCount = 4}).ShootBulletCount, 1);
    // Low damage is raised to 8, and fractions come out as whole numbers, as 10.5 becomes 10.
    EXPECT_EQ(slot("smg_01", {.Damage = 3}).BaseDamage, 8);
    EXPECT_EQ(slot("smg_01", {.Damage = 10.5f}).BaseDamage, 10);
    // Multipliers become whole numbers too: 1.7 gives 2 and 3.4 gives 3.
    EXPECT_EQ(slot("smg_01", {.CritMultiplier = 1.7f}).CritMultiplier, 2);
    EXPECT_EQ(slot("smg_01", {.CritMultiplier = 3.4f}).CritMultiplier, 3);
    // Five shots a second are cut to 1.1 for the rocket launcher but kept for the grenade
    // launcher, while the knives are raised from 1 to 1.45.
    EXPECT_EQ(slot("rpg_01", {.FireRate = 5}).FireRate, 1.1f);
    EXPECT_EQ(slot("grenadelauncher_01", {.FireRate = 5}).FireRate, 5);
    EXPECT_EQ(slot("knives_01", {.FireRate = 1}).FireRate, 1.45f);
    EXPECT_EQ(slot("bow_01", {.SplashRadius = 3}).SplashRadius, 5);
    EXPECT_EQ(slot("grenade_52", {.SplashRadius = 5}).SplashRadius, 5.5f);
}

TEST(WeaponSlots, SwitchingWrapsAndRemembersThePreviousSlot) {
    FiringRange range;
    const HeroLoadout& loadout = *range.State().Loadout;
    std::vector<int> announced;
    const auto listening = range.Battle().Events().OnWeaponSwitched.subscribe(
        [&](int slot, const std::string&) { announced.push_back(slot); });
    // There are three slots and slot 0 is in hand. Index -1 wraps to 2, the following 2 is already
    // active and announces nothing, and 4 wraps to 1. Cycling then leads from 1 to 2.
    for (const int index : {-1, 2, 4}) range.Slots().SwitchToWeaponSlot(index, true);
    range.Slots().CycleNextWeapon();
    EXPECT_EQ(announced, (std::vector{2, 1, 2}));
    EXPECT_EQ(loadout.PreviousWeaponSlot, 1);
    EXPECT_FLOAT_EQ(loadout.FireTimer, 0.14f);
}

// Draws a second rifle while the hero is hidden for the scope; the renderers of the new model have
// to be hidden as well.
TEST(WeaponSlots, AWeaponDrawnInTheScopeStaysOutOfView) {
    FiringRange range(Occupation::Assassin);
    range.Hold("sniperrifle_01", 0);
    range.Hold("sniperrifle_01", 1);
    range.Input().AimToggled = true;
    range.Play(0.1f);
    range.Slots().SwitchToWeaponSlot(0, false);
    // Set again because switching weapons clears the toggle.
    range.Input().AimToggled = true;
    range.Play(0.1f);
    // Asserted first, since without the scope the renderers would have no reason to be off.
    ASSERT_TRUE(range.State().Aim->PlayerHiddenForScope);
    const auto renderers = range.State().Body->PlayerGo->getAllInSubtree<eng::Renderer>();
    EXPECT_TRUE(std::ranges::none_of(renderers, [](const auto& renderer) { return renderer->enabled(); }));
}

TEST(WeaponSlots, DrawingAnotherWeaponEndsTheAim) {
    FiringRange range(Occupation::Gunner);
    range.Hold("knives_01", 1);
    // Filled last so that slot 0 is in hand when the aim is toggled.
    range.Hold("smg_01", 0);
    range.Input().AimToggled = true;
    range.Slots().SwitchToWeaponSlot(1, false);
    EXPECT_FALSE(range.Input().AimToggled);
}

TEST(WeaponSlots, AnOwnedWeaponIsNeverInTwoSlots) {
    FiringRange range;
    auto& slots = range.State().Loadout->WeaponSlots;
    auto& ids = range.Player().EquippedWeaponInstanceIds[Occupation::Guardian];
    const WeaponRef first = range.Player().WeaponInventory.front(), other = range.Own("smg_05");
    // After these two calls slot 0 holds "other" and slot 2 holds "first".
    ASSERT_TRUE(range.Slots().EquipWeaponInstanceToSlot(0, other.get(), true));
    ASSERT_TRUE(range.Slots().EquipWeaponInstanceToSlot(2, first.get(), true));
    // Copied as strings, because the swaps below change the slots these models are read from.
    const std::string firstModel = slots[2].ModelId, otherModel = slots[0].ModelId;

    // With the last argument false, a weapon that sits in another slot is refused and nothing
    // moves.
    EXPECT_FALSE(range.Slots().EquipWeaponInstanceToSlot(0, first.get(), false));
    // A Guardian cannot carry a rocket launcher, even with the last argument true.
    EXPECT_FALSE(range.Slots().EquipWeaponInstanceToSlot(0, range.Own("rpg_01").get(), true));
    // With true the two slots trade places: "first" goes to slot 0 and "other" to slot 2, in the
    // models as well as in the saved ids.
    EXPECT_TRUE(range.Slots().EquipWeaponInstanceToSlot(0, first.get(), true));
    EXPECT_EQ(slots[2].ModelId, otherModel);
    EXPECT_EQ(ids[2], other->InstanceId);

    // Slot 1 now has no saved weapon to trade. "other" moves there, and slot 2 must end up with
    // neither of the two models, or one weapon would be in two slots.
    ids[1].clear();
    EXPECT_TRUE(range.Slots().EquipWeaponInstanceToSlot(1, other.get(), true));
    EXPECT_EQ(slots[1].ModelId, otherModel);
    EXPECT_NE(slots[2].ModelId, otherModel);
    EXPECT_NE(slots[2].ModelId, firstModel);
}

TEST(WeaponSlots, ReloadTimesDependOnWeaponClassAndHand) {
    // Base is the slot's own reload time and Seconds what StartReload makes of it. A holstered
    // rocket launcher takes 0.75 s longer than one in hand, and the shield does not reload.
    const struct {
        const char* Folder;
        float Base;
        bool InHand;
        float Seconds;
    } cases[] = {{"rpg_01", 1.5f, true, 2.2f},      {"rpg_01", 1.5f, false, 2.95f},
                 {"grenade_01", 1, true, 4.6f},     {"machinegun_01", 2.5f, true, 2.25f},
                 {"machinegun_01", 1, true, 1.85f}, {"shield_01", 1, true, 0}};
    FiringRange range(Occupation::Gunner);
    for (const auto& test : cases) {
        range.Hold(test.Folder);
        // A reference to slot 0, so it still points at the tested weapon after the switch to slot
        // 1.
        WeaponSlotDef& slot = range.Weapon();
        if (!test.InHand) range.Slots().SwitchToWeaponSlot(1, false);
        slot.ReloadSeconds = test.Base;
        slot.CurrentAmmo = 0;
        range.Slots().StartReload(slot);
        EXPECT_FLOAT_EQ(slot.SlotReloadTimer, test.Seconds) << test.Folder;
        // Without a running timer there is no progress to check.
        if (test.Seconds == 0) continue;
        range.Slots().TickWeaponSlotsReload(test.Seconds / 2);
        EXPECT_NEAR(range.Slots().GetWeaponSlotReloadProgress(0), 0.5f, 1e-4f);
        // The additional 0.01 s carries the timer past zero in spite of float rounding.
        range.Slots().TickWeaponSlotsReload(test.Seconds / 2 + 0.01f);
        EXPECT_EQ(slot.CurrentAmmo, range.Slots().GetEffectiveMagSize(0));
    }
}

// Nothing is refilled within 1.3 s of putting the gun away. By 2.35 s it has 11 more rounds,
// though the magazine of 30 is not yet full.
TEST(WeaponSlots, TheGunnersHolsteredGunRefills) {
    FiringRange range(Occupation::Gunner);
    range.Hold("machinegun_01");
    range.Tap();
    // Bound before the switch, so it keeps watching the holstered gun.
    WeaponSlotDef& gun = range.Weapon();
    gun.BaseMagSize = 30;
    gun.CurrentAmmo = 10;
    range.Slots().SwitchToWeaponSlot(1, false);
    range.Play(1.3f);
    EXPECT_EQ(gun.CurrentAmmo, 10);
    range.Play(1.05f);
    EXPECT_EQ(gun.CurrentAmmo, 21);
}

TEST(WeaponSlots, AnEmptiedMagazineFollowsTheSwitchSetting) {
    FiringRange range;
    // Mode 0 returns to the previous slot, 1 goes on to the next and 2 stays. The previous slot is
    // set to 2 so that "previous" and "next" lead to different slots. The emptied weapon reloads
    // in each mode.
    for (const auto& [mode, slotAfter] : {std::pair(0, 2), {1, 1}, {2, 0}}) {
        LumivexSettings::Instance().AutoWeaponSwitchMode = mode;
        range.Hold("smg_01");
        range.State().Loadout->PreviousWeaponSlot = 2;
        range.Weapon().CurrentAmmo = 1;
        range.Tap();
        EXPECT_EQ(range.State().Loadout->ActiveWeaponSlot, slotAfter);
        EXPECT_TRUE(range.Slots().IsWeaponSlotReloading(0));
    }
}

TEST(KillFeed, ShowsTheWeaponThatHitAndNotTheOneInHand) {
    FiringRange range(Occupation::Gunner);
    range.Hold("machinegun_01", 2);
    range.Hold("rpg_01", 0);
    BotActor& enemy = range.AddDummy(0, 30);
    enemy.Hp = 1;
    range.AimAt(enemy);
    range.Tap();
    range.Slots().SwitchToWeaponSlot(2, false);
    // If the enemy were already dead, the switch would come after the kill and the test would show
    // nothing.
    ASSERT_TRUE(enemy.Alive) << "the rocket is still flying";
    range.Play(2);
    ASSERT_EQ(range.Kills.size(), 1u);
    EXPECT_EQ(range.Kills[0].Icon, kKillIconRocket);
}

TEST(WeaponSlots, RocketLaunchersShareOneCooldownAndShowTheirRound) {
    FiringRange range(Occupation::Gunner);
    range.Hold("machinegun_01", 2);
    range.Hold("rpg_02", 1);
    range.Hold("rpg_01", 0);
    // Searches the socket anew on each call, because switching puts a different weapon model
    // there.
    const auto roundShown = [&] {
        return range.State().Body->PlayerWeaponSocket->findInSubtree("WeaponMagazineOrAmmoMesh")->active();
    };
    EXPECT_TRUE(roundShown());
    range.Tap();
    // Slot 1 is passed over: its launcher has not fired but is on cooldown together with the
    // first.
    EXPECT_EQ(range.State().Loadout->ActiveWeaponSlot, 2);
    EXPECT_TRUE(range.Slots().IsWeaponSlotReloading(1));

    range.Input().SelectWeaponSlotQueued = 0;
    // Two frames are played so that the queued switch and the look of the drawn weapon have both
    // been applied.
    range.PlayFrame();
    range.PlayFrame();
    EXPECT_FALSE(roundShown());
    range.Input().SelectWeaponSlotQueued = 1;
    range.Input().FireHeld = true;
    range.Play(2);
    // After 2 s of holding the trigger the round is still unfired, since the shared cooldown is
    // running. Another 0.4 s outlasts it and the held trigger fires.
    EXPECT_EQ(range.Weapon().CurrentAmmo, 1);
    range.Play(0.4f);
    // Read by index, because firing the last round may have changed the active slot.
    EXPECT_EQ(range.State().Loadout->WeaponSlots[1].CurrentAmmo, 0);
}

} // namespace
} // namespace lumivex
