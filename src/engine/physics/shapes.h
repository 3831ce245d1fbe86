#pragma once

#include <glm/glm.hpp>

#include <array>
#include <optional>

/// Analytic first-hit tests of rays and swept capsules against triangles, boxes and capsules. World space, in
/// doubles, since a ray of 100 m that grazes a sphere of 16 cm loses too many digits otherwise. Directions
/// are unit vectors.
namespace eng::shapes {

using Vec = glm::dvec3;

/// Its front is the side that `normal` points to.
struct Triangle {
    Vec a, b, c;
    Vec normal() const { return glm::cross(b - a, c - a); }
};

/// A sphere where `half` is zero; the centres of the ends are center ± half.
struct Capsule {
    Vec center{0}, half{0};
    double radius = 0;
    Vec from() const { return center - half; }
    Vec to() const { return center + half; }
};

/// Any box, possibly skewed: the centre and the vectors from it to three faces.
struct Box {
    Vec center{0};
    std::array<Vec, 3> half{};
    std::array<Vec, 3> inverse{}; ///< dot(inverse[i], half[i]) is 1, 0 with the others

    /// Empty for a box without any extent in two directions; a flat one becomes a thin plate.
    static std::optional<Box> make(const Vec& center, std::array<Vec, 3> half);
    bool holds(const Vec& point) const;
    /// All faces, facing outward.
    std::array<Triangle, 12> triangles() const;
};

struct Contact {
    double distance = 0; ///< distance travelled until the contact
    Vec point{0};        ///< on the surface that was hit
    Vec normal{0};
};

/// Where the segment from..to crosses a triangle's front face, as a fraction of the segment.
std::optional<double> crossFront(const Vec& from, const Vec& along, const Triangle& triangle);

// Ray casts; no hit if the ray starts inside.
std::optional<Contact> cast(const Vec& from, const Vec& direction, double length, const Box& box);
std::optional<Contact> cast(const Vec& from, const Vec& direction, double length, const Capsule& capsule);

// Capsule sweeps. An initial overlap gives distance 0. Hits the front face only, and only while it faces the
// motion; the normal is the triangle's.
std::optional<Contact> sweepFront(const Capsule& moving, const Vec& direction, double length,
                                  const Triangle& triangle);
/// Hits both sides and edges; the normal points from the contact point to the capsule. An initial overlap
/// counts only for motion further in.
std::optional<Contact> sweepSolid(const Capsule& moving, const Vec& direction, double length,
                                  const Triangle& triangle);
std::optional<Contact> sweep(const Capsule& moving, const Vec& direction, double length,
                             const Capsule& standing);

/// The closest points between an axis and another shape.
struct Gap {
    double distance = 0;
    Vec onAxis{0}, onOther{0};
};
Gap gap(const Capsule& capsule, const Triangle& triangle);
Gap gap(const Capsule& capsule, const Capsule& other);

} // namespace eng::shapes
