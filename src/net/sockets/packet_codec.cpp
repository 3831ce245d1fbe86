/*
 * Reads packet fields out of a byte view and packs payloads into frames that start with their
 * length. The reading methods share one position, so fields have to be read in the order in which
 * they were written. Opcodes and lengths use the same 7-bit groups, but the opcode reader takes up
 * to five bytes and the length decoder gives up after four.
 */
#include "net/sockets/packet_codec.h"

#include "engine/text.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace lumivex {

// The caller must have checked that `size` bytes remain.
std::string LxPacketReader::ReadText(std::size_t size) {
    std::string text = eng::textOf(_data.subspan(_pos, size));
    _pos += size;
    return eng::validUtf8(text) ? text : eng::fromUtf32(eng::toUtf32(text));
}

std::string LxPacketReader::ReadString() {
    const std::int32_t count = ReadInt();
    if (count < 1 || static_cast<std::size_t>(count) > Remaining()) return {};
    return ReadText(static_cast<std::size_t>(count));
}

std::string LxPacketReader::ReadSizedCString(std::size_t size) {
    if (size > Remaining()) {
        _pos = _data.size();
        return {};
    }
    const eng::ByteView field = _data.subspan(_pos, size);
    const std::size_t end = _pos + size;
    std::string text =
        ReadText(static_cast<std::size_t>(std::find(field.begin(), field.end(), 0) - field.begin()));
    // ReadText moved just past the text: for "abc" in a field of 16 bytes it advanced by 3, and
    // this skips the other 13.
    _pos = end;
    return text;
}

std::uint32_t LxPacketReader::ReadPacketOpcode() {
    std::uint32_t value = 0;
    for (std::size_t group = 0; group < VleCodec::kMaxEncodedBytes && Remaining() > 0; ++group) {
        const std::uint8_t byte = ReadByte();
        // The fifth group is shifted by 28, so just its low four bits fit.
        value |= (byte & 0x7Fu) << (7 * group);
        if (byte < 0x80) break;
    }
    return value;
}

std::size_t VleCodec::Encode(std::uint32_t value, std::span<std::uint8_t, kMaxEncodedBytes> dest) {
    std::size_t count = 0;
    // 300 becomes 0xAC, 0x02.
    for (; value > 0x7F; value >>= 7) dest[count++] = static_cast<std::uint8_t>(value | 0x80);
    dest[count++] = static_cast<std::uint8_t>(value);
    return count;
}

std::optional<VleCodec::Decoded> VleCodec::TryDecode(eng::ByteView bytes) {
    std::uint32_t value = 0;
    for (std::size_t group = 0; group < std::min<std::size_t>(bytes.size(), 4); ++group) {
        value |= (bytes[group] & 0x7Fu) << (7 * group);
        if (bytes[group] < 0x80) return Decoded{value, group + 1};
    }
    // Bytes that end too early give the same result as a number that is too long.
    return std::nullopt;
}

eng::Bytes BuildVleFrame(eng::ByteView payload) {
    if (payload.size() > kMaxFramePayload) throw std::length_error("the payload is too long for one frame");
    std::array<std::uint8_t, VleCodec::kMaxEncodedBytes> header{};
    const std::size_t headerSize = VleCodec::Encode(static_cast<std::uint32_t>(payload.size()), header);
    eng::Bytes frame(headerSize + payload.size());
    std::copy(payload.begin(), payload.end(), std::copy_n(header.begin(), headerSize, frame.begin()));
    return frame;
}

} // namespace lumivex
