/*
 * Builds three full-screen canvases in code: the patch downloader, the web boot screen and the
 * gate that demands a new client. The first two share the backdrop and the progress dock, and
 * differ in how the bar's fill is inset and how the buttons are wired. Their build methods do
 * nothing while a canvas exists, and the setters then push text, progress and button visibility
 * into it. The gate has no later updates and is handed to its caller complete.
 */
#include "updates/overlays/update_overlays.h"

#include "content/data_manager.h"
#include "engine/text.h"
#include "engine/texture.h"
#include "engine/ui.h"
#include "engine/ui_mesh.h"
#include "engine/ui_widgets.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Higher orders lie on top, so the gate covers the downloader and the web boot screen covers both.
constexpr int kDownloaderSortingOrder = 9500, kGateSortingOrder = 9999, kWebBootSortingOrder = 32500;
constexpr glm::vec2 kReferenceSize{1600, 900}, kWebReferenceSize{1334, 750};
constexpr glm::vec2 kThickOutline{2, -2};
constexpr float kBarInset = 2;

constexpr Color kWhite{1, 1, 1, 1};
constexpr Color kBarGold{0.98f, 0.78f, 0.22f, 1};
constexpr Color kRetryOrange{0.88f, 0.6f, 0.14f, 1};

constexpr std::string_view kDownloadingText = "Đang tải tài nguyên cập nhật...";
constexpr std::string_view kInterruptedText = "Kết nối gián đoạn — bấm Thử Lại để tiếp tục cập nhật";
constexpr std::string_view kRetryText = "THỬ LẠI";

/// Lower left and upper right corner, as fractions of the parent.
struct Area {
    // The defaults span the whole parent.
    glm::vec2 Min{0, 0}, Max{1, 1};
};

/// Centre, from the parent's centre, and size in canvas units.
struct Placement {
    glm::vec2 Position, Size;
};

struct LabelStyle {
    int Size = 0;
    Color Ink = kWhite;
    Align Alignment = Align::MiddleCenter;
};

// Prefers the font of the loaded content, then the one among the resources, then the engine's
// default. The choice is made when a label is built, so an overlay made before the content has
// loaded keeps its fallback font.
Ref<Font> OverlayFont() {
    const LumivexDataManager* const content = LumivexDataManager::Instance();
    if (content && content->VietnameseFont) return content->VietnameseFont;
    const Ref<Font> font = resourceFont("Fonts/LumivexVN");
    return font ? font : defaultFont();
}

Ref<Object> MakeCanvas(std::string_view name, int sortingOrder, const glm::vec2& reference, float match) {
    const Ref<Object> root = Object::create(name);
    const Ref<Canvas> canvas = root->add<Canvas>();
    canvas->setSortingOrder(sortingOrder);
    canvas->setReference(reference, match);
    return root;
}

void Stretch(Graphic& graphic, const Area& area, float inset = 0) {
    // The inset is added at the lower left and taken off at the upper right, so a positive one
    // shrinks the box: 2 makes it 4 units narrower and 4 lower.
    graphic.rectangle().stretch(area.Min, area.Max, glm::vec2(inset), glm::vec2(-inset));
}

void Place(Graphic& graphic, const Placement& placement) {
    Rectangle& rectangle = graphic.rectangle();
    // With both anchors on the parent's centre the size is the box's own, independent of the
    // parent's.
    rectangle.stretch(glm::vec2(0.5f), glm::vec2(0.5f));
    rectangle.setAnchoredPosition(placement.Position);
    rectangle.setSizeDelta(placement.Size);
}

Image& MakeBox(Object& parent, std::string_view name, const Color& color, const Area& area = {}) {
    Image& box = *Object::create(name, &parent)->add<Image>(color);
    Stretch(box, area);
    return box;
}

Text& MakeLabel(Object& parent, std::string_view name, std::string_view text, const LabelStyle& style,
                const Area& area = {}) {
    Text& label = *Object::create(name, &parent)->add<Text>(text, style.Size, OverlayFont());
    label.setColor(style.Ink);
    label.setStyle(FontStyle::Bold);
    label.setAlign(style.Alignment);
    // Titles and file names come from the server.
    label.setReadsTags(false);
    Stretch(label, area);
    return label;
}

/// The button starts hidden.
Image& MakeButton(Object& parent, std::string_view name, std::string_view text, int textSize,
                  const Color& color, std::function<void()> onClick) {
    Image& face = MakeBox(parent, name, color);
    face.object().add<Button>()->clicked.add(std::move(onClick));
    // The label spans the whole face, so it follows when the caller moves or resizes the button.
    MakeLabel(face.object(), "Lbl", text, {.Size = textSize});
    face.object().setActive(false);
    return face;
}

Ref<Object> MakePlacedButton(Object& parent, std::string_view text, const Placement& placement,
                             const Color& color, std::function<void()> onClick) {
    Image& face = MakeButton(parent, "Btn_" + std::string(text), text, 18, color, std::move(onClick));
    // Replaces the full stretch that MakeBox has given the face.
    Place(face, placement);
    return &face.object();
}

// Null when there is no such texture, which lets callers keep their plain look.
Ref<Sprite> BuiltInSprite(std::string_view path) {
    const Ref<Texture> texture = resourceTexture(path);
    return texture ? Sprite::create(texture) : Ref<Sprite>();
}

Object& MakeBackdrop(Object& root, std::string_view name, const Color& plainColor) {
    Image& backdrop = MakeBox(root, name, plainColor);
    // The first picture that loads is taken and the rest are not tried. If none loads, the plain
    // colour stays.
    for (const std::string_view path :
         {"RivivOri/UI_v532/ui_v532_login_backdrop", "RivivOri/UI_v513/ui_v513_loading_scenic_bg",
          "RivivOri/UI_v513/lxlegends_loading_match_bg"}) {
        if (const Ref<Sprite> image = BuiltInSprite(path)) {
            backdrop.setSprite(image);
            // The plain colour would tint the picture, so it gives way to white.
            backdrop.setColor(kWhite);
            break;
        }
    }
    // Darkens the lowest 24% of the screen, which holds the dock with its upper edge at 14%.
    MakeBox(backdrop.object(), "BottomVignette", {0.02f, 0.04f, 0.09f, 0.68f}, {{0, 0}, {1, 0.24f}});
    if (const Ref<Sprite> image = BuiltInSprite("RivivOri/UI_v513/ui_v513_loading_fullscreen_frame")) {
        Image& frame = MakeBox(backdrop.object(), "FullScreenOrnateFrame", kWhite);
        frame.setSprite(image);
        // The frame spans the whole screen and would otherwise catch touches over all of it.
        frame.setTouchTarget(false);
    }
    return backdrop.object();
}

struct DockStyle {
    int TextSize, PercentSize;
    std::string_view TrackName;
};

/// Builds everything but the bar's fill, and returns the track that takes it.
Object& MakeDock(Object& backdrop, const DockStyle& style, ProgressDock& parts) {
    // On a canvas of 1600 by 900 the dock is 0.8 * 1600 = 1280 units wide and 0.095 * 900 = 85.5
    // high. Its labels fill the upper half, from 0.52 up, and the track lies below them, from 0.15
    // to 0.45.
    constexpr int kMinTextSize = 11;
    Object& dock =
        MakeBox(backdrop, "BottomUpdateDock", {0.06f, 0.09f, 0.15f, 0.94f}, {{0.1f, 0.045f}, {0.9f, 0.14f}})
            .object();
    dock.add<Outline>(Color{0.98f, 0.8f, 0.28f, 0.94f}, kThickOutline);
    parts.Title = &MakeLabel(dock, "Stage", kDownloadingText,
                             {style.TextSize, {0.95f, 0.9f, 0.72f, 1}, Align::MiddleLeft},
                             {{0.024f, 0.52f}, {0.45f, 0.95f}});
    parts.Detail = &MakeLabel(dock, "TransferStats", "0.00 / 0.00 MB   •   0.00 MB/s",
                              {style.TextSize, {0.36f, 0.92f, 1, 1}, Align::MiddleRight},
                              {{0.45f, 0.52f}, {0.875f, 0.95f}});
    parts.Percent =
        &MakeLabel(dock, "Pct", "0%", {style.PercentSize, {1, 0.88f, 0.32f, 1}, Align::MiddleRight},
                   {{0.88f, 0.52f}, {0.978f, 0.96f}});
    // These two share the row with the percentage and may hold long text, so they shrink down to
    // the minimum size before they would spill over. The percentage is at most "100%" and needs no
    // fitting.
    parts.Title->setBestFit(kMinTextSize, style.TextSize);
    parts.Detail->setBestFit(kMinTextSize, style.TextSize);

    Object& track =
        MakeBox(dock, style.TrackName, {0.02f, 0.04f, 0.08f, 0.98f}, {{0.022f, 0.15f}, {0.978f, 0.45f}})
            .object();
    track.add<Outline>(Color{0.86f, 0.68f, 0.26f, 0.65f});
    return track;
}

} // namespace

// Changes the widgets that the dock points at, not the dock itself. Parts that are not there are
// skipped, so it may be called before the overlay is built.
void ProgressDock::Show(std::string_view detail, float fraction, bool interrupted) const {
    constexpr float kEmptyUpTo = 0.001f, kMinVisibleFill = 0.015f;
    fraction = std::clamp(fraction, 0.0f, 1.0f);
    if (Title) Title->setText(interrupted ? kInterruptedText : kDownloadingText);
    if (Detail) Detail->setText(blank(detail) ? std::string_view() : detail);
    // Rounds to the nearest whole number, so 0.996 already reads 100% a little before the end.
    if (Percent) Percent->setText(format("{0}%", static_cast<int>(std::nearbyint(fraction * 100))));
    if (!Fill) return;
    // Tiny progress is widened so that it can be seen: 0.0005 gives no bar, 0.005 gives 0.015, and
    // 0.5 stays 0.5.
    const float width = fraction <= kEmptyUpTo ? 0 : std::max(fraction, kMinVisibleFill);
    // Only the right edge moves; the left anchor and the insets stay as they were built.
    Fill->rectangle().setAnchorMax({width, 1});
    // An inset fill without width would be drawn inside out.
    Fill->setEnabled(width > 0);
}

DownloaderOverlay::DownloaderOverlay(std::function<void()> onRetry, std::function<void()> onClose)
    : _onRetry(std::move(onRetry)), _onClose(std::move(onClose)) {}

void DownloaderOverlay::BuildDownloaderOverlay() {
    // A second call keeps the canvas and its present state.
    if (_root) return;
    _root = MakeCanvas("PatchUpdaterCanvas", kDownloaderSortingOrder, kReferenceSize, 0.5f);
    Object& backdrop = MakeBackdrop(*_root, "Bg", {0.03f, 0.08f, 0.18f, 0.94f});
    Object& track = MakeDock(backdrop, {.TextSize = 16, .PercentSize = 20, .TrackName = "BarBg"}, _dock);
    // An invisible box carries the inset, so the fill can be measured as a plain fraction of the
    // inner width.
    Image& pad = MakeBox(track, "BarPad", {0, 0, 0, 0});
    Stretch(pad, {}, kBarInset);
    _dock.Fill = &MakeBox(pad.object(), "BarFill", kBarGold, {{0, 0}, {0.01f, 1}});
    // A child of the fill, so the gloss grows and disappears together with it.
    MakeBox(_dock.Fill->object(), "BarGloss", {1, 0.97f, 0.78f, 0.42f}, {{0, 0.55f}, {1, 1}});

    // With centres 240 apart and a width of 200, a gap of 40 is left between the buttons. On a
    // canvas 900 high they reach down to 450 - 260 - 22 = 168, clear of the dock's upper edge at
    // 126.
    constexpr glm::vec2 kButtonSize{200, 44};
    // The handlers are copied into the buttons and kept as members, because the overlay can be
    // built again after it was destroyed.
    _retryButton =
        MakePlacedButton(backdrop, kRetryText, {{-120, -260}, kButtonSize}, kRetryOrange, _onRetry);
    _closeButton =
        MakePlacedButton(backdrop, "ĐÓNG", {{120, -260}, kButtonSize}, {0.2f, 0.3f, 0.46f, 1}, _onClose);
}

// The root is emptied in the same step, so the next build starts a new canvas.
void DownloaderOverlay::DestroyOverlayNow() { destroy(std::exchange(_root, nullptr)); }

void DownloaderOverlay::SetUi(std::string_view title, std::string_view detail, float pct, bool showRetry,
                              bool showSkip) {
    // The title goes into the status alone. The dock chooses its own heading by whether a retry is
    // offered.
    _currentStatus = format("{0}: {1}", title, detail);
    _dock.Show(detail, pct, showRetry);
    if (_retryButton) _retryButton->setActive(showRetry);
    if (_closeButton) _closeButton->setActive(showSkip);
}

void WebBootOverlay::BuildBootOverlayUi(std::function<void()> onRetry) {
    if (_root) return;
    _root = MakeCanvas("LumivexWebBootCanvas", kWebBootSortingOrder, kWebReferenceSize, 0.5f);
    Object& backdrop = MakeBackdrop(*_root, "Backdrop", {0.03f, 0.06f, 0.13f, 0.98f});
    Object& track = MakeDock(backdrop, {.TextSize = 15, .PercentSize = 19, .TrackName = "Track"}, _dock);
    _dock.Fill = &MakeBox(track, "Fill", kBarGold);
    // Here the fill carries the inset itself, so at zero width it would measure 0 - 4 = -4 units;
    // ProgressDock::Show switches it off in that case.
    Stretch(*_dock.Fill, {{0, 0}, {0.02f, 1}}, kBarInset);

    // The handler captures this overlay, which therefore has to outlive its button. It reads
    // _retryButton at the click, long after the assignment below.
    Image& retry =
        MakeButton(backdrop, "RetryBtn", kRetryText, 15, kRetryOrange, [this, call = std::move(onRetry)] {
            // Hidden before the call, so the retry cannot be pressed twice, and a SetBootUi made
            // during the call can still bring the button back.
            _retryButton->setActive(false);
            call();
        });
    // Begins at 0.155 of the height, just above the dock, which ends at 0.14.
    Stretch(retry, {{0.41f, 0.155f}, {0.59f, 0.215f}});
    _retryButton = &retry.object();
}

void WebBootOverlay::Destroy() { destroy(std::exchange(_root, nullptr)); }

void WebBootOverlay::SetBootUi(std::string_view stage, std::string_view detail, float pct01, bool showRetry) {
    // Kept for the status only; the dock doesn't show it.
    _stage = stage;
    _dock.Show(detail, pct01, showRetry);
    if (_retryButton) _retryButton->setActive(showRetry);
}

// Nothing here keeps the canvas, so the caller holds the one handle that this function gives out.
// The quit button is its sole control.
Ref<Object> BuildNonDismissibleForceUpdateGate(std::function<void()> onQuit) {
    const Ref<Object> root =
        MakeCanvas("MandatoryForceUpdateGateCanvas", kGateSortingOrder, kReferenceSize, 0);
    // Spans the whole canvas and is left as a touch target, so that the screens beneath it stay
    // out of reach.
    Object& blocker = MakeBox(*root, "ForceUpdateBlocker", {0.03f, 0.06f, 0.13f, 0.97f}).object();
    Image& face = MakeBox(blocker, "ForceUpdateCard", {0.10f, 0.14f, 0.23f, 0.99f});
    Place(face, {{0, 0}, {780, 320}});
    Object& card = face.object();
    card.add<Outline>(Color{1, 0.76f, 0.22f, 1}, kThickOutline);

    // Measured from the card's centre, the heading spans 74 to 118, the message -47 to 63 and the
    // button -123 to -69. All lie within the card's half height of 160 and none overlap; a longer
    // message needs these numbers changed together.
    Place(MakeLabel(card, "Lbl", "YÊU CẦU CẬP NHẬT PHIÊN BẢN MỚI", {27, {1, 0.84f, 0.26f, 1}}),
          {{0, 96}, {700, 44}});
    Place(MakeLabel(card, "Lbl",
                    "Phiên bản hiện tại đã cũ và không thể tiếp tục vào trò chơi.\n"
                    "Vui lòng cập nhật phiên bản mới nhất!\n\nTrò chơi sẽ tự động đóng sau giây lát...",
                    {19, {0.92f, 0.95f, 1, 0.96f}}),
          {{0, 8}, {690, 110}});
    // Buttons are built hidden, and the gate has no setter that would show this one later.
    MakePlacedButton(card, "THOÁT TRÒ CHƠI", {{0, -96}, {320, 54}}, {0.84f, 0.24f, 0.22f, 1},
                     std::move(onQuit))
        ->setActive(true);
    return root;
}

} // namespace lumivex
