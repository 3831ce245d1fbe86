/*
 * Draws the browser of park channels and takes the player from a chosen channel into its room and
 * battle scene. The build methods lay out a poster, a reward box, the channel table and a row of
 * buttons; a tap on a table row changes _selected and asks for a rebuild. Both enter buttons meet
 * in EnterV512SocialParkChannel, which picks a channel, writes it into the shared MatchSetup
 * through SelectPark, then connects and loads the battle. The manager's dialog stands apart: it
 * gives the daily gift, whose claimed flag lives in LumivexGameSystems, and starts a dance.
 */
#include "ui/rooms/park_view.h"

#include "battle/battle_controller.h"
#include "battle/player/avatar_gestures.h"
#include "battle/player/player_facade.h"
#include "battle/state/battle_queries.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/wallet.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// Shared by the reward box and the channel list so that their edges line up; the poster ends at
// 0.248, just left of it.
constexpr Anchors::Span kRightColumn{0.26f, 0.986f};
// The header and the rows both use these columns, so the Cells in BuildChannelList must keep this
// order.
constexpr RoomColumn kColumns[] = {{"NO", 0.01f, 0.11f},
                                   {"Tên Công Viên", 0.11f, 0.6f, Align::MiddleLeft},
                                   {"Người chơi", 0.6f, 0.8f},
                                   {"Trạng thái", 0.8f, 0.99f}};

// Tries three pictures in turn and takes the first that loads, so the order of the calls is the
// order of preference.
void BuildPoster(Object* root) {
    Ref<Sprite> art = LoadV508UiSprite("ui_v512_pc_park_art");
    if (!art) art = ArchiveSprite({"ui/skinf/skin_park_art.tga"});
    if (!art) art = LoadV508UiSprite("ui_v508_practice_side_banner");
    AddRoomPoster("ParkPoster", root,
                  {.At = {0.014f, 0.022f, 0.248f, 0.896f},
                   .Art = art,
                   .Aspect = 0.41694915f,
                   .Caption =
                       "Dạo chơi, trò chuyện và nhảy múa cùng bạn bè thoải mái.\nTrong Công Viên không có "
                       "chiến đấu và có thể rời khỏi bất cứ lúc nào không bị phạt.",
                   .ShadeHeight = 0.29f});
}

void BuildRewardBox(Object* root) {
    Object* box = AddRoomWell("ParkRewardBox", root, Anchors::Spans(kRightColumn, {0.74f, 0.896f}));
    AddIcon("ParkIcon", box, ParkIconSprite(), {0.012f, 0.1f, 0.125f, 0.9f});
    AddRoomLabel(
        "RewardTitle", box, "★ Thưởng Công Viên (Chuẩn PC)",
        {.At = {0.14f, 0.56f, 0.66f, 0.94f}, .Size = 14, .Ink = ColGold, .Align = Align::MiddleLeft});
    AddRoomLabel(
        "RewardText", box,
        "Ở trong Công Viên đủ mỗi 30 phút sẽ nhận được 500 Vàng + 1,000 EXP (gặp NPC nhận thêm quà ngày!)",
        {.At = {0.14f, 0.06f, 0.985f, 0.54f}, .Size = 12, .Align = Align::MiddleLeft});
    // The remainder shows progress within the current period, not the whole stay. A remainder of
    // 125 seconds reads 02:05. The text is fixed when the box is built and moves on with the next
    // build.
    const int seconds =
        static_cast<int>(std::fmod(RoomContext::Setup().ParkStayElapsedSeconds, kParkPeriodSeconds));
    const Ref<Image> pill = AddCard(
        "ParkStayPill", box, {.At = {0.67f, 0.58f, 0.985f, 0.92f}, .Fill = {0.08f, 0.22f, 0.13f, 0.96f}});
    AddRoomLabel("Txt", &pill->object(),
                 format("Tích lũy: {0:00}:{1:00} / 30:00", seconds / 60, seconds % 60),
                 {.At = {0.04f, 0, 0.96f, 1}, .Size = 12, .Ink = ColRarityGreen});
}

bool IsFull(const V512ParkChannelEntry& channel) { return channel.CurrentPlayers >= channel.MaxPlayers; }

// Returns the index of the fullest channel that still has room. Ties go to the lower index, since
// max_element keeps the first maximum.
int BusiestOpenChannel(const ParkState& parks) {
    const auto busiest = std::ranges::max_element(parks.Channels, {}, [](const auto& channel) {
        // A full channel counts as -1, below even an empty one. With 16/16, 9/16 and 0/16 the keys
        // are -1, 9 and 0, so the second channel wins. If each one is full, the result is index 0,
        // and the caller must test it again.
        return IsFull(channel) ? -1 : channel.CurrentPlayers;
    });
    return static_cast<int>(busiest - parks.Channels.begin());
}

void ClaimDailyGift() {
    // The toast below and the dialog's button spell these amounts out as text, so a change here
    // needs the same change there.
    constexpr int kGiftGold = 500, kGiftExp = 1000;
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems) return;
    // exchange sets the flag and returns its old value in one step, so a repeated tap finds it set
    // and pays nothing. That tap leaves the dialog open.
    if (std::exchange(systems->ParkNpcDailyGiftClaimed, true))
        return ShowToast("Hôm nay bạn đã nhận quà Công Viên rồi!");
    Earn(systems->LocalGold, kGiftGold);
    Earn(systems->PlayerExp, kGiftExp);
    // Sent after both amounts are added, so that listeners see the finished sums.
    systems->NotifyChanged();
    PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
    ShowToast("★ Nhận thưởng Công Viên thành công: +500 Vàng + 1,000 EXP!");
    // The dialog chose its greeting and button text when it opened; closing it keeps the old offer
    // from staying on screen.
    CloseActiveModal();
}

void StartDance() {
    PlayUiClick();
    CloseActiveModal();
    RoomContext::Battle().Player().Gestures().TriggerOriginalAvatarGesture("dancec");
    ShowToast("★ Bắt đầu Vũ Điệu Công Viên cùng bạn bè!");
}

} // namespace

// The order of the tests decides the overlaps: full comes first, so 16/16 isn't reported as merely
// busy, and a 0/0 channel counts as full rather than empty. With 16 places, 0 is empty, 1 to 10
// open, 11 to 15 busy. The text views point at string literals and stay valid.
ParkOccupancyLabel GetV512ParkStateLabel(int cur, int max) {
    constexpr int kBusy = 11;
    if (cur >= max) return {"Đầy", {1, 0.44f, 0.4f}};
    if (cur <= 0) return {"Trống", {0.62f, 0.88f, 1}};
    if (cur >= kBusy) return {"Nhộn nhịp", {1, 0.86f, 0.34f}};
    return {"Đang mở", {0.46f, 0.96f, 0.58f}};
}

// Built from ParkId alone, so players who pick the same channel ask for the same room: ParkId 3
// gives "park-3".
std::string ParkRoomId(const V512ParkChannelEntry& park) { return format("park-{0}", park.ParkId); }

void SelectPark(const V512ParkChannelEntry& park) {
    constexpr int kMinVisitors = 4, kMaxVisitors = 12;
    // An unknown map code falls back to LEVEL1. If that is missing too, the map chosen earlier
    // stays selected, but the visit is still set up as a park.
    int map = FindMapIndexByCode(RoomContext::Content(), park.PreferredMapCode);
    if (map < 0) map = FindMapIndexByCode(RoomContext::Content(), "LEVEL1");
    if (map >= 0) RoomContext::Battle().SelectMapByIndex(map);
    MatchSetup& setup = RoomContext::Setup();
    // After the map, whose own mode would replace it.
    setup.SelectedGameMode = GameMode::Park;
    setup.ActiveParkChannelId = park.ParkId;
    setup.ActiveParkChannelName = format("Công Viên {0}", park.ParkId);
    // The shown number of visitors stays between 4 and 12 whatever the channel reports: 2 becomes
    // 4, 9 stays 9 and 15 becomes 12.
    setup.ActiveParkVisitorTargetCount = std::clamp(park.CurrentPlayers, kMinVisitors, kMaxVisitors);
    // The title comes from the channel, not from the map that stands behind it.
    setup.SelectedMapDisplayName = park.Name;
}

void ParkView::BuildV512CongVienParkBrowserView(Object& panel) {
    Object* root = AddRoomViewRoot("V512CongVienRoot", panel, "Công Viên");
    BuildPoster(root);
    BuildRewardBox(root);
    BuildChannelList(root);
    BuildButtons(root);
}

void ParkView::BuildChannelList(Object* root) {
    // Anchors grow upwards, so each row sits one pitch lower: row 0 spans 0.706 to 0.858 and row 1
    // spans 0.54 to 0.692, leaving a gap of 0.014. Five rows fit, as a sixth would reach below 0.
    constexpr float kTop = 0.858f, kPitch = 0.166f, kHeight = 0.152f;
    constexpr Anchors::Span kWidth{0.012f, 0.988f};
    Object* list = AddRoomWell("ParkChannelList", root, Anchors::Spans(kRightColumn, {0.135f, 0.725f}));
    AddRoomTableHeader("ParkListHdr", list, Anchors::Spans(kWidth, {0.875f, 0.98f}), kColumns);
    const auto& channels = _context.Rooms.Parks.Channels;
    for (int i = 0; i < std::ssize(channels); ++i) {
        const V512ParkChannelEntry& channel = channels[i];
        const Color ink = i == _selected ? ColGold : kWhite;
        const ParkOccupancyLabel state = GetV512ParkStateLabel(channel.CurrentPlayers, channel.MaxPlayers);
        const float top = kTop - kPitch * static_cast<float>(i);
        AddRoomTableRow(format("ParkRow_{0}", i), list, kColumns,
                        {.At = Anchors::Spans(kWidth, {top - kHeight, top}),
                         .Index = i,
                         .Selected = i == _selected,
                         .Cells = {{format("{0:00}", channel.ParkId), ink},
                                   {channel.Name, ink},
                                   {format("{0} / {1} người", channel.CurrentPlayers, channel.MaxPlayers),
                                    {0.84f, 0.94f, 1}},
                                   {std::string(state.Text), state.Ink}}},
                        [this, i] {
                            PlayUiClick();
                            // A tap just moves the selection; entering is left to the buttons. The
                            // rebuild is what repaints the gold row.
                            _selected = i;
                            RebuildLobbyRightContent();
                        });
    }
}

void ParkView::BuildButtons(Object* root) {
    constexpr Anchors::Span kRow{0.024f, 0.118f};
    AddRoomButton("BtnBackToSkyHub", root, "Lùi",
                  {.At = Anchors::Spans({0.26f, 0.39f}, kRow), .Size = 14, .Icon = kBackIcon}, [this] {
                      PlayUiClick();
                      _context.Show(ArenaView::WorldHub);
                  });
    AddRoomButton("BtnParkRefresh", root, "Làm mới", {.At = Anchors::Spans({0.4f, 0.55f}, kRow), .Size = 14},
                  [] {
                      PlayUiClick();
                      ShowToast("Đã cập nhật danh sách kênh Công Viên mới nhất!");
                      RebuildLobbyRightContent();
                  });
    // Passes _selected for the sake of the signature; with autoPickOpen set the index is ignored.
    AddRoomButton("BtnParkAutoEnter", root, "Vào tự động",
                  {.At = Anchors::Spans({0.56f, 0.74f}, kRow),
                   .Fill = ColGoldDark,
                   .Border = ColGold,
                   .Size = 14,
                   .Subject = "park"},
                  [this] { EnterV512SocialParkChannel(_selected, true); });
    AddActionButton("BtnParkEnter", root, "Vào Công Viên",
                    {.At = Anchors::Spans({0.75f, 0.986f}, kRow),
                     .Icon = kEnterIcon,
                     .IconRight = 0.24f,
                     .Subject = "park"},
                    [this] { EnterV512SocialParkChannel(_selected, false); });
}

void ParkView::EnterV512SocialParkChannel(int channelIdx, bool autoPickOpen) {
    if (!RoomContext::IsReady()) return;
    ParkState& parks = _context.Rooms.Parks;
    // The clamp keeps a stale or wrong index within the list, while the automatic choice ignores
    // channelIdx.
    const int index = autoPickOpen ? BusiestOpenChannel(parks)
                                   : std::clamp(channelIdx, 0, static_cast<int>(parks.Channels.size()) - 1);
    const V512ParkChannelEntry& channel = parks.Channels[index];
    // This also catches the automatic choice when no channel has room. It runs before any state
    // changes, so a refusal leaves the selection and the match setup as they were.
    if (IsFull(channel))
        return ShowToast("Công Viên này đã đầy (16/16), hãy chọn kênh khác hoặc bấm 'Vào tự động'!");
    _selected = index;
    // The setup must be filled before the connection and the battle load, which come after it.
    SelectPark(channel);
    parks.PlayerBoardOpen = true;

    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    _context.ConnectWithSelection(ParkRoomId(channel), kCategoryPark);
    CoLoadAndEnterBattle();
}

void ParkView::OpenV512ParkNpcDialogModal() {
    if (!RoomContext::IsReady()) return;
    const Ref<Object> body = _context.Ui.Modals().CreateModalShell("NPC QUẢN LÝ CÔNG VIÊN & SỨ GIẢ QUÀ",
                                                                   {0.2f, 0.22f, 0.8f, 0.78f});
    // Without a modal body there is nothing to attach the widgets to.
    if (!body) return;
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    // Read once, for the look of the dialog. ClaimDailyGift checks the flag again at the tap.
    const bool claimed = systems && systems->ParkNpcDailyGiftClaimed;
    std::string greeting = "Chào mừng Chiến Binh đến với Công Viên Lumivex!\n";
    greeting += claimed
                    ? "• Hôm nay bạn đã nhận quà chào mừng Công Viên rồi.\n• Cứ ở trong Công Viên đủ mỗi 30 "
                      "phút hệ thống vẫn tự động cộng thêm +500 Vàng & +1,000 EXP nhé!"
                    : "• Đây là khu dạo chơi hòa bình, không có chiến đấu và rời phòng bất cứ lúc nào không "
                      "bị phạt.\n• Ở đủ mỗi 30 phút nhận 500 Vàng + 1,000 EXP. Bấm bên phải để nhận ngay Quà "
                      "Chào Mừng Công Viên hôm nay!";
    AddRoomLabel("NpcGreeting", AddRoomWell("NpcTextWell", body, {0.01f, 0.04f, 0.62f, 0.94f}), greeting,
                 {.At = {0.05f, 0.06f, 0.95f, 0.94f}, .Size = 17, .Align = Align::MiddleLeft})
        ->setLineSpacing(1.15f);

    constexpr Anchors::Span kColumn{0.645f, 0.99f};
    // The button stays tappable after the claim; its tap then answers with a toast instead of a
    // payment.
    AddActionButton("BtnParkNpcGift", body, claimed ? "Đã Nhận Quà Hôm Nay" : "Nhận Quà (+500 Vàng)",
                    {.At = Anchors::Spans(kColumn, {0.69f, 0.89f}), .WarmBronze = claimed}, ClaimDailyGift);
    AddRoomButton(
        "BtnParkNpcDance", body, "Vũ Điệu Công Viên",
        {.At = Anchors::Spans(kColumn, {0.39f, 0.59f}), .Fill = ColGoldDark, .Border = ColGold, .Size = 14},
        StartDance);
    AddRoomButton("BtnParkNpcBye", body, "Hẹn gặp lại nhé!",
                  {.At = Anchors::Spans(kColumn, {0.09f, 0.29f}), .Size = 14}, [] {
                      PlayUiClick();
                      CloseActiveModal();
                  });
}

} // namespace lumivex
