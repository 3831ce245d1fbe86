#pragma once

#include "engine/curve.h"
#include "engine/store.h"

#include <string>
#include <vector>

namespace sample {

/// One particle emitter, in metres, seconds and degrees. Unset fields keep the file's neutral value.
struct Emitter {
    enum class Kind : std::uint32_t { Image = 0, Streak = 1, Mesh = 2, Trail = 3 };
    enum class Stand : std::uint32_t { Free = 0, Flat = 1, LargeFlat = 2, Upright = 3 };

    std::string name = "p";
    std::string texture = "vfx/textures/vfx_glow.dds";
    std::string mesh; ///< of mesh emitters, with its extension
    Kind kind = Kind::Image;
    Stand stand = Stand::Free;
    bool world = false; ///< simulated in world space

    std::uint32_t quota = 1; ///< max live particles
    float count = 1;         ///< per emission
    std::vector<eng::CurveKey> countOverTime;
    std::uint32_t burst = 1;
    bool once = true;
    float pitch = 90; ///< 90 flies forward, 0 up, -90 back
    float spread = 60;
    float duration = 0.1f, interval = 0, delay = 0;
    glm::vec3 offset{0};
    glm::vec3 box{1}; ///< the spawn volume, if its size is not 1

    float lifetime = 0.5f, lifetimeVaries = 0;
    float turn = 0, turnVaries = 0, spin = 0;
    float width = 1, height = 1; ///< size multipliers
    float size = 0.3f, sizeVaries = 0;
    std::vector<eng::CurveKey> sizeOverLife;
    float speed = 0, speedVaries = 0;
    float gravity = 0;  ///< -9.81 falls as on earth
    glm::vec2 drift{0}; ///< constant, to the right and forward
    eng::Color color;
    std::vector<eng::CurveKey> red, green, blue; ///< over the lifetime, instead of the colour
    float alpha = 1;
    std::vector<eng::CurveKey> alphaOverLife;
    bool covers = false;                 ///< alpha-blended instead of additive
    std::uint32_t columns = 1, rows = 1; ///< frames in the texture
    std::uint32_t framesPerSecond = 0;
};

/// An unpacked ".vfx.cache" file; 64 emitters at most.
eng::Bytes EffectFile(const std::vector<Emitter>& emitters);

} // namespace sample
