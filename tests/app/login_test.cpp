/*
 * Drives the sign-in screen through its named widgets and checks what the player sees and what is
 * stored: toasts, the status line, the screen reached and the saved accounts. A test types and
 * taps, lets frames run until the local service has answered, and then compares. Holding or
 * disturbing a service path creates the rare moments, and a restart shows which data outlives the
 * running game.
 */
#include "net/cloud/cloud_session.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "settings/player_settings.h"
#include "settings/saved_accounts.h"
#include "tests/support/game_fixture.h"
#include "ui/routes/screens.h"
#include "ui/screens/login_screen.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/seasonal_theme.h"

#include "engine/input.h"
#include "engine/task.h"

#include <gmock/gmock.h>

namespace {

using namespace lumivex;
using local_service::Disturbance;
using testing::EndsWith;
using testing::StartsWith;

class Login : public GameTest {
protected:
    // Does not wait for a reply, so callers follow it with toastSays or runUntil. Repeated calls
    // in one test rely on type replacing what a field held before.
    static void submit(std::string_view account, std::string_view password, std::string_view button) {
        type("UserInput", account);
        type("PassInput", password);
        tap(button);
    }
};

TEST_F(Login, TheKeyboardMovesBetweenTheFieldsAndSignsIn) {
    signIn("alice", true);
    restart();
    // The password is entered in two halves around the trip to the account field: "mat-" now and
    // "khau" at the end. Signing in works only if Return brings the focus back and the first half
    // is still there.
    type("PassInput", "mat-");
    for (const bool down : {true, false}) {
        eng::feed::key(eng::Key::Tab, down);
        eng::runFrame();
    }
    eng::feed::text("alice");
    pressReturn();
    eng::feed::text("khau");
    pressReturn();
    EXPECT_TRUE(runUntil([] { return screen() == ScreenState::CharSelect; })) << text("LoginStatus");
}

TEST_F(Login, ANewPlayerReachesTheLobbyAndComesBackThroughTheSavedAccount) {
    submit("  alice ", " mat-khau ", "RegBtn");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::CharSelect; }));
    createCharacter("Bé Ngọc", Occupation::Assassin);
    EXPECT_EQ(text("HdrName"), "Bé Ngọc");

    // After the restart nothing is typed any more, so the account and its password have to come
    // from the saved entry. The spaces entered around the name are gone from it.
    restart();
    EXPECT_EQ(text("SavedAccountsDropdownBtn"), "▼ TK đã lưu (1)");
    tap("SavedAccountsDropdownBtn");
    picture("login_saved_accounts");
    tap("SavedAcc_0/PickAcc");
    EXPECT_EQ(toast(), "Đã chọn tài khoản đã lưu: alice");
    EXPECT_FALSE(shown("SavedAccountsDrawer"));
    tap("LoginBtn");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::CharSelect; }));
    EXPECT_EQ(text("EnterExistingRoleBtn"), "VÀO GAME VỚI BÉ NGỌC (SÁT THỦ)");
    tap("EnterExistingRoleBtn");
    EXPECT_EQ(text("HdrName"), "Bé Ngọc");
    EXPECT_THAT(text("HdrRank"), StartsWith("Sát Thủ • "));
}

TEST_F(Login, EachRefusalShowsItsTextAndLeavesTheFormUsable) {
    signIn("alice", true);
    tap("BackLoginBtn");
    submit("   ", "x", "LoginBtn");
    EXPECT_TRUE(toastSays("Vui lòng nhập tài khoản!"));
    // The blank name is refused before a request leaves the client. signIn created the account by
    // registering, so the login count is still zero.
    EXPECT_EQ(received("/api/login"), 0);

    // Upper-case ALICE collides with the registered alice, since names are compared without regard
    // to case.
    const struct {
        const char *account, *password, *button, *message;
    } cases[] = {{"alice", "sai-roi", "LoginBtn", "mật khẩu"},
                 {"ALICE", "mat-khau", "RegBtn", "Tên tài khoản này đã có người sử dụng."},
                 {"bob", "", "RegBtn", "Mật khẩu phải có từ 4 đến 128 ký tự."}};
    for (const auto& one : cases) {
        submit(one.account, one.password, one.button);
        ASSERT_TRUE(toastSays(one.message));
        EXPECT_EQ(text("LoginStatus"), "Lỗi: " + toast());
    }
    ASSERT_EQ(LoadSavedAccounts().size(), 1u);
    EXPECT_EQ(LoadSavedAccounts()[0].password, kPassword) << "a refused password is never stored";

    // The request now fails at the connection itself. Restoring the address and signing in shows
    // that the form survives this too.
    CurrentNetSettings().SetServiceUrl("http://127.0.0.1:1");
    submit("alice", kPassword, "LoginBtn");
    EXPECT_TRUE(toastSays("Không kết nối được máy chủ Online"));
    EXPECT_THAT(text("LoginStatus"), StartsWith("Lỗi: Không kết nối"));
    CurrentNetSettings().SetServiceUrl(service.Url());
    signIn("alice", false);
}

TEST_F(Login, ThePillTellsOfMaintenance) {
    tap("ServerPill");
    EXPECT_TRUE(toastSays("🟢 Máy chủ Online ổn định • Ping "));
    // The status stays 200, so the notice must be read from the body and not inferred from a
    // failed request.
    service.Disturb(
        "/api/online/ping",
        Disturbance{.status = 200,
                    .body = R"({"ok":true,"maintenanceMode":true,"maintenanceMessage":"Đến 9 giờ"})"});
    tap("ServerPill");
    EXPECT_TRUE(toastSays("🔴 Máy chủ đang bảo trì: Đến 9 giờ"));
    EXPECT_EQ(text("ServerPill"), "🔴 Máy Chủ: Lumivex VN • ĐANG BẢO TRÌ");
    picture("login_maintenance");
    signIn("alice", true);
}

TEST_F(Login, ASecondTapDuringASignInIsIgnored) {
    // Holding the reply keeps the first registration pending while the second tap arrives.
    service.Hold("/api/register");
    submit("alice", kPassword, "RegBtn");
    tap("RegBtn");
    service.Release("/api/register");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::CharSelect; }));
    EXPECT_EQ(received("/api/register"), 1);
}

TEST_F(Login, AccountsAreForgottenByTheDrawerAndByNotRemembering) {
    tap("SavedAccountsDropdownBtn");
    EXPECT_THAT(toast(), StartsWith("Chưa có tài khoản nào được lưu"));
    EXPECT_FALSE(shown("SavedAccountsDrawer"));

    // Two accounts are stored, one as Alice. Signing in as alice with remembering switched off
    // removes that entry despite the capital, which leaves bob alone and the count at 1.
    SaveOrUpdateLoggedAccount("Alice", "cu");
    SaveOrUpdateLoggedAccount("bob", "cu");
    tap("RememberAccountToggleBtn");
    EXPECT_THAT(text("RememberAccountToggleBtn"), StartsWith("☐"));
    signIn("alice", true);
    tap("BackLoginBtn");
    EXPECT_EQ(text("PassInput"), "");
    EXPECT_EQ(text("SavedAccountsDropdownBtn"), "▼ TK đã lưu (1)");
    tap("SavedAccountsDropdownBtn");
    tap("DelAcc");
    EXPECT_FALSE(shown("SavedAccountsDrawer"));
    EXPECT_EQ(text("SavedAccountsDropdownBtn"), "▼ TK đã lưu (0)");
    tap("ClearLoginInputsBtn");
    EXPECT_EQ(text("UserInput") + text("PassInput"), "");
    tap("RememberAccountToggleBtn");
    EXPECT_TRUE(LumivexSettings::Instance().RememberLoginAccount);
}

TEST_F(Login, AnEndedSessionComesBackHereWithItsReason) {
    enterLobby();
    LumivexCloudOnlineService::Instance()->Session().ForceReturnToLogin("Tài khoản bị khóa");
    SetLoginStatusMessage("");
    EXPECT_EQ(text("LoginStatus"), "Tài khoản bị khóa");
    EXPECT_EQ(toast(), "Tài khoản bị khóa");
    OnLiveHotfixApplied();
    EXPECT_THAT(text("LoginStatus"), EndsWith(" (Đã Cập Nhật ✓)"));
}

TEST_F(Login, AHandedOverTokenSignsIn) {
    signIn("alice", true);
    const std::string token = LumivexCloudOnlineService::Instance()->State().AuthToken;
    restart();
    // Returns whether the routine ended in time, not whether it signed in, so the outcome is
    // checked after each call: a message for the wrong token, the next screen for the right one.
    const auto handOver = [](const std::string& given) {
        const eng::RoutineHandle flow = ui().run(ui().Login().ApplyBrowserPreAuthAsync("alice", given));
        return runUntil([&] { return !flow.running(); });
    };
    ASSERT_TRUE(handOver("sai"));
    EXPECT_EQ(text("LoginStatus"), toast());
    ASSERT_TRUE(handOver(token));
    EXPECT_EQ(screen(), ScreenState::CharSelect);
}

TEST_F(Login, Pictures) {
    pictures("login_winter");
    ui().Season().ApplyChristmasThemeState(false);
    pictures("login_summer");
}

} // namespace
