#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include <optional>
#include <string>
#include <string_view>

/// Geometry and numeric helpers that glm lacks, in the engine's conventions.
///
/// Metres, seconds, degrees. Left-handed: +x right, +y up, +z forward. Yaw 0 looks along +z and increases
/// toward +x; a positive rotation about x looks down. In the quaternion product `a * b`, b is applied first.
/// glm's look-at and projection functions assume other axes: use the ones here.
namespace eng {

inline constexpr float kPi = 3.14159265358979f;
inline constexpr float kTwoPi = 2 * kPi;

/// Straight alpha, 0 to 1, shown as stored.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr Color() = default;
    constexpr Color(float red, float green, float blue, float alpha = 1)
        : r(red), g(green), b(blue), a(alpha) {}
    constexpr bool operator==(const Color&) const = default;
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    /// Scales red, green and blue; alpha stays.
    constexpr Color scaled(float factor) const { return {r * factor, g * factor, b * factor, a}; }
    constexpr Color withAlpha(float alpha) const { return {r, g, b, alpha}; }
};
Color lerp(const Color& a, const Color& b, float t);
/// Hue, saturation and value in 0 to 1.
Color fromHsv(float hue, float saturation, float value);
/// x hue, y saturation, z value.
glm::vec3 toHsv(const Color& color);
/// "#RRGGBB" or "#RRGGBBAA", the sign may be missing; none for anything else.
std::optional<Color> parseHexColor(std::string_view text);
/// "RRGGBB".
std::string hexColor(const Color& color);

/// x and y are the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr Rect() = default;
    constexpr Rect(float left, float bottom, float w, float h) : x(left), y(bottom), width(w), height(h) {}
    constexpr bool operator==(const Rect&) const = default;
    constexpr float right() const { return x + width; }
    constexpr float top() const { return y + height; }
    constexpr glm::vec2 center() const { return {x + width * 0.5f, y + height * 0.5f}; }
    constexpr glm::vec2 size() const { return {width, height}; }
    constexpr bool contains(const glm::vec2& p) const {
        return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height;
    }
};

/// Centre and HALF size.
struct Bounds {
    glm::vec3 center{0};
    glm::vec3 extents{0};

    Bounds() = default;
    Bounds(const glm::vec3& middle, const glm::vec3& half) : center(middle), extents(half) {}
    static Bounds between(const glm::vec3& low, const glm::vec3& high) {
        return {(low + high) * 0.5f, (high - low) * 0.5f};
    }
    glm::vec3 low() const { return center - extents; }
    glm::vec3 high() const { return center + extents; }
    glm::vec3 size() const { return extents * 2.0f; }
    bool contains(const glm::vec3& p) const;
    /// The smallest bounds around both.
    void include(const Bounds& other);
    void include(const glm::vec3& point);
};

struct Ray {
    glm::vec3 origin{0};
    glm::vec3 direction{0, 0, 1};

    Ray() = default;
    Ray(const glm::vec3& from, const glm::vec3& along) : origin(from), direction(along) {}
    glm::vec3 at(float distance) const { return origin + direction * distance; }
};

inline constexpr glm::vec3 kRight{1, 0, 0}, kUp{0, 1, 0}, kForward{0, 0, 1}, kZero{0, 0, 0}, kOne{1, 1, 1};
inline const glm::quat kIdentity{1, 0, 0, 0};

// Rotations.

/// Rotates about z, then x, then y; in degrees.
glm::quat euler(const glm::vec3& degrees);
inline glm::quat euler(float x, float y, float z) { return euler(glm::vec3(x, y, z)); }
/// The angles that `euler` takes, each in [0, 360).
glm::vec3 eulerAngles(const glm::quat& rotation);
glm::quat angleAxis(float degrees, const glm::vec3& axis);
/// Never NaN: no forward gives the identity, a forward along `up` takes another up axis.
glm::quat lookRotation(const glm::vec3& forward, const glm::vec3& up = kUp);
glm::quat fromTo(const glm::vec3& from, const glm::vec3& to);
/// On the shortest arc, t limited to 0..1.
glm::quat slerp(const glm::quat& a, const glm::quat& b, float t);
glm::quat slerpUnclamped(const glm::quat& a, const glm::quat& b, float t);
glm::quat rotateTowards(const glm::quat& from, const glm::quat& to, float maxDegrees);
/// In degrees, 0..180.
float angleBetween(const glm::quat& a, const glm::quat& b);
float angleBetween(const glm::vec3& a, const glm::vec3& b);
/// From a to b about `axis`, in (-180, 180].
float signedAngle(const glm::vec3& a, const glm::vec3& b, const glm::vec3& axis);
/// x, y, z, w of a quaternion in one call; glm's constructor takes w first.
inline glm::quat quatXyzw(float x, float y, float z, float w) { return {w, x, y, z}; }

glm::vec3 forwardOfYaw(float degrees);
float yawOf(const glm::vec3& direction);

// Vectors and matrices.

/// Zero for a vector too short to have a direction.
glm::vec3 normalizeSafe(const glm::vec3& v);
glm::vec2 normalizeSafe(const glm::vec2& v);
glm::vec3 projectOnPlane(const glm::vec3& v, const glm::vec3& normal);
glm::vec3 moveTowards(const glm::vec3& from, const glm::vec3& to, float maxDistance);
glm::vec3 clampLength(const glm::vec3& v, float maxLength);
glm::mat4 trs(const glm::vec3& position, const glm::quat& rotation, const glm::vec3& scale);
/// Stays finite when a scale is 0: hidden weapon bones have that scale, and the muzzle below them still needs
/// a position.
glm::mat4 inverseSafe(const glm::mat4& m);
inline glm::vec3 transformPoint(const glm::mat4& m, const glm::vec3& p) {
    return glm::vec3(m * glm::vec4(p, 1));
}
inline glm::vec3 transformVector(const glm::mat4& m, const glm::vec3& v) {
    return glm::vec3(m * glm::vec4(v, 0));
}
bool isFinite(const glm::vec3& v);
bool isFinite(const glm::quat& q);

// Numbers.

inline float clamp01(float x) { return x > 0 ? (x < 1 ? x : 1) : 0; }
/// Tests the lower limit first, so that reversed limits are defined.
template <class T> constexpr T clampLow(T x, T low, T high) { return x < low ? low : (x > high ? high : x); }
/// t limited to 0..1.
inline float lerp(float a, float b, float t) { return a + (b - a) * clamp01(t); }
inline glm::vec2 lerp(const glm::vec2& a, const glm::vec2& b, float t) { return a + (b - a) * clamp01(t); }
inline glm::vec3 lerp(const glm::vec3& a, const glm::vec3& b, float t) { return a + (b - a) * clamp01(t); }
/// 0 where a equals b; limited to 0..1.
float inverseLerp(float a, float b, float x);
/// 3t² - 2t³ of t limited to 0..1.
float smoothstep(float t);
float moveTowards(float from, float to, float maxStep);
/// x wrapped into [0, length).
float repeat(float x, float length);
/// The shortest signed angle from a to b, in (-180, 180].
float deltaAngle(float a, float b);
float lerpAngle(float a, float b, float t);
float moveTowardsAngle(float from, float to, float maxStep);
/// The interpolation factor of exponential smoothing at `rate` per second over dt, independent of the frame
/// rate.
float smoothing(float rate, float dt);

/// A critically damped spring that arrives after about T seconds. The caller keeps `velocity`.
float smoothDamp(float current, float target, float& velocity, float T, float maxSpeed, float dt);
glm::vec3 smoothDamp(const glm::vec3& current, const glm::vec3& target, glm::vec3& velocity, float T,
                     float maxSpeed, float dt);
float smoothDampAngle(float current, float target, float& velocity, float T, float maxSpeed, float dt);

/// To the nearest integer, halves to even. Damage, prices and scores use nothing else. Non-finite gives 0,
/// a number out of range the nearest int.
int roundEven(float x);
int roundEven(double x);
/// Toward zero; none for non-finite or out-of-range values.
std::optional<int> toInt(double x);

} // namespace eng
