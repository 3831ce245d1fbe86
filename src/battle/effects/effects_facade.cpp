/*
 * Owns the battle's visual features behind a private struct and hands out references to them. Fx
 * is built first and passed to the features that need it, so they share one instance.
 * UpdateTracers takes the frame time, and ResetForMatch clears what the features keep; the
 * references stay valid as long as the facade lives.
 */
#include "battle/effects/effects_facade.h"

#include "battle/effects/boss_aura.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/shockwave_instance.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/effects/wave_rings.h"
#include "models/effects/vfx_player.h"

namespace lumivex {

/// Each feature may use those before it.
struct EffectsFacade::Features {
    explicit Features(BattleState& state)
        : Fx(state), Trails(state, Fx), Shots(state, Fx), Rings(state), Siphon(state, Fx), Stealth(state, Fx),
          Clips(state), Aura(state), Actions(state, Fx, Clips, Trails) {}

    // Members are built in this order, whatever the initializer list says, and destroyed in
    // reverse. Moving Fx below a feature that receives it would pass on a reference to an object
    // not yet built.
    Vfx Fx;
    DashTrails Trails;
    ShotVisuals Shots;
    WaveRings Rings;
    SiphonBeams Siphon;
    StealthLook Stealth;
    SkillClips Clips;
    BossAura Aura;
    VisibleActions Actions;
};

EffectsFacade::EffectsFacade(BattleState& state) : _features(std::make_unique<Features>(state)) {}
// Defined here because unique_ptr needs the full Features type to delete it, and the header only
// declares it.
EffectsFacade::~EffectsFacade() = default;

Vfx& EffectsFacade::Fx() { return _features->Fx; }
DashTrails& EffectsFacade::Trails() { return _features->Trails; }
ShotVisuals& EffectsFacade::Shots() { return _features->Shots; }
WaveRings& EffectsFacade::Rings() { return _features->Rings; }
SiphonBeams& EffectsFacade::Siphon() { return _features->Siphon; }
StealthLook& EffectsFacade::Stealth() { return _features->Stealth; }
SkillClips& EffectsFacade::Clips() { return _features->Clips; }
BossAura& EffectsFacade::Aura() { return _features->Aura; }
VisibleActions& EffectsFacade::Actions() { return _features->Actions; }

void EffectsFacade::UpdateTracers(float dt) {
    Shots().Update(dt);
    Fx().UpdateQuads(dt);
    Trails().UpdateGhosts(dt);
    // During play the engine steps these instances itself; stepping them here too would run them
    // at double speed.
    if (eng::playing()) return;
    PdeVfxPlayer::StepAllActiveInstances(dt);
    LxLegendsShockwaveVfxInstance::StepAllActiveInstances(dt);
}

void EffectsFacade::ResetForMatch() {
    Fx().ResetForMatch();
    Trails().ResetForMatch();
    Shots().ResetForMatch();
    Rings().ResetForMatch();
    Siphon().ResetForMatch();
    Stealth().ResetForMatch();
    Aura().ResetForMatch();
}

} // namespace lumivex
