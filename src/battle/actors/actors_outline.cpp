/*
 * Gives part of the actor features bodies that do nothing, so callers link and run without bars,
 * treasure drops, wings or boss stages. CreateBot alone has an effect, as it must return a
 * reference. A program can't link this together with other definitions of the same functions.
 */
#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_life.h"
#include "battle/actors/boss_stages.h"
#include "battle/actors/treasure_carry.h"
#include "battle/actors/wing_switch.h"
#include "battle/state/battle_state.h"

namespace lumivex {

void WingSwitch::ResolveProfileForMatch() {}
void WingSwitch::ToggleOrTriggerWingFlight() {}
void WingSwitch::BeginAuthenticPcWingFlight(bool) {}
void WingSwitch::EndAuthenticPcWingFlight(bool) {}
void TreasureCarry::DropTreasureFromPlayer(const glm::vec3&) {}
void TreasureCarry::DropTreasureFromBot(BotActor*, const glm::vec3&) {}
void TreasureCarry::DropTreasureIfCarriedBy(BotActor&) {}
void RefreshOverheadBar(const BotActor&) {}
void SetOverheadBarShown(const BotActor&, bool) {}
void ActorLife::CleanupBotEffectsOnDeath(BotActor&) {}
void ActorLife::Remove(BotActor&) {}
BotActor& ActorFactory::CreateBot(const BotRequest&) { return _state.Actors.Add(); }
void ActorFactory::SwitchBotActiveWeapon(BotActor&, std::string_view) {}
void BossStages::SpawnBossStage(int) {}

} // namespace lumivex
