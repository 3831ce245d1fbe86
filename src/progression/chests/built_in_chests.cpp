/*
 * Builds the chest list: ten standard chests, two that feature weapons and one that features
 * wings. Standard derives image paths from the chest's code, while Special leaves the art to
 * ApplySpecialChestArt. The three special chests are completed as local variables, then copied
 * behind the standard ones, and last of all each chest is numbered by its position. The tables of
 * bonus items, weapons and wings are separate functions that return a fresh list on each call, so
 * a chest can change its list without touching another's.
 */
#include "progression/chests/chest_catalog.h"

namespace lumivex {
namespace {

// A string object that is set up at program start, so the bonus tables below must not be called
// from static initialisers in other files, where it may not exist yet.
const std::string kLobby = "ui/skinf/lobby/";

/// Its images are named after its code.
PcChestCatalogEntry Standard(const std::string& code, const char* name, const char* style, int chestGold,
                             int chestStars, int keyStars, int keyGold, int minGrade, Occupation occLock) {
    // The code is part of the file names, so renaming it means renaming the images: "jin" gives
    // ui/skinf/skin_baoxiang_jin_02.tga for the drawer.
    const std::string chest = "ui/skinf/skin_baoxiang_" + code;
    PcChestCatalogEntry entry;
    entry.Code = code;
    entry.DisplayName = name;
    entry.DrawerStyle = style;
    entry.DrawerIconPath = chest + "_02.tga";
    entry.ClosedSpritePath = chest + "_close.tga";
    entry.OpenSpritePath = chest + "_open.tga";
    // Keys of chests locked to a class have an extra "jun_" in the name: "huwei" gives
    // skin_baoxiang_yaoshi_jun_huwei_02.tga, "jin" gives skin_baoxiang_yaoshi_jin_02.tga. The
    // chest with the code "jun" has no class, so its key is skin_baoxiang_yaoshi_jun_02.tga.
    entry.KeyIconPath = "ui/skinf/skin_baoxiang_yaoshi_" +
                        (occLock == Occupation::None ? "" : std::string("jun_")) + code + "_02.tga";
    entry.ChestGoldPrice = chestGold;
    entry.ChestStarPrice = chestStars;
    entry.KeyStarPrice = keyStars;
    entry.KeyGoldPrice = keyGold;
    entry.MinGrade = minGrade;
    entry.OccLock = occLock;
    // The lowest grade also picks the bonus list, so raising it from 3 to 4 changes the items as
    // well.
    entry.BonusItems = BuildStandardChestDefaultBonusItems(minGrade);
    return entry;
}

// Takes no drawer style or class. Featured items and rates are up to the caller, and the art is
// applied last, to an entry that already has its code, prices and grade.
PcChestCatalogEntry Special(const std::string& code, const char* name, int chestGold, int chestStars,
                            int keyStars, int keyGold, int minGrade) {
    PcChestCatalogEntry entry;
    entry.Code = code;
    entry.DisplayName = name;
    entry.ChestGoldPrice = chestGold;
    entry.ChestStarPrice = chestStars;
    entry.KeyStarPrice = keyStars;
    entry.KeyGoldPrice = keyGold;
    entry.MinGrade = minGrade;
    entry.OccLock = Occupation::None;
    ApplySpecialChestArt(entry);
    return entry;
}

} // namespace

// Prices are plain integers whose order turns round between chest and key, which the compiler
// can't check. For "jin" the chest costs 15000 gold or 220 stars, and the key 320 stars or 18000
// gold.
ChestCatalog BuildOfficialChestCatalog() {
    // Code, name, style, chest for gold or stars, key for stars or gold, lowest grade, class.
    ChestCatalog chests{
        Standard("jin", "Rương Vàng", "gold", 15000, 220, 320, 18000, 4, Occupation::None),
        Standard("yin", "Rương Bạc", "sliver", 9000, 140, 200, 11000, 3, Occupation::None),
        Standard("tong", "Rương Đồng", "copper", 4500, 80, 110, 5500, 2, Occupation::None),
        Standard("mu", "Rương Gỗ", "copper", 2500, 45, 65, 3000, 2, Occupation::None),
        Standard("tie", "Rương Sắt", "sliver", 6000, 100, 140, 7500, 3, Occupation::None),
        Standard("jun", "Rương Quân Nhu", "gold", 12000, 180, 260, 14500, 4, Occupation::None),
        Standard("huwei", "Rương Hộ Vệ", "gold", 13000, 200, 280, 15500, 4, Occupation::Guardian),
        Standard("zhongzhuang", "Rương Pháo Thủ", "sliver", 13000, 200, 280, 15500, 4, Occupation::Gunner),
        Standard("tuji", "Rương Sát Thủ", "copper", 13000, 200, 280, 15500, 4, Occupation::Assassin),
        Standard("shenghuazhuanjia", "Rương Bác Học", "gold", 13000, 200, 280, 15500, 4, Occupation::Chemist),
    };

    PcChestCatalogEntry christmas = Special("giang_sinh", "Rương Giáng Sinh", 20000, 300, 350, 22000, 5);
    christmas.FeaturedWeapons = BuildChristmas62FeaturedWeapons();
    PcChestCatalogEntry universe = Special("hac_vu_tru", "Rương Hắc Vũ Trụ", 22000, 320, 380, 25000, 5);
    universe.FeaturedWeapons = BuildHacVuTru88FeaturedWeapons();
    // Both weapon chests get the same rates, with everything on orange, and the same bonus list.
    // The pointers lead to the local variables, so this must happen before they are copied into
    // the list.
    for (PcChestCatalogEntry* chest : {&christmas, &universe}) {
        chest->RateGreen = chest->RateBlue = chest->RatePurple = 0;
        chest->RateOrange = 100;
        chest->BonusItems = BuildChristmasChestBonusItems();
    }

    PcChestCatalogEntry wings = Special("ruong_canh", "Rương Cánh", 25000, 280, 220, 15000, 3);
    // The four rates again add up to 100: 0 + 30 + 45 + 25. If one changes, another has to make up
    // for it to keep that sum.
    wings.RateGreen = 0;
    wings.RateBlue = 30;
    wings.RatePurple = 45;
    wings.RateOrange = 25;
    wings.FeaturedWings = BuildAll40FeaturedWings();

    // The braces copy the three entries. A change made to the variables after this line would not
    // reach the list.
    chests.insert(chests.end(), {christmas, universe, wings});
    // Numbered only now that the list is complete. The standard chests get 0 to 9 and the special
    // ones 10 to 12; a chest inserted further up shifts the index of all that follow.
    for (std::size_t i = 0; i < chests.size(); ++i) chests[i].Index = static_cast<int>(i);
    return chests;
}

std::vector<PcChestBonusItemEntry> BuildStandardChestDefaultBonusItems(int minGrade) {
    // Grades 2 and 3 share one list, and from 4 on six of the nine entries have a higher
    // second-to-last number: steel goes from 8 to 12, for example. The last numbers do not depend
    // on the grade and add up to 55 either way.
    const bool low = minGrade < 4;
    return {
        {"bengdai", "medicine", "Băng Y Tế", kLobby + "bengdai.tga", 2, low ? 4 : 6, 9},
        {"bandage_02", "medicine", "Vải Băng Xịn", kLobby + "bandage_02.tga", 2, low ? 3 : 5, 8},
        {"leechdom_first_aid_kit", "medicine", "Túi Cấp Cứu", kLobby + "leechdom_first_aid_kit.tga", 3,
         low ? 2 : 3, 6.5f},
        {"leechdom_cardiac", "medicine", "Thuốc Trợ Tim", kLobby + "leechdom_cardiac.tga", 3, 2, 5},
        {"food_cookies", "medicine", "Bánh Vui Vẻ", kLobby + "food_cookies.tga", 2, 3, 4.5f},
        {"steel", "material", "Thép Xịn", kLobby + "wim_steel.tga", 2, low ? 8 : 12, 7.5f},
        {"composite", "material", "Chất Dẻo", kLobby + "wim_composite.tga", 2, low ? 8 : 12, 7.5f},
        {"abrasive", "material", "Nước Hoa Quý", kLobby + "wim_abrasive.tga", 3, low ? 3 : 5, 4},
        {"pet_food", "material", "Thức Ăn Pet", kLobby + "pet_food01.tga", 3, 5, 3},
    };
}

// The last numbers of these eighteen entries add up to 85.05. With the thirteen featured weapons
// at 1.15 each, which make 14.95, a weapon chest comes to exactly 100. Adding, removing or
// changing an entry here upsets that sum for both chests that use the list. Image names are
// written out because they do not always follow the code: "drill" uses intensify_notch.tga.
std::vector<PcChestBonusItemEntry> BuildChristmasChestBonusItems() {
    return {
        {"christmas_candy", "medicine", "Kẹo Giáng Sinh", kLobby + "christmas_candy.tga", 4, 3, 9.05f},
        {"bengdai", "medicine", "Băng Y Tế", kLobby + "bengdai.tga", 2, 6, 8},
        {"bandage_02", "medicine", "Vải Băng Xịn", kLobby + "bandage_02.tga", 2, 5, 7.5f},
        {"leechdom_first_aid_kit", "medicine", "Túi Cấp Cứu", kLobby + "leechdom_first_aid_kit.tga", 3, 3, 6},
        {"leechdom_cardiac", "medicine", "Thuốc Trợ Tim", kLobby + "leechdom_cardiac.tga", 3, 3, 5},
        {"leechdom_blood_serum", "medicine", "Huyết Thanh Kháng Độc", kLobby + "leechdom_blood_serum.tga", 2,
         3, 4.5f},
        {"food_cookies", "medicine", "Bánh Vui Vẻ", kLobby + "food_cookies.tga", 2, 3, 3.5f},
        {"instrument_life", "medicine", "Thiết Bị Sinh Mệnh", kLobby + "instrument_life.tga", 5, 1, 2.5f},
        {"steel", "material", "Thép Xịn", kLobby + "wim_steel.tga", 2, 15, 7.5f},
        {"composite", "material", "Chất Dẻo", kLobby + "wim_composite.tga", 2, 15, 7.5f},
        {"abrasive", "material", "Nước Hoa Quý", kLobby + "wim_abrasive.tga", 3, 6, 5.5f},
        {"pet_food", "material", "Thức Ăn Pet", kLobby + "pet_food01.tga", 3, 8, 5},
        {"luck", "material", "Ổn Áp May Mắn", kLobby + "intensify_luck.tga", 3, 3, 3.5f},
        {"lock", "material", "Khóa Chỉ Số", kLobby + "intensify_lock.tga", 4, 2, 2.5f},
        {"drill", "material", "Mũi Khoan Thẻ", kLobby + "intensify_notch.tga", 4, 2, 2},
        {"unbind", "material", "Thuốc Gỡ Ngọc", kLobby + "intensify_release.tga", 3, 2, 1.5f},
        {"tactical_smoke_bomb", "medicine", "Lựu Đạn Khói", kLobby + "grenade_92.tga", 4, 2, 2},
        {"tactical_concuss_bomb", "medicine", "Lựu Đạn Choáng", kLobby + "grenade_91.tga", 4, 2, 2},
    };
}

// Thirteen entries with equal numbers, 14.95 in all for the last one. A fourteenth weapon would
// need smaller values, or smaller ones in the bonus list, to keep the total of 100.
std::vector<PcChestFeaturedWeapon> BuildChristmas62FeaturedWeapons() {
    return {
        {"smg_62", "Tiểu Liên Giáng Sinh", 5, 0, 1.15f},
        {"bow_62", "Hợp Cung Giáng Sinh", 5, 0, 1.15f},
        {"shotgun_62", "Shotgun Giáng Sinh", 5, 0, 1.15f},
        {"machinegun_62", "Súng Máy Gatling Giáng Sinh", 5, 0, 1.15f},
        {"rpg_62", "Bazôka Giáng Sinh", 5, 0, 1.15f},
        {"shield_62", "Khiên Chiến Giáng Sinh", 5, 0, 1.15f},
        {"sniperrifle_62", "Súng Ngắm Giáng Sinh", 5, 0, 1.15f},
        {"pistol_62", "Súng Lục Giáng Sinh", 5, 0, 1.15f},
        {"knives_62", "Đao Băng Giáng Sinh", 5, 0, 1.15f},
        {"crossbow_62", "Nỏ Băng Giáng Sinh", 5, 0, 1.15f},
        {"sprayer_62", "Súng Phun Tuyết Giáng Sinh", 5, 0, 1.15f},
        {"grenadelauncher_62", "Phóng Lựu Giáng Sinh", 5, 0, 1.15f},
        {"grenade_62", "Lựu Đạn Tuyết Giáng Sinh", 5, 0, 1.15f},
    };
}

// The same thirteen weapon kinds in the same order as in the Christmas list, with the ending _88
// in place of _62. The last numbers match too, because both chests share one bonus list and so
// need the same 14.95.
std::vector<PcChestFeaturedWeapon> BuildHacVuTru88FeaturedWeapons() {
    return {
        {"smg_88", "Cú Đấm Hắc Vũ Trụ", 5, 0, 1.15f},
        {"bow_88", "Cung Ưng Odyssey Hắc Vũ Trụ", 5, 0, 1.15f},
        {"shotgun_88", "McCoy Hắc Vũ Trụ", 5, 0, 1.15f},
        {"machinegun_88", "Singh Gầm Thét Hắc Vũ Trụ", 5, 0, 1.15f},
        {"rpg_88", "Pháo Hồn Oblivion Hắc Vũ Trụ", 5, 0, 1.15f},
        {"shield_88", "Khiên Chiến Chùy Hắc Vũ Trụ", 5, 0, 1.15f},
        {"sniperrifle_88", "Hắc Vũ Trụ Chí Tôn", 5, 0, 1.15f},
        {"pistol_88", "Romulan Hắc Vũ Trụ", 5, 0, 1.15f},
        {"knives_88", "Lưỡi Cắt GK47 Hắc Vũ Trụ", 5, 0, 1.15f},
        {"crossbow_88", "Nỏ Tinh Hồng Hắc Vũ Trụ", 5, 0, 1.15f},
        {"sprayer_88", "Tinh Trần Hắc Vũ Trụ", 5, 0, 1.15f},
        {"grenadelauncher_88", "Tinh Hà Chi Lệ Hắc Vũ Trụ", 5, 0, 1.15f},
        {"grenade_88", "Địa Bạo Thiên Tinh Hắc Vũ Trụ", 5, 0, 1.15f},
    };
}

// Forty wings, though the codes run up to wing47: seven numbers are left out, so a code can't be
// worked out from the position in the list. The last number falls as the one before it rises: 3 to
// 3.2 for a 3, 2 to 2.4 for a 4 and 1.4 to 1.6 for a 5. A new wing should stay within the range of
// its group to keep that order.
std::vector<PcChestFeaturedWing> BuildAll40FeaturedWings() {
    return {
        {"wing01", "Cánh Thiên Thần", 4, 2.2f},
        {"wing02", "Cánh Ác Quỷ", 4, 2.2f},
        {"wing03", "Cánh Tiểu Thiên Thần", 3, 3.2f},
        {"wing04", "Cánh Tiểu Ác Quỷ", 3, 3.2f},
        {"wing05", "Cánh Thần Tình Yêu", 4, 2.4f},
        {"wing07", "Tiểu Hoàng Kim Dực", 4, 2},
        {"wing08", "Cánh Thiên Thần Ánh Sao", 4, 2.2f},
        {"wing09", "Tiểu Xích Vũ", 3, 3},
        {"wing10", "Tên Lửa Xung Thiên", 3, 3},
        {"wing12", "Cánh Tinh Linh", 4, 2.4f},
        {"wing13", "Áo Choàng Hắc Dơi", 3, 3},
        {"wing14", "Áo Choàng Siêu Nhân", 3, 3},
        {"wing15", "Găng Lò Xo Bật Cao", 3, 3},
        {"wing16", "Áo Choàng Từ Vương", 4, 2.4f},
        {"wing17", "Cánh Chiến Long", 5, 1.5f},
        {"wing18", "Động Cơ Lượng Tử", 4, 2.4f},
        {"wing19", "Thanh Phong Chi Dực", 5, 1.4f},
        {"wing20", "Xích Ảnh Chi Dực", 5, 1.4f},
        {"wing21", "Áo Choàng Thiên Lam", 3, 3.2f},
        {"wing22", "Áo Choàng Đốm Đỏ", 3, 3.2f},
        {"wing23", "Động Cơ Tụ Năng", 4, 2.4f},
        {"wing24", "Cánh Quang Vũ Tinh Không", 5, 1.4f},
        {"wing25", "Cánh Hắc Vũ Hoàng Gia", 5, 1.4f},
        {"wing29", "Cánh Bướm Huyễn Sắc", 4, 2.4f},
        {"wing30", "Cánh Bướm Lá Khô", 3, 3},
        {"wing31", "Ba Lô Tên Lửa Ám Dạ", 4, 2.4f},
        {"wing32", "Bàn Đạp Huyết Dơi", 4, 2.4f},
        {"wing33", "Đĩa Bay Tuần Hành", 5, 1.5f},
        {"wing34", "Thảm Thần Bay Lượn", 4, 2.4f},
        {"wing35", "Thảm Ma Hồn Phiêu Linh", 4, 2.4f},
        {"wing36", "Quạt Bay Tử La Lan", 3, 3},
        {"wing37", "Cánh Quạt Gấp Chiến Thuật", 4, 2.4f},
        {"wing38", "Bàn Đạp Tuần Tiễu", 4, 2.4f},
        {"wing40", "Ván Trượt Phi Diễm", 5, 1.6f},
        {"wing41", "Ván Trượt RSK Ngụy Trang", 4, 2.4f},
        {"wing42", "Áo Choàng Lang Vương", 5, 1.6f},
        {"wing43", "Động Cơ Đa Tầng Pentatis", 4, 2.4f},
        {"wing45", "Chổi Phù Thủy", 5, 1.6f},
        {"wing46", "Ván Lướt Sóng Hải Vương", 5, 1.6f},
        {"wing47", "Chiến Thuyền Không Gian", 5, 1.6f},
    };
}

} // namespace lumivex
