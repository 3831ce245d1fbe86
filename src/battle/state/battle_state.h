#pragma once

#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "engine/random.h"

namespace lumivex {

/// Everything that more than one feature of the battle reads. A record's owner counts its timers down and
/// clears them; others only start something. Headers forward-declare this struct.
struct BattleState {
    explicit BattleState(eng::Random& random) : Random(random) {}

    MatchSetup Setup;
    MatchProgress Match;
    ArenaLayout Arena;
    HeroBody Body;
    HeroVitals Vitals;
    HeroStatus Status;
    HeroMotion Motion;
    HeroAim Aim;
    HeroLoadout Loadout;
    BattleField Field;
    ModeGoals Goals;

    MobileTouchInputState Input;
    BattleEvents Events;
    ActorList Actors;
    BattleProbes Probes;
    BattleOutside Outside;
    /// Every rule draws from this one, so that a seed repeats a match. What is merely visual doesn't.
    eng::Random& Random;
};

} // namespace lumivex
