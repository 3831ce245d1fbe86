/*
 * Synthesizes sounds by adding strokes into a buffer of samples. `Mix` sizes the buffer, lets
 * `AddStroke` add each stroke and normalizes the result. A stroke is computed sample by sample: a
 * gliding pitch drives the partials of its timbre, each with its own decay, and is blended with
 * noise around the same pitch. `LoudnessOf` measures a finished buffer separately.
 */
#include "tools/sample_content/sounds/strokes.h"
#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

namespace sample {
namespace {

/// One partial of a timbre: its pitch and volume relative to the stroke's, and how much faster it decays.
struct Partial {
    float height, volume, fading;
};
// The tables are static, so the span stays valid. Each begins with {1, 1, 1}, the stroke's own
// pitch, whose envelope `AddStroke` also uses for the noise.
std::span<const Partial> PartialsOf(Timbre timbre) {
    static constexpr Partial kSoft[] = {{1, 1, 1}, {2, 0.12f, 2}};
    static constexpr Partial kString[] = {{1, 1, 1}, {2, 0.5f, 1.6f}, {3, 0.28f, 2.4f}, {4, 0.14f, 3.2f}};
    static constexpr Partial kWood[] = {{1, 1, 1}, {3.93f, 0.3f, 4}, {9.2f, 0.08f, 9}};
    static constexpr Partial kBell[] = {{1, 1, 1}, {2.76f, 0.4f, 1.8f}, {5.4f, 0.18f, 3}};
    static constexpr Partial kReed[] = {{1, 1, 1}, {2, 0.45f, 1}, {3, 0.4f, 1}, {4, 0.2f, 1}, {5, 0.18f, 1}};
    switch (timbre) {
    case Timbre::String:
        return kString;
    case Timbre::Wood:
        return kWood;
    case Timbre::Bell:
        return kBell;
    case Timbre::Reed:
        return kReed;
    default:
        return kSoft;
    }
}

/// Band-pass noise around one pitch.
class NoiseBand {
public:
    float Next(float hertz) {
        // A xorshift generator, whose state must never be zero or it would stay there. The fixed
        // start gives the same noise each time.
        _state ^= _state << 13;
        _state ^= _state >> 17;
        _state ^= _state << 5;
        const float white = static_cast<float>(_state & 0xffff) / 32768 - 1;
        // A state-variable filter, stable at every frequency below half the sample rate.
        const float g = std::tan(eng::kPi * std::min(hertz / kSoundRate, 0.45f));
        constexpr float kDamping = 1.1f;
        // Solves for the high-pass output from both stored states at once, so they may be
        // overwritten only after all three outputs are known.
        const float high = (white - (kDamping + g) * _band - _low) / (1 + g * (g + kDamping));
        const float band = g * high + _band;
        const float low = g * band + _low;
        _band = g * high + band;
        _low = g * band + low;
        return band * 2;
    }

private:
    std::uint32_t _state = 0x2545f491;
    float _band = 0, _low = 0;
};

/// Takes an angle in turns; accurate to the precision of a sample.
float Sine(double turns) {
    constexpr std::size_t kSteps = 4096;
    // One entry more than there are steps, so that interpolation can read `i + 1` in the last
    // step.
    static const std::array<float, kSteps + 1> table = [] {
        std::array<float, kSteps + 1> sines;
        for (std::size_t i = 0; i <= kSteps; ++i)
            sines[i] = static_cast<float>(std::sin(2 * std::numbers::pi * static_cast<double>(i) / kSteps));
        return sines;
    }();
    const double index = (turns - std::floor(turns)) * kSteps;
    // A tiny negative angle can round up to a full turn, which would give index 4096.
    const auto i = std::min(static_cast<std::size_t>(index), kSteps - 1);
    return std::lerp(table[i], table[i + 1], static_cast<float>(index - static_cast<double>(i)));
}

/// Starts instantly and reaches silence at the end, regardless of the decay rate.
class Fading {
public:
    // The raw decay ends at exp(-5 * fading), 0.0067 for a fading of 1. `Next` subtracts that and
    // rescales, so the curve runs from 1 to 0.
    Fading(float fading, std::size_t length)
        : _end(std::exp(-5.0 * fading)), _factor(std::exp(-5.0 * fading / static_cast<double>(length))) {}
    float Next() { return static_cast<float>((std::exchange(_now, _now * _factor) - _end) / (1 - _end)); }

private:
    double _now = 1, _end, _factor;
};

} // namespace

float NoteHertz(int note) { return 440 * std::exp2(static_cast<float>(note - 69) / 12); }

// Needs a buffer that is not empty, a start that is not negative, and pitches above zero.
void AddStroke(std::vector<float>& samples, const Stroke& stroke) {
    constexpr float kAttack = 0.002f, kHighest = 0.45f * kSoundRate;
    const auto length = static_cast<std::size_t>(stroke.length * kSoundRate);
    std::size_t index = static_cast<std::size_t>(stroke.at * kSoundRate) % samples.size();
    const std::span<const Partial> partials = PartialsOf(stroke.timbre);
    NoiseBand noise;
    std::vector<Fading> fadings;
    for (const Partial& partial : partials) fadings.emplace_back(partial.fading, length);
    double turns = 0, hertz = stroke.from;
    // A constant factor per sample glides evenly in musical intervals: from 440 to 880 hertz it
    // passes 622 halfway.
    const double rise =
        std::pow(static_cast<double>(stroke.to) / stroke.from, 1.0 / static_cast<double>(length));
    for (std::size_t i = 0; i < length; ++i, hertz *= rise) {
        const float attack = std::min(static_cast<float>(i) / (kAttack * kSoundRate), 1.0f);
        const float swell =
            stroke.swell > 0 ? std::sin(eng::kPi * static_cast<float>(i) / static_cast<float>(length)) : 0;
        // Summing up the phase keeps a glide free of clicks. It is not wrapped here, since
        // partials at fractional heights such as 2.76 would jump.
        turns += hertz / kSoundRate;
        float value = 0, first = 0;
        for (std::size_t k = 0; k < partials.size(); ++k) {
            const Partial& partial = partials[k];
            // Comes before the `continue`, so that each decay advances once per sample even while
            // its partial is silent.
            const float volume = std::lerp(attack * fadings[k].Next(), swell, stroke.swell);
            if (k == 0) first = volume;
            // Partials near half the sample rate would fold back as false tones.
            if (stroke.noise >= 1 || hertz * partial.height > kHighest) continue;
            value += partial.volume * volume * Sine(turns * partial.height);
        }
        if (stroke.noise > 0)
            value = std::lerp(value, noise.Next(static_cast<float>(hertz)) * first, stroke.noise);
        samples[index] += value * stroke.volume;
        if (++index == samples.size()) index = 0;
    }
}

void Normalize(std::vector<float>& samples, float level) {
    // Keeps silence from dividing by zero.
    float peak = 1e-6f;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    for (float& sample : samples) sample *= level / peak;
}

float LoudnessOf(std::span<const float> samples) {
    constexpr std::size_t kWindow = kSoundRate / 5;
    const float kept = std::exp(-eng::kTwoPi * 250 / kSoundRate);
    std::vector<double> energy{0};
    float low = 0;
    for (const float sample : samples) {
        // Follows what lies below about 250 hertz; the difference from the sample is what counts
        // as audible.
        low = std::lerp(sample, low, kept);
        energy.push_back(energy.back() + static_cast<double>(sample - low) * (sample - low));
    }
    double most = 0;
    // Running sums give the energy of each window by one subtraction. Sounds shorter than the
    // window are still divided by its full length, so they measure quieter.
    for (std::size_t end = 1; end < energy.size(); ++end)
        most = std::max(most, energy[end] - energy[end > kWindow ? end - kWindow : 0]);
    return static_cast<float>(std::sqrt(most / kWindow));
}

std::vector<float> Mix(std::span<const Stroke> strokes, float level) {
    float length = 0;
    for (const Stroke& stroke : strokes) length = std::max(length, stroke.at + stroke.length);
    // The two spare samples absorb rounding, so the last stroke does not wrap, and keep the buffer
    // from being empty.
    std::vector<float> samples(static_cast<std::size_t>(length * kSoundRate) + 2);
    for (const Stroke& stroke : strokes) AddStroke(samples, stroke);
    Normalize(samples, level);
    return samples;
}

} // namespace sample
