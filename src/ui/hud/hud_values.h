#pragma once

#include <array>
#include <string_view>

/// Fixed values of the battle HUD that several of its parts read.
namespace lumivex {

/// Seconds that the screen's edge glows on the side of a hit.
inline constexpr float DirHitFlashDuration = 0.44f;

/// The controls that are hidden while the player walks about a social park.
inline constexpr std::array<std::string_view, 14> V512ParkHiddenCombatHudKeys{
    "fire",   "leftfire", "ads",    "reload", "swap",   "detonate", "skill0",
    "skill1", "skill2",   "skill3", "boss",   "hotbar", "vital",    "tabkd"};

} // namespace lumivex
