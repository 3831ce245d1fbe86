// The only source of the engine that includes Beast, which is slow to compile.
#include "engine/network.h"
#include "engine/network/trust.h"

#include <boost/asio/connect.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <atomic>
#include <csignal>
#include <deque>
#include <thread>

namespace eng {
namespace {

namespace asio = boost::asio;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;
using ErrorCode = boost::system::error_code;

/// Never destroyed: its destructor would wait for DNS lookups, which cannot be interrupted.
asio::io_context& network() {
    // A function-local static is initialised once even when several threads make the first call,
    // so there is one context and one thread. Being a reference, it has no destructor to run at
    // exit.
    static asio::io_context& context = *[] {
        // Writing to a connection that the peer has closed raises SIGPIPE, which by default ends
        // the process. Ignored, it turns into an error code for the write's completion.
        std::signal(SIGPIPE, SIG_IGN);
        // A single thread runs the context, so handlers never overlap and the links need no locks.
        auto* made = new asio::io_context(1);
        std::thread([made] {
            // Without the guard, `run` would return as soon as nothing was pending, and later
            // posts would never execute.
            const auto keepRunning = asio::make_work_guard(*made);
            made->run();
        }).detach();
        return made;
    }();
    return context;
}

std::exception_ptr failure(const std::string& reason) {
    return std::make_exception_ptr(NetworkError(reason));
}

/// What both kinds of socket share: connecting, the write queue, and closing. Everything but `open` and the
/// `post…` functions belongs to the network thread.
class Link : public std::enable_shared_from_this<Link> {
public:
    virtual ~Link() = default;

    // Cleared by `postEnd` on the calling thread at once, and by `end` on the network thread, so
    // callers see the change before the socket is really closed.
    std::atomic<bool> open{false};

    // The captured pointer keeps the link alive until the work has run, which is why callers may
    // capture `this` or a raw pointer. The link must be owned by a `shared_ptr`.
    void post(std::function<void()> work) {
        asio::post(network(), [self = shared_from_this(), work = std::move(work)] { work(); });
    }

    void postEnd(const std::string& reason) {
        open = false;
        post([this, reason] { end(reason); });
    }

    Reply<> postConnect(const std::string& host, int port, int timeoutMilliseconds) {
        post([=, this] { resolve(host, port, timeoutMilliseconds); });
        return _connected;
    }

    // The state is checked on the network thread, not here, so a write on a closed link is
    // reported through the reply.
    Reply<> postWrite(std::string data, bool binary) {
        const Reply<> sent;
        post([this, write = Write{std::move(data), binary, sent}] {
            if (!_established || _ended || _closing)
                return void(write.sent.fail(failure("The connection is not open")));
            _writes.push_back(write);
            // Only one write may be in flight. Of three quick writes, the first makes the size 1
            // and starts; the others only queue, and `whenWritten` starts each in turn.
            if (_writes.size() == 1) startWrite(_writes.front());
        });
        return sent;
    }

protected:
    // The library reads `data` in place, so an entry must not move until its write completes.
    // Appending to a deque leaves references to its elements valid.
    struct Write {
        std::string data;
        bool binary;
        Reply<> sent;
    };
    /// One type for all completions keeps the library's templates from being compiled many times.
    using Completion = std::function<void(ErrorCode)>;
    using SizedCompletion = std::function<void(ErrorCode, std::size_t)>;

    /// Runs once the TCP connection is established; it calls `established` or `end`.
    virtual void handshake() = 0;
    /// Its completion is `whenWritten()`.
    virtual void startWrite(const Write& write) = 0;
    // Runs when the last queued write has completed; a closing WebSocket sends its close frame
    // from here.
    virtual void writesDrained() {}
    virtual void ended() {}

    /// Keeps the link alive, and continues only if the step succeeded and the link was not closed meanwhile.
    Completion then(std::function<void()> next) {
        return [this, self = shared_from_this(), next = std::move(next)](ErrorCode error) {
            // `end` sets `_ended`, so the check below also skips `next` after an error.
            if (error) end(error.message());
            if (!_ended) next();
        };
    }

    SizedCompletion whenWritten() {
        return [this, self = shared_from_this()](ErrorCode error, std::size_t) {
            // This must precede `pop_front`: `end` fails every write in the queue, and the one
            // that just broke has to be among them.
            if (error) end(error.message());
            const Reply<> sent = _writes.front().sent;
            _writes.pop_front();
            // The link may have ended while this write was in flight. Its replies have been failed
            // by then, and the data is no longer being read, so the queue can go.
            if (_ended) return _writes.clear();
            _writes.empty() ? writesDrained() : startWrite(_writes.front());
            sent.set();
        };
    }

    void established() {
        // The connect limit would otherwise end the working connection later. A cancelled wait
        // completes with an error, which `endAfter` ignores.
        _timer.cancel();
        _established = true;
        open = true;
        _connected.set();
    }

    // Connecting and closing share the one timer; setting a new expiry cancels the earlier wait.
    // `reason` is kept as a pointer, so pass a literal.
    void endAfter(int milliseconds, const char* reason) {
        _timer.expires_after(std::chrono::milliseconds(milliseconds));
        _timer.async_wait([this, self = shared_from_this(), reason](ErrorCode error) {
            if (!error) end(reason);
        });
    }

    /// Closing the socket completes whatever waits on it.
    void end(const std::string& reason) {
        open = false;
        // The first reason wins; later calls, such as those from the completions that closing
        // aborts, do nothing.
        if (std::exchange(_ended, true)) return;
        ErrorCode ignored;
        _socket.close(ignored);
        _timer.cancel();
        _connected.fail(failure(reason));
        // The queue is failed but not cleared, because the library may still be reading the front
        // entry until its completion runs.
        for (const Write& write : _writes) write.sent.fail(failure(reason));
        ended();
    }

    tcp::socket _socket{network()};
    std::deque<Write> _writes;
    // None of these is ever reset, so a link serves one connection. `_closing` refuses new writes
    // while queued ones still go out.
    bool _established = false, _closing = false, _ended = false;

private:
    void resolve(const std::string& host, int port, int timeoutMilliseconds) {
        // The link may have been dropped before this posted work ran.
        if (_ended) return;
        // One limit covers lookup, TCP connection and handshake together, until `established`
        // cancels it. Zero or less means no limit.
        if (timeoutMilliseconds > 0) endAfter(timeoutMilliseconds, "The connection timed out");
        const Completion connected = then([this] {
            ErrorCode ignored;
            // Small messages are sent at once instead of being held back to be merged. A failure
            // costs only latency, so it is ignored.
            _socket.set_option(tcp::no_delay(true), ignored);
            handshake();
        });
        _resolver.async_resolve(host, std::to_string(port),
                                [this, connected](ErrorCode error, const tcp::resolver::results_type& found) {
                                    // A lookup can finish after the link has ended. Connecting
                                    // then would reopen the closed socket; `connected` does
                                    // nothing in that case.
                                    if (error || _ended) return connected(error);
                                    asio::async_connect(_socket, found,
                                                        [connected](ErrorCode result, const tcp::endpoint&) {
                                                            connected(result);
                                                        });
                                });
    }

    tcp::resolver _resolver{network()};
    asio::steady_timer _timer{network()};
    Reply<> _connected;
};

/// Cancelling closes the link, and the waiter receives the cancellation instead of the broken connection.
template <class T> Task<T> awaitOrCancel(std::shared_ptr<Link> link, Reply<T> reply, CancelToken cancel) {
    // The subscription lives in the coroutine's frame, so the handler is removed when the wait is
    // over. The reply is failed before the end is posted, or the network thread could report a
    // broken connection first.
    const Subscription watch = cancel.onCancel([link, reply] {
        link->open = false;
        reply.fail(std::make_exception_ptr(Cancelled()));
        link->postEnd("The connection was cancelled");
    });
    co_return co_await reply;
}

// Delivers an argument error through the task, where callers already handle connection failures.
Task<> refuse(const char* reason) {
    const Reply<> reply;
    reply.fail(failure(reason));
    return detail::awaitReply<void>(reply);
}

} // namespace

// WebSocket

class WebSocket::Connection final : public Link {
public:
    using Received = Reply<std::optional<WebSocketMessage>>;

    // Set before `postConnect`, and read on the network thread only after it.
    Url url;
    // Stays 0 unless the server answered the upgrade request with a refusal. This and the body are
    // stored before the connect reply fails, so they are ready for whoever awaited it.
    std::atomic<int> refusalStatus{0};
    std::string refusalBody;

    // All receives share `_buffer` and the stream allows one read at a time, so wait for one
    // message before asking for the next.
    void receive(const Received& received) {
        if (!_established || _ended) return void(received.fail(failure("The connection is not open")));
        const SizedCompletion done = [this, self = shared_from_this(), received](ErrorCode error,
                                                                                 std::size_t) {
            if (!error) {
                WebSocketMessage message(boost::beast::buffers_to_string(_buffer.data()), false);
                withStream([&](auto& stream) { message.binary = stream.got_binary(); });
                // The next read appends to the buffer, so the old message must be removed.
                _buffer.clear();
                received.set(std::move(message));
                return;
            }
            end(error.message());
            // A close by either side is the normal end of the messages and gives an empty
            // optional; any other error is a failure.
            if (error == websocket::error::closed || _closing)
                received.set(std::nullopt);
            else
                received.fail(failure(error.message()));
        };
        withStream([&](auto& stream) { stream.async_read(_buffer, done); });
    }

    // Before the connection is established this ends the link at once, and on an ended link it
    // succeeds immediately. A repeated call waits for the close under way, whose code and reason
    // stand.
    void close(int code, const std::string& reason, const Reply<>& closed) {
        constexpr int kCloseMilliseconds = 1000;
        if (!_established) end("The connection was closed");
        if (_ended) return void(closed.set());
        _closeWaiters.push_back(closed);
        if (std::exchange(_closing, true)) return;
        _closeReason.code = static_cast<std::uint16_t>(code);
        // The close frame has room for a short reason only; assigning a longer one would throw.
        _closeReason.reason = reason.substr(0, _closeReason.reason.max_size());
        // Bounds both the remaining writes and the peer's answer to the close frame.
        endAfter(kCloseMilliseconds, "The connection was closed");
        // With writes still queued, `whenWritten` calls this after the last one, so messages sent
        // before the close go out first.
        if (_writes.empty()) writesDrained();
    }

private:
    // Only valid once `handshake` has created one of the two streams. `use` is compiled for both
    // types, hence the generic lambdas.
    template <class Use> void withStream(Use use) { _secure ? use(*_secure) : use(*_plain); }

    void handshake() override {
        if (!url.secure()) {
            _plain.emplace(_socket);
            return upgrade();
        }
        _tls.emplace(asio::ssl::context::tls_client);
        ErrorCode error;
        // A configured file replaces the system's authorities rather than adding to them.
        if (const std::string trusted = detail::trustedCertificates(); trusted.empty())
            _tls->set_default_verify_paths(error);
        else
            _tls->load_verify_file(trusted, error);
        if (error) return end(error.message());
        auto& tls = _secure.emplace(_socket, *_tls).next_layer();
        // The certificate must lead to a trusted authority and also be issued for this host;
        // either check failing fails the handshake.
        tls.set_verify_mode(asio::ssl::verify_peer);
        tls.set_verify_callback(asio::ssl::host_name_verification(url.host));
        // Tells a server that hosts several names which certificate to present.
        SSL_set_tlsext_host_name(tls.native_handle(), url.host.c_str());
        tls.async_handshake(asio::ssl::stream_base::client, then([this] { upgrade(); }));
    }

    void upgrade() {
        // `parseUrl` strips the brackets of an IPv6 address, and the Host header needs them back:
        // "::1" with port 8080 becomes "[::1]:8080".
        const bool ipv6 = url.host.find(':') != std::string::npos;
        const std::string host = (ipv6 ? "[" + url.host + "]" : url.host) + ":" + std::to_string(url.port);
        const Completion done = [this, next = then([this] { established(); })](ErrorCode error) {
            if (error == websocket::error::upgrade_declined) {
                refusalStatus = static_cast<int>(_response.result_int());
                refusalBody = _response.body();
            }
            next(error);
        };
        // Pings go out on a quiet connection; one that doesn't answer them is lost.
        constexpr std::chrono::seconds kSilenceLimit{12};
        // The handshake gets no limit of its own here, because the timer started in `resolve`
        // covers it.
        withStream([&](auto& stream) {
            stream.set_option(
                websocket::stream_base::timeout{websocket::stream_base::none(), kSilenceLimit, true});
            stream.read_message_max(kMaxMessageBytes);
            stream.auto_fragment(false);
            stream.async_handshake(_response, host, url.target, done);
        });
    }

    void startWrite(const Write& write) override {
        withStream([&](auto& stream) {
            // The stream keeps this setting between messages, so it is set for each one.
            stream.binary(write.binary);
            stream.async_write(asio::buffer(write.data), whenWritten());
        });
    }

    void writesDrained() override {
        if (!_closing) return;
        // Whether the close handshake succeeds or fails, `end` runs, and `ended` then releases the
        // callers waiting in `close`.
        const Completion done = then([this] { end("The connection was closed"); });
        withStream([&](auto& stream) { stream.async_close(_closeReason, done); });
    }

    void ended() override {
        for (const Reply<>& closed : std::exchange(_closeWaiters, {})) closed.set();
    }

    // Declared before `_secure`, which is built from it, and so destroyed after it.
    std::optional<asio::ssl::context> _tls;
    std::optional<websocket::stream<tcp::socket&>> _plain;
    std::optional<websocket::stream<asio::ssl::stream<tcp::socket&>>> _secure;
    websocket::response_type _response;
    boost::beast::flat_buffer _buffer;
    websocket::close_reason _closeReason;
    std::vector<Reply<>> _closeWaiters;
};

WebSocket::WebSocket() : _connection(std::make_shared<Connection>()) {}
// The connection object may outlive this one: pending handlers hold it until they have completed.
WebSocket::~WebSocket() { drop(); }

Task<> WebSocket::connect(const std::string& url, int timeoutMilliseconds, CancelToken cancel) {
    const std::optional<Url> parsed = parseUrl(url);
    if (!parsed || !parsed->scheme.starts_with("ws")) return refuse("Not a ws or wss address");
    if (!parsed->secure() && !parsed->loopback()) return refuse("This connection needs wss");
    _connection->url = *parsed;
    const Reply<> connected = _connection->postConnect(parsed->host, parsed->port, timeoutMilliseconds);
    return awaitOrCancel(_connection, connected, std::move(cancel));
}

bool WebSocket::isOpen() const { return _connection->open; }
int WebSocket::refusalStatus() const { return _connection->refusalStatus; }
const std::string& WebSocket::refusalBody() const { return _connection->refusalBody; }

Task<> WebSocket::sendText(std::string text) {
    return detail::awaitReply<void>(_connection->postWrite(std::move(text), false));
}

Task<> WebSocket::sendBinary(ByteView bytes) {
    return detail::awaitReply<void>(_connection->postWrite(textOf(bytes), true));
}

Task<std::optional<WebSocketMessage>> WebSocket::receive(CancelToken cancel) {
    const Connection::Received received;
    _connection->post([connection = _connection.get(), received] { connection->receive(received); });
    return awaitOrCancel(_connection, received, std::move(cancel));
}

Task<> WebSocket::close(int code, std::string reason) {
    const Reply<> closed;
    // `isOpen` turns false at once, yet writes posted earlier are still sent, since they are ahead
    // of this close in the context's queue.
    _connection->open = false;
    _connection->post([connection = _connection.get(), code, reason = std::move(reason), closed] {
        connection->close(code, reason, closed);
    });
    return detail::awaitReply<void>(closed);
}

// Skips the close handshake; queued writes fail.
void WebSocket::drop() { _connection->postEnd("The connection was dropped"); }

// TCP

class TcpSocket::Connection final : public Link {
public:
    // Completes only with exactly `count` bytes; a stream that ends sooner is a failure. One read
    // at a time, as resizing could move the memory that another is filling.
    void read(std::size_t count, const Reply<Bytes>& received) {
        _buffer.resize(count);
        const SizedCompletion done = [this, self = shared_from_this(), received](ErrorCode error,
                                                                                 std::size_t) {
            if (!error) return void(received.set(std::exchange(_buffer, {})));
            end(error.message());
            received.fail(failure(error.message()));
        };
        asio::async_read(_socket, asio::buffer(_buffer), done);
    }

private:
    void handshake() override { established(); }
    void startWrite(const Write& write) override {
        asio::async_write(_socket, asio::buffer(write.data), whenWritten());
    }

    Bytes _buffer;
};

TcpSocket::TcpSocket() : _connection(std::make_shared<Connection>()) {}
TcpSocket::~TcpSocket() { close(); }

Task<> TcpSocket::connect(const std::string& host, int port, int timeoutMilliseconds, CancelToken cancel) {
    return awaitOrCancel(_connection, _connection->postConnect(host, port, timeoutMilliseconds),
                         std::move(cancel));
}

bool TcpSocket::isOpen() const { return _connection->open; }

Task<> TcpSocket::write(Bytes bytes) {
    // TCP has no message kinds, so the flag has no effect here.
    return detail::awaitReply<void>(_connection->postWrite(textOf(bytes), true));
}

Task<Bytes> TcpSocket::read(std::size_t count, CancelToken cancel) {
    const Reply<Bytes> received;
    _connection->post(
        [connection = _connection.get(), count, received] { connection->read(count, received); });
    return awaitOrCancel(_connection, received, std::move(cancel));
}

// Does not wait for queued writes, which fail; await them first if they must arrive.
void TcpSocket::close() { _connection->postEnd("The connection was closed"); }

} // namespace eng
