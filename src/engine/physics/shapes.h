#pragma once

#include <glm/glm.hpp>

#include <array>
#include <optional>

/// Exact formulas: where rays and moving capsules first meet triangles, boxes and capsules. World space, in
/// doubles, since a ray of 100 m that grazes a sphere of 16 cm loses too many digits otherwise. Directions
/// have length 1.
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

/// Any box, also a slanted one: the centre and the ways from there to three faces.
struct Box {
    Vec center{0};
    std::array<Vec, 3> half{};
    std::array<Vec, 3> inverse{}; ///< dot(inverse[i], half[i]) is 1, 0 with the others

    /// None for a box without any extent in two directions; a flat one becomes a thin plate.
    static std::optional<Box> make(const Vec& center, std::array<Vec, 3> half);
    bool holds(const Vec& point) const;
    /// All faces, fronts outside.
    std::array<Triangle, 12> triangles() const;
};

struct Contact {
    double way = 0; ///< travelled until then
    Vec point{0};   ///< on the surface that was hit
    Vec normal{0};
};

/// The place on a triangle's front that the line from..to crosses, as a fraction of the line.
std::optional<double> crossFront(const Vec& from, const Vec& along, const Triangle& triangle);

// Rays; none when the start lies inside.
std::optional<Contact> cast(const Vec& from, const Vec& direction, double length, const Box& box);
std::optional<Contact> cast(const Vec& from, const Vec& direction, double length, const Capsule& capsule);

// Moving capsules. A start in contact gives way 0.
/// Meets the front only, and only while it faces the motion; the normal is the triangle's.
std::optional<Contact> sweepFront(const Capsule& moving, const Vec& direction, double length,
                                  const Triangle& triangle);
/// Meets both sides and edges; the normal points from the place of contact to the capsule. A start in contact
/// counts only for motion further in.
std::optional<Contact> sweepSolid(const Capsule& moving, const Vec& direction, double length,
                                  const Triangle& triangle);
std::optional<Contact> sweep(const Capsule& moving, const Vec& direction, double length,
                             const Capsule& standing);

/// The nearest places of an axis and something else.
struct Gap {
    double distance = 0;
    Vec onAxis{0}, onOther{0};
};
Gap gap(const Capsule& capsule, const Triangle& triangle);
Gap gap(const Capsule& capsule, const Capsule& other);

} // namespace eng::shapes
