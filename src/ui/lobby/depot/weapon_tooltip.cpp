/*
 * Shows the dialog with a weapon's stats, for a weapon record or for a shop item. Describe first
 * merges either source into one Subject, which the top card, the stat tray and the note then read
 * without going back to the source. The bottom row depends on ownership: an owned weapon gets
 * buttons to equip or enhance it, a shop offer gets a buy button, and anything else gets none. The
 * callbacks keep their own copies of the subject or its id, and both equipping and buying check
 * the class again before they change anything.
 */
#include "ui/lobby/depot/weapon_tooltip.h"

#include "battle/state/hero_loadout.h"
#include "battle/weapons/weapon_shot.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"
#include "progression/weapons/weapon_workshop.h"
#include "ui/lobby/depot/bag_actions.h"
#include "ui/lobby/depot/bag_entries.h"
#include "ui/lobby/shop_purchase.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/item_slots.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>

namespace lumivex {

using namespace eng;

namespace {

// Shared by the equip, enhance and buy buttons. It has to end below 0.125, where the note box
// begins.
constexpr Anchors::Span kActionRow{0.02f, 0.106f};

/// What the card shows, whichever record it came from.
struct Subject {
    // A copy, so its fields show the state at opening time. Actions on an owned weapon look up the
    // live record by InstanceId.
    OwnedWeaponInstance Weapon;
    std::string ClassText;
    bool Owned = false;
    // Counted from 0 for the selected class; -1 when the weapon isn't equipped there or isn't
    // owned. Texts add 1.
    int Slot = -1;
    WeaponMechSpec Mech;
    WeaponStats Stats;

    // A display score from the refit level, the total damage and the crit chance as a fraction.
    // Refit 5, damage 200 and a chance of 0.1 give 90 + 78 + 35 = 203.
    int Power() const {
        return roundEven(18 * Number(Weapon.RefitLevel) + 0.39f * Number(Stats.TotalDamage) +
                         350 * Stats.CritChance);
    }
};

// Gives a shop item the shape of an owned weapon so that the card needs one path only. A null item
// yields a placeholder with a general name and grade 3. Resource has to be set before Subtype,
// which is worked out from it when the item has no positive subtype. Fields not set here, such as
// the refit level, keep their defaults.
OwnedWeaponInstance RecordOf(const ShopItemRecord* item) {
    OwnedWeaponInstance weapon;
    weapon.Resource = item ? item->Resource : "";
    weapon.DisplayName = item ? item->DisplayName : "Vũ Khí";
    weapon.Subtype = item && item->Subtype > 0 ? item->Subtype : ResolveWeaponSubTypeFromId(weapon.Resource);
    weapon.OccupationMask = item ? item->OccupationMask : 0;
    weapon.Grade = item ? item->Grade : 3;
    return weapon;
}

/// The stats without any of the player's bonuses, for when there is no player state.
WeaponStats PlainStats(const WeaponMechSpec& mech, int refitLevel) {
    // The damage of a whole shot: a bullet count of 0 or less counts as one. With 30 damage, 8
    // bullets and refit 4 the base is 240, and 5% per level makes it 240 * 1.2 = 288.
    const float base = mech.Damage * Number(std::max(mech.ShootBulletCount, 1));
    // A multiplier of 1.01 or less counts as not set and becomes 1.5.
    return {.TotalDamage = roundEven((1 + 0.05f * Number(refitLevel)) * base),
            .CritChance = mech.CritChance,
            .CritMultiplier = mech.CritMultiplier > 1.01f ? mech.CritMultiplier : 1.5f};
}

// The weapon wins when both records are given, and both may be null. The stat formulas get the
// original pointers, whereas the plain fallback works from the merged subject.
Subject Describe(const OwnedWeaponInstance* weapon, const ShopItemRecord* shopItem) {
    Subject subject;
    subject.Weapon = weapon ? *weapon : RecordOf(shopItem);
    const std::string& resource = subject.Weapon.Resource;
    subject.ClassText = WeaponClassLabel(resource, "Dùng chung 4 Class");
    if (LumivexDataManager* content = LumivexDataManager::Instance())
        subject.Mech = *content->Weapons().ResolveWeaponMech(resource);
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    subject.Stats = player ? player->Stats().ComputeWeaponExactStatDamageAndCrit(weapon, shopItem)
                           : PlainStats(subject.Mech, subject.Weapon.RefitLevel);
    // The record itself must be owned: an equal id or resource proves nothing.
    subject.Owned = weapon && player &&
                    std::ranges::any_of(player->Weapons().GetAllOwnedWeaponsAcrossAllClasses(),
                                        [weapon](const WeaponRef& owned) { return owned.get() == weapon; });
    // Owned implies that `weapon` and `player` are non-null, which the next line relies on.
    // Without lobby services there is no selected class to ask about, and Slot stays at -1.
    if (const auto game = FindLobbyServices(); game && subject.Owned)
        subject.Slot = player->Weapons().FindEquippedSlotForInstance(game->Occupation(), weapon->InstanceId);
    return subject;
}

// Grades above 5 share the top text, and those below 3 share the lowest.
std::string_view QualityText(int grade) {
    if (grade >= 5) return "Cam • Huyền Thoại";
    if (grade == 4) return "Tím • Sử Thi";
    return grade == 3 ? "Xanh Dương • Hiếm" : "Xanh Lá • Thường";
}

std::string StateText(const Subject& subject) {
    if (!subject.Owned) return "Vật phẩm Cửa Hàng / Rương Báu";
    return subject.Slot >= 0 ? format("✓ Đang trang bị tại Ô {0}", subject.Slot + 1) : "Trong Túi Vũ Khí";
}

void BuildTopCard(Object* body, const Subject& subject) {
    const OwnedWeaponInstance& weapon = subject.Weapon;
    Object* card = AddDarkBox("WpnTopCard", body, {0.025f, 0.725f, 0.975f, 0.975f}, ColGold, 1.4f);
    // The name of an auction listing comes from another player.
    const std::string name = literal(weapon.DisplayName);
    AddLabel("WpnName", card, weapon.RefitLevel > 0 ? format("{0}  (+{1})", name, weapon.RefitLevel) : name,
             {.At = {0.035f, 0.62f, 0.72f, 0.94f},
              .Size = 18,
              .Ink = ResolveAuthenticRarityColor(weapon.Grade),
              .Align = Align::MiddleLeft,
              .Fit = {13, 18}});
    AddLabel(
        "EqState", card,
        format("{0}  •  Nghề: {1} ({2})", StateText(subject), subject.ClassText,
               GetWeaponSubTypeLabel(weapon.Subtype)),
        {.At = {0.035f, 0.34f, 0.72f, 0.62f}, .Ink = ColCyan, .Align = Align::MiddleLeft, .Fit = {10, 13}});
    // A durability below 1 is shown as full: 0 reads 100/100, while 37 reads 37/100. The text
    // carries colour tags, so any free text added here would need `literal` as the name does.
    AddLabel("CpTxt", card,
             format("Lực chiến: <color=#FFE078>{0}</color>   •   Phẩm chất: <color=#FFD68A>{1}</color>   •   "
                    "Độ bền: {2}/100",
                    subject.Power(), QualityText(weapon.Grade),
                    weapon.Durability < 1 ? 100 : weapon.Durability),
             {.At = {0.035f, 0.06f, 0.73f, 0.34f},
              .Size = 12,
              .Ink = kWhite,
              .Align = Align::MiddleLeft,
              .Fit = {9, 12}});

    const Ref<Image> frame =
        CreateSprite("WpnFrame", card, GetHarmonizedBattlefieldRaritySlotSprite(weapon.Grade, true));
    SetAnchors(frame, {0.755f, 0.08f, 0.97f, 0.92f});
    AddIcon("WpnIc", &frame->object(), ResolveWeaponIconSprite(weapon.Resource), {0.08f, 0.1f, 0.92f, 0.9f});
    AddRefitShield("ShieldLv", &frame->object(), weapon.RefitLevel, {0.6f, 0.56f, 0.98f, 0.98f});
}

// Fill is the raw share of a full bar and may exceed 1; BuildStatTray limits it. Label is only a
// view, so it must point to text that outlives the row, such as a string literal.
struct StatRow {
    std::string_view Label;
    std::string Value;
    float Fill;
    Color Tint;
};

std::array<StatRow, 6> StatRowsOf(const Subject& subject) {
    const WeaponMechSpec& mech = subject.Mech;
    const int damage = subject.Stats.TotalDamage;
    const float critPercent = subject.Stats.CritChance * 100;
    // Turns degrees into a score: 5 degrees become 0.4, and (2 - 0.4) * 100 / 1.99 is about 80.4.
    // The limits on the spread already hold the result between about 27.6 and 98.5, so changing
    // the outer limits shows no effect until they cut into that range.
    const float spread = std::clamp(mech.SpreadDeg * 0.08f, 0.04f, 1.45f);
    const float accuracy = std::clamp((2 - spread) * 100 / 1.99f, 22.0f, 99.6f);
    // Melee weapons and those without a magazine show a text in place of a count, with a full bar.
    const bool endless = mech.Magazine < 1 || IsMeleeClass(ClassifyWeapon(mech.ClassName));
    // Half of the power score but at least 80: a score of 150 gives 75, which is raised to 80.
    const int basePower = std::max(roundEven(0.5f * Number(subject.Power())), 80);
    // Listed from top to bottom as drawn. Each divisor is the value that fills the bar, so 475
    // damage fills half of it. The text beside it shows the value without that cap, except for
    // accuracy, which is limited above.
    return {{
        {"Sát Thương", format("{0:N0}", damage), Number(damage) / 950, {0.96f, 0.48f, 0.16f}},
        {"Bạo Kích",
         format("{0:0.0}% (x{1:0.00})", critPercent, subject.Stats.CritMultiplier),
         critPercent / 45,
         {0.96f, 0.76f, 0.22f}},
        {"Tốc Độ Bắn",
         format("{0:0.00} phát/giây", mech.FireRate),
         mech.FireRate / 12,
         {0.32f, 0.84f, 0.52f}},
        {"Độ Chính Xác", format("{0:0.00}", accuracy), accuracy / 100, {0.38f, 0.76f, 0.98f}},
        {"Băng Đạn",
         endless ? "Cận chiến / Vô hạn" : format("{0} viên", mech.Magazine),
         endless ? 1 : Number(mech.Magazine) / 100,
         {0.82f, 0.64f, 0.34f}},
        {"Lực Cơ Bản", format("{0} điểm", basePower), Number(basePower) / 1200, {0.9f, 0.52f, 0.86f}},
    }};
}

void BuildStatTray(Object* body, const Subject& subject) {
    Object* tray = AddDarkBox("WpnStatsTray", body, {0.025f, 0.255f, 0.975f, 0.705f});
    int index = 0;
    for (const StatRow& stat : StatRowsOf(subject)) {
        // Rows are 0.152 apart and 0.128 high. The sixth runs from 0.19 down to 0.062, and a
        // seventh would drop below the tray. This must be computed before `index++` in the row's
        // name moves on.
        const float top = 0.95f - 0.152f * Number(index);
        Object* row =
            &AddCard(format("StatRow_{0}", index++), tray, {.At = {0.02f, top - 0.128f, 0.98f, top}})
                 ->object();
        AddLabel("K", row, stat.Label,
                 {.At = {0.025f, 0.06f, 0.28f, 0.94f}, .Ink = InkGold, .Align = Align::MiddleLeft});
        Object* track = AddWell("Track", row, {0.295f, 0.26f, 0.675f, 0.74f});
        // The right anchor is the bar's length. At least 5% stays visible even for a stat of 0,
        // and values past the full mark stop at the track's end.
        AddCard("Fill", track, {.At = {0, 0, std::clamp(stat.Fill, 0.05f, 1.0f), 1}, .Fill = stat.Tint});
        AddLabel("V", row, stat.Value,
                 {.At = {0.69f, 0.06f, 0.975f, 0.94f}, .Align = Align::MiddleRight, .Fit = {10, 13}});
    }
}

void BuildNote(Object* body, const Subject& subject) {
    // A negative type means that no attribute was fused, and the general note is shown. Type 0 is
    // a real attribute, hence `>= 0` below. The remainder keeps the table index below
    // kFusionAttributes.
    const int attribute = subject.Weapon.FusionAttrType;
    const std::string note =
        attribute >= 0 ? format("★ Thuộc tính Ghép (UP-02): <color=#7CFF9B>{0} {1}</color>",
                                AllWeaponFusionAttrs[attribute % kFusionAttributes].Name,
                                FormatFusionValue(attribute, subject.Weapon.FusionAttrValue))
                       : "Vũ khí chuẩn chuyên biệt của hệ <color=#FFE078>" + subject.ClassText +
                             "</color> — có thể Cường Hóa (+1..+20) & Ghép Thuộc Tính tại Xưởng Rèn.";
    AddLabel("NoteBody", AddDarkBox("WpnNoteBox", body, {0.025f, 0.125f, 0.975f, 0.238f}), note,
             {.At = {0.025f, 0.06f, 0.975f, 0.94f}, .Size = 12, .Ink = kWhite, .Fit = {9, 12}});
}

// The common end of a successful purchase or equip. The callers show their toast after it.
void CloseAndRefresh() {
    RefreshLobbyHeader();
    CloseActiveModal();
    RebuildLobbyRightContent();
}

void EquipToSlot(const LobbyServices& game, const Subject& subject, int slot) {
    // The dialog outlives changes of the player's state, so the weapon may be gone by now.
    const WeaponRef weapon = game.Player.Weapons().FindWeaponInstance(subject.Weapon.InstanceId);
    if (!weapon) return;
    // Checked again at the time of the tap, because the button was enabled for the class selected
    // when the dialog was built.
    if (!CanOccupationEquipOwnedWeapon(game.Occupation(), weapon.get())) {
        ShowToast("Vũ khí này chỉ dành riêng cho " + subject.ClassText + "!");
        return;
    }
    // If the weapon wasn't equipped, the dialog stays open, and neither the room nor the lobby is
    // refreshed.
    if (!EquipWeapon(game, slot, *weapon)) return;
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    SyncLoadoutWithRoom();
    CloseAndRefresh();
    ShowToast(format("★ Đã trang bị [{0}] vào Ô {1}!", literal(weapon->DisplayName), slot + 1));
}

void BuildOwnedActions(const LobbyServices& game, LobbyState& lobby, Object* body, const Subject& subject) {
    const bool compatible = CanOccupationEquipOwnedWeapon(game.Occupation(), &subject.Weapon);
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        const bool held = slot == subject.Slot;
        // The class comes before the slot: an incompatible weapon reads as such on each button,
        // even on that of the slot it is held in.
        const std::string label = !compatible ? "Khác Class"
                                  : held      ? format("✓ Đang ở Ô {0}", slot + 1)
                                              : format("Gắn Ô {0}", slot + 1);
        // Buttons are 0.223 wide with a gap of 0.012. The third ends at 0.718, just before the
        // enhance button at 0.735, so the row has room for three slots.
        const float x0 = 0.025f + 0.235f * Number(slot);
        AddButton(format("BtnEquipSlot_{0}", slot), body, label,
                  {.At = Anchors::Spans({x0, x0 + 0.223f}, kActionRow),
                   .Fill = held ? ColEmerald : ColCardActive,
                   .Size = 13,
                   .Subject = subject.Weapon.InstanceId},
                  [game, subject, slot] { EquipToSlot(game, subject, slot); })
            .Button->setInteractable(compatible);
    }
    AddButton("GoUp01", body, "Cường Hóa",
              {.At = Anchors::Spans({0.735f, 0.975f}, kActionRow), .Fill = ColEmerald, .Size = 13},
              [&lobby, id = subject.Weapon.InstanceId] {
                  // The target, the page and the tab are stored before ShowScreen, so the lobby
                  // opens with them in place. `lobby` is held by reference and must outlive the
                  // dialog.
                  lobby.Workshop.TargetInstId = id;
                  lobby.Workshop.SubTab = WorkshopPage::Enhance;
                  lobby.Tab = LobbyTab::Workshop;
                  CloseActiveModal();
                  ShowScreen(ScreenState::Lobby);
              });
}

// Without lobby services no class is selected, and the weapon counts as suitable. It goes by the
// resource, since a shop item has no owned record to check.
bool SuitsSelectedClass(const OwnedWeaponInstance& weapon) {
    const std::optional<LobbyServices> game = FindLobbyServices();
    return !game || CanOccupationUseWeapon(game->Occupation(), weapon.Resource);
}

void Buy(LumivexGameSystems& player, const Subject& subject, const ShopItemRecord& item, int price) {
    if (!SuitsSelectedClass(subject.Weapon)) {
        ShowToast("Vũ khí này chỉ dành cho " + subject.ClassText + "!");
        return;
    }
    const ShopPurchase bought = BuyForHero(player, item, item.DisplayName, price);
    // A refused purchase leaves the dialog open and shows the reason that came with the result.
    if (!bought) {
        ShowToast(bought.Message);
        return;
    }
    PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
    CloseAndRefresh();
    ShowToast(bought.IsCopy ? bought.Message : "Đã mua & trang bị " + item.DisplayName + "!");
}

void BuildBuyAction(LumivexGameSystems& player, Object* body, const Subject& subject,
                    const ShopItemRecord& item) {
    const bool compatible = SuitsSelectedClass(subject.Weapon);
    // Read once for the label, the subject and the callback, so the amount passed to BuyForHero is
    // the one the player saw, even if the shop price changes while the dialog is open.
    const int price = CurrentShopPrice(item);
    AddButton("BuyNow", body,
              compatible ? format("MUA NGAY ({0:N0} Vàng)", price)
                         : "CHỈ DÀNH CHO " + upper(subject.ClassText),
              {.At = Anchors::Spans({0.2f, 0.8f}, kActionRow),
               .Fill = compatible ? ColEmerald : ColCardActive,
               .Size = 14,
               .Subject = format("{0} {1}", item.Sid, price)},
              [&player, subject, item, price] { Buy(player, subject, item, price); })
        .Button->setInteractable(compatible);
}

} // namespace

void OpenWeaponTooltip(MobileUIManager& ui, const OwnedWeaponInstance* weapon,
                       const ShopItemRecord* shopItem) {
    // The records may belong to the dialog that this one replaces, so they are copied first.
    const Subject subject = Describe(weapon, shopItem);
    std::optional<ShopItemRecord> offer;
    // Only a plain shop item can be bought here. A weapon record rules it out even when a shop
    // item came along, and so does an item found in chests only.
    if (!weapon && shopItem && !shopItem->ChestOnly) offer = *shopItem;

    const Ref<Object> body =
        ui.Modals().CreateModalShell("Thông Số Vũ Khí", Anchors::Spans({0.22f, 0.78f}, {0.06f, 0.94f}));
    if (!body) return;
    AddDarkBox("TooltipDarkBg", body, {});
    BuildTopCard(body, subject);
    BuildStatTray(body, subject);
    BuildNote(body, subject);
    // An owned weapon never falls through to the buy button: if the lobby services are missing,
    // `offer` is still empty because a weapon was given. The dialog then has no action row.
    if (const auto game = FindLobbyServices(); game && subject.Owned)
        BuildOwnedActions(*game, ui.Lobby(), body, subject);
    else if (LumivexGameSystems* player = LumivexGameSystems::Instance(); player && offer)
        BuildBuyAction(*player, body, subject, *offer);
}

} // namespace lumivex
