#include "content/pde_archive_reader.h"
#include "content/pde_format.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace lumivex {

namespace {

/// No asset comes near this limit; a damaged size field would request 4 GiB.
constexpr std::uint32_t kSizeLimit = 512u << 20;
/// The densest packing is a copy of 258 bytes written in 4.
constexpr std::uint64_t kMaxExpansion = 65;
/// How many literals follow before the next set bit of a control word's low four.
constexpr std::uint8_t kByteLimit[16] = {4, 0, 1, 0, 2, 0, 1, 0, 3, 0, 1, 0, 2, 0, 1, 0};
/// Slack that copies may write past the end.
constexpr std::size_t kSlack = 16;
/// The longest copy, rounded up to whole steps of the fast loop.
constexpr std::int64_t kLongestCopy = 288;

std::uint32_t Load32(const std::uint8_t* from) {
    std::uint32_t value;
    std::memcpy(&value, from, 4);
    return value;
}

/// Repeats `length` bytes from `offset` bytes back.
struct Copy {
    std::int64_t offset, length;
    int consumed;
};

inline Copy DecodeCopy(std::uint32_t fetch) {
    switch (fetch & 3) {
    case 0:
        return {(fetch & 0xFF) >> 2, 3, 1};
    case 1:
        return {(fetch & 0xFFFF) >> 2, 3, 2};
    case 2:
        return {(fetch & 0xFFFF) >> 6, ((fetch >> 2) & 15) + 3, 2};
    default:
        break;
    }
    if ((fetch & 127) != 3) return {(fetch >> 7) & 0x1FFFF, ((fetch >> 2) & 31) + 2, 3};
    return {fetch >> 15, ((fetch >> 7) & 255) + 3, 4};
}

class Unpacker {
public:
    Unpacker(eng::ByteView payload, std::uint32_t size)
        : _source(payload.data()), _sourceSize(static_cast<std::int64_t>(payload.size())), _size(size),
          _bytes(size + kSlack) {}

    eng::Bytes Run() {
        RunFast();
        RunChecked();
        CopyRest();
        _bytes.resize(static_cast<std::size_t>(_size));
        return std::move(_bytes);
    }

private:
    /// The fast path of RunChecked, for when both buffer ends are far away and every copy has a valid source.
    /// It writes whole chunks; bytes written past the last valid one are cleared at the end.
    void RunFast() {
        std::uint8_t* const out = _bytes.data();
        const std::uint8_t* const source = _source;
        const std::int64_t lastIn = _sourceSize - 8, lastOut = _size - kLongestCopy - 16;
        std::int64_t in = _in, at = _out, exactEnd = 0, dirtyEnd = 0;
        std::uint32_t control = _control;
        while (in <= lastIn && at <= lastOut) {
            if (control == 1) {
                control = Load32(source + in);
                in += 4;
                continue;
            }
            const std::uint32_t fetch = Load32(source + in);
            if ((control & 1) == 0) {
                std::memcpy(out + at, &fetch, 4);
                exactEnd = std::max(exactEnd, at + 4);
                const int count = kByteLimit[control & 15];
                at += count;
                in += count;
                control >>= count;
                continue;
            }
            const Copy copy = DecodeCopy(fetch);
            const std::int64_t from = at - copy.offset;
            if (from < 0 || copy.offset == 0) break;
            const std::int64_t written = (copy.length + 2) / 3 * 3 + 1;
            if (copy.offset >= 16) {
                std::int64_t done = 0;
                do {
                    std::memcpy(out + at + done, out + from + done, 16);
                    done += 16;
                } while (done < written);
                dirtyEnd = std::max(dirtyEnd, at + done);
            } else {
                for (std::int64_t i = 0; i < written; ++i) out[at + i] = out[from + i];
            }
            exactEnd = std::max(exactEnd, at + written);
            at += copy.length;
            in += copy.consumed;
            control >>= 1;
        }
        if (dirtyEnd > exactEnd)
            std::memset(out + exactEnd, 0, static_cast<std::size_t>(dirtyEnd - exactEnd));
        _in = in;
        _out = at;
        _control = control;
    }

    void RunChecked() {
        const auto capacity = static_cast<std::int64_t>(_bytes.size());
        for (;;) {
            if (_control == 1) {
                if (_in + 4 > _sourceSize) return;
                _control = Load32(_source + _in);
                _in += 4;
            }
            if (_in + 4 > _sourceSize) return;
            const std::uint32_t fetch = Load32(_source + _in);
            if (_control & 1) {
                const Copy copy = DecodeCopy(fetch);
                for (std::int64_t step = 0; step < copy.length; step += 3) {
                    const std::int64_t from = _out - copy.offset + step, to = _out + step;
                    if (from < 0 || from + 3 >= capacity || to + 3 >= capacity) continue;
                    for (std::int64_t i = 0; i < 4; ++i) {
                        _bytes[static_cast<std::size_t>(to + i)] = _bytes[static_cast<std::size_t>(from + i)];
                    }
                }
                _out += copy.length;
                _in += copy.consumed;
                _control >>= 1;
            } else {
                if (_out > _size - 10) return;
                std::memcpy(_bytes.data() + _out, &fetch, 4);
                const int count = kByteLimit[_control & 15];
                _out += count;
                _in += count;
                _control >>= count;
            }
        }
    }

    /// The last bytes are stored as literals, with a gap where a control word would be.
    void CopyRest() {
        while (_out < _size && _in < _sourceSize) {
            if (_control == 1) {
                _control = 1u << 31;
                _in += 4;
            } else {
                _bytes[static_cast<std::size_t>(_out++)] = _source[_in++];
                _control >>= 1;
            }
        }
    }

    const std::uint8_t* _source;
    std::int64_t _sourceSize, _size;
    eng::Bytes _bytes;
    std::int64_t _in = 0, _out = 0;
    std::uint32_t _control = 1;
};

} // namespace

eng::Bytes PdeArchiveReader::UnpackCache(eng::ByteView raw, bool strip8) {
    if (raw.size() <= pde::kStoredPayload) throw std::runtime_error("Cache data too short");
    const std::uint8_t flag = raw[pde::kCachePrefix];
    if ((flag & 1) == 0) {
        const eng::ByteView rest = raw.subspan(std::min(raw.size(), pde::kStoredPayload + (strip8 ? 8 : 0)));
        return {rest.begin(), rest.end()};
    }
    std::uint32_t size = 0;
    std::size_t payload = 0;
    if (flag == pde::kFlagShort) {
        size = raw[pde::kCachePrefix + 2];
        payload = pde::kCachePrefix + 3;
    } else if (flag == pde::kFlagLong) {
        size = Load32(raw.data() + pde::kCachePrefix + 5);
        payload = pde::kStoredPayload;
    } else {
        throw std::runtime_error(fmt::format("Unknown PDE cache flag 0x{:02X}", flag));
    }
    if (size > kSizeLimit || size > raw.size() * kMaxExpansion)
        throw std::runtime_error(fmt::format("PDE cache of {} bytes is too large", size));
    eng::Bytes bytes = Unpacker(raw.subspan(payload), size).Run();
    if (strip8) bytes.erase(bytes.begin(), bytes.begin() + std::min<std::ptrdiff_t>(8, size));
    return bytes;
}

} // namespace lumivex
