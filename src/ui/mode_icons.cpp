/*
 * Finds the icon of a battle mode by walking a fixed table from top to bottom and loading the
 * first sprite that exists among the paths of the first matching row. The order of the rows and of
 * the paths is therefore the priority.
 */
#include "ui/mode_icons.h"

#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"

#include <array>
#include <optional>
#include <span>
#include <string_view>

namespace lumivex {
namespace {

// In a row, this turns the sub-mode test off.
constexpr int kAnySubMode = -1;

// Paths are filled from the front without gaps: the search stops at the first empty slot, so
// anything behind one would not be tried.
struct ModeIcons {
    std::optional<GameMode> mode; ///< the row without one serves every other mode
    int subMode;
    std::array<std::string_view, 4> paths; ///< the first that exists
};
// The first match wins, so the zombie rows for one sub-mode must stand before the general zombie
// row, and the row without a mode must stay last. A row added below it would not be reached.
constexpr ModeIcons kModeIcons[] = {
    {GameMode::TeamBattle,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_tuanzhan.tga", "ui/skinf/skin_icon_tuanzhan.tga",
      "ui/ingamef/skin_ingame_tuanzhan.tga"}},
    {GameMode::Domination,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_zhandian.tga", "ui/skinf/skin_icon_zhandian.tga",
      "ui/ingamef/skin_ingame_zhandian.tga"}},
    {GameMode::CaptureTheFlag,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_duoqi.tga", "ui/skinf/skin_icon_duoqi.tga",
      "ui/ingamef/skin_ingame_duoqi.tga"}},
    {GameMode::FreeForAll,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_jianmie.tga", "ui/skinf/skin_icon_jianmie.tga",
      "ui/ingamef/skin_ingame_jianmie_icon1.tga"}},
    {GameMode::BossRaid,
     kAnySubMode,
     {"ui/skinf/skin_boss_small_icon.tga", "ui/ingamef/skin_ingame_pve_icon01.tga",
      "ui/ingamef/skin_ingame_boss_icon01.tga"}},
    {GameMode::Treasure,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_duobao.tga", "ui/skinf/skin_icon_duobao.tga",
      "ui/ingamef/skin_ingame_duobao.tga", "ui/ingamef/skin_ingame_baoxiangicon.tga"}},
    {GameMode::Zombie,
     kZombieWerewolfNight,
     {"ui/skinf/lobby/skin_icon_langren.tga", "ui/skinf/skin_langren01.tga",
      "ui/ingamef/skin_ingame_zombie_icon3.tga", "ui/ingamef/skin_ingame_zombie_icon1.tga"}},
    {GameMode::Zombie,
     kZombieSaviour,
     {"ui/skinf/lobby/skin_icon_jiushizhu.tga", "ui/ingamef/skin_ingame_zombie_hero.tga",
      "ui/ingamef/skin_ingame_zombie_icon2.tga", "ui/ingamef/skin_ingame_zombie_icon1.tga"}},
    {GameMode::Zombie,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_shenghua.tga", "ui/ingamef/skin_ingame_zombie_icon1.tga"}},
    {GameMode::Bla,
     kAnySubMode,
     {"ui/skinf/skin_icon_baopo.dds", "ui/skinf/lobby/skin_icon_baopo.tga",
      "ui/skinf/skin_playgame_mode8_normal.tga", "ui/skinf/lobby/skin_icon_jianmie.tga"}},
    {GameMode::Any, kAnySubMode, {"ui/skinf/lobby/skin_icon_suiji.tga", "ui/skinf/skin_suiji_map.tga"}},
    {std::nullopt,
     kAnySubMode,
     {"ui/skinf/lobby/skin_icon_tuanzhan.tga", "ui/ingamef/skin_ingame_tuanzhan.tga"}}};

} // namespace

// For example, Zombie with `kZombieSaviour` passes over the werewolf row because the sub-mode
// differs, then tries the four paths of the saviour row in turn. Zombie with a sub-mode that has
// no row of its own ends at the general zombie row.
eng::Ref<eng::Sprite> ResolveCoreModeIconSprite(LumivexDataManager* dm, GameMode engineMode,
                                                int zombieSubMode) {
    // Without a data manager there is nothing to load from, and the caller gets an empty
    // reference.
    if (!dm) return {};
    for (const ModeIcons& row : kModeIcons) {
        if ((row.mode && row.mode != engineMode) ||
            (row.subMode != kAnySubMode && row.subMode != zombieSubMode))
            continue;
        for (const std::string_view path : row.paths) {
            if (path.empty()) break;
            if (const auto sprite = dm->Sprites().LoadUiSprite(path)) return sprite;
        }
        // The matching row decides alone: if none of its files load, the search doesn't go on to
        // the general rows, and the result is empty.
        return {};
    }
    return {};
}

} // namespace lumivex
