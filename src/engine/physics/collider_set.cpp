/*
 * Keeps colliders in a Bullet bounding volume tree and finds those near a swept box. Adding or
 * moving a collider merely queues it; the next query first places the queued ones again, updating
 * their shapes and leaves, and then walks the tree. The result list belongs to the set and is
 * overwritten by the next query.
 */
#include "engine/physics/collider_set.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <algorithm>
#include <cmath>

namespace eng {

namespace {

btVector3 toBullet(const shapes::Vec& v) {
    return {static_cast<btScalar>(v.x), static_cast<btScalar>(v.y), static_cast<btScalar>(v.z)};
}

btDbvtVolume volumeOf(const Bounds& bounds) {
    // Rays that end up just outside a surface through rounding must still find it.
    constexpr float margin = 1e-3f;
    // The part that grows with the centre follows the coarser spacing of floats far out: at 1000
    // units it adds another 0.001.
    const glm::vec3 half = bounds.extents + margin + glm::abs(bounds.center) * 1e-6f;
    return btDbvtVolume::FromCE({bounds.center.x, bounds.center.y, bounds.center.z},
                                {half.x, half.y, half.z});
}

} // namespace

shapes::Triangle MeshTransform::inWorld(const TriangleTree::Triangle& triangle) const {
    const auto toWorldPoint = [&](const glm::vec3& p) { return shapes::Vec(toWorld * glm::dvec4(p, 1)); };
    // A mirroring transform reverses the winding; swapping two corners restores it, so that the
    // normal keeps its side.
    if (mirrored) return {toWorldPoint(triangle.a), toWorldPoint(triangle.c), toWorldPoint(triangle.b)};
    return {toWorldPoint(triangle.a), toWorldPoint(triangle.b), toWorldPoint(triangle.c)};
}

shapes::Vec MeshTransform::normalInWorld(const TriangleTree::Triangle& triangle) const {
    // Normals need the inverse transpose of `toWorld`, and `toMesh` is already the inverse.
    return glm::normalize(glm::transpose(glm::dmat3(toMesh)) * triangle.exact().normal());
}

struct ColliderSet::Tree {
    btDbvt leaves;
    btAlignedObjectArray<const btDbvtNode*> stack;
};

ColliderSet& ColliderSet::all() {
    static ColliderSet set;
    return set;
}

ColliderSet::ColliderSet() : _tree(std::make_unique<Tree>()) {}
ColliderSet::~ColliderSet() = default;

ColliderSet::Placed* ColliderSet::add(Collider& collider) {
    // The entry lives on the heap, so its address stays valid in the leaf and the collider while
    // the vector grows. Its `stale` starts out true, which matches its being queued here.
    _placed.push_back(std::make_unique<Placed>());
    Placed* placed = _placed.back().get();
    placed->collider = &collider;
    placed->index = _placed.size() - 1;
    _stale.push_back(placed);
    return placed;
}

void ColliderSet::remove(Placed* placed) {
    if (placed->leaf) _tree->leaves.remove(static_cast<btDbvtNode*>(placed->leaf));
    // An entry left in the queue would be read by the next refresh after being freed.
    std::erase(_stale, placed);
    const std::size_t index = placed->index;
    // Fills the hole with the last entry: removing index 1 of 4 moves entry 3 to slot 1. For the
    // last entry itself this changes nothing.
    std::swap(_placed[index], _placed.back());
    _placed[index]->index = index;
    _placed.pop_back();
}

void ColliderSet::moved(Placed* placed) {
    if (placed->stale) return;
    placed->stale = true;
    _stale.push_back(placed);
}

void ColliderSet::refresh() {
    // A mesh shape holds a plain pointer to its tree, so once trees have ended the mesh colliders
    // are placed anew.
    if (const int ended = TriangleTree::ended(); ended != _endedTrees) {
        _endedTrees = ended;
        for (const auto& placed : _placed) {
            if (placed->collider->kind() == ColliderKind::Mesh) moved(placed.get());
        }
    }
    for (Placed* placed : _stale) {
        placed->stale = false;
        placed->shape = placedShape(*placed->collider);
        btDbvt& tree = _tree->leaves;
        auto* leaf = static_cast<btDbvtNode*>(placed->leaf);
        // An entry without a shape stays registered but has no leaf; it gets one again when a
        // later move makes it valid.
        if (std::holds_alternative<std::monostate>(placed->shape)) {
            if (leaf) tree.remove(leaf);
            placed->leaf = nullptr;
            continue;
        }
        btDbvtVolume volume = volumeOf(placed->collider->worldBounds());
        if (leaf && !NotEqual(volume, leaf->volume)) continue;
        if (leaf)
            tree.update(leaf, volume);
        else
            placed->leaf = tree.insert(volume, placed);
        tree.optimizeIncremental(1);
    }
    _stale.clear();
}

std::span<ColliderSet::Placed* const> ColliderSet::along(const shapes::Vec& from, const shapes::Vec& to,
                                                         const shapes::Vec& halfSize,
                                                         const QueryFilter& filter) {
    refresh();
    _found.clear();
    struct Finder final : btDbvt::ICollide {
        using btDbvt::ICollide::Process;
        const QueryFilter& filter;
        std::vector<Placed*>& found;
        Finder(const QueryFilter& wanted, std::vector<Placed*>& list) : filter(wanted), found(list) {}
        void Process(const btDbvtNode* leaf) override {
            auto* placed = static_cast<Placed*>(leaf->data);
            const Collider& collider = *placed->collider;
            // Destroyed and disabled colliders may still wait for their callback.
            if (!collider.activeAndEnabled() || (collider.trigger() && !filter.triggers)) return;
            if (collider.kind() == ColliderKind::Mesh && !static_cast<const MeshCollider&>(collider).mesh())
                return;
            if (filter.layerMask & layerBit(collider.object().layer())) found.push_back(placed);
        }
    } finder(filter, _found);

    const btDbvt& tree = _tree->leaves;
    const shapes::Vec displacement = to - from;
    const double length = glm::length(displacement);
    // Without a displacement there is no direction to divide by, so a plain overlap test is used.
    if (length <= 0) {
        tree.collideTVNoStackAlloc(tree.m_root, btDbvtVolume::FromCE(toBullet(from), toBullet(halfSize)),
                                   _tree->stack, finder);
        return _found;
    }
    btVector3 inverse;
    unsigned int signs[3];
    for (int axis = 0; axis < 3; ++axis) {
        const double part = displacement[axis] / length;
        // An axis that the path doesn't move along gets a huge finite inverse instead of infinity,
        // which times zero would be NaN.
        inverse[axis] = std::abs(part) < 1e-12 ? BT_LARGE_FLOAT : static_cast<btScalar>(1 / part);
        signs[axis] = inverse[axis] < 0;
    }
    // The tree's boxes are grown by `halfSize`, which reduces the swept box to a ray from its
    // centre.
    tree.rayTestInternal(tree.m_root, toBullet(from), toBullet(to), inverse, signs,
                         static_cast<btScalar>(length), toBullet(-halfSize), toBullet(halfSize), _tree->stack,
                         finder);
    return _found;
}

} // namespace eng
