#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class EffectsFacade;
class ViewFacade;

class ActorFactory;  // actor_factory.h
class ActorLife;     // actor_life.h
class BossStages;    // boss_stages.h
class HeroBuffs;     // hero_buffs.h
class HeroHands;     // hero_hands.h
class ItemCooldowns; // item_cooldowns.h
class RemotePlayers; // remote_players.h
class TreasureCarry; // treasure_carry.h
class WingSwitch;    // wing_switch.h

/// Making actors and changing their bodies and the hero's. Nobody is hurt here.
class ActorsFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
    };

    ActorsFacade(BattleState& state, const Lower& lower);
    ~ActorsFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

    HeroHands& Hands();
    WingSwitch& Wings();
    HeroBuffs& Buffs();
    ItemCooldowns& Cooldowns();
    TreasureCarry& Carry();
    ActorLife& Life();
    ActorFactory& Factory();
    BossStages& Bosses();
    RemotePlayers& Peers();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
