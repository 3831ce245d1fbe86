/*
 * Drives the settings screen by taps and drags and checks what LumivexSettings holds afterwards.
 * One table, kChoices, pairs each widget with the condition it must bring about. That table runs
 * in this process with a reload after each step, and also in a second client that is killed before
 * a third one, started on the same data folder, is asked which conditions fail. The remaining
 * tests cover scrolling over a slider, signing out, reporting a player, the editor for the battle
 * controls, and the pictures of each page.
 */
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "devhooks/social_hooks.h"
#include "engine/store.h"
#include "engine/text.h"
#include "engine/ui_widgets.h"
#include "settings/saved_accounts.h"
#include "tests/app/hud_fixture.h"
#include "tests/support/second_client.h"
#include "ui/features.h"
#include "ui/hud/control_registry.h"
#include "ui/routes/hud.h"
#include "ui/routes/settings.h"
#include "ui/shell/screen_switch.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {
namespace {

class SettingsScreen : public HudTest {
protected:
    static LumivexSettings& settings() { return LumivexSettings::Instance(); }
    // Takes the midpoint of two opposite corners and converts it through the canvas camera, so the
    // result can be compared with touch positions on screen.
    static glm::vec2 centerOfControl(std::string_view key) {
        const auto corners = FindHudControl(key)->Rect->worldCorners();
        return eng::worldToScreen((corners[0] + corners[2]) / 2.0f, ui().Root().Canvas()->camera());
    }
};

using S = const LumivexSettings&;
/// A button to tap or a slider's handle to drag to its left end, and what is then set.
const struct Choice {
    int Page;
    std::string_view Widget;
    // Takes the settings as an argument instead of reading the singleton, so the same condition
    // can test both the live object and one freshly loaded from storage.
    bool (*Holds)(S);

    // Selects the page first, so the table's rows need no particular order. The name then decides
    // the gesture: a widget ending in "Handle" is dragged 500 to the left, which must stop at the
    // slider's lowest value, and other widgets are tapped.
    void Make() const {
        ScreenDriver::tap(eng::format("SettingsNav_{0}", Page));
        if (Widget.ends_with("Handle"))
            ScreenDriver::drag(Widget, {-500, 0});
        else
            ScreenDriver::tap(Widget);
    }
} kChoices[] = {
    {0, "HudLayoutCard_1", [](S s) { return s.HudLayoutPreset == 1 && s.GetHudControl("fire").OffsetY > 0; }},
    {1, "RowAimAssist/Opt_1", [](S s) { return !s.AimAssist; }},
    {1, "RowAutoFire/Opt_0", [](S s) { return s.AutoFire; }},
    {1, "RowSniperHold/Opt_1", [](S s) { return !s.SniperHoldToScopeReleaseToFire; }},
    {1, "RowFixedMove/Opt_1", [](S s) { return s.JoystickFloating; }},
    {1, "RowFixedAim/Opt_1", [](S s) { return !s.FixedAimScopeButton; }},
    {1, "RowRotFire/Opt_1", [](S s) { return !s.RotateWhileFiring; }},
    {1, "RowVibrate/Opt_1", [](S s) { return !s.VibrationEnabled; }},
    {1, "RowAutoSwitchWpn/Opt_2", [](S s) { return s.AutoWeaponSwitchMode == 2; }},
    {1, "StyleCard_0", [](S s) { return s.WeaponSwitcherStyle == 0; }},
    {1, "RowGyroMode/Opt_1", [](S s) { return s.GyroMode == 1; }},
    {1, "RowGyroInvH/Opt_1", [](S s) { return s.GyroInvertHorizontal; }},
    {1, "RowGyroInvV/Opt_1", [](S s) { return s.GyroInvertVertical; }},
    {3, "RowFpsCap/Opt_1", [](S s) { return s.TargetFps == 60; }},
    {3, "RowAutoAdaptFps/Opt_1", [](S s) { return !s.AutoAdaptiveFps; }},
    {3, "RowShowFps/Opt_1", [](S s) { return !s.ShowFpsCounter; }},
    {3, "Gfx_0", [](S s) { return s.GraphicsQuality == 0; }},
    {4, "RowRememberLogin/Opt_1", [](S s) { return !s.RememberLoginAccount; }},
    {1, "RowGyroVert/Handle", [](S s) { return s.GyroVerticalSens == 0.01f; }},
    {1, "RowGyroHoriz/Handle", [](S s) { return s.GyroHorizontalSens == 0.01f; }},
    {2, "RowSensLook/Handle", [](S s) { return s.LookSensitivity == 0.02f; }},
    {2, "RowSensFire/Handle", [](S s) { return s.FiringSensitivity == 0.02f; }},
    {2, "RowSensAds/Handle", [](S s) { return s.AdsSensitivity == 0.02f; }},
    {3, "RowBgmVol/Handle", [](S s) { return s.BgmVolume == 0; }},
    {3, "RowSfxVol/Handle", [](S s) { return s.SfxVolume == 0; }},
};

using Arguments = const std::vector<std::string>&;
std::string MakeEveryChoice(Arguments) {
    OpenSettingsModal();
    for (const Choice& choice : kChoices) choice.Make();
    // The caller kills this process as soon as the call returns, so the stored preferences have to
    // be finished before the reply goes out.
    eng::preferences().wait();
    return "";
}
// Returns the widgets whose condition fails, separated by spaces. An empty reply therefore means
// success, and a failed comparison prints the culprits by name.
std::string ChoicesThatDoNotHold(Arguments) {
    std::string widgets;
    for (const Choice& choice : kChoices) {
        if (!choice.Holds(LumivexSettings::Instance())) widgets.append(choice.Widget).append(" ");
    }
    return widgets;
}
// The initializer registers both functions during static initialization, before a test runs. The
// strings must match those passed to call() below. The constant's value is never read, hence
// maybe_unused.
[[maybe_unused]] const bool kOffered = SecondClient::offer("makeEveryChoice", MakeEveryChoice) &&
                                       SecondClient::offer("choicesThatDoNotHold", ChoicesThatDoNotHold);

TEST(StoredSettings, AreThereInTheNextProcess) {
    const local_service::Service service;
    const TempFolder data;
    {
        // The inner scope ends the first client before another one opens the same folder.
        SecondClient game(service.Url(), data.path());
        game.call("makeEveryChoice", {});
        game.kill();
    }
    EXPECT_EQ(SecondClient(service.Url(), data.path()).call("choicesThatDoNotHold", {}), "");
}

TEST_F(SettingsScreen, EveryChoiceIsStoredAtOnce) {
    // A second object, apart from the singleton. Load() fills it from storage, so a condition that
    // holds here was written out and not only set in memory.
    LumivexSettings stored;
    // The Gfx_0 row expects quality 0, so the start must be another value, or the check that its
    // condition does not hold yet would fail.
    settings().GraphicsQuality = 2;
    OpenSettingsModal();
    for (const Choice& choice : kChoices) {
        // A condition that held before the gesture would prove nothing, so each one must be false
        // first.
        EXPECT_FALSE(choice.Holds(settings())) << choice.Widget;
        choice.Make();
        stored.Load();
        EXPECT_TRUE(choice.Holds(stored)) << choice.Widget;
    }

    // The table ended on page 3 and left this slider at 0.02. Dragging it to the right end stores
    // 2 and shows "100".
    tap("SettingsNav_2");
    const eng::Ref<eng::Object> row = find("RowSensLook");
    drag("RowSensLook/Handle", {500, 0});
    EXPECT_EQ(find("RowSensLook"), row) << "a slider must not rebuild the page";
    EXPECT_EQ(text("RowSensLook/ValTxt"), "100");
    stored.Load();
    EXPECT_FLOAT_EQ(stored.LookSensitivity, 2);

    tap("ResetCfg");
    EXPECT_EQ(text("RowSensLook/ValTxt"), "70");
    // Puts back what the table's RowRememberLogin row switched off.
    settings().RememberLoginAccount = true;
}

TEST_F(SettingsScreen, AScrollThatBeginsOnASliderChangesNothing) {
    OpenSettingsModal(1);
    settings().GyroVerticalSens = 0.5f;
    const auto list = find("RowGyroVert")->getInParents<eng::ScrollView>();
    // Starts at one end of the list, so the gesture has room to raise the position.
    list->setPosition(0);
    const float before = list->position();
    const glm::vec2 handle = press("RowGyroVert/Handle");
    // Eight moves of 1 sideways and 10 along y end at (8, -80). The gesture is mainly vertical, so
    // the list must take it and the slider must keep 0.5, although the finger went down on its
    // handle.
    for (int step = 1; step <= 8; ++step)
        touch(0, eng::TouchPhase::Moved, handle + glm::vec2(step, -10 * step));
    release(handle + glm::vec2(8, -80));
    EXPECT_GT(list->position(), before + 0.05f);
    EXPECT_EQ(settings().GyroVerticalSens, 0.5f);
}

TEST_F(SettingsScreen, SignsOutAndForgetsSavedAccounts) {
    enterLobby();
    tap("BtnCfg");
    tap("SettingsNav_4");
    EXPECT_TRUE(showsText("alice</color>   •   TK đã lưu trên máy: 1"));
    tap("LogoutOrClearAccBtn");
    ASSERT_EQ(screen(), ScreenState::Login);
    run(0.1f);

    // Page 7 lies beyond the pages 0 to 4, yet the account card must appear. Signed out, the page
    // offers no change of character.
    OpenSettingsModal(7);
    EXPECT_FALSE(shown("BtnSwitchCharFromCfg"));
    tapText("Xóa TK đã lưu");
    EXPECT_TRUE(LoadSavedAccounts().empty());
    EXPECT_TRUE(shown("AccInfoCard"));
}

TEST_F(SettingsScreen, ReportsAPlayerAndLeavesAPausedMatch) {
    enterLobby();
    startMatch({.Bots = 5});
    battle().SetPaused(true);
    OpenMatchReportAndVoteKickModal();
    // The reason picked for the report must also become the reason of the vote, which is read back
    // from the battle once the overlay has closed.
    tap("RowRepReason/Opt_2");
    tap("BtnReportHack");
    EXPECT_TRUE(showsText("ĐÃ TỐ CÁO ✓"));
    picture("settings_moderation_16x9");
    picture("settings_moderation_4x3", 1024, 768);
    tap("BtnStartVoteKick");
    EXPECT_FALSE(shown("V532SettingsOverlay"));
    EXPECT_EQ(battle().Modes().Votes().Status().VoteKickReason, "Xuyên Tường");

    OpenSettingsModal();
    tap("LeaveBattleFromCfgBtn");
    EXPECT_EQ(screen(), ScreenState::Lobby);
    EXPECT_FALSE(state().Match->InBattle);
}

TEST_F(SettingsScreen, AMovedControlStandsThereInTheNextMatchAndWorks) {
    enterLobby();
    tap("BtnCfg");
    tap("OpenHudCustomizerBtn");
    EXPECT_FALSE(ui().Screens().Panel(ScreenState::Lobby)->active());
    picture("hud_customizer_16x9");
    picture("hud_customizer_4x3", 1024, 768);

    // This control is fixed: the drag only brings a notice, and its layout stays the default one.
    drag("Drag_ads", {-80, 0});
    EXPECT_TRUE(toastSays("Nút Ngắm đang CỐ ĐỊNH"));
    EXPECT_EQ(settings().GetHudControl("ads"), HudControlLayout{});
    drag("Drag_leftfire", {-900, 0});
    // A drag far past the left edge stops with the centre 16 canvas units from it, converted here
    // to screen pixels by the canvas scale.
    EXPECT_NEAR(centerOf("Drag_leftfire").x, 16 * ui().Root().Canvas()->scale(), 1);
    drag("Drag_fire", {-520, 90});
    // Size goes up twice and down once, opacity down twice and up once. The net result is one step
    // each, found after the reload as scale 1.08 and an alpha below 1.
    tap("SzP");
    for (const char* button : {"SzP", "SzM", "AlM", "AlM", "AlP"}) tap(button);
    const glm::vec2 placed = centerOf("Drag_fire");
    // Stepping back from fire reaches entry 32 of 32, so the list wraps around. The size change
    // made there is undone by HudResetOne, which is why "joy" must still have the default layout
    // after loading.
    tap("PrevKey");
    EXPECT_TRUE(showsText("[32/32] Cần Di Chuyển"));
    tap("SzP");
    tap("HudResetOne");
    const glm::vec2 dock = centerOf("HudEditFloatingDock");
    drag("HudEditFloatingDock", {0, 120});
    EXPECT_NEAR(centerOf("HudEditFloatingDock").y - dock.y, 120, 21);
    tap("BtnToggleCollapseDock");
    EXPECT_FALSE(shown("HudSave"));
    // Saving has to work while the dock is collapsed and its own save button is hidden.
    tap("BtnQuickSaveTop");
    EXPECT_TRUE(ui().Screens().Panel(ScreenState::Lobby)->active());

    // Clears the layouts in memory before loading, so the values checked next can only come from
    // storage.
    settings().ResetHudControls();
    settings().Load();
    EXPECT_FLOAT_EQ(settings().GetHudControl("fire").Scale, 1.08f);
    EXPECT_LT(settings().GetHudControl("fire").Alpha, 1);
    EXPECT_EQ(settings().GetHudControl("joy"), HudControlLayout{});
    OpenSettingsModal(0);
    tap("HudLayoutCard_1");
    tap("HudLayoutCard_0");
    EXPECT_EQ(settings().GetHudControl("fire"), HudControlLayout{});
    tap("OpenHudCustomizerBtn");
    tap("BtnQuickSaveTop");
    startMatch({});
    // The match must draw the control within one pixel of where the editor showed it. The touch at
    // the same point then proves that the area that reacts has moved along with the picture.
    EXPECT_LT(glm::distance(centerOfControl("fire"), placed), 1);
    touch(0, eng::TouchPhase::Began, placed);
    EXPECT_TRUE(battle().Input().FireHeld);
    touch(0, eng::TouchPhase::Ended, placed);

    // Opening the settings over an active editor must close the editor and bring the battle panel
    // back.
    DebugOpenHudCustomizerForVerification(ui());
    OpenSettingsModal();
    EXPECT_FALSE(DebugHudCustomizerActive(ui()));
    EXPECT_TRUE(ui().Screens().Panel(ScreenState::Battle)->active());
}

TEST_F(SettingsScreen, Pictures) {
    for (int page = 0; page < 5; ++page) {
        OpenSettingsModal(page);
        picture(eng::format("settings_{0}_16x9", page));
        picture(eng::format("settings_{0}_4x3", page), 1024, 768);
    }
    // Page 1 is longer than its view, so it is pictured again scrolled to its end.
    OpenSettingsModal(1);
    find("RowGyroHoriz")->getInParents<eng::ScrollView>()->setPosition(0);
    picture("settings_1_end_16x9");
    picture("settings_1_end_4x3", 1024, 768);
    ui().Features().Settings.Account().OpenServerPickerModal();
    picture("server_picker_16x9");
    picture("server_picker_4x3", 1024, 768);
}

} // namespace
} // namespace lumivex
