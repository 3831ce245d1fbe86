#pragma once

#include "content/occupation.h"

#include <array>
#include <span>
#include <string_view>
#include <vector>

namespace lumivex {

struct OfficialGestureOption {
    std::string_view ClipKey, DisplayName, IconPath;
    std::vector<std::string_view> ChatTriggers; ///< in lower case
};
/// In display order, which also decides between triggers that both match.
std::span<const OfficialGestureOption> OfficialOriginalAvatarGestures();

/// Model ids by class, then by slot or bot variant.
using ClassWeaponTable = PerClass<std::array<std::string_view, 3>>;

/// The bots' main weapons, and what the player holds in a slot without a usable weapon.
inline constexpr ClassWeaponTable ClassBotWeapons{{
    {"mesh/weapon/smg_01/rv1_lod0", "mesh/weapon/shotgun_01/rv1_lod0", "mesh/weapon/bow_01/rv1_lod0"},
    {"mesh/weapon/machinegun_01/rv1_lod0", "mesh/weapon/rpg_01/rv1_lod0",
     "mesh/weapon/machinegun_01/rv1_lod0"},
    {"mesh/weapon/sniperrifle_01/rv1_lod0", "mesh/weapon/pistol_01/rv1_lod0",
     "mesh/weapon/sniperrifle_01/rv1_lod0"},
    {"mesh/weapon/crossbow_01/rv1_lod0", "mesh/weapon/grenadelauncher_01/rv1_lod0",
     "mesh/weapon/crossbow_01/rv1_lod0"},
}};

inline constexpr ClassWeaponTable ClassBotSecondaryWeapons{{
    {"mesh/weapon/bow_01/rv1_lod0", "mesh/weapon/smg_01/rv1_lod0", "mesh/weapon/shotgun_01/rv1_lod0"},
    {"mesh/weapon/rpg_01/rv1_lod0", "mesh/weapon/machinegun_01/rv1_lod0", "mesh/weapon/rpg_01/rv1_lod0"},
    {"mesh/weapon/pistol_01/rv1_lod0", "mesh/weapon/sniperrifle_01/rv1_lod0",
     "mesh/weapon/pistol_01/rv1_lod0"},
    {"mesh/weapon/grenadelauncher_01/rv1_lod0", "mesh/weapon/crossbow_01/rv1_lod0",
     "mesh/weapon/grenadelauncher_01/rv1_lod0"},
}};

/// Maximum health of a class without any bonus.
constexpr float ClassBaseHp(Occupation occupation) {
    return static_cast<float>(kClassBaseHp[IsKnownOccupation(occupation) ? occupation : Occupation::Chemist]);
}

} // namespace lumivex
