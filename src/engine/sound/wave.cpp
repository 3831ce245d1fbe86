/*
 * Converts between WAV files, float samples and 16-bit waves, and builds and reads clips from
 * them. `decodeWav` answers unsuitable input with an empty `Wave`, which `SoundClip::create` turns
 * into null, so `resourceClip` passes the result straight on.
 */
#include "engine/sound.h"

#include <cmath>

namespace eng {
namespace {

constexpr std::uint16_t kPcm = 1, kExtensible = 0xfffe;
constexpr int kLowestRate = 1'000, kHighestRate = 192'000;

bool plausible(int channels, int rate) {
    return (channels == 1 || channels == 2) && rate >= kLowestRate && rate <= kHighestRate;
}

} // namespace

Wave decodeWav(ByteView file) {
    ByteReader in(file);
    if (in.text(4) != "RIFF") return {};
    in.skip(4);
    if (in.text(4) != "WAVE") return {};
    Wave wave;
    while (in.remaining() >= 8) {
        const std::string kind = in.text(4);
        const std::uint32_t size = in.u32();
        // Each chunk gets its own reader, so bytes left unread in it don't shift the next one, and
        // unknown chunks are skipped whole.
        ByteReader part(in.bytes(size));
        if (in.failed()) return {};
        // Chunks are padded to an even length, so 5 bytes are followed by one more. A file may end
        // without that last byte.
        if (size % 2 != 0 && in.remaining() > 0) in.skip(1);
        if (kind == "fmt ") {
            const std::uint16_t format = part.u16();
            wave.channels = part.u16();
            const std::uint32_t rate = part.u32();
            // Compared before the cast, since a huge value could turn negative; 0 then fails
            // `plausible`.
            wave.rate = rate <= kHighestRate ? static_cast<int>(rate) : 0;
            part.skip(6);
            const int bits = part.u16();
            // The extensible format stores the actual format code at byte 24 of the chunk.
            const bool pcm = format == kPcm || (format == kExtensible && part.at<std::uint16_t>(24) == kPcm);
            if (part.failed() || !pcm || bits != 16 || !plausible(wave.channels, wave.rate)) return {};
        } else if (kind == "data") {
            // The samples can't be split into frames before a format chunk has been read.
            if (wave.channels == 0) return {};
            const auto channels = static_cast<std::size_t>(wave.channels);
            // Rounds down to whole frames: 11 bytes of stereo give 2 frames, so 4 samples, and 3
            // bytes are dropped.
            wave.samples.resize(part.size() / (2 * channels) * channels);
            for (std::int16_t& sample : wave.samples) sample = part.i16();
            return wave;
        }
    }
    return {};
}

Bytes encodeWav(const Wave& wave) {
    const auto channels = static_cast<std::uint16_t>(wave.channels);
    const auto rate = static_cast<std::uint32_t>(wave.rate);
    const auto size = static_cast<std::uint32_t>(wave.samples.size() * 2);
    ByteWriter out;
    // The 36 bytes are "WAVE" (4), the format chunk with its header (24) and the data header (8).
    out.add("RIFF").add(size + 36).add("WAVEfmt ").add(std::uint32_t{16}).add(kPcm).add(channels).add(rate);
    out.add(rate * channels * 2).add(static_cast<std::uint16_t>(channels * 2)).add(std::uint16_t{16});
    out.add("data").add(size);
    for (const std::int16_t sample : wave.samples) out.add(sample);
    return out.take();
}

Wave makeWave(std::span<const float> samples, int channels, int rate) {
    Wave wave{channels, rate, {}};
    wave.samples.reserve(samples.size());
    // Full scale is 32767 both ways, so -1 becomes -32767; `read` divides by the same number.
    for (const float sample : samples)
        wave.samples.push_back(static_cast<std::int16_t>(std::lrint(clampLow(sample, -1.0f, 1.0f) * 32767)));
    return wave;
}

Ref<SoundClip> SoundClip::create(std::string_view name, Wave wave) {
    if (!plausible(wave.channels, wave.rate) || wave.frames() == 0) return nullptr;
    // Cuts an incomplete last frame, so that `read` wraps on a frame boundary and the channels
    // don't swap.
    wave.samples.resize(static_cast<std::size_t>(wave.frames()) * static_cast<std::size_t>(wave.channels));
    return new SoundClip(name, std::move(wave));
}

Ref<SoundClip> SoundClip::create(std::string_view name, std::span<const float> samples, int channels,
                                 int rate) {
    return create(name, makeWave(samples, channels, rate));
}

bool SoundClip::read(int frame, std::span<float> into) const {
    const std::vector<std::int16_t>& all = _wave.samples;
    if (frame < 0 || frame >= frames()) {
        std::fill(into.begin(), into.end(), 0.0f);
        return false;
    }
    std::size_t from = static_cast<std::size_t>(frame) * static_cast<std::size_t>(_wave.channels);
    for (float& sample : into) {
        sample = static_cast<float>(all[from]) / 32767;
        // Wraps as often as needed when `into` is longer than the clip.
        if (++from == all.size()) from = 0;
    }
    return true;
}

Ref<SoundClip> resourceClip(std::string_view path) {
    const auto file = resources::bytes(path, resources::Kind::Sound);
    // Without a slash `rfind` returns `npos`, and adding 1 gives 0, so the whole path becomes the
    // name.
    return file ? SoundClip::create(path.substr(path.rfind('/') + 1), decodeWav(*file)) : nullptr;
}

} // namespace eng
