/*
 * Creates and destroys the shared records in this source, where the headers above make their types
 * complete; the struct's own header only forward-declares them.
 */
#include "battle/state/battle_state.h"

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

namespace lumivex {

// The generator is held by reference, so it must outlive the state.
BattleState::BattleState(eng::Random& random) : Random(random) {}
BattleState::~BattleState() = default;

} // namespace lumivex
