#pragma once

#include "engine/ui.h"

namespace lumivex {

/// The lobby's pill with ping and frame rate.
class PingBadge {
public:
    void Build(eng::Object& panel);
    void SetVisible(bool visible);
    /// Rewrites the text every 0.4 seconds.
    void UpdateLobbyPingBadgeLive(float dt, float smoothedFps);

private:
    eng::Ref<eng::Text> _lobbyPingFpsTxt;
    float _lobbyPingUiTimer = 0;
};

} // namespace lumivex
