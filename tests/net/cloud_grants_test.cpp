/*
 * Checks how records from the service become the player's state, and how that state is summed up
 * for the upload. Most tests write the JSON inline and pass it to the bootstrap, the game master
 * changes, the reward or the list functions, then compare the player's fields. They fix the limits
 * for values out of range, the substitutes for missing ones, and whether a change must be saved
 * back. The last part runs the shop's override and removal rules on a small shop of known items.
 */
#include "net/cloud/cloud_grants.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/shop_rules.h"
#include "content/pde_mini_json.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/json_message.h"
#include "net/cloud/online_auction.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud/profile_upload.h"
#include "progression/chests/chest_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"
#include "progression/profiles/class_slots.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_listing.h"
#include "tests/net/net_client.h"
#include "tests/progression/old_envelope.h"

#include <limits>

using namespace lumivex;
using testing::ElementsAre;
using testing::FieldsAre;

namespace {

// The value() call throws when the text cannot be read as the record, so a mistyped sample ends
// the test instead of passing as defaults.
template <class Record> Record Read(std::string_view json) { return ReadCloudRecord<Record>(json).value(); }

class CloudGrants : public NetClientTest {
protected:
    CloudGrants() { StartGame(); }
    // The profile is pasted in as raw JSON, so it must be a complete value with its own braces.
    void Hydrate(const std::string& profile) {
        cloud->Session().HydrateFromRawBootstrapJson("token", "an",
                                                     R"({"ok":true,"profile":)" + profile + "}", false);
    }
};

TEST_F(CloudGrants, ABootstrapIsBroughtIntoRange) {
    const int steel = player->SteelCount;
    // Left over from whoever played on this device before. The profile below lists only two chest
    // counts, and this third one must become 0, not stay.
    player->OwnedChestCounts[2] = 6;
    // Slots are separated by "|" and their fields by ";", starting with 1 for a created character
    // and then the name. The third slot has a blank name and level 0, which become the account's
    // name and level 1. Occupation 7 does not exist, so the first created character is chosen.
    // Gold -4 becomes 0, VIP level 9 becomes 5, 10 VIP days become 30, rank 20 becomes 14, and the
    // chest count of -1 becomes 0.
    Hydrate(
        R"({"slotsJson":"0;;0;0;1|0;;0;0;1|1; ;1;2;0|1;Em;0;0;7","activeOcc":7,"gold":-4,"tem":9,"vipLevel":9,
        "vipDays":10,"militaryRank":20,"chests":[-1,4],"materials":{"steel":1}})");
    EXPECT_THAT(cloud->State(), FieldsAre(true, false, 0, "an", "token", 1, testing::_));
    EXPECT_EQ(player->ActiveProfileOccupation(), Occupation::Assassin);
    EXPECT_EQ(std::tuple(player->LocalGold, player->LocalTem, player->VipLevel, player->VipDaysRemaining,
                         player->MilitaryRankTier),
              std::tuple(0, 9, 5, 30, 14));
    EXPECT_THAT(std::span(player->OwnedChestCounts).first(3), ElementsAre(0, 4, 0)) << "the 6 were another's";
    EXPECT_EQ(player->SteelCount, steel) << "materials come only with an envelope";
    EXPECT_THAT(network->State().Characters, ElementsAre(FieldsAre(3, "an", 1, Occupation::Assassin, 4200),
                                                         FieldsAre(4, "Em", 7, Occupation::Chemist, 4200)));
    EXPECT_EQ(network->State().ActiveCharacter->Id, 3);
    // What has just come from the service needs no save, even where it was corrected.
    EXPECT_FALSE(cloud->Profile().IsDirty());

    // Without slots there is no character, and without a VIP level the 50 days count for nothing.
    Hydrate(R"({"vipLevel":0,"vipDays":50})");
    EXPECT_FALSE(player->Slots().HasAnyCreatedCharacter());
    EXPECT_EQ(player->VipDaysRemaining, 0);
}

TEST_F(CloudGrants, ADeletedCharactersRankIsNotGivenToAnotherAndTheWalletIsStored) {
    player->MilitaryRankTier = 9;
    // The profile names occupation 1 as active, but that slot has no character, so the Guardian is
    // chosen. The rank of 1 belonged to the deleted character; the Guardian keeps the 9 from the
    // envelope.
    Hydrate(JsonMessage("profile")
                .Text("slotsJson", "1;An;0;0;1|0;;0;0;1")
                .Text("envelopeJson", player->Profiles().ExportCloudEnvelopeJson())
                .Int("activeOcc", 1)
                .Int("militaryRank", 1)
                .Int("gold", 77)
                .Json());
    EXPECT_EQ(std::pair(player->ActiveProfileOccupation(), player->MilitaryRankTier),
              std::pair(Occupation::Guardian, 9));

    // Wiping the gold and loading again shows that the bootstrap also wrote the wallet to local
    // storage.
    player->LocalGold = 0;
    player->Profiles().LoadCharacterProfilesFromPrefs();
    EXPECT_EQ(player->LocalGold, 77);
}

TEST_F(CloudGrants, ABrokenEnvelopeChangesNothingAndIsNeverSavedOver) {
    player->Slots().SaveCharacterToClassSlot(Occupation::Guardian, "Cũ", 0, 0, 1);
    // The envelope breaks off inside a string. It must be read before anything is applied, so that
    // the old slot name survives the exception.
    EXPECT_THROW(Hydrate(R"({"slotsJson":"1;Mới;0;0;1","envelopeJson":"{\"cut"})"), eng::JsonError);
    EXPECT_EQ(player->SavedClassSlots[Occupation::Guardian].Name, "Cũ");
    // After a failed bootstrap a change does not mark the profile as unsaved. Otherwise the local
    // state would replace the account's stored profile.
    player->NotifyChanged();
    EXPECT_FALSE(cloud->Profile().IsDirty());
}

TEST_F(CloudGrants, AnAccountsChestsStayThoseOfTheirEvent) {
    // Replaces the chests on sale by ones that have nothing but a code, as a change of event
    // would.
    const auto sell = [](std::initializer_list<const char*> codes) {
        ChestCatalog live;
        for (const char* code : codes) live.push_back({.Code = code});
        ApplyLiveChestCatalogFromHotfix(live);
    };
    // Looks the chest up by its code each time, because its position moves with the catalog.
    const auto held = [&](std::string_view code) {
        const int chest = FindPcChestCatalogIndexByCode(code);
        return std::pair(player->OwnedChestCounts.at(chest), player->OwnedChestKeyCounts.at(chest));
    };
    // As older clients have saved it; the service adds a chest.
    std::string envelope = kEnvelopeOfAnEvent;
    std::erase(envelope, '\n');
    CloudProfileDto old;
    old.envelopeJson = envelope;
    // The counts go by position. The last one, 11, belongs to tet_2 while the event sells tet_1
    // and tet_2.
    old.chests = {3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 11};
    sell({"tet_1", "tet_2"});
    Hydrate(eng::toJson(old));
    EXPECT_EQ(held("tet_2"), std::pair(11, 4));
    // Two other chests now stand in front of tet_2. Going by position would give its 11 to he_2,
    // so the counts have to follow the code.
    sell({"he_1", "he_2", "tet_2"});
    Hydrate(eng::toJson(old));
    EXPECT_EQ(held("tet_2"), std::pair(11, 4)) << "this device knows the copy from the event";

    // Repeats the move with a save written by the current code. The extra chest in front shifts
    // the positions once more.
    const std::string saved = eng::toJson(BuildProfileSaveRequest(*player, "an"));
    sell({"thu", "he_1", "he_2", "tet_2"});
    Hydrate(saved);
    EXPECT_EQ(held("tet_2"), std::pair(11, 4));
    EXPECT_EQ(held("he_2"), std::pair(0, 0));
    EXPECT_EQ(held("jin"), std::pair(3, 1));
    // The live catalog is set through a free function and does not belong to the fixture, so it is
    // emptied for the tests that follow.
    sell({});
}

TEST_F(CloudGrants, GameMasterChangesAreAppliedAndSavedBack) {
    Hydrate(R"({"slotsJson":"1;Cũ;0;0;1"})");
    // Drops any pending save first, so the result tells only whether this one change has to be
    // saved.
    const auto apply = [&](const char* delta) {
        cloud->Profile().DropPendingSave();
        cloud->Profile().ApplyGmDeltasInternal(*player, {Read<CloudGmDeltaDto>(delta)});
        return cloud->Profile().IsDirty();
    };
    // Stars below zero become 0, the name is trimmed, and a VIP level given without days gets 365
    // of them.
    EXPECT_TRUE(apply(
        R"({"kind":"set_profile","gold":7,"stars":-1,"vipLevel":2,"militaryRank":3,"charName":" Mới "})"));
    EXPECT_EQ(std::tuple(player->LocalGold, player->LocalStars, player->VipLevel, player->VipDaysRemaining,
                         player->MilitaryRankTier),
              std::tuple(7, 0, 2, 365, 3));
    EXPECT_EQ(player->SavedClassSlots[Occupation::Guardian].Name, "Mới");

    // A refit of 25 is cut to 20. The weapon's grade is not in the change and still comes out as
    // 4, and its Sid must lie between 99001 and 99998.
    EXPECT_TRUE(apply(
        R"({"kind":"grant_item","weaponRes":"smg_05","weaponRefit":25,"wingRes":"wing03","ringRes":"ring02"})"));
    const OwnedWeaponInstance& weapon = *player->WeaponInventory.back();
    EXPECT_EQ(std::pair(weapon.Grade, weapon.RefitLevel), std::pair(4, 20));
    EXPECT_THAT(weapon.Sid, testing::AllOf(testing::Gt(99000), testing::Lt(99999)));
    EXPECT_NE(player->EquippedWingId, "");
    EXPECT_NE(player->EquippedRingSlot1, "");

    // A full sync carries the service's own state, so there is nothing to save back, unlike the
    // two kinds above.
    EXPECT_FALSE(apply(
        R"({"kind":"sync_full_sql","slotsJson":"0;;0;0;1|1;Pháo;0;0;1","activeOcc":1,"gold":5,"chests":[8]})"));
    EXPECT_EQ(std::tuple(player->ActiveProfileOccupation(), player->LocalGold, player->OwnedChestCounts[0]),
              std::tuple(Occupation::Gunner, 5, 8));
    // An unknown kind is skipped as a whole, including the gold it names.
    EXPECT_FALSE(apply(R"({"kind":"other","gold":1})"));
    EXPECT_EQ(player->LocalGold, 5);
}

TEST_F(CloudGrants, ARewardIsGrantedOnce) {
    // One below the largest int, so adding 1500 must stop at the limit and not overflow.
    player->LocalGold = std::numeric_limits<int>::max() - 1;
    player->VipLevel = 2;
    player->VipDaysRemaining = 12;
    const int stars = player->LocalStars, steel = player->SteelCount;
    const int bandages = player->BattleItems().GetBattleMedicineCount("bandage_02");
    const std::size_t weapons = player->WeaponInventory.size();
    const auto reward =
        Read<CloudRewardDto>(R"({"gold":1500,"stars":-5,"keys":2,"vip":4,"weaponRes":"smg_05","weaponRefit":3,
        "giftItems":[{"kind":"weapon","resource":"SMG_05"},{"kind":"Weapon","resource":"smg_06"},null,
        {"kind":"medicine","resource":"bandage_02"},{"kind":"material","resource":"steel","quantity":4},
        {"kind":"AVATAR_CARD","sid":501},{"kind":"avatar_card","sid":502}]})");
    ApplyClaimedRewardToSystems(*player, reward);
    EXPECT_EQ(player->LocalGold, std::numeric_limits<int>::max());
    // The negative stars are ignored, the VIP level rises from 2 to 4, and the 12 remaining days
    // are raised to 30.
    EXPECT_EQ(std::tuple(player->LocalStars, player->VipLevel, player->VipDaysRemaining),
              std::tuple(stars, 4, 30));
    // Three weapons are named but two arrive: SMG_05 is the reward's own weapon in capitals and is
    // not given twice. The null gift is passed over.
    EXPECT_EQ(player->WeaponInventory.size(), weapons + 2);
    // A gift without a quantity counts as one.
    EXPECT_EQ(player->BattleItems().GetBattleMedicineCount("bandage_02"), bandages + 1);
    EXPECT_EQ(player->SteelCount, steel + 4);
    EXPECT_TRUE(player->OwnedCardSids.contains(501));

    // The summary speaks of the reward, not of what the player could hold: 1,500 gold are named
    // although only 1 fitted. The negative stars are left out.
    EXPECT_EQ(FormatRewardSummary("Xong", reward), "★ Xong: +1,500 Vàng, +2 Chìa Khóa, VIP 4, Súng smg_05 "
                                                   "(+3), Mở khóa 1 Bộ Avatar VIP 5★ cho 4 Class!");
    EXPECT_EQ(FormatRewardSummary("Xong", CloudRewardDto()), "★ Xong!");
    // The star stands only before a summary made from a record; without one, the plain text is
    // used.
    EXPECT_EQ(FormatRewardSummary("Xong", std::nullopt), "Xong!");
}

TEST_F(CloudGrants, MailsAndLotsGetTheirSubstitutes) {
    // The null mail, the null gift and the listing without a resource have to disappear, and the
    // entries after them must still be read.
    const auto boot = Read<CloudBootstrapResponseDto>(R"({
        "mails":[{"id":1,"giftItems":[null,{"kind":"ring","refitLevel":-2}]},null,{"id":2,"title":"","sender":"GM"}],
        "auctionListings":[{"lotId":1},{"resource":"smg_05","currentBidTem":10,"grade":1,"refitLevel":30},
                           {"resource":"smg_05","isOwnListing":true,"sellerName":"An"}]})");
    SyncCloudMailsToSystems(*player, *boot.mails);
    ASSERT_EQ(player->Mails.size(), 2u);
    EXPECT_EQ(player->Mails[0].Sender + "/" + player->Mails[0].Title, "GM Hệ Thống/Thư Hệ Thống");
    EXPECT_THAT(player->Mails[0].Attachments,
                ElementsAre(FieldsAre("ring", 0, "", "", 4, 0, 1, Occupation::None)));
    // Only a missing title gets the substitute; an empty one is kept as sent.
    EXPECT_EQ(player->Mails[1].Title, "");

    SyncAuctionListingsToSystems(*player, boot.auctionListings);
    ASSERT_EQ(player->AuctionListings.size(), 2u);
    const PcAuctionListing& lot = player->AuctionListings[0];
    // Values out of range are moved to the nearest limit: grade 1 to 2, refit 30 to 20, a bid of
    // 10 to 50. Missing minutes become 1, and a missing fusion type becomes -1.
    EXPECT_EQ(std::tuple(lot.DisplayName, lot.Grade, lot.RefitLevel, lot.CurrentBidTem, lot.MinutesLeft,
                         lot.SellerName, lot.FusionAttrType),
              std::tuple("smg_05", 2, 20, 50, 1, "Chiến Binh", -1));
    // The player's own listing shows a marker instead of the seller's name that was sent.
    EXPECT_EQ(player->AuctionListings[1].SellerName, "Bạn (Đang bán)");
    EXPECT_EQ(player->AuctionListings[1].Grade, 4);
}

TEST_F(CloudGrants, TheUploadSummarizesThePlayer) {
    player->MatchesWonCount = 3;
    player->TotalCombatKills = 40;
    player->MilitaryRankTier = 17;
    const CloudProfileSaveRequestDto request = BuildProfileSaveRequest(*player, "an");
    // The rank of 17 goes out as 14, the same limit as for a rank that comes in.
    EXPECT_EQ(std::tuple(request.expeditionScore, request.militaryRank, request.cardIdx),
              std::tuple(1960, 14, 0));
    // There is no character yet, so the account's name stands in for the character's.
    EXPECT_EQ(request.charName + "/" + request.guildName, "an/Chiến Binh Tự Do");
    EXPECT_GE(request.battleForce, 2200);
    EXPECT_EQ(request.weaponsSummary.size(), 3u);
    // Compares the start of the text, so the order of the fields matters as well as their values.
    EXPECT_THAT(eng::toJson(request),
                testing::StartsWith(R"({"gold":250000,"tem":12500,"stars":18000,"medals":3600,"vipLevel")"));
}

class ShopRules : public NetClientTest {
protected:
    // Replaces the catalog's items by four whose numbers, grades and chest-only flags the removal
    // table below relies on.
    ShopRules() {
        StartGame(true);
        items = &LumivexDataManager::Instance()->Shop().ShopItems;
        items->clear();
        Add(ShopItemKind::Weapon, "mesh/weapon/smg_01/rv1_lod0", 2, false);
        Add(ShopItemKind::Weapon, "mesh/weapon/smg_02/rv1_lod0", 4, false);
        Add(ShopItemKind::Weapon, "mesh/weapon/smg_03/rv1_lod0", 2, true);
        Add(ShopItemKind::Ring, "ring01_indie", 2, true);
    }
    void Add(ShopItemKind tab, const char* resource, int grade, bool chestOnly) {
        // The item is added before its Sid is set, so the size already includes it and the Sids
        // run from 1 in order of adding.
        ShopItemRecord& item = items->emplace_back();
        item.Sid = static_cast<int>(items->size());
        item.ShopTab = tab;
        item.Resource = resource;
        item.Grade = grade;
        item.ChestOnly = chestOnly;
    }
    std::vector<ShopItemRecord>* items = nullptr;
};

TEST_F(ShopRules, OverrideAndAdd) {
    LumivexDataManager& content = *LumivexDataManager::Instance();
    // The key matches in spite of its capitals. Grade 9 is limited to 5, the name is trimmed and
    // the price of -3 becomes 0. The plain number for smg_02 is not an object and must not break
    // the run.
    ApplyWeaponShopOverrides(
        content, PdeMiniJson::Deserialize(
                     R"({"SMG_01":{"grade":9,"name":" Mới ","price":-3},"smg_77":{"grade":1},"smg_02":4})"));
    ApplyRingShopOverrides(content,
                           PdeMiniJson::Deserialize(R"({"ring01":{"name":"Nhẫn"},"ring09":{"grade":4}})"));
    // One item more than before: the unknown ring is added to the shop, while for the unknown
    // weapon only its grade, raised from 1 to 2, is recorded.
    ASSERT_EQ(items->size(), 5u);
    EXPECT_EQ(std::tuple((*items)[0].Grade, (*items)[0].DisplayName, (*items)[0].GoldPrice),
              std::tuple(5, "Mới", 0));
    EXPECT_EQ(content.Grades().AuthenticItemGrades.get("smg_77"), 2);
    EXPECT_EQ(content.Grades().AuthenticItemGrades.get("ring09"), 4);
    EXPECT_EQ(content.Texts().RingDisplayOverrides.get("ring01_indie"), "Nhẫn");
    const ShopItemRecord& added = items->back();
    EXPECT_EQ(std::tuple(added.Sid, added.Subtype, added.Resource, added.GoldPrice),
              std::tuple(630005, 103, "ring09_indie", 4000));
    // A price that is text throws, unlike one that is merely out of range.
    EXPECT_THROW(ApplyWeaponShopOverrides(content, PdeMiniJson::Deserialize(R"({"smg_01":{"price":"x"}})")),
                 std::runtime_error);
}

TEST_F(ShopRules, Remove) {
    struct Case {
        void (*rule)(std::vector<ShopItemRecord>&, const JsonValue&);
        const char* list;
        std::vector<int> remainingSids;
    };
    // Item 3 is a weapon found only in chests, so the weapon rules leave it alone even when its
    // grade or name is listed. The ring, item 4, has the same flag and is removed all the same. An
    // empty grade list removes the ordinary weapons, whereas null switches the filter off, and a
    // ring list of [0] removes nothing.
    const Case cases[]{{KeepOnlyWeaponGrades, "[4,5]", {2, 3, 4}},
                       {KeepOnlyWeaponGrades, "[]", {3, 4}},
                       {KeepOnlyWeaponGrades, "null", {1, 2, 3, 4}},
                       {KeepOnlyRingGrades, "[3]", {1, 2, 3}},
                       {KeepOnlyRingGrades, "[0]", {1, 2, 3, 4}},
                       {RemoveShopWeapons, R"(["SMG_02","smg_03"])", {1, 3, 4}},
                       {RemoveShopWeapons, "[]", {1, 2, 3, 4}},
                       {RemoveShopRings, R"(["ring01"])", {1, 2, 3}}};
    for (const Case& test : cases) {
        // Each case works on its own copy, so removals do not add up from one to the next.
        std::vector<ShopItemRecord> shop = *items;
        test.rule(shop, PdeMiniJson::Deserialize(test.list));
        std::vector<int> sids;
        for (const ShopItemRecord& item : shop) sids.push_back(item.Sid);
        EXPECT_EQ(sids, test.remainingSids) << test.list;
    }
}

} // namespace
