#pragma once

#include "battle/feeds/minimap_feed.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>
#include <optional>
#include <vector>

namespace lumivex {
class HudControlRegistry;
class ToastStack;
} // namespace lumivex

namespace lumivex::hud {

/// The round radar, which scrolls with the player, and the tactical map that a tap on it opens.
class Minimap {
public:
    explicit Minimap(ToastStack& toasts) : _toasts(toasts) {}

    void BuildRadar(eng::Object& panel, HudControlRegistry& controls);
    void BuildFullTacticalMapOverlay(eng::Object& panel);
    /// Loads the image of the selected map and the markers of the selected mode.
    void SyncMapArt(const BattleState& state);
    void UpdateRadarBlips(LumivexBattleController& battle);
    /// Without a state it toggles.
    void ToggleMinimapZoom(std::optional<bool> forceState = {});
    bool IsMinimapZoomed() const { return _overlay->active(); }
    eng::Object& Radar() const { return *_radar; }

private:
    /// One of the two maps. Its pool of markers only grows.
    struct Surface {
        ImageRef Map;
        std::vector<ImageRef> Markers;
        float IconScale = 1;
        float PlayerIconSize = 42;
    };

    /// `area` is the size of the map's art.
    void UpdateMarkerPoolForImage(Surface& surface, const glm::vec2& area);
    void StyleMarker(eng::Image& image, const MinimapMarker& marker, const Surface& surface) const;

    ToastStack& _toasts;
    ObjectRef _radar, _overlay;
    Surface _small, _large{.IconScale = 1.55f, .PlayerIconSize = 28 * 1.55f};
    Label _header;
    std::array<SpriteRef, 7> _markerSprites; ///< by `MinimapMarkerKind`
    std::vector<MinimapMarker> _markers;
};

} // namespace lumivex::hud
