#pragma once

#include "engine/sound.h"

#include <array>
#include <string>
#include <vector>

namespace lumivex {

/// Frames of a clip; the end is not part of it.
struct FrameRange {
    int start = 0, end = 0;
    bool operator==(const FrameRange&) const = default;
};

/// The words in a recording: what is loud, parted by 180 ms of quiet; short noises don't count.
std::vector<FrameRange> FindWords(const std::vector<float>& samples, int channels, int rate);
/// Where "3", "2", "1" and "GO" stand: around the words, or at fixed times when fewer than four were found.
std::array<FrameRange, 4> CountdownSegments(const std::vector<FrameRange>& words, int frames, int rate);

/// One recorded announcer counts down; this makes a clip of each of the four words.
class CountdownVoice {
public:
    /// Nothing when it is done already. Without a usable recording it is tried again the next time.
    void EnsureSegments(eng::SoundClip* source);
    /// For 3, 2, 1 and 0, which is "GO"; none for other numbers.
    eng::Ref<eng::SoundClip> Clip(int secOrZero) const;
    bool Sliced() const;
    const std::string& SegmentTimes() const { return _segmentTimes; }

private:
    eng::Ref<eng::SoundClip> _countdownVoice3, _countdownVoice2, _countdownVoice1, _countdownVoiceGo;
    std::string _segmentTimes;
};

} // namespace lumivex
