#pragma once

#include "engine/particles.h"
#include "models/effects/effect_traits.h"

/// Converts effect file values to engine particle settings. Each function fills part of the settings of one
/// emitter; the constants are tuned so that the archives' effects look right in this engine.
namespace lumivex {

struct HotfixVfxOverride;

/// Shared by all emitters of one spawned effect.
struct EffectValues {
    const EffectTraits& Traits;
    float Scale = 1;
    float Life = 0; ///< requested by the caller; 0 if unset
    bool Loop = false;
    bool Replay = false; ///< a looping effect of emitters that all fire once: restarted periodically
    float Quality = 1;   ///< fewer particles below 1
    float SizeCap = 12.5f;
    const HotfixVfxOverride* Override = nullptr;

    explicit EffectValues(const EffectTraits& traits) : Traits(traits) {}
};

struct EmitterBuild {
    const EffectValues& Effect;
    const ParsedPdeVfxEmitter& Emitter;
    int Index; ///< in the file
    EmitterTraits Traits;
    float MinSize; ///< a particle's
    float Size;

    EmitterBuild(const EffectValues& effect, const ParsedPdeVfxEmitter& emitter, int index);
    /// A glowing column that persists until its owner removes it.
    bool StandingColumn() const { return Traits.defenseColumn && Effect.Loop; }
    /// Along the emitter's cone; negative ones fly inward.
    float Speed() const;
};

/// An emitter's position within its effect. `raised` means that the effect was spawned above its parent's
/// base.
glm::vec3 EmitterPosition(const EmitterBuild& build, bool anyOffset, bool raised);

/// Returns the particle lifetime before randomization, which later steps use.
float SetTiming(eng::ParticleSettings& settings, const EmitterBuild& build);
/// Size, rotation, speed, colour and how they change. Returns the boost of the material.
float SetAppearance(eng::ParticleSettings& settings, const EmitterBuild& build);
void SetShape(eng::ParticleSettings& settings, const EmitterBuild& build);
void SetEmission(eng::ParticleSettings& settings, const EmitterBuild& build, float life);
void SetSheet(eng::ParticleSettings& settings, const EmitterBuild& build, float life);
/// Returns the render queue offset.
int SetSurface(eng::ParticleSettings& settings, const EmitterBuild& build, eng::Mesh* mesh);

} // namespace lumivex
