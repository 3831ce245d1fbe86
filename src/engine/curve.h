#pragma once

#include "engine/space.h"

#include <initializer_list>
#include <span>
#include <vector>

/// Values over time: curves for numbers, gradients for colours. Effects, trails and the canvas read them.
namespace eng {

/// Tangents are slopes in value per time; 0 is flat.
struct CurveKey {
    float time = 0, value = 0, inTangent = 0, outTangent = 0;

    CurveKey() = default;
    CurveKey(float when, float what, float in = 0, float out = 0)
        : time(when), value(what), inTangent(in), outTangent(out) {}
    bool operator==(const CurveKey&) const = default;
};

/// A smooth curve through its keys, constant before the first and after the last. Two keys at the same time
/// make a step.
class Curve {
public:
    Curve() = default;
    Curve(std::initializer_list<CurveKey> keys) : Curve(std::vector<CurveKey>(keys)) {}
    /// The keys may be in any order.
    explicit Curve(std::vector<CurveKey> keys);
    static Curve constant(float value) { return {{0, value}}; }
    /// Linear between the two.
    static Curve linear(float t0, float v0, float t1, float v1);

    /// 0 without keys.
    float at(float time) const;
    bool empty() const { return _keys.empty(); }
    const std::vector<CurveKey>& keys() const { return _keys; }
    /// The highest and lowest value of its keys.
    float high() const;
    float low() const;
    bool operator==(const Curve&) const = default;

private:
    std::vector<CurveKey> _keys;
};

/// Separate colour and alpha keys, interpolated linearly and constant outside their range. White without
/// keys.
class Gradient {
public:
    struct ColorKey {
        float time = 0;
        Color color; ///< Its alpha is ignored.
    };
    struct AlphaKey {
        float time = 0, alpha = 1;
    };
    static constexpr int kMaxKeys = 8;

    Gradient() = default;
    /// The keys may be in any order; only the earliest eight are used.
    Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas);
    /// From one colour to another, alpha included.
    Gradient(const Color& from, const Color& to);

    Color at(float time) const;
    bool empty() const { return _colors.empty() && _alphas.empty(); }
    const std::vector<ColorKey>& colors() const { return _colors; }
    const std::vector<AlphaKey>& alphas() const { return _alphas; }

private:
    std::vector<ColorKey> _colors;
    std::vector<AlphaKey> _alphas;
};

} // namespace eng
