#include "battle/actors/hero_buffs.h"

#include "battle/effects/boss_aura.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/skill_ids.h"
#include "content/occupation.h"
#include "progression/game_systems.h"
#include "progression/items/quick_items.h"

#include <algorithm>
#include <optional>

namespace lumivex {

namespace {

constexpr LevelTable<float> kCounterReconSeconds{3, 4, 5, 6, 10};
constexpr LevelTable<float> kCounterReconCooldown{30, 29, 28, 27, 25};
constexpr LevelTable<float> kFireRevealFactor{0.65f, 0.5f, 0.35f, 0.18f, 0};
constexpr LevelTable<float> kBattleRefreshCut{0.05f, 0.10f, 0.15f, 0.20f, 0.25f};
constexpr float kEmptyItemSlotCooldown = 10;

constexpr std::string_view kConditionEffects[] = {
    "vfx/vfx_t_poison.vfx.cache",      "vfx/vfx_b2_fire1.vfx.cache",    "vfx/vfx_concuss_head.vfx.cache",
    "vfx/vfx_b2_decelerate.vfx.cache", "vfx/vfx_halo_defend.vfx.cache",
};

const BattleQuickItemDef* EquippedItem(int slot) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return systems ? systems->BattleItems().GetEquippedBattleQuickItem(slot) : nullptr;
}

/// The map's own search copies its key, and these run several times a frame over at most a few entries.
std::optional<float> Lookup(const eng::OrderedMap<float>& cooldowns, const BattleQuickItemDef* item) {
    if (!item) return std::nullopt;
    for (const auto& [id, seconds] : cooldowns) {
        if (eng::equalCaseless(id, item->Id)) return seconds;
    }
    return std::nullopt;
}

int ClampItemSlot(int slot) { return std::clamp(slot, 0, kBattleItemSlots - 1); }

} // namespace

bool HeroBuffs::TryProcPassiveCounterRecon() {
    HeroStatus& status = *_state.Status;
    if (status.PlayerCounterReconIcdTimer > 0.01f) return false;
    const int level = LearnedSpecialSkillLevel(*_state.Setup, kSkillCounterRecon);
    if (level < 1) return false;

    status.CounterReconTimer = std::max(status.CounterReconTimer, AtLevel(kCounterReconSeconds, level));
    status.PlayerRadarFireTimer = 0;
    status.PlayerCounterReconIcdTimer = AtLevel(kCounterReconCooldown, level);
    if (eng::Object* hero = _state.Body->PlayerGo) {
        _effects.Fx().SpawnAuthenticPcVfx("vfx/vfx_skill_19_cast_effect.vfx.cache",
                                          hero->position() + eng::kUp * 0.35f,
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
    _state.Status->BattleRefreshIcdTimer = 5;
    for (float& cooldown : _state.Loadout->SkillCooldowns) {
        if (cooldown > 0.05f) cooldown *= 1 - AtLevel(kBattleRefreshCut, level);
    }
}

bool HeroBuffs::IsIronWallArmorActive() const {
    return IsPlayerCriticallyWounded() && EquippedBossSkillLevel(kBossSkillIronWall) >= 1;
}

int HeroBuffs::ActiveIronWallReductionPct() const {
    return IsIronWallArmorActive() ? 20 + 5 * EquippedBossSkillLevel(kBossSkillIronWall) : 0;
}

bool HeroBuffs::IsIronWallVfxVisible() const {
    return IsIronWallArmorActive() && !_state.Status->IronWallVfxBrokenByHit &&
           _effects.Aura().IsShownFor(kBossSkillIronWall);
}

bool HeroBuffs::IsGunnerTenacityActive() const {
    const HeroVitals& vitals = *_state.Vitals;
    return _state.Match->InBattle && vitals.PlayerAlive &&
           _state.Setup->SelectedOccupation == Occupation::Gunner && LearnedSkillLevel(kSkillTenacity) >= 1 &&
           vitals.PlayerHp < vitals.PlayerMaxHp * 0.5f;
}

bool HeroBuffs::IsPlayerCriticallyWounded() const {
    const HeroVitals& vitals = *_state.Vitals;
    return _state.Match->InBattle && vitals.PlayerAlive && vitals.PlayerHp <= vitals.PlayerMaxHp * 0.3f;
}

void HeroBuffs::ResetAllPlayerMedicineAndDebuffStates(bool resetCooldowns) {
    HeroStatus& status = *_state.Status;
    for (DamageOverTime* affliction : {&status.Poison, &status.Burn}) {
        affliction->TickAccum = 0;
        affliction->DmgPerTick = 0;
    }
    for (float* timer :
         {&status.PlayerPoisonTimer, &status.PlayerBurnTimer, &status.PlayerSlowTimer,
          &status.PlayerWoundTimer, &status.PlayerPoisonResistTimer, &status.PlayerConcussBlindTimer,
          &status.PlayerMagneticSlowTimer, &status.CounterReconTimer, &status.PlayerCounterReconIcdTimer,
          &status.PlayerSmokeArrowIcdTimer, &status.BattleRefreshIcdTimer})
        *timer = 0;
    status.ActiveMedicineHeals.clear();
    for (const std::string_view effect : kConditionEffects)
        _effects.Fx().ClearTimedPcBuffVfx(_state.Body->PlayerGo, effect);

    if (resetCooldowns) {
        status.MedicineCooldownByRes.clear();
        status.MedicineMaxCooldownByRes.clear();
    }
    SyncBattleItemSlotCooldownsFromMap();
}

bool HeroBuffs::IsBattleQuickItemOnCooldown(int itemSlot) const {
    return GetBattleQuickItemCooldownRemaining(itemSlot) > 0.01f;
}

float HeroBuffs::GetBattleQuickItemCooldownRemaining(int itemSlot) const {
    const HeroStatus& status = *_state.Status;
    const int slot = ClampItemSlot(itemSlot);
    const std::optional<float> left = Lookup(status.MedicineCooldownByRes, EquippedItem(slot));
    return std::max(left.value_or(status.BattleItemCooldowns[slot]), 0.0f);
}

float HeroBuffs::GetBattleQuickItemCooldownNormalized(int itemSlot) const {
    const HeroStatus& status = *_state.Status;
    const int slot = ClampItemSlot(itemSlot);
    const BattleQuickItemDef* item = EquippedItem(slot);
    const float full = item ? Lookup(status.MedicineMaxCooldownByRes, item).value_or(item->CooldownSec)
                            : status.BattleItemMaxCooldowns[slot];
    return eng::clamp01(GetBattleQuickItemCooldownRemaining(slot) / std::max(full, 0.2f));
}

void HeroBuffs::StartItemCooldown(std::string_view itemId, float seconds) {
    _state.Status->MedicineCooldownByRes.set(itemId, seconds);
    _state.Status->MedicineMaxCooldownByRes.set(itemId, seconds);
    SyncBattleItemSlotCooldownsFromMap();
}

void HeroBuffs::SyncBattleItemSlotCooldownsFromMap() {
    HeroStatus& status = *_state.Status;
    for (int slot = 0; slot < kBattleItemSlots; ++slot) {
        const BattleQuickItemDef* item = EquippedItem(slot);
        status.BattleItemCooldowns[slot] =
            std::max(Lookup(status.MedicineCooldownByRes, item).value_or(0), 0.0f);
        status.BattleItemMaxCooldowns[slot] =
            item ? std::max(Lookup(status.MedicineMaxCooldownByRes, item).value_or(item->CooldownSec), 1.0f)
                 : kEmptyItemSlotCooldown;
    }
}

} // namespace lumivex
