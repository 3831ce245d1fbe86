#pragma once

#include <functional>

/// Hooks through which engine subsystems join the frame loop. Each sets its own slot while the platform
/// starts; an empty one is skipped.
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
    std::function<bool()> hidden;       ///< While it is true the game keeps updating but nothing is drawn.
    std::function<void()> drawCameras;  ///< all cameras by depth
    std::function<void()> drawOverlays; ///< canvases over everything
    std::function<void()> present;
    std::function<void()> storeChanges; ///< saves the frame's changes to the preferences

    /// Called before an object is deactivated or destroyed, to release pointers that press or hover over its
    /// descendants.
    std::function<void(Object&)> leaving;
};
FrameHooks& frameHooks();

/// Each subsystem installs its hooks and creates its device state here; called by startPlatform in this
/// order.
void installGraphics();
void installCanvas();
void installSound();
void installParticles();
/// Frees GPU resources before the context is destroyed.
void removeGraphics();
void removeSound();
/// Called while the app is in the background.
void pauseSound(bool paused);
/// The system may destroy the graphics context while paused, so GPU-only data is backed up until resume.
void pauseGraphics(bool paused);
/// Called on low memory: frees cached resources.
void freeSpareGraphics();
/// Called every frame: frees the pixel buffers that are kept for the next image once none has come for a
/// while.
void freeIdlePixels();
/// Called every frame: frees the temporary render targets that nothing has drawn to for a while.
void freeIdleTargets();

} // namespace eng::detail
