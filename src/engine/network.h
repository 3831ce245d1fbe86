#pragma once

#include "engine/store.h"
#include "engine/task.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// HTTP, WebSocket and TCP clients. No call blocks: the work is done on the engine's network threads.
///
/// Certificates and host names are always checked. WebSockets, and requests that carry a body or an
/// Authorization header, need TLS unless they go to loopback. No error text contains a URL's query.
namespace eng {

/// A connection could not be made or broke. A cancelled wait throws `Cancelled` instead.
struct NetworkError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Url {
    std::string scheme; ///< In lower case.
    std::string host;   ///< Without the brackets of an IPv6 address.
    int port = 0;       ///< The scheme's default where the URL names none.
    std::string target; ///< Path and query; at least "/".

    bool secure() const { return scheme == "https" || scheme == "wss"; }
    bool loopback() const;
};
/// Empty unless it is a well-formed http, https, ws or wss URL without credentials.
std::optional<Url> parseUrl(std::string_view url);
/// The form in which a URL may be logged.
std::string withoutQuery(std::string_view url);

/// Trusts only the certificates of this PEM file from now on; an empty name returns to the system's. For
/// tests that bring their own authority.
void setTrustedCertificates(const std::string& pemFile);

// HTTP

struct HttpOptions {
    enum class Method { Get, Post, Head };

    explicit HttpOptions(std::string address, Method verb = Method::Get)
        : url(std::move(address)), method(verb) {}

    std::string url;
    Method method;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    /// For the whole request; 0 means no limit.
    float timeoutSeconds = 0;
    /// A body kept in memory that grows beyond this fails the request.
    std::int64_t maxBodyBytes = std::int64_t{512} << 20;
    /// Takes the body of a 2xx response in place of memory; returning false fails the request. It runs on the
    /// network thread and may touch only its own file and atomics.
    std::function<bool(int status, ByteView chunk)> onChunk;
};

/// A running request. Poll it once a frame or await `finished()`. Only http and https are followed, also in
/// redirects, and no compression is asked for, so lengths and ranges are those of the file.
class HttpRequest {
public:
    explicit HttpRequest(HttpOptions options);
    /// Cancels a request that still runs. Its chunk handler never runs after this returns.
    ~HttpRequest();
    HttpRequest(const HttpRequest&) = delete;
    HttpRequest& operator=(const HttpRequest&) = delete;

    bool done() const;
    /// Ends when `done()` becomes true and never throws. One coroutine may wait for it.
    Task<> finished() const;

    /// The transfer ended without an error, whatever its status.
    bool complete() const;
    /// Complete, with a status of 2xx.
    bool succeeded() const { return complete() && status() >= 200 && status() < 300; }
    /// 0 without a response.
    int status() const;
    /// Why the transfer is not complete; empty while it runs.
    std::string error() const;
    /// For every status; empty until the request is done.
    const std::string& body() const;

    /// 0 to 1; stays 0 while the length is unknown.
    float progress() const;
    std::int64_t receivedBytes() const;
    /// Available as soon as the response's head has arrived. Names compare without regard to case.
    std::optional<std::string> header(std::string_view name) const;

    struct Transfer;

private:
    std::shared_ptr<Transfer> _transfer;
};

// Sockets. Every call may come from any thread. As with all tasks, a wait begun on the main thread resumes
// there; begin a receive loop with `runBackground`. Such a loop resumes on the network thread and must not
// block it.

struct WebSocketMessage {
    WebSocketMessage() = default;
    WebSocketMessage(std::string bytes, bool isBinary) : data(std::move(bytes)), binary(isBinary) {}

    std::string data;
    bool binary = false;
};

/// Connects once. Protocol pings are answered while a receive waits.
class WebSocket {
public:
    static constexpr int kNormalClosure = 1000;
    static constexpr std::size_t kMaxMessageBytes = std::size_t{4} << 20;

    WebSocket();
    /// Drops the connection.
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    /// Throws `NetworkError`, also when the time is over. A limit of 0 means none.
    Task<> connect(const std::string& url, int timeoutMilliseconds, CancelToken cancel = {});
    bool isOpen() const;
    /// The HTTP status with which the server refused the handshake, else 0.
    int refusalStatus() const;
    /// What the server sent with that status. Read it after the connect has failed.
    const std::string& refusalBody() const;

    /// One whole message; messages leave in the order of the calls. Throws `NetworkError`.
    Task<> sendText(std::string text);
    Task<> sendBinary(ByteView bytes);
    /// The next whole message, or none after a closing handshake. One receive at a time. Throws
    /// `NetworkError` when the connection breaks or is dropped; cancelling drops it too.
    Task<std::optional<WebSocketMessage>> receive(CancelToken cancel = {});

    /// Sends what is queued and makes the closing handshake, then drops the connection: after one second at
    /// the latest. Never throws.
    Task<> close(int code = kNormalClosure, std::string reason = {});
    /// Ends the connection without a handshake, and with it every wait.
    void drop();

private:
    class Connection;
    std::shared_ptr<Connection> _connection;
};

/// Connects once, with Nagle's algorithm off.
class TcpSocket {
public:
    TcpSocket();
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    /// Throws `NetworkError`, also when the time is over. A limit of 0 means none.
    Task<> connect(const std::string& host, int port, int timeoutMilliseconds, CancelToken cancel = {});
    bool isOpen() const;

    /// Writes leave in the order of the calls. Throws `NetworkError`, also on a closed socket.
    Task<> write(Bytes bytes);
    /// Exactly `count` bytes. One read at a time. Throws `NetworkError` when the connection ends first;
    /// cancelling closes the socket.
    Task<Bytes> read(std::size_t count, CancelToken cancel = {});
    /// Ends every wait.
    void close();

private:
    class Connection;
    std::shared_ptr<Connection> _connection;
};

} // namespace eng
