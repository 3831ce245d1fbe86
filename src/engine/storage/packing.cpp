/*
 * Converts whole buffers between plain bytes and packed or printable forms: zlib and gzip data,
 * Base64 and hexadecimal. Each call works on its own; constant tables are all that is shared. The
 * two zlib loops keep their own size_t offsets and give zlib windows whose lengths fit uInt, so
 * larger buffers pass through in pieces. The decoders answer malformed input with nullopt.
 */
#include "engine/store.h"

#include <zlib.h>

#include <algorithm>
#include <limits>

namespace eng {
namespace {

/// The max expansion of one compressed byte.
constexpr std::uint64_t kMaxPerByte = 1032;

/// The length from the gzip trailer; only a hint, and capped at the max possible size.
std::uint64_t expectedLength(ByteView packed) {
    std::uint64_t length = packed.size() * 4;
    // A gzip file has at least a 10-byte header and an 8-byte trailer, whose last four bytes are
    // the length modulo 2^32. Other data keeps the guess of four times the packed size.
    if (packed.size() >= 18 && packed[0] == 0x1f && packed[1] == 0x8b)
        length = ByteReader(packed).at<std::uint32_t>(packed.size() - 4);
    return std::min<std::uint64_t>(length, packed.size() * kMaxPerByte);
}

} // namespace

std::optional<Bytes> inflate(ByteView packed, std::uint64_t limit) {
    // The cap keeps limit + 1 below from wrapping to 0 when a caller passes the largest integer.
    limit = std::min<std::uint64_t>(limit, std::uint64_t{1} << 40);
    z_stream stream{};
    // 15 is the largest window; adding 32 makes zlib detect a gzip or zlib header itself.
    if (packed.empty() || inflateInit2(&stream, 15 + 32) != Z_OK) return std::nullopt;
    const auto size32 = [](std::uint64_t size) {
        return static_cast<uInt>(std::min<std::uint64_t>(size, std::numeric_limits<uInt>::max()));
    };
    Bytes out(static_cast<std::size_t>(std::min(expectedLength(packed) + 1, limit)));
    std::size_t done = 0, taken = 0;
    int state = Z_OK;
    while (state == Z_OK) {
        if (done == out.size()) {
            // One byte beyond the limit distinguishes data that just fits from data that is too long.
            if (out.size() > limit) break;
            const std::uint64_t more = std::max<std::uint64_t>(out.size() * 2, 4096);
            out.resize(static_cast<std::size_t>(std::min(more, limit + 1)));
        }
        // The pointers are set anew in each round because resize may have moved the output.
        stream.next_in = const_cast<Bytef*>(packed.data() + taken);
        stream.avail_in = size32(packed.size() - taken);
        stream.next_out = out.data() + done;
        stream.avail_out = size32(out.size() - done);
        const uInt in = stream.avail_in, available = stream.avail_out;
        // Truncated input ends the loop too: with nothing left to read, zlib makes no progress and
        // returns Z_BUF_ERROR.
        state = ::inflate(&stream, Z_NO_FLUSH);
        taken += in - stream.avail_in;
        done += available - stream.avail_out;
        // Trailing bytes that don't start another gzip member are ignored.
        const bool another = state == Z_STREAM_END && packed.size() - taken > 2 && packed[taken] == 0x1f &&
                             packed[taken + 1] == 0x8b;
        if (another) state = inflateReset(&stream); // files may be concatenated
    }
    inflateEnd(&stream);
    if (state != Z_STREAM_END || done > limit) return std::nullopt;
    out.resize(done);
    return out;
}

Bytes gzip(ByteView bytes) {
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    Bytes out(deflateBound(&stream, bytes.size()));
    constexpr std::size_t kStep = 1u << 30;
    std::size_t taken = 0, done = 0;
    for (int state = Z_OK; state != Z_STREAM_END;) {
        const std::size_t in = std::min(bytes.size() - taken, kStep),
                          available = std::min(out.size() - done, kStep);
        stream.next_in = const_cast<Bytef*>(bytes.data() + taken);
        stream.avail_in = static_cast<uInt>(in);
        stream.next_out = out.data() + done;
        stream.avail_out = static_cast<uInt>(available);
        // Z_FINISH goes with the window that reaches the end of the input: for 2.5 GiB that is the
        // last 0.5 GiB, for empty input the first call.
        state = deflate(&stream, taken + in == bytes.size() ? Z_FINISH : Z_NO_FLUSH);
        taken += in - stream.avail_in;
        done += available - stream.avail_out;
    }
    deflateEnd(&stream);
    out.resize(done);
    return out;
}

namespace {
constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}

std::string base64(ByteView bytes) {
    std::string out;
    out.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
        std::uint32_t group = 0;
        for (std::size_t k = 0; k < 3; ++k) group = group << 8 | (k < count ? bytes[i + k] : 0);
        // The single byte 0x4d makes the group 0x4d0000, which gives the indices 19 and 16 and
        // then two pads: TQ==.
        for (std::size_t k = 0; k < 4; ++k) out += k <= count ? kAlphabet[group >> (18 - 6 * k) & 63] : '=';
    }
    return out;
}

std::optional<Bytes> fromBase64(std::string_view text) {
    static const auto values = [] {
        std::array<std::int8_t, 256> table;
        table.fill(-1);
        for (std::int8_t i = 0; i < 64; ++i) table[static_cast<std::uint8_t>(kAlphabet[i])] = i;
        return table;
    }();
    Bytes out;
    out.reserve(text.size() / 4 * 3);
    // Never cleared: older bits shift out, and after four symbols the low 24 bits are the current
    // group.
    std::uint32_t group = 0;
    int symbols = 0, padding = 0;
    for (const char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const int value = c == '=' ? 0 : values[static_cast<std::uint8_t>(c)];
        if (value < 0 || (padding > 0 && c != '=')) return std::nullopt;
        padding += c == '=';
        group = group << 6 | static_cast<std::uint32_t>(value);
        if (++symbols % 4 != 0) continue;
        // TQ== has two pads and yields one byte. A=== is refused, since one symbol carries just 6
        // bits.
        if (padding > 2) return std::nullopt;
        for (int k = 0; k < 3 - padding; ++k) out.push_back(static_cast<std::uint8_t>(group >> (16 - 8 * k)));
    }
    // Text without its padding is refused, while empty text gives an empty result.
    if (symbols % 4 != 0 || padding > 2) return std::nullopt;
    return out;
}

std::string hex(ByteView bytes) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string out;
    out.reserve(bytes.size() * 2);
    for (const std::uint8_t byte : bytes) out += {kDigits[byte >> 4], kDigits[byte & 15]};
    return out;
}

} // namespace eng
