/*
 * Starts, refreshes and ends the temporary states of the local hero by writing timers and values
 * into the shared battle state and showing or removing the matching effects. Several starting
 * functions keep the longer time, so a short second buff can't cut a running one short; others
 * replace what was there. Health lent by overdrive is recorded, and a restart, a normal end and a
 * death all give it back through one helper, so the maximum can't creep upwards. Passive skills
 * look up their level when they are triggered or asked about, and keep their own cooldowns in the
 * same status.
 */
#include "battle/actors/hero_buffs.h"

#include "battle/actors/hero_health.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/view/scope.h"
#include "content/occupation.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace lumivex {

namespace {

// Read by skill level. The hidden time and the cooldown start at the same moment, so at level 1
// the hero is hidden for 3 of the 30 seconds between two uses, at level 5 for 10 of 25.
constexpr LevelTable<float> kCounterReconSeconds{3, 4, 5, 6, 10};
constexpr LevelTable<float> kCounterReconCooldown{30, 29, 28, 27, 25};
// Multiplies the normal reveal time of a shot: 2.6 s become 1.69 s at level 1 and 0 at level 5.
constexpr LevelTable<float> kFireRevealFactor{0.65f, 0.5f, 0.35f, 0.18f, 0};
constexpr LevelTable<float> kBattleRefreshCut{0.05f, 0.10f, 0.15f, 0.20f, 0.25f};

// What has to be cleared to end one condition. The table below is indexed by the enum's number, so
// a new condition needs its record at the matching place; the reset loop then covers it too.
struct ConditionRecord {
    float HeroStatus::*Timer;
    // Null for a condition that deals no damage over time.
    DamageOverTime HeroStatus::*Ticks;
    std::string_view Effect;
};
/// By `HeroCondition`.
constexpr ConditionRecord kConditions[] = {
    {&HeroStatus::PlayerPoisonTimer, &HeroStatus::Poison, kPoisonVfx},
    {&HeroStatus::PlayerBurnTimer, &HeroStatus::Burn, kBurnVfx},
    {&HeroStatus::PlayerSlowTimer, nullptr, {}},
    {&HeroStatus::PlayerWoundTimer, nullptr, {}},
    {&HeroStatus::PlayerConcussBlindTimer, nullptr, kConcussHeadVfx},
    {&HeroStatus::PlayerMagneticSlowTimer, nullptr, kSlowVfx},
};

} // namespace

void HeroBuffs::BeginStealth(float seconds) {
    float& timer = _state.Status->StealthTimer;
    timer = std::max(timer, seconds);
    _effects.Fx().PurgeAllTimedBuffVfxForHost(_state.Body->PlayerGo);
    // Effects that a scope hides would escape the stealth look and come back on unscoping. The camera hides
    // the hero again before the frame is drawn.
    _sights.SetPlayerScopeHidden(false);
    _effects.Stealth().SetPlayerStealthVisual(true, true);
    // The result is ignored on purpose of the call order: stealth has already begun, whether or
    // not the passive skill is ready.
    TryProcPassiveCounterRecon();
}

// A weaker shield replaces a stronger one as well: with 300 points left, a new shield of 100
// leaves 100. Both values are set, so the new shield starts full.
void HeroBuffs::BeginShield(float points, float seconds) {
    _state.Vitals->PlayerShield = _state.Vitals->PlayerMaxShield = points;
    _state.Status->ShieldTimer = seconds;
}

void HeroBuffs::AddShield(float points, float seconds, float limit) {
    HeroVitals& vitals = *_state.Vitals;
    float& timer = _state.Status->ShieldTimer;
    // The cap comes from the old maximum, so this line must precede the next. With 50 of 200
    // points left and 300 added, a limit of 150 gives 200, while a limit of 400 gives 350 and
    // raises the maximum to 350.
    vitals.PlayerShield = std::min(std::max(vitals.PlayerMaxShield, limit), vitals.PlayerShield + points);
    vitals.PlayerMaxShield = std::max(vitals.PlayerMaxShield, vitals.PlayerShield);
    timer = std::max(timer, seconds);
}

void HeroBuffs::BeginSpeedBoost(float seconds) {
    float& timer = _state.Status->SpeedBoostTimer;
    timer = std::max(timer, seconds);
    // Shows the merged timer, not the argument: with 8 s left, a new boost of 5 s is shown with 8.
    _effects.Actions().ShowBuff(_state.Body->PlayerGo, VisibleBuff::Speed, timer);
}

// Time and bonus are replaced together, even by a shorter or weaker conduction, so the bonus in
// force is the one that the last call brought.
void HeroBuffs::BeginConduction(float seconds, float extraHeal) {
    _state.Status->ConductionTimer = seconds;
    _state.Status->ConductionRecvBonus = extraHeal;
    _effects.Actions().ShowBuff(_state.Body->PlayerGo, VisibleBuff::Conduction, seconds);
}

void HeroBuffs::BeginDamageCore(float seconds) {
    float& timer = _state.Status->DamageSupplyTimer;
    timer = std::max(timer, seconds);
}

void HeroBuffs::BeginOverdrive(float seconds, float fractionOfMaxHp) {
    // Has to come before the new loan is computed. With a maximum of 2000 and a fraction of 0.3
    // the hero gets 600; starting again from 2600 would lend 780 on top.
    TakeBackLentHealth();
    HeroVitals& vitals = *_state.Vitals;
    HeroStatus& status = *_state.Status;
    status.OverdriveTimer = seconds;
    status.ChemistContactTickTimer = 0.05f;
    // The rounded amount is recorded and the same amount added, so that the end subtracts exactly
    // what was given.
    status.BioOverreactionBonusMaxHp =
        static_cast<float>(eng::roundEven(vitals.PlayerMaxHp * fractionOfMaxHp));
    // The maximum rises first, to make room for the health that follows.
    vitals.PlayerMaxHp += status.BioOverreactionBonusMaxHp;
    vitals.Heal(status.BioOverreactionBonusMaxHp);

    _effects.Actions().ShowBuff(_state.Body->PlayerGo, VisibleBuff::Rage, seconds);
    // Comes last, because it reads the vitals as they are now.
    SendVitalsToRoom(_state);
}

void HeroBuffs::EndOverdrive() {
    _state.Status->OverdriveTimer = 0;
    TakeBackLentHealth();
    // A dead hero gets no end effect, but his maximum is still restored and reported.
    if (_state.Vitals->PlayerAlive) {
        eng::Object* hero = _state.Body->PlayerGo;
        _effects.Actions().HideBuff(hero, VisibleBuff::Rage);
        _effects.Fx().AttachTimedPcBuffVfx(hero, kOverreactionEndVfx, 2, 0.95f);
    }
    SendVitalsToRoom(_state);
}

/// A living hero's health stays between 1 and the new maximum.
void HeroBuffs::TakeBackLentHealth() {
    constexpr float kMinMaxHp = 1500;
    // Without a loan nothing may change: the lower limit below would otherwise raise a hero whose
    // maximum is under 1500. It also makes a second call harmless, since the first one sets the
    // record to 0.
    if (_state.Status->BioOverreactionBonusMaxHp <= 0.5f) return;
    HeroVitals& vitals = *_state.Vitals;
    const float lent = std::exchange(_state.Status->BioOverreactionBonusMaxHp, 0.0f);
    vitals.PlayerMaxHp = std::max(vitals.PlayerMaxHp - lent, kMinMaxHp);
    // With 2300 of 2600 health and 600 lent, the hero ends at 2000 of 2000. A dead hero is left
    // out, because the clamp would give him 1 health.
    if (vitals.PlayerAlive) vitals.PlayerHp = std::clamp(vitals.PlayerHp, 1.0f, vitals.PlayerMaxHp);
}

void HeroBuffs::BeginWound(float seconds) {
    float& timer = _state.Status->PlayerWoundTimer;
    timer = std::max(timer, seconds);
}

bool HeroBuffs::EndCondition(HeroCondition condition) {
    const ConditionRecord& record = kConditions[static_cast<int>(condition)];
    HeroStatus& status = *_state.Status;
    if (record.Ticks) {
        (status.*record.Ticks).TickAccum = 0;
        (status.*record.Ticks).DmgPerTick = 0;
    }
    _effects.Fx().ClearTimedPcBuffVfx(_state.Body->PlayerGo, record.Effect);
    // Clears the timer and tells from its old value whether the condition was running; a rest of
    // 0.01 s or less counts as over.
    return std::exchange(status.*record.Timer, 0.0f) > 0.01f;
}

void HeroBuffs::ResetAllPlayerMedicineAndDebuffStates() {
    for (int condition = 0; condition < std::ssize(kConditions); ++condition)
        EndCondition(static_cast<HeroCondition>(condition));
    HeroStatus& status = *_state.Status;
    // The waiting times of the passive skills are cleared as well, so these can trigger again at
    // once.
    for (float* timer :
         {&status.PlayerPoisonResistTimer, &status.CounterReconTimer, &status.PlayerCounterReconIcdTimer,
          &status.PlayerSmokeArrowIcdTimer, &status.BattleRefreshIcdTimer})
        *timer = 0;
    status.ActiveMedicineHeals.clear();
    _effects.Fx().ClearTimedPcBuffVfx(_state.Body->PlayerGo, kProtectionHaloVfx);
}

void HeroBuffs::EndAllOnDeath() {
    _effects.Stealth().BreakPlayerStealth(false, false);
    _effects.Fx().PurgeAllTimedBuffVfxForHost(_state.Body->PlayerGo);
    _effects.Aura().UpdatePlayerBossSkillProcVfx(false, 0);
    // Called directly rather than through EndOverdrive, which would also report to the room.
    TakeBackLentHealth();
    _state.Vitals->PlayerShield = 0;

    HeroStatus& status = *_state.Status;
    status.SpeedBoostTimer = status.ShieldTimer = status.OverdriveTimer = status.ConductionTimer = 0;
    status.StoredTransferDmg = 0;
    status.BossBarrierArmed = status.IronWallVfxBrokenByHit = false;
    ResetAllPlayerMedicineAndDebuffStates();

    DashState& dash = _state.Motion->Dash;
    dash.SpurtWindupTimer = dash.SpurtDashTimer = dash.SpurtPostSpeedTimer = 0;
    dash.SpurtPhase2Pending = dash.SpurtPhase2Triggered = false;
    dash.SpurtSlicedBots.Clear();
    _effects.Trails().StopAndClearAllSpurtTrailingEffects();
    _effects.Trails().ClearSpurtAfterimageGhosts();
}

// The checks come before any change, so a refused call leaves the status as it was. A missing hero
// object only drops the shockwave; the skill still takes effect.
bool HeroBuffs::TryProcPassiveCounterRecon() {
    HeroStatus& status = *_state.Status;
    if (status.PlayerCounterReconIcdTimer > 0.01f) return false;
    const int level = LearnedSpecialSkillLevel(*_state.Setup, kSkillCounterRecon);
    if (level < 1) return false;

    status.CounterReconTimer = std::max(status.CounterReconTimer, AtLevel(kCounterReconSeconds, level));
    // Ends the reveal left by an earlier shot, which would otherwise outlast the start of the
    // hiding.
    status.PlayerRadarFireTimer = 0;
    status.PlayerCounterReconIcdTimer = AtLevel(kCounterReconCooldown, level);
    if (eng::Object* hero = _state.Body->PlayerGo) {
        _effects.Fx().SpawnAuthenticPcVfx(kShockwaveVfx, hero->position() + eng::kUp * 0.35f,
                                          {.Parent = hero, .Scale = 0.62f});
    }
    return true;
}

float HeroBuffs::GetPassiveRadarFireRevealDuration() const {
    if (_state.Status->CounterReconTimer > kConditionActiveAbove) return 0;
    const int level = LearnedSpecialSkillLevel(*_state.Setup, kSkillCounterRecon);
    return level < 1 ? kRadarFireRevealSeconds : kRadarFireRevealSeconds * AtLevel(kFireRevealFactor, level);
}

void HeroBuffs::TriggerBattleRefreshCooldownReduction() {
    if (_state.Status->BattleRefreshIcdTimer > 0.01f) return;
    const int level = LearnedSpecialSkillLevel(*_state.Setup, kSkillBattleRefresh);
    if (level < 1) return;
    // Starts the 5 s wait even if no skill is cooling down, so a kill with all skills ready uses
    // the trigger up.
    _state.Status->BattleRefreshIcdTimer = 5;
    for (float& cooldown : _state.Loadout->SkillCooldowns) {
        // Cuts a share of the time still left, not of the full cooldown: at level 5 a rest of 8 s
        // becomes 6 s. Rests of 0.05 s or less are left alone.
        if (cooldown > 0.05f) cooldown *= 1 - AtLevel(kBattleRefreshCut, level);
    }
}

bool HeroBuffs::IsIronWallArmorActive() const {
    return IsPlayerCriticallyWounded() && EquippedBossSkillLevel(kBossSkillIronWall) >= 1;
}

int HeroBuffs::ActiveIronWallReductionPct() const {
    // Level 1 gives 25 percent, level 3 gives 35.
    return IsIronWallArmorActive() ? 20 + 5 * EquippedBossSkillLevel(kBossSkillIronWall) : 0;
}

bool HeroBuffs::IsIronWallVfxVisible() const {
    // A hit can hide the effect while the armor itself stays active, so damage code must ask for
    // the armor and not for this.
    return IsIronWallArmorActive() && !_state.Status->IronWallVfxBrokenByHit &&
           _effects.Aura().IsShownFor(kBossSkillIronWall);
}

bool HeroBuffs::IsGunnerTenacityActive() const {
    const HeroVitals& vitals = *_state.Vitals;
    // Strictly below half: 1000 of 2000 health isn't enough, 999 is.
    return _state.Match->InBattle && vitals.PlayerAlive &&
           _state.Setup->SelectedOccupation == Occupation::Gunner && LearnedSkillLevel(kSkillTenacity) >= 1 &&
           vitals.PlayerHp < vitals.PlayerMaxHp * 0.5f;
}

bool HeroBuffs::IsPlayerCriticallyWounded() const {
    const HeroVitals& vitals = *_state.Vitals;
    // The limit itself counts, and a dead hero is not critically wounded although his health is
    // low.
    return _state.Match->InBattle && vitals.PlayerAlive && vitals.PlayerHp <= vitals.PlayerMaxHp * 0.3f;
}

} // namespace lumivex
