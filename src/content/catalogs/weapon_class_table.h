#pragma once

#include <string_view>

namespace lumivex {

struct WeaponSubtypeRow {
    std::string_view classKey;
    std::string_view label;
    int occupation; ///< -1 for none
};

/// Indexed by subtype, starting at 1.
inline constexpr WeaponSubtypeRow kWeaponSubtypes[] = {
    {"smg", "Tiểu Liên (Hộ Vệ)", 0},
    {"sniperrifle", "Súng Ngắm (Sát Thủ)", 2},
    {"machinegun", "Súng Máy (Pháo Thủ)", 1},
    {"shotgun", "Shotgun (Hộ Vệ)", 0},
    {"pistol", "Súng Lục (Sát Thủ)", 2},
    {"knives", "Đao Kiếm / Dao Găm (Sát Thủ)", 2},
    {"smg", "Vũ Khí", 2},
    {"smg", "Vũ Khí", -1},
    {"smg", "Vũ Khí", -1},
    {"grenade", "Lựu Đạn (Thông Dụng)", -1},
    {"rpg", "Bazooka / RPG (Pháo Thủ)", 1},
    {"bow", "Cung Tên (Hộ Vệ)", 0},
    {"shield", "Khiên + Vũ Khí (Pháo Thủ)", 1},
    {"grenadelauncher", "Phóng Lựu M32 (Bác Học Điên)", 3},
    {"sprayer", "Máy Phun Độc (Bác Học Điên)", 3},
    {"crossbow", "Nỏ Sinh Học (Bác Học Điên)", 3},
};

struct WeaponKeyword {
    std::string_view word;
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
