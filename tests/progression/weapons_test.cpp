/*
 * Checks how weapons are placed in class bags, refitted, fused, taken apart, repaired and turned
 * into combat figures. Tests give the fixture player a weapon, set gold and materials to the exact
 * amount a step should use, call one of the weapon services, and look the instance up again by its
 * id. The services share the player's inventory and counters, so a balance left at zero by one
 * call is often the very condition that the next refusal relies on.
 */
#include "progression/growth/boss_mastery.h"
#include "progression/growth/mission_entry.h"
#include "progression/items/ring_box.h"
#include "progression/profiles/class_profile.h"
#include "progression/rewards/mailbox.h"
#include "progression/shop/purchases.h"
#include "progression/weapons/stat_formulas.h"
#include "progression/weapons/weapon_bag.h"
#include "progression/weapons/weapon_refit.h"
#include "progression/weapons/weapon_workshop.h"
#include "tests/progression/player_fixture.h"

namespace lumivex {
namespace {

class Weapons : public PlayerTest {
protected:
    // Gives a weapon and returns its id. Level and experience are set together through the same
    // table the game uses, because a level that does not fit its experience would make the refit
    // results meaningless. The new weapon is the last in WeaponInventory, which the table test
    // relies on.
    std::string Fresh(int grade, int exp = 0, const char* resource = "smg_05") {
        const WeaponRef weapon = give(resource, grade);
        weapon->RefitExp = exp;
        weapon->RefitLevel = ResolveRefitLevelFromTotalExp(grade, exp);
        return weapon->InstanceId;
    }
    // Dereferences the lookup without a check, so use it only with the id of a weapon that still
    // exists.
    const OwnedWeaponInstance& At(const std::string& id) { return *player->Weapons().FindWeaponInstance(id); }
};

TEST_F(Weapons, AreSentToTheClassThatUsesThem) {
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin);
    const std::size_t held = player->WeaponInventory.size();
    Occupation destination = Occupation::None;
    // Grade 9 and level 25 lie above the limits and come back as 5 and 20.
    NewWeapon shotgun{.Resource = "shotgun_05", .Grade = 9, .RefitLevel = 25};
    const WeaponRef dropped =
        player->Weapons().AddWeaponInstanceForChestDrop(shotgun, Occupation::Assassin, &destination);
    EXPECT_EQ(destination, Occupation::Guardian);
    // The drop is a Guardian's weapon while an Assassin is being played, so the active bag must
    // not grow. Lookup by id still finds the weapon, since it searches the other classes' bags
    // too.
    EXPECT_EQ(player->WeaponInventory.size(), held);
    EXPECT_EQ(player->_charProfiles[Occupation::Guardian].Weapons.back(), dropped);
    EXPECT_EQ(std::tuple(dropped->Grade, dropped->RefitLevel, dropped->OccupationMask), std::tuple(5, 20, 1));
    EXPECT_EQ(player->Weapons().FindWeaponInstance(dropped->InstanceId), dropped);

    const WeaponRef grenade = player->Weapons().AddWeaponInstanceForChestDrop(
        {.Resource = "grenade_62"}, Occupation::Assassin, &destination);
    // Mask 15 has the bits of all four classes set, so the grenade fits everyone and stays with
    // the class that was asked for.
    EXPECT_EQ(std::tuple(destination, grenade->OccupationMask), std::tuple(Occupation::Assassin, 15));
    // A starter is not sent on: the same shotgun now lands in the Assassin's bag.
    shotgun.IsStarter = true;
    const WeaponRef starter = player->Weapons().AddWeaponInstance(shotgun);
    EXPECT_EQ(player->WeaponInventory.back(), starter);
    EXPECT_EQ(player->Weapons().FindWeaponInstance(""), nullptr);
    // 21 weapons from the start, plus the dropped shotgun, the grenade and the starter.
    EXPECT_EQ(player->Weapons().GetAllOwnedWeaponsAcrossAllClasses().size(), 21u + 3);
}

TEST_F(Weapons, ASellersNameCannotColorOrBreakALine) {
    const WeaponRef won = player->Weapons().AddWeaponInstanceForChestDrop(
        {.Resource = "smg_05", .DisplayName = "Súng</b>\n<size=90>Lớn"}, Occupation::Guardian);
    // Angle brackets turn into round ones and the line break into a blank, so the name stays
    // readable but can no longer act as markup.
    EXPECT_EQ(won->DisplayName, "Súng(/b) (size=90)Lớn");
}

TEST_F(Weapons, AnEmptySlotFallsBackToTheBag) {
    // An id that belongs to no weapon. The slot must then fall back to a weapon from the bag
    // instead of returning null.
    player->EquippedWeaponInstanceIds[Occupation::Guardian][1] = "W0";
    EXPECT_EQ(player->Weapons().GetEquippedWeaponInstance(Occupation::Guardian, 1)->InstanceId, "W1001");
    EXPECT_EQ(player->Weapons().GetEquippedWeaponInstance(Occupation::Gunner, 0), nullptr);
    player->PreviewRefitLevelOverride = 15;
    // The override of 15 reaches slot 0 only; slot 1, with the same remaining arguments, reports
    // 0.
    EXPECT_EQ(player->Weapons().GetShowroomPreviewRefitLevel(Occupation::Guardian, 0, true, 0), 15);
    EXPECT_EQ(player->Weapons().GetShowroomPreviewRefitLevel(Occupation::Guardian, 1, true, 0), 0);
    EXPECT_TRUE(player->Weapons().IsWeaponEquippedAnywhere("W1018")); // of another class
}

TEST_F(Weapons, RefitStepsGiveTheTablesExperience) {
    struct Case {
        int grade, exp, materialGrade, materialExp;
        const char* material;
        bool luck, oil;
        int gained, level;
    };
    // Luck raises 312 to 469 without a material and doubles 675 to 1,350 with one. Oil carries
    // over all 1,500 of the material's experience on top of the 450 the step itself gives, making
    // 1,950. At grade 2 a level takes 300, so 1,950 gives level 6. The sixth row passes the top of
    // 6,000, yet the full 75 is reported as gained. In the last row 3,600 is not enough for a
    // first level at grade 4.
    const Case cases[] = {
        {3, 0, 0, 0, nullptr, false, false, 312, 0},     {3, 0, 0, 0, nullptr, true, false, 469, 0},
        {2, 0, 2, 0, "smg_05", false, false, 675, 2},    {2, 0, 2, 0, "smg_05", true, false, 1350, 4},
        {2, 0, 2, 1500, "smg_06", false, true, 1950, 6}, {2, 5990, 0, 0, nullptr, false, true, 75, 20},
        {4, 0, 4, 0, "smg_06", false, false, 3600, 0},
    };
    for (const Case& c : cases) {
        // Refilled for every case, so gold must end at exactly zero and one row cannot live on
        // what another left over.
        player->LocalGold = 20'000;
        player->SteelCount = player->CompositeCount = 20;
        player->LuckGearCount = player->TranslationGearCount = 10;
        const std::string target = Fresh(c.grade, c.exp);
        std::string material;
        if (c.material) {
            material = Fresh(c.materialGrade, c.materialExp, c.material);
            // Comparing with a std::string compares the text; two plain char pointers would be
            // compared by address. The material is the last weapon given, hence back().
            player->WeaponInventory.back()->Sid = c.material == std::string("smg_05") ? 777 : 778;
        }
        const RefitOutcome outcome = player->Refit().TryRefitWeapon(target, material, c.luck, c.oil);
        EXPECT_TRUE(outcome.Success) << outcome.Message;
        EXPECT_EQ(outcome.Exp, c.gained);
        EXPECT_EQ(outcome.NewLevel, c.level);
        EXPECT_EQ(At(target).RefitLevel, c.level);
        EXPECT_EQ(player->LocalGold, 0);
        // Luck uses up all 10 gears and oil 5 of 10; a step without them must leave both counts
        // alone.
        EXPECT_EQ(player->LuckGearCount, c.luck ? 0 : 10);
        EXPECT_EQ(player->TranslationGearCount, c.oil ? 5 : 10);
        // Holds for the rows without a material as well, because an empty id finds nothing.
        EXPECT_EQ(player->Weapons().FindWeaponInstance(material), nullptr);
    }
    // Seven refits have succeeded, yet the mission stands at 1, so its progress does not count
    // every step.
    EXPECT_EQ(player->Missions[2].Progress, 1);
}

TEST_F(Weapons, RefitIsRefusedInOrder) {
    WeaponRefit& refit = player->Refit();
    // One weapon for each refusal: a plain target, a material of higher grade, one that already
    // holds experience, and one at level 20 with the full 6,000.
    const std::string target = Fresh(3), better = Fresh(4), used = Fresh(2, 400), top = Fresh(2, 6000);
    EXPECT_REFUSED(refit.TryRefitWeapon("", "", false, false), "Hãy chọn Vũ Khí cần cường hóa!");
    EXPECT_REFUSED(refit.TryRefitWeapon(target, target, false, false),
                   "Nguyên liệu không thể trùng với Vũ Khí chính!");
    EXPECT_REFUSED(refit.TryRefitWeapon(target, "W1001", false, false),
                   "Không thể dùng vũ khí đang trang bị làm nguyên liệu!");
    EXPECT_REFUSED(
        refit.TryRefitWeapon(target, used, false, false),
        "Vũ khí nguyên liệu đã có kinh nghiệm cường hóa — hãy dùng Dầu Ăn để chuyển hết 100% kinh nghiệm!");
    EXPECT_REFUSED(refit.TryRefitWeapon(target, better, false, true),
                   "Phẩm chất vũ khí nguyên liệu không được vượt quá vũ khí chính!");
    // With no gold at all, the finished weapon must still be refused for its level, which shows
    // that the level is checked before the price.
    player->LocalGold = 0;
    EXPECT_REFUSED(refit.TryRefitWeapon(top, "", false, false), "Vũ khí đã đạt cấp cường hóa tối đa (+20)!");
    EXPECT_REFUSED(refit.TryRefitWeapon(target, "", false, false), "Không đủ 20,000 G để cường hóa!");
    player->LocalGold = 20'000;
    // One steel short, with enough gold. The gold is checked first but must not be taken, as the
    // next line confirms.
    player->SteelCount = 19;
    EXPECT_REFUSED(refit.TryRefitWeapon(target, "", false, false), "Cần 20 Thép Xịn và 20 Chất Dẻo!");
    EXPECT_EQ(player->LocalGold, 20'000);
    // None of the refusals above may report a change of the player.
    EXPECT_EQ(changes, 0);
}

TEST_F(Weapons, ExperienceMovesAndLevelsAreBought) {
    const std::string source = Fresh(5, 10'000), target = Fresh(2);
    // A grade 2 weapon holds at most 6,000, so the other 4,000 are lost, while the outcome still
    // reports the 10,000 taken. The source is left empty, which is why a second transfer is
    // refused.
    const RefitOutcome moved = player->Refit().TryTransferWeaponExpOnlyWithCookingOil(source, target);
    EXPECT_EQ(moved.Exp, 10'000);
    EXPECT_EQ(At(target).RefitExp, 6000);
    EXPECT_EQ(At(source).RefitLevel, 0);
    EXPECT_REFUSED(player->Refit().TryTransferWeaponExpOnlyWithCookingOil(source, target),
                   "smg_05 chưa có kinh nghiệm cường hóa để chuyển!");

    const std::string quick = give("smg_05", 4, 3)->InstanceId;
    // From +3 to +10 are seven levels at 4,500 gold, 2 steel and 2 composite each: 31,500 and 14
    // of either.
    player->LocalGold = 31'500;
    player->SteelCount = player->CompositeCount = 14;
    EXPECT_DONE(player->Refit().TryQuickRefitToMilestone(quick, 10),
                "Đã cường hóa bứt phá smg_05 lên +10 (Hiệu ứng 3D đã mở)!");
    EXPECT_EQ(std::tuple(player->LocalGold, player->SteelCount), std::tuple(0, 0));
    EXPECT_REFUSED(player->Refit().TryQuickRefitToMilestone(quick, 10), "Vũ khí đã đạt +10 rồi!");
    // A goal of 99 is cut to 20, and the price covers the ten levels from +10: 45,000 gold and 20
    // of each material.
    EXPECT_REFUSED(player->Refit().TryQuickRefitToMilestone(quick, 99),
                   "Cần 45,000 Vàng, 20 Thép Xịn & 20 Chất Dẻo để tăng nhanh tới +20!");

    // At the top there is no next level, so the bar must show a full step, 300 of 300, and not
    // fall back to zero.
    const RefitBar full = ResolveRefitBarProgress(2, 6000);
    EXPECT_EQ(std::tuple(full.Level, full.ExpIntoLevel, full.StepExp), std::tuple(20, 300, 300));
}

TEST_F(Weapons, FusionKeepsALockedAttribute) {
    const std::string id = Fresh(3);
    // Large enough for all the fusions below, so that no loop stops for lack of gold or material.
    player->LocalGold = 1'000'000;
    player->SteelCount = player->CompositeCount = player->AbrasiveCount = 10'000;
    player->PropertyLockCount = 700;
    WeaponWorkshop& workshop = player->Workshop();
    // Passing a type and a value replaces the random roll, which gives the locked rolls a known
    // starting point.
    EXPECT_DONE(workshop.TryFuseWeaponAttribute(id, true, 3, 7.5f), "Lên! Sát thương +7.5%");
    EXPECT_EQ(player->PropertyLockCount, 700); // there was nothing to lock yet
    float last = 7.5f;
    // A locked roll keeps the type and may never lower the value. Each one costs 7 locks, 420 for
    // the 60 rolls, which leaves 280 of the 700.
    for (int i = 0; i < 60; ++i) {
        const FusionOutcome fused = workshop.TryFuseWeaponAttribute(id, true);
        ASSERT_EQ(fused.AttrType, 3);
        ASSERT_GE(fused.Value, last);
        last = fused.Value;
    }
    EXPECT_LE(last, 12);
    EXPECT_EQ(player->PropertyLockCount, 700 - 60 * 7);
    // Without a lock the type may change every time, so the value is checked against the range of
    // whichever type was rolled.
    for (int i = 0; i < 100; ++i) {
        const FusionOutcome fused = workshop.TryFuseWeaponAttribute(id, false);
        const WeaponFusionAttrDef& row = AllWeaponFusionAttrs.at(fused.AttrType);
        ASSERT_GE(fused.Value, row.MinValue);
        ASSERT_LE(fused.Value, row.MaxValue);
    }
    // A type that came from outside counts as none.
    player->Weapons().FindWeaponInstance(id)->FusionAttrType = 12;
    player->PropertyLockCount = 0;
    // Succeeds with no locks in stock, because type 12 leaves nothing to keep. The roll then
    // writes a valid type, so the next locked try needs its 7 locks again.
    EXPECT_TRUE(workshop.TryFuseWeaponAttribute(id, true));
    EXPECT_REFUSED(workshop.TryFuseWeaponAttribute(id, true), "Không đủ 7 Khóa Chỉ Số!");

    player->LocalGold = 4000;
    // The material name may be written in any case. This purchase spends the last gold, so the
    // next one fails on its price, while steel is not sold here at all.
    EXPECT_DONE(workshop.TryBuyWorkshopMaterial("LUCK"), "Đã mua +10 Ổn Áp (-4,000 G)!");
    EXPECT_REFUSED(workshop.TryBuyWorkshopMaterial("abrasive"), "Không đủ 2,500 G để mua Nước Hoa Quý!");
    EXPECT_REFUSED(workshop.TryBuyWorkshopMaterial("steel"), "Vật phẩm không hợp lệ!");
}

TEST_F(Weapons, AreDecomposedUnlessNeeded) {
    const std::string spare = Fresh(4);
    // Adds 8 steel to the 140 the player starts with.
    EXPECT_DONE(player->Workshop().TryDecomposeWeapon(spare), "Phân giải smg_05: +8 Thép Xịn, +7 Chất Dẻo!");
    EXPECT_EQ(player->SteelCount, 148);
    EXPECT_REFUSED(player->Workshop().TryDecomposeWeapon(spare), "Không tìm thấy vũ khí!");
    EXPECT_REFUSED(player->Workshop().TryDecomposeWeapon("W1001"),
                   "Không thể phân giải vũ khí Tân Thủ mặc định!");

    const WeaponRef old = give("smg_05", 3, 7);
    // Deleting from the bag pays gold as well, unlike the workshop above. This was the last
    // smg_05, so the name must also leave OwnedWeapons.
    EXPECT_DONE(player->Bag().TryDeleteOrDecomposeBagWeapon(old->InstanceId),
                "★ Đã tách [smg_05] nhận +5,150 Vàng & +13 Thép Xịn!");
    EXPECT_FALSE(player->OwnedWeapons.contains("smg_05"));
    EXPECT_REFUSED(player->Bag().TryDeleteOrDecomposeBagWeapon(old->InstanceId),
                   "Hãy chọn 1 trang bị trong Túi trước khi xóa/phân tách!");
    // All slots are emptied first, so that only the starter rule is left to refuse the deletion.
    player->EquippedWeaponInstanceIds[Occupation::Guardian] = {};
    player->NotifyChanged();
    EXPECT_REFUSED(player->Bag().TryDeleteOrDecomposeBagWeapon(player->WeaponInventory[0]->InstanceId),
                   "[Tiểu Liên AK74] là vũ khí khởi đầu cố định — không thể xóa!");
}

TEST_F(Weapons, DeletingNeverPaysMoreThanBuying) {
    LumivexDataManager& content = addContent();
    ShopItemRecord item;
    item.ShopTab = ShopItemKind::Weapon;
    item.Resource = "smg_05";
    item.Grade = 4;
    item.GoldPrice = 1500;
    content.Shop().ShopItems = {item};
    // The refund follows what was paid, not the listed 1,500: a weapon bought for 75 gives back
    // 75. Otherwise buying cheaply and deleting would produce gold.
    for (const int price : {1500, 75}) {
        player->LocalGold = price;
        const ShopPurchase bought = TryBuyShopItem(*player, item, "AK", price);
        ASSERT_TRUE(bought.Weapon) << bought.Message;
        EXPECT_EQ(player->LocalGold, 0);
        player->Bag().TryDeleteOrDecomposeBagWeapon(bought.Weapon->InstanceId);
        EXPECT_EQ(player->LocalGold, price);
    }
    player->LocalGold = 0;
    // This one was not bought, and even at grade 5 and +20 it brings no more than the shop's price
    // for the same weapon.
    player->Bag().TryDeleteOrDecomposeBagWeapon(give("smg_05", 5, 20)->InstanceId);
    EXPECT_EQ(player->LocalGold, 1500);
}

TEST_F(Weapons, AreRepairedAndRenewed) {
    // Repair costs 25 gold for each missing point, but at least 150: 99 points make 2,475 and 60
    // make 1,500, while a single point still costs 150.
    for (const auto& [wear, price] : {std::pair(99, 150), {1, 2475}, {40, 1500}}) {
        player->LocalGold = price;
        player->WeaponInventory[0]->Durability = wear;
        EXPECT_TRUE(player->Bag().TryRepairWeapon(player->WeaponInventory[0]->InstanceId));
        EXPECT_EQ(player->LocalGold, 0);
    }
    EXPECT_REFUSED(player->Bag().TryRepairWeapon(player->WeaponInventory[0]->InstanceId),
                   "[Tiểu Liên AK74] đang đạt độ bền tối đa (100/100)!");
    player->WeaponInventory[0]->Durability = 50;
    // Another class's weapon, to show that the joint repair covers all bags. One by one the two
    // would cost 1,250 and the minimum of 150; together they cost 1,120, four fifths of that sum.
    player->_charProfiles[Occupation::Chemist].Weapons[0]->Durability = 95;
    EXPECT_REFUSED(player->Bag().TryRepairAllWeapons(), "Cần 1,120 Vàng để sửa toàn bộ 2 trang bị!");
    player->LocalGold = 1120;
    EXPECT_DONE(player->Bag().TryRepairAllWeapons(),
                "★ Đã sửa toàn bộ 2 trang bị đạt 100/100 (-1,120 Vàng)!");
    player->LocalGold = 1000;
    EXPECT_DONE(player->Bag().TryRenewAllBagItems(),
                "★ Đã gia hạn vĩnh viễn & bảo dưỡng 21 trang bị trong Túi!");
    EXPECT_EQ(player->LocalGold, 0);
}

TEST_F(Weapons, TheBagGrowsAndSorts) {
    EXPECT_EQ(player->Bag().BagUnlockedPages(), 4);
    // One page below the limit, so a single purchase reaches 10 pages of 24 slots and the next is
    // refused.
    player->BagPages = 9;
    player->LocalGold = 5000;
    EXPECT_DONE(player->Bag().TryExpandBagPages(), "★ Đã mở rộng Túi lên 10 trang (240 ô)!");
    EXPECT_REFUSED(player->Bag().TryExpandBagPages(), "Túi đồ đã được mở rộng tối đa (240 ô)!");

    const WeaponRef high = give("smg_09", 4, 20), best = give("smg_10", 5);
    // The equipped order differs from the id order on purpose: sorting must follow the slots,
    // W1003 before W1001, and skip the empty third one.
    player->EquippedWeaponInstanceIds[Occupation::Guardian] = {"W1003", "W1001", ""};
    // A null entry at the front must neither crash the sort nor stay among the first four, which
    // are dereferenced below.
    player->WeaponInventory.insert(player->WeaponInventory.begin(), nullptr);
    player->Bag().AutoSortWeaponBag(Occupation::Guardian);
    std::vector<std::string> first;
    for (int i = 0; i < 4; ++i) first.push_back(player->WeaponInventory[i]->InstanceId);
    // After the equipped weapons, grade counts before refit level, so the plain grade 5 weapon
    // comes ahead of the grade 4 one at +20.
    EXPECT_EQ(first, (std::vector<std::string>{"W1003", "W1001", best->InstanceId, high->InstanceId}));
}

TEST_F(Weapons, FormulasTurnProgressIntoStats) {
    // All digits are joined, not just the last group: 3 and 5 give 35, and 13 followed by the 0 of
    // the suffix gives 130. A number too large for the type returns the fallback, here 4.
    EXPECT_EQ(ParseTrailingNumber("w3b5", 1), 35);
    EXPECT_EQ(ParseTrailingNumber("mesh/…/mesh_wing13_indie_lod0", 1), 130);
    EXPECT_EQ(ParseTrailingNumber("99999999999999999999", 4), 4);
    EXPECT_EQ(GetBadgeStatBonuses("badge08").Hp, 248);
    EXPECT_FLOAT_EQ(GetBadgeStatBonuses("badge08").Defence, 0.046f);
    EXPECT_EQ(GetWingStatBonuses("wing13").Hp, 195);
    EXPECT_EQ(GetRingStatBonuses("ring07_indie").Hp, 190); // grade 3 without a content store
    // Small damage does not spread at all: 11 stays 11, 12 varies by one, and 100 by five either
    // way.
    for (const auto& [nominal, low, high] :
         {std::tuple(11, 11, 11), {12, 11, 13}, {50, 48, 52}, {100, 95, 105}}) {
        const DamageBand band = ComputeWeaponDamageVarianceBand(nominal);
        EXPECT_EQ(std::tuple(band.Min, band.Max), std::tuple(low, high)) << nominal;
    }

    const StatFormulas& stats = player->Stats();
    player->EquippedBossSkillIndex = -1;
    // A reference to the stored weapon, so each change below is seen by the formulas that look it
    // up by class and slot.
    OwnedWeaponInstance& gun = *player->WeaponInventory[0];
    gun.RefitLevel = 20;
    gun.FusionAttrType = 3;
    gun.FusionAttrValue = 12;
    EXPECT_EQ(stats.ComputeWeaponExactStatDamageAndCrit(&gun).PerBulletDamage, 274); // 200 x 1.372
    player->EquippedBossSkillIndex = 0;                                              // 500 points: 5 %
    // The skill's 5 % is added to the factor, 1.372 + 0.05 = 1.422; multiplying would give 1.4406.
    EXPECT_FLOAT_EQ(stats.GetWeaponDamageMultiplier(Occupation::Guardian, 0), 1.422f);
    gun.RefitLevel = 19;
    gun.FusionAttrType = 2;
    gun.FusionAttrValue = 7;
    EXPECT_EQ(stats.GetWeaponBonusMag(Occupation::Guardian, 0), 11);
    gun.FusionAttrType = 1;
    gun.FusionAttrValue = 0.85f;
    EXPECT_FLOAT_EQ(stats.GetWeaponFusionExtraBonuses(Occupation::Guardian, 0).Spread, 0.7025f);
    gun.FusionAttrType = 0;
    gun.FusionAttrValue = 4.5f;
    // The attribute is stored in percent and returned as a fraction, so 4.5 becomes 0.045. The
    // full crit chance below counts it with only 3.6 %.
    EXPECT_FLOAT_EQ(stats.GetWeaponFusionExtraBonuses(Occupation::Guardian, 0).CritChance, 0.045f);
    // 6 % of its own, 3.6 % fused, 3 % from the skill.
    EXPECT_FLOAT_EQ(stats.ComputeWeaponExactStatDamageAndCrit(&gun).CritChance, 0.126f);
    ShopItemRecord shotgun;
    shotgun.Resource = "shotgun_05";
    // With no owned weapon, the damage comes from the shop record alone, so a weapon can be shown
    // before it is bought.
    EXPECT_EQ(stats.ComputeWeaponEffectiveDisplayDamage(nullptr, &shotgun), 1600);

    player->PetLevel = 200;
    player->OwnedPets.add("pet01");
    player->EquippedPetId = "pet01";
    EXPECT_EQ(stats.GetBonusMaxHp(0), 560);
}

} // namespace
} // namespace lumivex
