/*
 * Moves the whole progression between the player state and one JSON envelope, for the device and
 * for the cloud. The envelope combines values shared by all classes, taken from the player's
 * fields, with the profiles, which the writer reads directly. Both ways in reject an envelope with
 * too few classes before changing anything, then take the shared values and after them the
 * profiles. Loading from the device also restores money, while the import stores its result on the
 * device and loads the active class.
 */
#include "content/catalogs/weapon_classes.h"
#include "engine/store.h"
#include "progression/chests/chest_holdings.h"
#include "progression/items/quick_items.h"
#include "progression/items/timed_wings.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/stored_record.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <unordered_set>

namespace lumivex {
namespace {

constexpr std::string_view kProfilesKey = "LX_IsolatedCharProfiles_v46";

/// A counter near the max would soon overflow. It came from external data, so counting resumes from a lower
/// value.
int UsableSeq(int stored) { return stored > 2'100'000'000 ? 2'000'000'000 : stored; }

// More profiles than classes are accepted, because an older save may carry a fifth one whose
// weapons are migrated. With four classes, three profiles are refused and five pass.
bool HasAllClasses(const AllCharacterProfilesEnvelope& envelope) {
    return envelope.Profiles.size() >= kOccupationCount;
}

// Raises negative counts to zero and keeps the positions: {3, -1, 2} becomes {3, 0, 2}.
std::vector<int> NotNegative(std::vector<int> counts) {
    for (int& count : counts) count = std::max(0, count);
    return counts;
}

/// Weapons of a class that no longer exists go to those that can use them.
void MigrateLegacySamuraiWeaponsIntoFourClasses(const std::vector<CharacterSlotIsolatedProfile>& stored,
                                                PerClass<CharacterSlotIsolatedProfile>& profiles) {
    // The profile after the last current class is the one of the removed class. The caller has
    // moved the others out by now, but this one is still intact.
    if (stored.size() > kOccupationCount) {
        for (const WeaponRef& weapon : stored[kOccupationCount].Weapons) {
            // The resource is what weapons are compared by below, so one without it cannot be
            // matched.
            if (!weapon || weapon->Resource.empty()) continue;
            const Occupation occ =
                weapon->Subtype == kBowSubtype ? Occupation::Guardian : Occupation::Assassin;
            WeaponList& owner = profiles[occ].Weapons;
            const auto same = [&](const WeaponRef& owned) {
                return eng::equalCaseless(owned->Resource, weapon->Resource);
            };
            // A class that already owns the model gets no second one. This also covers repeated
            // imports of the same save and two equal weapons in the old profile, as the first is
            // in the list when the second is checked.
            if (std::ranges::any_of(owner, same)) continue;
            // The mask and the starter flag are changed on the copy, so the weapon in the envelope
            // keeps its values.
            owner.push_back(CloneWeaponInstance(weapon.get()));
            owner.back()->OccupationMask = MaskOf(occ);
            owner.back()->IsStarter = false;
        }
    }
    // Runs for saves with four profiles too, as their weapons can still carry the removed class.
    for (CharacterSlotIsolatedProfile& profile : profiles) {
        for (const WeaponRef& weapon : profile.Weapons) RemoveRetiredClass(*weapon);
    }
}

} // namespace

// Reads the shared values from the fields as they are now. The battle items are left out and added
// by the cloud export alone.
AllCharacterProfilesEnvelope ClassProfiles::BuildEnvelope() const {
    AllCharacterProfilesEnvelope envelope;
    envelope.ActiveOcc = _player._activeProfileOcc;
    envelope.NextInstanceSeq = _player._nextInstanceSeq;
    envelope.SharedGold = _player.LocalGold;
    envelope.SharedTem = _player.LocalTem;
    envelope.SharedStars = _player.LocalStars;
    envelope.SharedMedals = _player.LocalMedals;
    envelope.SharedSteel = _player.SteelCount;
    envelope.SharedComposite = _player.CompositeCount;
    envelope.SharedLuck = _player.LuckGearCount;
    envelope.SharedTrans = _player.TranslationGearCount;
    envelope.SharedAbrasive = _player.AbrasiveCount;
    envelope.SharedLock = _player.PropertyLockCount;
    envelope.SharedUnbind = _player.UnbindCardCount;
    envelope.SharedDrill = _player.SocketDrillCount;
    envelope.SharedPetFoods = _player.PetFoods;
    envelope.ChestCounts = _player.OwnedChestCounts;
    envelope.ChestKeyCounts = _player.OwnedChestKeyCounts;
    envelope.WingExpiries = _wings.ExportWingExpiriesList();
    envelope.Account = AccountRecordOf(_player);
    return envelope;
}

// Used by both ways in, so it leaves out money: the device load sets it itself, and the import
// keeps the local amounts.
void ClassProfiles::TakeShared(const AllCharacterProfilesEnvelope& envelope) {
    _player._activeProfileOcc = ClampOccupation(envelope.ActiveOcc);
    // The counter never goes back, or ids already given out here could be given out again. With
    // 500 here and 300 stored it stays 500.
    _player._nextInstanceSeq = std::max(_player._nextInstanceSeq, UsableSeq(envelope.NextInstanceSeq));
    _player.SteelCount = envelope.SharedSteel;
    _player.CompositeCount = envelope.SharedComposite;
    _player.LuckGearCount = envelope.SharedLuck;
    _player.TranslationGearCount = envelope.SharedTrans;
    _player.AbrasiveCount = envelope.SharedAbrasive;
    _player.PropertyLockCount = envelope.SharedLock;
    _player.UnbindCardCount = envelope.SharedUnbind;
    _player.SocketDrillCount = envelope.SharedDrill;
    // A negative value leaves the local amount unchanged.
    if (envelope.SharedPetFoods >= 0) _player.PetFoods = envelope.SharedPetFoods;
    _player.OwnedChestCounts = NotNegative(envelope.ChestCounts);
    _player.OwnedChestKeyCounts = NotNegative(envelope.ChestKeyCounts);
    _player.ChestCodes = envelope.Account ? envelope.Account->ChestCodes : std::vector<std::string>();
    // The stored lists may have another length than the current chests need, so sizing has to
    // follow the assignments above.
    EnsureChestArraysSized(_player);
    if (envelope.Account) TakeAccountRecord(_player, *envelope.Account);
}

// Repairs the stored weapons, then moves each profile into the player state. The envelope must
// hold a profile for every class, which both callers check, and is partly emptied afterwards.
void ClassProfiles::TakeProfiles(AllCharacterProfilesEnvelope& envelope) {
    const auto isNone = [](const WeaponRef& weapon) {
        // Either an id or a resource is enough to keep a weapon; a missing id is assigned below.
        // Null entries have to go first, since the loop dereferences each one.
        return !weapon || (weapon->InstanceId.empty() && weapon->Resource.empty());
    };
    for (CharacterSlotIsolatedProfile& profile : envelope.Profiles) {
        std::erase_if(profile.Weapons, isNone);
        // Ids are compared within one profile only. For the ids "a", "a" and "", the first weapon
        // keeps its id and the other two get new ones.
        std::unordered_set<std::string> ids;
        for (const WeaponRef& weapon : profile.Weapons) {
            BringIntoRange(*weapon);
            FollowLiveName(*weapon);
            // Weapons are looked up by id; one without a unique id could be neither equipped nor decomposed.
            while (weapon->InstanceId.empty() || !ids.insert(weapon->InstanceId).second)
                weapon->InstanceId = _arsenal.NextInstanceId();
        }
    }
    // These ids may refer to removed weapons; loading a class refills its row.
    _player.EquippedWeaponInstanceIds = {};
    for (const Occupation occ : kOccupations) {
        // A damaged class profile never loses its weapons.
        CharacterSlotIsolatedProfile& stored = envelope.Profiles[NumberOf(occ)];
        // A stored profile without weapons is skipped as a whole, so its skills and cards are not
        // taken either.
        if (!stored.Weapons.empty()) _player._charProfiles[occ] = std::move(stored);
    }
    MigrateLegacySamuraiWeaponsIntoFourClasses(envelope.Profiles, *_player._charProfiles);
    // This removes what has expired from the profiles, so they have to be here.
    _wings.ImportWingExpiriesList(envelope.WingExpiries);
}

void ClassProfiles::PersistCharacterProfilesToPrefs() {
    // While a class is being loaded, the state may be half replaced, and saving it would overwrite
    // a complete profile set.
    if (_player._isLoadingProfileRuntime) return;
    eng::Preferences& store = eng::preferences();
    store.setText(kProfilesKey, _writer.Write(BuildEnvelope(), *_player._charProfiles));
    store.flush();
    // Raised after the data has been stored, so a listener does not run ahead of the save.
    _changes.Saved.raise();
}

void ClassProfiles::LoadCharacterProfilesFromPrefs() {
    // A save that is absent or fails the check leaves the state as it was before the call.
    auto envelope = ReadStoredRecord<AllCharacterProfilesEnvelope>(kProfilesKey, HasAllClasses);
    if (!envelope) return;
    TakeShared(*envelope);
    if (envelope->Account) _player.OwnerAccount = envelope->Account->Owner;
    _player.LocalGold = envelope->SharedGold;
    _player.LocalTem = envelope->SharedTem;
    _player.LocalStars = envelope->SharedStars;
    _player.LocalMedals = envelope->SharedMedals;
    TakeProfiles(*envelope);
}

std::string ClassProfiles::ExportCloudEnvelopeJson() {
    // Changes since the last save exist only in the fields, and the writer reads the profiles.
    SaveActiveRuntimeIntoProfile(_player._activeProfileOcc);
    AllCharacterProfilesEnvelope envelope = BuildEnvelope();
    envelope.BattleItemsCsv = _items.ExportBattleItemsCsv();
    envelope.BattleMedicineCountsCsv = _items.ExportBattleMedicineCountsCsv();
    return _writer.Write(envelope, *_player._charProfiles);
}

void ClassProfiles::ImportCloudEnvelopeJson(std::string_view json) {
    auto envelope = eng::fromJson<AllCharacterProfilesEnvelope>(json);
    // This check stands before the first assignment, so an incomplete envelope changes nothing.
    if (!envelope || !HasAllClasses(*envelope)) return;
    TakeShared(*envelope);
    // The imported counts and items are applied after the starter medicines, and the result is
    // stored once at the end.
    _items.EnsureStarterBattleMedicinesSeeded(false);
    _items.ImportBattleMedicineCountsCsv(envelope->BattleMedicineCountsCsv);
    _items.ApplyBattleItemsCsv(envelope->BattleItemsCsv);
    _items.PersistBattleQuickItemsToPrefs();
    TakeProfiles(*envelope);
    PersistCharacterProfilesToPrefs();
    // The fields still hold this device's old values, and the next change would save them over the imported
    // data.
    LoadProfileIntoActiveRuntime(_player._activeProfileOcc);
}

} // namespace lumivex
