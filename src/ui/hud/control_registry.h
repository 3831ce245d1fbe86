#pragma once

#include "engine/ui.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class LumivexSettings;

/// A control of the battle HUD that the player may move, resize and fade.
struct HudControl {
    std::string Key;
    eng::Ref<eng::Rectangle> Rect;
    glm::vec2 BasePos{0}; ///< its anchored position before the player's offset
    eng::Ref<eng::CanvasGroup> AlphaGroup;
};

/// The scales that follow from the screen's shape and the player's button size.
struct HudScales {
    HudScales(const glm::ivec2& screenSize, const LumivexSettings& settings);

    float AspectFactor; ///< below 1 on tablets
    float Cluster;      ///< of the joystick, the left fire button and the whole right thumb cluster
};

/// The local scale of a control; that of the right thumb cluster comes on top for the controls in it.
float HudControlScale(std::string_view key, const HudScales& scales, const LumivexSettings& settings);

/// The movable controls by key, as `kHudControlKeys` lists them.
class HudControlRegistry {
public:
    /// Takes the present position as the base. An empty key or no rectangle is ignored; a known key is
    /// replaced.
    void RegisterHudControl(std::string_view key, eng::Rectangle* rectangle);
    /// Null for a key that is not registered.
    const HudControl* Find(std::string_view key) const;
    std::span<const HudControl> All() const { return _controls; }

    /// Gives every control the player's position, scale and opacity. While `scoped`, the panels along the
    /// edges become transparent but keep taking taps.
    void ApplyUserLayouts(const HudScales& scales, const LumivexSettings& settings, bool scoped) const;
    /// Whether the point lies on or close to a visible control that does something when it is pressed.
    bool IsScreenPointOverAction(const glm::vec2& screenPos) const;

private:
    std::vector<HudControl> _controls;
};

} // namespace lumivex
