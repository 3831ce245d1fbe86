/*
 * Builds the reward dialogs of the lobby: VIP levels, sign-in gifts, daily missions and gift
 * codes. The first three draw their state from `LumivexGameSystems`; a press hands the claim to
 * the system in charge, and on success the lobby header is refreshed and the dialog is opened
 * again, so their widgets aren't updated in place. Labels and colours mirror the state but block
 * no press, and the called system decides. The gift code form differs: its coroutine waits for the
 * service and writes the answer into the widgets that still exist. A VIP activation also starts a
 * cloud sync that nobody waits for.
 */
#include "ui/lobby/social/reward_modals.h"

#include "engine/clock.h"
#include "engine/task.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "net/cloud/online_mail.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "progression/growth/mission_entry.h"
#include "progression/growth/mission_log.h"
#include "progression/player_limits.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/rewards/vip_pass.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/list_rows.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

using namespace eng;

namespace {

constexpr Anchors kLargeModal = Anchors::Spans({0.04f, 0.96f}, {0.05f, 0.95f});
constexpr Color kWarmBackground{0.09f, 0.1f, 0.12f, 0.98f};

// Lies outside the range of real levels, which start at 0. It is passed to `TryActivateVipLevel`
// as it is, so the meaning of the value has to stay the same on both sides.
constexpr int kVipTrial = -1;
constexpr int kVipColumnCount = 7;
constexpr float kVipColumnPitch = 0.115f;

struct VipColumn {
    std::string_view Label;
    int Target; ///< what its button activates; the first column has no button
};
// The order is shared by the headers, the cells of `kVipPrivileges`, the activation buttons and
// the index of the player's own column. As the trial stands second, level n from 1 up is in column
// n + 1: VIP2 is column 3. Moving an entry means changing all of these together.
constexpr std::array<VipColumn, kVipColumnCount> kVipColumns{
    {{"VIP0", 0}, {"Trial", kVipTrial}, {"VIP1", 1}, {"VIP2", 2}, {"VIP3", 3}, {"VIP4", 4}, {"VIP5", 5}}};

// One row of the table; the cells follow the order of `kVipColumns`.
struct VipPrivilege {
    std::string_view Label;
    std::array<std::string_view, kVipColumnCount> Cells;
};
// Texts for display: the table prints them and computes nothing from them, so an edit here changes
// what the player reads, not what is granted. The nine rows just fit, as the last one ends at
// 0.117 and the activation buttons begin below it at 0.105. A tenth would run into them.
constexpr VipPrivilege kVipPrivileges[] = {
    {"Cần SAO", {"0 LX", "Miễn Phí", "300 LX", "800 LX", "1,800 LX", "3,500 LX", "7,000 LX"}},
    {"Số lần lật thẻ", {"1 Lần", "2 Lần", "2 Lần", "2 Lần", "3 Lần", "3 Lần", "3 Lần"}},
    {"Tặng thêm Vàng", {"0%", "+15%", "+10%", "+20%", "+30%", "+40%", "+50%"}},
    {"Tặng thêm EXP", {"0%", "+15%", "+10%", "+20%", "+30%", "+40%", "+50%"}},
    {"Nhà Đấu Giá", {"-", "Mở", "Mở", "Mở", "Ưu tiên", "VIP", "VIP+"}},
    {"Thẻ Avatar", {"-", "-", "+2 Thẻ", "+2 Thẻ", "+3 Thẻ", "+4 Thẻ", "+5 Thẻ"}},
    {"Nhiệm vụ", {"Thường", "+10%", "+15%", "+25%", "+35%", "+45%", "+60%"}},
    {"Thư đính kèm", {"Tự động", "Khóa", "Mở", "Mở", "Mở", "Ưu tiên", "Max"}},
    {"Điểm Danh", {"1x", "VIP", "VIP", "VIP+", "VIP++", "Siêu", "Max"}},
};

constexpr std::string_view kGold = "ui/skinf/skin_common_jinbi.tga",
                           kSilverKey = "ui/skinf/skin_baoxiang_yaoshi_yin_02.tga",
                           kGoldKey = "ui/skinf/skin_baoxiang_yaoshi_jin_02.tga";

/// What `TryClaimCumulativeSignReward` pays for the milestone.
std::vector<std::string> MilestoneIcons(int days, const SignInCalendar& calendar) {
    // Three icons are common to all milestones. From 22 days two more follow, from 16 to 21 days
    // two others, and below 16 a single gem whose colour is the remainder of `days` divided by
    // `kGemColors`. The larger bound has to be tested first, or 22 days would end up in the middle
    // group.
    std::vector<std::string> icons{std::string(kGold), std::string(kSteelIconPath),
                                   "ui/skinf/lobby/wim_composite.tga"};
    if (days >= 22)
        icons.insert(icons.end(), {calendar.NewRareCardSid() ? "ui/skinf/skin_avatarcard.tga"
                                                             : "ui/skinf/skin_common_xingbi.tga",
                                   ResolveGemIconPath(3, 4)});
    else if (days >= 16)
        icons.insert(icons.end(), {std::string(kGoldKey), "ui/skinf/skin_common_duihuanquan.tga"});
    else
        icons.push_back(ResolveGemIconPath(days % kGemColors, 2));
    return icons;
}

// Takes the `Target` of a column as well as a player's level. The trial needs its own branch
// because -1 would otherwise become part of the file name.
Ref<Sprite> VipIcon(int levelOrTrial) {
    if (levelOrTrial == kVipTrial) return ArchiveSprite({"ui/skinf/skin_vip_temp.tga"});
    return ArchiveSprite({format("ui/skinf/skin_vip_lv{0}.tga", levelOrTrial)});
}

// A running trial hides the level the player holds. The clamp keeps the file name within the
// levels from 0 to `kMaxVipLevel`.
Ref<Sprite> PlayerVipIcon(const PlayerState& player) {
    return VipIcon(player.IsVipTrial ? kVipTrial : std::clamp(player.VipLevel, 0, kMaxVipLevel));
}

Anchors VipCell(int column, float y0, float y1) {
    // Columns start 0.115 apart and are 0.111 wide, which leaves a gap of 0.004. Column 1 spans
    // 0.3 to 0.411 and column 6 ends at 0.986, inside the header bar. Headers, cells and
    // activation buttons all use this, so they stay in line.
    const float x = 0.185f + kVipColumnPitch * static_cast<float>(column);
    return {x, y0, x + 0.111f, y1};
}

// `ownColumn` is an index into `kVipColumns`, not a VIP level. A value outside 0 to 6 highlights
// no column.
void BuildVipTable(Object* panel, int ownColumn) {
    constexpr Color kHeaderFill{0.32f, 0.2f, 0.12f, 0.98f};
    constexpr float kHeaderBottom = 0.81f, kHeaderTop = 0.895f;
    AddCard("TblHdr", panel, {.At = {0.01f, kHeaderBottom, 0.99f, kHeaderTop}, .Fill = kHeaderFill});
    for (int column = 0; column < kVipColumnCount; ++column) {
        Object* header = CreateFullscreenPanel(format("ColHdr_{0}", column), panel);
        SetAnchors(header, VipCell(column, kHeaderBottom, kHeaderTop));
        AddIcon(format("ColIc_{0}", column), header, VipIcon(kVipColumns[column].Target),
                {0.1f, 0.15f, 0.46f, 0.85f});
        AddLabel(format("ColTx_{0}", column), header, kVipColumns[column].Label,
                 {.At = {0.5f, 0.08f, 1, 0.92f},
                  .Size = 12,
                  .Ink = column == ownColumn ? InkGold : InkWhite,
                  .Align = Align::MiddleLeft});
    }
    for (int row = 0; row < static_cast<int>(std::size(kVipPrivileges)); ++row) {
        // Rows are 0.077 apart and 0.072 high. The first starts at 0.805, just under the header's
        // lower edge at 0.81, and row 2 spans 0.651 down to 0.579.
        const float top = 0.805f - 0.077f * static_cast<float>(row), bottom = top - 0.072f;
        const Ref<Image> title =
            AddCard(format("RHdr_{0}", row), panel, {.At = {0.01f, bottom, 0.18f, top}, .Fill = kHeaderFill});
        AddLabel("RTx", &title->object(), kVipPrivileges[row].Label,
                 {.At = {0.08f, 0.05f, 0.96f, 0.95f}, .Size = 11, .Align = Align::MiddleLeft});
        for (int column = 0; column < kVipColumnCount; ++column) {
            const bool own = column == ownColumn;
            const Ref<Image> cell = AddCard(format("Cell_{0}_{1}", row, column), panel,
                                            {.At = VipCell(column, bottom, top),
                                             .Fill = own ? ColCardActive : Color(0.14f, 0.16f, 0.19f, 0.94f),
                                             .Outline = own ? ColGold : Color(0.38f, 0.32f, 0.24f, 0.55f),
                                             .Thickness = own ? 1.4f : 0.8f});
            AddLabel("V", &cell->object(), kVipPrivileges[row].Cells[column],
                     {.Size = 11,
                      .Ink = own ? InkGold : InkWhite,
                      .Font = own ? FontStyle::Bold : FontStyle::Normal});
        }
    }
}

/// The service sends the VIP gift mails once it has seen the new level.
Routine SyncOnlineVipActivationAndMailsAsync() {
    // The save has to finish before the pull, which otherwise would ask for mails that the service
    // hasn't yet had a reason to send.
    if (LumivexCloudOnlineService* cloud = SignedInCloud())
        co_await cloud->Profile().SaveProfileToCloudAsync();
    // The service is asked for again rather than kept from above, because the player may have
    // signed out during the save.
    if (LumivexCloudOnlineService* cloud = SignedInCloud()) co_await cloud->Profile().PullGmSyncNowAsync();
}

void AddRibbon(std::string_view name, Object* parent, std::string_view title, int size, const Anchors& at,
               float outline) {
    const Ref<Image> ribbon =
        AddCard(name, parent, {.At = at, .Fill = ColCardActive, .Outline = ColGold, .Thickness = outline});
    AddLabel("Title", &ribbon->object(), title, {.Size = size, .Ink = InkGold});
}

// Draws the month of `today` with weeks that start on Sunday. Six rows are needed at worst: 31
// days beginning on a Saturday take 6 + 31 = 37 cells, more than five rows hold.
void BuildCalendar(Object* card, const LocalDate& today, const SidSet& signedDays) {
    // Sunday comes first, so `today.weekday` must be 0 on Sundays for the numbers to stand under
    // the right names.
    constexpr std::array<std::string_view, 7> kWeekdays{"CN", "2", "3", "4", "5", "6", "7"};
    constexpr int kColumns = 7, kCells = 42;
    const auto cellAt = [](int column, float y0, float y1) {
        const float x = 0.03f + 0.134f * static_cast<float>(column);
        return Anchors(x, y0, x + 0.128f, y1);
    };
    Object* box =
        &AddCard("CalBox", card, {.At = {0.04f, 0.305f, 0.96f, 0.82f}, .Fill = kWarmBackground})->object();
    const Ref<Image> month =
        AddCard("MonthHdr", box, {.At = {0.03f, 0.865f, 0.97f, 0.975f}, .Fill = {0.18f, 0.38f, 0.22f}});
    AddLabel("Title", &month->object(), format("Năm {0} Tháng {1}", today.year, today.month), {});
    for (int column = 0; column < kColumns; ++column)
        AddLabel(format("Dow_{0}", column), box, kWeekdays[column],
                 {.At = cellAt(column, 0.77f, 0.855f), .Size = 11, .Ink = InkGold});

    // Counts back from today to the weekday of the 1st. If the 18th is a Wednesday (3), then 17 %
    // 7 = 3 and (3 + 7 - 3) % 7 = 0, so the month began on a Sunday. Adding 7 first keeps the
    // difference from going below zero, as on a Sunday the 5th: (0 + 7 - 4) % 7 = 3, a Wednesday.
    const int firstWeekday = (today.weekday + kColumns - (today.day - 1) % kColumns) % kColumns;
    const int monthLength = daysInMonth(today.year, today.month);
    for (int i = 0; i < kCells; ++i) {
        // Cells before the 1st get numbers below 1. With a first weekday of 3, cell 0 is day -2
        // and cell 3 is day 1.
        const int day = i + 1 - firstWeekday, row = i / kColumns;
        const bool isToday = day == today.day;
        const float top = 0.755f - 0.122f * static_cast<float>(row);
        Object* cell = &AddCard(format("Day_{0}", i), box,
                                {.At = cellAt(i % kColumns, top - 0.114f, top),
                                 .Fill = isToday ? ColCardActive : Color(0.15f, 0.17f, 0.21f, 0.96f),
                                 .Outline = ColGold,
                                 .Thickness = isToday ? 1.4f : 0})
                            ->object();
        // Comes after the card is made, so cells without a day still show their background and the
        // grid stays complete.
        if (day < 1 || day > monthLength) continue;
        if (signedDays.contains(day)) {
            const Ref<Image> mark =
                AddIcon("SignedMk", cell, GetV48MinimapCircleMaskSprite(), {0.03f, 0.46f, 0.36f, 1});
            mark->setColor(ColEmerald);
            AddLabel("Tick", &mark->object(), "✓", {.Size = 10});
        }
        AddLabel("N", cell, std::to_string(day), {.Size = 11, .Ink = isToday ? InkGold : InkWhite});
    }
}

} // namespace

// Serves as the redraw too: `Activate` calls it again after a success, and everything is read
// anew.
void VipModal::OpenVipModal() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const Ref<Object> body = _ui.Modals().CreateModalShell("ĐẶC QUYỀN VIP LUMIVEX", kLargeModal);
    if (!body) return;
    Object* panel = &AddCard("VipWarmBg", body, {.Fill = kWarmBackground})->object();
    BuildStatusRow(panel, *systems);
    BuildVipTable(panel, systems->Vip().GetEffectiveVipColumnIndex());
    BuildActivationButtons(panel, *systems);
}

void VipModal::BuildStatusRow(Object* panel, const LumivexGameSystems& systems) {
    constexpr float kBottom = 0.905f, kTop = 0.98f;
    AddLabel("CurVipLbl", panel, "VIP:",
             {.At = {0.02f, kBottom, 0.08f, kTop}, .Size = 15, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddIcon("CurVipIc", panel, PlayerVipIcon(systems), {0.085f, kBottom, 0.15f, kTop});
    // The trial is tested first, since a player on trial may have any level stored, 0 included.
    // The days left are mentioned only for a level of 1 or more without a trial.
    const std::string tag = systems.IsVipTrial ? "VIP Trial (lần đăng nhập này) — Vô vàn quà tặng!"
                            : systems.VipLevel < 1 ? "VIP0 — Nâng cấp VIP = Vô vàn quà tặng!"
                                                   : format("VIP {0} ({1} ngày) — Vô vàn quà tặng!",
                                                            systems.VipLevel, systems.VipDaysRemaining);
    AddLabel("TagTx", panel, tag,
             {.At = {0.25f, kBottom, 0.78f, kTop}, .Size = 14, .Align = Align::MiddleRight});
    // Offers the level after the present one: at level 2 the button reads "Mở VIP 3". At the
    // highest level it stays in place and asks for that same level again, and the player gets
    // whatever message the activation returns.
    const bool highest = systems.VipLevel >= kMaxVipLevel;
    const int next = highest ? kMaxVipLevel : systems.VipLevel + 1;
    AddButton("BtnMoVip", panel, highest ? "VIP Tối Đa" : format("Mở VIP {0}", next),
              {.At = {0.8f, 0.9f, 0.985f, 0.988f},
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 14,
               .Subject = std::to_string(next)},
              [this, next] { Activate(next); });
}

// Starts at column 1 because VIP0 is what everyone has without activating anything.
void VipModal::BuildActivationButtons(Object* panel, const LumivexGameSystems& systems) {
    for (int column = 1; column < kVipColumnCount; ++column) {
        const int target = kVipColumns[column].Target;
        // A level includes those below it: at VIP3 the buttons for VIP1 to VIP3 read as held, and
        // VIP4 and VIP5 can be activated. The trial isn't part of that order and has its own flag.
        const bool held = target == kVipTrial ? systems.IsVipTrial : systems.VipLevel >= target;
        const std::string label = held                  ? "Đang Có"
                                  : target == kVipTrial ? "Dùng Thử"
                                                        : format("Kích VIP{0}", target);
        AddButton(format("ActVip_{0}", column), panel, label,
                  {.At = VipCell(column, 0.015f, 0.105f),
                   .Fill = held ? Color(0.16f, 0.52f, 0.26f, 0.96f) : Color(0.54f, 0.32f, 0.16f, 0.96f),
                   .Border = ColGold,
                   .Size = 10,
                   .Subject = label},
                  [this, target] { Activate(target); });
    }
}

// Both the status row and the table's buttons end here, the trial with `kVipTrial` as its target.
// A refusal changes nothing on screen except for the toast.
void VipModal::Activate(int target) {
    const Outcome activation = LumivexGameSystems::Instance()->Vip().TryActivateVipLevel(target);
    if (activation) {
        PlayUiClick();
        RefreshLobbyHeader();
        OpenVipModal();
        // Started without waiting, so the new level shows at once. The sync touches no widget of
        // this modal, so it doesn't matter if the modal is closed in the meantime.
        _ui.run(SyncOnlineVipActivationAndMailsAsync());
    }
    ShowToast(activation.Message);
}

// Draws the daily card with the calendar on the left and one row for each milestone on the right.
// `ShowResult` opens it again after a successful claim.
void SignInModal::OpenPcDailySignInModal() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const Ref<Object> body = _ui.Modals().CreateModalShell("ĐIỂM DANH HÀNG NGÀY & QUÀ TÍCH LŨY", kLargeModal);
    if (!body) return;
    Object* panel = &AddCard("SignWarmBg", body, {.Fill = kWarmBackground})->object();
    BuildDailyCard(panel, *systems);
    AddRibbon("RightRibbon", panel, "Quà Điểm Danh Tích Lũy", 17, {0.42f, 0.895f, 0.92f, 0.98f}, 1.3f);
    // The total is the size of the same set that puts the ticks in the calendar, so the two agree.
    AddLabel("SubCnt", panel,
             format("Số ngày tích lũy trong tháng: {0} ngày", systems->SignedDaysOfCurrentMonth.size()),
             {.At = {0.36f, 0.835f, 0.98f, 0.895f}, .Size = 14, .Align = Align::MiddleLeft});
    for (int row = 0; row < static_cast<int>(CumulativeSignMilestones.size()); ++row)
        BuildMilestoneRow(panel, *systems, row);
}

void SignInModal::BuildDailyCard(Object* panel, LumivexGameSystems& systems) {
    Object* card = &AddCard("LeftSignCard", panel,
                            {.At = {0.012f, 0.02f, 0.345f, 0.975f}, .Outline = ColGold, .Thickness = 1.6f})
                        ->object();
    AddRibbon("LeftRibbon", card, "Quà Điểm Danh Ngày", 14, {0.04f, 0.905f, 0.96f, 0.985f}, 1.2f);
    Object* vip =
        &AddCard("VipRow", card, {.At = {0.04f, 0.83f, 0.96f, 0.895f}, .Fill = kWarmBackground})->object();
    AddLabel("Title", vip, "VIP:", {.At = {0.05f, 0, 0.3f, 1}, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddIcon("VB", vip, PlayerVipIcon(systems), {0.34f, 0.1f, 0.56f, 0.9f});
    // The date comes from the clock of the game systems, which thereby decides both the month
    // shown and the highlighted day.
    BuildCalendar(card, systems.Clock().Today(), systems.SignedDaysOfCurrentMonth);

    Object* gift =
        &AddCard("SignDailyRew", card, {.At = {0.04f, 0.145f, 0.96f, 0.295f}, .Fill = kWarmBackground})
             ->object();
    AddLabel("Title", gift, "Phần thưởng điểm danh",
             {.At = {0.04f, 0.66f, 0.96f, 0.96f}, .Size = 11, .Ink = InkGold});
    AddIcon("RIc1", gift, ArchiveSprite({kGold}), {0.3f, 0.1f, 0.48f, 0.62f});
    AddIcon("RIc2", gift, ArchiveSprite({kSilverKey}), {0.52f, 0.1f, 0.7f, 0.62f});

    // The handlers refer to the game systems object itself, not to this function's parameter, so
    // they remain usable after it returns. Both buttons make the same call, and the flag tells the
    // VIP gift from the normal one. They can be pressed again after signing, which then brings the
    // message of the refused claim.
    AddButton("BtnSignNormal", card, systems.SignedToday ? "Đã Điểm Danh" : "Điểm Danh!",
              {.At = {0.04f, 0.02f, 0.48f, 0.132f},
               .Fill = systems.SignedToday ? ColCardGlass : ColEmerald,
               .Size = 13},
              [this, &systems] { ShowResult(systems.SignIn().TryClaimDailyCalendarSign(false)); });
    AddButton("BtnSignVip", card, systems.VipSignedToday ? "VIP Đã Nhận" : "Quà VIP!",
              {.At = {0.52f, 0.02f, 0.96f, 0.132f},
               .Fill = systems.VipSignedToday ? ColCardGlass : ColGoldDark,
               .Border = ColGold,
               .Size = 13},
              [this, &systems] { ShowResult(systems.SignIn().TryClaimDailyCalendarSign(true)); });
}

// A row is in one of three states: claimed, ready to claim, or short of days. The test for claimed
// comes first in the label and the button's fill, because a claimed milestone normally counts as
// reached too.
void SignInModal::BuildMilestoneRow(Object* panel, LumivexGameSystems& systems, int row) {
    const int days = CumulativeSignMilestones[row];
    // What counts is how many days were signed this month, not that they follow one another:
    // signing on the 1st, 5th and 9th makes 3.
    const bool reached = systems.SignedDaysOfCurrentMonth.size() >= days;
    const bool claimed = systems.ClaimedCumulativeSignDays.contains(days);
    // Rows are 0.133 apart and 0.12 high. Row 5 spans 0.165 down to 0.045, so six milestones fit
    // and a seventh would leave the panel.
    const float top = 0.83f - 0.133f * static_cast<float>(row);
    Object* card = &AddCard(format("CumRow_{0}", days), panel,
                            {.At = {0.36f, top - 0.12f, 0.985f, top},
                             .Fill = reached && !claimed ? ColCardActive : Color(0.14f, 0.16f, 0.19f, 0.96f),
                             .Outline = reached ? ColGold : Color(0.42f, 0.36f, 0.26f, 0.65f),
                             .Thickness = 1.2f})
                        ->object();
    const Ref<Image> tag =
        AddCard("DayTag", card, {.At = {0.008f, 0.08f, 0.185f, 0.92f}, .Fill = kWarmBackground});
    AddLabel("Title", &tag->object(), format("{0} ngày", days), {.Ink = InkGold});
    int column = 0;
    // There is room for five boxes, the most that `MilestoneIcons` returns: the fifth ends at
    // 0.755 and the claim button starts at 0.8. A sixth would reach 0.87 and lie under the button.
    for (const std::string& icon : MilestoneIcons(days, systems.SignIn())) {
        const float x = 0.2f + 0.115f * static_cast<float>(column);
        // `column` moves on inside the name, after `x` has been computed from it. Code added below
        // this line would see the number of the next box.
        const Ref<Image> box = AddCard(format("RewIc_{0}_{1}", row, column++), card,
                                       {.At = {x, 0.12f, x + 0.095f, 0.88f},
                                        .Fill = kWarmBackground,
                                        .Outline = ColCyan,
                                        .Thickness = 1.1f});
        AddIcon("Ic", &box->object(), ArchiveSprite({icon}), {0.08f, 0.08f, 0.92f, 0.92f});
    }
    const Color fill = claimed   ? ColCardGlass
                       : reached ? Color(0.16f, 0.54f, 0.24f, 0.98f)
                                 : Color(0.32f, 0.32f, 0.34f, 0.92f);
    AddButton(format("Claim_{0}", days), card,
              claimed   ? "Đã Nhận"
              : reached ? "Nhận"
                        : "Chưa đủ",
              {.At = {0.8f, 0.16f, 0.98f, 0.84f}, .Fill = fill, .Border = reached ? ColGold : ColTextDim},
              [this, &systems, days] { ShowResult(systems.SignIn().TryClaimCumulativeSignReward(days)); });
}

// Shared by the daily gifts and the milestones. After a success the modal is built again, which
// renews the ticks, the total and the state of all rows at once; after a refusal it is left
// standing and only the message appears.
void SignInModal::ShowResult(const Outcome& claim) {
    if (claim) {
        PlayUiClick();
        RefreshLobbyHeader();
        OpenPcDailySignInModal();
    }
    ShowToast(claim.Message);
}

void MissionsModal::OpenMissionsModal() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const Ref<Object> body = _ui.Modals().CreateModalShell("NHIỆM VỤ CHIẾN ĐẤU NGÀY",
                                                           Anchors::Spans({0.18f, 0.82f}, {0.14f, 0.86f}));
    if (!body) return;
    const Ref<Object> list = CreateScrollVertical(body, {0.04f, 0.05f, 0.96f, 0.82f}, 10);
    for (const MissionEntry& mission : systems->Missions) {
        Object* row = &AddListCard("Mis_" + mission.Id, list, 76, {})->object();
        AddLabel("Nm", row,
                 format("{0} ({1}/{2}) • Thưởng {3:N0}V", mission.Title, mission.Progress, mission.Target,
                        mission.RewardGold),
                 {.At = {0.04f, 0.1f, 0.7f, 0.9f}, .Size = 15, .Align = Align::MiddleLeft});
        // A mission that was claimed keeps its progress in the label, so the flag has to be tested
        // as well as the count.
        const bool claimable = !mission.Claimed && mission.Progress >= mission.Target;
        // The handler gets a copy of the id, not a reference to the mission, so it doesn't depend
        // on where the entry lies in the list at the time of the press.
        const LabeledButton claim = AddButton(
            "Clm", row, mission.Claimed ? "ĐÃ NHẬN" : "NHẬN",
            {.At = {0.74f, 0.16f, 0.96f, 0.84f}, .Fill = claimable ? ColEmerald : ColCardGlass, .Size = 14},
            [this, systems, id = mission.Id] {
                // Unlike the other claims here, a refusal ends without a message, so pressing the
                // button of an unfinished mission does nothing visible.
                if (!systems->MissionProgress().TryClaimMissionReward(id)) return;
                PlayCue(&MobileSoundSynthesizer::PlayUiRankUp);
                RefreshLobbyHeader();
                OpenMissionsModal();
            });
        // This merely dims the button. A press still reaches the handler, where
        // `TryClaimMissionReward` has the last word.
        if (!claimable) claim.Face->object().getOrAdd<CanvasGroup>()->alpha = 0.5f;
    }
}

void GiftCodeModal::OpenOnlineGiftcodeModal() {
    const Ref<Object> body =
        _ui.Modals().CreateModalShell("Mã Quà", Anchors::Spans({0.23f, 0.77f}, {0.24f, 0.76f}));
    if (!body) return;
    Object* well =
        &AddCard("GiftcodeWell", body, {.Outline = {0.66f, 0.52f, 0.28f, 0.82f}, .Thickness = 1.4f})
             ->object();
    AddLabel("Sub", well,
             "Nhập Mã Quà Tặng sự kiện từ Hệ Thống & GM để nhận Vàng, Tem, Sao, Chìa Khóa, VIP "
             "hoặc Vũ Khí trực tiếp!",
             {.At = {0.06f, 0.66f, 0.94f, 0.9f}, .Ink = {0.96f, 0.88f, 0.68f}});
    const Ref<InputField> input =
        CreateLuxuryInput("InpGiftcode", well, "Nhập mã quà tặng (VD: BANMOI4185)...", "");
    SetAnchors(input, {0.08f, 0.43f, 0.92f, 0.62f});
    // Starts out empty; `Redeem` writes the progress and then the answer into it.
    const Ref<Text> status =
        AddLabel("GcStatus", well, "",
                 {.At = {0.08f, 0.29f, 0.92f, 0.41f}, .Size = 12, .Ink = InkGold, .Fit = {9, 12}});
    const Ref<Button> button = AddActionButton("BtnRedeemGc", well, "NHẬN THƯỞNG MÃ QUÀ",
                                               {.At = {0.2f, 0.08f, 0.8f, 0.26f}, .Size = 15})
                                   .Button;
    // Added after the button is made because the handler needs the button itself, to disable it
    // while the service is working.
    button->clicked.add([this, input, status, button] { _ui.run(Redeem(input, status, button)); });
    PressOnReturn(input, button);
}

// The references are taken by value, so they live in the coroutine's frame and can be tested after
// the wait. Before the wait they are used untested, since a press has just come from these
// widgets.
Routine GiftCodeModal::Redeem(Ref<InputField> input, Ref<Text> status, Ref<Button> button) {
    PlayUiClick();
    // Keeps a second press from sending the same code again before the answer is here.
    button->setInteractable(false);
    status->setText("Đang xác thực Mã Quà trên máy chủ Online...");
    // Copied before the wait, so typing in the field meanwhile doesn't alter the code that was
    // sent.
    const std::string code = input->text();
    const Outcome redeemed =
        co_await LumivexCloudOnlineService::EnsureExists().Mail().RedeemGiftcodeAsync(code);
    const std::string message = InlineLiteral(redeemed.Message);
    // The modal may have been closed during the wait, so each widget is tested on its own. The
    // button is enabled after a failure and a success alike, which lets the player enter another
    // code.
    if (button) button->setInteractable(true);
    if (status) status->setText(message);
    // Shown in addition to the status line, so the answer still reaches a player who has closed
    // the form.
    ShowToast(message);
    if (!redeemed) co_return;
    PlayCue(&MobileSoundSynthesizer::PlayUiChestOpen);
    // Outside the lobby there is nothing to refresh, but the gift has been granted and the sound
    // has been played. The form isn't opened again, so the code and the message stay readable.
    if (_ui.Screen() != ScreenState::Lobby) co_return;
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

} // namespace lumivex
