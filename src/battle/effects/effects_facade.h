#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class BossAura;
class DashTrails;
class ShotVisuals;
class SiphonBeams;
class SkillClips;
class StealthLook;
class VisibleActions;
class Vfx;
class WaveRings;

/// What the battle shows without changing it: props, effects, trails and tracers.
class EffectsFacade {
public:
    explicit EffectsFacade(BattleState& state);
    ~EffectsFacade();

    Vfx& Fx();
    DashTrails& Trails();
    ShotVisuals& Shots();
    WaveRings& Rings();
    SiphonBeams& Siphon();
    StealthLook& Stealth();
    SkillClips& Clips();
    BossAura& Aura();
    VisibleActions& Actions();

    /// Ages streaks, decals, rings, billboards and afterimages. While the engine steps nothing by itself, it
    /// also steps all archive effects and shockwaves.
    void UpdateTracers(float dt);
    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
