/*
 * Plays through what the HUD does during a match and on its result screen: rewards, gauges, enemy
 * plates, the kill feed, hit effects, votes and parks. Each test starts a match, forces a
 * situation by writing to the battle state or raising an event, lets the HUD catch up, and then
 * reads the widgets. State that the HUD reads anew can be set directly, while kills and hits have
 * to come in through the event objects. Several tests start a second match to see that nothing of
 * the first one is left.
 */
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/view_facade.h"
#include "engine/display.h"
#include "engine/physics.h"
#include "engine/render.h"
#include "tests/app/hud_fixture.h"
#include "ui/rooms/room_state.h"

#include <array>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

class HudMatch : public HudTest {
protected:
    /// Gold, medals, steel, gold keys and the gems that a victory gives.
    using Holdings = std::array<int, 5>;
    // The order of the values must match the rows of kRewards, because addRewardOf adds them index
    // by index.
    static Holdings holdings() {
        LumivexGameSystems& p = player();
        return {p.LocalGold, p.LocalMedals, p.SteelCount, p.GoldKeys(), p.OwnedGems[3][2]};
    }
    // Reads from the card's title what was won, since the test does not know beforehand which
    // reward a card holds.
    static void addRewardOf(const std::string& card, Holdings& expected) {
        const std::map<std::string, Holdings> kRewards{{"Chìa", {1500, 0, 0, 2, 0}},
                                                       {"Ngọc", {0, 0, 0, 0, 1}},
                                                       {"Phôi", {2800, 0, 0, 0, 0}},
                                                       {"+2,500", {2500, 80, 0, 0, 0}},
                                                       {"Thép", {0, 0, 8, 0, 0}}};
        const std::string title = text(card + "/Title");
        // The first word of the title is the key. A title without a space is used whole, and at()
        // throws for a reward that the table lacks.
        const Holdings& reward = kRewards.at(title.substr(0, title.find(' ')));
        for (std::size_t i = 0; i < expected.size(); ++i) expected[i] += reward[i];
    }
};

TEST_F(HudMatch, FlippedCardsAreSavedOnceAndTheLobbyReturns) {
    enterLobby();
    player().VipLevel = 0;
    startMatch({});
    state().Match->ScoreBlue = 3;
    // The match ends on time with the local team ahead, so the result comes from the normal end of
    // a match and not from a direct call.
    state().Match->MatchTimeRemaining = 0.05f;
    run(0.2f);
    ASSERT_EQ(text("RTitle"), "CHIẾN THẮNG VINH QUANG!");
    Holdings expected = holdings();

    tap("FlipCard_1");
    // The second tap on the same card must neither pay again nor count as the next flip.
    tap("FlipCard_1");
    run(0.4f);
    addRewardOf("FlipCard_1", expected);
    EXPECT_EQ(holdings(), expected);
    EXPECT_TRUE(showsText("HẾT LƯỢT MIỄN PHÍ"));
    EXPECT_FALSE(showsText("Miễn Phí")) << "the next card costs gold";
    tap("ViewSb");
    picture("hud_settlement_scores");
    tap("CloseSbPill");

    tap("FlipCard_3");
    // With VipLevel 0 there is one free and one paid flip, so this third card has to stay closed.
    tap("FlipCard_4");
    run(0.7f);
    addRewardOf("FlipCard_3", expected);
    // The paid card costs 500 gold on top of its reward. If it holds the 2800 gold, the balance
    // rises by 2300.
    expected[0] -= 500;
    EXPECT_EQ(holdings(), expected);
    EXPECT_EQ(text("FlipCard_3/Sub"), "ĐÃ NHẬN ✓");
    EXPECT_EQ(text("FlipCard_4/Sub"), "Chưa chọn");
    pictures("hud_settlement");

    tap("RBack");
    EXPECT_EQ(screen(), ScreenState::Lobby);
    EXPECT_FALSE(state().Match->InBattle);
    // Starting the game again shows that the rewards were saved and not just counted in memory.
    restart();
    EXPECT_EQ(holdings(), expected);
}

TEST_F(HudMatch, APaidFlipNeedsTheGoldAndRevealingGrantsNothing) {
    enterLobby();
    player().VipLevel = 0;
    startMatch({});
    battle().Combat().End().FinishMatch(false);
    run(0.1f);
    EXPECT_FALSE(shown("MvpBadge"));
    picture("hud_settlement_defeat");
    tap("FlipCard_0");
    // One gold short of the price, which is the closest balance that must still be refused.
    player().LocalGold = 499;
    // Taken after the free card has paid and the gold is set, so any later difference comes from
    // the refused flip or from the reveal.
    const Holdings before = holdings();
    tap("FlipCard_1");
    EXPECT_TRUE(toastSays("Cần 500 Vàng"));
    tap("RevAll");
    run(0.4f);
    EXPECT_EQ(text("FlipCard_0/Sub"), "ĐÃ NHẬN ✓");
    EXPECT_EQ(text("FlipCard_1/Sub"), "Chưa chọn");
    EXPECT_EQ(holdings(), before);
}

TEST_F(HudMatch, NothingLiesOverTheResult) {
    enterLobby();
    // Each round leaves a different panel and a toast open when the match ends, and both must be
    // gone from the result screen.
    for (const auto& [button, panel] :
         {std::pair("RadarBg", "FullMapFrame"), {"EmoteHudBtn", "GestureWheelBox"}}) {
        startMatch({});
        tap(button);
        ASSERT_TRUE(shown(panel));
        ShowToast("Kho báu đã về căn cứ!");
        battle().Combat().End().FinishMatch(true);
        run(0.1f);
        // The panel may be destroyed or just hidden, so it is looked up before shown() is asked.
        EXPECT_FALSE(find(panel) && shown(panel)) << panel;
        EXPECT_EQ(toast(), "");
        tap("RBack");
        EXPECT_EQ(screen(), ScreenState::Lobby);
    }
}

TEST_F(HudMatch, TheLobbyHasTheQualityThatASlowMatchHasLost) {
    enterLobby();
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.GraphicsQuality = 2;
    settings.SaveAndApply();
    const glm::ivec2 before = eng::screenSize();
    startMatch({});
    // Sets by hand the drop that a slow match would reach, so the test does not depend on the
    // speed of the machine.
    settings.RuntimeAdaptiveTierDrop = 2;
    battle().View().Tier().ApplyEffectiveBattleGraphicsTier();
    // The picture must really have shrunk here, or the comparison after leaving the match would
    // prove nothing.
    ASSERT_LT(eng::screenSize().y, before.y);
    tap("PauseBtn");
    tap("PExit");
    EXPECT_EQ(eng::screenSize(), before);
    EXPECT_EQ(settings.EffectiveQualityTier(), 2);
}

TEST_F(HudMatch, GaugesChangeAtTheirThresholds) {
    enterLobby();
    startMatch({});
    HeroVitals& vitals = *state().Vitals;
    vitals.PlayerMaxHp = 1000;
    // The colour changes at 52% and 28% of the maximum of 1000. At 520 the bar still has the
    // healthy colour, at 519.2 the middle one, which 280 keeps and 279 loses. The label rounds up,
    // so 519.2 reads "520".
    const struct {
        float hp, red;
        const char* text;
    } health[] = {{520, 0.22f, "520"}, {519.2f, 0.98f, "520"}, {280, 0.98f, "280"}, {279, 0.95f, "279"}};
    for (const auto& c : health) {
        vitals.PlayerHp = c.hp;
        // Steps the HUD alone instead of running a frame, so that values set by hand are not
        // changed by the match before they are read.
        DebugStepBattleHudForVerification(ui(), 0);
        EXPECT_EQ(find("VitalBox/HpFill")->get<eng::Image>()->color().r, c.red) << c.hp;
        EXPECT_EQ(text("HpTxt"), c.text);
    }
    vitals.PlayerHp = 1000;
    // The shield bar needs more than 1 point: 1.5 shows it and exactly 1 hides it.
    for (const float shield : {1.5f, 1.0f}) {
        vitals.PlayerShield = shield;
        DebugStepBattleHudForVerification(ui(), 0);
        EXPECT_EQ(shown("ShieldTrackWell"), shield > 1);
    }
    // Below ten seconds the label has one decimal, so 9.87 gives "9.9s"; above that it rounds up
    // to whole seconds, so 12.34 gives "13s". A rest of 0.02 shows nothing. The last entry repeats
    // 12.34 to check that an emptied label is filled again.
    const std::pair<float, const char*> cooldowns[] = {
        {9.87f, "9.9s"}, {12.34f, "13s"}, {0.02f, ""}, {12.34f, "13s"}};
    for (const auto& [seconds, label] : cooldowns) {
        state().Status->BattleItemCooldowns[0] = seconds;
        // The cooldown is kept by slot and by item, and both are set so that they agree.
        state().Status->MedicineCooldownByRes.set(player().EquippedBattleItems[0], seconds);
        DebugStepBattleHudForVerification(ui(), 0);
        EXPECT_EQ(find("HudItem_0/ItemCdTxt")->get<eng::Text>()->text(), label);
    }
}

TEST_F(HudMatch, AWallHidesAnEnemysPlateUnlessItIsInvisible) {
    enterLobby();
    startMatch({.Bots = -1});
    // The bots must stay where they are put while the plates are counted.
    battle().SetPaused(true);
    const glm::vec3 ahead = eng::forwardOfYaw(state().Aim->Yaw),
                    spot = state().Body->Position() + ahead * 5.0f;
    // The cross product with the up vector points sideways, which takes the teammates three units
    // out of the wall's cover.
    const glm::vec3 aside = glm::cross(eng::kUp, ahead) * 3.0f;
    for (BotActor& actor : *state().Actors) {
        // All enemies share one spot five units ahead, so a single wall is enough to cover them.
        actor.Root->setPosition(actor.Team == BattleTeam::Local ? spot + aside : spot);
        actor.ScoutMarkedTimer = 9;
    }
    // It covers the plates and leaves the heads in view.
    const auto wall = eng::createShape(eng::Shape::Cube, "AirWall_East", state().Match->BattleRoot);
    wall->setPosition(spot - ahead * 1.2f + eng::kUp * 1.8f);
    wall->setLocalScale(0.9f);
    run(0.1f);
    const int plates = DebugActiveOverheadPlateCount(ui()),
              enemies = DebugActiveEnemyOverheadPlateCount(ui());
    EXPECT_GT(enemies, 0);
    EXPECT_TRUE(showsText("◎ "));
    // Only the name changes. The same cube counted as an invisible wall while it was called
    // AirWall_East, so the plates showed through it, and now it has to block them.
    wall->setName("Bricks");
    run(0.1f);
    EXPECT_EQ(DebugActiveEnemyOverheadPlateCount(ui()), 0);
    // The teammates stand beside the wall, so the total may fall by exactly the number of enemies.
    EXPECT_EQ(DebugActiveOverheadPlateCount(ui()), plates - enemies);
}

TEST_F(HudMatch, HealthBarsOfAGroupDoNotCoverEachOther) {
    enterLobby();
    startMatch({.Bots = -1});
    battle().SetPaused(true);
    const glm::quat view = eng::euler(0, state().Aim->Yaw, 0);
    int index = 0;
    for (BotActor& actor : *state().Actors) {
        // A crowd, and one far from it.
        const glm::vec3 place = index == 0 ? glm::vec3(-5, 0, 8) : glm::vec3(0.5f * index, 0, 7 + index % 3);
        actor.Root->setPosition(state().Body->Position() + view * place);
        actor.ScoutMarkedTimer = 9;
        ++index;
    }
    run(0.1f);
    std::vector<eng::Rect> bars;
    // Tries the plate names up to 17 and skips those that do not exist, as not every actor gets a
    // plate.
    for (int i = 0; i < 18; ++i) {
        const eng::Ref<eng::Object> plate = find(eng::format("OverheadPlate_{0}", i));
        if (!plate) continue;
        const auto corners = plate->rectangle()->worldCorners();
        const eng::Ref<eng::Camera> camera = ui().Root().Canvas()->camera();
        const glm::vec2 low = eng::worldToScreen(corners[0], camera),
                        size = eng::worldToScreen(corners[2], camera) - low;
        const eng::Rect bar(low.x, low.y, size.x, size.y);
        for (const eng::Rect& other : bars) {
            // Two rectangles overlap only if they do so on both axes. The comparisons are strict,
            // so bars that just touch are accepted.
            EXPECT_FALSE(bar.x < other.right() && other.x < bar.right() && bar.y < other.top() &&
                         other.y < bar.top());
        }
        bars.push_back(bar);
    }
    // At least three bars must remain, or hiding them all would pass as well. There must also be
    // fewer bars than actors, since a crowd this dense has to lose some.
    EXPECT_GE(bars.size(), 3U);
    EXPECT_LT(static_cast<int>(bars.size()), state().Actors->Count());
    picture("overhead_bars_of_a_group", 1600, 720);
}

TEST_F(HudMatch, TheKillFeedAgesAndDoesNotOutliveItsMatch) {
    enterLobby();
    startMatch({});
    // Fills the four rows. The newest kill stands in row 0, so the fifth one below pushes out A
    // and leaves B in row 3.
    for (const char* killer : {"A", "B", "C", "D"})
        state().Events->OnKillFeed.raise(killer, "x", BattleTeam::Local, "");
    run(4);
    // The tag in the name has to appear as plain text, and an icon file that does not exist must
    // still give some sprite.
    state().Events->OnKillFeed.raise("<size=90>E", "x", BattleTeam::Opponents, "nowhere.tga");
    EXPECT_EQ(text("KF_Row_0/Killer"), eng::literal("<size=90>E"));
    EXPECT_EQ(text("KF_Row_3/Killer"), "B");
    EXPECT_TRUE(find("KF_Row_0/WIcon")->get<eng::Image>()->sprite());
    // The fifth kill is now four seconds old and stays, while the ones before it have reached
    // eight and are gone.
    run(4);
    EXPECT_TRUE(shown("KF_Row_0"));
    EXPECT_FALSE(shown("KF_Row_1"));
    // Leaves while a row is still showing, so the new match would inherit it if the feed were not
    // cleared.
    ShowScreen(ScreenState::Lobby);
    startMatch({});
    EXPECT_FALSE(shown("KF_Row_0"));
}

TEST_F(HudMatch, TheKillFeedCoversNoButton) {
    enterLobby();
    growAccount();
    startMatch({});
    for (int i = 0; i < 4; ++i) state().Events->OnKillFeed.raise("A", "x", BattleTeam::Local, "");
    const auto overlap = [](std::string_view button, const std::string& row) {
        const auto a = find(button)->rectangle()->worldCorners(), b = find(row)->rectangle()->worldCorners();
        // Takes a twentieth off each side of the button, so one 100 wide loses 5 left and right.
        // The square corners of its rectangle would otherwise count as covered although the disc
        // does not reach them.
        const glm::vec2 edge = 0.05f * glm::vec2(a[2] - a[0]); // The buttons are round.
        return glm::all(glm::lessThan(glm::vec2(a[0]) + edge, glm::vec2(b[2]))) &&
               glm::all(glm::lessThan(glm::vec2(b[0]), glm::vec2(a[2]) - edge));
    };
    const auto check = [&](std::string_view weapons, const glm::ivec2& size) {
        // The overlaps are checked inside the callback, while the layout has the size of the
        // picture.
        drawPicture(eng::format("kill_feed_{0}_{1}x{2}", weapons, size.x, size.y), size.x, size.y, [&] {
            for (const std::string_view button :
                 {"SkillBtn_0", "SkillBtn_1", "SkillBtn_2", "SkillBtn_3", "FireBtn", "JumpBtn", "AdsBtn",
                  "EmoteHudBtn", "PauseBtn", "HudCfgBtn", "CircularWeaponWheelHud"}) {
                // A button that is hidden in this layout is skipped, since nothing can cover it.
                for (int row = 0; row < 4 && shown(button); ++row)
                    EXPECT_FALSE(overlap(button, eng::format("KF_Row_{0}", row)))
                        << button << " and row " << row << " at " << size.x << " x " << size.y << ", "
                        << weapons;
            }
        });
    };
    // Both weapon switchers are tried because they take up different parts of the screen.
    for (const auto& [style, weapons] : {std::pair{0, "wheel"}, {1, "cards"}}) {
        LumivexSettings::Instance().WeaponSwitcherStyle = style;
        LumivexSettings::Instance().SaveAndApply();
        for (const glm::ivec2& size : {glm::ivec2(1366, 768), {1600, 720}, {1024, 768}}) check(weapons, size);
    }
}

TEST_F(HudMatch, TheEdgeOnTheAttackersSideGlows) {
    enterLobby();
    startMatch({});
    // Turns the offsets below into the camera's directions, so that positive z is ahead and
    // positive x is to the right.
    const glm::quat view = eng::euler(0, eng::yawOf(eng::mainCamera()->object().forward()), 0);
    // A hit from straight behind lights the bottom edge alone at 0.92. One from ahead on the right
    // lights the top and right edges equally at 0.863, and one with no known origin gives a weaker
    // glow of 0.545 at the bottom.
    const struct {
        std::optional<glm::vec3> from;
        glm::vec4 topBottomLeftRight;
    } cases[] = {{glm::vec3(0, 0, -5), {0, 0.92f, 0, 0}},
                 {glm::vec3(5, 3, 5), {0.863f, 0, 0, 0.863f}},
                 {glm::vec3(-5, 0, 0), {0, 0, 0.92f, 0}},
                 {std::nullopt, {0, 0.545f, 0, 0}}};
    for (const auto& c : cases) {
        // Without the reset the glow of the case before would still be in the values.
        ResetDirectionalHitIndicatorsForTest(ui());
        state().Events->OnPlayerDamagedDirectional.raise(
            c.from ? std::optional(state().Body->Position() + view * *c.from) : std::nullopt);
        const DirectionalHitAlphas a = DebugGetDirectionalHitAlphas(ui());
        // One distance over all four edges also catches a glow on an edge that should be dark.
        EXPECT_LT(glm::distance(glm::vec4(a.Top, a.Bottom, a.Left, a.Right), c.topBottomLeftRight), 0.005f);
        EXPECT_EQ(a.FullScreen, 0);
    }
}

TEST_F(HudMatch, APopupStandsWhereItsPointIsAlsoBesideANotch) {
    enterLobby();
    startMatch({});
    eng::setSafeArea({120, 0, kWidth - 120, kHeight});
    run(0.1f);
    const eng::Ref<eng::Camera> camera = state().Aim->MainCamera;
    const glm::vec3 farAhead = camera->object().position() + camera->object().forward() * 60.0f;
    // Raises six more hits than there may be popups, so the limit of 24 is reached.
    for (int hit = 0; hit < 30; ++hit) state().Events->OnDamageDealt3D.raise(farAhead, 250, true, false);
    EXPECT_EQ(DebugActiveDamagePopupCount(ui()), 24);
    EXPECT_EQ(text("DmgPop_0"), "CRIT! -250");
    // The point lies on the camera's axis, in the middle of the whole screen. The middle of the
    // safe area is 60 pixels further right, so a popup placed by that area would miss the
    // tolerance of 5.
    EXPECT_NEAR(centerOf("DmgPop_0").x, camera->worldToViewport(farAhead).x * kWidth, 5);
    run(1);
    EXPECT_EQ(DebugActiveDamagePopupCount(ui()), 0);
}

TEST_F(HudMatch, AVoteIsCastFromItsBanner) {
    enterLobby();
    startMatch({.Bots = -1});
    ASSERT_TRUE(battle().Modes().Votes().StartTeammateInitiatedVoteKick("", "Treo máy", 1));
    run(0.05f);
    picture("hud_vote_kick");
    tap("VkYesBtn");
    EXPECT_TRUE(toastSays("ĐỒNG Ý kích"));
    EXPECT_TRUE(shown("VoteKickHudBanner"));
    // The banner stays for the running vote, but its button goes, so a vote cannot be cast twice.
    EXPECT_FALSE(shown("VkYesBtn"));
}

TEST_F(HudMatch, EachParkListsItsOwnPlayersAndTheCombatControlsComeBack) {
    enterLobby();
    std::vector<int> listed;
    // The larger park comes first, so rows left over from it would show up in the second count.
    for (const int visitors : {6, 2}) {
        battle().Setup().ActiveParkVisitorTargetCount = visitors;
        battle().Setup().ActiveParkChannelName = "Công Viên 1";
        // The stay is counted in periods of 30 minutes, so 45 minutes are shown as 15:00.
        battle().Setup().ParkStayElapsedSeconds = 45 * 60;
        startMatch({.Mode = GameMode::Park, .Bots = visitors});
        EXPECT_FALSE(shown("FireBtn") || shown("SkillBtn_0") || shown("Crosshair"));
        EXPECT_TRUE(showsText("15:00 / 30:00"));
        // Counts everything beside the first row, which is why the two parks are only compared
        // with each other.
        listed.push_back(find("PRow_0")->parent()->childCount());
        if (listed.size() == 1) picture("hud_park");
        for (const char* button : {"HudCfgBtn", "PauseBtn", "ReportHudBtn", "EmoteHudBtn", "VoiceMicBtn"})
            EXPECT_EQ(eng::objectAt(centerOf(button))->name(), button);
        tap("BtnLeaveParkNow");
        EXPECT_EQ(screen(), ScreenState::Lobby);
        EXPECT_EQ(ui().Rooms().View, ArenaView::ParkBrowser);
    }
    EXPECT_GT(listed[0], listed[1]);
    // An ordinary match after the parks has to bring back the controls that a park hides.
    startMatch({});
    EXPECT_TRUE(shown("FireBtn") && shown("SkillBtn_0") && shown("VitalBox"));
    EXPECT_FALSE(shown("BtnLeaveParkNow") || shown("DetonateBtn"));
}

} // namespace
} // namespace lumivex
