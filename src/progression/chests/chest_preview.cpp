/*
 * Turns one catalog chest into a flat list of rows to display. A chest that drops wings takes its
 * own path and gives wing rows alone. For other chests the rows come in a fixed order: featured
 * weapons, bonus items, then the weapons of the reward pool. The two weapon steps share one set of
 * folder tokens, so a featured weapon is not repeated when the pool contains it too. Nothing is
 * drawn or granted here; the rates shown are copied from the chest entry.
 */
#include "content/catalogs/game_texts.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "progression/chests/chest_rewards.h"

#include <algorithm>

namespace lumivex {
namespace {

using Rows = std::vector<PcChestRewardPreviewItem>;

void AddWings(const PcChestCatalogEntry& chest, Rows& rows) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    // The duration odds belong to the chest, not to a wing, so one text is built up front and
    // reused in each row.
    const std::string duration =
        eng::format("Thời hạn ngẫu nhiên: 3 Ngày ({0:0.#}%) • 7 Ngày ({1:0.#}%) • Vĩnh Viễn ({2:0.#}%)",
                    chest.WingRateDays3, chest.WingRateDays7, chest.WingRatePerm);
    // Duplicates are judged by token, so two entries that resolve to the same wing give one row,
    // with the rate of the first.
    eng::OrderedSet seen;
    for (const PcChestFeaturedWing& wing : WingsOf(chest)) {
        if (wing.WingId.empty()) continue;
        const ShownWing shown = DescribeWing(wing);
        if (!seen.add(shown.Token)) continue;
        PcChestRewardPreviewItem row;
        row.IsWing = true;
        row.WingId = shown.Token;
        row.DisplayName = shown.DisplayName;
        row.IconPath = shown.IconPath;
        row.ResourcePath = content ? content->Texts().ResolveVerifiedWingMeshId(shown.Token) : shown.Token;
        row.Grade = shown.Grade;
        row.RatePercent = wing.RatePercent;
        row.EffectSummary = eng::format("[Cánh 3D {0}★] {1}", shown.Grade, duration);
        rows.push_back(std::move(row));
    }
}

/// For a weapon that is not in the shop.
ShopItemRecord MakeRecord(const PcChestFeaturedWeapon& weapon, const std::string& token, int sid) {
    ShopItemRecord item;
    item.Sid = sid;
    item.ShopTab = ShopItemKind::Weapon;
    item.Resource = token;
    item.DisplayName = weapon.Name.empty() ? token : weapon.Name;
    // The subtype has to be derived from the token, because the chest entry is not asked for one.
    item.Subtype = ResolveWeaponSubTypeFromId(token);
    item.Grade = std::clamp(weapon.Grade, 2, 5);
    item.GoldPrice = 18000;
    item.ChestOnly = eng::endsWithCaseless(token, "_62") || eng::endsWithCaseless(token, "_88");
    return item;
}

// The name and grade are passed beside the record because a featured entry may override what the
// shop record says. The record itself is stored unchanged.
void AddWeapon(const ShopItemRecord& item, const std::string& name, int grade, float rate,
               std::string summary, Rows& rows) {
    PcChestRewardPreviewItem row;
    row.IsWeapon = true;
    row.WeaponRecord = item;
    row.DisplayName = name;
    row.ResourcePath = item.Resource;
    row.Grade = std::clamp(grade, 2, 5);
    row.RatePercent = rate;
    row.EffectSummary = std::move(summary);
    rows.push_back(std::move(row));
}

void AddFeaturedWeapons(const PcChestCatalogEntry& chest, eng::OrderedSet& seen, Rows& rows) {
    for (const PcChestFeaturedWeapon& weapon : chest.FeaturedWeapons) {
        if (weapon.Folder.empty()) continue;
        const std::string token = ExtractWeaponFolderToken(weapon.Folder);
        if (!seen.add(token)) continue;
        const ShopItemRecord* const known = FindShopWeapon(token);
        // A made record needs a sid of its own. Since rows starts empty and grows by one for each
        // weapon kept, the number is unique within a preview: a third weapon gets 98002, even if
        // the first two were shop weapons.
        const ShopItemRecord item =
            known ? *known : MakeRecord(weapon, token, 98000 + static_cast<int>(rows.size()));
        AddWeapon(item, weapon.Name.empty() ? item.DisplayName : weapon.Name, weapon.Grade,
                  weapon.RatePercent,
                  eng::format("Vũ khí tiêu điểm {0}★ (Tỉ lệ: {1:0.##}%)", std::clamp(weapon.Grade, 2, 5),
                              weapon.RatePercent),
                  rows);
    }
}

void AddBonusItems(const PcChestCatalogEntry& chest, Rows& rows) {
    for (const PcChestBonusItemEntry& item : chest.BonusItems) {
        // An entry without a positive rate is left out of the preview.
        if (item.ItemId.empty() || item.RatePercent <= 0) continue;
        const ShownBonusItem shown = DescribeBonusItem(item);
        PcChestRewardPreviewItem row;
        // The row keeps the raw entry here, while the name, icon, grade and quantity below come
        // from the resolved copy with its gaps filled.
        row.BonusItem = item;
        row.DisplayName = shown.Entry.Name;
        row.IconPath = shown.Entry.IconPath;
        row.Grade = shown.Entry.Grade;
        row.Quantity = shown.Entry.Quantity;
        row.RatePercent = item.RatePercent;
        row.EffectSummary =
            eng::format("{0} {1} (Tỉ lệ: {2:0.##}%)",
                        shown.Meta.Kind == "medicine" ? "[Vật Phẩm Hồi Máu/Chiến Thuật]" : "[Vật Phẩm Phụ]",
                        shown.Meta.EffectDesc, item.RatePercent);
        rows.push_back(std::move(row));
    }
}

} // namespace

std::vector<PcChestRewardPreviewItem> ChestRewards::GetPcChestFullPreviewItems(int chestCatalogIdx,
                                                                               Occupation currentOcc) const {
    // Keep this pointer for the whole call: the chest below is a reference into the catalog.
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    const PcChestCatalogEntry& chest = ChestAt(*catalog, chestCatalogIdx);
    Rows rows;
    if (DropsWings(chest)) {
        AddWings(chest, rows);
        return rows;
    }
    eng::OrderedSet seen;
    AddFeaturedWeapons(chest, seen, rows);
    AddBonusItems(chest, rows);
    for (const ShopItemRef& item : GetPcChestRewardPool(chest, currentOcc)) {
        if (item->Resource.empty()) continue;
        const std::string token = ExtractWeaponFolderToken(item->Resource);
        // An item whose token cannot be extracted is still listed, as it cannot be compared with
        // the others. The rate of 0 marks a pool weapon, which has no rate of its own.
        if (token.empty() || seen.add(token))
            AddWeapon(*item, item->DisplayName, item->Grade, 0,
                      eng::format("Vũ khí trong rương ({0}★)", item->Grade), rows);
    }
    return rows;
}

} // namespace lumivex
