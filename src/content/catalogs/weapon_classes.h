#pragma once

#include "content/occupation.h"
#include "content/weapon_class.h"
#include "engine/text.h"

#include <string>
#include <string_view>

/// Classifies weapons by name. A weapon is identified by its folder token, the name of its mesh folder
/// ("smg_01", "ichigoz1_rpg"); it determines its subtype (1 to 16), its class name ("smg", "sniperrifle") and
/// who may use it.
namespace lumivex {

inline constexpr int kGrenadeSubtype = 10;
inline constexpr int kBowSubtype = 12;
/// The occupation mask of a weapon that every class may use; bit n is class n.
inline constexpr int kAllClassesMask = 15;

/// From an id, a resource or a mesh path. Blank gives "smg_01".
std::string ExtractWeaponFolderToken(std::string_view weaponIdOrRes);
/// 1 to 16; 1 for a name without a class keyword.
int ResolveWeaponSubTypeFromId(std::string_view weaponResOrPath);
std::string_view WeaponSubtypeToClassKey(int subType);
/// What the weapon is, from its id, resource or mesh path. `fallbackSubType` decides for a name that tells
/// nothing; below 1 it is taken from the name too.
WeaponClass ClassifyWeapon(std::string_view weaponResOrFolder, int fallbackSubType = 0);
/// The name of that class.
std::string ResolveCanonicalWeaponClass(std::string_view weaponResOrFolder, int fallbackSubType);
std::string_view GetWeaponSubTypeLabel(int subType);
std::string_view GetOccupationShortName(Occupation occ);

/// `None` for a weapon of no class.
Occupation ResolvePrimaryOccupationForWeapon(std::string_view weaponRes);
/// The short name of the class that a weapon belongs to, or `forAll` when it belongs to none.
std::string WeaponClassLabel(std::string_view resource, std::string_view forAll);
bool CanOccupationUseWeaponSubType(Occupation occupation, int subType);
bool CanOccupationUseWeapon(Occupation occ, std::string_view weaponRes);
/// Grenades: every class may equip them.
bool IsUniversalEquippableSpecialWeapon(std::string_view weaponRes);
bool IsSpecialOrOtherWeapon(std::string_view weaponRes, int occMask);

/// No longer sold.
bool IsDeletedSamuraiWeaponFolder(std::string_view folder);
/// Opens like a flower, with a skeleton and clips of its own.
bool IsMechanicalPetalGrenadeModel(std::string_view modelIdOrFolder);

/// Knives drawn as two blades from one mesh. The live rules set the overrides, by folder token.
bool IsDualWieldSingleMeshKnife(std::string_view resOrPath);
extern eng::OrderedSet DefaultDualWieldSingleMeshKnives;
extern eng::OrderedMap<bool> HotfixDualWieldOverrides;

} // namespace lumivex
