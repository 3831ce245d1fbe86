#pragma once

#include "engine/task.h"
#include "engine/ui_widgets.h"
#include "net/lobby_records.h"

#include <array>
#include <optional>

namespace lumivex {

class LumivexCloudOnlineService;
class MobileUIManager;

/// What the lobby tells about rooms on every tab: the pill that leads back to the waiting room, and the
/// banner of an invitation.
class PartyNotices {
public:
    explicit PartyNotices(MobileUIManager& ui) : _ui(ui) {}

    // Both are built hidden.
    void BuildActivePartyReturnOverlayPill(eng::Object& lobbyParent);
    void BuildInviteBanner(eng::Object& lobbyParent);
    void RefreshActivePartyReturnOverlayPill();

    /// Ignored while the player only lets friends invite, and if the inviter is in the same room as he.
    /// Otherwise tells him and the world chat, and replaces the pending invitation, whose banner waits for
    /// the lobby and goes once nobody is left in the room.
    void ReceiveInvite(const CloudRoomInviteDto& invite);
    /// The player's room has changed. The invitation of somebody who is there now is over.
    void HandleRoster();
    /// Each time the lobby opens: the banner shows again, or for the first time, once the service has told
    /// that the room still has somebody in it.
    void ReviewPendingInvite();
    /// Each time the lobby is left. Another invitation may replace the shown one before it opens again.
    void HideInviteBanner();
    /// The list of online players has come.
    void HandleOnlinePlayers();
    /// Hides the banner and hands the pending invitation over, if there is one.
    std::optional<CloudRoomInviteDto> TakePendingInvite();

private:
    void ReturnToWaitingRoom();
    void ShowPendingInvite();
    void QuestionInviteLater();
    eng::Routine WaitAndQuestionInvite();
    void QuestionInvite(LumivexCloudOnlineService& cloud);

    MobileUIManager& _ui;
    eng::Ref<eng::Object> _activePartyReturnPillGo, _pendingInviteBannerGo;
    eng::Ref<eng::Text> _activePartyReturnPillTxt, _pendingInviteBannerTxt;
    std::array<eng::Ref<eng::Button>, 2> _inviteButtons;
    std::optional<CloudRoomInviteDto> _pendingInviteDto;
    eng::RoutineHandle _inviteQuestion;
    bool _isInviteInQuestion = false;
    bool _roomSeemedEmpty = false; ///< when the service was last asked
};

} // namespace lumivex
