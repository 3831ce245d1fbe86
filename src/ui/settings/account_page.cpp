/*
 * Fills the account page of the settings: the account card, the switch for remembering logins and,
 * during a battle, the rows for reporting and kicking players. Most handlers change a setting or
 * ask the vote service of the match and then call the rebuild callback, so the page shows fresh
 * state instead of patching its labels. The chosen reason for a report is kept in the page object,
 * where it survives these rebuilds. The sign-out button and the dialog for the server host are
 * built by separate calls.
 */
#include "ui/settings/account_page.h"

#include "battle/battle_controller.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/feeds/scoreboard_feed.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "engine/text.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "settings/player_settings.h"
#include "settings/saved_accounts.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/screens.h"
#include "ui/settings/settings_rows.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

namespace lumivex {

using namespace eng;

namespace {

// The position in this array is what _reportReasonIdx stores. The text itself goes out with a
// report or a vote, so rewording a label also changes what is submitted.
constexpr std::array<std::string_view, 4> kReportReasons{"Aimbot / Tự Ngắm", "Hack Tốc / Bay", "Xuyên Tường",
                                                         "AFK / Phá Trận"};
constexpr PerClass<std::string_view> kClassWords{"Hộ Vệ", "Pháo Thủ", "Sát Thủ", "Bác Học"};

// Falls back to the name of the active character when there is no cloud service or its user name
// is empty.
std::string ShownAccountName() {
    const LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    return cloud && !cloud->Username().empty() ? cloud->Username() : ActiveCharacterName("Chiến Binh Online");
}

} // namespace

// The controller alone does not tell that a match is on, since it also runs the showroom, so the
// current screen is tested as well. Callers must therefore run this before they switch to another
// screen.
void LeaveMatchFromSettings(const MobileUIManager& ui) {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!battle || ui.Screen() != ScreenState::Battle) return;
    battle->SetPaused(false);
    battle->EnterShowroomMode();
}

// The interface is kept by reference and the handlers capture this page, so both must outlive the
// rows built here.
AccountPage::AccountPage(MobileUIManager& ui, RebuildSettingsPage rebuild)
    : _ui(ui), _rebuild(std::move(rebuild)) {}

void AccountPage::Build(Object& list) {
    AddSectionHeader(&list, "Thông tin Tài khoản Online");
    AddAccountCard(list);
    BuildSwitchRow(&list, "RowRememberLogin", "Cho phép lưu tài khoản đã đăng nhập",
                   LumivexSettings::Instance().RememberLoginAccount, [this](bool on) {
                       // The setting is stored before the login controls and the page are
                       // refreshed, so that both can show the new value.
                       LumivexSettings& settings = LumivexSettings::Instance();
                       settings.RememberLoginAccount = on;
                       settings.SaveAndApply();
                       RefreshLoginSavedAccountControls();
                       _rebuild();
                   });
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (battle && _ui.Screen() == ScreenState::Battle) AddModeration(list, *battle);
}

void AccountPage::AddAccountCard(Object& list) {
    Object* card = &AddListCard("AccInfoCard", &list, 68,
                                {.Fill = {0.16f, 0.14f, 0.12f, 0.96f}, .Outline = ColGold, .Thickness = 1.2f})
                        ->object();
    // The label understands tags, as the colour around the name shows. The name and the version
    // therefore pass through the literal helpers, so that they appear as written.
    AddLabel("AccTx", card,
             format("Tài khoản đang kết nối: <color=#FFE159>{0}</color>   •   TK đã lưu trên máy: {1}\n"
                    "Phiên bản: {2} • Máy chủ: Lumivex VN Online",
                    InlineLiteral(ShownAccountName()), LoadSavedAccounts().size(),
                    literal(ActiveVersionBadgeText())),
             {.At = {0.03f, 0.08f, 0.7f, 0.92f}, .Size = 12, .Ink = kWhite, .Align = Align::MiddleLeft});
    // On the login screen the card ends with its text, as changing the character belongs to a
    // session.
    if (_ui.Screen() == ScreenState::Login) return;
    AddActionButton("BtnSwitchCharFromCfg", card, "Đổi Class / NV",
                    {.At = {0.72f, 0.18f, 0.97f, 0.82f}, .Size = 12, .WarmBronze = true}, [this] {
                        // LeaveMatchFromSettings looks at the current screen, so it has to come
                        // before ShowScreen. In the other order it would find the character screen
                        // and leave the match running.
                        PlayUiClick();
                        CloseActiveModal();
                        LeaveMatchFromSettings(_ui);
                        ShowScreen(ScreenState::CharSelect);
                    });
}

void AccountPage::AddModeration(Object& list, LumivexBattleController& battle) {
    AddSectionHeader(&list, "Tố cáo Hack & Bỏ phiếu Kích khỏi trận (4/5 phiếu đồng ý)");
    BuildOriginalGameSegmentRow(&list, "RowRepReason", "Lý do vi phạm",
                                {kReportReasons.begin(), kReportReasons.end()}, _reportReasonIdx,
                                [this](int pick) {
                                    // The rows copied the reason when they were built, so they
                                    // must be rebuilt to submit the new one.
                                    _reportReasonIdx = pick;
                                    _rebuild();
                                });
    std::vector<ScoreboardRowData> blue, red;
    battle.Feeds().Scores().FillScoreboardRows(blue, red);
    // Just the red list is searched: when the local player is not in it, blue counts as the own
    // team. With the local player in red, the red rows are allies and the blue rows enemies.
    const bool localIsRed = std::ranges::any_of(red, &ScoreboardRowData::IsLocal);
    for (const ScoreboardRowData& player : red) AddModerationRow(player, localIsRed, list, battle);
    for (const ScoreboardRowData& player : blue) AddModerationRow(player, !localIsRed, list, battle);
}

void AccountPage::AddModerationRow(const ScoreboardRowData& player, bool isAlly, Object& list,
                                   LumivexBattleController& battle) {
    // Nobody reports or kicks himself, so the local player gets no row.
    if (player.IsLocal) return;
    // The handlers run after the caller's score rows are gone, so they capture this copy of the
    // name. The reason can stay a view, because it points into a constant array.
    const std::string name(player.Name);
    const std::string_view reason = kReportReasons[_reportReasonIdx];
    // The row may still be there when the controller is not, so the handlers hold this handle and
    // test it on each press instead of using the reference.
    const Ref<LumivexBattleController> match = &battle;
    Object* row = &AddListCard("ModRow_" + name, &list, 46,
                               {.Fill = {0.14f, 0.13f, 0.12f, 0.95f},
                                .Outline = isAlly ? ColRarityBlue : ColCrimson,
                                .Thickness = 1.1f})
                       ->object();
    AddLabel("Info", row,
             format("{0}  {1}  •  {2}  •  K/D: {3}/{4}", isAlly ? "[ĐỒNG ĐỘI]" : "[ĐỘI ĐỊCH]",
                    InlineLiteral(name), kClassWords[player.Occupation], player.Kills, player.Deaths),
             {.At = {0.025f, 0.08f, 0.55f, 0.92f}, .Size = 12, .Align = Align::MiddleLeft});

    // The name is trimmed for this lookup alone; the report and the vote receive it as the
    // scoreboard gives it.
    const bool reported = battle.Modes().Votes().Status().ReportedPlayerNames.contains(trim(name));
    // In an ally's row the button ends at 0.765 to leave room for the kick button from 0.775 on.
    // It can still be pressed after a report, and the toast then shows the answer of the vote
    // service.
    AddButton("BtnReportHack", row, reported ? "ĐÃ TỐ CÁO ✓" : "TỐ CÁO HACK",
              {.At = isAlly ? Anchors(0.56f, 0.14f, 0.765f, 0.86f) : Anchors(0.73f, 0.14f, 0.98f, 0.86f),
               .Fill = reported ? ColCardGlass : ColCrimson,
               .Size = 11},
              [this, match, name, reason] {
                  if (!match) return;
                  const Outcome report = match->Modes().Votes().SubmitHackReport(name, reason);
                  PlayUiClick();
                  ShowToast(InlineLiteral(report.Message));
                  _rebuild();
              });
    // The vote runs within the own team, so enemies get just the report button.
    if (!isAlly) return;
    AddActionButton("BtnStartVoteKick", row, "KÍCH (4/5)",
                    {.At = {0.775f, 0.14f, 0.98f, 0.86f}, .Size = 11, .WarmBronze = true},
                    [match, name, reason] {
                        if (!match) return;
                        const Outcome vote = match->Modes().Votes().TryStartTeamVoteKick(name, reason);
                        PlayUiClick();
                        ShowToast(InlineLiteral(vote.Message));
                        // A vote that starts closes the settings. A refused one leaves them open,
                        // with the reason in the toast.
                        if (vote) CloseActiveModal();
                    });
}

void AccountPage::AddAccountButton(Object& shell, float y0, float y1) {
    // Read once when the button is built and captured, so that the label and the action cannot
    // disagree.
    const bool onLogin = _ui.Screen() == ScreenState::Login;
    AddButton("LogoutOrClearAccBtn", &shell, onLogin ? "Xóa TK đã lưu" : "Đổi tài khoản",
              {.At = {0.63f, y0, 0.795f, y1},
               .Fill = {0.45f, 0.15f, 0.15f, 0.96f},
               .Fit = {9, 12},
               .Subject = "accounts"},
              [this, onLogin] {
                  PlayUiClick();
                  if (onLogin)
                      ForgetSavedAccounts();
                  else
                      SwitchAccount();
              });
}

// Keeps the saved accounts. The match is left while the battle is still the current screen, which
// LeaveMatchFromSettings requires.
void AccountPage::SwitchAccount() {
    CloseActiveModal();
    // Otherwise the match would go on behind the login screen.
    LeaveMatchFromSettings(_ui);
    if (LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance())
        cloud->DisconnectAllOnlineSockets();
    ShowScreen(ScreenState::Login);
}

void AccountPage::ForgetSavedAccounts() {
    // Clears the list before the two refreshes, so that the login controls and the count on the
    // account card are drawn from the emptied list.
    ClearAllSavedAccounts();
    RefreshLoginSavedAccountControls();
    _rebuild();
    ShowToast("Đã xóa toàn bộ danh sách tài khoản đã lưu trên thiết bị!");
}

void AccountPage::OpenServerPickerModal() {
    const Ref<Object> body =
        _ui.Modals().CreateModalShell("CHỌN ĐỊA CHỈ MÁY CHỦ GAME", {0.24f, 0.24f, 0.76f, 0.76f});
    if (!body) return;
    const Ref<LumivexNetworkManager> network = LumivexNetworkManager::Instance();
    // Starts with the host in use, or with the local machine when there is no network manager.
    const Ref<InputField> host = CreateLuxuryInput("HostInp", body, "IP / Hostname máy chủ",
                                                   network ? network->State().ServerHost : "127.0.0.1");
    SetAnchors(host, {0.08f, 0.56f, 0.92f, 0.74f});
    AddButton("SaveSrv", body, "ÁP DỤNG MÁY CHỦ",
              {.At = {0.18f, 0.2f, 0.82f, 0.38f}, .Fill = ColGoldDark, .Border = ColGold, .Size = 16},
              [network, host] {
                  // Blank input keeps the previous host, and spaces around a name are cut off. The
                  // dialog closes in either case.
                  if (network && !blank(host->text())) network->State().ServerHost = trim(host->text());
                  RefreshServerPillText();
                  CloseActiveModal();
              });
}

} // namespace lumivex
