/*
 * Collects the lights that matter to one view, then tells for each object which of them shine on
 * it. `gather` has to run first: it sorts the lights, and the positions in that order are the
 * indices that `choose` packs into four integers. `on` is called per object and makes a full
 * choice only if a point light reaches the bounds; otherwise it reuses a choice that is kept per
 * layer.
 */
#include "engine/graphics/lighting.h"

#include "engine/display.h"
#include "engine/graphics/world.h"

#include <algorithm>

namespace eng::gfx {
namespace {

// Fills the low byte of the packed sun; real indices stay below `kMaxLights`.
constexpr std::uint32_t kNoLight = 255;

// Zero inside the box. With extents of 1 around the origin, the point (3, 0, 0) is 2 outside,
// which gives 4.
float distanceSquared(const Bounds& bounds, const glm::vec3& point) {
    const glm::vec3 outside = glm::max(glm::abs(point - bounds.center) - bounds.extents, glm::vec3(0));
    return glm::dot(outside, outside);
}

} // namespace

void Lighting::gather(const View& view) {
    _lights.clear();
    // The kept choices are indices into the previous list, so they must go along with it.
    _withoutPoints.fill({});
    _shadowLight = nullptr;
    _pixelLights = static_cast<std::size_t>(clampLow(quality().pixelLights, 0, 4));
    for (const Light* light : world().lights.all()) {
        if (!light->activeAndEnabled() || !(light->intensity > 0) || (light->layerMask & view.layerMask) == 0)
            continue;
        const Color& c = light->color;
        Source source{light, {}, {glm::vec3(c.r, c.g, c.b) * light->intensity, 0}, 0};
        source.strength = light->intensity * (c.r * 0.3f + c.g * 0.59f + c.b * 0.11f);
        if (light->kind == LightKind::Directional) {
            source.position = {-light->object().forward(), 0};
        } else {
            const glm::vec3 position = light->object().position();
            if (!(light->range > 0) || !view.frustum.touches({position, glm::vec3(light->range)})) continue;
            // A positive w also marks a point light from here on, since directional lights have 0.
            source.position = {position, 1 / (light->range * light->range)};
            // Nearer lights take priority if there are too many.
            source.strength *= light->range / (light->range + view.distance(position));
        }
        _lights.push_back(source);
    }
    std::sort(_lights.begin(), _lights.end(), [](const Source& a, const Source& b) {
        const bool pointA = a.position.w > 0, pointB = b.position.w > 0;
        if (pointA != pointB) return pointB;
        // Equal strengths fall back to the id, which keeps the order, and so the choice, the same
        // from frame to frame.
        return a.strength != b.strength ? a.strength > b.strength : a.light->id() < b.light->id();
    });
    // Cuts from the end, so the weakest point lights are the first to go.
    if (_lights.size() > kMaxLights) _lights.resize(kMaxLights);
    const auto firstPoint =
        std::find_if(_lights.begin(), _lights.end(), [](const Source& s) { return s.position.w > 0; });
    _directional = static_cast<std::size_t>(firstPoint - _lights.begin());
    if (quality().shadows == ShadowQuality::Off) return;
    for (std::size_t i = 0; i < _directional; ++i) {
        if (_lights[i].light->shadows == ShadowKind::None || !(_lights[i].light->shadowStrength > 0))
            continue;
        _shadowLight = _lights[i].light;
        _shadowIndex = i;
        return;
    }
}

// Without bounds only directional lights are considered, so the result depends on nothing but the
// layer.
glm::uvec4 Lighting::choose(int layer, const Bounds* bounds) const {
    struct Candidate {
        std::uint32_t light;
        float strength;
    };
    std::array<Candidate, kMaxLights> others;
    std::size_t count = 0;
    std::uint32_t sun = kNoLight;
    const std::uint32_t bit = layerBit(layer);
    for (std::size_t i = 0; i < (bounds ? _lights.size() : _directional); ++i) {
        const Source& source = _lights[i];
        if ((source.light->layerMask & bit) == 0) continue;
        const auto index = static_cast<std::uint32_t>(i);
        if (source.position.w == 0) {
            if (sun == kNoLight)
                sun = index;
            else
                others[count++] = {index, source.strength};
            continue;
        }
        if (!bounds) break;
        // Squared distance over squared range: at distance 5 from a light of range 10 it is 25 *
        // 0.01 = 0.25, which leaves 0.75 of the strength. From 1 on, the light doesn't reach the
        // box.
        const float fraction = distanceSquared(*bounds, glm::vec3(source.position)) * source.position.w;
        if (fraction < 1) others[count++] = {index, source.strength * (1 - fraction)};
    }
    // Directional lights are in order already; point lights may come before them.
    if (bounds) {
        std::sort(others.begin(), others.begin() + static_cast<std::ptrdiff_t>(count),
                  [](const Candidate& a, const Candidate& b) {
                      return a.strength != b.strength ? a.strength > b.strength : a.light < b.light;
                  });
    }
    const std::size_t pixel = std::min(count, _pixelLights);
    // x holds the sun in bits 0 to 7 and the number of pixel lights in bits 8 to 15; `on` adds the
    // flags from bit 16. y has one byte per pixel light, hence the limit of 4, and z and w are a
    // 64-bit mask of the vertex lights.
    glm::uvec4 packed(sun | static_cast<std::uint32_t>(pixel) << 8, 0, 0, 0);
    for (std::size_t i = 0; i < count; ++i) {
        const std::uint32_t light = others[i].light;
        if (i < pixel)
            packed.y |= light << (8 * i);
        else if (light < 32)
            packed.z |= 1u << light;
        else
            packed.w |= 1u << (light - 32);
    }
    return packed;
}

glm::uvec4 Lighting::on(int layer, const Bounds& bounds, std::uint32_t flags) const {
    bool near = false;
    // Ignores the layer masks: a light of another layer merely costs a full choice, which filters
    // it out.
    for (std::size_t i = _directional; i < _lights.size() && !near; ++i) {
        near = distanceSquared(bounds, glm::vec3(_lights[i].position)) * _lights[i].position.w < 1;
    }
    glm::uvec4 packed;
    if (near) {
        packed = choose(layer, &bounds);
    } else {
        Choice& choice = _withoutPoints[static_cast<std::size_t>(layer)];
        if (!choice.known) choice = {true, choose(layer, nullptr)};
        packed = choice.packed;
    }
    // Shadows exist for one light only, so an object whose layer gives it a different sun must not
    // sample them.
    if (!_shadowLight || (packed.x & 255u) != _shadowIndex) flags &= ~kShadowed;
    packed.x |= flags << 16;
    return packed;
}

} // namespace eng::gfx
