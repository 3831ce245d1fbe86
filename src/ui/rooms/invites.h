#pragma once
#include "content/occupation.h"
#include "engine/task.h"
#include "engine/ui_widgets.h"
#include "net/lobby_records.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class LiveRoom;
class RoomContext;
struct CloudOnlinePlayerBriefDto;
struct PcFriendEntry;

enum class InviteTarget { PracticeRoom, Party, Expedition };

/// Somebody who can be invited.
struct InviteRow {
    std::string AccountKey, Name;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    bool Online = false, Friend = false;
    std::string Status;
    bool Invited = false;
    bool operator==(const InviteRow&) const = default;
};

/// The friends, then the other players who are online; without duplicates and without the local player.
std::vector<InviteRow> BuildInviteRows(std::span<const PcFriendEntry> friends,
                                       std::span<const CloudOnlinePlayerBriefDto> online,
                                       std::string_view myUsername);

/// Sends and receives invitations to a practice room, party or squad.
class Invites {
public:
    explicit Invites(RoomContext& context) : _context(context) {}

    /// Also asks the service who is online.
    void OpenArenaFriendInviteModal(InviteTarget target);
    /// Redraws the list while the dialog is open. It sends no request, since the reply would call it again.
    void RefreshArenaFriendInviteModal();
    bool IsOpen() const { return _list != nullptr; }
    /// To the room that the player waits in.
    void InviteToWaitingRoom(const std::string& account, const std::string& name);

    /// Leaves the room that the player is in for the one of the pending invitation, and returns to it if he
    /// is refused there.
    void AcceptPendingLiveRoomInvite();

private:
    void AddRow(int index, const InviteRow& row);
    void AddFriend();
    void Invite(const InviteRow& row);
    void Send(const std::string& accountKey, const std::string& name);
    /// Of the room that the player waits in; empty while it exists on this device only.
    std::string OnlineRoomId() const;
    eng::Routine JoinOrReturn(CloudRoomInviteDto invite, std::optional<CloudRoomInviteDto> earlierRoom);
    /// The waiting room shows only once the player is in it.
    eng::Routine Join(CloudRoomInviteDto invite);
    void ShowJoinedRoom(const CloudRoomInviteDto& invite, std::string_view category, LiveRoom& room);
    eng::Routine Dispatch(std::string username, CloudRoomInviteDto invite, InviteTarget target);

    RoomContext& _context;
    InviteTarget _target = InviteTarget::PracticeRoom;
    std::string _friendDraft;
    eng::Ref<eng::InputField> _friendInput;
    eng::Ref<eng::Object> _list;
    std::vector<InviteRow> _rows; ///< as drawn in the list
};

} // namespace lumivex
