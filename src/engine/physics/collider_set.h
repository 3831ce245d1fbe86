#pragma once

#include "engine/physics.h"
#include "engine/physics/triangle_tree.h"

#include <memory>
#include <span>
#include <variant>

/// A spatial index of all enabled colliders.
namespace eng {

struct MeshTransform {
    const TriangleTree* tree = nullptr;
    glm::dmat4 toWorld{1}, toMesh{1};
    bool mirrored = false;

    shapes::Triangle inWorld(const TriangleTree::Triangle& triangle) const;
    shapes::Vec normalInWorld(const TriangleTree::Triangle& triangle) const;
};
/// Spheres, capsules and characters are all capsules. Empty if it can't be hit: degenerate, or with a
/// non-finite transform.
using PlacedShape = std::variant<std::monostate, MeshTransform, shapes::Box, shapes::Capsule>;

PlacedShape placedShape(const Collider& collider);
shapes::Capsule placedCapsule(const CharacterController& character);
Bounds boundsOf(const shapes::Capsule& capsule);

struct detail::PlacedCollider {
    Collider* collider = nullptr;
    void* leaf = nullptr;
    std::size_t index = 0;
    bool stale = true;
    PlacedShape shape;
};

class ColliderSet {
public:
    using Placed = detail::PlacedCollider;

    static ColliderSet& all();

    Placed* add(Collider& collider);
    void remove(Placed* placed);
    /// Only marks it dirty; the next query reads its current position.
    void moved(Placed* placed);

    /// The colliders that a swept box may hit, at their current positions. Valid until the next call.
    std::span<Placed* const> along(const shapes::Vec& from, const shapes::Vec& to,
                                   const shapes::Vec& halfSize, const QueryFilter& filter);

private:
    ColliderSet();
    ~ColliderSet();
    void refresh();

    struct Tree;
    std::unique_ptr<Tree> _tree;
    std::vector<std::unique_ptr<Placed>> _placed;
    std::vector<Placed*> _stale, _found;
    int _endedTrees = 0;
};

} // namespace eng
