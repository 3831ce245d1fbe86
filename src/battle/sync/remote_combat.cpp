/*
 * Applies to the battle on this client what the room reports about hits, kills, ally buffs and
 * pushes. A damage message first updates the remote attacker and victim, then either announces a
 * kill or, when the local hero is the target, sends the damage through his resistance and the
 * hero's damage code. Buffs and pushes act on the local hero alone, while he is in play and after
 * sender, numbers and the sender's allowance have been checked. The class holds just references,
 * so what has to last between messages lives in the battle state and the facades.
 */
#include "battle/sync/remote_combat.h"

#include "battle/actors/actor_life.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/remote_players.h"
#include "battle/actors/treasure_carry.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/combat/hero_damage.h"
#include "battle/combat/kill_credit.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/sync/room_rules.h"
#include "content/weapon_class.h"
#include "engine/geometry.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_host.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

namespace lumivex {

namespace {

/// Several times the strongest shockwave's; more would throw the hero out of the arena.
constexpr float kMaxKnockbackLift = 14.5f;

// The slot number stands in for a missing name: an empty name in slot 3 reads "Chiến Binh #3".
std::string NameOrSlot(const std::string& name, int slotId) {
    return name.empty() ? eng::format("Chiến Binh #{0}", slotId) : name;
}

/// Empty for a skill that doesn't heal.
std::string_view HealEffectOf(int skillId) {
    // Heal also uses this as its filter: a skill without a case here gives no health and shows no
    // effect.
    switch (skillId) {
    case kSkillCure:
        return kHealVfx;
    case kSkillHealingBeacon:
        return kHealCrossVfx;
    case kSkillConduction:
        return kConductionHealVfx;
    case kSkillRegenerationField:
        return kRegenerationVfx;
    default:
        return {};
    }
}

} // namespace

// The handlers dereference PlayerGo right after this check, so being alive isn't enough.
bool RemoteCombat::IsHeroInPlay() const { return _state.Vitals->PlayerAlive && _state.Body->PlayerGo; }

void RemoteCombat::HandleRemoteCombatDamagePacket(const RoomCombatDamage& hit) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room) return;
    // The scores come before the slots are looked up, so they count even if neither player has an
    // actor here.
    if (_state.Setup->SelectedGameMode == GameMode::TeamBattle)
        RaiseScoresFromRoom(_state, hit.scoreBlue, hit.scoreRed);

    // Either lookup may come back null, for instance when the local hero is involved or a bot
    // attacked, so each use below checks.
    BotActor* attacker = _state.Actors->FindRemotePlayer(hit.attackerSlot);
    BotActor* victim = _state.Actors->FindRemotePlayer(hit.targetSlot);
    if (hit.killed && attacker) ++attacker->Kills;
    if (victim) {
        const float maxHp = std::nearbyint(std::max(victim->MaxHp, kMinRemoteMaxHp));
        // The message carries the health that is left, not a difference. With a maximum of 812.4
        // the cap is 812, so a reported 900 becomes 812 and a negative value 0.
        victim->Hp = std::clamp(static_cast<float>(hit.newHp), 0.0f, maxHp);
        RefreshOverheadBar(*victim);
        if (hit.killed) Kill(*victim, hit);
    }

    const int localSlot = room->LocalRoomSlotId();
    if (hit.targetSlot != localSlot) {
        if (hit.killed) AnnounceKill(hit, victim, localSlot);
        return;
    }
    // A dead hero takes no further damage, but the score and the attacker's kill have been counted
    // above.
    if (!IsHeroInPlay()) return;
    // A reported 0 enters as 1 point. Resistance may still bring it below 1, and then the hit is
    // dropped.
    const int damage = _combat.HeroConditions().AfterPoisonResistance(std::max(hit.damage, 1), hit.toxin);
    if (damage < 1) return;
    const eng::Object& hero = *_state.Body->PlayerGo;
    // Bots have no slot of their own, so a slot of 0 or less is resolved by the reported name. For
    // a player the reference stays empty.
    const ActorRef bot =
        hit.attackerSlot <= 0 ? FindReportedBot(_state, hit.attackerName, &hero) : ActorRef();
    if (const auto found = bot.lock()) attacker = found.get();
    // With no attacker to be found, the hit comes from a point 4 units in front of the hero, so
    // the damage still has an origin.
    _combat.ToHero().ApplyDamageToPlayer(
        damage, hit.attackerName.empty() ? "Đối Thủ Online" : hit.attackerName,
        KillIconOfRemoteWeapon(hit.weaponRes),
        attacker && attacker->Root ? attacker->Root->position() : hero.position() + hero.forward() * 4.0f,
        bot);
}

// The death is counted before the Alive check, while the rest runs once for each life.
void RemoteCombat::Kill(BotActor& victim, const RoomCombatDamage& hit) {
    ++victim.Deaths;
    if (!victim.Alive) return;
    victim.Alive = false;
    // Frames sent before the death may still report him alive, and RemoteMotion revives a dead
    // actor on a frame that it believes.
    _actors.Peers().DistrustFramesInFlight(victim.RemoteOnlineSlotId);
    _actors.Carry().DropTreasureIfCarriedBy(victim);
    _actors.Life().CleanupBotEffectsOnDeath(victim);
    eng::Object* root = victim.Root;
    // An actor without a body is already dead in the state by now; what follows is just for show.
    if (!root) return;

    const std::string_view weapon = hit.weaponRes.empty() ? weapon_class::kSmg : hit.weaponRes;
    const bool falls = victim.Animator && victim.Animator->PlayLxChibiDeathClip(
                                              weapon, false, _state.Match->Kills + victim.Deaths);
    // With a death clip the body stays for the length of the timer. Without one it is hidden at
    // once, and the smoke is skipped.
    victim.DeathVisualTimer = falls ? kRemoteCorpseSeconds : 0;
    if (!falls) {
        root->setActive(false);
        return;
    }
    SetOverheadBarShown(victim, false);
    // A refusal costs no more than the smoke, because the state has changed above.
    if (!_actors.Peers().Allowance().Take(PeerActivity::Death, victim.RemoteOnlineSlotId)) return;
    _effects.Fx().SpawnAuthenticPcVfx(kRollSmokeVfx, root->position() + eng::kUp * 0.25f,
                                      {.Rotation = root->rotation(), .Scale = 0.72f});
}

// Runs for victims other than the local hero. Somebody else's kill may earn an assist and goes to
// the kill feed, while the local player's own goes through CreditLocalKill.
void RemoteCombat::AnnounceKill(const RoomCombatDamage& hit, const BotActor* victim, int localSlot) {
    if (hit.attackerSlot != localSlot) {
        if (victim) _combat.Credit().CreditAssistIfEarned(*victim);
        if (hit.attackerSlot <= 0)
            CreditBotKill(FindReportedBot(_state, hit.attackerName, victim ? victim->Root.get() : nullptr));
        // The killer's side is derived from the victim's: a dead ally means the opponents scored.
        // An unknown victim counts as a kill by the local side.
        _state.Events->OnKillFeed.raise(
            NameOrSlot(hit.attackerName, hit.attackerSlot), NameOrSlot(hit.targetName, hit.targetSlot),
            victim && victim->IsAlly() ? BattleTeam::Opponents : BattleTeam::Local,
            KillIconOfRemoteWeapon(hit.weaponRes));
        return;
    }
    KillCredit& credit = _combat.Credit();
    // The victim's name comes from the message, then from the actor, then from the slot. The
    // reported weapon goes before the active one, which may have changed since the shot.
    credit.CreditLocalKill(
        {.KillerName = LocalPlayerName(),
         .VictimName =
             NameOrSlot(hit.targetName.empty() && victim ? victim->Name : hit.targetName, hit.targetSlot),
         .WeaponIconPath = eng::blank(hit.weaponRes) ? std::string(credit.ActiveWeaponKillIcon())
                                                     : KillIconOfRemoteWeapon(hit.weaponRes),
         .IsHeadshot = hit.isHeadshot});
}

void RemoteCombat::HandleRemoteAllySkillBuff(const RoomAllyBuff& buff) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room || !IsHeroInPlay() || !IsUsablePeerValue(buff.duration)) return;
    const CloudRoomMemberDto* sender = FindRoomMember(*room, buff.attackerSlot);
    // The host also tells what the bots do for either side.
    if (!sender || (sender->slotId != HostSlotOf(*room) &&
                    SideOfMember(_state, sender->slotId, sender->team) != BattleTeam::Local))
        return;
    // Taken after the checks, so a message refused above uses up nothing.
    if (!_actors.Peers().Allowance().Take(PeerActivity::Buff, buff.attackerSlot)) return;

    // Half a second or less counts as not given: 0 becomes the usual 5 or 12 seconds, while 3
    // stays 3.
    const auto duration = [&](float usual) { return buff.duration > 0.5f ? buff.duration : usual; };
    if (buff.skillId == kSkillGallop) {
        _actors.Buffs().BeginSpeedBoost(duration(5));
    } else if (buff.skillId == kSkillShield || buff.skillId == kSkillBarrier) {
        const float seconds = duration(12);
        // Allies' shields don't add up.
        const float points = static_cast<float>(std::max(buff.value, 100));
        // Tops the shield up to the buff's points: a hero with 300 gets 200 from a buff of 500,
        // and one with 600 gets 0. A value of 40 counts as 100.
        _actors.Buffs().AddShield(std::max(points - _state.Vitals->PlayerShield, 0.0f), seconds, points);
        _effects.Actions().ShowBuff(_state.Body->PlayerGo, VisibleBuff::Shield, seconds);
    } else {
        Heal(buff);
    }
}

void RemoteCombat::Heal(const RoomAllyBuff& buff) {
    const std::string_view effect = HealEffectOf(buff.skillId);
    if (effect.empty()) return;
    HeroStatus& status = *_state.Status;
    HeroVitals& vitals = *_state.Vitals;
    const bool wounded = status.PlayerWoundTimer > kConditionActiveAbove;
    // A wound takes away 30 percent: 200 points after conduction heal 140.
    const float heal = status.Conducted(static_cast<float>(std::max(buff.value, 0))) * (wounded ? 0.7f : 1);
    if (heal > 0.5f) {
        vitals.Heal(heal);
        // Checked after the healing. With a maximum of 1000 the flag is cleared above 320 health.
        if (vitals.PlayerHp > 0.32f * vitals.PlayerMaxHp) status.IronWallVfxBrokenByHit = false;
    }
    ShowEffectOn(_effects, *_state.Body->PlayerGo, effect, 0.92f, 0.15f);
}

void RemoteCombat::HandleRemotePlayerKnockback(const RoomKnockback& knockback) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room || !IsHeroInPlay() || _state.Vitals->PlayerSpawnProtection > 0) return;
    if (knockback.targetSlot != room->LocalRoomSlotId() || !FindRoomMember(*room, knockback.attackerSlot))
        return;
    // These numbers go into the hero's velocity, so one unusable value discards the whole push.
    if (!IsUsablePeerValue(knockback.dir) || !IsUsablePeerValue(knockback.force) ||
        !IsUsablePeerValue(knockback.lift))
        return;
    // More would keep the hero in the air.
    if (!_actors.Peers().Allowance().Take(PeerActivity::Knockback, knockback.attackerSlot)) return;

    eng::Object& hero = *_state.Body->PlayerGo;
    // Height comes from the lift alone. A direction that points straight up has nothing left after
    // flattening, so the hero is pushed backwards instead.
    glm::vec3 direction = eng::normalizeSafe(eng::flat(knockback.dir));
    if (eng::lengthSquared(direction) < 0.0001f) direction = -hero.forward();
    const float fraction = ShockwaveFraction(_state.Loadout->ActiveWeapon().ModelId);
    HeroMotion& motion = *_state.Motion;
    // The active weapon's fraction scales both parts. At 0.5, a force of 10 pushes with 3.9, and a
    // lift of 20 is capped to 14.5 and gives 7.25.
    AddKnockback(motion.BlastKnockbackVel, direction * (knockback.force * 0.78f * fraction));
    // Takes the larger speed instead of the sum, so repeated pushes don't pile up and a faster
    // rise is kept.
    motion.VerticalVel = std::max(motion.VerticalVel, fraction * std::min(knockback.lift, kMaxKnockbackLift));
    if (knockback.skillId == kSkillShockwave) ShowShockwaveHit(_effects, hero);
}

} // namespace lumivex
