/*
 * Carries out the local hero's melee swings and projectile launches. A swing advances a timed
 * combo, sets the fire timer, turns the body to the aim and opens the melee contact, while
 * deployables are struck at once in the same call. A launch takes its ballistics from a table by
 * weapon class, solves the velocity from just ahead of the muzzle to the point under the
 * crosshair, and hands the filled description to the ordnance. Extras of the hero's occupation
 * must be in place before that hand-over.
 */
#include "battle/weapons/launch.h"

#include "battle/arena/combat_rays.h"
#include "battle/combat/damage_rolls.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "battle/view/crosshair.h"
#include "battle/weapons/melee_contacts.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <utility>

namespace lumivex {

namespace {

constexpr std::array<std::string_view, 3> kComboClips{"stdshoot1", "stdshoot2", "stdshoot3"};
constexpr int kLastComboStep = 2;
// Longer than 0.88, the longest wait that Swing sets after the first or second step, so even a
// slow weapon can continue its combo. The last step waits longer, but the first step follows it in
// either case.
constexpr float kComboWindowSeconds = 0.95f;

constexpr LevelTable<float> kLifestealRatio{0.18f, 0.26f, 0.34f, 0.42f, 0.5f};
constexpr LevelTable<float> kSmokeArrowCooldown{30, 29, 28, 27, 25};

struct Ballistics {
    lumivex::WeaponClass WeaponClass = lumivex::WeaponClass::Smg;
    ExplosionKind Kind = ExplosionKind::Grenade;
    // Gravity is negative for a downward pull. The rocket's row leaves it at zero.
    float Speed = 0, Gravity = 0;
    float MuzzleClearance = 0.16f; ///< how far ahead of the muzzle it starts
};
// This table also decides what can be launched: LaunchesProjectiles is true only for a class with
// a row here, and LaunchProjectile does nothing for the others.
constexpr Ballistics kBallistics[] = {
    {.WeaponClass = WeaponClass::Crossbow,
     .Kind = ExplosionKind::CrossbowBolt,
     .Speed = 80,
     .Gravity = -2.2f},
    {.WeaponClass = WeaponClass::Bow, .Kind = ExplosionKind::Bow, .Speed = 30, .Gravity = -15.8f},
    {.WeaponClass = WeaponClass::Rpg, .Kind = ExplosionKind::Rocket, .Speed = 30, .MuzzleClearance = 0.4f},
    {.WeaponClass = WeaponClass::Grenade, .Kind = ExplosionKind::Grenade, .Speed = 26, .Gravity = -16},
    {.WeaponClass = WeaponClass::GrenadeLauncher,
     .Kind = ExplosionKind::LauncherShell,
     .Speed = 26,
     .Gravity = -16},
};

// The pointer leads into the constant table, so it stays valid; it is null for a class without a
// row.
const Ballistics* FindBallistics(WeaponClass weaponClass) {
    const Ballistics* found = std::ranges::find(kBallistics, weaponClass, &Ballistics::WeaponClass);
    return found == std::end(kBallistics) ? nullptr : found;
}

bool IsDualBlade(const HeroBody& body) {
    return body.PlayerAnimator && body.PlayerAnimator->IsDualBladeMeleeActive();
}

// The model's id is enough by itself, so a saw is recognised even without an animator. "saw" may
// stand anywhere in the id, in either case.
bool IsSaw(const HeroBody& body, std::string_view modelId) {
    return (body.PlayerAnimator && eng::equalCaseless(body.PlayerAnimator->WeaponAnimSet, "knives_08")) ||
           eng::containsCaseless(modelId, "knives_08") || eng::containsCaseless(modelId, "saw");
}

} // namespace

bool LaunchesProjectiles(WeaponClass weaponClass) { return FindBallistics(weaponClass) != nullptr; }

void Launch::Swing(const WeaponShot& shot) {
    HeroLoadout& loadout = *_state.Loadout;
    // An expired window starts again at the first step. The remainder keeps the step within the
    // three entries of kComboClips, which it indexes below.
    const int step = loadout.MeleeComboWindowTimer > 0 ? loadout.MeleeComboStep % 3 : 0;
    const bool lastStep = step == kLastComboStep;
    loadout.MeleeComboWindowTimer = kComboWindowSeconds;
    loadout.MeleeComboStep = (step + 1) % 3;
    // The rate is clamped before the division, so a rate of zero can't divide by zero. A rate of 2
    // gives 0.5 seconds; a rate of 1 would give 1 and is cut to 0.88.
    const float interval = std::clamp(1 / std::clamp(shot.Rate, 0.35f, 2.85f), 0.34f, 0.88f);
    // The last step costs 12% more time: 0.56 instead of 0.5.
    loadout.FireTimer = lastStep ? 1.12f * interval : interval;
    _state.Probes->DebugLastMeleeComboStep = step + 1;

    HeroMotion& motion = *_state.Motion;
    const glm::vec3 facing = eng::forwardOfYaw(_state.Aim->Yaw);
    motion.CharacterBodyYaw = _state.Aim->Yaw;
    // Drops what is left of an earlier smoothed turn, which would otherwise act on the yaw just
    // set.
    motion.BodyYawSmoothVel = 0;
    // A swing needs PlayerGo to exist; it isn't tested here.
    _state.Body->PlayerGo->setForward(facing);
    PlaySwingClip(shot, kComboClips[step], interval);
    ShowSwingTrail(shot, step);

    const bool assassin = _state.Setup->SelectedOccupation == Occupation::Assassin;
    // Replaces any lunge still under way instead of adding to it. The last step lunges furthest,
    // and an assassin further than the others at the same step.
    motion.MeleeLungeVel = facing * (assassin ? (lastStep ? 0.96f : 0.62f) : (lastStep ? 0.48f : 0.28f));
    const float reach = shot.WeaponClass == WeaponClass::Shield ? 2.22f
                        : IsDualBlade(*_state.Body)             ? 2.38f
                                                                : 2.18f;
    // Backstab needs both the assassin and knives, whereas the poison level depends on the
    // assassin alone and is 0 for everyone else.
    _uses.Melee.OpenSwing({.CanBackstab = assassin && shot.WeaponClass == WeaponClass::Knives,
                           .Range = reach,
                           .Damage = shot.Damage,
                           .PoisonLevel = assassin ? LearnedSkillLevel(kSkillPoisonBlade) : 0});
    StrikeDeployables(reach, shot.Damage.Nominal);
}

void Launch::PlaySwingClip(const WeaponShot& shot, std::string_view clip, float interval) {
    const glm::vec2 stick = _state.Input->JoystickMove;
    // Both limits are squares: a speed above 0.5 or a stick pushed beyond 0.2. The stick counts by
    // itself, so a hero who is just setting off already swings as a moving one.
    const bool moving =
        eng::lengthSquared(_state.Motion->SmoothedHorizVel) > 0.25f || glm::dot(stick, stick) > 0.04f;
    // Fits the clip to the time between swings: an interval of 0.5 plays at 1.04, while 0.88 would
    // give 0.59 and is held at 0.92. The weapon's clip uses the same speed and so keeps pace with
    // the hero's.
    const float speed = std::clamp(0.52f / interval, 0.92f, 1.52f);
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator) {
        // The overlay takes the full body only when the hero stands still.
        animator->TriggerActionOverlay(
            clip, {.fullBody = !moving, .speedMultiplier = speed, .blendIn = 0.03f, .blendOut = 0.09f});
    }
    // The weapon's own clips have the hero's names without "std".
    if (shot.WeaponClass == WeaponClass::Knives)
        TriggerEquippedWeaponPropClip(_state.Body->PlayerWeaponSocket, clip.substr(3), false, speed);
}

void Launch::ShowSwingTrail(const WeaponShot& shot, int comboStep) {
    const HeroBody& body = *_state.Body;
    Vfx& vfx = _uses.Effects.Fx();
    // A missing node just skips its effect. The node is also the parent, so the trail moves with
    // the weapon.
    const auto showAt = [&](eng::Object* node, std::string_view effect, float scale, float life,
                            const glm::vec3& localPoint = eng::kZero) {
        if (!node) return;
        vfx.SpawnAuthenticPcVfx(effect, node->pointToWorld(localPoint),
                                {.Rotation = node->rotation(), .Parent = node, .Scale = scale, .Life = life});
    };
    // Models without a muzzle tip use the weapon socket; if that is missing too, showAt draws
    // nothing.
    eng::Object* tip = body.PlayerMuzzleTip ? body.PlayerMuzzleTip : body.PlayerWeaponSocket;

    if (shot.WeaponClass == WeaponClass::Shield) {
        showAt(tip, "vfx/vfx_shield_trail.vfx.cache", 0.8f, 0.24f);
        showAt(body.PlayerLeftWeaponSocket, "vfx/vfx_shield_glow.vfx.cache", 0.85f, 0.2f, {0, 0, 0.215f});
    } else if (IsSaw(body, _state.Loadout->ActiveWeapon().ModelId)) {
        // The smoke starts at the shot's muzzle but hangs on the hero's body, so it needs no
        // weapon node.
        vfx.SpawnAuthenticPcVfx(
            kSawSmokeVfx, shot.Muzzle,
            {.Rotation = body.PlayerGo->rotation(), .Parent = body.PlayerGo, .Scale = 0.72f});
    } else if (IsDualBlade(body)) {
        // Right, left, then both.
        if (comboStep != 1) showAt(body.PlayerWeaponSocket, kKnifeTrailVfx, 0.72f, 0.22f);
        if (comboStep != 0) showAt(body.PlayerLeftWeaponSocket, kKnifeTrailVfx, 0.72f, 0.22f);
    } else {
        showAt(tip, kKnifeTrailVfx, 0.76f, 0.24f);
    }
}

void Launch::StrikeDeployables(float reach, int nominalDamage) {
    const glm::vec3 hero = _state.Body->Position();
    // Deployables take a quarter more than the nominal damage, without variance or criticals: 40
    // becomes 50.
    const int damage = eng::roundEven(static_cast<float>(nominalDamage) * 1.25f);
    ForEachEnemyDeployable(_state, [&](const DeployablePtr& target) {
        const glm::vec3 foot = target->Go->position(), center = foot + eng::kUp * 0.5f;
        // Height is tested apart from the reach, which is measured flat. A target more than 2.15
        // above or below the hero is out however near it stands.
        if (std::abs(foot.y - hero.y) > 2.15f) return;
        // Large targets can be struck from further away: with a reach of 2.18, a HitRadius of 1
        // allows 2.83, and a small one at least 2.48. Every target that passes is struck, not just
        // the nearest.
        if (eng::flatDistance(foot, hero) > reach + std::max(0.3f, 0.65f * target->HitRadius)) return;
        if (HasCombatWorldLineOfSight(_state, hero + eng::kUp * 1.05f, center, {.TargetRoot = target->Go}))
            _uses.Ordnance.Placed().DamageDeployable(target, damage, true, center);
    });
}

void Launch::LaunchProjectile(const WeaponShot& shot) {
    const Ballistics* ballistics = FindBallistics(shot.WeaponClass);
    if (!ballistics) return;
    const WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    const glm::vec3 target = _uses.Targeting.ResolveCrosshairTargetPoint(shot.AimRay, 120).Point;
    // Starts at most 30% of the way to the target, so a projectile doesn't begin behind something
    // close. A rocket aimed at a point 1 unit away starts 0.3 ahead instead of 0.4; the minimum is
    // 0.05.
    const float clearance =
        std::min(ballistics->MuzzleClearance, std::max(0.05f, 0.3f * glm::distance(shot.Muzzle, target)));
    const glm::vec3 start = shot.Muzzle + shot.DirectionTo(target) * clearance;
    // Solved from the shifted start, not from the muzzle, so the clearance has to be settled
    // first.
    const glm::vec3 velocity =
        ComputeExactBallisticLaunchVelocity(start, target, ballistics->Speed, ballistics->Gravity);
    // The flash follows the launch velocity, which for an arcing projectile can differ from the
    // straight line to the target.
    _uses.Effects.Shots().SpawnWeaponMuzzleAndShellPcVfx(shot.WeaponClass, weapon.ModelId, shot.Muzzle,
                                                         eng::normalizeSafe(velocity),
                                                         _state.Body->PlayerWeaponSocket);

    const bool bolt = shot.WeaponClass == WeaponClass::Crossbow;
    // The damage variance is rolled here, once for each launch, while the critical chance and
    // multiplier travel with the projectile. A bolt has neither splash nor explosion; for the
    // others a SplashBonus of 2 adds 1.3 to the radius.
    ProjectileLaunch launch{
        .Kind = ballistics->Kind,
        .Start = start,
        .Velocity = velocity,
        .Gravity = ballistics->Gravity,
        .SplashRadius = bolt ? 0 : UsableSplashRadius(weapon.SplashRadius) + 0.65f * shot.SplashBonus,
        .Damage = RollWeaponStatDamageVariance(_state, shot.Damage.Nominal),
        .CritChance = shot.Damage.CritChance,
        .CritMult = shot.Damage.CritMultiplier,
        .OwnerTeam = BattleTeam::Local,
        .OwnerName = LocalPlayerName(),
        .KillIconPath = weapon.KillIconPath,
        .Explosive = !bolt,
        .ProjectileMeshPath = ProjectileMeshOf(ballistics->Kind, weapon.ModelId),
        .IsFromLocalPlayer = true,
        .WeaponModelKey = weapon.ModelId,
    };
    if (launch.KillIconPath.empty()) launch.KillIconPath = bolt ? kKillIconArrow : kKillIconRocket;
    // Has to read the path before the launch is moved away below.
    _state.Probes->DebugLastFiredProjectileMesh = launch.ProjectileMeshPath;
    if (_state.Setup->SelectedOccupation == Occupation::Chemist) AddChemistExtras(shot.WeaponClass, launch);
    if (_state.Setup->SelectedOccupation == Occupation::Guardian && shot.WeaponClass == WeaponClass::Bow)
        PrepareBowArrow();
    // Comes last because it gives the launch away: the chemist's extras must already be in it, and
    // a smoke arrow must be armed before its projectile is spawned.
    _uses.Ordnance.Flying().SpawnProjectile(std::move(launch));
}

void Launch::AddChemistExtras(WeaponClass weaponClass, ProjectileLaunch& launch) const {
    launch.AppliesGasPoison =
        weaponClass == WeaponClass::GrenadeLauncher && LearnedSkillLevel(kSkillGasShell) >= 1;
    // Only a learned skill reaches the table, and only for the crossbow; otherwise the launch
    // keeps its default ratio.
    if (const int level = LearnedSkillLevel(kSkillLifeSteal);
        weaponClass == WeaponClass::Crossbow && level >= 1)
        launch.LifestealRatio = _state.Status->Conducted(AtLevel(kLifestealRatio, level));
}

// The glow appears with each guardian's bow shot that has a weapon socket, whether or not a smoke
// arrow follows.
void Launch::PrepareBowArrow() {
    if (eng::Object* hand = _state.Body->PlayerWeaponSocket) {
        _uses.Effects.Fx().SpawnAuthenticPcVfx(kBowGlowVfx, hand->position(),
                                               {.Rotation = hand->rotation(), .Parent = hand});
    }
    const int level = LearnedSpecialSkillLevel(*_state.Setup, kSkillSmokeArrow);
    // A remainder of up to 0.01 counts as run out. While the cooldown lasts, the shot still flies
    // but arms no smoke arrow and leaves the timer alone.
    if (level < 1 || _state.Status->PlayerSmokeArrowIcdTimer > 0.01f) return;
    _uses.Ordnance.Flying().ArmSmokeArrow(level);
    _state.Status->PlayerSmokeArrowIcdTimer = AtLevel(kSmokeArrowCooldown, level);
}

} // namespace lumivex
