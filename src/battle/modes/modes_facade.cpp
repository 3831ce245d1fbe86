/*
 * Builds the mode features as one block, passes each of them the battle state and the lower
 * facades it needs, and hands out references to them. Features that work together receive one
 * another as constructor arguments. The references stay valid as long as the facade lives, since a
 * new match clears what some features remember but keeps the objects.
 */
#include "battle/modes/modes_facade.h"

#include "battle/actors/actors_facade.h"
#include "battle/modes/domination.h"
#include "battle/modes/flags.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/objectives.h"
#include "battle/modes/pickups.h"
#include "battle/modes/roster.h"
#include "battle/modes/treasure.h"
#include "battle/modes/tutorial.h"
#include "battle/modes/vote_kick.h"
#include "battle/modes/zombies.h"

namespace lumivex {

/// Each feature may use those before it.
struct ModesFacade::Features {
    Features(BattleState& state, const Lower& lower)
        : pickups(state, lower.Effects, lower.Actors.Buffs(), lower.Weapons),
          voteKick(state, lower.Actors.Life()), objectiveProps(state, lower.Effects),
          domination(state, lower.Combat), flags(state, lower.Combat, objectiveProps),
          treasure(state, lower.Effects, lower.Actors.Carry(), lower.Combat), roster(state, lower.Actors),
          zombies(state, lower.Effects, lower.Actors, lower.Combat, lower.Weapons, pickups, roster),
          tutorial(state, lower.Effects, lower.Combat),
          objectives(state, lower.Effects, lower.Combat, {domination, flags, treasure, zombies}) {}

    // C++ constructs the members in this order of declaration, whatever the initializer list says,
    // and destroys them in reverse. Moving roster below zombies, for instance, would hand zombies
    // a roster that is not built yet.
    Pickups pickups;
    VoteKick voteKick;
    ObjectiveProps objectiveProps;
    Domination domination;
    Flags flags;
    Treasure treasure;
    Roster roster;
    Zombies zombies;
    Tutorial tutorial;
    Objectives objectives;
};

ModesFacade::ModesFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because the unique_ptr can delete Features only where the struct is complete.
ModesFacade::~ModesFacade() = default;

void ModesFacade::ResetForMatch() {
    _features->pickups.ResetForMatch();
    _features->voteKick.ResetForMatch();
    _features->zombies.ResetForMatch();
    // Pole indexes left over from the last match would otherwise still count as news.
    _features->flags.ForgetNews();
}

Pickups& ModesFacade::Supplies() { return _features->pickups; }
VoteKick& ModesFacade::Votes() { return _features->voteKick; }
ObjectiveProps& ModesFacade::Props() { return _features->objectiveProps; }
Flags& ModesFacade::Flagpoles() { return _features->flags; }
Treasure& ModesFacade::Chest() { return _features->treasure; }
Zombies& ModesFacade::Infection() { return _features->zombies; }
Tutorial& ModesFacade::Course() { return _features->tutorial; }
Objectives& ModesFacade::Rules() { return _features->objectives; }
Roster& ModesFacade::Participants() { return _features->roster; }

} // namespace lumivex
