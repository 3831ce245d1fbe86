/*
 * Wraps a payload as a cache entry, either stored behind a zeroed header or packed with a
 * Lempel-Ziv scheme. Packed walks the payload once: MatchFinder looks for an earlier copy of the
 * coming bytes, and Steps writes either a literal byte or a reference back. PackedCache then picks
 * the header size and falls back to StoredCache when packing doesn't pay.
 */
#include "tools/sample_content/formats/cache_file.h"

#include "content/pde_format.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace pde = lumivex::pde;

namespace sample {

namespace {

/// The last bytes are always written as literals; the unpacker relies on it.
constexpr std::size_t kPlainEnd = 10, kNoCopyEnd = 4;
// Both limits follow from the widest form in Steps::Copy: 17 bits of offset, and 8 bits that hold
// the length less 3.
constexpr std::size_t kFarthest = 0x1FFFF, kLongest = 258;
/// The number of earlier positions with the same three bytes that are tried.
constexpr int kMaxChainLength = 24;
constexpr std::uint32_t kNoPosition = 0xFFFFFFFFu;

/// Finds earlier matches by a hash of three bytes, newest first.
class MatchFinder {
public:
    // Positions are kept in 32 bits and kNoPosition is reserved, so the data must be smaller than
    // 4 GiB.
    explicit MatchFinder(eng::ByteView data) : _data(data), _previous(data.size(), kNoPosition) {
        _newest.fill(kNoPosition);
    }

    struct Match {
        std::size_t offset = 0, length = 0;
    };

    // Needs at least kPlainEnd bytes from `at` on, or `maximum` could wrap and Hash read past the
    // end. A match may run beyond `at` itself: in 20 equal bytes, position 1 matches position 0
    // with offset 1 and length 15, which leaves the last 4 as literals.
    Match Find(std::size_t at) const {
        Match best;
        const std::size_t maximum = std::min(kLongest, _data.size() - kNoCopyEnd - at);
        std::uint32_t position = _newest[Hash(at)];
        // Each step leads to an older position, so the first one that is too far ends the search.
        for (int tries = 0; position != kNoPosition && at - position <= kFarthest && tries < kMaxChainLength;
             ++tries) {
            std::size_t length = 0;
            while (length < maximum && _data[position + length] == _data[at + length]) ++length;
            // On equal lengths the nearer match stays, as a smaller offset may fit a shorter form.
            if (length > best.length) best = {at - position, length};
            position = _previous[position];
        }
        // Different bytes can share a hash, so a candidate may match fewer than three bytes; that
        // counts as no match.
        return best.length >= 3 ? best : Match{};
    }

    // Must be called after Find for the same position, or Find would match the position with
    // itself. Positions must come in rising order to keep the chains newest first.
    void Remember(std::size_t at) {
        if (at + 3 > _data.size()) return;
        std::uint32_t& newest = _newest[Hash(at)];
        _previous[at] = newest;
        newest = static_cast<std::uint32_t>(at);
    }

private:
    std::size_t Hash(std::size_t at) const {
        const std::uint32_t three = _data[at] | _data[at + 1] << 8 | _data[at + 2] << 16;
        // The product wraps at 32 bits and its upper 16 remain, which always index the 65,536
        // slots of _newest.
        return three * 2654435761u >> 16;
    }

    eng::ByteView _data;
    std::array<std::uint32_t, 65'536> _newest;
    std::vector<std::uint32_t> _previous;
};

/// Writes the steps; each has one bit in a control word that precedes every 31 of them.
class Steps {
public:
    void Plain(std::uint8_t byte) {
        Begin(false);
        _out.push_back(byte);
    }

    // Picks the first form that fits; the low two bits tell the forms apart. Offset 100 with
    // length 5 gives 100 << 6 | 2 << 2 | 2 = 0x190A, written as 0A 19. The last two forms share
    // the tag 3: the three-byte one has a length field of at least 1, so 0 in those five bits
    // marks the four-byte one.
    void Copy(std::size_t offset, std::size_t length) {
        Begin(true);
        const auto back = static_cast<std::uint32_t>(offset), count = static_cast<std::uint32_t>(length);
        if (length == 3 && offset < 64)
            Number(back << 2, 1);
        else if (length == 3 && offset < 16'384)
            Number(back << 2 | 1, 2);
        else if (length <= 18 && offset < 1'024)
            Number(back << 6 | (count - 3) << 2 | 2, 2);
        else if (length <= 33)
            Number(back << 7 | (count - 2) << 2 | 3, 3);
        else
            Number(back << 15 | (count - 3) << 7 | 3, 4);
    }

    eng::Bytes Take() { return std::move(_out); }

private:
    void Begin(bool copy) {
        // The control word is reserved before its steps and filled in as they arrive. Bit 31 is
        // set from the start and belongs to no step.
        if (_steps == 31) {
            _steps = 0;
            _control = _out.size();
            Number(1u << 31, 4);
        }
        if (copy)
            _out[_control + static_cast<std::size_t>(_steps / 8)] |=
                static_cast<std::uint8_t>(1 << _steps % 8);
        ++_steps;
    }
    void Number(std::uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) _out.push_back(static_cast<std::uint8_t>(value >> 8 * i));
    }

    eng::Bytes _out;
    std::size_t _control = 0;
    // Starts as if a word were full, so that the first step opens one.
    int _steps = 31;
};

eng::Bytes Packed(eng::ByteView data) {
    MatchFinder finder(data);
    Steps steps;
    std::size_t at = 0;
    while (at + kPlainEnd <= data.size()) {
        const MatchFinder::Match match = finder.Find(at);
        if (match.length == 0) {
            finder.Remember(at);
            steps.Plain(data[at++]);
            continue;
        }
        steps.Copy(match.offset, match.length);
        // Positions inside the copy are remembered too, so later matches can start there.
        for (const std::size_t end = at + match.length; at < end; ++at) finder.Remember(at);
    }
    while (at < data.size()) steps.Plain(data[at++]);
    return steps.Take();
}

} // namespace

eng::Bytes StoredCache(eng::ByteView payload) {
    return eng::ByteWriter().zeros(pde::kStoredPayload).add(payload).take();
}

eng::Bytes PackedCache(eng::ByteView payload) {
    const eng::Bytes packed = Packed(payload);
    // The short header has one byte for each size, and the packed size includes the header. A
    // payload of 100 bytes packed into 40 is written with sizes 43 and 100.
    const bool isShort = payload.size() < 256 && packed.size() + 3 < 256;
    const std::size_t header = isShort ? 3 : 9;
    // Entries as short as the header of a stored one are treated as corrupt.
    const std::size_t total = pde::kCachePrefix + header + packed.size();
    if (total >= pde::kStoredPayload + payload.size() || total <= pde::kStoredPayload)
        return StoredCache(payload);
    eng::ByteWriter out;
    out.zeros(pde::kCachePrefix).add(isShort ? pde::kFlagShort : pde::kFlagLong);
    if (isShort) {
        out.add(static_cast<std::uint8_t>(packed.size() + header))
            .add(static_cast<std::uint8_t>(payload.size()));
    } else {
        out.add(static_cast<std::uint32_t>(packed.size() + header));
        out.add(static_cast<std::uint32_t>(payload.size()));
    }
    return out.add(eng::ByteView(packed)).take();
}

} // namespace sample
