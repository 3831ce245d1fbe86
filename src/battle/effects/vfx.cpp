/*
 * Spawns battle effects and keeps track of those that need care afterwards. Archive effects go
 * through SpawnAuthenticPcVfx, which refuses to attach anything to an actor in stealth. Timed buff
 * effects are also recorded by host and path, so that they can be found, replaced or purged. Rings
 * and billboards are plain glowing quads in _quads, and UpdateQuads has to run every frame to grow
 * them and destroy them at their end.
 */
#include "battle/effects/vfx.h"

#include "battle/effects/props.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "engine/text.h"
#include "models/effects/vfx_instance.h"
#include "models/effects/vfx_player.h"
#include "models/material_factory.h"

#include <algorithm>

namespace lumivex {

using eng::Object;
using eng::Ref;

namespace {

Ref<Object> CreateAdditiveQuad(std::string_view name, Object* parent, const QuadLook& look,
                               int maxDim = 256) {
    const Ref<Object> quad =
        CreateBareShape(eng::Shape::Quad, name, parent,
                        CreateAdditiveVfxMaterial(LoadEffectTexture(look.Texture, maxDim), look.Tint));
    quad->setLocalScale(look.Scale);
    return quad;
}

} // namespace

// Returns an empty Ref when the parent is in stealth, when there is neither a parent nor a battle
// root, or when the player spawns nothing. The probes count successful spawns only.
Ref<Object> Vfx::SpawnAuthenticPcVfx(std::string_view vfxPath, const glm::vec3& worldPos,
                                     const VfxOptions& options) {
    // Effects without a parent skip this check, since they land on the battle root and belong to
    // no actor.
    if (options.Parent && BelongsToStealthedActor(*options.Parent)) return {};
    Object* parent = options.Parent ? options.Parent : _state.Match->BattleRoot.get();
    if (!parent) return {};

    Ref<Object> effect = PdeVfxPlayer::Spawn(vfxPath, worldPos, options.Rotation, parent, options.Scale,
                                             options.Loop, options.Life);
    if (!effect) return {};
    _state.Probes->DebugLastSpawnedPcVfxPath = vfxPath;
    ++_state.Probes->DebugTotalPcVfxSpawnCount;
    return effect;
}

// Goes by the stealth timers, not by the look, so effects are refused as long as a timer runs.
bool Vfx::BelongsToStealthedActor(const Object& node) const {
    if (_state.Status->StealthTimer > 0 && _state.Body->PlayerGo && node.isBelow(_state.Body->PlayerGo))
        return true;
    for (const BotActor& actor : *_state.Actors) {
        if (actor.StealthTimer > 0 && actor.Root && node.isBelow(actor.Root)) return true;
    }
    return false;
}

// Hosts are compared by id, so a record needs no pointer to its host.
bool Vfx::TimedEffect::Is(const Object& host, std::string_view path) const {
    return HostId == host.id() && eng::equalCaseless(Path, path);
}

// Attaching the same effect again replaces the old one and starts its time afresh. The offset is
// added in world space and does not turn with the host. A duration of 0 still gives 0.25 seconds.
Ref<Object> Vfx::AttachTimedPcBuffVfx(Object* host, std::string_view vfxPath, float duration, float scale,
                                      const glm::vec3& offset) {
    if (!host || vfxPath.empty()) return {};
    // Happens before the spawn, so a host in stealth loses its old effect and gets no new one.
    ClearTimedPcBuffVfx(host, vfxPath);
    const Ref<Object> effect = SpawnAuthenticPcVfx(vfxPath, host->position() + offset,
                                                   {.Rotation = host->rotation(),
                                                    .Parent = host,
                                                    .Scale = scale,
                                                    .Loop = true,
                                                    .Life = std::max(duration, 0.25f)});
    if (effect) _activeBuffVfx.push_back({host->id(), std::string(vfxPath), effect});
    return effect;
}

// The sweep covers every host, so records of effects that ended by themselves are dropped here as
// well.
void Vfx::ClearTimedPcBuffVfx(const Object* host, std::string_view vfxPath) {
    eng::destroy(FindTimedPcBuffVfx(host, vfxPath));
    std::erase_if(_activeBuffVfx, [](const TimedEffect& effect) { return !effect.Go; });
}

// Removes the recorded effects first, then instances below the host that were never recorded, such
// as those spawned directly with the host as parent.
void Vfx::PurgeAllTimedBuffVfxForHost(Object* host) {
    if (!host) return;
    for (const TimedEffect& effect : _activeBuffVfx) {
        if (effect.HostId == host->id()) eng::destroy(effect.Go);
    }
    for (const Ref<PdeVfxInstance>& instance : host->getAllInSubtree<PdeVfxInstance>(true)) {
        // The list was taken before anything in it was destroyed, so an instance nested below an
        // earlier one may be gone by its turn.
        if (!instance || &instance->object() == host) continue;
        // A looping effect with a limit of 0 stays; one that loops with a limit of 3 goes, as does
        // one that does not loop.
        const bool isPartOfTheLook = instance->IsLooping && instance->HardLifeLimitSec <= 0;
        if (!isPartOfTheLook) eng::destroy(&instance->object());
    }
    std::erase_if(_activeBuffVfx, [](const TimedEffect& effect) { return !effect.Go; });
}

Ref<Object> Vfx::FindTimedPcBuffVfx(const Object* host, std::string_view vfxPath) const {
    if (!host) return {};
    for (const TimedEffect& effect : _activeBuffVfx) {
        if (effect.Go && effect.Is(*host, vfxPath)) return effect.Go;
    }
    return {};
}

// Lies flat on the ground. It is not entered in _quads, so unless the caller does that, it neither
// grows nor ends by itself.
Ref<Object> Vfx::CreateVfxBeaconQuad(const glm::vec3& pos, const QuadLook& look) {
    const Ref<Object> quad = CreateAdditiveQuad("VfxBeaconQuad", _state.Match->BattleRoot, look);
    quad->setPositionAndRotation(pos, eng::euler(90, 0, 0));
    return quad;
}

// Grows evenly from 0.6 to the look's scale: a ring of scale 3 has reached 1.8 at half its
// duration.
void Vfx::SpawnVfxRing(const glm::vec3& pos, const QuadLook& look, float duration) {
    constexpr float kStartScale = 0.6f;
    if (!_state.Match->BattleRoot) return;
    _quads.push_back({.Go = CreateVfxBeaconQuad(pos, {look.Texture, look.Tint, kStartScale}),
                      .Life = duration,
                      .MaxLife = duration,
                      .StartScale = kStartScale,
                      .TargetScale = look.Scale});
}

// The look is a copy because crosses are made smaller and dimmer before use.
void Vfx::SpawnBillboardFx(const glm::vec3& pos, QuadLook look, float duration) {
    if (!_state.Match->BattleRoot) return;
    // Healing crosses are solid shapes, which would glare at a flash's size and brightness.
    const bool cross = eng::containsCaseless(look.Texture, "cross");
    if (cross) {
        look.Scale = std::min(look.Scale, 1.05f);
        look.Tint = (look.Tint * eng::Color(0.65f, 0.78f, 0.65f)).withAlpha(std::min(look.Tint.a, 0.58f));
    }
    const Ref<Object> quad = CreateAdditiveQuad("VfxBillboard", _state.Match->BattleRoot, look);
    quad->setPosition(pos);
    FaceBattleCamera(_state, quad);
    if (cross) quad->get<eng::Renderer>()->material()->setNumber("_Intensity", 1);
    // A flash of scale 2 grows from 1 to 2.7. A cross of scale 2 is first cut to 1.05 and grows
    // from 0.525 to about 1.21.
    _quads.push_back({.Go = quad,
                      .Life = duration,
                      .MaxLife = duration,
                      .Billboard = true,
                      .StartScale = look.Scale * 0.5f,
                      .TargetScale = look.Scale * (cross ? 1.15f : 1.35f)});
}

// The caller owns the slot. The look and offset count only when the quad is created; later calls
// just show the existing one again.
Ref<Object> Vfx::EnsurePersistentAuraQuad(Ref<Object>& slot, std::string_view name, const QuadLook& look,
                                          float yOffset) {
    if (!_state.Body->PlayerGo) return {};
    if (!slot) {
        slot = CreateAdditiveQuad(name, _state.Body->PlayerGo, look);
        slot->setLocal({0, yOffset, 0}, eng::euler(90, 0, 0));
    }
    slot->setActive(true);
    return slot;
}

void Vfx::UpdateQuads(float dt) {
    for (GrowingQuad& quad : _quads) {
        quad.Life -= dt;
        if (quad.Life <= 0) eng::destroy(quad.Go);
        if (!quad.Go) continue;
        if (quad.Billboard) FaceBattleCamera(_state, quad.Go);
        // With 0.5 of 2 seconds left, progress is 0.75. The lower bound keeps a quad without a
        // duration from dividing by zero.
        const float progress = 1 - quad.Life / std::max(quad.MaxLife, 0.01f);
        quad.Go->setLocalScale(eng::lerp(std::max(quad.StartScale, 0.3f), quad.TargetScale, progress));
    }
    // Goes by the time left, so the entry of a quad destroyed elsewhere is skipped above until its
    // time runs out.
    std::erase_if(_quads, [](const GrowingQuad& quad) { return quad.Life <= 0; });
}

void Vfx::ResetForMatch() {
    _activeBuffVfx.clear();
    _quads.clear();
}

// The final scale is the product of both scales, so {2, 1, 1} with a look of 0.5 gives {1, 0.5,
// 0.5}. Angles are in degrees.
Ref<Object> AddVfxChildQuad(Object* parent, std::string_view name, const glm::vec3& localPos,
                            const glm::vec3& localEuler, const glm::vec3& localScale, const QuadLook& look) {
    const Ref<Object> quad = CreateAdditiveQuad(name, parent, look, 512);
    quad->setLocal(localPos, eng::euler(localEuler));
    quad->setLocalScale(localScale * look.Scale);
    return quad;
}

// Copies the camera's rotation instead of turning towards its position, so all billboards lie
// parallel to the screen. Without a camera the quad keeps its rotation.
void FaceBattleCamera(const BattleState& state, Object* quad) {
    if (quad && state.Aim->MainCamera) quad->setRotation(state.Aim->MainCamera->object().rotation());
}

} // namespace lumivex
