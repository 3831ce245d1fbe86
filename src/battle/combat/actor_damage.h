#pragma once

#include "battle/combat/actor_hit.h"

namespace lumivex {

class ActorDeath;
class EffectsFacade;
struct BattleState;
struct BotActor;

/// Every kind of damage reaches an actor through here.
class ActorDamage {
public:
    ActorDamage(BattleState& state, EffectsFacade& effects, ActorDeath& death)
        : _state(state), _effects(effects), _death(death) {}

    /// Applies the victim's modifiers and shield, tells the HUD and the room, and runs the death. Killing a
    /// boss adds the next stage's actors, and any kill may end the match. It never hurts the hero.
    void ApplyBotDamage(BotActor& victim, const ActorHit& hit);

private:
    void ReactToHit(BotActor& victim, const ActorHit& hit);
    void MaybeDodge(BotActor& victim, int damage);
    int WithLocalBonuses(const BotActor& victim, int damage) const;
    int WithZombieBonuses(const BotActor& victim, int damage) const;
    void ShowLocalHit(const BotActor& victim, const ActorHit& hit, int damage, bool shieldHit);
    void MarkWeakPoint(BotActor& victim);
    void SiphonFromPuppet(const BotActor& victim, int damage);
    void ApplySkillMarks(BotActor& victim) const;
    /// The two effects share one clock, so that rapid fire doesn't bury the victim in them.
    bool TakeVitalsEffectTurn(double minInterval);

    /// Another client decides what becomes of the actor.
    bool IsReplica(const BotActor& actor) const;
    // Each is true when the hit went to the room, where somebody else decides what it does.
    bool ReportHitToHost(const BotActor& victim, const ActorHit& hit, int damage);
    bool ReportHitOnRemotePlayer(const BotActor& victim, const ActorHit& hit, int damage);
    void SetHealth(BotActor& victim, float hp);

    BattleState& _state;
    EffectsFacade& _effects;
    ActorDeath& _death;
};

} // namespace lumivex
