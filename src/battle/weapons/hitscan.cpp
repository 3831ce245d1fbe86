/*
 * Settles one bullet of the local hero within a single call: it finds where the bullet ends, draws
 * the streak to that point, then deals with an actor, a deployable, a tutorial target or a
 * surface, in that order. The tests share one `limit` that shrinks with each accepted hit, so
 * later tests look only in front of what was found before. A second search, from the muzzle, runs
 * only when the aim ray met neither an actor nor a deployable. Tutorial targets take no part in
 * the search and are checked afterwards against the distance it found.
 */
#include "battle/weapons/hitscan.h"

#include "audio/sound_synthesizer.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/hit_shapes.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/damage_rolls.h"
#include "battle/combat/tutorial_targets.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/view/scope.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "engine/render.h"
#include "engine/text.h"
#include "models/effects/vfx_player.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>

namespace lumivex {

namespace {

constexpr float kBodyMargin = 0.02f;
// Chance for each hit, by skill level. MaybeMarkWeakPoint returns before the lookup while the
// skill is unlearned.
constexpr LevelTable<float> kWeakenChance{0.08f, 0.10f, 0.12f, 0.15f, 0.20f};

struct SurfaceLook {
    std::string_view Effect, Decal;
};
constexpr SurfaceLook kMetal{kBulletMetalVfx, "decal/textures/shothole_metal.dds"};
constexpr SurfaceLook kWood{"vfx/vfx_bullet_wood.vfx.cache", "decal/textures/shothole_wood.dds"};
constexpr SurfaceLook kStone{"vfx/vfx_bullet_stone.vfx.cache", "decal/textures/shothole_stone.dds"};
constexpr SurfaceLook kEarth{"vfx/vfx_bullet_grass.vfx.cache", "decal/textures/shothole_earth.dds"};

// The words match anywhere in the name and the order decides: "metal_box" is metal, because the
// metal words are tried before "box".
const SurfaceLook& ClassifySurface(std::string_view name, const glm::vec3& normal) {
    const auto named = [&](std::initializer_list<std::string_view> words) {
        return std::ranges::any_of(words,
                                   [&](std::string_view word) { return eng::containsCaseless(name, word); });
    };
    if (named({"metal", "iron", "container", "pipe"})) return kMetal;
    if (named({"wood", "tree", "crate", "box"})) return kWood;
    // A name with none of these words still counts as earth when the face is flat enough: a
    // `normal.y` above 0.65 means a slope of less than about 49 degrees. A steep face is stone
    // unless its name says terrain, grass or ground.
    return normal.y <= 0.65f && !named({"terrain", "grass", "ground"}) ? kStone : kEarth;
}

// Full damage up to 13.5, then a straight fall to 46% at 41.5 and beyond. Halfway, at 27.5, the
// factor is 1 - 0.54 * 0.5 = 0.73.
float ShotgunFalloff(float distance) { return 1 - 0.54f * eng::clamp01((distance - 13.5f) / 28); }

} // namespace

/// Where a pellet ends. An actor goes before a deployable, and that before a surface.
struct Hitscan::Impact {
    glm::vec3 Point{0};
    float AimDistance = 0; ///< of the nearest hit along the aim ray
    BotActor* Actor = nullptr;
    // This and IsHeadshot mean something only while Actor is set.
    BossPart Part = BossPart::Body;
    bool IsHeadshot = false;
    DeployablePtr Deployable;
    // Isn't cleared when an actor or a deployable is found in front of it, so it tells what ended
    // the pellet only if both of those are empty.
    eng::Ref<eng::Object> Surface;
    glm::vec3 Normal = eng::kUp;
};

// The streak is drawn for misses too; its end is then the point at full range.
void Hitscan::PerformHitscanShot(const HitscanPellet& pellet) {
    const Impact impact = Trace(pellet);
    ShowStreak(pellet, impact.Point);
    if (impact.Actor) {
        HitActor(pellet, impact);
    } else if (impact.Deployable) {
        ShowImpact(kMetal.Effect, impact.Point, -pellet.AimRay.direction);
        // Deployables take the nominal damage. The variance, the critical roll and the shotgun's
        // falloff belong to HitActor alone.
        _uses.Placed.DamageDeployable(impact.Deployable, pellet.Damage.Nominal, true, impact.Point);
    } else if (!HitTutorialTarget(pellet, impact.AimDistance) && impact.Surface) {
        HitSurface(impact);
    }
}

void Hitscan::TestTutorialTargets(const HitscanPellet& pellet) {
    // The trace is run just for its distance, so that a target far behind a wall doesn't fall.
    if (_state.Match->IsNoviceTutorialBattle) HitTutorialTarget(pellet, Trace(pellet).AimDistance);
}

Hitscan::Impact Hitscan::Trace(const HitscanPellet& pellet) const {
    const eng::Ray& aim = pellet.AimRay;
    // Nothing between the camera and the hero can be hit.
    float nearLimit = 0.12f;
    // Moves the near limit up to the hero when the camera stands apart from the muzzle. With the
    // hero 4 units along the aim it becomes 3.88; a hero beside or behind the camera leaves the
    // minimum of 0.25.
    if (_state.Body->PlayerGo && glm::distance(aim.origin, pellet.Muzzle) > 0.35f)
        nearLimit = std::max(glm::dot(aim.direction, _state.Body->Position() - aim.origin) - 0.12f, 0.25f);

    Impact impact{.Point = aim.at(pellet.MaxDist), .AimDistance = pellet.MaxDist};
    // `limit` is bound to `impact.AimDistance` itself, so a hit here at 12 also cuts the
    // deployable and actor tests below to 12.
    TraceWorld(aim, nearLimit, impact.AimDistance, impact);
    const auto placed = TryRaycastEnemyDeployable(_state, aim, impact.AimDistance, BattleTeam::Local);
    // A deployable in front of the near limit is passed over, and the surface found before stays
    // the result.
    if (placed && placed->Distance >= nearLimit) {
        impact.Deployable = placed->Deployable;
        impact.Point = placed->Point;
        impact.AimDistance = placed->Distance;
    }
    // Actors come last, with the limit already cut to the nearest surface or deployable, so cover
    // on the aim line protects them.
    TraceActors(aim, nearLimit, impact.AimDistance, impact);
    // Testing the muzzle's line here too would let low walls eat shots that the crosshair promises.
    if (impact.Actor || impact.Deployable) return impact;

    // A separate limit for the muzzle's line. AimDistance keeps the value from the aim ray, which
    // HitTutorialTarget measures against.
    float limit = glm::distance(pellet.Muzzle, impact.Point);
    // Also keeps the division below away from a length near zero.
    if (limit <= 0.18f) return impact;
    const eng::Ray muzzleLine{pellet.Muzzle, (impact.Point - pellet.Muzzle) / limit};
    // Walls go first here as well: with the aimed point 20 away and a wall at 3, the limit drops
    // to 3 and actors behind that wall are out of reach. If neither test finds anything, the aim
    // ray's result stands.
    TraceWorld(muzzleLine, 0, limit, impact);
    TraceActors(muzzleLine, 0.05f, limit, impact);
    return impact;
}

// The hits needn't be sorted. Each accepted one lowers `limit`, so whatever their order the
// nearest remains, and of two at the same distance the first.
void Hitscan::TraceWorld(const eng::Ray& ray, float minDist, float& limit, Impact& impact) const {
    CombatHits hits;
    for (const eng::Hit& hit : std::span(hits.data(), eng::raycastAll(ray, limit, hits))) {
        if (hit.distance < minDist || hit.distance >= limit) continue;
        if (IsIgnoredCombatRayCollider(_state, hit.object(), true)) continue;
        limit = hit.distance;
        impact.Point = hit.point;
        // A hit without a usable normal counts as facing up, so the decal and the effect still get
        // a direction.
        impact.Normal = eng::lengthSquared(hit.normal) > 0.01f ? hit.normal : eng::kUp;
        impact.Surface = hit.object();
    }
}

void Hitscan::TraceActors(const eng::Ray& ray, float minDist, float& limit, Impact& impact) const {
    for (BotActor& actor : *_state.Actors) {
        if (!IsWeaponTarget(actor)) continue;
        // Built anew for each actor, since MaxDist must follow the limit that the previous hit has
        // lowered.
        const BodyRay stretch{.Ray = ray, .MinDist = minDist, .MaxDist = limit, .ExtraRadius = kBodyMargin};
        const std::optional<BodyHit> hit = TryIntersectRayWithBotSilhouette(_state, stretch, actor);
        if (!hit) continue;
        limit = hit->Distance;
        impact.Point = hit->Point;
        impact.Actor = &actor;
        impact.Part = hit->Part;
        impact.IsHeadshot = hit->IsHeadshot;
    }
}

void Hitscan::ShowStreak(const HitscanPellet& pellet, const glm::vec3& end) {
    ShotVisuals& shots = _uses.Effects.Shots();
    const eng::Color tint = TraitsOf(pellet.WeaponClass).Bullet.StreakTint;
    if (pellet.WeaponClass != WeaponClass::SniperRifle) {
        shots.SpawnTravellingSingleBulletRound(pellet.Muzzle, end, pellet.WeaponClass, kGunTrailTexture,
                                               tint);
        return;
    }
    glm::vec3 start = pellet.Muzzle;
    // Through the optical scope the streak starts just below and ahead of the camera. Only the
    // picture changes: the hit was already traced from the real muzzle.
    if (_state.Aim->MainCamera && _uses.Sights.IsUsingOpticalScope()) {
        const eng::Object& camera = _state.Aim->MainCamera->object();
        start = camera.position() - camera.up() * 0.12f + camera.forward() * 0.28f;
    }
    shots.SpawnTravellingSingleBulletRound(start, end, pellet.WeaponClass, kGunTrailTexture, tint, 225);
    ShowSniperTrail(pellet, start, end);
}

void Hitscan::ShowSniperTrail(const HitscanPellet& pellet, const glm::vec3& start, const glm::vec3& end) {
    const float distance = glm::distance(start, end);
    // Falls back to the aim when start and end nearly coincide, where dividing by the distance
    // would give no usable direction.
    const eng::Ray path{start, distance > 0.1f ? (end - start) / distance : pellet.AimRay.direction};
    const eng::Ref<eng::Object> trail = _uses.Effects.Fx().SpawnAuthenticPcVfx(
        "vfx/vfx_s_sniper_trail.vfx.cache", path.at(0.45f), {.Rotation = eng::lookRotation(path.direction)});
    // The ribbon covers at most the first 18 units. For a shot of 30 its points lie at 0.2, 5.94,
    // 11.88 and 18.
    const float length = std::min(distance, 18.0f);
    const std::array points{path.at(0.2f), path.at(0.33f * length), path.at(0.66f * length), path.at(length)};
    PdeVfxPlayer::SeedRibbonTrailArc(trail, points);
}

void Hitscan::HitActor(const HitscanPellet& pellet, const Impact& impact) {
    BotActor& victim = *impact.Actor;
    const glm::vec3 back = -pellet.AimRay.direction;
    // An armoured part ends the hit here, with its own spark and sound but no damage and no chance
    // to weaken the victim.
    if (IsStoppedByArmor(victim, impact.Part)) {
        // The maximum keeps a longer reveal that is already running.
        victim.CrosshairRevealTimer = std::max(victim.CrosshairRevealTimer, 0.65f);
        ShowImpact(kMetal.Effect, impact.Point, back, 1.05f);
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayHit(false, true);
        ShowBlockedHit(_state, impact.Point);
        return;
    }
    ShowImpact(victim.HasShield()  ? "vfx/vfx_bullet_shield.vfx.cache"
               : impact.IsHeadshot ? "vfx/vfx_bullet_head.vfx.cache"
                                   : kBulletBodyVfx,
               impact.Point, back);

    // Only a boss's weak point multiplies the damage; an ordinary headshot doesn't.
    const bool weakPoint = victim.IsBoss && impact.Part == BossPart::WeakPoint;
    const Strike strike =
        ResolveStrike(RollWeaponStatCritical(_state, pellet.Damage.CritChance, pellet.ForceCrit),
                      pellet.Damage.CritMultiplier, weakPoint);
    // Stays a float through the falloff and the strike's multiplier and is rounded once, at the
    // call below. A roll of 60 from a shotgun at 27.5 gives 43.8, so 44 without a multiplier; the
    // result is at least 1.
    auto damage = static_cast<float>(RollWeaponStatDamageVariance(_state, pellet.Damage.Nominal));
    if (pellet.WeaponClass == WeaponClass::Shotgun)
        damage *= ShotgunFalloff(glm::distance(pellet.Muzzle, impact.Point));

    _uses.Combat.ToActors().ApplyBotDamage(victim,
                                           {.Damage = std::max(eng::roundEven(damage * strike.Multiplier), 1),
                                            .Crit = strike.Crit,
                                            .IsHeadshot = impact.IsHeadshot,
                                            .HitWorldPos = impact.Point,
                                            .FromLocalPlayer = true});
    // Must follow the damage, so that the check for presence sees the victim as this hit left it.
    MaybeMarkWeakPoint(victim, pellet.WeaponClass);
}

void Hitscan::MaybeMarkWeakPoint(BotActor& victim, WeaponClass weaponClass) {
    if (_state.Setup->SelectedOccupation != Occupation::Guardian || weaponClass != WeaponClass::Smg ||
        !victim.IsPresent())
        return;
    const int level = LearnedSkillLevel(kSkillVitals);
    // The level is tested first, so an unlearned skill draws no random number.
    if (level < 1 || !_state.Random.chance(AtLevel(kWeakenChance, level))) return;
    // Set, not added: another success during the effect starts the 3 seconds again.
    victim.WeakenedTimer = 3;
    _uses.Effects.Fx().SpawnAuthenticPcVfx(kWeakenedVfx, victim.Root->position() + eng::kUp * 0.8f,
                                           {.Parent = victim.Root});
}

// Returns true once a target is knocked down, which keeps PerformHitscanShot from also marking the
// surface behind it. One pellet fells at most one target.
bool Hitscan::HitTutorialTarget(const HitscanPellet& pellet, float aimDistance) {
    if (!_state.Match->IsNoviceTutorialBattle) return false;
    const eng::Ray& aim = pellet.AimRay;
    for (eng::Object* target : _state.Goals->Tutorial.TutorialTargets) {
        if (!target || !target->active()) continue;
        const glm::vec3 center = target->position() + eng::kUp * 0.95f;
        const float along = glm::dot(aim.direction, center - aim.origin);
        // The target counts as a sphere of radius 1.25 around a point 0.95 above its origin, and
        // `along` is where the ray passes closest to it. The 4 units of leeway mean that with a
        // wall hit at 10, a centre up to 14 along the ray still counts.
        if (along < 0.4f || along > aimDistance + 4 || glm::distance(aim.at(along), center) > 1.25f) continue;

        const int damage = pellet.Damage.Nominal;
        if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayHit(true, false);
        ShowImpact(kMetal.Effect, center, -aim.direction);
        _state.Events->OnHitTarget.raise(damage, true);
        _state.Events->OnDamageDealt3D.raise(center + eng::kUp * 0.35f, std::max(damage, 1), true, false);
        _uses.Combat.Targets().KnockDown(*target);
        return true;
    }
    return false;
}

void Hitscan::HitSurface(const Impact& impact) {
    // Needs a Surface, as its name picks the effect and the decal; the caller has checked it.
    const SurfaceLook& look = ClassifySurface(impact.Surface->name(), impact.Normal);
    ShowImpact(look.Effect, impact.Point, impact.Normal);
    _uses.Effects.Shots().SpawnPcSurfaceDecal(impact.Point, impact.Normal,
                                              {.Texture = look.Decal, .Size = 0.34f, .Duration = 4});
}

// `facing` is the way the effect points: the normal on a surface, back along the aim on a body,
// deployable or target.
void Hitscan::ShowImpact(std::string_view effect, const glm::vec3& point, const glm::vec3& facing,
                         float scale) {
    _uses.Effects.Fx().SpawnAuthenticPcVfx(effect, point,
                                           {.Rotation = eng::lookRotation(facing), .Scale = scale});
}

} // namespace lumivex
