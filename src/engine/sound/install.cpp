/*
 * Requests speakers unless headless, closes the mixer on removal, and pauses output and microphone
 * capture together.
 */
#include "engine/display.h"
#include "engine/scene/frame_hooks.h"
#include "engine/sound/mixer.h"

namespace eng {

void detail::installSound() {
    if (!headless()) mixer().useSpeakers();
}
void detail::removeSound() { mixer().close(); }
void detail::pauseSound(bool paused) {
    mixer().pause(paused);
    pauseMicrophone(paused);
}

} // namespace eng
