/*
 * Builds the look of a match in layers, where later steps overwrite earlier ones.
 * ApplyHyperRealisticMapAtmosphere picks one sky mode from the debug override, the map code and
 * the boss flag, then starts from the camera stack's light rig. PlaceSun and ApplyLook put the
 * mode's values over it, and a map script may replace the sun's direction and the fog. The final
 * sun direction is then read back from the key light, because the sun shafts and the
 * post-processing take it from the arena state. Lanterns, shafts and particles come after that, as
 * children of the battle root.
 */
#include "battle/view/atmosphere.h"

#include "battle/arena/ground.h"
#include "battle/effects/props.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/view/camera_stack.h"
#include "battle/view/sky_looks.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "engine/particles.h"
#include "engine/text.h"
#include "models/effects/vfx_player.h"
#include "models/material_factory.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace lumivex {

namespace {

constexpr std::array<std::string_view, 7> kNightMaps{"LEVEL10", "LEVEL19",    "LEVEL38",   "LEVEL43",
                                                     "LEVEL48", "LEVEL10006", "LEVEL10008"};
constexpr std::array<std::string_view, 4> kSunsetMaps{"LEVEL17", "LEVEL25", "LEVEL31", "LEVEL40"};
constexpr std::string_view kSoftLightTexture = "vfx/textures/aura_light4.dds";
// The lowest quality tiers that get lanterns and the map script's particles. Sun shafts and the
// floating particles have no such limit.
constexpr int kLanternTier = 2, kAmbientParticleTier = 3;

// The day look is also the fallback for a value outside the enumerators, which can occur because
// the debug override is cast from a plain integer.
const SkyLook& LookOf(SkyMode mode) {
    switch (mode) {
    case SkyMode::Sunset:
        return sky_looks::kSunset;
    case SkyMode::Night:
        return sky_looks::kNight;
    case SkyMode::BossDusk:
        return sky_looks::kBossDusk;
    case SkyMode::Day:
        break;
    }
    return sky_looks::kDay;
}

/// The two bases and the centre, then walkable samples that lie well apart.
std::vector<glm::vec3> LanternPoints(const ArenaLayout& arena) {
    // The early return also keeps the loop's step at 1 or more; a step of 0 would test the same
    // sample forever. With 100 samples the step is 100 / 6 = 16, so the candidates are 0, 16, 32
    // and so on up to 96. At most six of them join the three fixed points.
    constexpr std::size_t kSampleSteps = 6, kMaxPoints = 9;
    constexpr float kMinSpacing = 9;
    std::vector<glm::vec3> points{arena.BlueBasePos, arena.CaptureCenter, arena.RedBasePos};
    const std::vector<glm::vec3>& samples = arena.WalkableArenaSamples;
    if (samples.size() <= kSampleSteps) return points;
    for (std::size_t i = 0; i < samples.size() && points.size() < kMaxPoints;
         i += samples.size() / kSampleSteps) {
        // Compares with the points accepted earlier in this loop too, so the samples keep their
        // distance from one another as well as from the bases and the centre.
        const auto isApart = [&](const glm::vec3& point) {
            return glm::distance(point, samples[i]) >= kMinSpacing;
        };
        if (std::ranges::all_of(points, isApart)) points.push_back(samples[i]);
    }
    return points;
}

} // namespace

bool IsNightMapCode(std::string_view code) { return std::ranges::find(kNightMaps, code) != kNightMaps.end(); }

bool IsSunsetMapCode(std::string_view code) {
    return std::ranges::find(kSunsetMaps, code) != kSunsetMaps.end();
}

SkyMode SkyModeOfMap(std::string_view code, bool isBoss) {
    // Night is tested before the boss flag, so a boss match on a night map stays night. The boss
    // flag in turn wins over the sunset list.
    if (IsNightMapCode(code)) return SkyMode::Night;
    if (isBoss) return SkyMode::BossDusk;
    return IsSunsetMapCode(code) ? SkyMode::Sunset : SkyMode::Day;
}

void Atmosphere::ApplyHyperRealisticMapAtmosphere(std::string_view mapCodeUpper, bool isBoss) {
    // Must come first: it creates the key and fill lights that the steps below dereference. Its
    // colours, intensities and ambient light are replaced by ApplyLook, but its shadow kind,
    // shadow biases and fill light angles stay.
    _cameras.EnsureStudioAndSunLights(true, isBoss);
    // The setters below write into this material, so it is a copy and the loaded resource keeps
    // its own values. Later calls reuse the copy.
    if (!_battleSkyMat) {
        const eng::Ref<eng::Material> builtIn = eng::resourceMaterial("BaseMaterials/RealisticSky");
        _battleSkyMat = builtIn ? builtIn->copy() : eng::Material::create("Lumivex/RealisticSky");
    }

    // A negative override means none. From 0 up it forces a mode and also skips the map script, so
    // the mode's own sun and fog show unchanged.
    const int forcedMode = _state.Probes->DebugAtmosphereOverride;
    const SkyMode mode =
        forcedMode >= 0 ? static_cast<SkyMode>(forcedMode) : SkyModeOfMap(mapCodeUpper, isBoss);
    const bool isNight = mode == SkyMode::Night;
    _state.Arena->IsActiveMapNight = isNight;
    _state.Probes->DebugNightLanternCount = 0;
    PlaceSun(mode);
    ApplyLook(mode);

    LumivexDataManager* content = LumivexDataManager::Instance();
    if (content && forcedMode < 0) {
        if (const LevelVisualRef script = content->Maps().TryParsePcLevelScriptVisualConfig(mapCodeUpper))
            ApplyMapScript(*script);
    }
    // Read back from the light because either PlaceSun or the map script may have turned it last.
    // The light shines along its forward axis, so the negated axis points to the sun. The shafts
    // and the camera sync below need this value.
    _state.Arena->ActiveSunDirection = -_cameras.KeySunLight()->object().forward();

    if (_state.Match->BattleRoot) {
        if (isNight && LumivexSettings::Instance().EffectiveQualityTier() >= kLanternTier)
            SpawnNightMapWarmLanternLights();
        SpawnCourtyardSunbeams(isNight);
        SpawnChibiMapAtmosphereParticles(mode);
    }
    // Runs last because it clears to the sky only once the environment has one, and because it
    // hands the new sun direction to the post-processing.
    _cameras.SyncCameraStackForMode(true);
}

// Puts the sun beyond the capture centre as seen from the blue base, turned by the look's offset.
// If the base and the centre are within 1 unit, their direction means little and a yaw of 28
// degrees is used.
void Atmosphere::PlaceSun(SkyMode mode) {
    const SkyLook& look = LookOf(mode);
    const glm::vec3 toCenter = _state.Arena->CaptureCenter - _state.Arena->BlueBasePos;
    const float yaw = (glm::length(toCenter) > 1 ? eng::yawOf(toCenter) : 28) + look.sunYawOffset;
    // The light and the sky's sun disc need opposite directions. With an elevation of 40 and a yaw
    // of 90, the disc stands 40 degrees up at yaw 90, while the light points 40 degrees down at
    // yaw 270.
    _cameras.KeySunLight()->object().setRotation(eng::euler(look.sunElevation, yaw + 180, 0));
    _battleSkyMat->setVector("_SunDir", {eng::euler(-look.sunElevation, yaw, 0) * eng::kForward, 0});
}

// Expects the sky material and both lights to exist, and replaces the rig values that
// EnsureStudioAndSunLights has just set.
void Atmosphere::ApplyLook(SkyMode mode) {
    const SkyLook& look = LookOf(mode);
    eng::Material& sky = *_battleSkyMat;
    sky.setColor("_SkyTop", look.skyTop);
    sky.setColor("_SkyHorizon", look.skyHorizon);
    sky.setColor("_SkyGround", look.skyGround);
    sky.setColor("_SunColor", look.sunDisc);
    sky.setNumber("_SunSize", look.sunSize);
    sky.setNumber("_SunCorona", look.sunCorona);
    sky.setColor("_CloudColor", look.cloud);
    sky.setColor("_CloudShadow", look.cloudShadow);
    sky.setNumber("_CloudDensity", look.cloudDensity);
    sky.setNumber("_NightFactor", look.nightFactor);
    sky.setNumber("_StarIntensity", look.starIntensity);

    eng::Light& sun = *_cameras.KeySunLight();
    sun.color = look.sunLight;
    sun.intensity = look.sunIntensity;
    sun.shadowStrength = look.shadowStrength;
    eng::Light& fill = *_cameras.RimFillLight();
    fill.color = look.fillLight;
    fill.intensity = look.fillIntensity;

    eng::Environment& environment = eng::environment();
    environment.sky = _battleSkyMat;
    environment.skyLight = look.ambientSky;
    environment.equatorLight = look.ambientEquator;
    environment.groundLight = look.ambientGround;
    // The look's default fog. A map script with its own fog switches this to linear afterwards, so
    // ApplyMapScript has to run later.
    environment.fog = eng::FogKind::ExponentialSquared;
    environment.fogColor = look.fog;
    environment.fogDensity = look.fogDensity;
    if (const eng::Ref<eng::Camera> camera = _cameras.MainCamera()) camera->background = look.background;
}

// Overrides just what the script provides; a script without a sun or fog leaves the mode's values
// in place. The light's colour and intensity stay those of the look.
void Atmosphere::ApplyMapScript(const PcLevelVisualConfig& script) {
    if (script.HasSunDirection) {
        // The limit of 0.22 is a sun about 13 degrees up. A direction of (0.99, 0.1, 0) becomes
        // (0.99, 0.38, 0) and, once normalized, stands about 21 degrees up. A sun below the
        // horizon is raised in the same way.
        glm::vec3 toSun = eng::normalizeSafe(script.SunDirection);
        // A sun near the horizon would leave the whole arena in shadow.
        if (toSun.y < 0.22f) toSun = glm::normalize(glm::vec3(toSun.x, 0.38f, toSun.z));
        // The light and the sky material are changed together, or the shadows would disagree with
        // the visible sun.
        _cameras.KeySunLight()->object().setForward(-toSun);
        _battleSkyMat->setVector("_SunDir", {toSun, 0});
    }
    if (script.HasFog) {
        eng::Environment& environment = eng::environment();
        environment.fog = eng::FogKind::Linear;
        environment.fogStart = script.FogStart;
        environment.fogEnd = script.FogEnd;
        environment.fogColor = script.FogColor;
        environment.fogDensity = 0.0007f; // Only the sun glow reads it.
    }
    const eng::Ref<eng::Object>& root = _state.Match->BattleRoot;
    // Sun and fog need no battle root, so its absence ends the method only here, before the
    // particles that would hang from it.
    if (!root || LumivexSettings::Instance().EffectiveQualityTier() < kAmbientParticleTier) return;
    for (const PcLevelAmbientParticle& particle : script.AmbientParticles)
        PdeVfxPlayer::Spawn(particle.VfxPath, particle.WorldPosition, root, 1, true, 600);
}

void Atmosphere::SpawnNightMapWarmLanternLights() {
    const eng::Ref<eng::Texture> texture = LoadEffectTexture(kSoftLightTexture, 256);
    // Without the texture there is no glow quad, but the lanterns still give light.
    const eng::Ref<eng::Material> glow =
        texture ? CreateAdditiveVfxMaterial(texture, {1, 0.78f, 0.42f, 0.32f}) : nullptr;
    const std::vector<glm::vec3> points = LanternPoints(*_state.Arena);
    // The blue base only keeps the others away from it.
    for (std::size_t i = 1; i < points.size(); ++i) {
        const auto lantern =
            eng::Object::create(eng::format("NightStreetLantern_{0}", i), _state.Match->BattleRoot);
        lantern->setPosition(points[i] + eng::kUp * 3.1f);
        const eng::Ref<eng::Light> light = lantern->add<eng::Light>();
        light->kind = eng::LightKind::Point;
        light->color = {1, 0.76f, 0.42f};
        light->range = 13;
        light->intensity = 1.05f;
        if (glow) CreateBareShape(eng::Shape::Quad, "LanternGlow", lantern, glow)->setLocalScale(1.25f);
        // The caller resets this count before each run, so it stays 0 when no lanterns are placed.
        ++_state.Probes->DebugNightLanternCount;
    }
}

void Atmosphere::SpawnCourtyardSunbeams(bool isNight) {
    constexpr int kShafts = 4;
    constexpr float kRingRadius = 9.5f;
    // The old shafts go before the night test, so a change from day to night removes them too.
    eng::destroy(_sunbeamGodRayRoot);
    if (isNight) return;
    _sunbeamGodRayRoot = eng::Object::create("SunbeamGodRay3D", _state.Match->BattleRoot);

    const ArenaLayout& arena = *_state.Arena;
    const glm::vec3 toSun = arena.ActiveSunDirection;
    glm::vec3 center = (arena.BlueBasePos + arena.RedBasePos) * 0.5f;
    // When the midpoint of the bases lies within 1 unit of the world's origin, the origin at floor
    // height is used instead.
    if (glm::length(center) < 1) center = {0, arena.FloorY, 0};
    const eng::Ref<eng::Material> material = CreateAdditiveVfxMaterial(
        LoadEffectTexture("vfx/textures/vfx_glow.dds", 256), {1, 0.91f, 0.62f, 0.085f});

    for (int i = 0; i < kShafts; ++i) {
        // Steps of about a quarter turn spread the four shafts around the ring, at 0.4, 1.97, 3.54
        // and 5.11 radians.
        const float angle = 0.4f + 1.57f * static_cast<float>(i);
        const glm::vec3 onRing = center + glm::vec3(std::cos(angle), 0, std::sin(angle)) * kRingRadius;
        const glm::vec3 ground = SnapGroundLocal(_state, onRing, arena.FloorY, kFreeGroundSearch);
        const auto shaft = CreateBareShape(eng::Shape::Quad, eng::format("SunShaftPlane_{0}", i),
                                           _sunbeamGodRayRoot, material);
        // The quad's up axis follows the sunlight. Its centre lies 11 units from the ground
        // towards the sun and half its height of 24 is 12, so the lower end reaches slightly into
        // the ground and leaves no gap.
        shaft->setPositionAndRotation(
            ground + toSun * 11.0f,
            eng::lookRotation(eng::normalizeSafe(glm::cross(toSun, eng::kRight)), toSun));
        // The angles of 0, 42, 84 and 126 degrees keep the flat quads from turning edge-on to the
        // camera all at once.
        shaft->turn({0, 42.0f * static_cast<float>(i), 0});
        shaft->setLocalScale({6.8f, 24, 1});
    }
}

void Atmosphere::SpawnChibiMapAtmosphereParticles(SkyMode mode) {
    constexpr std::string_view kName = "ChibiAtmosphereParticles";
    eng::Object& root = *_state.Match->BattleRoot;
    // Removes the emitter of an earlier call by its name, so applying the atmosphere again doesn't
    // double the particles.
    eng::destroy(root.find(kName));
    const eng::Ref<eng::Object> emitter = eng::Object::create(kName, &root);
    emitter->setPosition(_state.Arena->CaptureCenter + eng::kUp * 3.8f);

    eng::ParticleSettings settings;
    settings.lifetime = {4.5f, 7.5f};
    settings.speed = {0.25f, 0.95f};
    settings.size = {0.10f, 0.24f};
    settings.color = LookOf(mode).particles;
    // Matches the rate: 16 particles a second that live 6 seconds on average make about 96 at a
    // time.
    settings.limit = 96;
    settings.worldSpace = true;
    settings.rate = 16;
    settings.shape = eng::EmitterShape::Box;
    settings.boxSize = {38, 8, 38};

    const eng::Ref<eng::Texture> texture = LoadEffectTexture(kSoftLightTexture, 128);
    // The emitter also runs without the texture, then with a slightly yellower and fainter tint.
    const eng::Color tint = texture ? eng::Color(1, 0.96f, 0.82f, 0.78f) : eng::Color(1, 0.94f, 0.72f, 0.70f);
    emitter->add<eng::ParticleSystem>(settings, CreateAdditiveVfxMaterial(texture, tint))->play();
}

} // namespace lumivex
