/*
 * Carries out a shot whose damage and aim are already decided. FireAtTarget tries the flying kinds
 * first, a boss's rocket, a grenadier's grenade and the weapons in the projectile table, and falls
 * back to rays. A projectile takes its damage and owner along into the ordnance code, while a ray
 * finds its hit and deals damage within the call. The result tells the caller which of the two
 * happened. Deployables have an entry of their own, without any hit test.
 */
#include "battle/bots/bot_shots.h"

#include "battle/actors/actor_kinds.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/hit_shapes.h"
#include "battle/bots/bot_step.h"
#include "battle/bots/bot_weapon.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/skills/boss_skills.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/weapon_titles.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/random.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace lumivex {

namespace {

constexpr eng::Color kAllyTracer{0.32f, 0.82f, 1, 0.94f}, kEnemyTracer{1, 0.44f, 0.32f, 0.94f},
    kDeployableTracer{1, 0.58f, 0.24f, 0.95f};
// Farther than the 64 units at which BotFrame lets the longest weapons engage, so a ray doesn't
// end short of a target.
constexpr float kHitscanRange = 72;
constexpr std::string_view kMinionGrenade = "ba03monster_grenade_001";
/// Shots at farther targets show no muzzle flash and no impact on an actor.
constexpr float kMuzzleEffectRange = 32, kImpactEffectRange = 24;

// How a weapon's projectile flies. A weapon class without a row in the table below fires rays
// instead, so adding a row changes how its bots shoot.
struct ProjectileClass {
    WeaponClass Class;
    ExplosionKind Kind;
    float Speed = 0, Gravity = 0;
    float AimHeight = 0;
    float Splash = 0; ///< 0 doesn't explode
    bool GasPoison = false;
};

// Gravity left at 0 means a straight flight, and Splash left at 0 makes a bolt that strikes
// without exploding.
constexpr ProjectileClass kProjectileClasses[] = {
    {.Class = WeaponClass::Rpg,
     .Kind = ExplosionKind::Rocket,
     .Speed = 29,
     .AimHeight = 0.22f,
     .Splash = 2.95f},
    {.Class = WeaponClass::Bow,
     .Kind = ExplosionKind::Bow,
     .Speed = 36,
     .Gravity = -15.8f,
     .AimHeight = 0.85f,
     .Splash = 2.95f},
    {.Class = WeaponClass::GrenadeLauncher,
     .Kind = ExplosionKind::LauncherShell,
     .Speed = 29,
     .Gravity = -15,
     .AimHeight = 0.35f,
     .Splash = 2.95f,
     .GasPoison = true},
    {.Class = WeaponClass::Crossbow,
     .Kind = ExplosionKind::CrossbowBolt,
     .Speed = 72,
     .Gravity = -2.2f,
     .AimHeight = 0.85f,
     .GasPoison = true},
};

/// Straight ahead for a vector that is too short to have a direction.
glm::vec3 DirectionOr(const glm::vec3& vector, float minLengthSquared, const BotActor& bot) {
    // The threshold keeps normalize away from a zero vector, for instance when the aim point lies
    // on the muzzle.
    return eng::lengthSquared(vector) > minLengthSquared ? glm::normalize(vector) : bot.Root->forward();
}

// Tests the chosen target only, not other actors near the line. One that is dead or under spawn
// protection gives no hit, and the shot flies on. The ray's MaxDist has to end at the wall, or
// bodies behind it would be hit.
std::optional<glm::vec3> HitOnTarget(const BattleState& state, const BotTarget& target, const BodyRay& ray) {
    std::optional<BodyHit> hit;
    if (target.Actor && target.Actor->Alive && target.Actor->SpawnProtection <= 0)
        hit = TryIntersectRayWithBotSilhouette(state, ray, *target.Actor);
    else if (target.IsPlayer && state.Vitals->PlayerAlive && state.Vitals->PlayerSpawnProtection <= 0)
        hit = TryIntersectRayWithChibiSilhouette(ray, {.Root = state.Body->PlayerGo});
    return hit ? std::optional(hit->Point) : std::nullopt;
}

} // namespace

// Hits without a ray of its own, because BotFire has already checked the line of sight to this
// point. The tracer is only for show.
void BotShots::FireAtDeployable(const BotShot& shot, const DeployablePtr& deployable) {
    _effects.Shots().SpawnTravellingSingleBulletRound(shot.Muzzle, shot.AimPoint, shot.Weapon.Class,
                                                      kGunTrailTexture, kDeployableTracer);
    _ordnance.Placed().DamageDeployable(deployable, shot.Damage, false, shot.AimPoint);
}

bool BotShots::FireAtTarget(const BotStep& step, const BotShot& shot) {
    const BotActor& bot = step.Bot;
    // Comes before the kind of shot is chosen, so projectiles get the flash as well as rays.
    if (step.Target.Distance < kMuzzleEffectRange) {
        _effects.Shots().SpawnWeaponMuzzleAndShellPcVfx(shot.Weapon.Class, bot.WeaponModelId, shot.Muzzle,
                                                        eng::normalizeSafe(shot.AimPoint - shot.Muzzle),
                                                        bot.Root);
    }
    if (bot.IsBoss && (bot.BurstShotsRemaining == 0 || _state.Random.chance(0.42f))) {
        _bosses.LaunchRocket(step.Bot, shot.Muzzle, shot.AimPoint);
        return true;
    }
    // Goes before the weapon table, so the minion's own grenade wins over whatever its weapon
    // would launch.
    if (bot.IsMonsterMinion && bot.MinionArchetype == kMinionGrenadier) {
        LaunchMinionGrenade(step, shot);
        return true;
    }
    // Does nothing and returns false for a class without a row, which leaves the shot to the rays.
    if (!bot.IsBoss && TryLaunchWeaponProjectile(step, shot)) return true;
    FireHitscan(step, shot);
    return false;
}

// Uses fixed damage and the target's present position, ignoring the rolled damage and the lead, so
// a target that keeps running can get away from it.
void BotShots::LaunchMinionGrenade(const BotStep& step, const BotShot& shot) {
    // The launch velocity is worked out for this gravity, and the projectile must fly with the
    // same value, or the arc would miss its point.
    constexpr float kGravity = -14.5f;
    const glm::vec3 velocity = ComputeExactBallisticLaunchVelocity(
        shot.Muzzle, step.Target.Position + eng::kUp * 0.5f, 22, kGravity);
    _ordnance.Flying().SpawnProjectile(
        {.Kind = ExplosionKind::LauncherShell,
         .Start = shot.Muzzle + eng::normalizeSafe(velocity) * 0.25f,
         .Velocity = velocity,
         .Gravity = kGravity,
         .SplashRadius = 2.8f,
         .Damage = 120,
         .CritChance = 0.06f,
         .CritMult = 1.8f,
         .OwnerTeam = step.Bot.Team,
         .OwnerName = step.Bot.Name,
         .OwnerBot = step.Bot.Ref(),
         .KillIconPath = std::string(kKillIconGrenade),
         .Explosive = true,
         .ProjectileMeshPath = ProjectileMeshOf(ExplosionKind::Grenade, kMinionGrenade),
         .WeaponModelKey = std::string(kMinionGrenade)});
}

bool BotShots::TryLaunchWeaponProjectile(const BotStep& step, const BotShot& shot) {
    const auto* type =
        std::find_if(std::begin(kProjectileClasses), std::end(kProjectileClasses),
                     [&](const ProjectileClass& row) { return row.Class == shot.Weapon.Class; });
    if (type == std::end(kProjectileClasses)) return false;

    // Leads by 88 percent of the flight time. A rocket at 29 units flies for 1 s, so a target
    // running at 5 units a second is led by 4.4. The minimum keeps a little lead at point-blank
    // range.
    const float leadTime = 0.88f * std::max(step.Target.Distance / type->Speed, 0.04f);
    // Aims afresh instead of using the shot's AimPoint, whose lead is meant for rays and capped at
    // 0.32 s, too little for slow projectiles.
    const glm::vec3 aim = step.Target.Position + eng::kUp * type->AimHeight + shot.LeadVelocity * leadTime +
                          _state.Random.insideSphere() * 0.14f;
    // Without noticeable gravity a straight line is enough; the others need an arc that comes down
    // on the aim point.
    const glm::vec3 velocity =
        std::abs(type->Gravity) <= 0.5f
            ? eng::normalizeSafe(aim - shot.Muzzle) * type->Speed
            : ComputeExactBallisticLaunchVelocity(shot.Muzzle, aim, type->Speed, type->Gravity);
    // Starts a quarter of a unit ahead of the muzzle along the flight. If the velocity is close to
    // zero, the bot's facing gives the direction.
    _ordnance.Flying().SpawnProjectile({.Kind = type->Kind,
                                        .Start = shot.Muzzle + DirectionOr(velocity, 0.01f, step.Bot) * 0.25f,
                                        .Velocity = velocity,
                                        .Gravity = type->Gravity,
                                        .SplashRadius = type->Splash,
                                        .Damage = shot.Damage,
                                        .CritChance = 0.12f,
                                        .CritMult = 1.5f,
                                        .OwnerTeam = step.Bot.Team,
                                        .OwnerName = step.Bot.Name,
                                        .OwnerBot = step.Bot.Ref(),
                                        .KillIconPath = shot.Weapon.KillIconPath,
                                        .Explosive = type->Splash > 0,
                                        .ProjectileMeshPath = shot.Weapon.ProjectileMeshPath,
                                        .AppliesGasPoison = type->GasPoison,
                                        .WeaponModelKey = shot.Weapon.ModelId});
    return true;
}

void BotShots::FireHitscan(const BotStep& step, const BotShot& shot) {
    const BotActor& bot = step.Bot;
    const bool shotgun = shot.Weapon.Class == WeaponClass::Shotgun;
    const int pellets = shotgun ? 7 : 1;
    // Each of the seven pellets does 52 percent of the rolled damage, but at least 18. A roll of
    // 40 gives 21 a pellet and 147 if all hit; a roll of 30 would give 16 and is raised to 18.
    const int damage =
        shotgun ? std::max(eng::roundEven(static_cast<float>(shot.Damage) * 0.52f), 18) : shot.Damage;

    for (int pellet = 0; pellet < pellets; ++pellet) {
        // The first pellet keeps the exact aim point and the others scatter around it, so a weapon
        // with one bullet gets no extra spread.
        const glm::vec3 aim =
            pellet == 0 ? shot.AimPoint : shot.AimPoint + _state.Random.insideSphere() * 0.34f;
        const eng::Ray ray(shot.Muzzle, DirectionOr(aim - shot.Muzzle, 0.0001f, bot));
        // The wall is looked for first, because its distance limits how far the body test may
        // reach.
        const std::optional<eng::Hit> wall = RaycastCombatWorld(_state, ray, kHitscanRange);
        const float reach = wall ? wall->distance : kHitscanRange;
        // Asked again for each pellet, since an earlier one may have killed the target.
        const auto hit = HitOnTarget(_state, step.Target, {.Ray = ray, .MinDist = 0.27f, .MaxDist = reach});
        // Every second pellet draws a tracer: four for a shotgun's seven, and one for a single
        // bullet. It ends at the body, else at the wall, else at full range.
        if (pellet % 2 == 0) {
            _effects.Shots().SpawnTravellingSingleBulletRound(
                shot.Muzzle, hit.value_or(ray.at(reach)), shot.Weapon.Class, kGunTrailTexture,
                bot.IsAlly() ? kAllyTracer : kEnemyTracer, bot.IsBoss ? 120.0f : 0.0f);
        }
        if (!hit) continue;
        // A hit on anyone but the player implies an actor, because HitOnTarget finds no others.
        // HitActor relies on that when it dereferences the target.
        if (step.Target.IsPlayer)
            HitPlayer(step, shot, *hit, damage, pellet == 0);
        else
            HitActor(step, shot, *hit, damage, pellet == 0);
    }
}

// Each pellet that hits does damage, but the impact effect and any lasting condition depend on the
// first one. If that misses, the others bring damage alone.
void BotShots::HitPlayer(const BotStep& step, const BotShot& shot, const glm::vec3& point, int damage,
                         bool isFirst) {
    BotActor& bot = step.Bot;
    if (isFirst) {
        // Turned to look back along the shot, towards the muzzle.
        _effects.Fx().SpawnAuthenticPcVfx(
            "vfx/vfx_bullet_own_body.vfx.cache", point,
            {.Rotation = eng::lookRotation(shot.Muzzle - point), .Scale = 0.85f});
    }
    // No critical flag goes along. The damage passed in already contains the critical factor.
    _combat.ToHero().ApplyDamageToPlayer(damage, bot.Name, shot.Weapon.KillIconPath, bot.Root->position(),
                                         bot.Ref());
    if (!isFirst) return;

    using enum WeaponClass;
    const WeaponClass weapon = shot.Weapon.Class;
    // The poison is checked before the burning, so a shot brings one or the other, not both.
    if (bot.Occupation == Occupation::Chemist &&
        (weapon == Sprayer || weapon == Crossbow || weapon == GrenadeLauncher))
        _combat.HeroConditions().InflictPlayerPoison(5, 28, bot.Name, bot.Ref());
    else if (bot.IsBoss)
        _combat.HeroConditions().InflictPlayerBurn(4, 30, bot.Name, bot.Ref());
}

void BotShots::HitActor(const BotStep& step, const BotShot& shot, const glm::vec3& point, int damage,
                        bool isFirst) {
    // Only the effect depends on distance and on the first pellet; the damage below comes with
    // each pellet that hits.
    if (isFirst && step.Target.Distance < kImpactEffectRange) {
        _effects.Fx().SpawnAuthenticPcVfx(
            kBulletBodyVfx, point, {.Rotation = eng::lookRotation(shot.Muzzle - point), .Scale = 0.85f});
    }
    // Unlike the hero's damage, this carries the critical and headshot flags. They were rolled
    // once, so all pellets of a shot share them.
    _combat.ToActors().ApplyBotDamage(*step.Target.Actor, {.Damage = damage,
                                                           .Crit = shot.IsCrit,
                                                           .IsHeadshot = shot.IsHeadshot,
                                                           .HitWorldPos = point,
                                                           .AttackerName = step.Bot.Name,
                                                           .AttackerBot = step.Bot.Ref(),
                                                           .WeaponRes = shot.Weapon.ModelId,
                                                           .AttackerTeam = step.Bot.Team});
}

} // namespace lumivex
