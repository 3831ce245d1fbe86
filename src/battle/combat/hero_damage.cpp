/*
 * Carries a hit on the local hero from the first checks to his death. The damage passes through
 * stance, Gunner skills, iron wall, badge and gems, then the shield, and what is left comes off
 * `PlayerHp`. The order matters, because stored transfer damage and the shield count what the
 * earlier steps left over. Death by a hit and death outside the arena share their bookkeeping and
 * clean-up, but differ in score, feed line and whether a corpse is shown.
 */
#include "battle/combat/hero_damage.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/treasure_carry.h"
#include "battle/actors/wing_switch.h"
#include "battle/combat/kill_credit.h"
#include "battle/combat/match_end.h"
#include "battle/combat/shield_break.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/weapon_titles.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/match_claims.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kTenacityReduction{0.03f, 0.04f, 0.05f, 0.07f, 0.09f};
constexpr float kRaisedShieldFactor = 0.55f, kHeldShieldFactor = 0.65f;
constexpr float kMinEquipmentFactor = 0.75f;
constexpr float kMaxStoredTransfer = 550;
constexpr float kCounterReconHpFraction = 0.75f, kCriticalHpFraction = 0.3f;
constexpr float kWoundSeconds = 6, kRespawnSeconds = 3, kCorpseSeconds = 1.55f;

bool HoldsShield(const HeroLoadout& loadout) {
    return loadout.ActiveWeapon().WeaponClass == WeaponClass::Shield;
}

} // namespace

void HeroDamage::ApplyDamageToPlayer(int dmg, std::string_view attacker, std::string_view killIcon,
                                     std::optional<glm::vec3> attackerWorldPos, const ActorRef& attackerBot) {
    HeroVitals& vitals = *_state.Vitals;
    if (!vitals.PlayerAlive || _state.Match->IsMatchEnded) return;
    if (_state.Motion->RollTimer > 0 || vitals.PlayerSpawnProtection > 0) return;
    // Stays empty when no actor has that name, so listeners of the directional event must cope
    // with a hit from nowhere.
    if (!attackerWorldPos) attackerWorldPos = PositionOfActorNamed(attacker);
    vitals.LastIncomingHitWorldPos = attackerWorldPos;

    // Kept as a float through the whole chain, so that small reductions aren't lost to rounding
    // between the steps.
    float damage = AfterStance(static_cast<float>(dmg));
    damage = AfterGunnerSkills(damage);
    damage = AfterIronWall(damage);
    damage = AfterEquipment(damage);
    damage = AfterShield(damage);
    vitals.PlayerHp = std::max(0.0f, vitals.PlayerHp - damage);
    // Counts what got past the shield: a hit that the shield swallows whole leaves the hero in
    // stealth.
    if (damage > 0.5f) _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    TriggerLowHealthPassives();

    _state.Events->OnPlayerDamaged.raise();
    _state.Events->OnPlayerDamagedDirectional.raise(attackerWorldPos);
    // The damage events above go out for a deadly hit too; everything below is for a death only.
    if (vitals.PlayerHp > 0) return;
    CreditBotKill(attackerBot);
    // The reference may be empty or its bot gone. Then no bot is named to the room, but the hero
    // still dies.
    if (const auto bot = attackerBot.lock()) NameKillerToOthers(*bot);
    if (killIcon == kKillIconFall) TellFallToOthers(RoomCombatHit::kHardLanding);
    Die(std::string(attacker), std::string(killIcon));
}

/// The host's own bots hurt him without a message, and a death alone doesn't tell the others who it was.
void HeroDamage::NameKillerToOthers(const BotActor& bot) const {
    BattleRoom* room = IsSharedRoom(_state) ? _state.Outside->Room : nullptr;
    // Another player's actor isn't a bot of this client, so it is not reported as one.
    if (!room || bot.IsRemoteOnlinePlayer) return;
    room->SendRoomBotCombatHit(
        {.targetSlot = room->LocalRoomSlotId(), .damage = 1, .weaponRes = bot.WeaponModelId}, bot.Name,
        RoomTeamOfSide(_state, bot.Team));
}

void HeroDamage::TellFallToOthers(const char* fall) const {
    if (!IsSharedRoom(_state)) return;
    BattleRoom& room = *_state.Outside->Room;
    room.SendRoomCombatHit({.targetSlot = room.LocalRoomSlotId(), .damage = 1, .weaponRes = fall});
}

// Ignores case and takes the first match in list order, so of several bots with one name it may
// not give the one that fired. Pass a position where it is known.
std::optional<glm::vec3> HeroDamage::PositionOfActorNamed(std::string_view name) const {
    if (name.empty()) return std::nullopt;
    for (const BotActor& actor : *_state.Actors) {
        if (actor.Root && eng::equalCaseless(actor.Name, name)) return actor.Root->position();
    }
    return std::nullopt;
}

float HeroDamage::AfterStance(float damage) const {
    // Raising the shield replaces the factor for holding it; the two never multiply. A hit of 100
    // leaves 55 behind a raised shield and 65 behind one that is merely held.
    if (_uses.View.Sights().ScopeOverlayMode() == WeaponScopeOverlayMode::ShieldGuard)
        return damage * kRaisedShieldFactor;
    return HoldsShield(*_state.Loadout) ? damage * kHeldShieldFactor : damage;
}

// Transfer only records the hit, while tenacity lowers it. The store therefore grows by the damage
// after stance, before tenacity, iron wall, equipment and shield take their part.
float HeroDamage::AfterGunnerSkills(float damage) {
    if (_state.Setup->SelectedOccupation != Occupation::Gunner) return damage;
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    float& stored = _state.Status->StoredTransferDmg;
    // A full store skips this block, so the ready effect and sound come once per filling. With 500
    // stored, a hit of 80 stops at 550 and sets them off; the next hit doesn't.
    if (LearnedSkillLevel(kSkillTransfer) > 0 && stored < kMaxStoredTransfer) {
        stored = std::min(stored + damage, kMaxStoredTransfer);
        if (stored >= kMaxStoredTransfer) {
            _uses.Effects.Fx().AttachTimedPcBuffVfx(_state.Body->PlayerGo, kTransferStoredVfx, 25, 1,
                                                    eng::kUp * 0.78f);
            if (sound) sound->PlayTransferReady();
        }
    }
    const int tenacity = LearnedSkillLevel(kSkillTenacity);
    if (tenacity <= 0) return damage;
    if (sound) sound->PlayTenacityHitMitigated();
    return damage * (1 - AtLevel(kTenacityReduction, tenacity));
}

float HeroDamage::AfterIronWall(float damage) {
    const int level = EquippedBossSkillLevel(kBossSkillIronWall);
    // Looks at the health before this hit. A hero with 310 of 1000 takes the blow unreduced even
    // if it brings him below 300; only the next one is softened.
    if (level <= 0 || _state.Vitals->PlayerHp > kCriticalHpFraction * _state.Vitals->PlayerMaxHp)
        return damage;
    // The flag makes the first softened hit switch the aura off, and later ones leave it alone.
    if (!_state.Status->IronWallVfxBrokenByHit) {
        _state.Status->IronWallVfxBrokenByHit = true;
        _uses.Effects.Aura().UpdatePlayerBossSkillProcVfx(false, kBossSkillIronWall);
    }
    // Level 1 lets 75 % through and level 4 lets 60 % through; from level 6 on the floor of 50 %
    // holds.
    return damage * std::max(0.5f, 0.8f - 0.05f * static_cast<float>(level));
}

float HeroDamage::AfterEquipment(float damage) const {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return damage;
    // Badge and gems each have their own floor of 0.75. A badge defence of 0.4 counts as 0.25, and
    // with gems at their limit too, 56.25 % of the damage remains.
    damage *= std::max(kMinEquipmentFactor, 1 - GetBadgeStatBonuses(systems->EquippedBadgeRes).Defence);
    const GemBonuses gems = systems->Gems().GetCardGemStatBonuses(SelectedCardSid(*_state.Setup));
    return damage * std::max(kMinEquipmentFactor, 1 - gems.Defence);
}

float HeroDamage::AfterShield(float damage) {
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    float& shield = _state.Vitals->PlayerShield;
    // The clang also belongs to a shield weapon in the hands, even when no shield points are left
    // to absorb anything.
    if (sound && (shield > 0 || HoldsShield(*_state.Loadout))) sound->PlayHit(false, true);
    if (shield <= 0) return damage;

    // With 30 shield points, a hit of 50 empties the shield and passes 20 on to the health. The
    // absorbed part is kept in a local because `EndPlayerShield` sets the shield to zero.
    const float absorbed = std::min(shield, damage);
    shield -= absorbed;
    // A remnant of 0.1 or less counts as broken. If the barrier is armed it explodes right here,
    // before the hero's health has been lowered.
    if (shield <= 0.1f) _uses.Barrier.EndPlayerShield();
    return damage - absorbed;
}

// Runs after the health is lowered, on hits the hero survives. With 1000 maximum health, counter
// recon is tried at 750 or less, and at 300 or less the wound is begun as well.
void HeroDamage::TriggerLowHealthPassives() {
    const HeroVitals& vitals = *_state.Vitals;
    if (vitals.PlayerHp <= 0) return;
    if (vitals.PlayerHp <= kCounterReconHpFraction * vitals.PlayerMaxHp)
        _uses.Actors.Buffs().TryProcPassiveCounterRecon();
    if (vitals.PlayerHp <= kCriticalHpFraction * vitals.PlayerMaxHp)
        _uses.Actors.Buffs().BeginWound(kWoundSeconds);
}

void HeroDamage::Die(const std::string& attacker, const std::string& killIcon) {
    MatchProgress& match = *_state.Match;
    const bool teamBattle = _state.Setup->SelectedGameMode == GameMode::TeamBattle;
    // `KillCredit` compares this name with its next victims to recognise a revenge.
    match.LastKillerBotName = attacker;
    CountDeath(_state.Body->Position());
    // With a connected room this client leaves the red score alone; offline it has to count the
    // point itself.
    if (teamBattle && !ConnectedRoom(_state)) ++match.ScoreRed;
    EndEverythingRunning();
    ShowDeath(killIcon);
    _state.Events->OnKillFeed.raise(attacker, LocalPlayerName(), BattleTeam::Opponents, killIcon);
    // Checked after the clean-up and the feed line, so the last death is fully recorded before the
    // match is closed as a loss.
    if (teamBattle && match.ScoreRed >= ScoreToWin(GameMode::TeamBattle)) _uses.End.FinishMatch(false);
}

// Skips the damage chain, so neither a roll, spawn protection nor the shield helps. The last
// killer's name is left as it was, and a revenge on him stays possible.
void HeroDamage::KillPlayerOutOfBounds() {
    if (!_state.Vitals->PlayerAlive || _state.Match->IsMatchEnded) return;
    _state.Motion->WasAirborneForFall = false;
    TellFallToOthers(RoomCombatHit::kFallOffMap);
    // The hero's own position is outside the arena, so a carried treasure is dropped at the last
    // safe spot instead.
    CountDeath(_state.Motion->LastSafePlayerPos);
    _state.Events->OnPlayerDamaged.raise();
    EndEverythingRunning();
    HideHero();
    // The feed normally takes killer, then victim. Here the hero stands in the first place and the
    // text for the fall in the second.
    _state.Events->OnKillFeed.raise(LocalPlayerName(), "Rơi Khỏi Bản Đồ", BattleTeam::Opponents,
                                    std::string(kKillIconFall));
}

// Bookkeeping common to both deaths. The caller chooses where a treasure lands, since the hero's
// position is not usable after a fall off the map.
void HeroDamage::CountDeath(const glm::vec3& treasureDropPos) {
    HeroVitals& vitals = *_state.Vitals;
    vitals.PlayerHp = 0;
    vitals.PlayerAlive = false;
    vitals.IsOutOfBoundsWarning = false;
    vitals.RespawnTimer = kRespawnSeconds;
    _state.Match->KillStreak = 0;
    ++_state.Match->Deaths;
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayPlayerDead();
    if (_state.Goals->Treasure.PlayerCarryingTreasure)
        _uses.Actors.Carry().DropTreasureFromPlayer(treasureDropPos);
}

void HeroDamage::EndEverythingRunning() {
    const WingState& wing = _state.Motion->Wing;
    // Wings that were used but haven't touched ground since still need ending, even if the flight
    // itself is over.
    if (wing.IsWingFlying || wing.WingUsedSinceLastGrounded)
        _uses.Actors.Wings().EndAuthenticPcWingFlight(true);
    _uses.Actors.Buffs().EndAllOnDeath();

    // Trigger and camera memory of this life must not carry over into the next one.
    _state.Loadout->FireWasHeldPrev = false;
    _state.Aim->LastCamAimMode = CameraAimMode::None;
    // Reads the default from a fresh `HeroAim`, so the reset follows if that default changes.
    _state.Aim->SavedScopeConvergeDist = HeroAim{}.SavedScopeConvergeDist;
    _uses.View.Sights().CancelAim();
}

void HeroDamage::ShowDeath(std::string_view killIcon) {
    const HeroBody& body = *_state.Body;
    if (!body.PlayerGo || !body.PlayerAnimator ||
        !body.PlayerAnimator->PlayLxChibiDeathClip(killIcon, false, _state.Match->Deaths)) {
        HideHero();
        return;
    }
    // Shorter than the 3 seconds that `CountDeath` put on the respawn timer.
    _state.Vitals->PlayerDeathVisualTimer = kCorpseSeconds;
    _uses.Effects.Fx().SpawnAuthenticPcVfx(kRollSmokeVfx, body.Position() + eng::kUp * 0.25f,
                                           {.Rotation = body.PlayerGo->rotation(), .Scale = 0.75f});
}

void HeroDamage::HideHero() {
    _state.Vitals->PlayerDeathVisualTimer = 0;
    if (_state.Body->PlayerGo) _state.Body->PlayerGo->setActive(false);
}

} // namespace lumivex
