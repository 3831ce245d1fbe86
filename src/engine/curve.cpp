/*
 * Evaluates curves and gradients by finding the two keys around a time and interpolating between
 * them. The constructors sort the keys once, and the search in `after` relies on that order.
 */
#include "engine/curve.h"

#include <algorithm>

namespace eng {

namespace {

template <class Key> void sortByTime(std::vector<Key>& keys) {
    // Stable, because the order of keys at the same time decides a step: the curve arrives at the
    // first and leaves from the last.
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
}

/// The first key later than `time`, or the number of keys.
template <class Key> std::size_t after(const std::vector<Key>& keys, float time) {
    std::size_t i = 0;
    while (i < keys.size() && keys[i].time <= time) ++i;
    return i;
}

} // namespace

Curve::Curve(std::vector<CurveKey> keys) : _keys(std::move(keys)) { sortByTime(_keys); }

Curve Curve::linear(float t0, float v0, float t1, float v1) {
    // With both tangents equal to the slope, the cubic in `at` becomes a straight line: 0 to 10
    // over 2 seconds gives 5. Equal times would divide by zero and make a step instead.
    const float slope = t1 != t0 ? (v1 - v0) / (t1 - t0) : 0;
    return {{t0, v0, slope, slope}, {t1, v1, slope, slope}};
}

float Curve::at(float time) const {
    if (_keys.empty()) return 0;
    const std::size_t next = after(_keys, time);
    if (next == 0) return _keys.front().value;
    if (next == _keys.size()) return _keys.back().value;
    const CurveKey &a = _keys[next - 1], &b = _keys[next];
    // Never 0, since a.time <= time < b.time.
    const float span = b.time - a.time;
    const float t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    // A cubic Hermite curve; the tangents are per time, so the span converts them to the 0 to 1
    // range of t. Flat keys (0, 0) and (2, 10) give 1.5625 at time 0.5, where a line would give
    // 2.5.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
}

float Curve::high() const {
    // Starts from a key, not 0, or a curve of negative values would report 0. Between keys, steep
    // tangents can carry the curve beyond this.
    float high = _keys.empty() ? 0 : _keys.front().value;
    for (const CurveKey& key : _keys) high = std::max(high, key.value);
    return high;
}

float Curve::low() const {
    float low = _keys.empty() ? 0 : _keys.front().value;
    for (const CurveKey& key : _keys) low = std::min(low, key.value);
    return low;
}

Gradient::Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas)
    : _colors(std::move(colors)), _alphas(std::move(alphas)) {
    sortByTime(_colors);
    sortByTime(_alphas);
    if (_colors.size() > kMaxKeys) _colors.resize(kMaxKeys);
    if (_alphas.size() > kMaxKeys) _alphas.resize(kMaxKeys);
}

Gradient::Gradient(const Color& from, const Color& to)
    : Gradient({{0, from}, {1, to}}, {{0, from.a}, {1, to.a}}) {}

Color Gradient::at(float time) const {
    Color color;
    if (!_colors.empty()) {
        const std::size_t next = after(_colors, time);
        if (next == 0) {
            color = _colors.front().color;
        } else if (next == _colors.size()) {
            color = _colors.back().color;
        } else {
            const ColorKey &a = _colors[next - 1], &b = _colors[next];
            color = lerp(a.color, b.color, (time - a.time) / (b.time - a.time));
        }
    }
    // Replaces whatever alpha the colour keys produced; it remains 1 without alpha keys.
    color.a = 1;
    if (!_alphas.empty()) {
        const std::size_t next = after(_alphas, time);
        if (next == 0) {
            color.a = _alphas.front().alpha;
        } else if (next == _alphas.size()) {
            color.a = _alphas.back().alpha;
        } else {
            const AlphaKey &a = _alphas[next - 1], &b = _alphas[next];
            color.a = lerp(a.alpha, b.alpha, (time - a.time) / (b.time - a.time));
        }
    }
    return color;
}

} // namespace eng
