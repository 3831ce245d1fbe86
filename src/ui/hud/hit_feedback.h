#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_widgets.h"

#include <array>
#include <optional>

namespace lumivex::hud {

/// Feedback for hits: the marker when the player hits, and the glowing edges, the arc and the concussion
/// flash when the player is hit.
class HitFeedback {
public:
    void BuildHitMarker(eng::Object& panel);
    /// The edges and the flash go below `fullBleed`, so that they reach under a notch.
    void BuildOverlays(eng::Object& panel, eng::Object& fullBleed);

    void HandleHitTarget(int damage, bool critical);
    void HandlePlayerDamaged(const BattleState& state);
    void HandlePlayerDamagedDirectional(const BattleState& state, std::optional<glm::vec3> attackerWorldPos);

    void UpdateHitMarker(float dt);
    void UpdateDirectionalHitOverlayVisuals(float dt);
    /// `blocked` while a menu covers the battle.
    void UpdateConcussion(const BattleState& state, bool blocked);
    /// Ends all glows at once.
    void Reset();
    /// `center` is the middle of the screen as an anchor of the panel.
    void AlignTo(const glm::vec2& center);

private:
    enum Side { Front, Back, Left, Right };
    struct Edge {
        ImageRef Image;
        float SecondsLeft = 0;
        float Weight = 0; ///< the opacity at the moment of the hit
    };

    /// `alignment` is 1 for an attacker straight on that side.
    void Strike(Side side, float alignment);

    ImageRef _marker, _arc, _concussFlash;
    float _markerSecondsLeft = 0;
    bool _markerIsCrit = false;
    std::array<Edge, 4> _edges;
    float _arcSecondsLeft = 0;
    int _lastDirectionalHitFrame = -1;
};

} // namespace lumivex::hud
