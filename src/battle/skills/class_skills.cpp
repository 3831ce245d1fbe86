#include "battle/skills/class_skills.h"

#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_health.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/skill_ids.h"
#include "battle/view/scope.h"
#include "battle/weapons/dash.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kShieldAmount{600, 700, 800, 1000, 1200};
constexpr LevelTable<float> kShieldFractionOfMaxHp{0.21f, 0.24f, 0.27f, 0.30f, 0.33f};
constexpr LevelTable<float> kSpeedBoostSeconds{3, 4, 5, 6, 7};
constexpr LevelTable<float> kSprintAfterDashSeconds{2, 2.5f, 3, 3.5f, 4};
constexpr LevelTable<float> kConductionHealBonus{0.45f, 0.58f, 0.72f, 0.86f, 1};
constexpr LevelTable<float> kConductionTransfer{0.8f, 0.98f, 1.16f, 1.34f, 1.52f};
constexpr LevelTable<float> kOverreactionFractionOfMaxHp{0.32f, 0.49f, 0.66f, 0.83f, 1};

constexpr float kStealthSeconds = 20, kConductionSeconds = 10;
constexpr float kAllyEffectScale = 0.92f;

} // namespace

void ClassSkills::CastShield(int level) {
    Vfx& vfx = _uses.Effects.Fx();
    const float ofMaxHp = _state.Vitals->PlayerMaxHp * AtLevel(kShieldFractionOfMaxHp, level);
    const float amount = std::max(AtLevel(kShieldAmount, level), static_cast<float>(eng::roundEven(ofMaxHp)));
    _uses.Buffs.BeginShield(amount, kShieldSeconds);
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    vfx.AttachTimedPcBuffVfx(_state.Body->PlayerGo, kShieldVfx, kShieldSeconds, 1, kShieldVfxOffset);
    SendVitalsToRoom(_state);

    for (BotActor& ally : *_state.Actors) {
        if (!IsAllyNearHero(_state, ally, kAllyBuffRadius)) continue;
        ally.BeginShield(amount, kShieldSeconds);
        vfx.AttachTimedPcBuffVfx(ally.Root, kShieldVfx, kShieldSeconds, kAllyEffectScale, kShieldVfxOffset);
        SendBuffToAlly(_state, ally, kSkillShield, amount, kShieldSeconds);
    }
}

void ClassSkills::CastSpeedBoost(int level) {
    Vfx& vfx = _uses.Effects.Fx();
    const float duration = AtLevel(kSpeedBoostSeconds, level);
    _state.Status->SpeedBoostTimer = duration;
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    vfx.AttachTimedPcBuffVfx(_state.Body->PlayerGo, kSpeedBoostVfx, duration);

    for (BotActor& ally : *_state.Actors) {
        if (!IsAllyNearHero(_state, ally, kAllyBuffRadius)) continue;
        ally.SpeedTimer = std::max(ally.SpeedTimer, duration);
        vfx.AttachTimedPcBuffVfx(ally.Root, kSpeedBoostVfx, duration, kAllyEffectScale);
        SendBuffToAlly(_state, ally, kSkillGallop, 0, duration);
    }
}

void ClassSkills::CastStealth() {
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    _uses.Buffs.BeginStealth(kStealthSeconds);
}

void ClassSkills::CastDash(int level) {
    _uses.Sights.CancelAim();
    const bool fromStealth = _state.Status->StealthTimer > 0;
    _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    _uses.Spurt.BeginWindup(AtLevel(kSprintAfterDashSeconds, level), fromStealth);
}

void ClassSkills::CastTrap(int level) {
    _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    PlayHeroSkillClip(_state, _uses.Effects, "throw_item");
    _uses.Placed.PlaceTrap({
        .Position = PlaceAheadOfHero(
            _state, {.Distance = 1.85f, .WallGap = 0.4f, .MinDistance = 0.5f, .Probe = 2.25f}),
        .SkillLevel = level,
    });
}

void ClassSkills::CastConduction(int level) {
    HeroVitals& vitals = *_state.Vitals;
    const float cost = vitals.PlayerMaxHp * 0.1f;
    vitals.PlayerHp = std::max(vitals.PlayerHp - cost, 20.0f);
    _state.Status->ConductionTimer = kConductionSeconds;
    _state.Status->ConductionRecvBonus = AtLevel(kConductionHealBonus, level);
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    _uses.Effects.Fx().AttachTimedPcBuffVfx(_state.Body->PlayerGo, kConductionVfx, kConductionSeconds);
    SendVitalsToRoom(_state);

    BotActor* ally = FindWeakestAlly(10);
    if (!ally) return;
    const float heal = cost * AtLevel(kConductionTransfer, level);
    HealActor(*ally, heal);
    ShowEffectOn(_uses.Effects, *ally->Root, kConductionHealVfx, 0.95f);
    ShowEffectOn(_uses.Effects, *ally->Root, kLifeBloodVfx, 0.9f, 0.85f);
    _uses.Effects.Siphon().SpawnBloodSiphonBeam(ally->Root->position() + eng::kUp * 0.9f);
    SendBuffToAlly(_state, *ally, kSkillConduction, heal, 0);
}

/// By the fraction of its health that is left; the first of equals.
BotActor* ClassSkills::FindWeakestAlly(float radius) const {
    BotActor* weakest = nullptr;
    for (BotActor& ally : *_state.Actors) {
        if (!IsAllyNearHero(_state, ally, radius) || ally.MaxHp <= 0) continue;
        if (!weakest || ally.Hp / ally.MaxHp < weakest->Hp / weakest->MaxHp) weakest = &ally;
    }
    return weakest;
}

void ClassSkills::CastOverreaction(int level) {
    PlayHeroSkillClip(_state, _uses.Effects, "bio_overreaction");
    _uses.Buffs.BeginOverdrive(kOverreactionSeconds, AtLevel(kOverreactionFractionOfMaxHp, level));
    ShowEffectOn(_uses.Effects, *_state.Body->PlayerGo, kClawScratchVfx, 1, 0.65f);
}

} // namespace lumivex
