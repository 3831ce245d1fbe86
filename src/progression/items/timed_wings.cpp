/*
 * Grants wings and removes them once their time is over. Expiry times are kept by wing token in
 * one map for all classes, while ownership is stored both in the live fields and in the class
 * profiles, so grants and removals touch both. Pruning runs on ownership queries, imports and
 * `TakeExpiry`; a flag remembers removals until `TakeExpiry` hands it over.
 */
#include "progression/items/timed_wings.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_names.h"
#include "content/data_manager.h"
#include "progression/profiles/class_profile.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace lumivex {
namespace {

constexpr std::int64_t kHourMs = 3'600'000, kDayMs = 24 * kHourMs;
/// The latest expiry time to which days can still be added without overflow.
constexpr std::int64_t kLatest = std::numeric_limits<std::int64_t>::max() / 2;

bool HasToken(std::string_view wing, std::string_view token) {
    return eng::equalCaseless(ExtractWingToken(wing), token);
}

std::string MeshIdOf(const std::string& token) {
    if (LumivexDataManager* content = LumivexDataManager::Instance())
        return content->Texts().ResolveVerifiedWingMeshId(token);
    return "mesh/character/thirdperson/avatar/indie/wing/mesh_" + token + "_indie_lod0";
}

} // namespace

WingGrant TimedWings::GrantWingWithDuration(std::string_view wingIdOrToken, int days) {
    std::string token = ExtractWingToken(wingIdOrToken);
    if (token.empty()) token = "wing01";
    WingGrant grant{{}, MeshIdOf(token)};

    const std::int64_t now = _clock.Now();
    // A wing without an expiry time is permanent too.
    const bool permanent = _player.WingExpiriesUnixMs.get(token, 0) == 0 && HasOwnedWingByToken(token);
    if (days < 1) {
        _player.WingExpiriesUnixMs.set(token, 0);
        grant.DurationLabelVi = "Vĩnh Viễn";
    } else if (permanent) {
        grant.DurationLabelVi = "Vĩnh Viễn (Đã sở hữu)";
    } else {
        // An unexpired wing is extended, an expired one starts from now: with 2 days left, 3 more
        // give 5; expired yesterday, 3 give 3. An expired entry isn't 0, so the ownership check
        // above was skipped and hasn't pruned it.
        const std::int64_t from = std::max(now, _player.WingExpiriesUnixMs.get(token, 0));
        _player.WingExpiriesUnixMs.set(token, std::min(kLatest, from + days * kDayMs));
        grant.DurationLabelVi = eng::format("{0} Ngày", days);
    }

    _player.OwnedWings.add(grant.MeshId);
    // The live fields cover the active class only, so the wing goes into the profiles too.
    // Comparing tokens rather than ids avoids adding a wing that a profile has under another
    // spelling.
    for (CharacterSlotIsolatedProfile& profile : *_player._charProfiles) {
        if (std::ranges::none_of(profile.OwnedWings, [&](const auto& wing) { return HasToken(wing, token); }))
            profile.OwnedWings.push_back(grant.MeshId);
    }
    return grant;
}

void TimedWings::PruneExpiredWings() {
    // Without a reliable clock nothing is removed, since a device clock set ahead would take wings
    // away too early.
    if (_player.WingExpiriesUnixMs.empty() || !_clock.IsReliable()) return;
    const std::int64_t now = _clock.Now();
    std::vector<std::string> expired;
    for (const auto& [token, until] : _player.WingExpiriesUnixMs) {
        if (until >= 1 && until <= now) expired.push_back(token);
    }
    for (const std::string& token : expired) {
        const auto matchesToken = [&](const std::string& wing) { return HasToken(wing, token); };
        _player.WingExpiriesUnixMs.erase(token);
        for (const std::string& wing : _player.OwnedWings.values()) {
            if (matchesToken(wing)) _player.OwnedWings.erase(wing);
        }
        if (matchesToken(_player.EquippedWingId)) _player.EquippedWingId.clear();
        for (CharacterSlotIsolatedProfile& profile : *_player._charProfiles) {
            std::erase_if(profile.OwnedWings, matchesToken);
            if (matchesToken(profile.EquippedWingId)) profile.EquippedWingId.clear();
        }
    }
    // Accumulates, because a prune started by an ownership query may find the expired wing before
    // `TakeExpiry` is called. Nothing is saved or announced here.
    _anyExpired |= !expired.empty();
}

bool TimedWings::TakeExpiry() {
    PruneExpiredWings();
    return std::exchange(_anyExpired, false);
}

bool TimedWings::HasOwnedWingByToken(std::string_view wingIdOrToken) {
    // Pruning may clear the very string that was passed.
    const std::string token = ExtractWingToken(wingIdOrToken);
    PruneExpiredWings();
    if (token.empty()) return false;
    return std::ranges::any_of(_player.OwnedWings.values(),
                               [&](const std::string& wing) { return HasToken(wing, token); });
}

// Doesn't prune, so a wing can read as expired here while it is still listed as owned. A missing
// entry reads as 0, like a permanent wing.
std::string TimedWings::GetWingRemainingLabelVi(std::string_view wingIdOrToken) const {
    const std::int64_t until = _player.WingExpiriesUnixMs.get(ExtractWingToken(wingIdOrToken), 0);
    if (until <= 0) return "Vĩnh Viễn";
    const std::int64_t remaining = until - _clock.Now();
    if (remaining < 1) return "Hết hạn";
    // Hours are rounded up, so 90 minutes show as 2 hours and the last minutes never as 0.
    if (remaining < kDayMs) return eng::format("Còn {0} giờ", (remaining + kHourMs - 1) / kHourMs);
    const std::int64_t days = remaining / kDayMs, hours = remaining % kDayMs / kHourMs;
    return hours > 0 ? eng::format("Còn {0} ngày {1}h", days, hours) : eng::format("Còn {0} ngày", days);
}

std::vector<WingExpiryRecord> TimedWings::ExportWingExpiriesList() const {
    std::vector<WingExpiryRecord> list;
    for (const auto& [token, until] : _player.WingExpiriesUnixMs) {
        if (!token.empty()) list.push_back({token, until});
    }
    return list;
}

void TimedWings::ImportWingExpiriesList(const std::vector<WingExpiryRecord>& list) {
    _player.WingExpiriesUnixMs.clear();
    for (const WingExpiryRecord& record : list) {
        const std::string token = ExtractWingToken(record.WingId);
        // Negative times become 0, which means permanent; the upper bound leaves room to add days
        // later.
        if (!token.empty())
            _player.WingExpiriesUnixMs.set(token,
                                           std::clamp<std::int64_t>(record.ExpiresAtUnixMs, 0, kLatest));
    }
    // Owned wings should be loaded before this. Pruning drops the expired entry, and a wing added
    // afterwards would have no expiry and count as permanent.
    PruneExpiredWings();
}

} // namespace lumivex
