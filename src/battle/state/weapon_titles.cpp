#include "battle/state/weapon_titles.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_names.h"
#include "content/data_manager.h"
#include "content/weapon_class.h"
#include "engine/text.h"

#include <span>
#include <vector>

namespace lumivex {

namespace {

struct WordRule {
    std::string_view Word, Result;
};

constexpr std::string_view kBladeTitle = "Đao Kiếm ", kBowTitle = "Hợp Cung ";
constexpr WordRule kTitlePrefixes[]{
    {"smg", "Tiểu Liên "},
    {"machinegun", "Súng Máy "},
    {"sniper", "Súng Ngắm "},
    {"shotgun", "Shotgun "},
    {"pistol", "Súng Lục "},
    {"rpg", "Bazooka "},
    {"grenadelauncher", "Phóng Lựu "},
    {"sprayer", "Máy Phun Độc "},
    {"shield", "Khiên Chiến "},
    {"knive", kBladeTitle},
    {"stick", kBladeTitle},
    {"katana", kBladeTitle},
    {"wakizashi", kBladeTitle},
    {"crossbow", "Nỏ Sinh Học "},
    {"bow", kBowTitle},
    {"yumi", kBowTitle},
};

constexpr std::string_view kKillIconBow = "ui/ingamef/kill_weapon_icon/pang.tga";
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
    {"bow", kKillIconBow},
    {"yumi", kKillIconBow},
    {"sprayer", kKillIconBow},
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

std::string_view ByFirstWordIn(std::string_view text, std::span<const WordRule> rules,
                               std::string_view fallback) {
    for (const WordRule& rule : rules) {
        if (text.find(rule.Word) != text.npos) return rule.Result;
    }
    return fallback;
}

} // namespace

std::string ShortWeaponTitle(std::string_view modelId) {
    if (modelId.empty()) return "Vũ khí";
    if (LumivexDataManager* content = LumivexDataManager::Instance()) {
        std::string shopName = content->Texts().ResolveShopItemDisplayByResource(modelId, {});
        if (!shopName.empty()) return shopName;
    }
    const std::vector<std::string> segments = eng::split(modelId, '/');
    const std::string& token = segments.size() > 2 ? segments[2] : segments.back();
    if (const auto special = TryResolveSpecialWeaponVietnameseName(token); special && !special->empty())
        return *special;
    return std::string(ByFirstWordIn(token, kTitlePrefixes, {})) + eng::upper(token);
}

std::string_view ResolveKillWeaponIcon(std::string_view modelId) {
    return ByFirstWordIn(eng::lower(modelId), kKillIcons, kKillIconDefault);
}

std::string_view ResolveCrosshairSpritePath(std::string_view weaponClass) {
    for (const WordRule& rule : kCrosshairs) {
        if (eng::equalCaseless(weaponClass, rule.Word)) return rule.Result;
    }
    return "ui/weapon/smg.dds";
}

} // namespace lumivex
