/*
 * Keeps the signed-in player's friend list: it loads and saves names and accounts, and fills in
 * everything else from the lobby and leaderboard held in `Online`. Each entry passes through
 * DescribeFromOnlineWorld, which first tries to tie a typed name to one account and then looks for
 * that player in both lists. All state lives in PlayerState, so the methods share its friends,
 * requests, whispers, invitations and id counter. The storage key follows the current user name,
 * so after an account change ReloadRealFriendsFromPrefs must run before anything saves. Changes
 * made by the player end with NotifyChanged, whereas reloading and refreshing leave that to the
 * caller.
 */
#include "progression/social/friend_book.h"

#include "content/occupation.h"
#include "engine/clock.h"
#include "engine/record.h"
#include "engine/store.h"
#include "progression/player_limits.h"
#include "progression/social/friend_records.h"
#include "progression/social/online_world.h"
#include "progression/stored_record.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace lumivex {

/// The stored fields; everything else is looked up again.
struct SavedRealFriendsBook {
    std::vector<std::string> names;
    // Matched to `names` by index, so both lists must grow together.
    std::vector<std::string> accounts; ///< of each name; older lists have none
};
ENG_RECORD(SavedRealFriendsBook, names, accounts)

namespace {

constexpr std::string_view kFriendsKey = "LX_REAL_FRIENDS_V533";
constexpr const char* kInvitedStatus = "Đã gửi lời mời Tổ Đội";
// Numbering restarts here only when a reload finds no friends in memory.
constexpr int kFirstId = 5001;
constexpr int kMinNameLength = 2, kMaxNameLength = 24, kMaxWhisperLength = 120;

// Returns the end iterator when no entry has the id. Inserting or erasing in the vector
// invalidates the result.
template <class Entry> auto FindId(std::vector<Entry>& entries, int id) {
    return std::ranges::find(entries, id, &Entry::Id);
}

} // namespace

// The comparison ignores case: "Lan" with account "lan" stays "Lan", with "lan01" it becomes "Lan
// (lan01)".
std::string NameWithAccount(const std::string& name, const std::string& account) {
    return eng::equalCaseless(name, account) ? name : name + " (" + account + ")";
}

// Trimming and lower case let " Minh" and "minh" reach the same list. Without a user name the bare
// prefix is the key.
std::string FriendBook::GetRealFriendsPrefKey() const {
    const std::string user = eng::lower(eng::trim(_player.Online->Username));
    return std::string(kFriendsKey) + (user.empty() ? "" : "_" + user);
}

void FriendBook::PersistRealFriendsToPrefs() const {
    SavedRealFriendsBook book;
    for (const PcFriendEntry& entry : _player.Friends) {
        // Skips the account along with the name, which keeps the two lists aligned.
        if (eng::blank(entry.Name)) continue;
        book.names.push_back(eng::trim(entry.Name));
        book.accounts.push_back(entry.Account);
    }
    eng::preferences().setText(GetRealFriendsPrefKey(), eng::toJson(book));
    eng::preferences().flush();
}

void FriendBook::ReloadRealFriendsFromPrefs() {
    // An open list goes on meaning the friends that it shows.
    const std::vector<PcFriendEntry> shown = std::exchange(_player.Friends, {});
    _player.FriendRequests.clear();
    _player.FriendWhispers.clear();
    _player.SquadInvitedFriends.clear();
    // While friends are shown the counter runs on, so that a newly loaded friend can't get an id
    // that one of them keeps.
    if (shown.empty()) _player._nextFriendId = kFirstId;
    // With no readable record the list stays empty.
    const auto book = ReadStoredRecord<SavedRealFriendsBook>(GetRealFriendsPrefKey());
    if (!book) return;
    for (std::size_t i = 0; i < book->names.size(); ++i) {
        const std::string name = eng::trim(book->names[i]);
        // Compares with the entries loaded so far, so the first of two equal names wins, whatever
        // their case.
        if (eng::length16(name) < kMinNameLength || IsListed(name)) continue;
        // This match is exact, case included; a name stored in another spelling gets a new id.
        const auto known = std::ranges::find(shown, name, &PcFriendEntry::Name);
        PcFriendEntry& entry = _player.Friends.emplace_back();
        entry.Id = known != shown.end() ? known->Id : _player._nextFriendId++;
        entry.Name = name;
        // A missing account stays empty, and the refresh below tries to find it.
        if (i < book->accounts.size()) entry.Account = eng::trim(book->accounts[i]);
    }
    RefreshFromOnlineWorld();
}

// Uses up an id but doesn't add the entry to the list; that is left to the caller.
PcFriendEntry FriendBook::BuildRealFriendEntry(std::string_view name) {
    PcFriendEntry entry;
    entry.Id = _player._nextFriendId++;
    entry.Name = name;
    DescribeFromOnlineWorld(entry);
    return entry;
}

// Saves only if an account became known for some friend, since that is the only stored field a
// refresh can change. An ordinary refresh therefore writes nothing.
void FriendBook::RefreshFromOnlineWorld() {
    bool hasLearned = false;
    for (PcFriendEntry& entry : _player.Friends) {
        const bool wasKnown = !entry.Account.empty();
        // Must come before the check of `Online` below, which it sets, and before Key() is used,
        // which changes from name to account once the account is known.
        DescribeFromOnlineWorld(entry);
        hasLearned |= !wasKnown && !entry.Account.empty();
        // Whoever has left must be invited again.
        if (!entry.Online) _player.SquadInvitedFriends.erase(entry.Key());
    }
    if (hasLearned) PersistRealFriendsToPrefs();
}

/// Whom a name that was typed can mean: the account of that name, or else all who play such a character.
eng::OrderedSet FriendBook::AccountsNamed(std::string_view name) const {
    eng::OrderedSet byAccount, byCharacter;
    const auto consider = [&](const std::string& account, const std::string& character) {
        // Leaving out the player's own account also keeps a hero of theirs from being found by its
        // character name.
        if (eng::blank(account) || eng::equalCaseless(account, _player.Online->Username)) return;
        if (eng::equalCaseless(account, name)) byAccount.add(account);
        if (eng::equalCaseless(character, name)) byCharacter.add(account);
    };
    // Both lists feed the same sets, so an account that is in the lobby and on the leaderboard
    // counts once.
    for (const CloudOnlinePlayerBriefDto& player : _player.Online->OnlineLobbyPlayers)
        consider(player.username, player.charName);
    for (const CloudLeaderboardEntryDto& player : _player.Online->CachedLeaderboard)
        consider(player.username, player.playerName);
    // If "Lan" is one player's account and two others play a hero "Lan", only the first is
    // returned. Without that account the result holds the other two, and the name is ambiguous.
    return byAccount.empty() ? byCharacter : byAccount;
}

// Rebuilds what is shown of a friend, the leaderboard first and the lobby over it. A friend found
// in neither is offline with rank 1, but keeps the class, outfit and weapon resource last seen.
void FriendBook::DescribeFromOnlineWorld(PcFriendEntry& entry) const {
    if (entry.Account.empty()) {
        const std::vector<std::string> accounts = AccountsNamed(entry.Name).values();
        // With no candidate or several, the account stays empty and the next call tries again.
        // Once set it is never replaced here.
        if (accounts.size() == 1) entry.Account = accounts.front();
    }
    // Cleared first, so that nothing from an earlier call outlives a friend's departure.
    entry.Online = false;
    entry.StatusLabel = "Bạn bè";
    entry.VipLevel = 0;
    entry.WeaponRefitLevel = 0;
    int rank = 1;
    std::optional<int> gender;

    const OnlineWorld& world = *_player.Online;
    // The leaderboard may list somebody without an account.
    const auto isFriend = [&](const std::string& account, const std::string& character) {
        // Key() is the typed name until the account is known, so a row can match on that too.
        return eng::equalCaseless(eng::blank(account) ? character : account, entry.Key());
    };
    const auto row =
        std::ranges::find_if(world.CachedLeaderboard, [&](const CloudLeaderboardEntryDto& player) {
            return isFriend(player.username, player.playerName);
        });
    if (row != world.CachedLeaderboard.end()) {
        entry.Occupation = row->occupation;
        rank = row->rankTier;
        entry.AvatarCardIndex = std::max(-1, row->cardIdx);
        entry.FormIndex = std::max(0, row->formIdx);
        gender = row->gender > 0 ? 1 : 0;
        entry.VipLevel = std::clamp(row->vipLevel, 0, 10);
        if (!row->weapons.empty() && !row->weapons.front().res.empty()) {
            entry.WeaponResource = row->weapons.front().res;
            entry.WeaponRefitLevel = row->weapons.front().refit;
        }
    }
    // The leaderboard may be as old as the session.
    const auto present =
        std::ranges::find_if(world.OnlineLobbyPlayers, [&](const CloudOnlinePlayerBriefDto& player) {
            return isFriend(player.username, player.charName);
        });
    // Only the lobby makes a friend online; a leaderboard row alone doesn't.
    if (present != world.OnlineLobbyPlayers.end()) {
        entry.Online = true;
        // Being in a room outranks a pending invitation, which outranks the plain lobby label.
        entry.StatusLabel = !present->roomId.empty() ? "Đang Online • Phòng Đấu"
                            : _player.SquadInvitedFriends.contains(entry.Key()) ? kInvitedStatus
                                                                                : "Đang Online • Sảnh Chờ";
        // The leaderboard's outfit is that of another hero then.
        if (std::exchange(entry.Occupation, present->occ) != present->occ) {
            entry.AvatarCardIndex = -1;
            entry.FormIndex = 0;
            gender.reset();
        }
        rank = present->rankTier;
    }
    // Relies on Guardian and Chemist being the first and last of the allowed classes.
    entry.Occupation = std::clamp(entry.Occupation, Occupation::Guardian, Occupation::Chemist);
    entry.Gender = gender.value_or(entry.Occupation == Occupation::Assassin ? 1 : 0);
    entry.MilitaryRankTier = std::clamp(rank, 1, kMaxRankTier);
    // Derived from the rank, not received: rank 1 gives level 12, rank 8 gives 26.
    entry.Level = entry.MilitaryRankTier * 2 + 10;
}

// The pointer goes into the vector, so don't hold it across adding, removing or reloading friends.
PcFriendEntry* FriendBook::Find(int friendId) {
    const auto entry = FindId(_player.Friends, friendId);
    return entry == _player.Friends.end() ? nullptr : &*entry;
}

bool FriendBook::IsFriend(std::string_view account, std::string_view character) const {
    return std::ranges::any_of(_player.Friends, [&](const PcFriendEntry& entry) {
        // For a friend without a known account Key() is the name, so an account spelt like it
        // matches as well.
        return eng::equalCaseless(entry.Key(), account) ||
               (entry.Account.empty() && eng::equalCaseless(entry.Name, character));
    });
}

bool FriendBook::IsListed(std::string_view nameOrAccount) const {
    return std::ranges::any_of(_player.Friends, [&](const PcFriendEntry& entry) {
        return eng::equalCaseless(entry.Name, nameOrAccount) ||
               eng::equalCaseless(entry.Account, nameOrAccount);
    });
}

// A name that nobody online or ranked bears is accepted too: the friend is stored by name alone
// and stays offline until seen.
Outcome FriendBook::TryAddFriendByName(std::string_view rawName) {
    const std::string name = eng::trim(rawName);
    if (eng::length16(name) < kMinNameLength || eng::length16(name) > kMaxNameLength)
        return Refused("Tên người chơi phải từ 2 đến 24 ký tự!");
    if (eng::equalCaseless(_player.Online->Username, name))
        return Refused("Không thể tự kết bạn với chính mình!");
    const std::vector<std::string> accounts = AccountsNamed(name).values();
    if (accounts.size() > 1) return Refused("Có nhiều người tên " + name + ", hãy nhập tên tài khoản!");
    // Checking the account as well catches a friend who is already listed under another hero's
    // name.
    if (IsListed(name) || (!accounts.empty() && IsListed(accounts.front())))
        return Refused(name + " đã nằm trong Danh sách bạn bè!");
    // New friends go to the top. Building the entry doesn't touch the vector, so begin() stays
    // valid whichever argument is evaluated first.
    _player.Friends.insert(_player.Friends.begin(), BuildRealFriendEntry(name));
    PersistRealFriendsToPrefs();
    _changes.NotifyChanged();
    return Done("Đã thêm " + name + " vào Danh sách bạn bè!");
}

Outcome FriendBook::TryAcceptFriendRequest(int requestId) {
    const auto request = FindId(_player.FriendRequests, requestId);
    if (request == _player.FriendRequests.end()) return Refused("Lời mời không còn tồn tại!");
    // Copied because erasing destroys the request. The request is used up even if adding the
    // friend is then refused.
    const std::string name = request->Name;
    _player.FriendRequests.erase(request);
    return TryAddFriendByName(name);
}

Outcome FriendBook::TryRejectFriendRequest(int requestId) {
    const auto request = FindId(_player.FriendRequests, requestId);
    if (request == _player.FriendRequests.end()) return Refused("Lời mời không còn tồn tại!");
    const std::string name = request->Name;
    _player.FriendRequests.erase(request);
    _changes.NotifyChanged();
    return Done("Đã từ chối lời mời của " + name + ".");
}

Outcome FriendBook::TryRemoveFriend(int friendId) {
    const auto entry = FindId(_player.Friends, friendId);
    if (entry == _player.Friends.end()) return Refused("Không tìm thấy người bạn này!");
    const std::string name = entry->Name;
    // Must precede the erase below, as Key() refers to a string inside the entry.
    _player.SquadInvitedFriends.erase(entry->Key());
    _player.Friends.erase(entry);
    PersistRealFriendsToPrefs();
    _changes.NotifyChanged();
    return Done(name + " đã bị xóa khỏi danh sách bạn.");
}

Outcome FriendBook::TrySendFriendWhisper(int friendId, std::string_view rawText, std::string_view localName) {
    PcFriendEntry* const entry = Find(friendId);
    if (!entry) return Refused("Hãy chọn một người bạn!");
    if (!entry->Online) return Refused("Người chơi đang offline, không thể chat riêng!");
    // A longer message is cut to the limit, not refused. Text of spaces alone ends up empty and is
    // refused below.
    const std::string text = eng::left16(eng::trim(rawText), kMaxWhisperLength);
    if (text.empty()) return Refused("Hãy nhập nội dung tin nhắn!");
    _player.FriendWhispers.push_back(
        {friendId, std::string(localName), text, eng::hourMinute(eng::localNow()), true});
    // Writing to a friend counts as having read their whispers.
    entry->UnreadWhispers = 0;
    const std::string name = entry->Name;
    _changes.NotifyChanged();
    return Done("Đã gửi tin riêng tới " + name);
}

Outcome FriendBook::TryInviteFriendToSquad(int friendId) {
    PcFriendEntry* const entry = Find(friendId);
    if (!entry) return Refused("Không tìm thấy bạn bè!");
    if (!entry->Online) return Refused("Người chơi đang offline, không thể mời vào Tổ Đội!");
    const std::string name = entry->Name;
    // Stored by key, so that later refreshes can restore the label below while the friend waits in
    // the lobby.
    _player.SquadInvitedFriends.add(entry->Key());
    entry->StatusLabel = kInvitedStatus;
    _changes.NotifyChanged();
    return Done("Đã gửi lời mời Tổ Đội & Voice Chat tới " + name + "!");
}

} // namespace lumivex
