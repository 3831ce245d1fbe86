#pragma once

#include "engine/space.h"
#include "tools/sample_content/shapes/decimation.h"
#include "tools/sample_content/shapes/shape.h"

#include <functional>

/// Signed distance shapes that blend smoothly into one surface, for bodies, hair and creatures.
namespace sample {

/// A surface and the part to which each of its triangles belongs.
struct SegmentedShape {
    Shape shape;
    std::vector<int> parts;
};

class SdfModel {
public:
    /// Sets the blend radius for the shapes added from here on.
    SdfModel& Blend(float metres);
    /// Shapes added from here on belong to this part; see `PartAt`.
    SdfModel& Part(int part);
    SdfModel& Part(Tone tone) { return Part(static_cast<int>(tone)); }
    /// Shapes added from here on are subtracted instead.
    SdfModel& Subtract(bool subtract = true);

    SdfModel& Ball(const glm::vec3& center, const glm::vec3& radii, const glm::vec3& turn = {});
    /// A round cone between two spheres.
    SdfModel& Limb(const glm::vec3& a, float radiusA, const glm::vec3& b, float radiusB);
    /// A chain of limbs through several points; the radius runs from the first to the last value.
    SdfModel& Strand(const std::vector<glm::vec3>& points, const std::vector<float>& radii);
    SdfModel& Block(const glm::vec3& center, const glm::vec3& half, float round, const glm::vec3& turn = {});
    SdfModel& Ring(const glm::vec3& center, float radius, float thickness, const glm::vec3& turn = {});
    /// Any signed distance, negative inside.
    SdfModel& Field(std::function<float(const glm::vec3&)> distance, const glm::vec3& low,
                    const glm::vec3& high);

    float Distance(const glm::vec3& p) const;
    glm::vec3 Normal(const glm::vec3& p) const;
    /// The part of the shape with the smallest signed distance at this point.
    int PartAt(const glm::vec3& p) const;
    /// The distance to this part minus the distance to the other parts: negative inside the part.
    float PartDistance(int part, const glm::vec3& p) const;
    /// Meshes the surface with quads of about `cell` in size, with vertices on the surface and exact normals.
    /// Where the model is symmetric, vertices lie on the plane x = 0.
    Shape Triangulate(float cell) const;
    /// The same, cut along the lines where parts meet, so that each triangle belongs to one part, and with
    /// larger triangles where the surface is flat, staying within `limits` of it.
    SegmentedShape TriangulateParts(float cell, const DecimationLimits& limits = {}) const;

private:
    struct Primitive {
        std::function<float(const glm::vec3&)> distance;
        float blendRadius;
        int part;
        bool subtract;
        glm::vec3 middle; ///< of the bounding sphere
        float reach;
        /// A fast lower bound of the distance.
        float LowerBound(const glm::vec3& p) const;
        /// Combines the distance of all earlier shapes with its own.
        float Combine(float distance, const glm::vec3& p) const;
    };
    class Mesher;
    /// Moves vertices slightly out of the surface where its triangles lie inside, and vice versa.
    void CenterOnSurface(Shape& surface) const;
    static constexpr float kFar = 1e3f;

    template <class Distance> static glm::vec3 Gradient(const glm::vec3& p, const Distance& distance) {
        // Four samples at the corners of a tetrahedron.
        constexpr float e = 0.0012f;
        constexpr glm::vec3 kCorners[] = {{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}};
        glm::vec3 sum(0);
        for (const glm::vec3& corner : kCorners) sum += corner * distance(p + corner * e);
        return eng::normalizeSafe(sum);
    }
    std::vector<Primitive> _primitives;
    glm::vec3 _low{1e9f}, _high{-1e9f};
    float _blendRadius = 0.02f;
    int _part = 0;
    bool _subtract = false;
};

/// A model whose parts are `Tone`s, painted with the palette: every part is lit by its own height.
Shape PaintedSurface(const SdfModel& sdf, float cell);

/// Cuts all triangles that the zero line of a function crosses.
void CutAlong(Shape& shape, const std::function<float(const glm::vec3&)>& side);

/// Assigns UVs to a shape part by part. Vertices are duplicated where parts meet and along each part's UV
/// seam (where u jumps from 1 to 0). `areaOf` then gives each part its own region of an atlas.
Shape Mapped(const SegmentedShape& surface,
             const std::function<glm::vec2(int part, const glm::vec3& point)>& positionOf,
             const std::function<glm::vec2(int part, const glm::vec2& uv)>& areaOf = {});

} // namespace sample
