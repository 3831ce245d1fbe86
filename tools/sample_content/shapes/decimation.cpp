/*
 * Thins a triangle mesh by repeatedly merging a vertex into a neighbour, cheapest merge first.
 * Each vertex carries the planes of the triangles around it, and a merge costs the mean squared
 * distance of the target from those planes. Candidates wait in a priority queue; each is checked
 * against the current mesh when its turn comes, then either carried out or replaced by the
 * vertex's next dearer one. Removed vertices and triangles are only marked until the end, so that
 * indices stay valid, and then the mesh is rebuilt without them. A second entry point first welds
 * near-identical vertices and runs the same process with all open edges fixed.
 */
#include "tools/sample_content/shapes/decimation.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <queue>

namespace sample {

namespace {

/// The sum of squared distances from several planes, as a function of the point.
class Planes {
public:
    void Add(const glm::vec3& normal, const glm::vec3& point, float fraction) {
        // The plane as (normal, offset), so that its dot product with (point, 1) is the signed
        // distance. Squaring that gives ten distinct products, which are all that needs to be
        // summed. Doubles keep the small differences between large terms.
        const glm::dvec4 p(glm::dvec3(normal), -glm::dot(glm::dvec3(normal), glm::dvec3(point)));
        const glm::dvec4 q = p * static_cast<double>(fraction);
        _squares += q * p;
        _mixed += glm::dvec3(q.x * p.y, q.y * p.z, q.z * p.x);
        _rest += glm::dvec3(q) * p.w;
        _weight += fraction;
    }
    // Sums simply add up, so a merged vertex is measured against all planes of both without a list
    // of them.
    void Add(const Planes& other) {
        _squares += other._squares;
        _mixed += other._mixed;
        _rest += other._rest;
        _weight += other._weight;
    }
    /// Squared metres, on average.
    float Error(const glm::vec3& point) const {
        // `p * turned` is (xy, yz, zx), the order of `_mixed`. For the plane z = 0 with weight 2,
        // a point at z = 0.01 gives a sum of 0.0002 and an error of 0.0001, which is 0.01 squared.
        const glm::dvec3 p(point), turned(p.y, p.z, p.x);
        const double sum = glm::dot(glm::dvec3(_squares), p * p) + _squares.w +
                           2 * (glm::dot(_mixed, p * turned) + glm::dot(_rest, p));
        // Rounding can take the sum just below zero. Without planes the error is 0, as for
        // `beside` of a vertex on no line.
        return _weight > 0 ? static_cast<float>(std::max(sum / _weight, 0.0)) : 0;
    }

private:
    glm::dvec4 _squares{0};         ///< xx yy zz ww
    glm::dvec3 _mixed{0}, _rest{0}; ///< xy yz zx; xw yw zw
    double _weight = 0;
};

// Works on a shape and its parts by reference and replaces both at the end of Run, after which its
// own vertex numbers no longer match the shape. One object serves for one run.
class Decimator {
public:
    Decimator(Shape& shape, std::vector<int>& parts, const DecimationLimits& limits)
        : _shape(shape), _parts(parts), _limits(limits), _points(shape.positions.size()) {
        for (std::size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
            const Triangle t{{shape.triangles[i], shape.triangles[i + 1], shape.triangles[i + 2]},
                             parts[i / 3]};
            const glm::vec3 &a = At(t.corners[0]), &b = At(t.corners[1]), &c = At(t.corners[2]);
            // Its length is twice the triangle's area, so large triangles weigh more than small
            // ones.
            const glm::vec3 across = glm::cross(b - a, c - a);
            const auto number = static_cast<std::uint32_t>(_triangles.size());
            _triangles.push_back(t);
            for (const std::uint32_t corner : t.corners) {
                _points[corner].planes.Add(eng::normalizeSafe(across), At(corner), glm::length(across));
                _points[corner].around.push_back(number);
            }
        }
        // Needs the complete triangle lists of all vertices, so it can't move into the loop above.
        FindLines();
    }

    void Run() {
        // A collapse rejected in the first pass may succeed once its neighbours are removed.
        for (int round = 0; round < 2; ++round) {
            for (std::uint32_t i = 0; i < _points.size(); ++i) QueueCollapse(i);
            while (!_candidates.empty()) {
                const Candidate next = _candidates.top();
                _candidates.pop();
                // The queue can't drop entries, so outdated ones are recognised here by their old
                // version and skipped.
                if (_points[next.from].version != next.version) continue;
                // A rejected vertex tries its next target, which must cost strictly more. The cost
                // thus rises with each rejection, and the loop ends.
                if (CanCollapse(next.from, next.to))
                    Merge(next.from, next.to);
                else
                    QueueCollapse(next.from, next.error);
            }
        }
        Compact();
    }

private:
    struct Triangle {
        std::array<std::uint32_t, 3> corners;
        int part;
        bool Has(std::uint32_t point) const {
            return corners[0] == point || corners[1] == point || corners[2] == point;
        }
    };
    struct Point {
        Planes planes; ///< of the triangles that it represents
        Planes beside; ///< perpendicular to the surface, along the lines that it represents
        std::vector<std::uint32_t> around; ///< triangles; empty once it is removed
        std::vector<std::uint32_t> line;   ///< the adjacent vertices on a line between parts or around a hole
        std::uint32_t target = 0;          ///< its most recently proposed collapse target
        // Raised when a queued candidate must no longer count.
        int version = 0;
    };
    /// The best collapse target for a vertex.
    struct Candidate {
        float error;
        std::uint32_t from, to;
        int version;
        // A priority queue puts its greatest element on top, so the comparison is reversed to get
        // the lowest error first. Equal errors go by vertex number, which keeps the order well
        // defined.
        bool operator<(const Candidate& o) const {
            return error != o.error ? error > o.error : from > o.from;
        }
    };
    const glm::vec3& At(std::uint32_t i) const { return _shape.positions[i]; }

    /// Whether an edge may cut off the bulge above its midpoint, estimated from its end normals. Concavities
    /// don't affect the silhouette, so they may be filled more.
    bool Follows(std::uint32_t a, std::uint32_t b) const {
        // On a circle of radius R, an edge of length L gives L² / 8R, the height of the arc above
        // it. With R = 0.1 and the default limit of 0.0025, an edge of 0.04 gives 0.002 and
        // passes, while 0.05 gives 0.0031 and fails.
        const float bulge = glm::dot(_shape.normals[b] - _shape.normals[a], At(b) - At(a)) * 0.125f;
        return bulge < _limits.error && bulge > -kHollow * _limits.error;
    }

    /// Unique, in the order in which its triangles reference them.
    const std::vector<std::uint32_t>& Neighbours(std::uint32_t i, std::vector<std::uint32_t>& all) const {
        all.clear();
        for (const std::uint32_t t : _points[i].around) {
            for (const std::uint32_t corner : _triangles[t].corners) {
                if (corner != i && std::find(all.begin(), all.end(), corner) == all.end())
                    all.push_back(corner);
            }
        }
        return all;
    }
    bool IsLine(std::uint32_t a, std::uint32_t b) const {
        const auto& line = _points[a].line;
        return std::find(line.begin(), line.end(), b) != line.end();
    }

    /// Edges where parts or holes meet may only be collapsed along themselves.
    void FindLines() {
        for (std::uint32_t a = 0; a < _points.size(); ++a) {
            for (const std::uint32_t b : Neighbours(a, _near)) {
                // Each edge is handled once, from its lower vertex, as the code below writes to
                // both ends.
                if (b < a) continue;
                const Triangle *first = nullptr, *second = nullptr;
                int sides = 0;
                for (const std::uint32_t t : _points[a].around) {
                    if (!_triangles[t].Has(b)) continue;
                    (sides++ == 0 ? first : second) = &_triangles[t];
                }
                if (!first) continue;
                // Two triangles of the same part make an ordinary inner edge. One triangle means a
                // hole, two parts a boundary, and more than two triangles an edge where several
                // sheets meet.
                if (sides == 2 && first->part == second->part) continue;
                _points[a].line.push_back(b);
                _points[b].line.push_back(a);
                const auto& t = first->corners;
                const glm::vec3 along = At(b) - At(a);
                // Lies in the triangle's plane at right angles to the edge. The plane with this
                // normal contains the edge and stands upright on the surface, so sliding along the
                // edge costs nothing and moving sideways does.
                const glm::vec3 across =
                    glm::cross(glm::cross(At(t[1]) - At(t[0]), At(t[2]) - At(t[0])), along);
                for (const std::uint32_t end : {a, b})
                    _points[end].beside.Add(eng::normalizeSafe(across), At(end), glm::length(along));
            }
        }
    }

    /// Queues this vertex's best collapse that costs more than the last rejected one.
    void QueueCollapse(std::uint32_t from, float minCost = -1) {
        const Point& point = _points[from];
        // Starts as "stay here" at the highest cost allowed. An error of 0.0025 gives 0.0025² *
        // 4.8 = 0.00003 square metres.
        Candidate best{_limits.error * _limits.error * kMean, from, from, point.version};
        for (const std::uint32_t to : Neighbours(from, _near)) {
            // With `keepLines` a vertex on a line never moves; otherwise it may only move along
            // its line.
            if (!point.line.empty() && (_limits.keepLines || !IsLine(from, to))) continue;
            // Colour boundaries may move less than the surface.
            const float error = std::max(point.planes.Error(At(to)), point.beside.Error(At(to)) * kLines);
            if (error > minCost && error < best.error) {
                best.error = error;
                best.to = to;
            }
        }
        // Recorded even if nothing is queued, because Merge uses it to find the vertices whose
        // target has gone.
        _points[from].target = best.to;
        if (best.to != from) _candidates.push(best);
    }

    // Tests the collapse on copies and changes nothing in the mesh. The checks wait until the
    // candidate is due, since earlier merges may have changed its surroundings.
    bool CanCollapse(std::uint32_t from, std::uint32_t to) {
        // A vertex where three parts meet must stay.
        const Point& point = _points[from];
        if (!point.line.empty() && point.line.size() != 2) return false;
        // The last three vertices around a small part are kept, or it would vanish.
        for (const std::uint32_t other : point.line) {
            if (other != to && IsLine(other, to)) return false;
        }
        // Both lists are in use at once, hence the two buffers.
        const auto &a = Neighbours(from, _near), &b = Neighbours(to, _far);
        int shared = 0;
        for (const std::uint32_t other : a) {
            if (other == to) continue;
            // Neighbours of `from` will be joined to `to`, so these edges must be short enough and
            // follow the surface.
            if (glm::distance(At(other), At(to)) > _limits.longest || !Follows(other, to)) return false;
            shared += std::find(b.begin(), b.end(), other) != b.end();
        }
        int common = 0;
        for (const std::uint32_t t : point.around) {
            Triangle moved = _triangles[t];
            if (moved.Has(to)) {
                ++common;
                continue;
            }
            // The triangle as it would be after the collapse.
            std::replace(moved.corners.begin(), moved.corners.end(), from, to);
            const auto& [i, j, k] = moved.corners;
            const glm::vec3 front = eng::normalizeSafe(glm::cross(At(j) - At(i), At(k) - At(i)));
            for (const std::uint32_t corner : moved.corners) {
                // Rejects a triangle that would turn more than 60 degrees from the normal of one
                // of its corners, which also stops it from flipping over.
                if (glm::dot(front, _shape.normals[corner]) < 0.5f) return false;
                if (_limits.drift && corner != to &&
                    _limits.drift(moved.part, At(corner), At(to)) > _limits.error * 1.5f)
                    return false;
            }
        }
        // Each shared neighbour must be the third corner of a triangle that holds both ends: 2 and
        // 2 inside a surface, 1 and 1 at a hole. With 3 shared neighbours but 2 triangles, the
        // collapse would pinch the surface together.
        return common > 0 && shared == common;
    }

    // Expects a pair that CanCollapse has just accepted. It moves lines, triangles and planes from
    // `from` to `to`, and only then queues new candidates, as these read all three.
    void Merge(std::uint32_t from, std::uint32_t to) {
        Point& gone = _points[from];
        // Joins the line up again past the removed vertex, at both ends, because IsLine looks only
        // at the list of its first argument.
        for (const std::uint32_t other : gone.line) {
            std::erase(_points[other].line, from);
            if (other == to || IsLine(other, to)) continue;
            _points[other].line.push_back(to);
            _points[to].line.push_back(other);
        }
        for (const std::uint32_t t : gone.around) {
            Triangle& triangle = _triangles[t];
            // A triangle with both ends has no area left. It leaves the lists of its other two
            // corners but keeps its slot, as the lists refer to triangles by number.
            if (triangle.Has(to)) {
                for (const std::uint32_t corner : triangle.corners) {
                    if (corner != from) std::erase(_points[corner].around, t);
                }
                triangle.part = kRemoved;
            } else {
                std::replace(triangle.corners.begin(), triangle.corners.end(), from, to);
                _points[to].around.push_back(t);
            }
        }
        gone.around.clear();
        gone.line.clear();
        ++gone.version;
        // The planes of the removed vertex live on in `to`, so later costs still count the
        // distance from the original surface and errors can't build up unnoticed.
        _points[to].planes.Add(gone.planes);
        _points[to].beside.Add(gone.beside);
        // A copy, because QueueCollapse refills `_near` while this loop runs.
        const std::vector<std::uint32_t> touched = Neighbours(to, _near);
        for (const std::uint32_t i : touched) {
            if (_points[i].target != from) continue;
            // Must come before QueueCollapse, which stamps the new candidate with the current
            // version.
            ++_points[i].version;
            QueueCollapse(i);
        }
        ++_points[to].version;
        QueueCollapse(to);
    }

    // Renumbers the vertices that still have triangles and keeps their order. Vertices that no
    // triangle used to begin with are dropped too.
    void Compact() {
        Shape thin;
        std::vector<std::uint32_t> indices(_points.size());
        for (std::uint32_t i = 0; i < _points.size(); ++i) {
            if (_points[i].around.empty()) continue;
            indices[i] = static_cast<std::uint32_t>(thin.positions.size());
            thin.positions.push_back(_shape.positions[i]);
            thin.normals.push_back(_shape.normals[i]);
            thin.uv.push_back(_shape.uv[i]);
            if (!_shape.weights.empty()) thin.weights.push_back(_shape.weights[i]);
        }
        // Refilled in step with the triangles, so that each part number still matches its
        // triangle.
        _parts.clear();
        for (const Triangle& triangle : _triangles) {
            if (triangle.part == kRemoved) continue;
            _parts.push_back(triangle.part);
            for (const std::uint32_t corner : triangle.corners) thin.triangles.push_back(indices[corner]);
        }
        _shape = std::move(thin);
    }

    // Marks a removed triangle in place of its part, so no real part may have this number.
    static constexpr int kRemoved = -1'000'000;
    /// How much deeper concavities may be filled, and how mean squared distances relate to max distances.
    static constexpr float kHollow = 6, kMean = 4.8f, kLines = 12;
    Shape& _shape;
    std::vector<int>& _parts;
    DecimationLimits _limits;
    std::vector<Triangle> _triangles;
    std::vector<Point> _points;
    std::priority_queue<Candidate> _candidates;
    // Scratch lists for Neighbours, kept to avoid allocating for each vertex.
    std::vector<std::uint32_t> _near, _far;
};

} // namespace

// `parts` needs one entry per triangle. Both arguments are replaced by the thinned result.
void Decimate(Shape& shape, std::vector<int>& parts, const DecimationLimits& limits) {
    Decimator(shape, parts, limits).Run();
}

Shape Decimated(const Shape& shape, float error) {
    // Identical vertices are welded; those on hard edges have several normals and are kept.
    Shape joined;
    std::map<std::array<int, 8>, std::uint32_t> indices;
    std::vector<std::uint32_t> positionOf;
    for (std::size_t i = 0; i < shape.positions.size(); ++i) {
        const auto steps = [](float x, float perUnit) { return static_cast<int>(std::lround(x * perUnit)); };
        const glm::vec3 &p = shape.positions[i], &n = shape.normals[i];
        // Positions are rounded to 0.1 mm, so x = 0.12341 and 0.12344 both become 1234, while
        // 0.12346 becomes 1235 and stays apart. Weights aren't compared: the first vertex of a
        // group supplies them.
        const std::array<int, 8> key{
            steps(p.x, 1e4f), steps(p.y, 1e4f), steps(p.z, 1e4f),          steps(n.x, 50),
            steps(n.y, 50),   steps(n.z, 50),   steps(shape.uv[i].x, 500), steps(shape.uv[i].y, 100)};
        const auto [at, added] =
            indices.try_emplace(key, static_cast<std::uint32_t>(joined.positions.size()));
        positionOf.push_back(at->second);
        if (!added) continue;
        joined.positions.push_back(p);
        joined.normals.push_back(n);
        joined.uv.push_back(shape.uv[i]);
        if (!shape.weights.empty()) joined.weights.push_back(shape.weights[i]);
    }
    for (std::size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
        const std::uint32_t a = positionOf[shape.triangles[i]], b = positionOf[shape.triangles[i + 1]],
                            c = positionOf[shape.triangles[i + 2]];
        // Welding can give a small triangle the same corner twice; such triangles are dropped.
        if (a != b && b != c && c != a) joined.triangles.insert(joined.triangles.end(), {a, b, c});
    }
    std::vector<int> parts(joined.triangles.size() / 3, 0);
    // With a single part, lines arise at open edges. Vertices on a hard edge differ in their
    // normals and stay unwelded, so the mesh is open there and `keepLines` holds the edge in
    // place.
    Decimate(joined, parts, {.error = error, .longest = 1e3f, .keepLines = true});
    return joined;
}

} // namespace sample
