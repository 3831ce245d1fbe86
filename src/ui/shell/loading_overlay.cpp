/*
 * Builds the loading screen once, hidden, and then only shows, hides or updates it.
 * `BuildLoadingOverlay` has to run first; until then the other methods return without effect.
 * Title and progress are independent, so `Show` leaves the bar where the last progress call put
 * it.
 */
#include "ui/shell/loading_overlay.h"

#include "engine/text.h"
#include "engine/ui_layout.h"
#include "ui/palette.h"
#include "ui/shell/root_canvas.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

void LoadingOverlay::BuildLoadingOverlay() {
    // A second call keeps the existing overlay. Without a canvas nothing is built, and a later
    // call can try again.
    if (_overlay || !_root.Canvas()) return;
    constexpr Color kNight{0.03f, 0.06f, 0.14f, 1};
    const Ref<Image> cover = CreateImage("LoadingOverlay", _root.CanvasObject(), kNight);
    // The cover reaches 4 units past each edge, so no gap shows at the border.
    cover->rectangle().stretch({0, 0}, {1, 1}, {-4, -4}, {4, 4});
    _overlay = &cover->object();

    _background = CreateImage("LoadBg", _overlay, kNight);
    _background->rectangle().stretch();
    SetArt(FirstUiArt({"ui_v533_load_caribbean", "ui_v533_load_skyfortress", "ui_v513_loading_scenic_bg"}));
    const Ref<Image> vignette = CreateImage("BottomLoadingVignette", _overlay, kNight.withAlpha(0.74f));
    vignette->setTouchTarget(false);
    SetAnchors(vignette, {0, 0, 1, 0.27f});
    const SpriteRef frame = LoadV508UiSprite("ui_v513_loading_fullscreen_frame");
    FullscreenFrame = CreateImage("LoadFullscreenOrnateFrame", _overlay, {});
    FullscreenFrame->setSprite(frame);
    FullscreenFrame->setTouchTarget(false);
    FullscreenFrame->rectangle().stretch();
    // Without its sprite the frame would be a plain rectangle over the whole screen, so it is
    // switched off.
    FullscreenFrame->setEnabled(frame != nullptr);

    Title = CreateText("LTitle", _overlay, "ĐANG TẢI BẢN ĐỒ CHIẾN TRƯỜNG...", 26, FontStyle::Bold, ColGold,
                       Align::MiddleCenter);
    SetAnchors(Title, {0.1f, 0.175f, 0.9f, 0.255f});
    Tip =
        CreateText("LTip", _overlay,
                   "Mẹo: Khi bay có thể bấm nút Cánh để hạ cánh bắn ngay và bật Cánh bay tiếp với thời gian "
                   "còn lại!",
                   15, FontStyle::Bold, {0.76f, 0.95f, 1, 1}, Align::MiddleCenter);
    SetAnchors(Tip, {0.1f, 0.122f, 0.9f, 0.175f});

    const Ref<Image> bar = CreateImage("BarBg", _overlay, {0.05f, 0.09f, 0.18f, 0.95f});
    ApplyChibiCard(bar);
    SetAnchors(bar, {0.14f, 0.062f, 0.86f, 0.106f});
    AddOutline(&bar->object(), ColGold, 1.8f);
    const Ref<Object> pad = CreateFullscreenPanel("FillPad", &bar->object());
    SetAnchors(pad->get<Rectangle>(), {0.006f, 0.12f, 0.994f, 0.88f});
    _fill = CreateImage("Fill", pad, {0.98f, 0.78f, 0.22f, 1});
    ApplyChibiCard(_fill); // its corners follow the bar's
    Percent = CreateText("LoadPct", &bar->object(), "", 13, FontStyle::Bold, {}, Align::MiddleCenter);
    Percent->rectangle().stretch();
    // This needs both the fill and the percent text, so it comes after them.
    SetBattleLoadingProgress(0.12f);
    _overlay->setActive(false);
}

// Null art changes nothing, so the background keeps its previous picture or the plain night
// colour.
void LoadingOverlay::SetArt(Sprite* art) {
    if (!_background || !art) return;
    _background->setSprite(art);
    // The image starts with a dark colour, which would tint the picture; white shows it unchanged.
    _background->setColor(kWhite);
    const Ref<AspectFitter> fitter = _background->object().getOrAdd<AspectFitter>();
    fitter->mode = AspectFitter::Mode::CoverParent;
    // The ratio lets the picture cover the screen undistorted, cropping what sticks out: 1600 by
    // 900 gives about 1.78.
    fitter->aspect = art->rect().width / art->rect().height;
}

void LoadingOverlay::Show(std::string_view title) {
    if (!_overlay) return;
    if (!title.empty()) Title->setText(title);
    // Later siblings are drawn on top, so this puts the overlay above everything else under its
    // parent.
    _overlay->moveToLast();
    _overlay->setActive(true);
}

void LoadingOverlay::Hide() {
    if (_overlay) _overlay->setActive(false);
}

void LoadingOverlay::SetBattleLoadingProgress(float progress, std::string_view detailSuffix) {
    constexpr float kMinFill = 0.03f;
    if (!_fill) return;
    progress = clamp01(progress);
    // The bar keeps a minimum width while the text shows the real value: progress 0.01 fills 3% of
    // the bar but reads "1%".
    SetAnchors(_fill, {0, 0, std::max(progress, kMinFill), 1});
    const int percent = roundEven(progress * 100);
    Percent->setText(blank(detailSuffix) ? format("{0}%", percent)
                                         : format("{0}%  •  {1}", percent, detailSuffix));
}

} // namespace lumivex
