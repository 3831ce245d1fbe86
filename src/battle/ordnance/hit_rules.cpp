#include "battle/ordnance/hit_rules.h"

#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <algorithm>

namespace lumivex {

Strike ResolveStrike(bool critRolled, float critMult, bool onWeakPoint) {
    const float multiplier = critRolled ? critMult : 1;
    if (!onWeakPoint) return {.Multiplier = multiplier, .Crit = critRolled};
    return {.Multiplier = std::max(multiplier, kWeakPointMultiplier), .Crit = true, .IsHeadshot = true};
}

ActorHit HitByProjectile(const ProjectileLaunch& shot, int damage, const Strike& strike,
                         const glm::vec3& hitPos) {
    return {.Damage = damage,
            .Crit = strike.Crit,
            .IsHeadshot = strike.IsHeadshot,
            .Toxin = shot.AppliesGasPoison ? std::optional(HitToxin::Gas) : std::nullopt,
            .HitWorldPos = hitPos,
            .FromLocalPlayer = shot.IsFromLocalPlayer,
            .AttackerName = shot.OwnerName,
            .AttackerBot = shot.OwnerBot,
            .WeaponRes = shot.WeaponModelKey,
            .AttackerTeam = shot.OwnerTeam};
}

bool IsStoppedByArmor(const BotActor& victim, BossPart part) {
    return victim.IsBoss && part == BossPart::Armor && !victim.HasShield();
}

void ShowBlockedHit(BattleState& state, const glm::vec3& hitPos) {
    state.Events->OnDamageDealt3D.raise(hitPos + eng::kUp * 0.25f, 0, false, false);
}

bool IsBlastVictim(const BotActor& actor, BattleTeam ownerTeam) {
    return actor.IsPresent() && actor.Team != ownerTeam && actor.SpawnProtection <= 0;
}

void PoisonActor(EffectsFacade& effects, BotActor& actor, float duration, int dmgPerTick,
                 bool fromLocalPlayer, const DamageCredit& credit) {
    actor.BeginPoison({.Seconds = duration,
                       .DmgPerTick = dmgPerTick,
                       .IsPlague = actor.IsPlagueInfected, // Gas doesn't cure it.
                       .FromLocalPlayer = fromLocalPlayer,
                       .Credit = credit});
    effects.Fx().AttachTimedPcBuffVfx(actor.Root, kPoisonVfx, duration, 0.9f, eng::kUp * 0.45f);
}

DamageCredit CreditOf(const ProjectileLaunch& shot) {
    return {.Name = shot.OwnerName, .Bot = shot.OwnerBot, .WeaponRes = shot.WeaponModelKey};
}

ActorHit HitWithCredit(int damage, bool fromLocalPlayer, const DamageCredit& credit) {
    return {.Damage = damage,
            .FromLocalPlayer = fromLocalPlayer,
            .AttackerName = credit.Name,
            .AttackerBot = credit.Bot,
            .WeaponRes = credit.WeaponRes};
}

std::optional<int> ShooterToTell(const BattleState& state, const ActorRef& ownerBot, bool isFromLocalPlayer) {
    const auto bot = ownerBot.lock();
    if (!IsSharedRoom(state) || (bot ? bot->IsBoss : !isFromLocalPlayer)) return {};
    return bot ? bot->SyncedNpcId : -1;
}

void ShowBlastToOthers(const BattleState& state, ExplosionKind kind, const ActorRef& ownerBot,
                       bool isFromLocalPlayer, const glm::vec3& pos) {
    if (const auto shooter = ShooterToTell(state, ownerBot, isFromLocalPlayer))
        state.Outside->Room->SendRoomWorldActionVfx(BlastAction{static_cast<int>(kind), *shooter, pos});
}

bool TryStealLife(BattleState& state, EffectsFacade& effects, const BotActor& victim,
                  const LifeSteal& steal) {
    if (steal.Ratio <= 0.01f || !steal.IsFromLocalPlayer || !state.Vitals->PlayerAlive) return false;
    state.Vitals->Heal(std::max(steal.Ratio * static_cast<float>(steal.Damage), steal.MinHeal));
    effects.Siphon().SpawnBloodSiphonBeam(victim.Root ? victim.Root->position() + eng::kUp * 0.95f
                                                      : steal.HitPos);
    return true;
}

void ShowStolenLife(const BattleState& state, EffectsFacade& effects) {
    if (!state.Body->PlayerGo) return;
    effects.Fx().SpawnAuthenticPcVfx("vfx/vfx_cross_first.vfx.cache",
                                     state.Body->Position() + eng::kUp * 0.8f,
                                     {.Parent = state.Body->PlayerGo, .Scale = 0.85f});
}

} // namespace lumivex
