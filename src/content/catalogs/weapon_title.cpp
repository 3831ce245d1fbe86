/*
 * Makes a short display title for a weapon from its id or mesh path. The shop's name is preferred,
 * then a special name for the folder token, and last a type prefix followed by the token in
 * capitals.
 */
#include "content/catalogs/weapon_title.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_names.h"
#include "content/data_manager.h"
#include "engine/text.h"

#include <vector>

namespace lumivex {
namespace {

struct TitlePrefix {
    std::string_view Word, Prefix;
};

// The trailing space separates the prefix from the token.
constexpr std::string_view kBladeTitle = "Đao Kiếm ", kBowTitle = "Hợp Cung ";
constexpr TitlePrefix kTitlePrefixes[]{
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

std::string_view PrefixOf(std::string_view token) {
    for (const TitlePrefix& rule : kTitlePrefixes) {
        // The first match wins, so "crossbow" must stay ahead of "bow", which it contains.
        if (token.find(rule.Word) != std::string_view::npos) return rule.Prefix;
    }
    // Plain grenades have no rule, so "grenade_01" can end up as just "GRENADE_01".
    return {};
}

} // namespace

std::string ShortWeaponTitle(std::string_view modelId) {
    if (modelId.empty()) return "Vũ khí";
    // Without a data manager the shop name is skipped.
    if (LumivexDataManager* content = LumivexDataManager::Instance()) {
        std::string shopName = content->Texts().ResolveShopItemDisplayByResource(modelId, {});
        if (!shopName.empty()) return shopName;
    }
    const std::vector<std::string> segments = eng::split(modelId, '/');
    // "mesh/weapon/smg_51/body.mesh" has its folder in the third segment, which gives "Tiểu Liên
    // SMG_51" if no better name exists. A plain id is its own last segment.
    const std::string& token = segments.size() > 2 ? segments[2] : segments.back();
    if (const auto special = TryResolveSpecialWeaponVietnameseName(token); special && !special->empty())
        return *special;
    return std::string(PrefixOf(token)) + eng::upper(token);
}

} // namespace lumivex
