/*
 * Checks that a player's account survives saving, loading and the reading of older records. A test
 * changes the live player, lets NotifyChanged() or the export write it down, goes through
 * restart(), and compares either the live fields or the exported text. Several tests overwrite the
 * stored record first, so that the next start reads one of their own making. The daily limits
 * follow the fixture's clock `now`, which a test may move in both directions. The chest catalog
 * outlives a player, so the test that replaces it ends by applying an empty list.
 */
#include "content/catalogs/item_grades.h"
#include "progression/chests/chest_machine.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/military_rank.h"
#include "progression/growth/mission_log.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/rewards/vip_pass.h"
#include "progression/social/guild_hall.h"
#include "progression/social/guild_records.h"
#include "progression/weapons/weapon_bag.h"
#include "progression/weapons/weapon_refit.h"
#include "tests/progression/old_envelope.h"
#include "tests/progression/player_fixture.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <regex>

namespace lumivex {
namespace {

constexpr std::int64_t kDayMs = 86'400'000;

class Account : public PlayerTest {
protected:
    // The text parses back into AllCharacterProfilesEnvelope, so a test can edit it as a record as
    // well as compare it.
    std::string Exported() { return player->Profiles().ExportCloudEnvelopeJson(); }
    // The results of the claims don't matter here: the test of the days also calls this on a day
    // that is used up, when they are refused.
    void PlayADay() {
        player->SignIn().TryClaimDailyCalendarSign(true);
        player->SignIn().TryClaimCumulativeSignReward(2);
        player->Rank().ClaimDailyRankSalary();
        player->MissionProgress().RecordMissionProgress("enh_1", 1);
        player->MissionProgress().TryClaimMissionReward("enh_1");
        // From the 100 stamina and 0 sweeps of a fresh day this leaves 80 and 1.
        player->Bosses().TrySweepExpeditionStage("LEVEL10003", "x", true);
        --player->_dailyAuctionRegisterRemaining;
        player->NotifyChanged();
    }
    // Not a mere question: a claim that succeeds is made, and `||` stops at the first one. Compare
    // exports before calling this, not after.
    bool AnythingLeftToday() {
        return player->SignIn().TryClaimDailyCalendarSign(true) || player->Rank().ClaimDailyRankSalary() ||
               player->MissionProgress().TryClaimMissionReward("enh_1");
    }
};

TEST_F(Account, KeepsWhatWasPaidForOverARestart) {
    LumivexDataManager& content = addContent();
    restart();
    player->LocalGold = 1'000'000;
    // The mask 5 is binary 101, so it opens sockets 0 and 2, the two that hold gems below. A gem
    // is written as ten times its kind plus its level: 35 is kind 3 at level 5, and 12 is kind 1
    // at level 2.
    player->CardUnlockedSocketMasks[100'001] = 5;
    player->CardEmbeddedGems[100'001] = {35, 0, 12, 0, 0};
    player->OwnedGems[2][4] = 3;
    EXPECT_TRUE(player->Bosses().TryBuyBossBook(2, 9));
    EXPECT_TRUE(player->Guilds().TryCreateGuild("Hội", 14, "Vui"));
    EXPECT_TRUE(player->Bag().TryExpandBagPages());
    EXPECT_TRUE(player->Vip().TryActivateVipLevel(-1));
    // With the trial over before the save, the refusal at the end has to come from the remembered
    // use, not from a trial that is still running.
    EndVipTrial(*player);
    EXPECT_TRUE(player->Chests().TryClaimPcChestMilestone(1, Occupation::Guardian));
    player->ChestKeys = 7;
    const AvatarCardRef draft = CreateBlankHumanSkinAvatarCard();
    EXPECT_TRUE(player->Cards().SaveOrBuyCustomAvatarCard(&content, draft.get(), "Một", 3, true, 0));
    PlayADay();

    const std::string before = Exported();
    restart();
    // Compared as a flag, so that a failure doesn't print both envelopes in full.
    EXPECT_TRUE(Exported() == before);
    EXPECT_FALSE(AnythingLeftToday());
    EXPECT_EQ(player->CardEmbeddedGems.at(100'001)[0], 35);
    EXPECT_EQ(player->Guild->GuildName, "Hội");
    EXPECT_REFUSED(player->Vip().TryActivateVipLevel(-1), "Bạn đã sử dụng gói VIP Dùng Thử rồi!");
    EXPECT_EQ(player->Cards().GetCustomCardEmotionIndex(950'001), 3);
}

/// Calls `visit` for every number, flag and text, with its path and the name of its field. An empty list gets
/// an entry first.
template <class T, class Visit>
void ForEachValue(T& value, const Visit& visit, const std::string& path = {}, std::string_view field = {}) {
    // Records are walked field by field, and the path grows by each name or index, as in
    // "/CustomCards/0/Card". Entries of a list keep the list's field name, so a rule for the list
    // applies to its entries.
    if constexpr (eng::json::Described<T>) {
        engFields(value, [&](const char* name, auto& member) {
            ForEachValue(member, visit, path + '/' + name, name);
        });
    } else if constexpr (eng::json::IsList<T>::value) {
        // This changes the value itself. Without it the fields of the entry type would go
        // unvisited, and a field that isn't saved would go unnoticed.
        if (value.empty()) value.emplace_back();
        for (std::size_t i = 0; i < value.size(); ++i)
            ForEachValue(value[i], visit, path + '/' + std::to_string(i), field);
    } else if constexpr (eng::json::IsOptional<T>::value || eng::json::IsShared<T>::value) {
        // An empty optional or pointer is skipped, not filled. A caller that wants its fields
        // visited has to set it first.
        if (value) ForEachValue(*value, visit, path, field);
    } else {
        visit(path, field, value);
    }
}

// Alters the values of a whole record, loads it, and wipes the stored copy of the active profile,
// so that the next save must take its values from the live player. After another load each value
// is compared by its path. A new field is covered without a change here, unless adding 1 makes it
// invalid; then it needs an entry in the table.
TEST_F(Account, KeepsEveryValueOfItsRecords) {
    // Numbers change by 1, or by what these need to stay valid. 0 is for values that can't change freely.
    static const std::map<std::string_view, int> kSteps{{"ActiveOcc", 0},
                                                        {"Occupation", 0},
                                                        {"OccupationMask", 0},
                                                        {"Subtype", 0},
                                                        {"OwnedCardSids", 0},
                                                        {"SkillIds", 0},
                                                        {"ChestCodes", 0},
                                                        {"ActiveSkillSlots", 0},
                                                        {"BossMasteryAttackPoints", 400}, // both make a level
                                                        {"BossMasteryDefendPoints", 600},
                                                        {"OpenMask", 2},
                                                        {"Id", 0}, // of a mission
                                                        {"IsVipTrial", 0},
                                                        {"IsCustomDiyCard", 0},
                                                        {"BattleItemsCsv", 0},
                                                        {"BattleMedicineCountsCsv", 0}};
    // Only the active class is copied value by value.
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Gunner);
    auto record = eng::fromJson<AllCharacterProfilesEnvelope>(Exported());
    // So that even these differ from a new player's.
    record->ActiveOcc = Occupation::Gunner;
    CharacterSlotIsolatedProfile& active = record->Profiles[NumberOf(Occupation::Gunner)];
    std::swap(active.ActiveSkillSlots[0], active.ActiveSkillSlots[1]);
    active.OwnedCardSids.push_back(100'123);
    // The walk below turns this into 81. The 100 of a fresh day would become 101.
    record->Account->Daily.ExpeditionStamina = 80;
    // The list needs an entry with a real card, since the walk would add one with an empty pointer
    // and then skip the card's fields.
    const AvatarCardRef card = CreateBlankHumanSkinAvatarCard();
    card->Sid = 950'001;
    card->IsCustomDiyCard = true;
    record->Account->CustomCards.push_back({.Card = card});

    ForEachValue(*record, [&]<class Value>(const std::string&, std::string_view field, Value& value) {
        // The lookup goes by field name alone, so one entry covers the field wherever it occurs in
        // the record.
        const auto found = kSteps.find(field);
        const int step = found == kSteps.end() ? 1 : found->second;
        if (step == 0) return;
        // Flags come before numbers because adding 1 to true would give true again. Numbers pass
        // through double, so one expression serves whole and fractional ones.
        if constexpr (std::is_same_v<Value, bool>)
            value = !value;
        else if constexpr (std::is_same_v<Value, std::string>)
            value += 'x';
        else
            value = static_cast<Value>(static_cast<double>(value) + step);
    });
    store->setText("LX_IsolatedCharProfiles_v46", eng::toJson(*record));
    restart();
    // Only the worn card has no field beside the profile. Whatever else a save forgets is lost now.
    CharacterSlotIsolatedProfile& profile = (*player->_charProfiles)[Occupation::Gunner];
    // The fields not named here fall back to their defaults. Left as they were, they would be
    // saved again and hide a value that the player never took over or never gave back.
    profile = {.Occupation = profile.Occupation,
               .EquippedAvatarCardIndex = profile.EquippedAvatarCardIndex,
               .EquippedAvatarCardSid = profile.EquippedAvatarCardSid};
    player->NotifyChanged();
    restart();

    std::map<std::string, std::string> kept;
    auto loaded = eng::fromJson<AllCharacterProfilesEnvelope>(Exported());
    ForEachValue(*loaded, [&](const std::string& path, std::string_view, const auto& value) {
        kept[path] = eng::toJson(value);
    });
    ForEachValue(*record, [&](const std::string& path, std::string_view, const auto& value) {
        // A path that is missing from the loaded record reads as an empty text here, which no JSON
        // value equals, so a lost list entry fails too.
        EXPECT_EQ(kept[path], eng::toJson(value)) << path << " is not copied, or needs another step above";
    });
}

// The steps add up: the clock stands 1, 0, 1, -1, 1, 31 and finally 1 days from the start. Going
// back by one or two days, or returning to a day already played, renews nothing. A jump back of 30
// days does, or a player whose clock once ran ahead would wait a month.
TEST_F(Account, StartsOverWhatRenewsOnANewDay) {
    const struct {
        const char* what;
        std::int64_t days;
        bool renewed;
    } cases[] = {{"the next day", 1, true},
                 {"a flight to the west", -1, false},
                 {"and back", 1, false},
                 {"from the first time zone to the last", -2, false},
                 {"and back again", 2, false},
                 {"the next month", 30, true},
                 {"the clock was wrong", -30, true}};
    PlayADay();
    for (const auto& [what, days, renewed] : cases) {
        SCOPED_TRACE(what);
        now += days * kDayMs;
        // Half of them happen while the game runs.
        if (days > 2)
            restart();
        else
            eng::runFrame();
        // PlayADay left 80, 1 and 9 in the round before, so these are either untouched or back at
        // the 100, 0 and 10 of a fresh day.
        EXPECT_EQ(player->ExpeditionStamina, renewed ? 100 : 80);
        EXPECT_EQ(player->ExpeditionDailySweepsUsed, renewed ? 0 : 1);
        EXPECT_EQ(player->_dailyAuctionRegisterRemaining, renewed ? 10 : 9);
        PlayADay();
        // The register count fell again although the day is the same, and the sweep may have run
        // again. Put back what the next round expects.
        if (!renewed)
            player->ExpeditionStamina = 80, player->ExpeditionDailySweepsUsed = 1,
            player->_dailyAuctionRegisterRemaining = 9;
        EXPECT_FALSE(AnythingLeftToday());
    }
}

// Cuts the "Account" part off a record to get one as an older version wrote it, and checks that
// the values kept elsewhere on the device are taken over.
TEST_F(Account, OldAndNewReadersUnderstandEachOther) {
    // The last key is the additional one.
    player->LocalStars = 7;
    player->NotifyChanged();
    const std::string full = store->getText("LX_IsolatedCharProfiles_v46");
    const std::size_t added = full.find(",\"Account\":{");
    ASSERT_NE(added, std::string::npos);
    const auto record = eng::fromJson<AllCharacterProfilesEnvelope>(full);
    // The cut below relies on this: with the account last, dropping the text from `added` on and
    // closing the brace leaves a valid record.
    EXPECT_TRUE(full.ends_with(eng::toJson(*record->Account) + "}")) << "nothing may follow it";

    // Written before the key existed, with what the device kept under keys of its own.
    store->setText("LX_IsolatedCharProfiles_v46", full.substr(0, added) + "}");
    store->setInt("LX_BagUnlockedPages_v539", 8);
    const AvatarCardRef card = CreateBlankHumanSkinAvatarCard();
    card->Sid = 950'004;
    store->setText("LX_CustomAvatarCards_v531",
                   R"({"Records":[{"Card":)" + eng::toJson(*card) +
                       R"(,"EmotionIndex":2,"OwnerOccupation":0,"CreatedIso":"x"}]})");
    // The first start takes over the device's own keys, the second finds them beside a record that
    // may already hold them. The card must not be there twice.
    for (int start = 0; start < 2; ++start) {
        restart();
        EXPECT_EQ(player->LocalStars, 7);
        EXPECT_EQ(player->OwnedGems[0][0], 6);
        EXPECT_EQ(player->Bag().BagUnlockedPages(), 8);
        ASSERT_EQ(player->CustomAvatarCards.size(), 1u);
        EXPECT_EQ(player->CustomAvatarCards[0].Card->Sid, 950'004);
    }
}

TEST_F(Account, AnOldEnvelopeLosesNothingAndOldReadersFindAllOfItAgain) {
    const ChestCatalog event{{.Code = "tet_1"}, {.Code = "tet_2"}};
    for (const auto& [record, liveChests] :
         {std::pair(kOldEnvelope, ChestCatalog()), {kEnvelopeOfAnEvent, event}}) {
        std::string old(record);
        // The constant has line breaks that an exported text lacks.
        std::erase(old, '\n');
        // The catalog has to be in place before the record is read, because the record's chest
        // counts belong to the chests of that event.
        ApplyLiveChestCatalogFromHotfix(liveChests);
        // The money comes from the device, all the rest from the service.
        store->setText("LX_IsolatedCharProfiles_v46", old);
        restart();
        player->Profiles().ImportCloudEnvelopeJson(old);

        std::string seen = Exported();
        constexpr std::string_view kAccount = ",\"Account\":{";
        // A record from before the account part is compared without it.
        if (old.find(kAccount) == std::string::npos) seen = seen.substr(0, seen.find(kAccount)) + "}";
        // The last one is a name that was shown to players without a guild.
        for (const char* changed :
             {",\"(CatalogGrade|WonGrade|PaidGold)\":\\d+", ",\"EquippedAvatarCardSid\":\\d+",
              ",\"OwnName\":\"\"", ",\"ChestCodes\":\\[[^\\]]*\\]",
              ",\"GuildName\":\"Quân Đoàn Bất Bại VN\""}) {
            // Removed from both texts, so it doesn't matter which of them has the field or what it
            // holds.
            for (std::string* text : {&seen, &old})
                *text = std::regex_replace(*text, std::regex(changed), "");
        }
        // Cuts the stock out of the envelope and returns its entries. Both envelopes must go
        // through this before they are compared as texts, or a longer stock would count as a
        // difference.
        const auto takeStock = [](std::string& envelope) {
            constexpr std::string_view kKey = "\"BattleMedicineCountsCsv\":\"";
            const std::size_t start = envelope.find(kKey) + kKey.size(),
                              size = envelope.find('"', start) - start;
            const std::string stock = envelope.substr(start, size);
            envelope.erase(start, size);
            return eng::split(stock, ',');
        };
        EXPECT_THAT(takeStock(seen), testing::IsSupersetOf(takeStock(old))) << "newer items may follow";
        // The whole texts would fill pages.
        const std::ptrdiff_t difference = std::ranges::mismatch(seen, old).in1 - seen.begin();
        // Clamped while still signed: a difference at 20 would otherwise give -40 and wrap to a
        // huge position. One at 500 shows the characters from 440 to 559.
        const auto from = static_cast<std::size_t>(std::max<std::ptrdiff_t>(difference - 60, 0));
        EXPECT_EQ(seen.substr(from, 120), old.substr(from, 120));
    }
    ApplyLiveChestCatalogFromHotfix({});
}

// A weapon whose grade matches the catalog follows it when it changes, while one won at a higher
// grade keeps its own. Refit experience is converted on the way, so that the level and the share
// of the bar stay.
TEST_F(Account, AWonGradeIsKeptAndALevelSurvivesARegrade) {
    LumivexDataManager& content = addContent();
    content.Grades().AuthenticItemGrades.set("smg_05", 3);
    // The ids are kept instead of the weapons, which are looked up again after each reload.
    const std::string won = give("smg_05", 5, 2)->InstanceId, bought = give("smg_05", 3)->InstanceId;
    // At grade 3 a level takes 1250, so this is two full levels and half of the third.
    player->Weapons().FindWeaponInstance(bought)->RefitExp = 2 * 1250 + 625;
    player->Weapons().FindWeaponInstance(bought)->RefitLevel = 2;
    // Leaving the class and coming back puts its weapons away and loads them again, which is when
    // a new catalog grade is applied.
    const auto reload = [&] {
        player->Profiles().SwitchActiveCharacterSlot(Occupation::Gunner);
        player->Profiles().SwitchActiveCharacterSlot(Occupation::Guardian);
    };
    reload();
    EXPECT_EQ(player->Weapons().FindWeaponInstance(won)->Grade, 5);
    EXPECT_EQ(player->Weapons().FindWeaponInstance(won)->RefitLevel, 2);

    // At 5 the bought weapon has the same grade as the won one, yet it still has to follow the
    // catalog down to 2.
    for (const int grade : {4, 5, 2}) {
        content.Grades().AuthenticItemGrades.set("smg_05", grade);
        reload();
        const OwnedWeaponInstance& weapon = *player->Weapons().FindWeaponInstance(bought);
        const RefitBar bar = ResolveRefitBarProgress(weapon.Grade, weapon.RefitExp);
        // Twice the progress equals the step exactly when the bar is half full, with no fraction
        // to round.
        EXPECT_EQ(std::tuple(weapon.Grade, bar.Level, bar.ExpIntoLevel * 2),
                  std::tuple(grade, 2, bar.StepExp));
        EXPECT_EQ(player->Weapons().FindWeaponInstance(won)->Grade, 5);
    }
}

// The profile gives the worn card as an index into a list that can change, so the index has to be
// found again by the card's Sid after each load.
TEST_F(Account, AWornCardIsFoundAgainWhenTheListChanges) {
    LumivexDataManager& content = addContent();
    restart();
    const auto list = [&](std::initializer_list<int> sids) {
        content.Cards().AvatarCards.clear();
        for (const int sid : sids) {
            content.Cards().AvatarCards.push_back(std::make_shared<AvatarCardDefinition>());
            content.Cards().AvatarCards.back()->Sid = sid;
        }
        content.ConfigurationLoaded.raise();
    };
    const auto worn = [&] {
        return player->Profiles().GetEquippedAvatarCardIndexForSlot(Occupation::Guardian);
    };
    list({100'001, 100'002});
    player->Profiles().SetEquippedAvatarCardIndexForActiveSlot(1);
    // The worn card is 100'002. A card put in front moves it from index 1 to 2.
    list({100'000, 100'001, 100'002});
    EXPECT_EQ(worn(), 2);
    list({100'001});
    EXPECT_EQ(worn(), -1);
    // Neither the index -1 nor a restart without the card may make the player forget its Sid: once
    // listed again, it is worn at index 0.
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Guardian, -1);
    restart();
    list({100'002});
    EXPECT_EQ(worn(), 0);
}

} // namespace
} // namespace lumivex
