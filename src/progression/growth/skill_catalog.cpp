/*
 * Builds the game's skill definitions from literals and answers lookups on them by id or class.
 * The official and the special skills sit in two separate lists, each created on first use and
 * open to change through the reference that its accessor returns. Lookups hand out pointers into
 * these lists, so a pointer lasts only until its list is rebuilt or resized. Class access follows
 * two rules: an official skill belongs to the one class it names, while a special skill is open to
 * the classes whose roster lists its id.
 */
#include "progression/growth/skill_catalog.h"

#include "content/occupation.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {
namespace {

using Texts = std::vector<std::string>;
using enum Occupation;

// Values are given by position, so their order must follow the fields of OfficialSkillDef; the
// same holds for the two builders below. Without effects, the skill shows its short description at
// every level.
OfficialSkillDef Active(int id, Occupation occ, const char* name, const char* icon, const char* weaponClass,
                        std::vector<float> cooldowns, const char* description, Texts effects = {}) {
    return {
        id, occ, 1, name, icon, false, weaponClass, std::move(cooldowns), description, std::move(effects)};
}

OfficialSkillDef Passive(int id, Occupation occ, const char* name, const char* icon, const char* weaponClass,
                         const char* description) {
    // The parentheses matter: they make five cooldowns of 0, whereas braces would make a single
    // entry of 5. The full length lets the table be indexed by level like that of an active skill.
    return {id, occ, 1, name, icon, true, weaponClass, std::vector<float>(MaxSkillLevel), description, {}};
}

// Marks the skill as passive as well as special. SkillBook therefore refuses it for an active slot
// and returns its default cooldown, even where the table here holds real seconds.
OfficialSkillDef Special(int id, Occupation occ, const char* name, const char* icon, const char* weaponClass,
                         std::vector<float> cooldowns, const char* description, Texts effects) {
    // Fills a short table with zeros, so {} becomes five cooldowns of 0. A table longer than five
    // would be cut.
    cooldowns.resize(MaxSkillLevel);
    return {id, occ, 3, name, icon, true, weaponClass, std::move(cooldowns), description, std::move(effects)};
}

// Returns the first match as a pointer to the list's own element, not to a copy, so callers see
// later edits made in place.
const OfficialSkillDef* Find(const std::vector<OfficialSkillDef>& skills, int skillId) {
    const auto at = std::ranges::find(skills, skillId, &OfficialSkillDef::Id);
    return at == skills.end() ? nullptr : &*at;
}

// Each class has five skills, its active ones listed before its passive ones, and
// GetSkillsForOccupation keeps this order. The descriptions are plain text with their numbers
// written out, so changing a cooldown or level table does not change them. Only kSkillShockwave
// has a text for each level.
std::vector<OfficialSkillDef> BuildOfficialSkills() {
    return {
        Active(kSkillCure, Guardian, "Trị Liệu", "cure", "", {22, 21, 20, 18, 16},
               "[Chủ động] Lập tức hồi 600~1000 HP cho bản thân & đồng đội trong phạm vi 8m."),
        Active(kSkillShockwave, Guardian, "Xung Kích", "shock", "", {18, 17, 15, 13, 10},
               "[Chủ động] Phóng năng lượng nhanh, đánh lùi kẻ địch ở gần trong bán kính 6m.",
               {"Phóng năng lượng nhanh, đánh lùi kẻ địch ở gần • Năng lượng: 12 • Bán kính: 6m",
                "Phóng năng lượng nhanh, đánh lùi kẻ địch ở gần • Năng lượng: 13 • Bán kính: 6m",
                "Phóng năng lượng nhanh, đánh lùi kẻ địch ở gần • Năng lượng: 14 • Bán kính: 6m",
                "Phóng năng lượng nhanh, đánh lùi kẻ địch ở gần • Năng lượng: 16 • Bán kính: 6m",
                "Phóng năng lượng nhanh, đánh lùi kẻ địch ở gần • Năng lượng: 18 • Bán kính: 6m"}),
        Active(kSkillArrowRain, Guardian, "Mưa Tên", "rain", "bow", {12, 12, 12, 12, 12},
               "[Chủ động - Cần Cung] Bắn chùm 2~6 mũi tên (theo Lv.1~5) ghim nổ bán kính 5m chuẩn gốc."),
        Active(kSkillHealingBeacon, Guardian, "Máy Hồi Máu", "energy", "", {20, 20, 20, 20, 20},
               "[Chủ động] Đặt bình hồi máu tỏa sóng âm sinh mệnh 5m hồi 150~350 HP mỗi 2s cho đồng đội."),
        Passive(kSkillVitals, Guardian, "Yếu Điểm", "vitals", "smg",
                "[Bị động - Tiểu liên/Súng lục] Tăng +3%~8% bạo kích; đòn bạo kích khắc dấu Yếu Điểm khiến "
                "địch chịu +25% sát thương trong 6s."),
        Active(kSkillShield, Gunner, "Khiên", "shield", "", {23, 22, 21, 20, 18},
               "[Chủ động] Tạo lá chắn năng lượng hấp thụ 600~1200 sát thương cho bản thân & đồng đội 8m "
               "trong 10s."),
        Active(kSkillGallop, Gunner, "Thần Tốc", "gallop", "", {15, 15, 15, 15, 15},
               "[Chủ động] Tăng tốc độ di chuyển cho bản thân & đồng đội trong bán kính 8m."),
        Passive(kSkillTenacity, Gunner, "Bền Bỉ", "tenacity", "",
                "[Bị động] Giảm 3%~9% sát thương nhận vào; khi dưới 50% HP tự hồi 40~120 HP mỗi 2s."),
        Passive(kSkillHeavyFire, Gunner, "Cuồng Hỏa", "heavy", "machinegun",
                "[Bị động - Súng máy] Tăng 10%~25% tốc độ xả đạn Súng Máy Hạng Nặng."),
        Passive(kSkillTransfer, Gunner, "Đấu Chuyển", "transfer", "",
                "[Bị động] Tích trữ sát thương nhận vào; khi đầy và có địch áp sát trong 3m tự nổ gây sát "
                "thương 8m."),
        Active(kSkillStealth, Assassin, "Tàng Hình", "latent", "", {23, 21, 18, 15, 13},
               "[Chủ động] Ẩn thân quang học tiếp cận mục tiêu; tấn công hoặc trúng đạn sẽ hiện hình."),
        Active(kSkillDash, Assassin, "Phi Đột", "spurt", "knives", {22, 21, 20, 19, 17},
               "[Chủ động - Cần Dao] Trụ chân tụ thế rút dao găm rồi lao vút chém lướt xuyên mục tiêu, sau "
               "đó duy trì chạy nhanh 2~4s."),
        Active(kSkillTrap, Assassin, "Bẫy", "snare", "", {25, 23, 21, 18, 15},
               "[Chủ động] Đặt bẫy nổ 3m dưới đất (tồn tại 180s); kích hoạt khi kẻ địch dẫm vào gây 450~700 "
               "sát thương & làm chậm."),
        Passive(kSkillPiercing, Assassin, "Đòn Chí Tử", "piercing", "sniperrifle",
                "[Bị động - Súng ngắm] Tăng +3%~15% tỷ lệ bạo kích và +20%~50% sát thương bạo kích."),
        Passive(kSkillPoisonBlade, Assassin, "Độc Nhẫn", "poison", "knives",
                "[Bị động - Dao găm] Đòn chém có 10%~30% (100% khi Phi Đột) gây trúng độc 80~260 dmg/2s "
                "trong 12s & giảm 10%~30% độc nhận vào."),
        Active(kSkillConduction, Chemist, "Sinh Mệnh Truyền Đạo", "conduction", "", {10, 8, 6, 4, 2},
               "[Chủ động - Cần >10% HP] Hiến 10% HP hồi máu đồng đội thấp nhất & tăng 45%~100% nhận hồi máu "
               "10s."),
        Active(kSkillOverreaction, Chemist, "Phản Ứng Mẫn Cảm", "overreaction", "", {30, 28, 26, 23, 20},
               "[Chủ động] Giơ tay kích hoạt tăng tốc chạy 6m/s, tăng +32%~100% giới hạn HP tạm thời 8s & "
               "cào vuốt lây nhiễm địch áp sát."),
        Passive(kSkillLifeSteal, Chemist, "Hút Lấy Sinh Mệnh", "suckblood", "crossbow",
                "[Bị động - Nỏ] Bắn Nỏ hút 18%~50% sát thương hồi HP & 26%~50% biến địch thành Con Rối Sinh "
                "Mệnh rút thêm 10%~30% HP."),
        Passive(kSkillPlague, Chemist, "Truyền Nhiễm Bệnh Dịch", "plague", "sprayer",
                "[Bị động - Súng phun] Gây dịch bệnh rút máu mục tiêu & tự lây nhiễm sang địch quanh 5m."),
        Passive(kSkillGasShell, Chemist, "Đạn Khí Độc", "gasbomb", "grenadelauncher",
                "[Bị động - M32] Đạn phóng lựu phát nổ để lại đám mây khí độc gây trúng độc 100~260 HP/2s."),
    };
}

// The five texts of each skill stand for levels 1 to 5 in order. Where cooldowns are given, the
// texts repeat them: kSkillCounterRecon has 30 for level 1 and 25 for level 5, in the table and in
// the wording, so both need the same edit. The owner set here does not decide who may use a
// special skill; the rosters do.
std::vector<OfficialSkillDef> BuildSpecialSkills() {
    return {
        Special(kSkillScout, None, "Trinh Sát", "scout", "", {},
                "[Bị động LX2] Kéo dài hiện tên & thanh máu địch thêm 0.25~1.5s; bắn trúng lộ thanh máu & vị "
                "trí địch cho cả đội.",
                {"Hiện tên/HP tăng +0.25s (tổng 2.25s) • Bắn trúng lộ HP cho cả đội",
                 "Hiện tên/HP tăng +0.50s (tổng 2.50s) • Bắn trúng lộ HP cho cả đội",
                 "Hiện tên/HP tăng +0.75s (tổng 2.75s) • Bắn trúng lộ HP cho cả đội",
                 "Hiện tên/HP tăng +1.00s (tổng 3.00s) • Bắn trúng lộ HP cho cả đội",
                 "Hiện tên/HP tăng +1.50s (tổng 3.50s) • Bắn trúng lộ HP cho cả đội"}),
        Special(kSkillDeepWound, None, "Vết Thương Sâu", "deep_wound", "", {},
                "[Bị động LX2] Đòn đánh giảm 10%~35% mọi hồi máu mục tiêu nhận vào trong 1~3.5s; mục tiêu "
                "dính Độc chịu thêm 2%~7% sát thương.",
                {"Giảm hồi máu nhận: 10% trong 1.0s • Địch trúng Độc chịu +2% sát thương",
                 "Giảm hồi máu nhận: 15% trong 1.25s • Địch trúng Độc chịu +3% sát thương",
                 "Giảm hồi máu nhận: 20% trong 1.5s • Địch trúng Độc chịu +4% sát thương",
                 "Giảm hồi máu nhận: 25% trong 2.0s • Địch trúng Độc chịu +5% sát thương",
                 "Giảm hồi máu nhận: 35% trong 3.5s • Địch trúng Độc chịu +7% sát thương"}),
        Special(kSkillCounterRecon, None, "Phản Trinh Sát", "counter_recon", "", {30, 29, 28, 27, 25},
                "[Bị động LX2] Giảm 35%~100% thời gian lộ vị trí khi bắn & thu hẹp tầm lộ Tàng Hình; tự kích "
                "hoạt ẩn khỏi radar 3~10s (hồi nội tại 30~25s).",
                {"[Bị động] Tự ẩn radar: 3s • Giảm lộ khi bắn 35% • Tầm lộ Tàng Hình -15% (Hồi 30s)",
                 "[Bị động] Tự ẩn radar: 4s • Giảm lộ khi bắn 50% • Tầm lộ Tàng Hình -22% (Hồi 29s)",
                 "[Bị động] Tự ẩn radar: 5s • Giảm lộ khi bắn 65% • Tầm lộ Tàng Hình -30% (Hồi 28s)",
                 "[Bị động] Tự ẩn radar: 6s • Giảm lộ khi bắn 82% • Tầm lộ Tàng Hình -38% (Hồi 27s)",
                 "[Bị động] Tự ẩn radar: 10s • Ẩn hoàn toàn khi bắn • Tầm lộ Tàng Hình -45% (Hồi 25s)"}),
        Special(kSkillHealingAegis, None, "Bình Máu Cường Hóa", "healing_aegis", "", {},
                "[Bị động LX2] Giảm 10%~35% sát thương lên Bình Máu; vô hiệu Bom Khói nổ trong 5m quanh bình "
                "& làm chậm địch 3%~10%.",
                {"Bình Máu giảm 10% ST • Chặn Bom Khói 5m • Làm chậm địch 3% (1.0s)",
                 "Bình Máu giảm 15% ST • Chặn Bom Khói 5m • Làm chậm địch 4% (1.5s)",
                 "Bình Máu giảm 20% ST • Chặn Bom Khói 5m • Làm chậm địch 5% (2.0s)",
                 "Bình Máu giảm 25% ST • Chặn Bom Khói 5m • Làm chậm địch 6% (2.5s)",
                 "Bình Máu giảm 35% ST • Chặn Bom Khói 5m • Làm chậm địch 10% (3.0s)"}),
        Special(kSkillBattleRefresh, None, "Tiếp Sức Chiến Đấu", "battle_refresh", "", {},
                "[Bị động LX2] Khi hạ gục hoặc hỗ trợ hạ gục địch (tối đa 1 lần / 5s), giảm ngay 5%~25% thời "
                "gian hồi chiêu còn lại.",
                {"Giảm hồi chiêu còn lại: 5% • Hồi nội tại: 5 giây",
                 "Giảm hồi chiêu còn lại: 10% • Hồi nội tại: 5 giây",
                 "Giảm hồi chiêu còn lại: 15% • Hồi nội tại: 5 giây",
                 "Giảm hồi chiêu còn lại: 20% • Hồi nội tại: 5 giây",
                 "Giảm hồi chiêu còn lại: 25% • Hồi nội tại: 5 giây"}),
        Special(kSkillSmokeArrow, Guardian, "Mũi Tên Khói", "smoke_arrow", "bow", {30, 29, 28, 27, 25},
                "[Bị động LX2 - Cung Hộ Vệ] Khi bắn Cung thường (nếu đã nâng kỹ năng này), tự động nạp Mũi "
                "Tên Khói bung màn khói 5~10m trong 5~10s (hồi nội tại 30~25s).",
                {"[Bị động - Cung] Tự nạp Mũi Tên Khói • Khói 5m trong 5s • Hồi nội tại: 30s",
                 "[Bị động - Cung] Tự nạp Mũi Tên Khói • Khói 6m trong 6s • Hồi nội tại: 29s",
                 "[Bị động - Cung] Tự nạp Mũi Tên Khói • Khói 7m trong 7s • Hồi nội tại: 28s",
                 "[Bị động - Cung] Tự nạp Mũi Tên Khói • Khói 8m trong 8s • Hồi nội tại: 27s",
                 "[Bị động - Cung] Tự nạp Mũi Tên Khói • Khói 10m trong 10s • Hồi nội tại: 25s"}),
    };
}

} // namespace

// The function-local static is built on the first call, so code that runs during static
// initialization can use it too. Adding or removing entries through the reference can move the
// elements and invalidate pointers from earlier lookups.
std::vector<OfficialSkillDef>& AllOfficialSkills() {
    static std::vector<OfficialSkillDef> skills = BuildOfficialSkills();
    return skills;
}

std::vector<OfficialSkillDef>& AllSpecialSkills() {
    static std::vector<OfficialSkillDef> skills = BuildSpecialSkills();
    return skills;
}

// Assigns new contents to the same two vectors. References to the vectors stay valid, but pointers
// and references to single skills or their texts do not, so look skills up again afterwards.
void RestoreBuiltInSkills() {
    AllOfficialSkills() = BuildOfficialSkills();
    AllSpecialSkills() = BuildSpecialSkills();
}

// These lists also grant access: CanOccupationUseSkill accepts a special skill only if its id is
// here, and ResetOccupationSpecialSkills refunds just these ids. kSkillScout and
// kSkillBattleRefresh appear in all four rows, so one id can serve several classes. A new special
// skill needs a place here before a class can use it.
const PerClass<std::array<int, 4>> OccupationSpecialSkillRosters{{
    {kSkillHealingAegis, kSkillSmokeArrow, kSkillScout, kSkillBattleRefresh},
    {kSkillScout, kSkillDeepWound, kSkillCounterRecon, kSkillBattleRefresh},
    {kSkillDeepWound, kSkillCounterRecon, kSkillScout, kSkillBattleRefresh},
    {kSkillDeepWound, kSkillScout, kSkillCounterRecon, kSkillBattleRefresh},
}};

const std::string& OfficialSkillDef::GetEffectDescForLevel(int level) const {
    if (EffectsByLevel.empty()) return ShortDesc;
    // Level 1 reads entry 0. Levels outside the table take its nearest end: with five texts, level
    // 0 gives the first and level 9 the last.
    return EffectsByLevel[std::clamp(level - 1, 0, static_cast<int>(EffectsByLevel.size()) - 1)];
}

const OfficialSkillDef* FindSpecialSkillDef(int skillId) { return Find(AllSpecialSkills(), skillId); }

const OfficialSkillDef* FindSkillDef(int skillId) {
    const OfficialSkillDef* const official = Find(AllOfficialSkills(), skillId);
    // An official skill wins if both lists hold the same id. The built-in ids do not overlap:
    // official ones end at 42 and special ones start at 201.
    return official ? official : FindSpecialSkillDef(skillId);
}

// Accepts null so that the result of FindSkillDef can be passed straight in. A true result also
// proves that the pointer is not null, and SkillBook relies on this when it reads IsPassive right
// after the call.
bool CanOccupationUseSkill(Occupation occ, const OfficialSkillDef* skill) {
    if (!skill) return false;
    occ = ClampOccupation(occ);
    // An official skill must name the class exactly. A special one is not compared by owner, since
    // most of them carry None and would then match no class.
    if (!skill->IsSpecialSkill()) return skill->Occupation == occ;
    const auto& roster = OccupationSpecialSkillRosters[occ];
    return std::ranges::find(roster, skill->Id) != roster.end();
}

// Searches the official list only, so a special skill owned by the class, such as kSkillSmokeArrow
// for Guardian, is not included.
std::vector<const OfficialSkillDef*> GetSkillsForOccupation(Occupation occ) {
    std::vector<const OfficialSkillDef*> found;
    for (const OfficialSkillDef& skill : AllOfficialSkills()) {
        if (skill.Occupation == ClampOccupation(occ)) found.push_back(&skill);
    }
    return found;
}

std::vector<const OfficialSkillDef*> GetSpecialSkillsForOccupation(Occupation occ) {
    std::vector<const OfficialSkillDef*> found;
    for (const int id : OccupationSpecialSkillRosters[occ]) {
        // An id that the special list no longer holds is skipped, so the result can be shorter
        // than the roster but has no null entries. The roster's display order is kept.
        if (const OfficialSkillDef* skill = FindSpecialSkillDef(id)) found.push_back(skill);
    }
    return found;
}

int GetActiveSkillSlotCount(Occupation occ) {
    // The values equal the number of active skills per class in BuildOfficialSkills, in the order
    // listed there: 4, 2, 3 and 2. A class can thus equip all its active skills at once, and
    // adding one calls for a look at this table.
    constexpr PerClass<int> kSlots{4, 2, 3, 2};
    return kSlots[occ];
}

} // namespace lumivex
