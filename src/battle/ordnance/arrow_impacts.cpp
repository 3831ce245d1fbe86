/*
 * Settles what a bolt, a bow arrow or a rain shaft does where it lands. Resolve picks one of three
 * paths by kind; each deals its direct damage, if it has any, and ends by handing a contact and a
 * charge to StuckArrows. The contact is taken after the damage, because the target may be gone by
 * then. A replica still shows effects and sticks, but deals no direct damage, and its flag goes
 * along in the charge.
 */
#include "battle/ordnance/arrow_impacts.h"

#include "audio/sound_synthesizer.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/damage_rolls.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_setup.h"
#include "content/occupation.h"
#include "engine/random.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

using eng::kUp;
using eng::roundEven;

namespace {

// One step for each of five skill levels, from 26 to 50 percent.
constexpr LevelTable<float> kPuppetChance{0.26f, 0.32f, 0.38f, 0.44f, 0.5f};

/// Call it after the damage: an arrow doesn't stick to a deployable that it has destroyed.
ArrowContact ContactOf(const ProjectileHit& hit) {
    // A plain surface and the hero both give no target; the arrow then has just the point and its
    // directions.
    return {.HitPos = hit.Point,
            .HitNormal = hit.Normal,
            .FlightDir = hit.FlightDir,
            .StuckTarget = hit.Actor        ? hit.Actor->Root.get()
                           : hit.Deployable ? hit.Deployable->Go.get()
                                            : nullptr};
}

// Describes a shaft without a blast. The bow path starts from this too and turns it into a live
// charge, so a field added here reaches all three kinds.
ArrowCharge DecorationOf(const ActiveProjectile& shot) {
    return {.IsBolt = IsBoltKind(shot.Kind),
            .IsNonExplosiveDecor = true,
            .OwnerTeam = shot.OwnerTeam,
            .IsFromLocalPlayer = shot.IsFromLocalPlayer,
            .Credit = CreditOf(shot),
            .IsReplica = shot.IsReplica,
            .KillIconPath = shot.KillIconPath,
            .ProjectileMeshPath = shot.ProjectileMeshPath,
            .WeaponModelKey = shot.WeaponModelKey};
}

} // namespace

// Whatever is neither a bolt nor a Bow arrow lands as a rain shaft, so a new kind would do no
// damage until it gets a branch of its own.
void ArrowImpacts::Resolve(const ActiveProjectile& arrow, const ProjectileHit& hit) {
    if (IsBoltKind(arrow.Kind))
        ResolveBolt(arrow, hit);
    else if (arrow.Kind == ExplosionKind::Bow)
        ResolveBowArrow(arrow, hit);
    else
        ResolveRainShaft(arrow, hit);
}

float ArrowImpacts::DistanceToHero(const glm::vec3& point) const {
    return glm::distance(point, _state.Body->Position());
}

void ArrowImpacts::ResolveBolt(const ActiveProjectile& bolt, const ProjectileHit& hit) {
    if (hit.Actor) {
        StrikeWithBolt(bolt, hit);
    } else if (hit.Deployable) {
        // The replica check is nested on purpose of the chain: joined to the outer condition, it
        // would let a replica's hit fall through to the sound of a bare surface.
        if (!bolt.IsReplica)
            _uses.Placed.DamageDeployable(hit.Deployable, bolt.Damage, bolt.IsFromLocalPlayer, hit.Point);
    } else if (hit.What == ProjectileHit::Target::Hero) {
        if (!bolt.IsReplica)
            _uses.Combat.ToHero().ApplyDamageToPlayer(bolt.Damage, bolt.OwnerName, bolt.KillIconPath,
                                                      hit.Point, bolt.OwnerBot);
    } else if (auto* sound = MobileSoundSynthesizer::Instance()) {
        sound->PlayBulletImpact(DistanceToHero(hit.Point));
    }
    // Reached on each branch above, also when armor has stopped the bolt.
    _uses.Arrows.SpawnEmbeddedSurfaceArrow(ContactOf(hit), DecorationOf(bolt), 2.2f);
}

void ArrowImpacts::StrikeWithBolt(const ActiveProjectile& bolt, const ProjectileHit& hit) {
    BotActor& victim = *hit.Actor;
    Vfx& vfx = _uses.Effects.Fx();
    // Tested before the replica check, so a replica shows the blocked hit as well.
    if (IsStoppedByArmor(victim, bolt.LastBossHitPartKind)) {
        vfx.SpawnAuthenticPcVfx(kBulletMetalVfx, hit.Point, {.Rotation = eng::lookRotation(-hit.FlightDir)});
        ShowBlockedHit(_state, hit.Point);
        return;
    }

    // A replica leaves before the critical roll, so it neither hurts, heals nor makes a puppet.
    if (bolt.IsReplica) return;

    const Strike strike = ResolveStrike(RollWeaponStatCritical(_state, bolt.CritChance), bolt.CritMult,
                                        bolt.LastBossHitPartKind == BossPart::WeakPoint);
    // A bolt of 80 with a multiplier of 1.5 gives 120. The life steal below works from this final
    // number, not from the bolt's own damage.
    const int damage = roundEven(static_cast<float>(bolt.Damage) * strike.Multiplier);
    _uses.Combat.ToActors().ApplyBotDamage(victim, HitByProjectile(bolt, damage, strike, hit.Point));
    // A hit that rounds to nothing is still passed to ApplyBotDamage, but brings no sound, plague
    // effect or healing.
    if (damage < 1) return;

    // Root is checked again because the damage has just been dealt; life can be stolen even
    // without it.
    if (victim.Root) {
        if (auto* sound = MobileSoundSynthesizer::Instance())
            sound->PlayCrossbowSyringeHit(DistanceToHero(hit.Point));
        vfx.SpawnAuthenticPcVfx(kPlagueVfx, victim.Root->position() + kUp * 0.65f,
                                {.Parent = victim.Root, .Scale = 0.85f, .Life = 1.4f});
    }
    const LifeSteal steal{.Ratio = bolt.LifestealRatio,
                          .IsFromLocalPlayer = bolt.IsFromLocalPlayer,
                          .Damage = damage,
                          .MinHeal = 26,
                          .HitPos = hit.Point};
    // The puppet roll hangs on this as well: no stolen life, no puppet.
    if (!TryStealLife(_state, _uses.Effects, victim, steal)) return;
    ShowStolenLife(_state, _uses.Effects);
    if (eng::Object* hero = _state.Body->PlayerGo) {
        vfx.SpawnAuthenticPcVfx(kLifeBloodVfx, hero->position() + kUp * 0.85f,
                                {.Parent = hero, .Scale = 0.85f});
    }
    MaybeMakePuppet(victim);
}

// Needs the Chemist, a victim still present after the damage and the learned skill. The roll comes
// last, so it is drawn just when it can count. A further success sets the timer back to its full
// length instead of adding to it.
void ArrowImpacts::MaybeMakePuppet(BotActor& victim) {
    if (_state.Setup->SelectedOccupation != Occupation::Chemist || !victim.IsPresent()) return;
    const int level = LearnedSkillLevel(kSkillLifeSteal);
    if (level < 1 || !_state.Random.chance(AtLevel(kPuppetChance, level))) return;
    victim.PuppetTimer = kPuppetDuration;
    // Takes the same duration as the timer, so that the sign and the state end together.
    _uses.Effects.Fx().AttachTimedPcBuffVfx(victim.Root, kPuppetVfx, kPuppetDuration, 0.9f, kUp * 0.7f);
}

// An arrow of 500 deals 140 to an actor at a multiplier of 1, or 175 to a deployable, and its
// charge then holds the full 500, not the remainder. Hitting the hero or stopping armor does no
// damage at contact, but the charge is planted all the same.
void ArrowImpacts::ResolveBowArrow(const ActiveProjectile& arrow, const ProjectileHit& hit) {
    const auto fullDamage = static_cast<float>(arrow.Damage);
    if (hit.Actor && !IsStoppedByArmor(*hit.Actor, arrow.LastBossHitPartKind)) {
        // No critical at contact: the chance and the factor travel in the charge.
        const Strike strike = ResolveStrike(false, 1, arrow.LastBossHitPartKind == BossPart::WeakPoint);
        const int damage = roundEven(fullDamage * 0.28f * strike.Multiplier);
        if (!arrow.IsReplica)
            _uses.Combat.ToActors().ApplyBotDamage(*hit.Actor,
                                                   HitByProjectile(arrow, damage, strike, hit.Point));
    } else if (hit.Deployable && !arrow.IsReplica) {
        _uses.Placed.DamageDeployable(hit.Deployable, roundEven(fullDamage * 0.35f), arrow.IsFromLocalPlayer,
                                      hit.Point);
    }

    ArrowCharge charge = DecorationOf(arrow);
    charge.IsNonExplosiveDecor = false;
    charge.BlastDamage = fullDamage;
    // An arrow with little or no splash of its own still gets the smallest blast.
    charge.BlastRadius = std::max(arrow.SplashRadius, kMinArrowBlastRadius);
    charge.CritChance = arrow.CritChance;
    charge.CritMult = arrow.CritMult;
    charge.LifestealRatio = arrow.LifestealRatio;
    charge.SmokeArrowSkillLv = arrow.SmokeArrowSkillLv;
    _uses.Arrows.SpawnEmbeddedSurfaceArrow(ContactOf(hit), std::move(charge));
}

void ArrowImpacts::ResolveRainShaft(const ActiveProjectile& shaft, const ProjectileHit& hit) {
    if (auto* sound = MobileSoundSynthesizer::Instance())
        sound->PlayArrowRainVolleyHit(DistanceToHero(hit.Point));
    _uses.Effects.Fx().SpawnAuthenticPcVfx(kSparkVfx, hit.Point + kUp * 0.06f,
                                           {.Scale = 0.62f, .Life = 0.55f});
    ArrowContact contact = ContactOf(hit);
    // A shaft is bound to an actor but not to a deployable; there it stays at the point of the
    // hit.
    if (!hit.Actor) contact.StuckTarget = nullptr;
    _uses.Arrows.SpawnEmbeddedSurfaceArrow(contact, DecorationOf(shaft), 1.3f);
}

} // namespace lumivex
