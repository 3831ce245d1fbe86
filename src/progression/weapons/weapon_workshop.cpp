/*
 * Runs three workshop transactions on the player's state: buying material packs for gold, fusing
 * an attribute onto a weapon, and breaking a weapon down into steel and composite. Each one tests
 * its conditions first and returns a refusal before anything is spent or removed, then changes the
 * counters and calls `NotifyChanged`. A fusion raises the weapon's mastery, rolls a value within
 * the attribute's range in `RollValue`, and writes the result to the weapon. The attribute table
 * and `kDecimals` are both indexed by attribute number, so their order has to match.
 */
#include "progression/weapons/weapon_workshop.h"

#include "engine/random.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <cmath>

namespace lumivex {
namespace {

// The row of `AllWeaponFusionAttrs` that counts whole rounds. Its guaranteed gain in `RollValue`
// is therefore 1 instead of 0.08.
constexpr int kExtraRounds = 2;
/// The step to which each attribute's values are rounded.
constexpr int kDecimals[kFusionAttributes] = {2, 2, 0, 1, 1, 1, 2, 1, 1};

/// A pack of material for gold.
struct Pack {
    std::string_view Key;
    int Price;
    // A pointer to the counter that the pack fills, so that one purchase path serves all packs.
    int PlayerState::*Holding;
    int Units;
    std::string_view Bought, TooExpensive;
};
// The `Bought` texts spell out units and price, so they must change together with `Units` and
// `Price`. The `TooExpensive` texts get the price at run time.
constexpr Pack kPacks[] = {
    {"luck", 4000, &PlayerState::LuckGearCount, 10, "Đã mua +10 Ổn Áp (-4,000 G)!",
     "Không đủ {0:N0} G để mua Ổn Áp!"},
    {"translation", 4000, &PlayerState::TranslationGearCount, 5, "Đã mua +5 Dầu Ăn (-4,000 G)!",
     "Không đủ {0:N0} G để mua Dầu Ăn!"},
    {"lock", 3500, &PlayerState::PropertyLockCount, 7, "Đã mua +7 Khóa Chỉ Số (-3,500 G)!",
     "Không đủ {0:N0} G để mua Khóa Chỉ Số!"},
    {"abrasive", 2500, &PlayerState::AbrasiveCount, 10, "Đã mua +10 Nước Hoa Quý (-2,500 G)!",
     "Không đủ {0:N0} G để mua Nước Hoa Quý!"},
};

// Guards the table lookups. The -1 that stands for "no override" fails this test.
bool IsAttribute(int attrType) { return attrType >= 0 && attrType < kFusionAttributes; }

// Rounds halves to the even neighbour. With one decimal, 6.74 becomes 67.4, then 67, then 6.7.
float Rounded(float value, int decimals) {
    const double scale = std::pow(10.0, decimals);
    return static_cast<float>(eng::roundEven(value * scale) / scale);
}

} // namespace

// The position of a row must equal its `Id`: callers index by attribute type, while `RollValue`
// uses the `Id` to find the decimals.
const std::array<WeaponFusionAttrDef, kFusionAttributes> AllWeaponFusionAttrs{{
    {0, "Tỷ lệ bạo kích", "ui/skinf/skin_guazai_icon_baojilv.tga", "+{0:F2}%", 0.5f, 4.5f},
    {1, "Chính xác", "ui/skinf/skin_guazai_icon_jingzhun.tga", "+{0:F2}", 0.15f, 0.85f},
    {2, "Thêm đạn", "ui/skinf/skin_guazai_icon_danliang.tga", "+{0:F0}", 2, 10},
    {3, "Sát thương", "ui/skinf/skin_guazai_icon_shanghai.tga", "+{0:F1}%", 2, 12},
    {4, "Tốc bắn", "ui/skinf/skin_guazai_icon_shesu.tga", "+{0:F1}%", 1.5f, 9},
    {5, "Thay đạn", "ui/skinf/skin_guazai_icon_shangdansj.tga", "+{0:F1}%", 3, 15},
    {6, "Bán kính nổ", "ui/skinf/skin_guazai_icon_baojibj.tga", "+{0:F2}", 0.2f, 0.75f},
    {7, "ST bạo kích", "ui/skinf/skin_guazai_icon_shanghaibj.tga", "+{0:F1}%", 5, 25},
    {8, "Tốc độ đánh", "ui/skinf/skin_guazai_icon_gongjisd.tga", "+{0:F1}%", 2, 10},
}};

std::string FormatFusionValue(int attrType, float value) {
    return IsAttribute(attrType) ? eng::format(AllWeaponFusionAttrs[attrType].Format, value) : "";
}

Outcome WeaponWorkshop::TryBuyWorkshopMaterial(std::string_view materialKey) {
    // The key is lowercased before the search, so the keys in `kPacks` must be lowercase too.
    const auto pack = std::ranges::find(kPacks, eng::lower(materialKey), &Pack::Key);
    if (pack == std::end(kPacks)) return Refused("Vật phẩm không hợp lệ!");
    if (!TrySpend(_player.LocalGold, pack->Price))
        return Refused(eng::format(pack->TooExpensive, pack->Price));
    Earn(_player.*pack->Holding, pack->Units);
    _changes.NotifyChanged();
    return Done(std::string(pack->Bought));
}

float WeaponWorkshop::RollValue(const OwnedWeaponInstance& weapon, const WeaponFusionAttrDef& attribute,
                                bool locked) {
    // Mastery shifts the whole draw upwards: 0.22 to 0.72 without any, 0.50 to 1.00 at full
    // mastery. For damage (2 to 12), a draw of 0.40 at mastery 0.25 gives t = 0.47 and a value of
    // 6.7.
    const float t = eng::clamp01(_random.range(0.22f, 0.72f) + weapon.FusionMasteryRatio * 0.28f);
    const float value =
        Rounded(attribute.MinValue + (attribute.MaxValue - attribute.MinValue) * t, kDecimals[attribute.Id]);
    // With the lock, a roll below the present value is replaced by a small step up, capped at the
    // maximum. Damage of 8.0 that rolls 6.7 becomes 8.08.
    if (!locked || value >= weapon.FusionAttrValue) return value;
    const float step = attribute.Id == kExtraRounds ? 1 : 0.08f;
    return std::min(attribute.MaxValue, weapon.FusionAttrValue + step);
}

FusionOutcome WeaponWorkshop::TryFuseWeaponAttribute(std::string_view targetInstanceId, bool usePropertyLock,
                                                     int attrOverride, float valueOverride) {
    const WeaponRef weapon = _arsenal.FindWeaponInstance(targetInstanceId);
    if (!weapon) return {Refused("Hãy chọn vũ khí để Ghép Chỉ Số!")};
    if (_player.LocalGold < FusionGpCost)
        return {Refused(eng::format("Không đủ {0:N0} G phí ghép!", FusionGpCost))};
    if (_player.SteelCount < FusionNeedSteel || _player.CompositeCount < FusionNeedComposite ||
        _player.AbrasiveCount < FusionNeedAbrasive)
        return {Refused(eng::format("Cần {0} Thép Xịn, {1} Chất Dẻo và {2} Nước Hoa Quý!", FusionNeedSteel,
                                    FusionNeedComposite, FusionNeedAbrasive))};
    // An unknown attribute type came from external data; there is nothing to keep.
    const bool locked = usePropertyLock && IsAttribute(weapon->FusionAttrType);
    // Must stay the last check, because `TrySpend` already takes the locks. A later refusal would
    // cost the player those locks.
    if (locked && !TrySpend(_player.PropertyLockCount, FusionNeedLock))
        return {Refused(eng::format("Không đủ {0} Khóa Chỉ Số!", FusionNeedLock))};
    _player.LocalGold -= FusionGpCost;
    _player.SteelCount -= FusionNeedSteel;
    _player.CompositeCount -= FusionNeedComposite;
    _player.AbrasiveCount -= FusionNeedAbrasive;

    // A valid override comes first, then the locked attribute, then a random one.
    const int type = IsAttribute(attrOverride) ? attrOverride
                     : locked                  ? weapon->FusionAttrType
                                               : _random.range(0, kFusionAttributes);
    const WeaponFusionAttrDef& attribute = AllWeaponFusionAttrs[type];
    // Raised before the roll, so this fusion already profits from it. Starting at 0, the fourth
    // fusion reaches the full ratio of 1.
    weapon->FusionMasteryRatio = eng::clamp01(weapon->FusionMasteryRatio + 0.25f);
    const float value = valueOverride > 0 ? valueOverride : RollValue(*weapon, attribute, locked);
    // Written after the roll, because `RollValue` compares with the weapon's previous value.
    weapon->FusionAttrType = type;
    weapon->FusionAttrValue = value;
    _changes.NotifyChanged();
    return {Done(eng::format("Lên! {0} {1}", attribute.Name, FormatFusionValue(type, value))), type, value};
}

DecomposeOutcome WeaponWorkshop::TryDecomposeWeapon(std::string_view instanceId) {
    const WeaponRef weapon = _arsenal.FindWeaponInstance(instanceId);
    if (!weapon) return {Refused("Không tìm thấy vũ khí!")};
    if (weapon->IsStarter) return {Refused("Không thể phân giải vũ khí Tân Thủ mặc định!")};
    if (_arsenal.IsWeaponEquippedAnywhere(instanceId))
        return {Refused("Hãy tháo vũ khí khỏi ô trang bị trước khi phân giải!")};
    // Grades 0 and 1 give 2 steel, grade 3 gives 6.
    const int steel = std::max(2, 2 * weapon->Grade);
    // Grades below 3 give 2 composite, grade 3 gives 5 and grade 4 gives 7.
    const int composite = weapon->Grade < 3 ? 2 : 2 * weapon->Grade - 1;
    // The message below still reads the weapon's name through `weapon` after this removal.
    _arsenal.RemoveWeapon(weapon.get());
    Earn(_player.SteelCount, steel);
    Earn(_player.CompositeCount, composite);
    _changes.NotifyChanged();
    return {Done(eng::format("Phân giải {0}: +{1} Thép Xịn, +{2} Chất Dẻo!", weapon->DisplayName, steel,
                             composite)),
            steel, composite};
}

} // namespace lumivex
