// The only source of the service that includes Beast, which is slow to compile.
#include "tools/local_service/transport.h"

#include "engine/log.h"
#include "engine/store.h"
#include "engine/text.h"

#include <fmt/format.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include <deque>
#include <future>
#include <thread>

namespace local_service {
namespace {

namespace asio = boost::asio;
namespace http = boost::beast::http;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;
using ErrorCode = boost::system::error_code;
using Milliseconds = std::chrono::milliseconds;
using HttpMessage = http::request<http::string_body>;

// Four MiB, for a sender who isn't signed in and for a body that doesn't announce its length.
constexpr std::size_t kMaxBodyBytes = 4 << 20;
/// A player who owns much saves several megabytes at once.
constexpr std::size_t kMaxBodyBytesOfPlayers = 32 << 20;
constexpr int kPayloadTooLarge = 413;
constexpr std::size_t kMaxMessageBytes = 256 << 10;
// Counted per socket. A peer that reads too slowly is cut off by `Send` once its queue would pass
// this, so the queue can't grow without end.
constexpr std::size_t kMaxUnsentBytes = 4 << 20;
constexpr std::int64_t kChunkBytes = 64 << 10;

/// A failing handler must not end the service's thread.
void Guarded(const std::function<void()>& handler) {
    try {
        handler();
    } catch (const std::exception& failure) {
        eng::logWarning("[Service] {}", failure.what());
    }
}

// Moves the body out of `message` but leaves the header, which is still needed for the keep-alive,
// the method and the WebSocket handshake. `ReadBody` calls this before the body has been read, so
// nothing is lost then.
Request RequestOf(HttpMessage& message) {
    const std::string target(message.target());
    // Without a '?' `find` returns npos, and `min` turns that into the target's length. The query
    // below needs a clamp as well, because `substr` throws for a start beyond the end.
    const std::size_t mark = std::min(target.find('?'), target.size());
    Request request{.method = std::string(message.method_string()),
                    .path = eng::percentDecoded(target.substr(0, mark)),
                    .body = std::move(message.body())};
    for (const std::string& pair : eng::split(target.substr(std::min(mark + 1, target.size())), '&', true)) {
        const std::size_t equals = pair.find('=');
        if (equals != std::string::npos)
            request.query[pair.substr(0, equals)] = eng::percentDecoded(pair.substr(equals + 1));
    }
    for (const auto& field : message)
        request.headers[eng::lower(std::string(field.name_string()))] = std::string(field.value());
    return request;
}

// The WebSocket end of a connection. Each pending read, write or wait holds a shared pointer to
// the session, which keeps it alive. Reading runs in one loop and writing in another, so there is
// at most one read and one write or delay at a time.
class SocketSession final : public Peer, public std::enable_shared_from_this<SocketSession> {
public:
    explicit SocketSession(const asio::any_io_executor& executor) : _stream(executor), _timer(executor) {}

    void Accept(tcp::socket socket, HttpMessage handshake) {
        // A peer can be closed while its handshake is still delayed. It then keeps its unopened
        // socket, so the accept below fails and `Ended` still reports the close.
        if (!_closed) _stream.next_layer() = std::move(socket);
        _handshake = std::move(handshake);
        // Pings go out on a quiet connection; one that doesn't answer them is lost.
        constexpr std::chrono::seconds kSilenceLimit{12};
        _stream.set_option(
            websocket::stream_base::timeout{websocket::stream_base::none(), kSilenceLimit, true});
        _stream.read_message_max(kMaxMessageBytes);
        _stream.auto_fragment(false);
        _stream.async_accept(_handshake, [self = shared_from_this()](ErrorCode error) {
            if (error) return self->Ended();
            self->WriteNext();
            self->Read();
        });
    }

    void Send(std::string_view message, bool binary) override {
        if (_closed) return;
        _unsentBytes += message.size();
        if (_unsentBytes > kMaxUnsentBytes) return Close();
        _queue.push_back({std::string(message), binary,
                          std::chrono::steady_clock::now() + Milliseconds(delayMilliseconds)});
        // Otherwise the running handshake, delay or write calls `WriteNext` when it ends. A second
        // write started here would break Beast's rule of one at a time.
        if (!_busy) WriteNext();
    }

    void Close() override {
        _closed = true;
        ErrorCode ignored;
        // Makes the pending read fail, and its handler then calls `Ended`; that is how `onClosed`
        // follows later. The queue stays, because a write under way may still read from its front.
        _stream.next_layer().close(ignored);
        _timer.cancel();
    }

private:
    struct Queued {
        std::string data;
        bool binary;
        std::chrono::steady_clock::time_point due;
    };

    void Read() {
        _stream.async_read(_buffer, [this, self = shared_from_this()](ErrorCode error, std::size_t size) {
            if (error || _closed) return Ended();
            Guarded([&] {
                onMessage({static_cast<const char*>(_buffer.data().data()), size}, _stream.got_binary());
            });
            _buffer.clear();
            Read();
        });
    }

    void WriteNext() {
        _busy = !_queue.empty() && !_closed;
        if (!_busy) return;
        // The reference stays valid during the write: pushing to the back of a deque moves no
        // element, and the front is popped only when the write has ended.
        const Queued& next = _queue.front();
        // Only the front's due time counts, so the order holds when the delay drops: a message due
        // at once waits behind one due in 200 ms.
        if (next.due > std::chrono::steady_clock::now()) {
            _timer.expires_at(next.due);
            return _timer.async_wait([self = shared_from_this()](ErrorCode) { self->WriteNext(); });
        }
        _stream.binary(next.binary);
        _stream.async_write(asio::buffer(next.data),
                            [this, self = shared_from_this()](ErrorCode error, std::size_t) {
                                if (error) Close();
                                _unsentBytes -= _queue.front().data.size();
                                _queue.pop_front();
                                WriteNext();
                            });
    }

    void Ended() {
        Close();
        Guarded(onClosed);
    }

    websocket::stream<tcp::socket> _stream;
    asio::steady_timer _timer;
    HttpMessage _handshake;
    boost::beast::flat_buffer _buffer;
    std::deque<Queued> _queue;
    std::size_t _unsentBytes = 0;
    bool _busy = true; ///< With the handshake, a delay or a write.
    bool _closed = false;
};

/// Answers the requests of one connection in turn, or hands it over to a `SocketSession`.
class HttpSession : public std::enable_shared_from_this<HttpSession> {
public:
    HttpSession(tcp::socket socket, const Transport::Handlers& handlers)
        : _socket(std::move(socket)), _timer(_socket.get_executor()), _handlers(handlers) {}

    void Read() {
        // A parser serves one request, so each gets a new one. It starts with the larger limit,
        // because a Content-Length is checked while the header is read, before it is known who
        // sends it.
        _parser.emplace().body_limit(kMaxBodyBytesOfPlayers);
        http::async_read_header(_socket, _buffer, *_parser,
                                [this, self = shared_from_this()](ErrorCode error, std::size_t) {
                                    if (!error) return Guarded([this] { ReadBody(); });
                                    if (error == http::error::body_limit) Refuse();
                                });
    }

private:
    void ReadBody() {
        // A chunked body has no Content-Length and counts as 0 here, so it gets the smaller limit.
        // With 5 MiB announced, a signed-in player may go on and others are refused before the
        // body is read.
        const bool isLong = _parser->content_length().value_or(0) > kMaxBodyBytes;
        if (isLong && !_handlers.isSignedIn(RequestOf(_parser->get()))) return Refuse();
        // This counts for bodies of unknown length.
        _parser->body_limit(isLong ? kMaxBodyBytesOfPlayers : kMaxBodyBytes);
        http::async_read(_socket, _buffer, *_parser,
                         [this, self = shared_from_this()](ErrorCode error, std::size_t) {
                             if (!error) Guarded([this] { Handle(); });
                         });
    }

    void Refuse() {
        // The body would be taken for the next request.
        _parser->get().keep_alive(false);
        Respond({.status = kPayloadTooLarge});
    }

    void Handle() {
        HttpMessage& message = _parser->get();
        const Request request = RequestOf(message);
        if (!websocket::is_upgrade(message))
            return _handlers.request(request, [self = shared_from_this()](Response response) {
                self->Respond(std::move(response));
            });

        const auto peer = std::make_shared<SocketSession>(_socket.get_executor());
        Response response = _handlers.upgrade(request, peer);
        if (response.status != Transport::kSwitchingProtocols) return Respond(std::move(response));
        // Kept for its hold and delay alone; Beast writes the handshake's reply itself. Once the
        // socket has moved to the peer, this session starts nothing more and ends.
        _response = std::move(response);
        WhenResponseIsDue([this, peer] { peer->Accept(std::move(_socket), _parser->release()); });
    }

    // Asks `isHeld` again every 5 ms and starts the delay only when the hold is over. Held for 12
    // ms with a delay of 100, a response goes out after about 115 ms.
    void WhenResponseIsDue(const std::function<void()>& next) {
        constexpr int kPollMilliseconds = 5;
        if (_response.isHeld && _response.isHeld())
            After(kPollMilliseconds, [this, next] { WhenResponseIsDue(next); });
        else
            After(_response.disturbance.delayMilliseconds, next);
    }

    // `next` may capture a bare `this`, because the waiting handler holds the session. There is
    // one timer, and setting it cancels an earlier wait, so the steps must follow one another.
    void After(std::int64_t milliseconds, std::function<void()> next) {
        if (milliseconds <= 0) return next();
        _timer.expires_after(Milliseconds(milliseconds));
        _timer.async_wait([self = shared_from_this(), next = std::move(next)](ErrorCode) { next(); });
    }

    void Respond(Response response) {
        _response = std::move(response);
        _file = _response.file.empty() ? nullptr : eng::files::Reader::open(_response.file);
        _length =
            _response.file.empty() ? static_cast<std::int64_t>(_response.body.size()) : _response.fileBytes;
        _sent = 0;
        // Announces the full length, also for a HEAD request or a response that is to be cut
        // short. The header goes out as the first chunk.
        _chunk = fmt::format(
            "HTTP/1.1 {} {}\r\nContent-Length: {}\r\n", _response.status,
            std::string(http::obsolete_reason(http::int_to_status(static_cast<unsigned>(_response.status)))),
            _length);
        for (const auto& [name, value] : _response.headers) _chunk += name + ": " + value + "\r\n";
        _chunk += "\r\n";
        if (_parser->get().method() == http::verb::head) _length = 0;
        WhenResponseIsDue([this] { WriteChunk(); });
    }

    void WriteChunk() {
        asio::async_write(_socket, asio::buffer(_chunk),
                          [self = shared_from_this()](ErrorCode error, std::size_t) {
                              if (!error) self->ContinueBody();
                          });
    }

    /// Returning without starting anything ends the session and closes its socket.
    void ContinueBody() {
        if (_sent == _length) {
            if (_parser->get().keep_alive()) Read();
            return;
        }
        const std::int64_t rate = _response.disturbance.bytesPerSecond;
        const std::int64_t end = std::min(_length, _response.disturbance.cutAfterBytes.value_or(_length));
        // A limited rate goes out in pieces of about 50 ms: 1000 bytes a second give 50 bytes
        // each. The clamp keeps at least 1 byte for rates below 20, and at most one chunk for high
        // ones.
        const std::int64_t size = std::min(
            end - _sent, rate > 0 ? std::clamp<std::int64_t>(rate / 20, 1, kChunkBytes) : kChunkBytes);
        // A size of 0 means the cut is reached. With 1000 bytes announced and a cut after 300, the
        // connection closes with 700 missing.
        if (size <= 0 || !LoadChunk(static_cast<std::size_t>(size))) return;
        _sent += size;
        After(rate > 0 ? size * 1000 / rate : 0, [this] { WriteChunk(); });
    }

    bool LoadChunk(std::size_t size) {
        if (_response.file.empty()) {
            _chunk.assign(_response.body, static_cast<std::size_t>(_sent), size);
            return true;
        }
        _chunk.resize(size);
        return _file && _file->read(_response.fileOffset + _sent,
                                    {reinterpret_cast<std::uint8_t*>(_chunk.data()), size});
    }

    tcp::socket _socket;
    asio::steady_timer _timer;
    const Transport::Handlers& _handlers;
    boost::beast::flat_buffer _buffer;
    std::optional<http::request_parser<http::string_body>> _parser;

    Response _response;
    std::unique_ptr<eng::files::Reader> _file;
    std::string _chunk;
    std::int64_t _length = 0, _sent = 0;
};

std::string ValueOr(const std::map<std::string, std::string>& values, const std::string& key) {
    const auto found = values.find(key);
    return found == values.end() ? std::string() : found->second;
}

} // namespace

std::string Request::Query(const std::string& key) const { return ValueOr(query, key); }
int Request::QueryInt(const std::string& key, int fallback) const {
    return eng::parseInt(Query(key)).value_or(fallback);
}
std::string Request::Header(const std::string& name) const { return ValueOr(headers, name); }

struct Transport::Server {
    // Binds and listens here, but accepts nothing before `Start`. The port is read back from the
    // socket, so a wanted port of 0 yields the one the system chose.
    Server(const std::string& address, int wantedPort)
        : acceptor(context, {asio::ip::make_address(address), static_cast<std::uint16_t>(wantedPort)}),
          port(acceptor.local_endpoint().port()) {}

    void Accept() {
        acceptor.async_accept([this](ErrorCode error, tcp::socket socket) {
            if (!error) socket.set_option(tcp::no_delay(true), error);
            if (!error) std::make_shared<HttpSession>(std::move(socket), handlers)->Read();
            Accept();
        });
    }

    void Tick() {
        ticker.expires_after(Milliseconds(50));
        ticker.async_wait([this](ErrorCode) {
            Guarded(handlers.tick);
            Tick();
        });
    }

    // Declared before the context and so destroyed after it: sessions that live in the context's
    // pending handlers refer to this.
    Handlers handlers;
    asio::io_context context{1};
    tcp::acceptor acceptor;
    int port;
    asio::steady_timer ticker{context};
    asio::thread_pool workers{2};
    std::thread thread;
};

Transport::Transport(const std::string& address, int port)
    : _server(std::make_unique<Server>(address, port)) {}
Transport::~Transport() { Stop(); }

int Transport::Port() const { return _server->port; }

void Transport::Start(Handlers handlers) {
    // Handlers must be set before the thread runs. The accept and the first tick are queued before
    // it too, as `run` returns at once when it has no work.
    _server->handlers = std::move(handlers);
    _server->Accept();
    _server->Tick();
    _server->thread = std::thread([this] { _server->context.run(); });
}

// Does nothing if never started or already stopped. It mustn't be called on the service's own
// thread, which can't join itself. A busy worker is waited for, but its `next` no longer runs.
void Transport::Stop() {
    if (!_server->thread.joinable()) return;
    _server->context.stop();
    _server->thread.join();
    _server->workers.stop();
    _server->workers.join();
}

void Transport::Call(const std::function<void()>& work) {
    const auto task = std::make_shared<std::packaged_task<void()>>(work);
    std::future<void> done = task->get_future();
    asio::post(_server->context, [task] { (*task)(); });
    // Blocks until the service's thread has run the task, and rethrows what it threw. On that
    // thread itself the wait would never end.
    done.get();
}

void Transport::Offload(std::function<void()> work, std::function<void()> next) {
    asio::post(_server->workers, [this, work = std::move(work), next = std::move(next)]() mutable {
        // If `work` throws, that is logged and `next` still runs, so `next` has to cope with
        // missing results.
        Guarded(work);
        asio::post(_server->context, [next = std::move(next)] { Guarded(next); });
    });
}

} // namespace local_service
