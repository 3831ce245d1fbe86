/*
 * Counts down the practice targets as they are hit and opens the gate, with a ring and a sound at
 * the waypoint, when none is left standing.
 */
#include "battle/combat/tutorial_targets.h"

#include "audio/sound_synthesizer.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_state.h"
#include "battle/state/mode_goals.h"

#include <algorithm>

namespace lumivex {

namespace {
constexpr float kGateSwingDeg = 82;
}

void TutorialTargets::KnockDown(eng::Object& target) {
    // A hidden target has been counted already; without this check a second hit would lower the
    // count again.
    if (!target.active()) return;
    target.setActive(false);
    int& standing = _state.Goals->Tutorial.TutorialTargetsAlive;
    standing = std::max(standing - 1, 0);
    if (standing == 0) OpenTutorialGate();
}

void TutorialTargets::OpenTutorialGate() {
    const TutorialGoal& course = _state.Goals->Tutorial;
    // The leaves turn by opposite angles, so they swing apart. Each is checked alone, and a course
    // may lack either.
    if (course.TutorialGateLeft) course.TutorialGateLeft->turn({0, -kGateSwingDeg, 0});
    if (course.TutorialGateRight) course.TutorialGateRight->turn({0, kGateSwingDeg, 0});
    _effects.Fx().SpawnVfxRing(course.TutorialWaypointPos + eng::kUp * 0.35f,
                               {.Texture = "vfx/textures/halo_life.dds", .Tint = ColGoldVfx, .Scale = 7.2f},
                               0.7f);
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayFlagEvent(true);
}

} // namespace lumivex
