/*
 * Turns gold, books and stamina into boss levels and points, and the points of the selected boss
 * into battle bonuses. A fixed table gives the prices and texts; the player's state holds levels,
 * books, attack points and defence points under the same boss index. Methods that spend something
 * test their conditions first, change the shared state next and raise the change event last, so
 * listeners see the finished result. Books come from purchases, sweeps and expedition drops, and
 * upgrades use them up.
 */
#include "progression/growth/boss_mastery.h"

#include "progression/growth/skill_ids.h"
#include "progression/wallet.h"

#include <algorithm>
#include <numeric>

namespace lumivex {
namespace {

// Each upgrade adds this to attack and again to defence, so five levels give 2500 + 2500 = 5000,
// the cap on a boss's points. The upgrade message spells out 500, so change the two together.
constexpr int kPointsPerLevel = 500;
// A full 100 stamina would pay for five sweeps, but the daily limit of two is reached first.
constexpr int kRefillGold = 2000, kSweepStamina = 20;

// Keeps array access in bounds: -1 becomes 0 and 7 becomes 3. Code that must tell "no boss" from
// the first boss has to test the raw index before this call.
int Boss(int bossIdx) { return std::clamp(bossIdx, 0, kBosses - 1); }

/// Points as percent, with one decimal.
float Percent(int points) {
    // 100 points are one percent. Scaling to tenths before rounding keeps one decimal: 1234 points
    // become 123.4, then 123, then 12.3 percent.
    return static_cast<float>(eng::roundEven(static_cast<float>(points) * 0.01f * 10)) * 0.1f;
}

} // namespace

// Entries are looked up by position, and their BossIdx then selects the player's level, books and
// points, so BossIdx must equal the position. Book drops don't read MapCode; RecordBossBookDrop
// has a map list of its own.
const std::array<BossSkillDef, kBosses> AllBossSkills{{
    {.SkillId = 35,
     .BossIdx = 0,
     .MapCode = "LEVEL10001",
     .DungeonTitle = "Đại Chiến BOSS",
     .PreviewMapTexturePath = "ui/mapsandbg/previewmaps/skinc_smallmap_level10001.tga",
     .BooksPerUpgrade = 6,
     .GoldBase = 4000,
     .Name = "Mình Đồng Da Sắt",
     .IconPath = "ui/skinf/lobby/defenseup.tga",
     .DisabledIconPath = "ui/skinf/lobby/defenseup_disabled.tga",
     .BookRes = "book_boss_01",
     .BookName = "Nhật Ký: Đồn Gác Lam Ma",
     .BookIconPath = "ui/skinf/lobby/book_boss_01.tga",
     .ShopBookPrice = 3200,
     .ShortDesc = "Bị động: Khi HP < 30% tự kích hoạt thuẫn kim hoàng giảm 20%~40% sát thương nhận vào và "
                  "hóa giải trạng thái Trọng Thương cho đến khi HP >= 30%.",
     .PrimaryPcVfxPath = "vfx/vfx_aureole_defense.vfx.cache",
     .SecondaryPcVfxPath = ""},
    {.SkillId = kSkillFireAura,
     .BossIdx = 1,
     .MapCode = "LEVEL10002",
     .DungeonTitle = "Luyện Ngục Cốc",
     .PreviewMapTexturePath = "ui/mapsandbg/previewmaps/skinc_smallmap_level10002.tga",
     .BooksPerUpgrade = 10,
     .GoldBase = 5000,
     .Name = "Hỏa Thiêu Tứ Phương",
     .IconPath = "ui/skinf/lobby/fire.tga",
     .DisabledIconPath = "ui/skinf/lobby/fire_disabled.tga",
     .BookRes = "book_boss_02",
     .BookName = "Nhật Ký: Luyện Ngục Cốc",
     .BookIconPath = "ui/skinf/lobby/book_boss_02.tga",
     .ShopBookPrice = 3600,
     .ShortDesc = "Bị động: Khi HP < 30% tăng 20%~36% sát thương vũ khí và tỏa vòng lửa thiêu đốt kẻ địch "
                  "trong bán kính 4m (5% HP tối đa/giây trong 8s).",
     .PrimaryPcVfxPath = "vfx/vfx_aureole_fire.vfx.cache",
     .SecondaryPcVfxPath = "vfx/vfx_b2_fire1.vfx.cache"},
    {.SkillId = kSkillRegenerationField,
     .BossIdx = 2,
     .MapCode = "LEVEL10003",
     .DungeonTitle = "Trung Tâm Năng Lượng",
     .PreviewMapTexturePath = "ui/mapsandbg/previewmaps/skinc_smallmap_level10003.tga",
     .BooksPerUpgrade = 10,
     .GoldBase = 6000,
     .Name = "Tốc Độ Ánh Sáng",
     .IconPath = "ui/skinf/lobby/bolt.tga",
     .DisabledIconPath = "ui/skinf/lobby/bolt_disabled.tga",
     .BookRes = "book_boss_03",
     .BookName = "Chiến Báo: Nô Dịch Cự Ngạc",
     .BookIconPath = "ui/skinf/lobby/book_boss_03.tga",
     .ShopBookPrice = 4000,
     .ShortDesc = "Bị động: Khi HP < 30% tăng tốc chạy +6%, hiệu quả hồi máu +15%, đồng thời lan hào quang "
                  "điện từ tăng tốc và hồi phục cho đồng đội trong 3m.",
     .PrimaryPcVfxPath = "vfx/vfx_boss_jingtong_ele.vfx.cache",
     .SecondaryPcVfxPath = "vfx/vfx_boss_jingtong_ele_by.vfx.cache"},
    {.SkillId = kSkillBarrier,
     .BossIdx = 3,
     .MapCode = "LEVEL10009",
     .DungeonTitle = "Giếng Tử Thần",
     .PreviewMapTexturePath = "ui/mapsandbg/previewmaps/skinc_smallmap_level10009.tga",
     .BooksPerUpgrade = 10,
     .GoldBase = 7000,
     .Name = "Lá Chắn Năng Lượng",
     .IconPath = "ui/skinf/lobby/energybarrier.tga",
     .DisabledIconPath = "ui/skinf/lobby/energybarrier_disabled.tga",
     .BookRes = "book_boss_04",
     .BookName = "Chiến Báo: Giếng Tử Thần",
     .BookIconPath = "ui/skinf/lobby/book_boss_04.tga",
     .ShopBookPrice = 4500,
     .ShortDesc = "Bị động: Khi HP < 30% tạo lá chắn năng lượng hấp thụ 400~800 sát thương; khi lá chắn vỡ "
                  "sẽ phát nổ gây 400~800 sát thương diện rộng 4m.",
     .PrimaryPcVfxPath = "vfx/vfx_boss4_shield_rongyan.vfx.cache",
     .SecondaryPcVfxPath = "vfx/vfx_boss_crack_energy.vfx.cache"},
}};

// The level is ignored, so a boss asks for the same number of books at each level: 6 for the
// first, 10 for the others. The lower bound keeps the need at one book even if a table entry is 0.
int GetBossBooksNeededForDungeon(int bossIdx, int) {
    return std::max(1, AllBossSkills[Boss(bossIdx)].BooksPerUpgrade);
}
// Answers for the first boss, thus 6 whatever the level.
int GetBossBooksNeededForNextLevel(int level) { return GetBossBooksNeededForDungeon(0, level); }
// The price starts at two times GoldBase and grows by one GoldBase per level. For the first boss
// that is 4000 * 2 = 8000 at level 0 and 4000 * 6 = 24000 at level 4, the last level that can be
// upgraded.
int GetBossUpgradeGoldCostForDungeon(int bossIdx, int level) {
    return AllBossSkills[Boss(bossIdx)].GoldBase * (std::clamp(level, 0, 4) + 2);
}
// Answers for the third boss, whose base is 6000: 12000 at level 0, 36000 at level 4.
int GetBossUpgradeGoldCost(int level) { return GetBossUpgradeGoldCostForDungeon(2, level); }

// Levels are clamped one by one, so a stored value out of range can't distort the sum.
int BossMastery::TotalBossMasteryLevels() const {
    return std::accumulate(
        _player.BossSkillLevels.begin(), _player.BossSkillLevels.end(), 0,
        [](int sum, int level) { return sum + std::clamp(level, 0, kMaxBossMasteryLevel); });
}
// Four bosses at level 5 give 20 * 120 = 2400.
int BossMastery::TotalBossMasteryVentureForce() const { return TotalBossMasteryLevels() * 120; }

int BossMastery::GetBossMasteryTotalExp(int bossIdx) const {
    const int boss = Boss(bossIdx);
    // Added in 64 bits so that two large stored values can't overflow before the clamp.
    const std::int64_t sum =
        std::int64_t{_player.BossMasteryAttackPoints[boss]} + _player.BossMasteryDefendPoints[boss];
    return static_cast<int>(std::clamp<std::int64_t>(sum, 0, kMaxBossMasteryPoints));
}
float BossMastery::GetBossMasteryAttackBonusPercent(int bossIdx) const {
    return Percent(_player.BossMasteryAttackPoints[Boss(bossIdx)]);
}
float BossMastery::GetBossMasteryDefendBonusPercent(int bossIdx) const {
    return Percent(_player.BossMasteryDefendPoints[Boss(bossIdx)]);
}

// An index outside the bosses means no bonus. It is tested here because the percent method would
// clamp -1 to the first boss and grant that boss's bonus. 2500 attack points are 25 percent,
// returned as 0.25.
float BossMastery::WeaponDamageBonus() const {
    const int boss = _player.EquippedBossSkillIndex;
    return boss >= 0 && boss < kBosses ? GetBossMasteryAttackBonusPercent(boss) * 0.01f : 0;
}
// Same rule as for weapon damage, but fed by the defence points, so a conversion shifts strength
// from one bonus to the other.
float BossMastery::CardAttributeBonus() const {
    const int boss = _player.EquippedBossSkillIndex;
    return boss >= 0 && boss < kBosses ? GetBossMasteryDefendBonusPercent(boss) * 0.01f : 0;
}

Outcome BossMastery::TryBuyBossBook(int bookIndex, int quantity) {
    constexpr int kCommonBook = 4;
    // A quantity of 0 still buys one book, and 80 buys 50; price and message use the clamped
    // number.
    quantity = std::clamp(quantity, 1, 50);
    const BossSkillDef& boss = AllBossSkills[Boss(bookIndex)];
    // Index 4 was clamped to 3 for the table lookup, so the raw index has to decide whether the
    // common book is meant.
    const bool common = bookIndex == kCommonBook;
    const std::int64_t total = std::int64_t{quantity} * (common ? CommonBossBookPrice : boss.ShopBookPrice);
    if (!TrySpend(_player.LocalGold, total)) return Refused(eng::format("Không đủ {0:N0} Vàng!", total));
    Earn(common ? _player.CommonBossBookCount : _player.BossSkillBookCounts[boss.BossIdx], quantity);
    _changes.NotifyChanged();
    return Done(eng::format("Đã mua {0}x {1}!", quantity, common ? "Hành Trình Viễn Chinh" : boss.BookName));
}

Outcome BossMastery::TryBuyBossBookSet(int bossIdx) {
    constexpr int kSetGold = 5000, kMinBooks = 2;
    const BossSkillDef& boss = AllBossSkills[Boss(bossIdx)];
    if (!TrySpend(_player.LocalGold, kSetGold))
        return Refused(eng::format("Cần {0:N0} Vàng để mua bộ Sách Viễn Chinh & Chiến Báo Boss!", kSetGold));
    // Both counts cover one upgrade: 6 + 6 books for the first boss, 10 + 10 for the others, at
    // the same price. The minimum of two takes effect only if a table entry falls below it.
    const int books = std::max(
        GetBossBooksNeededForDungeon(boss.BossIdx, _player.BossSkillLevels[boss.BossIdx]), kMinBooks);
    Earn(_player.CommonBossBookCount, books);
    Earn(_player.BossSkillBookCounts[boss.BossIdx], books);
    _changes.NotifyChanged();
    return Done(eng::format("Đã mua +{0} Hành Trình Viễn Chinh & +{1} {2}!", books, books, boss.BookName));
}

Outcome BossMastery::TryUpgradeBossSkill(int bossIdx) {
    const BossSkillDef& boss = AllBossSkills[Boss(bossIdx)];
    // A reference into the player's state: raising it below changes the stored level, so both
    // costs must be worked out before that.
    int& level = _player.BossSkillLevels[boss.BossIdx];
    if (level >= kMaxBossMasteryLevel)
        return Refused(eng::format("{0} đã đạt Tinh Thông tối đa Lv.{1} (5000/5000)!", boss.DungeonTitle,
                                   kMaxBossMasteryLevel));
    const int books = GetBossBooksNeededForDungeon(boss.BossIdx, level);
    const int gold = GetBossUpgradeGoldCostForDungeon(boss.BossIdx, level);
    int& own = _player.BossSkillBookCounts[boss.BossIdx];
    if (_player.CommonBossBookCount < books || own < books)
        return Refused(
            eng::format("Cần {0}x Hành Trình Viễn Chinh + {1}x {2}!", books, books, boss.BookName));
    // Gold is the last condition because a successful TrySpend already takes it; a refusal for
    // missing books must leave the gold untouched.
    if (!TrySpend(_player.LocalGold, gold))
        return Refused(eng::format("Cần {0:N0} Vàng để nâng Tinh Thông!", gold));

    _player.CommonBossBookCount -= books;
    own -= books;
    ++level;
    // Both sides grow, whatever was converted earlier: 3000 attack and 0 defence become 3500 and
    // 500.
    for (auto* points : {&_player.BossMasteryAttackPoints, &_player.BossMasteryDefendPoints})
        (*points)[boss.BossIdx] =
            std::clamp((*points)[boss.BossIdx] + kPointsPerLevel, 0, kMaxBossMasteryPoints);
    // A new hero has the first boss selected, whose skill he may not have learnt.
    int& selected = _player.EquippedBossSkillIndex;
    // Runs after the level was raised, so a first upgrade of the selected boss keeps the
    // selection. If boss 0 is selected at level 0 and boss 2 is upgraded, boss 2 becomes the
    // selected one.
    if (selected < 0 || _player.BossSkillLevels[Boss(selected)] < 1) selected = boss.BossIdx;
    // The copy keeps the message to the level this upgrade reached, even if a listener changes the
    // state.
    const int reached = level;
    _changes.NotifyChanged();
    if (reached < kMaxBossMasteryLevel)
        return Done(
            eng::format("Nâng Tinh Thông {0} lên Lv.{1} (+500 Công, +500 Thủ)!", boss.DungeonTitle, reached));
    return Done(eng::format("Tinh Thông {0} đạt Lv.5 MAX! Đã mở khóa kỹ năng Boss [{1}]!", boss.DungeonTitle,
                            boss.Name));
}

// Points only change sides: 1500 attack and 1500 defence become 3000 and 0. With nothing on the
// giving side it refuses and raises no event.
Outcome BossMastery::TryConvertBossMasteryPolarity(int bossIdx, bool toAttack) {
    const int boss = Boss(bossIdx);
    int& from = (toAttack ? _player.BossMasteryDefendPoints : _player.BossMasteryAttackPoints)[boss];
    int& to = (toAttack ? _player.BossMasteryAttackPoints : _player.BossMasteryDefendPoints)[boss];
    if (from <= 0)
        return Refused(toAttack ? "Điểm Thủ hiện bằng 0, không thể chuyển sang Tấn Công!"
                                : "Điểm Công hiện bằng 0, không thể chuyển sang Phòng Thủ!");
    const int moved = std::exchange(from, 0);
    // The giving side is already zero here, so whatever exceeds 5000 on the receiving side is
    // dropped.
    to = static_cast<int>(std::clamp<std::int64_t>(std::int64_t{to} + moved, 0, kMaxBossMasteryPoints));
    const int now = to;
    _changes.NotifyChanged();
    if (toAttack)
        return Done(eng::format(
            "Đã chuyển toàn bộ +{0} điểm sang Tấn Công (Công: {1} điểm • +{2:0.#}% sát thương súng)!", moved,
            now, GetBossMasteryAttackBonusPercent(boss)));
    return Done(
        eng::format("Đã chuyển toàn bộ +{0} điểm sang Phòng Thủ (Thủ: {1} điểm • +{2:0.#}% thuộc tính thẻ)!",
                    moved, now, GetBossMasteryDefendBonusPercent(boss)));
}

// One level is enough to put a skill in use. The index is clamped, so -1 selects the first boss
// and can't clear the selection.
bool BossMastery::TryEquipBossSkill(int bossIdx) {
    const int boss = Boss(bossIdx);
    if (_player.BossSkillLevels[boss] < 1) return false;
    _player.EquippedBossSkillIndex = boss;
    _changes.NotifyChanged();
    return true;
}

Outcome BossMastery::TryRefillExpeditionStamina() {
    // The price doesn't depend on what is missing: filling up from 80 costs the same 2000 gold as
    // from 0. Testing for full stamina first keeps gold from being spent for nothing.
    if (_player.ExpeditionStamina >= MaxExpeditionStamina) return Refused("Thể lực hôm nay đã đầy 100/100!");
    if (!TrySpend(_player.LocalGold, kRefillGold))
        return Refused(eng::format("Cần {0:N0} Vàng để bổ sung đầy 100 Thể lực Viễn Chinh!", kRefillGold));
    _player.ExpeditionStamina = MaxExpeditionStamina;
    _changes.NotifyChanged();
    return Done(eng::format("Đã bổ sung đầy Thể lực Viễn Chinh ({0}/{1}) (-{2:N0} Vàng)!",
                            MaxExpeditionStamina, MaxExpeditionStamina, kRefillGold));
}

Outcome BossMastery::TrySweepExpeditionStage(std::string_view mapCode, std::string_view stageTitle,
                                             bool elite) {
    // Both limits are tested before anything changes, so a refused sweep costs neither a turn nor
    // stamina.
    if (_player.ExpeditionDailySweepsUsed >= MaxExpeditionDailySweeps)
        return Refused(eng::format("Đã hết lượt Càn quét hôm nay ({0}/{1})!",
                                   _player.ExpeditionDailySweepsUsed, MaxExpeditionDailySweeps));
    if (_player.ExpeditionStamina < kSweepStamina)
        return Refused(eng::format("Không đủ Thể lực ({0}/{1}) — bấm [+] để hồi Thể lực!",
                                   _player.ExpeditionStamina, kSweepStamina));
    const int gold = elite ? 6500 : 3500, books = elite ? 2 : 1;
    ++_player.ExpeditionDailySweepsUsed;
    _player.ExpeditionStamina -= kSweepStamina;
    Earn(_player.LocalGold, gold);
    Earn(_player.PlayerExp, elite ? 480 : 260);
    Earn(_player.CommonBossBookCount, books);
    // Adds two books of the boss and two common ones on top of those above, then raises the event.
    // It has to stay last, since this method raises none itself.
    RecordBossBookDrop(mapCode, true);
    return Done(
        eng::format("Càn quét [{0}] ({1}) thành công: +{2:N0} Vàng, +{3} Sách Viễn Chinh & Nhật ký Boss!",
                    stageTitle, elite ? "Tinh Anh" : "Thường", gold, books));
}

std::string BossMastery::RecordBossBookDrop(std::string_view mapCode, bool bossKilledOrWon) {
    static constexpr std::pair<std::string_view, int> kBossOfMap[] = {
        {"LEVEL10002", 1}, {"LEVEL10004", 1}, {"LEVEL10003", 2}, {"LEVEL10005", 2},
        {"LEVEL10006", 2}, {"LEVEL10009", 3}, {"LEVEL10007", 3}, {"LEVEL10008", 3},
    };
    const std::string code = eng::upper(eng::trim(mapCode));
    const auto known = std::ranges::find(kBossOfMap, code, &std::pair<std::string_view, int>::first);
    // A code that isn't listed, LEVEL10001 included, belongs to the first boss. Spaces and case
    // don't matter: " level10009 " still finds boss 3.
    const int boss = known == std::end(kBossOfMap) ? 0 : known->second;
    // A lost expedition still gives one book of each kind.
    const int books = bossKilledOrWon ? 2 : 1;
    Earn(_player.BossSkillBookCounts[boss], books);
    Earn(_player.CommonBossBookCount, books);
    _changes.NotifyChanged();
    return eng::format("Rơi Sách Boss: +{0} {1}, +{2} Sách Viễn Chinh", books, AllBossSkills[boss].BookName,
                       books);
}

} // namespace lumivex
