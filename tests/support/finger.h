#pragma once

#include "engine/clock.h"
#include "engine/input.h"
#include "engine/object.h"

#include <glm/glm.hpp>

/// A finger that moves evenly and reports its position 120 times a second, as a phone's screen does, whatever
/// the frame rate.
struct Finger {
    float FramesPerSecond = 60;
    int Id = 0;

    void Swipe(const glm::vec2& from, const glm::vec2& to, float seconds) const {
        constexpr float kReportsPerSecond = 120;
        eng::clocks::fixFrameTime(1 / FramesPerSecond);
        const int reports = eng::roundEven(seconds * kReportsPerSecond);
        float frameEnds = 1 / FramesPerSecond;
        eng::feed::touch(Id, eng::TouchPhase::Began, from);
        for (int i = 1; i <= reports; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(reports);
            for (; share * seconds > frameEnds; frameEnds += 1 / FramesPerSecond) eng::runFrame();
            eng::feed::touch(Id, eng::TouchPhase::Moved, glm::mix(from, to, share));
        }
        eng::feed::touch(Id, eng::TouchPhase::Ended, to);
        // A press, the movement and the release of a short swipe take a frame each.
        for (int i = 0; i < 3; ++i) eng::runFrame();
    }
};
