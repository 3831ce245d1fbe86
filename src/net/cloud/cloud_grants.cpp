/*
 * Carries the service's records into the player's state and turns mails and rewards into local
 * entries and text. A sign-in takes two steps: `ImportCloudProfile` replaces the slots, the
 * envelope and the shared balances, then `LoadCloudProfileClass` picks a class from those slots
 * and gives it the rank. Later changes come as deltas, claimed rewards or auction weapons.
 * Envelopes are parsed before anything is written, because parsing may throw. Wallet, VIP and keys
 * are shared by the account, while the rank belongs to one class.
 */
#include "net/cloud/cloud_grants.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_names.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "engine/random.h"
#include "engine/text.h"
#include "progression/cards/avatar_cards.h"
#include "progression/chests/chest_holdings.h"
#include "progression/chests/chest_rewards.h"
#include "progression/game_systems.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/items/timed_wings.h"
#include "progression/player_limits.h"
#include "progression/profiles/account_grants.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/rewards/daily_renewal.h"
#include "progression/rewards/mail_entry.h"
#include "progression/rewards/vip_pass.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_refit.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr int kGmVipDays = 365;
constexpr int kDefaultGiftGrade = 4;
constexpr int kGiftWeaponSidBase = 99000;
constexpr int kBoughtWeaponSid = 98600;
constexpr float kBoughtFusionMastery = 0.75f;
constexpr int kPermanent = 0;

int NotNegative(int value) { return std::max(value, 0); }

// The active class keeps its rank in the player itself, the others in their stored profiles, so
// the class decides where to write. A rank of 0 or less leaves the old one in place, and one above
// `kMaxRankTier` is cut to it.
void TakeRank(PlayerState& player, int militaryRank, Occupation occ) {
    if (militaryRank <= 0) return;
    int& tier = occ == player._activeProfileOcc ? player.MilitaryRankTier
                                                : player._charProfiles[occ].MilitaryRankTier;
    tier = std::min(militaryRank, kMaxRankTier);
}

/// Everything but the rank, which belongs to one class.
void TakeSharedBalances(PlayerState& player, const CloudBalances& balances) {
    player.LocalGold = balances.gold;
    player.LocalTem = balances.tem;
    player.LocalStars = balances.stars;
    player.LocalMedals = balances.medals;
    SetVipLevel(player, balances.vipLevel);
    player.ChestKeys = balances.chestKeys;
}

// Works on a copy, so the received record stays as it was. Only the five amounts are lifted to 0:
// gold of -20 becomes 0. The VIP level and the rank pass through, since `SetVipLevel` and
// `TakeRank` deal with them.
CloudBalances ClampedToZero(CloudBalances balances) {
    for (int* amount :
         {&balances.gold, &balances.tem, &balances.stars, &balances.medals, &balances.chestKeys})
        *amount = NotNegative(*amount);
    return balances;
}

// Overwrites the counts instead of adding to them, so taking the same record twice changes nothing
// more.
void TakeMaterials(PlayerState& player, const CloudMaterialsDto& materials) {
    player.SteelCount = NotNegative(materials.steel);
    player.CompositeCount = NotNegative(materials.composite);
    player.LuckGearCount = NotNegative(materials.luck);
    player.TranslationGearCount = NotNegative(materials.trans);
    player.AbrasiveCount = NotNegative(materials.abrasive);
    player.PropertyLockCount = NotNegative(materials.lock);
    player.UnbindCardCount = NotNegative(materials.unbind);
    player.SocketDrillCount = NotNegative(materials.drill);
    player.CommonBossBookCount = NotNegative(materials.commonBook);
}

/// Slots and envelope belong together: neither is imported when the envelope cannot be read. Null for an
/// account that has never saved.
std::optional<AllCharacterProfilesEnvelope> RequireWellFormed(const std::string& envelopeJson) {
    if (eng::blank(envelopeJson)) return std::nullopt;
    auto envelope = eng::fromJson<AllCharacterProfilesEnvelope>(envelopeJson);
    // Too few classes are refused like unreadable JSON, because importing them and saving again
    // would lose a class. More than `kOccupationCount` pass.
    if (!envelope || envelope->Profiles.size() < kOccupationCount) throw eng::JsonError("a class is missing");
    return envelope;
}

/// The chests that the service's counts belong to; none if an older client has saved last.
std::vector<std::string> ChestCodesOf(const std::optional<AllCharacterProfilesEnvelope>& envelope) {
    return envelope && envelope->Account ? envelope->Account->ChestCodes : std::vector<std::string>();
}

// The unlock comes first, so that the balances of the delta have the last word over it. They
// replace the present amounts and are not added to them.
void SetProfile(LumivexGameSystems& systems, const CloudGmDeltaDto& delta) {
    if (delta.fullUnlockAll)
        systems.Grants().GrantFullOfflineTestAccountResources(LumivexDataManager::Instance());
    TakeServerBalances(systems, ClampedToZero(delta), systems.ActiveProfileOccupation());
    // A VIP level needs days to go with it. Level 3 with 0 days left gets 365, while level 3 with
    // 12 days left keeps its 12.
    if (systems.VipLevel >= 1 && systems.VipDaysRemaining <= 0) systems.VipDaysRemaining = kGmVipDays;
    // The slot is a reference, so the name is written into the stored slot itself. A class without
    // a character gets no name, and a blank name keeps the old one.
    SavedClassCharacterSlot& slot = systems.Slots().GetSavedClassSlot(systems.ActiveProfileOccupation());
    if (slot.Created && !eng::blank(delta.charName)) slot.Name = eng::trim(delta.charName);
}

// The envelope is parsed before the slots are imported, so a malformed one throws while the state
// is still untouched. The balances must follow the loading of the class: `TakeRank` writes to
// whichever class is active, and that is settled only then. An unknown class in the delta keeps
// the present one.
void ReplaceWholeProfile(LumivexGameSystems& systems, const CloudGmDeltaDto& delta) {
    const auto envelope = RequireWellFormed(delta.envelopeJson);
    systems.Slots().ImportCloudSlotsString(delta.slotsJson);
    if (!delta.envelopeJson.empty()) systems.Profiles().ImportCloudEnvelopeJson(delta.envelopeJson);
    TakeChestCounts(systems, delta.chests, ChestCodesOf(envelope));
    systems.Profiles().LoadProfileIntoActiveRuntime(
        IsKnownOccupation(delta.activeOcc) ? delta.activeOcc : systems.ActiveProfileOccupation());
    TakeServerBalances(systems, ClampedToZero(delta), systems.ActiveProfileOccupation());
    systems.Cards().EnsureCustomAvatarCardsRegistered(nullptr);
}

// `RewardItems` carries no weapon number, so one is made from the base and a random offset: an
// offset of 42 gives 99042. The weapon goes to the active class.
void GrantWeapon(LumivexGameSystems& systems, const RewardItems& items) {
    systems.Weapons().GiveWonWeapon({.Sid = kGiftWeaponSidBase + eng::random().range(1, 999),
                                     .Resource = items.weaponRes,
                                     .Name = items.weaponName,
                                     .Grade = items.weaponGrade,
                                     .RefitLevel = items.weaponRefit},
                                    systems.ActiveProfileOccupation());
}

// Gives one attachment according to its kind, compared in lower case; an unknown kind gives
// nothing. Avatar cards are handled before the check for a resource because they are found by
// number and class. The other kinds need a resource.
void GrantGiftItem(LumivexGameSystems& systems, const CloudMailAttachmentDto& item,
                   const std::string& mainWeapon) {
    const std::string kind = eng::lower(item.kind);
    if (kind == "avatar_card")
        return systems.Cards().UnlockAvatarCardForOccupation(item.sid, item.targetOccupation);
    if (item.resource.empty()) return;

    // A missing quantity counts as 1. It matters for medicine and material only; a weapon, wing or
    // ring is granted once whatever it says.
    const int quantity = std::max(item.quantity, 1);
    if (kind == "weapon") {
        // The reward's main weapon can be listed again among the attachments. The caller has dealt
        // with it by then, so a match, ignoring case, is skipped to avoid a second copy. An empty
        // `mainWeapon` matches nothing, as the resource is not empty here.
        if (eng::equalCaseless(item.resource, mainWeapon)) return;
        GrantRewardItemIntoInventory(systems, {.weaponRes = item.resource,
                                               .weaponName = item.name,
                                               .weaponGrade = item.grade,
                                               .weaponRefit = item.refitLevel});
    } else if (kind == "wing") {
        systems.Wings().GrantWingWithDuration(item.resource, kPermanent);
    } else if (kind == "ring") {
        systems.Rings().GrantRingToInventory(item.resource, true);
    } else if (kind == "medicine") {
        systems.BattleItems().AddBattleMedicineCount(item.resource, quantity, false);
    } else if (kind == "material") {
        systems.ChestPools().GrantPcChestBonusItem(
            {.ItemId = item.resource, .Kind = "material", .Quantity = quantity});
    }
}

// Looks for a name in two steps: the canonical one, or else the resource itself, is handed to the
// shop texts along with the resource. While the game content is not loaded, the first step's
// result is the answer.
std::string RingNameInBag(const std::string& ring) {
    const std::string name = TryResolveCanonicalRingVietnameseName(ring).value_or(ring);
    LumivexDataManager* const content = LumivexDataManager::Instance();
    return content ? content->Texts().ResolveShopItemDisplayByResource(ring, name) : name;
}

// Only an absent title gets the default, so an empty one stays empty, whereas an empty sender is
// replaced. A weapon grade of 0 or less becomes 4.
MailEntry LocalMailOf(const CloudMailDto& mail) {
    MailEntry entry{.Id = mail.id,
                    .Title = mail.title.value_or("Thư Hệ Thống"),
                    .Sender = mail.sender.empty() ? "GM Hệ Thống" : mail.sender,
                    .Body = mail.body,
                    .GiftGold = mail.giftGold,
                    .GiftTem = mail.giftTem,
                    .GiftStars = mail.giftStars,
                    .GiftKeys = mail.giftKeys,
                    .GiftVip = mail.giftVip,
                    .GiftWeaponRes = mail.giftWeaponRes,
                    .GiftWeaponName = mail.giftWeaponName,
                    .GiftWeaponGrade = mail.giftWeaponGrade > 0 ? mail.giftWeaponGrade : kDefaultGiftGrade,
                    .GiftWeaponRefit = mail.giftWeaponRefit,
                    .GiftWingRes = mail.giftWingRes,
                    .GiftRingRes = mail.giftRingRes,
                    .IsOnlineServerMail = true,
                    .Claimed = mail.claimed};
    // Entries may be null and are skipped, so an attachment's place here can differ from its place
    // in the service's list. The limits differ from those of the main weapon: refit is at least 0
    // and quantity at least 1.
    for (const std::optional<CloudMailAttachmentDto>& item : mail.giftItems) {
        if (!item) continue;
        entry.Attachments.push_back({.Kind = item->kind,
                                     .Sid = item->sid,
                                     .Resource = item->resource,
                                     .Name = item->name,
                                     .Grade = item->grade > 0 ? item->grade : kDefaultGiftGrade,
                                     .RefitLevel = NotNegative(item->refitLevel),
                                     .Quantity = std::max(item->quantity, 1),
                                     .TargetOccupation = item->targetOccupation});
    }
    return entry;
}

} // namespace

int ClampRefit(int refitLevel) { return std::clamp(refitLevel, 0, MaxRefitLevel); }

// For example, 0 gives 4, but 1 gives 2 and 9 gives 5.
int GiftGrade(int grade) { return grade <= 0 ? kDefaultGiftGrade : std::clamp(grade, 2, 5); }

// A blank envelope passes, since an account that has never saved has no class to lose. Only
// `eng::JsonError` is turned into false; other exceptions go on to the caller.
bool IsWellFormed(const CloudProfileDto& profile) {
    try {
        RequireWellFormed(profile.envelopeJson);
        return true;
    } catch (const eng::JsonError&) {
        return false;
    }
}

// False for an account that has never saved, true when the envelope has no account part or an
// empty code list. It throws on a malformed envelope, so check `IsWellFormed` first.
bool LacksChestCodes(const CloudProfileDto& profile) {
    const auto envelope = RequireWellFormed(profile.envelopeJson);
    return envelope && ChestCodesOf(envelope).empty();
}

void ImportCloudProfile(LumivexGameSystems& systems, const CloudProfileDto& profile,
                        const std::string& username) {
    const auto envelope = RequireWellFormed(profile.envelopeJson);
    // Must be read before the reset, because the steps below put parts of the device's earlier
    // record back.
    const AccountRecord held = AccountRecordOf(systems);
    systems.ResetAllClassSlotsForFreshOnlineAccount();
    systems.Slots().ImportCloudSlotsString(profile.slotsJson);
    if (envelope) {
        systems.Profiles().ImportCloudEnvelopeJson(profile.envelopeJson);
        // An older client of this account has saved last.
        if (!envelope->Account && eng::equalCaseless(held.Owner, username)) TakeAccountRecord(systems, held);
    }
    // The larger number of bag pages wins and they are not added up: 4 pages on the device and 3
    // in the account leave 4.
    if (held.Owner.empty()) {
        AddCustomCards(systems, held.CustomCards);
        systems.BagPages = std::max(systems.BagPages, held.BagPages);
    }
    systems.OwnerAccount = username;

    // The rank is left out on purpose, as the class it belongs to is chosen later in
    // `LoadCloudProfileClass`.
    TakeSharedBalances(systems, ClampedToZero(profile));
    // Reads the level that the line above has just set, so the two must stay in this order. A VIP
    // has at least `kMinVipDays` even if the service sends fewer, and level 0 has no days.
    systems.VipDaysRemaining = systems.VipLevel >= 1 ? std::max(profile.vipDays, kMinVipDays) : 0;
    TakeChestCounts(systems, profile.chests, ChestCodesOf(envelope));
    // An account that has never saved has the starting materials.
    if (profile.materials && envelope) TakeMaterials(systems, *profile.materials);
    systems.Daily().RenewIfDayChanged();
}

// Needs the slots that `ImportCloudProfile` has filled. The rank is taken if the loaded class is
// the one named by the profile, or if the profile names no known class.
void LoadCloudProfileClass(LumivexGameSystems& systems, const CloudProfileDto& profile) {
    const auto& slots = *systems.SavedClassSlots;
    Occupation occ = ClampOccupation(profile.activeOcc);
    const auto firstCreated =
        std::find_if(slots.begin(), slots.end(), [](const auto& slot) { return slot.Created; });
    // The slot's position serves as index into `kOccupations`, so both must list the classes in
    // the same order. If the named class has no character and the first one is at position 2,
    // `kOccupations[2]` is loaded. With no character at all, the named class stays.
    if (!slots[occ].Created && firstCreated != slots.end()) occ = kOccupations[firstCreated - slots.begin()];
    systems.Profiles().LoadProfileIntoActiveRuntime(occ);
    // The rank is that of the class which was active at the last save, perhaps a deleted character's.
    if (!IsKnownOccupation(profile.activeOcc) || profile.activeOcc == occ)
        TakeRank(systems, profile.militaryRank, occ);
    systems.Cards().EnsureCustomAvatarCardsRegistered(nullptr);
    // The device's copy was written before the wallet and the rank arrived.
    systems.SyncActiveCharacterProfile(true);
}

// Amounts are written as given. The callers above pass them through `ClampedToZero` first; others
// must do so themselves if they may be negative.
void TakeServerBalances(LumivexGameSystems& systems, const CloudBalances& balances, Occupation rankOcc) {
    TakeSharedBalances(systems, balances);
    TakeRank(systems, balances.militaryRank, rankOcc);
}

// The first two kinds change the state locally, so the result has to be saved back. A full
// replacement came from the service and returns false, as does an unknown kind, which changes
// nothing.
bool ApplyGmDelta(LumivexGameSystems& systems, const CloudGmDeltaDto& delta) {
    if (delta.kind == "set_profile") {
        SetProfile(systems, delta);
        return true;
    }
    if (delta.kind == "grant_item") {
        GrantRewardItemIntoInventory(systems, {.weaponRes = delta.weaponRes,
                                               .weaponName = delta.weaponName,
                                               .weaponGrade = delta.weaponGrade,
                                               .weaponRefit = delta.weaponRefit,
                                               .wingRes = delta.wingRes,
                                               .ringRes = delta.ringRes});
        return true;
    }
    if (delta.kind == "sync_full_sql") ReplaceWholeProfile(systems, delta);
    return false;
}

// Grade and refit level are copied without limits.
WonWeapon WeaponOfLot(const CloudAuctionListingDto& lot, int sidOfOldLots) {
    return {.Sid = lot.sid > 0 ? lot.sid : sidOfOldLots,
            .Resource = lot.resource,
            .Name = lot.displayName,
            .Subtype = lot.subtype,
            .OccupationMask = lot.occupationMask,
            .Grade = lot.grade,
            .RefitLevel = lot.refitLevel,
            .FusionAttrType = lot.fusionAttrType,
            .FusionAttrValue = lot.fusionAttrValue};
}

// A lot without a number gets `kBoughtWeaponSid`. The lot tells nothing of mastery, so each weapon
// bought this way starts at the same ratio.
void GiveBoughtWeapon(LumivexGameSystems& systems, const CloudAuctionListingDto& lot) {
    WonWeapon weapon = WeaponOfLot(lot, kBoughtWeaponSid);
    weapon.FusionMasteryRatio = kBoughtFusionMastery;
    systems.Weapons().GiveWonWeapon(weapon, systems.ActiveProfileOccupation());
}

// Blank fields are simply passed over, so callers fill in only what they grant. The profile is
// synced even if nothing was given.
void GrantRewardItemIntoInventory(LumivexGameSystems& systems, const RewardItems& items) {
    if (!eng::blank(items.weaponRes)) GrantWeapon(systems, items);
    if (!eng::blank(items.wingRes)) {
        const WingGrant wing = systems.Wings().GrantWingWithDuration(items.wingRes, kPermanent);
        // A new wing is put on only if none is worn. The mesh id returned by the grant is stored,
        // not the resource that was asked for.
        if (systems.EquippedWingId.empty()) systems.EquippedWingId = wing.MeshId;
    }
    if (!eng::blank(items.ringRes)) systems.Rings().GrantRingToInventory(items.ringRes, true);
    systems.SyncActiveCharacterProfile(true);
}

void ApplyClaimedRewardToSystems(LumivexGameSystems& systems, const CloudRewardDto& reward) {
    // Stays in scope until the function returns, spanning the repeated syncs below: one in
    // `GrantRewardItemIntoInventory`, another for each gift weapon granted through it, and the
    // last line's.
    const PlayerChanges::SaveBatch batch(systems);
    Earn(systems.LocalGold, NotNegative(reward.gold));
    Earn(systems.LocalTem, NotNegative(reward.tem));
    Earn(systems.LocalStars, NotNegative(reward.stars));
    Earn(systems.ChestKeys, NotNegative(reward.keys));
    // A reward can raise the level but not lower it: with level 3, a reward of 2 changes neither
    // level nor days. After a raise the days are filled up to the minimum, not added.
    if (reward.vip > systems.VipLevel) {
        SetVipLevel(systems, reward.vip);
        systems.VipDaysRemaining = std::max(systems.VipDaysRemaining, kMinVipDays);
    }
    // A won weapon with a resource comes from an auction and keeps its own number and fusion
    // values. `weaponRes` is then blanked in the grant below, or the player would get two weapons.
    const bool isBought = reward.wonWeapon && !reward.wonWeapon->resource.empty();
    if (isBought) GiveBoughtWeapon(systems, *reward.wonWeapon);
    GrantRewardItemIntoInventory(systems, {.weaponRes = isBought ? "" : reward.weaponRes,
                                           .weaponName = reward.weaponName,
                                           .weaponGrade = reward.weaponGrade,
                                           .weaponRefit = reward.weaponRefit,
                                           .wingRes = reward.wingRes,
                                           .ringRes = reward.ringRes});
    // Passes the original `weaponRes` even if it was blanked above, so a gift that repeats it is
    // skipped in that case too.
    for (const CloudMailAttachmentDto& item : reward.giftItems)
        GrantGiftItem(systems, item, reward.weaponRes);
    systems.SyncActiveCharacterProfile(true);
}

// Builds one line from what is present. With the prefix "Mail", 500 gold and 2 keys it gives "★
// Mail: +500 Vàng, +2 Chìa Khóa!". An empty reward gives "★ Mail!", and no reward at all "Mail!"
// without the star. Of the attachments only avatar cards are counted.
std::string FormatRewardSummary(std::string_view prefix, const std::optional<CloudRewardDto>& reward) {
    if (!reward) return std::string(prefix) + "!";
    std::vector<std::string> parts;
    if (reward->gold > 0) parts.push_back(eng::format("+{0:N0} Vàng", reward->gold));
    if (reward->tem > 0) parts.push_back(eng::format("+{0:N0} Tem", reward->tem));
    if (reward->stars > 0) parts.push_back(eng::format("+{0:N0} Sao", reward->stars));
    if (reward->keys > 0) parts.push_back(eng::format("+{0} Chìa Khóa", reward->keys));
    if (reward->vip > 0) parts.push_back(eng::format("VIP {0}", reward->vip));
    if (!reward->weaponRes.empty()) {
        const std::string& name = reward->weaponName.empty() ? reward->weaponRes : reward->weaponName;
        parts.push_back(eng::format("Súng {0} (+{1})", name, reward->weaponRefit));
    }
    // A wing without a canonical name is shown by its resource in capitals, so "abc" becomes "Cánh
    // ABC".
    if (const std::string& wing = reward->wingRes; !wing.empty())
        parts.push_back(TryResolveCanonicalWingVietnameseName(wing).value_or("Cánh " + eng::upper(wing)));
    if (const std::string& ring = reward->ringRes; !ring.empty())
        parts.push_back(reward->ringName.empty() ? RingNameInBag(ring) : reward->ringName);
    const auto cards =
        std::count_if(reward->giftItems.begin(), reward->giftItems.end(),
                      [](const CloudMailAttachmentDto& item) { return item.kind == "avatar_card"; });
    if (cards > 0) parts.push_back(eng::format("Mở khóa {0} Bộ Avatar VIP 5★ cho 4 Class", cards));
    return "★ " + std::string(prefix) + (parts.empty() ? "" : ": " + eng::join(parts, ", ")) + "!";
}

// Rebuilds the list in the service's order, so an empty answer empties it and anything changed
// only locally is lost. Null mails are left out.
void SyncCloudMailsToSystems(LumivexGameSystems& systems, const CloudMailList& cloudMails) {
    systems.Mails.clear();
    for (const std::optional<CloudMailDto>& mail : cloudMails) {
        if (mail) systems.Mails.push_back(LocalMailOf(*mail));
    }
}

} // namespace lumivex
