/*
 * Checks that gold, rewards and progress stay with the right account when games are killed,
 * devices change hands and saves fail or arrive late. A typical test signs in, changes the player,
 * kills the game and signs in again on the same or another device. What remains then comes from
 * two places, the device's preferences and the service's profile, and the tests fix which of them
 * wins. A scripted answer stays in force until Disturb with nullopt takes it away.
 */
#include "net/account/account_login.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/online_mail.h"
#include "net/cloud/online_shop.h"
#include "net/cloud/profile_upload.h"
#include "progression/chests/chest_machine.h"
#include "progression/growth/boss_mastery.h"
#include "progression/items/timed_wings.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/rewards/mail_entry.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/social/guild_hall.h"
#include "progression/social/guild_records.h"
#include "progression/weapons/weapon_bag.h"
#include "tests/net/cloud_client.h"

namespace lumivex {
namespace {

class Ownership : public CloudClientTest {
protected:
    Ownership() { StartGame(); }
    // The game has to end and let go of the preferences here, because phone and tablet are
    // destroyed before the base destructor runs, which ends the game once more.
    ~Ownership() override {
        EndGame();
        eng::replacePreferences(nullptr);
    }
    std::string Exported() const { return player->Profiles().ExportCloudEnvelopeJson(); }
    void SetGold(int gold) {
        player->LocalGold = gold;
        player->NotifyChanged();
    }
    /// Ends the game without a last save, and starts it on this device.
    void KillAndStartOn(eng::Preferences& device) {
        // The hooks go first and the pending save second, so that ending the game neither notices
        // a change nor sends one. The device is swapped only after the end, and StartManagers is
        // used because StartGame would begin with empty preferences.
        cloud->Profile().UnhookSystemsChangeEvents();
        cloud->Profile().DropPendingSave();
        EndGame();
        eng::replacePreferences(&device);
        StartManagers(false);
    }

    eng::Preferences phone{""}, tablet{""};
};

TEST_F(Ownership, ASignInNeedsTheAccountsWholeProfile) {
    SignIn("an");
    player->LocalGold = 777'777;
    player->NotifyChanged();
    ASSERT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
    const std::string binh = Token("binh", true), held = Exported();
    const std::size_t saves = Requests(kSavePath).size();
    // All of these have status 200 and ok, but none holds a whole profile: it is missing, empty,
    // made of three empty classes, or cut off. Each login has to fail and leave the held data as
    // it was.
    for (const char* reply : {R"({"ok":true})", R"({"ok":true,"profile":{"gold":5,"envelopeJson":"{}"}})",
                              R"({"ok":true,"profile":{"envelopeJson":"{\"Profiles\":[{},{},{}]}"}})",
                              R"({"ok":true,"profile":{"envelopeJson":"{\"cut"}})"}) {
        Answer(kBootstrapPath, 200, reply);
        const Outcome started = Await(network->Login().ConnectAndLoginGameServerAsync(binh, "binh"));
        EXPECT_EQ(started.Message, "Không thể tải dữ liệu nhân vật từ máy chủ (HTTP 200).") << reply;
        player->NotifyChanged();
        PassSeconds(3, 0.5f);
        EXPECT_EQ(Exported(), held);
    }
    // A save in this state could have put one account's data into the other's profile.
    EXPECT_EQ(Requests(kSavePath).size(), saves);

    service->Disturb(kBootstrapPath, std::nullopt);
    SignIn("an", false);
    EXPECT_EQ(player->LocalGold, 777'777);
}

TEST_F(Ownership, TheNextAccountOnTheDeviceStartsAnew) {
    // Bag pages of a device where nobody has signed in belong to the first who does.
    player->BagPages = 6;
    SignIn("an");
    EXPECT_EQ(player->BagPages, 6);
    // Zero is a value of its own: it has to come back as 0 and must not be replaced by the
    // starting 140 steel and 6 gems that a new account gets.
    player->SteelCount = 0;
    player->OwnedGems[0] = {};
    EXPECT_TRUE(player->Guilds().TryJoinPresetGuild(2));
    EXPECT_TRUE(player->Bosses().TryBuyBossBook(1, 3));
    EXPECT_TRUE(player->Bag().TryExpandBagPages());
    ASSERT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));

    SignIn("binh");
    EXPECT_EQ(std::tuple(player->SteelCount, player->OwnedGems[0][0], player->Guild->HasGuild,
                         player->BossSkillBookCounts[1], player->BagPages),
              std::tuple(140, 6, false, 0, 4));
    // Starts with empty preferences and an empty folder, so the values below can only come from
    // the service.
    EndGame();
    StartGame();
    SignIn("an", false);
    EXPECT_EQ(std::tuple(player->SteelCount, player->OwnedGems[0][0], player->Guild->GuildName,
                         player->BossSkillBookCounts[1], player->BagPages),
              std::tuple(0, 0, std::string("Bách Phát"), 3, 7));
}

TEST_F(Ownership, ChangesOfAKilledGameOutliveOtherAccountsOnTheDevice) {
    KillAndStartOn(phone);
    SignIn("an");
    SignIn("binh");
    // First round: the 777 was never sent, the service has nothing newer, and the phone's copy
    // wins. Second round: the account has meanwhile saved 5 from the tablet, so the phone's 777 is
    // out of date and 5 wins. In both, the 888 of "binh" waits on the phone untouched by the other
    // account.
    for (const bool playsElsewhereMeanwhile : {false, true}) {
        SCOPED_TRACE(playsElsewhereMeanwhile);
        SignIn("an", false);
        SetGold(777);
        KillAndStartOn(phone);
        SignIn("binh", false);
        EXPECT_NE(player->LocalGold, 777);
        SetGold(888);
        if (playsElsewhereMeanwhile) {
            KillAndStartOn(tablet);
            SignIn("an", false);
            SetGold(5);
            EXPECT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
        }
        KillAndStartOn(phone);
        const int expected = playsElsewhereMeanwhile ? 5 : 777;
        SignIn("an", false);
        EXPECT_EQ(player->LocalGold, expected);
        EXPECT_TRUE(Await(cloud->Profile().SavePendingChangesAsync()));
        SignIn("binh", false);
        EXPECT_EQ(player->LocalGold, 888);
        SetGold(1);
        KillAndStartOn(tablet);
        SignIn("an", false);
        EXPECT_EQ(player->LocalGold, expected) << "as the service has it";
        KillAndStartOn(phone);
    }
}

TEST_F(Ownership, ARewardIsNeitherLostNorDoubledByAKillBeforeItsSave) {
    const auto isClaimed = [&] { return player->Mails.at(0).Claimed; };
    // Each name is a case of its own: "an" returns to the same phone, "binh" goes to the tablet
    // first, and with "chi" another account signs in between. The 503 keeps the reward of 500 from
    // the service, so it exists on the phone alone, and gold and claimed mark must later agree.
    for (const char* name : {"an", "binh", "chi"}) {
        SCOPED_TRACE(name);
        KillAndStartOn(phone);
        SignIn(name);
        Answer(kSavePath, 503, "");
        EXPECT_TRUE(Await(cloud->Mail().ClaimOnlineMailAsync(&player->Mails.at(0))));
        ASSERT_EQ(player->LocalGold, 250'500);
        KillAndStartOn(name[0] == 'b' ? tablet : phone);
        service->Disturb(kSavePath, std::nullopt);
        if (name[0] == 'b') {
            // This device never had the reward, and later the other one has to give it back.
            SignIn(name, false);
            EXPECT_EQ(std::pair(player->LocalGold, isClaimed()), std::pair(250'000, false));
            KillAndStartOn(phone);
        } else if (name[0] == 'c') {
            SignIn("an", false);
        }
        SignIn(name, false);
        EXPECT_EQ(std::pair(player->LocalGold, isClaimed()),
                  name[0] == 'b' ? std::pair(250'000, false) : std::pair(250'500, true));
    }
}

TEST_F(Ownership, AChestIsPaidOnceThoughTheGameIsKilledBeforeItsSave) {
    const std::string path = "/api/online/chests/buy";
    const struct {
        const char* account;
        bool saveOvertakesReport = false, isCharged = true, isAnswered = true;
    } cases[]{{.account = "an"},
              {.account = "binh", .saveOvertakesReport = true},
              {.account = "chi", .isAnswered = false},
              {.account = "dung", .saveOvertakesReport = true, .isAnswered = false},
              {.account = "em", .isCharged = false, .isAnswered = false}};
    // With G gold before and a price of P, the service's copy ends at G-P for "an" and "chi", at
    // G-2P for "binh" and "dung", where the save had already paid, and at G for "em", who wasn't
    // charged. After the restart each must have G-P.
    for (const auto& [account, saveOvertakesReport, isCharged, isAnswered] : cases) {
        SCOPED_TRACE(account);
        KillAndStartOn(phone);
        service->Disturb(kBootstrapPath, std::nullopt);
        SignIn(account);
        CloudBootstrapResponseDto stored{.ok = true, .profile = CloudProfileDto()};
        CloudProfileSaveRequestDto& profile = *stored.profile;
        profile = BuildProfileSaveRequest(*player, cloud->Username());
        ASSERT_TRUE(player->Chests().TryBuyPcChests(0, 1));
        const int left = player->LocalGold, price = profile.gold - left;
        ASSERT_GT(price, 0);
        if (saveOvertakesReport) profile = BuildProfileSaveRequest(*player, cloud->Username());
        // A service that sells chests itself charges the copy that it has by then.
        if (isCharged) profile.gold -= price;
        if (isAnswered)
            Answer(path, 200, R"({"ok":true,"gold":)" + std::to_string(profile.gold) + "}");
        else
            Answer(path, 504, "");
        // Holds the report back so that the save can overtake it.
        service->Hold(path);
        eng::Task<Outcome> report = cloud->Shop().SyncOnlineChestPurchaseAsync("jin", 1, "gold");
        if (saveOvertakesReport) EXPECT_TRUE(Await(cloud->Profile().SavePendingChangesAsync()));
        service->Release(path);
        EXPECT_EQ(Await(std::move(report)).Success, isAnswered);
        EXPECT_EQ(player->LocalGold, left);

        KillAndStartOn(phone);
        Answer(kBootstrapPath, 200, eng::toJson(stored));
        SignIn(account, false);
        EXPECT_EQ(player->LocalGold, left);
    }
}

TEST_F(Ownership, AWrongClockOnTheDeviceNeitherGivesNorTakes) {
    constexpr std::int64_t kDayMs = 86'400'000;
    KillAndStartOn(phone);
    SignIn("an");
    EXPECT_TRUE(player->SignIn().TryClaimDailyCalendarSign(false));
    player->Wings().GrantWingWithDuration("wing05", 3);
    player->NotifyChanged();
    const auto isAsBefore = [&] {
        return player->SignedToday && player->Wings().HasOwnedWingByToken("wing05");
    };
    for (const bool isSaved : {false, true}) {
        SCOPED_TRACE(isSaved);
        if (isSaved) EXPECT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
        // Stands still five days ahead, past the day of the sign-in and the wing's duration of 3.
        // Neither may change, whether or not the service has them saved.
        eng::clocks::replaceUnixMillis([then = eng::unixMillis() + 5 * kDayMs] { return then; });
        eng::runFrame();
        EXPECT_TRUE(isAsBefore()) << "while the game runs";
        KillAndStartOn(phone);
        eng::runFrame();
        SignIn("an", false);
        eng::runFrame();
        EXPECT_TRUE(isAsBefore()) << "after a restart";
        eng::clocks::replaceUnixMillis({});
    }
    // Now the service's own calendar moves on by a day, 86,400 seconds, while the device's clock
    // is real again. This does end the signed day, but not yet the wing.
    service->AdvanceCalendar(86'400);
    EXPECT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
    eng::runFrame();
    EXPECT_FALSE(player->SignedToday) << "on the next day";
    EXPECT_TRUE(player->Wings().HasOwnedWingByToken("wing05"));
}

TEST_F(Ownership, WhateverIsSavedHereReachesTheService) {
    SignIn("an");
    // None of these calls NotifyChanged itself; the methods have to mark the profile as changed.
    // Saving before each one clears the mark that the last one left.
    const std::function<void()> changes[] = {
        [&] { player->Profiles().SetEquippedAvatarCardIndexForActiveSlot(3); },
        [&] { player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin); },
        [&] {
            player->EquippedBadgeRes = "badge01";
            player->SyncActiveCharacterProfile(true);
        }};
    for (const auto& change : changes) {
        ASSERT_TRUE(Await(cloud->Profile().SavePendingChangesAsync()));
        EXPECT_FALSE(cloud->Profile().IsDirty());
        change();
        EXPECT_TRUE(cloud->Profile().IsDirty());
    }
}

TEST_F(Ownership, LeavingForTheLoginSendsChangesFirst) {
    SignIn("an");
    player->LocalGold = 31;
    player->NotifyChanged();
    service->Push("an", Channel::Lobby, R"({"type":"gm_maintenance","reason":"Bảo trì"})");
    ASSERT_TRUE(RunUntil([&] { return !cloud->IsOnlineAuthenticated(); }));
    // The sign-in ends while the save may still be under way, so its request is read only after it
    // has finished.
    ASSERT_TRUE(RunUntil([&] { return !cloud->Profile().IsSaveInFlight(); }));
    EXPECT_EQ(JsonText{Requests(kSavePath).back().body}.Int("gold"), 31);
}

TEST_F(Ownership, APulledRankBelongsToItsClass) {
    SignIn("an");
    player->MilitaryRankTier = 9;
    player->NotifyChanged();
    ASSERT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin);
    // Answers with rank 9 for class 0 after the player has switched to Assassin, whose own rank of
    // 1 must stay.
    Answer("/api/online/profile/pull", 200, R"({"ok":true,"profile":{"activeOcc":0,"militaryRank":9}})");
    Await(cloud->Profile().PullGmSyncNowAsync());
    EXPECT_EQ(player->MilitaryRankTier, 1);
}

} // namespace
} // namespace lumivex
