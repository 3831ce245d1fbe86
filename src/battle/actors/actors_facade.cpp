/*
 * Builds the actor features together in one struct and hands them out by reference, so callers
 * need only the facade's header until they use a feature. The features share the battle state and
 * the lower facades, and some also hold references to their neighbours. Those references live as
 * long as the facade does.
 */
#include "battle/actors/actors_facade.h"

#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_life.h"
#include "battle/actors/boss_stages.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_hands.h"
#include "battle/actors/item_cooldowns.h"
#include "battle/actors/remote_players.h"
#include "battle/actors/treasure_carry.h"
#include "battle/actors/wing_switch.h"
#include "battle/view/view_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct ActorsFacade::Features {
    // Members are initialised in the order they are declared below, whatever the order here.
    // ActorLife takes treasureCarry, and RemotePlayers takes treasureCarry, actorLife and
    // actorFactory, so these must be declared first.
    Features(BattleState& state, const Lower& lower)
        : heroHands(state, lower.Effects, lower.View.Sights()), wingSwitch(state, lower.Effects, lower.View),
          heroBuffs(state, lower.Effects, lower.View.Sights()), itemCooldowns(state),
          treasureCarry(state, lower.Effects), actorLife(state, lower.Effects, treasureCarry),
          actorFactory(state, lower.Effects), bossStages(state, lower.Effects, actorFactory),
          remotePlayers(state, {lower.Effects, treasureCarry, actorLife, actorFactory}) {}

    HeroHands heroHands;
    WingSwitch wingSwitch;
    HeroBuffs heroBuffs;
    ItemCooldowns itemCooldowns;
    TreasureCarry treasureCarry;
    ActorLife actorLife;
    ActorFactory actorFactory;
    BossStages bossStages;
    RemotePlayers remotePlayers;
};

ActorsFacade::ActorsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because unique_ptr can delete Features only where the type is complete; a defaulted
// destructor in the header would not compile.
ActorsFacade::~ActorsFacade() = default;

// Only remotePlayers is reset here; the other features keep their members from match to match.
void ActorsFacade::ResetForMatch() { _features->remotePlayers.ResetForMatch(); }

WingSwitch& ActorsFacade::Wings() { return _features->wingSwitch; }
HeroHands& ActorsFacade::Hands() { return _features->heroHands; }
HeroBuffs& ActorsFacade::Buffs() { return _features->heroBuffs; }
ItemCooldowns& ActorsFacade::Cooldowns() { return _features->itemCooldowns; }
TreasureCarry& ActorsFacade::Carry() { return _features->treasureCarry; }
ActorLife& ActorsFacade::Life() { return _features->actorLife; }
ActorFactory& ActorsFacade::Factory() { return _features->actorFactory; }
BossStages& ActorsFacade::Bosses() { return _features->bossStages; }
RemotePlayers& ActorsFacade::Peers() { return _features->remotePlayers; }

} // namespace lumivex
