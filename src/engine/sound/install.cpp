#include "engine/display.h"
#include "engine/scene/frame_hooks.h"
#include "engine/sound/mixer.h"

void eng::detail::installSound() {
    if (!headless()) mixer().useSpeakers();
}
