/*
 * Checks the data a battle prepares for its on-screen display: minimap markers, radar blips, name
 * plates, scoreboard rows, passive skills and buffs. Each test places dummies or sets timers in a
 * firing range, then has a feed fill a vector and compares its content and order. The tests run no
 * frame of their own between a change and the next query, so a feed has to read the current state
 * whenever it is asked.
 */
#include "battle/feeds/feeds_facade.h"
#include "battle/feeds/minimap_feed.h"
#include "battle/feeds/plate_feed.h"
#include "battle/feeds/scoreboard_feed.h"
#include "battle/feeds/status_feed.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/firing_range.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

namespace lumivex {
namespace {

using Kind = MinimapMarkerKind;

class Feeds : public testing::Test {
protected:
    // Refills the shared markers and returns just their kinds, so a later look at markers[0] sees
    // the result of the latest call.
    std::vector<Kind> MarkerKinds() {
        float aspect = 0;
        feeds.Map().GetMinimapMarkers(markers, aspect);
        std::vector<Kind> kinds;
        for (const MinimapMarker& marker : markers) kinds.push_back(marker.Kind);
        return kinds;
    }
    int PlateCount() { return feeds.Plates().FillOverheadActorPlates(plates); }
    void AddWall(float ahead) { range.AddBox(range.HeroPosition() + glm::vec3(0, 2, ahead), {4, 6, 0.2f}); }

    // The two references below are bound through range, so it has to be declared, and thus
    // constructed, before them.
    FiringRange range;
    BattleState& state = range.State();
    FeedsFacade& feeds = range.Battle().Feeds();
    std::vector<MinimapMarker> markers;
    std::vector<OverheadActorPlateData> plates;
};

TEST_F(Feeds, TheMapShowsEnemiesWhoAreSeenOrFire) {
    BotActor& enemy = range.AddDummy(0, 10);
    EXPECT_EQ(MarkerKinds(), (std::vector{Kind::Enemy, Kind::LocalPlayer}));
    // Uv.y grows downwards: the enemy ahead of the hero has the smaller value.
    EXPECT_LT(markers[0].Uv.y, markers[1].Uv.y);
    AddWall(5);
    EXPECT_EQ(MarkerKinds(), std::vector{Kind::LocalPlayer});
    // The wall still hides the enemy; the running fire timer alone brings the marker back.
    enemy.RadarFireTimer = 1.3f;
    ASSERT_EQ(MarkerKinds().size(), 2u);
    EXPECT_FLOAT_EQ(markers[0].FirePulse, 0.5f);

    enemy.RadarFireTimer = 0;
    const BotActor& ally = range.AddDummy(33, 10, BattleTeam::Local);
    EXPECT_EQ(MarkerKinds(), (std::vector{Kind::Ally, Kind::LocalPlayer}));
    // The ally now stands 31 to the side of the enemy instead of 33, close enough to spot it for
    // the hero. The wall is not between these two, as both are 10 ahead of the hero.
    range.MoveDummy(ally, ally.Root->position() - eng::kRight * 2.0f, 0);
    EXPECT_EQ(MarkerKinds(), (std::vector{Kind::Enemy, Kind::Ally, Kind::LocalPlayer}));
    // Being blinded costs the hero the enemy's marker, although the ally still stands where it saw
    // the enemy.
    state.Status->PlayerConcussBlindTimer = 1;
    EXPECT_EQ(MarkerKinds(), (std::vector{Kind::Ally, Kind::LocalPlayer}));
}

TEST_F(Feeds, ObjectivesTakeTheirOwnersColor) {
    state.Setup->SelectedGameMode = GameMode::Domination;
    for (const auto& [progress, kind] : {std::pair(0.65f, Kind::BlueObjective),
                                         {0.5f, Kind::NeutralObjective},
                                         {0.35f, Kind::RedObjective}}) {
        state.Goals->Domination.DominationProgress = progress;
        EXPECT_EQ(MarkerKinds().front(), kind);
    }
    state.Setup->SelectedGameMode = GameMode::Treasure;
    // At -500 the carrier is far off the map, so its marker stops at the edge value 1 instead of
    // running past it.
    state.Goals->Treasure.TreasureCarrierBot = range.AddDummy(-500, 0).Ref();
    EXPECT_EQ(MarkerKinds().front(), Kind::Treasure);
    EXPECT_EQ(markers[0].Uv.x, 1);
}

TEST_F(Feeds, TheRadarTurnsWithTheViewAndPinsFarPointsToItsEdge) {
    range.AddDummy(40, 0).RadarFireTimer = 1;
    range.AddDummy(5, 0);
    state.Aim->Yaw = 90;
    std::vector<RadarBlip> blips;
    feeds.Map().FillRadarBlips(blips, 20);
    ASSERT_EQ(blips.size(), 3u);
    EXPECT_EQ(blips[2].Team, RadarBlipKind::Enemy);
    // Yaw 90 looks along +x, so a dummy on that side appears straight up. The one at 40 is twice
    // the range of 20 away and is cut back to length 1.
    EXPECT_NEAR(glm::distance(blips[2].NormalizedOffset, glm::vec2(0, 1)), 0, 1e-4f);
}

TEST_F(Feeds, AnEnemysPlateNeedsARevealAndAClearLine) {
    range.AddDummy(3, 20, BattleTeam::Local);
    BotActor& enemy = range.AddDummy(0, 10);
    // Only the ally has a plate as long as the enemy's reveal timer is zero.
    EXPECT_EQ(PlateCount(), 1);
    enemy.CrosshairRevealTimer = 0.5f;
    enemy.ShieldHp = 300;
    ASSERT_EQ(PlateCount(), 2);
    EXPECT_EQ(plates[1].Name, enemy.Name);
    EXPECT_EQ(plates[1].ShieldHp, 0);
    // The line to the ally passes just 0.75 beside the wall's centre and is blocked too, so the
    // plate that remains shows that allies need no clear line.
    AddWall(5);
    EXPECT_EQ(PlateCount(), 1);
    state.Setup->SelectedGameMode = GameMode::FreeForAll;
    EXPECT_EQ(PlateCount(), 0);
}

TEST_F(Feeds, TheScoreboardSortsEachMapSide) {
    BotActor &ally = range.AddDummy(1, 5, BattleTeam::Local), &enemy = range.AddDummy(0, 10);
    ally.Kills = 3;
    ally.Assists = 2;
    ally.Deaths = 1;
    enemy.Kills = 2;
    enemy.Deaths = 30;
    // The hero's team fills the list of the side he plays on: with Red, the ally and the hero are
    // red rows and the opponent is a blue one.
    state.Setup->CustomPracticePlayerTeam = MapSide::Red;
    std::vector<ScoreboardRowData> blue, red;
    feeds.Scores().FillScoreboardRows(blue, red);
    ASSERT_EQ(red.size(), 2u);
    EXPECT_EQ(red[0].Score, 430);
    EXPECT_EQ(red[1].Name, "Chiến Binh VN");
    EXPECT_EQ(red[1].PingMs, 16);
    ASSERT_EQ(blue.size(), 1u);
    // Thirty deaths against two kills leave 0, not a negative score.
    EXPECT_EQ(blue[0].Score, 0);
    EXPECT_EQ(blue[0].RankTier, 6);
    EXPECT_EQ(blue[0].PingMs, 25);
}

TEST_F(Feeds, PassiveSkillsShowTheirStateOrCooldown) {
    std::vector<PassiveHudSkillEntry> entries;
    EXPECT_EQ(feeds.Status().GetPassiveHudSkillEntries(entries), 0);
    range.Player().EquippedBossSkillIndex = kBossSkillIronWall;
    range.Player().BossSkillLevels[kBossSkillIronWall] = 2;
    range.Learn(kSkillSmokeArrow, 4, false);
    ASSERT_EQ(feeds.Status().GetPassiveHudSkillEntries(entries), 2);
    EXPECT_EQ(entries[0].StatusTag, "Lv.2");
    EXPECT_EQ(entries[1].DisabledIconPath, "ui/skinf/lobby/smoke_arrow_disabled.tga");
    EXPECT_FALSE(entries[1].IsTriggeredOrActive);

    // At 30% health the first skill's tag changes from its level to the word for "on".
    state.Vitals->PlayerHp = state.Vitals->PlayerMaxHp * 0.3f;
    state.Status->PlayerSmokeArrowIcdTimer = 4.2f;
    feeds.Status().GetPassiveHudSkillEntries(entries);
    EXPECT_EQ(entries[0].StatusTag, "BẬT");
    // The cooldown is rounded up: 4.2 seconds show as 5.
    EXPECT_EQ(entries[1].StatusTag, "5s");
}

TEST_F(Feeds, BuffsComeBeforeHealsAndConditions) {
    HeroStatus& status = *state.Status;
    status.ShieldTimer = 5; // used up
    // The slow at 0.05 is too short to be listed, while the burn at 0.06 still gets an entry.
    status.PlayerSlowTimer = 0.05f;
    status.PlayerBurnTimer = 0.06f;
    status.StealthTimer = 3;
    status.ActiveMedicineHeals.push_back({.Label = "Heal", .IntervalSec = 2, .AccumSec = 2, .TicksLeft = 1});
    std::vector<ActiveBuffHudEntry> entries;
    feeds.Status().GetActiveHudBuffEntries(entries);
    ASSERT_EQ(entries.size(), 3u);
    EXPECT_EQ(entries[0].Label, "Tàng hình");
    // One tick of 2 seconds with 2 already accumulated leaves 0, yet the entry shows the minimum
    // of 0.5.
    EXPECT_EQ(entries[1].RemainingSeconds, 0.5f);
    EXPECT_EQ(entries[2].Label, "Thiêu Đốt");
    EXPECT_TRUE(entries[2].IsHighlightProc);
}

} // namespace
} // namespace lumivex
