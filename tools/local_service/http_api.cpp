/*
 * Turns HTTP requests into calls on the world and their results into JSON. Registering and logging
 * in first hand the password hashing to the transport and do their remaining work in its callback.
 * Other requests are answered at once inside one transaction, where the routes that need no token
 * are tried before those that do. What a handler throws rolls the transaction back and becomes an
 * error response.
 */
#include "tools/local_service/http_api.h"

#include "engine/log.h"
#include "engine/text.h"
#include "tools/local_service/world.h"

namespace local_service {
namespace {

Response JsonResponse(std::string body, int status = 200) {
    return {.status = status,
            .body = std::move(body),
            .headers = {{"Content-Type", "application/json; charset=utf-8"}}};
}

/// The response to the exception that is being handled.
Response FailureResponse() {
    // Rethrowing lets one place sort failures by type, so this may only be called from a catch
    // block; with no exception in flight, `throw` ends the program. Handlers are tried in order,
    // which is why the general one stays last.
    try {
        throw;
    } catch (const Refusal& refusal) {
        return RefusalResponse(refusal);
    } catch (const eng::JsonError&) {
        return RefusalResponse(Refusal("Yêu cầu không hợp lệ."));
    } catch (const std::exception& failure) {
        // The details go to the log only; the client gets a general message.
        eng::logWarning("[Service] {}", failure.what());
        return RefusalResponse(Refusal("Máy chủ gặp lỗi, vui lòng thử lại.", 500));
    }
}

// Holds references only, so it must not outlive the request it is made for.
struct AccountCall {
    World& world;
    const Account& caller;
    const Incoming& body;
};

/// The POST routes below "/api/online".
const std::map<std::string_view, Outgoing (*)(const AccountCall&)> kPostRoutes{
    {"/profile/save",
     [](const AccountCall& call) {
         call.world.profiles.Save(call.caller, call.body);
         // Comes after Save, so a save that throws leaves the last reply as it was.
         call.world.lastReplies.Forget(call.caller);
         return Outgoing::Ok().Add("gmDeltaApplied", false);
     }},
    {"/mails/claim",
     [](const AccountCall& call) {
         return Outgoing::Ok().Add("reward",
                                   call.world.gifts.ClaimMail(call.caller.id, call.body.Get<int>("mailId")));
     }},
    {"/giftcode/redeem",
     [](const AccountCall& call) {
         return Outgoing::Ok().Add("reward",
                                   call.world.gifts.RedeemCode(call.caller.id, call.body.Text("code")));
     }},
    // The purchase itself arrives with the next save.
    {"/chests/buy", [](const AccountCall&) { return Outgoing::Ok().Add("message", ""); }},
    {"/auction/create",
     [](const AccountCall& call) { return call.world.auction.Create(call.caller, call.body); }},
    {"/auction/bid", [](const AccountCall& call) { return call.world.auction.Bid(call.caller, call.body); }},
    {"/auction/buyout",
     [](const AccountCall& call) { return call.world.auction.Buyout(call.caller, call.body); }},
    {"/auction/cancel",
     [](const AccountCall& call) { return call.world.auction.Cancel(call.caller, call.body); }},
    {"/rooms/create",
     [](const AccountCall& call) { return call.world.rooms.Create(call.caller, call.body); }},
    {"/rooms/matchmake",
     [](const AccountCall& call) { return call.world.rooms.Matchmake(call.caller, call.body); }}};

constexpr std::string_view kOnlinePrefix = "/api/online";
constexpr const char* kUnknownPath = "Không tìm thấy đường dẫn.";

} // namespace

Response RefusalResponse(const Refusal& refusal) {
    return JsonResponse(Outgoing().Add("ok", false).Add("error", refusal.what()).Text(), refusal.status);
}

void HttpApi::Handle(const Request& request, const Transport::Respond& respond) {
    try {
        // These two stay outside Transact, which would commit before their callbacks have run. The
        // catch below covers what fails before the hashing is handed over, such as a malformed
        // body or a name against the rules; later failures are caught by the Transact in the
        // callback.
        if (request.method == "POST" && request.path == "/api/register")
            return Register(Incoming(request.body), respond);
        if (request.method == "POST" && request.path == "/api/login")
            return Login(Incoming(request.body), respond);
    } catch (const std::exception&) {
        return respond(FailureResponse());
    }
    respond(Transact([&] {
        // No match gives none instead of a refusal, so the request goes on to the routes that need
        // a token.
        if (std::optional<Response> response = OpenRoute(request)) return *response;
        return JsonResponse(AccountRoute(request));
    }));
}

std::optional<Account> HttpApi::Caller(const Request& request) const {
    constexpr std::string_view kScheme = "Bearer ";
    const std::string authorization = request.Header("authorization");
    if (!authorization.starts_with(kScheme)) return std::nullopt;
    return _world.accounts.ByToken(authorization.substr(kScheme.size()));
}

Response HttpApi::Transact(const std::function<Response()>& handle) {
    try {
        Database::Transaction transaction(_world.database);
        Response response = handle();
        // Commits before the response is handed back, so a failed commit reaches the client as an
        // error and not as a success. When something throws, the transaction is destroyed before
        // the catch body runs, so the rollback comes first. Handlers must not begin a transaction
        // of their own.
        transaction.Commit();
        return response;
    } catch (const std::exception&) {
        return FailureResponse();
    }
}

// Accounts

void HttpApi::Register(const Incoming& body, const Transport::Respond& respond) {
    const std::string name = body.Text("username"), password = body.Get<std::string>("password");
    // Checked before hashing, so a refused name or password doesn't cost that work.
    Accounts::CheckRules(name, password);
    // Both functions own the result together, because this method can return before they run. It
    // stays empty until the first has filled it; if the second still found it empty, value() would
    // throw inside Transact and give status 500.
    const auto hash = std::make_shared<std::optional<PasswordHash>>();
    _transport.Offload([hash, password, rounds = _hashRounds] { *hash = PasswordHash::Of(password, rounds); },
                       [this, hash, name, respond] {
                           respond(Transact([&] {
                               // One transaction covers the account, its welcome mails and its
                               // token, so a failure halfway leaves no account behind and the name
                               // stays free.
                               const Account account = _world.accounts.Create(name, hash->value());
                               _world.gifts.Welcome(account.id);
                               return SignIn(account);
                           }));
                       });
}

void HttpApi::Login(const Incoming& body, const Transport::Respond& respond) {
    const std::string password = body.Get<std::string>("password");
    const std::optional<Account> account = _world.accounts.ByName(body.Text("username"));
    // An unknown name costs the same time as a wrong password.
    const PasswordHash stored =
        account ? _world.accounts.PasswordOf(*account) : PasswordHash{.rounds = _hashRounds};
    const auto matches = std::make_shared<bool>(false);
    // The hashing works on its own copies; whatever touches the world waits for the callback.
    _transport.Offload([matches, stored, password] { *matches = stored.Matches(password); },
                       [this, matches, account, respond] {
                           respond(Transact([&] {
                               // Both cases get the same refusal, so the reply doesn't tell
                               // whether the name or the password was wrong. The test for an
                               // account also guards the dereference below.
                               if (!account || !*matches)
                                   throw Refusal("Sai tên tài khoản hoặc mật khẩu.", kUnauthorized);
                               return SignIn(*account);
                           }));
                       });
}

/// The earlier sockets close without a message, which would reach the very client that is signing in again.
Response HttpApi::SignIn(const Account& account) {
    // Comes first, so if no token can be issued, the earlier sockets and the room stay as they
    // are.
    const std::string token = _world.accounts.IssueToken(account);
    _world.lobby.Leave(account.id);
    if (Room* room = _world.rooms.RoomOf(account.id)) room->Leave(account.id);
    return JsonResponse(Outgoing().Add("token", token).Text());
}

// Routes

/// Those that need no token.
std::optional<Response> HttpApi::OpenRoute(const Request& request) {
    const std::string& path = request.path;
    // HEAD takes the same routes as GET. Other methods go on to the account routes.
    if (request.method != "GET" && request.method != "HEAD") return std::nullopt;
    if (path == "/api/online/ping") return JsonResponse(Ping().Text());
    if (path == "/api/online/edge-rtt") return Response{.status = 204};
    if (path == "/api/online/shop") return JsonResponse(Outgoing::Ok().Text());
    // The download links are built on the host that the client itself asked for, so they work
    // under whichever address it reached the service.
    if (path == "/api/patch/manifest.json")
        return JsonResponse(_world.content.Manifest("http://" + request.Header("host")));

    const std::vector<std::string> parts = eng::split(path, '/', true);
    // "/dl/patches/a.zip" splits into "dl", "patches" and "a.zip". Below "/cdn" only packs match.
    // An unknown section below "/dl" matches here too and is refused by Download, because its
    // listing is empty.
    if (parts.size() == 3 && (parts[0] == "dl" || (parts[0] == "cdn" && parts[1] == "packs")))
        return _world.content.Download(parts[1], parts[2], request.Header("range"));
    return std::nullopt;
}

std::string HttpApi::AccountRoute(const Request& request) {
    // Paths outside the prefix are refused without looking at the token. Below it the caller is
    // checked first, so an unknown route without a valid token gives the sign-in refusal, not this
    // one.
    if (!request.path.starts_with(kOnlinePrefix)) throw Refusal(kUnknownPath, kNotFound);
    const std::optional<Account> caller = Caller(request);
    if (!caller) throw Refusal("Phiên đăng nhập đã hết hạn, vui lòng đăng nhập lại.", kUnauthorized);

    const std::string route = request.path.substr(kOnlinePrefix.size());
    if (request.method == "POST") {
        if (const auto found = kPostRoutes.find(route); found != kPostRoutes.end()) {
            // Passed on as a function, so AnswerOnce decides whether the operation runs. The body
            // is parsed inside it, and so only when it does.
            const auto answer = [&] {
                return found->second({_world, *caller, Incoming(request.body)}).Text();
            };
            // Runs inside the transaction of Transact, so what it writes to the database and what
            // the operation writes are kept or undone together.
            return _world.lastReplies.AnswerOnce(
                *caller, {request.Header("x-request-id"), route, request.body}, answer);
        }
    } else if (route == "/bootstrap") {
        const std::string answered = request.Header("x-answered-request");
        // Settle comes before Bootstrap, so the profile, mails and lots in the reply already show
        // whatever it changed.
        const bool kept = _world.lastReplies.Settle(*caller, answered);
        // True only if the client named a request and Settle did not keep it. Without the header
        // it is false, whatever Settle returned.
        return Bootstrap(*caller).Add("answeredRequestSettled", !answered.empty() && !kept).Text();
    } else if (route == "/profile/pull") {
        // The same data as "/bootstrap", but no request is settled.
        return Bootstrap(*caller).Text();
    } else if (route == "/auction/list") {
        return Outgoing::Ok().Add("listings", _world.auction.ListingsFor(*caller)).Text();
    } else if (route == "/leaderboard") {
        // Out of range values move to the nearest end, so -3 becomes 0. The reply carries the
        // category that was really used.
        const int category = std::clamp(request.QueryInt("category"), 0, Profiles::kLastRankCategory);
        return Outgoing::Ok()
            .Add("category", category)
            .Add("entries", _world.profiles.Leaderboard(category))
            .Text();
    }
    throw Refusal(kUnknownPath, kNotFound);
}

// Needs no caller: OpenRoute answers it before a token is looked at.
Outgoing HttpApi::Ping() const {
    const ServerConfig& config = _world.seed.config;
    return Outgoing::Ok()
        .Add("serverName", "Máy Chủ Nội Bộ")
        .Add("maintenanceMode", config.maintenanceMode)
        .Add("maintenanceMessage", config.maintenanceMessage)
        .Add("announcementBanner", config.announcementBanner)
        .Add("goldMultiplier", config.goldMultiplier)
        .Add("expMultiplier", config.expMultiplier)
        .Add("shopDiscountPercent", config.shopDiscountPercent)
        .Add("christmasTheme", config.christmasTheme)
        .Add("onlineUsers", _world.lobby.OnlineCount());
}

Outgoing HttpApi::Bootstrap(const Account& caller) const {
    // Rooms and parks come from one listing, so both show the same moment.
    const lumivex::LobbyRoomsSnapshot listing = _world.rooms.Listing();
    return Outgoing::Ok()
        .Add("account",
             Outgoing().Add("accountId", caller.id).Add("username", caller.name).Add("isGm", false))
        .Add("profile", _world.profiles.Describe(caller))
        .Add("serverConfig", _world.seed.config)
        .Add("mails", _world.gifts.MailsOf(caller.id))
        .Add("leaderboard", _world.profiles.Leaderboard(0))
        .Add("auctionListings", _world.auction.ListingsFor(caller))
        .Add("rooms", listing.rooms)
        .Add("parks", listing.parks)
        .Add("chats", _world.lobby.Chats())
        .Add("onlineUsers", _world.lobby.OnlineCount());
}

} // namespace local_service
