#pragma once

#include "ui/settings/account_page.h"
#include "ui/widgets/kept_scroll.h"

namespace lumivex {

class HudCustomizer;
class MobileUIManager;

enum class SettingsPage { HudLayout, Controls, Sensitivity, SoundAndGraphics, Account };

/// The frame of the settings: navigation, the shown page and the bottom bar. Every change that alters what a
/// page shows builds the whole modal again.
class SettingsModal {
public:
    SettingsModal(MobileUIManager& ui, HudCustomizer& customizer);

    /// A negative tab opens the page that was shown last; one beyond the last page opens that.
    void OpenSettingsModal(int forceTab = -1);
    void OpenMatchReportAndVoteKickModal() { OpenSettingsModal(static_cast<int>(SettingsPage::Account)); }

    AccountPage& Account() { return _account; }

private:
    /// Keeps the page and its scroll position.
    void Rebuild();
    void BuildHeader(eng::Object& shell);
    void BuildNavigation(eng::Object& shell);
    void BuildPage(eng::Object& box);
    void BuildBottomBar(eng::Object& shell);
    void LeaveBattle();

    MobileUIManager& _ui;
    HudCustomizer& _customizer;
    AccountPage _account;
    SettingsPage _settingsModalTab = SettingsPage::HudLayout;
    KeptScroll _listScroll;
};

} // namespace lumivex
