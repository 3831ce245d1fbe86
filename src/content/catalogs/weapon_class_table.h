/*
 * Holds the two constant tables that turn a weapon's name into a subtype, and the subtype into a
 * class key, a label and an occupation. A name is searched for the keywords in order, and the
 * number found selects a row of the subtype table. Keyword numbers must therefore stay within 1 to
 * 16, and a word that contains another must come first: "crossbow" before "bow".
 */
#pragma once

#include "content/occupation.h"

#include <string_view>

namespace lumivex {

struct WeaponSubtypeRow {
    // Not unique: "smg" stands for subtypes 1, 7, 8 and 9, so a key cannot be turned back into one
    // subtype.
    std::string_view classKey;
    std::string_view label;
    // `None` marks a subtype that belongs to no class, such as grenades at 10.
    Occupation occupation;
};

/// Indexed by subtype, starting at 1.
inline constexpr WeaponSubtypeRow kWeaponSubtypes[] = {
    {"smg", "Tiểu Liên (Hộ Vệ)", Occupation::Guardian},
    {"sniperrifle", "Súng Ngắm (Sát Thủ)", Occupation::Assassin},
    {"machinegun", "Súng Máy (Pháo Thủ)", Occupation::Gunner},
    {"shotgun", "Shotgun (Hộ Vệ)", Occupation::Guardian},
    {"pistol", "Súng Lục (Sát Thủ)", Occupation::Assassin},
    {"knives", "Đao Kiếm / Dao Găm (Sát Thủ)", Occupation::Assassin},
    {"smg", "Vũ Khí", Occupation::Assassin},
    {"smg", "Vũ Khí", Occupation::None},
    {"smg", "Vũ Khí", Occupation::None},
    {"grenade", "Lựu Đạn (Thông Dụng)", Occupation::None},
    {"rpg", "Bazooka / RPG (Pháo Thủ)", Occupation::Gunner},
    {"bow", "Cung Tên (Hộ Vệ)", Occupation::Guardian},
    {"shield", "Khiên + Vũ Khí (Pháo Thủ)", Occupation::Gunner},
    {"grenadelauncher", "Phóng Lựu M32 (Bác Học Điên)", Occupation::Chemist},
    {"sprayer", "Máy Phun Độc (Bác Học Điên)", Occupation::Chemist},
    {"crossbow", "Nỏ Sinh Học (Bác Học Điên)", Occupation::Chemist},
};

struct WeaponKeyword {
    std::string_view word;
    // Counted from 1, so 14 selects the element at index 13.
    int subType;
};

/// The first keyword that the name contains wins.
inline constexpr WeaponKeyword kWeaponKeywords[] = {
    {"grenadelauncher", 14},
    {"sniperrifle", 2},
    {"sniper", 2},
    {"machinegun", 3},
    {"shotgun", 4},
    {"pistol", 5},
    {"knives", 6},
    {"knife", 6},
    {"stick", 6},
    {"katana", 6},
    {"wakizashi", 6},
    {"grenade", 10},
    {"rpg", 11},
    {"crossbow", 16},
    {"bow", 12},
    {"yumi", 12},
    {"shield", 13},
    {"sprayer", 15},
};

} // namespace lumivex
