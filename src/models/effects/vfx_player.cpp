/*
 * Turns a parsed effect asset into a live object tree, with one child per emitter that isn't
 * skipped, carrying either a trail or a particle system. `Spawn` applies the override first, loads
 * the asset, derives the values shared by all emitters and then builds them in file order. A
 * `Built` record gathers the renderers and the latest end time on the way. Its contents are
 * finally moved into the `PdeVfxInstance` on the root, and `StepAllActiveInstances` advances such
 * instances through their shared list.
 */
#include "models/effects/vfx_player.h"

#include "engine/random.h"
#include "engine/text.h"
#include "models/effects/emitter_build.h"
#include "models/effects/vfx_instance.h"
#include "settings/player_settings.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace lumivex::PdeVfxPlayer {

using eng::clampLow;
using eng::Ref;

namespace {

/// Effects with rings of their own: the files hold a second set that doesn't belong here.
bool IsSkipped(const EmitterBuild& build) {
    const EmitterTraits& t = build.Traits;
    // A tiny start size alone isn't enough to drop an emitter, because a size curve may still
    // enlarge it.
    if (build.Emitter.StartSize <= 0.004f && !build.Emitter.SizeCurve) return true;
    return build.Effect.Traits.ringFilter &&
           (t.NameHas("ring") || t.NameHas("orbit") || t.NameHas("corona") || t.TextureHas("hachau_ring") ||
            t.TextureHas("ring_15") || t.TextureHas("anim_ripples"));
}

/// State accumulated while the emitters are built.
struct Built {
    std::vector<Ref<eng::ParticleSystem>> systems;
    std::vector<Ref<eng::TrailRenderer>> trails;
    std::vector<Ref<eng::Object>> pulled;
    // Parallel to `pulled`: entry i is the local height of child i, so both must be pushed
    // together.
    std::vector<float> pulledHeights;
    // `Spawn` must set this before the first emitter is built, since the builders only raise it
    // with `std::max`.
    float end;
    bool anyLoops = false;
};

void BuildTrail(eng::Object& child, const EmitterBuild& build, Built& built) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    const float life = e.Lifetime;
    const auto trail = child.add<eng::TrailRenderer>(
        GetOrCreateParticleMaterial(e.TexturePath, e.AlphaBlended, e.HdrIntensityBoost, false, 0, 0));
    if (build.Effect.Traits.wing) {
        trail->width = clampLow(0.56f * build.Size, 0.16f, 0.85f);
        // A lifetime up to 0.05 counts as unset and takes the fixed value. Otherwise 1 s gives
        // 0.65 s of trail, while 0.3 s gives 0.195 and is raised to 0.26.
        trail->time = life > 0.05f ? clampLow(0.65f * life, 0.26f, 0.72f) : 0.42f;
    } else {
        trail->width = clampLow(0.24f * build.Size, 0.07f, 0.38f);
        trail->time = life > 0.05f ? clampLow(0.45f * life, 0.16f, 0.58f) : 0.28f;
    }
    trail->widthCurve = eng::Curve::linear(0, 1, 1, 0.1f);
    trail->minDistance = 0.05f;
    trail->cornerVertices = 2;
    trail->setReceivesShadow(false);
    // The alpha is raised to at least 0.72, so the ribbon of a faint emitter starts out clearly
    // visible before it fades to nothing at the tail.
    const eng::Color head = e.ColorRgb.withAlpha(clampLow(e.StartAlpha, 0.72f, 1.0f));
    trail->color = eng::Gradient(head, head.withAlpha(0));
    built.trails.push_back(trail);
    // A one-shot lifetime of 0.3 counts as 0.65 and ends at 0.85; a looping trail reserves a flat
    // 2.7.
    built.end = std::max(built.end, 0.2f + (build.Effect.Loop ? 2.5f : std::max(life, 0.65f)));
}

void BuildParticles(eng::Object& child, const EmitterBuild& build, std::uint32_t seed, Built& built) {
    const ParsedPdeVfxEmitter& e = build.Emitter;
    eng::ParticleSettings settings;
    settings.playOnStart = false;
    settings.seed = seed;
    // Timing comes first because emission and sheet need the lifetime that it returns.
    const float life = SetTiming(settings, build);
    const float boost = SetAppearance(settings, build);
    SetShape(settings, build);
    SetEmission(settings, build, life);
    SetSheet(settings, build, life);
    const Ref<eng::Mesh> mesh =
        e.RenderType == 2 && !e.MeshPath.empty() ? GetOrLoadVfxMesh(e.MeshPath) : Ref<eng::Mesh>();
    // The mesh must be resolved before this call, and the material created after it, as the queue
    // offset is one of the material's arguments.
    const int queueOffset = SetSurface(settings, build, mesh);
    const Ref<eng::Material> material = GetOrCreateParticleMaterial(e.TexturePath, e.AlphaBlended, boost,
                                                                    build.Traits.defenseDisc, queueOffset, 0);

    built.anyLoops = built.anyLoops || settings.loop;
    const float cycle = e.Duration > 0.05f ? e.Duration : e.Lifetime;
    // With delay 0.2, duration 1.5 and lifetime 0.8, a one-shot emitter ends at 1.7, and the
    // margin below makes it 1.95. A loop ignores its delay.
    const float end = settings.loop ? std::max(e.Lifetime, 2.0f) : e.StartDelay + std::max(cycle, e.Lifetime);
    built.end = std::max(built.end, end + 0.25f);
    const auto system = child.add<eng::ParticleSystem>(std::move(settings), material.get());
    system->setReceivesShadow(false);
    built.systems.push_back(system);
}

EffectValues ValuesOf(const EffectTraits& traits, const ParsedPdeVfxAsset& asset,
                      const HotfixVfxOverride* change, float scale, bool loop, float life) {
    EffectValues v(traits);
    v.Override = change;
    v.Scale = scale;
    v.Life = life;
    v.Loop = loop;
    // The override works on top of the caller's values: scale 2 with `ScaleMul` 0.5 gives 1.
    // Values near zero leave the caller's in place, and a loop can be turned off here but not on.
    if (change) {
        if (change->ScaleMul > 0.01f) v.Scale *= change->ScaleMul;
        if (change->HardLifeSec > 0.05f) v.Life = change->HardLifeSec;
        if (change->ForceOneShot) v.Loop = false;
    }
    v.Quality = LumivexSettings::Instance().GraphicsQuality < 3 ? 0.65f : 1;
    v.SizeCap = traits.selfBomb ? 5.6f : traits.shieldLike ? 3.25f : 12.5f;
    // Uses `v.Loop` after the override, so a forced one-shot never replays. A single emitter that
    // isn't one-shot also rules it out.
    v.Replay = v.Loop && !traits.aureole && !traits.smoke && !traits.magneticField &&
               std::all_of(asset.Emitters.begin(), asset.Emitters.end(),
                           [](const auto& emitter) { return emitter.IsOneShotU107; });
    return v;
}

/// When the last emitter has fired and its particles are gone.
float TotalDuration(const ParsedPdeVfxAsset& asset) {
    float end = 0.6f;
    for (const auto& e : asset.Emitters) end = std::max(end, std::max(e.Duration, e.Lifetime) + e.StartDelay);
    return end;
}

} // namespace

Ref<eng::Object> Spawn(std::string_view vfxVirtualPath, const glm::vec3& worldPos, const glm::quat& worldRot,
                       eng::Object* parent, float scaleMultiplier, bool loopOverride, float lifeOverrideSec) {
    // Looked up by the caller's path, before any redirect; an override registered for the
    // redirect's target isn't consulted here.
    const HotfixVfxOverride* change = FindHotfixOverride(vfxVirtualPath);
    std::string path(vfxVirtualPath);
    glm::vec3 position = worldPos;
    if (change) {
        if (!eng::blank(change->RedirectPath)) path = eng::trim(change->RedirectPath);
        if (std::abs(change->YOffset) > 0.001f) position.y += change->YOffset;
    }
    const auto asset = LoadVfx(path);
    if (!asset || asset->Emitters.empty()) return nullptr;

    const std::string_view name = BareEffectName(asset->VirtualPath);
    const Ref<eng::Object> root = eng::Object::create(fmt::format("PdeVfx_{}", name), parent);
    root->setPositionAndRotation(position, worldRot);

    const EffectTraits traits(asset->VirtualPath);
    const EffectValues values =
        ValuesOf(traits, *asset, change, scaleMultiplier, loopOverride, lifeOverrideSec);
    const bool raised = parent && position.y - parent->position().y >= 0.35f;
    const bool anyOffset =
        std::any_of(asset->Emitters.begin(), asset->Emitters.end(), [](const auto& emitter) {
            // Compares squared lengths, so an offset counts from 0.05 upwards.
            return glm::dot(emitter.LocalOffset, emitter.LocalOffset) > 0.0025f;
        });
    // The remainder is taken before `std::abs`, which therefore can't overflow on the smallest
    // integer. The result is 0 to 9999 and depends only on the name.
    const int hash = std::abs(static_cast<std::int32_t>(eng::stableHash32(name)) % 10000);

    Built built;
    built.end = values.Life > 0.1f ? values.Life : 0.85f;
    for (int i = 0; i < static_cast<int>(asset->Emitters.size()); ++i) {
        const ParsedPdeVfxEmitter& emitter = asset->Emitters[static_cast<std::size_t>(i)];
        // Skipped emitters still use up their index, so the names and seeds of the later ones
        // don't shift. With hash 100, emitter 0 gets seed 8019 and emitter 1 gets 15938.
        const EmitterBuild build(values, emitter, i);
        if (IsSkipped(build)) continue;
        const Ref<eng::Object> child = eng::Object::create(fmt::format("{:02}_{}", i, emitter.Name), root);
        const glm::vec3 at = EmitterPosition(build, anyOffset, raised);
        child->setLocalPosition(at);
        if (build.Traits.defenseColumn && !traits.lavaShield && !traits.skill7Cast) {
            built.pulled.push_back(child);
            built.pulledHeights.push_back(at.y);
        }
        if (emitter.RenderType == 3 || emitter.RenderType == 4)
            BuildTrail(*child, build, built);
        else
            BuildParticles(*child, build, static_cast<std::uint32_t>(hash + 7919 * (i + 1)), built);
    }

    const Ref<PdeVfxInstance> instance = root->add<PdeVfxInstance>();
    if (traits.concussion) instance->OrbitSpinDegPerSec = -210;
    if (!built.pulled.empty())
        instance->ConfigureHorizontalCameraPull(std::move(built.pulled), std::move(built.pulledHeights),
                                                0.36f * values.Scale);
    float limit = values.Life > 0.05f ? values.Life : 0;
    // A one-shot effect may contain looping systems, which have no end of their own, so it gets a
    // limit from the computed end. An explicit lifetime takes precedence, and 0 stands for no
    // limit.
    if (limit == 0 && !values.Loop && built.anyLoops) limit = clampLow(built.end, 0.9f, 2.8f);
    // A total of 2 s gives a replay interval of 1.44 s; 0 means no replay.
    const float replay = values.Replay ? clampLow(0.72f * TotalDuration(*asset), 1.15f, 1.65f) : 0;
    instance->Initialize(path, built.end, values.Loop, std::move(built.systems), std::move(built.trails),
                         limit, replay);
    return root;
}

Ref<eng::Object> Spawn(std::string_view vfxVirtualPath, const glm::vec3& worldPos, eng::Object* parent,
                       float scaleMultiplier, bool loopOverride, float lifeOverrideSec) {
    return Spawn(vfxVirtualPath, worldPos, eng::kIdentity, parent, scaleMultiplier, loopOverride,
                 lifeOverrideSec);
}

void SeedRibbonTrailArc(eng::Object* vfxRoot, std::span<const glm::vec3> worldPoints) {
    if (!vfxRoot || worldPoints.size() < 2) return;
    for (const auto& trail : vfxRoot->getAllInSubtree<eng::TrailRenderer>(true)) {
        // Old points go first, or the new path would be joined to them.
        trail->clear();
        trail->add(worldPoints);
    }
}

void StepAllActiveInstances(float dt) {
    // Written as a negation so that NaN is rejected too.
    if (!(dt > 0)) return;
    auto& all = PdeVfxInstance::ActiveInstances();
    // Iterate backwards: a step may destroy effects and shorten the list.
    for (std::size_t i = all.size(); i-- > 0;) {
        // One step can remove several entries, which may leave the index past the new end.
        if (i >= all.size()) continue;
        // Copied rather than bound by reference, because a step that changes the list could leave
        // a reference into it dangling.
        const Ref<PdeVfxInstance> instance = all[i];
        if (!instance)
            all.erase(all.begin() + static_cast<std::ptrdiff_t>(i));
        else if (instance->object().activeInHierarchy())
            instance->StepVfx(dt);
    }
}

} // namespace lumivex::PdeVfxPlayer
