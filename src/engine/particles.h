#pragma once

#include "engine/curve.h"
#include "engine/mesh.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

/// Particle systems.
///
/// `settings` may be changed at any time; live particles keep the values they were spawned with. All
/// randomness comes from the seed, so an effect always looks the same. Time is scaled: a paused game freezes
/// particles.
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

/// The emitter's shape: where particles spawn and their initial direction.
enum class EmitterShape {
    None,   ///< at the system, along its +z
    Box,    ///< inside `boxSize`, along +z
    Sphere, ///< away from the centre
    Circle, ///< in the xy plane, away from the centre
    Cone    ///< from a disc of `radius`, up to `coneAngle` off +z
};

enum class ParticleRenderMode {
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
        Burst(float when, int particleCount) : time(when), count(particleCount) {}
        bool operator==(const Burst&) const = default;
    };

    // The cycle. Looping repeats rate and bursts.
    float duration = 5;
    bool loop = true;
    float startDelay = 0;
    bool playOnStart = true; ///< Plays when its object starts.
    int limit = 1000;        ///< Max live particles.
    bool worldSpace = false; ///< Particles do not follow the object.
    std::uint32_t seed = 0;  ///< 0 picks a different seed for each system.

    // Each new particle.
    Range lifetime = 5, speed = 0;
    Range size = 1;              ///< the width, where the axes differ
    std::optional<Range> height; ///< If set, the axes are scaled separately.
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

    // Over a particle's lifetime, 0..1.
    Curve sizeOverLife; ///< of all axes, or of the width where another one is given
    Curve heightOverLife, depthOverLife;
    float spin = 0;         ///< radians per second
    Gradient colorOverLife; ///< times the start colour
    glm::vec3 velocity{0};  ///< Added constantly, in the system's local axes.
    float speedLimit = 0;   ///< 0 is none
    float damping = 0;      ///< what is above the limit shrinks by (1 - damping) each 1/30 s

    // A flipbook of at most 16 x 16 frames, played row by row from the top left.
    int columns = 1, rows = 1;
    float sheetCycles = 0; ///< Per lifetime; 0 shows a single frame.
    Range firstFrame = 0;  ///< as a fraction of the sheet; wraps

    ParticleRenderMode renderMode = ParticleRenderMode::Facing;
    float lengthFactor = 2, speedFactor = 0;
    Ref<Mesh> mesh;
};

namespace detail {
class ParticleSimulation;
}

/// Sizes and speeds follow this object's local scale, not its parents'. Casts no shadow by default.
class ParticleSystem final : public Renderer {
public:
    explicit ParticleSystem(ParticleSettings start = {}, Material* material = nullptr);
    ~ParticleSystem() override;

    ParticleSettings settings;

    // Each acts on this system alone.
    /// After a stop or the end of the cycle, restarts the cycle with its delay and bursts; live particles
    /// remain.
    void play();
    /// Stops emitting; live particles finish their lifetime.
    void stop();
    void clear();
    /// Simulates immediately, even while automatic updates are off; restarting clears all particles first.
    void simulate(float seconds, bool restart = false);

    bool emitting() const;
    int count() const;
    /// True while particles are alive or more will be emitted.
    bool alive() const { return emitting() || count() > 0; }
    /// Has size 0 when nothing is visible.
    Bounds worldBounds() const override;
    void draw(gfx::DrawList& list) const override;

    /// Disabling the component hides the particles but keeps simulating them. Deactivating the object clears
    /// them, and a looping system restarts when it is activated again.
    void becameEnabled() override;
    void becameDisabled() override;

    /// For the renderer and the simulation.
    detail::ParticleSimulation& simulation() const { return *_simulation; }

private:
    std::unique_ptr<detail::ParticleSimulation> _simulation;
};

} // namespace eng
