/*
 * Uses the medicine or grenade in one of the hero's battle slots. The use passes a chain of
 * refusals, from the state of the match down to the stock, and only then starts the cooldown and
 * applies the effects. A thrown item launches a projectile and an eaten one plays its clip, halo
 * and sound, but both go through the same effects. The result is true only if an item was spent,
 * and most outcomes also raise a toast for the player.
 */
#include "battle/skills/item_use.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_hands.h"
#include "battle/actors/item_cooldowns.h"
#include "battle/combat/conditions.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "battle/view/crosshair.h"
#include "content/thrown_items.h"
#include "content/weapon_class.h"
#include "engine/assert.h"
#include "models/animation/skeleton_animator.h"
#include "net/room_actions.h"
#include "progression/game_systems.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"

#include <algorithm>
#include <string>
#include <vector>

namespace lumivex {

namespace {

constexpr float kThrowSpeed = 24.5f, kThrowGravity = -16, kThrowRange = 44;

/// The weapon folder of a grenade, from its key or its model id.
std::string GrenadeFolder(std::string_view key) {
    // Takes the third piece of a path, or the last one of a shorter key: "a/b/c/d" gives "c", and
    // a bare model id gives itself. A blank key ends at the default folder.
    const std::vector<std::string> pieces = eng::split(eng::lower(eng::trim(key)), '/');
    const std::string folder = pieces.empty() ? "" : pieces[std::min<std::size_t>(2, pieces.size() - 1)];
    return folder.empty() ? "grenade_92" : folder;
}

} // namespace

bool ItemUse::UseBattleQuickItem(int itemSlot) {
    const MatchProgress& match = *_state.Match;
    // These refusals are silent. They also guarantee the living hero and the body that the later
    // steps use without asking again.
    if (!match.InBattle || match.IsInPreMatchCountdown() || !_state.Vitals->PlayerAlive ||
        !_state.Body->PlayerGo)
        return false;
    // Hands back the flag it was given, so that a single return can tell the player and end the
    // use.
    const auto showToast = [&](const std::string& message, bool used) {
        _state.Events->OnSupplyPickupToast.raise(message);
        return used;
    };
    if (IsSocialParkMode(*_state.Setup))
        return showToast("Trong Công Viên hòa bình không sử dụng dược phẩm chiến đấu!", false);

    // A slot out of range is moved to the nearest valid one, so -1 means the first slot.
    const int slot = std::clamp(itemSlot, 0, kBattleItemSlots - 1);
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!ENG_ASSERT(player)) return false;
    const BattleQuickItemDef* item = player->BattleItems().GetEquippedBattleQuickItem(slot);
    if (!item) {
        return showToast(
            eng::format("Ô {0} đang trống — hãy gắn Dược Phẩm tại Kho & Skill > Vật Phẩm (Ô 4-5-6)!",
                        slot + kFirstBattleItemSlotNumber),
            false);
    }
    ItemCooldowns& cooldowns = _uses.Actors.Cooldowns();
    // Asked before the stock is touched, so that a use refused for its cooldown costs nothing.
    if (cooldowns.IsBattleQuickItemOnCooldown(slot)) {
        const float left = cooldowns.GetBattleQuickItemCooldownRemaining(slot);
        return showToast(eng::format("{0} đang hồi ({1:0.0}s)!", item->Name, left), false);
    }
    // The last step that can refuse. Once it succeeds the item is spent, and everything below goes
    // through.
    const ConsumeOutcome stock = player->BattleItems().TryConsumeBattleMedicine(item->Id);
    if (!stock)
        return showToast(eng::format("Đã hết [{0}] — hãy mua thêm tại Cửa Hàng > Dược Phẩm!", item->Name),
                         false);

    // An item defined with no cooldown still gets one second.
    cooldowns.StartItemCooldown(item->Id, std::max(item->CooldownSec, 1.0f));
    const bool thrown = !item->ThrowsGrenadeModel.empty();
    // A throw ends the hero's stealth. What the item gives him comes after it.
    if (thrown) ThrowTacticalGrenadeModel(item->ThrowsGrenadeModel);
    const int cleansed = ApplyEffects(*item);
    if (thrown) {
        return showToast(
            eng::format("★ Ném {0} (Còn x{1}): {2}", item->Name, stock.Remaining, item->EffectSummaryVi),
            true);
    }
    ShowEating(*item);
    const std::string cured = cleansed > 0 ? eng::format(" • Đã hóa giải {0} hiệu ứng xấu!", cleansed) : "";
    return showToast(
        eng::format("★ {0} (Còn x{1}): {2}{3}", item->Name, stock.Remaining, item->EffectSummaryVi, cured),
        true);
}

// Cleansing comes first, so that the healing and the shield meet a hero already rid of those
// conditions. Returns how many were ended.
int ItemUse::ApplyEffects(const BattleQuickItemDef& item) {
    const int cleansed = Cleanse(item);
    if (item.ResistsPoison) {
        // Resistance without a duration of its own lasts 180 seconds.
        const float seconds = item.DurationSeconds >= 1 ? static_cast<float>(item.DurationSeconds) : 180;
        // Taking the larger value means that a second dose never shortens what is left of the
        // first, and that the two don't add up.
        _state.Status->PlayerPoisonResistTimer = std::max(_state.Status->PlayerPoisonResistTimer, seconds);
    }
    if (item.HealAmount > 0) Heal(item);
    if (item.ShieldAmount > 0)
        _uses.Actors.Buffs().AddShield(static_cast<float>(item.ShieldAmount), 12, 1500);
    return cleansed;
}

/// Nothing cleanses the magnetic slow.
int ItemUse::Cleanse(const BattleQuickItemDef& item) {
    HeroBuffs& buffs = _uses.Actors.Buffs();
    int cleansed = 0;
    // Counts only the conditions that were really ended, so an antidote taken without poison adds
    // nothing to the number in the toast.
    const auto end = [&](HeroCondition condition) { cleansed += buffs.EndCondition(condition) ? 1 : 0; };
    if (item.ClearsAllDebuffs || item.ClearsPoison) end(HeroCondition::Poison);
    if (item.ClearsAllDebuffs || item.ClearsWound) end(HeroCondition::Wound);
    if (item.ClearsAllDebuffs) {
        end(HeroCondition::Burn);
        end(HeroCondition::Slow);
        end(HeroCondition::Concussion);
    }
    return cleansed;
}

void ItemUse::Heal(const BattleQuickItemDef& item) {
    // An item without a tick interval heals at once. This also keeps zero out of the division
    // below.
    if (item.TickSeconds < 1) {
        _uses.HeroConditions.ApplyPlayerMedicineHealing(static_cast<float>(item.HealAmount));
        return;
    }
    std::vector<ActiveMedicineHealOverTime>& heals = _state.Status->ActiveMedicineHeals;
    // Each item has at most one running heal. Using it again restarts that heal instead of
    // stacking, while different items heal side by side.
    const auto running = std::ranges::find_if(heals, [&](const ActiveMedicineHealOverTime& heal) {
        return eng::equalCaseless(heal.ItemId, item.Id);
    });
    ActiveMedicineHealOverTime& heal = running == heals.end() ? heals.emplace_back() : *running;
    // The whole entry is replaced, so nothing of the earlier progress remains. The ticks are a
    // whole division: 15 seconds at 4 gives 3, and a duration shorter than the interval still
    // gives one.
    heal = {.ItemId = std::string(item.Id),
            .IconPath = std::string(item.IconPath),
            .Label = std::string(item.ShortTag),
            .Amount = item.HealAmount,
            .IntervalSec = static_cast<float>(item.TickSeconds),
            .TicksLeft = std::max(1, item.DurationSeconds / item.TickSeconds)};
}

void ItemUse::ShowEating(const BattleQuickItemDef& item) {
    eng::Object& hero = *_state.Body->PlayerGo;
    Vfx& vfx = _uses.Effects.Fx();
    _uses.Effects.Clips().PlayHumanPcSkillAnimation(_state.Body->PlayerAnimator, "skill_eat", true);
    // Eating doesn't end stealth, so a hidden hero's meal isn't told to the others.
    if (_state.Status->StealthTimer <= 0) _uses.Effects.Actions().Tell(VisibleAction::kMedicine);
    // The first match wins: protection goes before healing over time, and the plain heal effect is
    // left for the rest.
    const std::string_view effect = item.ClearsAllDebuffs || item.ResistsPoison ? kProtectionHaloVfx
                                    : item.TickSeconds > 0 ? "vfx/vfx_halo_life.vfx.cache"
                                                           : kHealVfx;
    vfx.SpawnAuthenticPcVfx(effect, hero.position() + eng::kUp * 0.22f,
                            {.Parent = &hero, .Scale = 0.95f, .Life = 1.45f});
    // An item that both heals and treats wounds or everything shows the heal as a second effect.
    // Curing poison alone doesn't count.
    if (item.HealAmount > 0 && (item.ClearsAllDebuffs || item.ClearsWound)) {
        vfx.SpawnAuthenticPcVfx(kHealVfx, hero.position() + eng::kUp * 0.25f,
                                {.Parent = &hero, .Scale = 0.92f, .Life = 1.35f});
    }
    if (auto* sound = MobileSoundSynthesizer::Instance())
        sound->PlayMedicineUse(item.TickSeconds >= 1 && !item.ClearsAllDebuffs,
                               item.ClearsWound || item.ResistsPoison);
}

void ItemUse::ThrowTacticalGrenadeModel(std::string_view grenadeModelKey) {
    const HeroBody& body = *_state.Body;
    if (!_state.Match->InBattle || !body.PlayerGo) return;
    // Throwing gives the hero away, so stealth ends before his hands and animation change.
    _uses.Effects.Stealth().BreakPlayerStealth(true, true);
    const std::string model = GrenadeFolder(grenadeModelKey);
    PdeSkeletonAnimator* animator = body.PlayerAnimator;
    if (animator) {
        // A gesture or idle fidget still playing is cleared before the throw is triggered.
        animator->CancelActiveGestureIfInterrupted();
        animator->ResetCombatIdleFidget();
    }
    // The grenade is put in hand before the weapon socket's position is read for the start of the
    // throw.
    _uses.Actors.Hands().EquipTempGrenadeForThrowIfNeeded(model);
    if (animator) animator->TriggerGrenadeThrowAction(_state.Setup->SelectedOccupation);
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayWeaponFire(WeaponClass::Grenade);

    const glm::vec3 forward = body.PlayerGo->forward();
    const glm::vec3 start = body.PlayerWeaponSocket
                                ? body.PlayerWeaponSocket->position() + forward * 0.28f + eng::kUp * 0.14f
                                : body.Position() + forward * 0.36f + eng::kUp * 1.15f;
    const eng::Ray aimRay = _uses.Targeting.GetExactCrosshairAimRay(start, true);
    const glm::vec3 target = _uses.Targeting.ResolveCrosshairTargetPoint(aimRay, kThrowRange).Point;
    // Solved from the very point where the projectile spawns, so that its arc leads to the
    // crosshair's target.
    const glm::vec3 velocity = ComputeExactBallisticLaunchVelocity(start, target, kThrowSpeed, kThrowGravity);
    const ThrownItem& thrown = ThrownItemOf(model);
    // Radius and damage come from the thrown item's own entry, not from the weapon that the hero
    // carried before; the critical values are the same for every grenade.
    _uses.Flying.SpawnProjectile({
        .Kind = ExplosionKind::Grenade,
        .Start = start,
        .Velocity = velocity,
        .Gravity = kThrowGravity,
        .SplashRadius = thrown.Radius,
        .Damage = thrown.Damage,
        .CritChance = 0.06f,
        .CritMult = 1.8f,
        .OwnerTeam = BattleTeam::Local,
        .OwnerName = LocalPlayerName(),
        .KillIconPath = std::string(kKillIconGrenade),
        .Explosive = true,
        .ProjectileMeshPath = ProjectileMeshOf(ExplosionKind::Grenade, model),
        .IsFromLocalPlayer = true,
        .WeaponModelKey = model,
    });
}

} // namespace lumivex
