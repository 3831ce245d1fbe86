/*
 * Plays two shockwave effects, a short push-back burst and a weaken effect timed by its debuff,
 * from particle emitters and animated ring meshes. A spawn function creates the object, a build
 * method adds emitters and rings, and StartAndPrimeParticles then enters it in a static list and
 * sets its first picture. From there StepInstance ages it, called by update() or through
 * StepAllActiveInstances, and destroys the object at the end of its duration. The textures, the
 * curved ring mesh and the list are shared by all instances.
 */
#include "battle/effects/shockwave_instance.h"

#include "battle/effects/mesh_text.h"
#include "battle/effects/props.h"
#include "engine/clock.h"
#include "engine/store.h"
#include "engine/text.h"
#include "models/material_factory.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::Color;
using eng::Object;
using eng::ParticleSettings;
using eng::Ref;
using eng::Texture;
using Shockwave = LxLegendsShockwaveVfxInstance;

namespace {

constexpr int kShockwaveQueue = 3036;
constexpr float kFirstStep = 0.016f;

/// All live instances in order of their start.
std::vector<Shockwave::Instance>& ActiveList() {
    static std::vector<Shockwave::Instance> list;
    // A Ref empties when its object is destroyed, so ended instances are removed here and need not
    // unregister. Since a call may shift the elements, do not call this while iterating over the
    // returned list.
    std::erase_if(list, [](const Shockwave::Instance& instance) { return !instance; });
    return list;
}

int CountActive(bool weaken) {
    return static_cast<int>(std::ranges::count_if(ActiveList(), [&](const Shockwave::Instance& instance) {
        return instance->IsWeakenDebuff() == weaken;
    }));
}

struct ShockwaveTextures {
    Ref<Texture> SparkleLegendary, SparkleMythical, SparkleBlue, Dot3, BeamGlow, Waves21;
};

const ShockwaveTextures& EnsureTexturesLoaded() {
    static ShockwaveTextures textures;
    // The built-in resource comes first, the archive texture second. A filled slot is kept for
    // later calls; one that both sources fail stays empty and is tried again next time, so users
    // have to cope with a missing texture.
    const auto load = [](Ref<Texture>& slot, std::string_view builtIn, std::string_view fallback,
                         int maxDim) {
        if (!slot) slot = eng::resourceTexture(builtIn);
        if (!slot) slot = LoadEffectTexture(fallback, maxDim);
    };
    constexpr std::string_view kStars = "vfx/textures/vfx_star_02.dds";
    load(textures.SparkleLegendary, "RivivOri/UI_v513/lxlegends_sparkle_legendary", kStars, 256);
    load(textures.SparkleMythical, "RivivOri/UI_v513/lxlegends_sparkle_mythical", kStars, 256);
    load(textures.SparkleBlue, "RivivOri/UI_v513/lxlegends_sparkle_blue", kStars, 256);
    load(textures.Dot3, "RivivOri/UI_v513/lxlegends_dot3", "vfx/textures/vfx_glow_01.dds", 128);
    load(textures.BeamGlow, "RivivOri/UI_v513/lxlegends_beamglow", "vfx/textures/vfx_shockwave_10.dds", 256);
    load(textures.Waves21, "RivivOri/UI_v513/lxlegends_waves21", "vfx/textures/vfx_blastwave.dds", 512);
    return textures;
}

// Makes a new material on each call, so each ring can change its colour alone. Zero for _Cull
// draws both faces, and zero for _ZWrite keeps overlapping layers from hiding each other through
// depth.
Ref<eng::Material> CreateDoubleSidedAdditiveMat(Texture* texture, const Color& tint) {
    const Ref<eng::Material> material = CreateAdditiveVfxMaterial(texture, tint);
    material->setNumber("_Cull", 0);
    material->setNumber("_ZWrite", 0);
    material->setQueue(kShockwaveQueue);
    return material;
}

/// A band around the z axis that shows from both sides.
Ref<eng::Mesh> CreateFallbackRingMesh() {
    constexpr std::uint32_t kSegments = 32;
    constexpr float kRadius = 0.295f, kHalfHeight = 0.088f;
    eng::Mesh::Data data;
    // Runs one step past the last segment: the 33rd pair lies on the first but has u = 1 instead
    // of 0, so the texture does not run backwards across the seam.
    for (std::uint32_t segment = 0; segment <= kSegments; ++segment) {
        const float around = static_cast<float>(segment) / kSegments;
        const glm::vec3 outward(std::cos(eng::kTwoPi * around), std::sin(eng::kTwoPi * around), 0);
        for (const float edge : {0.0f, 1.0f}) {
            data.positions.push_back(outward * kRadius + eng::kForward * ((2 * edge - 1) * kHalfHeight));
            data.normals.push_back(outward);
            data.uv.emplace_back(around, edge);
        }
    }
    std::vector<std::uint32_t>& indices = data.submeshes.emplace_back();
    // `i` is the first vertex of a pair. Each segment gives two triangles, then the same two with
    // reversed winding for the other side; the last one, i = 62, uses vertices 62 to 65 of 66.
    for (std::uint32_t i = 0; i < 2 * kSegments; i += 2) {
        indices.insert(indices.end(), {i, i + 1, i + 2, i + 2, i + 1, i + 3});
        indices.insert(indices.end(), {i + 2, i + 1, i, i + 3, i + 1, i + 2});
    }
    return eng::Mesh::create(std::move(data), "LXLegends_CurvedRingFallback");
}

/// Large sparkle textures hold 2 x 2 frames.
void UseSheetIfLarge(ParticleSettings& settings, const Texture* texture) {
    if (!texture || texture->width() < 128) return;
    settings.columns = settings.rows = 2;
    settings.sheetCycles = 1;
}

ParticleSettings PushBackSparkles(const Texture* texture) {
    ParticleSettings settings;
    settings.duration = 0.72f;
    settings.lifetime = {0.56f, 0.7f};
    settings.size = {1.6f, 2.05f};
    settings.rotation = glm::radians(45.0f);
    settings.color = Color(1, 0.9f, 0.55f, 0.95f);
    settings.bursts = {{0, 3}, {0.12f, 2}};
    settings.colorOverLife = {{{0, {1, 0.95f, 0.72f}}, {1, {1, 0.68f, 0.18f}}},
                              {{0, 0}, {0.44f, 0.94f}, {1, 0}}};
    settings.sizeOverLife = {{0, 0.08f}, {0.475f, 1}, {1, 0}};
    UseSheetIfLarge(settings, texture);
    return settings;
}

ParticleSettings PushBackStar() {
    ParticleSettings settings;
    settings.duration = 0.45f;
    settings.lifetime = 0.34f;
    settings.size = {3.4f, 4.6f};
    settings.rotation = glm::radians(45.0f);
    settings.color = Color(1, 0.74f, 0.14f, 0.72f);
    settings.bursts = {{0, 2}};
    settings.colorOverLife = {{{0, {1, 1, 1}}, {1, {1, 0.969f, 0.89f}}},
                              {{0, 0.18f}, {0.45f, 0.88f}, {1, 0}}};
    settings.sizeOverLife = {{0, 0.51f}, {0.55f, 0.92f}, {1, 0.15f}};
    return settings;
}

ParticleSettings PushBackDust(const Texture* texture) {
    ParticleSettings settings;
    settings.duration = 0.55f;
    // Dust stays where it was thrown even if the object follows a moving target.
    settings.worldSpace = true;
    settings.lifetime = {0.34f, 0.62f};
    settings.speed = {4.2f, 8.8f};
    settings.size = {0.22f, 0.68f};
    settings.rotation = {0, eng::kTwoPi};
    settings.bursts = {{0, 26}, {0.08f, 12}};
    settings.colorOverLife = {{{0, {1, 1, 1}}, {0.5f, {1, 0.969f, 0.573f}}, {1, {1, 0.58f, 0.133f}}},
                              {{0.02f, 1}, {0.58f, 0.92f}, {1, 0}}};
    settings.sizeOverLife = {{0, 0.15f}, {0.18f, 0.95f}, {1, 0}};
    settings.shape = eng::EmitterShape::Sphere;
    settings.radius = 0.85f;
    // Particles start at 4.2 to 8.8, well above this limit; the damping slows them towards it, so
    // the dust bursts out and then lingers.
    settings.speedLimit = 1.6f;
    settings.damping = 0.16f;
    UseSheetIfLarge(settings, texture);
    return settings;
}

ParticleSettings WeakenStar(float duration) {
    ParticleSettings settings;
    settings.duration = duration;
    settings.lifetime = 0.36f;
    settings.size = {2.2f, 3};
    settings.color = Color(1, 0.08f, 0.97f, 0.55f);
    // A star every 0.25 seconds with a life of 0.36 overlaps the next, so the glow has no gap.
    settings.rate = 4;
    settings.bursts = {{0, 1}};
    return settings;
}

ParticleSettings WeakenDust(float duration, const Texture* texture) {
    ParticleSettings settings;
    // Emission ends early, for a two-second effect at 1.7, so fewer fresh specks are cut off when
    // the object is destroyed.
    settings.duration = 0.85f * duration;
    settings.lifetime = {0.32f, 0.58f};
    settings.speed = {0.8f, 2.2f};
    settings.size = {0.18f, 0.52f};
    settings.rate = 24;
    settings.bursts = {{0, 14}};
    settings.colorOverLife = {{{0, {1, 1, 1}}, {0.5f, {0.573f, 0.859f, 1}}, {1, {0.133f, 0.353f, 1}}},
                              {{0, 0.95f}, {0.6f, 0.85f}, {1, 0}}};
    settings.shape = eng::EmitterShape::Sphere;
    settings.radius = 0.65f;
    UseSheetIfLarge(settings, texture);
    return settings;
}

/// What the rings of one effect differ in.
struct RingMotion {
    glm::vec3 Euler;
    float Delay, StartScale, EndScale, Tumble;
};

glm::quat EmittingUpwards() { return eng::euler(-90, 0, 0); }

Shockwave::Instance CreateInstance(std::string_view name, Object* parent, const glm::vec3& worldPos) {
    const Ref<Object> object = Object::create(name, parent);
    object->setPosition(worldPos);
    return object->add<Shockwave>();
}

} // namespace

Shockwave::Instance Shockwave::SpawnPushBackFx(const glm::vec3& worldCenterPos, Object* followTarget,
                                               Object* fallbackParent) {
    const Instance instance =
        CreateInstance("LXLegends_PushBackFx", followTarget ? followTarget : fallbackParent, worldCenterPos);
    instance->BuildPushBackHierarchy();
    return instance;
}

Shockwave::Instance Shockwave::SpawnWeakenFx(Object* enemyRoot, const glm::vec3& worldCenterPos,
                                             float durationSec) {
    const Instance instance = CreateInstance("LXLegends_WeakenFx", enemyRoot, worldCenterPos);
    // A debuff of 4 seconds is shown for 2.5, one of 0.2 for 0.55. The lower limit also keeps the
    // delayed ring's life positive.
    instance->BuildWeakenHierarchy(std::clamp(durationSec, 0.55f, 2.5f));
    return instance;
}

int Shockwave::ActivePushBackCount() { return CountActive(false); }
int Shockwave::ActiveWeakenCount() { return CountActive(true); }

// For use while the engine is not playing. During play update() already steps the instances, and a
// second step would age them twice as fast.
void Shockwave::StepAllActiveInstances(float dt) {
    const std::vector<Instance> instances = ActiveList(); // A step may end its instance.
    for (const Instance& instance : instances) {
        if (instance) instance->StepInstance(dt, !eng::playing());
    }
}

// Loads the mesh once and shares it among the tumbling rings. A missing or rejected text leads to
// the generated band, which is then kept for later calls.
Ref<eng::Mesh> Shockwave::GetOrLoadCurvedRingMesh() {
    static Ref<eng::Mesh> mesh;
    if (mesh) return mesh;
    if (const auto text = eng::resources::text("ServerConfig/lxlegends_shock_ring_mesh"))
        mesh = ParseMeshText(*text, "LXLegends_RPGFXCurvedCylinder2", eng::kZero);
    if (!mesh) mesh = CreateFallbackRingMesh();
    return mesh;
}

void Shockwave::BuildPushBackHierarchy() {
    // Has to outlast all parts: the last ring ends at 0.11 + 0.68 = 0.79, and a sparkle of the
    // second burst at 0.12 + 0.7 = 0.82 at the latest.
    _totalDuration = 0.92f;
    const ShockwaveTextures& textures = EnsureTexturesLoaded();
    AddEmitter("PushBackSparkleBurst", PushBackSparkles(textures.SparkleLegendary),
               textures.SparkleLegendary);
    AddEmitter("ChannelGlowStar", PushBackStar(), textures.Dot3);
    AddEmitter("ChannelDust", PushBackDust(textures.SparkleLegendary), textures.SparkleLegendary)
        .setLocalRotation(EmittingUpwards());

    const RingMotion motions[] = {
        {.Euler = {-90, 0, 0}, .Delay = 0, .StartScale = 4.2f, .EndScale = 9.8f, .Tumble = 103.5f},
        {.Euler = {-38, 54, 28}, .Delay = 0.055f, .StartScale = 5.4f, .EndScale = 1.4f, .Tumble = -99},
        {.Euler = {42, -62, -34}, .Delay = 0.11f, .StartScale = 5.4f, .EndScale = 1.4f, .Tumble = 103.5f},
    };
    for (const RingMotion& motion : motions) {
        AddRing(eng::format("ChannelRings_3D_{0}", _rings.size()),
                {.Delay = motion.Delay,
                 .Life = 0.68f,
                 .StartScale = motion.StartScale,
                 .EndScale = motion.EndScale,
                 .TumbleDegPerSec = glm::vec3(motion.Tumble),
                 .LocalSpinZDegPerSec = 65,
                 .StartCol = {1, 0.45f, 0.05f, 0.95f},
                 .MidCol = {1, 0.78f, 0.14f, 0.95f},
                 .EndCol = {0.08f, 0.46f, 1, 0}},
                GetOrLoadCurvedRingMesh(), textures.BeamGlow, {1, 0.68f, 0.12f, 0.92f})
            .setLocalRotation(eng::euler(motion.Euler));
    }
    // Lies flat below the centre. No tumble is set, as that would tip it off the ground; the spin
    // about its own z axis turns it within its plane.
    AddRing("LXLegends_ShockWave6m",
            {.Life = 0.52f,
             .StartScale = 1.6f,
             .EndScale = 11.8f,
             .LocalSpinZDegPerSec = 55,
             .StartCol = {1, 0.86f, 0.36f, 0.96f},
             .MidCol = {1, 0.62f, 0.14f, 0.78f},
             .EndCol = {0.18f, 0.58f, 1, 0},
             .FlattenGroundWave = true},
            eng::shapeMesh(eng::Shape::Quad), textures.Waves21, {1, 0.76f, 0.22f, 0.92f})
        .setLocal({0, -0.46f, 0}, eng::euler(90, 0, 0));
    // Has to come last, because it primes just the emitters and rings that exist by now.
    StartAndPrimeParticles();
}

void Shockwave::BuildWeakenHierarchy(float duration) {
    _isWeakenDebuff = true;
    _totalDuration = duration;
    const ShockwaveTextures& textures = EnsureTexturesLoaded();
    AddEmitter("WeakenGlowStar", WeakenStar(duration), textures.Dot3);
    AddEmitter("WeakenChannelDust", WeakenDust(duration, textures.SparkleMythical),
               textures.SparkleMythical ? textures.SparkleMythical : textures.SparkleBlue)
        .setLocalRotation(EmittingUpwards());

    const RingMotion motions[] = {
        {.Euler = {-90, 0, 0}, .Delay = 0, .StartScale = 3.8f, .EndScale = 1.65f, .Tumble = 108},
        {.Euler = {36, 64, -24}, .Delay = 0.08f, .StartScale = 3.8f, .EndScale = 1.65f, .Tumble = -99},
    };
    // Each ring's life is shortened by its delay, so both end with the effect: of 2 seconds the
    // second ring gets 1.92.
    for (const RingMotion& motion : motions) {
        AddRing(eng::format("WeakenRings_3D_{0}", _rings.size()),
                {.Delay = motion.Delay,
                 .Life = duration - motion.Delay,
                 .StartScale = motion.StartScale,
                 .EndScale = motion.EndScale,
                 .TumbleDegPerSec = glm::vec3(motion.Tumble),
                 .LocalSpinZDegPerSec = 50,
                 .StartCol = {1, 0.04f, 0.973f, 0.95f},
                 .MidCol = {0.45f, 0.26f, 1, 0.9f},
                 .EndCol = {0, 0.376f, 1, 0}},
                GetOrLoadCurvedRingMesh(), textures.BeamGlow, {1, 0.08f, 0.97f, 0.9f})
            .setLocalRotation(eng::euler(motion.Euler));
    }
    StartAndPrimeParticles();
}

Object& Shockwave::AddEmitter(std::string_view name, ParticleSettings settings, Texture* texture) {
    // Overrides what the settings say: the start is left to StartAndPrimeParticles, and an emitter
    // must not begin again before the effect ends.
    settings.loop = false;
    settings.playOnStart = false;
    const Ref<Object> node = Object::create(name, &object());
    _particles.push_back(
        node->add<eng::ParticleSystem>(std::move(settings), CreateDoubleSidedAdditiveMat(texture, {}).get()));
    return *node;
}

Object& Shockwave::AddRing(std::string_view name, GyroRingLayer layer, eng::Mesh* mesh, Texture* texture,
                           const Color& tint) {
    layer.Mat = CreateDoubleSidedAdditiveMat(texture, tint);
    layer.Node = CreateBareShape(eng::Shape::Quad, name, &object(), layer.Mat);
    layer.Node->get<eng::MeshRenderer>()->setMesh(mesh);
    // Returns the scene object and not the list entry, so the reference survives growth of
    // `_rings`.
    return *_rings.emplace_back(std::move(layer)).Node;
}

void Shockwave::StartAndPrimeParticles() {
    ActiveList().emplace_back(this);
    for (const Ref<eng::ParticleSystem>& particles : _particles) {
        if (eng::playing())
            particles->play();
        else
            particles->simulate(kFirstStep, true);
    }
    // Gives the rings their starting size and hides the delayed ones; without it they would show
    // unscaled until the first step. It does not advance `_elapsed`.
    UpdateRingLayers(kFirstStep);
}

void Shockwave::UpdateRingLayers(float dt) {
    constexpr float kMidColorAt = 0.45f, kFadedInAt = 0.14f;
    for (const GyroRingLayer& ring : _rings) {
        if (!ring.Node) continue;
        // Negative until the delay is over; the ring is hidden then, yet keeps turning.
        const float age = _elapsed - ring.Delay;
        ring.Node->setActive(age >= 0 && age < ring.Life);

        // The floor of 0.02 avoids dividing by zero.
        const float progress = eng::clamp01(age / std::max(ring.Life, 0.02f));
        // Eases out, so the size changes fastest at the start: at half its life a ring going from
        // 4.2 to 9.8 is already at 4.2 + 5.6 * 0.75 = 8.4.
        const float scale = eng::lerp(ring.StartScale, ring.EndScale, 1 - (1 - progress) * (1 - progress));
        ring.Node->setLocalScale({scale, scale, ring.FlattenGroundWave ? 1 : scale});
        ring.Node->turn(ring.TumbleDegPerSec * dt);
        ring.Node->turn({0, 0, ring.LocalSpinZDegPerSec * dt});

        const Color color =
            progress < kMidColorAt
                ? eng::lerp(ring.StartCol, ring.MidCol, progress / kMidColorAt)
                : eng::lerp(ring.MidCol, ring.EndCol, (progress - kMidColorAt) / (1 - kMidColorAt));
        // Starts at 0.35 and reaches the colour's own alpha at 14 percent of the life. After that
        // the power curve holds it up at first and brings it to 0 at the end; at half life the
        // factor is 1 - 0.5^2.2, about 0.78.
        const float alpha = progress < kFadedInAt ? eng::lerp(0.35f, color.a, progress / kFadedInAt)
                                                  : (1 - std::pow(progress, 2.2f)) * color.a;
        ring.Mat->setMainColor(color.withAlpha(eng::clamp01(alpha)));
    }
}

void Shockwave::StepInstance(float dt, bool simulateParticlesManually) {
    if (dt <= 0) return;
    _elapsed += dt;
    // During play the engine advances the particles itself.
    if (simulateParticlesManually) {
        for (const Ref<eng::ParticleSystem>& particles : _particles) {
            if (particles) particles->simulate(dt);
        }
    }
    UpdateRingLayers(dt);
    // Comes last, so that the rings are not touched after the object is destroyed.
    if (_elapsed >= _totalDuration) eng::destroy(&object());
}

void Shockwave::update() { StepInstance(eng::deltaTime(), false); }

void Shockwave::destroyedNow() { _rings.clear(); }

} // namespace lumivex
