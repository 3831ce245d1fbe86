/*
 * Puts weapon models into the local hero's hand sockets and keeps the muzzle tip, animation clips,
 * stealth look and loaded round in step with them. Permanent and temporary models go through the
 * same mounting step. A temporary one leaves a flag and a time in the loadout, and the matching
 * restore function clears them and mounts the active slot again. The active slot itself never
 * changes here, so it always tells what to go back to.
 */
#include "battle/actors/hero_hands.h"

#include "avatar/actors/weapon_mount.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/stealth_look.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/view/scope.h"
#include "content/data_manager.h"
#include "content/weapon_class.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <string>

namespace lumivex {

bool HeroHands::CanHoldWeapon() const {
    return _state.Match->InBattle && _state.Body->PlayerWeaponSocket && LumivexDataManager::Instance();
}

void HeroHands::MountActiveWeapon() {
    if (!CanHoldWeapon()) return;
    const HeroLoadout& loadout = *_state.Loadout;
    // Without the game systems the weapon is still mounted, at refit level 0.
    int refitLevel = 0;
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        refitLevel = systems->Weapons().GetEffectiveVisualRefitLevel(_state.Setup->SelectedOccupation,
                                                                     loadout.ActiveWeaponSlot);
    }
    Mount(loadout.ActiveWeapon().ModelId, refitLevel);
}

void HeroHands::Mount(std::string_view modelId, int refitLevel) {
    HeroBody& body = *_state.Body;
    // The scope hides what the hero holds when it opens. The camera hides him again, with the new model.
    _sights.SetPlayerScopeHidden(false);
    // The old tip belongs to the model being replaced, so it has to be stored anew with each
    // mount.
    body.PlayerMuzzleTip =
        EquipWeaponOnSockets(body.PlayerWeaponSocket, body.PlayerLeftWeaponSocket, modelId, refitLevel);
    // The new model comes without the stealth look, so a hidden hero's weapon would be visible
    // until it is applied again.
    if (_state.Status->StealthTimer > 0) _effects.Stealth().SetPlayerStealthVisual(true, true);
    if (body.PlayerAnimator) body.PlayerAnimator->SetWeaponAnimFolderFromModel(modelId);
}

void HeroHands::EquipTempBowForRainSkillIfNeeded() {
    const HeroLoadout& loadout = *_state.Loadout;
    if (!CanHoldWeapon() || loadout.ActiveWeapon().WeaponClass == WeaponClass::Bow) return;
    // Takes the first slot with a bow that names a model, so the hero shows his own bow where he
    // has one.
    const auto bow = std::ranges::find_if(loadout.WeaponSlots, [](const WeaponSlotDef& slot) {
        return slot.WeaponClass == WeaponClass::Bow && !slot.ModelId.empty();
    });
    ShowTemporaryModel(bow == loadout.WeaponSlots.end() ? kDefaultBowModel : bow->ModelId, 0.42f);
}

void HeroHands::EquipTempGrenadeForThrowIfNeeded(std::string_view grenadeKey) {
    const std::string& held = _state.Loadout->ActiveWeapon().ModelId;
    // A slot without a model counts as not holding the grenade, so the temporary one is shown.
    if (!CanHoldWeapon() || (!held.empty() && eng::containsCaseless(held, grenadeKey))) return;
    ShowTemporaryModel(eng::format("mesh/weapon/{0}/rv1_lod0", grenadeKey), 0.45f);
}

void HeroHands::ShowTemporaryModel(std::string_view modelId, float seconds) {
    // Settles a pending spurt knife first; its later restore would otherwise put the slot's weapon
    // over this model too early.
    RestoreTempSpurtWeaponIfNeeded();
    Mount(modelId, 0);
    // Shared by bows and grenades, so one restore function serves both. A second temporary model
    // simply overwrites the time.
    _state.Loadout->TempBowVisualActive = true;
    _state.Loadout->TempBowSkillRestoreTimer = seconds;
}

void HeroHands::RestoreTempBowIfNeeded() {
    HeroLoadout& loadout = *_state.Loadout;
    if (!loadout.TempBowVisualActive) return;
    loadout.TempBowVisualActive = false;
    loadout.TempBowSkillRestoreTimer = 0;
    MountActiveWeapon();
}

void HeroHands::RestoreTempSpurtWeaponIfNeeded() {
    HeroLoadout& loadout = *_state.Loadout;
    if (!loadout.TempSpurtKnifeVisualActive) return;
    loadout.TempSpurtKnifeVisualActive = false;
    loadout.TempSpurtKnifeTimer = 0;
    MountActiveWeapon();
}

void HeroHands::SyncEquippedWeaponChamberMeshVisibility(const WeaponSlotDef& slot) {
    const HeroBody& body = *_state.Body;
    if (!body.PlayerWeaponSocket) return;
    // Searches the model's parts only after a new muzzle tip shows that the weapon was changed. A
    // search without a result is remembered too, so models without this part aren't searched again
    // on each call.
    if (_chamberMeshMuzzleId != body.PlayerMuzzleTip.id()) {
        _chamberMeshMuzzleId = body.PlayerMuzzleTip.id();
        _chamberMesh = FindBoneByNames(body.PlayerWeaponSocket, {"WeaponMagazineOrAmmoMesh"});
    }
    if (!_chamberMesh) return;

    const bool showsRound = TraitsOf(slot.WeaponClass).ShowsRound;
    // A bow with no ammo or in the middle of a reload hides its round; classes without a visible
    // round keep the mesh shown.
    const bool shown = !showsRound || (slot.CurrentAmmo >= 1 && !slot.IsSlotReloading());
    if (_chamberMesh->active() != shown) _chamberMesh->setActive(shown);
}

} // namespace lumivex
