/*
 * Sets up short battle scenes around the local hero and plays them on by hand for a limited number
 * of steps, leaving a picture, a changed battle or a set of readings behind. A scene typically
 * gives up early without a hero, clears timers and speeds left from before, places an enemy,
 * launches shots or draws effects, and settles the camera last. Shots become projectiles in the
 * battle's shared list and advance within a scene as it steps them, so the systems stepped and
 * their time steps decide how far things have got on return. Changes to the hero's weapons, health
 * and aim are largely left in place.
 */
#include "devhooks/weapon_stagings.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/arena/hit_shapes.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/blasts.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/explosions.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/hitscan.h"
#include "battle/weapons/melee_contacts.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapon_specs.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "content/occupation.h"
#include "content/thrown_items.h"
#include "devhooks/battle_stage.h"
#include "devhooks/placement_stagings.h"
#include "devhooks/preview_frame.h"
#include "engine/clock.h"
#include "engine/mesh.h"
#include "engine/physics.h"
#include "engine/render.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_player.h"
#include "models/model_factory.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"
#include "progression/player_limits.h"

#include <algorithm>
#include <array>
#include <string>

namespace lumivex {

namespace {

using eng::kUp;

constexpr std::string_view kArrowMesh = "mesh/weapon/bow_01/arrow_01";
constexpr std::string_view kBoltMesh = "mesh/weapon/crossbow_01/crossbowbullet_01";
constexpr std::string_view kRocketMesh = "mesh/weapon/rpg_01/rpgbullet_01";
constexpr std::string_view kShellMesh = "mesh/weapon/grenadelauncher_01/grenadelauncherbullet_01";
constexpr std::string_view kKillIconCrossbow = "ui/ingamef/kill_weapon_icon/crossbow.tga";
/// Where bows and crossbows release their shots.
constexpr HeroOffset kBowRelease{.Ahead = 0.45f, .Up = 1.12f};

// What a projectile is and looks like, kept apart from the numbers in Shot so that several shots
// can share it. The texts are views and must point at storage that outlives them, as the literals
// here do; Fire copies them into strings.
struct Ammunition {
    ExplosionKind Kind;
    std::string_view Mesh, KillIcon;
};
constexpr Ammunition kArrow{ExplosionKind::Bow, kArrowMesh, kKillIconArrow};
constexpr Ammunition kBlastArrow{ExplosionKind::Bow, "mesh/weapon/bow_20/arrow_10",
                                 "ui/ingamef/kill_weapon_icon/bow_01.tga"};
// Has the same mesh as the chemist's bolt; the explosion kind and the kill icon tell the two
// apart.
constexpr Ammunition kPlainBolt{ExplosionKind::CrossbowBolt, kBoltMesh, kKillIconArrow};
constexpr Ammunition kChemistBolt{ExplosionKind::Crossbow, kBoltMesh, kKillIconCrossbow};
constexpr Ammunition kRocket{ExplosionKind::Rocket, kRocketMesh, kKillIconRocket};
constexpr Ammunition kShell{ExplosionKind::LauncherShell, kShellMesh, kKillIconGrenade};

/// A staged projectile. One without a splash radius is not explosive.
struct Shot {
    Ammunition Ammo;
    int Damage = 0;
    // Gravity is signed and handed on unchanged: the scenes use zero for a straight line and
    // negative values for a drop. MeasureBlastRise, in contrast, subtracts a positive constant.
    float Gravity = 0, Splash = 0;
    // CritChance is a fraction, so 0.12 means 12 in 100. Both defaults apply to every shot that
    // doesn't name its own.
    float CritChance = 0.12f, CritMult = 1.8f;
    float Lifesteal = 0;
};
// Shared by the two scenes that shoot at an enemy with the chemist's crossbow, so they differ in
// start and target but not in strength. Its splash of 3.8 makes Fire mark it as explosive.
constexpr Shot kAimedChemistBolt{.Ammo = kChemistBolt,
                                 .Damage = 340,
                                 .Gravity = -1.5f,
                                 .Splash = 3.8f,
                                 .CritChance = 0.15f,
                                 .Lifesteal = 0.28f};

// Has unit length, so that FireAt can multiply it by a speed and rays can take it as their
// direction.
glm::vec3 Towards(const glm::vec3& from, const glm::vec3& to) { return eng::normalizeSafe(to - from); }

// Adds weapons, shots and effects to the common stage. Many methods are const and still change the
// battle: const covers the stage object, not the state it refers to.
class WeaponStage : public BattleStage {
public:
    using BattleStage::BattleStage;

    /// False without a hero.
    bool OpenLane(Occupation occupation, int weaponSlot, float pitch) {
        // The hero is looked up after the staging, so a true result means that Hero() can be used
        // from here on.
        StagePlayerInClearOpenLaneForVfxShowcase(Battle, occupation, weaponSlot, pitch);
        return static_cast<bool>(State.Body->PlayerGo);
    }
    void Draw(int slot) { Battle.Weapons().Slots().SwitchToWeaponSlot(slot, true); }

    // Prefers the real tip of the weapon model in hand. The offset, counted from the hero, is used
    // when the model has no tip.
    glm::vec3 Muzzle(const HeroOffset& withoutTip) const {
        return State.Body->PlayerMuzzleTip ? State.Body->PlayerMuzzleTip->position() : At(withoutTip);
    }
    /// Not normalized.
    glm::vec3 Lob(float ahead, float up) const { return Hero().forward() * ahead + kUp * up; }
    ShotVisuals& Visuals() const { return Battle.Effects().Shots(); }
    // Draws the flash and the shell; the round itself is launched apart with Fire. Pass the ray
    // that the round will follow, or the flash and the flight won't line up.
    void ShowMuzzle(std::string_view weaponClass, std::string_view model, const eng::Ray& barrel) const {
        Visuals().SpawnWeaponMuzzleAndShellPcVfx(ClassifyWeapon(weaponClass), model, barrel.origin,
                                                 barrel.direction, State.Body->PlayerWeaponSocket);
    }
    // The result can be empty, so test it before using the object.
    eng::Ref<eng::Object> ShowEffect(std::string_view path, const glm::vec3& position,
                                     const VfxOptions& options = {}) const {
        return Battle.Effects().Fx().SpawnAuthenticPcVfx(path, position, options);
    }

    /// The enemy stands there and can be hurt; none without one.
    BotActor* ExposeEnemyAt(const glm::vec3& position) const {
        BotActor* enemy = FirstEnemy();
        if (!enemy) return nullptr;
        enemy->Root->setPosition(position);
        enemy->SpawnProtection = 0;
        return enemy;
    }
    /// Takes the first opponent, dead or alive, and lines everybody else up behind the hero.
    BotActor* SingleOutOpponent(const glm::vec3& forward, float firstGap, float spacing) const {
        // The search asks for a Root, so the calls on the target's Root below need no further
        // test. Bosses are passed over.
        BotActor* target = FirstActor([](const BotActor& actor) {
            return !actor.IsBoss && actor.Team == BattleTeam::Opponents && actor.Root;
        });
        if (!target) return nullptr;
        // The distance follows the index in the actor list, whatever the team. With a first gap of
        // 14 and a spacing of 2, index 0 goes 14 behind the hero and index 3 goes 20 behind. The
        // target's own index is skipped and leaves a hole in the row.
        for (int index = 0; index < State.Actors->Count(); ++index) {
            const BotActor& other = State.Actors[index];
            if (&other != target && other.Root)
                other.Root->setPosition(At({}) - forward * (firstGap + spacing * static_cast<float>(index)));
        }
        // The search also accepts a dead opponent, so it is revived and shown again here. Health
        // is left alone: callers must set it themselves, as both do.
        target->Alive = true;
        target->SpawnProtection = 0;
        target->Root->setActive(true);
        return target;
    }

    // Every staged shot counts as the local player's, in team, name and origin. Whether it
    // explodes isn't a separate choice but follows from the splash radius: 3.8 explodes, 0
    // doesn't.
    void Fire(const Shot& shot, const glm::vec3& start, const glm::vec3& velocity) const {
        Battle.Ordnance().Flying().SpawnProjectile({.Kind = shot.Ammo.Kind,
                                                    .Start = start,
                                                    .Velocity = velocity,
                                                    .Gravity = shot.Gravity,
                                                    .SplashRadius = shot.Splash,
                                                    .Damage = shot.Damage,
                                                    .CritChance = shot.CritChance,
                                                    .CritMult = shot.CritMult,
                                                    .OwnerTeam = BattleTeam::Local,
                                                    .OwnerName = kDefaultPlayerName,
                                                    .KillIconPath = std::string(shot.Ammo.KillIcon),
                                                    .Explosive = shot.Splash > 0,
                                                    .ProjectileMeshPath = std::string(shot.Ammo.Mesh),
                                                    .LifestealRatio = shot.Lifesteal,
                                                    .IsFromLocalPlayer = true,
                                                    .WeaponModelKey = {}});
    }
    // Aims along the straight line and allows nothing for gravity. That suits the short ranges
    // here: at a speed of 68, a target 5.6 away is reached in about 0.08 seconds.
    void FireAt(const Shot& shot, const glm::vec3& start, const glm::vec3& target, float speed) const {
        Fire(shot, start, Towards(start, target) * speed);
    }
    bool IsAnythingFlying() const { return !Battle.Ordnance().Flying().Active().empty(); }
    // Waits for the whole list of flying projectiles, not just the scene's own, so launch a shot
    // that should stay in the air after this call. The step limit ends the loop when something
    // never lands: 16 steps of 0.018 at a speed of 68 cover about 19.6 units.
    void FlyUntilImpact(float dt, int maxSteps) {
        for (int step = 0; step < maxSteps && IsAnythingFlying(); ++step) Step(Stepped::Projectiles, dt);
    }
    /// Lets a blast throw the enemy, which may be none, for a quarter of a second.
    void FollowBlast(const BotActor* enemy, bool moveProjectiles) {
        // 14 steps of 0.018 give 0.252 seconds. Projectiles move by 0.01 a step and so get just
        // 0.14 seconds, which keeps a freshly fired shell close to the muzzle: at a speed of 19 it
        // covers about 2.7 units.
        constexpr float kStep = 0.018f;
        for (int step = 0; step < 14; ++step) {
            Step(Stepped::Bots, kStep);
            if (moveProjectiles) Step(Stepped::Projectiles, 0.01f);
            Step(Stepped::Tracers, kStep);
            if (enemy && enemy->Animator) enemy->Animator->StepAnimation(kStep);
        }
    }
    /// Only the camera turns, so that it shows the hero from the side.
    void OrbitAndSettle(float degrees) {
        // The body's yaw isn't touched. Aim-dependent work must come before this call, since the
        // aim is off the scene's line afterwards.
        State.Aim->Yaw += degrees;
        SettleCamera();
    }
};

// Builds the bottle's object, its look and its record, and enters it in the field. The caller must
// have made sure that BattleRoot exists, as the object is created under it.
std::shared_ptr<PlacedDeployable> PlaceEnemyBottle(const WeaponStage& stage, const glm::vec3& position) {
    const eng::Ref<eng::Object> root =
        eng::Object::create("BotHealingBeacon3D", stage.State.Match->BattleRoot);
    root->setPosition(position);
    // The model keeps its local placement and so moves to the root, which must already be in
    // position. The halo below is created at its final world position and keeps that instead.
    // Either may be missing; the bottle is still made.
    if (const auto model = InstantiateFirstProp({"mesh/prop/energy/energy", "mesh/prop/energy/capsule"}))
        model->setParent(root, eng::Keep::Local);
    const QuadLook halo{
        .Texture = "vfx/textures/halo_life.dds", .Tint = {1, 0.38f, 0.22f, 0.9f}, .Scale = 4.8f};
    if (const auto quad = stage.Battle.Effects().Fx().CreateVfxBeaconQuad(position + kUp * 0.14f, halo))
        quad->setParent(root, eng::Keep::World);

    auto bottle = std::make_shared<PlacedDeployable>();
    bottle->Go = root;
    bottle->OwnerTeam = BattleTeam::Opponents;
    bottle->Life = 25;
    bottle->TickTimer = 0.5f;
    bottle->PowerValue = 140;
    bottle->Radius = 5;
    bottle->WavePulseTimer = 0.72f;
    stage.Battle.Ordnance().Placed().AttachDeployableVisualAndHpBar(*bottle, "Bình Hồi Máu Địch", 650, 0.85f,
                                                                    true);
    // This call is given nothing but the bottle, so Go, the team and the radius must be filled in
    // before it.
    stage.Battle.Effects().Rings().AttachHealingBeaconPerimeterAndInitialWaves(*bottle);
    // The field and the caller share one object, so the caller can watch the bottle's values
    // change as the battle goes on.
    stage.State.Field->Deployables.push_back(bottle);
    return bottle;
}

/// Sets a rocket's blast off at the hero's feet and returns how high it rises under plain gravity.
float MeasureBlastRise(WeaponStage& stage, int maxSteps) {
    // The loop moves the controller itself instead of stepping the hero, so nothing but the blast,
    // the starting speed and this pull shapes the rise. Each step takes 0.352 off the speed: a
    // launch at 13.4 peaks after 38 steps, about 4 units up. A limit of 55 steps is enough for
    // launches up to about 19.4, and 75 steps for about 26.4.
    constexpr float kStep = 0.016f, kGravity = 22;
    eng::CharacterController& controller = *stage.State.Body->PlayerCc;
    // A reference and not a copy: the blast changes the hero's speed in the state, and the loop
    // has to go on from that value.
    float& verticalVel = stage.State.Motion->VerticalVel;
    const float startY = stage.Hero().position().y;
    stage.Battle.Ordnance().Blast().ApplyExplosionBlastImpulse({.Position = stage.At({.Up = 0.1f}),
                                                                .Radius = 5,
                                                                .BaseUpVel = 13.4f,
                                                                .BaseRadialVel = 8.6f,
                                                                .OwnerTeam = BattleTeam::Local,
                                                                .IsFromLocalPlayer = true,
                                                                .Rays = 4});
    float peakY = startY;
    for (int step = 0; step < maxSteps; ++step) {
        verticalVel -= kGravity * kStep;
        controller.move(kUp * (verticalVel * kStep));
        // Starts from startY and can only grow, so the result is never negative, even if the hero
        // ends lower than it began.
        peakY = std::max(peakY, stage.Hero().position().y);
        // Ground contact counts only on the way down, because the controller may still report the
        // ground in the first steps of the rise. Without any lift the loop ends as soon as the
        // hero is falling and grounded, and the result is 0.
        if (verticalVel < 0 && controller.grounded()) break;
    }
    return peakY - startY;
}

} // namespace

// Fires six shots at one opponent 6.5 ahead: one beside it, one over its head, three at the chest
// and one at the head. Health is noted around them and never refilled, so each reading starts
// where the last ended. Without a hero or an opponent the readings come back in their default
// state.
HitboxReadings DebugStageEnemyForTightHitboxVerification(LumivexBattleController& battle) {
    constexpr float kRange = 45;
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Guardian, 0, 11)) return {};
    // Flattened so that distances along it stay level and the target's feet are at the hero's
    // height.
    const glm::vec3 forward = FlatDirectionOr(stage.Hero().forward(), 0.1f, eng::kForward);
    const glm::vec3 right = glm::normalize(glm::cross(kUp, forward));
    // Everybody else goes at least 14 behind the hero, out of the way of the shots, the rearmost
    // of which starts 3.5 behind.
    BotActor* target = stage.SingleOutOpponent(forward, 14, 2);
    if (!target) return {};
    const glm::vec3 hero = stage.Hero().position(), feet = hero + forward * 6.5f;
    // A shield would soak up damage that the readings look for in the health. 5000 outlasts the
    // test: six hits of 220, even if each were doubled, come to 2640.
    target->ShieldTimer = target->ShieldHp = 0;
    target->Hp = target->MaxHp = 5000;
    target->Root->setPositionAndRotation(feet, eng::lookRotation(-forward));
    // Poses the skeleton at its new place before the head bone is read further down.
    if (target->Animator) target->Animator->StepAnimation(0.02f);
    stage.SettleCamera();

    // Each returns the health that its shot took.
    const auto shootFrom = [&](const glm::vec3& muzzle, const glm::vec3& eye, const glm::vec3& aim) {
        const float before = target->Hp;
        battle.Weapons().Bullets().PerformHitscanShot({.Muzzle = muzzle,
                                                       .AimRay = {eye, Towards(eye, aim)},
                                                       .MaxDist = kRange,
                                                       .Damage = {.Nominal = 220, .CritMultiplier = 2},
                                                       .WeaponClass = WeaponClass::Smg});
        return before - target->Hp;
    };
    // Muzzle and eye share this point for the plain shots, so there is no sideways offset between
    // them. One chest shot uses separate points on purpose.
    const glm::vec3 origin = hero + kUp * 0.95f + forward * 0.4f;
    const auto shoot = [&](const glm::vec3& aim) { return shootFrom(origin, origin, aim); };

    const glm::vec3 chest = feet + kUp * 0.65f;
    HitboxReadings readings{.Target = target};
    readings.SideMissBefore = target->Hp;
    shoot(chest + right * 0.56f);
    // One value closes the first reading and opens the second. This holds because no battle system
    // is stepped between the shots.
    readings.SideMissAfter = readings.OverHeadBefore = target->Hp;
    shoot(feet + kUp * 1.65f);
    readings.OverHeadAfter = readings.ChestBefore = target->Hp;

    // The braces run the shots from left to right. The third looks from behind and left of the
    // hero, at height 1.45, to a point 12 beyond the chest and 0.85 to the right. On that line it
    // passes the target about 0.13 left of its middle and 1.09 above its feet.
    const float weakestChestShot =
        std::min({shoot(chest), shoot(feet + kUp * 0.72f + right * 0.26f),
                  shootFrom(chest - forward * 3.0f, hero - forward * 3.5f - right * 0.95f + kUp * 1.45f,
                            chest + forward * 12.0f + right * 0.85f)});
    // A single miss among the three must show. If the weakest shot took 1 or less, the health from
    // before is reported, as though none had hit, even when the others did damage.
    readings.ChestAfter = weakestChestShot > 1 ? target->Hp : readings.ChestBefore;

    // Follows the animated bone where there is one; otherwise a fixed height of 1.13 above the
    // feet stands for the head.
    const glm::vec3 head =
        target->HeadBone ? target->HeadBone->position() + target->Root->up() * 0.13f : feet + kUp * 1.13f;
    const BodyRay headRay{.Ray = {origin, Towards(origin, head)}, .MinDist = 0.2f, .MaxDist = kRange};
    // The shape test runs apart from the shot, because lost health alone doesn't tell where the
    // body was struck. No hit at all counts as no headshot.
    const std::optional<BodyHit> hit = TryIntersectRayWithBotSilhouette(stage.State, headRay, *target);
    readings.HeadWasHeadshot = hit && hit->IsHeadshot;
    readings.HeadBefore = target->Hp;
    shoot(head);
    readings.HeadAfter = target->Hp;
    return readings;
}

// Puts one opponent on the hero's line of aim while the body points elsewhere, ready for a strike
// that the caller starts. Returns null without a hero or an opponent.
BotActor* DebugStageEnemyForAssassinMeleeTest(LumivexBattleController& battle, float distAheadMeters,
                                              float laggedBodyYawOffsetDeg,
                                              bool enemyFacingSameWayForBackstab) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Assassin, 2, 5)) return nullptr;
    BattleState& state = stage.State;
    // Taken from the aim and not from the body, which is turned away next. With an offset of 40
    // degrees the body looks 40 degrees aside, yet the enemy still stands straight along the aim.
    const glm::vec3 forward = eng::forwardOfYaw(state.Aim->Yaw);
    BotActor* target = stage.SingleOutOpponent(forward, 15, 2.2f);
    if (!target) return nullptr;

    // The stored yaw and the object's rotation are set together so that they agree.
    state.Motion->CharacterBodyYaw = state.Aim->Yaw + laggedBodyYawOffsetDeg;
    stage.Hero().setRotation(eng::euler(0, state.Motion->CharacterBodyYaw, 0));
    constexpr float kMinHealth = 2200;
    // Raises low values and never lowers high ones: 500 of 3000 becomes 2200 of 3000, and a
    // revived opponent with 0 gets 2200.
    target->Hp = std::max(target->Hp, kMinHealth);
    target->MaxHp = std::max(target->MaxHp, kMinHealth);
    // Looking the same way as the aim, the enemy shows the hero its back; otherwise it faces the
    // hero.
    target->Root->setPositionAndRotation(
        stage.Hero().position() + forward * distAheadMeters,
        eng::lookRotation(enemyFacingSameWayForBackstab ? forward : -forward));
    state.Aim->Pitch = 5;
    // A running fire timer or an unfinished swing would get in the way of the caller's first
    // strike.
    state.Loadout->FireTimer = 0;
    battle.Weapons().Melee().CancelSwing();
    stage.UpdateCamera(0.05f);
    return target;
}

void DebugEquipShieldForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    // Replaces whatever slot 2 held, and has to come before Draw, which brings that slot into the
    // hero's hands. AimToggled stays on after the return.
    stage.State.Loadout->WeaponSlots[2] =
        CreateSlotFromSpec("Khiên Năng Lượng", "mesh/weapon/shield_01/rv1_lod0");
    stage.Draw(2);
    stage.State.Input->AimToggled = true;
    stage.State.Aim->Pitch = 10;
    stage.UpdateCamera(0.05f);
}

// Turns the hero to an open lane, places the bottle in view and then turns the view onto it.
// Returns null without a hero or a battle root, before anything is changed.
std::shared_ptr<PlacedDeployable>
DebugSpawnEnemyHealingBottleAheadForVerification(LumivexBattleController& battle) {
    constexpr float kLongSettle = 5;
    WeaponStage stage(battle);
    BattleState& state = stage.State;
    if (!stage.HasHero() || !state.Match->BattleRoot) return nullptr;
    stage.Draw(0);
    state.Loadout->FireTimer = state.Aim->RecoilPitch = state.Aim->SpreadBloom = 0;
    state.Loadout->WeaponSlots[0].SlotReloadTimer = 0;
    state.Loadout->WeaponSlots[0].CurrentAmmo = battle.Weapons().Slots().GetEffectiveMagSize(0);
    // Keeps the present yaw when no open lane is found.
    stage.Face(stage.OpenLaneYaw(stage.At({.Up = 1.15f}), 24).value_or(state.Aim->Yaw));
    state.Aim->Pitch = 2;
    // The bottle is placed from the camera's position, so the camera must have caught up with the
    // turn first. The long time step lets it do so in one call.
    stage.UpdateCamera(kLongSettle);

    const eng::Camera* camera = state.Aim->MainCamera;
    // Without a camera the hero itself serves as the eye, and the final turn towards the bottle is
    // left out.
    const eng::Object& eye = camera ? camera->object() : stage.Hero();
    glm::vec3 ahead = eye.position() + FlatDirectionOr(eye.forward(), 0.1f, stage.Hero().forward()) * 6.8f;
    // The point was measured at eye height; it is brought down to the hero's level before the
    // ground is looked up there.
    ahead.y = stage.Hero().position().y;
    const glm::vec3 position = stage.Ground(ahead, 2.2f);
    auto bottle = PlaceEnemyBottle(stage, position);

    const glm::vec3 toBottle = position + kUp * 0.62f - eye.position();
    // Guards the normalizing below against a bottle almost on top of the eye: 0.05 squared is a
    // distance of about 0.22. The direction is worked out before the turn, since turning may move
    // the camera.
    if (camera && SquaredLength(toBottle) > 0.05f) {
        stage.Face(eng::yawOf(toBottle));
        state.Aim->Pitch = PitchAlong(glm::normalize(toBottle), 0.85f);
        stage.UpdateCamera(kLongSettle);
    }
    return bottle;
}

// Shoots an explosive arrow to the left and a plain bolt to the right. Both aim 0.2 below the
// ground, so that their lines cross the surface instead of ending on it.
void DebugFireBowAndCrossbowIntoGroundForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.HasHero()) return;
    stage.State.Aim->Pitch = 26;
    stage.FireAt({.Ammo = kArrow, .Damage = 320, .Gravity = -3.5f, .Splash = 3.8f},
                 stage.At({.Right = -0.5f, .Up = 1.35f}),
                 stage.GroundAt({.Ahead = 3.1f, .Right = -0.95f}) - kUp * 0.2f, 68);
    stage.FireAt({.Ammo = kPlainBolt, .Damage = 320, .Gravity = -1.6f, .Lifesteal = 0.18f},
                 stage.At({.Right = 0.5f, .Up = 1.35f}),
                 stage.GroundAt({.Ahead = 3.4f, .Right = 0.95f}) - kUp * 0.2f, 82);
    // Allows 0.32 seconds. The arrow has about 3.5 units to go at a speed of 68 and needs some
    // 0.05 of them, or three steps.
    stage.FlyUntilImpact(0.02f, 16);
    stage.Step(Stepped::Tracers, 0.06f);
    stage.SettleCamera();
}

void DebugFireChemistCrossbowHitForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.HasHero()) return;
    stage.Draw(2);
    // Makes room for the health that the bolt steals: 650 of 1000, for example. The floor of 100
    // takes over when the maximum is below about 154.
    stage.State.Vitals->PlayerHp = std::max(0.65f * stage.State.Vitals->PlayerMaxHp, 100.0f);
    const glm::vec3 feet = stage.GroundAt({.Ahead = 5.6f});
    if (!stage.ExposeEnemyAt(feet)) return;
    stage.State.Aim->Pitch = 4;
    stage.FireAt(kAimedChemistBolt, stage.At({.Up = 1.15f}), feet + kUp * 0.95f, 68);
    stage.FlyUntilImpact(0.018f, 16);
    // The beams are stepped after the impact, to show them partly played.
    stage.Step(Stepped::SiphonBeams, 0.14f);
    stage.OrbitAndSettle(14);
}

void DebugTriggerExplosiveRocketLaunchForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.HasHero()) return;
    stage.Draw(1);
    // Old speed or fall grace would mix with the leap that this rocket causes.
    stage.State.Motion->BlastFallGraceTimer = stage.State.Motion->VerticalVel = 0;
    if (const BotActor* enemy = stage.FirstEnemy()) enemy->Root->setPosition(stage.GroundAt({.Ahead = 2.2f}));
    // Falls straight down at a constant 42 from 1.6 up, which takes about 0.04 seconds or three
    // steps. The enemy at 2.2 ahead is within the splash of 5.2.
    stage.Fire({.Ammo = kRocket, .Damage = 420, .Splash = 5.2f, .CritChance = 0.1f, .CritMult = 1.6f},
               stage.At({.Ahead = 0.7f, .Up = 1.6f}), kUp * -42.0f);
    stage.FlyUntilImpact(0.018f, 10);
    // Hero and bots take turns for 0.224 seconds, so both are shown in the throw and not one after
    // the other.
    stage.Repeat(14, {{Stepped::Hero, 0.016f}, {Stepped::Bots, 0.016f}});
    stage.SettleCamera();
}

void DebugShowcaseChemistExplosiveBlastLaunchForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Chemist, 0, 10)) return;
    BattleProbes& probes = *stage.State.Probes;
    probes.DebugLastFiredProjectileMesh = kShellMesh;
    const glm::vec3 feet = stage.GroundAt({.Ahead = 5});
    if (BotActor* enemy = stage.ExposeEnemyAt(feet)) {
        // Clears an earlier hop, so that the height noted below comes from this blast.
        enemy->HopOffsetY = enemy->HopVelY = 0;
        // Not const, because it is used twice: first without gravity, dropped on the enemy, then
        // with gravity for the lobbed shell.
        Shot shell{.Ammo = kShell, .Damage = 480, .Splash = 5.6f, .CritChance = 0.14f};
        stage.Fire(shell, feet + kUp * 1.4f, kUp * -42.0f);
        stage.FlyUntilImpact(0.016f, 8);

        const eng::Ray barrel(stage.Muzzle({.Ahead = 0.55f, .Up = 1.12f}),
                              glm::normalize(stage.Lob(18, 4.8f)));
        stage.ShowMuzzle("grenadelauncher", "grenadelauncher_01", barrel);
        shell.Gravity = -16;
        stage.Fire(shell, barrel.at(0.2f), barrel.direction * 19.0f);
        stage.FollowBlast(enemy, true);
        // The hop is read at the end of the throw, which needn't be its peak, so a higher value
        // already in the probe is kept.
        probes.DebugLastBlastAirborneHeight =
            std::max(probes.DebugLastBlastAirborneHeight, enemy->HopOffsetY);
    }
    stage.Step(Stepped::Hero, 0.016f);
    // OrbitAndSettle isn't used here because the bots behind the camera are cleared between the
    // turn and the settling.
    stage.State.Aim->Yaw += 18;
    DebugClearBehindCameraBotsForVerification(battle);
    stage.SettleCamera();
}

void DebugStageChemistMephitisAndSprayerForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Chemist, 1, 9)) return;
    stage.ExposeEnemyAt(stage.GroundAt({.Ahead = 6.2f, .Right = 1.4f}));
    stage.Visuals().SpawnExplosionFx(stage.GroundAt({.Ahead = 5.8f, .Right = -1.1f}) + kUp * 0.12f, 5.4f,
                                     true, ExplosionKind::LauncherShell, "grenadelauncher_01");
    // Points about 10 degrees to the right, towards the enemy placed on that side. It isn't
    // normalized, as it serves only to give a rotation.
    const glm::vec3 spray = stage.Hero().forward() * 6.0f + stage.Hero().right() * 1.1f;
    stage.ShowEffect("vfx/vfx_shenghua_atomizing_attack1_3rd.vfx.cache",
                     stage.Muzzle({.Ahead = 0.55f, .Up = 1.08f}), {.Rotation = eng::lookRotation(spray)});
    stage.Repeat(14, {{Stepped::Tracers, 0.02f}, {Stepped::Bots, 0.02f}});
    stage.OrbitAndSettle(-28);
}

void DebugStageChemistCrossbowCloneForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Chemist, 2, 8)) return;
    const glm::vec3 release = stage.At(kBowRelease);
    const glm::vec3 feet = stage.GroundAt({.Ahead = 6.2f, .Right = 1.1f});
    // The hit needs an enemy; the explosion and the flying bolt are shown without one too.
    if (stage.ExposeEnemyAt(feet)) {
        stage.FireAt(kAimedChemistBolt, release, feet + kUp * 0.98f, 68);
        stage.FlyUntilImpact(0.018f, 16);
    }
    stage.Visuals().SpawnExplosionFx(stage.GroundAt({.Ahead = 5.2f, .Right = -1.35f}) + kUp * 0.14f, 4, false,
                                     ExplosionKind::Crossbow, "crossbow_01");
    // Launched after FlyUntilImpact, which would otherwise have flown this bolt to its end as
    // well. The steps below move it for 0.12 seconds, about 2.2 units at a speed of 18.
    stage.Fire({.Ammo = kChemistBolt, .Damage = 320, .Gravity = -1.5f, .Splash = 3.8f, .Lifesteal = 0.25f},
               release, stage.Lob(18, 1.2f));
    stage.Repeat(
        10, {{Stepped::Projectiles, 0.012f}, {Stepped::SiphonBeams, 0.016f}, {Stepped::Tracers, 0.018f}});
    stage.OrbitAndSettle(-28);
}

void DebugStageGuardianBowAndArrowRainCloneForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Guardian, 2, 11)) return;
    const glm::vec3 release = stage.At(kBowRelease);
    const glm::vec3 stuckAt = stage.GroundAt({.Ahead = 4.5f, .Right = -0.9f});
    // The arrow is planted directly instead of being shot; the direction from the release point
    // gives it the slant of a real flight.
    battle.Ordnance().Arrows().SpawnEmbeddedSurfaceArrow(
        {.HitPos = stuckAt, .HitNormal = kUp, .FlightDir = Towards(release, stuckAt)},
        {.BlastDamage = 280,
         .BlastRadius = 3.8f,
         .CritChance = 0.12f,
         .CritMult = 1.8f,
         .OwnerTeam = BattleTeam::Local,
         .KillIconPath = std::string(kKillIconArrow),
         .ProjectileMeshPath = std::string(kArrowMesh),
         .WeaponModelKey = {}});

    const glm::vec3 rainAt = stage.GroundAt({.Ahead = 5.8f, .Right = 1.1f});
    stage.Visuals().SpawnExplosionFx(rainAt + kUp * 0.14f, 4, false, ExplosionKind::Bow, "bow_01");
    stage.ShowEffect("vfx/vfx_new_arrows.vfx.cache", rainAt);
    stage.Fire({.Ammo = kArrow, .Damage = 320, .Gravity = -2.5f, .Splash = 3.8f}, release,
               stage.Lob(24, 2.5f));
    // The 0.11 seconds given to projectiles carry the fired arrow about 2.7 units. That is also
    // far less than the fuse DebugTriggerSingleArrowBlastForVerification waits out, so the planted
    // arrow is still there in the picture.
    stage.Repeat(11, {{Stepped::Projectiles, 0.01f}, {Stepped::Tracers, 0.02f}});
    stage.SettleCamera();
}

void DebugStageGunnerRpgCannonCloneForVerification(LumivexBattleController& battle,
                                                   bool showImpactExplosion) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Gunner, 1, 9)) return;
    // Shows either the impact or the launch, never both. The impact scene returns early and
    // doesn't turn the camera aside.
    if (showImpactExplosion) {
        const glm::vec3 impact = stage.GroundAt({.Ahead = 6});
        BotActor* enemy = stage.ExposeEnemyAt(impact);
        if (enemy) enemy->HopOffsetY = enemy->HopVelY = 0;
        stage.Fire({.Ammo = kRocket, .Damage = 460, .Splash = 5.6f}, impact + kUp * 1.5f, kUp * -45.0f);
        stage.FlyUntilImpact(0.014f, 10);
        // Projectiles aren't moved here, as this scene fires nothing after the impact.
        stage.FollowBlast(enemy, false);
        stage.SettleCamera();
        return;
    }
    const eng::Ray barrel(stage.Muzzle({.Ahead = 0.58f, .Up = 1.14f}), glm::normalize(stage.Lob(24, 1.4f)));
    stage.ShowMuzzle("rpg", "rpg_01", barrel);
    // Starts 0.35 in front of the muzzle and is stepped for 0.112 seconds, so it is shown about
    // 3.1 units further on, still in flight unless something stops it.
    stage.Fire({.Ammo = kRocket, .Damage = 440, .Splash = 5.2f}, barrel.at(0.35f), barrel.direction * 28.0f);
    stage.Repeat(8, {{Stepped::Projectiles, 0.014f}, {Stepped::Tracers, 0.012f}});
    stage.OrbitAndSettle(-38);
}

// Puts together the picture of a hitscan hit and of a miss from separate effects. No shot is fired
// through the weapon code.
void DebugStageHitscanMuzzleShellsAndImpactsForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.OpenLane(Occupation::Assassin, 1, 7)) return;
    const glm::vec3 muzzle = stage.Muzzle({.Ahead = 0.55f, .Up = 1.12f});
    // One unit above the ground, at body height; the enemy's feet go back down by the same amount.
    const glm::vec3 target = stage.GroundAt({.Ahead = 6}) + kUp;
    stage.ExposeEnemyAt(target - kUp);
    const eng::Ray barrel(muzzle, Towards(muzzle, target));

    stage.ShowMuzzle("smg", "smg_ak74", barrel);
    const eng::Ref<eng::Object> trail = stage.ShowEffect("vfx/vfx_s_sniper_trail.vfx.cache", barrel.at(0.65f),
                                                         {.Rotation = eng::lookRotation(barrel.direction)});
    const std::array path{barrel.at(0.25f), eng::lerp(muzzle, target, 0.35f), eng::lerp(muzzle, target, 0.7f),
                          target};
    // The effect stands still, so its ribbon is given points along the shot: just past the muzzle,
    // at 35 and 70 percent of the way, and at the target.
    if (trail) PdeVfxPlayer::SeedRibbonTrailArc(trail, path);
    stage.Visuals().SpawnTexturedTracer(muzzle, target, "vfx/textures/vfx_gun_trail.dds",
                                        {1, 0.96f, 0.78f, 0.96f}, 0.055f, 0.25f);
    // Turned back along the shot, so that the impact faces the shooter.
    stage.ShowEffect("vfx/vfx_bullet_head.vfx.cache", target + kUp * 0.28f,
                     {.Rotation = eng::lookRotation(-barrel.direction), .Scale = 1.15f});

    const glm::vec3 miss = stage.GroundAt({.Ahead = 4.4f, .Right = -1.1f});
    stage.ShowEffect("vfx/vfx_bullet_stone.vfx.cache", miss + kUp * 0.05f, {.Scale = 1.25f});
    stage.Visuals().SpawnPcSurfaceDecal(
        miss, kUp, {.Texture = "decal/textures/shothole_stone.dds", .Size = 0.45f, .Duration = 4});
    stage.Repeat(5, {{Stepped::Tracers, 0.018f}});
    stage.OrbitAndSettle(-32);
}

void DebugTriggerSingleArrowBlastForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.HasHero()) return;
    stage.State.Motion->BlastFallGraceTimer = stage.State.Motion->VerticalVel = 0;
    // Keeps blasts from earlier scenes from counting against this one.
    stage.ForgetRecentBlasts();
    // At a speed of 42 one step of 0.05 covers 2.1 units, more than the 1.4 down to the hero's
    // level, so the first step lands it.
    stage.Fire({.Ammo = kBlastArrow, .Damage = 180, .Splash = 3.8f, .CritChance = 0.08f, .CritMult = 1.5f},
               stage.At({.Ahead = 0.5f, .Up = 1.4f}), kUp * -42.0f);
    const StuckArrows& arrows = battle.Ordnance().Arrows();
    // One step lands the arrow and 33 burn its fuse, which rounding leaves just short of its end.
    for (int step = 0; step < 35 && (stage.IsAnythingFlying() || !arrows.Active().empty()); ++step)
        stage.Step(Stepped::Projectiles, 0.05f);
    // The loop above moves projectiles alone; hero and bots get their 0.128 seconds after the
    // blast, to be seen thrown.
    stage.Repeat(8, {{Stepped::Hero, 0.016f}, {Stepped::Bots, 0.016f}});
    stage.SettleCamera();
}

void DebugTriggerMovingKnifeSpinForVerification(LumivexBattleController& battle) {
    const BattleStage stage(battle);
    if (!stage.HasHero()) return;
    BattleState& state = stage.State;
    // The swing starts with the stick pushed and the hero already at speed, so that it is taken as
    // a strike on the move. The stick is released after the one frame, or the hero would walk on.
    state.Input->JoystickMove = {0.45f, 0.88f};
    state.Motion->SmoothedHorizVel = stage.Hero().forward() * 5.2f;
    state.Loadout->FireTimer = 0;
    battle.Weapons().Trigger().FireWeapon();
    StepPreviewFrame(battle, 0.09f);
    state.Input->JoystickMove = {0, 0};
}

void DebugVerifyMeleeWallOcclusionForVerification(LumivexBattleController& battle) {
    WeaponStage stage(battle);
    if (!stage.HasHero() || !stage.State.Match->BattleRoot) return;
    HeroLoadout& loadout = *stage.State.Loadout;
    // Refers to the slot itself and is read only before ApplyOccupationDefaults, which may replace
    // the slot's contents.
    const std::string& model = loadout.WeaponSlots[2].ModelId;
    if (!eng::containsCaseless(model, "shield") && !eng::containsCaseless(model, "knives"))
        battle.ApplyOccupationDefaults(Occupation::Gunner);
    stage.Draw(2);
    loadout.FireTimer = loadout.WeaponSlots[2].SlotReloadTimer = 0;
    // Leaves before the wall is built, so there is nothing to take down.
    if (!stage.ExposeEnemyAt(stage.GroundAt({.Ahead = 1.9f}))) return;

    const auto wall =
        eng::createShape(eng::Shape::Cube, "DebugOcclusionTestWall", stage.State.Match->BattleRoot);
    // A swing goes on striking for a few frames, which would reach the enemy once the wall is gone.
    const ScopeExit takeDown([&] {
        battle.Weapons().Melee().CancelSwing();
        eng::destroyNow(wall);
    });
    // The enemy stands 1.9 ahead. The wall is centred at 0.95 and 0.35 thick, so it fills the
    // space from 0.775 to 1.125, between the two. It reaches from 0.25 below the hero's feet to
    // 2.25 above them.
    wall->setPositionAndRotation(stage.At({.Ahead = 0.95f, .Up = 1}), stage.Hero().rotation());
    wall->setLocalScale({3, 2.5f, 0.35f});
    battle.Weapons().Trigger().FireWeapon();
}

// Measures how high the same blast lifts a standing hero and one that has just jumped, both from
// the same spot. Returns default gains without a hero controller.
RocketJumpGains DebugSimulateGunnerRocketJumpComparison(LumivexBattleController& battle) {
    // A slight downward speed presses the hero to the ground, as when standing.
    constexpr float kStandingVel = -2;
    WeaponStage stage(battle);
    BattleState& state = stage.State;
    if (!stage.HasHero() || !state.Body->PlayerCc) return {};
    const glm::vec3 start = stage.Hero().position();
    // Both measurements must begin alike, so position, vertical speed and knockback are put back
    // each time.
    const auto returnToStart = [&](float verticalVel) {
        stage.MoveHero(start);
        state.Motion->VerticalVel = verticalVel;
        state.Motion->BlastKnockbackVel = eng::kZero;
    };

    RocketJumpGains gains;
    returnToStart(kStandingVel);
    stage.ForgetRecentBlasts();
    // Five seconds in the past, so the standing case isn't taken for a recent jump.
    state.Motion->LastJumpInputTime = eng::gameTime() - 5;
    state.Input->JumpQueued = state.Input->JumpHeld = false;
    // A small push down lets the controller register the ground before the blast.
    state.Body->PlayerCc->move(kUp * -0.25f);
    gains.StandingGainY = MeasureBlastRise(stage, 55);

    // Stands for a jump that has just begun, together with the fresh input time and the held
    // button. The gain includes the jump's own height: 8.4 alone would rise about 1.5 units in
    // MeasureBlastRise.
    returnToStart(8.4f);
    stage.ForgetRecentBlasts();
    state.Motion->LastJumpInputTime = eng::gameTime();
    state.Input->JumpHeld = true;
    gains.RocketJumpGainY = MeasureBlastRise(stage, 75);
    state.Input->JumpHeld = false;

    returnToStart(kStandingVel);
    // The hero is back at the start, so the air time from the blasts must not run on.
    state.Motion->BlastLaunchAirTimer = 0;
    return gains;
}

// Reads the armour and its visible effect separately before and after one hit, since the effect
// may break while the damage reduction goes on. The skill stays equipped and the health stays low
// afterwards.
IronWallReadings DebugTestIronWallHitBreakForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!stage.HasHero() || !systems) return {};
    systems->EquippedBossSkillIndex = kBossSkillIronWall;
    // Only a level below 1 is replaced; a higher one is tested as it is.
    if (int& level = systems->BossSkillLevels[kBossSkillIronWall]; level < 1) level = 3;
    BattleState& state = stage.State;
    // Must be set before the hero is stepped, as the first readings are taken after that step.
    // With a maximum of 1000 this leaves 240, and a hit of 80 still leaves 160 before any
    // reduction.
    state.Vitals->PlayerHp = 0.24f * state.Vitals->PlayerMaxHp;
    // Spawn protection or a roll could keep the hit from landing.
    state.Vitals->PlayerSpawnProtection = state.Motion->RollTimer = 0;
    state.Status->IronWallVfxBrokenByHit = false;

    const HeroBuffs& buffs = battle.Actors().Buffs();
    IronWallReadings readings;
    stage.Step(Stepped::Hero, 0.05f);
    readings.ActiveBeforeHit = buffs.IsIronWallArmorActive();
    readings.VfxVisibleBeforeHit = buffs.IsIronWallVfxVisible();
    battle.Combat().ToHero().ApplyDamageToPlayer(80, "TestShot", kKillIconDefault, stage.At({.Ahead = 4}));
    stage.Step(Stepped::Hero, 0.05f);
    readings.VfxVisibleAfterHit = buffs.IsIronWallVfxVisible();
    readings.ReductionRemainsActive = buffs.IsIronWallArmorActive();
    return readings;
}

void DebugDetonateTacticalGrenadeAt(LumivexBattleController& battle, std::string_view grenadeModelKey,
                                    const glm::vec3& worldPos, BattleTeam ownerTeam) {
    // Spaces around the key and capitals don't matter: " Grenade_92 " finds the same item as
    // "grenade_92", which is also used for an empty key.
    const std::string key = eng::lower(eng::trim(grenadeModelKey.empty() ? "grenade_92" : grenadeModelKey));
    const ThrownItem& item = ThrownItemOf(key);
    // Never enters the list of flying projectiles. It exists just to carry the item's values into
    // the explosion, so it needs no velocity and no step. Without a known projectile mesh the path
    // is built from the key, as in mesh/weapon/grenade_92/rv1_lod0.
    const ActiveProjectile grenade(
        {.Kind = ExplosionKind::Grenade,
         .Start = worldPos,
         .SplashRadius = item.Radius,
         .Damage = item.Damage,
         .CritMult = 1.5f,
         .OwnerTeam = ownerTeam,
         .OwnerName = kDefaultPlayerName,
         .KillIconPath = std::string(kKillIconGrenade),
         .Explosive = true,
         .ProjectileMeshPath = ResolveProjectileMeshPath(key).value_or("mesh/weapon/" + key + "/rv1_lod0"),
         .IsFromLocalPlayer = ownerTeam == BattleTeam::Local,
         .WeaponModelKey = key});
    battle.Ordnance().Bursts().ExplodeProjectileNow(grenade, worldPos);
}

} // namespace lumivex
