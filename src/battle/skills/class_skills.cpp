#include "battle/skills/class_skills.h"

#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_health.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/skills/area_skills.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/view/scope.h"
#include "battle/weapons/dash.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kSprintAfterDashSeconds{2, 2.5f, 3, 3.5f, 4};
constexpr LevelTable<float> kConductionHealBonus{0.45f, 0.58f, 0.72f, 0.86f, 1};
constexpr LevelTable<float> kOverreactionFractionOfMaxHp{0.32f, 0.49f, 0.66f, 0.83f, 1};

constexpr float kStealthSeconds = 20, kConductionSeconds = 10;

} // namespace

void ClassSkills::CastShield(int level) {
    const float amount = ShieldPoints(level, _state.Vitals->PlayerMaxHp);
    _uses.Buffs.BeginShield(amount, kShieldSeconds);
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    _uses.Effects.Fx().AttachTimedPcBuffVfx(_state.Body->PlayerGo, kShieldVfx, kShieldSeconds, 1,
                                            kShieldVfxOffset);
    SendVitalsToRoom(_state);
    _uses.Area.Shield(HeroAsCaster(_state), amount);
}

void ClassSkills::CastSpeedBoost(int level) {
    const float duration = SpeedBoostSeconds(level);
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    _uses.Buffs.BeginSpeedBoost(duration);
    _uses.Area.SpeedUp(HeroAsCaster(_state), duration);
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
        .Credit = {.WeaponRes = "grenade"},
    });
}

void ClassSkills::CastConduction(int level) {
    HeroVitals& vitals = *_state.Vitals;
    vitals.PlayerHp = std::max(vitals.PlayerHp - TransferCost(vitals.PlayerMaxHp), 20.0f);
    PlayHeroSkillClip(_state, _uses.Effects, "stance_buff");
    _uses.Buffs.BeginConduction(kConductionSeconds, AtLevel(kConductionHealBonus, level));
    SendVitalsToRoom(_state);

    BotActor* ally = _uses.Area.FindWeakestAlly();
    if (!ally) return;
    _uses.Area.TransferLife(*ally, TransferHeal(level, vitals.PlayerMaxHp));
    _uses.Effects.Siphon().SpawnBloodSiphonBeam(ally->Root->position() + eng::kUp * 0.9f);
}

void ClassSkills::CastOverreaction(int level) {
    PlayHeroSkillClip(_state, _uses.Effects, "bio_overreaction");
    _uses.Buffs.BeginOverdrive(kOverreactionSeconds, AtLevel(kOverreactionFractionOfMaxHp, level));
    ShowEffectOn(_uses.Effects, *_state.Body->PlayerGo, kClawScratchVfx, 1, 0.65f);
}

} // namespace lumivex
