/*
 * Holds two constant tables: the maps with their names, images and mode numbers, and the models
 * that make up each scene. A map row names a scene folder, and each folder named there also occurs
 * as a key among the scenes. The scene table reaches further and has keys, such as level46 and
 * level10004, without a map row. The texts are views of string literals, so they stay valid for
 * the whole run and can be copied freely.
 */
#pragma once

#include <cstdint>
#include <string_view>

namespace lumivex {

// The rows below fill these fields by position. Most fields are string views, so a changed field
// order or two swapped values would still compile and quietly mix up names and images. A new field
// belongs at the end, where existing rows may leave it out. The rows follow neither id nor code,
// so a search has to go through them one by one.
struct MapRow {
    // Unique in the table but unrelated to the number in the code: LEVEL11 has 6, LEVEL28 has
    // 400008. One can't be computed from the other.
    std::int64_t levelId;
    // Unique and in upper case. The mode rules in map_level.cpp also decide by this text, so
    // changing a code can change the modes of a map: LEVEL11, LEVEL13 and LEVEL29 have type 4 and
    // allow free-for-all through their codes alone.
    std::string_view code;
    // A `map_type` number. 4 is a team map, 7 the beginners' stage, and 10 to 12 are zombie maps
    // with different protocol numbers but the same engine mode.
    std::uint8_t gameType;
    // Neither is unique: LEVEL33, LEVEL36, LEVEL37 and LEVEL42 share both key and name, so a map
    // can't be identified by them.
    std::string_view nameKey, name;
    // Usually the code in lower case, but LEVEL15 uses level13, so the folder can't be derived
    // from the code.
    std::string_view sceneFolder; ///< below "mesh/scene/"
    // Maps may share one: LEVEL8, LEVEL10, LEVEL12 and LEVEL30 all have "8".
    std::string_view minimap;     ///< replaces "01" in the image names
    // LEVEL43, LEVEL44 and LEVEL45 leave it empty; LEVEL43 thus gets "43" from its minimap.
    std::string_view preview;     ///< empty: the minimap
    // Text and not a number, as the boss maps have "99_2".
    std::string_view loading;
    // Last on purpose of the layout: a row that stops after `loading` gets an empty view here. The
    // four rows of type 9 set it.
    std::string_view boss; ///< its folder; empty for the default one
};

// clang-format off
inline constexpr MapRow kMaps[] = {
    {6, "LEVEL11", 4, "id_datalist_Belfry_Square_level11", "Làng Xì Trum", "level11", "1", "11", "17"},
    {10, "LEVEL8", 4, "id_datalist_Windy_Old_Town_level8", "Thôn Gió", "level8", "8", "8", "18"},
    {13, "LEVEL12", 4, "id_datalist_Night_Town_level12", "Thôn Trăng", "level12", "8", "12", "19"},
    {14, "LEVEL13", 4, "id_datalist_Cape_of_Aegean_level13", "Biển Caribê", "level13", "13", "13", "19"},
    {18, "LEVEL17", 4, "id_datalist_Space_Battlefield_level17", "Chiến Trường Alien", "level17", "17", "17", "17"},
    {16, "LEVEL15", 7, "id_datalist_Beginners_Stage_level15", "Ải Tân Thủ", "level13", "15", "15", "15"},
    {2, "LEVEL1", 1, "id_datalist_Belfry_Square_level1", "Làng Xì Trum", "level1", "1", "1", "17"},
    {3, "LEVEL2", 1, "id_datalist_Hero_Relics_level2", "Đền Thần", "level2", "2", "2", "18"},
    {12, "LEVEL10", 1, "id_datalist_Night_Town_level10", "Thôn Trăng", "level10", "8", "10", "19"},
    {23, "LEVEL21", 1, "id_datalist_Cape_of_Aegean_level21", "Biển Caribê", "level21", "13", "21", "19"},
    {24, "LEVEL22", 1, "id_datalist_Space_Battlefield_level22", "Chiến Trường Alien", "level22", "17", "22", "17"},
    {35, "LEVEL25", 1, "id_datalist_scene_level25", "Tượng Phục Sinh", "level25", "25", "25", "20"},
    {400008, "LEVEL28", 1, "id_datalist_scene_level28", "Làng Noel", "level28", "1", "28", "17"},
    {41, "LEVEL36", 1, "id_datalist_scene_level33", "Quảng Trường Caribê", "level36", "33", "36", "19"},
    {7, "LEVEL5", 2, "id_datalist_Hill_Top_Old_Town_level5", "Thôn Xưa", "level5", "3", "5", "18"},
    {9, "LEVEL7", 2, "id_datalist_Shipwreck_Island_level7", "Đảo Nhỏ", "level7", "6", "7", "17"},
    {17, "LEVEL16", 2, "id_datalist_City_of_Aegean_level16", "Chợ Caribê", "level16", "16", "16", "19"},
    {20, "LEVEL18", 2, "id_datalist_Alien_Flag_War_level18", "Đường Alien", "level18", "18", "18", "17"},
    {28, "LEVEL26", 2, "id_datalist_Hazard_Town_level26", "Trấn Nhỏ", "level26", "26", "26", "17"},
    {39, "LEVEL32", 2, "id_datalist_scene_level32", "Làng Chin Su", "level32", "32", "32", "18"},
    {40, "LEVEL33", 2, "id_datalist_scene_level33", "Quảng Trường Caribê", "level33", "33", "33", "19"},
    {36, "LEVEL34", 2, "id_datalist_scene_level34", "Quần Đảo Phục Sinh", "level34", "34", "34", "20"},
    {15, "LEVEL14", 3, "id_datalist_Alley_of_Aegean_level14", "Cảng Caribê", "level14", "14", "14", "19"},
    {21, "LEVEL19", 3, "id_datalist_Starry_Treasure_level19", "Bảo Tàng Alien", "level19", "19", "19", "20"},
    {22, "LEVEL20", 3, "id_datalist_Dragon_Cave_level20", "Hang Rồng", "level20", "20", "20", "18"},
    {25, "LEVEL23", 3, "id_datalist_Dukes_Treasure_level23", "Kho Báu Duke", "level23", "23", "23", "17"},
    {37, "LEVEL35", 3, "id_datalist_scene_level35", "Đảo Phục Sinh", "level35", "35", "35", "20"},
    {4, "LEVEL3", 4, "id_datalist_Hill_Top_Old_Town_level3", "Thôn Xưa", "level3", "3", "3", "18"},
    {34, "LEVEL24", 4, "id_datalist_scene_level24", "Đảo Phục Sinh", "level24", "24", "24", "20"},
    {29, "LEVEL27", 4, "id_datalist_Aegean_Courtyard_level27", "Nhà Caribê", "level27", "27", "27", "19"},
    {32, "LEVEL29", 4, "id_datalist_scene_level29", "Làng Noel", "level29", "1", "29", "17"},
    {33, "LEVEL30", 4, "id_datalist_scene_level30", "Quê Ngoại", "level30", "8", "30", "18"},
    {38, "LEVEL31", 4, "id_datalist_scene_level31", "Nhà Máy Alien", "level31", "31", "31", "17"},
    {42, "LEVEL37", 4, "id_datalist_scene_level33", "Quảng Trường Caribê", "level37", "33", "37", "19"},
    {100001, "LEVEL38", 10, "id_abilities_scene_level38", "Cảng Lãnh Nguyệt", "level38", "38", "38", "38"},
    {100002, "LEVEL39", 10, "id_abilities_scene_level39", "Thị Trấn Nhỏ", "level39", "39", "39", "19"},
    {45, "LEVEL40", 11, "UI_abilities_map_level40", "Thị Trấn Dawn", "level40", "40", "40", "17"},
    {43, "LEVEL41", 11, "id_datalist_Belfry_Square_level1", "Làng Xì Trum", "level41", "1", "41", "17"},
    {44, "LEVEL42", 11, "id_datalist_scene_level33", "Quảng Trường Caribê", "level42", "33", "42", "19"},
    {100003, "LEVEL43", 12, "UI_lobby_wolfmode_map_01", "Thành Wetherill", "level43", "43", "", "18"},
    {100004, "LEVEL44", 12, "UI_lobby_chenmushangu", "Sơn Cốc", "level44", "44", "", "18"},
    {47, "LEVEL45", 8, "UI_datalist_hupanxiaozhen", "Thị Trấn Ven Hồ", "level45", "45", "", "20"},
    {10001, "LEVEL10001", 9, "UI_inGame_BOSS1_MAP", "Đồn Gác Lam Ma", "level10001", "10001", "10001", "99_2", "boss_01_01"},
    {10002, "LEVEL10002", 9, "UI_common_hell_hollow", "Luyện Ngục Cốc", "level10002", "10002", "10002", "99_2", "boss_02_01"},
    {10003, "LEVEL10003", 9, "UI_inGame_BOSS3_MAP", "Trung Tâm Năng Lượng", "level10003", "10003", "10003", "99_2", "boss_03_01"},
    {10009, "LEVEL10009", 9, "UI_lobby_siwangzhijing", "Giếng Tử Thần", "level10009", "10009", "10009", "99_2", "boss_04_01"},
};
// clang-format on

/// The models of a scene whose script doesn't name them.
struct SceneRow {
    // Unique and in lower case. level13 and level15 are separate keys with different models,
    // although the map row of LEVEL15 names the folder level13; a lookup by folder and one by code
    // therefore give different results for that map.
    std::string_view key;
    // "level3/scene_ch03 level10/censer_mod" stands for two models, one of them from another
    // level's folder. Where a list spans several literals, the compiler joins them without a gap,
    // so each piece but the last must end in a space; otherwise two paths would merge into one.
    // The spelling "sence" in level49 and level10009 is part of the path and has to stay.
    std::string_view models; ///< below "mesh/scene/", separated by spaces
};

// Several keys may point to the same model: level1, level11 and level41 all use level1/scene_et01.
// A changed path therefore has to be changed in each of these rows.
inline constexpr SceneRow kScenes[] = {
    {"level1", "level1/scene_et01"},
    {"level2", "level1/scene_et03"},
    {"level3", "level3/scene_ch02"},
    {"level5", "level3/scene_ch02"},
    {"level7", "level1/scene_et02"},
    {"level8", "level3/scene_ch01"},
    {"level10", "level3/scene_ch03 level10/censer_mod"},
    {"level11", "level1/scene_et01"},
    {"level12", "level3/scene_ch03"},
    {"level13", "level13/scene_as01"},
    {"level14", "level13/scene_as02"},
    {"level15", "level13/scene"},
    {"level16", "level13/scene_as03"},
    {"level17", "level17/scene_ex01"},
    {"level18", "level17/scene_ex02"},
    {"level19", "level17/scene_ex03"},
    {"level20", "level3/scene_ch04"},
    {"level21", "level13/scene_as01"},
    {"level22", "level17/scene_ex01"},
    {"level23", "level1/scene_et04"},
    {"level24", "level24/scene_ei01"},
    {"level25", "level24/scene_ei02"},
    {"level26", "level1/scene_et05"},
    {"level27", "level13/scene_as04"},
    {"level28", "level1/scene_ets01"},
    {"level29", "level1/scene_ets01"},
    {"level30", "level3/scene_chs01"},
    {"level31", "level17/scene_ex04"},
    {"level32", "level3/scene_ch05"},
    {"level33", "level13/scene_as05"},
    {"level34", "level24/scene_ei03"},
    {"level35", "level24/scene_ei04"},
    {"level36", "level13/scene_as05"},
    {"level37", "level13/scene_as05"},
    {"level38", "level1/scene_et06"},
    {"level39", "level1/scene_et07"},
    {"level40", "level1/scene_et08"},
    {"level41", "level1/scene_et01"},
    {"level42", "level13/scene_as05"},
    {"level43", "level43/scene_ww01"},
    {"level44", "level44/scene_ww02"},
    {"level45", "level45/scene_et43"},
    {"level46", "level46/level46 level46/level46_cum_canh level46/level46_sky level46/level46_water"},
    {"level47", "level47/level47"},
    {"level48", "level48/level48 level48/restored_ceiling level48/restored_floor_stone "
                "level48/restored_floor_wood level48/restored_ground level48/restored_prop "
                "level48/restored_roof level48/restored_wall_ext level48/restored_wall_int "
                "level48/restored_window level48/restored_sky level48/restored_field level48/restored_apron"},
    {"level49", "level49/sence_baopo25"},
    {"level50", "level50/scene_baopo24"},
    {"level51", "level51/scene_main"},
    {"level52", "level52/scene_main"},
    {"level60", "level60/level60 level60/sky60"},
    {"level10001", "level10001/scene_boss01"},
    {"level10002", "level10002/scene_boss02"},
    {"level10003", "level10003/scene_boss03"},
    {"level10004", "level10001/scene_boss04"},
    {"level10005", "level10001/scene_boss05"},
    {"level10006", "level10006/scene_boss06"},
    {"level10007", "level10007/scene_boss07"},
    {"level10008", "level10008/scene_boss08"},
    {"level10009", "level10009/sence_boss09"},
    {"level10010", "level10010/scene_boss02"},
};

} // namespace lumivex
