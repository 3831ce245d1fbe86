/*
 * Checks the supply items that hero and bots pick up, then the votes that remove a player and the
 * reports of cheating. Pickup tests place an actor, run one update and compare health, ammunition,
 * shield or timers with exact values. Vote tests open a vote, let simulated teammates answer over
 * time and read the outcome from one status object, which stays valid when the match starts again.
 */
#include "battle/modes/pickups.h"
#include "battle/modes/vote_kick.h"
#include "battle/state/actor_list.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "progression/items/quick_items.h"
#include "tests/battle/modes/mode_test.h"

namespace lumivex {
namespace {

class PickupsTest : public ModeTest {
protected:
    void SetUp() override {
        StartAlone(GameMode::TeamBattle, "LEVEL13");
        pickups.SpawnMapSupplyItems();
        ASSERT_EQ(pickups.All().size(), 6u);
    }
    // Finds the place among the remaining items, so it throws for a kind that has already been
    // collected.
    glm::vec3 PlaceOf(SupplyKind kind) const {
        for (const BattleSupplyPickup& pickup : pickups.All()) {
            if (pickup.Kind == kind) return pickup.BasePos;
        }
        throw std::logic_error("no such pickup");
    }
    // The distance is measured straight up from the item: 1.9 is within reach, while 1.96 is not.
    void Collect(SupplyKind kind, float distance = 1.9f) {
        match.PlaceHero(PlaceOf(kind) + eng::kUp * distance);
        pickups.UpdateMapSupplyItems(kDt);
    }
    Pickups& pickups = modes.Supplies();
};

TEST_F(PickupsTest, EachKindHasItsEffectOnce) {
    state.Vitals->PlayerHp = 100;
    state.Status->PlayerPoisonTimer = 5;
    state.Status->Poison.DmgPerTick = 90;
    Collect(SupplyKind::Medkit, 1.96f);
    EXPECT_EQ(state.Vitals->PlayerHp, 100);
    Collect(SupplyKind::Medkit);
    // A second update on the same spot must add nothing: 100 + 460 stays 560.
    pickups.UpdateMapSupplyItems(kDt);
    EXPECT_EQ(state.Vitals->PlayerHp, 560);
    EXPECT_EQ(state.Status->PlayerPoisonTimer, 0);
    EXPECT_EQ(state.Status->Poison.DmgPerTick, 0) << "the next poison would be as strong";
    EXPECT_EQ(ToastCount("Nhặt vật phẩm: Hộp Quân Y (+460 HP & Giải Độc)!"), 1);

    // Empties the magazine and keeps the former count, which the pickup must restore.
    const int full = std::exchange(state.Loadout->WeaponSlots[0].CurrentAmmo, 0);
    Collect(SupplyKind::Ammo);
    EXPECT_EQ(state.Loadout->WeaponSlots[0].CurrentAmmo, full);

    // The shield starts above its maximum. The pickup raises the maximum to 750 and the shield
    // ends exactly there.
    state.Vitals->PlayerShield = 600;
    state.Vitals->PlayerMaxShield = 500;
    Collect(SupplyKind::Shield);
    EXPECT_EQ(state.Vitals->PlayerShield, 750);
    EXPECT_EQ(state.Vitals->PlayerMaxShield, 750);

    Collect(SupplyKind::Haste);
    EXPECT_EQ(state.Status->SpeedBoostTimer, 10);
    Collect(SupplyKind::Damage);
    EXPECT_EQ(state.Status->DamageSupplyTimer, 15);

    // The items belong to the player and not to the match, so the count is compared with the one
    // before.
    QuickItems& items = BattleMatch::Player().BattleItems();
    const int bombs = items.GetBattleMedicineCount("tactical_smoke_bomb");
    Collect(SupplyKind::Tactical);
    EXPECT_EQ(items.GetBattleMedicineCount("tactical_smoke_bomb"), bombs + 1);
    EXPECT_TRUE(pickups.All().empty());
}

TEST_F(PickupsTest, BotsTakeShieldsAlwaysMedkitsWhenHurtAndNothingElse) {
    BotActor& medic = AddBot(BattleTeam::Opponents, PlaceOf(SupplyKind::Medkit));
    const BotActor& tank = AddBot(BattleTeam::Opponents, PlaceOf(SupplyKind::Shield));
    AddBot(BattleTeam::Opponents, PlaceOf(SupplyKind::Ammo));
    // At 85 percent health the medic leaves the medkit alone, and nobody takes the ammunition.
    // Only the shield goes, which leaves 5 of 6 items.
    medic.Hp = 0.85f * medic.MaxHp;
    pickups.UpdateMapSupplyItems(kDt);
    EXPECT_EQ(tank.ShieldHp, 320);
    EXPECT_EQ(pickups.All().size(), 5u);

    medic.Hp = 1000;
    pickups.UpdateMapSupplyItems(kDt);
    EXPECT_EQ(medic.Hp, 1460);
}

class VoteKickTest : public ModeTest {
protected:
    void SetUp() override {
        StartAlone(GameMode::TeamBattle);
        AddBot(BattleTeam::Local, eng::kZero).Name = "Bạn Thân";
        AddBot(BattleTeam::Opponents, {20, 0, 0}).Name = "Đối Thủ";
    }
    void Step(float seconds) {
        for (long i = std::lround(seconds / kDt); i > 0; --i) votes.UpdateTeamVoteKick(kDt);
    }
    VoteKick& votes = modes.Votes();
    const VoteKickStatus& status = votes.Status();
};

TEST_F(VoteKickTest, TeammatesVoteOneByOneUntilTheTargetIsRemoved) {
    // A second reference to the model, which must read as empty once the kick has destroyed the
    // object.
    const eng::Ref<eng::Object> model = state.Actors[0].Root;
    // Spaces around the name and the case of its letters are ignored, accented ones included. A
    // blank reason is replaced by the default text.
    ASSERT_TRUE(votes.TryStartTeamVoteKick("  bạn THÂN ", " "));
    EXPECT_EQ(status.VoteKickReason, "AFK / Phá trận / Gian lận");
    // Starting a vote already counts as the starter's yes, hence 1/5 here and the refusal of a
    // second local vote below.
    EXPECT_EQ(votes.TryStartTeamVoteKick("Bạn Thân", "").Message,
              "Đang có cuộc bỏ phiếu kích [Bạn Thân] (1/5 phiếu)!");
    EXPECT_FALSE(votes.CastLocalVoteOnActiveKick(true));
    // Two teammates have agreed by 1.9 seconds, which makes 3. The next yes comes by 2.0, reaches
    // the required 4 and removes the target at once.
    Step(1.9f);
    EXPECT_EQ(status.VoteKickYesCount, 3);
    Step(0.1f);
    EXPECT_EQ(status.LastVoteKickResultBanner, "ĐÃ KÍCH [Bạn Thân] KHỎI TRẬN (4/5 PHIẾU ĐỒNG Ý)!");
    EXPECT_EQ(state.Actors->Count(), 1);
    EXPECT_FALSE(model);
}

TEST_F(VoteKickTest, RefusesWhomItCannotKick) {
    EXPECT_EQ(votes.TryStartTeamVoteKick(" ", "").Message, "Vui lòng chọn thành viên cần bỏ phiếu kích!");
    EXPECT_EQ(votes.TryStartTeamVoteKick("Ai ", "").Message, "Không tìm thấy [Ai ] trong trận!");
    EXPECT_THAT(votes.TryStartTeamVoteKick("Đối Thủ", "").Message, testing::EndsWith("[TỐ CÁO HACK]."));
    EXPECT_FALSE(status.HasActiveVoteKick);
    // Changes the mode within the running match: without teams, the opponent refused above may be
    // voted on.
    state.Setup->SelectedGameMode = GameMode::FreeForAll;
    EXPECT_TRUE(votes.TryStartTeamVoteKick("Đối Thủ", ""));
}

TEST_F(VoteKickTest, ATeammatesVoteNeedsTheLocalYes) {
    // An empty name lets the vote choose the teammate. Although 9 is passed, the banner later
    // counts 3 votes, one short of the 4 needed, so the local player decides.
    ASSERT_TRUE(votes.StartTeammateInitiatedVoteKick("", "", 9));
    EXPECT_TRUE(votes.CastLocalVoteOnActiveKick(false));
    // A local no does not close the vote; it fails when its time runs out, within 15.1 seconds.
    EXPECT_TRUE(status.HasActiveVoteKick);
    Step(15.1f);
    EXPECT_EQ(status.LastVoteKickResultBanner,
              "Bỏ phiếu kích [Bạn Thân] thất bại (3/5 phiếu — chưa đủ 4/5)!");

    ASSERT_TRUE(votes.StartTeammateInitiatedVoteKick("", "", 3));
    // 3 + 1 reaches 4 and removes the target without any further step.
    votes.CastLocalVoteOnActiveKick(true);
    EXPECT_EQ(state.Actors->Count(), 1);
}

TEST_F(VoteKickTest, ReportsAreKeptOncePerNameForOneMatch) {
    EXPECT_FALSE(votes.SubmitHackReport(" ", "x"));
    EXPECT_THAT(votes.SubmitHackReport("Đối Thủ", "").Message,
                testing::HasSubstr("Nghi vấn Hack / Gian lận"));
    // The same name in other letters and with a space in front is not stored twice.
    votes.SubmitHackReport(" đối thủ", "x");
    EXPECT_EQ(status.ReportedPlayerNames.size(), 1u);
    StartAlone(GameMode::TeamBattle);
    EXPECT_TRUE(status.ReportedPlayerNames.empty());
}

} // namespace
} // namespace lumivex
