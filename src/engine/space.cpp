/*
 * Supplies the maths behind the declarations in the header: colours, bounds, rotations, matrices,
 * angles and rounding. It keeps no state of its own; the spring functions write their speed back
 * into the caller's `velocity`. Vector directions go through `normalizeSafe`, which yields zero
 * where there is none, so rotation builders test for zero and fall back to the identity. Angle
 * arithmetic rests on `repeat` and `deltaAngle`, which bring differences onto the shortest way
 * round. Angles enter and leave in degrees, while the trigonometry runs in radians, often in
 * double, before being narrowed to float.
 */
#include "engine/space.h"

#include <glm/gtc/matrix_inverse.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace eng {

namespace {

// Multiplying by this turns degrees into radians, dividing turns radians into degrees. It is a
// double, so expressions using it are promoted.
constexpr double kToRadians = 0.017453292519943295;
constexpr float kMinLength = 1e-5f; // below this a vector has no direction

// Clamping first keeps the result within 0 to 255, which `hexColor` relies on for its digit
// lookup. A part of 0.5 gives 127.5 and so 128, the even neighbour.
int byteOf(float part) { return roundEven(clamp01(part) * 255.0f); }

// Both comparisons are false for a NaN length, so NaN, infinite and tiny vectors all come out as
// zero. Callers compare the result with zero to detect this.
template <class V> V normalized(const V& v) {
    const float length = glm::length(v);
    if (length > kMinLength && length < std::numeric_limits<float>::infinity()) return v / length;
    return V(0);
}

// The axes become the matrix columns. They must be perpendicular unit vectors with right × up =
// forward, because the quaternion conversion expects a pure rotation.
glm::quat fromAxes(const glm::vec3& right, const glm::vec3& up, const glm::vec3& forward) {
    return glm::normalize(glm::quat_cast(glm::mat3(right, up, forward)));
}

/// The pseudo-inverse, which ignores the directions that a matrix collapses. `m` is symmetric positive
/// semi-definite: A^T A of the matrix in question.
glm::dmat3 flatInverse(glm::dmat3 m) {
    // Jacobi's method: each pass rotates away the largest off-diagonal entry, until `m` is
    // diagonal. `axes` collects the rotations, so its columns end up as the eigenvectors and the
    // diagonal of `m` as their eigenvalues. The pass limit ends the loop where rounding keeps an
    // entry from reaching exactly zero.
    glm::dmat3 axes(1);
    for (int sweep = 0; sweep < 24; ++sweep) {
        int p = 0, q = 1;
        if (std::abs(m[0][2]) > std::abs(m[p][q])) q = 2;
        if (std::abs(m[1][2]) > std::abs(m[p][q])) p = 1, q = 2;
        if (m[p][q] == 0) break;
        const double theta = (m[q][q] - m[p][p]) / (2 * m[p][q]);
        // The smaller root of t² + 2·theta·t - 1 = 0, the tangent of a turn of at most 45 degrees.
        // Taking the smaller one keeps the passes converging.
        const double t = (theta < 0 ? -1 : 1) / (std::abs(theta) + std::sqrt(theta * theta + 1));
        const double c = 1 / std::sqrt(t * t + 1), s = t * c;
        glm::dmat3 turn(1);
        turn[p][p] = turn[q][q] = c;
        turn[q][p] = s;
        turn[p][q] = -s;
        m = glm::transpose(turn) * m * turn;
        axes = axes * turn;
    }
    const double largest = std::max({m[0][0], m[1][1], m[2][2]});
    glm::dmat3 inverse(0);
    for (int i = 0; i < 3; ++i) {
        // Directions with an eigenvalue of practically zero are left out instead of divided by.
        // The limit is relative to the largest one, so the overall scale doesn't matter; an
        // all-zero matrix gives a zero inverse.
        if (m[i][i] > largest * 1e-12) inverse += glm::outerProduct(axes[i], axes[i]) / m[i][i];
    }
    return inverse;
}

// `inverseSafe` checks after narrowing to float, where a large but finite double can become
// infinite.
bool allFinite(const glm::mat4& m) {
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 4; ++row) {
            if (!std::isfinite(m[column][row])) return false;
        }
    }
    return true;
}

} // namespace

// Colours and bounds.

Color lerp(const Color& a, const Color& b, float t) {
    return {lerp(a.r, b.r, t), lerp(a.g, b.g, t), lerp(a.b, b.b, t), lerp(a.a, b.a, t)};
}

// The hue circle has six sectors, and in each one channel stays at `value`, one at `low` and the
// third rises or falls. Hue 0.5 gives sector 3 with rest 0, so `falling` equals `value` and full
// saturation yields cyan. Hues outside 0 to 1 wrap round.
Color fromHsv(float hue, float saturation, float value) {
    const float sector = repeat(hue, 1) * 6;
    const int index = std::min(static_cast<int>(sector), 5);
    const float rest = sector - static_cast<float>(index);
    const float low = value * (1 - saturation);
    const float falling = value * (1 - saturation * rest);
    const float rising = value * (1 - saturation * (1 - rest));
    switch (index) {
    case 0:
        return {value, rising, low};
    case 1:
        return {falling, value, low};
    case 2:
        return {low, value, rising};
    case 3:
        return {low, falling, value};
    case 4:
        return {rising, low, value};
    default:
        return {value, low, falling};
    }
}

glm::vec3 toHsv(const Color& color) {
    const float high = std::max({color.r, color.g, color.b});
    const float low = std::min({color.r, color.g, color.b});
    const float span = high - low;
    // Grey has no hue and would divide by zero below; the negated test catches NaN as well.
    if (!(span > 0)) return {0, 0, high};
    float hue = 0;
    if (high == color.r) {
        hue = (color.g - color.b) / span;
    } else if (high == color.g) {
        hue = 2 + (color.b - color.r) / span;
    } else {
        hue = 4 + (color.r - color.g) / span;
    }
    // With red highest the hue can be negative, and `repeat` wraps it. Magenta (1, 0, 1) gives -1,
    // then -1/6, then 0.833.
    return {repeat(hue / 6, 1), high > 0 ? span / high : 0, high};
}

std::optional<Color> parseHexColor(std::string_view text) {
    if (!text.empty() && text.front() == '#') text.remove_prefix(1);
    if (text.size() != 6 && text.size() != 8) return {};
    // Alpha starts at 255, so six digits mean opaque.
    int parts[4] = {0, 0, 0, 255};
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        int digit = 0;
        if (c >= '0' && c <= '9') {
            digit = c - '0';
        } else if (c >= 'a' && c <= 'f') {
            digit = c - 'a' + 10;
        } else if (c >= 'A' && c <= 'F') {
            digit = c - 'A' + 10;
        } else {
            return {};
        }
        // Two digits make one part, the high one first: in "80" the 8 stores 128 and the 0 adds
        // nothing.
        int& part = parts[i / 2];
        part = i % 2 == 0 ? digit * 16 : part + digit;
    }
    const auto unit = [](int part) { return static_cast<float>(part) / 255.0f; };
    return Color(unit(parts[0]), unit(parts[1]), unit(parts[2]), unit(parts[3]));
}

std::string hexColor(const Color& color) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const float part : {color.r, color.g, color.b}) {
        const int byte = byteOf(part);
        text += digits[byte / 16];
        text += digits[byte % 16];
    }
    return text;
}

// Points on the faces count as inside. A negative extent contains nothing.
bool Bounds::contains(const glm::vec3& p) const {
    const glm::vec3 away = glm::abs(p - center);
    return away.x <= extents.x && away.y <= extents.y && away.z <= extents.z;
}

// Works on corners, since centre and half size can't be merged directly. A default Bounds is a
// point at the origin, so growing one keeps the origin inside; begin with the first real point
// instead.
void Bounds::include(const Bounds& other) {
    *this = between(glm::min(low(), other.low()), glm::max(high(), other.high()));
}

void Bounds::include(const glm::vec3& point) {
    *this = between(glm::min(low(), point), glm::max(high(), point));
}

// Rotations.

glm::quat euler(const glm::vec3& degrees) {
    const glm::dvec3 half = glm::dvec3(degrees) * (kToRadians * 0.5);
    const glm::dquat x(std::cos(half.x), std::sin(half.x), 0, 0);
    const glm::dquat y(std::cos(half.y), 0, std::sin(half.y), 0);
    const glm::dquat z(std::cos(half.z), 0, 0, std::sin(half.z));
    // The rightmost factor acts first, giving z, x, y. `eulerAngles` reads its matrix entries on
    // the basis of this order, so the two must change together.
    return glm::quat(y * x * z);
}

glm::vec3 eulerAngles(const glm::quat& rotation) {
    const double length = glm::length(glm::dquat(rotation));
    if (!(length > 0)) return glm::vec3(0);
    // Column 2 is the rotated forward axis: (sin y · cos x, -sin x, cos y · cos x). Pitch and yaw
    // are read from it, roll from the second row of the first two columns.
    const glm::dmat3 m = glm::mat3_cast(glm::dquat(rotation) / length);
    const double level = std::hypot(m[2][0], m[2][2]); // cosine of the pitch
    glm::dvec3 angles;
    // `level` is never negative, so the pitch lies within 90 degrees of level before wrapping.
    // Other inputs return as an equal rotation with different numbers: (120, 0, 0) comes back as
    // (60, 180, 180).
    angles.x = std::atan2(-m[2][1], level);
    if (level > 1e-6) {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    } else { // gimbal lock: yaw and roll share one axis, and yaw takes the whole angle
        angles.y = std::atan2(-m[0][2], m[0][0]);
        angles.z = 0;
    }
    angles /= kToRadians;
    const auto wrapped = [](double angle) { return repeat(static_cast<float>(angle), 360); };
    return {wrapped(angles.x), wrapped(angles.y), wrapped(angles.z)};
}

glm::quat angleAxis(float degrees, const glm::vec3& axis) {
    const glm::vec3 unit = normalizeSafe(axis);
    if (unit == glm::vec3(0)) return kIdentity;
    const double half = degrees * kToRadians * 0.5;
    const auto sine = static_cast<float>(std::sin(half));
    return {static_cast<float>(std::cos(half)), unit.x * sine, unit.y * sine, unit.z * sine};
}

glm::quat lookRotation(const glm::vec3& forward, const glm::vec3& up) {
    const glm::vec3 z = normalizeSafe(forward);
    if (z == glm::vec3(0)) return kIdentity;
    // The order up × forward gives +x for the default axes; swapping the operands would mirror the
    // result.
    glm::vec3 x = normalizeSafe(glm::cross(normalizeSafe(up), z));
    if (x == glm::vec3(0)) {
        // Facing along `up`: the next best axis is the world's up, or forward where that is parallel too.
        const glm::vec3 other = std::abs(z.y) < 0.999f ? kUp : (z.y > 0 ? -kForward : kForward);
        // For a forward straight up or straight down, the choice above gives +x as the right axis
        // in both cases.
        x = normalizeSafe(glm::cross(other, z));
    }
    // Up is rebuilt from the other two axes, so the argument `up` need not be perpendicular to
    // `forward`.
    return fromAxes(x, glm::cross(z, x), z);
}

glm::quat fromTo(const glm::vec3& from, const glm::vec3& to) {
    const glm::vec3 a = normalizeSafe(from), b = normalizeSafe(to);
    if (a == glm::vec3(0) || b == glm::vec3(0)) return kIdentity;
    const float cosine = glm::dot(a, b);
    // For nearly opposite vectors both 1 + cosine and the cross product vanish, leaving nothing to
    // normalize. A half turn about any perpendicular axis does instead, and `side` is chosen well
    // away from parallel to `a` to find one.
    if (cosine < -0.999999f) {
        const glm::vec3 side = std::abs(a.x) < 0.9f ? kRight : kUp;
        return angleAxis(180, glm::cross(a, side));
    }
    const glm::vec3 axis = glm::cross(a, b);
    // (1 + cosine, a × b) points the same way as (cos h, sin h · axis) with h half the angle, so
    // no trigonometry is needed. From +z to +x it is (1, 0, 1, 0), which normalizes to 90 degrees
    // about y.
    return glm::normalize(glm::quat(1 + cosine, axis.x, axis.y, axis.z));
}

glm::quat slerp(const glm::quat& a, const glm::quat& b, float t) { return slerpUnclamped(a, b, clamp01(t)); }

glm::quat slerpUnclamped(const glm::quat& a, const glm::quat& b, float t) {
    const float cosine = glm::dot(a, b);
    // q and -q are the same rotation; flipping the sign picks the shorter of the two arcs.
    const glm::quat near = cosine < 0 ? -b : b;
    const float limited = std::min(std::abs(cosine), 1.0f);
    glm::quat mixed;
    if (limited > 0.9999f) { // nearly equal: the sine below would lose precision
        mixed = a * (1 - t) + near * t;
    } else {
        const float angle = std::acos(limited);
        mixed = (a * std::sin((1 - t) * angle) + near * std::sin(t * angle)) / std::sin(angle);
    }
    const float length = glm::length(mixed);
    return length > 0 ? mixed / length : kIdentity;
}

glm::quat rotateTowards(const glm::quat& from, const glm::quat& to, float maxDegrees) {
    const float angle = angleBetween(from, to);
    // With 90 degrees to go and a limit of 30, t is 1/3. The second test prevents a division by
    // zero when the limit is negative.
    return angle <= maxDegrees || angle <= 0 ? to : slerpUnclamped(from, to, maxDegrees / angle);
}

float angleBetween(const glm::quat& a, const glm::quat& b) {
    const glm::quat turn = glm::conjugate(a) * b;
    const float sine = glm::length(glm::vec3(turn.x, turn.y, turn.z));
    // The absolute w folds both signs of a quaternion into 0 to 180. Unlike an arc cosine, atan2
    // stays precise for small angles.
    return static_cast<float>(2 * std::atan2(sine, std::abs(turn.w)) / kToRadians);
}

float angleBetween(const glm::vec3& a, const glm::vec3& b) {
    const glm::vec3 from = normalizeSafe(a), to = normalizeSafe(b);
    if (from == glm::vec3(0) || to == glm::vec3(0)) return 0;
    return static_cast<float>(std::atan2(glm::length(glm::cross(from, to)), glm::dot(from, to)) / kToRadians);
}

float signedAngle(const glm::vec3& a, const glm::vec3& b, const glm::vec3& axis) {
    const float angle = angleBetween(a, b);
    // Exactly 180 stays positive, which keeps -180 out of the range. From +z to +x about +y gives
    // +90.
    return glm::dot(axis, glm::cross(a, b)) < 0 && angle < 180 ? -angle : angle;
}

glm::vec3 forwardOfYaw(float degrees) {
    const double angle = degrees * kToRadians;
    return {static_cast<float>(std::sin(angle)), 0, static_cast<float>(std::cos(angle))};
}

// The inverse of `forwardOfYaw`, from -180 to 180. Height is ignored and the length doesn't
// matter.
float yawOf(const glm::vec3& direction) {
    return static_cast<float>(std::atan2(direction.x, direction.z) / kToRadians);
}

// Vectors and matrices.

glm::vec3 normalizeSafe(const glm::vec3& v) { return normalized(v); }
glm::vec2 normalizeSafe(const glm::vec2& v) { return normalized(v); }

glm::vec3 projectOnPlane(const glm::vec3& v, const glm::vec3& normal) {
    const float square = glm::dot(normal, normal);
    // Dividing by the squared length lets `normal` have any length; one that is practically zero
    // leaves `v` unchanged.
    return square > 1e-12f ? v - normal * (glm::dot(v, normal) / square) : v;
}

glm::vec3 moveTowards(const glm::vec3& from, const glm::vec3& to, float maxDistance) {
    const glm::vec3 delta = to - from;
    const float length = glm::length(delta);
    return length <= maxDistance || length == 0 ? to : from + delta * (maxDistance / length);
}

glm::vec3 clampLength(const glm::vec3& v, float maxLength) {
    const float length = glm::length(v);
    return length > maxLength ? v * (maxLength / length) : v;
}

glm::mat4 trs(const glm::vec3& position, const glm::quat& rotation, const glm::vec3& scale) {
    // Scaling the rotation's columns means that a point is scaled first, then rotated, then moved.
    const glm::mat3 turn = glm::mat3_cast(rotation);
    return {glm::vec4(turn[0] * scale.x, 0), glm::vec4(turn[1] * scale.y, 0), glm::vec4(turn[2] * scale.z, 0),
            glm::vec4(position, 1)};
}

glm::mat4 inverseSafe(const glm::mat4& m) {
    // A bottom row other than 0, 0, 0, 1 means the matrix isn't affine, and the shortcut below
    // would be wrong for it.
    if (m[0][3] != 0 || m[1][3] != 0 || m[2][3] != 0 || m[3][3] != 1) {
        const glm::mat4 inverse(glm::inverse(glm::dmat4(m))); // a projection
        return allFinite(inverse) ? inverse : glm::mat4(0);
    }
    const glm::dmat3 linear(m);
    const glm::dvec3 translation(m[3]);
    // Undoing linear · p + translation needs the inverse of the linear part and, as the new
    // translation, minus that inverse applied to the old one.
    const auto assemble = [&](const glm::dmat3& inverse) {
        return glm::mat4(glm::vec4(inverse[0], 0), glm::vec4(inverse[1], 0), glm::vec4(inverse[2], 0),
                         glm::vec4(glm::vec3(-(inverse * translation)), 1));
    };
    const double volume = glm::determinant(linear);
    // The determinant is compared with the box of the same edge lengths, so a small scale alone
    // doesn't look singular: a uniform 0.001 gives 1e-9 for both, a ratio of 1.
    const double edges = glm::length(linear[0]) * glm::length(linear[1]) * glm::length(linear[2]);
    // Rounding leaves a singular matrix with a tiny determinant.
    if (std::abs(volume) > edges * 1e-6) {
        const glm::mat4 inverse = assemble(glm::inverse(linear));
        if (allFinite(inverse)) return inverse;
    }
    // The pseudo-inverse of A is that of A^T A, times A^T. An unrotated scale of (0, 2, 2) gives
    // (0, 0.5, 0.5): the collapsed axis maps to 0 instead of infinity.
    const glm::dmat3 turned = glm::transpose(linear);
    const glm::mat4 inverse = assemble(flatInverse(turned * linear) * turned);
    return allFinite(inverse) ? inverse : glm::mat4(1);
}

bool isFinite(const glm::vec3& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }
bool isFinite(const glm::quat& q) {
    return std::isfinite(q.x) && std::isfinite(q.y) && std::isfinite(q.z) && std::isfinite(q.w);
}

// Numbers.

float inverseLerp(float a, float b, float x) { return a == b ? 0 : clamp01((x - a) / (b - a)); }

float smoothstep(float t) {
    const float x = clamp01(t);
    return x * x * (3 - 2 * x);
}

float moveTowards(float from, float to, float maxStep) {
    if (std::abs(to - from) <= maxStep) return to;
    return to > from ? from + maxStep : from - maxStep;
}

float repeat(float x, float length) {
    if (!(length > 0)) return 0;
    // `fmod` keeps the sign of x, hence the correction: -30 in 360 becomes 330. An infinite x
    // gives NaN, which the last line turns into 0.
    float rest = std::fmod(x, length);
    if (rest < 0) rest += length;
    return rest < length ? rest : 0; // a tiny negative remainder rounds up to the length itself
}

// From 350 to 10 the difference of -340 wraps to 20; from 10 to 350 it is 340, which becomes -20.
float deltaAngle(float a, float b) {
    const float delta = repeat(b - a, 360);
    return delta > 180 ? delta - 360 : delta;
}

// The result isn't wrapped: halfway from 350 to 10 is 360.
float lerpAngle(float a, float b, float t) { return a + deltaAngle(a, b) * clamp01(t); }

// Steps from 350 towards 10 run by way of 355 up towards 370, but on arrival `to` is returned as
// given, so the value can jump by a whole turn.
float moveTowardsAngle(float from, float to, float maxStep) {
    const float delta = deltaAngle(from, to);
    return std::abs(delta) <= maxStep ? to : moveTowards(from, from + delta, maxStep);
}

// This is 1 - e^(-rate·dt); `expm1` keeps the digits that the subtraction would lose for small
// steps. Two half steps leave the same remainder as one whole step.
float smoothing(float rate, float dt) { return -std::expm1(-rate * dt); }

namespace {

// These overloads let `damp` treat numbers and vectors alike.
float lengthOf(float v) { return std::abs(v); }
float lengthOf(const glm::vec3& v) { return glm::length(v); }
float product(float a, float b) { return a * b; }
float product(const glm::vec3& a, const glm::vec3& b) { return glm::dot(a, b); }

template <class V> V damp(const V& current, const V& target, V& velocity, float T, float maxSpeed, float dt) {
    const float time = std::max(T, 0.0001f);
    const float w = 2 / time, x = w * dt;
    // Approximates e^(-x) without calling `exp`: for x = 1 it gives 1 / 2.715 = 0.368.
    const float e = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    V away = current - target;
    const float longest = maxSpeed * time, length = lengthOf(away);
    // Speed is limited by shortening the distance the spring sees, so `current - away` below may
    // be a nearer point than `target`.
    if (length > longest) away *= longest / length;
    const V m = (velocity + w * away) * dt;
    // `m` must be computed from the old velocity, before this line replaces it.
    velocity = (velocity - w * m) * e;
    const V result = current - away + (away + m) * e;
    // A positive product means the step went past the target. Stopping there and clearing the
    // velocity prevents a swing back.
    if (product(target - current, result - target) > 0) {
        velocity = V(0);
        return target;
    }
    return result;
}

} // namespace

float smoothDamp(float current, float target, float& velocity, float T, float maxSpeed, float dt) {
    return damp(current, target, velocity, T, maxSpeed, dt);
}

glm::vec3 smoothDamp(const glm::vec3& current, const glm::vec3& target, glm::vec3& velocity, float T,
                     float maxSpeed, float dt) {
    return damp(current, target, velocity, T, maxSpeed, dt);
}

float smoothDampAngle(float current, float target, float& velocity, float T, float maxSpeed, float dt) {
    // The target is moved to within half a turn of `current`, so the spring never takes the long
    // way; the result may leave 0 to 360.
    return damp(current, current + deltaAngle(current, target), velocity, T, maxSpeed, dt);
}

// Goes through double because float can't represent the largest int exactly.
int roundEven(float x) { return roundEven(static_cast<double>(x)); }

int roundEven(double x) {
    if (!std::isfinite(x)) return 0;
    constexpr double low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
    // Clamped before the cast, since converting an out-of-range value to int is undefined. 2.5
    // gives 2 and 3.5 gives 4 in the default rounding mode.
    return static_cast<int>(clampLow(std::nearbyint(x), low, high));
}

std::optional<int> toInt(double x) {
    const double whole = std::trunc(x);
    constexpr double low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
    // NaN fails both comparisons and so gives none.
    if (!(whole >= low && whole <= high)) return {};
    return static_cast<int>(whole);
}

} // namespace eng
