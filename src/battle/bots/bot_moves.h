#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
struct BotActor;
struct BotStep;
struct BotWeapon;
class ActorFactory;
class CombatFacade;
class VisibleActions;

/// Metres per second, with all buffs and slows.
float BotMoveSpeed(const BattleState& state, const BotActor& bot);

/// A bot's own movement. Every step changes the working position, not the model's.
class BotMoves {
public:
    BotMoves(BattleState& state, VisibleActions& actions, ActorFactory& factory, CombatFacade& combat)
        : _state(state), _actions(actions), _factory(factory), _combat(combat) {}

    /// Sets the frame's speed, and plays out a dodge roll and the assassin's dash.
    void UpdateSpeedRollAndDash(BotStep& step);
    /// A park character stands, faces the hero and cheers now and then.
    void Greet(BotStep& step);
    /// Walks along the map's waypoints towards the goal.
    void Roam(BotStep& step);
    /// Runs from the target. False for a cornered bot, who has to fight for a while.
    bool Flee(BotStep& step);
    /// Walks along the waypoints towards prey that is out of sight or couldn't be reached directly. False if
    /// the way is free.
    bool WalkAround(BotStep& step);
    /// Faces the target and strafes at the weapon's preferred range.
    void Manoeuvre(BotStep& step, const BotWeapon& weapon);

private:
    void WalkTowards(BotStep& step, const glm::vec3& wanted);
    /// Where a roaming bot walks next.
    struct MoveTarget {
        glm::vec3 Point{0};
        int Waypoint = -1;
    };

    void WindUp(BotStep& step);
    void Dash(BotStep& step);
    void HitWithDash(const BotStep& step);
    void EndDash(const BotStep& step);
    MoveTarget NextMoveTarget(const BotStep& step);
    /// True in the frame in which the bot is found to be stuck.
    bool WatchForStuck(const BotStep& step, int waypoint);
    void Strafe(BotActor& bot, const BotWeapon& weapon, float dt);
    glm::vec3 ObjectivePush(const BotStep& step) const;
    void Move(BotStep& step, const glm::vec3& velocity);

    BattleState& _state;
    VisibleActions& _actions;
    ActorFactory& _factory;
    CombatFacade& _combat;
};

} // namespace lumivex
