#pragma once

#include "engine/store.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

/// The payloads of both TCP protocols: little-endian numbers and UTF-8 texts.
namespace lumivex {

class LxPacketWriter {
public:
    LxPacketWriter& WriteByte(std::uint8_t value) { return Add(value); }
    LxPacketWriter& WriteBool(bool value) { return WriteByte(value ? 1 : 0); }
    LxPacketWriter& WriteShort(std::int16_t value) { return Add(value); }
    LxPacketWriter& WriteInt(std::int32_t value) { return Add(value); }
    LxPacketWriter& WriteLong(std::int64_t value) { return Add(value); }
    LxPacketWriter& WriteFloat(float value) { return Add(value); }
    LxPacketWriter& WriteRaw(eng::ByteView bytes) { return Add(bytes); }
    /// The number of bytes as a 32-bit integer, then the bytes.
    LxPacketWriter& WriteString(std::string_view text) {
        return WriteInt(static_cast<std::int32_t>(text.size())).Add(text);
    }
    eng::Bytes ToArray() const { return _bytes.bytes(); }

private:
    template <class T> LxPacketWriter& Add(T value) {
        _bytes.add(value);
        return *this;
    }
    eng::ByteWriter _bytes;
};

/// Never fails. Unlike `eng::ByteReader`, a number that does not fit reads as 0 and leaves the position where
/// it is, which is what the protocols expect. The bytes must outlive the reader.
class LxPacketReader {
public:
    explicit LxPacketReader(eng::ByteView data) : _data(data) {}

    eng::ByteView RawData() const { return _data; }
    std::size_t Remaining() const { return _data.size() - _pos; }

    std::uint8_t ReadByte() { return Read<std::uint8_t>(); }
    bool ReadBool() { return ReadByte() != 0; }
    std::int16_t ReadShort() { return Read<std::int16_t>(); }
    std::int32_t ReadInt() { return Read<std::int32_t>(); }
    std::int64_t ReadLong() { return Read<std::int64_t>(); }
    /// Empty, with only the count consumed, when the count is not positive or too large.
    std::string ReadString();
    /// A field of fixed size, up to its first zero byte. A field that is cut reads as empty and consumes the
    /// rest.
    std::string ReadSizedCString(std::size_t size);
    /// Up to five 7-bit groups.
    std::uint32_t ReadPacketOpcode();

private:
    template <class T> T Read() {
        if (Remaining() < sizeof(T)) return 0;
        _pos += sizeof(T);
        return eng::ByteReader(_data).at<T>(_pos - sizeof(T));
    }
    std::string ReadText(std::size_t size);

    eng::ByteView _data;
    std::size_t _pos = 0;
};

/// Numbers as 7-bit groups, the least significant first; the top bit says that another group follows.
struct VleCodec {
    static constexpr std::size_t kMaxEncodedBytes = 5;
    struct Decoded {
        std::uint32_t value;
        std::size_t bytesUsed;
    };
    /// Returns the number of bytes written.
    static std::size_t Encode(std::uint32_t value, std::span<std::uint8_t, kMaxEncodedBytes> dest);
    /// None when the number does not end within four bytes.
    static std::optional<Decoded> TryDecode(eng::ByteView bytes);
};

/// A reader takes at most three length bytes.
inline constexpr std::size_t kMaxFrameLengthBytes = 3;
inline constexpr std::size_t kMaxFramePayload = (std::size_t{1} << 21) - 1;

/// The length, then the payload. Throws std::length_error above `kMaxFramePayload`.
eng::Bytes BuildVleFrame(eng::ByteView payload);

} // namespace lumivex
