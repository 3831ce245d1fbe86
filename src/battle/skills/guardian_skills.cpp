/*
 * Carries out the guardian's casts for the hero. Cure and shockwave pass the hero as caster to the
 * area skills, and the beacon is placed ahead of him. The arrow volley is the long path: it makes
 * sure of a bow, finds the muzzle and the crosshair's target, solves the flight of the central
 * arrow, and builds around it a frame from which the other arrows are spread. One launch
 * description then serves the whole volley, with start, velocity and damage rewritten for each
 * arrow.
 */
#include "battle/skills/guardian_skills.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/hero_hands.h"
#include "battle/actors/hero_health.h"
#include "battle/combat/damage_rolls.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/skills/area_skills.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "battle/view/crosshair.h"
#include "battle/weapons/launch.h"
#include "battle/weapons/weapon_specs.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace lumivex {

namespace {

constexpr float kVolleySpeed = 72, kVolleyGravity = -36, kVolleyRange = 115;

/// A volley's arrows: one flies to the crosshair, the others on a narrow ellipse around it.
struct VolleyPattern {
    // `Aim` needs every field filled in. Direction, Right and Up are unit vectors at right angles
    // to each other, and the outer arrows are turned about the last two.
    glm::vec3 Muzzle{0};
    CrosshairPoint Target;
    glm::vec3 Direction{0}, Right{0}, Up{0};
    float Speed = 0;
    int Count = 0;

    // Writes only the start and the velocity, so the caller can reuse one launch for all the
    // arrows.
    void Aim(int index, ProjectileLaunch& arrow) const {
        // Keeps an arrow from starting beyond a near target: at a distance of 0.4 the lead is at
        // most 0.1 instead of 0.22.
        const float maxLead = Target.Distance * 0.25f;
        if (index == 0) {
            arrow.Start = Muzzle + Direction * std::min(maxLead, 0.22f);
            // Solved anew, because the start has moved ahead of the muzzle and the arc must still
            // end on the target point.
            arrow.Velocity =
                ComputeExactBallisticLaunchVelocity(arrow.Start, Target.Point, kVolleySpeed, kVolleyGravity);
            return;
        }
        const float width = Count < 3 ? 0.58f : Count < 5 ? 0.84f : 0.98f;
        // The outer arrows share a full turn evenly. With 5 arrows there are 4 outer ones, a
        // quarter turn apart, the first at 0.35 radians. A volley of one never gets here, so the
        // divisor isn't zero.
        const float angle =
            eng::kTwoPi * static_cast<float>(index - 1) / static_cast<float>(Count - 1) + 0.35f;
        const float across = std::cos(angle) * width, above = std::sin(angle) * width * 0.84f;
        const glm::vec3 heading = glm::normalize(eng::angleAxis(across * 0.92f, Up) *
                                                 eng::angleAxis(above * -0.86f, Right) * Direction);
        // Staggers the starts along the heading: arrows 1, 2 and 3 get leads of 0.18, 0.22 and
        // 0.14 unless the target is near.
        const float lead = std::min(maxLead, 0.14f + 0.04f * static_cast<float>(index % 3));
        arrow.Start = Muzzle + heading * lead + Right * (across * 0.045f) + Up * (above * 0.04f);
        // Outer arrows aren't solved for a target. Their heading is turned from the central launch
        // direction, which already allows for the drop, and their speeds differ slightly between
        // odd and even.
        arrow.Velocity = heading * (Speed + (index % 2 == 0 ? 0.22f : -0.22f));
    }
};

} // namespace

void GuardianSkills::CastCure(int level) {
    float heal = _state.Status->Conducted(CureHeal(level));
    // The wound cuts the amount after conduction has changed it: 1000 becomes 700. The area skill
    // gets the same reduced amount, so the hero's wound also costs his allies.
    if (_state.Status->PlayerWoundTimer > kConditionActiveAbove) heal *= 0.7f;
    _state.Vitals->Heal(heal);
    _uses.Effects.Actions().ShowCast(kSkillCure);
    SendVitalsToRoom(_state);
    _uses.Area.Cure(HeroAsCaster(_state), heal);
}

void GuardianSkills::CastShockwave(int level) {
    _uses.Effects.Actions().ShowCast(kSkillShockwave);
    _state.Probes->DebugLastShockwavePushedEnemyCount = _uses.Area.Push(HeroAsCaster(_state), level);
}

// The bow has to be in hand first, since the muzzle tip, the active weapon and the weapon socket
// are all read after that.
void GuardianSkills::CastArrowVolley(int level) {
    // The cast has drawn the bow of any slot that holds one.
    if (FindBowWeaponSlot(*_state.Loadout) < 0) _uses.Hands.EquipTempBowForRainSkillIfNeeded();
    const HeroBody& body = *_state.Body;
    VolleyPattern volley{.Count = GetAuthenticArrowShowerCount(level)};
    // Without a muzzle tip the arrows leave from a point above and a little ahead of the hero's
    // position.
    volley.Muzzle = body.PlayerMuzzleTip
                        ? body.PlayerMuzzleTip->position()
                        : body.Position() + eng::kUp * 1.15f + body.PlayerGo->forward() * 0.42f;
    const eng::Ray aimRay = _uses.Targeting.GetExactCrosshairAimRay(volley.Muzzle, true);
    volley.Target = _uses.Targeting.ResolveCrosshairTargetPoint(aimRay, kVolleyRange);

    // Solved from the bare muzzle, this gives the direction and speed that the outer arrows share.
    // The central arrow solves its own.
    const glm::vec3 velocity =
        ComputeExactBallisticLaunchVelocity(volley.Muzzle, volley.Target.Point, kVolleySpeed, kVolleyGravity);
    const float speed = glm::length(velocity);
    // A velocity near zero has no usable direction, so the aim ray stands in for it.
    volley.Direction = eng::normalizeSafe(speed > 0.1f ? velocity : aimRay.direction);
    volley.Speed = speed > 1 ? speed : kVolleySpeed;
    const glm::vec3 across = glm::cross(eng::kUp, volley.Direction);
    // Aiming almost straight up or down makes the cross product vanish, and normalizing it would
    // fail. The hero's own right side is used then.
    volley.Right = eng::lengthSquared(across) < 0.001f ? body.PlayerGo->right() : glm::normalize(across);
    volley.Up = eng::normalizeSafe(glm::cross(volley.Direction, volley.Right));

    ProjectileLaunch arrow = DescribeVolleyArrow();
    ShowVolley(arrow, volley.Muzzle, volley.Direction);
    _state.Probes->DebugLastArrowShowerVolleyCount = volley.Count;
    _state.Probes->DebugLastFiredProjectileMesh = arrow.ProjectileMeshPath;

    Projectiles& projectiles = _uses.Ordnance.Flying();
    projectiles.ArmSmokeArrow(0);
    // Kept aside because the loop overwrites the launch's damage. Rolling from the previous result
    // would pile one variance on another.
    const int nominalDamage = arrow.Damage;
    for (int index = 0; index < volley.Count; ++index) {
        volley.Aim(index, arrow);
        arrow.Damage = RollWeaponStatDamageVariance(_state, nominalDamage);
        projectiles.SpawnProjectile(arrow);
    }
}

/// With the nominal damage, and not aimed yet.
ProjectileLaunch GuardianSkills::DescribeVolleyArrow() const {
    const WeaponSlotDef& bow = _state.Loadout->ActiveWeapon();
    const std::string modelKey(bow.ModelId.empty() ? kDefaultBowModel : bow.ModelId);
    // The owned weapon's values win as a whole. Without them each value of the slot is judged
    // alone: a base damage of 15 gives way to 220, while 21 is kept.
    const WeaponDamage damage =
        OwnedWeaponDamage(_state, _state.Loadout->ActiveWeaponSlot)
            .value_or(WeaponDamage{
                .Nominal = bow.BaseDamage > 20 ? bow.BaseDamage : 220,
                .CritChance = bow.CritChance > 0.001f ? bow.CritChance : 0.14f,
                .CritMultiplier = bow.CritMultiplier > 1.01f ? bow.CritMultiplier : 1.8f,
            });
    return {
        .Kind = ExplosionKind::Bow,
        .Gravity = kVolleyGravity,
        .SplashRadius = UsableSplashRadius(bow.SplashRadius),
        .Damage = damage.Nominal,
        .CritChance = damage.CritChance,
        .CritMult = damage.CritMultiplier,
        .OwnerTeam = BattleTeam::Local,
        .OwnerName = LocalPlayerName(),
        .KillIconPath = std::string(bow.KillIconPath.empty() ? kKillIconArrow : bow.KillIconPath),
        .Explosive = true,
        .ProjectileMeshPath = ProjectileMeshOf(ExplosionKind::Bow, modelKey),
        .IsFromLocalPlayer = true,
        .WeaponModelKey = modelKey,
    };
}

// Runs once for a volley, so there is one recoil and one shot sound however many arrows fly.
void GuardianSkills::ShowVolley(const ProjectileLaunch& arrow, const glm::vec3& muzzle,
                                const glm::vec3& direction) {
    _uses.Effects.Actions().ShowCast(kSkillArrowRain);
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator)
        animator->TriggerProceduralRecoilImpulse(0.9f);
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayWeaponFire(WeaponClass::Bow);
    _uses.Effects.Shots().SpawnWeaponMuzzleAndShellPcVfx(WeaponClass::Bow, arrow.WeaponModelKey, muzzle,
                                                         direction, _state.Body->PlayerWeaponSocket);
}

void GuardianSkills::CastHealingBeacon(int level) {
    _uses.Effects.Actions().ShowCast(kSkillHealingBeacon);
    // The aegis level is looked up at the moment of the cast and goes along with the placement.
    _uses.Ordnance.Placed().PlaceHealingBeacon({
        .Position = PlaceAhead(_state, HeroAhead(_state), kBeaconPlacement),
        .Rotation = _state.Body->PlayerGo->rotation(),
        .SkillLevel = level,
        .HealingAegisLevel = LearnedSpecialSkillLevel(*_state.Setup, kSkillHealingAegis),
    });
}

} // namespace lumivex
