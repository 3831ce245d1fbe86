#include "benchmarks/target.h"

#include "engine/store.h"
#include "tests/support/temp_folder.h"

namespace {

const Target preferencesSet{"PreferencesSet", 5};

/// What the main thread pays for storing the profile: the set and the end of the frame.
void PreferencesSet(benchmark::State& state) {
    const TempFolder folder;
    eng::Preferences store(folder / "p.db");
    std::string profile(300'000, 'x');
    int turn = 0;
    for (auto _ : state) {
        state.PauseTiming();
        store.wait();
        profile[turn++ % profile.size()] ^= 1;
        state.ResumeTiming();
        store.setText("profile", profile);
        store.endFrame();
    }
}
BENCHMARK(PreferencesSet)->Unit(benchmark::kMicrosecond);

} // namespace
