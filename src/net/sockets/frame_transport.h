#pragma once

#include "engine/network.h"

#include <cstddef>

/// Frames on a TCP socket. Closing the socket ends every wait with `eng::NetworkError`.
namespace lumivex {

/// One write, queued inside the call: frames leave in the order in which they were enciphered.
eng::Task<> WriteVleFrameRawAsync(eng::TcpSocket& socket, eng::ByteView payload);
/// The payload, which may be empty. The socket must outlive these two tasks.
eng::Task<eng::Bytes> ReadVleFrameRawAsync(eng::TcpSocket& socket);
eng::Task<eng::Bytes> ReadExactAsync(eng::TcpSocket& socket, std::size_t count);

} // namespace lumivex
