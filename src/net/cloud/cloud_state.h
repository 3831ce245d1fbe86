#pragma once

#include "engine/object.h"
#include "net/lobby_records.h"

#include <string>
#include <vector>

namespace lumivex {

inline constexpr const char* kNotConnectedText = "Chưa kết nối máy chủ Online.";

/// The signed-in account and the service's live values. Main thread only.
struct CloudState {
    bool IsOnlineAuthenticated = false;
    bool IsGmAccount = false;
    int AccountId = 0;
    std::string Username;
    std::string AuthToken; ///< never logged or shown
    int OnlineUsersCount = 1;
    CloudServerConfigDto LiveServerConfig;
};

/// What the cloud client tells the screens, always on the main thread. The events of the joined room belong
/// to `LiveRoom`.
struct CloudEvents {
    eng::Event<const CloudChatDto&> OnWorldChatReceived{"OnWorldChatReceived"};
    eng::Event<const std::vector<CloudChatDto>&> OnWorldChatReplaced{"OnWorldChatReplaced"};
    /// Title and text.
    eng::Event<const std::string&, const std::string&> OnGmAnnouncement{"OnGmAnnouncement"};
    /// The session was ended from outside. The UI shows the login screen, then the reason as its status line
    /// and as a toast.
    eng::Event<const std::string&> OnForcedDisconnect{"OnForcedDisconnect"};
    eng::Event<> OnRoomsOrParksUpdated{"OnRoomsOrParksUpdated"};
    eng::Event<> OnOnlinePlayersListUpdated{"OnOnlinePlayersListUpdated"};
    eng::Event<const CloudRoomInviteDto&> OnRoomInviteReceived{"OnRoomInviteReceived"};

    // Requests to the UI, which lies above this layer.
    /// The text may contain names that other players chose.
    eng::Event<const std::string&> ToastRequested{"ToastRequested"};
    eng::Event<> LobbyScreenRequested{"LobbyScreenRequested"};
    eng::Event<> LobbyHeaderRefreshRequested{"LobbyHeaderRefreshRequested"};
    eng::Event<> LobbyRightContentRebuildRequested{"LobbyRightContentRebuildRequested"};
    /// The flag is already stored. Raised whenever the service names it, changed or not.
    eng::Event<bool> ChristmasThemeReceived{"ChristmasThemeReceived"};
};

} // namespace lumivex
