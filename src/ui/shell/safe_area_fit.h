#pragma once

#include "engine/object.h"
#include "engine/space.h"

#include <optional>

namespace lumivex {

class RootCanvas;

/// Fits the interface to the device: the safe area between notches and rounded corners, and whether the scale
/// follows the screen's width or its height.
class SafeAreaFit {
public:
    explicit SafeAreaFit(RootCanvas& root) : _root(root) {}

    /// Does nothing while screen and safe area are the same, unless forced.
    void UpdateSafeAreaIfChanged(bool force);
    /// In pixels; all screen-dependent layout uses this.
    glm::ivec2 GetEffectiveScreenSize() const;

    /// Raised after each refit, so that the HUD repositions its controls and the showroom its hero.
    eng::Event<> Refitted{"Refitted"};

    // Another device's screen and notch, for testing.
    std::optional<eng::Rect> SimulatedSafeAreaOverride;
    std::optional<glm::ivec2> SimulatedScreenSizeOverride;

private:
    RootCanvas& _root;
    eng::Rect _lastSafeArea;
    glm::ivec2 _lastScreen{0};
};

} // namespace lumivex
