/*
 * Acts as another player against the service: it registers or signs in over HTTP, then opens lobby
 * and room WebSockets with the token from that reply. A background coroutine stores what a socket
 * receives in an inbox, while the test's thread polls the inbox and takes messages out by type.
 * The socket object and its coroutines share the inbox, so it lives until the last of them ends.
 */
#include "tests/support/scripted_client.h"

#include "engine/text.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <thread>

namespace {

// Checks the condition before the deadline and stops calling it once it is true, so a condition
// may have effects, as in `Take`.
template <class Condition> void BlockUntil(const std::string& what, Condition condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline)
            throw std::runtime_error("Timed out waiting for " + what);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

// Numeric steps index an array, others name a member: "members.0.charName" takes "members", item
// 0, "charName". An index past the end gives an empty node, and so does a negative one, which the
// cast makes huge.
eng::json::Node NodeAt(const eng::json::Document& document, std::string_view path) {
    eng::json::Node node = document.root();
    for (const std::string& step : eng::split(path, '.', true)) {
        const std::optional<int> index = eng::parseInt(step);
        if (!index)
            node = node.member(step);
        else
            node = static_cast<std::size_t>(*index) < node.size()
                       ? node.item(static_cast<std::size_t>(*index))
                       : eng::json::Node();
        if (!node) break;
    }
    return node;
}

template <class T> T ValueAt(const std::string& text, std::string_view path) {
    const eng::json::Document document(text);
    const eng::json::Node node = NodeAt(document, path);
    if (!node) throw std::runtime_error("No \"" + std::string(path) + "\" in " + text);
    T value{};
    eng::json::readValue(node, value);
    return value;
}

constexpr std::string_view kBinaryType = "(binary)";
// Binary messages that start with this byte are dropped on receipt, so `TakeBinary` and
// `DrainBinary` don't return them.
constexpr char kPong = 127;

} // namespace

bool JsonText::Has(std::string_view path) const {
    return static_cast<bool>(NodeAt(eng::json::Document(text), path));
}
int JsonText::Int(std::string_view path) const { return ValueAt<int>(text, path); }
double JsonText::Number(std::string_view path) const { return ValueAt<double>(text, path); }
bool JsonText::Flag(std::string_view path) const { return ValueAt<bool>(text, path); }
std::string JsonText::Text(std::string_view path) const { return ValueAt<std::string>(text, path); }
int JsonText::Size(std::string_view path) const {
    return static_cast<int>(ValueAt<std::vector<int>>(text, path).size());
}

// `lock` guards `messages`. The flags are atomic because the test's thread and the coroutines both
// use them.
struct ScriptedSocket::Inbox {
    struct Message {
        std::string type, data;
    };

    // Static and with parameters by value, because a coroutine's frame keeps those, while captures
    // would die with the lambda that started it.
    static eng::Task<> Run(std::shared_ptr<Inbox> inbox, std::string url) {
        try {
            co_await inbox->socket.connect(url, 0);
            inbox->settled = true;
            auto ping = [inbox] { return Ping(inbox); };
            eng::runBackground(ping);
            for (;;) {
                std::optional<eng::WebSocketMessage> message = co_await inbox->socket.receive();
                if (!message) break;
                if (message->binary && message->data[0] == kPong) continue;
                const std::string type =
                    message->binary ? std::string(kBinaryType) : JsonText{message->data}.Text("type");
                const std::lock_guard guard(inbox->lock);
                inbox->messages.push_back({type, std::move(message->data)});
            }
        } catch (const eng::NetworkError&) {
            // A failed handshake must settle too. Otherwise the constructor would time out and
            // throw, and no test could read `RefusalStatus`.
            inbox->settled = true;
        }
    }

    static eng::Task<> Ping(std::shared_ptr<Inbox> inbox) {
        const eng::Bytes ping{126, 0, 0, 0, 0};
        try {
            while (inbox->socket.isOpen() && !inbox->isSilent) {
                co_await inbox->socket.sendBinary(ping);
                co_await eng::delayMs(1000);
            }
        } catch (const eng::NetworkError&) {
            // The connection has ended.
        }
    }

    std::optional<std::string> TryTake(std::string_view type) {
        const std::lock_guard guard(lock);
        // Messages lie in order of arrival, so this is the oldest of its type; the others keep
        // their order.
        const auto found = std::ranges::find(messages, type, &Message::type);
        if (found == messages.end()) return std::nullopt;
        std::string data = std::move(found->data);
        messages.erase(found);
        return data;
    }

    eng::WebSocket socket;
    std::atomic<bool> settled{false}, isSilent{false};
    std::mutex lock;
    std::deque<Message> messages;
};

ScriptedSocket::ScriptedSocket(const std::string& url) : _inbox(std::make_shared<Inbox>()) {
    auto run = [inbox = _inbox, url] { return Inbox::Run(inbox, url); };
    eng::runBackground(run);
    BlockUntil("a handshake", [this] { return _inbox->settled.load(); });
}

ScriptedSocket::~ScriptedSocket() { _inbox->socket.drop(); }

bool ScriptedSocket::IsOpen() const { return _inbox->socket.isOpen(); }
int ScriptedSocket::RefusalStatus() const { return _inbox->socket.refusalStatus(); }
void ScriptedSocket::Send(std::string text) { _inbox->socket.sendText(std::move(text)); }
void ScriptedSocket::SendBinary(eng::ByteView bytes) { _inbox->socket.sendBinary(bytes); }

bool ScriptedSocket::Has(std::string_view type) const {
    const std::lock_guard guard(_inbox->lock);
    return std::ranges::find(_inbox->messages, type, &Inbox::Message::type) != _inbox->messages.end();
}

JsonText ScriptedSocket::Take(std::string_view type) {
    std::optional<std::string> data;
    // The poll that finds the message also removes it, both under one lock.
    BlockUntil(std::string(type), [&] { return (data = _inbox->TryTake(type)).has_value(); });
    return {*data};
}

std::string ScriptedSocket::TakeBinary() { return Take(kBinaryType).text; }

// Sends a JSON ping, unlike `Ping`, so that the answer passes through the inbox: whatever arrived
// before the "pong" is stored by the time `Take` returns.
void ScriptedSocket::Sync() {
    Send(R"({"type":"ping"})");
    Take("pong");
}

std::vector<std::string> ScriptedSocket::DrainBinary() {
    std::vector<std::string> frames;
    while (std::optional<std::string> frame = _inbox->TryTake(kBinaryType))
        frames.push_back(std::move(*frame));
    return frames;
}

void ScriptedSocket::Clear() {
    // Has to precede the lock: it brings in replies still under way, and it locks the same mutex,
    // which is not recursive.
    Sync();
    const std::lock_guard guard(_inbox->lock);
    _inbox->messages.clear();
}

void ScriptedSocket::WaitUntilClosed() const {
    BlockUntil("the socket to close", [this] { return !IsOpen(); });
}

void ScriptedSocket::FallSilent() { _inbox->isSilent = true; }

ScriptedClient::ScriptedClient(std::string serviceUrl, std::string accountName)
    : url(std::move(serviceUrl)), name(std::move(accountName)) {
    // `toJson` escapes the name, but the password is pasted in as it is, so it must not need JSON
    // escapes.
    const std::string body = "{\"username\":" + eng::toJson(name) + ",\"password\":\"" + kPassword + "\"}";
    const JsonText registered = PostJson(url + "/api/register", body);
    // Any status but 200 leads to a login with the same body. If that reply has no token, `Text`
    // throws and quotes it.
    token = (registered.status == 200 ? registered : PostJson(url + "/api/login", body)).Text("token");
}

JsonText ScriptedClient::Get(std::string_view path) const { return Post(path, {}); }

JsonText ScriptedClient::Post(std::string_view path, std::string body) const {
    // An empty body selects GET, which `Get` relies on, so a POST needs a body that isn't empty.
    eng::HttpOptions options(url + "/api/online" + std::string(path),
                             body.empty() ? eng::HttpOptions::Method::Get : eng::HttpOptions::Method::Post);
    options.headers = {{"Authorization", "Bearer " + token}};
    options.body = std::move(body);
    return Fetch(std::move(options));
}

// The new socket connects before the assignment destroys the old one. References from an earlier
// call dangle after that.
ScriptedSocket& ScriptedClient::OpenLobby(std::string_view query) { return *(lobby = Open("lobby", query)); }

ScriptedSocket& ScriptedClient::OpenRoom(std::string_view roomId, std::string_view query) {
    return *(room = Open("room/" + std::string(roomId), query));
}

std::unique_ptr<ScriptedSocket> ScriptedClient::Open(const std::string& path, std::string_view query) const {
    // Cutting off "http" keeps the kind of scheme: "http:" becomes "ws:" and "https:" becomes
    // "wss:". The query is appended unencoded, so it must bring its own "&".
    return std::make_unique<ScriptedSocket>(eng::format("ws{0}/api/ws/{1}?token={2}&charName={3}{4}",
                                                        url.substr(std::string_view("http").size()), path,
                                                        token, eng::percentEncoded(name), query));
}

void WaitFor(const eng::HttpRequest& request) {
    BlockUntil("a response", [&] { return request.done(); });
}

JsonText Fetch(eng::HttpOptions options) {
    const eng::HttpRequest request(std::move(options));
    WaitFor(request);
    return {request.body(), request.status()};
}

JsonText PostJson(std::string url, std::string body) {
    eng::HttpOptions options(std::move(url), eng::HttpOptions::Method::Post);
    options.body = std::move(body);
    return Fetch(std::move(options));
}
