/*
 * Lays round zones of smoke cover and magnetic field on the ground and keeps them in the battle
 * field's lists until their time runs out. The two kinds exclude each other: a field within reach
 * turns new smoke away, and a new field wipes out the smoke it touches. A field works by short
 * slow pulses on the hero and the actors, so UpdateTacticalBombZones has to run steadily to keep
 * the slow alive. A zone lives as long as its root object, and destroying that object is what
 * marks it for removal.
 */
#include "battle/ordnance/zones.h"

#include "battle/arena/ground.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "engine/geometry.h"
#include "engine/particles.h"
#include "engine/physics.h"
#include "models/effects/vfx_player.h"
#include "models/material_factory.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::kUp;
using eng::Object;
using eng::Ref;

namespace {

// Lower limits for both kinds of zone; smaller requests are raised to them.
constexpr float kMinZoneRadius = 3.5f, kMinZoneDuration = 1;
/// The radius for which the effects are made.
constexpr float kEffectRadius = 5;
// AddSmokeGroundVolume gives the volume this name, and the preview step finds it again by the same
// name.
constexpr std::string_view kGroundVolumeName = "SmokeCoreGroundVolume";

/// Counts the zones down, and removes those that have ended or lost their object.
template <class Zone> void Age(std::vector<Zone>& zones, float dt) {
    // The erase below looks only at the object, so destroying it is what removes an expired zone,
    // in the same call. A zone whose object was destroyed elsewhere goes the same way, whatever
    // time it had left.
    for (Zone& zone : zones) {
        zone.Remaining -= dt;
        if (zone.Remaining <= 0) eng::destroy(zone.RootGo);
    }
    std::erase_if(zones, [](const Zone& zone) { return !zone.RootGo; });
}

} // namespace

// Returns false when no battle root exists, and also when something keeps the smoke out; in the
// second case a spark shows at the hit point. The radius is raised to its minimum before that
// check, so the check sees the size the zone would really have.
bool Zones::TrySpawnSmokeCoverZone(const glm::vec3& hitPos, float radius, float durationSec,
                                   bool isSmokeArrow) {
    if (!_state.Match->BattleRoot) return false;
    const float duration = std::max(durationSec, kMinZoneDuration);
    radius = std::max(radius, kMinZoneRadius);
    if (IsSmokeKeptOut(hitPos, radius, isSmokeArrow)) {
        _vfx.SpawnAuthenticPcVfx(kSparkVfx, hitPos + kUp * 0.35f, {.Scale = 1.15f, .Life = 0.75f});
        return false;
    }

    const glm::vec3 center = ZoneCenterBelow(hitPos);
    const Ref<Object> root = Object::create(
        isSmokeArrow ? "GuardianSmokeArrowZone" : "TacticalSmokeCoverZone", _state.Match->BattleRoot);
    root->setPosition(center);
    // Scales the visuals only; the zone keeps its full radius. A radius of 5 gives 1, 3.5 gives
    // 0.7 and is raised to 0.85, and 12 gives 2.4 and is cut to 2.05.
    const float scale = std::clamp(radius / kEffectRadius, 0.85f, 2.05f);
    constexpr float kPuffLife = 1.65f;
    // Two brief puffs, one of them off center, mark the start and last 1.65 s whatever the
    // duration. The effect after them runs for the zone's whole time.
    PdeVfxPlayer::Spawn(kSmokePuffVfx, center + kUp * 0.08f, root, 1.35f * scale, false, kPuffLife);
    PdeVfxPlayer::Spawn(kSmokePuffVfx, center + glm::vec3(0.35f * scale, 0.14f, -0.28f * scale), root,
                        1.25f * scale, false, kPuffLife);
    PdeVfxPlayer::Spawn(isSmokeArrow ? kSmokeArrowVfx : "vfx/vfx_grenade_smoke_cover.vfx.cache", center, root,
                        scale, false, duration);
    AddSmokeGroundVolume(*root, scale, duration);
    _state.Field->SmokeCoverZones.push_back(
        {.RootGo = root, .Center = center, .Radius = radius, .Remaining = duration, .MaxDuration = duration});
    return true;
}

bool Zones::IsSmokeKeptOut(const glm::vec3& hitPos, float radius, bool isSmokeArrow) const {
    // Two circles seen from above, heights ignored: smoke of radius 4 and a field of radius 5
    // clash up to a distance of 9. A field in its last 0.02 s no longer counts.
    const auto isFieldInReach = [&](const ActiveMagneticFieldZone& field) {
        return field.Remaining > 0.02f && eng::flatDistance(field.Center, hitPos) <= radius + field.Radius;
    };
    // The reach is fixed at 5.05 around the beacon and does not grow with the radius of the smoke.
    const auto isAegisInReach = [&](const DeployablePtr& beacon) {
        return beacon->Go && !beacon->IsTrap && !beacon->IsGasCloud && beacon->HasHealingAegis &&
               beacon->Life > 0.05f && eng::flatDistance(beacon->Go->position(), hitPos) <= 5.05f;
    };
    // Smoke arrows pass a healing aegis, but a magnetic field stops them too.
    return std::ranges::any_of(_state.Field->MagneticFieldZones, isFieldInReach) ||
           (!isSmokeArrow && std::ranges::any_of(_state.Field->Deployables, isAegisInReach));
}

glm::vec3 Zones::ZoneCenterBelow(const glm::vec3& hitPos) const {
    eng::Hit hit;
    const glm::vec3 ground =
        eng::raycast({hitPos + kUp * 0.65f, -kUp}, 22, hit)
            ? hit.point
            : SnapGroundLocal(_state, hitPos + kUp * 0.45f, _state.Arena->FloorY, kFreeGroundSearch);
    // The small lift keeps the zone's effects from lying exactly in the ground.
    return ground + kUp * 0.03f;
}

// Builds a cloud that is emitted once and then stays for the zone's duration, instead of a looping
// stream.
void Zones::AddSmokeGroundVolume(Object& root, float scale, float duration) {
    eng::ParticleSettings settings;
    settings.playOnStart = false;
    settings.loop = false;
    settings.duration = duration;
    // Particles live nearly as long as the zone, since no later ones replace them: 9.6 to 10 s in
    // a zone of 10 s.
    settings.lifetime = {0.96f * duration, duration};
    settings.speed = {0.05f, 0.22f};
    settings.size = {2.55f * scale, 3.6f * scale};
    settings.rotation = {-0.35f, 0.35f};
    settings.limit = 48;
    settings.color = {{0.76f, 0.8f, 0.86f, 0.56f}, {0.92f, 0.95f, 0.98f, 0.72f}};
    settings.shape = eng::EmitterShape::Box;
    settings.boxSize = glm::vec3(3.8f, 1.05f, 3.8f) * scale;
    settings.sizeOverLife = {{0, 0.52f}, {0.1f, 1}, {0.85f, 1.06f}, {1, 1.15f}};
    // Colors stay as they are and only the opacity changes. It is full after 8% of a particle's
    // life and fades from 82% on, so a particle of 10 s thins out during its last 1.8 s.
    settings.colorOverLife = {{{0, {}}, {1, {}}}, {{0, 0}, {0.08f, 1}, {0.82f, 1}, {1, 0}}};
    // Together 36 particles, below the limit of 48, so neither burst is cut short.
    settings.bursts = {{0, 24}, {0.14f, 12}};

    Ref<eng::Texture> texture = LoadEffectTexture("vfx/textures/vfx_smoke12.dds");
    if (texture) {
        settings.columns = settings.rows = 2;
        // Lets each particle start on one of the sheet's four pictures. The upper end stays just
        // below 1, as 1 would lie beyond the last picture.
        settings.firstFrame = {0, 0.9999f};
    } else {
        texture = GetSoftVolumetricSmokeTexture(); // A single puff, not a sheet of four.
    }

    const Ref<Object> volume = Object::create(kGroundVolumeName, &root);
    // The emitter box is 1.05 high, so at scale 1 it spans from 0.155 to 1.205 above the root.
    volume->setLocalPosition(kUp * (0.68f * scale));
    const auto particles = volume->add<eng::ParticleSystem>(
        std::move(settings), CreatePdeParticleVfxMaterial(texture, true, 1).get());
    particles->setReceivesShadow(false);
    particles->play();
    // Nothing advances the particles by itself outside play. Running 0.32 s ahead takes the cloud
    // past its second burst at 0.14 s, so a preview shows it at once.
    if (!eng::playing()) particles->simulate(0.32f);
}

// Drawn once on first use and kept for later zones.
eng::Texture* Zones::GetSoftVolumetricSmokeTexture() {
    if (_softVolumetricSmokeTex) return _softVolumetricSmokeTex;
    constexpr int kSide = 96;
    // Half of 95, so columns 0 and 95 map to -1 and 1. No pixel falls on the exact center, where
    // the angle would have no meaning.
    constexpr float kHalf = (kSide - 1) / 2.0f;
    const auto toByte = [](int value) { return static_cast<std::uint8_t>(std::min(value, 255)); };
    eng::Bitmap image(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            const glm::vec2 offset = (glm::vec2(x, y) - kHalf) / kHalf;
            const float angle = std::atan2(offset.y, offset.x);
            // Whole multiples of the angle let the wavy outline close without a seam where atan2
            // jumps from pi to -pi.
            const float lumps = 0.08f * std::sin(5 * angle) + 0.05f * std::cos(3 * angle);
            const float depth = eng::clamp01(1 - (glm::length(offset) + lumps));
            const int grey = eng::roundEven(214 + 36 * depth);
            const float density = eng::smoothstep(depth);
            // Brightness runs from 214 at the rim to 250 in the middle, where the blue channel
            // just reaches 255. Opacity falls off faster: at depth 0.5 the density is 0.5, and its
            // square leaves 59 of at most 235.
            image.at(x, y) = {toByte(grey), toByte(grey + 2), toByte(grey + 5),
                              toByte(eng::roundEven(255 * 0.92f * density * density))};
        }
    }
    _softVolumetricSmokeTex = eng::Texture::create(image, false, "SoftVolumetricSmoke");
    _softVolumetricSmokeTex->setExplicitAlpha(true);
    return _softVolumetricSmokeTex;
}

void Zones::SpawnMagneticFieldZone(const glm::vec3& hitPos, float radius, float durationSec,
                                   BattleTeam ownerTeam) {
    if (!_state.Match->BattleRoot) return;
    const ActiveMagneticFieldZone zone{
        .RootGo = Object::create("TacticalMagneticFieldZone", _state.Match->BattleRoot),
        .Center = ZoneCenterBelow(hitPos),
        .Radius = std::max(radius, kMinZoneRadius),
        .Remaining = std::max(durationSec, kMinZoneDuration),
        .OwnerTeam = ownerTeam};

    // Smoke that merely touches the new field goes too, the same overlap that keeps new smoke out
    // later. Objects are destroyed inside the loop and entries erased after it, because erasing
    // would upset the iteration.
    for (const ActiveSmokeCoverZone& smoke : _state.Field->SmokeCoverZones) {
        if (eng::flatDistance(smoke.Center, zone.Center) > zone.Radius + smoke.Radius) continue;
        _vfx.SpawnAuthenticPcVfx(kSparkVfx, smoke.Center + kUp * 0.45f, {.Scale = 1.25f, .Life = 0.75f});
        eng::destroy(smoke.RootGo);
    }
    std::erase_if(_state.Field->SmokeCoverZones,
                  [](const ActiveSmokeCoverZone& smoke) { return !smoke.RootGo; });

    zone.RootGo->setPosition(zone.Center);
    // The effect is given 0.25 s more than the zone, so it does not run out before the zone does.
    _vfx.SpawnAuthenticPcVfx("vfx/vfx_grenade_magnetic_field.vfx.cache", zone.Center,
                             {.Parent = zone.RootGo,
                              .Scale = std::clamp(zone.Radius / kEffectRadius, 0.85f, 1.45f),
                              .Loop = true,
                              .Life = zone.Remaining + 0.25f});
    _state.Field->MagneticFieldZones.push_back(zone);
    // The first pulse comes at once, without waiting for the next update.
    ApplyMagneticZoneSlowPulse(zone, true);
}

void Zones::ApplyMagneticZoneSlowPulse(const ActiveMagneticFieldZone& zone, bool spawnVfx) {
    constexpr float kSlowTime = 0.4f, kVfxLife = 0.95f, kVfxScale = 0.88f;
    const glm::vec3 vfxOffset = kUp * 0.04f;
    // The field is an upright cylinder that reaches 3.2 above and below its center, so people on a
    // much higher or lower floor stay free.
    const auto isInside = [&](const glm::vec3& pos) {
        return std::abs(pos.y - zone.Center.y) <= 3.2f && eng::flatDistance(pos, zone.Center) <= zone.Radius;
    };

    Object* hero = _state.Body->PlayerGo;
    if (zone.OwnerTeam != BattleTeam::Local && _state.Vitals->PlayerAlive && hero &&
        isInside(hero->position())) {
        float& timer = _state.Status->PlayerMagneticSlowTimer;
        // Raises the timer but never shortens a longer slow. Each step renews it, so the slow
        // outlasts leaving the field by up to 0.4 s.
        timer = std::max(timer, kSlowTime);
        if (spawnVfx) _vfx.AttachTimedPcBuffVfx(hero, kSlowVfx, kVfxLife, kVfxScale, vfxOffset);
    }

    // When everybody fights for himself, sharing the owner's team gives an actor no protection.
    const bool freeForAll = _state.Setup->SelectedGameMode == GameMode::FreeForAll;
    for (BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent() || (!freeForAll && actor.Team == zone.OwnerTeam)) continue;
        const glm::vec3 pos = actor.Root->position();
        if (!isInside(pos)) continue;
        actor.MagneticSlowTimer = std::max(actor.MagneticSlowTimer, kSlowTime);
        if (!spawnVfx) continue;
        _vfx.SpawnAuthenticPcVfx(kSlowVfx, pos + vfxOffset,
                                 {.Parent = actor.Root, .Scale = kVfxScale, .Life = kVfxLife});
    }
}

void Zones::UpdateTacticalBombZones(float dt) {
    // Aging comes first, so a field that ends in this step slows nobody any more, and the loops
    // below meet only zones that still have their object.
    Age(_state.Field->SmokeCoverZones, dt);
    Age(_state.Field->MagneticFieldZones, dt);

    for (ActiveMagneticFieldZone& zone : _state.Field->MagneticFieldZones) {
        zone.SlowVfxTickTimer -= dt;
        // The slow is renewed in each step, but its effect only about every 0.85 s. The effect
        // lives 0.95 s, so successive ones overlap slightly instead of piling up.
        const bool showSlow = zone.SlowVfxTickTimer <= 0;
        if (showSlow) zone.SlowVfxTickTimer = 0.85f;
        ApplyMagneticZoneSlowPulse(zone, showSlow);
    }

    // In a preview the tracer step advances the archive effects; the ground volume is not one of them.
    if (eng::playing()) return;
    for (const ActiveSmokeCoverZone& smoke : _state.Field->SmokeCoverZones) {
        // At least 0.016 s passes in each call, so the smoke moves even when the preview reports
        // no elapsed time.
        if (const Ref<Object> volume = smoke.RootGo->find(kGroundVolumeName))
            volume->get<eng::ParticleSystem>()->simulate(std::max(dt, 0.016f));
    }
}

} // namespace lumivex
