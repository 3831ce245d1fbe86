/*
 * Keeps all frame times in one shared struct, which `beginFrame` advances and the getters read.
 * Frame values hold still between those calls, whereas real time runs on unless the frame time is
 * fixed.
 */
#include "engine/clock.h"

namespace eng {
namespace {

struct FrameClock {
    float scale = 1;
    float fixed = 0;
    float unscaled = 0;
    double game = 0;
    int frame = 0;
    std::int64_t lastFrame = 0; ///< 0 before the first frame, which can't be measured

    // Real time continues from here; with a fixed frame time, only frames advance it.
    double real = 0;
    std::int64_t realSince = nanoTicks();
    double measured() const { return real + static_cast<double>(nanoTicks() - realSince) * 1e-9; }
};
FrameClock& clock() {
    static FrameClock all;
    return all;
}

} // namespace

float deltaTime() { return clock().unscaled * clock().scale; }
float unscaledDeltaTime() { return clock().unscaled; }
double gameTime() { return clock().game; }
double realSeconds() { return clock().fixed > 0 ? clock().real : clock().measured(); }
int frameNumber() { return clock().frame; }
float timeScale() { return clock().scale; }
// The comparison also turns NaN into 0.
void setTimeScale(float scale) { clock().scale = scale > 0 ? scale : 0; }

void clocks::fixFrameTime(float seconds) {
    FrameClock& c = clock();
    // Must be read before `fixed` changes, as that selects the clock. Restarting from this value
    // keeps real time from jumping in either direction.
    c.real = realSeconds();
    c.realSince = nanoTicks();
    c.fixed = seconds > 0 ? seconds : 0;
}

bool clocks::frameTimeFixed() { return clock().fixed > 0; }

void clocks::beginFrame() {
    FrameClock& c = clock();
    const std::int64_t now = nanoTicks();
    if (c.fixed > 0) {
        c.unscaled = c.fixed;
        c.real += static_cast<double>(c.fixed);
    } else {
        c.unscaled =
            c.lastFrame == 0 ? 1 / 60.0f : static_cast<float>(static_cast<double>(now - c.lastFrame) * 1e-9);
    }
    // Also kept current while fixed, so the first measured frame afterwards doesn't span the whole
    // fixed period.
    c.lastFrame = now;
    // Uses the `unscaled` just set, so it must come after it.
    c.game += static_cast<double>(deltaTime());
    ++c.frame;
}

} // namespace eng
