/*
 * Fills the HUD's two icon strips: the passive skills the hero has, and the effects now running on
 * the hero. A class skill's entry starts unlit with its level as the tag; a rule for its group
 * then decides whether it is lit and, for special skills, may replace the tag. The entries hold
 * views of icon paths, which this object builds once per icon name and keeps, so it must outlive
 * the entries that use them.
 */
#include "battle/feeds/status_feed.h"

#include "battle/actors/hero_buffs.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "progression/game_systems.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/skill_catalog.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

constexpr const char* kTagOn = "BẬT";

// Tags are short enough to be stored inside their strings.
std::string LevelTag(int level) { return "Lv." + std::to_string(level); }

/// Dims an entry and shows the seconds while its skill is on cooldown.
void ShowCooldown(PassiveHudSkillEntry& entry, float seconds) {
    // Up to 0.1 seconds counts as ready and leaves the entry as it was. Rounding up shows 11.2 as
    // "12s" and 0.4 as "1s", so a dimmed entry never reads "0s".
    if (seconds <= 0.1f) return;
    entry.IsTriggeredOrActive = false;
    entry.StatusTag = std::to_string(static_cast<int>(std::ceil(seconds))) + "s";
}

// The barrier is triggered while it is armed and has shield left. Other boss skills are triggered
// at 30% health or less: with a maximum of 1000, 250 lights them and 400 does not. A dead player
// lights none, though a health of 0 would pass that test.
PassiveHudSkillEntry BossSkillEntry(const BattleState& state, int bossIndex, int level) {
    const HeroVitals& vitals = *state.Vitals;
    const bool triggered = bossIndex == kBossSkillBarrier
                               ? state.Status->BossBarrierArmed && vitals.PlayerShield > 0.1f
                               : vitals.PlayerHp <= vitals.PlayerMaxHp * 0.3f;
    const bool lit = vitals.PlayerAlive && triggered;
    const BossSkillDef& skill = AllBossSkills[bossIndex];
    return {.SkillId = skill.SkillId,
            .IsBossSkill = true,
            .IconPath = skill.IconPath,
            .DisabledIconPath = skill.DisabledIconPath,
            .Name = skill.Name,
            .Level = level,
            .IsTriggeredOrActive = lit,
            .StatusTag = lit ? kTagOn : LevelTag(level)};
}

} // namespace

int StatusFeed::GetPassiveHudSkillEntries(std::vector<PassiveHudSkillEntry>& results) {
    results.clear();
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return 0;
    const int bossIndex = systems->EquippedBossSkillIndex;
    // BossSkillEntry uses the index on the skill table unchecked, so it is called only for a level
    // of at least 1.
    if (const int level = EquippedBossSkillLevel(bossIndex); level >= 1)
        results.push_back(BossSkillEntry(_state, bossIndex, level));

    const Occupation occupation = ClampOccupation(_state.Setup->SelectedOccupation);
    for (const OfficialSkillDef& skill : AllOfficialSkills()) {
        // Active skills and those of another class are given level 0, so the next test drops them
        // together with the unlearned ones.
        const int level = skill.IsPassive && skill.Occupation == occupation ? LearnedSkillLevel(skill.Id) : 0;
        if (level < 1) continue;
        results.emplace_back(EntryFor(skill, level)).IsTriggeredOrActive = IsOfficialPassiveLit(skill);
    }
    for (const int skillId : OccupationSpecialSkillRosters[occupation]) {
        const OfficialSkillDef* skill = FindSpecialSkillDef(skillId);
        // An id without a definition gets level 0 as well, so the pointer is used below only when
        // a skill was found.
        const int level = skill && skill->IsPassive ? LearnedSkillLevel(skillId) : 0;
        if (level >= 1) ApplySpecialRule(results.emplace_back(EntryFor(*skill, level)));
    }
    return static_cast<int>(results.size());
}

// A std::map does not move its elements when it grows, so views given to earlier entries stay good
// while new icons are added. An empty Lit marks a name seen for the first time; "shield" would
// become "ui/skinf/lobby/shield.tga" and "ui/skinf/lobby/shield_disabled.tga".
PassiveHudSkillEntry StatusFeed::EntryFor(const OfficialSkillDef& skill, int level) {
    IconPaths& icons = _iconPaths[skill.IconName];
    if (icons.Lit.empty()) {
        const std::string stem = "ui/skinf/lobby/" + skill.IconName;
        icons = {.Lit = stem + ".tga", .Disabled = stem + "_disabled.tga"};
    }
    return {.SkillId = skill.Id,
            .IconPath = icons.Lit,
            .DisabledIconPath = icons.Disabled,
            .Name = skill.Name,
            .Level = level,
            .StatusTag = LevelTag(level)};
}

// Three skills have conditions of their own: at least 420 stored damage, knives in hand or a dash
// under way, or a running buff. The rest are lit while the weapon in hand has the required class,
// or at all times if they require none.
bool StatusFeed::IsOfficialPassiveLit(const OfficialSkillDef& skill) const {
    const WeaponClass weaponClass = _state.Loadout->ActiveWeapon().WeaponClass;
    switch (skill.Id) {
    case kSkillTransfer:
        return _state.Status->StoredTransferDmg >= 420;
    case kSkillPoisonBlade:
        return weaponClass == WeaponClass::Knives || _state.Motion->Dash.IsWindingUpOrDashing();
    case kSkillTenacity:
        return _buffs.IsGunnerTenacityActive();
    default:
        return skill.RequiredWeaponClass.empty() || FindWeaponClass(skill.RequiredWeaponClass) == weaponClass;
    }
}

// Begins with lit for a living player and then applies the exceptions. Special skills not named
// here keep that state and their level tag.
void StatusFeed::ApplySpecialRule(PassiveHudSkillEntry& entry) const {
    const HeroStatus& status = *_state.Status;
    entry.IsTriggeredOrActive = _state.Vitals->PlayerAlive;
    // Tested before the cooldown, so while both timers run the entry shows as on and does not
    // count seconds.
    if (entry.SkillId == kSkillCounterRecon && status.CounterReconTimer > kConditionActiveAbove) {
        entry.IsTriggeredOrActive = true;
        entry.StatusTag = kTagOn;
    } else if (entry.SkillId == kSkillCounterRecon) {
        ShowCooldown(entry, status.PlayerCounterReconIcdTimer);
    } else if (entry.SkillId == kSkillBattleRefresh) {
        ShowCooldown(entry, status.BattleRefreshIcdTimer);
    } else if (entry.SkillId == kSkillSmokeArrow) {
        // Another weapon in hand dims the entry, but a running cooldown still shows its seconds.
        if (_state.Loadout->ActiveWeapon().WeaponClass != WeaponClass::Bow) entry.IsTriggeredOrActive = false;
        ShowCooldown(entry, status.PlayerSmokeArrowIcdTimer);
    }
}

void StatusFeed::GetActiveHudBuffEntries(std::vector<ActiveBuffHudEntry>& results) const {
    results.clear();
    // This and the next lambda skip timers that have run out, so the calls below need no checks of
    // their own. They differ only in the last flag, which is true for harmful conditions.
    const auto buff = [&](float seconds, std::string_view icon, std::string_view label) {
        if (seconds > kConditionActiveAbove) results.push_back({icon, label, seconds, false});
    };
    const auto condition = [&](float seconds, std::string_view icon, std::string_view label) {
        if (seconds > kConditionActiveAbove) results.push_back({icon, label, seconds, true});
    };
    const HeroStatus& status = *_state.Status;

    // The shield needs points as well as time, so one that is used up leaves the strip before its
    // timer ends.
    if (_state.Vitals->PlayerShield > 1) buff(status.ShieldTimer, "ui/skinf/lobby/shield.tga", "Khiên");
    buff(status.SpeedBoostTimer, "ui/skinf/lobby/gallop.tga", "Tăng tốc");
    buff(status.StealthTimer, "ui/skinf/lobby/latent.tga", "Tàng hình");
    buff(status.ConductionTimer, "ui/skinf/lobby/conduction.tga", "Truyền đạo");
    buff(status.OverdriveTimer, "ui/skinf/lobby/overreaction.tga", "Mẫn cảm");
    buff(_state.Motion->Dash.SpurtPostSpeedTimer, "ui/skinf/lobby/spurt.tga", "Phi Đột");
    buff(status.CounterReconTimer, "ui/skinf/lobby/counter_recon.tga", "Phản Trinh Sát");
    buff(status.PlayerPoisonResistTimer, "ui/skinf/lobby/leechdom_blood_serum.tga", "Kháng Độc");
    for (const ActiveMedicineHealOverTime& heal : status.ActiveMedicineHeals) {
        // The floor keeps the shown time up while a tick is still due: 0.2 seconds left is passed
        // on as 0.5.
        if (heal.TicksLeft > 0) buff(std::max(heal.RemainingSec(), 0.5f), heal.IconPath, heal.Label);
    }
    condition(status.PlayerPoisonTimer, "ui/skinf/lobby/poisoned.tga", "Trúng Độc");
    condition(status.PlayerWoundTimer, "ui/skinf/lobby/weak.tga", "Trọng Thương");
    condition(status.PlayerSlowTimer, "ui/skinf/lobby/shock.tga", "Làm Chậm");
    condition(status.PlayerBurnTimer, "ui/skinf/lobby/overreaction.tga", "Thiêu Đốt");
    condition(status.PlayerConcussBlindTimer, "ui/skinf/lobby/concuss.tga", "Choáng Lóa");
    condition(status.PlayerMagneticSlowTimer, "ui/skinf/lobby/grenade_magnetic_slow.tga", "Từ Trường -10%");
}

} // namespace lumivex
