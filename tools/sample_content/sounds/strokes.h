#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// Draws sounds: everything is a sum of strokes.
namespace sample {

inline constexpr int kSoundRate = 22'050;

/// What the stroke is struck on.
enum class Timbre : std::uint8_t { Soft, String, Wood, Bell, Reed };

struct Stroke {
    float at = 0, length = 0.1f; ///< seconds
    float from = 440, to = 440;  ///< hertz, gliding
    float noise = 0;             ///< 0 a clean tone, 1 only noise of that height
    Timbre timbre = Timbre::Soft;
    float volume = 1;
    float swell = 0; ///< 0 is struck and fades, 1 comes and goes
};

/// Adds a stroke. What reaches over the end goes on at the beginning, so that a loop has no joint.
void AddStroke(std::vector<float>& samples, const Stroke& stroke);
/// As long as the last of the strokes, its loudest moment at `level`.
std::vector<float> Mix(std::span<const Stroke> strokes, float level = 0.8f);
void Normalize(std::vector<float>& samples, float level);

/// Of a key of the piano; 69 is 440 hertz.
float NoteHertz(int note);

} // namespace sample
