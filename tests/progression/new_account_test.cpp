/*
 * Checks what a player begins with and that setting up or filling the account a second time does
 * no harm. The PlayerTest base creates the player on an empty store and a fixed clock before a
 * test body runs, so the first test compares live fields with literal start values. The others add
 * a second player object, pass odd class values through a clamp, and run the bulk grant two times
 * over a content package written to disk.
 */
#include "progression/growth/mission_entry.h"
#include "progression/growth/skill_book.h"
#include "progression/items/quick_items.h"
#include "progression/items/timed_wings.h"
#include "progression/profiles/account_grants.h"
#include "progression/rewards/mail_entry.h"
#include "tests/progression/player_fixture.h"
#include "tools/sample_content/package.h"

#include <set>

namespace lumivex {
namespace {

class NewAccount : public PlayerTest {};

TEST_F(NewAccount, HasTheStartValues) {
    EXPECT_EQ(player->LocalGold, 250'000);
    EXPECT_EQ(player->LocalStars, 18'000);
    EXPECT_EQ(player->LocalTem, 12'500);
    EXPECT_EQ(player->SteelCount, 140);
    EXPECT_EQ(player->PlayerExp, 18'500);
    EXPECT_EQ(player->ActiveProfileOccupation(), Occupation::Guardian);
    EXPECT_EQ(player->EquippedActiveSkills[Occupation::Guardian], (std::array{0, 3, 9, 14}));
    EXPECT_EQ(player->SkillPoints, 20);
    EXPECT_EQ(player->BossSkillLevels, (std::array{1, 0, 0, 0}));
    EXPECT_EQ(player->BossMasteryAttackPoints[0], 500);
    EXPECT_EQ(player->EquippedBossSkillIndex, 0);
    // The starter cards, all of them: a check of the mails once saved an unloaded class over its profile.
    EXPECT_EQ(player->OwnedCardSids.size(), 15);
    EXPECT_EQ(player->VipLevel, 1);
    EXPECT_EQ(player->OwnedGems[2], (std::array{6, 2, 0, 0, 0}));
    EXPECT_EQ(player->OwnedChestCounts, std::vector<int>(13));
    EXPECT_EQ(player->ChestGiftPoints, 60);
    // The clock stands at the 9th, so these are the three days before today, and today can still
    // be signed.
    EXPECT_EQ(player->SignedDaysOfCurrentMonth.values(), (std::vector{6, 7, 8}));
    EXPECT_EQ(player->SignedDaysCount, 3);
    EXPECT_EQ(player->Missions.size(), 4u);
    // The first 24 characters are exactly the first two entries, so the medicines after them are
    // not checked here.
    EXPECT_EQ(player->BattleItems().ExportBattleMedicineCountsCsv().substr(0, 24),
              "bengdai:30,bandage_02:30");

    ASSERT_EQ(player->Mails.size(), 3u);
    EXPECT_EQ(player->Mails[0].Id, 9101);
    EXPECT_EQ(player->Mails[0].Title, "Quà Đặc Quyền VIP 1 — Bộ Avatar Hoàng Gia 4 Class");
    EXPECT_EQ(player->Mails[1].GiftGold, 80'000);

    ASSERT_EQ(player->WeaponInventory.size(), 6u);
    EXPECT_EQ(player->WeaponInventory[0]->DisplayName, "Tiểu Liên AK74");
    const auto& equipped = player->EquippedWeaponInstanceIds[Occupation::Guardian];
    EXPECT_EQ(equipped, (std::array<std::string, 3>{"W1001", "W1002", "W1003"}));
    // Ids run on across the classes: six weapons for the first and five for each of the other
    // three end at W1021.
    EXPECT_EQ(player->Profiles().PeekCharacterProfile(Occupation::Chemist).Weapons.back()->InstanceId,
              "W1021");
    EXPECT_EQ(player->Profiles().PeekCharacterProfile(Occupation::Assassin).SkillIds,
              (std::vector{2, 11, 13, 5, 8, 202, 203, 201, 205}));
}

TEST_F(NewAccount, ASecondInstanceRemovesItself) {
    player->LocalGold = 5;
    // The new component drops out while it is being added, so the reference is empty and
    // Instance() stays with the first player. EnsureInitialized() below must also leave a running
    // player alone, or the 5 gold would go back to 250,000.
    const eng::Ref<LumivexGameSystems> second = eng::Object::create()->add<LumivexGameSystems>();
    EXPECT_FALSE(second);
    EXPECT_EQ(LumivexGameSystems::Instance(), player);
    player->EnsureInitialized();
    EXPECT_EQ(player->LocalGold, 5);
}

TEST_F(NewAccount, ClassesOutsideTheFourAreTheFirst) {
    EXPECT_EQ(ClampOccupation(Occupation::None), Occupation::Guardian);
    EXPECT_EQ(ClampOccupation(Occupation::Chemist), Occupation::Chemist);
    // The four classes are 0 to 3, so 4 is the first value past the end.
    EXPECT_EQ(ClampOccupation(Occupation{4}), Occupation::Guardian);
}

TEST_F(NewAccount, CanBeFilledAtOnce) {
    sample::Package package;
    const sample::MeshFile mesh = sample::PaletteMesh(sample::Box({1, 1, 1}));
    for (int i = 1; i <= 45; ++i) package.Mesh(eng::format("mesh/weapon/smg_{0:00}/rv1_lod0", i), mesh);
    package.Mesh("mesh/character/thirdperson/avatar/indie/wing/mesh_wing13_indie_lod0", mesh);
    package.Write(eng::files::packageFolder());
    eng::Object::create()->add<LumivexDataManager>();

    std::set<std::string> granted;
    for (int twice = 0; twice < 2; ++twice) {
        player->Grants().GrantFullOfflineTestAccountResources(nullptr);
        std::set<std::string> resources;
        for (const WeaponRef& weapon : player->WeaponInventory) resources.insert(weapon->Resource);
        EXPECT_EQ(resources.size(), player->WeaponInventory.size());
        // The first round sets what the second has to match. Sets ignore order, and the size check
        // above catches a resource that was given twice.
        if (twice == 0) granted = resources;
        EXPECT_EQ(resources, granted) << "the second grant added something";
    }
    EXPECT_GT(granted.size(), 16u);
    // Six starters and at most 28 more, although the package holds 45 weapon meshes.
    EXPECT_LE(granted.size(), 6u + 28);
    EXPECT_EQ(player->LocalGold, 99'999'999);
    EXPECT_EQ(player->Skills().GetSkillLevel(204), 5);
    EXPECT_TRUE(player->Wings().HasOwnedWingByToken("wing13"));
}

} // namespace
} // namespace lumivex
