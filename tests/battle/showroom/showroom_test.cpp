/*
 * Checks the stage that presents the hero outside a battle: camera framing, turn, pose, mounted
 * wing, previews, inspection, throne and seasonal terrace. The tests reach it through one facade
 * whose previews, stagings and terrace act on the same stage and state. They drive one of these
 * parts and read the effect from the stage, the shared state, the camera or objects looked up by
 * name. Fields written directly into the state take effect when the hero is refreshed or frames
 * run.
 */
#include "battle/showroom/showroom.h"

#include "battle/showroom/pedestal.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/showroom_stagings.h"
#include "battle/showroom/showroom_state.h"
#include "battle/showroom/try_on.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "content/catalogs/card_catalog.h"
#include "engine/render.h"
#include "progression/social/leaderboard.h"
#include "tests/support/battle_match.h"

#include <gtest/gtest.h>

#include <memory>
#include <utility>

namespace lumivex {
namespace {

class ShowroomTest : public testing::Test {
protected:
    const eng::Camera& Camera() { return *match.State().Aim->MainCamera; }
    float CameraDistance() { return -Camera().object().position().z; }

    // The match has to be declared first: members are initialised in order, and the references
    // below are bound through it.
    BattleMatch match;
    ShowroomFacade& showroom = match.Battle().Showroom();
    Showroom& stage = showroom.Stage();
    ShowroomState& shown = showroom.State();
};

TEST_F(ShowroomTest, TheHeroStandsBesideThePanelsAndTurns) {
    EXPECT_NEAR(Camera().worldToViewport({0, 0.5f, 0}).x, 0.22f, 0.001f);
    shown.ShowroomHoldRotateDir = 1;
    match.Run(0.5f);
    stage.RotateShowroom(100);
    // Starting from 180, the held button and the drag of 100 turn opposite ways, giving 194.
    // Losing either one would give 239 or 135.
    EXPECT_NEAR(eng::eulerAngles(stage.Hero()->rotation()).y, 180 + 59 - 45, 0.01f);
}

TEST_F(ShowroomTest, ThePoseDecidesWhetherWeaponsShow) {
    const std::pair<std::string_view, bool> cases[] = {
        {"IdleA", false}, {"stdidlemenu", true}, {"card_03", false}, {"gaddi_idle", true}, {"", true}};
    for (const auto& [pose, armed] : cases) {
        stage.SetShowroomAnimationPose(pose);
        EXPECT_EQ(stage.RightSocket()->active(), armed) << pose;
        // A pose change must not leave a second hero on the turntable.
        EXPECT_EQ(stage.Turntable()->childCount(), 1);
    }
}

TEST_F(ShowroomTest, ATriedOnWingIsNotEquipped) {
    showroom.Previews().PreviewTryOnItem("Cánh", "", "wing02", -1, 0.3f);
    EXPECT_EQ(stage.MountedShowroomWingToken(), "wing02");
    // The yaw of 322 turns the hero away from his usual 180 to show the wing, while the equipped
    // wing stays as it was.
    EXPECT_EQ(stage.ShowroomYaw(), 322);
    EXPECT_FLOAT_EQ(CameraDistance(), 4.35f);
    EXPECT_EQ(EquippedWingMeshId(), "");

    showroom.Previews().ClearFrontPreviewState(true);
    EXPECT_FALSE(stage.HasShowroomWingMounted());
    // The reference tests false once its object is destroyed, so it reveals a needless rebuild by
    // the second clear.
    const eng::Ref<eng::Object> hero = stage.Hero();
    showroom.Previews().ClearFrontPreviewState(true);
    EXPECT_TRUE(hero) << "nothing was shown, so nothing is rebuilt";
}

TEST_F(ShowroomTest, EquippingAWingEndsItsTryOnAndKeepsTheTurn) {
    showroom.Previews().PreviewTryOnItem("Cánh", "", "wing02", -1, 0.3f);
    // The token is trimmed before use. One made of blanks, as further down, therefore takes the
    // wing off.
    stage.ApplyEquippedWingImmediate(" wing01 ");
    EXPECT_EQ(EquippedWingMeshId(), "wing01");
    EXPECT_EQ(stage.MountedShowroomWingToken(), "wing01");
    EXPECT_EQ(stage.ShowroomYaw(), 322);
    EXPECT_FALSE(shown.TryOn.IsFrontPreviewActive);
    stage.ApplyEquippedWingImmediate(" ");
    EXPECT_FALSE(stage.HasShowroomWingMounted());
}

TEST_F(ShowroomTest, InspectionShowsAnotherPlayerUntilTheOwnRowIsChosen) {
    showroom.Stagings().InspectLeaderboardEntry({.PlayerName = "Lan",
                                                 .Occupation = Occupation::Assassin,
                                                 .RankTier = 0,
                                                 .CardIndex = 3,
                                                 .WingMeshId = "wing03"});
    EXPECT_EQ(shown.Inspection.InspectedGender, 1);
    // A rank tier of 0 is raised to 1, the lowest tier the inspection shows here.
    EXPECT_EQ(shown.Inspection.InspectedRankTier, 1);
    EXPECT_EQ(stage.MountedShowroomWingToken(), "wing03");
    showroom.Stagings().InspectLeaderboardEntry({.IsLocalPlayer = true});
    EXPECT_FALSE(shown.Inspection.IsInspectingRemote() || stage.HasShowroomWingMounted());
    EXPECT_EQ(stage.ShowroomYaw(), 180);
}

TEST_F(ShowroomTest, ADraftCardIsShownBareAndLeaksToNoOtherHero) {
    // A wing is equipped beforehand so that its absence during the draft and its return afterwards
    // can both be seen.
    stage.ApplyEquippedWingImmediate("wing01");
    CardCatalog& cards = LumivexDataManager::Instance()->Cards();
    const auto draft =
        std::make_shared<AvatarCardDefinition>(*cards.GetDefaultCardForOccupation(Occupation::Gunner));
    showroom.Stagings().PreviewDraftAvatarCard(draft, 0.3f, true, "");
    EXPECT_FALSE(stage.HasShowroomWingMounted() || stage.RightSocket()->active());
    EXPECT_FLOAT_EQ(CameraDistance(), 2.38f);
    // The catalogue's override is empty again when the preview call returns. If the draft stayed
    // there, a hero built later could pick it up.
    EXPECT_EQ(cards.OverrideDraftAvatarCard, nullptr);
    showroom.Stagings().ClearDraftAvatarCardPreview(true, 0.3f);
    EXPECT_TRUE(stage.HasShowroomWingMounted());
    EXPECT_FLOAT_EQ(CameraDistance(), 5.1f);
}

TEST_F(ShowroomTest, TheHeroStepsDownFromTheThrone) {
    shown.UseRankThroneInShowroom = true;
    shown.ShowroomPoseKey = kPoseSeated;
    stage.RefreshShowroomHero();
    EXPECT_EQ(stage.Turntable()->childCount(), 2);
    EXPECT_FALSE(stage.RightSocket()->active() || eng::findObject("ChibiHeroSkyPlatform"));
    shown.ShowroomPoseKey = kPoseArmedIdle;
    // With true the hero starts from the seat's position at the origin and needs time to reach his
    // standing place, hence the quarter second before the second check.
    stage.RefreshShowroomHero(true);
    EXPECT_EQ(stage.Hero()->localPosition(), eng::kZero);
    match.Run(0.25f);
    EXPECT_EQ(stage.Hero()->localPosition(), glm::vec3(0, -0.76f, 0.72f));

    stage.StepDownFromThroneToHoldWeapon(4);
    // The argument 4 is not taken as a slot index as it stands: the active slot becomes 1.
    EXPECT_EQ(match.State().Loadout->ActiveWeaponSlot, 1);
    EXPECT_TRUE(eng::findObject("ChibiHeroSkyPlatform"));
}

TEST_F(ShowroomTest, ABattleLeavesTheStageAlone) {
    match.Start({.Map = kFlatFloor, .Bots = 0});
    const eng::Ref<eng::Object> hero = stage.Hero();
    const glm::vec3 camera = Camera().object().position();
    // During a battle the chosen card is still recorded, but the hero is neither rebuilt nor shown
    // and the camera keeps its place.
    stage.SelectAvatarCard(2);
    stage.SetShowroomVisible(true);
    showroom.Previews().TogglePcFrontPreview(0.3f, true);
    EXPECT_EQ(match.State().Setup->SelectedAvatarCardIndex, 2);
    ASSERT_TRUE(hero);
    EXPECT_FALSE(hero->activeInHierarchy());
    EXPECT_EQ(Camera().object().position(), camera);
}

TEST_F(ShowroomTest, TheSeasonColoursTheTerrace) {
    // The shelf is looked up afresh on each call because building the terrace replaces the object.
    const auto shelf = [] {
        return eng::findObject("SkyIslandGrassShelf")->get<eng::Renderer>()->material()->mainColor();
    };
    const eng::Color snow = shelf();
    eng::preferences().setInt("lx_cfg_christmas_theme", 0);
    eng::Object& root = *stage.Turntable()->parent();
    // The changed preference shows when the terrace is built again; green then exceeds blue by
    // more than 0.3. Applying the theme afterwards brings back exactly the first colour.
    showroom.Terrace().BuildChibiShowroomPedestal(root);
    EXPECT_EQ(root.childCount(), 2) << "the old terrace is gone";
    EXPECT_GT(shelf().g, shelf().b + 0.3f);
    showroom.Terrace().ApplyChristmasShowroomTheme(true);
    EXPECT_EQ(shelf(), snow);
}

} // namespace
} // namespace lumivex
