/*
 * Manages what the hero's weapon slots hold, which one is in hand and how their magazines fill
 * again. Equipping replaces a slot through Load and then makes it active; switching changes just
 * the active index and delays the next shot. A reload is a countdown inside the slot: StartReload
 * sets it, and TickWeaponSlotsReload has to be called regularly to finish it. All rocket launchers
 * share one cooldown, which the fire delay and the progress queries both take into account.
 * Equipped ids must be written before Load, because the magazine bonus is looked up by occupation
 * and slot.
 */
#include "battle/weapons/weapon_slots.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/hero_hands.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "battle/weapons/melee_contacts.h"
#include "battle/weapons/weapon_specs.h"
#include "content/catalogs/weapon_classes.h"
#include "content/occupation.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

namespace {

// Values of the setting `AutoWeaponSwitchMode`; 0 goes back to the previous slot.
constexpr int kAutoSwitchRound = 1, kAutoSwitchOff = 2;

constexpr float kSwitchDelaySeconds = 0.14f;
constexpr float kDrawClipSpeed = 1.15f;

bool IsSlotIndex(int slotIdx) { return slotIdx >= 0 && slotIdx < kBattleWeaponSlots; }

// The share of the time that has passed: 0.5 seconds left of 2 give 0.75. The lower bound keeps a
// duration of 0 from dividing by zero.
float Progress(float secondsLeft, float duration) {
    return eng::clamp01(1 - secondsLeft / std::max(duration, 0.01f));
}

} // namespace

WeaponSlots::WeaponSlots(BattleState& state, const Dependencies& uses)
    : _state(state), _loadout(*state.Loadout), _uses(uses) {}

void WeaponSlots::SwitchToWeaponSlot(int slotIndex, bool playSwapSfx) {
    // Wraps in both directions. The second addition is needed because % keeps the sign: -1 ends up
    // as the last slot.
    const int target = (slotIndex % kBattleWeaponSlots + kBattleWeaponSlots) % kBattleWeaponSlots;
    const bool inBattle = _state.Match->InBattle;
    const bool holdsOtherModel = _loadout.TempSpurtKnifeVisualActive || _loadout.TempBowVisualActive ||
                                 !_uses.Showroom.State().TryOn.PreviewOverrideWeaponId.empty();
    // Choosing the slot in hand does nothing in battle, unless a temporary or tried-on model is
    // shown. Then the switch must run to bring the slot's own weapon back. Outside battle it runs
    // in any case and poses the showroom hero again.
    if (inBattle && target == _loadout.ActiveWeaponSlot && !holdsOtherModel) return;

    ClearTryOnWeapon();
    _loadout.TempSpurtKnifeVisualActive = _loadout.TempBowVisualActive = false;
    _loadout.TempSpurtKnifeTimer = _loadout.TempBowSkillRestoreTimer = 0;
    if (_state.Input->AimToggled) _uses.Sights.CancelAim();
    // Changes just on a real switch. Otherwise choosing the active slot again would make it its
    // own predecessor, and the way back would be lost.
    if (target != _loadout.ActiveWeaponSlot)
        _loadout.PreviousWeaponSlot = std::exchange(_loadout.ActiveWeaponSlot, target);

    const WeaponSlotDef& weapon = _loadout.ActiveWeapon();
    _loadout.FireTimer = kSwitchDelaySeconds;
    // Swapping one launcher for another doesn't get round the cooldown: with 1.2 seconds left the
    // timer becomes 1.2, not 0.14.
    if (weapon.WeaponClass == WeaponClass::Rpg)
        _loadout.FireTimer = std::max(_loadout.FireTimer, SharedRpgCooldownRemaining());

    if (!inBattle)
        PoseShowroomHero(weapon.ModelId, true);
    else if (_uses.Hands.CanHoldWeapon())
        ShowSwitchInBattle();
    if (auto* sound = MobileSoundSynthesizer::Instance(); sound && playSwapSfx)
        sound->PlayWeaponSwapByClass(TraitsOf(weapon.WeaponClass).Name, weapon.ModelId);
    // Raised last, when the slot, the timers and the model have been updated.
    RaiseWeaponSwitched();
}

void WeaponSlots::ShowSwitchInBattle() {
    WeaponSlotDef& weapon = _loadout.ActiveWeapon();
    _uses.Hands.MountActiveWeapon();
    TriggerEquippedWeaponPropClip(_state.Body->PlayerWeaponSocket, "change", false, kDrawClipSpeed);
    if (PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator) {
        animator->ResetCombatIdleFidget();
        // There are three cases: a reload that went on in the holster is picked up, an empty gun
        // starts to reload, and anything else plays the draw clip. StartReload shows its own clip,
        // so none is started for it here.
        if (weapon.IsSlotReloading()) {
            const float duration = weapon.SlotReloadDuration;
            // The less time is left, the faster the clip: 1 second left of 2 plays it at double
            // speed. The inner maximum keeps the upper bound of the clamp from falling below 0.25,
            // which std::clamp doesn't allow.
            const float left = std::clamp(weapon.SlotReloadTimer, 0.25f, std::max(duration, 0.25f));
            animator->TriggerActionOverlay("stdreload",
                                           {.speedMultiplier = std::clamp(duration / left, 0.7f, 2.2f)});
        } else if (weapon.CurrentAmmo < 1 && MagSize() >= 1 && !IsMeleeClass(weapon.WeaponClass)) {
            StartReload(weapon);
        } else {
            animator->TriggerActionOverlay("stdchange", {.speedMultiplier = 1.18f});
            ShowHandEffect(0.36f, 0.45f);
        }
    }
    if (IsSharedRoom(_state))
        _state.Outside->Room->Send<RoomActionVfx>(SwapAction{_loadout.ActiveWeaponSlot});
}

void WeaponSlots::PoseShowroomHero(std::string_view modelId, bool playPropClip) {
    Showroom& stage = _uses.Showroom.Stage();
    _uses.Showroom.State().ShowroomPoseKey = kPoseArmedIdle;
    stage.RefreshShowroomHero();
    stage.AlignShowroomToCenteredFacingYaw();
    // Fetched after the refresh, so that the clip goes to the hero who stands there now. Without
    // an animator the weapon's own clip can still play.
    if (const eng::Ref<PdeSkeletonAnimator> animator = stage.Animator()) {
        animator->SetWeaponAnimFolderFromModel(modelId);
        animator->TriggerActionOverlay("stdchange", {.speedMultiplier = kDrawClipSpeed});
    }
    if (playPropClip) TriggerEquippedWeaponPropClip(stage.RightSocket(), "change", false, kDrawClipSpeed);
}

// Toggles between the last two slots. When the previous one is invalid or is the active one, slot
// 0 goes to 1 and any other slot goes to 0.
void WeaponSlots::CycleNextWeapon() {
    const int active = _loadout.ActiveWeaponSlot, previous = _loadout.PreviousWeaponSlot;
    const int fallback = active == 0 ? 1 : 0;
    SwitchToWeaponSlot(IsSlotIndex(previous) && previous != active ? previous : fallback, true);
}

void WeaponSlots::ClearTryOnWeapon() {
    TryOnState& tryOn = _uses.Showroom.State().TryOn;
    tryOn.PreviewOverrideWeaponId.clear();
    tryOn.PreviewTryOnLabel.clear();
}

void WeaponSlots::RaiseWeaponSwitched() {
    _state.Events->OnWeaponSwitched.raise(_loadout.ActiveWeaponSlot, _loadout.ActiveWeaponName());
}

/// A stealthed hero shows none: effects refuse him as their parent.
void WeaponSlots::ShowHandEffect(float scale, float life) {
    eng::Object* hand = _state.Body->PlayerWeaponSocket;
    if (!hand) return;
    _uses.Effects.Fx().SpawnAuthenticPcVfx(kHealVfx, hand->position(),
                                           {.Parent = hand, .Scale = scale, .Life = life});
}

// Returns false before anything is changed, either because the occupation can't use the weapon or
// because another slot holds it and swapping isn't allowed.
bool WeaponSlots::EquipWeaponInstanceToSlot(int slotIdx, const OwnedWeaponInstance* weapon,
                                            bool allowSwapIfEquippedElsewhere) {
    const Occupation occupation = ClampOccupation(_state.Setup->SelectedOccupation);
    if (!CanOccupationEquipOwnedWeapon(occupation, weapon)) return false;
    slotIdx = ClampWeaponSlot(slotIdx);

    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (systems) {
        auto& equippedIds = systems->EquippedWeaponInstanceIds[occupation];
        const int oldSlot = systems->Weapons().FindEquippedSlotForInstance(occupation, weapon->InstanceId);
        if (oldSlot >= 0 && oldSlot != slotIdx) {
            if (!allowSwapIfEquippedElsewhere) return false;
            // The ids are traded before the old slot is refilled, because the refill reads the id
            // that the slot has just received. With A in slot 0 and B in slot 1, equipping A to 1
            // leaves B in 0 and A in 1.
            std::swap(equippedIds[oldSlot], equippedIds[slotIdx]);
            RefillVacatedSlot(oldSlot);
        }
        // Needed for a weapon that no slot held before; after a trade it writes the same id again.
        equippedIds[slotIdx] = weapon->InstanceId;
    }
    ClearTryOnWeapon();
    Load(slotIdx, CreateSlotFromSpec(weapon->DisplayName, weapon->Resource));
    ActivateEquipped(slotIdx, weapon->Resource);
    // Comes after the slot has been loaded and activated, so listeners find the new weapon there.
    if (systems) systems->NotifyChanged();
    return true;
}

/// The slot takes the weapon that it was traded. Without one it is filled as class selection would fill it,
/// but never with a weapon that another slot holds.
void WeaponSlots::RefillVacatedSlot(int slotIdx) {
    // Relies on the game systems being present, which the caller has checked.
    const Arsenal& arsenal = LumivexGameSystems::Instance()->Weapons();
    const Occupation occupation = _state.Setup->SelectedOccupation;
    const WeaponRef weapon = arsenal.GetEquippedWeaponInstance(occupation, slotIdx);
    const int heldIn = weapon ? arsenal.FindEquippedSlotForInstance(occupation, weapon->InstanceId) : -1;
    // The arsenal can answer with a weapon whose id belongs to another slot. Using it would put
    // the same weapon into two slots, so the occupation's default is taken instead.
    const bool heldElsewhere = heldIn >= 0 && heldIn != slotIdx;
    Load(slotIdx,
         heldElsewhere ? CreateDefaultSlot(occupation, slotIdx) : CreateClassSlot(occupation, slotIdx));
}

// Prefers the first owned weapon of that model. If none is owned, or it can't be equipped, the
// plain model goes into the slot, provided that the occupation may use its type.
void WeaponSlots::EquipWeaponToSlot(int slotIdx, std::string_view weaponModelId) {
    if (weaponModelId.empty()) return;
    const std::string modelId(weaponModelId); // the view may point into the slot that is replaced
    slotIdx = ClampWeaponSlot(slotIdx);
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (systems) {
        const auto owned = std::ranges::find_if(systems->WeaponInventory, [&](const WeaponRef& weapon) {
            return weapon && eng::equalCaseless(weapon->Resource, modelId);
        });
        if (owned != systems->WeaponInventory.end() && EquipWeaponInstanceToSlot(slotIdx, owned->get(), true))
            return;
    }

    const Occupation occupation = ClampOccupation(_state.Setup->SelectedOccupation);
    if (!CanOccupationUseWeaponSubType(occupation, ResolveWeaponSubTypeFromId(modelId))) return;
    // The plain model is no owned instance, so the slot's old id must go. This has to happen
    // before Load asks for the slot's bonus.
    if (systems) systems->EquippedWeaponInstanceIds[occupation][slotIdx].clear();
    Load(slotIdx, CreateSlotFromSpec({}, modelId));
    ActivateEquipped(slotIdx, modelId);
}

void WeaponSlots::Load(int slotIdx, WeaponSlotDef weapon) {
    WeaponSlotDef& slot = _loadout.WeaponSlots[slotIdx];
    slot = std::move(weapon);
    // The slot must be replaced first: the magazine size is worked out from the weapon that lies
    // in it, and the old one would give the wrong number.
    slot.CurrentAmmo = GetEffectiveMagSize(slotIdx);
}

void WeaponSlots::ActivateEquipped(int slotIdx, std::string_view modelId) {
    // Set directly, so PreviousWeaponSlot and the fire timer stay as they were. The previous slot
    // can therefore equal the active one, a case that CycleNextWeapon and ChooseSlotAfterEmptying
    // handle.
    _loadout.ActiveWeaponSlot = slotIdx;
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayUiEquip();
    if (!_state.Match->InBattle) PoseShowroomHero(modelId, false);
    RaiseWeaponSwitched();
}

int WeaponSlots::GetEffectiveMagSize(int slotIdx) const {
    slotIdx = ClampWeaponSlot(slotIdx);
    const WeaponSlotDef& slot = _loadout.WeaponSlots[slotIdx];
    if (IsMeleeClass(slot.WeaponClass)) return kMeleeMagazine;
    // These classes hold a single round, whatever the weapon's base size or bonuses: a bow with a
    // base size of 5 still gets 1.
    if (slot.WeaponClass == WeaponClass::Rpg || slot.WeaponClass == WeaponClass::Grenade ||
        slot.WeaponClass == WeaponClass::Bow)
        return 1;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return slot.BaseMagSize +
           (systems ? systems->Stats().GetWeaponBonusMag(_state.Setup->SelectedOccupation, slotIdx) : 0);
}

void WeaponSlots::RefillAllMagazines() {
    for (int slotIdx = 0; slotIdx < kBattleWeaponSlots; ++slotIdx) {
        _loadout.WeaponSlots[slotIdx].CurrentAmmo = GetEffectiveMagSize(slotIdx);
        // Also ends a running reload, since the magazine is full already.
        _loadout.WeaponSlots[slotIdx].SlotReloadTimer = 0;
    }
}

// Compares addresses, not contents, so the argument must be a reference into the loadout. A copy
// would be taken for the active slot.
int WeaponSlots::IndexOf(const WeaponSlotDef& slot) const {
    for (int slotIdx = 0; slotIdx < kBattleWeaponSlots; ++slotIdx) {
        if (&_loadout.WeaponSlots[slotIdx] == &slot) return slotIdx;
    }
    return _loadout.ActiveWeaponSlot;
}

// Does nothing for a slot that is reloading already, so repeated calls don't start the countdown
// over. Melee weapons and full magazines are left alone too.
void WeaponSlots::StartReload(WeaponSlotDef& slot) {
    if (slot.IsSlotReloading() || IsMeleeClass(slot.WeaponClass)) return;
    const int slotIdx = IndexOf(slot);
    const int magazine = GetEffectiveMagSize(slotIdx);
    if (magazine < 1 || slot.CurrentAmmo >= magazine) return;

    // The full length is kept beside the countdown, because progress and clip speed are worked out
    // from it.
    slot.SlotReloadTimer = slot.SlotReloadDuration = ReloadDuration(slotIdx);
    slot.SlotRegenAccum = 0;
    if (slotIdx == _loadout.ActiveWeaponSlot) ShowReload(slot);
}

float WeaponSlots::ReloadDuration(int slotIdx) const {
    const WeaponSlotDef& slot = _loadout.WeaponSlots[slotIdx];
    const Occupation occupation = _state.Setup->SelectedOccupation;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // A factor on the reload time, so values below 1 shorten it; 1 leaves it unchanged.
    const float fusion =
        systems ? systems->Stats().GetWeaponFusionExtraBonuses(occupation, slotIdx).Reload : 1;
    const float base = slot.ReloadSeconds;

    if (slot.WeaponClass == WeaponClass::Grenade)
        return std::clamp(fusion * std::max(base, 4.6f), 4.4f, 5.2f);
    if (slot.WeaponClass == WeaponClass::Rpg) {
        const bool inHand = slotIdx == _loadout.ActiveWeaponSlot;
        // A holstered launcher takes longer: with a base of 2 and no bonus it needs 2.95 seconds,
        // against 2.2 in hand. The slot's place is read when the reload starts, so a later switch
        // doesn't change the time.
        return std::clamp(fusion * (inHand ? std::max(base, 2.2f) : std::max(1.22f * base, 2.95f)), 2.1f,
                          3.4f);
    }
    // The gunner needs a tenth less, within bounds: a base of 2.5 becomes 2.25 without a fusion
    // bonus.
    if (occupation == Occupation::Gunner) return std::clamp(0.9f * base * fusion, 1.85f, 2.7f);
    return std::max(base * fusion, 0.55f);
}

void WeaponSlots::ShowReload(const WeaponSlotDef& slot) {
    PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator;
    if (animator) {
        animator->CancelActiveGestureIfInterrupted();
        animator->ResetCombatIdleFidget();
    }
    // Grenades refill without a clip, a sound or a message to the room; the hero just drops his
    // gesture.
    if (slot.WeaponClass == WeaponClass::Grenade) return;

    // Speeds the clip so that it lasts about as long as the reload: a clip of 2 seconds for a
    // reload of 2.5 plays at 0.8. Without an animator 1.25 seconds are assumed, because the
    // weapon's own clip still needs a speed.
    const float clipSeconds = animator ? animator->GetResolvedActionClipDuration("stdreload") : 1.25f;
    const float speed = std::clamp(clipSeconds / std::max(slot.SlotReloadDuration, 0.35f), 0.58f, 2.35f);
    if (animator) animator->TriggerActionOverlay("stdreload", {.speedMultiplier = speed});
    TriggerEquippedWeaponPropClip(_state.Body->PlayerWeaponSocket, "reload", false, speed);
    ShowHandEffect(0.34f, 0.42f);
    if (auto* sound = MobileSoundSynthesizer::Instance())
        sound->PlayReloadByClass(TraitsOf(slot.WeaponClass).Name, slot.SlotReloadDuration, slot.ModelId);
    if (IsSharedRoom(_state))
        _state.Outside->Room->Send<RoomActionVfx>(ReloadAction{_loadout.ActiveWeaponSlot});
}

void WeaponSlots::TickWeaponSlotsReload(float dt) {
    // Lowered once per call and not in TickSlot, where it would run down once for every slot.
    _loadout.SharedRpgFireCooldownTimer = std::max(_loadout.SharedRpgFireCooldownTimer - dt, 0.0f);
    _uses.Melee.Tick(dt);
    // Holstered slots are included, so their reloads go on.
    for (int slotIdx = 0; slotIdx < kBattleWeaponSlots; ++slotIdx) TickSlot(slotIdx, dt);
}

void WeaponSlots::TickSlot(int slotIdx, float dt) {
    WeaponSlotDef& slot = _loadout.WeaponSlots[slotIdx];
    const bool inHand = slotIdx == _loadout.ActiveWeaponSlot;
    slot.SlotIdleTimeSinceShot += dt;
    if (slot.IsSlotReloading()) {
        slot.SlotReloadTimer -= dt;
        if (slot.IsSlotReloading()) return;
        slot.SlotReloadTimer = slot.SlotRegenAccum = 0;
        // The size is asked for now, not when the reload began, so a bonus gained or lost in
        // between counts.
        slot.CurrentAmmo = GetEffectiveMagSize(slotIdx);
        if (inHand) _uses.Hands.SyncEquippedWeaponChamberMeshVisibility(slot);
        return;
    }
    if (IsMeleeClass(slot.WeaponClass)) return;

    const bool gunner = _state.Setup->SelectedOccupation == Occupation::Gunner;
    if (slot.CurrentAmmo < 1) {
        // Just these reload by themselves when empty, even in the holster. Other guns wait for a
        // call to StartReload, such as the one made when they are drawn.
        if (gunner || slot.WeaponClass == WeaponClass::Grenade || slot.WeaponClass == WeaponClass::Rpg)
            StartReload(slot);
        return;
    }
    // The gunner's holstered guns refill by themselves.
    if (!gunner || inHand || slot.WeaponClass == WeaponClass::Rpg || slot.SlotIdleTimeSinceShot < 1.35f)
        return;
    const int magazine = GetEffectiveMagSize(slotIdx);
    if (slot.CurrentAmmo >= magazine) return;
    // A magazine of 30 gains about 11.3 rounds a second and is full after 2.65 seconds. Small ones
    // get at least 2.8 a second: 5 rounds would otherwise gain only 1.9.
    slot.SlotRegenAccum += std::max(static_cast<float>(magazine) / 2.65f, 2.8f) * dt;
    // At 60 frames a second those 11.3 rounds are about 0.19 per frame, which would be cut to 0
    // each time. The fraction is therefore saved up until a whole round comes out of it.
    const float wholeRounds = std::floor(slot.SlotRegenAccum);
    slot.SlotRegenAccum -= wholeRounds;
    slot.CurrentAmmo = std::min(slot.CurrentAmmo + static_cast<int>(wholeRounds), magazine);
}

void WeaponSlots::HandleOutOfAmmoAutoSwitch(WeaponSlotDef& emptiedSlot) {
    if (IsMeleeClass(emptiedSlot.WeaponClass)) return;
    const int switchMode = LumivexSettings::Instance().AutoWeaponSwitchMode;
    // The switch comes before the reload. The emptied weapon is then normally holstered, so it
    // reloads without clip or sound, and a launcher gets its longer holstered time. With switching
    // off it stays in hand and the reload is shown.
    if (switchMode != kAutoSwitchOff)
        SwitchToWeaponSlot(ChooseSlotAfterEmptying(IndexOf(emptiedSlot), switchMode), true);
    StartReload(emptiedSlot);
}

// Picks the next slot in turn or the previous one, depending on the setting. A launcher that would
// be followed by another launcher gives way to the first loaded weapon of a different class, as
// long as the shared cooldown has more than 0.05 seconds to run.
int WeaponSlots::ChooseSlotAfterEmptying(int emptiedIdx, int switchMode) const {
    int target = _loadout.PreviousWeaponSlot;
    if (switchMode == kAutoSwitchRound)
        target = (emptiedIdx + 1) % kBattleWeaponSlots;
    else if (!IsSlotIndex(target) || target == emptiedIdx)
        target = emptiedIdx == 0 ? 1 : 0;

    // A second rocket launcher couldn't fire either.
    const auto& slots = _loadout.WeaponSlots;
    if (slots[emptiedIdx].WeaponClass != WeaponClass::Rpg || slots[target].WeaponClass != WeaponClass::Rpg ||
        _loadout.SharedRpgFireCooldownTimer <= 0.05f)
        return target;
    const auto ready = std::ranges::find_if(slots, [](const WeaponSlotDef& slot) {
        return slot.WeaponClass != WeaponClass::Rpg && !slot.IsSlotReloading() && slot.CurrentAmmo >= 1;
    });
    // With nothing ready the original choice stands, launcher or not. IndexOf works here because
    // the search runs over the loadout's own array, not over a copy.
    return ready == slots.end() ? target : IndexOf(*ready);
}

int WeaponSlots::Ammo() const { return _loadout.ActiveWeapon().CurrentAmmo; }

int WeaponSlots::MagSize() const { return GetEffectiveMagSize(_loadout.ActiveWeaponSlot); }

bool WeaponSlots::IsReloading() const { return _loadout.ActiveWeapon().IsSlotReloading(); }

float WeaponSlots::ReloadProgress() const {
    const WeaponSlotDef& weapon = _loadout.ActiveWeapon();
    // The slot's own reload comes first here, even when the shared cooldown lasts longer. The
    // cooldown shows through the slot query once that reload is over.
    return weapon.IsSlotReloading() ? Progress(weapon.SlotReloadTimer, weapon.SlotReloadDuration)
                                    : GetWeaponSlotReloadProgress(_loadout.ActiveWeaponSlot);
}

// A launcher that waits for the shared cooldown counts as reloading even with a round loaded. An
// invalid index gives false.
bool WeaponSlots::IsWeaponSlotReloading(int slotIdx) const {
    return IsSlotIndex(slotIdx) &&
           (_loadout.WeaponSlots[slotIdx].IsSlotReloading() || IsSlotBlockedBySharedRpgCooldown(slotIdx));
}

float WeaponSlots::GetWeaponSlotReloadProgress(int slotIdx) const {
    if (!IsWeaponSlotReloading(slotIdx)) return 1;
    const WeaponSlotDef& slot = _loadout.WeaponSlots[slotIdx];
    // Shows whichever wait ends later. With 1 second of a 2-second reload left and 1.5 of a
    // 2-second cooldown, the result is 0.25 from the cooldown, not 0.5. A slot that waits for
    // neither has returned 1 above.
    if (IsSlotBlockedBySharedRpgCooldown(slotIdx) &&
        _loadout.SharedRpgFireCooldownTimer > slot.SlotReloadTimer)
        return Progress(_loadout.SharedRpgFireCooldownTimer, _loadout.SharedRpgFireCooldownDuration);
    return Progress(slot.SlotReloadTimer, slot.SlotReloadDuration);
}

bool WeaponSlots::IsSlotBlockedBySharedRpgCooldown(int slotIdx) const {
    return IsSlotIndex(slotIdx) && _loadout.WeaponSlots[slotIdx].WeaponClass == WeaponClass::Rpg &&
           _loadout.SharedRpgFireCooldownTimer > 0.01f;
}

float WeaponSlots::SharedRpgCooldownRemaining() const {
    return std::max(_loadout.SharedRpgFireCooldownTimer, 0.0f);
}

float WeaponSlots::SharedRpgCooldownDuration() const {
    // At least 0.1, even before a cooldown has been set, so the result can be used as a divisor.
    return std::max(_loadout.SharedRpgFireCooldownDuration, 0.1f);
}

} // namespace lumivex
