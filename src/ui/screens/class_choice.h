#pragma once

#include <functional>

namespace lumivex {

/// Where the hero stands, as a fraction of the screen's width.
inline constexpr float CharPodiumCenterX = 0.25f;

/// What the character select screen shows; the class is chosen anew each time the screen is entered.
class ClassChoice {
public:
    void Choose();

    int CharSelectOcc = 0;              ///< 0 to 3
    bool IsCreatingNewCharSlot = false; ///< the creation form is shown in place of the characters
    bool CharUnarmedPreviewPose = false;
    bool CharFaceZoom = false;

    /// The class that was played last; filled by the battle.
    std::function<int()> SelectedOccupation;
};

} // namespace lumivex
