#pragma once

namespace lumivex {

struct BattleState;
struct CtfFlagpoleState;
struct ZoneCount;
class CombatFacade;
class ObjectiveProps;
enum class GoalOwner;

/// Capture the flag: sides take poles by standing at them, and earn points while they own them.
class Flags {
public:
    Flags(BattleState& state, CombatFacade& combat, ObjectiveProps& props)
        : _state(state), _combat(combat), _props(props) {}

    void UpdateCtfDuoQiObjectives(float dt);

private:
    void UpdatePole(CtfFlagpoleState& pole, float dt);
    void Advance(CtfFlagpoleState& pole, GoalOwner side, int count, float dt);
    void HoistByPresence(CtfFlagpoleState& pole, int helpers, float dt);
    void SetOwner(CtfFlagpoleState& pole, GoalOwner owner);
    int NearestPoleToPlayer() const;
    void ShowStatus(int nearestPole);
    void OfferButton(int nearestPole);
    void RunChannel(float dt);
    void Score(float dt);

    BattleState& _state;
    CombatFacade& _combat;
    ObjectiveProps& _props;
};

} // namespace lumivex
