#pragma once

#include "engine/indirect.h"

namespace eng {
class Random;
}

namespace lumivex {

class ActorList;
struct ArenaLayout;
struct BattleEvents;
struct BattleField;
struct BattleOutside;
struct BattleProbes;
struct HeroAim;
struct HeroBody;
struct HeroLoadout;
struct HeroMotion;
struct HeroStatus;
struct HeroVitals;
struct MatchProgress;
struct MatchSetup;
struct MobileTouchInputState;
struct ModeGoals;

/// Everything that more than one feature of the battle reads. A record's owner counts its timers down and
/// clears them; others only start something. Headers forward-declare this struct; sources include the headers
/// of the records whose fields they use, so that a new field rebuilds no others.
struct BattleState {
    explicit BattleState(eng::Random& random);
    ~BattleState();

    eng::Indirect<MatchSetup> Setup;
    eng::Indirect<MatchProgress> Match;
    eng::Indirect<ArenaLayout> Arena;
    eng::Indirect<HeroBody> Body;
    eng::Indirect<HeroVitals> Vitals;
    eng::Indirect<HeroStatus> Status;
    eng::Indirect<HeroMotion> Motion;
    eng::Indirect<HeroAim> Aim;
    eng::Indirect<HeroLoadout> Loadout;
    eng::Indirect<BattleField> Field;
    eng::Indirect<ModeGoals> Goals;

    eng::Indirect<MobileTouchInputState> Input;
    eng::Indirect<BattleEvents> Events;
    eng::Indirect<ActorList> Actors;
    eng::Indirect<BattleProbes> Probes;
    eng::Indirect<BattleOutside> Outside;
    /// Every rule draws from this one, so that a seed repeats a match. What is merely visual doesn't.
    eng::Random& Random;
};

} // namespace lumivex
