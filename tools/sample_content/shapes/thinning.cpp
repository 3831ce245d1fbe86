/*
 * Thins a triangle mesh by merging points into neighbours, cheapest first. The constructor gives
 * each point the planes of the triangles around it, and of the lines it lies on. `Run` queues
 * possible merges by error, checks each against the mesh as it is when its turn comes, and finally
 * rebuilds the shape. Positions never change; a merge only hands on triangles and planes. A point
 * with no triangles in `_around` is gone, as is a triangle whose part is `kGone`.
 */
#include "tools/sample_content/shapes/thinning.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <map>
#include <queue>
#include <set>

namespace sample {

namespace {

/// The sum of squared distances from several planes, as a function of the point.
struct Planes {
    glm::dmat4 sum{0.0};
    double weight = 0;

    // With the unit normal n and d = -n·point, the squared distance of p is (n·p + d)², which the
    // outer product stores as a matrix. For the plane y = 2 and a point at y = 5 that is (5 - 2)²
    // = 9.
    void Add(const glm::vec3& normal, const glm::vec3& point, float share) {
        const glm::dvec4 plane(glm::dvec3(normal), -glm::dot(glm::dvec3(normal), glm::dvec3(point)));
        sum += glm::outerProduct(plane, plane) * static_cast<double>(share);
        weight += share;
    }
    void Add(const Planes& other) {
        sum += other.sum;
        weight += other.weight;
    }
    // The weighted mean of the squared distances, so it has to be compared with a squared limit.
    // Rounding can push the sum slightly below zero, hence the clamp.
    float Error(const glm::vec3& p) const {
        const glm::dvec4 at(glm::dvec3(p), 1);
        return weight > 0 ? static_cast<float>(std::max(glm::dot(at, sum * at) / weight, 0.0)) : 0;
    }
};

// Good for one `Run`: `Compact` renumbers the points of `_shape`, while `_triangles` and `_around`
// keep the old numbers.
class Thinner {
public:
    Thinner(Shape& shape, const std::function<int(const glm::vec3&)>& partOf, const Thinning& limits)
        : _shape(shape), _limits(limits), _planes(shape.positions.size()), _around(shape.positions.size()),
          _version(shape.positions.size(), 0), _onLine(shape.positions.size(), false) {
        for (std::size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
            _triangles.push_back({shape.triangles[i], shape.triangles[i + 1], shape.triangles[i + 2]});
            const auto& t = _triangles.back();
            _parts.push_back(partOf((At(t[0]) + At(t[1]) + At(t[2])) / 3.0f));
            const glm::vec3 across = glm::cross(At(t[1]) - At(t[0]), At(t[2]) - At(t[0]));
            for (const std::uint32_t corner : t) {
                // The share is twice the triangle's area, so large faces count more and a triangle
                // without area counts nothing.
                _planes[corner].Add(eng::normalizeSafe(across), At(corner), glm::length(across));
                _around[corner].push_back(static_cast<std::uint32_t>(_triangles.size() - 1));
            }
        }
        // Has to come last, as it reads the finished `_triangles` and `_parts`.
        FindLines();
    }

    void Run() {
        for (std::uint32_t i = 0; i < _around.size(); ++i) Offer(i);
        while (!_offers.empty()) {
            const Offered next = _offers.top();
            _offers.pop();
            // Offers are not removed from the queue when they go stale; the version tells. A
            // refused offer is dropped, and the pair returns only if a merge nearby offers it
            // again.
            if (_version[next.from] == next.version && _around[next.to].size() && Allowed(next.from, next.to))
                Merge(next.from, next.to);
        }
        Compact();
    }

private:
    struct Offered {
        float error;
        std::uint32_t from, to;
        int version;
        // Reversed, because the priority queue yields its largest element and the smallest error
        // has to come first.
        bool operator<(const Offered& o) const { return error > o.error; }
    };
    const glm::vec3& At(std::uint32_t i) const { return _shape.positions[i]; }

    /// Edges where parts or holes meet may only be shortened along themselves.
    void FindLines() {
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::vector<std::uint32_t>> edges;
        for (std::uint32_t i = 0; i < _triangles.size(); ++i) {
            for (std::size_t k = 0; k < 3; ++k) {
                const std::uint32_t a = _triangles[i][k], b = _triangles[i][(k + 1) % 3];
                edges[{std::min(a, b), std::max(a, b)}].push_back(i);
            }
        }
        for (const auto& [edge, sides] : edges) {
            // Two triangles of the same part make an ordinary inner edge. Points are told apart by
            // index, so a seam with doubled points counts as a border.
            if (sides.size() == 2 && _parts[sides[0]] == _parts[sides[1]]) continue;
            _lines.insert(edge);
            _onLine[edge.first] = _onLine[edge.second] = true;
            const auto& t = _triangles[sides[0]];
            const glm::vec3 along = At(edge.second) - At(edge.first);
            // Lies in the triangle's plane, at right angles to the edge. As a plane's normal it
            // makes leaving the line cost error, while sliding along it is free.
            const glm::vec3 across = glm::cross(glm::cross(At(t[1]) - At(t[0]), At(t[2]) - At(t[0])), along);
            for (const std::uint32_t end : {edge.first, edge.second})
                _planes[end].Add(eng::normalizeSafe(across), At(end), 4 * glm::dot(along, along));
        }
    }

    /// In order.
    std::vector<std::uint32_t> Neighbours(std::uint32_t i) const {
        std::vector<std::uint32_t> all;
        for (const std::uint32_t t : _around[i]) {
            for (const std::uint32_t corner : _triangles[t]) {
                if (corner != i) all.push_back(corner);
            }
        }
        // `Allowed` searches and intersects these lists, which needs them sorted; inner neighbours
        // turn up twice, once per triangle.
        std::sort(all.begin(), all.end());
        all.erase(std::unique(all.begin(), all.end()), all.end());
        return all;
    }
    bool IsLine(std::uint32_t a, std::uint32_t b) const {
        return _lines.contains({std::min(a, b), std::max(a, b)});
    }

    void Offer(std::uint32_t from) {
        for (const std::uint32_t to : Neighbours(from)) {
            const float error = _planes[from].Error(At(to));
            // The limit is squared to match `Error`: 0.0025 becomes 0.00000625.
            if (error < _limits.error * _limits.error) _offers.push({error, from, to, _version[from]});
        }
    }

    bool Allowed(std::uint32_t from, std::uint32_t to) const {
        if (_onLine[from] && !IsLine(from, to)) return false;
        const auto a = Neighbours(from), b = Neighbours(to);
        if (!std::binary_search(a.begin(), a.end(), to)) return false;
        std::vector<std::uint32_t> shared;
        std::set_intersection(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(shared));
        // The two triangles at an inner edge give two shared neighbours. With a third, the merge
        // would fold separate triangles onto the same edge.
        if (shared.size() != 2) return false;
        int lineEnds = 0;
        for (const std::uint32_t other : a) {
            if (other != to && glm::distance(At(other), At(to)) > _limits.longest) return false;
            lineEnds += IsLine(from, other);
        }
        // Where three parts meet the point has to stay.
        if (_onLine[from] && lineEnds != 2) return false;
        for (const std::uint32_t t : _around[from]) {
            auto corners = _triangles[t];
            if (std::find(corners.begin(), corners.end(), to) != corners.end()) continue;
            const auto normal = [&] {
                return eng::normalizeSafe(
                    glm::cross(At(corners[1]) - At(corners[0]), At(corners[2]) - At(corners[0])));
            };
            const glm::vec3 before = normal();
            std::replace(corners.begin(), corners.end(), from, to);
            // Refuses a merge that turns a remaining triangle by more than about 53 degrees, whose
            // cosine is 0.6, or flips it over.
            if (glm::dot(before, normal()) < 0.6f) return false;
        }
        return true;
    }

    void Merge(std::uint32_t from, std::uint32_t to) {
        // The line now runs from the other neighbour straight to `to`. This has to precede the
        // loop below, after which `from` has no neighbours.
        if (_onLine[from]) {
            for (const std::uint32_t other : Neighbours(from)) {
                if (other != to && IsLine(from, other))
                    _lines.insert({std::min(other, to), std::max(other, to)});
            }
        }
        for (const std::uint32_t t : _around[from]) {
            auto& corners = _triangles[t];
            if (std::find(corners.begin(), corners.end(), to) != corners.end()) {
                for (const std::uint32_t corner : corners) {
                    // `_around[from]` is left alone here, since the loop is walking through it; it
                    // is cleared afterwards.
                    if (corner != from) std::erase(_around[corner], t);
                }
                _parts[t] = kGone;
            } else {
                std::replace(corners.begin(), corners.end(), from, to);
                _around[to].push_back(t);
            }
        }
        _around[from].clear();
        ++_version[from];
        // Handing on the planes measures later merges against the original surface, so small
        // errors cannot creep up unnoticed.
        _planes[to].Add(_planes[from]);
        for (const std::uint32_t i : Neighbours(to)) {
            ++_version[i];
            Offer(i);
        }
        // Raised before the new offers are made, or they would be stale at once.
        ++_version[to];
        Offer(to);
    }

    void Compact() {
        Shape thin;
        std::vector<std::uint32_t> places(_around.size());
        for (std::uint32_t i = 0; i < _around.size(); ++i) {
            if (_around[i].empty()) continue;
            places[i] = static_cast<std::uint32_t>(thin.positions.size());
            thin.positions.push_back(_shape.positions[i]);
            thin.normals.push_back(_shape.normals[i]);
            thin.uv.push_back(_shape.uv[i]);
            if (!_shape.weights.empty()) thin.weights.push_back(_shape.weights[i]);
        }
        for (std::size_t t = 0; t < _triangles.size(); ++t) {
            if (_parts[t] == kGone) continue;
            for (const std::uint32_t corner : _triangles[t]) thin.triangles.push_back(places[corner]);
        }
        _shape = std::move(thin);
    }

    // `partOf` must not return this value.
    static constexpr int kGone = -1'000'000;
    Shape& _shape;
    Thinning _limits;
    std::vector<std::array<std::uint32_t, 3>> _triangles;
    std::vector<int> _parts;
    std::vector<Planes> _planes;
    std::vector<std::vector<std::uint32_t>> _around; ///< triangles of each point
    std::vector<int> _version;
    std::vector<bool> _onLine;
    std::set<std::pair<std::uint32_t, std::uint32_t>> _lines;
    std::priority_queue<Offered> _offers;
};

} // namespace

// `partOf` is asked once per triangle, at its centre and before anything is merged.
void Thin(Shape& shape, const std::function<int(const glm::vec3&)>& partOf, const Thinning& limits) {
    Thinner(shape, partOf, limits).Run();
}

} // namespace sample
