#pragma once

#include "content/game_mode.h"
#include "engine/space.h"

#include <string_view>

/// Stages bosses, the hero's boss skills, the objectives of the modes and the events that the HUD shows.
namespace lumivex {

class LumivexBattleController;

/// The first living boss casts it at the hero. The kind is a `BossSkillKind`.
void DebugTriggerBossSkillForVerification(LumivexBattleController& battle, int skillKind);
/// The distance is limited to 6 to 16 m.
void DebugStageBossInFrontAndCastSkills(LumivexBattleController& battle, float distance);

// These equip that boss skill and lower the hero's health until it acts.
void DebugStageBossSkillProcOnlyForVerification(LumivexBattleController& battle, int bossIdx);
/// Rebuilds the aura, so that its opening shows.
void DebugStageBossSkillInitialBurstForVerification(LumivexBattleController& battle, int bossIdx);
/// A living boss also casts its volley and its shockwave.
void DebugForceLowHpAndBossProcForVerification(LumivexBattleController& battle, float hpRatio,
                                               int forceBossSkillIdx);
void DebugConfigureLowHpBossProcForVerification(LumivexBattleController& battle, int bossSkillIdx,
                                                float hpRatio);
/// Hits an armed barrier of 400 points. Returns where its burst is seen, or zero without a hero.
glm::vec3 DebugTriggerEnergyShieldHitAndExplodeForVerification(LumivexBattleController& battle,
                                                               int bulletDamage);

/// The chest goes first when both are asked for.
void DebugStageModeShowcaseForVerification(LumivexBattleController& battle, bool aimTreasureChest,
                                           bool stageMutantAhead);
/// Stands at the chest or the second flagpole, and may work on it for about three seconds.
void DebugStageTreasureOrCtfShowcaseForVerification(LumivexBattleController& battle, GameMode mode,
                                                    bool triggerInteract);

struct ModeHudSnapshot {
    GameMode Mode = GameMode::TeamBattle;
    int ScoreRed = 0, ScoreBlue = 0;
    float MatchSec = 0;
    float DomProg = 0.5f; ///< 0 is fully red, 1 fully blue
    float DomRedSec = 0, DomBlueSec = 0;
};
void DebugConfigureModeHudSnapshotForVerification(LumivexBattleController& battle,
                                                  const ModeHudSnapshot& snapshot);
/// Only in the zombie mode. It shows a mutant attacking the hero.
void DebugTriggerZombieOutbreakForVerification(LumivexBattleController& battle);

void DebugSimulateAllyBotHitEnemyForVerification(LumivexBattleController& battle);
void DebugSimulateEnemyAndAllyFireForMinimapVerification(LumivexBattleController& battle, int countPerTeam);
/// Counts and announces a kill; nobody dies. An empty icon is that of the weapon in hand.
void DebugSimulateKillForVerification(LumivexBattleController& battle, int targetStreak, bool headshot,
                                      bool revenge, std::string_view weaponIconPath);
void DebugFinishMatchForVerification(LumivexBattleController& battle, bool blueWon);

} // namespace lumivex
