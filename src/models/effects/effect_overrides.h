#pragma once

#include <string>

namespace lumivex {

/// What a content update changes about one effect.
struct HotfixVfxOverride {
    std::string RedirectPath; ///< loaded instead; blank for none
    float ScaleMul = 1;
    float AlphaMul = 1; ///< of particles, not of trails
    float HdrMul = 1;
    float HardLifeSec = 0; ///< 0 keeps the caller's
    bool ForceOneShot = false;
    float YOffset = 0;
};

} // namespace lumivex
