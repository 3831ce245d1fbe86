/*
 * Carries out everything that follows from a fatal hit on an actor. Kill marks the victim dead,
 * clears what it carried and its effects, shows the fall and sets the respawn timer, then settles
 * the score, credits the killer and checks whether the match moves on. The steps share the match
 * counters and the victim's own fields, and later steps read what earlier ones wrote, so their
 * order matters.
 */
#include "battle/combat/actor_death.h"

#include "battle/actors/actor_life.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/boss_stages.h"
#include "battle/actors/treasure_carry.h"
#include "battle/combat/actor_hit.h"
#include "battle/combat/kill_credit.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/weapon_titles.h"
#include "content/weapon_class.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/match_claims.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr float kCorpseSeconds = 1.65f;
constexpr float kRespawnSeconds = 4.2f, kMutantRespawnSeconds = 4.5f;
constexpr float kBossRespawnSeconds = 999, kExecutedRespawnSeconds = 9999;
/// A mutant comes back weaker each time, and not at all once it is this weak.
constexpr float kLastLifeMaxHp = 1650, kWeakestMutantHp = 1400, kMutantHpKept = 0.75f;

// A name in the hit wins. Without one the label follows from the victim's side: an ally fell to an
// enemy, anybody else to a teammate.
std::string KillerName(const BotActor& victim, const ActorHit& hit) {
    if (hit.FromLocalPlayer) return LocalPlayerName();
    if (!hit.AttackerName.empty()) return std::string(hit.AttackerName);
    return victim.IsAlly() ? "Kẻ Địch" : "Đồng Đội";
}

} // namespace

// The result is a view that may point into the hit or the loadout, so copy it if it must outlive
// them, as ReportKill does.
std::string_view WeaponOfHit(const BattleState& state, const ActorHit& hit) {
    if (!hit.WeaponRes.empty()) return hit.WeaponRes;
    return hit.FromLocalPlayer ? std::string_view(state.Loadout->ActiveWeapon().ModelId) : weapon_class::kSmg;
}

// Deaths goes up before ShowDeath, which uses it to vary the fall. AdvanceMatch comes last because
// it compares scores that the steps before it may have raised.
void ActorDeath::Kill(BotActor& victim, const ActorHit& hit) {
    victim.Alive = false;
    victim.KillStreak = 0;
    ++victim.Deaths;
    _uses.Actors.Carry().DropTreasureIfCarriedBy(victim);
    _uses.Actors.Life().CleanupBotEffectsOnDeath(victim);

    const std::string_view weapon = WeaponOfHit(_state, hit);
    ShowDeath(victim, weapon);
    ScheduleRespawn(victim, hit);

    // In a room the service keeps the scores, and tells them to everybody with the host's report.
    const std::string killerName = KillerName(victim, hit);
    if (!victim.IsRemoteOnlinePlayer && ConnectedRoom(_state) && IsRoomAuthority(_state))
        ReportKill(victim, hit, killerName, weapon);
    else
        Score(victim);
    Announce(victim, hit, killerName);
    AdvanceMatch(victim);
}

void ActorDeath::ShowDeath(BotActor& victim, std::string_view weapon) {
    const int styleSeed = _state.Match->Kills + victim.Deaths;
    // The tests run left to right, so a clip is tried only for a non-boss with both a root and an
    // animator. If none starts, the model is hidden at once instead of lying there for
    // kCorpseSeconds. Past the early return below, Root is known to be set.
    const bool falls = !victim.IsBoss && victim.Root && victim.Animator &&
                       victim.Animator->PlayLxChibiDeathClip(weapon, false, styleSeed);
    victim.DeathVisualTimer = falls ? kCorpseSeconds : 0;
    if (!falls) {
        if (victim.Root) victim.Root->setActive(false);
        return;
    }
    SetOverheadBarShown(victim, false);
    _uses.Effects.Fx().SpawnAuthenticPcVfx(kRollSmokeVfx, victim.Root->position() + eng::kUp * 0.25f,
                                           {.Rotation = victim.Root->rotation(), .Scale = 0.72f});
}

bool ActorDeath::IsExecutedBy(const ActorHit& hit) const {
    if (!hit.FromLocalPlayer && hit.RemoteAttackerSlot < 1) return false;
    const int subMode = _state.Setup->SelectedZombieSubMode;
    // The score counts the humans. Each client transforms its own player.
    const bool isHero = hit.FromLocalPlayer ? _state.Goals->Zombies.IsLocalPlayerZombieHero
                                            : _state.Match->ScoreBlue <= MostHeroes(subMode);
    // Any one of three is enough: a hero's hit, a headshot in kZombieSaviour, or a weapon whose id
    // contains stick_sh. For a remote attacker the hero test is inferred from how few humans are
    // left.
    return isHero || (subMode == kZombieSaviour && hit.IsHeadshot) ||
           WeaponOfHit(_state, hit).find("stick_sh") != std::string_view::npos;
}

void ActorDeath::ScheduleRespawn(BotActor& victim, const ActorHit& hit) {
    if (_state.Setup->SelectedGameMode != GameMode::Zombie || !victim.IsMutant) {
        victim.RespawnTimer = victim.IsBoss ? kBossRespawnSeconds : kRespawnSeconds;
        return;
    }
    // A last life ends for good whoever lands the hit, so IsExecutedBy matters only to mutants
    // with lives left.
    const bool lastLife =
        victim.MaxHp <= kLastLifeMaxHp || _state.Setup->SelectedZombieSubMode == kZombieWerewolfNight;
    if (!lastLife && !IsExecutedBy(hit)) {
        // A mutant of 3000 comes back with 2250, then 1687.5, then 1400, since three quarters of
        // 1687.5 is below the floor. As 1400 is within kLastLifeMaxHp, the fourth death is final.
        victim.MaxHp = std::max(kWeakestMutantHp, kMutantHpKept * victim.MaxHp);
        victim.RespawnTimer = kMutantRespawnSeconds;
        return;
    }
    victim.PermanentlyExecuted = true;
    victim.RespawnTimer = kExecutedRespawnSeconds;
    if (hit.FromLocalPlayer)
        _state.Events->OnSupplyPickupToast.raise("Đã kết liễu vĩnh viễn " + victim.Name + "!");
}

void ActorDeath::Score(const BotActor& victim) {
    if (_state.Setup->SelectedGameMode != GameMode::TeamBattle) return;
    // The point goes to the side opposite the victim: a dead ally raises ScoreRed, anybody else
    // ScoreBlue.
    ++(victim.IsAlly() ? _state.Match->ScoreRed : _state.Match->ScoreBlue);
}

void ActorDeath::ReportKill(const BotActor& victim, const ActorHit& hit, const std::string& killerName,
                            std::string_view weapon) {
    BattleRoom& room = *_state.Outside->Room;
    // Starts as the side opposite the victim's; a remote killer who is found in the actor list
    // replaces it with his own team.
    BattleTeam killerTeam = victim.IsAlly() ? BattleTeam::Opponents : BattleTeam::Local;
    BotActor* remoteKiller =
        hit.RemoteAttackerSlot >= 1 ? _state.Actors->FindRemotePlayer(hit.RemoteAttackerSlot) : nullptr;
    if (remoteKiller) {
        ++remoteKiller->Kills;
        ++remoteKiller->KillStreak;
        killerTeam = remoteKiller->Team;
    }
    room.SendRoomNpcKilled(
        {.npcIndex = victim.SyncedNpcId,
         .killerSlot = hit.FromLocalPlayer ? room.LocalRoomSlotId() : hit.RemoteAttackerSlot,
         .killerName = killerName,
         .killerTeam = RoomTeamOfSide(_state, killerTeam),
         .victimName = victim.Name,
         .victimTeam = RoomTeamOfSide(_state, victim.Team),
         .isCrit = hit.Crit,
         .isHeadshot = hit.IsHeadshot,
         .weaponRes = std::string(weapon)});
}

void ActorDeath::Announce(const BotActor& victim, const ActorHit& hit, const std::string& killerName) {
    if (hit.FromLocalPlayer) {
        const std::string_view icon = hit.WeaponRes.empty() ? _uses.Credit.ActiveWeaponKillIcon()
                                                            : ResolveKillWeaponIcon(hit.WeaponRes);
        _uses.Credit.CreditLocalKill({.KillerName = killerName,
                                      .VictimName = victim.Name,
                                      .WeaponIconPath = std::string(icon),
                                      .IsHeadshot = hit.IsHeadshot});
        return;
    }
    // Past the return the killer is not the local player, but he may still have earned an assist.
    CreditBotKill(hit.AttackerBot);
    _uses.Credit.CreditAssistIfEarned(victim);
    _state.Events->OnKillFeed.raise(killerName, victim.Name,
                                    victim.IsAlly() ? BattleTeam::Opponents : BattleTeam::Local,
                                    std::string(ResolveKillWeaponIcon(hit.WeaponRes)));
}

void ActorDeath::AdvanceMatch(const BotActor& victim) {
    MatchProgress& match = *_state.Match;
    if (victim.IsBoss) {
        const BossGoal& raid = _state.Goals->Boss;
        // With BossMaxStages at 3, a boss that dies in stage 2 sets ScoreBlue to 2 and brings on
        // stage 3; one that dies in stage 3 finishes the match.
        match.ScoreBlue = raid.BossCurrentStage;
        if (raid.BossCurrentStage < raid.BossMaxStages)
            _uses.Actors.Bosses().SpawnBossStage(raid.BossCurrentStage + 1);
        else
            _uses.End.FinishMatch(true);
        return;
    }
    const GameMode mode = _state.Setup->SelectedGameMode;
    const int goal = ScoreToWin(mode);
    if (mode == GameMode::FreeForAll && match.Kills >= goal) _uses.End.FinishMatch(true);
    // Either side can end the match, but ScoreBlue alone decides the result: with a goal of 40, 38
    // against 40 passes false and 40 against 38 passes true.
    if (mode == GameMode::TeamBattle && std::max(match.ScoreBlue, match.ScoreRed) >= goal)
        _uses.End.FinishMatch(match.ScoreBlue >= goal);
}

} // namespace lumivex
