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
};
ENG_RECORD(SavedRealFriendsBook, names)

namespace {

constexpr std::string_view kFriendsKey = "LX_REAL_FRIENDS_V533";
constexpr const char* kInvitedStatus = "Đã gửi lời mời Tổ Đội";
constexpr int kFirstId = 5001;
constexpr int kMinNameLength = 2, kMaxNameLength = 24, kMaxWhisperLength = 120;

template <class Entry> auto FindId(std::vector<Entry>& entries, int id) {
    return std::ranges::find(entries, id, &Entry::Id);
}

} // namespace

std::string FriendBook::GetRealFriendsPrefKey() const {
    const std::string user = eng::lower(eng::trim(_player.Online->Username));
    return std::string(kFriendsKey) + (user.empty() ? "" : "_" + user);
}

void FriendBook::PersistRealFriendsToPrefs() const {
    SavedRealFriendsBook book;
    for (const PcFriendEntry& entry : _player.Friends) {
        if (!eng::blank(entry.Name)) book.names.push_back(eng::trim(entry.Name));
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
    if (shown.empty()) _player._nextFriendId = kFirstId;
    const auto book = ReadStoredRecord<SavedRealFriendsBook>(GetRealFriendsPrefKey());
    if (!book) return;
    for (const std::string& stored : book->names) {
        const std::string name = eng::trim(stored);
        if (eng::length16(name) < kMinNameLength || IsFriend(name)) continue;
        _player.Friends.push_back(BuildRealFriendEntry(name));
        const auto known = std::ranges::find(shown, name, &PcFriendEntry::Name);
        if (known != shown.end()) _player.Friends.back().Id = known->Id;
    }
}

PcFriendEntry FriendBook::BuildRealFriendEntry(std::string_view name) {
    PcFriendEntry entry;
    entry.Id = _player._nextFriendId++;
    entry.Name = name;
    DescribeFromOnlineWorld(entry);
    return entry;
}

void FriendBook::RefreshFromOnlineWorld() {
    for (PcFriendEntry& entry : _player.Friends) {
        DescribeFromOnlineWorld(entry);
        // Whoever has left must be invited again.
        if (!entry.Online) _player.SquadInvitedFriends.erase(entry.Name);
    }
}

void FriendBook::DescribeFromOnlineWorld(PcFriendEntry& entry) const {
    entry.Online = false;
    entry.StatusLabel = "Bạn bè";
    entry.VipLevel = 0;
    entry.WeaponRefitLevel = 0;
    int rank = 1;
    std::optional<int> gender;

    const OnlineWorld& world = *_player.Online;
    const auto named = [&](const std::string& character, const std::string& account) {
        return eng::equalCaseless(character, entry.Name) || eng::equalCaseless(account, entry.Name);
    };
    const auto row =
        std::ranges::find_if(world.CachedLeaderboard, [&](const CloudLeaderboardEntryDto& player) {
            return named(player.playerName, player.username);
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
            return named(player.charName, player.username);
        });
    if (present != world.OnlineLobbyPlayers.end()) {
        entry.Online = true;
        entry.StatusLabel = !present->roomId.empty() ? "Đang Online • Phòng Đấu"
                            : _player.SquadInvitedFriends.contains(entry.Name) ? kInvitedStatus
                                                                               : "Đang Online • Sảnh Chờ";
        entry.Occupation = present->occ;
        rank = present->rankTier;
    }
    entry.Occupation = std::clamp(entry.Occupation, Occupation::Guardian, Occupation::Chemist);
    entry.Gender = gender.value_or(entry.Occupation == Occupation::Assassin ? 1 : 0);
    entry.MilitaryRankTier = std::clamp(rank, 1, kMaxRankTier);
    entry.Level = entry.MilitaryRankTier * 2 + 10;
}

PcFriendEntry* FriendBook::Find(int friendId) {
    const auto entry = FindId(_player.Friends, friendId);
    return entry == _player.Friends.end() ? nullptr : &*entry;
}

bool FriendBook::IsFriend(std::string_view name) const {
    return std::ranges::any_of(
        _player.Friends, [&](const PcFriendEntry& entry) { return eng::equalCaseless(entry.Name, name); });
}

Outcome FriendBook::TryAddFriendByName(std::string_view rawName) {
    const std::string name = eng::trim(rawName);
    if (eng::length16(name) < kMinNameLength || eng::length16(name) > kMaxNameLength)
        return Refused("Tên người chơi phải từ 2 đến 24 ký tự!");
    if (eng::equalCaseless(_player.Online->Username, name))
        return Refused("Không thể tự kết bạn với chính mình!");
    if (IsFriend(name)) return Refused(name + " đã nằm trong Danh sách bạn bè!");
    _player.Friends.insert(_player.Friends.begin(), BuildRealFriendEntry(name));
    PersistRealFriendsToPrefs();
    _changes.NotifyChanged();
    return Done("Đã thêm " + name + " vào Danh sách bạn bè!");
}

Outcome FriendBook::TryAcceptFriendRequest(int requestId) {
    const auto request = FindId(_player.FriendRequests, requestId);
    if (request == _player.FriendRequests.end()) return Refused("Lời mời không còn tồn tại!");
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
    _player.Friends.erase(entry);
    _player.SquadInvitedFriends.erase(name);
    PersistRealFriendsToPrefs();
    _changes.NotifyChanged();
    return Done(name + " đã bị xóa khỏi danh sách bạn.");
}

Outcome FriendBook::TrySendFriendWhisper(int friendId, std::string_view rawText, std::string_view localName) {
    PcFriendEntry* const entry = Find(friendId);
    if (!entry) return Refused("Hãy chọn một người bạn!");
    if (!entry->Online) return Refused("Người chơi đang offline, không thể chat riêng!");
    const std::string text = eng::left16(eng::trim(rawText), kMaxWhisperLength);
    if (text.empty()) return Refused("Hãy nhập nội dung tin nhắn!");
    _player.FriendWhispers.push_back(
        {friendId, std::string(localName), text, eng::hourMinute(eng::localNow()), true});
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
    _player.SquadInvitedFriends.add(name);
    entry->StatusLabel = kInvitedStatus;
    _changes.NotifyChanged();
    return Done("Đã gửi lời mời Tổ Đội & Voice Chat tới " + name + "!");
}

} // namespace lumivex
