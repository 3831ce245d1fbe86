#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <functional>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// The small round buttons beside the radar.
class UtilityButtons {
public:
    struct Actions {
        std::function<void()> Pause, ToggleScoreboard, ToggleGestures;
    };

    void Build(eng::Object& panel, HudControlRegistry& controls, const Actions& actions);
    void Update(const BattleState& state);

private:
    ImageRef _frontPreview;
};

/// The microphone and speaker buttons, and the pill that names who is talking.
class VoiceControls {
public:
    void Build(eng::Object& panel, HudControlRegistry& controls);
    void Update();

private:
    ImageRef _microphone, _speaker, _level;
    ObjectRef _pill;
    Label _talker;
};

/// Version, frame rate and ping.
class StatusLine {
public:
    void Build(eng::Object& panel);
    void Update(const Frame& frame, float smoothedFps);
    /// The next update rewrites the line without waiting.
    void Invalidate() { _secondsToRefresh = 0; }

private:
    Label _text;
    float _secondsToRefresh = 0;
};

} // namespace lumivex::hud
