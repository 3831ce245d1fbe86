/*
 * Keeps the HUD controls that the player may rearrange and derives their place, size and opacity
 * from the settings. Widgets are registered by key while they stand at their default place;
 * `ApplyUserLayouts` then starts from that stored base, so it can run again without offsets adding
 * up. The key alone decides which scaling, fading and tap rules a control follows.
 */
#include "ui/hud/control_registry.h"

#include "settings/player_settings.h"
#include "ui/hud/touch_widgets.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

namespace lumivex {

namespace {

bool IsOneOf(std::string_view key, std::initializer_list<std::string_view> keys) {
    return std::ranges::find(keys, key) != keys.end();
}

bool IsHotbarKey(std::string_view key) {
    return key.starts_with("wpnslot") || key.starts_with("itemslot") || key == "vital";
}

/// Panels show the state of the match, so the opacity setting of the buttons leaves them alone.
bool IsPanelKey(std::string_view key) {
    return IsHotbarKey(key) || IsOneOf(key, {"radar", "topscore", "boss"});
}

bool IsTopUtilityKey(std::string_view key) {
    return IsOneOf(key, {"cfg", "pause", "preview", "tabkd", "report", "mic", "spk"});
}

// Narrower screens get smaller controls: 4:3 (1.33) gives 0.84, 16:10 (1.6) gives 0.92 and 16:9
// (1.78) gives 1. A side below one pixel gives 1, which also avoids dividing by zero.
float AspectFactorOf(const glm::ivec2& screenSize) {
    if (screenSize.x < 1 || screenSize.y < 1) return 1;
    const float aspect = static_cast<float>(screenSize.x) / static_cast<float>(screenSize.y);
    return aspect < 1.52f ? 0.84f : aspect < 1.68f ? 0.92f : 1;
}

} // namespace

HudScales::HudScales(const glm::ivec2& screenSize, const LumivexSettings& settings)
    : AspectFactor(AspectFactorOf(screenSize)),
      Cluster(std::clamp(settings.HudButtonScale, 0.75f, 1.35f) * AspectFactor) {}

float HudControlScale(std::string_view key, const HudScales& scales, const LumivexSettings& settings) {
    const float own = settings.GetHudControl(key).Scale;
    // The limits hold for the product of both settings: 1.5 * 1.5 = 2.25 becomes 1.95.
    const float fire = std::clamp(own * settings.FireButtonScale, 0.55f, 1.95f);
    if (key == "joy") return scales.Cluster * own;
    if (key == "leftfire") return scales.Cluster * fire;
    if (key == "fire") return fire;
    return IsHotbarKey(key) ? scales.AspectFactor * own : own;
}

void HudControlRegistry::RegisterHudControl(std::string_view key, eng::Rectangle* rectangle) {
    if (key.empty() || !rectangle) return;
    HudControl control{std::string(key), rectangle, rectangle->anchoredPosition(),
                       rectangle->object().getOrAdd<eng::CanvasGroup>()};
    // A known key is overwritten in place, so a rebuilt widget never leaves its old entry behind.
    const auto known = std::ranges::find(_controls, key, &HudControl::Key);
    if (known != _controls.end())
        *known = std::move(control);
    else
        _controls.push_back(std::move(control));
}

// The pointer leads into the vector, so a later registration may invalidate it.
const HudControl* HudControlRegistry::Find(std::string_view key) const {
    const auto found = std::ranges::find(_controls, key, &HudControl::Key);
    return found == _controls.end() ? nullptr : &*found;
}

void HudControlRegistry::ApplyUserLayouts(const HudScales& scales, const LumivexSettings& settings,
                                          bool scoped) const {
    for (const HudControl& control : _controls) {
        const HudControlLayout layout = settings.GetHudControl(control.Key);
        control.Rect->setAnchoredPosition(control.BasePos + glm::vec2(layout.OffsetX, layout.OffsetY));
        control.Rect->object().setLocalScale(HudControlScale(control.Key, scales, settings));
        const bool panel = IsPanelKey(control.Key);
        // The floor keeps a faded control findable: 0.5 * 0.4 = 0.2 becomes 0.25 for a button,
        // while a panel at 0.5 stays at 0.5. Only scoping goes below it.
        const float alpha = std::clamp(layout.Alpha * (panel ? 1 : settings.HudButtonAlpha), 0.25f, 1.0f);
        control.AlphaGroup->alpha = scoped && (panel || IsTopUtilityKey(control.Key)) ? 0 : alpha;
    }
}

bool HudControlRegistry::IsScreenPointOverAction(const glm::vec2& screenPos) const {
    constexpr float kMargin = 10;
    return std::ranges::any_of(_controls, [&](const HudControl& control) {
        // Opacity is not asked, so a control made transparent by the scope still counts.
        return !IsOneOf(control.Key, {"joy", "topscore", "vital", "boss"}) &&
               control.Rect->object().activeInHierarchy() &&
               RectContainsScreenPointWithPadding(control.Rect, screenPos, kMargin);
    });
}

} // namespace lumivex
