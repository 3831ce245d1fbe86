#pragma once

#include "engine/space.h"
#include "engine/store.h"

#include <string>
#include <vector>

namespace sample {

/// One source of particles. What isn't here keeps the game's start values.
struct Emitter {
    std::string name = "p";
    std::string texture = "vfx/textures/vfx_glow.dds";
    std::uint32_t quota = 32; ///< particles at a time
    float count = 10;         ///< per emission
    std::uint32_t burst = 1;
    bool once = true;
    float pitch = -90; ///< degrees; -90 is up
    float spread = 60; ///< degrees
    float duration = 0.1f, interval = 0.1f;
    float lifetime = 0.5f, size = 0.3f;
    float speed = 1, gravity = 0;
    eng::Color color;                    ///< alpha is the opacity at the start
    bool covers = false;                 ///< instead of adding light
    std::uint32_t columns = 1, rows = 1; ///< frames in the texture
};

/// An unpacked ".vfx.cache" file; 64 emitters at most.
eng::Bytes EffectFile(const std::vector<Emitter>& emitters);

} // namespace sample
