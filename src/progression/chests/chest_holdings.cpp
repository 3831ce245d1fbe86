/*
 * Keeps the player's chest and key counts in step with a catalog whose order can change. Counts
 * are matched by chest code, held in a parallel array, and moved to the chest's new place. Counts
 * stored by a service are merged in through the same lookup, after the arrays have been sized.
 */
#include "progression/chests/chest_holdings.h"

#include "progression/chests/chest_catalog.h"
#include "progression/wallet.h"

#include <algorithm>
#include <span>
#include <utility>

namespace lumivex {
namespace {

constexpr std::size_t kMaxStoredChests = 1000;

/// Older records have no codes, only places in the catalog of their time.
std::string CodeAt(const std::vector<std::string>& codes, std::size_t place) {
    return place < codes.size() ? codes[place] : eng::format("#{0}", place);
}

int CountAt(const std::vector<int>& counts, std::size_t place) {
    // Missing and negative counts read as 0, so arrays of unequal length can be walked together.
    return place < counts.size() ? std::max(0, counts[place]) : 0;
}

/// Adds a place for a chest that the catalog lacks.
std::size_t PlaceOf(PlayerState& player, const std::string& code) {
    const std::size_t listed = OfficialChestCatalog()->size();
    std::vector<std::string>& codes = player.ChestCodes;
    for (std::size_t place = 0; place < codes.size(); ++place) {
        if (eng::equalCaseless(codes[place], code) || (place < listed && code == CodeAt({}, place)))
            return place;
    }
    // The three arrays grow together, since a place is an index into each of them.
    codes.push_back(code);
    player.OwnedChestCounts.push_back(0);
    player.OwnedChestKeyCounts.push_back(0);
    return codes.size() - 1;
}

} // namespace

void EnsureChestArraysSized(PlayerState& player) {
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    std::vector<std::string>& codes = player.ChestCodes;
    // Nothing moves if the codes already begin with the catalog in order; places after it may hold
    // other chests.
    if (codes.size() >= catalog->size() && player.OwnedChestCounts.size() == codes.size() &&
        player.OwnedChestKeyCounts.size() == codes.size() &&
        std::ranges::equal(*catalog, std::span(codes).first(catalog->size()), {}, &PcChestCatalogEntry::Code))
        return;

    const std::vector<std::string> heldCodes = std::exchange(codes, {});
    const std::vector<int> chests = std::exchange(player.OwnedChestCounts, std::vector<int>(catalog->size()));
    // Copies the counts that the line above has just set to zero, so the order of these two lines
    // matters.
    const std::vector<int> keys = std::exchange(player.OwnedChestKeyCounts, player.OwnedChestCounts);
    for (const PcChestCatalogEntry& chest : *catalog) codes.push_back(chest.Code);
    for (std::size_t i = 0; i < std::min(std::max(chests.size(), keys.size()), kMaxStoredChests); ++i) {
        // Places with neither chests nor keys are dropped, so chests that left the catalog linger
        // only while the player holds something of them.
        if (CountAt(chests, i) == 0 && CountAt(keys, i) == 0) continue;
        const std::size_t place = PlaceOf(player, CodeAt(heldCodes, i));
        Earn(player.OwnedChestCounts[place], CountAt(chests, i));
        Earn(player.OwnedChestKeyCounts[place], CountAt(keys, i));
    }
}

void TakeChestCounts(PlayerState& player, const std::vector<int>& counts,
                     const std::vector<std::string>& codes) {
    EnsureChestArraysSized(player);
    // Several entries of an older client can mean the same chest.
    const std::size_t stored = std::min(counts.size(), kMaxStoredChests);
    // Clears first and adds in a second pass: two entries of 2 and 3 for one chest give 5, where
    // assigning in one pass would leave 3.
    for (std::size_t i = 0; i < stored; ++i) player.OwnedChestCounts[PlaceOf(player, CodeAt(codes, i))] = 0;
    for (std::size_t i = 0; i < stored; ++i)
        Earn(player.OwnedChestCounts[PlaceOf(player, CodeAt(codes, i))], CountAt(counts, i));
}

} // namespace lumivex
