#pragma once

#include "engine/record.h"

#include <memory>
#include <string>
#include <vector>

namespace lumivex {

/// One weapon that the player owns.
struct OwnedWeaponInstance {
    std::string InstanceId; ///< "W" and a number, never reused
    int Sid = 0;            ///< of its shop record
    std::string Resource;   ///< mesh path or folder; subtype, class and mechanics are derived from it
    std::string DisplayName;
    int Subtype = 0;
    int OccupationMask = 0;  ///< bit n: class n may use it
    int Grade = 2;           ///< 1 to 5
    int RefitLevel = 0;      ///< 0 to 20
    int RefitExp = 0;        ///< all experience since level 0
    bool IsStarter = false;  ///< never decomposed, sold or deleted
    int FusionAttrType = -1; ///< row of `AllWeaponFusionAttrs`, -1 for none
    float FusionAttrValue = 0;
    float FusionMasteryRatio = 0; ///< 0 to 1
    int Durability = 100;         ///< 0 or below counts as 100
    int RemainDays = 30;          ///< 999 is permanent
    /// The catalog's when the weapon was last loaded, 0 if unknown.
    int CatalogGrade = 0;
    int WonGrade = 0;    ///< it never falls below this one; 0 if it only follows the catalog
    int PaidGold = 0;    ///< in the shop
    std::string OwnName; ///< while live rules give it another one; otherwise empty

    friend bool operator==(const OwnedWeaponInstance&, const OwnedWeaponInstance&) = default;
};
ENG_RECORD(OwnedWeaponInstance, InstanceId, Sid, Resource, DisplayName, Subtype, OccupationMask, Grade,
           RefitLevel, RefitExp, IsStarter, FusionAttrType, FusionAttrValue, FusionMasteryRatio, Durability,
           RemainDays, CatalogGrade, WonGrade, PaidGold, OwnName)

/// Screens and the battle hold the record itself and change it in place. Loading a class creates new records:
/// a reference kept across a load points to a weapon that is no longer owned.
using WeaponRef = std::shared_ptr<OwnedWeaponInstance>;
using WeaponList = std::vector<WeaponRef>;

} // namespace lumivex
