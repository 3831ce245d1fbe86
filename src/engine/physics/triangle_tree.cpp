#include "engine/physics/triangle_tree.h"

#include <BulletCollision/CollisionShapes/btOptimizedBvh.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>

#include <cmath>
#include <numeric>
#include <stdexcept>

namespace eng {

namespace {

int endedTrees = 0;

/// Triangle indices have 21 bits in the tree.
constexpr std::size_t kMaxTriangles = 1u << 21;

btVector3 bullet(const shapes::Vec& v) {
    return {static_cast<btScalar>(v.x), static_cast<btScalar>(v.y), static_cast<btScalar>(v.z)};
}

/// One NaN vertex would make the whole mesh unhittable.
std::vector<TriangleTree::Triangle> usableTriangles(const Mesh::Data& data) {
    std::vector<TriangleTree::Triangle> usable;
    for (const auto& indices : data.submeshes) {
        for (std::size_t i = 0; i + 3 <= indices.size(); i += 3) {
            const TriangleTree::Triangle t{data.positions[indices[i]], data.positions[indices[i + 1]],
                                           data.positions[indices[i + 2]]};
            const shapes::Vec normal = t.exact().normal();
            if (glm::dot(normal, normal) > 0 && std::isfinite(glm::dot(normal, normal))) usable.push_back(t);
        }
    }
    return usable;
}

} // namespace

struct TriangleTree::Tree {
    btOptimizedBvh bvh;
};

const TriangleTree& TriangleTree::of(const Mesh& mesh) {
    std::shared_ptr<void>& cache = mesh.physicsCache();
    if (!cache) {
        std::vector<Triangle> triangles = usableTriangles(mesh.data());
        if (triangles.empty())
            throw std::runtime_error("mesh \"" + mesh.name() + "\" has no usable triangles");
        if (triangles.size() > kMaxTriangles)
            throw std::runtime_error("mesh \"" + mesh.name() + "\" has too many triangles");
        cache = std::shared_ptr<TriangleTree>(new TriangleTree(std::move(triangles)));
    }
    return *static_cast<const TriangleTree*>(cache.get());
}

int TriangleTree::ended() { return endedTrees; }

TriangleTree::TriangleTree(std::vector<Triangle> triangles)
    : _tree(std::make_unique<Tree>()), _triangles(std::move(triangles)) {
    glm::vec3 low = _triangles.front().a, high = low;
    for (const Triangle& t : _triangles) {
        low = glm::min(glm::min(low, t.a), glm::min(t.b, t.c));
        high = glm::max(glm::max(high, t.a), glm::max(t.b, t.c));
    }
    _low = low;
    _high = high;

    const int count = static_cast<int>(_triangles.size());
    std::vector<int> indices(_triangles.size() * 3);
    std::iota(indices.begin(), indices.end(), 0);
    btTriangleIndexVertexArray mesh(count, indices.data(), 3 * sizeof(int), count * 3,
                                    &_triangles.front().a.x, sizeof(glm::vec3));
    _tree->bvh.build(&mesh, true, bullet(_low), bullet(_high));

    // In the order of the tree's leaves, neighbours are adjacent in memory.
    std::vector<Triangle> ordered;
    ordered.reserve(_triangles.size());
    QuantizedNodeArray& nodes = _tree->bvh.getQuantizedNodeArray();
    for (int i = 0; i < 2 * count - 1; ++i) {
        if (!nodes[i].isLeafNode()) continue;
        ordered.push_back(_triangles[static_cast<std::size_t>(nodes[i].getTriangleIndex())]);
        nodes[i].m_escapeIndexOrTriangleIndex = static_cast<int>(ordered.size()) - 1;
    }
    _triangles = std::move(ordered);
}

TriangleTree::~TriangleTree() { ++endedTrees; }

void TriangleTree::cross(const shapes::Vec& from, const shapes::Vec& to, std::vector<Crossing>& found) const {
    // The tree works in floats: hand it only the part of the line that lies in the mesh's box.
    const shapes::Vec along = to - from, margin = (_high - _low) * 1e-3 + 1e-3;
    double enter = 0, leave = 1;
    for (int axis = 0; axis < 3; ++axis) {
        const double low = _low[axis] - margin[axis] - from[axis],
                     high = _high[axis] + margin[axis] - from[axis];
        if (std::abs(along[axis]) < 1e-12) {
            if (low > 0 || high < 0) return;
            continue;
        }
        const double a = low / along[axis], b = high / along[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    if (!(enter < leave)) return;

    struct Crossings final : btNodeOverlapCallback {
        const Triangle* triangles;
        const shapes::Vec &from, &along;
        std::vector<Crossing>& found;
        Crossings(const Triangle* all, const shapes::Vec& start, const shapes::Vec& offset,
                  std::vector<Crossing>& list)
            : triangles(all), from(start), along(offset), found(list) {}
        void processNode(int, int index) override {
            const Triangle& triangle = triangles[index];
            if (const auto distance = shapes::crossFront(from, along, triangle.exact()))
                found.push_back({*distance, &triangle});
        }
    } crossings(_triangles.data(), from, along, found);
    _tree->bvh.reportRayOverlappingNodex(&crossings, bullet(from + along * enter),
                                         bullet(from + along * leave));
}

void TriangleTree::along(const shapes::Vec& from, const shapes::Vec& to, const shapes::Vec& halfSize,
                         std::vector<const Triangle*>& found) const {
    struct Candidates final : btNodeOverlapCallback {
        const Triangle* triangles;
        std::vector<const Triangle*>& found;
        Candidates(const Triangle* all, std::vector<const Triangle*>& list) : triangles(all), found(list) {}
        void processNode(int, int index) override { found.push_back(&triangles[index]); }
    } candidates(_triangles.data(), found);

    const shapes::Vec low = glm::min(from, to) - halfSize, high = glm::max(from, to) + halfSize;
    if (glm::any(glm::greaterThan(low, _high)) || glm::any(glm::lessThan(high, _low))) return;
    // A short sweep is faster to query as a single box.
    const shapes::Vec offset = glm::abs(to - from);
    if (glm::all(glm::lessThanEqual(offset, halfSize * 2.0))) {
        _tree->bvh.reportAabbOverlappingNodex(&candidates, bullet(low), bullet(high));
    } else {
        _tree->bvh.reportBoxCastOverlappingNodex(&candidates, bullet(from), bullet(to), bullet(-halfSize),
                                                 bullet(halfSize));
    }
}

} // namespace eng
