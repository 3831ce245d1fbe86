/*
 * Picks the pictures that stand for a weapon: the kill icon by searching the model id for known
 * words, the crosshair by looking up the traits of its class.
 */
#include "battle/state/weapon_titles.h"

#include "content/weapon_class.h"
#include "engine/text.h"

#include <string>

namespace lumivex {

namespace {

struct WordRule {
    std::string_view Word, Result;
};

// The first word found wins, so a longer word must stand before one that it contains: with
// "grenade" ahead of "grenadelauncher", a launcher would get the hand grenade's icon.
constexpr WordRule kKillIcons[]{
    {"beiju", kKillIconFall},
    {"fall", kKillIconFall},
    {"oob", kKillIconFall},
    {"sniper", "ui/ingamef/kill_weapon_icon/sniperrifle_m200.tga"},
    {"machinegun", "ui/ingamef/kill_weapon_icon/machinegun_dp.tga"},
    {"shotgun", "ui/ingamef/kill_weapon_icon/shotgun_m37.tga"},
    {"pistol", "ui/ingamef/kill_weapon_icon/pistol_target.tga"},
    {"rpg", kKillIconRocket},
    {"grenadelauncher", kKillIconDefault},
    {"grenade", kKillIconGrenade},
    {"knive", kKillIconKnife},
    {"shield", kKillIconKnife},
    {"stick", kKillIconKnife},
    {"katana", kKillIconKnife},
    {"wakizashi", kKillIconKnife},
    {"bow", kKillIconArrow},
    {"yumi", kKillIconArrow},
    {"sprayer", kKillIconArrow},
};

} // namespace

std::string_view ResolveKillWeaponIcon(std::string_view modelId) {
    const std::string lowerId = eng::lower(modelId);
    for (const WordRule& rule : kKillIcons) {
        if (lowerId.find(rule.Word) != std::string::npos) return rule.Result;
    }
    return kKillIconDefault;
}

// A class name that isn't known gets the crosshair of the SMG.
std::string_view ResolveCrosshairSpritePath(std::string_view weaponClass) {
    return TraitsOf(FindWeaponClass(weaponClass).value_or(WeaponClass::Smg)).Crosshair;
}

} // namespace lumivex
