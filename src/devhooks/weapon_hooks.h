#pragma once

#include <optional>
#include <string_view>
#include <utility>

/// Stages and inspects the local hero's weapons and skills, and the skills of bots.
namespace lumivex {

struct BattleState;
struct BotActor;
class LumivexBattleController;

/// Any model, whether the class may use it or not. The slot gets a full magazine and, in battle, is drawn.
void DebugAssignSlotWeaponModel(LumivexBattleController& battle, int slotIdx, std::string_view title,
                                std::string_view modelId);
void DebugTriggerReloadActiveSlot(LumivexBattleController& battle);
/// 0 for an index outside the slots.
int DebugGetWeaponSlotAmmo(const BattleState& state, int slotIdx);
/// Fires whatever the timers say, and may show a harmless explosion ahead.
void DebugTriggerFireForVerification(LumivexBattleController& battle, bool spawnSampleExplosion);
/// Takes a round without firing.
void DebugFireOneBulletActiveSlot(LumivexBattleController& battle);
float DebugCurrentRecoilPitch(const BattleState& state);
float DebugCurrentSpreadBloom(const BattleState& state);
int DebugActiveTracerCount(LumivexBattleController& battle);
int DebugActiveBulletCubeCount(LumivexBattleController& battle);

bool DebugIsSpurtWindingUp(const BattleState& state);
bool DebugIsSpurtDashing(const BattleState& state);
bool DebugIsTempSpurtKnifeActive(const BattleState& state);
bool DebugIronWallVfxBrokenByHit(const BattleState& state);
/// Turns the hero to where there is the most space and puts the first two ordinary enemies at those
/// distances.
std::optional<std::pair<BotActor*, BotActor*>>
DebugStageTwoEnemiesInLineForSpurtVerification(LumivexBattleController& battle, float dist1, float dist2);

/// Casts whatever the slot's cooldown says.
void DebugTriggerSkillForVerification(LumivexBattleController& battle, int index);
/// Lines up one bot of each class before the hero and lets each cast both its skills.
void DebugTriggerAllBotSkillsForVerification(LumivexBattleController& battle);

} // namespace lumivex
