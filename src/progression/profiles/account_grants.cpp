/*
 * Raises a whole account to high fixed amounts of money, materials, skills, cosmetics and weapons.
 * Shared stocks and the active class's live fields are filled first and saved into that class's
 * profile; then each class's profile is filled, the active one is loaded back and the profiles are
 * persisted. Levels need no content store, while cosmetics, cards and weapons come from its
 * catalogs and are left out without it.
 */
#include "progression/profiles/account_grants.h"

#include "content/catalogs/card_catalog.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "progression/chests/chest_holdings.h"
#include "progression/growth/skill_catalog.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>

namespace lumivex {
namespace {

// The first 16 accepted weapons may be of any grade; the other 12 must have grade 4 or above or
// belong to a chosen series.
constexpr int kMaxWeapons = 28, kWeaponsOfAnyKind = 16;
constexpr std::string_view kChosenSeries[] = {"_02", "_06", "_08", "_15", "_20", "_26", "_38",
                                              "_47", "_48", "_49", "_50", "_51", "_52"};

void AddMissing(std::vector<std::string>& owned, const std::string& item) {
    const auto same = [&](const std::string& known) { return eng::equalCaseless(known, item); };
    if (std::ranges::none_of(owned, same)) owned.push_back(item);
}

int RefitFor(int grade) { return grade >= 5 ? 20 : grade == 4 ? 16 : grade == 3 ? 10 : 5; }

} // namespace

void AccountGrants::GrantFullOfflineTestAccountResources(LumivexDataManager* content) {
    if (!content) content = LumivexDataManager::Instance();
    FillShared(content);
    // Must come before the profiles are filled: it copies the live fields into the active class's
    // profile and could overwrite the grants there.
    _profiles.SaveActiveRuntimeIntoProfile(_player._activeProfileOcc);
    for (const Occupation occ : kOccupations) {
        CharacterSlotIsolatedProfile& profile = _player._charProfiles[occ];
        FillLevels(profile, occ);
        if (!content) continue;
        FillCosmetics(profile, *content);
        FillWeapons(profile, occ, *content);
    }
    // Without this the live fields would still hold the values from before the profile was filled,
    // and the next save of the class would copy them back over it.
    _profiles.LoadProfileIntoActiveRuntime(_player._activeProfileOcc);
    _profiles.PersistCharacterProfilesToPrefs();
    _changes.OnSystemsChanged.raise();
}

// Money and stocks are assigned, so a higher amount drops to the figure here, while honor keeps
// the larger value.
void AccountGrants::FillShared(LumivexDataManager* content) {
    _player.LocalGold = 99'999'999;
    _player.LocalStars = _player.LocalTem = 9'999'999;
    _player.LocalMedals = 999'999;
    _player.HonorPoints = std::max(88'888, _player.HonorPoints);
    _player.VipLevel = kMaxVipLevel;
    _player.IsVipTrial = false;
    _player.VipDaysRemaining = 999;
    _player.SocketDrillCount = _player.UnbindCardCount = _player.ChestKeys = 999;
    _player.PetFoods = _player.SteelCount = _player.CompositeCount = _player.LuckGearCount = 9999;
    _player.TranslationGearCount = _player.AbrasiveCount = _player.PropertyLockCount = 9999;
    // The fills below only write to elements that exist, so the arrays need their full size first.
    EnsureChestArraysSized(_player);
    std::ranges::fill(_player.OwnedChestCounts, 999);
    std::ranges::fill(_player.OwnedChestKeyCounts, 999);
    for (auto& levels : _player.OwnedGems) levels.fill(99);
    _player.BossSkillLevels.fill(5);
    _player.BossMasteryAttackPoints.fill(2500);
    _player.BossMasteryDefendPoints.fill(2500);
    _player.BossSkillBookCounts.fill(99);
    _player.CommonBossBookCount = 99;
    _player.EquippedBossSkillIndex = std::max(0, _player.EquippedBossSkillIndex);
    for (const OfficialSkillDef& skill : AllOfficialSkills())
        _player.SkillLevelsById[skill.Id] = MaxSkillLevel;
    for (const OfficialSkillDef& skill : AllSpecialSkills())
        _player.SkillLevelsById[skill.Id] = MaxSkillLevel;
    _player.SkillPoints = _player.SpecialSkillPoints = 999;
    if (!content) return;
    for (const AvatarCardRef& card : content->Cards().AvatarCards) {
        // 31 is 1 + 2 + 4 + 8 + 16, bits 0 to 4, so all five sockets are open.
        if (card && card->Sid > 0) _player.CardUnlockedSocketMasks[card->Sid] = 31;
    }
}

void AccountGrants::FillLevels(CharacterSlotIsolatedProfile& profile, Occupation occ) {
    profile.PlayerExp = std::max(950'000, profile.PlayerExp);
    profile.SkillPoints = profile.SpecialSkillPoints = 999;
    profile.MilitaryRankTier = std::max(kMaxRankTier, profile.MilitaryRankTier);
    profile.HonorPoints = std::max(88'888, profile.HonorPoints);
    profile.PetLevel = 15;
    // `SkillIds` and `SkillLvs` are parallel lists. Both are rebuilt from scratch, so a second
    // grant adds no duplicates and the sizes match.
    profile.SkillIds.clear();
    for (const OfficialSkillDef* skill : GetSkillsForOccupation(occ)) profile.SkillIds.push_back(skill->Id);
    for (const int skillId : OccupationSpecialSkillRosters[occ]) profile.SkillIds.push_back(skillId);
    profile.SkillLvs.assign(profile.SkillIds.size(), MaxSkillLevel);
    profile.BossSkillLevels.assign(4, 5);
    profile.BossMasteryAttackPoints.assign(4, 2500);
    profile.BossMasteryDefendPoints.assign(4, 2500);
    if (profile.EquippedBossSkillIndex < 0 || profile.EquippedBossSkillIndex > 3)
        profile.EquippedBossSkillIndex = 0;
}

void AccountGrants::FillCosmetics(CharacterSlotIsolatedProfile& profile, LumivexDataManager& content) {
    // Only an empty slot is filled, so the player's own choice stays. With index 1 and a single
    // ring owned, the second slot remains empty.
    const auto wearFirst = [](std::string& slot, const std::vector<std::string>& owned,
                              std::size_t index = 0) {
        if (slot.empty() && index < owned.size()) slot = owned[index];
    };
    for (const ModelCatalogItem& wing : content.Models().WingModels) {
        AddMissing(profile.OwnedWings, wing.Id);
        const std::string token = ExtractWingToken(wing.Id);
        // An entry of 0 makes the wing permanent; a time limit left running would later remove it
        // from the profiles again.
        if (!token.empty()) _player.WingExpiriesUnixMs.set(token, 0);
    }
    wearFirst(profile.EquippedWingId, profile.OwnedWings);
    for (const ModelCatalogItem& pet : content.Models().PetModels) AddMissing(profile.OwnedPets, pet.Id);
    wearFirst(profile.EquippedPetId, profile.OwnedPets);
    for (const std::string& ring : content.Models().RingResources) AddMissing(profile.OwnedRings, ring);
    wearFirst(profile.EquippedRingSlot1, profile.OwnedRings);
    wearFirst(profile.EquippedRingSlot2, profile.OwnedRings, 1);
    for (const std::string& badge : content.Models().BadgeResources) AddMissing(profile.OwnedBadges, badge);
    for (const AvatarCardRef& card : content.Cards().AvatarCards) {
        if (card && card->Sid >= 1 &&
            std::ranges::find(profile.OwnedCardSids, card->Sid) == profile.OwnedCardSids.end())
            profile.OwnedCardSids.push_back(card->Sid);
    }
}

void AccountGrants::FillWeapons(CharacterSlotIsolatedProfile& profile, Occupation occ,
                                LumivexDataManager& content) {
    // `owned` prevents a second copy of a weapon, `offered` a second shop item that resolves to
    // the same mesh.
    eng::OrderedSet owned, offered;
    for (const WeaponRef& weapon : profile.Weapons) {
        if (weapon) owned.add(weapon->Resource);
    }
    // Weapons that the class has already count too, so that granting twice adds nothing.
    int count = 0;
    for (const ShopItemRecord& item : content.Shop().ShopItems) {
        if (count >= kMaxWeapons) break;
        if (item.ShopTab != ShopItemKind::Weapon || item.ChestOnly || item.Resource.empty() ||
            !CanOccupationUseWeaponSubType(occ, item.Subtype))
            continue;
        const std::string mesh = content.Models().ResolveVerifiedWeaponMeshPath(item.Resource, item.Subtype);
        const std::string resource = eng::lower(item.Resource);
        const auto contained = [&](std::string_view series) {
            return resource.find(series) != std::string::npos;
        };
        // With 15 accepted, a grade 2 item still passes. From 16 on it needs a chosen series in
        // its resource, such as "_15". Rejected items aren't put in `offered`, so a better-graded
        // item with the same mesh can still be taken.
        if (mesh.empty() || offered.contains(mesh) ||
            (count >= kWeaponsOfAnyKind && item.Grade < 4 && std::ranges::none_of(kChosenSeries, contained)))
            continue;
        offered.add(mesh);
        ++count;
        if (!owned.add(mesh)) continue;

        auto weapon = std::make_shared<OwnedWeaponInstance>();
        weapon->InstanceId = _arsenal.NextInstanceId();
        weapon->Sid = item.Sid;
        // Stores the mesh path rather than the shop's resource, because `owned` is built from this
        // field and compared with mesh paths on the next grant.
        weapon->Resource = mesh;
        weapon->DisplayName = item.DisplayName;
        weapon->Subtype = item.Subtype;
        weapon->OccupationMask = item.OccupationMask;
        weapon->Grade = content.Grades().ResolveItemAuthenticGrade(item.Resource, item.Grade);
        // Uses the resolved grade, which may differ from the shop's grade tested above: 4 gives
        // refit level 16.
        weapon->RefitLevel = RefitFor(weapon->Grade);
        profile.Weapons.push_back(std::move(weapon));
    }
}

} // namespace lumivex
