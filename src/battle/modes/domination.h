#pragma once

namespace lumivex {

struct BattleState;
struct ZoneCount;
class CombatFacade;
enum class GoalOwner;

/// Tells the local player which side has taken the point.
void AnnounceZoneCapture(BattleState& state, GoalOwner owner);

/// One capture point. A side wins by owning it for long enough.
class Domination {
public:
    Domination(BattleState& state, CombatFacade& combat) : _state(state), _combat(combat) {}

    void Update(float dt);

private:
    void MoveGauge(const ZoneCount& zone, float dt);
    void Capture(GoalOwner owner);
    void ShowStatus(const ZoneCount& zone);
    void CountHoldingTime(float dt);

    BattleState& _state;
    CombatFacade& _combat;
};

} // namespace lumivex
