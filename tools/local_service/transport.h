#pragma once

#include "tools/local_service/clock.h"
#include "tools/local_service/service.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace local_service {

struct Request {
    std::string Query(const std::string& key) const;
    int QueryInt(const std::string& key, int fallback = 0) const;
    /// `name` is in lower case.
    std::string Header(const std::string& name) const;

    std::string method;
    std::string path; ///< Decoded, without the query.
    std::map<std::string, std::string> query, headers;
    std::string body;
};

struct Response {
    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    /// If set, the body is this range of a file, read piece by piece.
    std::string file;
    std::int64_t fileOffset = 0, fileBytes = 0;
    /// Only its delay, cut and rate count here.
    Disturbance disturbance;
    /// Nothing is sent while this returns true. May be empty.
    std::function<bool()> isHeld;
};

/// The service's end of a WebSocket. What is sent before the handshake has finished follows it.
class Peer {
public:
    virtual ~Peer() = default;

    virtual void Send(std::string_view message, bool binary) = 0;
    void SendText(std::string_view text) { Send(text, false); }
    /// Cuts the connection. `onClosed` follows later, never inside this call.
    virtual void Close() = 0;

    std::function<void(std::string_view message, bool binary)> onMessage;
    std::function<void()> onClosed;
    /// Of what it sends. A host with a room full of bots stays far below, also after a broken connection.
    Allowance messages{500, 3000};
    /// Holds back what is sent from now on, keeping its order.
    int delayMilliseconds = 0;
    Silence silence;
};

/// HTTP and WebSockets on one port, and the one thread that everything in the service runs on.
class Transport {
public:
    using Respond = std::function<void(Response)>;
    static constexpr int kSwitchingProtocols = 101;

    struct Handlers {
        /// Calls `respond` once, now or later.
        std::function<void(const Request&, const Respond& respond)> request;
        /// By the header alone.
        std::function<bool(const Request&)> isSignedIn;
        /// Accepts the socket by returning the status `kSwitchingProtocols`.
        std::function<Response(const Request&, const std::shared_ptr<Peer>&)> upgrade;
        /// Twenty times a second.
        std::function<void()> tick;
    };

    /// Binds the port, or throws.
    Transport(const std::string& address, int port);
    ~Transport();

    int Port() const;
    void Start(Handlers handlers);
    /// Joins the threads; no handler runs afterwards.
    void Stop();

    /// Runs `work` on the service's thread and waits for it. Its exception is passed on.
    void Call(const std::function<void()>& work);
    /// Runs slow `work` on another thread, then `next` on the service's.
    void Offload(std::function<void()> work, std::function<void()> next);

private:
    struct Server;
    std::unique_ptr<Server> _server;
};

} // namespace local_service
