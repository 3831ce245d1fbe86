#include "tools/sample_content/formats/effect_file.h"

namespace sample {

namespace {

void AddText(eng::ByteWriter& out, std::string_view text) {
    out.add(static_cast<std::uint32_t>(text.size())).add(text);
}

void AddEmitter(eng::ByteWriter& out, const Emitter& emitter) {
    AddText(out, emitter.name);
    // Fields at fixed places after the name: every curve between them is empty.
    const std::size_t fields = out.size();
    out.zeros(579);
    const auto put = [&](std::size_t offset, auto value) { out.put(fields + offset, value); };
    put(8, emitter.quota);
    put(27, emitter.count);
    put(43, emitter.burst);
    put(59, emitter.pitch);
    put(91, emitter.spread);
    put(107, std::uint32_t{emitter.once});
    put(123, emitter.duration);
    put(139, emitter.interval);
    put(271, emitter.lifetime);
    put(319, 1.0f);
    put(323, 1.0f);
    put(351, emitter.size);
    put(383, emitter.speed);
    put(431, emitter.gravity);
    put(515, emitter.color.r * 255);
    put(519, emitter.color.g * 255);
    put(523, emitter.color.b * 255);
    put(563, emitter.color.a);
    out.add(std::uint32_t{emitter.covers ? 4u : 0u}).add(emitter.columns).add(emitter.rows).zeros(29);
    AddText(out, emitter.texture);
    out.zeros(8);
}

} // namespace

eng::Bytes EffectFile(const std::vector<Emitter>& emitters) {
    eng::ByteWriter out;
    out.add(std::uint32_t{1}).add(std::uint32_t{0}).add(static_cast<std::uint32_t>(emitters.size()));
    for (const Emitter& emitter : emitters) AddEmitter(out, emitter);
    return out.take();
}

} // namespace sample
