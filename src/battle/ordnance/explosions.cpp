/*
 * Settles what a projectile does where it ends. A plain one strikes only the actor it hit. An
 * explosive one is first turned into an Explosion with its radius, critical roll and gas level,
 * and this then passes through the effect of its model, the gas cloud, the hero, the actors and
 * finally the placed deployables. The projectile's own client deals the damage and announces the
 * blast. A replica repeats the visuals, the push and some conditions, but neither harms anyone nor
 * places anything.
 */
#include "battle/ordnance/explosions.h"

#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/combat/damage_rolls.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/blasts.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/ordnance/zones.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_setup.h"
#include "content/catalogs/name_parts.h"
#include "content/occupation.h"
#include "content/thrown_items.h"
#include "engine/random.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

using eng::roundEven;

namespace {

// Used twice: as the power of the cloud left behind and as the strength of the poison a victim may
// catch from the blast itself.
constexpr LevelTable<int> kGasDamagePerTick{100, 140, 180, 220, 260};
constexpr LevelTable<float> kPlagueChance{0.2f, 0.25f, 0.3f, 0.35f, 0.4f};

int BlastRaysOf(ExplosionKind kind) {
    if (kind == ExplosionKind::Rocket) return 4;
    return kind == ExplosionKind::LauncherShell || kind == ExplosionKind::Grenade ? 2 : 1;
}

// The damage is the computed one, not what the victim lost. The callers differ in the smallest
// heal: 25 for a direct hit, 20 for a blast.
LifeSteal LifeStealOf(const ProjectileLaunch& shot, int damage, float minHeal, const glm::vec3& hitPos) {
    return {.Ratio = shot.LifestealRatio,
            .IsFromLocalPlayer = shot.IsFromLocalPlayer,
            .Damage = damage,
            .MinHeal = minHeal,
            .HitPos = hitPos};
}

} // namespace

// directBot is the actor the projectile ran into and may be null. A projectile that isn't
// explosive then ends without any effect.
void Explosions::ExplodeProjectileNow(const ActiveProjectile& projectile, const glm::vec3& hitPos,
                                      BotActor* directBot) {
    if (!projectile.Explosive) {
        if (directBot) HitDirectly(projectile, hitPos, *directBot);
        return;
    }

    // Only a chemist playing on this client has his learned gas level looked up. Every other
    // shooter's gas counts as level 1.
    const bool byLocalChemist =
        projectile.IsFromLocalPlayer && _state.Setup->SelectedOccupation == Occupation::Chemist;
    // The critical is rolled once here, so one blast is critical for all its victims or for none.
    // The radius is at least 1.8, even for a projectile with a smaller splash.
    const Explosion explosion{.Shot = projectile,
                              .Center = hitPos,
                              .Radius = std::max(projectile.SplashRadius, 1.8f),
                              .Crit = RollWeaponStatCritical(_state, projectile.CritChance),
                              .GasLevel = byLocalChemist ? LearnedSkillLevel(kSkillGasShell) : 1};
    _uses.Effects.Shots().SpawnExplosionFx(
        hitPos, explosion.Radius, projectile.AppliesGasPoison, projectile.Kind,
        projectile.WeaponModelKey.empty() ? projectile.ProjectileMeshPath : projectile.WeaponModelKey);
    // A replica was itself built from another client's shot, so announcing it again would show the
    // blast twice.
    if (!projectile.IsReplica)
        ShowBlastToOthers(_state, projectile.Kind, projectile.OwnerBot, projectile.IsFromLocalPlayer, hitPos);
    ApplyModelEffect(explosion);
    if (projectile.AppliesGasPoison && !projectile.IsReplica) {
        _uses.Placed.SpawnGasPoisonCloud(hitPos, AtLevel(kGasDamagePerTick, explosion.GasLevel),
                                         projectile.OwnerTeam, projectile.IsFromLocalPlayer,
                                         CreditOf(projectile));
    }

    // Called for replicas too, because HurtHero still has a wound to inflict when it deals no
    // damage.
    if (projectile.OwnerTeam != BattleTeam::Local) HurtHero(explosion);
    // The directly hit actor is dealt with in the same pass as the others, so he is hurt once and
    // not again by the splash.
    for (BotActor& actor : *_state.Actors) {
        if (!projectile.IsReplica && IsBlastVictim(actor, projectile.OwnerTeam))
            HurtActor(explosion, actor, &actor == directBot);
    }
    if (projectile.IsReplica) return;
    // Deployables take 90% of the base damage, without critical or falloff: 100 becomes 90. The
    // projectile's own SplashRadius applies here, not the raised one.
    _uses.Placed.DamageInBlast(hitPos, projectile.SplashRadius,
                               roundEven(0.9f * static_cast<float>(projectile.Damage)), projectile.OwnerTeam,
                               projectile.IsFromLocalPlayer);
}

// For projectiles that don't explode. There is no falloff and no weak point: a damage of 80 with a
// multiplier of 1.5 gives 120.
void Explosions::HitDirectly(const ActiveProjectile& projectile, const glm::vec3& hitPos, BotActor& victim) {
    if (projectile.IsReplica) return;
    const Strike strike =
        ResolveStrike(RollWeaponStatCritical(_state, projectile.CritChance), projectile.CritMult, false);
    const int damage = roundEven(static_cast<float>(projectile.Damage) * strike.Multiplier);
    _uses.Combat.ToActors().ApplyBotDamage(victim, HitByProjectile(projectile, damage, strike, hitPos));
    TryStealLife(_state, _uses.Effects, victim, LifeStealOf(projectile, damage, 25, hitPos));
}

// Concussion, smoke and magnetic field each replace the push, so they return from the switch. Only
// an ordinary blast gets past it to the impulse.
void Explosions::ApplyModelEffect(const Explosion& explosion) {
    const ActiveProjectile& shot = explosion.Shot;
    switch (ThrownItemOf(shot.ModelText()).Effect) {
    case ThrownEffect::Concussion:
        // Also runs for a replica, unlike the two zones below.
        return _uses.Blast.InflictConcussFlashBlindAt(explosion.Center, explosion.Radius, 3.6f);
    // A replica may end elsewhere, so its owner tells where these two are.
    case ThrownEffect::Smoke:
        if (shot.IsReplica) return;
        _uses.Areas.TrySpawnSmokeCoverZone(explosion.Center, explosion.Radius, kSmokeSeconds, false);
        return _uses.Placed.ShowToOthers(FieldAction::kSmoke, shot.OwnerTeam, explosion.Center);
    case ThrownEffect::MagneticField:
        if (shot.IsReplica) return;
        _uses.Areas.SpawnMagneticFieldZone(explosion.Center, explosion.Radius, kMagneticFieldSeconds,
                                           shot.OwnerTeam);
        return _uses.Placed.ShowToOthers(FieldAction::kMagnetic, shot.OwnerTeam, explosion.Center);
    case ThrownEffect::Blast:
        break;
    }
    // Not limited to the owner's client: a replica pushes as well.
    _uses.Blast.ApplyExplosionBlastImpulse({.Position = explosion.Center,
                                            .Radius = explosion.Radius,
                                            .BaseUpVel = 13.4f,
                                            .BaseRadialVel = 8.2f,
                                            .OwnerTeam = shot.OwnerTeam,
                                            .IsFromLocalPlayer = shot.IsFromLocalPlayer,
                                            .Rays = BlastRaysOf(shot.Kind)});
}

// The caller has already ruled out shots of the hero's own team. Outside the blast nothing
// happens, not even a condition.
void Explosions::HurtHero(const Explosion& explosion) {
    const ActiveProjectile& shot = explosion.Shot;
    const float fraction = BlastFalloffOnHero(_state, explosion.Center, explosion.Radius);
    if (fraction <= 0) return;

    Conditions& conditions = _uses.Combat.HeroConditions();
    if (!shot.IsReplica) {
        const float multiplier = explosion.Crit ? shot.CritMult : 1;
        // A fraction of 0.5, a damage of 120 and a critical multiplier of 2 give 120. At the rim,
        // 0.05 of 100 would be 5 and is raised to 8.
        int damage = std::max(roundEven(fraction * static_cast<float>(shot.Damage) * multiplier), 8);
        // Resistance comes after the floor of 8, so it works on the raised value.
        if (shot.AppliesGasPoison) damage = conditions.AfterPoisonResistance(damage, HitToxin::Gas);
        _uses.Combat.ToHero().ApplyDamageToPlayer(damage, shot.OwnerName, shot.KillIconPath, explosion.Center,
                                                  shot.OwnerBot);
        if (shot.AppliesGasPoison) conditions.InflictPlayerPoison(6, 32, shot.OwnerName, shot.OwnerBot);
    }
    // Outside the replica test, so a replica's rocket wounds as well. It takes a near hit: a
    // fraction of 0.45 or more.
    if (!shot.AppliesGasPoison && shot.Kind == ExplosionKind::Rocket && fraction >= 0.45f)
        conditions.InflictPlayerWound(7);
}

void Explosions::HurtActor(const Explosion& explosion, BotActor& victim, bool hitDirectly) {
    const ActiveProjectile& shot = explosion.Shot;
    // Armour stops only the projectile's own impact, judged by the boss part it last hit. The
    // blast still reaches the other actors.
    if (hitDirectly && IsStoppedByArmor(victim, shot.LastBossHitPartKind)) {
        ShowBlockedHit(_state, explosion.Center);
        return;
    }
    // A boss hit directly takes the full damage, and the part struck decides about the weak point.
    // Everyone else gets a share by distance, including an ordinary actor hit directly.
    const SplashFraction fraction =
        hitDirectly && victim.IsBoss
            ? SplashFraction{.Factor = 1, .OnWeakPoint = shot.LastBossHitPartKind == BossPart::WeakPoint}
            : SplashOnActor(_state, explosion.Center, explosion.Radius, victim);
    if (fraction.Factor <= 0) return;

    const Strike strike = ResolveStrike(explosion.Crit, shot.CritMult, fraction.OnWeakPoint);
    // A factor of 0.4, a damage of 150 and a multiplier of 1.5 give 90. Whoever is reached at all
    // loses at least 1.
    const int damage =
        std::max(roundEven(fraction.Factor * static_cast<float>(shot.Damage) * strike.Multiplier), 1);
    _uses.Combat.ToActors().ApplyBotDamage(victim, HitByProjectile(shot, damage, strike, explosion.Center));

    // The dead take no condition: it would survive the clean-up and still be active at their respawn.
    const bool survived = victim.IsPresent();
    // Life can be stolen from a victim this very hit has killed, but the puppet state needs a
    // survivor.
    if (TryStealLife(_state, _uses.Effects, victim, LifeStealOf(shot, damage, 20, explosion.Center))) {
        ShowStolenLife(_state, _uses.Effects);
        if (survived && _state.Random.chance(0.38f)) {
            victim.PuppetTimer = kPuppetDuration;
            _uses.Effects.Fx().SpawnAuthenticPcVfx(kPuppetVfx, victim.Root->position() + eng::kUp * 0.7f,
                                                   {.Parent = victim.Root, .Scale = 0.9f, .Life = 2});
        }
    }
    // Separate from the cloud left on the ground: this is a chance to carry off a longer poison of
    // 12 seconds, with chance and strength both taken from the gas level.
    if (survived && shot.AppliesGasPoison &&
        _state.Random.chance(AtLevel(kPlagueChance, explosion.GasLevel))) {
        victim.IsPlagueInfected = false;
        PoisonActor(_uses.Effects, victim, 12, AtLevel(kGasDamagePerTick, explosion.GasLevel),
                    shot.IsFromLocalPlayer, CreditOf(shot));
    }
}

} // namespace lumivex
