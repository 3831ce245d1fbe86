/*
 * Renders a table of songs to sound and stores them in the package as WAV files. A Song spells its
 * bars as strings of eight characters, and a Player walks through them bar by bar, adding strokes
 * to one buffer whose length follows from the tempo and the number of melody bars. The echo and
 * the levelling come after the last bar, because they work on the whole mix. Songs can be played
 * in parallel, as a Player owns its buffer and merely reads its song.
 */
#include "engine/sound.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/sounds/strokes.h"

#include <array>
#include <string>

/// Music: four chords, a plucked figure, a melody that rests as often as it plays, and drums in the battles.
/// Notes that ring past the end wrap to the beginning.
namespace sample {
namespace {

// Steps are eighth notes, two to a beat. The bar strings are indexed up to this number without a
// length check, so they need at least eight characters.
constexpr int kStepsPerBar = 8;

struct Song {
    std::string_view key;
    float beatsPerMinute; ///< four beats per bar
    int root;             ///< of the scale, as a MIDI note
    std::array<int, 7> scale;
    // Counted from 0, whereas the melody's digits count from 1: {0, 5, 3, 4} are the first, sixth,
    // fourth and fifth degrees.
    std::array<int, 4> chords; ///< scale degrees, one per bar
    std::string_view figure;   ///< per bar: 1 to 4 for the notes of the chord, a dot for a rest
    Timbre figureTimbre;
    float figureVolume;
    /// Per bar: scale degrees, 1 to 7, and a to g an octave higher. Its length determines the song's.
    std::vector<std::string_view> melody;
    Timbre melodyTimbre;
    float padVolume;
    std::string_view bass, kick, snare, hat; ///< x plays
};

constexpr std::array<int, 7> kMajor{0, 2, 4, 5, 7, 9, 11}, kMinor{0, 2, 3, 5, 7, 8, 10};

// Steps count from 0, must not be negative, and run on past 6 into higher octaves. With root 50 in
// major, step 9 is scale[2] = 4 plus one octave: 50 + 4 + 12 = 66.
int NoteOf(const Song& song, int step) {
    return song.root + song.scale[static_cast<std::size_t>(step % 7)] + 12 * (step / 7);
}

class Player {
public:
    // Keeps a reference, so the song must outlive the player. At 128 beats per minute a step lasts
    // 60 / 128 / 2 = 0.234 seconds, and 16 bars of 8 steps make a buffer of 30 seconds.
    explicit Player(const Song& song)
        : _song(song), _step(60 / song.beatsPerMinute / 2),
          _samples(static_cast<std::size_t>(_step * static_cast<float>(song.melody.size() * kStepsPerBar) *
                                            kSoundRate)) {}

    // Gives its buffer away at the end, so a player can play once.
    std::vector<float> Play() {
        for (std::size_t bar = 0; bar < _song.melody.size(); ++bar) PlayBar(bar);
        AddEcho();
        Normalize(_samples, 0.7f);
        return std::move(_samples);
    }

private:
    // A stroke takes two frequencies. A note passes the same one twice, while the drums pass a
    // higher and a lower one.
    void Note(float at, float length, int note, Timbre timbre, float volume, float swell = 0) {
        const float hertz = NoteHertz(note);
        AddStroke(_samples, {at, length, hertz, hertz, 0, timbre, volume, swell});
    }

    void PlayBar(std::size_t bar) {
        const float start = static_cast<float>(bar * kStepsPerBar) * _step, length = kStepsPerBar * _step;
        // The chords start over after four bars. Scale steps 0, 2 and 4 above the degree form the
        // triad, held for 1.25 bars so that it overlaps the next one by two steps.
        const int chord = _song.chords[bar % 4];
        // The chord fades in and out across the bar lines.
        for (const int third : {0, 2, 4})
            Note(start, length * 1.25f, NoteOf(_song, chord + third), Timbre::Soft, _song.padVolume, 1);
        for (std::size_t i = 0; i < kStepsPerBar; ++i) {
            const float at = start + static_cast<float>(i) * _step;
            if (const char c = _song.figure[i]; c != '.') {
                // The digits 1 to 3 climb in thirds: 0, 2 and 4 steps above the chord. A 4 would
                // land on 6, the seventh, so one step more takes it to 7.
                const int step = chord + 2 * (c - '1') + (c == '4' ? 1 : 0); // the fourth is the octave
                Note(at, 1.1f, NoteOf(_song, step) + 12, _song.figureTimbre, _song.figureVolume);
            }
            if (const char c = _song.melody[bar][i]; c != '.') {
                // Melody degrees belong to the scale, not to the chord of the bar: 1 is step 0, 7
                // is step 6, a is step 7 and g is step 13.
                const int step = c >= 'a' ? c - 'a' + 7 : c - '1';
                Note(at, 1.4f, NoteOf(_song, step) + 12, _song.melodyTimbre, 0.3f);
            }
            if (_song.bass[i] == 'x') Note(at, _step * 1.8f, NoteOf(_song, chord) - 12, Timbre::String, 0.4f);
            if (_song.kick[i] == 'x') AddStroke(_samples, {at, 0.2f, 130, 45, 0, Timbre::Soft, 0.6f});
            if (_song.snare[i] == 'x')
                AddStroke(_samples, {at, 0.16f, 2200, 1200, 0.85f, Timbre::Soft, 0.25f});
            if (_song.hat[i] == 'x')
                AddStroke(_samples, {at, 0.05f, 7000, 6500, 1, Timbre::Soft, i % 2 ? 0.05f : 0.08f});
        }
    }

    /// Three decaying echoes in a dotted rhythm.
    void AddEcho() {
        // The echoes read from a copy. Reading the buffer while adding to it would make echoes of
        // echoes.
        const std::vector<float> dry = _samples;
        const std::size_t delay = static_cast<std::size_t>(_step * 3 * kSoundRate);
        float volume = 0.22f;
        // The volumes are 0.22, 0.099 and about 0.045. The modulo carries what passes the end back
        // to the start, so the echoes go on when the song loops.
        for (std::size_t turn = 1; turn <= 3; ++turn, volume *= 0.45f) {
            for (std::size_t i = 0; i < dry.size(); ++i)
                _samples[(i + turn * delay) % dry.size()] += dry[i] * volume;
        }
    }

    const Song& _song;
    // In seconds. Declared before the samples because members are initialised in this order and
    // the buffer's size is computed from it.
    float _step;
    std::vector<float> _samples;
};

const Song kSongs[] = {
    {"bgm_login",
     72,
     50,
     kMajor,
     {0, 5, 3, 4},
     "1.2.3.2.",
     Timbre::String,
     0.2f,
     {"5...3...", "6...5...", "4...6...", "5.......", "a...5...", "3...6...", "4..321..", "2......."},
     Timbre::Bell,
     0.14f,
     "x.......",
     "........",
     "........",
     "........"},
    {"bgm_charselect",
     96,
     53,
     kMajor,
     {0, 3, 1, 4},
     "1.32.31.",
     Timbre::Wood,
     0.26f,
     {"1.3.5.3.", "4.6.a.6.", "2.4.6.4.", "5...5...", "........", "........", "....4.6.", "5.......",
      "3.3.5...", "6.5.4...", "4.4.6...", "5.4.2..."},
     Timbre::Soft,
     0.09f,
     "x...x...",
     "........",
     "........",
     "..x...x."},
    {"bgm_lobby",
     104,
     55,
     kMajor,
     {0, 4, 5, 3},
     "1.2.3.4.",
     Timbre::String,
     0.2f,
     {"5.5.3.1.", "2...5...", "3.3.2.1.", "6...4...", "........", "....5.5.", "3.......", "1.......",
      "5.6.5.3.", "7...5...", "a.7.6.3.", "4...6..."},
     Timbre::Wood,
     0.1f,
     "x...x.x.",
     "x...x...",
     "........",
     ".x.x.x.x"},
    {"bgm_room",
     84,
     57,
     kMinor,
     {0, 5, 2, 6},
     "1..2..3.",
     Timbre::Wood,
     0.2f,
     {"1.....3.", "........", "5.....3.", "2.......", "........", "6.....5.", "3.......", "2.....7."},
     Timbre::Soft,
     0.13f,
     "x..x....",
     "x.......",
     "........",
     "....x..."},
    {"bgm_battle",
     128,
     52,
     kMinor,
     {0, 5, 2, 6},
     "1.3.2.3.",
     Timbre::String,
     0.13f,
     {"1..1..3.", "1..1..6.", "5..5..3.", "2..2..4.", "5.4.3.1.", "3.....1.", "5.4.3.5.", "4.....2.",
      "........", "........", "........", "....2.4.", "a.a.7.5.", "6...3...", "5.5.4.3.", "2.4.7..."},
     Timbre::Reed,
     0.08f,
     "x.xxx.xx",
     "x..x.x..",
     "..x...x.",
     "xxxxxxxx"},
    {"bgm_battle2",
     140,
     48,
     kMinor,
     {0, 5, 3, 4},
     "1...1.2.",
     Timbre::Reed,
     0.12f,
     {"1...1.2.", "3...2.1.", "4...3.1.", "2.......", "........", "........", "....4.6.", "5.......",
      "5...5.6.", "5...3.1.", "4...6.4.", "5.......", "1.1.1.1.", "3...6...", "4.4.4.4.", "2...5..."},
     Timbre::String,
     0.1f,
     "xxx.xxx.",
     "x.x..x.x",
     "..x...xx",
     "x.x.x.x."},
};

} // namespace

void MakeMusic(Package& package) {
    // The results keep the order of the table, and the package is written afterwards in a plain
    // loop, not from the parallel calls.
    const auto played = InParallel(std::size(kSongs), [](std::size_t i) {
        return eng::encodeWav(eng::makeWave(Player(kSongs[i]).Play(), 1, kSoundRate));
    });
    for (std::size_t i = 0; i < std::size(kSongs); ++i)
        package.Resource("Audio/" + std::string(kSongs[i].key) + ".wav", *played[i]);
}

} // namespace sample
