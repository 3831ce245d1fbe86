#pragma once

#include "engine/object.h"

namespace lumivex {

enum class ContentSource {
    Archives,      ///< those of the package, else downloaded ones
    StreamedPacks, ///< fetched into memory at every start, as a browser build does
};

/// Starts every manager of the game in its order, then keeps the display awake and the frame rate at the
/// player's choice.
class LumivexBootstrap final : public eng::Component {
public:
    explicit LumivexBootstrap(ContentSource source) : _source(source) {}

    void wake() override;
    void update() override;
    void focusChanged(bool gained) override;
    void pauseChanged(bool paused) override;

private:
    void StartWhenContentIsThere();
    void EnforceKeepScreenAwake();

    ContentSource _source;
    float _screenWakeGuardTimer = 0;
};

/// Makes the root object with the bootstrap on it, and with that the whole game. Nothing where there is one.
void AutoCreateOnBoot(ContentSource source = ContentSource::Archives);

} // namespace lumivex
