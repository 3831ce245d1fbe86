#pragma once

namespace lumivex {

struct BattleState;
struct BotActor;
class EffectsFacade;
class TreasureCarry;

/// Scales the fill of the overhead bar to the actor's health.
void RefreshOverheadBar(const BotActor& actor);
void SetOverheadBarShown(const BotActor& actor, bool shown);

/// The steps that all kinds of death, respawn and removal of an actor have in common.
class ActorLife {
public:
    ActorLife(BattleState& state, EffectsFacade& effects, TreasureCarry& treasure)
        : _state(state), _effects(effects), _treasure(treasure) {}

    /// Ends stealth, buffs, conditions and their effects.
    void CleanupBotEffectsOnDeath(BotActor& actor);
    /// Nobody can hurt whoever has just come back.
    void Protect(BotActor& actor);
    /// Brings a dead actor back at a spawn point of its side, with full health and spawn protection.
    void Respawn(BotActor& actor);
    /// Drops its treasure, destroys its model and forgets it: the reference is dangling afterwards. Never
    /// call it inside a loop over the actors.
    void Remove(BotActor& actor);

private:
    BattleState& _state;
    EffectsFacade& _effects;
    TreasureCarry& _treasure;
};

} // namespace lumivex
