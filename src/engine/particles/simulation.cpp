/*
 * Moves and spawns particles over time and measures the live ones for culling bounds. Time is cut
 * into short steps; in each, live particles are moved and expired ones removed before new ones are
 * emitted, and a new one is moved by just the part of the step it has lived. Emission follows an
 * elapsed time that restarts with `play`. Particles are kept in the object's local space, or in
 * world space with `worldSpace`, and the forces are converted to match.
 */
#include "engine/particles/simulation.h"
#include "engine/space.h"

#include <algorithm>
#include <cmath>

namespace eng::detail {

namespace {

/// Longer steps are subdivided, so that slow frames and `simulate` produce the same trajectories.
constexpr float kMaxStep = 1 / 20.0f;

/// Each particle has its own random stream, independent of frame rate, hashed from the seed, its source and
/// its index.
std::uint64_t particleSeed(std::uint32_t seed, std::uint32_t source, std::uint64_t n) {
    // `source` is 0 for steady emission and the burst's index plus 1 for bursts, so equal indices
    // in different sources start from different inputs.
    std::uint64_t x = (std::uint64_t{seed} << 32 | source) ^ n * 0xd6e8feb86659fd93ull;
    x = (x ^ x >> 32) * 0xd6e8feb86659fd93ull;
    return x ^ x >> 32;
}

float pick(const Range& range, float t) { return range.low + (range.high - range.low) * t; }

// Spreads a uniform `t` evenly over area (power 2) or volume (power 3), so that particles do not
// crowd at the centre. From 0 to 1 with power 2, a `t` of 0.25 gives 0.5: a quarter of the disc
// lies within half its radius.
float between(float low, float high, float t, float power) {
    return std::pow(std::pow(low, power) + (std::pow(high, power) - std::pow(low, power)) * t, 1 / power);
}

float safeDivide(float a, float b) { return std::abs(b) > 1e-4f ? a / b : 0; }

struct Start {
    glm::vec3 offset{0}, direction{kForward};
};

Start startOf(const ParticleSettings& s, Random& random) {
    const auto hollow = [&](float power) {
        // A radius of 2 and a thickness of 0.25 fill the distances from 1.5 to 2.
        const float inner = s.radius * (1 - clamp01(s.thickness));
        return between(std::max(inner, 0.0f), std::max(s.radius, 0.0f), random.unit(), power);
    };
    Start start;
    switch (s.shape) {
    case EmitterShape::None:
        break;
    case EmitterShape::Box:
        for (int i = 0; i < 3; ++i) start.offset[i] = random.range(-0.5f, 0.5f) * s.boxSize[i];
        break;
    case EmitterShape::Sphere:
        start.direction = random.onSphere();
        start.offset = start.direction * hollow(3);
        break;
    case EmitterShape::Circle: {
        const float turn = random.range(0.0f, kTwoPi);
        start.direction = {std::cos(turn), std::sin(turn), 0};
        start.offset = start.direction * hollow(2);
        break;
    }
    case EmitterShape::Cone: {
        const float turn = random.range(0.0f, kTwoPi), out = std::sqrt(random.unit());
        const glm::vec3 side{std::cos(turn), std::sin(turn), 0};
        // The tilt grows with the distance from the axis, so the paths fan out. With a `coneAngle`
        // of 25, a particle at half the radius leaves at 12.5 degrees.
        const float tilt = glm::radians(s.coneAngle) * out;
        start.offset = side * (out * s.radius);
        start.direction = side * std::sin(tilt) + kForward * std::cos(tilt);
        break;
    }
    }
    return start;
}

} // namespace

/// The forces acting on all particles during one step, in their own space.
struct ParticleSimulation::Forces {
    glm::vec3 gravity{0}, drift{0};
    float spin = 0, limit = 0, damping = 0, kept = 1;

    void setStep(float seconds) {
        // The power makes damping independent of the step length: with a damping of 0.1, two steps
        // of 1/60 s keep 0.9 of the excess speed, as one of 1/30 s does. `limit` and `damping`
        // must be set before this call.
        if (limit > 0) kept = std::pow(1 - damping, 30 * seconds);
    }
    void integrate(Particle& p, float seconds) const {
        // Half a step of gravity makes the fall exact for any step length while no limit acts.
        // `drift` moves the particle but does not enter its velocity, so the limit does not apply
        // to it.
        p.position += (p.velocity + drift + gravity * (0.5f * seconds)) * seconds;
        p.velocity += gravity * seconds;
        if (limit > 0) {
            const float speed = glm::length(p.velocity);
            if (speed > limit) p.velocity *= (limit + (speed - limit) * kept) / speed;
        }
        p.rotation += spin * seconds;
        p.age += seconds;
    }
};

/// Where and how particles are emitted during one step.
struct ParticleSimulation::Emitter {
    glm::vec3 from, to;
    float seconds;
    /// What only a new particle needs; most steps have none.
    struct Spawning {
        Forces forces;
        glm::quat rotation, shape;
    };
    std::optional<Spawning> spawning;
};

void ParticleSimulation::play() {
    if (_emitting) return;
    _emitting = true;
    _elapsed = _spawnRemainder = 0;
    _continuousCount = 0;
    // Makes the next emitting step start from the current position, so that travel since the last
    // run emits nothing.
    _hasPosition = false;
}

void ParticleSimulation::clear() {
    _particles.clear();
    measure();
}

void ParticleSimulation::advance(float seconds) {
    if (!(seconds > 0) || !std::isfinite(seconds)) return;
    if (idle()) return;
    // 0.12 s becomes 3 steps of 0.04 s. The 0.001 keeps rounding from splitting a step of just
    // `kMaxStep` in two. Beyond an hour the number of steps stops growing and the steps get
    // longer.
    const int steps =
        std::max(1, static_cast<int>(std::ceil(std::min(seconds, 3600.0f) / kMaxStep - 0.001f)));
    for (int i = 0; i < steps; ++i) step(seconds / static_cast<float>(steps));
    measure();
}

ParticleSimulation::Forces ParticleSimulation::forces(float seconds) const {
    const ParticleSettings& s = _system.settings;
    const Object& object = _system.object();
    const glm::vec3 scale = object.localScale();
    Forces result;
    if (s.gravity != 0) result.gravity.y = -9.81f * s.gravity;
    result.drift = s.velocity;
    result.limit = s.speedLimit;
    if (s.worldSpace) {
        if (s.velocity != glm::vec3(0)) result.drift = object.rotation() * (scale * s.velocity);
        result.limit *= std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    } else if (s.gravity != 0) {
        // Local positions are multiplied by the scale later, so gravity is divided by it here. For
        // an unrotated object at scale 2, 9.81 becomes 4.905, which is 9.81 again in the world.
        const glm::vec3 down = glm::inverse(object.rotation()) * result.gravity;
        for (int i = 0; i < 3; ++i) result.gravity[i] = safeDivide(down[i], scale[i]);
    }
    result.spin = s.spin;
    result.damping = clamp01(s.damping);
    result.setStep(seconds);
    return result;
}

void ParticleSimulation::step(float seconds) {
    if (!_particles.empty()) {
        const Forces acting = forces(seconds);
        for (Particle& p : _particles) acting.integrate(p, seconds);
        // Comes before `emit`, so that expired particles free their places under `limit`.
        std::erase_if(_particles, [](const Particle& p) { return !(p.age < p.lifetime); });
    }
    if (_emitting) emit(seconds);
}

void ParticleSimulation::emit(float seconds) {
    const ParticleSettings& s = _system.settings;
    const Object& object = _system.object();
    const glm::vec3 position = object.position();
    if (!_hasPosition) _lastPosition = position;
    _hasPosition = true;

    const double delay = std::max(s.startDelay, 0.0f);
    // The part of the step after the delay. With a delay of 1, an elapsed time of 0.98 and a step
    // of 0.05, it runs from 0 to 0.03.
    const double from = std::max(_elapsed - delay, 0.0), to = _elapsed + seconds - delay;
    _elapsed += seconds;
    if (to > 0) {
        Emitter emitter{_lastPosition, position, seconds, {}};
        emitBursts(emitter, from, to);
        emitSteadily(emitter, from, static_cast<float>(to - from));
    }
    _lastPosition = position;
    if (s.loop) return;
    double end = s.duration;
    for (const auto& burst : s.bursts) end = std::max(end, static_cast<double>(burst.time));
    // Strictly greater, because `emitBursts` leaves a burst at exactly `to` to the next step.
    if (to > end) _emitting = false;
}

void ParticleSimulation::emitBursts(Emitter& emitter, double from, double to) {
    const ParticleSettings& s = _system.settings;
    // When looping, each burst repeats one duration after its own time, even if that time exceeds the
    // duration.
    const double cycle = s.loop ? std::max(static_cast<double>(s.duration), 0.01) : 0;
    for (std::size_t i = 0; i < s.bursts.size(); ++i) {
        const auto& burst = s.bursts[i];
        std::uint64_t round = 0;
        double when = std::max(burst.time, 0.0f);
        if (cycle > 0 && from > when) {
            // Finds the first repeat not before `from`: for a burst at 1 s, a cycle of 5 s and
            // `from` at 12 s, it is round 3, at 16 s.
            round = static_cast<std::uint64_t>(std::ceil((from - when) / cycle));
            when += static_cast<double>(round) * cycle;
        }
        for (; when >= from && when < to; ++round, when += cycle) {
            for (int k = 0; k < burst.count; ++k) {
                if (static_cast<int>(_particles.size()) >= s.limit) break;
                // The round fills the upper half of the index, so each repeat gets random values
                // of its own.
                spawnParticle(emitter, static_cast<std::uint32_t>(i + 1),
                              round << 32 | static_cast<std::uint32_t>(k), static_cast<float>(to - when));
            }
            if (cycle <= 0) break;
        }
    }
}

void ParticleSimulation::emitSteadily(Emitter& emitter, double from, float seconds) {
    const ParticleSettings& s = _system.settings;
    double rate = s.rate;
    if (!s.loop && from >= s.duration) rate = 0;
    if (rate > 0 && !s.rateOverCycle.empty() && s.duration > 0) {
        // The curve is sampled once, at the middle of the step. When looping, 6.02 s into cycles
        // of 5 s gives 1.204, which wraps to 0.204.
        const auto middle = static_cast<float>((from + seconds * 0.5f) / s.duration);
        rate *= s.rateOverCycle.at(s.loop ? repeat(middle, 1) : middle);
    }
    double count = std::max(rate, 0.0) * seconds;
    if (s.ratePerMetre > 0) count += s.ratePerMetre * glm::distance(emitter.from, emitter.to);
    if (!(count > 0)) return;
    // The fraction left by earlier steps counts first. With 0.4 left and 1.2 new, 1.6 are pending:
    // one particle spawns half a step before the end (0.6 / 1.2), and 0.6 remains.
    const double pending = _spawnRemainder + count;
    // Spawns evenly over the step; particles above the limit are dropped.
    for (double next = 1; next <= pending; next += 1, ++_continuousCount) {
        if (static_cast<int>(_particles.size()) >= s.limit) continue;
        spawnParticle(emitter, 0, _continuousCount, seconds * static_cast<float>((pending - next) / count));
    }
    _spawnRemainder = pending - std::floor(pending);
}

void ParticleSimulation::spawnParticle(Emitter& emitter, std::uint32_t source, std::uint64_t n,
                                       float before) {
    const ParticleSettings& s = _system.settings;
    const Object& object = _system.object();
    if (!emitter.spawning)
        emitter.spawning = {forces(emitter.seconds), object.rotation(),
                            s.shapeRotation == glm::vec3(0) ? kIdentity : euler(s.shapeRotation)};
    auto& [acting, rotation, shape] = *emitter.spawning;
    // The order of the draws below is part of a seeded effect's look: adding or moving one changes
    // the values drawn after it.
    Random random(particleSeed(s.seed ? s.seed : static_cast<std::uint32_t>(_system.id()), source, n));
    const Start start = startOf(s, random);

    Particle p;
    p.lifetime = pick(s.lifetime, random.unit());
    if (!(p.lifetime > 0)) return;
    p.position = shape * start.offset;
    p.velocity = shape * start.direction * pick(s.speed, random.unit());
    if (s.worldSpace) {
        // `before` is the time since the particle spawned. If that is a quarter of the step, it
        // starts three quarters of the way from the old position to the new one, so a fast object
        // leaves a trail without clumps.
        const float fraction = emitter.seconds > 0 ? clamp01(1 - before / emitter.seconds) : 1;
        p.position = lerp(emitter.from, emitter.to, fraction) + rotation * (object.localScale() * p.position);
        p.velocity = rotation * (object.localScale() * p.velocity);
    }
    // One draw serves all axes, so they grow and shrink together within their ranges.
    const float large = random.unit();
    p.size = glm::vec3(pick(s.size, large));
    if (s.height) p.size = {p.size.x, pick(*s.height, large), pick(s.depth, large)};
    p.rotation = pick(s.rotation, random.unit());
    p.color = lerp(s.color.low, s.color.high, random.unit());
    p.color = {clamp01(p.color.r), clamp01(p.color.g), clamp01(p.color.b), clamp01(p.color.a)};
    p.frame = pick(s.firstFrame, random.unit());
    // `acting` is shared by the step's new particles, so its decay is set to this one's own time
    // before the move.
    acting.setStep(before);
    acting.integrate(p, before);
    if (p.age < p.lifetime) _particles.push_back(p);
}

void ParticleSimulation::measure() {
    // The old measurements may stay, as `worldBounds` does not read them while there are no
    // particles.
    if (_particles.empty()) return;
    glm::vec3 low = _particles.front().position, high = low;
    float largest = 0, fastest = 0;
    for (const Particle& p : _particles) {
        low = glm::min(low, p.position);
        high = glm::max(high, p.position);
        largest = std::max({largest, p.size.x, p.size.y, p.size.z});
        fastest = std::max(fastest, glm::dot(p.velocity, p.velocity));
    }
    _box = Bounds::between(low, high);
    _maxSize = largest;
    _maxSpeed = std::sqrt(fastest);
}

Bounds ParticleSimulation::worldBounds() const {
    const Object& object = _system.object();
    if (_particles.empty()) return {object.position(), glm::vec3(0)};
    const ParticleSettings& s = _system.settings;
    const glm::vec3 scale = glm::abs(object.localScale());
    const float largestScale = std::max({scale.x, scale.y, scale.z});
    float reach = _maxSize * largestScale * particleReach(s);
    if (s.renderMode == ParticleRenderMode::Stretched) {
        // World-space velocities already contain the scale. The constant `velocity` setting is not
        // part of `_maxSpeed`, so its length is added; the sum covers the case where both point
        // the same way.
        const float speed = _maxSpeed * (s.worldSpace ? 1 : largestScale);
        reach += (speed + glm::length(s.velocity) * largestScale) * s.speedFactor * 0.5f;
    }
    Bounds bounds = _box;
    if (!s.worldSpace) {
        const glm::mat3 turn = glm::mat3_cast(object.rotation());
        const glm::vec3 half = scale * _box.extents;
        bounds.center = object.position() + turn * (object.localScale() * _box.center);
        // Absolute axes give the upright box around the turned one: half sizes of 2, 1, 0 turned
        // 90 degrees about z become 1, 2, 0.
        bounds.extents = glm::abs(turn[0]) * half.x + glm::abs(turn[1]) * half.y + glm::abs(turn[2]) * half.z;
    }
    bounds.extents += reach;
    return bounds;
}

} // namespace eng::detail
