#include "net/sockets/frame_transport.h"

#include "net/sockets/packet_codec.h"

namespace lumivex {
namespace {

eng::Task<eng::Bytes> ReadOrFail(eng::TcpSocket& socket, std::size_t count, const char* endOfStream) {
    if (count == 0) co_return eng::Bytes();
    try {
        co_return co_await socket.read(count);
    } catch (const eng::NetworkError&) {
        throw eng::NetworkError(endOfStream);
    }
}

} // namespace

eng::Task<> WriteVleFrameRawAsync(eng::TcpSocket& socket, eng::ByteView payload) {
    co_await socket.write(BuildVleFrame(payload));
}

eng::Task<eng::Bytes> ReadVleFrameRawAsync(eng::TcpSocket& socket) {
    std::size_t length = 0;
    for (std::size_t group = 0; group < kMaxFrameLengthBytes; ++group) {
        const eng::Bytes byte = co_await ReadOrFail(socket, 1, "Socket closed");
        length |= std::size_t{byte[0] & 0x7Fu} << (7 * group);
        if (byte[0] < 0x80) break;
    }
    co_return co_await ReadExactAsync(socket, length);
}

eng::Task<eng::Bytes> ReadExactAsync(eng::TcpSocket& socket, std::size_t count) {
    return ReadOrFail(socket, count, "Unexpected EOF");
}

} // namespace lumivex
