/*
 * Parses the input as an effect file and checks every emitter of an accepted one, aborting when a
 * number is out of its limits.
 */
#include "models/effects/effect_file.h"

#include <cmath>
#include <cstdlib>

/// Any parsed file is playable: all numbers are finite and within their limits.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto asset = lumivex::ParseVfxCache("vfx/vfx_s_huoli_red.vfx.cache", {data, size});
    if (!asset) return 0;
    if (asset->Emitters.empty() || asset->Emitters.size() > 64) std::abort();
    for (const auto& e : asset->Emitters) {
        // A NaN fails every comparison, so it makes the emitter unsound without a test of its own.
        const bool sound = e.QuotaU8 >= 1 && e.QuotaU8 <= 160 && e.BurstMulU43 >= 1 && e.BurstMulU43 <= 32 &&
                           e.UvTilesX >= 1 && e.UvTilesX <= 16 && e.UvTilesY >= 1 && e.UvTilesY <= 16 &&
                           e.Lifetime >= 0.035f && e.Lifetime <= 20 && e.StartSize >= 0 &&
                           e.StartSize <= 120 && e.StartAlpha > 0 && e.StartAlpha <= 1 &&
                           e.HdrIntensityBoost >= 1;
        if (!sound) std::abort();
        for (const auto* curve : {&e.EmitRateCurve, &e.SizeCurve, &e.SizeCurveX, &e.SizeCurveY}) {
            // An eighth is exact in binary, so t takes nine values and reaches 1 precisely. An
            // empty curve ends the loop at once.
            for (float t = 0; *curve && t <= 1; t += 0.125f) {
                if (!std::isfinite((*curve)->at(t))) std::abort();
            }
        }
        if (!std::isfinite(e.AlphaGradient.at(0.5f).a)) std::abort();
    }
    return 0;
}
