/*
 * Calls down a rain of arrows on a circle of ground: a marked zone that hurts in waves and is
 * dressed with falling shafts. Damage and picture are separate, for the waves strike whoever
 * stands in the circle directly, while the shafts fly as projectiles and do no harm on landing.
 * SpawnOverheadArrowRainZone builds a zone and stores it in _arrowRainZones; from then on
 * UpdateArrowRainZones turns the reticle, strikes, shoots and finally removes it. The damage is
 * dealt in the local player's name.
 */
#include "battle/ordnance/arrow_rain.h"

#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/weapon_titles.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "engine/text.h"
#include "engine/trail.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::kUp;
using eng::Object;
using eng::Ref;

namespace {

// The duration is a lower bound, since a zone also waits for its last wave and arrow. The longest
// stream, 37 arrows at 0.048 s, takes about 1.78 s and fits in.
constexpr float kDuration = 2.25f, kWaveInterval = 0.42f, kArrowInterval = 0.048f;
constexpr int kOpeningVolley = 7;
constexpr float kCritChance = 0.18f;
constexpr eng::Color kRingColor{1, 0.78f, 0.2f, 0.92f}, kReticleColor{1, 0.62f, 0.14f, 0.78f};

glm::vec3 OnUnitCircle(float radians) { return {std::cos(radians), 0, std::sin(radians)}; }

// The line uses local space, so its points follow the node when that moves or turns; the reticle
// depends on it.
eng::LineRenderer& AddLocalLine(Object& node, eng::Material* material, float width, const eng::Color& color) {
    eng::LineRenderer& line = *node.add<eng::LineRenderer>(material);
    line.worldSpace = false;
    line.startWidth = line.endWidth = width;
    line.startColor = line.endColor = color;
    return line;
}

// Spaces the points evenly: 48 of them stand 7.5 degrees apart. The line is closed, so the first
// point isn't repeated at the end. Points are appended, so the line has to come empty.
void BendIntoCircle(eng::LineRenderer& line, int points, float radius, float height) {
    line.closed = true;
    for (int i = 0; i < points; ++i) {
        const float angle = eng::kTwoPi * static_cast<float>(i) / static_cast<float>(points);
        line.points.push_back(OnUnitCircle(angle) * radius + kUp * height);
    }
}

} // namespace

void ArrowRain::SpawnOverheadArrowRainZone(const glm::vec3& groundCenter, float radius, int skillLv,
                                           std::string_view arrowMeshPath) {
    if (!_state.Match->BattleRoot) return;
    // A level outside 1..5 is pulled into the range. Level 1 gives 29 arrows and 255 damage per
    // wave, level 5 gives 37 arrows and 435.
    const int level = std::clamp(skillLv, 1, 5);
    ActiveArrowRainZone zone{.Center = groundCenter,
                             .Radius = radius,
                             .RemainingArrows = 27 + 2 * level,
                             .Damage = 210 + 45 * level,
                             .ArrowMeshPath = std::string(arrowMeshPath)};
    BuildTargetRing(zone);
    // The opening volley isn't taken from RemainingArrows, so level 1 shows 7 + 29 = 36 shafts in
    // all.
    for (int i = 0; i < kOpeningVolley; ++i) SpawnSingleFallingRainArrow(zone, i);
    _arrowRainZones.push_back(std::move(zone));
}

// The reticle is a child of the ring so that it can turn by itself, and the spokes are children of
// the reticle so that they turn with it. The effects hang under the ring too, which leaves one
// object to destroy at the end.
void ArrowRain::BuildTargetRing(ActiveArrowRainZone& zone) const {
    eng::Material* material = _uses.Effects.Rings().GetOrCreateSoundWaveMaterial();
    zone.RingGo = Object::create("ArrowRainTargetRing", _state.Match->BattleRoot);
    zone.RingGo->setPosition(zone.Center + kUp * 0.07f);
    BendIntoCircle(AddLocalLine(*zone.RingGo, material, 0.13f, kRingColor), 48, zone.Radius, 0);
    zone.RotatingReticle = Object::create("ArrowRainInnerReticle", zone.RingGo);
    BendIntoCircle(AddLocalLine(*zone.RotatingReticle, material, 0.075f, kReticleColor), 36,
                   0.54f * zone.Radius, 0.015f);

    // Four spokes a quarter turn apart, from 0.243 to 0.96 of the radius. They narrow outwards and
    // pass into the color of the reticle.
    for (int i = 0; i < 4; ++i) {
        const Ref<Object> node = Object::create(eng::format("Spoke_{0}", i), zone.RotatingReticle);
        eng::LineRenderer& spoke = AddLocalLine(*node, material, 0.08f, kRingColor);
        spoke.endWidth = 0.04f;
        spoke.endColor = kReticleColor;
        const glm::vec3 outward = OnUnitCircle(static_cast<float>(i) * eng::kPi / 2) * zone.Radius;
        spoke.points = {outward * 0.243f + kUp * 0.02f, outward * 0.96f + kUp * 0.02f};
    }

    Vfx& vfx = _uses.Effects.Fx();
    vfx.SpawnAuthenticPcVfx("vfx/vfx_aureole.vfx.cache", zone.Center + kUp * 0.08f,
                            {.Parent = zone.RingGo, .Scale = 1.35f, .Loop = true, .Life = 2.35f});
    vfx.SpawnAuthenticPcVfx("vfx/vfx_new_arrows.vfx.cache", zone.Center + kUp * 0.12f,
                            {.Parent = zone.RingGo, .Scale = 1.15f, .Life = 2.2f});
}

void ArrowRain::SpawnSingleFallingRainArrow(const ActiveArrowRainZone& zone, int index) const {
    constexpr float kGoldenAngle = 2.3999631f;
    eng::Random& random = eng::random(); // The shafts hurt nobody.
    // Steps of the golden angle, about 137.5 degrees, put successive shafts far apart without
    // lining them up; the jitter hides the pattern.
    const float angle = kGoldenAngle * static_cast<float>(index) + random.range(-0.22f, 0.22f);
    // The square root spreads the landings evenly over the area; without it they would crowd in
    // the middle. The range 0.03 to 0.96 becomes 0.17 to 0.98 of the radius, so the aim stays
    // inside the ring.
    const glm::vec3 landing =
        zone.Center + OnUnitCircle(angle) * (std::sqrt(random.range(0.03f, 0.96f)) * zone.Radius);
    // The sideways offset has the same direction for each shaft, so the rain falls at a common
    // slant. From about 16 units up, at a speed of 56, a shaft needs roughly 0.3 s.
    const glm::vec3 start =
        landing + glm::vec3{-1.45f + random.range(-0.25f, 0.25f), random.range(14.5f, 17.5f),
                            -1.15f + random.range(-0.25f, 0.25f)};
    // A RainShaft deals nothing when it lands, so the damage given here doesn't add to that of the
    // waves.
    _uses.Flying.SpawnProjectile({.Kind = ExplosionKind::RainShaft,
                                  .Start = start,
                                  .Velocity = glm::normalize(landing - start) * 56.0f,
                                  .Gravity = -4,
                                  .Damage = zone.Damage,
                                  .CritChance = kCritChance,
                                  .CritMult = 1.75f,
                                  .OwnerTeam = BattleTeam::Local,
                                  .OwnerName = LocalPlayerName(),
                                  .KillIconPath = std::string(kKillIconArrow),
                                  .ProjectileMeshPath = zone.ArrowMeshPath,
                                  .IsFromLocalPlayer = true});
}

void ArrowRain::UpdateArrowRainZones(float dt) {
    // Goes backwards, because a finished zone is erased inside the loop.
    for (std::size_t i = _arrowRainZones.size(); i-- > 0;) {
        ActiveArrowRainZone& zone = _arrowRainZones[i];
        zone.Elapsed += dt;
        if (zone.RotatingReticle) zone.RotatingReticle->turn({0, 72 * dt, 0});

        // The interval is added to what is left, not set, so the rhythm holds: a timer at -0.05
        // goes to 0.37. One update strikes at most once per zone; waves owed after a long frame
        // follow in the next updates.
        zone.WaveTickTimer -= dt;
        if (zone.RemainingWaves > 0 && zone.WaveTickTimer <= 0) {
            --zone.RemainingWaves;
            zone.WaveTickTimer += kWaveInterval;
            ApplyArrowRainWaveDamage(zone);
            _uses.Effects.Rings().EmitHealingSoundWavePulse({.FixedOrigin = zone.Center,
                                                             .MaxRadius = zone.Radius,
                                                             .BaseColor = {1, 0.76f, 0.18f, 0.82f},
                                                             .InitialPhase01 = 0.15f,
                                                             .Duration = 0.45f});
        }
        // Unlike the waves, several arrows can start in one update: 0.1 s saved up releases two
        // and keeps 0.004 s. The falling count serves as the index, so the angle changes from
        // shaft to shaft.
        for (zone.SpawnAccum += dt; zone.RemainingArrows > 0 && zone.SpawnAccum >= kArrowInterval;
             zone.SpawnAccum -= kArrowInterval) {
            SpawnSingleFallingRainArrow(zone, zone.RemainingArrows--);
        }

        // All three conditions must be met, so a long frame can't cut off waves or arrows that are
        // still due.
        if (zone.Elapsed < kDuration || zone.RemainingArrows > 0 || zone.RemainingWaves > 0) continue;
        eng::destroy(zone.RingGo);
        _arrowRainZones.erase(_arrowRainZones.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

void ArrowRain::ApplyArrowRainWaveDamage(const ActiveArrowRainZone& zone) const {
    for (BotActor& actor : *_state.Actors) {
        if (!IsBlastVictim(actor, BattleTeam::Local)) continue;
        const glm::vec3 pos = actor.Root->position();
        // The distance below ignores height, so this keeps out actors far above or below the zone.
        if (std::abs(pos.y - zone.Center.y) > 4.5f) continue;
        // A body at the edge counts with 0.4 of its hit radius: a zone of 5 reaches an actor with
        // a HitRadius of 0.5 up to 5.2 away.
        if (eng::flatDistance(pos, zone.Center) > zone.Radius + 0.4f * actor.HitRadius) continue;
        // Rolled anew for each actor in each wave. At level 1 a hit deals 255, a critical one 421.
        const bool crit = _state.Random.chance(kCritChance);
        _uses.Combat.ToActors().ApplyBotDamage(
            actor, {.Damage = eng::roundEven((crit ? 1.65f : 1) * static_cast<float>(zone.Damage)),
                    .Crit = crit,
                    .HitWorldPos = pos + kUp * 0.9f,
                    .FromLocalPlayer = true});
        _uses.Effects.Fx().SpawnAuthenticPcVfx(kBulletBodyVfx, pos + kUp * 0.85f, {.Scale = 0.78f});
    }

    const std::vector<DeployablePtr>& deployables = _state.Field->Deployables;
    // Goes backwards over the live list, since a deployable that is destroyed may leave it during
    // the loop.
    for (std::size_t i = deployables.size(); i-- > 0;) {
        const PlacedDeployable& target = *deployables[i];
        if (target.OwnerTeam == BattleTeam::Local || !target.Go) continue;
        const glm::vec3 pos = target.Go->position();
        // Here the whole hit radius counts, and the damage is the plain value without a critical
        // roll.
        if (eng::flatDistance(pos, zone.Center) <= zone.Radius + target.HitRadius)
            _uses.Placed.DamageDeployable(deployables[i], zone.Damage, true, pos + kUp * 0.5f);
    }
}

} // namespace lumivex
