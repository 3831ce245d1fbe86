/*
 * Finds where a ray or a moving capsule first meets a box, a triangle or a standing capsule. A
 * sweep shrinks the mover to its centre and grows the target by the mover's shape, into flat faces
 * and round edges. It measures the gap at the start to settle an overlap, takes the smallest
 * distance over those pieces, then measures the gap there for the contact point. Inside, a miss is
 * HUGE_VAL, which becomes an empty result when compared with the length. No state is shared;
 * sweeps need unit directions, since their equations omit the direction's length.
 */
#include "engine/physics/shapes.h"

#include <algorithm>
#include <cmath>

namespace eng::shapes {

namespace {

// Against a squared length this means a length of 1e-6; elsewhere it is a relative factor or a
// bare limit for a dot product.
constexpr double kNothing = 1e-12;

// A zero vector stays zero instead of becoming NaN; callers rely on that to have degenerate shapes
// fail their later tests.
Vec unit(const Vec& v) {
    const double length = glm::length(v);
    return length > 0 ? v / length : Vec(0);
}

/// The closest points on two segments a + s·u and b + t·v, with s and t in 0..1.
Gap between(const Vec& a, const Vec& u, const Vec& b, const Vec& v) {
    const Vec away = a - b;
    const double uu = glm::dot(u, u), vv = glm::dot(v, v), uv = glm::dot(u, v);
    const double ua = glm::dot(u, away), va = glm::dot(v, away);
    double s = 0, t = 0;
    // The first segment is a point, as for a ray or a sphere: project it onto the other segment,
    // unless that is a point too.
    if (uu <= kNothing) {
        t = vv > kNothing ? std::clamp(va / vv, 0.0, 1.0) : 0;
    } else if (vv <= kNothing) {
        s = std::clamp(-ua / uu, 0.0, 1.0);
    } else {
        // This is uu * vv times the squared sine of the angle between the segments. For parallel
        // ones s stays 0, and t is derived from that.
        const double area = uu * vv - uv * uv;
        if (area > kNothing * uu * vv) s = std::clamp((uv * va - ua * vv) / area, 0.0, 1.0);
        t = (uv * s + va) / vv;
        // Clamping t moves the point on the other segment, so s has to be found again for it. With
        // a = (0,0,0), u = (4,0,0), b = (1,1,0) and v = (1,1,0), s is 0 and t is -1; t becomes 0
        // and s becomes 4 / 16 = 0.25, which gives (1,0,0) at distance 1.
        if (t < 0 || t > 1) {
            t = std::clamp(t, 0.0, 1.0);
            s = std::clamp((uv * t - ua) / uu, 0.0, 1.0);
        }
    }
    const Vec onAxis = a + u * s, onOther = b + v * t;
    return {glm::length(onAxis - onOther), onAxis, onOther};
}

// Sorts p by the region it projects into: corners first, then edges, then the face. The dot
// products are p seen from each corner along ab and ac, and va, vb and vc are the unscaled weights
// of the corners.
Vec nearestOn(const Triangle& t, const Vec& p) {
    const Vec ab = t.b - t.a, ac = t.c - t.a, ap = p - t.a;
    const double d1 = glm::dot(ab, ap), d2 = glm::dot(ac, ap);
    if (d1 <= 0 && d2 <= 0) return t.a;
    const Vec bp = p - t.b;
    const double d3 = glm::dot(ab, bp), d4 = glm::dot(ac, bp);
    if (d3 >= 0 && d4 <= d3) return t.b;
    const double vc = d1 * d4 - d3 * d2;
    // A weight of c that isn't positive puts p beyond ab. For a = (0,0,0), b = (4,0,0), c =
    // (0,4,0) and p = (1,-2,0), d1 is 4 and d3 is -12, so the result is a quarter along ab:
    // (1,0,0).
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return t.a + ab * (d1 / (d1 - d3));
    const Vec cp = p - t.c;
    const double d5 = glm::dot(ab, cp), d6 = glm::dot(ac, cp);
    if (d6 >= 0 && d5 <= d6) return t.c;
    const double vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return t.a + ac * (d2 / (d2 - d6));
    const double va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0)
        return t.b + (t.c - t.b) * ((d4 - d3) / ((d4 - d3) + (d5 - d6)));
    const double all = va + vb + vc;
    return t.a + ab * (vb / all) + ac * (vc / all);
}

/// Whether p, a point of the triangle's plane, lies in it.
bool inside(const Triangle& t, const Vec& p) {
    // The normal comes from the same winding as the edges, so either winding works, and points on
    // an edge count. A zero normal would accept any point; both callers get here only with one
    // that isn't zero.
    const Vec normal = t.normal();
    return glm::dot(glm::cross(t.b - t.a, p - t.a), normal) >= 0 &&
           glm::dot(glm::cross(t.c - t.b, p - t.b), normal) >= 0 &&
           glm::dot(glm::cross(t.a - t.c, p - t.c), normal) >= 0;
}

/// When a point that starts outside first comes within the radius of the line a..b.
double hitCapsule(const Vec& from, const Vec& direction, const Vec& a, const Vec& b, double radius) {
    constexpr double never = HUGE_VAL;
    const auto hitSphere = [&](const Vec& center) {
        const Vec away = from - center;
        // With a unit direction the distance d solves d² + 2·along·d + rest = 0. The smaller root
        // is the entry; a negative one lies behind the start.
        const double along = glm::dot(direction, away), rest = glm::dot(away, away) - radius * radius;
        const double root = along * along - rest;
        if (root < 0) return never;
        const double distance = -along - std::sqrt(root);
        return distance >= 0 ? distance : never;
    };
    const Vec axis = b - a, away = from - a;
    const double axisSquare = glm::dot(axis, axis);
    if (axisSquare <= kNothing) return hitSphere(a);
    const double axisDotDirection = glm::dot(axis, direction), axisDotOffset = glm::dot(axis, away);
    const double k2 = axisSquare - axisDotDirection * axisDotDirection;
    // Moving parallel to the axis from outside, the point can only enter through a round end.
    if (k2 <= kNothing * axisSquare) return std::min(hitSphere(a), hitSphere(b));
    const double k1 = axisSquare * glm::dot(away, direction) - axisDotOffset * axisDotDirection;
    const double k0 =
        axisSquare * glm::dot(away, away) - axisDotOffset * axisDotOffset - radius * radius * axisSquare;
    // The quadratic of the endless cylinder, multiplied by axisSquare to avoid divisions. Both end
    // spheres lie within that cylinder, so missing it misses the capsule.
    const double root = k1 * k1 - k2 * k0;
    if (root < 0) return never;
    const double distance = (-k1 - std::sqrt(root)) / k2;
    // The position along the axis, scaled to run from 0 at a to axisSquare at b; outside that
    // range an end sphere decides. For a = (0,0,0), b = (0,2,0), radius 1 and a start at (-5,1,0)
    // going along +x, the distance is (20 - 4) / 4 = 4 and the height 2 of 4, so the side is hit.
    const double height = axisDotOffset + distance * axisDotDirection;
    if (height <= 0) return hitSphere(a);
    if (height >= axisSquare) return hitSphere(b);
    return distance >= 0 ? distance : never;
}

/// When a point hits the parallelogram corner + s·u + t·v from the side of `normal`.
double hitFace(const Vec& from, const Vec& direction, const Vec& corner, const Vec& u, const Vec& v,
               const Vec& normal) {
    const double facing = glm::dot(direction, normal);
    // Also ends the case of a zero normal, which unit() gives for parallel sides, before the
    // division by area.
    if (facing >= -kNothing) return HUGE_VAL;
    const double distance = glm::dot(corner - from, normal) / facing;
    if (distance < 0) return HUGE_VAL;
    const Vec p = from + direction * distance - corner;
    const Vec across = glm::cross(u, v);
    const double area = glm::dot(across, across);
    // Solves p = s·u + t·v with cross products, since u and v needn't be perpendicular.
    const double s = glm::dot(glm::cross(p, v), across) / area;
    const double t = glm::dot(glm::cross(u, p), across) / area;
    return s >= 0 && s <= 1 && t >= 0 && t <= 1 ? distance : HUGE_VAL;
}

/// A capsule hits a triangle when its centre hits the triangle extruded along the capsule's axis and inflated
/// by its radius. `normal` is the unit normal of the side where the centre is.
double sweepTriangle(const Capsule& moving, const Vec& direction, double length, const Triangle& triangle,
                     const Vec& normal) {
    const double lean = glm::dot(moving.half, normal);
    // The height of the centre above the plane at which the capsule touches it. An upright capsule
    // with half 0.5 and radius 0.3 over a floor has a reach of 0.8; falling straight down from
    // height 2, it touches after 1.2.
    const double reach = std::abs(lean) + moving.radius;
    const double height = glm::dot(moving.center - triangle.a, normal);
    const double sinking = -glm::dot(direction, normal);
    if (height > reach) {
        if (sinking <= 0) return HUGE_VAL;
        const double distance = (height - reach) / sinking;
        if (distance > length) return HUGE_VAL;
        // No part of the inflated shape is in front of its face, so a hit there is the earliest.
        const Vec lift = normal * moving.radius + (lean < 0 ? -moving.half : moving.half);
        // Taking off the lift leads from the centre to the capsule's lowest point, which is in the
        // plane by then. If that point is outside the triangle, an edge may still be hit, so the
        // search goes on.
        if (inside(triangle, moving.center + direction * distance - lift)) return distance;
    } else if (height < -reach && sinking >= 0) {
        return HUGE_VAL;
    }

    const std::array<Vec, 3> corners{triangle.a, triangle.b, triangle.c};
    const bool isSphere = glm::dot(moving.half, moving.half) <= kNothing;
    double first = HUGE_VAL;
    for (int i = 0; i < 3; ++i) {
        const Vec &p = corners[i], &q = corners[(i + 1) % 3];
        if (isSphere) {
            first = std::min(first, hitCapsule(moving.center, direction, p, q, moving.radius));
            continue;
        }
        // An edge swept along the axis gives a parallelogram. Its rims are the edge at both ends
        // of the axis and the paths of p and q; the path of q is added in the next round, as that
        // edge's p.
        const Vec axis = moving.half * 2.0, low = p - moving.half, edge = q - p;
        for (const Vec& end : {-moving.half, moving.half})
            first = std::min(first, hitCapsule(moving.center, direction, p + end, q + end, moving.radius));
        first = std::min(first, hitCapsule(moving.center, direction, low, low + axis, moving.radius));
        // Both sides of this face are inside the inflated shape, so the one facing the motion is sufficient.
        Vec side = unit(glm::cross(edge, axis));
        if (glm::dot(side, direction) > 0) side = -side;
        first =
            std::min(first, hitFace(moving.center, direction, low + side * moving.radius, edge, axis, side));
    }
    return first;
}

Capsule moved(const Capsule& capsule, const Vec& offset) {
    return {capsule.center + offset, capsule.half, capsule.radius};
}

} // namespace

std::optional<Box> Box::make(const Vec& center, std::array<Vec, 3> half) {
    constexpr double thin = 1e-5;
    int flat = -1;
    for (int i = 0; i < 3; ++i) {
        if (glm::length(half[i]) >= thin) continue;
        if (flat >= 0) return {};
        flat = i;
    }
    // The cyclic order keeps the volume positive. If the other two are parallel, unit() gives zero
    // and the volume test below rejects the box.
    if (flat >= 0) half[flat] = unit(glm::cross(half[(flat + 1) % 3], half[(flat + 2) % 3])) * thin;
    const double volume = glm::dot(half[0], glm::cross(half[1], half[2]));
    // Written as a negation so that NaN is rejected too. A mirrored box has a negative volume and
    // is valid.
    if (!(std::abs(volume) > 1e-16)) return {};
    Box box{center, half, {}};
    // Dividing by the signed volume makes dot(inverse[i], offset) run from -1 to 1 between
    // opposite faces, even for a skewed or mirrored box. A half of length 2 along x gives (0.5, 0,
    // 0), so a point 1 from the centre is at 0.5.
    for (int i = 0; i < 3; ++i) box.inverse[i] = glm::cross(half[(i + 1) % 3], half[(i + 2) % 3]) / volume;
    return box;
}

// Strict, so a point on a face is not held.
bool Box::holds(const Vec& point) const {
    return std::all_of(inverse.begin(), inverse.end(),
                       [&](const Vec& offset) { return std::abs(glm::dot(offset, point - center)) < 1; });
}

std::array<Triangle, 12> Box::triangles() const {
    std::array<Triangle, 12> all;
    int next = 0;
    for (int axis = 0; axis < 3; ++axis) {
        for (const double sign : {-1.0, 1.0}) {
            const Vec middle = center + half[axis] * sign;
            const Vec &u = half[(axis + 1) % 3], &v = half[(axis + 2) % 3];
            Triangle one{middle - u - v, middle + u - v, middle + u + v};
            Triangle two{middle - u - v, middle + u + v, middle - u + v};
            // Both triangles share the diagonal and the winding, so one test serves for both. The
            // normal is 4 times cross(u, v), which points inward on one of two opposite faces.
            if (glm::dot(one.normal(), half[axis]) * sign < 0) {
                std::swap(one.b, one.c);
                std::swap(two.b, two.c);
            }
            all[next++] = one;
            all[next++] = two;
        }
    }
    return all;
}

std::optional<double> crossFront(const Vec& from, const Vec& along, const Triangle& triangle) {
    const Vec ab = triangle.b - triangle.a, ac = triangle.c - triangle.a;
    const Vec across = glm::cross(along, ac);
    const double facing = -glm::dot(ab, across); // of the direction against the normal
    // Rejects the back, a parallel segment, a triangle without area and NaN alike.
    if (!(facing < 0)) return {};
    // A ray along a shared edge has to hit at least one of its triangles: better both than none.
    constexpr double slack = 1e-9;
    const Vec away = from - triangle.a;
    const double u = -glm::dot(away, across) / facing;
    if (u < -slack || u > 1 + slack) return {};
    const Vec turned = glm::cross(away, ab);
    const double v = -glm::dot(along, turned) / facing;
    if (v < -slack || u + v > 1 + slack) return {};
    // u and v are the weights of b and c, while this is a fraction of `along`, which needn't be a
    // unit vector. From (0.25,0.25,1) along (0,0,-2) to the triangle (0,0,0), (1,0,0), (0,1,0),
    // facing is -2, u and v are 0.25 and the result is 0.5.
    const double distance = -glm::dot(ac, turned) / facing;
    if (distance < 0 || distance > 1) return {};
    return distance;
}

std::optional<Contact> cast(const Vec& from, const Vec& direction, double length, const Box& box) {
    const Vec away = from - box.center;
    // The ray is inside the box while it is between all three pairs of faces: from the latest
    // entry to the earliest exit. Starting at x = -5 towards a box from -1 to 1, it enters at 4
    // and leaves at 6.
    double enter = -HUGE_VAL, leave = HUGE_VAL;
    Vec normal(0);
    for (int i = 0; i < 3; ++i) {
        const double local = glm::dot(box.inverse[i], away), speed = glm::dot(box.inverse[i], direction);
        if (std::abs(speed) <= kNothing) {
            if (std::abs(local) > 1) return {};
            continue;
        }
        const double side = speed > 0 ? -1 : 1;
        const double first = (side - local) / speed, last = (-side - local) / speed;
        if (first > enter) {
            enter = first;
            // The inverse vector is perpendicular to the face; in a skewed box the half vector
            // isn't.
            normal = box.inverse[i] * side;
        }
        leave = std::min(leave, last);
    }
    // A negative entry means that the ray starts inside or the box is behind it.
    if (enter < 0 || enter > leave || enter > length) return {};
    return Contact{enter, from + direction * enter, unit(normal)};
}

std::optional<Contact> cast(const Vec& from, const Vec& direction, double length, const Capsule& capsule) {
    const Capsule point{from, Vec(0), 0};
    // The sweep would report a start inside as a contact at distance 0 if the ray goes further in,
    // but a ray cast has no hit then.
    if (gap(point, capsule).distance <= capsule.radius) return {};
    return sweep(point, direction, length, capsule);
}

std::optional<Contact> sweepFront(const Capsule& moving, const Vec& direction, double length,
                                  const Triangle& triangle) {
    const Vec normal = unit(triangle.normal());
    // A surface parallel to the motion only grazes; rounding must not make it a hit.
    if (glm::dot(normal, direction) > -1e-5) return {};
    // The whole capsule is behind the plane and, after the test above, moving further away from
    // it. One that is only partly behind can still hit.
    if (glm::dot(moving.center - triangle.a, normal) <
        -std::abs(glm::dot(moving.half, normal)) - moving.radius)
        return {};
    const Gap start = gap(moving, triangle);
    if (start.distance <= moving.radius) return Contact{0, start.onOther, normal};
    const double distance = sweepTriangle(moving, direction, length, triangle, normal);
    if (distance > length) return {};
    // The point may be on an edge, but the normal remains that of the face.
    return Contact{distance, gap(moved(moving, direction * distance), triangle).onOther, normal};
}

std::optional<Contact> sweepSolid(const Capsule& moving, const Vec& direction, double length,
                                  const Triangle& triangle) {
    Vec normal = unit(triangle.normal());
    // sweepTriangle needs the normal of the side where the centre is.
    if (glm::dot(moving.center - triangle.a, normal) < 0) normal = -normal;
    const auto awayFrom = [&](const Gap& gap) {
        // Where the axis touches or pierces the triangle, the gap has no usable direction, so the
        // side's normal stands in.
        return gap.distance > 1e-9 ? (gap.onAxis - gap.onOther) / gap.distance : normal;
    };
    const Gap start = gap(moving, triangle);
    if (start.distance <= moving.radius) {
        const Vec away = awayFrom(start);
        // Sliding along the surface or moving out of it stays possible: on a floor, `away` points
        // up and a level motion gives 0.
        if (glm::dot(away, direction) > -1e-5) return {};
        return Contact{0, start.onOther, away};
    }
    const double distance = sweepTriangle(moving, direction, length, triangle, normal);
    if (distance > length) return {};
    const Gap then = gap(moved(moving, direction * distance), triangle);
    return Contact{distance, then.onOther, awayFrom(then)};
}

std::optional<Contact> sweep(const Capsule& moving, const Vec& direction, double length,
                             const Capsule& standing) {
    const double reach = moving.radius + standing.radius;
    const auto contact = [&](double distance, const Gap& gap) {
        const Vec normal = unit(gap.onAxis - gap.onOther);
        // The gap ends on the standing capsule's axis; its radius along the normal leads to the
        // surface.
        return Contact{distance, gap.onOther + normal * standing.radius, normal};
    };
    const Gap start = gap(moving, standing);
    if (start.distance <= reach) {
        Contact now = contact(0, start);
        // Axes that meet give a zero normal, so they count as no hit as well.
        if (glm::dot(now.normal, direction) >= 0) return {};
        return now;
    }
    // The centre hits the parallelogram of both axes, inflated by both radii.
    const Vec u = moving.half * 2.0, v = standing.half * 2.0;
    const Vec corner = standing.center - moving.half - standing.half;
    double first = HUGE_VAL;
    const auto edge = [&](const Vec& a, const Vec& b) {
        first = std::min(first, hitCapsule(moving.center, direction, a, b, reach));
    };
    // For a sphere or a ray, u is zero and the parallelogram shrinks to this one line.
    edge(corner, corner + v);
    if (glm::dot(u, u) > kNothing) {
        edge(corner + u, corner + u + v);
        edge(corner, corner + u);
        edge(corner + v, corner + u + v);
        const Vec across = glm::cross(u, v);
        // With parallel axes there is no face, and the edges cover the whole shape.
        if (glm::dot(across, across) > kNothing) {
            Vec normal = unit(across);
            if (glm::dot(normal, direction) > 0) normal = -normal;
            first = std::min(first, hitFace(moving.center, direction, corner + normal * reach, u, v, normal));
        }
    }
    if (first > length) return {};
    return contact(first, gap(moved(moving, direction * first), standing));
}

Gap gap(const Capsule& capsule, const Triangle& triangle) {
    const Vec from = capsule.from(), axis = capsule.half * 2.0;
    const auto toPoint = [&](const Vec& p) {
        const Vec near = nearestOn(triangle, p);
        return Gap{glm::length(p - near), p, near};
    };
    // The closest point of the axis is one of its ends, a crossing of the face, or a point nearest
    // to an edge, so these candidates are enough. A sphere needs just this one.
    Gap nearest = toPoint(from);
    if (glm::dot(axis, axis) <= kNothing) return nearest;
    const auto consider = [&](const Gap& other) {
        if (other.distance < nearest.distance) nearest = other;
    };
    consider(toPoint(capsule.to()));
    const Vec normal = triangle.normal();
    const double sinking = glm::dot(axis, normal);
    if (std::abs(sinking) > kNothing) {
        const double distance = glm::dot(triangle.a - from, normal) / sinking;
        const Vec through = from + axis * distance;
        // A crossing can't be beaten, and both points coincide, so callers can't take a direction
        // from them.
        if (distance >= 0 && distance <= 1 && inside(triangle, through)) return {0, through, through};
    }
    consider(between(from, axis, triangle.a, triangle.b - triangle.a));
    consider(between(from, axis, triangle.b, triangle.c - triangle.b));
    consider(between(from, axis, triangle.c, triangle.a - triangle.c));
    return nearest;
}

// Measured between the axes: the radii aren't subtracted, so callers compare the distance with
// their sum.
Gap gap(const Capsule& capsule, const Capsule& other) {
    return between(capsule.from(), capsule.half * 2.0, other.from(), other.half * 2.0);
}

} // namespace eng::shapes
