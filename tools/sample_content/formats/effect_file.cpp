/*
 * Serializes particle emitters into a binary effect file: a short header with the emitter count,
 * then each emitter's fields back to back. EffectWriter appends to a ByteWriter owned by
 * EffectFile, and its small helpers write texts, curves and animated values. No field carries a
 * tag or position, so the order and width of the calls in Write are the format, zero filler
 * included.
 */
#include "tools/sample_content/formats/effect_file.h"

namespace sample {

namespace {

using Keys = std::vector<eng::CurveKey>;

class EffectWriter {
public:
    explicit EffectWriter(eng::ByteWriter& out) : _out(out) {}

    void Text(std::string_view text) { _out.add(static_cast<std::uint32_t>(text.size())).add(text); }
    // The outgoing tangent is written before the incoming one.
    void Curve(const Keys& keys) {
        _out.add(static_cast<std::uint32_t>(keys.size()));
        for (const eng::CurveKey& key : keys)
            _out.add(key.time).zeros(4).add(key.value).add(key.outTangent).add(key.inTangent);
    }
    /// A value with its variation and two curves.
    template <class T> void Number(T value, float varies = 0, const Keys& keys = {}) {
        // The value takes exactly four bytes; a wider or narrower type would shift everything
        // after it. Without keys a Number is 16 bytes: value, variation and two empty curve
        // counts.
        static_assert(sizeof(T) == 4);
        _out.add(value).add(varies);
        Curve(keys);
        Curve({});
    }
    // The filler equals three variations and the counts of six empty curves, two for each
    // component.
    void Vector(const glm::vec3& value) { _out.add(value.x).add(value.y).add(value.z).zeros(12 + 6 * 4); }

    void Write(const Emitter& e) {
        Text(e.name);
        // The enum values go into the file as they are, so renumbering them changes the output.
        _out.add(std::uint32_t{e.world}).add(static_cast<std::uint32_t>(e.kind)).add(e.quota).zeros(3 + 12);
        Number(e.count, 0, e.countOverTime);
        Number(e.burst);
        Number(e.pitch);
        Number(0.0f); // yaw
        Number(e.spread);
        Number(std::uint32_t{e.once});
        Number(e.duration);
        Number(e.interval);
        Number(e.delay);
        // The file's x axis runs opposite to the Emitter's, so x is negated here and again for the
        // drift below.
        Vector({-e.offset.x, e.offset.y, e.offset.z});
        Vector(e.box);
        _out.add(static_cast<std::uint32_t>(e.stand));
        Number(e.lifetime, e.lifetimeVaries);
        Number(e.turn, e.turnVaries);
        Number(e.spin);
        _out.add(e.width).add(e.height).zeros(8 + 4 * 4);
        Number(e.size, e.sizeVaries, e.sizeOverLife);
        Number(-e.drift.x);
        Number(e.speed, e.speedVaries);
        Number(e.drift.y);
        Number(0.0f);
        Number(e.gravity);
        for (int i = 0; i < 3; ++i) Number(0.0f);
        // Colour channels are scaled by 255, while alpha further down is written unscaled.
        _out.zeros(20).add(e.color.r * 255).add(e.color.g * 255).add(e.color.b * 255).zeros(12);
        // Each channel takes a pair of curves like a Number does, with the second left empty.
        for (const Keys* keys : {&e.red, &e.green, &e.blue}) {
            Curve(*keys);
            Curve({});
        }
        Number(e.alpha, 0, e.alphaOverLife);
        _out.add(std::uint32_t{e.covers ? 4u : 0u}).add(e.columns).add(e.rows).zeros(12);
        _out.add(e.framesPerSecond).zeros(9 + 4);
        Text(e.texture);
        _out.zeros(4);
        Text(e.mesh);
    }

private:
    eng::ByteWriter& _out;
};

} // namespace

eng::Bytes EffectFile(const std::vector<Emitter>& emitters) {
    eng::ByteWriter out;
    out.add(std::uint32_t{1}).add(std::uint32_t{0}).add(static_cast<std::uint32_t>(emitters.size()));
    EffectWriter writer(out);
    for (const Emitter& emitter : emitters) writer.Write(emitter);
    return out.take();
}

} // namespace sample
