#pragma once

#include "battle/combat/actor_hit.h"

#include <string>

namespace lumivex {

class ActorsFacade;
class EffectsFacade;
class KillCredit;
class MatchEnd;
struct BattleState;
struct BotActor;

/// Every kind of damage reaches an actor through here.
class ActorDamage {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        ActorsFacade& Actors;
        MatchEnd& End;
        KillCredit& Credit;
    };
    ActorDamage(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Applies the victim's modifiers and shield, tells the HUD and the room, and runs the death. Killing a
    /// boss adds the next stage's actors, and any kill may end the match. It never hurts the hero.
    void ApplyBotDamage(BotActor& victim, const ActorHit& hit);

private:
    void MaybeDodge(BotActor& victim, int damage);
    int WithLocalBonuses(const BotActor& victim, int damage) const;
    void ShowLocalHit(const BotActor& victim, const ActorHit& hit, int damage, bool shieldHit);
    void MarkWeakPoint(BotActor& victim);
    void SiphonFromPuppet(const BotActor& victim, int damage);
    int WithZombieBonuses(const BotActor& victim, int damage) const;
    void ApplySkillMarks(BotActor& victim) const;
    bool ReportHitToHost(const BotActor& victim, const ActorHit& hit, int damage);
    bool ReportHitOnRemotePlayer(const BotActor& victim, const ActorHit& hit, int damage);
    void ShowHealth(BotActor& victim);
    bool TakeVitalsEffectTurn(double minInterval);

    void Kill(BotActor& victim, const ActorHit& hit);
    void ShowDeath(BotActor& victim, std::string_view weapon);
    void ScheduleRespawn(BotActor& victim, const ActorHit& hit);
    void ReportKill(const BotActor& victim, const ActorHit& hit, const std::string& killerName,
                    std::string_view weapon);
    void AdvanceMatch(const BotActor& victim);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
