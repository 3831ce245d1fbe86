#pragma once

#include "engine/object.h"

namespace lumivex {

/// Starts every manager of the game in its order, then keeps the display awake and the frame rate at the
/// player's choice.
class LumivexBootstrap final : public eng::Component {
public:
    void wake() override;
    void update() override;
    void focusChanged(bool gained) override;
    void pauseChanged(bool paused) override;

private:
    void EnforceKeepScreenAwake();
    float _screenWakeGuardTimer = 0;
};

/// Makes the root object with the bootstrap on it, and with that the whole game. Nothing where there is one.
void AutoCreateOnBoot();

} // namespace lumivex
