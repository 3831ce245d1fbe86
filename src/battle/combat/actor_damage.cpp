/*
 * Turns a hit on an actor into lost health, and decides whether this client may kill by it.
 * ApplyBotDamage lets the victim react, adds the local player's bonuses, takes off the shield,
 * shows the hit and applies skill effects. It then reports the hit to the room if somebody else
 * owns the victim. In that case the health shown is only a prediction that stops at 1; otherwise
 * zero health leads to ActorDeath. The order matters, because several steps change what later ones
 * read.
 */
#include "battle/combat/actor_damage.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actor_life.h"
#include "battle/combat/actor_death.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "engine/clock.h"
#include "engine/random.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

// Extra damage to a poisoned victim, as a fraction: 0.04 means 4 percent more.
constexpr LevelTable<float> kDeepWoundPoisonBonus{0.02f, 0.03f, 0.04f, 0.05f, 0.07f};
constexpr LevelTable<float> kDeepWoundSeconds{1, 1.25f, 1.5f, 2, 3.5f};
constexpr LevelTable<float> kDeepWoundHealReduction{0.1f, 0.15f, 0.2f, 0.25f, 0.35f};
constexpr LevelTable<float> kScoutMarkSeconds{2.25f, 2.5f, 2.75f, 3, 3.5f};
constexpr LevelTable<float> kSiphonRatio{0.1f, 0.15f, 0.2f, 0.25f, 0.3f};

constexpr float kWeakenedFactor = 1.25f, kWeakenedSeconds = 6;
constexpr int kMinDamageToDodge = 75;
constexpr float kDodgeChance = 0.42f;

int Scaled(int damage, float factor) { return eng::roundEven(static_cast<float>(damage) * factor); }

/// What is left of the damage behind the actor's shield.
int AbsorbByShield(BotActor& victim, int damage) {
    // The shield loses the exact amount, but the damage is reduced by the rounded one: a shield of
    // 30.4 against 100 is emptied and lets 70 through.
    const float absorbed = std::min(victim.ShieldHp, static_cast<float>(damage));
    victim.ShieldHp -= absorbed;
    return std::max(0, damage - eng::roundEven(absorbed));
}

} // namespace

void ActorDamage::ApplyBotDamage(BotActor& victim, const ActorHit& hit) {
    // Spawn protection swallows the hit whole: no reaction, no hit marker and no report.
    if (victim.SpawnProtection > 0) return;
    ReactToHit(victim, hit);

    const int dealt = hit.FromLocalPlayer ? WithLocalBonuses(victim, hit.Damage) : hit.Damage;
    // Read before the absorption, so that a shield broken by this very hit can be told from one
    // that was already gone.
    const bool shieldHit = victim.HasShield();
    int taken = shieldHit ? AbsorbByShield(victim, dealt) : dealt;
    // Another player's frames tell when his shield is gone.
    if (shieldHit && !victim.HasShield() && !victim.IsRemoteOnlinePlayer)
        _effects.Actions().Perform(victim, VisibleAction::kShieldEnds);
    if (hit.FromLocalPlayer) {
        ShowLocalHit(victim, hit, dealt, shieldHit);
        // After the bonuses were worked out, so the critical hit that weakens a victim doesn't
        // profit from it itself.
        if (hit.Crit) MarkWeakPoint(victim);
        // Before the zombie bonuses, so that these don't increase the healing.
        SiphonFromPuppet(victim, taken);
        taken = WithZombieBonuses(victim, taken);
    }

    // The owner's shield takes its part there.
    const int reported = std::max(1, hit.FromLocalPlayer ? WithZombieBonuses(victim, dealt) : dealt);
    const bool hostDecides = ReportHitToHost(victim, hit, reported);
    // Where the host decides, the marks are not set on this client's copy.
    if (hit.FromLocalPlayer && !hostDecides) ApplySkillMarks(victim);
    const float hpLeft = victim.Hp - static_cast<float>(taken);
    if (hostDecides || ReportHitOnRemotePlayer(victim, hit, reported)) {
        // The bar predicts the hit, but only the room's answer may kill.
        SetHealth(victim, std::max(1.0f, hpLeft));
        return;
    }
    SetHealth(victim, hpLeft);
    // The Alive test keeps a hit on a corpse from killing it a second time.
    if (victim.Hp <= 0 && victim.Alive) _death.Kill(victim, hit);
}

void ActorDamage::ReactToHit(BotActor& victim, const ActorHit& hit) {
    // The stealth of a replica is left to the client that owns it.
    if (!IsReplica(victim)) _effects.Stealth().BreakBotStealth(victim, true);
    if (hit.FromLocalPlayer) {
        victim.LastDamagedByPlayer = true;
        victim.LastDamagedByPlayerTime = eng::gameTime();
        // Hits below 1 don't reveal the victim, and a longer reveal already running is kept.
        if (hit.Damage >= 1) victim.CrosshairRevealTimer = std::max(victim.CrosshairRevealTimer, 0.85f);
    }
    MaybeDodge(victim, hit.Damage);
}

void ActorDamage::MaybeDodge(BotActor& victim, int damage) {
    // Replicas roll only when their owner makes them; bosses and mutants don't dodge.
    if (IsReplica(victim) || victim.IsBoss || victim.IsMutant || !victim.IsPresent()) return;
    if (victim.BotDodgeRollCd > 0 || victim.BotDodgeRollTimer > 0 || victim.SpurtDashTimer > 0) return;
    // Tested against the raw damage of the hit, before bonuses and shield. The chance is drawn
    // last, only when a dodge is possible at all.
    if (damage < kMinDamageToDodge || !_state.Random.chance(kDodgeChance)) return;

    const eng::Object& root = *victim.Root;
    const bool left = victim.StrafeSign < 0;
    victim.BotDodgeRollCd = _state.Random.range(5.8f, 8.0f);
    victim.BotDodgeRollTimer = 0.34f;
    // Sideways with a quarter step back, to the side that StrafeSign already favours.
    victim.BotDodgeRollDir =
        eng::normalizeSafe((left ? -root.right() : root.right()) - 0.25f * root.forward());
    _effects.Actions().Perform(victim, left ? VisibleAction::kRollLeft : VisibleAction::kRollRight);
}

// The bonuses multiply and are rounded one after the other: 100 on a weakened victim is 125, and
// with a poison bonus of 0.04 it becomes 130.
int ActorDamage::WithLocalBonuses(const BotActor& victim, int damage) const {
    if (victim.WeakenedTimer > kConditionActiveAbove) damage = std::max(1, Scaled(damage, kWeakenedFactor));
    if (victim.PoisonTimer <= kConditionActiveAbove) return damage;
    const int deepWound = LearnedSpecialSkillLevel(*_state.Setup, kSkillDeepWound);
    return deepWound > 0 ? std::max(1, Scaled(damage, 1 + AtLevel(kDeepWoundPoisonBonus, deepWound)))
                         : damage;
}

int ActorDamage::WithZombieBonuses(const BotActor& victim, int damage) const {
    if (_state.Setup->SelectedGameMode != GameMode::Zombie || !victim.IsMutant) return damage;
    const ZombieGoal& zombies = _state.Goals->Zombies;
    const float morale =
        1 + 0.12f * static_cast<float>(std::clamp(zombies.ZombieSurvivorMoraleStacks, 0, 10));
    // A zombie hero with 5 morale stacks deals 1.85 * 1.6 = 2.96 times the damage, so 100 becomes
    // 296. Stacks beyond 10 add nothing.
    return Scaled(damage, (zombies.IsLocalPlayerZombieHero ? 1.85f : 1.0f) * morale);
}

void ActorDamage::ShowLocalHit(const BotActor& victim, const ActorHit& hit, int damage, bool shieldHit) {
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayHit(hit.Crit, shieldHit);
    _state.Events->OnHitTarget.raise(damage, hit.Crit);

    const float height = (hit.IsHeadshot ? 0.9f : 0.65f) * victim.HitHeight;
    // Used only when the hit brings no position of its own; without a model the number appears at
    // the origin.
    const glm::vec3 onBody = victim.Root ? victim.Root->position() + eng::kUp * height : eng::kZero;
    _state.Events->OnDamageDealt3D.raise(hit.HitWorldPos.value_or(onBody), std::max(1, damage), hit.Crit,
                                         hit.IsHeadshot);
}

void ActorDamage::MarkWeakPoint(BotActor& victim) {
    if (_state.Setup->SelectedOccupation != Occupation::Guardian || !victim.Root ||
        LearnedSkillLevel(kSkillVitals) < 1)
        return;
    // Goes by the weapon in the player's hands now, not by the one named in the hit.
    const WeaponClass weaponClass = _state.Loadout->ActiveWeapon().WeaponClass;
    if (weaponClass != WeaponClass::Smg && weaponClass != WeaponClass::Pistol) return;
    victim.WeakenedTimer = kWeakenedSeconds;
    // Only the visual effect is rationed; the weakening above is renewed by each such hit.
    if (TakeVitalsEffectTurn(0.35)) {
        _effects.Fx().AttachTimedPcBuffVfx(victim.Root, kWeakenedVfx, kWeakenedSeconds, 1, eng::kUp * 0.85f);
    }
}

void ActorDamage::SiphonFromPuppet(const BotActor& victim, int damage) {
    if (victim.PuppetTimer <= 0 || _state.Setup->SelectedOccupation != Occupation::Chemist) return;
    if (damage < 1 || !_state.Vitals->PlayerAlive) return;
    const float ratio = AtLevel(kSiphonRatio, LearnedSkillLevel(kSkillLifeSteal));
    // At least 8 goes into the healing: a ratio of 0.1 on 50 damage would give 5, so 8 is used.
    _state.Vitals->Heal(_state.Status->Conducted(std::max(ratio * static_cast<float>(damage), 8.0f)));
    if (victim.Root && TakeVitalsEffectTurn(0.25))
        _effects.Siphon().SpawnBloodSiphonBeam(victim.Root->position() + eng::kUp * 0.9f);
}

// Each mark keeps the larger of its old and new value, so a hit never shortens or weakens one that
// is running.
void ActorDamage::ApplySkillMarks(BotActor& victim) const {
    if (const int scout = LearnedSpecialSkillLevel(*_state.Setup, kSkillScout); scout > 0) {
        victim.ScoutMarkedTimer = std::max(victim.ScoutMarkedTimer, AtLevel(kScoutMarkSeconds, scout));
        victim.RadarFireTimer = std::max(victim.RadarFireTimer, AtLevel(kScoutMarkSeconds, scout));
    }
    if (const int wound = LearnedSpecialSkillLevel(*_state.Setup, kSkillDeepWound); wound > 0) {
        victim.DeepWoundTimer = std::max(victim.DeepWoundTimer, AtLevel(kDeepWoundSeconds, wound));
        victim.DeepWoundHealReduceRatio =
            std::max(victim.DeepWoundHealReduceRatio, AtLevel(kDeepWoundHealReduction, wound));
    }
}

// The weak point effect and the siphon beam share this one time stamp, so either can hold back the
// other. A refused turn leaves the stamp alone, and the wait doesn't grow with further hits.
bool ActorDamage::TakeVitalsEffectTurn(double minInterval) {
    const double now = eng::realSeconds();
    if (now - _state.Status->LastVitalsVfxTime < minInterval) return false;
    _state.Status->LastVitalsVfxTime = now;
    return true;
}

// True for an actor whose state is decided on another client: a remote player, or a synced bot
// while this client is not the authority. Outside a shared room nothing is a replica.
bool ActorDamage::IsReplica(const BotActor& actor) const {
    return IsSharedRoom(_state) &&
           (actor.IsRemoteOnlinePlayer || (actor.SyncedNpcId >= 0 && !IsRoomAuthority(_state)));
}

// True means that the host decides over this bot, whether or not a message was sent. Remote
// players are left to ReportHitOnRemotePlayer.
bool ActorDamage::ReportHitToHost(const BotActor& victim, const ActorHit& hit, int damage) {
    if (victim.IsRemoteOnlinePlayer || !IsReplica(victim)) return false;
    // Another member's trap or shot is his to report, and must not kill the bot on this client alone.
    if (!hit.FromLocalPlayer) return true;
    _state.Outside->Room->SendRoomNpcHit({.npcIndex = victim.SyncedNpcId,
                                          .damage = damage,
                                          .partIdx = static_cast<int>(BossPart::None),
                                          .isCrit = hit.Crit,
                                          .isHeadshot = hit.IsHeadshot,
                                          .weaponRes = std::string(WeaponOfHit(_state, hit))});
    return true;
}

bool ActorDamage::ReportHitOnRemotePlayer(const BotActor& victim, const ActorHit& hit, int damage) {
    // Without a connected room the result is false, and the hit is then settled here like one on a
    // bot.
    BattleRoom* room = victim.IsRemoteOnlinePlayer ? ConnectedRoom(_state) : nullptr;
    if (!room) return false;
    RoomCombatHit report{.targetSlot = victim.RemoteOnlineSlotId,
                         .damage = damage,
                         .isCrit = hit.Crit,
                         .isHeadshot = hit.IsHeadshot,
                         .toxin = hit.Toxin};
    if (hit.FromLocalPlayer) {
        report.weaponRes = WeaponOfHit(_state, hit);
        room->SendRoomCombatHit(report);
    } else if (room->IsLocalPlayerAuthoritativeRoomHost()) {
        // A hit that names no team is taken to come from the side opposing the victim.
        const BattleTeam oppositeSide = victim.IsAlly() ? BattleTeam::Opponents : BattleTeam::Local;
        const BattleTeam side = hit.AttackerTeam.value_or(oppositeSide);
        report.weaponRes = hit.WeaponRes.empty() ? "smg_01" : hit.WeaponRes;
        room->SendRoomBotCombatHit(report, hit.AttackerName.empty() ? "Chiến Binh Bot" : hit.AttackerName,
                                   IsBossMode(*_state.Setup) ? RoomTeam::Red : RoomTeamOfSide(_state, side));
    }
    return true;
}

// Every change of health in ApplyBotDamage goes through here, so that the overhead bar and the
// boss bar follow it.
void ActorDamage::SetHealth(BotActor& victim, float hp) {
    victim.Hp = hp;
    RefreshOverheadBar(victim);
    // A late hit on the corpse of the last stage must not empty the bar of the next one.
    if (victim.IsBoss && victim.Alive)
        _state.Goals->Boss.ActiveBossHpRatio = eng::clamp01(hp / std::max(victim.MaxHp, 1.0f));
}

} // namespace lumivex
