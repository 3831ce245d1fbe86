#pragma once

#include "engine/object.h"

namespace lumivex {

enum class ContentSource {
    Archives,      ///< the packaged archives, or else downloaded ones
    StreamedPacks, ///< fetched into memory at every start, as a browser build does
};

/// Starts all managers in order, then keeps the display awake and applies the player's frame rate setting.
class LumivexBootstrap final : public eng::Component {
public:
    explicit LumivexBootstrap(ContentSource source) : _source(source) {}

    void wake() override;
    void update() override;
    void focusChanged(bool gained) override;
    void pauseChanged(bool paused) override;

private:
    void StartWhenContentIsReady();
    void EnforceKeepScreenAwake();

    ContentSource _source;
    float _screenWakeGuardTimer = 0;
};

/// Creates the root object with the bootstrap, which starts the game. Does nothing if one already exists.
void AutoCreateOnBoot(ContentSource source = ContentSource::Archives);

} // namespace lumivex
