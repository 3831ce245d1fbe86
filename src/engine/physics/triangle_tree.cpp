#include "engine/physics/triangle_tree.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <stdexcept>

namespace eng {

namespace {

int destroyedTrees = 0;

constexpr std::size_t kMaxTriangles = 1u << 21;
constexpr std::size_t kMaxLeafTriangles = 4;
/// Deeper nodes are simply halved, so that no mesh can make the recursion long.
constexpr int kMaxCostedDepth = 40;

struct Box {
    /// The low one, then the high one.
    std::array<glm::vec3, 2> corners{glm::vec3(std::numeric_limits<float>::max()),
                                     glm::vec3(std::numeric_limits<float>::lowest())};

    static Box of(const TriangleTree::Triangle& t) {
        return {{glm::min(t.a, glm::min(t.b, t.c)), glm::max(t.a, glm::max(t.b, t.c))}};
    }
    void add(const Box& other) {
        corners = {glm::min(corners[0], other.corners[0]), glm::max(corners[1], other.corners[1])};
    }
    glm::vec3 center() const { return corners[0] * 0.5f + corners[1] * 0.5f; }
    float halfArea() const {
        const glm::vec3 size = corners[1] - corners[0];
        return size.x * size.y + size.y * size.z + size.z * size.x;
    }
};

/// Nodes are stored depth first: an inner node's first child follows it.
struct Node {
    Box box;
    std::uint32_t index = 0; ///< of a leaf's first triangle, or of the node after an inner node's subtree
    std::uint32_t count = 0; ///< of a leaf's triangles; 0 for an inner node
};

struct Item {
    Box box;
    std::uint32_t triangle;
};

/// Reorders the items into the two groups that rays are least likely to enter (the surface area heuristic),
/// and returns the size of the first. 0 when they can't be told apart.
std::size_t partitionByCost(std::span<Item> items) {
    constexpr int kBins = 8;
    Box centers;
    for (const Item& item : items) centers.add({{item.box.center(), item.box.center()}});
    const glm::vec3 scale = static_cast<float>(kBins) / (centers.corners[1] - centers.corners[0]);
    const auto binOf = [&](const Item& item, int axis) {
        const float bin = (item.box.center()[axis] - centers.corners[0][axis]) * scale[axis];
        return bin < kBins ? static_cast<int>(bin) : kBins - 1; // NaN on an axis without extent
    };

    struct Bin {
        Box box;
        int count = 0;
        void add(const Bin& other) {
            box.add(other.box);
            count += other.count;
        }
        float cost() const { return box.halfArea() * static_cast<float>(count); }
    };
    float bestCost = std::numeric_limits<float>::max();
    int bestAxis = 0, bestBin = 0;
    for (int axis = 0; axis < 3; ++axis) {
        std::array<Bin, kBins> bins;
        for (const Item& item : items) bins[binOf(item, axis)].add({item.box, 1});
        std::array<Bin, kBins> above = bins;
        for (int bin = kBins - 1; bin > 1; --bin) above[bin - 1].add(above[bin]);
        Bin below;
        for (int bin = 1; bin < kBins; ++bin) {
            below.add(bins[bin - 1]);
            if (below.count == 0 || above[bin].count == 0) continue;
            if (const float cost = below.cost() + above[bin].cost(); cost < bestCost) {
                bestCost = cost;
                bestAxis = axis;
                bestBin = bin;
            }
        }
    }
    const auto second = std::partition(items.begin(), items.end(),
                                       [&](const Item& item) { return binOf(item, bestAxis) < bestBin; });
    return static_cast<std::size_t>(second - items.begin());
}

/// `first` is the position of the items among all of them.
void addSubtree(std::vector<Node>& nodes, std::span<Item> items, std::size_t first, int depth) {
    Box box;
    for (const Item& item : items) box.add(item.box);
    if (items.size() <= kMaxLeafTriangles) {
        nodes.push_back({box, static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(items.size())});
        return;
    }
    const std::size_t own = nodes.size();
    nodes.push_back({box});
    std::size_t split = depth < kMaxCostedDepth ? partitionByCost(items) : 0;
    if (split == 0) split = items.size() / 2;
    addSubtree(nodes, items.first(split), first, depth + 1);
    addSubtree(nodes, items.subspan(split), first + split, depth + 1);
    nodes[own].index = static_cast<std::uint32_t>(nodes.size());
}

/// A box that moves along a line. In single precision, which costs half, so it is widened by more than the
/// rounding: the exact tests of the triangles decide.
class Sweep {
public:
    Sweep(const shapes::Vec& from, const shapes::Vec& to, const shapes::Vec& halfSize) {
        const shapes::Vec half = halfSize + (glm::abs(from) + glm::abs(to)) * 1e-6;
        constexpr double kTiny = 1e-30; // Keeps the products finite on an axis without movement.
        for (int axis = 0; axis < 3; ++axis) {
            const double distance = to[axis] - from[axis];
            _inverse[axis] = static_cast<float>(1 / (std::abs(distance) < kTiny ? kTiny : distance));
            const bool falling = _inverse[axis] < 0;
            _near[axis] = falling ? 1 : 0;
            _front[axis] = static_cast<float>(from[axis] + (falling ? -half[axis] : half[axis]));
            _rear[axis] = static_cast<float>(from[axis] - (falling ? -half[axis] : half[axis]));
        }
    }
    /// Whether it does so up to this fraction of the way.
    bool touches(const Box& box, float end = 1) const {
        float enter = 0, leave = end;
        for (int axis = 0; axis < 3; ++axis) {
            const std::size_t near = _near[axis];
            enter = std::max(enter, (box.corners[near][axis] - _front[axis]) * _inverse[axis]);
            leave = std::min(leave, (box.corners[1 - near][axis] - _rear[axis]) * _inverse[axis]);
        }
        return enter <= leave;
    }

private:
    glm::vec3 _front{0}, _rear{0}; ///< where its leading and its trailing sides start, axis by axis
    glm::vec3 _inverse{0};
    std::array<std::size_t, 3> _near{}; ///< the corner of a box that gives the side it meets first
};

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
    std::vector<Node> nodes;

    /// Calls `visit` with the index of each triangle of the leaves that the sweep touches up to `end`, which
    /// `visit` may shorten.
    template <class Visit> void walk(const Sweep& sweep, const double& end, const Visit& visit) const {
        for (std::size_t at = 0; at < nodes.size();) {
            const Node& node = nodes[at];
            if (!sweep.touches(node.box, static_cast<float>(end))) {
                at = node.count > 0 ? at + 1 : node.index;
                continue;
            }
            for (std::uint32_t i = 0; i < node.count; ++i) visit(node.index + i);
            ++at;
        }
    }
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

int TriangleTree::ended() { return destroyedTrees; }

TriangleTree::TriangleTree(std::vector<Triangle> triangles)
    : _tree(std::make_unique<Tree>()), _triangles(std::move(triangles)) {
    std::vector<Item> items;
    items.reserve(_triangles.size());
    for (const Triangle& triangle : _triangles)
        items.push_back({Box::of(triangle), static_cast<std::uint32_t>(items.size())});
    addSubtree(_tree->nodes, items, 0, 0);
    _tree->nodes.shrink_to_fit();
    const Box& all = _tree->nodes.front().box;
    _margin = (shapes::Vec(all.corners[1]) - shapes::Vec(all.corners[0])) * 1e-5 + 1e-5;

    std::vector<Triangle> inLeafOrder;
    inLeafOrder.reserve(items.size());
    for (const Item& item : items) inLeafOrder.push_back(_triangles[item.triangle]);
    _triangles = std::move(inLeafOrder);
}

TriangleTree::~TriangleTree() { ++destroyedTrees; }

void TriangleTree::cross(const shapes::Vec& from, const shapes::Vec& to, double end, double depth,
                         std::vector<Crossing>& found) const {
    const shapes::Vec along = to - from;
    end = std::min(end, 1.0);
    _tree->walk(Sweep(from, to, _margin), end, [&](std::size_t index) {
        const Triangle& triangle = _triangles[index];
        if (const auto distance = shapes::crossFront(from, along, triangle.exact())) {
            found.push_back({*distance, &triangle});
            end = std::min(end, *distance + depth);
        }
    });
}

void TriangleTree::along(const shapes::Vec& from, const shapes::Vec& to, const shapes::Vec& halfSize,
                         std::vector<const Triangle*>& found) const {
    const Sweep sweep(from, to, halfSize + _margin);
    _tree->walk(sweep, 1, [&](std::size_t index) {
        if (sweep.touches(Box::of(_triangles[index]))) found.push_back(&_triangles[index]);
    });
}

} // namespace eng
