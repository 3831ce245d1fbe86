/*
 * Sorts scenery by plain substring tests on object names, all of which go through one case-folding
 * search, and tests whether an object hangs under a given root.
 */
#include "battle/arena/scenery_names.h"

#include "engine/object.h"

#include <algorithm>

namespace lumivex {

bool NameContains(std::string_view name, std::string_view lowerWord) {
    const auto same = [](char letter, char lower) {
        // Only the name's letter is folded, so an upper-case letter in the word would never match:
        // "Sky_01" contains "sky" but not "Sky".
        return (letter >= 'A' && letter <= 'Z' ? letter + ('a' - 'A') : letter) == lower;
    };
    return std::search(name.begin(), name.end(), lowerWord.begin(), lowerWord.end(), same) != name.end();
}

bool IsAirWallName(std::string_view name) { return NameContains(name, "originalphysicsairwall"); }

bool IsAirWallGroupName(std::string_view name) { return NameContains(name, "originalphysicsairwalls"); }

bool IsWaterOrSkyName(std::string_view name) {
    return NameContains(name, "water") || NameContains(name, "sky") || NameContains(name, "cloud");
}

bool IsNonGroundEnvironmentNameFast(std::string_view name) {
    return IsAirWallGroupName(name) || IsWaterOrSkyName(name);
}

bool IsPartOf(const eng::Object& object, const eng::Object* root) { return root && object.isBelow(root); }

} // namespace lumivex
