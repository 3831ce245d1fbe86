#pragma once

#include "engine/particles.h"
#include "models/effects/effect_traits.h"

/// From the numbers of an effect file to the engine's particles. Each function fills its share of the
/// settings of one emitter; the constants are what makes the archives' effects look right here.
namespace lumivex {

struct HotfixVfxOverride;

/// The same for all emitters of one spawned effect.
struct EffectValues {
    const EffectTraits& Traits;
    float Scale = 1;
    float Life = 0; ///< asked for by the caller; 0 is none
    bool Loop = false;
    bool Replay = false; ///< a looping effect of emitters that all fire once: started anew again and again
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
    float LeastSize; ///< a particle's
    float Size;

    EmitterBuild(const EffectValues& effect, const ParsedPdeVfxEmitter& emitter, int index);
    /// A glowing column that stands as long as its owner wants.
    bool StandingColumn() const { return Traits.defenseColumn && Effect.Loop; }
    /// Along the emitter's cone; negative ones fly inward.
    float Speed() const;
};

/// Where an emitter stands in its effect. `raised` tells that the effect was spawned above its parent's foot.
glm::vec3 EmitterPlace(const EmitterBuild& build, bool anyOffset, bool raised);

/// How long particles live before any random range, which later steps count with.
float SetTiming(eng::ParticleSettings& settings, const EmitterBuild& build);
/// Size, rotation, speed, colour and how they change. Returns the boost of the material.
float SetLook(eng::ParticleSettings& settings, const EmitterBuild& build);
void SetShape(eng::ParticleSettings& settings, const EmitterBuild& build);
void SetEmission(eng::ParticleSettings& settings, const EmitterBuild& build, float life);
void SetSheet(eng::ParticleSettings& settings, const EmitterBuild& build, float life);
/// Returns what is added to the draw queue.
int SetSurface(eng::ParticleSettings& settings, const EmitterBuild& build, eng::Mesh* mesh);

} // namespace lumivex
