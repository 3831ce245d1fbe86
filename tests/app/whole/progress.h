/*
 * Turns the current player's saved progress into one line of text, so that a test can take it at
 * two moments, such as before and after a new sign-in, and compare them as strings.
 */
#pragma once

#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slot.h"

#include <string>

/// What a player earns on the way from a new account to a bought weapon, as one line to compare.
inline std::string ProgressLine() {
    const lumivex::LumivexGameSystems& player = *lumivex::LumivexGameSystems::Instance();
    const lumivex::Occupation occ = player.ActiveProfileOccupation();
    // Currencies are left out here, so two players without a character compare equal whatever gold
    // they hold.
    if (!player.SavedClassSlots[occ].Created) return "no character";
    std::string line = eng::format("{0} class {1}, gold {2} stars {3} medals {4} stamps {5}",
                                   player.SavedClassSlots[occ].Name, NumberOf(occ), player.LocalGold,
                                   player.LocalStars, player.LocalMedals, player.LocalTem);
    line += eng::format(", steel {0} keys {1}, exp {2} honor {3} matches {4}, weapons", player.SteelCount,
                        player.OwnedChestKeyCounts.at(0), player.PlayerExp, player.HonorPoints,
                        player.MatchesPlayedCount);
    // The ids are joined in inventory order, so the same weapons in another order give a different
    // line.
    for (const lumivex::WeaponRef& weapon : player.WeaponInventory) line += " " + weapon->InstanceId;
    line += ", equipped";
    for (const std::string& id : player.EquippedWeaponInstanceIds[occ]) line += " " + id;
    return line;
}
