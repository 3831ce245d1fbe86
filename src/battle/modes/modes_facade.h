#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class WeaponsFacade;

class Flags;          // flags.h
class ObjectiveProps; // objective_props.h
class Objectives;     // objectives.h
class Pickups;        // pickups.h
class Roster;         // roster.h
class Treasure;       // treasure.h
class Tutorial;       // tutorial.h
class VoteKick;       // vote_kick.h
class Zombies;        // zombies.h

/// The rules and objectives of the game modes.
class ModesFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        WeaponsFacade& Weapons;
    };

    ModesFacade(BattleState& state, const Lower& lower);
    ~ModesFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

    Pickups& Supplies();
    VoteKick& Votes();
    ObjectiveProps& Props();
    Flags& Flagpoles();
    Treasure& Chest();
    Zombies& Infection();
    Tutorial& Course();
    Objectives& Rules();
    Roster& Participants();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
