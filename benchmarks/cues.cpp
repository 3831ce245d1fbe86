/*
 * Times two sound requests, a sniper shot and a hit, against sample cues. The cues are made in
 * memory and written into a package folder before the synthesizer is created, so that it can find
 * them.
 */
#include "audio/sound_synthesizer.h"
#include "benchmarks/target.h"
#include "content/weapon_class.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

namespace {

const Target cuePlay{"CuePlay", 1};

/// A shot and what it hits, in a battle where every voice is taken.
void CuePlay(benchmark::State& state) {
    const GameFolders folders;
    PreferencesInMemory preferences;
    sample::Package package;
    sample::MakeCues(package);
    for (const auto& [path, bytes] : package.Resources()) folders.Package("resources/" + path, bytes);
    const eng::SoundMix mix;
    auto& sound = *eng::Object::create("sound")->add<lumivex::MobileSoundSynthesizer>();
    // Sounds already begun are stopped before timing.
    sound.StopSfxCleanly();
    for (auto _ : state) {
        // Nothing waits for a sound to end, so requests pile up.
        sound.PlayWeaponFire(lumivex::WeaponClass::SniperRifle);
        sound.PlayHit(true, false);
    }
    eng::clearScene();
}
BENCHMARK(CuePlay)->Unit(benchmark::kMicrosecond);

} // namespace
