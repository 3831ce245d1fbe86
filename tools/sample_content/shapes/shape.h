#pragma once

#include "engine/mesh.h"

#include <glm/glm.hpp>

#include <cstdint>
#include <span>
#include <vector>

/// The four primitives that every model is made of, and how to combine them. Coordinates are those of the
/// scene; the front of a triangle is its outer side.
namespace sample {

/// Columns of the palette texture that colours nearly everything. Each is dark at the bottom and bright at
/// the top, so a part that maps its own height to v is shaded.
enum class Tone {
    Slate,
    Steel,
    Cream,
    Wood,
    Gold,
    Orange,
    Red,
    Blue,
    Teal,
    Violet,
    Green,
    Leaf,
    Stone,
    Rock,
    White,
    Black
};
inline constexpr const char* kPalettePath = "mesh/prop/palette.dds";
/// Before it is lit or shaded.
eng::Color ColorOf(Tone tone);

struct Shape {
    std::vector<glm::vec3> positions, normals;
    std::vector<glm::vec2> uv; ///< v runs down from the texture's top
    std::vector<std::uint32_t> triangles;
    std::vector<eng::BoneWeight> weights; ///< empty, or one per position

    /// Adds a copy of another shape.
    Shape& Add(const Shape& other);
    Shape& Move(const glm::vec3& by);
    /// Degrees, as `eng::euler` takes them.
    Shape& Turn(const glm::vec3& degrees);
    /// Negative factors mirror.
    Shape& Scale(const glm::vec3& by);
    /// Maps everything to one column of the palette, by the height between its lowest and highest point.
    Shape& Paint(Tone tone);
    /// Applies box-projected UVs that repeat every `metres`.
    Shape& Tile(float metres);
};

/// Edges are cut by `bevel`, at most half the shortest side.
Shape Box(const glm::vec3& size, float bevel = 0.02f);
/// A profile revolved around the y axis: x is the distance from it, y the height, from the bottom up. A point
/// at x = 0 closes the end; other ends get a flat cap.
Shape Lathe(std::span<const glm::vec2> profile, int sides = 16);
Shape Cylinder(float radius, float height, int sides = 16, float bevel = 0.01f);
Shape Ellipsoid(const glm::vec3& radii, int sides = 16);
/// An outline in the x-y plane, counter-clockwise, extruded along z, with bevelled edges. The outline may be
/// concave, but may not self-intersect.
Shape Plate(std::span<const glm::vec2> outline, float thickness, float bevel = 0.01f);

/// Computes normals from the triangles; edges sharper than `creaseDegrees` stay hard.
void SmoothNormals(Shape& shape, float creaseDegrees = 50);

} // namespace sample
