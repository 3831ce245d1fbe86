/*
 * Runs the service: Core ties the transport, which has the thread, to the world of accounts, rooms
 * and lobby, and the public Service methods forward to it. HTTP requests pass through
 * HandleRequest to the API. Sockets pass through HandleUpgrade, which joins them to the lobby or a
 * room and binds HandleMessage and HandleClosed to the peer. Both ways look up the disturbance and
 * hold that a test may have set for the path. Core has no lock, so outside calls that touch its
 * changing state go through transport.Call.
 */
#include "tools/local_service/service.h"

#include "tools/local_service/http_api.h"
#include "tools/local_service/transport.h"
#include "tools/local_service/world.h"

#include <fmt/format.h>

#include <set>

namespace local_service {

/// Connects the transport to the routes and sockets, with the tests' disturbances and recording in between.
class Service::Core {
public:
    explicit Core(const Options& given)
        : options(given), transport(given.address, given.port), world(given),
          _api(world, transport, given.hashRounds) {
        // Lots already due are closed first, so that StockEmptyMarket judges only what is left.
        CloseDueLots();
        world.auction.StockEmptyMarket(world.seed.lots);
        // Comes last, as its callbacks use the world and the API from then on.
        transport.Start({.request = std::bind_front(&Core::HandleRequest, this),
                         .isSignedIn = [this](const Request& r) { return _api.Caller(r).has_value(); },
                         .upgrade = std::bind_front(&Core::HandleUpgrade, this),
                         .tick = std::bind_front(&Core::Tick, this)});
    }
    // Stops the callbacks before any member they use is destroyed.
    ~Core() { transport.Stop(); }
    Core(const Core&) = delete;
    Core& operator=(const Core&) = delete;

    void Tick() {
        world.rooms.Tick();
        world.lobby.Tick();
        // Each closing opens a transaction, so it waits until a second has gone by on the world's
        // clock.
        if (world.clock.SecondsSince(_lotsClosedAt) >= 1) CloseDueLots();
    }

    Peer* PeerOf(int accountId, Channel socket) {
        if (socket == Channel::Lobby) return world.lobby.PeerOf(accountId);
        const Room* room = world.rooms.RoomOf(accountId);
        return room ? room->PeerOf(accountId) : nullptr;
    }

    /// Runs `use` on the service's thread, if the account has that socket.
    bool WithPeer(std::string_view username, Channel socket, const std::function<void(Peer&)>& use) {
        bool found = false;
        transport.Call([&] {
            const std::optional<Account> account = world.accounts.ByName(username);
            Peer* peer = account ? PeerOf(account->id, socket) : nullptr;
            found = peer != nullptr;
            if (found) use(*peer);
        });
        return found;
    }

    const Options options;
    Transport transport; ///< Outlives the world, whose sockets it serves.
    World world;
    Clock calendar; ///< What the answers tell.
    std::map<std::string, Disturbance> disturbances;
    std::set<std::string> heldPaths;
    std::vector<ReceivedItem> received;

private:
    void CloseDueLots() {
        _lotsClosedAt = world.clock.Now();
        Database::Transaction transaction(world.database);
        world.auction.CloseDueLots();
        transaction.Commit();
    }

    Disturbance DisturbanceOf(const Request& request) const {
        const auto found = disturbances.find(request.path);
        return found == disturbances.end() ? Disturbance() : found->second;
    }

    // Empty unless the path is held as the request comes in, so a later Hold doesn't reach it. The
    // returned test looks the path up again each time and turns false after Release. It copies the
    // path because it outlives the request.
    std::function<bool()> HoldOf(const Request& request) const {
        if (!heldPaths.contains(request.path)) return {};
        return [this, path = request.path] { return heldPaths.contains(path); };
    }

    void Keep(const Request& request, const std::optional<Account>& caller) {
        received.push_back({.username = caller ? caller->name : "",
                            .path = request.path,
                            .query = request.query,
                            .headers = request.headers,
                            .body = request.body});
    }

    void HandleRequest(Request request, const Transport::Respond& respond) {
        // Recorded before any disturbance, so a request answered with a forced status is kept too.
        if (options.keepReceived) Keep(request, _api.Caller(request));
        const Disturbance how = DisturbanceOf(request);
        // Wraps respond so that forced and handled answers alike get the date, the disturbance and
        // the hold. The disturbance was copied on arrival, so a later Disturb doesn't alter this
        // answer.
        const auto disturbed = [this, respond, how, isHeld = HoldOf(request)](Response response) {
            response.headers["Date"] = calendar.NowHeader();
            response.disturbance = how;
            response.isHeld = isHeld;
            respond(std::move(response));
        };
        if (how.status != 0) return disturbed({.status = how.status, .body = how.body});
        if (how.ignoreRange) request.headers.erase("range");
        _api.Handle(request, disturbed);
    }

    Response HandleUpgrade(const Request& request, const std::shared_ptr<Peer>& peer) {
        // The rest of the path is the room id: /api/ws/room/park-2 joins park-2.
        constexpr std::string_view kRoomPrefix = "/api/ws/room/";
        const std::optional<Account> account = world.accounts.ByToken(request.Query("token"));
        if (options.keepReceived) Keep(request, account);
        const Disturbance how = DisturbanceOf(request);
        if (how.status != 0) return {.status = how.status, .body = how.body, .disturbance = how};

        const Channel socket = request.path == "/api/ws/lobby" ? Channel::Lobby : Channel::Room;
        try {
            if (!account) throw Refusal("Phiên đăng nhập đã hết hạn.", kUnauthorized);
            if (socket == Channel::Lobby)
                world.lobby.Join(*account, request, peer);
            else if (request.path.starts_with(kRoomPrefix))
                world.rooms.Join(request.path.substr(kRoomPrefix.size()), *account, request, peer);
            else
                throw Refusal("Không tìm thấy đường dẫn.", kNotFound);
        } catch (const Refusal& refusal) {
            return RefusalResponse(refusal);
        }
        // Set only after Join accepted the account. The callbacks hold a bare pointer, as a shared
        // one stored inside the peer would make it keep itself alive.
        peer->onMessage = std::bind_front(&Core::HandleMessage, this, *account, socket, peer.get());
        peer->onClosed = std::bind_front(&Core::HandleClosed, this, account->id, socket, peer.get());
        return {.status = Transport::kSwitchingProtocols, .disturbance = how, .isHeld = HoldOf(request)};
    }

    void HandleMessage(const Account& sender, Channel socket, Peer* peer, std::string_view data,
                       bool binary) {
        if (options.keepReceived)
            received.push_back(
                {.channel = socket, .username = sender.name, .body = std::string(data), .binary = binary});
        // A newer socket may have taken the account's place; messages from the old one are
        // ignored, though they are recorded above.
        if (!peer || PeerOf(sender.id, socket) != peer) return;
        peer->silence.End();
        if (!peer->messages.Take()) return;

        Room* room = socket == Channel::Room ? world.rooms.RoomOf(sender.id) : nullptr;
        if (binary) {
            // The size is tested first, so data[0] exists. A ping goes back with only its first
            // byte changed. Other frames go to the room; on a lobby socket they are dropped.
            if (data.size() == lumivex::kPingFrameSize && data[0] == lumivex::kFrameKindPing)
                peer->Send(static_cast<char>(lumivex::kFrameKindPong) + std::string(data.substr(1)), true);
            else if (room)
                room->HandleBinary(sender.id, data);
            return;
        }
        try {
            const Incoming message(data);
            const auto answer = [&](const lumivex::SocketPing& ping) {
                peer->SendText(Outgoing::Of(lumivex::SocketPong{ping.seq, ping.clientTs}).Text());
            };
            // Pings are answered here with their own seq and clientTs, and don't reach the room or
            // the lobby.
            if (message.Read<lumivex::MessageList<lumivex::SocketPing>>(answer)) return;
            if (room)
                room->HandleText(sender.id, message);
            else
                world.lobby.HandleText(sender.id, message);
        } catch (const eng::JsonError&) {
            // An unreadable message is dropped.
        }
    }

    void HandleClosed(int accountId, Channel socket, const Peer* peer) {
        if (PeerOf(accountId, socket) != peer) return; // It has left, or was replaced by a newer one.
        // PeerOf has just found this peer, so RoomOf can't be null below. The room is told with
        // Lose, whereas a player who moves to another room goes through Leave.
        if (socket == Channel::Lobby)
            world.lobby.Leave(accountId);
        else
            world.rooms.RoomOf(accountId)->Lose(accountId);
    }

    HttpApi _api;
    std::int64_t _lotsClosedAt = 0;
};

Service::Service(const Options& options) : _core(std::make_unique<Core>(options)) {}
// Defined here because unique_ptr needs the complete Core to delete it.
Service::~Service() = default;

int Service::Port() const { return _core->transport.Port(); }

std::string Service::Url() const {
    const std::string& address = _core->options.address;
    // A colon marks an IPv6 address, which needs brackets in a URL: ::1 is written as [::1].
    return fmt::format("http://{}:{}", address.find(':') == std::string::npos ? address : '[' + address + ']',
                       Port());
}

void Service::Advance(double seconds) {
    _core->transport.Call([&] {
        _core->world.clock.Advance(seconds);
        // Ticks at once, so that the effects are there when Advance returns.
        _core->Tick();
    });
}

// The calendar is apart from world.clock, so this changes the Date header without moving a
// countdown or a lot.
void Service::AdvanceCalendar(double seconds) {
    _core->transport.Call([&] { _core->calendar.Advance(seconds); });
}

void Service::Disturb(const std::string& path, std::optional<Disturbance> how) {
    _core->transport.Call([&] { _core->disturbances[path] = how.value_or(Disturbance()); });
}

void Service::Hold(const std::string& path) {
    _core->transport.Call([&] { _core->heldPaths.insert(path); });
}

void Service::Release(const std::string& path) {
    _core->transport.Call([&] { _core->heldPaths.erase(path); });
}

void Service::DelayRoomMessages(int milliseconds) {
    _core->transport.Call([&] { _core->world.rooms.DelayMessages(milliseconds); });
}

bool Service::Push(std::string_view username, Channel socket, std::string_view message, bool binary) {
    return _core->WithPeer(username, socket, [&](Peer& peer) { peer.Send(message, binary); });
}

bool Service::Drop(std::string_view username, Channel socket) {
    return _core->WithPeer(username, socket, [](Peer& peer) {
        peer.Close();
        // Called directly, so that HandleClosed has run by the time Drop returns.
        peer.onClosed();
    });
}

bool Service::SendMail(std::string_view username, std::string_view mailJson) {
    std::optional<Account> account;
    _core->transport.Call([&] {
        account = _core->world.accounts.ByName(username);
        if (account) _core->world.gifts.SendMail(account->id, eng::fromJson<Mail>(mailJson).value());
    });
    return account.has_value();
}

std::vector<ReceivedItem> Service::Received() const {
    std::vector<ReceivedItem> copy;
    // Copied on the service's thread, so nothing is added to the list meanwhile.
    _core->transport.Call([&] { copy = _core->received; });
    return copy;
}

} // namespace local_service
