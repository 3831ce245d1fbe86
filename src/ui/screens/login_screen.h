#pragma once

#include "engine/ui_widgets.h"
#include "ui/screens/saved_accounts_drawer.h"

#include <string>
#include <string_view>

namespace lumivex {

class MobileUIManager;

/// The first screen: signing in or registering, the saved accounts and the state of the service. It outlives
/// the session, so its routines run on the interface itself.
class LoginScreen {
public:
    explicit LoginScreen(MobileUIManager& ui) : _ui(ui) {}

    eng::Ref<eng::Object> BuildLoginScreen(eng::Object& safeArea);
    /// Each time the screen is shown.
    void Enter();
    /// Polls for a sign-in that a browser's host page hands over.
    void Step(float dt);

    void RefreshLoginSavedAccountControls();
    void RefreshServerPillText();
    /// An empty message keeps the previous one. It is shown as written, without tags.
    void SetLoginStatusMessage(std::string_view message);
    /// Tells on the status line that a hotfix or patch was applied.
    void ShowHotfixNotice();

    /// Ignored while another sign-in runs.
    void OnClickOnlineAuth(bool isRegister);
    void TryPollBrowserPreAuth();
    eng::Routine ApplyBrowserPreAuthAsync(std::string username, std::string token);

private:
    void BuildHeader(eng::Object& card);
    void BuildFields(eng::Object& card);
    void BuildActions(eng::Object& card);
    void ToggleRemember();
    void ReportFailure(std::string_view status, std::string_view toast);
    eng::Routine CheckServer();
    eng::Routine SignIn(bool isRegister);
    eng::Routine StartHandedOverSession(std::string username, std::string token, bool& signedIn);

    MobileUIManager& _ui;
    SavedAccountsDrawer _drawer;
    eng::Ref<eng::InputField> _userInput, _passInput;
    eng::Ref<eng::Text> _serverPillTxt, _loginRememberChkTxt, _loginSavedBtnTxt, _loginStatusTxt;
    bool _signInRunning = false;
    bool _webPreAuthInFlight = false;
    float _webPreAuthPollTimer = 0;
};

} // namespace lumivex
