#pragma once

#include "battle/match/match_facade.h"
#include "engine/object.h"

namespace lumivex {

/// Puts the local hero into a new match.
class HeroSpawn {
public:
    HeroSpawn(BattleState& state, const MatchFacade::Lower& folders) : _state(state), _folders(folders) {}

    /// Full health and magazines, no cooldown or buff, all counters and scores at 0, the whole match time.
    void ConfigurePlayerStats();
    /// Builds the hero with pet and shadow at the first spawn point of its side, facing its goal.
    void SpawnHero();

private:
    void ResetVitals();
    void ResetLoadoutTimers();
    void BuildBody();
    void AddCardAura();
    void Place(const glm::vec3& spawn);
    void ReleasePet();
    void StartAnimation();
    void AddCharacterController();

    BattleState& _state;
    MatchFacade::Lower _folders;
    eng::Subscription _footsteps;
};

/// The yaw in which a hero at `spawn` looks towards `target`, or in the most open direction where an obstacle
/// stands between.
float ChooseInitialFacing(const BattleState& state, const glm::vec3& spawn, const glm::vec3& target);

} // namespace lumivex
