#pragma once

#include "battle/combat/actor_hit.h"
#include "battle/ordnance/projectile.h"

#include <optional>

/// The rules that direct hits and blasts have in common.
namespace lumivex {

struct BattleState;
class EffectsFacade;

inline constexpr float kPuppetDuration = 10;
inline constexpr float kWeakPointMultiplier = 1.5f;

struct Strike {
    float Multiplier = 1;
    bool Crit = false;
    bool IsHeadshot = false;
};
/// A boss's weak point always makes a critical headshot of at least one and a half times the damage.
Strike ResolveStrike(bool critRolled, float critMult, bool onWeakPoint);
/// The hit as the projectile's owner deals it. It refers to the projectile's texts.
ActorHit HitByProjectile(const ProjectileLaunch& shot, int damage, const Strike& strike,
                         const glm::vec3& hitPos);

/// A boss's armor takes nothing, unless a shield lies over it.
bool IsStoppedByArmor(const BotActor& victim, BossPart part);
/// Tells the HUD of a hit that did no damage.
void ShowBlockedHit(BattleState& state, const glm::vec3& hitPos);

/// Whether a blast of that team may hurt the actor.
bool IsBlastVictim(const BotActor& actor, BattleTeam ownerTeam);

/// Replaces the poison that the actor has, and shows it.
void PoisonActor(EffectsFacade& effects, BotActor& actor, float duration, int dmgPerTick,
                 bool fromLocalPlayer, const DamageCredit& credit);
/// For what the projectile leaves behind.
DamageCredit CreditOf(const ProjectileLaunch& shot);
/// Damage that its causer no longer deals himself. It refers to the credit's texts.
ActorHit HitWithCredit(int damage, bool fromLocalPlayer, const DamageCredit& credit);

/// Of whom the others hear when something is launched or explodes: the synced id of a bot, or -1 for the
/// hero. None if nobody hears of it. A boss's shots follow from the skills of which the host tells.
std::optional<int> ShooterToTell(const BattleState& state, const ActorRef& ownerBot, bool isFromLocalPlayer);
/// Has the others explode their copy of what the hero or a bot has launched.
void ShowBlastToOthers(const BattleState& state, ExplosionKind kind, const ActorRef& ownerBot,
                       bool isFromLocalPlayer, const glm::vec3& pos);

struct LifeSteal {
    float Ratio = 0;
    bool IsFromLocalPlayer = false;
    int Damage = 0;
    float MinHeal = 0;
    glm::vec3 HitPos{0}; ///< where the siphon starts when the victim has no model
};
/// Heals the living local hero from his own hit and shows the siphon. False when nothing was stolen.
bool TryStealLife(BattleState& state, EffectsFacade& effects, const BotActor& victim, const LifeSteal& steal);
/// The cross that rises from a hero who has stolen life.
void ShowStolenLife(const BattleState& state, EffectsFacade& effects);

} // namespace lumivex
