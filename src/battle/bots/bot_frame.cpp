#include "battle/bots/bot_frame.h"

#include "battle/actors/actor_life.h"
#include "battle/arena/ground.h"
#include "battle/bots/actor_status.h"
#include "battle/bots/bot_body.h"
#include "battle/bots/bot_choices.h"
#include "battle/bots/bot_fire.h"
#include "battle/bots/bot_moves.h"
#include "battle/bots/bot_step.h"
#include "battle/bots/bot_targets.h"
#include "battle/bots/mutant_claws.h"
#include "battle/skills/boss_skills.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/sync/npc_snapshots.h"
#include "battle/sync/remote_motion.h"
#include "battle/sync/sync_facade.h"
#include "models/animation/skeleton_animator.h"

namespace lumivex {

namespace {

constexpr float kEngageRange = 48, kLongEngageRange = 64;
/// A blade's own range. Its hits are rays like those of guns, which would reach much farther.
constexpr float kKnifeEngageRange = 4.2f;
/// Whoever carries the treasure keeps running unless an enemy is this near.
constexpr float kCarrierEngageRange = 10.5f;

/// A survivor runs from a mutant this near, and shoots only at those farther away. If everybody stood and
/// fired, an outbreak would end within seconds.
constexpr float kFleeRange = 25;

bool MustFlee(const BotStep& step) {
    return step.Target.Actor && step.Target.Actor->IsMutant && step.Target.Distance < kFleeRange;
}

bool CanEngage(const BotStep& step, const BotWeapon& weapon) {
    const BotActor& bot = step.Bot;
    const BotTarget& target = step.Target;
    if (!target.InSight || (bot.CarryingTreasure && target.Distance > kCarrierEngageRange)) return false;
    if (weapon.Class == WeaponClass::Knives) return target.Distance < kKnifeEngageRange;
    return target.Distance < (weapon.Traits().HasLongRange && !bot.IsBoss ? kLongEngageRange : kEngageRange);
}

} // namespace

void BotFrame::UpdateBots(float dt) {
    const BotFrameRates rates(dt);
    _lastActsFirst = !_lastActsFirst;
    // In a shared room the host runs the bots for everybody. The park's visitors are each client's own.
    const bool runsBots = IsSocialParkMode(*_state.Setup) || !IsSharedRoom(_state) || IsRoomAuthority(_state);

    const int count = _state.Actors->Count();
    for (int turn = 0; turn < count; ++turn) {
        BotActor& actor = _state.Actors[_lastActsFirst ? count - 1 - turn : turn];
        if (!actor.Root) continue;
        const bool simulatedHere = runsBots && !actor.IsRemoteOnlinePlayer;
        _steps.Status.UpdateSpawnProtection(actor, dt);
        if (!actor.Alive) {
            UpdateDead(actor, dt, simulatedHere);
            continue;
        }
        _steps.Status.Update(actor, dt);
        if (!actor.Alive) continue;
        if (simulatedHere)
            Simulate(actor, rates);
        else if (actor.IsRemoteOnlinePlayer)
            _sync.Motion().StepRemoteOnlinePlayerActor(actor, dt);
        else if (actor.HasRemoteInterpSnapshot)
            _sync.Npcs().StepSyncedRemoteNpcActor(actor, dt);
    }
}

void BotFrame::UpdateDead(BotActor& actor, float dt, bool simulatedHere) {
    if (actor.DeathVisualTimer > 0) {
        if (actor.Animator) actor.Animator->StepThrottleInterval = 0;
        DropBody(_state, *actor.Root, actor.HopVelY, dt);
        if (CountDown(actor.DeathVisualTimer, dt)) actor.Root->setActive(false);
    }
    if (!simulatedHere || actor.IsBoss || actor.PermanentlyExecuted) return;
    actor.RespawnTimer -= dt;
    if (actor.RespawnTimer <= 0) _life.Respawn(actor);
}

void BotFrame::Simulate(BotActor& bot, const BotFrameRates& rates) {
    CountDown(bot.BotBlockedWpTimer, rates.Dt);
    CountDown(bot.BotWeaponSwapCd, rates.Dt);
    CountDown(bot.BotDodgeRollCd, rates.Dt);

    BotStep step{.Bot = bot, .Rates = rates, .Position = bot.Root->position()};
    // A bot can die of its own attack, when that breaks the hero's exploding shield.
    if (Behave(step) && bot.Alive) _steps.Body.Settle(step);
}

bool BotFrame::Behave(BotStep& step) {
    BotActor& bot = step.Bot;
    step.Target = _steps.Targets.ChooseTarget(step);
    _steps.Moves.UpdateSpeedRollAndDash(step);
    if (!bot.Alive) return false;

    step.Goal = ResolveBotModeObjectiveGoal(_state, bot, step.Target);
    if (bot.IsBoss)
        _skills.OfBosses().UpdateBossRaidCombatSkills(bot, step.Target.Root, step.Target.Distance,
                                                      step.Rates.Dt);
    else
        _steps.Choices.UpdateBotSkills(step);
    _steps.Fire.ChooseWeapon(step);

    if (bot.IsMutant) {
        _steps.Claws.UpdateAuthenticMutantClawCombatAndSkills(step, !_steps.Moves.WalkAround(step));
        return true;
    }
    if (MustFlee(step) && _steps.Moves.Flee(step)) return true;
    const BotWeapon& weapon = _steps.Fire.WeaponOf(bot);
    if (CanEngage(step, weapon)) {
        _steps.Moves.Manoeuvre(step, weapon);
        return !_steps.Fire.UpdateTrigger(step, weapon);
    }
    if (IsSocialParkMode(*_state.Setup) && bot.Name.starts_with("[NPC]"))
        _steps.Moves.Greet(step);
    else
        _steps.Moves.Roam(step);
    return true;
}

} // namespace lumivex
