/*
 * Runs a mutant's frame against the target already chosen for it: cool down and use the skill,
 * chase, then claw when in reach. The chase moves only the working position in the step. A claw
 * takes one of three ways: the player and remote players go through the combat facade, while a
 * survivor bot loses health here and is infected instead of dying.
 */
#include "battle/bots/mutant_claws.h"

#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_kinds.h"
#include "battle/arena/navigation.h"
#include "battle/bots/bot_step.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/visible_actions.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/teams.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <algorithm>
#include <string>

namespace lumivex {

namespace {

constexpr float kSkillRange = 12, kClawReach = 2.35f;
/// A mutant walks no closer to its prey than this.
constexpr float kChaseGap = 1.55f;
/// Survivor bots lose this multiple of a claw's damage.
constexpr float kSurvivorDamageFactor = 2.2f;

} // namespace

// The skill cools down even without a target, but everything else waits for one. A blocked way
// stops only the chase, not the skill or the claw.
void MutantClaws::UpdateAuthenticMutantClawCombatAndSkills(BotStep& step, bool wayIsFree) {
    BotActor& mutant = step.Bot;
    CountDown(mutant.SkillCds[0], step.Rates.Dt);
    if (!step.Target.Exists()) return;
    if (mutant.SkillCds[0] <= 0 && step.Target.Distance < kSkillRange) {
        // The cooldown is drawn anew for each use, so mutants don't fall into step with each
        // other.
        mutant.SkillCds[0] = _state.Random.range(7.5f, 10.0f);
        UseArchetypeSkill(mutant);
    }

    if (wayIsFree) Chase(step);
    // It keeps falling below zero while the prey is out of reach, so the first claw in reach comes
    // at once.
    mutant.FireTimer -= step.Rates.Dt;
    // The distance is the one stored with the target; Chase doesn't measure it again after moving.
    if (step.Target.Distance <= kClawReach && mutant.FireTimer <= 0) Claw(step);
}

void MutantClaws::UseArchetypeSkill(BotActor& mutant) {
    VisibleActions& actions = _effects.Actions();
    switch (mutant.MutantArchetype) {
    case kMutantZombieMother:
        mutant.SpeedTimer = 4;
        actions.Perform(mutant, VisibleAction::kMotherTread);
        break;
    case kMutantGardener:
        actions.Perform(mutant, VisibleAction::kGardenerShriek);
        break;
    case kMutantFisherman:
        mutant.SpeedTimer = 3.5f;
        // The meal heals 600 but not beyond the maximum: 500 of 900 becomes 900.
        mutant.Hp = std::min(mutant.MaxHp, mutant.Hp + 600);
        actions.Perform(mutant, VisibleAction::kFishermanMeal);
        break;
    default:
        mutant.SpeedTimer = 3.2f;
    }
}

void MutantClaws::Chase(BotStep& step) {
    const glm::vec3 offset = step.OffsetTo(step.Target.Position);
    // Closer than about 0.14 horizontally the offset gives no dependable direction, and a zero
    // vector can't be normalised.
    if (eng::lengthSquared(offset) <= 0.02f) return;
    const glm::vec3 ahead = glm::normalize(offset);
    step.TurnTowards(ahead, step.Rates.MutantTurn);
    // The turn comes before this check, so a mutant that stands close still faces its prey.
    if (step.Target.Distance <= kChaseGap) return;

    // The sideways share makes the approach slanted: 0.24 is about 13 degrees off the straight
    // line when the sign is one. Near the prey it falls to 0.06 so that the mutant closes in.
    const float weave = (step.Target.Distance > 4.5f ? 0.24f : 0.06f) * step.Bot.StrafeSign;
    const glm::vec3 direction = SteerBotDirectionAroundObstacles(_state, step.Bot, step.Position,
                                                                 ahead + glm::cross(eng::kUp, ahead) * weave);
    step.Position =
        MoveBotAvoidingWalls(_state, step.Position, direction * (step.MoveSpeed * step.Rates.Dt), false);
}

void MutantClaws::Claw(const BotStep& step) {
    BotActor& mutant = step.Bot;
    // Set before the victim is checked, so a swing at nobody costs the same wait.
    mutant.FireTimer = IsMotherArchetype(mutant.MutantArchetype) ? 0.68f : 0.82f;
    const glm::vec3 chest = step.Target.Position + eng::kUp * 0.9f;
    _effects.Actions().Perform(mutant, VisibleAction::kClaw, chest);

    int damage = mutant.MutantArchetype == kMutantZombieMother ? 280 : 210;
    // Werewolf night replaces the damage of every archetype, the mother's 280 included.
    if (_state.Setup->SelectedZombieSubMode == kZombieWerewolfNight) damage = 420;
    BotActor* victim = step.Target.Actor;
    // The victim may have died or changed sides since it was chosen. The swing has been shown by
    // now, but does no harm.
    if (victim ? !victim->Alive || !victim->IsAlly() : !_state.Vitals->PlayerAlive) return;

    if (!victim) {
        _combat.ToHero().ApplyDamageToPlayer(damage, mutant.Name, kKillIconClaw, step.Position, mutant.Ref());
    } else if (victim->IsRemoteOnlinePlayer) {
        _combat.ToActors().ApplyBotDamage(*victim, {.Damage = damage,
                                                    .HitWorldPos = chest,
                                                    .AttackerName = mutant.Name,
                                                    .AttackerBot = mutant.Ref(),
                                                    .WeaponRes = "knives_01",
                                                    .AttackerTeam = mutant.Team});
    } else {
        // A claw of 210 takes 462 health. It is subtracted directly, without ApplyBotDamage, so
        // neither a shield nor a dodge plays a part.
        victim->Hp -= kSurvivorDamageFactor * static_cast<float>(damage);
        if (victim->Hp <= 0) Infect(mutant, *victim);
    }
}

// Counts as a kill for the score, the feed and the room, though the survivor goes on as a mutant.
void MutantClaws::Infect(BotActor& mutant, BotActor& survivor) {
    ++mutant.Kills;
    _state.Events->OnKillFeed.raise(mutant.Name, survivor.Name, BattleTeam::Opponents,
                                    std::string(kKillIconClaw));
    // The others only read of it: without an id it kills no copy, and the snapshots show the new mutant.
    if (ConnectedRoom(_state) && IsRoomAuthority(_state))
        _state.Outside->Room->SendRoomNpcKilled({.npcIndex = -1,
                                                 .killerName = mutant.Name,
                                                 .killerTeam = RoomTeamOfSide(_state, mutant.Team),
                                                 .victimName = survivor.Name,
                                                 .victimTeam = RoomTeamOfSide(_state, survivor.Team),
                                                 .weaponRes = "knives_01"});
    // Last, so that the feed and the room message still read the survivor as it was before the
    // change.
    _factory.InfectSurvivor(survivor, Infection::Victim);
}

} // namespace lumivex
