#include "battle/state/weapon_titles.h"

#include "content/weapon_class.h"
#include "engine/text.h"

#include <string>

namespace lumivex {

namespace {

struct WordRule {
    std::string_view Word, Result;
};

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

constexpr WordRule kCrosshairs[]{
    {weapon_class::kSniperRifle, "PROC_SNIPER_HIP"},
    {weapon_class::kShotgun, "ui/weapon/shotgun.dds"},
    {weapon_class::kPistol, "ui/weapon/pistol.dds"},
    {weapon_class::kKnives, "ui/weapon/knives.dds"},
    {weapon_class::kShield, "ui/weapon/knives.dds"},
    {weapon_class::kRpg, "ui/weapon/rpg.dds"},
    {weapon_class::kBow, "ui/weapon/rpg.dds"},
    {weapon_class::kCrossbow, "ui/weapon/rpg.dds"},
    {weapon_class::kGrenade, "ui/weapon/grenade.dds"},
    {weapon_class::kGrenadeLauncher, "ui/weapon/grenade.dds"},
    {weapon_class::kMachineGun, "ui/weapon/machinegun.dds"},
};

} // namespace

std::string_view ResolveKillWeaponIcon(std::string_view modelId) {
    const std::string lowerId = eng::lower(modelId);
    for (const WordRule& rule : kKillIcons) {
        if (lowerId.find(rule.Word) != std::string::npos) return rule.Result;
    }
    return kKillIconDefault;
}

std::string_view ResolveCrosshairSpritePath(std::string_view weaponClass) {
    for (const WordRule& rule : kCrosshairs) {
        if (eng::equalCaseless(weaponClass, rule.Word)) return rule.Result;
    }
    return "ui/weapon/smg.dds";
}

} // namespace lumivex
