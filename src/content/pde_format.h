#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

/// The constants of ".pde" archives that the reader and the program that writes archives share.
///
/// A file is a sequence of segments: one allocation block, then 1024 data blocks. Data blocks are numbered
/// through the whole file, and each allocation entry names the next block of its chain, 0 at the end. Block 0
/// is the root directory.
namespace lumivex::pde {

inline constexpr std::uint32_t kBlockSize = 4096;
inline constexpr std::uint32_t kBlocksPerSegment = 1024;
inline constexpr std::uint32_t kSegmentSize = (kBlocksPerSegment + 1) * kBlockSize;

/// A directory is an array of records: kind, 119-byte name, first block and size.
inline constexpr std::uint32_t kRecordSize = 128;
inline constexpr std::uint32_t kNameSize = 119;
inline constexpr std::uint8_t kKindFile = 1, kKindDirectory = 2;

/// The file offset of block `b`.
constexpr std::int64_t OffsetOfBlock(std::uint32_t b) {
    return static_cast<std::int64_t>(b / kBlocksPerSegment) * kSegmentSize +
           static_cast<std::int64_t>(b % kBlocksPerSegment) * kBlockSize + kBlockSize;
}

/// Every byte of a file is stored XORed with the keystream at its offset modulo 4096. This is obfuscation,
/// not security; changing the two constants makes all existing archives unreadable.
inline constexpr std::uint32_t kKeySeed = 0x6C78'5045u;
inline constexpr std::uint32_t kKeyMultiplier = 0x9E37'79B1u;

inline constexpr std::array<std::uint8_t, kBlockSize> kKeystream = [] {
    std::array<std::uint8_t, kBlockSize> key{};
    std::uint32_t state = kKeySeed;
    for (std::uint8_t& byte : key) {
        state *= kKeyMultiplier;
        byte = static_cast<std::uint8_t>(state ^ state >> 8 ^ state >> 16 ^ state >> 24);
    }
    return key;
}();

/// Encodes or decodes bytes at `offset` of a file.
inline void ApplyKeystream(std::span<std::uint8_t> bytes, std::int64_t offset) {
    std::size_t phase = static_cast<std::size_t>(offset % kBlockSize);
    for (std::size_t done = 0; done < bytes.size();) {
        const std::size_t count =
            bytes.size() - done < kBlockSize - phase ? bytes.size() - done : kBlockSize - phase;
        for (std::size_t i = 0; i < count; ++i) bytes[done + i] ^= kKeystream[phase + i];
        done += count;
        phase = 0;
    }
}

/// ".cache" entries: 24 unused bytes, a flag, sizes, then the payload.
inline constexpr std::size_t kCachePrefix = 24;
inline constexpr std::uint8_t kFlagStored = 0x6E, kFlagShort = 0x6D, kFlagLong = 0x6F;
inline constexpr std::size_t kStoredPayload = 33;

} // namespace lumivex::pde
