#pragma once

#include <functional>

/// Where the parts of the engine join the frame. Each sets its own slot while the platform starts; an empty
/// one is stepped over.
namespace eng {
class Object;
}

namespace eng::detail {

struct FrameHooks {
    std::function<void()> readPlatform;          ///< window, keys, touches, sensors
    std::function<void()> pointerEvents;         ///< canvas pointers, before any update
    std::function<void(float)> advanceParticles; ///< scaled seconds; particles and trails
    std::function<void()> stepSound;             ///< unscaled
    std::function<void()> layoutCanvases;
    std::function<bool()> hidden;       ///< While it is true the game steps on but nothing is drawn.
    std::function<void()> drawCameras;  ///< all cameras by depth
    std::function<void()> drawOverlays; ///< canvases over everything
    std::function<void()> present;
    std::function<void()> storeChanges; ///< what the frame changed in the preferences

    /// Before an object is switched off or destroyed: the pointers that press or hover something below let
    /// go.
    std::function<void(Object&)> leaving;
};
FrameHooks& frameHooks();

/// Each part installs its hooks and makes its device state here; called by startPlatform in this order.
void installGraphics();
void installCanvas();
void installSound();
void installParticles();
/// Frees what the device holds, before its context goes.
void removeGraphics();
void removeSound();
/// While the system shows something else.
void pauseSound(bool paused);
/// The system may take the graphics context away meanwhile: what only the device holds is copied until then.
void pauseGraphics(bool paused);
/// The system is short of memory: gives back what is only kept for later.
void freeSpareGraphics();

} // namespace eng::detail
