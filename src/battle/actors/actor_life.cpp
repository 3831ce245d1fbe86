/*
 * Takes an actor through death, return and removal, and keeps its overhead bar in step with its
 * health. Respawn and Remove both run CleanupBotEffectsOnDeath, so timers and buffs of the old
 * life don't reach the next one. Respawn ends with Protect, after that cleanup, since the cleanup
 * zeroes timers and purges timed buff effects on the same root the halo is attached to.
 */
#include "battle/actors/actor_life.h"

#include "battle/actors/treasure_carry.h"
#include "battle/arena/spawns.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>

namespace lumivex {

// The divisor is at least 1, so a zero MaxHp can't divide by zero. 50 of 200 health gives 0.25 and
// a width of 0.24; at zero health a sliver of 0.01 remains.
void RefreshOverheadBar(const BotActor& actor) {
    if (!actor.HpFill) return;
    const float fraction = std::clamp(actor.Hp / std::max(actor.MaxHp, 1.0f), 0.01f, 1.0f);
    actor.HpFill->setLocalScale({0.96f * fraction, 0.7f, 1});
}

void SetOverheadBarShown(const BotActor& actor, bool shown) {
    eng::Object* bar = actor.HpFill ? actor.HpFill->parent().get() : nullptr;
    if (bar && bar->active() != shown) bar->setActive(shown);
}

void ActorLife::CleanupBotEffectsOnDeath(BotActor& actor) {
    _effects.Stealth().BreakBotStealth(actor, false);
    actor.EndPoison();
    actor.ShieldTimer = actor.ShieldHp = actor.SpeedTimer = actor.OverdriveTimer = 0;
    actor.SpurtWindupTimer = actor.SpurtDashTimer = 0;
    actor.AegisSlowTimer = actor.ScoutMarkedTimer = actor.DeepWoundTimer = 0;
    actor.ConcussBlindTimer = actor.MagneticSlowTimer = 0;
    eng::destroy(actor.ConcussHeadVfxGo);
    if (actor.Root) _effects.Fx().PurgeAllTimedBuffVfxForHost(actor.Root);
}

// Without a root nothing changes, so such an actor stays dead.
void ActorLife::Respawn(BotActor& actor) {
    if (!actor.Root) return;
    const RespawnPoint point = SelectAuthenticRespawnPoint(_state, actor.Team);
    actor.Hp = actor.MaxHp;
    actor.DeathVisualTimer = 0;
    actor.Alive = true;
    RefreshOverheadBar(actor);
    SetOverheadBarShown(actor, true);

    actor.HopOffsetY = actor.HopVelY = 0;
    actor.GroundBaseY = actor.FootingY = point.Position.y;
    actor.HasGroundBaseY = true;
    actor.BlastKnockbackVel = actor.SmoothedHorizVel = actor.SmoothedMoveInput = eng::kZero;
    actor.PathWaypoints.clear();
    CleanupBotEffectsOnDeath(actor);

    if (actor.ContactShadow) actor.ContactShadow->setActive(true);
    actor.Root->setPositionAndRotation(point.Position, point.Facing);
    actor.Root->setActive(true);
    if (actor.Animator) actor.Animator->PlayWeaponState("stdidle");
    Protect(actor);
}

void ActorLife::Protect(BotActor& actor) {
    actor.SpawnProtection = actor.IsMutant ? 0.5f : 3.0f;
    _effects.Fx().AttachTimedPcBuffVfx(actor.Root, kProtectionHaloVfx, actor.SpawnProtection, 0.84f);
}

// The order matters: the cleanup needs the root to purge its effects, and leaving the list comes
// last because the reference is used until then.
void ActorLife::Remove(BotActor& actor) {
    _treasure.DropTreasureIfCarriedBy(actor);
    CleanupBotEffectsOnDeath(actor);
    eng::destroy(actor.Root);
    _state.Actors->Remove(actor);
}

} // namespace lumivex
