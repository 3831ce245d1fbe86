#pragma once

#include <string>
#include <string_view>

namespace lumivex {

class ActorsFacade;
class EffectsFacade;
class KillCredit;
class MatchEnd;
struct ActorHit;
struct BattleState;
struct BotActor;

/// The model of the weapon that has hit. It may have left the attacker's hands since.
std::string_view WeaponOfHit(const BattleState& state, const ActorHit& hit);

/// The death of an actor by a hit that this client decides on: its look, its respawn time, scores and credit.
class ActorDeath {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        ActorsFacade& Actors;
        MatchEnd& End;
        KillCredit& Credit;
    };
    ActorDeath(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// A boss's death adds the next stage's actors; any death may end the match.
    void Kill(BotActor& victim, const ActorHit& hit);

private:
    void ShowDeath(BotActor& victim, std::string_view weapon);
    void ScheduleRespawn(BotActor& victim, const ActorHit& hit);
    bool IsExecutedBy(const ActorHit& hit) const;
    void Score(const BotActor& victim);
    void ReportKill(const BotActor& victim, const ActorHit& hit, const std::string& killerName,
                    std::string_view weapon);
    void Announce(const BotActor& victim, const ActorHit& hit, const std::string& killerName);
    void AdvanceMatch(const BotActor& victim);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
