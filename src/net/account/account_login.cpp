/*
 * Logs in or registers over HTTP to get a token, then uses a token to start the cloud session;
 * these are two separate coroutines that the caller runs in turn. The first leaves the token in
 * the shared network state as well as in its result. The second drops the old sockets, bootstraps
 * the session and copies the balances over. Log lines and the update lock go through the context's
 * inbox.
 */
#include "net/account/account_login.h"

#include "engine/record.h"
#include "net/account/login_reply.h"
#include "net/cloud/cloud_session.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "net/net_outside.h"
#include "net/net_settings.h"
#include "net/network_context.h"
#include "net/sockets/channel_socket.h"
#include "net/sockets/game_socket.h"
#include "net/web_request.h"
#include "progression/game_systems.h"

#include <utility>

namespace lumivex {
namespace {

constexpr int kLoginTimeoutSec = 8;

struct LoginRequest {
    std::string username;
    std::string password;
    // The version and build fill themselves in, so a request is made from the name and password
    // alone.
    std::string clientVersion = kClientVersion;
    int clientBuild = kClientBuild;
};
// A field added to the struct must be listed here too in order to reach the JSON.
ENG_RECORD(LoginRequest, username, password, clientVersion, clientBuild)

} // namespace

eng::Task<Outcome> AccountLogin::AccountLoginOrRegisterAsync(std::string username, std::string password,
                                                             bool isRegister) {
    // Holds the context until the coroutine ends, since its owner may let go of it during an
    // await.
    const auto alive = _context.shared_from_this();
    const NetOutside& outside = OutsideOfNet();
    // The hooks are optional, and an unset one skips its check. The known lock comes first because
    // it needs no request.
    if (outside.IsForceUpdateLocked && outside.IsForceUpdateLocked())
        co_return Refused("Phiên bản game đã cũ! Vui lòng cập nhật APK/IPA mới nhất.");
    if (outside.VerifyClientIsLatestAsync) {
        const bool latest = co_await outside.VerifyClientIsLatestAsync();
        if (!latest) co_return Refused("Phiên bản game đã cũ! Bắt buộc cập nhật APK/IPA mới nhất.");
    }

    // A login ends the previous token, and its bootstrap replaces whatever was not uploaded.
    if (LumivexCloudOnlineService* const cloud = SignedInCloud())
        co_await cloud->Profile().SavePendingChangesAsync();

    const LoginRequest request{std::move(username), std::move(password)};
    const std::string url = CurrentNetSettings().HttpBaseUrl + (isRegister ? "/api/register" : "/api/login");
    const WebReply reply =
        co_await SendWebJsonAsync(HttpMethod::Post, url, eng::toJson(request), kLoginTimeoutSec);
    co_return ReadLoginReply(reply);
}

// The order matters. A transport failure comes first, and a demanded update is tested before
// success, or it would be reported as an ordinary failed login. A reply that carries both a token
// and the update flag is refused, and its token is not stored.
Outcome AccountLogin::ReadLoginReply(const WebReply& reply) {
    if (!reply.transportError.empty())
        return Refused("Không kết nối được máy chủ Online (" + reply.transportError + ")");

    const LoginReply scanned = ScanLoginReply(reply.text);
    if (reply.code == kHttpUpgradeRequired || scanned.forceUpdate) {
        // The values are captured by copy, so the posted action does not depend on the scanned
        // reply, which ends with this function.
        _context.Inbox.Post([version = scanned.clientVersion.value_or(kClientVersion),
                             build = scanned.buildNumber.value_or(kDefaultRequiredBuild)](NetworkContext&) {
            if (const auto& lock = OutsideOfNet().TriggerMandatoryClientUpdateLock)
                lock(version, build, true);
        });
        return Refused(kNewVersionText);
    }
    // A successful status without a token still counts as a failure; an empty token is scanned as
    // absent.
    if (!reply.ok || !scanned.token) return Refused(scanned.error.value_or("Đăng nhập thất bại."));

    _context.State.AuthToken = *scanned.token;
    _context.Inbox.PostLog("Xác thực tài khoản Online thành công!");
    return Done(*scanned.token);
}

eng::Task<Outcome> AccountLogin::ConnectAndLoginGameServerAsync(std::string token,
                                                                std::string fallbackUsername) {
    const auto alive = _context.shared_from_this();
    _channel.DisconnectChannelOnly();
    _game.Disconnect();
    _context.State.AuthToken = token;

    CloudSession& session = LumivexCloudOnlineService::EnsureExists().Session();
    const Outcome started = co_await session.BootstrapOnlineSessionAsync(token, fallbackUsername);
    // On failure the sockets stay closed and the game socket is not marked as authenticated.
    if (!started) co_return started;

    _game.MarkAuthed();
    // Read after the bootstrap, so that the state shows the balances of the session just started.
    if (const LumivexGameSystems* const systems = LumivexGameSystems::Instance()) {
        _context.State.Gold = systems->LocalGold;
        _context.State.Diamond = systems->LocalStars;
        _context.State.Tem = systems->LocalTem;
    }
    _context.Inbox.PostLog(started.Message);
    co_return started;
}

} // namespace lumivex
