/*
 * Builds the card that covers the screen while a match is sought, then changes its texts, icons
 * and colors in place. The constructor creates the widgets and keeps references to those that
 * change later; the Show methods write through these without a null check. The line-up takes a
 * longer path: `ShowLineup` compares it with the stored copy, replaces the entries that differ,
 * and has `PaintSlot` draw each of them from that copy. Status, ping and slot subtitles go through
 * `Rewrite`, which skips a text that is already displayed.
 */
#include "ui/rooms/queue_card.h"

#include "content/data_manager.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "ui/mode_icons.h"
#include "ui/rooms/room_widgets.h"
#include "ui/sprites/circular_hud.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr std::string_view kSearching = "◌ Đang tìm người chơi...";
// `PaintSlot` indexes this with a clamped `Occupation`, so the names must stay in the order of
// that enum.
constexpr PerClass<std::string_view> kClassNames{"Hộ Vệ", "Pháo Thủ", "Sát Thủ", "Bác Học"};

struct TeamColumn {
    Anchors::Span X;
    std::string_view Header, Name;
    Color HeaderInk, Taken, TakenByLocal;
};
// Indexed by slot / `kTeamSize`, so slots 0 to 4 take the first entry and 5 to 9 the second; the
// order must match `Lineup`. The two spans leave the middle, from 0.335 to 0.665, to the clock and
// the cancel button.
constexpr TeamColumn kTeams[] = {{.X = {0.02f, 0.335f},
                                  .Header = "ĐỘI XANH • 5V5 TRỰC TUYẾN",
                                  .Name = "Đội Xanh",
                                  .HeaderInk = {0.5f, 0.8f, 1, 1},
                                  .Taken = {0.1f, 0.25f, 0.42f, 0.95f},
                                  .TakenByLocal = {0.14f, 0.36f, 0.58f, 0.97f}},
                                 {.X = {0.665f, 0.98f},
                                  .Header = "ĐỘI ĐỎ • 5V5 TRỰC TUYẾN",
                                  .Name = "Đội Đỏ",
                                  .HeaderInk = {1, 0.56f, 0.5f, 1},
                                  .Taken = {0.38f, 0.13f, 0.14f, 0.95f},
                                  .TakenByLocal = {0.54f, 0.18f, 0.18f, 0.97f}}};

/// Recoloring rebuilds the text's mesh, so it happens only with a new text.
void Rewrite(Text* text, std::string_view value, const Color& color) {
    // The comparison has to come before `setText`, or no text would count as new. A call with the
    // same text and another color keeps the old color, so callers should let the color follow from
    // the text, as `ShowPing` does.
    if (!text || text->text() == value) return;
    text->setText(value);
    SetTextColor(text, color);
}

} // namespace

// The four build steps assign all the widget references that the Show methods use. The cancel
// callback moves into its button, and the card keeps no copy.
QueueCard::QueueCard(Object& overlay, std::string_view queueName, int partySize,
                     std::function<void()> onCancel) {
    Object* card = &AddCard("MatchmakingCard", &overlay,
                            {.At = {0.05f, 0.06f, 0.95f, 0.94f},
                             .Fill = {0.1f, 0.115f, 0.145f, 0.985f},
                             .Outline = ColGold,
                             .Thickness = 2.2f})
                        ->object();
    BuildTitleBar(card, queueName);
    BuildSlots(card);
    BuildClock(card, partySize);
    BuildModePill(card, queueName);
    AddRoomButton("BtnCancelMatchmaking", card, "✕ HỦY TÌM TRẬN",
                  {.At = {0.39f, 0.175f, 0.61f, 0.265f}, .Fill = ColCrimson, .Size = 16, .Subject = "queue"},
                  std::move(onCancel));
}

void QueueCard::BuildTitleBar(Object* card, std::string_view queueName) {
    Object* bar = &AddCard("MmTitleBar", card,
                           {.At = {0.012f, 0.9f, 0.988f, 0.982f},
                            .Fill = {0.28f, 0.14f, 0.11f, 0.98f},
                            .Outline = room_style::kBronze,
                            .Thickness = 1.3f})
                       ->object();
    AddRoomLabel("MmTitle", bar, "GHÉP TRẬN TRỰC TUYẾN 5V5 • " + upper(queueName),
                 {.At = {0.02f, 0.05f, 0.66f, 0.95f},
                  .Size = 17,
                  .Ink = ColGold,
                  .Align = Align::MiddleLeft,
                  .Fit = {11, 18}});
    _ping = AddRoomLabel(
        "MmPingBadge", bar, "● ONLINE THỜI GIAN THỰC",
        {.At = {0.67f, 0.05f, 0.98f, 0.95f}, .Ink = ColRarityGreen, .Align = Align::MiddleRight});
}

void QueueCard::BuildSlots(Object* card) {
    constexpr float kTop = 0.828f, kPitch = 0.136f, kHeight = 0.118f;
    const auto addHeader = [card](std::string_view name, const TeamColumn& team) {
        return AddRoomLabel(
            name, card, team.Header,
            {.At = Anchors::Spans(team.X, {0.835f, 0.89f}), .Size = 15, .Ink = team.HeaderInk});
    };
    addHeader("MmBlueHeader", kTeams[0]);
    // Only this header is kept, because `ShowLineup` hides it together with the red slots; the
    // blue one stays visible.
    _redHeader = addHeader("MmRedHeader", kTeams[1]);
    for (int i = 0; i < kSlots; ++i) {
        // Each column counts its rows from the top. Slot 7 is row 2 of the red column: top 0.828 -
        // 2 * 0.136 = 0.556, bottom 0.438. Row 4 ends at 0.166, just above the mode pill's upper
        // edge at 0.145, so a larger pitch or height would make them overlap.
        const float top = kTop - kPitch * static_cast<float>(i % kTeamSize);
        Slot& slot = _slots[i];
        slot.Background = AddCard(format("MmPlayerSlot_{0}", i), card,
                                  {.At = Anchors::Spans(kTeams[i / kTeamSize].X, {top - kHeight, top})});
        Object* plate = &slot.Background->object();
        slot.ClassIcon = AddIcon("ClassIcon", plate, nullptr, {0.02f, 0.12f, 0.18f, 0.88f});
        slot.Name = AddRoomLabel("Name", plate, kSearching,
                                 {.At = {0.2f, 0.46f, 0.98f, 0.94f}, .Size = 16, .Align = Align::MiddleLeft});
        slot.Subtitle = AddRoomLabel(
            "Sub", plate, "", {.At = {0.2f, 0.08f, 0.98f, 0.46f}, .Size = 12, .Align = Align::MiddleLeft});
        // The line-up is still empty here, so this paints the searching look. `ShowLineup` skips
        // entries that haven't changed, and a slot that stays empty would otherwise get no paint
        // at all.
        PaintSlot(i);
    }
}

void QueueCard::BuildClock(Object* card, int partySize) {
    Object* holder = AddRoomArea("MmClockHolder", card, {0.365f, 0.31f, 0.635f, 0.86f});
    const Ref<Image> face = AddIcon("MmClockDisc", holder, GetV48MinimapCircleMaskSprite(), {});
    face->setColor({0.05f, 0.06f, 0.085f, 0.96f});
    Object* disc = &face->object();
    // The labels below are children of this disc and not of the ring, so they stay upright while
    // the ring turns.
    disc->add<AspectFitter>();
    _ring = AddIcon("MmRadarRing", disc, GetV48CircularMinimapBezelSprite(), {});
    // The plain ring looks the same at every angle; a row of fading dots shows that it turns.
    constexpr int kDots = 7;
    // The first dot is the head: fade 1, at the top (0.5, 0.91), radius 0.024. Each further one
    // lies 0.2 radians to its left along the circle, smaller and fainter; the last has fade 1/7,
    // angle 1.2 and a radius of about 0.01. As children of the ring they turn with it.
    for (int i = 0; i < kDots; ++i) {
        const float fade = 1 - static_cast<float>(i) / kDots, angle = 0.2f * static_cast<float>(i);
        const float x = 0.5f - 0.41f * std::sin(angle), y = 0.5f + 0.41f * std::cos(angle);
        const float radius = 0.008f + 0.016f * fade;
        AddIcon("Dot", &_ring->object(), GetV48MinimapCircleMaskSprite(),
                {x - radius, y - radius, x + radius, y + radius})
            ->setColor(ColGold.withAlpha(fade));
    }
    AddRoomLabel("MmClockCaption", disc, "THỜI GIAN GHÉP",
                 {.At = {0.2f, 0.6f, 0.8f, 0.72f}, .Size = 15, .Ink = ColTextDim});
    _timer =
        AddRoomLabel("MmTimer", disc, "00:00", {.At = {0.2f, 0.4f, 0.8f, 0.6f}, .Size = 30, .Ink = ColGold});
    AddRoomLabel("MmPartySize", disc, format("Tổ đội: {0} người", partySize),
                 {.At = {0.2f, 0.28f, 0.8f, 0.4f}, .Size = 14, .Ink = ColCyan});
}

void QueueCard::BuildModePill(Object* card, std::string_view queueName) {
    Object* pill = AddRoomWell("MmModePill", card, {0.02f, 0.025f, 0.98f, 0.145f});
    _modeIcon = AddIcon("MmModeIcon", pill, nullptr, {0.012f, 0.1f, 0.075f, 0.9f});
    _modeLine = AddRoomLabel("MmModeLine", pill, format("Chế độ: {0} • Bản đồ: Ngẫu Nhiên", queueName),
                             {.At = {0.085f, 0.5f, 0.915f, 0.95f}, .Size = 15});
    _status =
        AddRoomLabel("MmStatus", pill, "Đang tìm người chơi trực tuyến (1/10) • Ưu tiên 100% người thật...",
                     {.At = {0.085f, 0.05f, 0.915f, 0.5f}, .Size = 15, .Ink = ColGold});
}

void QueueCard::PaintSlot(int index) {
    const Slot& slot = _slots[index];
    const TeamColumn& team = kTeams[index / kTeamSize];
    const std::optional<Player>& player = _lineup[index];
    if (!player) {
        slot.Background->setColor({0.08f, 0.09f, 0.12f, 0.78f});
        slot.Name->setText(kSearching);
        SetTextColor(slot.Name, {0.66f, 0.72f, 0.8f, 0.78f});
        Rewrite(slot.Subtitle,
                format("{0} #{1} • Tự bù Bot thông minh nếu thiếu", team.Name, index % kTeamSize + 1),
                {0.52f, 0.58f, 0.66f, 0.65f});
        SetIcon(slot.ClassIcon, nullptr);
        return;
    }
    // The value indexes `kClassNames` and selects the sprites, so it is brought into range first.
    // A rank tier below 1 is likewise displayed as 1.
    const Occupation occupation = ClampOccupation(player->Occupation);
    slot.Background->setColor(player->IsLocal ? team.TakenByLocal : team.Taken);
    slot.Name->setText(player->IsLocal ? "★ " + player->Name : player->Name);
    SetTextColor(slot.Name, player->IsLocal ? ColGold : kWhite);
    Rewrite(slot.Subtitle,
            format("{0} • Bậc {1} • ĐÃ GHÉP", kClassNames[occupation], std::max(player->RankTier, 1)),
            ColRarityGreen);
    // A class without a badge sprite shows its portrait instead.
    const Ref<Sprite> badge = LoadOfficialClassBadgeSprite(occupation);
    SetIcon(slot.ClassIcon, badge ? badge : LoadOfficialClassPortraitSprite(occupation));
}

void QueueCard::ShowElapsed(float seconds) {
    // Fractions are cut off, so 125.9 seconds read 02:05. Minutes don't roll over into hours: 3600
    // seconds read 60:00.
    const int whole = static_cast<int>(seconds);
    _timer->setText(format("{0:00}:{1:00}", whole / 60, whole % 60));
}

void QueueCard::TurnRing(float dt) {
    constexpr float kDegreesPerSecond = -110;
    // The remainder keeps the angle between -360 and 0, so that it doesn't grow and lose precision
    // in a long wait. At -350 degrees, a frame of 0.2 seconds gives -372, which becomes -12.
    _ringDegrees = std::fmod(_ringDegrees + dt * kDegreesPerSecond, 360.0f);
    _ring->object().setLocalRotation(euler(0, 0, _ringDegrees));
}

void QueueCard::ShowMode(GameMode engineMode, int zombieSubMode) {
    SetIcon(_modeIcon, ResolveCoreModeIconSprite(LumivexDataManager::Instance(), engineMode, zombieSubMode));
}

void QueueCard::ShowModeLine(std::string_view line) { _modeLine->setText(line); }

void QueueCard::ShowStatus(std::string_view status, const Color& color) { Rewrite(_status, status, color); }

std::string QueueCard::StatusText() const { return _status->text(); }

void QueueCard::ShowLineup(const Lineup& lineup, bool showsRedTeam) {
    _redHeader->object().setActive(showsRedTeam);
    for (int i = 0; i < kSlots; ++i) {
        // Hidden red slots still get their new players below, so they are up to date when the
        // column appears again.
        _slots[i].Background->object().setActive(i < kTeamSize || showsRedTeam);
        if (_lineup[i] == lineup[i]) continue;
        // Stored before painting, because `PaintSlot` gets only the index and reads the player
        // from `_lineup`.
        _lineup[i] = lineup[i];
        PaintSlot(i);
    }
}

void QueueCard::ShowPing(int milliseconds) {
    constexpr int kGoodPing = 65, kBadPing = 120;
    // The limits belong to the better class: 65 is still green, 66 to 120 are gold, and red starts
    // at 121. Since the text holds the clamped number, a 0 reads 5ms and anything above 499 reads
    // 499ms.
    const int ping = std::clamp(milliseconds, 5, 499);
    const Color color = ping <= kGoodPing ? ColRarityGreen
                        : ping > kBadPing ? Color(1, 0.45f, 0.35f, 1)
                                          : ColGold;
    Rewrite(_ping, format("● ONLINE THỜI GIAN THỰC • Ping: {0}ms", ping), color);
}

} // namespace lumivex
