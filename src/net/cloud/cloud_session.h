#pragma once

#include "engine/task.h"
#include "progression/outcome.h"

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

class CloudContext;
class LiveRoom;
class LiveRoomList;
class LobbySocket;
class OnlineShop;
class ProfileSync;
class LumivexGameSystems;
struct CloudBootstrapResponseDto;
struct CloudProfileDto;

struct BrowserPreAuthDto {
    std::string username;
    std::string token;
};
/// Only a browser's host page can hand over a session; this build has none.
inline std::optional<BrowserPreAuthDto> ConsumeBrowserPreAuth() { return std::nullopt; }
inline void NotifyBrowserAuthComplete(bool /*ok*/) {}

/// Signs a session in from a token, and out when the service demands it.
class CloudSession {
public:
    struct Parts {
        ProfileSync& Profile;
        LobbySocket& Lobby;
        LiveRoom& Room;
        LiveRoomList& RoomList;
        OnlineShop& Shop;
    };
    CloudSession(CloudContext& context, const Parts& parts) : _context(context), _parts(parts) {}

    /// Fetches the account's whole state and replaces the local one with it. The message is ready to show.
    eng::Task<Outcome> BootstrapOnlineSessionAsync(std::string token, std::string fallbackUsername);
    void HydrateFromBootstrapDto(const std::string& token, const std::string& fallbackUsername,
                                 const CloudBootstrapResponseDto& boot, bool connectWs);
    /// Signs in when the text is a reply with `ok`; returns the record either way. Throws eng::JsonError.
    std::optional<CloudBootstrapResponseDto> HydrateFromRawBootstrapJson(const std::string& token,
                                                                         const std::string& fallbackUsername,
                                                                         std::string_view json,
                                                                         bool connectWs);
    /// Call when the service has refused the session's token, as after a sign-in on another device. Returns
    /// to the login with the text of its reply.
    void LeaveExpiredSession(const std::string& reply);
    /// Sends what is not saved yet, signs out, closes both sockets and raises `OnForcedDisconnect`.
    void ForceReturnToLogin(const std::string& reason);

private:
    void BeginSession(const std::string& token, const std::string& username);
    void ApplyCloudBootstrapToRuntime(const CloudBootstrapResponseDto& boot);
    /// The request whose answer this account's state on the device holds, though the service may not.
    std::string AnsweredRequestOf(std::string_view username);
    void TakeProfile(LumivexGameSystems& systems, const CloudProfileDto& profile, bool answerIsSettled);
    /// What the service lacks of this account's changes, if the device has kept them since another one took
    /// it over.
    std::optional<CloudProfileDto> ChangeOwner(LumivexGameSystems& systems);

    CloudContext& _context;
    Parts _parts;
};

} // namespace lumivex
