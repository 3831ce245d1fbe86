#pragma once

#include "content/teams.h"
#include "engine/space.h"

namespace lumivex {

class EffectsFacade;
class OrdnanceFacade;
class RemotePlayers;
class SkillsFacade;
struct BattleState;
struct BotActor;
struct FieldAction;
struct LaunchAction;
struct RoomActionVfx;
struct SkillAction;
struct StandingAction;

/// Replays what another member does in sight of everybody: weapon switches, reloads, rolls, skills, and all
/// that he and his bots launch. What skills do to the bots counts on the host, who hears of it here.
class RemoteActions {
public:
    RemoteActions(BattleState& state, EffectsFacade& effects, RemotePlayers& players,
                  OrdnanceFacade& ordnance, SkillsFacade& skills)
        : _state(state), _effects(effects), _players(players), _ordnance(ordnance), _skills(skills) {}

    /// Ignored for an unknown kind, for a member without an actor, and beyond his allowance. Of a dead one
    /// only what flies, lies on the field or is his bots' counts.
    void HandleRemotePlayerWorldActionVfx(const RoomActionVfx& action);

private:
    void ShowFight(BotActor& sender, const RoomActionVfx& action);
    void ShowOnField(const BotActor& sender, const RoomActionVfx& action);
    void Place(const BotActor& sender, const FieldAction& placed);
    void ShowStanding(const BotActor& sender, const StandingAction& told);
    BattleTeam SideOfBots(RoomTeam team) const;
    void Roll(BotActor& actor, const glm::vec3& direction);
    void Launch(BotActor& shooter, const LaunchAction& launch);
    void CastSkill(BotActor& actor, const SkillAction& cast);
    void EndStealth(BotActor& actor);
    void Deploy(BotActor& actor, const SkillAction& cast);

    BattleState& _state;
    EffectsFacade& _effects;
    RemotePlayers& _players;
    OrdnanceFacade& _ordnance;
    SkillsFacade& _skills;
};

} // namespace lumivex
