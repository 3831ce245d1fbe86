/*
 * Builds the login card and runs two ways into the game: a typed account, and a sign-in handed
 * over by the browser, which Step polls for. Both connect to the game server with a token, refresh
 * the characters and then show the character screen; the typed route first passes a version gate
 * and obtains its token by logging in or registering. The routes run as coroutines, each with its
 * own flag against a second start. Labels and inputs are kept as members, so that the refresh
 * methods and the routes can change them after building.
 */
#include "ui/screens/login_screen.h"

#include "engine/input.h"
#include "engine/log.h"
#include "engine/store.h"
#include "engine/task.h"
#include "engine/text.h"
#include "net/account/account_login.h"
#include "net/account/character_operations.h"
#include "net/cloud/cloud_ping.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "net/network_state.h"
#include "settings/player_settings.h"
#include "settings/saved_accounts.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/routes/settings.h"
#include "ui/shell/busy_scope.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/ui_cues.h"

#include <exception>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kTitleGold{0.99f, 0.84f, 0.34f, 1};
constexpr Color kOnlineGreen{0.42f, 0.98f, 0.72f, 1};
constexpr Color kMaintenanceRed{1, 0.56f, 0.56f, 1};
/// The edges of the form within the card.
constexpr float kLeft = 0.065f, kRight = 0.935f;
constexpr float kPreAuthPollSeconds = 0.25f;
// The ping written on the server pill while there is no cloud service to ask.
constexpr int kPingWithoutClient = 24;

std::string ServerAndVersionText() { return "Máy chủ Lumivex VN Online 24/7 • " + ActiveVersionBadgeText(); }

void BuildLogo(Object& panel) {
    const Ref<Sprite> art = ArchiveSprite({"ui/skinf/skin_login_logo.tga"});
    const Ref<Image> logo = AddIcon("OfficialGameLogo", &panel, art, {0.29f, 0.725f, 0.71f, 0.975f});
    // The icon's object exists even without its art, so the fallback text can be placed in it.
    if (!art) AddLabel("FallbackLogo", &logo->object(), "LUMIVEX", {.Size = 42, .Ink = InkGold});
}

} // namespace

Ref<Object> LoginScreen::BuildLoginScreen(Object& safeArea) {
    const Ref<Object> panel = CreateFullscreenPanel("LoginScreen", &safeArea);
    BuildLogo(*panel);
    Object& card = AddCard("LoginCard", panel,
                           {.At = {0.285f, 0.085f, 0.715f, 0.705f},
                            .Fill = {0.118f, 0.094f, 0.075f, 0.93f},
                            .Outline = {0.88f, 0.7f, 0.32f, 0.96f},
                            .Thickness = 2.5f})
                       ->object();
    AddCard("LoginInnerWell", &card,
            {.At = {0.022f, 0.028f, 0.978f, 0.858f},
             .Fill = {0.175f, 0.145f, 0.118f, 0.94f},
             .Outline = {0.56f, 0.42f, 0.22f, 0.78f},
             .Thickness = 1.2f});
    BuildHeader(card);
    BuildFields(card);
    BuildActions(card);

    // Both callbacks are in place before the drawer is built. Picking an account only fills the
    // two fields; signing in still takes a tap or Return.
    _drawer.OnListChanged = [this] { RefreshLoginSavedAccountControls(); };
    _drawer.OnPicked = [this](const SavedLoginAccountEntry& account) {
        _userInput->setText(account.username);
        _passInput->setText(account.password);
    };
    _drawer.Build(card);
    // The labels were built with placeholder texts, such as a count of 0 for the saved accounts.
    // These two calls put in the real values.
    RefreshLoginSavedAccountControls();
    RefreshServerPillText();
    return panel;
}

void LoginScreen::BuildHeader(Object& card) {
    // The strip, its text and the cap are stored in the seasonal theme and not in this screen.
    // Each build must assign all three, or the theme would go on holding the controls of the build
    // before.
    SeasonalTheme& season = _ui.Season();
    season.LoginHdrStripImg = AddCard("HdrStrip", &card,
                                      {.At = {0.016f, 0.868f, 0.984f, 0.984f},
                                       .Fill = {0.392f, 0.145f, 0.122f, 0.98f},
                                       .Outline = kTitleGold,
                                       .Thickness = 1.7f});
    season.LoginHdrStripTxt =
        AddLabel("Hdr", &season.LoginHdrStripImg->object(), "ĐĂNG NHẬP LUMIVEX • MÙA GIÁNG SINH",
                 {.At = {0.04f, 0.06f, 0.96f, 0.94f}, .Size = 19, .Ink = InkGold, .Fit = {12, 20}});
    // Runs from 0.986 to 1.008 of the card's height, so it juts out a little above the top edge.
    // It takes no touches.
    season.LoginChristmasCrestGo =
        &AddCard(
             "LoginChristmasFrostCap", &card,
             {.At = {0.04f, 0.986f, 0.96f, 1.008f}, .Fill = {0.95f, 0.98f, 1, 0.92f}, .TakesTouches = false})
             ->object();
    // Only the label is kept, because RefreshServerPillText changes nothing but its text and
    // colour.
    _serverPillTxt = AddButton("ServerPill", &card, "● Máy Chủ: Lumivex VN Online (24/7)",
                               {.At = {kLeft, 0.735f, kRight, 0.835f},
                                .Fill = {0.11f, 0.16f, 0.15f, 0.95f},
                                .Border = kOnlineGreen,
                                .Size = 13},
                               [this] { _ui.Component::run(CheckServer()); })
                         .Label;
}

void LoginScreen::BuildFields(Object& card) {
    // What was typed stays when the screen is built again.
    const std::string user = _userInput ? _userInput->text() : "",
                      password = _passInput ? _passInput->text() : "";
    _userInput = CreateLuxuryInput("UserInput", &card, "Nhập tài khoản chiến binh...", user);
    SetAnchors(_userInput, {kLeft, 0.59f, 0.675f, 0.71f});
    // The password's field is wider; both texts begin at the same place.
    for (const std::string_view part : {"PH", "Text"})
        SetAnchors(_userInput->object().find(part).get(), {0.057f, 0.06f, 0.96f, 0.94f});
    const auto toggleDrawer = [this] {
        PlayUiClick();
        _drawer.Toggle();
    };
    _loginSavedBtnTxt = AddButton("SavedAccountsDropdownBtn", &card, "▼ TK đã lưu (0)",
                                  {.At = {0.69f, 0.59f, kRight, 0.71f},
                                   .Fill = ColCardActive,
                                   .Border = ColGold,
                                   .Size = 11,
                                   .Fit = {8, 12}},
                                  toggleDrawer)
                            .Label;
    _passInput = CreateLuxuryInput("PassInput", &card, "Nhập mật khẩu...", password, true);
    SetAnchors(_passInput, {kLeft, 0.448f, kRight, 0.568f});
    // Editing can also end without Return, and then nothing may follow. Return leads from the
    // account to the password, and from the password to signing in, not registering.
    _userInput->ended.add([this](const std::string&) {
        if (ReturnWentDown()) _passInput->focus();
    });
    _passInput->ended.add([this](const std::string&) {
        if (ReturnWentDown()) OnClickOnlineAuth(false);
    });

    const LabeledButton remember = AddButton(
        "RememberAccountToggleBtn", &card, "☑ Lưu tài khoản đã đăng nhập",
        {.At = {kLeft, 0.345f, 0.575f, 0.43f}, .Fill = {0.14f, 0.18f, 0.16f, 0.94f}, .Border = ColGold},
        [this] { ToggleRemember(); });
    PlaceLabelLeft(remember, {0.06f, 0.08f, 0.96f, 0.92f});
    _loginRememberChkTxt = remember.Label;
    const auto clearFields = [this] {
        PlayUiClick();
        _userInput->setText("");
        _passInput->setText("");
    };
    AddButton("ClearLoginInputsBtn", &card, "Xóa ô nhập",
              {.At = {0.595f, 0.345f, kRight, 0.43f}, .Border = ColTextDim, .Size = 11}, clearFields);
    _loginStatusTxt = AddLabel("LoginStatus", &card, ServerAndVersionText(),
                               {.At = {0.055f, 0.268f, 0.945f, 0.335f}, .Size = 12, .Fit = {9, 12}});
    // Failure messages from the login calls are shown here as they come, so tags in them must stay
    // plain text.
    _loginStatusTxt->setReadsTags(false);
}

void LoginScreen::BuildActions(Object& card) {
    AddActionButton("LoginBtn", &card, "ĐĂNG NHẬP",
                    {.At = {kLeft, 0.132f, 0.49f, 0.258f},
                     .Size = 16,
                     .Icon = "ui/skinf/skin_button_icon_enter.tga",
                     .IconRight = 0.24f},
                    [this] { OnClickOnlineAuth(false); });
    // Registering takes the same route as logging in; only the flag differs.
    AddActionButton("RegBtn", &card, "ĐĂNG KÝ MỚI",
                    {.At = {0.51f, 0.132f, kRight, 0.258f},
                     .Size = 15,
                     .WarmBronze = true,
                     .Icon = "ui/skinf/skin_button_icon_createcard.tga",
                     .IconRight = 0.24f},
                    [this] { OnClickOnlineAuth(true); });
    AddButton("CfgBtn", &card, "Cài Đặt",
              {.At = {kLeft, 0.036f, 0.485f, 0.112f},
               .Fill = ColCardActive,
               .Border = ColGold,
               .Icon = "ui/skinf/skin_menu_2_setup.tga"},
              [] { OpenSettingsModal(); });
    const auto checkForPatch = [] {
        PlayUiClick();
        RunInteractivePatchCheck();
    };
    AddButton("PatchBtn", &card, "Kiểm Tra Cập Nhật",
              {.At = {0.515f, 0.036f, kRight, 0.112f},
               .Fill = ColCardActive,
               .Border = ColCyan,
               .Icon = "ui/skinf/skin_common_weaponup_icon.tga",
               .IconRight = 0.24f},
              checkForPatch);
}

void LoginScreen::Enter() {
    _drawer.Close();
    RefreshLoginSavedAccountControls();
    const auto showroom = FindShowroom();
    // The drawer is closed and the saved-account controls are refreshed even when there is no
    // showroom to tidy.
    if (!showroom) return;
    showroom->Stagings.ClearDraftAvatarCardPreview(false, kDefaultStageCenterX);
    showroom->Stage.ClearShowroomInspection(true);
    showroom->Stage.SetShowroomVisible(false);
    showroom->Battle.EnterShowroomMode();
}

void LoginScreen::Step(float dt) {
    // The timer stands still while a handover is being applied, and polling resumes from where it
    // stopped.
    if (!playing() || _webPreAuthInFlight) return;
    _webPreAuthPollTimer -= dt;
    if (_webPreAuthPollTimer > 0) return;
    // Restarts at the full interval and drops any overshoot. With steps of 0.1 s the timer goes
    // 0.25, 0.15, 0.05, -0.05, so the poll comes on the third step, after 0.3 s.
    _webPreAuthPollTimer = kPreAuthPollSeconds;
    TryPollBrowserPreAuth();
}

void LoginScreen::ToggleRemember() {
    PlayUiClick();
    LumivexSettings& settings = LumivexSettings::Instance();
    // Accounts already saved are not removed here. With the setting off, SignIn removes the entry
    // of the account that signs in next.
    settings.RememberLoginAccount = !settings.RememberLoginAccount;
    settings.SaveAndApply();
    RefreshLoginSavedAccountControls();
}

void LoginScreen::RefreshLoginSavedAccountControls() {
    // Also tells whether the saved-accounts label exists, since BuildFields creates that one
    // earlier. Keep that order, or this check no longer covers both.
    if (!_loginRememberChkTxt) return;
    const bool remember = LumivexSettings::Instance().RememberLoginAccount;
    _loginRememberChkTxt->setText(remember ? "☑ Lưu tài khoản đã đăng nhập" : "☐ Lưu tài khoản đã đăng nhập");
    SetTextColor(_loginRememberChkTxt, remember ? ColGold : ColTextDim);
    _loginSavedBtnTxt->setText(format("▼ TK đã lưu ({0})", LoadSavedAccounts().size()));
}

void LoginScreen::RefreshServerPillText() {
    if (!_serverPillTxt) return;
    LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    if (cloud && cloud->State().LiveServerConfig.maintenanceMode) {
        _serverPillTxt->setText("🔴 Máy Chủ: Lumivex VN • ĐANG BẢO TRÌ");
        SetTextColor(_serverPillTxt, kMaintenanceRed);
        // Maintenance replaces the ping altogether; without this return the green online text
        // would overwrite the red one.
        return;
    }
    _serverPillTxt->setText(format("● Máy Chủ: Lumivex VN Online • Ping: {0}ms",
                                   cloud ? cloud->LastPingMs() : kPingWithoutClient));
    SetTextColor(_serverPillTxt, kOnlineGreen);
}

void LoginScreen::SetLoginStatusMessage(std::string_view message) {
    // An empty message keeps the text that is there, and a message that comes before the screen is
    // built is dropped.
    if (_loginStatusTxt && !message.empty()) _loginStatusTxt->setText(message);
}

void LoginScreen::ShowHotfixNotice() { SetLoginStatusMessage(ServerAndVersionText() + " (Đã Cập Nhật ✓)"); }

// The two texts may differ: a failed account login with message "X" puts "Lỗi: X" on the status
// line and "X" in the toast. The toast's text goes through literal, while the status line has its
// tags switched off.
void LoginScreen::ReportFailure(std::string_view status, std::string_view toast) {
    SetLoginStatusMessage(status);
    ShowToast(literal(toast));
}

Routine LoginScreen::CheckServer() {
    PlayUiClick();
    LumivexCloudOnlineService& cloud = LumivexCloudOnlineService::EnsureExists();
    const std::optional<CloudPingResponseDto> reply = co_await cloud.Ping().PingOnlineServerAsync();
    // Done before the reply is checked, so the pill is brought up to date after a failed ping too.
    // Without a reply no toast follows.
    RefreshServerPillText();
    if (!reply) co_return;
    if (reply->maintenanceMode)
        ShowToast("🔴 Máy chủ đang bảo trì: " + literal(reply->maintenanceMessage));
    else
        ShowToast(format("🟢 Máy chủ Online ổn định • Ping {0}ms • {1} người online",
                         cloud.LastPingMs(), reply->onlineUsers));
}

void LoginScreen::OnClickOnlineAuth(bool isRegister) {
    // Logging in and registering share the flag, so a tap on either button is ignored while one of
    // them runs.
    if (!_signInRunning) _ui.Component::run(SignIn(isRegister));
}

Routine LoginScreen::SignIn(bool isRegister) {
    // Lives as long as the routine, so every early co_return below releases the flag as well.
    const BusyScope busy(_signInRunning);
    PlayUiClick();
    if (!co_await PassVersionGateAsync()) co_return;
    const Ref<LumivexNetworkManager> network = LumivexNetworkManager::Instance();
    if (!network) co_return;
    // Read after the version gate and copied, so typing during the later waits changes neither the
    // request nor the account that is saved. Blanks around the password are dropped for
    // registering and logging in alike, which keeps the two in agreement.
    const std::string name = trim(_userInput->text()), password = trim(_passInput->text());
    if (name.empty()) {
        ShowToast("Vui lòng nhập tài khoản!");
        co_return;
    }

    SetLoginStatusMessage(isRegister ? "Đang đăng ký tài khoản Online..."
                                     : "Đang xác thực tài khoản Online...");
    // Bound before the first network call of this route, so that its events find their listeners.
    EnsureOnlineServiceEventsBound();
    co_await network->AutoDiscoverServerIpFromCloudflareAsync();
    RefreshServerPillText();
    const Outcome account = co_await network->Login().AccountLoginOrRegisterAsync(name, password, isRegister);
    // ReportFailure returns nothing; co_return runs it and ends the routine in one statement.
    if (!account) co_return ReportFailure("Lỗi: " + account.Message, account.Message);

    SetLoginStatusMessage("Đang tải hồ sơ nhân vật & kết nối Sảnh Online...");
    // On success the message of the outcome is the token and not a text for the player, so it must
    // not reach the status line or a toast.
    const std::string& token = account.Message;
    const Outcome session = co_await network->Login().ConnectAndLoginGameServerAsync(token, name);
    if (!session) co_return ReportFailure(session.Message, session.Message);

    // Reached only after both the account and the game server have accepted the sign-in, so a
    // mistyped password is never stored.
    if (LumivexSettings::Instance().RememberLoginAccount) {
        SaveOrUpdateLoggedAccount(name, password);
    } else {
        RemoveSavedAccount(name);
        // BuildFields carries typed text over into a rebuilt screen, so the password has to be
        // cleared here if it is not to be remembered.
        _passInput->setText("");
    }
    RefreshLoginSavedAccountControls();
    // The character screen decides between roster and creation form when it is entered, so the
    // refresh is awaited before the screen changes.
    co_await network->Characters().RefreshCharactersAsync();
    // Whoever comes back to this screen must not read that something is still loading.
    SetLoginStatusMessage(ServerAndVersionText());
    ShowScreen(ScreenState::CharSelect);
}

void LoginScreen::TryPollBrowserPreAuth() {
    // Tested before the handover is fetched, so one that arrives while another is being applied is
    // left for a later poll.
    if (_webPreAuthInFlight) return;
    const std::optional<BrowserPreAuthDto> handOver = ConsumeBrowserPreAuth();
    if (handOver && !blank(handOver->token))
        _ui.Component::run(ApplyBrowserPreAuthAsync(handOver->username, handOver->token));
}

// Takes its strings by value: the routine goes on after TryPollBrowserPreAuth has returned and its
// handover is gone.
Routine LoginScreen::ApplyBrowserPreAuthAsync(std::string username, std::string token) {
    const BusyScope busy(_webPreAuthInFlight);
    // Stays false unless StartHandedOverSession runs to its end, so an early return and an
    // exception both count as failed. The exception is caught here so that the browser gets its
    // answer in either case.
    bool signedIn = false;
    try {
        co_await StartHandedOverSession(username, token, signedIn);
    } catch (const std::exception& failure) {
        logWarning("[Login] The browser's sign-in failed: {}", failure.what());
    }
    NotifyBrowserAuthComplete(signedIn);
}

Routine LoginScreen::StartHandedOverSession(std::string username, std::string token, bool& signedIn) {
    // An empty name leaves the field as the player typed it.
    if (_userInput && !username.empty()) _userInput->setText(username);
    SetLoginStatusMessage("Đang đồng bộ nhân vật trực tuyến từ trình duyệt...");
    EnsureOnlineServiceEventsBound();
    const Ref<LumivexNetworkManager> network = LumivexNetworkManager::Instance();
    if (!network) co_return;
    // This route has no account login step, so it stores the token itself before connecting.
    network->State().AuthToken = token;
    const Outcome session = co_await network->Login().ConnectAndLoginGameServerAsync(token, username);
    if (!session) co_return ReportFailure(session.Message, session.Message);
    // Written only once the game server has accepted the session, so a failed handover leaves the
    // earlier name in place.
    preferences().setText("LX_LastOnlineUser", username);
    co_await network->Characters().RefreshCharactersAsync();
    ShowScreen(ScreenState::CharSelect);
    // Must stay the last step: if the refresh or the change of screen throws, the browser is told
    // that the sign-in failed.
    signedIn = true;
}

} // namespace lumivex
