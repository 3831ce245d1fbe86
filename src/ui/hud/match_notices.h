#pragma once

#include "ui/hud/bitmap_digits.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

namespace lumivex::hud {

/// Notices that come and go with the hero's state: the countdown before the match, the raised shield, the
/// edge of the map and the wait for a respawn.
class MatchNotices {
public:
    void BuildShieldGuardTag(eng::Object& panel);
    void BuildCountdown(eng::Object& panel);
    void BuildOutOfBoundsWarning(eng::Object& panel);
    void BuildRespawnOverlay(eng::Object& panel);

    void UpdateCountdown(const BattleState& state);
    void UpdateShieldGuardTag(const Frame& frame);
    void UpdateRespawnOverlay(const BattleState& state);
    void UpdateOutOfBoundsWarning(const BattleState& state);
    void HideAll();

private:
    DigitSheet _countdownDigits{"ui/ingamef/skin_ingame_countdown0_9.tga", 10};
    ObjectRef _shieldGuardTag, _countdown, _outOfBounds, _respawnOverlay;
    ImageRef _countdownTens, _countdownOnes;
    Label _respawnText;
};

} // namespace lumivex::hud
