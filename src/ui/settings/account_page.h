#pragma once

#include "ui/settings/settings_pages.h"

namespace lumivex {

class LumivexBattleController;
class MobileUIManager;
struct ScoreboardRowData;

/// The settings page of the account and, in battle, of cheat reports and vote kicks.
class AccountPage {
public:
    AccountPage(MobileUIManager& ui, RebuildSettingsPage rebuild);

    void Build(eng::Object& list);
    /// Signs out to the login screen or, there, forgets every saved account.
    void AddAccountButton(eng::Object& shell, float y0, float y1);
    /// Sets the host of the channel socket until the game ends. No button opens it.
    void OpenServerPickerModal();

private:
    void AddAccountCard(eng::Object& list);
    void AddModeration(eng::Object& list, LumivexBattleController& battle);
    void AddModerationRow(const ScoreboardRowData& player, bool isAlly, eng::Object& list,
                          LumivexBattleController& battle);
    void SwitchAccount();
    void ForgetSavedAccounts();

    MobileUIManager& _ui;
    RebuildSettingsPage _rebuild;
    int _reportReasonIdx = 0;
};

/// Ends the pause and the match, and shows the showroom. Nothing happens outside the battle screen.
void LeaveMatchFromSettings(const MobileUIManager& ui);

} // namespace lumivex
