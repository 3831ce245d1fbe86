#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string>
#include <string_view>

namespace lumivex {

/// "Name (account)", or the name alone where the account is the same: heroes of several players may share
/// one.
std::string NameWithAccount(const std::string& name, const std::string& account);

/// Friends, stored per account on this device. They are added by name and then known by their account,
/// whichever hero they play. Their appearance and activity come from `Online`.
class FriendBook {
public:
    FriendBook(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Identifies the signed-in account; opaque to the store.
    std::string GetRealFriendsPrefKey() const;
    void PersistRealFriendsToPrefs() const;
    /// Also clears requests, whispers and squad invitations.
    void ReloadRealFriendsFromPrefs();
    PcFriendEntry BuildRealFriendEntry(std::string_view name);
    /// Call it when `Online` has changed: friends come and go.
    void RefreshFromOnlineWorld();

    /// The character's name only counts for a friend whose account isn't known yet.
    bool IsFriend(std::string_view account, std::string_view character) const;
    Outcome TryAddFriendByName(std::string_view rawName);
    Outcome TryAcceptFriendRequest(int requestId);
    Outcome TryRejectFriendRequest(int requestId);
    Outcome TryRemoveFriend(int friendId);
    /// Only appends to the whisper log.
    Outcome TrySendFriendWhisper(int friendId, std::string_view rawText, std::string_view localName);
    Outcome TryInviteFriendToSquad(int friendId);

private:
    bool IsListed(std::string_view nameOrAccount) const;
    eng::OrderedSet AccountsNamed(std::string_view name) const;
    void DescribeFromOnlineWorld(PcFriendEntry& entry) const;
    PcFriendEntry* Find(int friendId);

    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
