/*
 * Finds the distance at which a ray enters a sphere or a capsule, within a stretch from `minT` to
 * `maxT`. Both tests take the ray's point nearest to the shape's middle and step back by half a
 * chord, which measures true only along a unit direction; `Normalized` supplies one. For the
 * capsule, `ClosestPoints` finds that nearest point first.
 */
#include "battle/arena/body_ray.h"

#include "engine/geometry.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

constexpr float kEpsilon = 0.000001f;

struct Segment {
    glm::vec3 Start, Span;
};
/// How far along each segment their closest points lie, 0 to 1.
struct ClosestFractions {
    float First = 0, Second = 0;
};

ClosestFractions ClosestPoints(const Segment& first, const Segment& second) {
    const glm::vec3 offset = first.Start - second.Start;
    const float firstSquared = eng::lengthSquared(first.Span),
                secondSquared = eng::lengthSquared(second.Span);
    const float offsetOnFirst = glm::dot(first.Span, offset), offsetOnSecond = glm::dot(second.Span, offset);
    // A span this short has no usable direction and its square can't be divided by, so the segment
    // counts as its start point.
    if (firstSquared <= kEpsilon) {
        return {0, secondSquared <= kEpsilon ? 0 : eng::clamp01(offsetOnSecond / secondSquared)};
    }
    if (secondSquared <= kEpsilon) return {eng::clamp01(-offsetOnFirst / firstSquared), 0};

    const float spans = glm::dot(first.Span, second.Span);
    const float skew = firstSquared * secondSquared - spans * spans;
    // Nearly parallel segments have no single closest pair, so the first one's start is taken and
    // the second point follows from it.
    const float onFirst =
        skew > kEpsilon ? eng::clamp01((spans * offsetOnSecond - offsetOnFirst * secondSquared) / skew) : 0;
    const float onSecond = (spans * onFirst + offsetOnSecond) / secondSquared;
    if (onSecond >= 0 && onSecond <= 1) return {onFirst, onSecond};
    // The second point fell off its segment. It is pulled back to the end, and the first is found
    // anew for that end.
    const float end = eng::clamp01(onSecond);
    return {eng::clamp01((spans * end - offsetOnFirst) / firstSquared), end};
}

} // namespace

BodyRay BodyRay::Normalized() const {
    BodyRay unit = *this;
    unit.Ray.direction =
        eng::lengthSquared(Ray.direction) <= kEpsilon ? eng::kForward : glm::normalize(Ray.direction);
    return unit;
}

std::optional<float> TryRaySphereEntry(const eng::Ray& ray, float minT, float maxT, const glm::vec3& center,
                                       float radius) {
    const glm::vec3 toCenter = center - ray.origin;
    const float closest = glm::dot(ray.direction, toCenter);
    const float halfChordSquared = radius * radius - eng::lengthSquared(toCenter - ray.direction * closest);
    if (halfChordSquared < 0) return std::nullopt;
    const float halfChord = std::sqrt(halfChordSquared);
    if (closest + halfChord < minT || closest - halfChord > maxT) return std::nullopt;
    // A center 10 ahead with radius 1 is entered at 9. With `minT` 9.5 the ray starts inside and
    // gets 9.5.
    return std::max(closest - halfChord, minT);
}

std::optional<float> TryRayCapsuleEntry(const eng::Ray& ray, float minT, float maxT, const Capsule& capsule) {
    if (maxT < minT) return std::nullopt;
    const Segment path{ray.at(minT), ray.direction * std::max(maxT - minT, 0.0001f)};
    const Segment axis{capsule.A, capsule.B - capsule.A};
    const ClosestFractions at = ClosestPoints(path, axis);
    const float gapSquared =
        eng::distanceSquared(path.Start + path.Span * at.First, axis.Start + axis.Span * at.Second);
    // Radius 0.5 and gap 0.3 give a half chord of 0.4, so a closest point at 10 means an entry at
    // 9.6.
    const float halfChordSquared = capsule.Radius * capsule.Radius - gapSquared;
    if (halfChordSquared < 0) return std::nullopt;
    return std::clamp(minT + (maxT - minT) * at.First - std::sqrt(halfChordSquared), minT, maxT);
}

} // namespace lumivex
