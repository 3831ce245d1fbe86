#pragma once

#include <vector>

namespace lumivex {

struct BattleState;
struct CtfFlagpoleState;
struct ZoneCount;
class CombatFacade;
class ObjectiveProps;
enum class GoalOwner;

/// Capture the flag: sides take poles by standing at them, and earn points while they own them. In a room the
/// host decides both; a guest decides only what he does with the button.
class Flags {
public:
    Flags(BattleState& state, CombatFacade& combat, ObjectiveProps& props)
        : _state(state), _combat(combat), _props(props) {}

    void UpdateCtfDuoQiObjectives(float dt);
    /// What another member of the room reports of a pole.
    void TakeReport(CtfFlagpoleState& pole, GoalOwner owner, bool hoisted);

    /// The poles that the hero has taken or hoisted, until the room has been told.
    const std::vector<int>& News() const { return _news; }
    void ForgetNews() { _news.clear(); }

private:
    void UpdatePole(CtfFlagpoleState& pole, float dt);
    void Advance(CtfFlagpoleState& pole, GoalOwner side, int count, float dt);
    void HoistByPresence(CtfFlagpoleState& pole, int helpers, float dt);
    void Capture(CtfFlagpoleState& pole, GoalOwner side);
    void HoistToTop(CtfFlagpoleState& pole);
    void SetOwner(CtfFlagpoleState& pole, GoalOwner owner);
    int NearestPoleToPlayer() const;
    void ShowStatus(int nearestPole);
    void OfferButton(int nearestPole);
    void RunChannel(float dt);
    void Score(float dt);
    void EarnPoints(float dt);

    BattleState& _state;
    CombatFacade& _combat;
    ObjectiveProps& _props;
    std::vector<int> _news;
};

} // namespace lumivex
