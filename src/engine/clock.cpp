#include "engine/clock.h"

namespace eng {
namespace {

struct FrameClock {
    float scale = 1;
    float fixed = 0;
    float unscaled = 0;
    double game = 0;
    int frame = 0;
    std::int64_t start = nanoTicks();
    std::int64_t last = 0; ///< 0 before the first frame, which nobody can measure
};
FrameClock& clock() {
    static FrameClock all;
    return all;
}

} // namespace

float deltaTime() { return clock().unscaled * clock().scale; }
float unscaledDeltaTime() { return clock().unscaled; }
double gameTime() { return clock().game; }
double realSeconds() { return static_cast<double>(nanoTicks() - clock().start) * 1e-9; }
int frameNumber() { return clock().frame; }
float timeScale() { return clock().scale; }
void setTimeScale(float scale) { clock().scale = scale > 0 ? scale : 0; }

void clocks::fixFrameTime(float seconds) { clock().fixed = seconds > 0 ? seconds : 0; }

void clocks::beginFrame() {
    FrameClock& c = clock();
    const std::int64_t now = nanoTicks();
    const float measured =
        c.last == 0 ? 1 / 60.0f : static_cast<float>(static_cast<double>(now - c.last) * 1e-9);
    c.last = now;
    c.unscaled = c.fixed > 0 ? c.fixed : measured;
    c.game += static_cast<double>(deltaTime());
    ++c.frame;
}

} // namespace eng
