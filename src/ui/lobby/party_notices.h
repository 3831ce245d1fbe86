#pragma once

#include "engine/ui.h"
#include "net/lobby_records.h"

#include <optional>

namespace lumivex {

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

    /// Ignored while the player only lets friends invite. Otherwise tells the world chat and replaces the
    /// pending invitation. The banner appears only while the lobby is shown.
    void ReceiveInvite(const CloudRoomInviteDto& invite);
    /// Hides the banner and hands the pending invitation over, if there is one.
    std::optional<CloudRoomInviteDto> TakePendingInvite();

private:
    void ReturnToWaitingRoom();

    MobileUIManager& _ui;
    eng::Ref<eng::Object> _activePartyReturnPillGo, _pendingInviteBannerGo;
    eng::Ref<eng::Text> _activePartyReturnPillTxt, _pendingInviteBannerTxt;
    std::optional<CloudRoomInviteDto> _pendingInviteDto;
};

} // namespace lumivex
