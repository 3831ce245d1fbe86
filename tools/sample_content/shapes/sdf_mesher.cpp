/*
 * Turns a signed distance model into a triangle mesh with one vertex per surface cell, then splits
 * that mesh by part. Distances at the grid corners come first; vertices follow from their sign
 * changes, and quads join the vertices of neighbouring cells. Each pass reads what the previous
 * one wrote for neighbouring blocks, so it has to wait until that one is complete. A segmented
 * surface is then cut along part borders, labelled, decimated and nudged outward, in that order.
 */
#include "tools/sample_content/shapes/sdf_model.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace sample {

/// Samples the model on a grid and extracts a surface through its cells. Cells are evaluated block by block:
/// most blocks are far from the surface, and the others are near only a few shapes.
class SdfModel::Mesher {
public:
    // Members initialise in declaration order, and `IndexOf` reads `_size`, so `_size` has to stay
    // declared before `_corners`. With a cell of 0.1 and a low edge of -0.25, floor gives -3 and
    // the first corner lies at -0.45, so that later ones fall on -0.05 and 0.05.
    Mesher(const SdfModel& sdf, float cell)
        : _sdf(sdf), _cell(cell),
          // Corners lie half a cell from the plane x = 0, so that its cells straddle it.
          _first((glm::floor(sdf._low / cell) - 1.5f) * cell),
          _size(glm::ivec3(glm::ceil((sdf._high - _first) / cell)) + 3), _corners(IndexOf({0, 0, _size.z})),
          _points(_corners.size(), -1) {}

    Shape Run() {
        std::vector<Block> blocks;
        for (int z = 0; z < _size.z; z += kBlock) {
            for (int y = 0; y < _size.y; y += kBlock) {
                for (int x = 0; x < _size.x; x += kBlock) {
                    Block block = LookAt({x, y, z});
                    if (!block.near.empty()) blocks.push_back(std::move(block));
                }
            }
        }
        // Waits for all blocks to be sampled, since cells on a block's upper border read corners
        // of the next block.
        for (const Block& block : blocks) PlaceVertices(block);
        AddTriangles();
        // `CutAlong` mixes UVs by vertex index, so there has to be one per position. The move
        // empties `_skin`, so a mesher serves a single run.
        _skin.uv.resize(_skin.positions.size());
        return std::move(_skin);
    }

private:
    static constexpr int kBlock = 4;
    struct Block {
        glm::ivec3 low, high;
        std::vector<const Primitive*> near;

        float Distance(const glm::vec3& p) const {
            float distance = kFar;
            for (const Primitive* primitive : near) distance = primitive->Combine(distance, p);
            return distance;
        }
    };

    // x runs fastest, then y, then z. The casts widen before multiplying, so that a large grid
    // doesn't overflow an int.
    std::size_t IndexOf(const glm::ivec3& c) const {
        return (static_cast<std::size_t>(c.z) * static_cast<std::size_t>(_size.y) +
                static_cast<std::size_t>(c.y)) *
                   static_cast<std::size_t>(_size.x) +
               static_cast<std::size_t>(c.x);
    }
    glm::vec3 PositionOf(const glm::ivec3& c) const { return _first + glm::vec3(c) * _cell; }

    template <class Visit>
    static void ForCorners(const glm::ivec3& low, const glm::ivec3& high, Visit visit) {
        for (int z = low.z; z < high.z; ++z) {
            for (int y = low.y; y < high.y; ++y) {
                for (int x = low.x; x < high.x; ++x) visit(glm::ivec3(x, y, z));
            }
        }
    }

    /// Fills in the distances of a block's corners. A block that the surface doesn't reach has no nearby
    /// shapes.
    Block LookAt(const glm::ivec3& low) {
        Block block{low, glm::min(low + kBlock, _size), {}};
        // The farthest points of a block are half its diagonal away, 0.866 times its edge, which
        // 0.87 rounds up. A cell of 0.02 gives a reach of (0.0696 + 0.008) * 1.5, about 0.116.
        const glm::vec3 middle = PositionOf(low) + _cell * 0.5f * kBlock;
        // The distance field of an ellipsoid may change faster than the true distance.
        const float reach = (_cell * kBlock * 0.87f + 0.008f) * 1.5f, distance = _sdf.Distance(middle);
        if (std::fabs(distance) > reach) {
            // With the surface out of reach, these corners need just the right sign, so one value
            // serves them all.
            ForCorners(block.low, block.high, [&](const glm::ivec3& c) { _corners[IndexOf(c)] = distance; });
            return block;
        }
        float blendRadius = 0;
        for (const Primitive& primitive : _sdf._primitives)
            blendRadius = std::max(blendRadius, primitive.blendRadius);
        // Between the middle and a corner, the model's distance and a shape's own may each shift
        // by `reach`, hence twice the reach. Subtracted shapes stay regardless. The model's order
        // is kept because `Combine` depends on it.
        for (const Primitive& primitive : _sdf._primitives) {
            if (primitive.subtract || primitive.distance(middle) < distance + blendRadius + 2 * reach)
                block.near.push_back(&primitive);
        }
        ForCorners(block.low, block.high,
                   [&](const glm::ivec3& c) { _corners[IndexOf(c)] = block.Distance(PositionOf(c)); });
        return block;
    }

    /// One vertex in every cell that the surface passes through, projected onto it.
    void PlaceVertices(const Block& block) {
        const auto distance = [&](const glm::vec3& p) { return block.Distance(p); };
        ForCorners(block.low, glm::min(block.high, _size - 1), [&](const glm::ivec3& c) {
            glm::vec3 sum(0);
            int crossings = 0;
            for (int axis = 0; axis < 3; ++axis) {
                glm::ivec3 along(0);
                along[axis] = 1;
                // The two bits of `edge` pick one of the four parallel edges along this axis.
                for (int edge = 0; edge < 4; ++edge) {
                    glm::ivec3 from = c;
                    from[(axis + 1) % 3] += edge & 1;
                    from[(axis + 2) % 3] += edge >> 1;
                    const float a = _corners[IndexOf(from)], b = _corners[IndexOf(from + along)];
                    if ((a < 0) == (b < 0)) continue;
                    // With a = -0.01 and b = 0.03 the crossing lies a quarter of a cell along the
                    // edge. The signs differ, so a - b isn't zero.
                    sum += PositionOf(from) + glm::vec3(along) * (_cell * a / (a - b));
                    ++crossings;
                }
            }
            if (crossings == 0) return;
            glm::vec3 point = sum / static_cast<float>(crossings);
            // The direction is taken once, at the mean of the crossings; both steps then measure
            // the distance anew along it.
            const glm::vec3 out = Gradient(point, distance);
            for (int i = 0; i < 2; ++i)
                point -= eng::clampLow(distance(point), -_cell * 0.5f, _cell * 0.5f) * out;
            _points[IndexOf(c)] = static_cast<std::int32_t>(_skin.positions.size());
            _skin.positions.push_back(point);
            _skin.normals.push_back(Gradient(point, distance));
        });
    }

    void AddTriangles() {
        // Starts at 1 because the ring reaches back by one cell, and stops early because the edge
        // reaches forward by one corner.
        ForCorners(glm::ivec3(1), _size - 1, [&](const glm::ivec3& here) {
            const bool in = _corners[IndexOf(here)] < 0;
            for (int axis = 0; axis < 3; ++axis) {
                glm::ivec3 along(0), u(0), v(0);
                along[axis] = u[(axis + 1) % 3] = v[(axis + 2) % 3] = 1;
                // A grid edge whose ends differ in sign yields a quad. The four cells around it
                // share that edge, so `PlaceVertices` found a crossing in each.
                if (in == (_corners[IndexOf(here + along)] < 0)) continue;
                std::array<std::uint32_t, 4> ring;
                // Seen from the far end of the edge, the ring runs counter-clockwise, which faces
                // outward if `here` is inside. Otherwise, swapping two opposite entries reverses
                // it.
                const glm::ivec3 cells[] = {here, here - u, here - u - v, here - v};
                for (std::size_t i = 0; i < 4; ++i)
                    ring[i] = static_cast<std::uint32_t>(_points[IndexOf(cells[i])]);
                if (!in) std::swap(ring[1], ring[3]);
                const auto apart = [&](std::size_t a, std::size_t b) {
                    return glm::distance(_skin.positions[ring[a]], _skin.positions[ring[b]]);
                };
                // The shorter diagonal splits the quad. With s = 1 the triangles are 1, 2, 3 and
                // 1, 3, 0.
                const std::size_t s = apart(0, 2) <= apart(1, 3) ? 0 : 1;
                for (const std::size_t i : {s + 1, s + 2}) {
                    _skin.triangles.push_back(ring[s]);
                    _skin.triangles.push_back(ring[i % 4]);
                    _skin.triangles.push_back(ring[(i + 1) % 4]);
                }
            }
        });
    }

    const SdfModel& _sdf;
    float _cell;
    glm::vec3 _first;
    glm::ivec3 _size;
    std::vector<float> _corners;
    std::vector<std::int32_t> _points;
    Shape _skin;
};

Shape SdfModel::Triangulate(float cell) const { return Mesher(*this, cell).Run(); }

SegmentedShape SdfModel::TriangulateParts(float cell, const DecimationLimits& limits) const {
    SegmentedShape surface{Triangulate(cell), {}};
    std::vector<int> parts;
    for (const Primitive& primitive : _primitives) {
        if (std::find(parts.begin(), parts.end(), primitive.part) == parts.end())
            parts.push_back(primitive.part);
    }
    // The last part's borders are those of the others.
    if (!parts.empty()) parts.pop_back();
    for (const int part : parts)
        CutAlong(surface.shape, [&](const glm::vec3& p) { return PartDistance(part, p); });
    const auto at = [&](std::size_t corner) {
        return surface.shape.positions[surface.shape.triangles[corner]];
    };
    // Labels follow the cuts, when a triangle's centre can speak for the whole triangle.
    for (std::size_t i = 0; i < surface.shape.triangles.size(); i += 3)
        surface.parts.push_back(PartAt((at(i) + at(i + 1) + at(i + 2)) / 3.0f));
    Decimate(surface.shape, surface.parts, limits);
    CenterOnSurface(surface.shape);
    return surface;
}

void SdfModel::CenterOnSurface(Shape& surface) const {
    // Large triangles cut off the bulge between their vertices, so the vertices move out by half of it to
    // compensate.
    std::vector<glm::vec2> missing(surface.positions.size(), glm::vec2(0));
    // x sums the distances at edge midpoints and y counts them, all before any vertex moves. An
    // average of -0.01, which is inside, moves the vertex out by 0.006 along its normal.
    for (std::size_t i = 0; i < surface.triangles.size(); ++i) {
        const std::uint32_t a = surface.triangles[i], b = surface.triangles[i % 3 == 2 ? i - 2 : i + 1];
        const float away = Distance((surface.positions[a] + surface.positions[b]) * 0.5f);
        for (const std::uint32_t end : {a, b}) missing[end] += glm::vec2(away, 1);
    }
    // The lower limit of 1 avoids dividing by zero for a vertex that no triangle uses.
    for (std::size_t i = 0; i < missing.size(); ++i)
        surface.positions[i] -= surface.normals[i] * (0.6f * missing[i].x / std::max(missing[i].y, 1.0f));
}

} // namespace sample
