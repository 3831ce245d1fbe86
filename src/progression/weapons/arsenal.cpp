/*
 * Creates, finds, restores and removes the player's weapons across all classes. The active class's
 * weapons are in the player's bag and the others' in their profiles, so searches read the bag
 * first and skip the active class's profile list. New records come from Make, which numbers them,
 * and are put into a list by one of the two add methods, which then sync the profile; won and
 * returned weapons go through the chest path and are completed afterwards. Removal only changes
 * the lists: it neither saves nor empties equipment slots.
 */
#include "progression/weapons/arsenal.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_title.h"
#include "content/data_manager.h"
#include "progression/profiles/class_profile.h"
#include "progression/weapons/weapon_refit.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

namespace lumivex {
namespace {

// The resource outranks the stated subtype, which counts only when the lookup gives less than 1.
int SubtypeOf(const NewWeapon& weapon) {
    const int subtype = ResolveWeaponSubTypeFromId(weapon.Resource);
    return subtype < 1 ? weapon.Subtype : subtype;
}

/// The name of a weapon won at auction was written by its seller. It is pasted into many rich texts and
/// toasts, so it loses its tags and line breaks once, here.
std::string PlainName(std::string name) {
    // Replaces byte for byte: "<b>Axe" becomes "(b)Axe". The unsigned cast matters for UTF-8,
    // whose bytes from 0x80 up would be negative as signed chars and turn into spaces.
    for (char& c : name) {
        if (c == '<') c = '(';
        if (c == '>') c = ')';
        if (static_cast<unsigned char>(c) < ' ') c = ' ';
    }
    return name;
}

// Lists may contain null entries, which are passed over.
WeaponRef FindIn(const WeaponList& weapons, std::string_view instanceId) {
    const auto at = std::ranges::find_if(
        weapons, [&](const WeaponRef& weapon) { return weapon && weapon->InstanceId == instanceId; });
    return at == weapons.end() ? nullptr : *at;
}

} // namespace

// The lower bounds differ on purpose: a won grade of 0 means that there is none, while a grade
// starts at 1.
void BringIntoRange(OwnedWeaponInstance& weapon) {
    weapon.Grade = std::clamp(weapon.Grade, 1, 5);
    weapon.RefitLevel = std::clamp(weapon.RefitLevel, 0, 20);
    weapon.RefitExp = std::max(0, weapon.RefitExp);
    weapon.WonGrade = std::clamp(weapon.WonGrade, 0, 5);
    weapon.PaidGold = std::max(0, weapon.PaidGold);
    weapon.FusionAttrValue = std::clamp(weapon.FusionAttrValue, 0.0f, 100.0f);
    weapon.FusionMasteryRatio = eng::clamp01(weapon.FusionMasteryRatio);
}

void FollowLiveName(OwnedWeaponInstance& weapon) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content || weapon.Resource.empty()) return;
    // The own name goes back first, so repeated calls never mistake a live name for it. With own
    // name A and live name X, the weapon shows X and keeps A; if the rule changes to Y it shows Y
    // and still keeps A; if the rule goes, it shows A and OwnName is empty.
    if (!weapon.OwnName.empty()) weapon.DisplayName = std::exchange(weapon.OwnName, {});
    const std::string folder = ExtractWeaponFolderToken(weapon.Resource);
    const std::string* const live = content->Texts().WeaponDisplayOverrides.find(folder);
    if (!live) return;
    // A weapon that was bought meanwhile has no name but that one.
    const std::string* const sold = content->Shop().LoadedNames.find(folder);
    weapon.OwnName = sold && weapon.DisplayName == *live ? *sold : weapon.DisplayName;
    weapon.DisplayName = *live;
}

// Decided by the resource; the record's OccupationMask is not consulted.
bool CanOccupationEquipOwnedWeapon(Occupation occ, const OwnedWeaponInstance* weapon) {
    return weapon && CanOccupationUseWeapon(occ, weapon->Resource);
}

std::string Arsenal::NextInstanceId() { return "W" + std::to_string(_player._nextInstanceSeq++); }

// The subtype and mask of the description are ignored in favour of the arguments, which the
// callers have resolved. RefitExp stays 0 whatever the level.
WeaponRef Arsenal::Make(const NewWeapon& weapon, int subtype, int occupationMask) {
    auto instance = std::make_shared<OwnedWeaponInstance>();
    instance->InstanceId = NextInstanceId();
    instance->Sid = weapon.Sid;
    instance->Resource = weapon.Resource;
    instance->DisplayName = PlainName(weapon.DisplayName);
    instance->Subtype = subtype;
    instance->OccupationMask = occupationMask;
    instance->Grade = std::clamp(weapon.Grade, 1, 5);
    instance->RefitLevel = std::clamp(weapon.RefitLevel, 0, 20);
    instance->IsStarter = weapon.IsStarter;
    // Needs the resource and the cleaned name, so it comes after both are set.
    FollowLiveName(*instance);
    return instance;
}

WeaponRef Arsenal::AddWeaponInstance(const NewWeapon& weapon) {
    const int subtype = SubtypeOf(weapon);
    const Occupation active = _player._activeProfileOcc;
    // A starter skips this check and stays with the active class even if that class can't use it.
    if (!weapon.IsStarter && !CanOccupationUseWeapon(active, weapon.Resource))
        return AddWeaponInstanceForChestDrop(weapon, active);
    const Occupation primary = ResolvePrimaryOccupationForWeapon(weapon.Resource);
    const WeaponRef instance =
        Make(weapon, subtype, primary == Occupation::None ? kAllClassesMask : MaskOf(primary));
    _player.WeaponInventory.push_back(instance);
    _player.OwnedWeapons.add(instance->Resource);
    _changes.SyncActiveCharacterProfile(true);
    return instance;
}

// The given class keeps a weapon that it can use; otherwise the weapon goes to its primary class.
// Without a primary class it stays with the given one.
WeaponRef Arsenal::AddWeaponInstanceForChestDrop(const NewWeapon& weapon, Occupation activeOcc,
                                                 Occupation* destOcc) {
    const int subtype = SubtypeOf(weapon);
    Occupation destination = ClampOccupation(activeOcc);
    if (!CanOccupationUseWeapon(destination, weapon.Resource)) {
        const Occupation primary = ResolvePrimaryOccupationForWeapon(weapon.Resource);
        if (primary != Occupation::None) destination = primary;
    }
    NewWeapon dropped = weapon;
    dropped.IsStarter = false;
    // A grenade may be used by all classes, yet it is still stored in just one class's list.
    const WeaponRef instance =
        Make(dropped, subtype, subtype == kGrenadeSubtype ? kAllClassesMask : MaskOf(destination));
    // OwnedWeapons goes with the active bag, so a weapon for another class is not entered there.
    // RemoveWeapon follows the same rule.
    if (destination == _player._activeProfileOcc) {
        _player.WeaponInventory.push_back(instance);
        _player.OwnedWeapons.add(instance->Resource);
    } else {
        _player._charProfiles[destination].Weapons.push_back(instance);
    }
    if (destOcc) *destOcc = destination;
    _changes.SyncActiveCharacterProfile(true);
    return instance;
}

WeaponRef Arsenal::GiveWonWeapon(const WonWeapon& won, Occupation activeOcc, Occupation* destOcc) {
    constexpr int kMissingGrade = 4;
    NewWeapon weapon{.Sid = won.Sid,
                     .Resource = won.Resource,
                     .DisplayName = eng::blank(won.Name) ? ShortWeaponTitle(won.Resource) : won.Name,
                     .Subtype = ResolveWeaponSubTypeFromId(won.Resource),
                     .OccupationMask = won.OccupationMask,
                     .Grade = won.Grade <= 0 ? kMissingGrade : std::clamp(won.Grade, 2, 5),
                     .RefitLevel = won.RefitLevel};
    // Has to be settled before the mesh path is resolved, which takes the subtype.
    if (weapon.Subtype < 1) weapon.Subtype = won.Subtype;
    // A path is what some player owned; its model may not be mounted at present.
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (content && won.Resource.find('/') == std::string::npos)
        weapon.Resource = content->Models().ResolveVerifiedWeaponMeshPath(won.Resource, weapon.Subtype);

    // Lives until the return, so the fields filled in after the add still belong to this batch.
    const PlayerChanges::SaveBatch batch(_changes);
    WeaponRef given = AddWeaponInstanceForChestDrop(weapon, activeOcc, destOcc);
    // Read from the new record, so it is the grade after clamping.
    given->WonGrade = given->Grade;
    // Make has set the level but no experience, so the two are matched here.
    EnsureWeaponExpSyncedWithLevel(given.get());
    if (won.FusionAttrType >= 0) {
        given->FusionAttrType = won.FusionAttrType;
        given->FusionAttrValue = won.FusionAttrValue;
        given->FusionMasteryRatio = won.FusionMasteryRatio;
    }
    return given;
}

// Adds a plain weapon first, which settles the class and a fresh id, then overwrites that record
// in place. The list shares the record and so sees the restored values.
WeaponRef Arsenal::TakeBackWeapon(const OwnedWeaponInstance& weapon, Occupation activeOcc) {
    const PlayerChanges::SaveBatch batch(_changes);
    WeaponRef back = AddWeaponInstanceForChestDrop({.Resource = weapon.Resource,
                                                    .DisplayName = weapon.DisplayName,
                                                    .Subtype = weapon.Subtype,
                                                    .OccupationMask = weapon.OccupationMask},
                                                   activeOcc);
    // The assignment also brings the old id, so the fresh one is saved from the replaced value and
    // put back.
    const OwnedWeaponInstance added = std::exchange(*back, weapon);
    back->InstanceId = added.InstanceId;
    // The restored names bypassed the cleaning in Make. Clean them before the live name is
    // applied, and bring the level into range before the experience is matched to it.
    for (std::string* name : {&back->DisplayName, &back->OwnName}) *name = PlainName(std::move(*name));
    FollowLiveName(*back);
    BringIntoRange(*back);
    EnsureWeaponExpSyncedWithLevel(back.get());
    return back;
}

WeaponRef Arsenal::FindWeaponInstance(std::string_view instanceId) const {
    if (instanceId.empty()) return nullptr;
    if (WeaponRef found = FindIn(_player.WeaponInventory, instanceId)) return found;
    for (const Occupation occ : kOccupations) {
        if (occ == _player._activeProfileOcc) continue;
        if (WeaponRef found = FindIn(_player._charProfiles[occ].Weapons, instanceId)) return found;
    }
    return nullptr;
}

WeaponList Arsenal::GetAllOwnedWeaponsAcrossAllClasses() const {
    WeaponList all;
    // The views point into the records' own ids, which stay alive because the lists hold the
    // records during the call.
    std::unordered_set<std::string_view> taken;
    const auto take = [&](const WeaponList& weapons) {
        for (const WeaponRef& weapon : weapons) {
            // Records without an id can't be told apart, so each is kept. Of several with the same
            // id the first wins, and the bag comes before the profiles.
            if (weapon && (weapon->InstanceId.empty() || taken.insert(weapon->InstanceId).second))
                all.push_back(weapon);
        }
    };
    take(_player.WeaponInventory);
    for (const Occupation occ : kOccupations) {
        if (occ != _player._activeProfileOcc) take(_player._charProfiles[occ].Weapons);
    }
    return all;
}

WeaponRef Arsenal::GetEquippedWeaponInstance(Occupation occ, int slotIdx) const {
    occ = ClampOccupation(occ);
    WeaponRef equipped =
        FindWeaponInstance(_player.EquippedWeaponInstanceIds[occ][std::clamp(slotIdx, 0, 2)]);
    if (CanOccupationEquipOwnedWeapon(occ, equipped.get())) return equipped;
    // The slot plays no part here, so two empty slots both return the same weapon.
    for (const WeaponRef& weapon : _player.WeaponInventory) {
        if (CanOccupationEquipOwnedWeapon(occ, weapon.get())) return weapon;
    }
    return nullptr;
}

int Arsenal::GetEffectiveVisualRefitLevel(Occupation occ, int slotIdx) const {
    const WeaponRef weapon = GetEquippedWeaponInstance(occ, slotIdx);
    return weapon ? weapon->RefitLevel : 0;
}

int Arsenal::GetShowroomPreviewRefitLevel(Occupation occ, int slotIdx, bool allowWorkshopPreview,
                                          int activeSlotIdx) const {
    // An override of 0 counts as a preview; a negative one means none. Slots other than the active
    // one show their real level.
    if (slotIdx == activeSlotIdx && allowWorkshopPreview && _player.PreviewRefitLevelOverride >= 0)
        return _player.PreviewRefitLevelOverride;
    return GetEffectiveVisualRefitLevel(occ, slotIdx);
}

int Arsenal::FindEquippedSlotForInstance(Occupation occ, std::string_view instanceId) const {
    // Without this check an empty id would match a slot that holds an empty one.
    if (instanceId.empty()) return -1;
    const auto& slots = _player.EquippedWeaponInstanceIds[occ];
    const auto at = std::ranges::find(slots, instanceId);
    return at == slots.end() ? -1 : static_cast<int>(at - slots.begin());
}

// Looks at the current slots and at those stored in the profiles; a mention in either counts.
bool Arsenal::IsWeaponEquippedAnywhere(std::string_view instanceId) const {
    if (instanceId.empty()) return false;
    for (const Occupation occ : kOccupations) {
        if (FindEquippedSlotForInstance(occ, instanceId) >= 0) return true;
        const auto& stored = _player._charProfiles[occ].EquippedWeaponIds;
        if (std::ranges::find(stored, instanceId) != stored.end()) return true;
    }
    return false;
}

// Compares addresses, not ids, so a copy of a record is not found. The result points into the
// player state.
WeaponList* Arsenal::FindHoldingList(const OwnedWeaponInstance* weapon) {
    if (!weapon) return nullptr;
    const auto holds = [&](const WeaponList& list) {
        return std::ranges::any_of(list, [&](const WeaponRef& held) { return held.get() == weapon; });
    };
    if (holds(_player.WeaponInventory)) return &_player.WeaponInventory;
    for (const Occupation occ : kOccupations) {
        WeaponList& storedWeapons = _player._charProfiles[occ].Weapons;
        if (occ != _player._activeProfileOcc && holds(storedWeapons)) return &storedWeapons;
    }
    return nullptr;
}

bool Arsenal::RemoveWeapon(const OwnedWeaponInstance* weapon) {
    WeaponList* const list = FindHoldingList(weapon);
    if (!list) return false;
    const auto at = std::ranges::find_if(*list, [&](const WeaponRef& held) { return held.get() == weapon; });
    // Keeps the record alive after the erase, since its resource is still read below and the list
    // may have held the last reference.
    const WeaponRef removed = std::move(*at);
    list->erase(at);
    const auto sameResource = [&](const WeaponRef& held) {
        return held && eng::equalCaseless(held->Resource, removed->Resource);
    };
    // The resource stays marked as owned while the bag holds another weapon with it: of two equal
    // rifles, only removing the second clears the mark. Other classes' lists don't count.
    if (list == &_player.WeaponInventory && std::ranges::none_of(*list, sameResource))
        _player.OwnedWeapons.erase(removed->Resource);
    return true;
}

} // namespace lumivex
