/*
 * Cuts one recording of a spoken countdown into the clips "3", "2", "1" and "GO". Loudness per
 * short window shows where the words lie, and the words become four frame ranges with some margin;
 * if fewer than four are found, fixed times are used. Each range is then copied into a clip of its
 * own with faded ends. Positions are counted in frames, one sample per channel, until samples are
 * copied. The cutting is done once, and the clips are then handed out by number.
 */
#include "audio/countdown_voice.h"

#include "engine/text.h"

#include <algorithm>
#include <cmath>

namespace lumivex {
namespace {

// In frames: about 5 ms at 48000 Hz.
constexpr int kShortestClip = 256;

/// The loudness of each 20 ms window.
std::vector<double> Levels(const std::vector<float>& samples, int channels, int window) {
    // The channel count must not be zero. Samples left over after the last whole frame are
    // ignored.
    const int frames = static_cast<int>(samples.size()) / channels;
    std::vector<double> levels;
    for (int from = 0; from < frames; from += window) {
        const int to = std::min(frames, from + window);
        double sum = 0;
        for (int frame = from; frame < to; ++frame) {
            float mean = 0;
            for (int c = 0; c < channels; ++c)
                mean +=
                    samples[static_cast<std::size_t>(frame) * channels + c] / static_cast<float>(channels);
            // The channels are averaged before squaring, so opposite signals in two channels
            // cancel out.
            sum += static_cast<double>(mean) * mean;
        }
        // The last window may be shorter, so the sum is divided by its real length, which is at
        // least 1.
        levels.push_back(std::sqrt(sum / (to - from)));
    }
    return levels;
}

/// Copies a range, fades both ends, and pads with silence if the source ends early.
eng::Ref<eng::SoundClip> SubClip(std::string_view name, const std::vector<float>& source, FrameRange range,
                                 int channels, int rate) {
    const int length = std::max(range.end - range.start, kShortestClip);
    const auto step = static_cast<std::size_t>(channels);
    std::vector<float> samples(static_cast<std::size_t>(length) * step);
    // A start past the end is pulled back to it, so nothing is copied and the clip stays silent.
    const std::size_t from =
        std::min(static_cast<std::size_t>(std::max(range.start, 0)) * step, source.size());
    std::copy_n(source.begin() + static_cast<std::ptrdiff_t>(from),
                std::min(samples.size(), source.size() - from), samples.begin());
    // At 48000 Hz the fade is 480 frames, or 10 ms. A clip of 256 frames gets only 42, a sixth of
    // its length, so the two fades never overlap.
    const int fade = std::min(length / 6, std::max(rate / 100, 32));
    for (int i = 0; i < fade; ++i) {
        // The first factor is 0, so the clip begins and ends at silence and does not click.
        const float fraction = static_cast<float>(i) / static_cast<float>(fade);
        for (std::size_t c = 0; c < step; ++c) {
            samples[static_cast<std::size_t>(i) * step + c] *= fraction;
            samples[static_cast<std::size_t>(length - 1 - i) * step + c] *= fraction;
        }
    }
    return eng::SoundClip::create(name, samples, channels, rate);
}

} // namespace

// A window is loud from 7.5 percent of the peak, so the result does not depend on the recording's
// volume. A recording that is silent throughout gives no words.
std::vector<FrameRange> FindWords(const std::vector<float>& samples, int channels, int rate) {
    constexpr double kSilence = 0.001, kFractionOfPeak = 0.075;
    constexpr int kQuietWindows = 8, kShortestWord = 6;
    // This is 960 frames at 48000 Hz; the minimum of 64 applies to rates below 3200.
    const int window = std::max(rate / 50, 64);
    const int frames = static_cast<int>(samples.size()) / channels;
    const std::vector<double> levels = Levels(samples, channels, window);
    std::vector<FrameRange> words;
    const double peak = levels.empty() ? 0 : *std::max_element(levels.begin(), levels.end());
    if (peak <= kSilence) return words;

    int start = -1, lastLoud = -1;
    const auto endWord = [&] {
        // Loud windows 10 to 15 make six, just enough for a word: frames 9600 to 15360 with
        // windows of 960. Windows 10 to 14 are dropped as noise. Quiet windows after the last loud
        // one are not part of the word.
        if (start >= 0 && lastLoud + 1 - start >= kShortestWord)
            words.push_back({start * window, std::min(frames, (lastLoud + 1) * window)});
        start = -1;
    };
    for (int i = 0; i < static_cast<int>(levels.size()); ++i) {
        if (levels[static_cast<std::size_t>(i)] >= kFractionOfPeak * peak) {
            if (start < 0) start = i;
            // A pause of up to eight windows stays inside a word; the ninth quiet one ends it.
            lastLoud = i;
        } else if (start >= 0 && i - lastLoud > kQuietWindows) {
            endWord();
        }
    }
    // Closes a word that lasts until the recording ends. If none is open, this does nothing.
    endWord();
    return words;
}

std::array<FrameRange, 4> CountdownSegments(const std::vector<FrameRange>& words, int frames, int rate) {
    const auto at = [&](float seconds) { return eng::roundEven(seconds * static_cast<float>(rate)); };
    if (words.size() < 4) {
        // A recording shorter than the shortest clip is used from its start.
        const int latest = std::max(frames - kShortestClip, 0);
        return {{{0, std::min(frames, at(0.94f))},
                 {std::min(latest, at(0.98f)), std::min(frames, at(1.94f))},
                 {std::min(latest, at(1.98f)), std::min(frames, at(2.92f))},
                 {std::min(latest, at(2.96f)), std::min(frames, at(4.55f))}}};
    }
    constexpr int kMinSeparation = 16;
    // At 48000 Hz these are 1200 frames before a word and 4560 after it.
    const int before = at(0.025f), after = at(0.095f);
    std::array<FrameRange, 4> segments;
    for (std::size_t k = 0; k < 4; ++k) {
        FrameRange& segment = segments[k];
        segment.start = std::max(words[k].start - before, 0);
        // The margin must not reach back into the word before.
        if (k > 0) segment.start = std::max(segment.start, words[k - 1].end + kMinSeparation);
        // Words beyond the fourth are added to the last segment, so a "GO" heard in pieces stays
        // whole.
        const int lastEnd = k == 3 ? words.back().end : words[k].end;
        segment.end = std::min(frames, lastEnd + after);
        // The end stays 16 frames clear of the next word, but at least an eighth of a second after
        // the start. For a word from 9600 to 15360 and the next at 17280, the start is 8400 and
        // the end falls from 19920 to 17264.
        if (k < 3)
            segment.end = std::min(segment.end,
                                   std::max(words[k + 1].start - kMinSeparation, segment.start + rate / 8));
        // This may pass the end of the recording; the copy fills the gap with silence.
        segment.end = std::max(segment.end, segment.start + kShortestClip);
    }
    return segments;
}

bool CountdownVoice::Sliced() const {
    return _countdownVoice3 && _countdownVoice2 && _countdownVoice1 && _countdownVoiceGo;
}

void CountdownVoice::EnsureSegments(eng::SoundClip* source) {
    if (Sliced() || !source) return;
    const int channels = source->channels(), rate = source->rate();
    std::vector<float> samples(static_cast<std::size_t>(source->frames() * channels));
    // A failed read leaves the clips empty, so the next call tries again.
    if (!source->read(0, samples)) return;

    const auto segments = CountdownSegments(FindWords(samples, channels, rate), source->frames(), rate);
    // The references let the loop below assign the four members in spoken order.
    const struct {
        eng::Ref<eng::SoundClip>& clip;
        const char* word;
    } parts[] = {
        {_countdownVoice3, "3"}, {_countdownVoice2, "2"}, {_countdownVoice1, "1"}, {_countdownVoiceGo, "GO"}};
    _segmentTimes.clear();
    for (std::size_t k = 0; k < 4; ++k) {
        const auto [clip, word] = parts[k];
        clip = SubClip(std::string("Countdown_Voice_") + word, samples, segments[k], channels, rate);
        const auto seconds = [&](int frame) { return static_cast<float>(frame) / static_cast<float>(rate); };
        _segmentTimes +=
            (k > 0 ? " " : "") + std::string(word) +
            eng::format(":[{0:0.00}..{1:0.00}s]", seconds(segments[k].start), seconds(segments[k].end));
    }
}

// Zero stands for "GO". Other numbers outside 1 to 3 give null, as does every number before the
// recording has been cut.
eng::Ref<eng::SoundClip> CountdownVoice::Clip(int secOrZero) const {
    switch (secOrZero) {
    case 0:
        return _countdownVoiceGo;
    case 1:
        return _countdownVoice1;
    case 2:
        return _countdownVoice2;
    case 3:
        return _countdownVoice3;
    default:
        return nullptr;
    }
}

} // namespace lumivex
