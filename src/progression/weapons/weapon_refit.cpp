/*
 * Raises weapons' refit levels with experience and converts that experience when a grade changes.
 * The total experience is the leading value: the level is derived from it through the step table
 * of the weapon's grade. Because a level may have been set without matching experience, the two
 * are synced before experience is added, moved or converted. The three player actions check their
 * conditions, take the cost, change the weapons and then end in Finish, which reports the step.
 */
#include "progression/weapons/weapon_refit.h"

#include "progression/growth/mission_log.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>
#include <numeric>

namespace lumivex {
namespace {

RefitSteps UniformSteps(int step) {
    RefitSteps steps;
    steps.fill(step);
    return steps;
}
// Full refit takes 20 steps: 6000, 25000, 120000 and 240000 experience for the four tables. They
// are filled at program start, so the initializer of a global in another source file must not rely
// on them.
const RefitSteps StepExpG2 = UniformSteps(300), StepExpG3 = UniformSteps(1250),
                 StepExpG4 = UniformSteps(6000), StepExpG5 = UniformSteps(12000);

// Four levels at grade 3 make 4 * 1250 = 5000. The clamp keeps the range within the table.
int SumOfSteps(int grade, int levels) {
    const RefitSteps& steps = ResolveRefitLevelTable(grade);
    return std::accumulate(steps.begin(), steps.begin() + std::clamp(levels, 0, MaxRefitLevel), 0);
}

int AtLeastOne(float exp) { return std::max(1, eng::roundEven(exp)); }

/// Experience beyond the last level is lost.
void Gain(OwnedWeaponInstance& weapon, int exp) {
    // Added in 64 bits and then capped at the full table: at grade 3, 24500 + 1000 ends at 25000
    // and level 20.
    const std::int64_t total = std::int64_t{weapon.RefitExp} + exp;
    weapon.RefitExp =
        static_cast<int>(std::min<std::int64_t>(SumOfSteps(weapon.Grade, MaxRefitLevel), total));
    weapon.RefitLevel = ResolveRefitLevelFromTotalExp(weapon.Grade, weapon.RefitExp);
}

} // namespace

// Grades up to 2 share the first table and grades from 5 upwards the last, so no grade is out of
// range.
const RefitSteps& ResolveRefitLevelTable(int grade) {
    return grade <= 2 ? StepExpG2 : grade == 3 ? StepExpG3 : grade == 4 ? StepExpG4 : StepExpG5;
}

// Takes one step after another off the total until the rest is too small. At grade 3, 3000 is
// level 2 with 500 of 1250 towards the next; exactly 1250 is level 1 with nothing towards it. A
// negative total counts as 0.
RefitBar ResolveRefitBarProgress(int grade, int totalExp) {
    const RefitSteps& steps = ResolveRefitLevelTable(grade);
    RefitBar bar{0, std::max(0, totalExp), steps[0]};
    for (const int step : steps) {
        bar.StepExp = step;
        if (bar.ExpIntoLevel < step) return bar;
        bar.ExpIntoLevel -= step;
        ++bar.Level;
    }
    // Reached only when all steps are used up; any surplus is dropped and the bar shows full.
    bar.ExpIntoLevel = bar.StepExp;
    return bar;
}

int ResolveRefitLevelFromTotalExp(int grade, int totalExp) {
    return ResolveRefitBarProgress(grade, totalExp).Level;
}

// Only ever raises the experience: grade 4 at level 2 with none gets 12000. Without this, Gain
// would derive the level from the too small total and a weapon could lose levels by being fed.
void EnsureWeaponExpSyncedWithLevel(OwnedWeaponInstance* weapon) {
    if (weapon && weapon->RefitLevel >= 1)
        weapon->RefitExp = std::max(weapon->RefitExp, SumOfSteps(weapon->Grade, weapon->RefitLevel));
}

void Regrade(OwnedWeaponInstance& weapon, int grade) {
    if (grade == weapon.Grade) return;
    // Must happen while the old grade is still set, since it fills in experience by that grade's
    // steps.
    EnsureWeaponExpSyncedWithLevel(&weapon);
    const RefitBar before = ResolveRefitBarProgress(weapon.Grade, weapon.RefitExp);
    weapon.Grade = grade;
    if (weapon.RefitExp <= 0) return;
    // At the top level there is no next step, so the last one is used to keep the index valid, and
    // the part is 0.
    const int step = ResolveRefitLevelTable(grade)[std::min(before.Level, MaxRefitLevel - 1)];
    const float part = before.Level < MaxRefitLevel
                           ? static_cast<float>(before.ExpIntoLevel) / static_cast<float>(before.StepExp)
                           : 0;
    // Keeps the level and the share of the step already filled: 3000 at grade 3 is level 2 and 0.4
    // of a step, which becomes 12000 + 2400 = 14400 at grade 4. Capping at one below the step
    // stops rounding from granting a level: 1249 of 1250 would round to 300 of 300 at grade 2, and
    // becomes 299.
    weapon.RefitExp =
        SumOfSteps(grade, before.Level) + std::min(step - 1, eng::roundEven(part * static_cast<float>(step)));
}

void FollowCatalogGrade(OwnedWeaponInstance& weapon, int catalogGrade) {
    // The weapon is compared with the catalog grade last recorded, not the new one. If the catalog
    // drops from 4 to 3, a plain grade 4 weapon follows it down instead of being taken for a won
    // one.
    const int known = weapon.CatalogGrade > 0 ? weapon.CatalogGrade : catalogGrade;
    if (weapon.WonGrade == 0 && weapon.Grade > known) weapon.WonGrade = weapon.Grade;
    Regrade(weapon, std::max(weapon.WonGrade, catalogGrade));
    // Stored last, because the comparison above needs the previous value.
    weapon.CatalogGrade = catalogGrade;
}

int ResolveRefitBaseMaterialExp(int grade) {
    return grade <= 2 ? 450 : grade == 3 ? 1000 : grade == 4 ? 3600 : 7500;
}

// Although a preview, it may raise the stored experience of both weapons, as it syncs them first.
int PreviewStagedRefitExp(OwnedWeaponInstance* target, OwnedWeaponInstance* material, bool useLuck,
                          bool useTranslation) {
    if (!target || !material || target->InstanceId == material->InstanceId) return 0;
    EnsureWeaponExpSyncedWithLevel(target);
    EnsureWeaponExpSyncedWithLevel(material);
    const bool sameKind =
        (target->Sid > 0 && target->Sid == material->Sid) ||
        (!target->Resource.empty() && eng::equalCaseless(target->Resource, material->Resource));
    // Luck and the same-kind bonus multiply only the base value; the material's own experience is
    // added afterwards, one to one. A grade 3 material of the same kind with luck gives 1000 * 2 *
    // 1.5 = 3000, and 8000 if it also carries over 5000.
    float exp = static_cast<float>(ResolveRefitBaseMaterialExp(material->Grade));
    if (useLuck) exp *= 2;
    if (sameKind) exp *= 1.5f;
    if (useTranslation && material->RefitExp >= 1) exp += static_cast<float>(material->RefitExp);
    return AtLeastOne(exp);
}

int PreviewRefitSupportExp(OwnedWeaponInstance* target, OwnedWeaponInstance* material, bool useLuck,
                           bool useTranslation) {
    if (!target) return 0;
    if (material && material->InstanceId != target->InstanceId)
        return PreviewStagedRefitExp(target, material, useLuck, useTranslation);
    // Without a material, a step gives a quarter of the first level's experience. At grade 3 that
    // is 312.5, rounded to the even 312, or 469 with luck, which here adds only half.
    const float exp = static_cast<float>(ResolveRefitLevelTable(target->Grade)[0]) * 0.25f;
    return AtLeastOne(useLuck ? exp * 1.5f : exp);
}

// The shared end of the three player actions. Each call counts as one step for the mission,
// however many levels were gained. The batch lives until the method returns, so the mission
// progress and the notification both fall inside it.
void WeaponRefit::Finish() {
    const PlayerChanges::SaveBatch batch(_changes);
    _player.PreviewRefitLevelOverride = -1;
    _missions.RecordMissionProgress("enh_1", 1);
    _changes.NotifyChanged();
}

RefitOutcome WeaponRefit::TryRefitWeapon(std::string_view targetInstanceId,
                                         std::string_view materialInstanceId, bool useLuck,
                                         bool useTranslation) {
    const WeaponRef target = _arsenal.FindWeaponInstance(targetInstanceId);
    if (!target) return {Refused("Hãy chọn Vũ Khí cần cường hóa!")};
    EnsureWeaponExpSyncedWithLevel(target.get());
    const WeaponRef material = _arsenal.FindWeaponInstance(materialInstanceId);
    // Tests the level as well as the experience, since the material isn't synced yet and its level
    // may have been set directly.
    const bool fedExp = material && (material->RefitExp > 0 || material->RefitLevel > 0);
    if (material) {
        EnsureWeaponExpSyncedWithLevel(material.get());
        if (material == target) return {Refused("Nguyên liệu không thể trùng với Vũ Khí chính!")};
        if (_arsenal.IsWeaponEquippedAnywhere(material->InstanceId))
            return {Refused("Không thể dùng vũ khí đang trang bị làm nguyên liệu!")};
        // Stops a step that would consume the material and lose the experience stored in it.
        if (fedExp && !useTranslation)
            return {
                Refused("Vũ khí nguyên liệu đã có kinh nghiệm cường hóa — hãy dùng Dầu Ăn để chuyển hết 100% "
                        "kinh nghiệm!")};
        // The grade limit holds only for material without experience; a refitted weapon of higher
        // grade may be fed if translation is used.
        if (!fedExp && material->Grade > target->Grade)
            return {Refused("Phẩm chất vũ khí nguyên liệu không được vượt quá vũ khí chính!")};
    }
    // At the top level any experience would be cut off, so nothing is charged for it.
    if (target->RefitLevel >= MaxRefitLevel) return {Refused("Vũ khí đã đạt cấp cường hóa tối đa (+20)!")};
    if (_player.LocalGold < RefitGpCost)
        return {Refused(eng::format("Không đủ {0:N0} G để cường hóa!", RefitGpCost))};
    if (_player.SteelCount < RefitNeedSteel || _player.CompositeCount < RefitNeedComposite)
        return {
            Refused(eng::format("Cần {0} Thép Xịn và {1} Chất Dẻo!", RefitNeedSteel, RefitNeedComposite))};
    if (useLuck && _player.LuckGearCount < RefitNeedLuck)
        return {Refused(eng::format("Không đủ {0} Ổn Áp!", RefitNeedLuck))};
    if (useTranslation && _player.TranslationGearCount < RefitNeedTranslation)
        return {Refused(eng::format("Không đủ {0} Dầu Ăn!", RefitNeedTranslation))};

    // Worked out before the material is removed, as it depends on its grade and experience. From
    // here on nothing may refuse: the plain subtractions rely on the checks above.
    const int gained = PreviewRefitSupportExp(target.get(), material.get(), useLuck, useTranslation);
    _player.LocalGold -= RefitGpCost;
    _player.SteelCount -= RefitNeedSteel;
    _player.CompositeCount -= RefitNeedComposite;
    if (useLuck) _player.LuckGearCount -= RefitNeedLuck;
    if (useTranslation) _player.TranslationGearCount -= RefitNeedTranslation;
    _arsenal.RemoveWeapon(material.get());
    const int before = target->RefitLevel;
    Gain(*target, gained);
    const int level = target->RefitLevel;
    Finish();

    std::string message;
    // Carried-over experience decides the message first, even if the level rose as well. The
    // percentage in the next one covers refit levels only: level 10 shows 15 %.
    if (fedExp)
        message = eng::format("Dầu Ăn: Đã chuyển hết 100% kinh nghiệm sang {0} (+{1:N0} EXP • Lên +{2})!",
                              target->DisplayName, gained, level);
    else if (level > before)
        message = eng::format("Lên cấp +{0}! (+{1} EXP • DMG +{2:0.#}%)", level, gained,
                              100 * kDamagePerRefitLevel * static_cast<float>(level));
    else
        message = eng::format("Lên EXP ++ (+{0} EXP tích lũy • Hiện +{1})", gained, level);
    return {Done(std::move(message)), gained, level};
}

RefitOutcome WeaponRefit::TryTransferWeaponExpOnlyWithCookingOil(std::string_view sourceInstanceId,
                                                                 std::string_view targetInstanceId) {
    const WeaponRef target = _arsenal.FindWeaponInstance(targetInstanceId);
    if (!target) return {Refused("Hãy chọn Vũ Khí nhận kinh nghiệm cường hóa!")};
    const WeaponRef source = _arsenal.FindWeaponInstance(sourceInstanceId);
    if (!source || source == target)
        return {Refused("Hãy chọn súng khác có sẵn cấp cường hóa để chuyển EXP sang!")};
    EnsureWeaponExpSyncedWithLevel(target.get());
    EnsureWeaponExpSyncedWithLevel(source.get());
    // Tested after the sync, so a source whose level was set directly still has experience to
    // give.
    if (source->RefitExp < 1)
        return {Refused(source->DisplayName + " chưa có kinh nghiệm cường hóa để chuyển!")};
    if (target->RefitLevel >= MaxRefitLevel)
        return {Refused(target->DisplayName + " đã đạt cấp cường hóa tối đa (+20)!")};
    // The last check, because it takes the payment at once.
    if (!TrySpend(_player.TranslationGearCount, RefitNeedTranslation))
        return {Refused(
            eng::format("Không đủ {0} Dầu Ăn để chuyển kinh nghiệm cường hóa!", RefitNeedTranslation))};

    // Experience and level must be cleared together: with a level left over, the next sync would
    // restore experience that has already been moved.
    const int moved = std::exchange(source->RefitExp, 0);
    source->RefitLevel = 0;
    // Points are moved, not levels: 5000 is level 4 at grade 3, but falls short of the first 6000
    // step at grade 4. What exceeds the target's maximum is lost, though the result reports the
    // full amount moved.
    Gain(*target, moved);
    const int level = target->RefitLevel;
    Finish();
    return {Done(eng::format("Đã dùng Dầu Ăn chuyển 100% ({0:N0} EXP) từ {1} sang {2} (+{3})!", moved,
                             source->DisplayName, target->DisplayName, level)),
            moved, level};
}

Outcome WeaponRefit::TryQuickRefitToMilestone(std::string_view targetInstanceId, int targetLevel) {
    const WeaponRef target = _arsenal.FindWeaponInstance(targetInstanceId);
    if (!target) return Refused("Chưa chọn vũ khí!");
    // Targets outside 1 to 20 are pulled to the nearest end instead of being refused.
    const int wanted = std::clamp(targetLevel, 1, MaxRefitLevel);
    if (target->RefitLevel >= wanted)
        return Refused(eng::format("Vũ khí đã đạt +{0} rồi!", target->RefitLevel));
    // Charged per level missing: from +3 to +10 it is 7 levels, hence 31500 gold, 14 steel and 14
    // composite. Progress within the current level earns no discount.
    const int levels = wanted - target->RefitLevel;
    const int gold = 4500 * levels, steel = 2 * levels, composite = 2 * levels;
    // All three currencies are checked before the first is taken, so a refusal leaves them
    // untouched.
    if (_player.LocalGold < gold || _player.SteelCount < steel || _player.CompositeCount < composite)
        return Refused(eng::format("Cần {0:N0} Vàng, {1} Thép Xịn & {2} Chất Dẻo để tăng nhanh tới +{3}!",
                                   gold, steel, composite, wanted));
    _player.LocalGold -= gold;
    _player.SteelCount -= steel;
    _player.CompositeCount -= composite;
    // Sets the total to just what the level needs, and never lowers a higher one. This also covers
    // a level set without experience, so no sync is needed before it.
    target->RefitExp = std::max(target->RefitExp, SumOfSteps(target->Grade, wanted));
    target->RefitLevel = ResolveRefitLevelFromTotalExp(target->Grade, target->RefitExp);
    const int level = target->RefitLevel;
    Finish();
    return Done(
        eng::format("Đã cường hóa bứt phá {0} lên +{1} (Hiệu ứng 3D đã mở)!", target->DisplayName, level));
}

} // namespace lumivex
