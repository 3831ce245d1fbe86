#include "net/account/account_login.h"
#include "net/cloud/cloud_session.h"
#include "progression/growth/boss_mastery.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/social/guild_hall.h"
#include "progression/social/guild_records.h"
#include "progression/weapons/weapon_bag.h"
#include "tests/net/cloud_client.h"

namespace lumivex {
namespace {

class Ownership : public CloudClientTest {
protected:
    Ownership() { StartGame(); }
    std::string Exported() const { return player->Profiles().ExportCloudEnvelopeJson(); }
};

TEST_F(Ownership, ASignInNeedsTheAccountsWholeProfile) {
    SignIn("an");
    player->LocalGold = 777'777;
    player->NotifyChanged();
    ASSERT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
    const std::string binh = Token("binh", true), held = Exported();
    const std::size_t saves = Requests(kSavePath).size();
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
    EndGame();
    StartGame();
    SignIn("an", false);
    EXPECT_EQ(std::tuple(player->SteelCount, player->OwnedGems[0][0], player->Guild->GuildName,
                         player->BossSkillBookCounts[1], player->BagPages),
              std::tuple(0, 0, std::string("Bách Phát"), 3, 7));
}

TEST_F(Ownership, WhateverIsSavedHereReachesTheService) {
    SignIn("an");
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
    ASSERT_TRUE(RunUntil([&] { return !cloud->Profile().IsSaveInFlight(); }));
    EXPECT_EQ(JsonText{Requests(kSavePath).back().body}.Int("gold"), 31);
}

TEST_F(Ownership, APulledRankBelongsToItsClass) {
    SignIn("an");
    player->MilitaryRankTier = 9;
    player->NotifyChanged();
    ASSERT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin);
    Answer("/api/online/profile/pull", 200, R"({"ok":true,"profile":{"activeOcc":0,"militaryRank":9}})");
    Await(cloud->Profile().PullGmSyncNowAsync());
    EXPECT_EQ(player->MilitaryRankTier, 1);
}

} // namespace
} // namespace lumivex
