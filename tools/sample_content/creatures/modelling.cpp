/*
 * Turns outlines, distance fields and bone lists into toned, weighted meshes and animation clips.
 * Loft is the base for tubes and blades, and Horn feeds it round rings. Toned or ShadedSurface
 * then point the UVs into the palette, Skinned binds vertices to bones, and Mirrored adds the
 * other half, which must come after the weights because it renames their bones. Bones are given in
 * one common space; Relative converts them to offsets from their parents for the clips.
 */
#include "tools/sample_content/creatures/modelling.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace sample {

namespace {

// Leaves out triangles without area, such as those between rings that have shrunk to a point, as
// they have no usable normal.
void AddFace(Shape& shape, std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    const glm::vec3 across =
        glm::cross(shape.positions[b] - shape.positions[a], shape.positions[c] - shape.positions[a]);
    if (glm::dot(across, across) > 1e-14f) shape.triangles.insert(shape.triangles.end(), {a, b, c});
}

/// The palette UV for a tone; light runs from 0 to 1.
glm::vec2 InPalette(Tone tone, float light) {
    // Half a column is added to hit the middle of one of 16 columns: the tone with value 3 gives u
    // = 3.5 / 16 = 0.21875. Brighter means a smaller v, from 0.96 down to 0.09.
    return {(static_cast<float>(tone) + 0.5f) / 16, 0.96f - 0.87f * eng::clamp01(light)};
}

// Projects the point onto the line and clamps to the ends. The lower bound on the divisor lets a
// segment of zero length act as a point.
float DistanceToSegment(const glm::vec3& p, const glm::vec3& a, const glm::vec3& b) {
    const glm::vec3 delta = b - a;
    const float t = eng::clamp01(glm::dot(p - a, delta) / std::max(glm::dot(delta, delta), 1e-9f));
    return glm::distance(p, a + delta * t);
}

} // namespace

// Sweeps an ellipse through the rings, with wide and thick as its half-axes. It needs at least two
// rings, as v divides by their number less one, and an across vector that is not parallel to the
// path.
Shape Loft(std::span<const Section> rings, const glm::vec3& across, int sides) {
    Shape shape;
    const auto count = static_cast<std::uint32_t>(sides);
    const auto add = [&](const glm::vec3& at, float u, float v) {
        shape.positions.push_back(at);
        shape.uv.emplace_back(u, v);
    };
    for (std::size_t i = 0; i < rings.size(); ++i) {
        // The direction at a ring comes from its two neighbours, which makes bends smooth; the end
        // rings use their only neighbour.
        const glm::vec3 along =
            eng::normalizeSafe(rings[std::min(i + 1, rings.size() - 1)].at - rings[i == 0 ? 0 : i - 1].at);
        const glm::vec3 side = eng::normalizeSafe(across - along * glm::dot(across, along)),
                        up = glm::cross(along, side);
        const float v = static_cast<float>(i) / static_cast<float>(rings.size() - 1);
        for (std::uint32_t k = 0; k < count; ++k) {
            const float angle = eng::kTwoPi * static_cast<float>(k) / static_cast<float>(count);
            add(rings[i].at + side * (rings[i].wide * std::cos(angle)) +
                    up * (rings[i].thick * std::sin(angle)),
                0.5f + 0.5f * std::cos(angle), v);
        }
    }
    // The modulo joins the last side to the first without a second row of vertices. With 10 sides,
    // ring 2 and k = 10 give index 20, the ring's first vertex. This works because u, a cosine,
    // has no jump there.
    const auto at = [&](std::size_t ring, std::uint32_t k) {
        return static_cast<std::uint32_t>(ring) * count + k % count;
    };
    for (std::size_t i = 0; i + 1 < rings.size(); ++i) {
        for (std::uint32_t k = 0; k < count; ++k) {
            AddFace(shape, at(i, k), at(i, k + 1), at(i + 1, k + 1));
            AddFace(shape, at(i, k), at(i + 1, k + 1), at(i + 1, k));
        }
    }
    for (const std::size_t end : {std::size_t{0}, rings.size() - 1}) {
        // A ring this thin is already closed. Others get a fan around a middle vertex, wound in
        // opposite directions at the two ends so that both face outwards.
        if (std::min(rings[end].wide, rings[end].thick) < 0.0005f) continue;
        const auto middle = static_cast<std::uint32_t>(shape.positions.size());
        add(rings[end].at, 0.5f, end == 0 ? 0.0f : 1.0f);
        for (std::uint32_t k = 0; k < count; ++k)
            AddFace(shape, middle, at(end, end == 0 ? k + 1 : k), at(end, end == 0 ? k : k + 1));
    }
    SmoothNormals(shape, 100);
    return shape;
}

// Needs a radius for each point of the line. The reference axis is switched for steep lines
// because kUp would be nearly parallel to them: the rotor's mast has a y of about 0.99 and takes
// kRight.
Shape Horn(const std::vector<glm::vec3>& line, const std::vector<float>& radii, int sides) {
    std::vector<Section> rings;
    for (std::size_t i = 0; i < line.size(); ++i) rings.push_back({line[i], radii[i], radii[i]});
    const glm::vec3 delta = eng::normalizeSafe(line.back() - line.front());
    return Loft(rings, std::fabs(delta.y) > 0.8f ? eng::kRight : eng::kUp, sides);
}

// Brightness grows with height and with how far the surface faces up, from 0.12 at a
// downward-facing bottom to 0.97 at an upward-facing top, before light is added. Normals must
// exist already, and all earlier UVs are overwritten.
Shape Toned(Shape shape, Tone tone, float light) {
    float low = 1e9f, high = -1e9f;
    for (const glm::vec3& p : shape.positions) {
        low = std::min(low, p.y);
        high = std::max(high, p.y);
    }
    for (std::size_t i = 0; i < shape.positions.size(); ++i) {
        const float height = (shape.positions[i].y - low) / std::max(high - low, 1e-4f);
        shape.uv[i] = InPalette(tone, 0.12f + 0.45f * height + 0.2f * (shape.normals[i].y + 1) + light);
    }
    return shape;
}

Shape ShadedSurface(const SdfModel& sdf, float cell, std::span<const Tone> tones) {
    const SegmentedShape skin = sdf.TriangulateParts(cell);
    float low = 1e9f, high = -1e9f;
    for (const glm::vec3& p : skin.shape.positions) {
        low = std::min(low, p.y);
        high = std::max(high, p.y);
    }
    return Mapped(skin, [&](int part, const glm::vec3& p) {
        const glm::vec3 out = sdf.Normal(p);
        float closed = 0;
        // Probes the field at two distances outwards. In the open the field is as large as the
        // step and adds nothing; in a crease it is smaller. Half the step at both probes gives
        // closed = 1 and darkens by 0.32.
        for (const float away : {2.0f * cell, 5.0f * cell})
            closed += 1 - eng::clamp01(sdf.Distance(p + out * away) / away);
        const float height = (p.y - low) / (high - low);
        return InPalette(tones[static_cast<std::size_t>(part)],
                         0.30f + 0.30f * height + 0.17f * (out.y + 1) - 0.32f * closed);
    });
}

// Gives a vertex the four nearest bones, measured from the surface of their regions, so the
// distance is negative inside one. soft must be above zero: it is the extra distance at which a
// bone's influence ends.
Shape Skinned(Shape shape, std::span<const Reach> reaches, float soft) {
    shape.weights.clear();
    for (const glm::vec3& p : shape.positions) {
        std::array<std::pair<float, int>, 4> best;
        best.fill({1e9f, 0});
        for (const Reach& reach : reaches) {
            const std::pair<float, int> here{DistanceToSegment(p, reach.from, reach.to) - reach.radius,
                                             reach.bone};
            // A bone may have several regions of influence; the nearest is used.
            const auto same = std::find_if(best.begin(), best.end(), [&](const auto& other) {
                // Unused slots carry bone 0 at a distance of 1e9; the first test keeps them from
                // being taken for the real bone 0.
                return other.first < 1e8f && other.second == reach.bone;
            });
            if (same != best.end()) {
                *same = std::min(*same, here);
            } else if (here < best.back()) {
                best.back() = here;
            }
            std::sort(best.begin(), best.end());
        }
        eng::BoneWeight weight{{}, {0, 0, 0, 0}};
        float sum = 0;
        for (std::size_t i = 0; i < best.size(); ++i) {
            // The nearest bone gets 1, so the sum cannot be zero. With soft = 0.1, a second bone
            // 0.05 farther away gets 0.5, and the division makes that 0.67 and 0.33.
            const float fraction = eng::smoothstep(1 - (best[i].first - best[0].first) / soft);
            weight.bone[i] = static_cast<std::uint16_t>(best[i].second);
            weight.weight[i] = fraction;
            sum += fraction;
        }
        for (float& fraction : weight.weight) fraction /= sum;
        shape.weights.push_back(weight);
    }
    return shape;
}

Shape Skinned(Shape shape, int bone) {
    shape.weights.assign(shape.positions.size(), {{static_cast<std::uint16_t>(bone)}, {1, 0, 0, 0}});
    return shape;
}

Shape Mirrored(const Shape& right, const std::function<int(int)>& mirrored) {
    Shape left = right;
    left.Scale({-1, 1, 1});
    // All four slots are mapped, even those with zero weight, so the callback must accept bone 0
    // as well.
    for (eng::BoneWeight& weight : left.weights) {
        for (std::uint16_t& bone : weight.bone) bone = static_cast<std::uint16_t>(mirrored(bone));
    }
    Shape both = right;
    return both.Add(left);
}

std::vector<Bone> Relative(std::span<const CreatureBone> bones, float scale) {
    std::vector<Bone> relative;
    for (const CreatureBone& bone : bones) {
        const glm::vec3 from =
            bone.parent < 0 ? glm::vec3(0) : bones[static_cast<std::size_t>(bone.parent)].position;
        relative.push_back({bone.name, bone.parent, (bone.position - from) * scale});
    }
    return relative;
}

std::vector<std::string> NamesOf(std::span<const CreatureBone> bones) {
    std::vector<std::string> names;
    for (const CreatureBone& bone : bones) names.emplace_back(bone.name);
    return names;
}

MeshFile SkinnedMesh(Shape shape, std::span<const CreatureBone> bones, const std::string& texture) {
    MeshFile mesh;
    mesh.bones = NamesOf(bones);
    mesh.pieces.push_back({std::move(shape), texture});
    return mesh;
}

eng::Bytes CreatureClip(std::span<const CreatureBone> bones, int frames,
                        const std::function<void(float, CreaturePose&)>& pose, float scale) {
    const std::vector<Bone> rest = Relative(bones, scale);
    std::vector<Track> tracks;
    for (const Bone& bone : rest) tracks.push_back({bone.name, {}});
    for (int frame = 0; frame < frames; ++frame) {
        CreaturePose now(rest.size());
        pose(static_cast<float>(frame) / static_cast<float>(frames - 1), now);
        for (std::size_t i = 0; i < rest.size(); ++i)
            tracks[i].frames.push_back({rest[i].position + now.shift[i] * scale, eng::euler(now.turn[i])});
    }
    return ClipFile(tracks);
}

// Rises over the first 40 percent of the interval, holds 1 for the middle 20 and falls over the
// rest. Between 0 and 1, t = 0.2 gives 0.5. It needs from < to.
float Hump(float t, float from, float to) {
    const float edge = (to - from) * 0.4f;
    return eng::smoothstep((t - from) / edge) * eng::smoothstep((to - t) / edge);
}

} // namespace sample
