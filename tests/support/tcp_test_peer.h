#pragma once

#include "engine/store.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace lumivex {

struct NetSettings;

/// Plays the game server and the channel server on two free loopback ports, on a thread of its own. It
/// records every deciphered payload and gives the usual answers unless a test says otherwise.
class TcpTestPeer {
public:
    enum class Port { Game, Channel };
    struct Packet {
        eng::Bytes payload;
        double seconds = 0; ///< since the peer started
    };
    struct Answer {
        /// None keeps the usual payloads; an empty list withholds the answer.
        std::optional<std::vector<eng::Bytes>> payloads;
        int delayMs = 0;
    };
    struct Delivery {
        std::size_t pieceSize = 0; ///< 0 sends everything in one write
        /// Closes the connection after that many bytes.
        std::optional<std::size_t> cutAfter;
    };

    /// What the usual answers contain.
    static constexpr int kCreatedRoomUid = 5 << 16 | 7;
    static constexpr const char* kWalletText = "{ gp = 111, mb = 22, tb = 3 }";
    static eng::Bytes RoomListPayload(const std::vector<int>& roomUids);

    /// Takes the key, the XOR start values and the client's seed from the settings.
    TcpTestPeer(const NetSettings& settings, std::uint8_t serverSeed);
    ~TcpTestPeer();

    int PortNumber(Port port) const;
    /// A client is connected, and on the channel port it has sent the right seed.
    bool IsReady(Port port) const;
    std::vector<Packet> Received(Port port) const;

    /// A request whose name has no text is not answered.
    void SetRpcReply(const std::string& rpcName, const std::string& text);
    void SetAnswer(Port port, int opcode, const Answer& answer);
    /// One frame for each payload, which may be empty.
    void Send(Port port, const std::vector<eng::Bytes>& payloads, const Delivery& delivery);
    void Send(Port port, const eng::Bytes& payload);

private:
    struct State;
    std::unique_ptr<State> _state;
};

} // namespace lumivex
