#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// Sound synthesis: every sound is a sum of strokes.
namespace sample {

inline constexpr int kSoundRate = 22'050;

/// The timbre of a stroke.
enum class Timbre : std::uint8_t { Soft, String, Wood, Bell, Reed };

struct Stroke {
    float at = 0, length = 0.1f; ///< seconds
    float from = 440, to = 440;  ///< hertz, gliding
    float noise = 0;             ///< 0 is a pure tone, 1 only noise at that pitch
    Timbre timbre = Timbre::Soft;
    float volume = 1;
    float swell = 0; ///< 0 is a sharp attack and decay, 1 a slow swell and fade
};

/// Adds a stroke. Anything past the end wraps to the beginning, so that a loop is seamless.
void AddStroke(std::vector<float>& samples, const Stroke& stroke);
/// Mixes the strokes into a buffer that ends with the last one, normalized to peak at `level`.
std::vector<float> Mix(std::span<const Stroke> strokes, float level = 0.8f);
void Normalize(std::vector<float>& samples, float level);
/// How loud the loudest fifth of a second seems on a phone, which plays no low notes. As a fraction of full
/// scale.
float LoudnessOf(std::span<const float> samples);

/// The frequency of a MIDI note; 69 is 440 hertz.
float NoteHertz(int note);

} // namespace sample
