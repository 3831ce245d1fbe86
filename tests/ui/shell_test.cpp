/*
 * Drives the frame around the screens: switching, toasts, dialogs, the safe area, frame rate
 * watching, the result popup and the loading overlay. Most tests call start(), act through the
 * same functions as the game and then read the state of the interface. Time passes through run()
 * or direct steps, so timers can be checked to a fraction of a second. Some tests change shared
 * settings or the sign-in, which decide what the following calls do. The last test goes through
 * the screens in three screen shapes.
 */
#include "tests/support/ui.h"

#include "audio/sound_synthesizer.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "net/cloud/live_room.h"
#include "settings/player_settings.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/palette.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/frame_rate_watch.h"
#include "ui/shell/loading_overlay.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/result_popup.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/toast_stack.h"
#include "ui/widgets/widget_factory.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using namespace lumivex;
using testing::ElementsAre;

struct Shell : UiTest {
    std::string upper() const {
        return ui->Toasts().Upper().Visible() ? ui->Toasts().Upper().Message->text() : "";
    }
    std::string lower() const {
        return ui->Toasts().Lower().Visible() ? ui->Toasts().Lower().Message->text() : "";
    }
    /// The screens whose panels are seen.
    std::string panels() const {
        // One digit for each visible panel, so "2" means the lobby and nothing else, and two
        // panels at once would show as two digits.
        std::string seen;
        for (int i = 0; i < 4; ++i) {
            if (ui->Screens().Panel(static_cast<ScreenState>(i))->activeInHierarchy())
                seen += std::to_string(i);
        }
        return seen;
    }
    static std::string music() { return MobileSoundSynthesizer::Instance()->CurrentBgmKey(); }
};

TEST_F(Shell, IsBuiltOnceFromBackToFront) {
    runFrame();
    // A repeated call must add nothing; the exact list of children below would show any duplicate.
    ui->InitializeUiSystem();
    std::vector<std::string> names;
    for (const auto& child : ui->Root().CanvasObject()->children()) names.push_back(child->name());
    // Children are listed in drawing order, so loading covers the screens, and toasts and snow lie
    // above that.
    EXPECT_THAT(names, ElementsAre("LoginFullBleedBackdrop", "SafeAreaRoot", "BattleFullBleedFxRoot",
                                   "LoadingOverlay", "CompactToastStack", "ChristmasSnowOverlay"));
    EXPECT_EQ(ui->Root().SafeAreaRect()->object().childCount(), 4);
    EXPECT_EQ(panels(), "0");
    // A second interface destroys its own object.
    const Ref<Object> second = Object::create("second");
    second->add<MobileUIManager>();
    // The reference turns false when its object is destroyed, and the first interface stays the
    // instance.
    EXPECT_FALSE(second);
    EXPECT_EQ(MobileUIManager::Instance(), ui.get());
}

TEST_F(Shell, ShowsOneScreenAtATimeAndOnlyLoginWithoutASignIn) {
    start();
    ShowScreen(ScreenState::Battle);
    EXPECT_EQ(panels(), "3");
    EXPECT_TRUE(ui->Root().BattleFullBleedFx()->object().active());
    ShowScreen(ScreenState::Lobby);
    EXPECT_EQ(panels(), "2");
    EXPECT_EQ(music(), "bgm_lobby");
    EXPECT_TRUE(ChibiDynamicBackdropController::Instance()->IsBackdropActive());
    EXPECT_FALSE(ui->Root().LoginFullBleedBg()->active());
    cloud->State().IsOnlineAuthenticated = false;
    ShowScreen(ScreenState::CharSelect);
    // Without a sign-in a request for another screen ends at the login, with a toast that says
    // why.
    EXPECT_EQ(panels(), "0");
    EXPECT_EQ(upper(), "Vui lòng đăng nhập tài khoản Online để vào game!");
    EXPECT_EQ(music(), "bgm_login");
    // Outside play mode the sign-in isn't asked for, so the same request now succeeds. Play mode
    // is restored at the end of the test.
    setPlaying(false);
    ShowScreen(ScreenState::CharSelect);
    EXPECT_EQ(panels(), "1");
    setPlaying(true);
}

TEST_F(Shell, ToastsStackInTwoLanes) {
    start();
    // Spaces at both ends are cut off, and a text with nothing left shows no toast.
    ShowToast("   ");
    EXPECT_EQ(upper(), "");
    ShowToast("  Mua thành công!  ");
    EXPECT_EQ(upper(), "Mua thành công!");
    run(0.5f);
    ShowToast("Không đủ vàng");
    EXPECT_EQ(upper(), "Không đủ vàng");
    EXPECT_EQ(lower(), "Mua thành công!");
    // A toast lives 1.95 s. The first one has used up 0.5 s and takes its remaining 1.45 s along
    // to the lower lane.
    EXPECT_NEAR(ui->Toasts().Lower().Timer, 1.45f, 1e-4f);
    // The lower toast runs out after 1.45 s, while the upper one still has 0.45 s.
    run(1.5f);
    EXPECT_EQ(lower(), "");
    EXPECT_EQ(upper(), "Không đủ vàng");
    run(0.4f);
    // It has 0.05 s left, too little to be kept below.
    ShowToast("Khác");
    EXPECT_EQ(upper(), "Khác");
    EXPECT_EQ(lower(), "");
    run(2);
    EXPECT_EQ(upper(), "");
}

TEST_F(Shell, AToastOutlastsAStalledFrame) {
    start();
    ShowToast("Có bản vá");
    // The step is far longer than a toast's life, so the time that counts for one step must be
    // limited.
    ui->Toasts().Step(5);
    EXPECT_EQ(upper(), "Có bản vá");
}

TEST_F(Shell, ToastsWithTheSamePrefixRefreshEachOther) {
    start();
    // Characters count, not bytes: the first 14 are the same.
    ShowToast("Đã nhận được 1… 10 vàng");
    run(0.5f);
    ShowToast("Đã nhận được 1… 25 vàng");
    EXPECT_EQ(upper(), "Đã nhận được 1… 25 vàng");
    EXPECT_EQ(lower(), "");
    // A refresh replaces the text and starts the time again at the full 1.95 s, without moving the
    // old text to the lower lane.
    EXPECT_NEAR(ui->Toasts().Upper().Timer, 1.95f, 1e-4f);
    ShowToast("Đã nhận được hai vàng");
    EXPECT_EQ(lower(), "Đã nhận được 1… 25 vàng");
    // The match is now in the lower lane, so the text changes there and the upper toast stays
    // where it is.
    ShowToast("Đã nhận được 1… 99 vàng");
    EXPECT_EQ(lower(), "Đã nhận được 1… 99 vàng");
    EXPECT_EQ(upper(), "Đã nhận được hai vàng");
}

TEST_F(Shell, ToastsKeepClearOfTheBattlesBanners) {
    start();
    bool banner = false, kill = false;
    ui->Toasts().TopBannerShown = [&] { return banner; };
    ui->Toasts().KillBannerShown = [&] { return kill; };
    // The stack is placed when a toast is shown, so each reading shows one first. The text is the
    // same every time and merely refreshes the toast.
    const auto height = [&] {
        ShowToast("Nhặt đạn");
        return ui->Toasts().Stack()->anchoredPosition().y;
    };
    banner = true;
    // Outside a battle the banner makes no difference. In battle the offset is -118 without
    // banners, -156 below the top banner and -162 when the kill banner shows as well.
    EXPECT_EQ(height(), -66);
    ShowScreen(ScreenState::Battle);
    EXPECT_EQ(height(), -156);
    kill = true;
    EXPECT_EQ(height(), -162);
    banner = kill = false;
    EXPECT_EQ(height(), -118);
}

TEST_F(Shell, ToastsLeaveTheTitleOfADialogVisible) {
    start();
    for (const float top : {0.94f, 0.76f}) {
        for (const bool frosted : {false, true}) {
            const Anchors box = Anchors::Spans({0.2f, 0.8f}, {0.1f, top});
            if (frosted)
                ui->Modals().CreateFrostedMovementModalShell("Cài Đặt", box);
            else
                ui->Modals().CreateModalShell("Bạn Bè", box);
            ShowToast("Đã lưu");
            // From the lower edge of the title to the upper edge of the stack. It must be
            // positive, or the toast would cover the title, and below 20, so the toast stays close
            // to it for both kinds of dialog and both box heights.
            const float gap =
                ui->Modals().Title()->worldCorners()[0].y - ui->Toasts().Stack()->worldCorners()[1].y;
            EXPECT_GT(gap, 0) << top << frosted;
            EXPECT_LT(gap, 20) << top << frosted;
        }
    }
    CloseActiveModal();
    ShowToast("Đã đóng");
    // With the dialog gone the next toast returns to its usual place.
    EXPECT_EQ(ui->Toasts().Stack()->anchoredPosition().y, -66);
}

TEST_F(Shell, OneDialogAtATimeAndItsButtonMayReplaceIt) {
    start();
    const Ref<Object> first =
        ui->Modals().CreateModalShell("MỘT", Anchors::Spans({0.2f, 0.8f}, {0.2f, 0.8f}));
    const Ref<Object> backdrop = ui->Modals().Active();
    const Ref<Button> next = CreateImage("Next", first, ColGold)->object().add<Button>();
    next->object().get<Rectangle>()->stretch();
    // The click destroys the dialog that holds this very button, so the replacement has to cope
    // with its caller vanishing during the call.
    next->clicked.add([&] {
        ui->Modals().CreateFrostedMovementModalShell("HAI", Anchors::Spans({0.2f, 0.8f}, {0.2f, 0.8f}));
    });
    runFrame();
    tap(next->object());
    // Box and backdrop both have to go; a leftover backdrop would lie under the new dialog.
    EXPECT_FALSE(first);
    EXPECT_FALSE(backdrop);
    ASSERT_TRUE(ui->Modals().Active());
    // Touches beside the box stay with the dialog, the cross closes it.
    const Ref<Object> second = ui->Modals().Active();
    tap(glm::vec2(8, 8));
    EXPECT_TRUE(second);
    tap(*second->findInSubtree("Close"));
    EXPECT_FALSE(ui->Modals().Active());
}

TEST_F(Shell, ADialogIsNotifiedOnceThatItWasClosed) {
    start();
    std::vector<std::string> closed;
    // Makes a callback that keeps its own copy of the name and adds it to the list, so the list
    // shows both order and number of the calls.
    const auto note = [&](const char* name) { return [&closed, name] { closed.emplace_back(name); }; };
    ui->Modals().CreateModalShell("MỘT", Anchors::Spans({0.2f, 0.8f}, {0.2f, 0.8f}), note("replaced"));
    const Ref<Object> overlay = CreateFullscreenPanel("Overlay", &ui->Root().SafeAreaRect()->object());
    ui->Modals().Adopt(*overlay, note("adopted"));
    // Taking over the overlay closes the first dialog, and its callback has already run by now.
    EXPECT_THAT(closed, ElementsAre("replaced"));
    EXPECT_EQ(ui->Modals().Active(), overlay);
    ShowScreen(ScreenState::Lobby);
    // Whichever of these two calls closes the overlay, its callback may run only once.
    CloseActiveModal();
    EXPECT_FALSE(overlay);
    EXPECT_THAT(closed, ElementsAre("replaced", "adopted"));
}

TEST_F(Shell, ADialogRefusesRangesWrittenAsCorners) {
    start();
    // These are the ranges 0.25 to 0.75 and 0.27 to 0.73 written one after the other. Read as
    // corners they put the lower edge at 0.75 and the upper at 0.73, a box of negative height,
    // which is refused instead of being built.
    EXPECT_THROW(ui->Modals().CreateModalShell("MỘT", {0.25f, 0.75f, 0.27f, 0.73f}), std::invalid_argument);
}

TEST_F(Shell, ComingBackFromABattleTidiesTheRoom) {
    enum class Waiting { Nowhere, Practice, Party, Expedition };
    // A room is kept when the player waited in it before the battle and didn't leave midway. A
    // party keeps its connection when the room is its own, as with PARTY-7; in room-7 the
    // connection ends but the party view stays. Leaving a matchmade battle leads to the world hub,
    // leaving a practice one to the list of rooms.
    const struct {
        const char* name;
        Waiting waiting;
        const char* roomId;
        bool abandoned, staysInRoom;
        ArenaView view;
    } cases[] = {{"matchmade", Waiting::Nowhere, "room-7", false, false, ArenaView::Zombie},
                 {"matchmade, left", Waiting::Nowhere, "room-7", true, false, ArenaView::WorldHub},
                 {"practice", Waiting::Practice, "room-7", false, true, ArenaView::PracticeRoom},
                 {"practice, left", Waiting::Practice, "room-7", true, false, ArenaView::PracticeBrowser},
                 {"party", Waiting::Party, "PARTY-7", false, true, ArenaView::Party},
                 {"party in a battle room", Waiting::Party, "room-7", false, false, ArenaView::Party},
                 {"expedition", Waiting::Expedition, "room-7", false, true, ArenaView::Expedition}};
    start();
    RoomState& rooms = ui->Rooms();
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        // The tidying belongs to the way from battle to lobby, so each case has to enter the
        // battle first.
        ShowScreen(ScreenState::Battle);
        // Assigning the whole state clears whatever the case before left behind.
        rooms = {.View = ArenaView::Zombie, .LocalRoomReady = true, .AbandonedBattleMidMatch = one.abandoned};
        if (one.waiting == Waiting::Practice) {
            rooms.Practice.ActiveRoom = std::make_shared<V508PracticeRoomModel>();
            rooms.Practice.ActiveRoom->InProgress = true;
            // The list shares the model with ActiveRoom, so a change to one is seen through the
            // other.
            rooms.Practice.LocalRooms = {rooms.Practice.ActiveRoom};
        }
        rooms.Party.Joined = one.waiting == Waiting::Party;
        if (one.waiting == Waiting::Expedition) rooms.Expedition.View = ExpeditionView::CoopRoom;
        cloud->Room().Copy = {.ActiveOnlineRoomId = one.roomId, .SimulatedOpen = true};
        ShowScreen(ScreenState::Lobby);
        EXPECT_EQ(cloud->IsRoomWsConnected(), one.staysInRoom);
        EXPECT_EQ(rooms.View, one.view);
        // Whoever waits in a room has to confirm again for the next battle, so the ready mark must
        // be gone.
        EXPECT_FALSE(one.waiting != Waiting::Nowhere && rooms.LocalRoomReady);
        const auto& room = rooms.Practice.ActiveRoom;
        EXPECT_EQ(room != nullptr, one.view == ArenaView::PracticeRoom);
        // Leaving a practice battle removes the room from the local list too; otherwise the
        // browser would still offer it.
        EXPECT_EQ(rooms.Practice.LocalRooms.empty(), !room);
        EXPECT_FALSE(room && room->InProgress);
    }
}

TEST_F(Shell, TheLobbyBeginsWithoutOldRoomsAndThenKeepsThem) {
    start();
    ui->Rooms().Party.Joined = true;
    ui->Rooms().Expedition.View = ExpeditionView::CoopRoom;
    cloud->Room().Copy.SimulatedOpen = true;
    // This first visit comes from the login, so party, expedition and connection are dropped as
    // remains of an earlier session. The second visit below keeps the same kind of state.
    ShowScreen(ScreenState::Lobby);
    EXPECT_FALSE(HasActiveLobbyWaitingParty(ui->Rooms()) || cloud->IsRoomWsConnected());
    ui->Rooms().Party.Joined = cloud->Room().Copy.SimulatedOpen = true;
    ShowScreen(ScreenState::Lobby);
    EXPECT_TRUE(ui->Rooms().Party.Joined && cloud->IsRoomWsConnected());
}

TEST_F(Shell, ALostSignInForgetsThatABattleWasLeft) {
    start();
    ShowScreen(ScreenState::Battle);
    ui->Rooms().AbandonedBattleMidMatch = true;
    cloud->State().IsOnlineAuthenticated = false;
    // The request ends at the login, and the mark must not survive until the next session.
    ShowScreen(ScreenState::Lobby);
    EXPECT_FALSE(ui->Rooms().AbandonedBattleMidMatch);
}

TEST_F(Shell, FitsTheSafeAreaAndTheScale) {
    start();
    SafeAreaFit& fit = ui->SafeArea();
    const Ref<Rectangle> root = ui->Root().SafeAreaRect();
    int fitted = 0;
    const Subscription token = fit.Refitted.subscribe([&] { ++fitted; });
    // Areas are given as position and size, so 80 and 2320 reach the right edge of 2400 and only
    // the left anchor moves, to 80 / 2400. An area that sticks out is cut to the screen, and one
    // of 100 x 100 on 1920 x 1080 is ignored in favour of the full screen. The match grows with
    // the width of the screen's shape, from 0.22 at 4 : 3 to 0.72 at 2400 x 1080.
    const struct {
        glm::ivec2 screen;
        Rect area;
        glm::vec2 min, max;
        float match;
    } cases[] = {{{2400, 1080}, {80, 0, 2320, 1080}, {80 / 2400.0f, 0}, {1, 1}, 0.72f},
                 {{1920, 1000}, {0, 0, 1920, 1000}, {0, 0}, {1, 1}, 0.58f},
                 {{1366, 768}, {0, 20, 1366, 748}, {0, 20 / 768.0f}, {1, 1}, 0.5f},
                 {{1024, 768}, {-10, 0, 2000, 768}, {0, 0}, {1, 1}, 0.22f},
                 {{1920, 1080}, {0, 0, 100, 100}, {0, 0}, {1, 1}, 0.5f}};
    for (const auto& one : cases) {
        fit.SimulatedScreenSizeOverride = one.screen;
        fit.SimulatedSafeAreaOverride = one.area;
        fitted = 0;
        runFrame();
        runFrame();
        // The second frame brings no change and must not report a refit.
        EXPECT_EQ(fitted, 1) << one.screen.x;
        EXPECT_EQ(root->anchorMin(), one.min);
        EXPECT_EQ(root->anchorMax(), one.max);
        EXPECT_EQ(ui->Root().Canvas()->match(), one.match);
    }
    fit.SimulatedScreenSizeOverride = glm::ivec2(0, 1080);
    // One side of zero is enough to replace the whole size, so later divisions have something to
    // work with.
    EXPECT_EQ(fit.GetEffectiveScreenSize(), glm::ivec2(320, 180));
}

TEST_F(Shell, ASlowBattleLosesQualityStepByStep) {
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.GraphicsQuality = 2;
    settings.AutoAdaptiveFps = true;
    settings.RuntimeAdaptiveTierDrop = 0;
    FrameRateWatch watch;
    MatchProgress& match = *Object::create("battle")->add<LumivexBattleController>()->Staging().Match;
    match.InBattle = true;
    // Feeds measurement and quality step with the same frame time, as a steady frame rate would.
    const auto run = [&](float seconds, float fps) {
        for (float t = 0; t < seconds; t += 1 / fps) {
            watch.Measure(1 / fps);
            watch.StepBattleQuality(1 / fps, true);
        }
    };
    watch.Measure(0.3f);
    EXPECT_EQ(watch.Fps(), 60) << "a stall says nothing";
    // 3.9 s at 40 frames is just too short for a drop. The 5 s in pause don't count, but they
    // don't erase the 3.9 s either, so another 0.3 s is enough.
    run(3.9f, 40);
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 0);
    match.IsPaused = true;
    run(5, 40);
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 0);
    match.IsPaused = false;
    run(0.3f, 40);
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 1);
    run(10, 40);
    // From quality 2 there are two steps down, and 10 more slow seconds must not go beyond them.
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 2) << "never below the lowest tier";

    settings.RuntimeAdaptiveTierDrop = 0;
    settings.TargetFps = 30;
    run(20, 30);
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 0) << "30 frames a second were asked for";
    run(3, 20);
    EXPECT_EQ(settings.RuntimeAdaptiveTierDrop, 1);
    // The settings are a single shared instance, so values left here would reach other tests in
    // the same process.
    settings.TargetFps = 120;
    settings.RuntimeAdaptiveTierDrop = 0;
}

TEST_F(Shell, TheResultPopsInAndDismissesItself) {
    start();
    const Ref<Object> overlay = CreateFullscreenPanel("result", &ui->Root().SafeAreaRect()->object());
    // The kind is set before the overlay is attached, and the overlay then starts at 0.68 of its
    // size.
    ui->Result().Start(ResultKind::Fusion);
    ui->Result().Attach(overlay);
    EXPECT_NEAR(overlay->localScale().x, 0.68f, 1e-5f);
    run(0.5f);
    // Compared exactly: the animation has to end on 1 and not just near it.
    EXPECT_EQ(overlay->localScale().x, 1);
    EXPECT_EQ(ui->Result().Kind(), ResultKind::Fusion);
    run(1.5f);
    // After 2 s in all the overlay is switched off but not destroyed, so it can still be asked
    // here.
    EXPECT_FALSE(overlay->active());
    EXPECT_EQ(ui->Result().Kind(), ResultKind::None);
}

TEST_F(Shell, Pictures) {
    start();
    const struct {
        const char* name;
        int width, height;
    } screens[] = {{"16x9", 1280, 720}, {"20x9", 1600, 720}, {"4x3", 1024, 768}};
    for (const auto& screen : screens) {
        setSize(screen.width, screen.height);
        // The wide screen gets a margin of 60 on both sides. The empty value matters as well, as
        // it removes that margin again before the 4 : 3 round.
        ui->SafeArea().SimulatedSafeAreaOverride =
            screen.width == 1600 ? std::optional(Rect(60, 0, 1480, 720)) : std::nullopt;
        ShowScreen(ScreenState::Login);
        run(0.1f);
        frame(std::string("shell_login_") + screen.name);
        ShowScreen(ScreenState::CharSelect);
        run(0.1f);
        const Bitmap before = frame(std::string("shell_char_select_") + screen.name);
        run(0.3f);
        // Two pictures of the same screen 0.3 s apart must differ, which proves that the backdrop
        // is animated.
        EXPECT_NE(before.pixels, frame("shell_char_select_later").pixels) << "the sky moves";
        ShowScreen(ScreenState::Lobby);
        ShowToast("Đã trang bị: Kim Cương Rồng Lửa");
        run(0.1f);
        // The second toast pushes the first down, so the picture shows both lanes.
        ShowToast("Chào mừng đến với Lumivex VN Online!");
        frame(std::string("shell_toasts_") + screen.name);
        ui->Modals().CreateModalShell("HỘP THƯ HỆ THỐNG", Anchors::Spans({0.14f, 0.86f}, {0.12f, 0.88f}));
        run(0.1f);
        frame(std::string("shell_modal_") + screen.name);
        ui->Toasts().Hide();
        const Ref<Object> body = ui->Modals().CreateFrostedMovementModalShell(
            "Bạn bè", Anchors::Spans({0.2f, 0.8f}, {0.15f, 0.85f}));
        CreateFrostedMovementSectionCard("Left", body, {0, 0, 0.48f, 1});
        CreateFrostedMovementSectionCard("Right", body, {0.52f, 0, 1, 1});
        frame(std::string("shell_frosted_") + screen.name);
        CloseActiveModal();
        ui->Loading().Show("");
        ui->Loading().SetBattleLoadingProgress(0.42f);
        const Bitmap loading = frame(std::string("shell_loading_") + screen.name);
        ui->Loading().Hide();
        // The bar is golden up to the progress.
        const auto at = [&](float x, float y) {
            return loading.pixels[static_cast<std::size_t>(
                static_cast<int>(y * static_cast<float>(loading.height)) * loading.width +
                static_cast<int>(x * static_cast<float>(loading.width)))];
        };
        // At a progress of 0.42 the point at 0.3 lies in the filled part and the one at 0.7 in the
        // empty part, so the red values must be far apart.
        EXPECT_GT(at(0.3f, 0.084f).r, 200);
        EXPECT_LT(at(0.7f, 0.084f).r, 90);
    }
}

} // namespace
