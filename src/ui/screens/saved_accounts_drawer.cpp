/*
 * Lists the saved accounts in a card over the login form, with one button in each row to pick the
 * account and one to forget it. Rows are not updated in place: opening the card or forgetting an
 * account clears the list and fills it from the stored accounts. One flag holds whether the card
 * should be open, and the rebuild acts on it. The owner hears of picks and list changes through
 * the two callbacks.
 */
#include "ui/screens/saved_accounts_drawer.h"

#include "engine/text.h"
#include "engine/ui_layout.h"
#include "settings/saved_accounts.h"
#include "ui/mobile_ui_manager.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

void SavedAccountsDrawer::Build(Object& card) {
    Object* drawer = &AddCard("SavedAccountsDrawer", &card,
                              {.At = {0.065f, 0.128f, 0.935f, 0.582f},
                               .Fill = {0.09f, 0.08f, 0.07f, 0.98f},
                               .Outline = {0.99f, 0.84f, 0.34f, 1},
                               .Thickness = 2})
                          ->object();
    _loginSavedDrawerGo = drawer;
    AddLabel("DrHdr", drawer, "CHỌN TÀI KHOẢN ĐÃ LƯU",
             {.At = {0.04f, 0.84f, 0.76f, 0.98f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddButton("DrClose", drawer, "Đóng", {.At = {0.78f, 0.85f, 0.97f, 0.97f}, .Fill = ColCrimson, .Size = 10},
              [this] { Close(); });
    _loginSavedListRoot = CreateScrollVertical(drawer, {0.03f, 0.05f, 0.97f, 0.82f}, 6);
    // Hides the finished card and resets the flag, so a second build starts closed too.
    Close();
}

// With nothing stored it closes instead of flipping the flag, so an empty card does not open.
void SavedAccountsDrawer::Toggle() {
    if (LoadSavedAccounts().empty()) {
        ShowToast("Chưa có tài khoản nào được lưu — hãy tích 'Lưu tài khoản' khi đăng nhập!");
        return Close();
    }
    _loginSavedAccountsOpen = !_loginSavedAccountsOpen;
    RebuildLoginSavedAccountDrawer();
}

// Leaves the rows in place, since the next rebuild clears them. Before Build there is no card yet,
// and just the flag is reset.
void SavedAccountsDrawer::Close() {
    _loginSavedAccountsOpen = false;
    if (_loginSavedDrawerGo) _loginSavedDrawerGo->setActive(false);
}

void SavedAccountsDrawer::RebuildLoginSavedAccountDrawer() {
    if (!_loginSavedDrawerGo || !_loginSavedListRoot) return;
    ClearChildren(_loginSavedListRoot);
    const std::vector<SavedLoginAccountEntry> accounts = LoadSavedAccounts();
    // Comes before the test below, so the owner is told even when the card stays closed or the
    // last account has just been removed.
    if (OnListChanged) OnListChanged();
    // Forgetting the last account ends here: the list is empty, so Close also resets the flag.
    if (!_loginSavedAccountsOpen || accounts.empty()) return Close();
    _loginSavedDrawerGo->setActive(true);
    _loginSavedDrawerGo->moveToLast();
    for (std::size_t i = 0; i < accounts.size(); ++i) AddRow(static_cast<int>(i), accounts[i]);
}

void SavedAccountsDrawer::AddRow(int index, const SavedLoginAccountEntry& account) {
    constexpr float kRowHeight = 38;
    Object* row = &AddCard(format("SavedAcc_{0}", index), _loginSavedListRoot,
                           {.Fill = {0.18f, 0.15f, 0.12f, 0.96f},
                            .Outline = {0.68f, 0.54f, 0.28f, 0.85f},
                            .Thickness = 1.1f})
                       ->object();
    row->add<RowHeight>(kRowHeight, kRowHeight);

    // Holds a copy of the account, because the list it comes from is local to the rebuild and gone
    // when the button is pressed.
    const auto pick = [this, account] {
        PlayUiClick();
        if (OnPicked) OnPicked(account);
        Close();
        ShowToast("Đã chọn tài khoản đã lưu: " + literal(account.username));
    };
    const LabeledButton name = AddButton(
        "PickAcc", row, "★ " + literal(account.username),
        {.At = {0.02f, 0.1f, 0.84f, 0.9f}, .Fill = ColCardActive, .Border = ColGold, .Size = 13}, pick);
    PlaceLabelLeft(name, {0.05f, 0.08f, 0.96f, 0.92f});

    const auto forget = [this, username = account.username] {
        PlayUiClick();
        RemoveSavedAccount(username);
        RebuildLoginSavedAccountDrawer();
    };
    AddButton(
        "DelAcc", row, "✕",
        {.At = {0.86f, 0.14f, 0.98f, 0.86f}, .Fill = ColCrimson, .Size = 11, .Subject = account.username},
        forget);
}

} // namespace lumivex
