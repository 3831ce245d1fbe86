/*
 * Plays character creation, the roster and the hero preview through their widgets, signed in as
 * one account. The tests tap named buttons, then read the texts on screen or the profiles and save
 * slots behind them. Part edits and save slots are kept per class, so a test picks a class first
 * and reads that class's entry. The enter button creates a character, and leaving the lobby leads
 * back to the roster.
 */
#include "avatar/cards/part_pool.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "engine/text.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud_service.h"
#include "progression/cards/diy_profile.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"
#include "tests/support/game_fixture.h"
#include "ui/lobby/lobby_state.h"
#include "ui/palette.h"
#include "ui/screens/char_part_editor.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/shell/showroom_access.h"

#include <gmock/gmock.h>

namespace {

using namespace lumivex;
using testing::HasSubstr;
using testing::StartsWith;

class Characters : public GameTest {
protected:
    void SetUp() override { signIn("alice", true); }
    static LumivexGameSystems& player() { return *LumivexGameSystems::Instance(); }
    static std::string token(AvatarPart part) {
        return player().ClassDiyProfiles[Occupation::Guardian].GetToken(static_cast<int>(part));
    }
    static std::vector<std::string> pool(AvatarPart part) {
        return GetCreationPartPool(Occupation::Guardian, 0, static_cast<int>(part));
    }
    static void leaveLobby() {
        tap("BtnOut");
        tap("ConfirmClassSwitchBtn");
    }
};

TEST_F(Characters, TheAccountsNameIsOfferedUntilOneIsTyped) {
    EXPECT_EQ(text("CharNameInput"), "alice");
    type("CharNameInput", "Tèo");
    for (const char* button :
         {"GenderF", "FormPreset_1", "CharDiyGrp_1", "CharWpn_2", "ZoomBtn", "OccTab_3"}) {
        tap(button);
        EXPECT_EQ(text("CharNameInput"), "Tèo") << button;
    }
    type("CharNameInput", std::string(600, 'a'));
    EXPECT_EQ(text("CharNameInput"), std::string(24, 'a'));
    EXPECT_EQ(LumivexBattleController::Instance()->Setup().SelectedOccupation, Occupation::Chemist);

    std::string& account = LumivexCloudOnlineService::Instance()->State().Username;
    // Separators and outer spaces are dropped, so " Tí;|Tèo  " gives "TíTèo". The long name is cut
    // to the limit and loses its second word with the space before it. Separators alone give an
    // empty field.
    for (const auto& [name, offered] : {std::pair(" Tí;|Tèo  ", "TíTèo"),
                                        {"aaaaaaaaaaaaaaaaaaaaaaa người", "aaaaaaaaaaaaaaaaaaaaaaa"},
                                        {"|;", ""}}) {
        account = name;
        // The name is offered when the screen opens, so it is left and entered again for each
        // case.
        ShowScreen(ScreenState::Login);
        ShowScreen(ScreenState::CharSelect);
        EXPECT_EQ(text("CharNameInput"), offered);
    }
}

TEST_F(Characters, PartsStepThroughTheirPoolsAndAPresetDropsTheEdits) {
    const std::vector<std::string> hair = pool(AvatarPart::Hair), hats = pool(AvatarPart::Helmet);
    ASSERT_GE(hair.size(), 2u);
    ASSERT_FALSE(hats.empty());
    tap("CharDiyGrp_1");
    EXPECT_EQ(text("PartRow_7/L"), "Kiểu Tóc\nDạng 1");
    // The preset's own hair is also the first in the pool, so back wraps to the last entry,
    // forward returns, and one more step shows #2.
    tap("PartRow_7/Prev");
    EXPECT_EQ(token(AvatarPart::Hair), hair.back());
    tap("PartRow_7/Next");
    EXPECT_EQ(text("PartRow_7/L"), "Kiểu Tóc\nDạng 1") << "the preset's own";
    tap("PartRow_7/Next");
    EXPECT_EQ(text("PartRow_7/L"), eng::format("Kiểu Tóc\nTóc #2/{0}", hair.size()));
    // The preset has no hat, so the bare head is a stop of its own between the last hat and the
    // first.
    tap("PartRow_8/Next");
    EXPECT_EQ(token(AvatarPart::Helmet), hats.front());
    tap("PartRow_8/Prev");
    EXPECT_EQ(text("PartRow_8/L"), "Mũ / Nón\nDạng 1") << "the preset has no hat";
    tap("PartRow_8/Prev");
    EXPECT_EQ(token(AvatarPart::Helmet), hats.back());
    tap("CharDiyGrp_2");
    for (int i = 0; i < 2; ++i) tap("PartRow_12/Prev");
    EXPECT_EQ(text("PartRow_12/L"), "Găng Tay\nKhông đeo");
    tap("CharDiyGrp_1");

    tap("PartRow_7");
    // Channels count from zero on the buttons and from one in the fields, so channel 1 writes C2.
    tap("CharColorCh_1");
    tap("CharSw_5");
    EXPECT_EQ(player().ClassDiyProfiles[Occupation::Guardian].Parts.at(7).C2, V531PcAvatarPaletteColors[5]);
    // Opening the group selects its first part, the skin. It has its own palette, and the tap on
    // channel 2 still ends in C1.
    tap("CharDiyGrp_0");
    tap("CharColorCh_2");
    tap("CharSw_8");
    EXPECT_EQ(player().ClassDiyProfiles[Occupation::Guardian].Parts.at(1).C1, V539PcSkinTonePaletteColors[8])
        << "skin has one channel";
    tap("PartRow_2/Next");
    EXPECT_EQ(text("ZoomBtn"), "Toàn Thân");
    picture("create_face");

    tap("FormPreset_1");
    EXPECT_EQ(toast(), "Đã chọn Hộ Vệ — Dạng Gốc 2/3!");
    EXPECT_FALSE(player().ClassDiyProfiles[Occupation::Guardian].HasAnyOverride());
    // The empty piece between the bars isn't counted, so "a||b" gives 2. A token that isn't
    // recognised is shown by its first 12 characters.
    EXPECT_EQ(FriendlyDiyPartLabel(AvatarPart::UpperTrinket, "a||b", Occupation::Guardian, 0),
              "Đang đeo 2 PK");
    EXPECT_EQ(FriendlyDiyPartLabel(AvatarPart::Hair, "abcdefghijklm", Occupation::Guardian, 0),
              "abcdefghijkl");
}

TEST_F(Characters, TheFirstColorTappedForTheEyesIsTheirIris) {
    // The chemist's mask has no eyes.
    for (const Occupation occ : {Occupation::Guardian, Occupation::Chemist}) {
        tap(eng::format("OccTab_{0}", NumberOf(occ)));
        tap("CharDiyGrp_0");
        tap("PartRow_2");
        // No channel is tapped first: with the eyes selected, the color goes to C3 and C1 keeps
        // another value. The token must be stored with it, though the shape wasn't stepped.
        tap("CharSw_5");
        const DiyPartChannelConfig& eyes = player().ClassDiyProfiles[occ].Parts.at(2);
        EXPECT_NE(eyes.Token, "");
        EXPECT_EQ(eyes.C3, V531PcAvatarPaletteColors[5]);
        EXPECT_NE(eyes.C1, eyes.C3);
    }
}

TEST_F(Characters, SteppingForthAndBackLeavesTheHeroAsHeWas) {
    // The chemist's mask hides his hair and his face.
    for (const Occupation occ : {Occupation::Guardian, Occupation::Chemist}) {
        tap(eng::format("OccTab_{0}", NumberOf(occ)));
        for (int group = 0; group < 3; ++group) {
            tap(eng::format("CharDiyGrp_{0}", group));
            for (int part = 1; part <= 18; ++part) {
                const std::string row = eng::format("PartRow_{0}", part);
                if (!shown(row)) continue;
                // One step out and back in each direction. Arriving at the preset's part again
                // must remove the override, not store the same part as an edit.
                for (const char* button : {"/Next", "/Prev", "/Prev", "/Next"}) tap(row + button);
                EXPECT_FALSE(player().ClassDiyProfiles[occ].HasAnyOverride()) << row;
            }
        }
    }
}

TEST_F(Characters, OnlyTheFirstCharacterIsOfferedTheTutorial) {
    // A name of spaces counts as none, and the hero is called ChienBinhVN instead.
    type("CharNameInput", "   ");
    // Holding the save keeps the form submitted while another class is tapped. That tap must have
    // no effect, so the Guardian is created.
    service.Hold("/api/online/profile/save");
    tap("EnterLobbyBtn");
    tap("OccTab_2");
    service.Release("/api/online/profile/save");
    ASSERT_TRUE(toastSays("Đã tạo & lưu nhân vật ChienBinhVN (Hộ Vệ) lên máy chủ Online!"));
    EXPECT_EQ(player().SavedClassSlots[Occupation::Guardian].Level, 30);
    pictures("novice_choice");
    tap("GoVeteran");
    EXPECT_THAT(text("HdrRank"), StartsWith("Hộ Vệ")) << "the form is locked while it is submitted";

    tap("NavTab_3");
    leaveLobby();
    tap("CreateNew_1");
    // The save fails on the service, yet the lobby opens and the toast reports it. As this isn't
    // the first character, no tutorial choice comes in between.
    service.Disturb("/api/online/profile/save", local_service::Disturbance{.status = 500});
    tap("EnterLobbyBtn");
    ASSERT_TRUE(toastSays("alice (Pháo Thủ) nhưng chưa lưu được"));
    EXPECT_EQ(screen(), ScreenState::Lobby);
    EXPECT_EQ(ui().Lobby().Tab, LobbyTab::Arena);
}

TEST_F(Characters, TheNoviceRouteStartsTheTutorial) {
    tap("EnterLobbyBtn");
    ASSERT_TRUE(runUntil([] { return shown("GoNovice"); }));
    tap("GoNovice");
    EXPECT_EQ(screen(), ScreenState::Battle);
    EXPECT_TRUE(LumivexBattleController::Instance()->State().Match->InBattle);
}

TEST_F(Characters, TheHeroPlayedLastIsChosenAfterARestart) {
    createCharacter("Tèo");
    leaveLobby();
    tap("CreateNew_2");
    type("CharNameInput", "Tí");
    tap("EnterLobbyBtn");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Lobby; }));
    restart();
    signIn("alice", false);
    EXPECT_TRUE(showsText("VÀO GAME VỚI TÍ"));
}

TEST_F(Characters, LookingAtAnEmptyClassKeepsWhatWasDeliveredToIt) {
    createCharacter("Tèo");
    WeaponList& weapons = player().Profiles().PeekCharacterProfile(Occupation::Gunner).Weapons;
    // The class has no character yet, but its profile already holds weapons. The copy gets an id
    // of its own by which it can be found again.
    const WeaponRef gift = CloneWeaponInstance(weapons.front().get());
    gift->InstanceId = "gift";
    weapons.push_back(gift);
    leaveLobby();
    tap("CreateNew_1");
    // The edit is dropped by changing class. That reset concerns the look; the weapons in the
    // profile must stay.
    tap("PartRow_2/Next");
    tap("OccTab_2");
    tap("OccTab_1");
    EXPECT_FALSE(player().ClassDiyProfiles[Occupation::Gunner].HasAnyOverride());
    const auto isGift = [](const WeaponRef& weapon) { return weapon->InstanceId == "gift"; };
    EXPECT_TRUE(
        std::ranges::any_of(player().Profiles().PeekCharacterProfile(Occupation::Gunner).Weapons, isGift));
}

TEST_F(Characters, TheRosterSwitchesAndDeletes) {
    createCharacter("Tèo", Occupation::Gunner);
    leaveLobby();
    tap("CreateNew_3");
    tap("GenderF");
    createCharacter("Lan", Occupation::Chemist);
    leaveLobby();
    EXPECT_EQ(text("SelSlot_3"), "✓ ĐANG CHỌN") << "the class played last";
    EXPECT_THAT(text("RoleSlotCard_3/RoleName"), StartsWith("[BÁC HỌC ĐIÊN] Lan  •  Lv.30 (Nữ • "));
    pictures("roster");
    tap("RoleSlotCard_1");
    EXPECT_EQ(text("EnterExistingRoleBtn"), "VÀO GAME VỚI TÈO (PHÁO THỦ)");
    tap("RolePrevWpn_1");
    EXPECT_EQ(LumivexBattleController::Instance()->State().Loadout->ActiveWeaponSlot, 1);

    tap("DelSlot_1");
    EXPECT_THAT(text("DelMsg"), HasSubstr("[Tèo] (Pháo Thủ)"));
    picture("roster_delete");
    tap("CancelDelBtn");
    EXPECT_TRUE(player().SavedClassSlots[Occupation::Gunner].Created);
    tap("DelSlot_1");
    tap("ConfirmDelBtn");
    EXPECT_FALSE(player().SavedClassSlots[Occupation::Gunner].Created);
    // The deleted class was the selected one, so its creation form opens. Back in the roster, the
    // remaining hero is the one that enters.
    EXPECT_EQ(text("CharHdr"), "TẠO MỚI: PHÁO THỦ");
    tap("BackRosterBtn");
    tap("EnterExistingRoleBtn");
    EXPECT_EQ(text("HdrName"), "Lan");
}

TEST_F(Characters, TheHeroTurnsByDragAndWhileAButtonIsHeld) {
    const ShowroomAccess showroom = *FindShowroom();
    drag("CharDragStage", {60, 0});
    EXPECT_NE(showroom.Stage.ShowroomYaw(), Showroom::kCenteredFacingYaw);
    tap("CharFrontPreviewBtn");
    EXPECT_EQ(text("CharFrontPreviewBtn"), "Đang Xem Trang Phục");
    EXPECT_EQ(showroom.Shown.ShowroomPoseKey, kPoseUnarmedIdle);

    // The direction is held as long as the finger is down: -1 for the right button, 0 after
    // release.
    const glm::vec2 finger = press("CharRotRight");
    EXPECT_EQ(showroom.Shown.ShowroomHoldRotateDir, -1);
    release(finger);
    EXPECT_EQ(showroom.Shown.ShowroomHoldRotateDir, 0);
    tap("CharResetViewBtn");
    EXPECT_EQ(showroom.Stage.ShowroomYaw(), Showroom::kCenteredFacingYaw);
    EXPECT_EQ(showroom.Shown.ShowroomPoseKey, kPoseArmedIdle);

    // Another finger may end the screen meanwhile.
    const glm::vec2 held = press("CharRotLeft");
    // No release reaches the button here, so the change of screen itself must stop the turning.
    // The simulated finger is still down and is lifted at the end.
    ShowScreen(ScreenState::Login);
    run(0.05f);
    EXPECT_EQ(showroom.Shown.ShowroomHoldRotateDir, 0);
    release(held);
}

// The first picture is taken before the Christmas theme is switched off, the others after it.
TEST_F(Characters, Pictures) {
    pictures("create_winter");
    ui().Season().ApplyChristmasThemeState(false);
    tap("OccTab_2");
    tap("GenderF");
    tap("CharDiyGrp_1");
    pictures("create_summer");
    tap("EnterLobbyBtn");
    ASSERT_TRUE(runUntil([] { return shown("GoVeteran"); }));
    pictures("novice_choice_summer");
    tap("GoVeteran");
    leaveLobby();
    pictures("roster_summer");
}

} // namespace
