#pragma once

namespace eng {
class Object;
}

namespace lumivex {

class EffectsFacade;
struct BattleState;

/// The practice targets of the tutorial, and the gate that opens when the last one falls.
class TutorialTargets {
public:
    TutorialTargets(BattleState& state, EffectsFacade& effects) : _state(state), _effects(effects) {}

    /// Hides a standing target and counts it. The shot shows its own hit.
    void KnockDown(eng::Object& target);
    void OpenTutorialGate();

private:
    BattleState& _state;
    EffectsFacade& _effects;
};

} // namespace lumivex
