/*
 * Puts the growth side of a player through its paces: skills, honor rank, boss skills, stage
 * sweeps and missions. Each test writes fields of the fixture's player to set a starting point,
 * calls one subsystem reached through that player, and compares fields, rewards and message texts
 * exactly. The steps of a test build on one another, so gold, points and levels left by one call
 * are the input of the next. Moving or adding a call changes the numbers expected after it.
 */
#include "progression/growth/boss_mastery.h"
#include "progression/growth/military_rank.h"
#include "progression/growth/mission_entry.h"
#include "progression/growth/mission_log.h"
#include "progression/growth/skill_book.h"
#include "progression/profiles/class_profile.h"
#include "tests/progression/player_fixture.h"

namespace lumivex {
namespace {

class Growth : public PlayerTest {};

TEST_F(Growth, SkillsSitInTheirClassesSlots) {
    SkillBook& skills = player->Skills();
    EXPECT_TRUE(skills.TryAssignActiveSkillSlot(Occupation::Guardian, 1, 0));
    EXPECT_EQ(player->EquippedActiveSkills[Occupation::Guardian], (std::array{3, 0, 9, 14}));
    // Skill 206 is refused here although the Guardian may use it, as checked below, so class
    // permission alone does not open an active slot. The row with slot -1 uses skill 0, which was
    // just accepted, so only the slot can be at fault.
    for (const auto& [occ, slot, id] : {std::tuple(Occupation::Gunner, 2, 4),
                                        {Occupation::Guardian, 0, 6},
                                        {Occupation::Guardian, 0, 206},
                                        {Occupation::Guardian, 0, 1},
                                        {Occupation::Guardian, -1, 0},
                                        {Occupation::Assassin, 0, 999}})
        EXPECT_FALSE(skills.TryAssignActiveSkillSlot(occ, slot, id)) << id;
    // The slot is cleared before the Assassin becomes active, so the switch has to keep the
    // change. A cleared slot holds -1.
    skills.ClearActiveSkillSlot(Occupation::Assassin, 1);
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin);
    EXPECT_EQ(player->EquippedActiveSkills[Occupation::Assassin], (std::array{2, -1, 13, -1}));
    EXPECT_TRUE(CanOccupationUseSkill(Occupation::Guardian, FindSkillDef(206)));
    EXPECT_FALSE(CanOccupationUseSkill(Occupation::Guardian, FindSkillDef(203)));
}

TEST_F(Growth, SkillLevelsCostPointsAndComeBack) {
    SkillBook& skills = player->Skills();
    player->SkillPoints = 9;
    for (int i = 0; i < 5; ++i) skills.UpgradeSkill(0); // the fifth finds it at the top
    // Four upgrades lift the skill from 1 to 5 and take 9 points down to 5. The fifth must not be
    // charged.
    EXPECT_EQ(std::tuple(skills.GetSkillLevel(0), player->SkillPoints), std::tuple(5, 5));
    EXPECT_FLOAT_EQ(skills.GetSkillPowerMultiplier(0), 1.64f);
    EXPECT_EQ(skills.GetSkillCooldownSeconds(0), 16);
    EXPECT_EQ(skills.GetSkillCooldownSeconds(6), 15);
    EXPECT_TRUE(skills.UpgradeSkill(204));
    EXPECT_EQ(player->SpecialSkillPoints, 19);
    // With a class named, the point is looked for in that class's own profile and not in
    // player->SpecialSkillPoints.
    EXPECT_TRUE(skills.UpgradeSpecialSkill(Occupation::Assassin, 203));
    EXPECT_EQ(skills.GetSkillLevel(203, Occupation::Assassin), 1);
    EXPECT_EQ(player->_charProfiles[Occupation::Assassin].SpecialSkillPoints, 19);
    EXPECT_EQ(skills.ResetOccupationSpecialSkills(Occupation::Guardian), 1);

    player->EquippedActiveSkills[Occupation::Guardian] = {0, 9, 3, -1};
    player->SkillLevelsById = {{0, 5}, {3, 3}, {6, 4}};
    // Refunds are the levels above what remains after the reset: 5 to 1 gives 4, 3 to 0 gives 3, 4
    // to 1 gives 3, together 10. With the 5 points still unspent that makes 15.
    EXPECT_EQ(skills.ResetOccupationSkills(Occupation::Guardian), 10);
    EXPECT_EQ(std::tuple(skills.GetSkillLevel(0), skills.GetSkillLevel(3), skills.GetSkillLevel(6)),
              std::tuple(1, 0, 1));
    EXPECT_EQ(player->SkillPoints, 15);
    restart();
    EXPECT_EQ(player->SkillPoints, 15);
}

TEST_F(Growth, TheRankFollowsHonor) {
    player->VipLevel = 0;
    const MatchRewards won = player->Rank().RecordMatchCombatRankProgress(true, 10, 4);
    EXPECT_EQ(std::tuple(won.Honor, won.Gold, won.Medals), std::tuple(304, 1000, 75));
    EXPECT_EQ(player->PlayerExp, 18'500 + 304);
    EXPECT_EQ(won.Summary, "THĂNG CẤP QUÂN HÀM: Binh Nhì (Bậc 2/14)! +304 Chiến Công");
    // Negative kills must not lower the total, which stays at the 10 of the won match. Honor adds
    // up to 304 + 45 = 349, above the 260 of tier 2 but short of the 700 of tier 3, so the summary
    // reports no promotion.
    const MatchRewards lost = player->Rank().RecordMatchCombatRankProgress(false, -3, 0);
    EXPECT_EQ(std::tuple(lost.Honor, lost.Gold, lost.Medals), std::tuple(45, 280, 18));
    EXPECT_EQ(lost.Summary, "+45 Điểm Chiến Công (Binh Nhì 349)");
    EXPECT_EQ(player->TotalCombatKills, 10);

    for (const auto& [honor, tier] : {std::pair(259, 1), {260, 2}, {700, 3}, {21'000, 14}, {99'999, 14}}) {
        player->HonorPoints = honor;
        // Tier 9 is planted so that the sync has to work the tier out from honor, downwards as
        // well as upwards. Only the two rows ending at 14 count as a promotion.
        player->MilitaryRankTier = 9;
        EXPECT_EQ(player->Rank().SyncMilitaryRankFromCombatHonor().Promoted, tier > 9);
        EXPECT_EQ(player->MilitaryRankTier, tier);
    }
    // The salary is that of tier 14, which the last row of the loop left behind.
    EXPECT_DONE(player->Rank().ClaimDailyRankSalary(),
                "Đã nhận Lương Quân Hàm Đại Nguyên Soái: +14,000 Vàng, +80 Huân Chương!");
    EXPECT_REFUSED(player->Rank().ClaimDailyRankSalary(), "Hôm nay bạn đã nhận Lương Quân Hàm rồi!");
}

TEST_F(Growth, BossesAreMastered) {
    BossMastery& bosses = player->Bosses();
    player->BossSkillLevels[0] = 0;
    player->BossMasteryAttackPoints[0] = player->BossMasteryDefendPoints[0] = 0;
    player->EquippedBossSkillIndex = -1;
    EXPECT_REFUSED(bosses.TryUpgradeBossSkill(0),
                   "Cần 6x Hành Trình Viễn Chinh + 6x Nhật Ký: Đồn Gác Lam Ma!");
    // This pays for exactly 50 books of each kind. The first order asks for 80 and gets 50, the
    // limit of one purchase, and the two orders leave nothing for the third.
    player->LocalGold = 50 * 1800 + 50 * 3200;
    EXPECT_DONE(bosses.TryBuyBossBook(4, 80), "Đã mua 50x Hành Trình Viễn Chinh!");
    EXPECT_DONE(bosses.TryBuyBossBook(0, 50), "Đã mua 50x Nhật Ký: Đồn Gác Lam Ma!");
    EXPECT_REFUSED(bosses.TryBuyBossBook(3, 0), "Không đủ 4,500 Vàng!");
    player->LocalGold = 4000 * (2 + 3 + 4 + 5 + 6);
    // Index -7 lands on boss 0: four upgrades through it and one through 0 reach level 5 together.
    // The gold, 4000 x 20 = 80,000, is used up exactly, and 50 common books fall to 20, which fits
    // 6 for each upgrade.
    for (int level = 1; level < 5; ++level) EXPECT_TRUE(bosses.TryUpgradeBossSkill(-7));
    EXPECT_DONE(bosses.TryUpgradeBossSkill(0),
                "Tinh Thông Đại Chiến BOSS đạt Lv.5 MAX! Đã mở khóa kỹ năng Boss [Mình Đồng Da Sắt]!");
    EXPECT_EQ(std::tuple(player->LocalGold, player->CommonBossBookCount, player->EquippedBossSkillIndex),
              std::tuple(0, 20, 0));
    EXPECT_REFUSED(bosses.TryUpgradeBossSkill(0),
                   "Đại Chiến BOSS đã đạt Tinh Thông tối đa Lv.5 (5000/5000)!");

    // 4000 + 2500 would be 6500, but the attack side stops at 5000. The defence side is emptied
    // all the same, hence the refusal that follows.
    player->BossMasteryAttackPoints[0] = 4000;
    EXPECT_DONE(bosses.TryConvertBossMasteryPolarity(0, true),
                "Đã chuyển toàn bộ +2500 điểm sang Tấn Công (Công: 5000 điểm • +50% sát thương súng)!");
    EXPECT_REFUSED(bosses.TryConvertBossMasteryPolarity(0, true),
                   "Điểm Thủ hiện bằng 0, không thể chuyển sang Tấn Công!");
    player->BossSkillLevels = {5, 5, 0, 2};
    EXPECT_EQ(bosses.TotalBossMasteryVentureForce(), 1440);
    // Boss 2 is the one at level 0, and an unlearnt skill cannot be equipped.
    EXPECT_FALSE(bosses.TryEquipBossSkill(2));
}

TEST_F(Growth, ALearntBossSkillStaysInUse) {
    struct {
        int Selected, Level, AfterUpgrade;
    } const cases[] = {{-1, 0, 1}, {0, 0, 1}, {0, 5, 0}};
    for (const auto& [selected, level, afterUpgrade] : cases) {
        player->EquippedBossSkillIndex = selected;
        player->BossSkillLevels = {level, 0, 0, 0};
        player->CommonBossBookCount = player->BossSkillBookCounts[1] = 10;
        ASSERT_TRUE(player->Bosses().TryUpgradeBossSkill(1));
        EXPECT_EQ(player->EquippedBossSkillIndex, afterUpgrade) << selected << " at level " << level;
    }
}

TEST_F(Growth, StagesAreSweptTwice) {
    player->ExpeditionStamina = 40;
    player->LocalGold = 0;
    // The braces in the stage name must come out unchanged in the message instead of being filled
    // in as a placeholder.
    EXPECT_DONE(player->Bosses().TrySweepExpeditionStage(" level10003", "Ải {0}", true),
                "Càn quét [Ải {0}] (Tinh Anh) thành công: +6,500 Vàng, +2 Sách Viễn Chinh & Nhật ký Boss!");
    EXPECT_EQ(std::tuple(player->LocalGold, player->ExpeditionStamina, player->CommonBossBookCount,
                         player->BossSkillBookCounts[2], player->PlayerExp),
              std::tuple(6500, 20, 4, 2, 18'980));
    // A sweep without a stage id still uses up the second and last turn of the day.
    player->Bosses().TrySweepExpeditionStage("", "", false);
    EXPECT_REFUSED(player->Bosses().TrySweepExpeditionStage("", "", false),
                   "Đã hết lượt Càn quét hôm nay (2/2)!");
    // Gold started at 0, so the 2,000 for the refill comes out of what the sweeps earned.
    EXPECT_DONE(player->Bosses().TryRefillExpeditionStamina(),
                "Đã bổ sung đầy Thể lực Viễn Chinh (100/100) (-2,000 Vàng)!");
}

TEST_F(Growth, MissionsCountUpToTheirTargets) {
    for (int i = 0; i < 12; ++i) player->MissionProgress().RecordMissionProgress("kill_10", 1);
    EXPECT_EQ(player->Missions[0].Progress, 10);
    player->Missions[2].Claimed = true;
    player->MissionProgress().RecordMissionProgress("enh_1", 1);
    player->MissionProgress().RecordMissionProgress("WIN_1", 1);
    EXPECT_EQ(player->Missions[1].Progress + player->Missions[2].Progress, 0);
    // 12 + 1 + 1 calls: those that move no counter are reported as changes too.
    EXPECT_EQ(changes, 14);
}

} // namespace
} // namespace lumivex
