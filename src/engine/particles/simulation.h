#pragma once

#include "engine/particles.h"
#include "engine/random.h"

#include <vector>

/// The internals of a particle system: its live particles and its cycle timer.
namespace eng::gfx {
class DrawList;
}

namespace eng::detail {

/// Positions and velocities of a local system are in the object's axes and scale, those of a world system in
/// world space.
struct Particle {
    glm::vec3 position{0};
    float age = 0;
    glm::vec3 velocity{0};
    float lifetime = 1;
    glm::vec3 size{1}; ///< without the object's scale
    float rotation = 0;
    Color color;
    float frame = 0; ///< as a fraction of the sheet
};

/// The height of the map below a particle system, where its large particles fade out. That costs nothing on
/// a mobile GPU, which can't read depth in the middle of a pass.
class GroundHeight {
public:
    /// Looks again only once the position has changed. Characters are no ground.
    float below(const glm::vec3& position);

private:
    bool _known = false;
    glm::vec3 _foundAt{0};
    float _height = 0;
};

class ParticleSimulation {
public:
    explicit ParticleSimulation(const ParticleSystem& system) : _system(system) {}

    void play();
    void stop() { _emitting = false; }
    void clear();
    void advance(float seconds);

    bool emitting() const { return _emitting; }
    /// Nothing is left to advance.
    bool idle() const { return !_emitting && _particles.empty(); }
    const std::vector<Particle>& particles() const { return _particles; }
    Bounds worldBounds() const;
    GroundHeight& ground() { return _ground; }

    // For the system, while its object is inactive.
    bool switchedOff = true, resumes = false;

private:
    struct Forces;
    struct Emitter;
    Forces forces(float seconds) const;
    void step(float seconds);
    void emit(float seconds);
    void emitBursts(Emitter& emitter, double from, double to);
    void emitSteadily(Emitter& emitter, double from, float seconds);
    /// Spawns the n-th particle of one source; `before` is how long ago it spawned.
    void spawnParticle(Emitter& emitter, std::uint32_t source, std::uint64_t n, float before);
    void measure();

    const ParticleSystem& _system;
    std::vector<Particle> _particles; ///< the oldest first

    bool _emitting = false;
    double _elapsed = 0;        ///< since `play`, delay included
    double _spawnRemainder = 0; ///< fractional particles carried over from continuous emission
    std::uint64_t _continuousCount = 0;
    glm::vec3 _lastPosition{0}; ///< of the object
    bool _hasPosition = false;

    GroundHeight _ground;
    Bounds _box; ///< of the centres, in the particles' own space
    float _maxSize = 0, _maxSpeed = 0;
};

/// Adds the particles' surfaces to a draw list.
void drawParticles(gfx::DrawList& list, const ParticleSystem& system, const std::vector<Particle>& particles,
                   const Bounds& bounds);
/// How far a surface reaches from the particle's centre, as a multiple of its size.
float particleReach(const ParticleSettings& settings);

/// Advances all live systems; called once per frame.
void advanceParticleSystems(float seconds);
void advanceTrails(float seconds);

} // namespace eng::detail
