#pragma once

#include "engine/space.h"

namespace lumivex {

/// All touch input on its way from the HUD to the battle. Levels are never cleared by their readers; a queued
/// request stays until the rule that acts on it clears it.
struct MobileTouchInputState {
    glm::vec2 JoystickMove{0};   ///< x right, y forward, length 0 to 1
    glm::vec2 SwipeLookDelta{0}; ///< drags add up until the look step consumes them
    bool FireHeld = false;
    bool AimToggled = false; ///< also written by the battle
    bool JumpQueued = false;
    bool JumpHeld = false;
    bool ReloadQueued = false;
    bool DodgeRollQueued = false;
    bool WingGlideHeld = false;
    bool WingFlightQueued = false;
    bool SniperZoomToggleQueued = false;
    bool NextWeaponQueued = false;
    int SelectWeaponSlotQueued = -1;
    int SkillQueued = -1;
    bool ObjectiveInteractQueued = false;
    bool DetonateQueued = false;

    void ResetAll() { *this = {}; }
};

} // namespace lumivex
