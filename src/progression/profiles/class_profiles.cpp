/*
 * Moves a class between its stored profile and the player's live fields, which hold one class at a
 * time. Loading repairs what it reads: it refreshes weapons, hands misplaced ones to their own
 * class, and brings numbers into range. Saving writes the live fields back, but only for the
 * active class and never during a load. Switching saves the old class, loads the new one and then
 * persists the profiles. Live weapons are copies of the stored ones, so a change to them reaches
 * the profile only through a save.
 */
#include "progression/profiles/class_profiles.h"

#include "content/catalogs/card_catalog.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "progression/cards/diy_profile.h"
#include "progression/growth/skill_book.h"
#include "progression/items/timed_wings.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_slot.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_refit.h"

#include <algorithm>
#include <unordered_set>

namespace lumivex {
namespace {

/// While a class is being loaded, no step may save the half-filled fields over the profile being read.
class Loading {
public:
    explicit Loading(PlayerState& player) : _flag(player._isLoadingProfileRuntime) { _flag = true; }
    // Runs on every way out of the load, exceptions included. It clears the flag instead of
    // restoring it, so two of these must not be nested: the inner one's end would permit saving
    // during the outer load.
    ~Loading() { _flag = false; }
    // A copy would clear the flag at its own end, while the load is still running.
    Loading(const Loading&) = delete;
    Loading& operator=(const Loading&) = delete;

private:
    bool& _flag;
};

// Replaces the whole content of the set. Blank strings are left out, so an empty equipped id can't
// pass as owned in IfOwned.
void Fill(eng::OrderedSet& set, const std::vector<std::string>& values) {
    set.clear();
    for (const std::string& value : values) {
        if (!value.empty()) set.add(value);
    }
}

// Takes off an equipped item that is no longer among the owned ones. The set has to be filled
// first.
std::string IfOwned(const std::string& item, const eng::OrderedSet& owned) {
    return owned.contains(item) ? item : std::string();
}

// Lists from a save may be shorter than expected; what is missing counts as 0.
int At(const std::vector<int>& values, std::size_t index) {
    return index < values.size() ? values[index] : 0;
}

/// Re-derives these values from the weapon's resource, ignoring what was stored.
void Refresh(OwnedWeaponInstance& weapon) {
    static constexpr std::pair<std::string_view, std::string_view> kNames[] = {
        {"knives_51", "Song Đao Ngọc Lục Bảo"},
        {"knives_50", "Thái Đao Ngọc Lục Bảo"},
        {"knives_48", "Song Vuốt Thotsakan"},
    };
    // A result of 0 or less means that the id tells nothing, and the stored subtype stays.
    const int subtype = ResolveWeaponSubTypeFromId(weapon.Resource);
    if (subtype > 0) weapon.Subtype = subtype;
    // Has to follow the subtype, which decides the class of a weapon left without any.
    RemoveRetiredClass(weapon);
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (content && !weapon.Resource.empty()) {
        // For an unknown weapon the second argument comes back, so a 2 is ambiguous. The second
        // question, asked with 3, settles it: a known grade 2 answers 2 again, while an unknown
        // weapon answers 3 and isn't given a catalog grade.
        const int grade = content->Grades().ResolveItemAuthenticGrade(weapon.Resource, 2);
        // The catalog doesn't know a weapon for which it repeats what it is told.
        if (grade > 2 || content->Grades().ResolveItemAuthenticGrade(weapon.Resource, 3) == grade)
            FollowCatalogGrade(weapon, grade);
    }
    // The first match wins. The part may stand anywhere in the resource, in either case, so longer
    // ids that contain it get the name too. It replaces the weapon's own name if there is one,
    // otherwise the display name.
    for (const auto& [part, name] : kNames) {
        if (!eng::containsCaseless(weapon.Resource, part)) continue;
        (weapon.OwnName.empty() ? weapon.DisplayName : weapon.OwnName) = name;
        break;
    }
}

/// Copies the weapons, reusing copies that still equal their original, since a profile is saved at every
/// change.
void CopyWeapons(const WeaponList& from, WeaponList& to) {
    // Counts the weapons written so far, not those read, so blanks in the source leave no gaps.
    // From {A, none, B} onto {A, C}, the copy of A is kept, C gives way to a copy of B, and the
    // size ends at 2.
    std::size_t count = 0;
    for (const WeaponRef& weapon : from) {
        if (!weapon) continue;
        if (count == to.size()) to.emplace_back();
        // A changed weapon gets a new object; the old copy isn't edited, so whoever still holds it
        // sees no change. Comparison goes by position, so removing an early weapon can renew the
        // copies behind it.
        if (!to[count] || *to[count] != *weapon) to[count] = CloneWeaponInstance(weapon.get());
        ++count;
    }
    to.resize(count);
}

void WearCard(CharacterSlotIsolatedProfile& profile, int cardIdx) {
    // A card that the list lacks at present counts as index -1, and stays worn.
    if (cardIdx == profile.EquippedAvatarCardIndex) return;
    profile.EquippedAvatarCardIndex = cardIdx;
    LumivexDataManager* const content = LumivexDataManager::Instance();
    // The tests run in this order because each one needs the one before: a store, an index within
    // its list, then an entry that isn't null. If any fails, as for index -1, the sid becomes 0.
    const bool known = content && cardIdx >= 0 && cardIdx < std::ssize(content->Cards().AvatarCards) &&
                       content->Cards().AvatarCards[cardIdx];
    profile.EquippedAvatarCardSid = known ? content->Cards().AvatarCards[cardIdx]->Sid : 0;
}

void CopySet(const eng::OrderedSet& from, std::vector<std::string>& to) {
    to = from.values();
    std::erase(to, "");
}

} // namespace

// A full copy with its own ownership, so later changes to either weapon don't show in the other.
// Null gives null.
WeaponRef CloneWeaponInstance(const OwnedWeaponInstance* source) {
    return source ? std::make_shared<OwnedWeaponInstance>(*source) : nullptr;
}

void RemoveRetiredClass(OwnedWeaponInstance& weapon) {
    constexpr int kRetired = 16;
    if (!(weapon.OccupationMask & kRetired)) return;
    weapon.OccupationMask &= ~kRetired;
    // A weapon that only the removed class could carry would now fit nobody, so it gets a new
    // class by its subtype. Mask 20 simply becomes 4, while mask 16 becomes 1 for a bow and 4 for
    // anything else.
    if (weapon.OccupationMask == 0) weapon.OccupationMask = weapon.Subtype == kBowSubtype ? 1 : 4;
}

// Loading

void ClassProfiles::LoadProfileIntoActiveRuntime(Occupation occ) {
    occ = ClampOccupation(occ);
    // Lives to the end of the function, so a save called by any step below returns at once.
    const Loading loading(_player);
    _player._activeProfileOcc = _player.ActiveDiyOccupation = occ;
    // Comes before the slots are read: it fills the inventory in which they are looked up, and it
    // may replace the stored slot ids with those of the starter weapons.
    LoadWeapons(occ);

    CharacterSlotIsolatedProfile& profile = _player._charProfiles[occ];
    auto& equipped = _player.EquippedWeaponInstanceIds[occ];
    // Slots that the profile lacks become blank, and surplus ones are ignored. The next step then
    // fills blanks and replaces ids that can't be used.
    for (std::size_t slot = 0; slot < equipped.size(); ++slot)
        equipped[slot] = slot < profile.EquippedWeaponIds.size() ? profile.EquippedWeaponIds[slot] : "";
    EnsureUniqueEquippedSlots(occ);

    LoadCosmetics(profile);
    LoadSkillsAndBosses(occ, profile);

    _player.PlayerExp = std::max(0, profile.PlayerExp);
    _player.MilitaryRankTier = std::clamp(profile.MilitaryRankTier, 1, kMaxRankTier);
    _player.HonorPoints = std::max(0, profile.HonorPoints);
    _player.MatchesPlayedCount = std::max(0, profile.MatchesPlayedCount);
    _player.MatchesWonCount = std::max(0, profile.MatchesWonCount);
    _player.TotalCombatKills = std::max(0, profile.TotalCombatKills);

    // A slot whose character hasn't been created yet may hold leftover values, so gender and form
    // fall back to 0.
    const SavedClassCharacterSlot& slot = _player.SavedClassSlots[occ];
    _player.SelectedGender = slot.Created ? std::clamp(slot.Gender, 0, 1) : 0;
    _player.SelectedDefaultForms[occ] = slot.Created ? std::clamp(slot.DefaultFormIndex, 0, 2) : 0;

    LoadAppearance(_player.ClassDiyProfiles[occ], profile);
}

void ClassProfiles::LoadWeapons(Occupation occ) {
    CharacterSlotIsolatedProfile& profile = _player._charProfiles[occ];
    // Weapons and slots are taken together, because the slots name instance ids of exactly these
    // weapons.
    const auto takeStarters = [&] {
        CharacterSlotIsolatedProfile fresh = BuildFreshIsolatedProfile(occ);
        profile.Weapons = std::move(fresh.Weapons);
        profile.EquippedWeaponIds = std::move(fresh.EquippedWeaponIds);
    };
    if (profile.Weapons.empty()) takeStarters();

    _player.WeaponInventory.clear();
    _player.OwnedWeapons.clear();
    const auto own = [&](const WeaponRef& weapon) {
        _player.WeaponInventory.push_back(weapon);
        if (!weapon->Resource.empty()) _player.OwnedWeapons.add(weapon->Resource);
    };

    // Set once the profile holds a weapon that this class can't carry, which means that its list
    // must be rewritten below.
    bool anyRemaining = false;
    for (const WeaponRef& stored : profile.Weapons) {
        const WeaponRef weapon = CloneWeaponInstance(stored.get());
        if (!weapon) continue;
        // Comes before the class test, since it can change the subtype and the class mask.
        Refresh(*weapon);
        if (CanOccupationEquipOwnedWeapon(occ, weapon.get())) {
            own(weapon);
            continue;
        }
        anyRemaining = true;
        const Occupation primary = ResolvePrimaryOccupationForWeapon(weapon->Resource);
        // A weapon without another class to go to isn't handed on, and the rewrite below removes
        // it from this profile.
        if (primary == Occupation::None || primary == occ) continue;
        // This is another class's list, as primary differs from occ here, so adding to it doesn't
        // disturb the loop over profile.Weapons.
        WeaponList& owner = _player._charProfiles[primary].Weapons;
        // The instance id keeps a weapon that its class already holds from being added twice.
        if (std::ranges::none_of(
                owner, [&](const WeaponRef& o) { return o && o->InstanceId == weapon->InstanceId; }))
            owner.push_back(weapon);
    }
    // Rewrites the stored list from the weapons that were kept. If none had to go, the refreshed
    // values reach the profile with the next save.
    if (anyRemaining) CopyWeapons(_player.WeaponInventory, profile.Weapons);

    // The first check covers only a profile without weapons. This one covers a profile whose
    // weapons all turned out to be unusable, so the class still ends up armed.
    if (_player.WeaponInventory.empty()) {
        takeStarters();
        for (const WeaponRef& weapon : profile.Weapons) own(CloneWeaponInstance(weapon.get()));
    }
}

void ClassProfiles::LoadCosmetics(CharacterSlotIsolatedProfile& profile) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    const auto addWing = [&](const std::string& wing) {
        // Without a content store the stored id is taken as it is. An id that resolves to nothing
        // is dropped.
        const std::string id = content ? content->Texts().ResolveVerifiedWingMeshId(wing) : wing;
        if (!id.empty()) _player.OwnedWings.add(id);
    };
    // Comes before the loop over the expiries, which grants a wing for each token still listed
    // there.
    _wings.PruneExpiredWings();
    _player.OwnedWings.clear();
    for (const std::string& wing : profile.OwnedWings) addWing(wing);
    // Timed wings are kept for the account, not for a class, so whichever class is loaded receives
    // them. Comparing tokens avoids a second entry for a wing that the profile already lists under
    // its longer id.
    for (const auto& [token, until] : _player.WingExpiriesUnixMs) {
        const auto matchesToken = [&](const std::string& wing) { return ExtractWingToken(wing) == token; };
        if (std::ranges::none_of(_player.OwnedWings.values(), matchesToken)) addWing(token);
    }
    // Asked only now, when the owned wings are complete, so a timed wing can stay on.
    _player.EquippedWingId = _wings.HasOwnedWingByToken(profile.EquippedWingId) ? profile.EquippedWingId : "";

    Fill(_player.OwnedPets, profile.OwnedPets);
    _player.EquippedPetId = IfOwned(profile.EquippedPetId, _player.OwnedPets);
    _player.PetLevel = std::max(1, profile.PetLevel);

    Fill(_player.OwnedRings, profile.OwnedRings);
    _player.EquippedRingSlot1 = IfOwned(profile.EquippedRingSlot1, _player.OwnedRings);
    _player.EquippedRingSlot2 = IfOwned(profile.EquippedRingSlot2, _player.OwnedRings);

    Fill(_player.OwnedBadges, profile.OwnedBadges);
    if (_player.OwnedBadges.empty()) _player.OwnedBadges = {"badge08", "badge01"};
    _player.EquippedBadgeRes = profile.EquippedBadgeRes.empty() ? "badge08" : profile.EquippedBadgeRes;

    _player.OwnedCardSids.clear();
    for (const int sid : profile.OwnedCardSids) _player.OwnedCardSids.add(sid);
    // Every class has these three cards. They are appended to the profile only if they were
    // missing, so repeated loads don't pile up duplicates.
    for (const int sid : {99005, 99032, 99033}) {
        if (_player.OwnedCardSids.add(sid)) profile.OwnedCardSids.push_back(sid);
    }
    // The player's own designs belong to all of his characters.
    for (const CustomCreatedAvatarCardRecord& own : _player.CustomAvatarCards) {
        if (own.Card) _player.OwnedCardSids.add(own.Card->Sid);
    }
}

void ClassProfiles::LoadSkillsAndBosses(Occupation occ, const CharacterSlotIsolatedProfile& profile) {
    _player.SkillPoints = std::max(0, profile.SkillPoints);
    _player.SpecialSkillPoints = profile.SpecialSkillPoints > 0 ? profile.SpecialSkillPoints : 20;
    _player.SkillLevelsById.clear();
    // Gives each skill of the class level 1 first, so a skill that the save doesn't know yet has a
    // level. A stored level then replaces it, even if it is 0.
    for (const OfficialSkillDef* skill : GetSkillsForOccupation(occ)) _player.SkillLevelsById[skill->Id] = 1;
    // The arrays are parallel, so an id without a level, or the reverse, is ignored.
    for (std::size_t i = 0; i < std::min(profile.SkillIds.size(), profile.SkillLvs.size()); ++i)
        _player.SkillLevelsById[profile.SkillIds[i]] = std::clamp(profile.SkillLvs[i], 0, MaxSkillLevel);
    auto& slots = _player.EquippedActiveSkills[occ];
    std::copy_n(profile.ActiveSkillSlots.begin(), std::min(profile.ActiveSkillSlots.size(), slots.size()),
                slots.begin());
    // Needs both the levels and the slots loaded above.
    _skills.SanitizeEquippedActiveSkills();

    for (std::size_t boss = 0; boss < _player.BossSkillLevels.size(); ++boss) {
        const int level = std::clamp(At(profile.BossSkillLevels, boss), 0, 5);
        int attack = std::max(0, At(profile.BossMasteryAttackPoints, boss));
        int defend = std::max(0, At(profile.BossMasteryDefendPoints, boss));
        // Attack and defence points must add up to 1000 per level, or they are split evenly. Level
        // 3 with 2000 and 500 makes 2500 instead of 3000, so both become 1500. The sum is taken in
        // 64 bits because two large stored values could overflow an int.
        if (std::int64_t{attack} + defend != std::int64_t{level} * 1000) attack = defend = level * 500;
        _player.BossSkillLevels[boss] = level;
        _player.BossMasteryAttackPoints[boss] = attack;
        _player.BossMasteryDefendPoints[boss] = defend;
    }
    _player.EquippedBossSkillIndex = std::clamp(profile.EquippedBossSkillIndex, -1, 3);
}

void ClassProfiles::LoadAppearance(CustomAvatarDiyProfile& diy, const CharacterSlotIsolatedProfile& profile) {
    // A scale near zero would make the feature vanish, so 0.05 and below become 1. NaN does too,
    // since the comparison is false for it.
    const auto scale = [](float stored) { return stored > 0.05f ? stored : 1; };
    diy.Parts.clear();
    for (const SerializedDiyChannelEntry& part : profile.LockedDiyParts) {
        if (!part.Token.empty())
            diy.Parts[part.PartType] = {part.Token, part.ColorCount, part.C1, part.C2, part.C3};
    }
    diy.EyeOffset = profile.EyeOffset;
    diy.EyeRotDeg = profile.EyeRotDeg;
    diy.EyeScaleMul = scale(profile.EyeScaleMul);
    diy.MouthOffset = profile.MouthOffset;
    diy.MouthScaleMul = scale(profile.MouthScaleMul);
    diy.NoseOffset = profile.NoseOffset;
    diy.NoseScaleMul = scale(profile.NoseScaleMul);
    // Raised even if the same appearance was loaded again, so anything built under the old number
    // counts as out of date.
    ++diy.Revision;
}

// Saving

void ClassProfiles::SaveActiveRuntimeIntoProfile(Occupation occ, std::optional<int> equippedCardIdxOverride) {
    occ = ClampOccupation(occ);
    // The live fields describe the active class alone; written to another profile, they would
    // overwrite that class's belongings. Callers may therefore pass any class, and nothing happens
    // for an inactive one.
    if (_player._isLoadingProfileRuntime || occ != _player._activeProfileOcc) return;
    CharacterSlotIsolatedProfile& profile = _player._charProfiles[occ];

    CopyWeapons(_player.WeaponInventory, profile.Weapons);
    const auto& equipped = _player.EquippedWeaponInstanceIds[occ];
    profile.EquippedWeaponIds.assign(equipped.begin(), equipped.end());

    CopySet(_player.OwnedWings, profile.OwnedWings);
    CopySet(_player.OwnedPets, profile.OwnedPets);
    CopySet(_player.OwnedRings, profile.OwnedRings);
    CopySet(_player.OwnedBadges, profile.OwnedBadges);
    profile.EquippedWingId = _player.EquippedWingId;
    profile.EquippedPetId = _player.EquippedPetId;
    profile.EquippedRingSlot1 = _player.EquippedRingSlot1;
    profile.EquippedRingSlot2 = _player.EquippedRingSlot2;
    profile.EquippedBadgeRes = _player.EquippedBadgeRes;
    profile.PetLevel = std::max(1, _player.PetLevel);
    profile.OwnedCardSids = _player.OwnedCardSids.values();
    // The worn card lives in the profile and has no live field here, so without an override it
    // simply stays.
    if (equippedCardIdxOverride) WearCard(profile, *equippedCardIdxOverride);

    profile.SkillPoints = _player.SkillPoints;
    profile.SpecialSkillPoints = _player.SpecialSkillPoints;
    profile.SkillIds.clear();
    profile.SkillLvs.clear();
    // The only place that fills the two arrays, which keeps them parallel.
    const auto list = [&](int skillId) {
        profile.SkillIds.push_back(skillId);
        profile.SkillLvs.push_back(_skills.GetSkillLevel(skillId));
    };
    for (const OfficialSkillDef* skill : GetSkillsForOccupation(occ)) list(skill->Id);
    // Special skills aren't covered by the list above, so their levels need this second pass.
    for (const int skillId : OccupationSpecialSkillRosters[occ]) list(skillId);

    const auto copy = [](const std::array<int, 4>& from, std::vector<int>& to) {
        to.assign(from.begin(), from.end());
    };
    copy(_player.EquippedActiveSkills[occ], profile.ActiveSkillSlots);
    copy(_player.BossSkillLevels, profile.BossSkillLevels);
    copy(_player.BossMasteryAttackPoints, profile.BossMasteryAttackPoints);
    copy(_player.BossMasteryDefendPoints, profile.BossMasteryDefendPoints);
    profile.EquippedBossSkillIndex = _player.EquippedBossSkillIndex;

    profile.MilitaryRankTier = std::clamp(_player.MilitaryRankTier, 1, kMaxRankTier);
    profile.HonorPoints = _player.HonorPoints;
    profile.PlayerExp = _player.PlayerExp;
    profile.MatchesPlayedCount = _player.MatchesPlayedCount;
    profile.MatchesWonCount = _player.MatchesWonCount;
    profile.TotalCombatKills = _player.TotalCombatKills;

    const CustomAvatarDiyProfile& diy = _player.ClassDiyProfiles[occ];
    profile.LockedDiyParts.clear();
    for (const auto& [type, part] : diy.Parts) {
        // Parts without a token are skipped here as they are when loading.
        if (!part.Token.empty())
            profile.LockedDiyParts.push_back({type, part.Token, part.ColorCount, part.C1, part.C2, part.C3});
    }
    profile.EyeOffset = diy.EyeOffset;
    profile.EyeRotDeg = diy.EyeRotDeg;
    profile.EyeScaleMul = diy.EyeScaleMul;
    profile.MouthOffset = diy.MouthOffset;
    profile.MouthScaleMul = diy.MouthScaleMul;
    profile.NoseOffset = diy.NoseOffset;
    profile.NoseScaleMul = diy.NoseScaleMul;
}

// Switching

void ClassProfiles::SwitchActiveCharacterSlot(Occupation newOcc, std::optional<int> currentEquippedCardIdx) {
    // Must come first: loading overwrites the live fields and makes the new class the active one,
    // after which the old class could no longer be saved. The card index belongs to the class
    // being left.
    SaveActiveRuntimeIntoProfile(_player._activeProfileOcc, currentEquippedCardIdx);
    LoadProfileIntoActiveRuntime(newOcc);
    PersistCharacterProfilesToPrefs();
}

// Brings the active class's profile up to date before handing it out; for the others the save does
// nothing. The reference is to the stored profile, so changes made through it to the active class
// are overwritten by the next save unless the class is loaded again. The class isn't clamped for
// the lookup and must be valid.
CharacterSlotIsolatedProfile& ClassProfiles::PeekCharacterProfile(Occupation occ) {
    SaveActiveRuntimeIntoProfile(occ);
    return _player._charProfiles[occ];
}

int ClassProfiles::GetEquippedAvatarCardIndexForSlot(Occupation occ) const {
    return _player._charProfiles[occ].EquippedAvatarCardIndex;
}

void ClassProfiles::SetEquippedAvatarCardIndexForActiveSlot(int cardIdx) {
    // Goes straight to the profile, where the worn card is kept, so no save of the live fields is
    // needed first.
    WearCard(_player._charProfiles[_player._activeProfileOcc], cardIdx);
    PersistCharacterProfilesToPrefs();
}

void ClassProfiles::EnsureUniqueEquippedSlots(Occupation occ) {
    occ = ClampOccupation(occ);
    std::unordered_set<std::string> used;
    // The class test comes first and has to refuse null, because a slot's id may match no weapon
    // and the instance id is read right after.
    const auto free = [&](const OwnedWeaponInstance* weapon) {
        return CanOccupationEquipOwnedWeapon(occ, weapon) && !used.contains(weapon->InstanceId);
    };
    // Earlier slots win. With weapons a and b, the slots a, a and blank become a, b and blank: the
    // second a is already used, and nothing is left for the third. A blank slot may also take a
    // weapon that a later slot names, which then gets a spare itself.
    for (std::string& slot : _player.EquippedWeaponInstanceIds[occ]) {
        if (!free(_arsenal.FindWeaponInstance(slot).get())) {
            const auto spare = std::ranges::find_if(
                _player.WeaponInventory, [&](const WeaponRef& weapon) { return free(weapon.get()); });
            slot = spare == _player.WeaponInventory.end() ? "" : (*spare)->InstanceId;
        }
        if (!slot.empty()) used.insert(slot);
    }
}

} // namespace lumivex
