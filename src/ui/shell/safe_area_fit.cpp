/*
 * Turns the device's safe area from pixels into anchors between 0 and 1 for the safe-area root,
 * and picks the canvas scale from the screen's shape. The last applied values are kept, so
 * repeated calls cost little.
 */
#include "ui/shell/safe_area_fit.h"

#include "engine/display.h"
#include "engine/platform.h"
#include "ui/shell/root_canvas.h"

namespace lumivex {

using namespace eng;

namespace {

/// Long phones follow the height more, tablets the width.
float MatchFor(float aspect) {
    // 2400 by 1080 is 2.22 and gives 0.72; 1366 by 768 is 1.78 and gives 0.5; 4:3 is 1.33 and
    // gives 0.22.
    return aspect >= 2.02f ? 0.72f : aspect >= 1.82f ? 0.58f : aspect >= 1.55f ? 0.5f : 0.22f;
}

} // namespace

glm::ivec2 SafeAreaFit::GetEffectiveScreenSize() const {
    if (SimulatedScreenSizeOverride && SimulatedScreenSizeOverride->x > 0 &&
        SimulatedScreenSizeOverride->y > 0)
        return *SimulatedScreenSizeOverride;
    // A camera that draws into a render target has that target's size, which can differ from the
    // screen's.
    if (const Ref<Canvas> canvas = _root.Canvas(); canvas && canvas->camera()) {
        if (const Ref<RenderTarget> target = canvas->camera()->target();
            target && target->settings().width > 0)
            return {target->settings().width, target->settings().height};
    }
    return screenSize();
}

void SafeAreaFit::UpdateSafeAreaIfChanged(bool force) {
    const glm::ivec2 screen = GetEffectiveScreenSize();
    const Ref<Rectangle> root = _root.SafeAreaRect();
    if (!root || screen.x < 1 || screen.y < 1) return;
    const Rect area = SimulatedSafeAreaOverride.value_or(safeArea());
    if (!force && area == _lastSafeArea && screen == _lastScreen) return;
    _lastSafeArea = area;
    _lastScreen = screen;

    const glm::vec2 size(screen);
    // On a screen 2400 wide, an area from x 120 with width 2160 becomes 0.05 to 0.95.
    glm::vec2 min(clamp01(area.x / size.x), clamp01(area.y / size.y));
    glm::vec2 max(clamp01((area.x + area.width) / size.x), clamp01((area.y + area.height) / size.y));
    // Some devices report invalid values briefly while rotating.
    if (max.x - min.x < 0.5f || max.y - min.y < 0.5f) {
        min = glm::vec2(0);
        max = glm::vec2(1);
    }
    root->stretch(min, max);
    if (const Ref<Canvas> canvas = _root.Canvas()) canvas->setMatch(MatchFor(size.x / size.y));
    // Comes last, so listeners find the new anchors and scale in place.
    Refitted.raise();
}

} // namespace lumivex
