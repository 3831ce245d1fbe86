/*
 * Turns the level of a hero's skill into amounts and durations, and hands them to his buffs, the
 * area skills, the deployables or the dash. The casts assume that they are allowed and check no
 * cooldown. Where a cast changes the hero's health or shield, the change comes before the vitals
 * are sent to the room, so that the message isn't older than the change.
 */
#include "battle/skills/class_skills.h"

#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_health.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/visible_actions.h"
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

// These tables hold a value for each of five skill levels, rising with the level, and are read
// through `AtLevel`.
constexpr LevelTable<float> kSprintAfterDashSeconds{2, 2.5f, 3, 3.5f, 4};
constexpr LevelTable<float> kConductionHealBonus{0.45f, 0.58f, 0.72f, 0.86f, 1};
constexpr LevelTable<float> kOverreactionFractionOfMaxHp{0.32f, 0.49f, 0.66f, 0.83f, 1};

constexpr float kStealthSeconds = 20;

} // namespace

void ClassSkills::CastShield(int level) {
    // The amount comes from the hero's own maximum health and is passed on unchanged to the area
    // skill, so an ally's maximum plays no part in it.
    const float amount = ShieldPoints(level, _state.Vitals->PlayerMaxHp);
    _uses.Buffs.BeginShield(amount, kShieldSeconds);
    _uses.Effects.Actions().ShowCast(kSkillShield);
    _uses.Effects.Actions().ShowBuff(_state.Body->PlayerGo, VisibleBuff::Shield, kShieldSeconds);
    SendVitalsToRoom(_state);
    _uses.Area.Shield(HeroAsCaster(_state), amount);
}

void ClassSkills::CastSpeedBoost(int level) {
    const float duration = SpeedBoostSeconds(level);
    _uses.Effects.Actions().ShowCast(kSkillGallop);
    _uses.Buffs.BeginSpeedBoost(duration);
    _uses.Area.SpeedUp(HeroAsCaster(_state), duration);
}

void ClassSkills::CastStealth() {
    _uses.Buffs.BeginStealth(kStealthSeconds);
    _uses.Effects.Actions().ShowCast(kSkillStealth);
}

void ClassSkills::CastDash(int level) {
    _uses.Sights.CancelAim();
    // Must be read before the next line, which ends the stealth that it asks about.
    const bool fromStealth = _state.Status->StealthTimer > 0;
    _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    _uses.Spurt.BeginWindup(AtLevel(kSprintAfterDashSeconds, level), fromStealth);
}

void ClassSkills::CastTrap(int level) {
    _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    _uses.Effects.Actions().ShowCast(kSkillTrap);
    _uses.Placed.PlaceTrap({
        .Position = PlaceAhead(_state, HeroAhead(_state), kTrapPlacement),
        .SkillLevel = level,
        .Credit = {.WeaponRes = "grenade"},
    });
}

void ClassSkills::CastConduction(int level) {
    HeroVitals& vitals = *_state.Vitals;
    // The price can't kill: a hero with 100 points who owes 150 is left with 20.
    vitals.PlayerHp = std::max(vitals.PlayerHp - TransferCost(vitals.PlayerMaxHp), 20.0f);
    _uses.Effects.Actions().ShowCast(kSkillConduction);
    _uses.Buffs.BeginConduction(kConductionSeconds, AtLevel(kConductionHealBonus, level));
    SendVitalsToRoom(_state);

    // The hero has paid and has his buff by now, whether or not there is an ally to receive the
    // transfer.
    BotActor* ally = _uses.Area.FindWeakestAlly();
    if (!ally) return;
    // The heal is measured by the hero's maximum health, not by the ally's.
    _uses.Area.TransferLife(*ally, TransferHeal(level, vitals.PlayerMaxHp));
    _uses.Effects.Siphon().SpawnBloodSiphonBeam(ally->Root->position() + eng::kUp * 0.9f);
}

void ClassSkills::CastOverreaction(int level) {
    _uses.Buffs.BeginOverdrive(kOverreactionSeconds, AtLevel(kOverreactionFractionOfMaxHp, level));
    _uses.Effects.Actions().ShowCast(kSkillOverreaction);
}

} // namespace lumivex
