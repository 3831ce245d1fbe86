/*
 * Cuts a time range out of a mix of interleaved pairs of samples and reduces it to one number that
 * a test can compare.
 */
#pragma once

#include "engine/sound.h"

#include <algorithm>
#include <cmath>
#include <span>

/// Measurements on the left channel of a mix, between two times in seconds.
inline std::span<const float> mixPart(const eng::SoundMix& mix, float from, float to) {
    // Truncating before doubling keeps the index even, at the start of a pair: 10.7 pairs become
    // index 20. Times past the end are clamped, which leaves a shorter or empty part.
    const auto at = [&](float seconds) {
        return std::min(static_cast<std::size_t>(seconds * eng::SoundMix::kRate) * 2, mix.samples().size());
    };
    // `from` must not lie after `to`, since the unsigned length would wrap.
    return std::span(mix.samples()).subspan(at(from), at(to) - at(from));
}

inline float peak(const eng::SoundMix& mix, float from, float to) {
    float highest = 0;
    for (const float sample : mixPart(mix, from, to)) highest = std::max(highest, std::abs(sample));
    return highest;
}

inline float largestStep(const eng::SoundMix& mix, float from, float to) {
    const auto part = mixPart(mix, from, to);
    float highest = 0;
    for (std::size_t i = 2; i < part.size(); i += 2)
        highest = std::max(highest, std::abs(part[i] - part[i - 2]));
    return highest;
}

/// In hertz, from how often the wave rises through zero.
inline float pitchOf(const eng::SoundMix& mix, float from, float to) {
    const auto part = mixPart(mix, from, to);
    int rises = 0;
    for (std::size_t i = 2; i < part.size(); i += 2) rises += part[i - 2] < 0 && part[i] >= 0;
    // 220 rises within 0.5 s give 440 Hz.
    return static_cast<float>(rises) / (to - from);
}
