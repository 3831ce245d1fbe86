/*
 * Turns the cached service entries and the local player's own state into one ranking. The
 * service's entry for the local account serves only as a place marker: its numbers are dropped,
 * and a row built from the player state, the arsenal and the caller's LocalRankRow goes in at that
 * position. The rows are then sorted by the score of the chosen category. Values from the service
 * are brought into range on the way in, so readers of the rows need no checks of their own for
 * them.
 */
#include "progression/social/leaderboard.h"

#include "progression/player_limits.h"
#include "progression/social/guild_records.h"
#include "progression/social/online_world.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <utility>

namespace lumivex {
namespace {

// Floor for rows from the service only; the local row keeps the force that the caller passes.
constexpr int kMinForce = 1500;

// The result is a pointer to a member, which the sort uses as its projection. An unknown category
// ranks by battle force.
int LeaderboardEntryInfo::*ScoreOf(int category) {
    switch (category) {
    case 1:
        return &LeaderboardEntryInfo::HonorPoints;
    case 2:
        return &LeaderboardEntryInfo::ExpeditionScore;
    case 3:
        return &LeaderboardEntryInfo::GuildContribution;
    default:
        return &LeaderboardEntryInfo::BattleForce;
    }
}

// The entry has no wings, rings, badge or pet, so these keep the row's defaults. The name must
// already be trimmed and not empty.
LeaderboardEntryInfo CloudRow(const CloudLeaderboardEntryDto& entry, std::string name) {
    LeaderboardEntryInfo row;
    row.Account = entry.username;
    row.PlayerName = std::move(name);
    row.Occupation = ClampOccupation(entry.occupation);
    row.RankTier = std::clamp(entry.rankTier, 1, kMaxRankTier);
    row.GuildName = eng::blank(entry.guildName) ? std::string(kNoGuildName) : entry.guildName;
    row.BattleForce = std::max(kMinForce, entry.battleForce);
    row.HonorPoints = std::max(0, entry.honorPoints);
    row.ExpeditionScore = std::max(0, entry.expeditionScore);
    row.GuildContribution = std::max(0, entry.guildContrib);
    row.CardIndex = std::max(-1, entry.cardIdx);
    row.Gender = entry.gender > 0 ? 1 : 0;
    row.FormIndex = std::max(0, entry.formIdx);
    // An entry may list fewer than three weapons. With one, slots 1 and 2 get the fallback mesh
    // and level 0. A listed weapon without a resource gets the fallback mesh too, but keeps its
    // level.
    const auto weapon = [&](std::size_t slot, const char* missing, std::string& id, int& refit) {
        const bool known = slot < entry.weapons.size();
        id = known && !entry.weapons[slot].res.empty() ? entry.weapons[slot].res : missing;
        refit = known ? entry.weapons[slot].refit : 0;
    };
    weapon(0, "mesh/weapon/smg_01/rv1_lod0", row.WeaponId, row.WeaponRefitLevel);
    weapon(1, "mesh/weapon/pistol_01/rv1_lod0", row.SecondaryWeaponId, row.SecondaryRefitLevel);
    weapon(2, "mesh/weapon/knives_01/rv1_lod0", row.MeleeWeaponId, row.MeleeRefitLevel);
    return row;
}

} // namespace

int ExpeditionScoreOf(const PlayerState& player) {
    constexpr std::int64_t kPerWin = 320, kPerKill = 25;
    int score = 0;
    // Ten wins and 40 kills give 3200 + 1000 = 4200. The 64-bit factors keep the products from
    // overflowing an int, and Earn clamps the sum.
    Earn(score, player.MatchesWonCount * kPerWin + player.TotalCombatKills * kPerKill);
    return score;
}

const std::string& LeaderboardEntryInfo::GetWeaponAtSlot(int slot) const {
    if (slot == 2 && !MeleeWeaponId.empty()) return MeleeWeaponId;
    if (slot == 1 && !SecondaryWeaponId.empty()) return SecondaryWeaponId;
    return WeaponId;
}

// Tests the weapon ids, as GetWeaponAtSlot does, so that the level belongs to the weapon shown.
// Both must change together.
int LeaderboardEntryInfo::GetRefitAtSlot(int slot) const {
    if (slot == 2 && !MeleeWeaponId.empty()) return MeleeRefitLevel;
    if (slot == 1 && !SecondaryWeaponId.empty()) return SecondaryRefitLevel;
    return WeaponRefitLevel;
}

LeaderboardEntryInfo Leaderboard::LocalRow(const LocalRankRow& local) const {
    LeaderboardEntryInfo row;
    const auto weapon = [&](int slot, const char* missing, std::string& id, int& refit) {
        // The arsenal falls back to a usable weapon from the bag, so the default mesh appears only
        // if there is none or its resource is empty.
        const WeaponRef equipped = _arsenal.GetEquippedWeaponInstance(local.Occupation, slot);
        id = equipped && !equipped->Resource.empty() ? equipped->Resource : missing;
        refit = equipped ? equipped->RefitLevel : 0;
    };
    weapon(0, "mesh/weapon/rifle_01/rv1_lod0", row.WeaponId, row.WeaponRefitLevel);
    weapon(1, "mesh/weapon/pistol_01/rv1_lod0", row.SecondaryWeaponId, row.SecondaryRefitLevel);
    weapon(2, "mesh/weapon/bow_01/rv1_lod0", row.MeleeWeaponId, row.MeleeRefitLevel);
    // Each override works alone: a given weapon with a negative level is shown with the equipped
    // weapon's level. Level 0 is a real value and does override.
    if (!local.PrimaryWeapon.empty()) row.WeaponId = local.PrimaryWeapon;
    if (local.RefitLevel >= 0) row.WeaponRefitLevel = local.RefitLevel;

    const auto ifOwned = [](const std::string& item, const eng::OrderedSet& owned) {
        return owned.contains(item) ? item : std::string();
    };
    row.Account = _player.Online->Username;
    row.PlayerName = (local.Name.empty() ? kDefaultPlayerName : local.Name) + " (Bạn)";
    row.Occupation = ClampOccupation(local.Occupation);
    row.RankTier = std::clamp(_player.MilitaryRankTier, 1, kMaxRankTier);
    row.GuildName = _player.Guild->PublicName();
    row.BattleForce = local.BattleForce;
    row.HonorPoints = _player.HonorPoints;
    row.ExpeditionScore = ExpeditionScoreOf(_player);
    row.GuildContribution = _player.Guild->MyContribution;
    row.CardIndex = local.CardIndex;
    row.WingMeshId = _player.EquippedWingId;
    row.Ring1Res = ifOwned(_player.EquippedRingSlot1, _player.OwnedRings);
    row.Ring2Res = ifOwned(_player.EquippedRingSlot2, _player.OwnedRings);
    row.BadgeRes = _player.EquippedBadgeRes;
    row.PetId = ifOwned(_player.EquippedPetId, _player.OwnedPets);
    row.PetLevel = std::max(1, _player.PetLevel);
    row.IsLocalPlayer = true;
    return row;
}

std::vector<LeaderboardEntryInfo> Leaderboard::BuildLeaderboardEntries(int category,
                                                                       const LocalRankRow& local) const {
    std::vector<LeaderboardEntryInfo> rows;
    // Counts the rows kept so far, not the service's entries, since nameless ones are skipped. For
    // A, a nameless one, the player and B it is 1, which gives A, player, B. Without an own entry
    // the player is appended.
    std::optional<std::size_t> ownPlace;
    for (const CloudLeaderboardEntryDto& entry : _player.Online->CachedLeaderboard) {
        if (eng::equalCaseless(entry.username, _player.Online->Username)) {
            ownPlace = rows.size();
            continue;
        }
        std::string name = eng::blank(entry.playerName) ? entry.username : eng::trim(entry.playerName);
        if (!name.empty()) rows.push_back(CloudRow(entry, std::move(name)));
    }
    rows.insert(rows.begin() + static_cast<std::ptrdiff_t>(ownPlace.value_or(rows.size())), LocalRow(local));
    // Must be stable and run after the insertion: equal scores then keep the service's order,
    // including the local player's place in it.
    std::ranges::stable_sort(rows, std::greater(), ScoreOf(category));
    return rows;
}

} // namespace lumivex
