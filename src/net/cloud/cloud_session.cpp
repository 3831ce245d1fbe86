/*
 * Signs an account in from a token, applies the service's reply to the running game, and signs out
 * again. A bootstrap goes from the request through `HydrateFromBootstrapDto` to
 * `ApplyCloudBootstrapToRuntime`; a reply that is already at hand as JSON joins at the second
 * step. `TakeProfile` then decides between the service's profile and a local state that is ahead
 * of it. That choice rests on `OwnerAccount`, which tells whose state is loaded, and on the record
 * of unsent changes, which can be set aside per account.
 */
#include "net/cloud/cloud_session.h"

#include "engine/text.h"
#include "net/account/character_operations.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_grants.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/cloud_records.h"
#include "net/cloud/live_room.h"
#include "net/cloud/live_room_list.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/online_auction.h"
#include "net/cloud/online_shop.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud/profile_upload.h"
#include "net/net_outside.h"
#include "net/net_settings.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "progression/player_clock.h"
#include "progression/profiles/class_profiles.h"
#include "progression/rewards/daily_renewal.h"
#include "progression/social/online_world.h"
#include "progression/wallet.h"

#include <algorithm>
#include <exception>

namespace lumivex {
namespace {

std::string LoadFailedText(int status) {
    return eng::format("Không thể tải dữ liệu nhân vật từ máy chủ (HTTP {0}).", status);
}

} // namespace

void CloudSession::BeginSession(const std::string& token, const std::string& username) {
    _parts.Profile.HookSystemsChangeEvents();
    // Until the reply is applied, the local state and an open lobby socket may belong to another account.
    _parts.Profile.DropPendingSave();
    // Compared before the context begins the new session, while the state still holds the previous
    // token. With an unchanged token, as when hydration follows a bootstrap, the lobby socket
    // stays open.
    if (token != _context.State.AuthToken) _parts.Lobby.DisconnectLobbyWebSocket();
    _context.BeginSession(token, username);
}

// The strings are taken by value because they are still used after the await, when the caller's
// own may be gone.
eng::Task<Outcome> CloudSession::BootstrapOnlineSessionAsync(std::string token,
                                                             std::string fallbackUsername) {
    BeginSession(token, fallbackUsername);
    const SessionTicket ticket = _context.Ticket();
    const std::string answered = AnsweredRequestOf(fallbackUsername);
    const WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoints::kBootstrap, "", "",
                                                       kAnsweredRequestHeader, answered);
    // A newer session has begun during the request. Leaving here, before any state is written,
    // keeps this late reply from signing the newer session out or overwriting it.
    if (!ticket.IsCurrent()) co_return Refused(LoadFailedText(0));

    // Checked before the body is read, so the update notice does not depend on what the body
    // holds.
    if (reply.code == kHttpUpgradeRequired) {
        if (const auto& lock = OutsideOfNet().TriggerMandatoryClientUpdateLock)
            lock(kClientVersion, kDefaultRequiredBuild, true);
        co_return Refused(kNewVersionText);
    }

    std::string failure;
    try {
        // Parsed even when the status is a failure, since the body may carry the refusal text. A
        // body that is not a JSON object ends in the catch below.
        const auto boot = ReadCloudRecord<CloudBootstrapResponseDto>(reply.text);
        // Without the account's whole profile, the next save would replace it with what this device holds.
        if (reply.ok && boot && boot->ok && boot->profile && IsWellFormed(*boot->profile)) {
            HydrateFromBootstrapDto(token, fallbackUsername, *boot, true);
            // The start values become a new account's first save.
            if (boot->profile->envelopeJson.empty()) _parts.Profile.SaveProfileToCloudAsync();
            co_return Done(eng::format("Đã kết nối máy chủ Lumivex VN Online ({0} chiến binh đang online)!",
                                       _context.State.OnlineUsersCount));
        }
        failure = ErrorOr(boot, LoadFailedText(reply.code));
    } catch (const std::exception& error) {
        failure = std::string("Mất kết nối tới máy chủ Lumivex VN Online (") + error.what() + ").";
    }
    _context.State.IsOnlineAuthenticated = false;
    co_return Refused(failure);
}

void CloudSession::HydrateFromBootstrapDto(const std::string& token, const std::string& fallbackUsername,
                                           const CloudBootstrapResponseDto& boot, bool connectWs) {
    // Without an account in the reply, the id is 0, the game-master flag is off and the fallback
    // name is used.
    const CloudAccountDto account = boot.account.value_or(CloudAccountDto());
    BeginSession(token, account.username.empty() ? fallbackUsername : account.username);
    CloudState& state = _context.State;
    state.AccountId = account.accountId;
    state.IsGmAccount = account.isGm;
    state.IsOnlineAuthenticated = true;
    // Counts at least this player: a missing count reads as 0 and becomes 1.
    state.OnlineUsersCount = std::max(boot.onlineUsers, 1);
    if (boot.serverConfig) _context.TakeServerConfig(*boot.serverConfig);

    // Needs the state filled in above, because `TakeProfile` reads the username from it.
    ApplyCloudBootstrapToRuntime(boot);
    _context.ProfileApplied();
    // `BeginSession` dropped any pending save, so changes that are still unsent need a new
    // request. This includes game-master changes that `TakeProfile` has just applied.
    if (_parts.Profile.Unsent().Any()) _parts.Profile.RequestSave();
    _parts.Shop.FetchAndApplyOnlineShopOverridesAsync();
    if (connectWs) _parts.Lobby.ConnectLobbyWebSocketAsync();
}

std::optional<CloudBootstrapResponseDto>
CloudSession::HydrateFromRawBootstrapJson(const std::string& token, const std::string& fallbackUsername,
                                          std::string_view json, bool connectWs) {
    auto boot = ReadCloudRecord<CloudBootstrapResponseDto>(json);
    if (boot && boot->ok) HydrateFromBootstrapDto(token, fallbackUsername, *boot, connectWs);
    return boot;
}

void CloudSession::ApplyCloudBootstrapToRuntime(const CloudBootstrapResponseDto& boot) {
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems) return;
    systems->EnsureInitialized();
    // A reply that was handed over brings no time.
    if (!systems->Clock().IsReliable()) systems->Clock().TakeServiceTime(0);
    const CloudContext::ApplyingScope applying(_context);

    // The profile goes first, since it may replace the whole local state with another account's;
    // the mails and the character list must then meet the new state.
    if (boot.profile) TakeProfile(*systems, *boot.profile, boot.answeredRequestSettled);
    // A missing mail list leaves the mails alone, while the leaderboard is replaced even by an
    // empty one.
    if (boot.mails) SyncCloudMailsToSystems(*systems, *boot.mails);
    systems->Online->CachedLeaderboard = boot.leaderboard;
    SyncAuctionListingsToSystems(*systems, boot.auctionListings);
    _parts.RoomList.UpdateLiveRoomsAndParks(boot.rooms, boot.parks);
    if (LumivexNetworkManager* const network = LumivexNetworkManager::Instance())
        network->Characters().SyncCharactersFromSystems(systems, _context.State.Username);
    if (!boot.chats.empty()) _context.Events.OnWorldChatReplaced.raise(boot.chats);
    if (boot.serverConfig && !boot.serverConfig->announcementBanner.empty())
        _context.Events.OnGmAnnouncement.raise("HỆ THỐNG", boot.serverConfig->announcementBanner);
}

std::string CloudSession::AnsweredRequestOf(std::string_view username) {
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    // Asked before the request is sent, when another account's state may still be loaded. The live
    // record counts only if the loaded state belongs to this name; otherwise the answer is looked
    // up by name.
    if (systems && IsSameAccount(systems->OwnerAccount, username))
        return _parts.Profile.Unsent().AnsweredRequest();
    return UnsentChanges::AnsweredRequestOf(username);
}

void CloudSession::TakeProfile(LumivexGameSystems& systems, const CloudProfileDto& profile,
                               bool answerIsSettled) {
    ProfileSync& sync = _parts.Profile;
    const std::string& username = _context.State.Username;
    const bool ownsState = IsSameAccount(systems.OwnerAccount, username);
    // When the loaded state belongs to someone else, this sets that account's unsent changes aside
    // before anything below overwrites them.
    const std::optional<CloudProfileDto> kept = ownsState ? std::nullopt : ChangeOwner(systems);
    // The local side wins only if there is a wallet difference and a state to add it to: the
    // loaded one or the one kept for this account. In all other cases the service's profile is
    // imported further down.
    if (const auto wallet = sync.Unsent().SinceCopy(profile, answerIsSettled);
        wallet && (ownsState || kept)) {
        // The kept state must be loaded before the wallet difference is added, or the import would
        // overwrite the sums.
        if (kept) {
            ImportCloudProfile(systems, *kept, username);
            LoadCloudProfileClass(systems, *kept);
        }
        // This device is ahead of the service: only what the service did meanwhile is new.
        Earn(systems.LocalGold, wallet->Gold);
        Earn(systems.LocalTem, wallet->Tem);
        // The service may have taken more than this device still holds, so a balance below zero is
        // raised to zero.
        for (int* balance : {&systems.LocalGold, &systems.LocalTem}) *balance = std::max(*balance, 0);
        sync.Unsent().GoesOnFrom(profile);
        sync.ApplyGmDeltasInternal(systems, profile.gmDeltas);
        systems.Daily().RenewIfDayChanged();
        systems.SyncActiveCharacterProfile(true);
        return;
    }
    // A copy, because the envelope and chests may be swapped below; the game-master changes and
    // the class still come from the original.
    CloudProfileDto taken = profile;
    // An older client's save tells neither whose chests it counts nor the own names of weapons that an event
    // has renamed. This device has loaded the same save under the rules of its time.
    if (ownsState && sync.Unsent().IsSameAs(profile) && LacksChestCodes(profile)) {
        // Exported before the import, which replaces the state that this reads.
        taken.envelopeJson = systems.Profiles().ExportCloudEnvelopeJson();
        taken.chests.clear();
    }
    ImportCloudProfile(systems, taken, username);
    // Follows the import, which would otherwise overwrite what these changes give.
    sync.ApplyGmDeltasInternal(systems, profile.gmDeltas);
    LoadCloudProfileClass(systems, profile);
    sync.Unsent().TookCopy(profile);
    // Marked after the copy is noted, because the state now differs from it by the changes just
    // applied. `HydrateFromBootstrapDto` then finds them unsent and requests a save.
    if (!profile.gmDeltas.empty()) sync.Unsent().Changed();
}

std::optional<CloudProfileDto> CloudSession::ChangeOwner(LumivexGameSystems& systems) {
    UnsentChanges& unsent = _parts.Profile.Unsent();
    // The request is built while the earlier account's state is still loaded. With nothing unsent,
    // there is nothing to keep.
    if (const std::string owner = systems.OwnerAccount; !owner.empty() && unsent.Any())
        unsent.SetAside(owner, BuildProfileSaveRequest(systems, owner));
    const std::optional<CloudProfileSaveRequestDto> state = unsent.TakeBack(_context.State.Username);
    if (!state) return std::nullopt;
    CloudProfileDto kept;
    // Fills only the part that a save request holds. The revision stays 0 and the list of
    // game-master changes empty; `TakeProfile` applies those from the service's profile.
    static_cast<CloudProfileSaveRequestDto&>(kept) = *state;
    // A damaged kept state counts as none, so the service's profile is taken instead.
    if (!IsWellFormed(kept)) return std::nullopt;
    return kept;
}

void CloudSession::LeaveExpiredSession(const std::string& reply) {
    std::string reason = "Phiên đăng nhập đã hết hạn, vui lòng đăng nhập lại.";
    try {
        // An empty reply, or one without an error text, keeps the default reason.
        reason = ErrorOr(ReadCloudRecord<CloudClaimResponseDto>(reply), reason);
    } catch (const eng::JsonError&) {
        // The status said enough.
    }
    ForceReturnToLogin(reason);
}

void CloudSession::ForceReturnToLogin(const std::string& reason) {
    // The token may still be good for it.
    _parts.Profile.FlushPendingSave();
    _context.State.IsOnlineAuthenticated = false;
    // Cleared only after the flush above, because a request built from here on carries no
    // Authorization header.
    _context.State.AuthToken.clear();
    _parts.Room.DisconnectRoomWebSocket(true);
    _parts.Lobby.DisconnectLobbyWebSocket();
    // Raised last, so that listeners find the session already signed out.
    _context.Events.OnForcedDisconnect.raise(reason);
}

} // namespace lumivex
