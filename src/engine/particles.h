#pragma once

#include "engine/curve.h"
#include "engine/mesh.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

/// Particles: many small pictures that are born, fly and fade.
///
/// Change `settings` freely; what is already flying keeps the values it was born with. All chance comes from
/// the seed, so one effect always looks the same. Time is scaled: a paused game freezes them.
namespace eng {

/// A constant, or a random value between two, one for each particle.
struct Range {
    float low = 0, high = 0;

    constexpr Range(float value = 0) : low(value), high(value) {}
    constexpr Range(float from, float to) : low(from), high(to) {}
    constexpr bool operator==(const Range&) const = default;
};
struct ColorRange {
    Color low, high;

    constexpr ColorRange(const Color& color = {}) : low(color), high(color) {}
    constexpr ColorRange(const Color& from, const Color& to) : low(from), high(to) {}
};

/// Where particles begin and which way they fly.
enum class EmitterShape {
    None,   ///< at the system, along its +z
    Box,    ///< inside `boxSize`, along +z
    Sphere, ///< away from the centre
    Circle, ///< in the xy plane, away from the centre
    Cone    ///< from a disc of `radius`, up to `coneAngle` off +z
};

enum class ParticleLook {
    Facing,    ///< toward the camera
    Upright,   ///< turned about the world's up axis only
    Flat,      ///< on the ground, face up
    Stretched, ///< along the velocity: length = size x lengthFactor + speed x speedFactor
    Mesh       ///< `mesh` in the system's rotation, turned about its own y
};

struct ParticleSettings {
    struct Burst {
        float time = 0; ///< in the cycle; one later than the cycle's end is emitted too
        int count = 0;

        Burst() = default;
        Burst(float when, int howMany) : time(when), count(howMany) {}
        bool operator==(const Burst&) const = default;
    };

    // The cycle. Looping repeats rate and bursts.
    float duration = 5;
    bool loop = true;
    float startDelay = 0;
    bool playOnStart = true; ///< with its object
    int limit = 1000;        ///< of live particles
    bool worldSpace = false; ///< stay behind when the object moves
    std::uint32_t seed = 0;  ///< 0 takes another one for every system

    // Each new particle.
    Range lifetime = 5, speed = 0;
    Range size = 1;              ///< the width, where the axes differ
    std::optional<Range> height; ///< given, the axes differ
    Range depth = 1;             ///< of meshes whose axes differ
    Range rotation = 0;          ///< radians, clockwise on screen
    ColorRange color;
    float gravity = 0; ///< times 9.81

    // Emission.
    float rate = 0;         ///< per second
    Curve rateOverCycle;    ///< multiplies the rate, over 0..1 of the cycle
    float ratePerMetre = 0; ///< for each metre that the object travels
    std::vector<Burst> bursts;

    EmitterShape shape = EmitterShape::None;
    glm::vec3 shapeRotation{0}; ///< degrees; (-90, 0, 0) turns +z up
    glm::vec3 boxSize{1};
    float radius = 1;
    float thickness = 1;  ///< of sphere and circle: 0 only on the radius, 1 from the centre on
    float coneAngle = 25; ///< half the opening

    // Over the life, 0..1.
    Curve sizeOverLife; ///< of all axes, or of the width where another one is given
    Curve heightOverLife, depthOverLife;
    float spin = 0;         ///< radians per second
    Gradient colorOverLife; ///< times the start colour
    glm::vec3 velocity{0};  ///< added all the time, in the system's axes
    float speedLimit = 0;   ///< 0 is none
    float damping = 0;      ///< what is above the limit shrinks by (1 - damping) each 1/30 s

    // A sheet of pictures, 16 x 16 at most, played from the top left row by row.
    int columns = 1, rows = 1;
    float sheetCycles = 0; ///< per life; 0 stands still
    Range firstFrame = 0;  ///< as a fraction of the sheet; wraps

    ParticleLook look = ParticleLook::Facing;
    float lengthFactor = 2, speedFactor = 0;
    Ref<Mesh> mesh;
};

namespace detail {
class ParticleFlight;
}

/// Sizes and speeds follow this object's own scale, not its parents'. Casts no shadow unless told.
class ParticleSystem final : public Renderer {
public:
    explicit ParticleSystem(ParticleSettings start = {}, Material* material = nullptr);
    ~ParticleSystem() override;

    ParticleSettings settings;

    // Each acts on this system alone.
    /// After a stop or its end the cycle begins anew, delay and bursts too; live particles stay.
    void play();
    /// Live particles finish.
    void stop();
    void clear();
    /// Advances at once, also while nothing steps by itself; restarting clears it and begins anew.
    void simulate(float seconds, bool restart = false);

    bool emitting() const;
    int count() const;
    /// Particles live, or more will come.
    bool alive() const { return emitting() || count() > 0; }
    /// Of size 0 where nothing shows.
    Bounds worldBounds() const override;
    void draw(gfx::DrawList& list) const override;

    /// Hiding the component hides the particles, which go on; switching the object off ends them, and what
    /// looped begins anew with it.
    void becameEnabled() override;
    void becameDisabled() override;

    /// For what draws and steps it.
    detail::ParticleFlight& flight() const { return *_flight; }

private:
    std::unique_ptr<detail::ParticleFlight> _flight;
};

} // namespace eng
