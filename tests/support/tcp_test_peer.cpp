/*
 * Plays both servers of the game over real sockets, with one thread that polls two endpoints.
 * Bytes collect per endpoint until a frame is complete; the frame is deciphered, recorded and
 * matched with an answer, which waits in a queue sorted by time until it is enciphered and
 * written. The channel port accepts a seed exchange first, which sets the XOR states for
 * everything after it. One mutex guards the state shared with the test's calls, and the thread
 * gives it up while it polls.
 */
#include "tests/support/tcp_test_peer.h"

#include "net/net_settings.h"
#include "net/sockets/ciphers.h"
#include "net/sockets/packet_codec.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <utility>

namespace lumivex {
namespace {

using Clock = std::chrono::steady_clock;
using Payloads = std::vector<eng::Bytes>;

/// A listening socket and its latest connection.
struct Endpoint {
    // Non-blocking, so that `accept4` returns at once when no client is waiting.
    Endpoint() : listener(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        auto* generic = reinterpret_cast<sockaddr*>(&address);
        if (bind(listener, generic, size) != 0 || listen(listener, 4) != 0 ||
            getsockname(listener, generic, &size) != 0)
            throw std::runtime_error("the test peer cannot listen");
        port = ntohs(address.sin_port);
    }
    ~Endpoint() {
        Close();
        close(listener);
    }
    Endpoint(const Endpoint&) = delete;
    Endpoint& operator=(const Endpoint&) = delete;

    // Forgets what belongs to the connection, but keeps the recorded packets and the chosen
    // answers, which outlive a reconnect.
    void Close() {
        if (client >= 0) close(std::exchange(client, -1));
        unread.clear();
        handshakeDone = false;
    }
    void AcceptAndRead() {
        if (const int accepted = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC); accepted >= 0) {
            // A new client replaces the old one, and half a frame left by the old one must not run
            // into the new stream.
            Close();
            client = accepted;
            const int on = 1;
            // Otherwise the system may hold small writes back and join them, which would undo
            // delivery in pieces.
            setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        }
        if (client < 0) return;
        std::array<std::uint8_t, 4096> chunk;
        // One read of at most 4096 bytes per round; the rest of a longer message follows in the
        // next rounds.
        const ssize_t count = recv(client, chunk.data(), chunk.size(), MSG_DONTWAIT);
        if (count == 0) Close();
        if (count > 0) unread.insert(unread.end(), chunk.begin(), chunk.begin() + count);
    }
    std::optional<eng::Bytes> TakeFrame() {
        const auto length = VleCodec::TryDecode(unread);
        // An incomplete frame stays untouched until more bytes arrive. If the prefix takes 1 byte
        // and says 3, then 4 bytes must be there; the last 3 are the payload and all 4 are
        // removed.
        if (!length || unread.size() < length->bytesUsed + length->value) return std::nullopt;
        const auto start = unread.begin() + static_cast<std::ptrdiff_t>(length->bytesUsed);
        eng::Bytes payload(start, start + length->value);
        unread.erase(unread.begin(), start + length->value);
        return payload;
    }
    void Write(eng::ByteView bytes, const TcpTestPeer::Delivery& delivery) {
        // The cut counts bytes on the wire, including length prefixes, and can fall inside a
        // frame. With 100 bytes, a cut after 30 and pieces of 8, the writes are 8, 8, 8 and 6,
        // then the connection closes.
        bytes = bytes.first(std::min(bytes.size(), delivery.cutAfter.value_or(bytes.size())));
        while (!bytes.empty() && client >= 0) {
            const std::size_t size =
                delivery.pieceSize ? std::min(delivery.pieceSize, bytes.size()) : bytes.size();
            const ssize_t sent = send(client, bytes.data(), size, MSG_NOSIGNAL);
            if (sent <= 0) return;
            bytes = bytes.subspan(static_cast<std::size_t>(sent));
            // Without a gap the pieces would arrive together.
            if (delivery.pieceSize) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        if (delivery.cutAfter) Close();
    }

    int listener;
    int port = 0;
    int client = -1;
    bool handshakeDone = false;
    eng::Bytes unread;
    std::vector<TcpTestPeer::Packet> received;
    std::map<int, TcpTestPeer::Answer> answers;
};

void WriteField(LxPacketWriter& writer, const std::string& text, std::size_t size) {
    eng::Bytes field(text.begin(), text.end());
    // Pads with zeros or cuts to exactly `size` bytes. The size counts bytes, not letters, and
    // accented letters take more than one.
    field.resize(size);
    writer.WriteRaw(field);
}

} // namespace

// Expects the mutex to be held by whoever calls `Serve` or `Send`, since both change queues,
// sockets and cipher states.
struct TcpTestPeer::State {
    struct Due {
        Clock::time_point time;
        Port port;
        Payloads payloads;
    };

    State(const NetSettings& given, std::uint8_t seed) : settings(given), serverSeed(seed) {}
    Endpoint& At(Port port) { return port == Port::Game ? game : channel; }

    void Run() {
        while (!stopping) {
            std::vector<pollfd> watched;
            {
                // Held for one round only and released before the poll, so that the test's calls
                // get their turn.
                const std::lock_guard lock(mutex);
                Serve(Port::Game);
                Serve(Port::Channel);
                // The queue is sorted by time, so the first entry that isn't due ends the search.
                while (!due.empty() && due.front().time <= Clock::now()) {
                    Send(due.front().port, due.front().payloads, {});
                    due.erase(due.begin());
                }
                // A missing client is -1, which `poll` skips.
                for (const int handle : {game.listener, game.client, channel.listener, channel.client})
                    watched.push_back({handle, POLLIN, 0});
            }
            // The limit of 2 ms makes the loop notice delayed answers and `stopping` even when no
            // bytes arrive.
            poll(watched.data(), watched.size(), 2);
        }
    }

    void Serve(Port port) {
        Endpoint& endpoint = At(port);
        endpoint.AcceptAndRead();
        while (std::optional<eng::Bytes> payload = endpoint.TakeFrame()) {
            // The first frame of a channel connection is the seed. It is neither recorded nor
            // answered through the queue.
            if (port == Port::Channel && !endpoint.handshakeDone) {
                Handshake(*payload);
                continue;
            }
            if (port == Port::Game)
                DesCfb64(settings.FixedDesKey).DecryptInPlace(*payload);
            else
                XorCodec::DecodeInPlace(*payload, xorIn);
            endpoint.received.push_back(
                {*payload, std::chrono::duration<double>(Clock::now() - started).count()});

            LxPacketReader reader(*payload);
            // The opcode is one byte on the game port and a short on the channel. The reader then
            // stands behind it, where `GameAnswer` reads on.
            const int opcode = port == Port::Game ? reader.ReadByte() : reader.ReadShort();
            // An opcode that no test has set gets a default entry here: usual payloads, no delay.
            const Answer answer = endpoint.answers[opcode];
            const Payloads usual = port == Port::Game ? GameAnswer(opcode, reader) : ChannelAnswer(opcode);
            const Due entry{Clock::now() + std::chrono::milliseconds(answer.delayMs), port,
                            answer.payloads.value_or(usual)};
            // Goes behind entries with the same time, which keeps the order of requests. A request
            // at 0 ms with a delay of 50 is answered after one that came at 10 ms without delay.
            due.insert(std::ranges::upper_bound(due, entry.time, {}, &Due::time), entry);
        }
    }

    void Handshake(eng::Bytes seed) {
        std::uint32_t state = settings.ClientOutXorInit;
        XorCodec::DecodeInPlace(seed, state);
        // Exactly one byte with the expected value is accepted; anything else ends the connection.
        if (seed != eng::Bytes{settings.ClientSeedByte}) return channel.Close();
        eng::Bytes answer{serverSeed, 0x5A, 0xC3};
        state = settings.ClientInXorInit;
        XorCodec::EncodeInPlace(answer, state);
        // Written directly, because `Send` would encipher with `xorOut`, which gets its value only
        // below.
        channel.Write(BuildVleFrame(answer), {});
        // Each direction is keyed by its sender's seed: the client's for what comes in, the peer's
        // for what goes out.
        xorIn = XorCodec::SeedState(settings.ClientSeedByte);
        xorOut = XorCodec::SeedState(serverSeed);
        channel.handshakeDone = true;
    }

    // Opcodes stand as numbers here, so that a wrong constant in the game shows.
    Payloads GameAnswer(int opcode, LxPacketReader& request) {
        LxPacketWriter writer;
        switch (opcode) {
        case 0: {
            // The number must be read before the name, as it comes first in the request. It is
            // sent back so that the client can match the reply to its call.
            const int id = request.ReadInt();
            const auto text = rpcReplies.find(request.ReadString());
            if (text == rpcReplies.end()) return {};
            return {writer.WriteByte(0).WriteInt(id).WriteString(text->second).ToArray()};
        }
        case 1:
            // Two payloads: the number from the request comes back, and the wallet text follows in
            // a frame of its own.
            return {writer.WriteByte(1).WriteLong(request.ReadLong()).ToArray(),
                    LxPacketWriter().WriteByte(32).WriteString(kWalletText).ToArray()};
        case 3:
            // Leads the client to the second endpoint. Ports above 32767 turn negative in the cast
            // but keep their 16 bits: 50000 is written as -15536.
            writer.WriteByte(3).WriteInt(0).WriteInt(0).WriteShort(static_cast<std::int16_t>(channel.port));
            return {writer.WriteString("127.0.0.1").ToArray()};
        case 36:
            return {RoomListPayload({kCreatedRoomUid, 9})};
        case 38:
            // The same uid stands in the list for opcode 36, so a created room can be found there.
            return {writer.WriteByte(54).WriteInt(0).WriteInt(kCreatedRoomUid).ToArray()};
        default:
            return {};
        }
    }

    static Payloads ChannelAnswer(int opcode) {
        if (opcode == 2) return {LxPacketWriter().WriteShort(16).ToArray()};
        if (opcode == 100) return {LxPacketWriter().WriteShort(102).ToArray()};
        return {};
    }

    void Send(Port port, const Payloads& payloads, const Delivery& delivery) {
        eng::ByteWriter frames;
        // A copy on purpose, since the ciphers work in place and the caller's payload must stay
        // readable.
        for (eng::Bytes payload : payloads) {
            if (port == Port::Game)
                DesCfb64(settings.FixedDesKey).EncryptInPlace(payload);
            else
                XorCodec::EncodeInPlace(payload, xorOut);
            frames.add(eng::ByteView(BuildVleFrame(payload)));
        }
        // All frames go out as one block, so several can arrive in one read and a piece can span
        // two of them. Without a client the bytes are dropped.
        At(port).Write(frames.bytes(), delivery);
    }

    const NetSettings settings;
    const std::uint8_t serverSeed;
    const Clock::time_point started = Clock::now();
    std::mutex mutex;
    Endpoint game, channel;
    std::uint32_t xorIn = 0, xorOut = 0;
    std::map<std::string, std::string> rpcReplies;
    std::vector<Due> due;
    std::atomic<bool> stopping{false};
    std::thread thread;
};

eng::Bytes TcpTestPeer::RoomListPayload(const std::vector<int>& roomUids) {
    LxPacketWriter writer;
    writer.WriteByte(51);
    for (const int uid : roomUids) {
        writer.WriteInt(uid).WriteByte(1);
        // Only the low 16 bits appear in the name: `kCreatedRoomUid` is 5 * 65536 + 7 = 327687 and
        // gives number 7.
        WriteField(writer, "Phòng " + std::to_string(uid & 0xFFFF), 64);
        WriteField(writer, "Bến Cảng", 256);
        writer.WriteByte(4);
        WriteField(writer, "Chủ Phòng", 64);
        writer.WriteBool(true).WriteByte(8).WriteByte(3).WriteLong(1013);
        writer.WriteRaw(eng::Bytes(5 + 128 + 1, 0xEE));
    }
    // A zero in the place of the next uid ends the list, so an empty list is just the opcode and
    // that zero.
    return writer.WriteInt(0).ToArray();
}

TcpTestPeer::TcpTestPeer(const NetSettings& settings, std::uint8_t serverSeed)
    : _state(std::make_unique<State>(settings, serverSeed)) {
    // The thread starts once the state is complete. Its plain pointer stays valid because the
    // destructor joins before the state is freed.
    _state->thread = std::thread([state = _state.get()] { state->Run(); });
}

TcpTestPeer::~TcpTestPeer() {
    // Answers that are still delayed at this point are never sent.
    _state->stopping = true;
    _state->thread.join();
}

// Needs no lock: the port is fixed before the thread starts.
int TcpTestPeer::PortNumber(Port port) const { return _state->At(port).port; }

bool TcpTestPeer::IsReady(Port port) const {
    const std::lock_guard lock(_state->mutex);
    return port == Port::Game ? _state->game.client >= 0 : _state->channel.handshakeDone;
}

std::vector<TcpTestPeer::Packet> TcpTestPeer::Received(Port port) const {
    const std::lock_guard lock(_state->mutex);
    // Returns a copy made under the lock, as the thread may append at any moment.
    return _state->At(port).received;
}

void TcpTestPeer::SetRpcReply(const std::string& rpcName, const std::string& text) {
    const std::lock_guard lock(_state->mutex);
    _state->rpcReplies[rpcName] = text;
}

void TcpTestPeer::SetAnswer(Port port, int opcode, const Answer& answer) {
    const std::lock_guard lock(_state->mutex);
    // Applies to requests read from now on; an answer already in the queue keeps its payloads and
    // time.
    _state->At(port).answers[opcode] = answer;
}

void TcpTestPeer::Send(Port port, const std::vector<eng::Bytes>& payloads, const Delivery& delivery) {
    // Goes out at once, ahead of delayed answers. The lock is held until the last piece is
    // written, so the peer reads and answers nothing during a slow delivery.
    const std::lock_guard lock(_state->mutex);
    _state->Send(port, payloads, delivery);
}

void TcpTestPeer::Send(Port port, const eng::Bytes& payload) { Send(port, Payloads(1, payload), {}); }

} // namespace lumivex
