#pragma once

#include "engine/mesh.h"
#include "engine/physics/shapes.h"

#include <memory>
#include <vector>

/// Finds the triangles of a mesh that are near a query. Everything is in the mesh's own space, so all
/// colliders of a mesh share one tree.
namespace eng {

class TriangleTree {
public:
    struct Triangle {
        glm::vec3 a, b, c;
        shapes::Triangle exact() const { return {shapes::Vec(a), shapes::Vec(b), shapes::Vec(c)}; }
    };
    struct Crossing {
        double distance; ///< fraction of the line
        const Triangle* triangle;
    };

    /// Built on the first call and cached with the mesh. Throws std::runtime_error for a mesh without usable
    /// triangles.
    static const TriangleTree& of(const Mesh& mesh);
    /// Counts the trees destroyed because their mesh changed or was destroyed.
    static int ended();

    ~TriangleTree();
    TriangleTree(const TriangleTree&) = delete;
    TriangleTree& operator=(const TriangleTree&) = delete;

    /// Adds the front faces that the line crosses. One shared edge may add both its triangles. Crossings may
    /// be left out behind `end`, and where they are more than `depth` behind the nearest; both are fractions.
    void cross(const shapes::Vec& from, const shapes::Vec& to, double end, double depth,
               std::vector<Crossing>& found) const;
    /// Adds the triangles near the path of a swept box with those half extents.
    void along(const shapes::Vec& from, const shapes::Vec& to, const shapes::Vec& halfSize,
               std::vector<const Triangle*>& found) const;

private:
    explicit TriangleTree(std::vector<Triangle> triangles);
    struct Tree;
    std::unique_ptr<Tree> _tree;
    std::vector<Triangle> _triangles;
    shapes::Vec _margin{0}; ///< widens every query, so that rounding loses no triangle at its edge
};

} // namespace eng
