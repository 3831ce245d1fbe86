#pragma once

#include <string>

namespace lumivex {

struct BattleState;
class EffectsFacade;
class ViewFacade;

/// The wings that the hero wears in this match, or empty. The tutorial teaches flying, so it lends a pair to
/// a player who has none.
std::string MatchWingMeshId(const BattleState& state);
/// The same question without the copy, for every frame.
bool HeroHasWings(const BattleState& state);

/// Starts and ends the hero's wing flight. The flight itself is moved by the player's frame.
class WingSwitch {
public:
    WingSwitch(BattleState& state, EffectsFacade& effects, ViewFacade& view)
        : _state(state), _effects(effects), _view(view) {}

    /// Takes the equipped wing's profile, with full energy and no cooldown.
    void ResolveProfileForMatch();

    /// The wing button: launches when that is allowed, or ends a running flight without a cooldown.
    void ToggleOrTriggerWingFlight();
    /// `fromGround` also holds within the short grace after leaving the ground.
    void BeginAuthenticPcWingFlight(bool fromGround);
    void EndAuthenticPcWingFlight(bool applyCooldown);

private:
    void RefreshProfile();

    BattleState& _state;
    EffectsFacade& _effects;
    ViewFacade& _view;
};

} // namespace lumivex
