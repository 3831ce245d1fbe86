#include "ui/mode_icons.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"

#include <array>
#include <span>
#include <string_view>

namespace lumivex {
namespace {

constexpr int kZombies = 6, kAny = -100;

struct ModeIcons {
    int mode, subMode;
    std::array<std::string_view, 4> paths; ///< the first that exists
};
/// The last row serves every other mode.
constexpr ModeIcons kModeIcons[] = {
    {0,
     kAny,
     {"ui/skinf/lobby/skin_icon_tuanzhan.tga", "ui/skinf/skin_icon_tuanzhan.tga",
      "ui/ingamef/skin_ingame_tuanzhan.tga"}},
    {1,
     kAny,
     {"ui/skinf/lobby/skin_icon_zhandian.tga", "ui/skinf/skin_icon_zhandian.tga",
      "ui/ingamef/skin_ingame_zhandian.tga"}},
    {2,
     kAny,
     {"ui/skinf/lobby/skin_icon_duoqi.tga", "ui/skinf/skin_icon_duoqi.tga",
      "ui/ingamef/skin_ingame_duoqi.tga"}},
    {3,
     kAny,
     {"ui/skinf/lobby/skin_icon_jianmie.tga", "ui/skinf/skin_icon_jianmie.tga",
      "ui/ingamef/skin_ingame_jianmie_icon1.tga"}},
    {4,
     kAny,
     {"ui/skinf/skin_boss_small_icon.tga", "ui/ingamef/skin_ingame_pve_icon01.tga",
      "ui/ingamef/skin_ingame_boss_icon01.tga"}},
    {5,
     kAny,
     {"ui/skinf/lobby/skin_icon_duobao.tga", "ui/skinf/skin_icon_duobao.tga",
      "ui/ingamef/skin_ingame_duobao.tga", "ui/ingamef/skin_ingame_baoxiangicon.tga"}},
    {kZombies,
     2,
     {"ui/skinf/lobby/skin_icon_langren.tga", "ui/skinf/skin_langren01.tga",
      "ui/ingamef/skin_ingame_zombie_icon3.tga", "ui/ingamef/skin_ingame_zombie_icon1.tga"}},
    {kZombies,
     1,
     {"ui/skinf/lobby/skin_icon_jiushizhu.tga", "ui/ingamef/skin_ingame_zombie_hero.tga",
      "ui/ingamef/skin_ingame_zombie_icon2.tga", "ui/ingamef/skin_ingame_zombie_icon1.tga"}},
    {kZombies, kAny, {"ui/skinf/lobby/skin_icon_shenghua.tga", "ui/ingamef/skin_ingame_zombie_icon1.tga"}},
    {8,
     kAny,
     {"ui/skinf/skin_icon_baopo.dds", "ui/skinf/lobby/skin_icon_baopo.tga",
      "ui/skinf/skin_playgame_mode8_normal.tga", "ui/skinf/lobby/skin_icon_jianmie.tga"}},
    {-1, kAny, {"ui/skinf/lobby/skin_icon_suiji.tga", "ui/skinf/skin_suiji_map.tga"}},
    {kAny, kAny, {"ui/skinf/lobby/skin_icon_tuanzhan.tga", "ui/ingamef/skin_ingame_tuanzhan.tga"}}};

} // namespace

eng::Ref<eng::Sprite> ResolveCoreModeIconSprite(LumivexDataManager* dm, int engineMode, int zombieSubMode) {
    if (!dm) return {};
    for (const ModeIcons& row : kModeIcons) {
        if ((row.mode != kAny && row.mode != engineMode) ||
            (row.subMode != kAny && row.subMode != zombieSubMode))
            continue;
        for (const std::string_view path : row.paths) {
            if (path.empty()) break;
            if (const auto sprite = dm->Sprites().LoadUiSprite(path)) return sprite;
        }
        return {};
    }
    return {};
}

} // namespace lumivex
