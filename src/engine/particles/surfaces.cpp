/*
 * Turns the live particles of a system into vertices of a draw list, either as quads or as copies
 * of a mesh. drawParticles builds one Painter per call. For each particle the Painter turns age
 * into position, size, colour and sheet tile, reading the curves through a LifeTable, and then
 * supplies the axes that span the surface. Large quads also carry their height above the ground.
 * GroundHeight finds that by raycasting and keeps it in the simulation between draws.
 * particleReach is separate from drawing and bounds how far such a surface can extend.
 */
#include "engine/graphics/draw_list.h"
#include "engine/particles/simulation.h"
#include "engine/physics.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <cmath>

namespace eng::detail {

namespace {

using gfx::Vertex;

/// Particles of this size or larger are drawn as soft particles; a hard intersection would be visible.
constexpr float kSoftSize = 0.5f;

/// Size and colour over lifetime, sampled at most once per draw and interpolated for each particle.
class LifeTable {
public:
    // More than 16 particles pay for 32 steps; fewer make do with 8, so the curves are evaluated
    // at nine ages at most.
    LifeTable(const ParticleSettings& s, std::size_t readers) : _s(s), _steps(readers > 16 ? kSteps : 8) {}

    /// Red, green, blue and alpha up to 255, then the three factors of the size.
    using LifeSample = std::array<float, 8>;
    // Expects t in 0..1, since larger values would index past the table. With 8 steps, t = 0.3
    // gives x = 2.4, so samples 2 and 3 are mixed with 40% of the latter. At t = 1 the index is
    // already the last one, and the min keeps its neighbour inside the table.
    LifeSample at(float t) {
        const float x = t * static_cast<float>(_steps);
        const int i = static_cast<int>(x);
        const float part = x - static_cast<float>(i);
        // Both references stay valid together because the samples live in a fixed array that never
        // reallocates.
        const LifeSample &a = sample(i), &b = sample(std::min(i + 1, _steps));
        LifeSample mixed;
        for (std::size_t k = 0; k < mixed.size(); ++k) mixed[k] = a[k] + (b[k] - a[k]) * part;
        return mixed;
    }

private:
    // Evaluates the curves on the first request for a step. The bit set is the sole sign that a
    // slot holds values, as the array itself starts uninitialised.
    const LifeSample& sample(int i) {
        LifeSample& sample = _samples[static_cast<std::size_t>(i)];
        // Most systems have few particles, which need few samples.
        if (_sampled[static_cast<std::size_t>(i)]) return sample;
        _sampled.set(static_cast<std::size_t>(i));
        const float t = static_cast<float>(i) / static_cast<float>(_steps);
        const Color color = _s.colorOverLife.at(t);
        // A missing width curve counts as 1, while missing height and depth curves follow the
        // width. A system with only a width curve therefore grows evenly in all directions.
        const auto size = [&](const Curve& curve, float missing) {
            return curve.empty() ? missing : curve.at(t);
        };
        const float width = size(_s.sizeOverLife, 1);
        sample = {clamp01(color.r) * 255,
                  clamp01(color.g) * 255,
                  clamp01(color.b) * 255,
                  clamp01(color.a) * 255,
                  width,
                  size(_s.heightOverLife, width),
                  size(_s.depthOverLife, width),
                  0};
        return sample;
    }

    static constexpr int kSteps = 32;
    const ParticleSettings& _s;
    int _steps;
    std::bitset<kSteps + 1> _sampled;
    std::array<LifeSample, kSteps + 1> _samples;
};

/// In 0..255; both factors of every colour are already clamped.
std::uint8_t byte(float x) { return static_cast<std::uint8_t>(static_cast<int>(x + 0.5f)); }

/// A fast sine of an angle in turns, accurate to 0.001. That is enough for sparks, all of which rotate.
float sineOfTurns(float turns) {
    // Removes the nearest whole turn, which leaves x in -0.5..0.5. The cast truncates towards
    // zero, so the half that is added needs the sign of the angle: -0.75 turns become 0.25.
    const float x = turns - static_cast<float>(static_cast<int>(turns + (turns < 0 ? -0.5f : 0.5f)));
    // A parabola through the zeros and peaks of the sine, which the next line bends closer to it.
    // For 30 degrees, x = 1/12 gives y = 0.556, and the correction by 0.9 makes it 0.5.
    const float y = x * (8 - 16 * std::abs(x));
    return y * (0.775f + 0.225f * std::abs(y));
}

/// The current appearance of one particle.
struct Appearance {
    // Position is in world space, and the size is the full extent with the object's scale
    // included.
    glm::vec3 position, size;
    Pixel color;
    glm::vec2 uvLow, uvSize;
};

// Reads the object's transform once and keeps references to the view and the settings, so it must
// not outlive the draw call. The member order matters: _s has to be initialised before _life, and
// _rotation before _toWorld.
class Painter {
public:
    Painter(const gfx::View& view, const ParticleSystem& system, std::size_t count)
        : _view(view), _s(system.settings), _life(_s, count), _rotation(system.object().rotation()),
          _position(system.object().position()), _scale(system.object().localScale()),
          _toWorld(glm::mat3_cast(_rotation)), _tile(1) {
        // Scaling the columns of the rotation means that a local position is scaled along the
        // object's axes first and rotated afterwards.
        for (int i = 0; i < 3; ++i) _toWorld[i] *= _scale[i];
        constexpr int kMaxTiles = 16; // each way
        // A count of zero would make the tile size below infinite, hence the lower limit of 1.
        _columns = clampLow(_s.columns, 1, kMaxTiles);
        _rows = clampLow(_s.rows, 1, kMaxTiles);
        _tile = 1.0f / glm::vec2(_columns, _rows);
    }

    Appearance appearanceOf(const Particle& p) {
        // The cap keeps the table index in range for a particle drawn after its lifetime has run
        // out.
        const float t = std::min(p.age / p.lifetime, 1.0f);
        const LifeTable::LifeSample now = _life.at(t);
        Appearance appearance;
        appearance.position = _s.worldSpace ? p.position : _position + _toWorld * p.position;
        // The object's scale applies to the size in world-space systems too, although their
        // positions ignore it.
        appearance.size = p.size * _scale * glm::vec3(now[4], now[5], now[6]);
        appearance.color = {byte(p.color.r * now[0]), byte(p.color.g * now[1]), byte(p.color.b * now[2]),
                            byte(p.color.a * now[3])};
        appearance.uvLow = {0, 0};
        appearance.uvSize = _tile;
        if (const int frames = _columns * _rows; frames > 1) {
            // Only the fraction counts, so the animation wraps around. On a sheet of 4 by 2, a
            // start of 0.5 plus one cycle at t = 0.75 gives 1.25, thus 0.25 and frame 2. The min
            // catches a fraction that rounds up to 1.
            const float at = p.frame + _s.sheetCycles * t, wrapped = at - std::floor(at);
            const int frame = std::min(static_cast<int>(wrapped * static_cast<float>(frames)), frames - 1);
            // Frames count from the top row while v grows upwards, so the row is flipped. Frame 2
            // of a sheet of 4 by 2 starts at (0.5, 0.5).
            appearance.uvLow = _tile * glm::vec2(frame % _columns, _rows - 1 - frame / _columns);
        }
        return appearance;
    }

    /// From the centre to the right and to the upper edge.
    void axes(const Particle& p, const Appearance& appearance, glm::vec3& right, glm::vec3& up) const {
        // Each mode picks unit vectors, which are then turned by the particle's rotation and
        // scaled to half its size. A successful stretch returns early because it sets its own
        // lengths and ignores the rotation.
        switch (_s.renderMode) {
        case ParticleRenderMode::Flat:
            right = kRight;
            up = kForward;
            break;
        case ParticleRenderMode::Upright: {
            const glm::vec3 to = _view.orthographic ? _view.forward : appearance.position - _view.position;
            // Horizontal and at a right angle to the line of sight: looking along (0, 0, 1) gives
            // (1, 0, 0).
            right = normalizeSafe(glm::vec3(to.z, 0, -to.x));
            up = kUp;
            break;
        }
        case ParticleRenderMode::Stretched:
            // Without a usable direction of motion the particle falls back to facing the camera.
            if (stretch(p, appearance, right, up)) return;
            [[fallthrough]];
        default:
            right = _view.right;
            up = _view.up;
            break;
        }
        if (p.rotation != 0) {
            // Converts radians to turns. The cosine is the sine a quarter turn further on.
            const float turns = p.rotation * 0.15915494f;
            const float c = sineOfTurns(turns + 0.25f), s = sineOfTurns(turns);
            // Kept apart because the new up still needs the old right. A quarter turn moves up to
            // where right was, so positive angles turn clockwise on the screen.
            const glm::vec3 turned = right * c - up * s;
            up = right * s + up * c;
            right = turned;
        }
        right *= appearance.size.x * 0.5f;
        up *= appearance.size.y * 0.5f;
    }

    /// World rotation of a mesh particle, its size included.
    glm::mat3 meshAxes(const Particle& p, const Appearance& appearance) const {
        // The particle spins about its own y axis before the object's rotation applies. The plain
        // rotation is used rather than _toWorld because the appearance's size already contains the
        // scale.
        glm::mat3 axes = glm::mat3_cast(_rotation * angleAxis(glm::degrees(p.rotation), kUp));
        for (int i = 0; i < 3; ++i) axes[i] *= appearance.size[i];
        return axes;
    }

private:
    // Fails for a particle that hardly moves or moves straight along the line of sight, where no
    // sideways direction exists. The outputs may already be written by then, so the caller has to
    // set them again.
    bool stretch(const Particle& p, const Appearance& appearance, glm::vec3& right, glm::vec3& up) const {
        glm::vec3 velocity = p.velocity;
        if (!_s.worldSpace) velocity = _toWorld * (velocity + _s.velocity);
        const float speed = glm::length(velocity);
        if (speed < 1e-3f) return false;
        const glm::vec3 along = velocity / speed;
        const glm::vec3 to = _view.orthographic ? _view.forward : appearance.position - _view.position;
        right = normalizeSafe(glm::cross(along, to)) * (appearance.size.x * 0.5f);
        // Half the length, measured from the width and not from the height. A width of 0.2 with a
        // length factor of 2, and a speed of 5 with a speed factor of 0.1, give (0.4 + 0.5) / 2 =
        // 0.45.
        up = along * ((appearance.size.x * _s.lengthFactor + speed * _s.speedFactor) * 0.5f);
        return right != glm::vec3(0);
    }

    const gfx::View& _view;
    const ParticleSettings& _s;
    LifeTable _life;
    glm::quat _rotation;
    glm::vec3 _position, _scale;
    glm::mat3 _toWorld;
    int _columns, _rows; ///< of the sheet
    glm::vec2 _tile;     ///< their size
};

/// What remains of a large particle near the camera, which would otherwise fill the picture.
float remainsNearCamera(const gfx::View& view, const Appearance& appearance) {
    if (view.orthographic) return 1;
    const float away = glm::dot(appearance.position - view.position, view.forward);
    // Both limits grow with the size. A particle of height 1 is gone at a depth of 0.6, whole at
    // 1.5 and half visible at 1.05.
    const float size = appearance.size.y, gone = 0.3f + 0.3f * size, whole = 0.6f + 0.9f * size;
    return clamp01((away - gone) / (whole - gone));
}

/// With a ground, the second texture coordinate's y tells how much of a soft particle remains above it.
void drawQuads(gfx::DrawList& list, Painter& painter, const std::vector<Particle>& particles,
               std::uint32_t normal, std::optional<float> ground) {
    // Room is reserved for every particle up front, so the loop must write four vertices for each.
    // An invisible one keeps zero axes and collapses to a point instead of being skipped.
    Vertex* to = list.quads(static_cast<int>(particles.size())).data();
    for (const Particle& p : particles) {
        Appearance appearance = painter.appearanceOf(p);
        glm::vec3 right{0}, up{0};
        const float remains = ground ? remainsNearCamera(list.view(), appearance) : 1;
        appearance.color.a = byte(static_cast<float>(appearance.color.a) * remains);
        if (remains > 0) painter.axes(p, appearance, right, up); // else without a surface
        const glm::vec2 low = appearance.uvLow, high = low + appearance.uvSize;
        const float fadeHeight = clampLow(0.35f * appearance.size.y, 0.15f, 0.6f);
        const auto corner = [&](const glm::vec3& position, float u, float v) {
            to->position = position;
            to->normal = normal;
            to->uv = to->uv2 = {u, v};
            // Zero at the ground, 1 at the fade height and negative below the ground. With a
            // height of 1 the fade height is 0.35, so a corner 0.175 above the ground gets 0.5.
            if (ground) to->uv2.y = (position.y - *ground) / fadeHeight;
            to->color = appearance.color;
            ++to;
        };
        // Lower left, lower right, upper left, upper right, each with the matching corner of the
        // tile.
        corner(appearance.position - right - up, low.x, low.y);
        corner(appearance.position + right - up, high.x, low.y);
        corner(appearance.position - right + up, low.x, high.y);
        corner(appearance.position + right + up, high.x, high.y);
    }
}

// Writes one transformed copy of the mesh per particle into a single patch. The patch is sized
// beforehand, so the loops must produce exactly the counted vertices and indices.
void drawMeshes(gfx::DrawList& list, Painter& painter, const std::vector<Particle>& particles,
                const Mesh& mesh) {
    const Mesh::Data& data = mesh.data();
    const std::size_t vertices = data.positions.size();
    std::size_t indices = 0;
    for (const auto& part : data.submeshes) indices += part.size();
    const gfx::Patch patch = list.patch(static_cast<int>(vertices * particles.size()),
                                        static_cast<int>(indices * particles.size()));
    Vertex* to = patch.vertices.data();
    std::uint32_t* index = patch.indices.data();
    std::uint32_t first = 0;
    for (const Particle& p : particles) {
        const Appearance appearance = painter.appearanceOf(p);
        const glm::mat3 axes = painter.meshAxes(p, appearance);
        for (std::size_t i = 0; i < vertices; ++i, ++to) {
            to->position = appearance.position + axes * data.positions[i];
            const glm::vec3 normal = i < data.normals.size() ? data.normals[i] : kUp;
            to->normal = Vertex::packNormal(normalizeSafe(axes * normal));
            const glm::vec2 uv = i < data.uv.size() ? data.uv[i] : glm::vec2(0);
            // Squeezes the mesh's own coordinates into the tile of the current frame.
            to->uv = to->uv2 = appearance.uvLow + uv * appearance.uvSize;
            to->color = appearance.color;
        }
        for (const auto& part : data.submeshes) {
            // Mesh indices start at 0 for each copy, so they are shifted by the vertices before
            // it. The third copy of a mesh with 24 vertices starts at 48.
            for (const std::uint32_t i : part) *index++ = first + i;
        }
        first += static_cast<std::uint32_t>(vertices);
    }
}

} // namespace

float GroundHeight::below(const glm::vec3& position) {
    constexpr float kSameGround = 0.5f, kAbove = 0.3f, kSearched = 12;
    // Compares with the place of the last search and not of the last call, so slow drift still
    // adds up to a new search.
    if (_known && glm::distance(position, _foundAt) < kSameGround) return _height;
    _known = true;
    _foundAt = position;
    // Stays in force when no ground is found, which puts the ground far enough below that ordinary
    // particles don't fade.
    _height = position.y - kSearched;
    std::array<Hit, 8> hits;
    // Starts slightly above the position so that a system lying on or just under the surface still
    // finds it.
    const int count = raycastAll({position + kUp * kAbove, -kUp}, kSearched, hits);
    for (const Hit& hit : std::span(hits).first(static_cast<std::size_t>(count))) {
        // Accepts only mesh colliders whose surface tilts less than 60 degrees. The hits come
        // unordered, so the highest is picked by comparison.
        const bool isGround = hit.collider->kind() == ColliderKind::Mesh && hit.normal.y > 0.5f;
        if (isGround) _height = std::max(_height, hit.point.y);
    }
    return _height;
}

float particleReach(const ParticleSettings& s) {
    // Takes the absolute value because a negative factor mirrors the surface but reaches just as
    // far.
    const auto peak = [](const Curve& curve) {
        return curve.empty() ? 1.0f : std::max(std::abs(curve.high()), std::abs(curve.low()));
    };
    // Smooth curves may slightly overshoot their keys.
    const float grown =
        1.1f * std::max({peak(s.sizeOverLife), peak(s.heightOverLife), peak(s.depthOverLife)});
    if (s.renderMode == ParticleRenderMode::Mesh && s.mesh) {
        const Bounds& bounds = s.mesh->bounds();
        // The offset of the centre plus half the diagonal covers the mesh however it is rotated.
        return grown * (glm::length(bounds.center) + glm::length(bounds.extents));
    }
    const float length =
        s.renderMode == ParticleRenderMode::Stretched ? std::max(s.lengthFactor, 1.0f) : 1.0f;
    // Half the diagonal of a unit square, rounded up, so that any rotation of a quad fits.
    // Stretched with a length factor of 3, it gives about 2.33 without curves.
    return grown * 0.7072f * length;
}

void drawParticles(gfx::DrawList& list, const ParticleSystem& system, const std::vector<Particle>& particles,
                   const Bounds& bounds) {
    if (particles.empty()) return;
    const ParticleSettings& settings = system.settings;
    Painter painter(list.view(), system, particles.size());
    gfx::PatchOptions options;
    if (settings.renderMode == ParticleRenderMode::Mesh) {
        if (!settings.mesh) return;
        drawMeshes(list, painter, particles, *settings.mesh);
    } else {
        const bool flat = settings.renderMode == ParticleRenderMode::Flat;
        // One decision for the whole system, taken from the oldest particle's own size before
        // scale and curves.
        options.soft = !flat && particles.front().size.x >= kSoftSize;
        std::optional<float> ground;
        if (options.soft) ground = system.simulation().ground().below(system.object().position());
        drawQuads(list, painter, particles, Vertex::packNormal(flat ? kUp : -list.view().forward), ground);
    }
    list.add(system, bounds, options);
}

} // namespace eng::detail
