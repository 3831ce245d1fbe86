/*
 * Runs the clocks of an actor's buffs, poison and marks for one frame and clears what the ended
 * ones leave behind. A true result of `CountDown` is taken here as the moment a timer runs out,
 * which is when effects and ratios are removed. Poison is the one part that deals damage, through
 * the combat facade, and as a plague it passes to teammates. The overhead bar comes last, so it
 * shows the state that the timers have left.
 */
#include "battle/bots/actor_status.h"

#include "battle/actors/actor_life.h"
#include "battle/arena/visibility.h"
#include "battle/bots/bot_step.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "net/room_protocol.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr float kPoisonTickSeconds = 2;
// A floor under the damage of a tick: a poison of 30 hits for 80, one of 120 for 120.
constexpr int kMinPoisonDamage = 80;
constexpr float kAnswerSeconds = 0.5f;
constexpr float kPlagueRange = 5, kPlagueSeconds = 10;

} // namespace

void ActorStatus::UpdateSpawnProtection(BotActor& actor, float dt) {
    if (CountDown(actor.SpawnProtection, dt))
        _effects.Fx().ClearTimedPcBuffVfx(actor.Root, kProtectionHaloVfx);
}

void ActorStatus::Update(BotActor& actor, float dt) {
    UpdateBuffs(actor, dt);
    UpdatePoison(actor, dt);
    // The poison tick above may have killed the actor; marks and bar are for the living.
    if (!actor.Alive) return;
    UpdateMarks(actor, dt);
    UpdateOverheadBar(actor);
}

void ActorStatus::UpdateBuffs(BotActor& actor, float dt) {
    CountDown(actor.ShieldTimer, dt);
    CountDown(actor.SpeedTimer, dt);
    CountDown(actor.OverdriveTimer, dt);
    if (CountDown(actor.StealthTimer, dt))
        _effects.Stealth().BreakBotStealth(actor, true);
    else if (actor.StealthTimer > 0)
        _effects.Stealth().RefreshEnemyStealthProximityVisual(actor);

    // These two wear off at double speed.
    Vfx& fx = _effects.Fx();
    if (CountDown(actor.WeakenedTimer, 2 * dt)) fx.ClearTimedPcBuffVfx(actor.Root, kWeakenedVfx);
    if (CountDown(actor.PuppetTimer, 2 * dt)) fx.ClearTimedPcBuffVfx(actor.Root, kPuppetVfx);
}

void ActorStatus::UpdateMarks(BotActor& actor, float dt) {
    CountDown(actor.RadarFireTimer, dt);
    if (CountDown(actor.ConcussBlindTimer, dt)) eng::destroy(actor.ConcussHeadVfxGo);
    CountDown(actor.MagneticSlowTimer, dt);
    CountDown(actor.ScoutMarkedTimer, dt);
    // The ratio is stored apart from its timer, so it has to be zeroed here or it would outlast
    // the wound.
    if (CountDown(actor.DeepWoundTimer, dt)) actor.DeepWoundHealReduceRatio = 0;
    if (CountDown(actor.AegisSlowTimer, dt)) actor.AegisSlowRatio = 0;
}

void ActorStatus::UpdatePoison(BotActor& actor, float dt) {
    if (actor.PoisonTimer <= 0) return;
    // Half a point of slack: with a maximum of 1000, 999.5 counts as full. The flag below latches,
    // so an actor infected at full health isn't cured before it has been hurt.
    const bool unhurt = actor.Hp >= actor.MaxHp - 0.5f;
    actor.HurtWhilePoisoned |= !unhurt;
    // After a tick, reports of the full health that another client's actor had before are still under way.
    if (actor.IsPlagueInfected && unhurt && actor.HurtWhilePoisoned &&
        actor.PoisonTickAccum > kAnswerSeconds) {
        actor.EndPoison();
        _effects.Fx().ClearTimedPcBuffVfx(actor.Root, kPoisonVfx);
        return;
    }

    actor.PoisonTickAccum += dt;
    CountDown(actor.PoisonTimer, dt);
    if (actor.PoisonTickAccum >= kPoisonTickSeconds) {
        // Set to zero and not reduced by 2, so a frame's overshoot is dropped: at steps of 0.3 the
        // tick comes at 2.1 seconds. This also restarts the half second in which full health is no
        // cure.
        actor.PoisonTickAccum = 0;
        ActorHit hit = HitWithCredit(std::max(actor.PoisonDmgPerTick, kMinPoisonDamage),
                                     actor.PoisonFromLocalPlayer, actor.PoisonCredit);
        hit.Toxin = HitToxin::Poison;
        _combat.ToActors().ApplyBotDamage(actor, hit);
        _effects.Fx().SpawnAuthenticPcVfx(kPoisonVfx, actor.Root->position() + eng::kUp * 0.45f,
                                          {.Parent = actor.Root, .Scale = 0.9f, .Life = 1.8f});
        if (actor.IsPlagueInfected) SpreadPlague(actor);
    }
    // Comes after the tick, so that one falling due in the last frame still hurts.
    if (actor.PoisonTimer <= 0) actor.EndPoison();
}

void ActorStatus::SpreadPlague(const BotActor& carrier) {
    for (BotActor& other : *_state.Actors) {
        // Whoever is poisoned already keeps that poison, so carriers standing together don't
        // prolong it for each other.
        if (&other == &carrier || !other.IsPresent() || other.Team != carrier.Team || other.PoisonTimer > 0)
            continue;
        const glm::vec3 position = other.Root->position();
        if (glm::distance(position, carrier.Root->position()) > kPlagueRange) continue;
        // Damage and credit are copied from the carrier, so later infections are credited like the
        // first.
        other.BeginPoison({.Seconds = kPlagueSeconds,
                           .DmgPerTick = carrier.PoisonDmgPerTick,
                           .IsPlague = true,
                           .FromLocalPlayer = carrier.PoisonFromLocalPlayer,
                           .Credit = carrier.PoisonCredit});
        _effects.Fx().SpawnAuthenticPcVfx(kPlagueVfx, position + eng::kUp * 0.65f,
                                          {.Parent = other.Root, .Scale = 0.85f, .Life = 1.6f});
    }
}

void ActorStatus::UpdateOverheadBar(const BotActor& actor) const {
    // Any stealth hides an enemy's bar, also where the model still shows as a ghost. Allies keep
    // theirs.
    const bool hidden = IsEnemyOfLocalPlayer(_state, actor) &&
                        (actor.StealthTimer > 0 || IsEnemyHiddenFromLocalPlayer(_state, actor));
    SetOverheadBarShown(actor, !hidden);
    if (!hidden && actor.HpFill) FaceBattleCamera(_state, actor.HpFill->parent());
}

} // namespace lumivex
