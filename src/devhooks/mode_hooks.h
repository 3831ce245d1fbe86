#pragma once

#include "engine/object.h"

/// Stages and inspects the objectives, the tutorial, the actors and the hero's wings.
namespace lumivex {

struct BattleState;
class LumivexBattleController;

/// The match clock, the hero and the objectives; the bots stand still.
void DebugStepFullBattleObjectiveFrame(LumivexBattleController& battle, float dt);
/// Only in the treasure mode.
void DebugForceEquipTreasureForVerification(LumivexBattleController& battle);
void DebugTriggerNoviceTutorialForVerification(LumivexBattleController& battle);
/// Puts the hero into mid-flight, 3.8 m above where it stands.
void DebugTriggerWingFlightForVerification(LumivexBattleController& battle);

float DebugDominationZoneRadius(const BattleState& state);
glm::vec3 DebugCaptureCenter(const BattleState& state);
eng::Object* DebugDominationRingGo(const BattleState& state);
eng::Object* DebugTreasureChestGo(const BattleState& state);
eng::Object* DebugBlueTreasureVaultGo(const BattleState& state);
eng::Object* DebugRedTreasureVaultGo(const BattleState& state);

/// The living ones.
int DebugMutantBotCount(const BattleState& state);
/// Actors with a model that are neither remote players nor bosses.
int DebugNonRemoteAiBotsCount(const BattleState& state);
int DebugTotalBotActorsCount(const BattleState& state);
/// Whether a living boss has a skeleton of more than five bones.
bool DebugBossHasSkeletalAnimator(const BattleState& state);

} // namespace lumivex
