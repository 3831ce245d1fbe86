#pragma once

#include "engine/sound.h"

#include <array>
#include <string>
#include <vector>

namespace lumivex {

/// A range of frames in a clip; the end is exclusive.
struct FrameRange {
    int start = 0, end = 0;
    bool operator==(const FrameRange&) const = default;
};

/// Finds the words in a recording: loud spans separated by 180 ms of silence. Short noises are ignored.
std::vector<FrameRange> FindWords(const std::vector<float>& samples, int channels, int rate);
/// The ranges of "3", "2", "1" and "GO": around the words, or at fixed times when fewer than four were found.
std::array<FrameRange, 4> CountdownSegments(const std::vector<FrameRange>& words, int frames, int rate);

/// Splits the announcer's recorded countdown into one clip for each of its four words.
class CountdownVoice {
public:
    /// Does nothing if already done. Without a usable recording, the next call retries.
    void EnsureSegments(eng::SoundClip* source);
    /// For 3, 2, 1 and 0, which is "GO"; null for other numbers.
    eng::Ref<eng::SoundClip> Clip(int secOrZero) const;
    bool Sliced() const;
    const std::string& SegmentTimes() const { return _segmentTimes; }

private:
    eng::Ref<eng::SoundClip> _countdownVoice3, _countdownVoice2, _countdownVoice1, _countdownVoiceGo;
    std::string _segmentTimes;
};

} // namespace lumivex
