/*
 * Computes sounds sample by sample from sine tones and seeded noise, and wraps them in clips. Each
 * builder draws one noise value per sample, smooths it, and passes the result with the time in
 * seconds to a function that returns the value for that moment. Those functions hold no state; the
 * noise and its running averages live in the builders' loops. Seeds depend only on the arguments,
 * so a rebuild gives the same samples.
 */
#include "audio/procedural_clips.h"

#include "engine/random.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>

namespace lumivex {
namespace {

constexpr int kRate = 22'050;
constexpr double kPi = std::numbers::pi;

/// Noise from -1 to 1, deterministic for a given seed.
class Noise {
public:
    // The state must not be 0: the shifts and XORs would keep it 0, and Next would return -1 each
    // time.
    explicit Noise(std::uint32_t state) : _state(state) {}
    float Next() {
        _state ^= _state << 13;
        _state ^= _state >> 17;
        _state ^= _state << 5;
        return static_cast<float>(_state & 0xffff) / 32768 - 1;
    }

private:
    std::uint32_t _state;
};

double Tone(double hertz, double t) { return std::sin(2 * kPi * hertz * t); }

// Each frequency here makes a whole number of cycles in 4 seconds, such as 82.5 * 4 = 330, and the
// swell makes exactly one.
double AmbientValue(std::string_view mode, double t, double low1, double low2) {
    const double swell = std::sin(kPi * t / 2);
    if (mode == "lobby")
        return (0.65 + 0.35 * swell) * (0.025 * Tone(220, t) + 0.018 * Tone(330, t) + 0.012 * Tone(440, t)) +
               0.55 * low2;
    if (mode == "battle_night")
        return 0.028 * Tone(3920, t) * Tone(24, t) * std::max(0.0, Tone(1.25, t)) +
               (0.6 + 0.4 * swell) * 0.45 * low1 + 0.85 * low2;
    if (mode == "battle_boss") return 0.08 * Tone(55, t) + 0.045 * Tone(82.5, t) + 1.25 * low2;
    return (0.65 + 0.35 * swell) * (0.52 * low1 + 0.72 * low2);
}

/// The string is picked up, drawn, and snaps into place.
double ReloadValue(bool crossbow, double t, double noise, double soft) {
    double value = 0;
    if (t < 0.18) value += 0.55 * std::exp(-28 * t) * (0.45 * Tone(crossbow ? 540 : 360, t) + 0.55 * soft);
    if (t >= 0.20 && t < 0.72) {
        // u runs from 0 to 1 over the draw. The envelope is 0 at both ends, so the draw starts and
        // stops without a jump.
        const double u = (t - 0.20) / 0.52, envelope = std::sin(kPi * u);
        if (crossbow) {
            // The eighth power narrows 11 sine humps into 11 clicks, about 47 ms apart; 0.24 keeps
            // some sound between them.
            const double ratchet = 0.52 * std::pow(std::abs(std::sin(11 * kPi * u)), 8) + 0.24;
            value += ratchet * envelope * (0.42 * Tone(420 + 280 * u, t) + 0.65 * soft);
        } else {
            const double hertz = 148 + 112 * u + 14 * std::sin(36 * u);
            value += 0.44 * envelope * (0.48 * Tone(hertz, t) + 0.42 * soft);
        }
    }
    if (t >= 0.73) {
        const double r = t - 0.73;
        value += 0.68 * std::exp(-36 * r) * (0.58 * Tone(crossbow ? 880 : 520, r) + 0.35 * noise);
    }
    return value;
}

double SwapValue(bool crossbow, double t, double soft) {
    // Tone multiplies the frequency by t again, so the bow's pitch runs as 210 + 360 * t, from 210
    // to about 340 Hz in 0.36 seconds.
    const double hertz = crossbow ? 420 * t + 340 : 180 * t + 210;
    return 0.58 * std::exp(-12 * t) * (0.44 * Tone(hertz, t) + 0.56 * soft);
}

} // namespace

std::vector<float> AmbientLoopSamples(std::string_view mode) {
    constexpr std::size_t kLength = std::size_t{4} * kRate, kFade = kRate / 10;
    Noise noise(eng::stableHash32(mode) ^ 0x9e3779b9u);
    std::vector<float> samples(kLength);
    double low1 = 0, low2 = 0;
    for (std::size_t i = 0; i < kLength; ++i) {
        // The weights add up to 1, so the average stays within the noise's range.
        low1 = 0.965 * low1 + 0.035 * noise.Next();
        low2 = 0.992 * low2 + 0.008 * low1;
        const double value = AmbientValue(mode, static_cast<double>(i) / kRate, low1, low2);
        samples[i] = static_cast<float>(eng::clampLow(value, -0.35, 0.35));
    }
    for (std::size_t j = 0; j < kFade; ++j) {
        const float tail = samples[kLength - kFade + j];
        samples[j] = tail + static_cast<float>(j) / kFade * (samples[j] - tail);
    }
    return samples;
}

eng::Ref<eng::SoundClip> BuildSeamlessAmbientLoop(std::string_view mode) {
    return eng::SoundClip::create(fmt::format("Ambient_{}", mode), AmbientLoopSamples(mode), 1, kRate);
}

eng::Ref<eng::SoundClip> BuildBowStringFoley(bool isCrossbow, bool isReload) {
    Noise noise(isCrossbow ? 0xa341316cu : 0xc8013ea4u);
    // At kRate these are 0.92 and 0.36 seconds. The reload's snap begins at 0.73 and needs the
    // rest to die away.
    std::vector<float> samples(isReload ? 20'286 : 7'938);
    double soft = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double n = noise.Next(), t = static_cast<double>(i) / kRate;
        soft = 0.88 * soft + 0.12 * n;
        const double value = isReload ? ReloadValue(isCrossbow, t, n, soft) : SwapValue(isCrossbow, t, soft);
        samples[i] = static_cast<float>(eng::clampLow(value, -0.85, 0.85));
    }
    const std::string name =
        fmt::format("PC_{}_{}", isCrossbow ? "Crossbow" : "Bow", isReload ? "Reload" : "Swap");
    return eng::SoundClip::create(name, samples, 1, kRate);
}

} // namespace lumivex
