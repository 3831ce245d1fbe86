/*
 * Resolves a sprayer shot at once against everything in front of the muzzle. Spray builds the
 * cones from the crosshair and the view, then goes through the actors, which must also be in
 * sight, and after them the deployables. Actors go on to Hit, which rolls the damage and may then
 * start the plague; deployables take the nominal damage without variance or critical hits.
 */
#include "battle/weapons/sprayer.h"

#include "battle/arena/combat_rays.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/damage_rolls.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "battle/view/crosshair.h"
#include "content/occupation.h"
#include "engine/random.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kPlagueChance{0.15f, 0.2f, 0.25f, 0.3f, 0.35f};
constexpr LevelTable<int> kPlagueDamage{80, 110, 140, 170, 200};

/// Two cones from the muzzle: one towards the aimed point, and a narrower one parallel to the view.
struct SprayCone {
    glm::vec3 Apex{0}, TowardsTarget{0}, AlongView{0};
    float Reach = 0;

    bool Contains(const glm::vec3& point, float radius) const {
        const glm::vec3 offset = point - Apex;
        // The radius stretches the distance but not the angles: with a reach of 14 and a radius of
        // 0.5, a point 14.4 away passes, but it must still lie within 22 or 18 degrees.
        return glm::length(offset) <= Reach + radius &&
               (eng::angleBetween(TowardsTarget, offset) <= 22 || eng::angleBetween(AlongView, offset) <= 18);
    }
};

} // namespace

void Sprayer::Spray(const WeaponShot& shot) {
    // A weapon with a shorter range still sprays 14 far. The same reach limits the search for the
    // crosshair's point.
    const float reach = std::max(_state.Loadout->ActiveWeapon().Range, 14.0f);
    const SprayCone cone{.Apex = shot.Muzzle,
                         .TowardsTarget = shot.DirectionTo(
                             _uses.Targeting.ResolveCrosshairTargetPoint(shot.AimRay, reach).Point),
                         .AlongView = shot.AimRay.direction,
                         .Reach = reach};
    _uses.Fx.SpawnAuthenticPcVfx("vfx/vfx_shenghua_atomizing_attack1_3rd.vfx.cache", shot.Muzzle,
                                 {.Rotation = eng::lookRotation(cone.TowardsTarget)});

    for (BotActor& actor : *_state.Actors) {
        if (!IsWeaponTarget(actor)) continue;
        const glm::vec3 foot = actor.Root->position();
        // The cone is tested first, so that sight is traced just for actors inside it.
        if (cone.Contains(foot + eng::kUp * 0.8f, actor.HitRadius) &&
            HasCombatWorldLineOfSight(_state, shot.Muzzle, foot + eng::kUp * 0.85f,
                                      {.TargetRoot = actor.Root}))
            Hit(actor, shot.Damage);
    }
    // Walls don't protect deployables.
    ForEachEnemyDeployable(_state, [&](const DeployablePtr& target) {
        const glm::vec3 center = target->Go->position() + eng::kUp * 0.55f;
        if (cone.Contains(center, target->HitRadius))
            _uses.Placed.DamageDeployable(target, shot.Damage.Nominal, true, center);
    });
}

void Sprayer::Hit(BotActor& victim, const WeaponDamage& damage) {
    // Taken before the damage, so both effects appear where the victim stood when it was hit.
    const glm::vec3 foot = victim.Root->position();
    const bool crit = RollWeaponStatCritical(_state, damage.CritChance);
    int dealt = RollWeaponStatDamageVariance(_state, damage.Nominal);
    // The critical multiplier applies to the varied damage: 100 with a multiplier of 1.5 deals
    // 150.
    if (crit) dealt = eng::roundEven(static_cast<float>(dealt) * damage.CritMultiplier);
    _uses.ToActors.ApplyBotDamage(victim, {.Damage = dealt, .Crit = crit, .FromLocalPlayer = true});
    _uses.Fx.SpawnAuthenticPcVfx(kPlagueVfx, foot + eng::kUp * 0.65f,
                                 {.Parent = victim.Root, .Scale = 0.82f, .Life = 1.4f});

    // Any other occupation gets level 0, whatever has been learned, so its spray carries no
    // plague.
    const int plague =
        _state.Setup->SelectedOccupation == Occupation::Chemist ? LearnedSkillLevel(kSkillPlague) : 0;
    // The order matters: level 0 must not reach the table, and Alive is read after the damage, so
    // a victim that the hit has killed isn't infected.
    if (plague < 1 || !victim.Alive || !_state.Random.chance(AtLevel(kPlagueChance, plague))) return;
    victim.BeginPoison({.Seconds = 12,
                        .DmgPerTick = AtLevel(kPlagueDamage, plague),
                        .IsPlague = true,
                        .FromLocalPlayer = true});
    _uses.Fx.SpawnAuthenticPcVfx(kPoisonVfx, foot + eng::kUp * 0.85f, {.Scale = 0.72f, .Life = 1.2f});
}

} // namespace lumivex
