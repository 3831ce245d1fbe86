/*
 * Relays TCP connections between a free loopback port and a service, and disturbs them on demand.
 * One thread does all the socket work in rounds about 1 ms apart: it applies the requested state,
 * accepts new clients, then moves bytes in both directions. The test's thread steers it only
 * through atomic flags, so the list of connections needs no lock. The destructor touches that list
 * only after the thread has been joined.
 */
#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <list>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

/// A phone's line to a service on loopback: it forwards every connection, falls silent and breaks.
class StallingProxy {
public:
    explicit StallingProxy(int servicePort) : _servicePort(servicePort) {
        // Port 0 lets the system pick a free port, which `getsockname` then writes back into
        // `address`.
        sockaddr_in address = Loopback(0);
        socklen_t size = sizeof address;
        if (bind(_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(_listener, 64) != 0 ||
            getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            throw std::runtime_error("the proxy can't listen");
        _port = ntohs(address.sin_port);
        // Started last, when the socket listens and the port is known.
        _thread = std::thread([this] { Run(); });
    }
    ~StallingProxy() {
        _ends = true;
        // The join must come before `Break`, which would otherwise change the list under the
        // running thread.
        _thread.join();
        Break();
        close(_listener);
    }
    StallingProxy(const StallingProxy&) = delete;
    StallingProxy& operator=(const StallingProxy&) = delete;

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(_port); }

    /// While it is silent, bytes and new connections wait; nothing is closed.
    void SetSilent(bool silent) { _silent = silent; }
    /// While it is down, connections are closed as they come.
    void SetDown(bool down) { _down = down; }
    /// The phone gets another address: the present connections stay silent for good, and new ones work.
    void ChangeNetwork() {
        // The thread clears the flag once it has marked the present connections. Waiting for that
        // ensures that a connection opened after this call returns is not marked as well.
        _networkChanges = true;
        while (_networkChanges) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

private:
    /// One direction of a connection.
    struct Pipe {
        int from, to;
        // Received but not yet sent on. Nothing more is read in this direction until it is empty,
        // so a slow receiver also slows the sender.
        std::string waiting;
    };
    struct Connection {
        // Client to service, then service to client. Each socket is the `from` of exactly one
        // pipe.
        std::array<Pipe, 2> pipes;
        bool isStranded = false;
    };

    static sockaddr_in Loopback(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        return address;
    }

    void Run() {
        while (!_ends) {
            if (_down) Break();
            if (_networkChanges) {
                for (Connection& connection : _connections) connection.isStranded = true;
                _networkChanges = false;
            }
            // A timeout of 0 only asks whether a client is waiting. During silence clients stay in
            // the listen queue, where the system can complete their connection although nobody
            // accepts it yet.
            pollfd waiting{.fd = _listener, .events = POLLIN, .revents = 0};
            while (!_silent && poll(&waiting, 1, 0) > 0) Accept();
            if (!_silent)
                std::erase_if(_connections, [](Connection& connection) {
                    // Stranded connections skip `Forward` but stay in the list, so their sockets
                    // remain open and the peers see silence rather than an end. `Forward` has
                    // already closed the sockets of those erased here.
                    return !connection.isStranded && !Forward(connection);
                });
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    void Accept() {
        const int client = accept4(_listener, nullptr, nullptr, SOCK_CLOEXEC);
        const int service = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in address = Loopback(_servicePort);
        // When the proxy is down or the service refuses, the client has already been accepted and
        // sees its connection end, not a refusal.
        if (_down || connect(service, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
            close(client);
            close(service);
            return;
        }
        // Set only after `connect`, which may therefore block. From here on a single thread can
        // serve all connections without getting stuck on one.
        for (const int end : {client, service}) fcntl(end, F_SETFL, O_NONBLOCK);
        _connections.push_back({{{{client, service, {}}, {service, client, {}}}}});
    }

    /// False once either end has closed.
    static bool Forward(Connection& connection) {
        for (Pipe& pipe : connection.pipes) {
            std::array<char, 65536> buffer;
            const ssize_t count =
                pipe.waiting.empty() ? recv(pipe.from, buffer.data(), buffer.size(), 0) : -1;
            if (count > 0) pipe.waiting.assign(buffer.data(), static_cast<std::size_t>(count));
            // `errno` counts only if `recv` ran and failed: after a successful read `waiting` is
            // filled, and with older bytes still waiting `recv` was skipped. EAGAIN just means
            // that nothing has arrived.
            const bool closed = count == 0 || (pipe.waiting.empty() && errno != EAGAIN);
            const ssize_t sent = pipe.waiting.empty()
                                     ? 0
                                     : send(pipe.to, pipe.waiting.data(), pipe.waiting.size(), MSG_NOSIGNAL);
            // A partial send keeps the rest for the next round: of 1000 bytes with 600 sent, 400
            // stay.
            if (sent > 0) pipe.waiting.erase(0, static_cast<std::size_t>(sent));
            // The end of one direction closes both, so a half-closed connection is not passed on.
            if (closed || (sent < 0 && errno != EAGAIN)) {
                Close(connection);
                return false;
            }
        }
        return true;
    }

    static void Close(const Connection& connection) {
        // Closing `to` as well would close every socket twice.
        for (const Pipe& pipe : connection.pipes) close(pipe.from);
    }
    void Break() {
        for (const Connection& connection : _connections) Close(connection);
        _connections.clear();
    }

    const int _servicePort;
    const int _listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int _port = 0;
    std::atomic<bool> _silent{false}, _down{false}, _networkChanges{false}, _ends{false};
    std::list<Connection> _connections; ///< the thread's own, while it runs
    std::thread _thread;
};
