/*
 * Draws a mesh into a grid of fragments with a depth test and turns that grid into an image later.
 * The constructor projects and rasterizes everything once, so Hides and Resolve only read the
 * result and can be called repeatedly. Both rely on the same mapping from the range -1 to 1 to
 * pixels, with y up and row 0 at the bottom.
 */
#include "tools/sample_content/paint/rasterizer.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace sample {

using glm::vec2;
using glm::vec3;

View View::LookingAt(const vec3& eye, const vec3& target, const vec2& halfExtent, bool perspective) {
    const vec3 forward = glm::normalize(target - eye);
    // The viewing direction must not be vertical: the cross product would be zero and have no
    // direction to normalize.
    const vec3 right = glm::normalize(glm::cross(vec3(0, 1, 0), forward));
    return {eye, right, glm::cross(forward, right), forward, halfExtent, perspective};
}

vec3 View::Project(const vec3& point) const {
    const vec3 offset = point - eye;
    const float depth = glm::dot(offset, forward);
    const vec2 across(glm::dot(offset, right), glm::dot(offset, up));
    // In perspective the extent grows with depth: 5 metres aside at a depth of 10 with a half
    // extent of 0.5 gives 1, the image border. The lower bound keeps points at or behind the eye
    // from dividing by zero or flipping sides.
    return {across / halfExtent / (perspective ? std::max(depth, 0.01f) : 1.0f), depth};
}

Tone ToneOf(const Fragment& fragment) {
    constexpr int kTones = 16;
    // Sixteen equal columns: 0.5 falls into column 8, and the clamp puts exactly 1 into column 15.
    return static_cast<Tone>(std::clamp(static_cast<int>(fragment.uv.x * kTones), 0, kTones - 1));
}

eng::Color PaletteColor(const Fragment& fragment) { return ColorOf(ToneOf(fragment)); }

Raster::Raster(const MeshFile& mesh, const View& view, int width, int height)
    : _view(view), _width(width), _height(height), _fragments(static_cast<std::size_t>(width * height)) {
    std::vector<vec3> projected;
    for (const MeshPiece& piece : mesh.pieces) {
        if (piece.shader == "s_physic") continue;
        // Triangle indices count from the start of their own piece, so the list is refilled for
        // each one.
        projected.clear();
        for (const vec3& position : piece.shape.positions) {
            const vec3 point = view.Project(position);
            projected.emplace_back((vec2(point) + 1.0f) * vec2(width, height) / 2.0f, point.z);
        }
        for (std::size_t i = 0; i + 2 < piece.shape.triangles.size(); i += 3)
            DrawTriangle(piece, &piece.shape.triangles[i], projected);
    }
}

void Raster::DrawTriangle(const MeshPiece& piece, const std::uint32_t* corners,
                          const std::vector<vec3>& projected) {
    const vec3 a = projected[corners[0]], b = projected[corners[1]], c = projected[corners[2]];
    const vec3 depths(a.z, b.z, c.z);
    // There is no clipping: a triangle that reaches behind the viewer is dropped.
    if (_view.perspective && std::min({a.z, b.z, c.z}) < 0.5f) return;
    const auto edge = [](vec2 from, vec2 to, vec2 p) {
        return (to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x);
    };
    // The area is signed, and dividing by it below makes the weights positive inside for either
    // winding, so both sides of a surface are drawn.
    const float area = edge(a, b, c);
    if (std::fabs(area) < 1e-6f) return;
    const vec2 last(_width - 1, _height - 1);
    const glm::ivec2 low(glm::clamp(vec2(glm::min(a, glm::min(b, c))), vec2(0), last));
    const glm::ivec2 high(glm::clamp(vec2(glm::max(a, glm::max(b, c))), vec2(0), last));
    for (int y = low.y; y <= high.y; ++y) {
        for (int x = low.x; x <= high.x; ++x) {
            const vec2 pixel = vec2(x, y) + 0.5f;
            vec3 weights = vec3(edge(b, c, pixel), edge(c, a, pixel), edge(a, b, pixel)) / area;
            // The small tolerance keeps pixels on an edge shared by two triangles from being
            // missed by both.
            if (std::min({weights.x, weights.y, weights.z}) < -1e-4f) continue;
            if (_view.perspective) {
                // Weights that are linear on screen aren't linear in space. Halfway between depths
                // 1 and 3, the weights 0.5 and 0.5 become 0.75 and 0.25, which gives a depth of
                // 1.5.
                weights /= depths;
                weights /= weights.x + weights.y + weights.z;
            }
            const float depth = glm::dot(weights, depths);
            Fragment& fragment = _fragments[static_cast<std::size_t>(y) * _width + x];
            // At equal depth the surface drawn first stays.
            if (depth >= fragment.depth) continue;
            const auto mix = [&](const auto& values) {
                return values[corners[0]] * weights.x + values[corners[1]] * weights.y +
                       values[corners[2]] * weights.z;
            };
            // The mixed normal isn't normalized again and can be shorter than 1.
            fragment = {&piece, depth, mix(piece.shape.positions), mix(piece.shape.normals),
                        mix(piece.shape.uv)};
        }
    }
}

bool Raster::Hides(const vec3& point, float bias) const {
    const vec3 projected = _view.Project(point);
    // Points outside the view count as not hidden. The margin also keeps the pixel index below the
    // width and height.
    if (std::fabs(projected.x) >= 0.999f || std::fabs(projected.y) >= 0.999f) return false;
    const glm::ivec2 pixel((vec2(projected) + 1.0f) * vec2(_width, _height) / 2.0f);
    // Without a bias, a point could be hidden by the very surface it lies on.
    return _fragments[static_cast<std::size_t>(pixel.y) * _width + pixel.x].depth < projected.z - bias;
}

eng::Bitmap Raster::Resolve(int samples,
                            const std::function<eng::Color(const Fragment&, vec2)>& shade) const {
    const auto byte = [](float value) { return static_cast<std::uint8_t>(eng::clamp01(value) * 255 + 0.5f); };
    // Pixels left over when the size isn't a multiple of `samples` are ignored.
    eng::Bitmap image(_width / samples, _height / samples);
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            glm::vec4 sum(0);
            for (int i = 0; i < samples * samples; ++i) {
                const glm::ivec2 at(x * samples + i % samples, y * samples + i / samples);
                const eng::Color color = shade(_fragments[static_cast<std::size_t>(at.y) * _width + at.x],
                                               (vec2(at) + 0.5f) / vec2(_width, _height) * 2.0f - 1.0f);
                // Weighting by alpha keeps transparent samples from tinting the edge: one opaque
                // red sample among four gives pure red with an alpha of 64.
                sum += glm::vec4(color.r, color.g, color.b, 1) * color.a;
            }
            const vec3 rgb = sum.a > 0 ? vec3(sum) / sum.a : vec3(1);
            image.at(x, y) = {byte(rgb.r), byte(rgb.g), byte(rgb.b),
                              byte(sum.a / static_cast<float>(samples * samples))};
        }
    }
    return image;
}

} // namespace sample
