#pragma once

#include "engine/space.h"

#include <functional>
#include <optional>

namespace lumivex {

class BattleRoom;

/// What the battle needs from outside its own layer. Every member may be empty.
struct BattleOutside {
    /// The online room, null without a cloud client. It may be there and not connected.
    BattleRoom* Room = nullptr;

    // Set by the UI.
    /// Where the HUD's crosshair stands, in screen pixels; none means the centre.
    std::function<std::optional<glm::vec2>()> CrosshairScreenPoint;
    std::function<bool()> IsBackdropActive;
    /// Whether the lobby shows the weapon workshop, which previews a refit level.
    std::function<bool()> IsWorkshopPreviewActive;
};

} // namespace lumivex
