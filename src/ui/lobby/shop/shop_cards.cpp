/*
 * Builds the shop's cards for catalog items, medicine, boss books and chests, and carries out what
 * their buttons ask for. Catalog items go through ItemOffer, which reads price and ownership once,
 * draws the card from them and stays alive in the handlers; the other cards use plain functions
 * whose handlers hold references or a key. Purchases end in ReportPurchase, and equipping changes
 * the player's state before the showroom or the panel is refreshed. A card is not updated in
 * place: a rebuild replaces it with one that reads the state anew.
 */
#include "ui/lobby/shop/shop_cards.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/shop_catalog.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "net/cloud/online_shop.h"
#include "net/cloud_service.h"
#include "progression/chests/chest_machine.h"
#include "progression/growth/boss_mastery.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/weapons/stat_formulas.h"
#include "ui/lobby/shop/chest_art.h"
#include "ui/lobby/shop_purchase.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/shop.h"
#include "ui/shell/lobby_services.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <memory>
#include <string>

namespace lumivex {

using namespace eng;

namespace {

constexpr Anchors kIconWell{0.03f, 0.11f, 0.258f, 0.89f};
constexpr Anchors::Span kItemButtonRow{0.08f, 0.32f}, kPackButtonRow{0.08f, 0.33f};
constexpr TextInk kInfoInk = InkWhite.withAlpha(0.96f);
// Two is also built into the status pill's texts and the columns of the ring buttons, so a third
// slot needs changes there as well.
constexpr int kRingSlots = 2;

void PlayEquip() { PlayCue(&MobileSoundSynthesizer::PlayUiEquip); }
void PlayBuy() { PlayCue(&MobileSoundSynthesizer::PlayUiBuy); }

/// A successful rule has already refreshed the lobby through the change event.
void ReportPurchase(const Outcome& outcome) {
    if (outcome) PlayBuy();
    ShowToast(outcome.Message);
}

// An active card gets the green outline whatever its grade, which is why the border lookup is only
// ever asked for the inactive colour. The tint takes both grade and state.
Object& AddRarityCard(std::string_view name, Object& grid, const Anchors& at, int grade, bool active,
                      float outline) {
    Object& card = AddCard(name, &grid,
                           {.At = at,
                            .Fill = ResolveAuthenticRarityCardTint(grade, active),
                            .Outline = active ? ColEmerald : ResolveHarmonizedRarityBorderColor(grade, false),
                            .Thickness = outline})
                       ->object();
    card.add<RectangleMask>();
    return card;
}

// The helper creates well and icon together and hands the icon back through its last argument, so
// the sprite is set afterwards. The well is returned because it is the part that callers make
// tappable.
Image& AddIconWell(Object& card, int grade, const Anchors& at, Sprite* sprite) {
    Ref<Image> icon;
    const Ref<Image> well = CreateAuthenticRarityIconWell("IconWell", &card, grade, at, icon);
    SetIcon(icon, sprite);
    return *well;
}

struct PillStyle {
    Anchors At;
    Color Fill, Outline;
    TextInk Ink;
    int Size = 9;
};

// A pill takes no touches, so it does not block what lies under it. Its text is fitted between 7
// and one point above the style's size: 7 to 10 for the default of 9.
void AddPill(std::string_view name, Object& card, std::string_view text, const PillStyle& style) {
    const Ref<Image> pill = AddCard(name, &card,
                                    {.At = style.At,
                                     .Fill = style.Fill,
                                     .Outline = style.Outline,
                                     .Thickness = 1,
                                     .TakesTouches = false});
    AddLabel("Tx", &pill->object(), text,
             {.At = {0.06f, 0.06f, 0.94f, 0.94f},
              .Size = style.Size,
              .Ink = style.Ink,
              .Fit = {7, style.Size + 1}});
}

Ref<Text> AddLine(std::string_view name, Object& card, std::string_view text, LabelStyle style) {
    style.Align = Align::MiddleLeft;
    return AddLabel(name, &card, text, style);
}

// Catalog items

/// One catalog record as it was when its card was built. The card's buttons share it.
class ItemOffer : public std::enable_shared_from_this<ItemOffer> {
public:
    ItemOffer(const LobbyServices& game, const ShopItemRecord& item);
    void Build(Object& grid, const Anchors& at) const;

private:
    void ReadOwnership();
    // Rings are tracked by slot and never set _equipped, so both are tested. Weapons set neither
    // and are never drawn as active.
    bool IsActive() const { return _equipped || _ringSlot >= 0; }
    std::string InfoLine() const;
    void BuildIcon(Object& card) const;
    void BuildStatusPill(Object& card) const;
    void BuildRingButtons(Object& card) const;
    void BuildMainButtons(Object& card) const;

    void TryOnWeapon() const;
    void ToggleRing(int slot) const;
    void ToggleWorn() const;
    void Wear(std::string resource) const;
    void Buy() const;

    // A copy of the services, but the player behind it is the shared one: actions change live
    // state, while the fields below keep what was read at the build.
    LobbyServices _game;
    ShopItemRecord _item;
    ShopItemKind _kind;
    std::string _title, _ringKey;
    int _price = 0;
    bool _owned = false, _equipped = false;
    // Counted from zero; -1 for a ring in no slot and for every other kind.
    int _ringSlot = -1;
};

ItemOffer::ItemOffer(const LobbyServices& game, const ShopItemRecord& item)
    : _game(game), _item(item), _kind(item.ShopTab), _title(item.DisplayName),
      _price(CurrentShopPrice(item)) {
    // The normalised key stands for the ring in ownership, slots and stats. It has to be set
    // before ReadOwnership, which would otherwise compare with an empty key.
    if (_kind == ShopItemKind::Ring) {
        _ringKey = NormalizeCanonicalRingKey(item.Resource);
        _title = game.Content.Texts().ResolveShopItemDisplayByResource(_ringKey, item.DisplayName);
    }
    ReadOwnership();
}

// Kinds without a case here stay unowned and unequipped, so their card goes on offering the
// purchase.
void ItemOffer::ReadOwnership() {
    LumivexGameSystems& player = _game.Player;
    switch (_kind) {
    case ShopItemKind::Weapon:
        _owned = OwnsWeapon(player, _item);
        break;
    case ShopItemKind::Ring:
        // Stored names are normalised too, so two spellings with the same key count as one ring.
        _owned = std::ranges::any_of(player.OwnedRings.values(), [&](const std::string& ring) {
            return equalCaseless(NormalizeCanonicalRingKey(ring), _ringKey);
        });
        // Counting down lets the lower slot win: a ring worn in both first sets 1, then 0, and the
        // card names the first slot.
        for (int slot = kRingSlots - 1; slot >= 0; --slot) {
            if (player.Rings().IsRingEquippedInSlot(slot, _ringKey)) _ringSlot = slot;
        }
        break;
    case ShopItemKind::Pet:
        _owned = player.OwnedPets.contains(_item.Resource);
        _equipped = equalCaseless(player.EquippedPetId, _item.Resource);
        break;
    case ShopItemKind::Badge:
        _owned = player.OwnedBadges.contains(_item.Resource);
        _equipped = equalCaseless(player.EquippedBadgeRes, _item.Resource);
        break;
    default:
        break;
    }
}

// Once owned, a ring, pet or badge drops the price, since its card no longer sells it. A weapon
// keeps the price because it can be bought again.
std::string ItemOffer::InfoLine() const {
    switch (_kind) {
    case ShopItemKind::Weapon:
        return format("Sát Thương: {0}  •  Giá: {1:N0} Vàng",
                      _game.Player.Stats().ComputeWeaponEffectiveDisplayDamage(nullptr, &_item), _price);
    case ShopItemKind::Ring: {
        // The bonuses are fractions: a chance of 0.05 is printed as 5.0%.
        const RingBonuses bonus = GetRingStatBonuses(_ringKey);
        const float crit = bonus.CritChance * 100, damage = bonus.Damage * 100;
        return _owned ? format("+{0} HP • +{1:F1}% Bạo • +{2:F1}% ST", bonus.Hp, crit, damage)
                      : format("+{0} HP • +{1:F1}% Bạo • +{2:F1}% ST • {3:N0} V", bonus.Hp, crit, damage,
                               _price);
    }
    case ShopItemKind::Pet:
        return _owned ? "+162 HP & Đồng Hành 3D • Đã sở hữu"
                      : format("+162 HP & Đồng Hành 3D • Giá: {0:N0} Vàng", _price);
    case ShopItemKind::Badge: {
        // For a badge not yet owned, the price takes the place of the speed bonus.
        const BadgeBonuses bonus = GetBadgeStatBonuses(_item.Resource);
        const float defence = bonus.Defence * 100;
        return _owned ? format("+{0} HP • +{1:F1}% Giáp • +{2:F1}% Tốc", bonus.Hp, defence, bonus.Speed * 100)
                      : format("+{0} HP • +{1:F1}% Giáp • Giá: {2:N0} V", bonus.Hp, defence, _price);
    }
    default:
        break;
    }
    return format("Giá: {0:N0} Vàng  •  Phẩm {1}", _price, ResolveAuthenticRarityLabelVi(_item.Grade));
}

void ItemOffer::Build(Object& grid, const Anchors& at) const {
    Object& card = AddRarityCard(format("Shop_{0}", _item.Sid), grid, at, _item.Grade, IsActive(),
                                 IsActive() ? 1.7f : 1.3f);
    BuildIcon(card);
    BuildStatusPill(card);
    AddLine("Nm", card, _title,
            {.At = {0.28f, 0.58f, 0.716f, 0.91f},
             .Ink = GradientInk(ResolveAuthenticRarityColor(_item.Grade)),
             .Fit = {9, 14}})
        ->setOverflowsDown(false);
    AddLine("Pr", card, InfoLine(),
            {.At = {0.28f, 0.36f, 0.962f, 0.57f}, .Size = 11, .Ink = kInfoInk, .Fit = {8, 12}});
    // An owned ring gets slot buttons and no way to buy another. The main buttons deal with
    // everything else, including a ring not yet owned.
    if (_kind == ShopItemKind::Ring && _owned)
        BuildRingButtons(card);
    else
        BuildMainButtons(card);
}

void ItemOffer::BuildIcon(Object& card) const {
    const Ref<Sprite> sprite = _kind == ShopItemKind::Weapon ? ResolveWeaponIconSprite(_item.Resource)
                               : _kind == ShopItemKind::Pet  ? ResolvePetIconSprite(_item.Resource)
                                                             : ResolveItemIconSprite(_item.Resource);
    Image& well = AddIconWell(card, _item.Grade, kIconWell, sprite);
    if (_kind != ShopItemKind::Weapon) return;
    // Only a weapon's icon opens details. The handler holds the offer, so the record whose address
    // it passes on still exists at the tap.
    MakeTappable(well, [offer = shared_from_this()] {
        PlayUiClick();
        OpenWeaponDetailTooltipModal(nullptr, &offer->_item);
    });
}

void ItemOffer::BuildStatusPill(Object& card) const {
    // The worn slot takes precedence over ownership, and ownership over the plain grade label,
    // which stays behind the tick when the item is owned. Worn and owned are both green.
    std::string text(ResolveAuthenticRarityLabelVi(_item.Grade));
    if (_ringSlot >= 0)
        text = _ringSlot == 0 ? "ĐANG Ô 1" : "ĐANG Ô 2";
    else if (_owned)
        text = "✓ Đã có • " + text;
    const Color color = _ringSlot >= 0 || _owned ? ColEmerald : ResolveAuthenticRarityColor(_item.Grade);
    AddPill("RarityPill", card, text,
            {.At = {0.725f, 0.65f, 0.964f, 0.89f},
             .Fill = {0.04f, 0.08f, 0.16f, 0.9f},
             .Outline = color,
             .Ink = GradientInk(color)});
}

void ItemOffer::BuildRingButtons(Object& card) const {
    constexpr std::array<Anchors::Span, kRingSlots> kColumns{{{0.28f, 0.612f}, {0.628f, 0.964f}}};
    // For a ring in the first slot, the first button takes it off and the second asks for it to be
    // put into the other slot.
    for (int slot = 0; slot < kRingSlots; ++slot) {
        const bool worn = _ringSlot == slot;
        AddButton(format("EqRing{0}", slot + 1), &card, format(worn ? "THÁO Ô {0}" : "ĐEO Ô {0}", slot + 1),
                  {.At = Anchors::Spans(kColumns[slot], kItemButtonRow),
                   .Fill = worn ? ColEmerald : ColCardActive,
                   .Size = 11,
                   .Fit = {8, 11},
                   .Subject = format("{0} {1}", _item.Sid, worn)},
                  [offer = shared_from_this(), slot] { offer->ToggleRing(slot); });
    }
}

void ItemOffer::BuildMainButtons(Object& card) const {
    const bool weapon = _kind == ShopItemKind::Weapon;
    if (weapon) {
        AddButton("TryPreview", &card, "Xem Thử",
                  {.At = Anchors::Spans({0.28f, 0.548f}, kItemButtonRow),
                   .Fill = ColCardActive,
                   .Border = ColCyan,
                   .Size = 11,
                   .Fit = {8, 12}},
                  [offer = shared_from_this()] { offer->TryOnWeapon(); });
    }
    const Anchors at = Anchors::Spans({weapon ? 0.566f : 0.28f, 0.964f}, kItemButtonRow);
    // Owned rings are handled in Build, and kinds without an ownership case never count as owned,
    // so two pairs of labels, for pet and badge, are enough.
    if (_owned && !weapon) {
        const char* label = _kind == ShopItemKind::Pet ? (_equipped ? "THÁO PET" : "MANG THEO")
                                                       : (_equipped ? "THÁO HUY HIỆU" : "ĐEO HUY HIỆU");
        AddButton("Buy", &card, label,
                  {.At = at,
                   .Fill = _equipped ? ColCrimson : ColEmerald,
                   .Fit = {8, 12},
                   .Subject = format("{0} {1}", _item.Sid, label)},
                  [offer = shared_from_this()] { offer->ToggleWorn(); });
        return;
    }
    const char* label = weapon ? (_owned ? "MUA THÊM" : "MUA NGAY") : "MUA & ĐEO";
    AddButton("Buy", &card, label,
              {.At = at,
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Fit = {8, 12},
               .Subject = format("{0} {1}", _item.Sid, _price)},
              [offer = shared_from_this()] { offer->Buy(); });
}

void ItemOffer::TryOnWeapon() const {
    PlayUiClick();
    _game.Showroom.Previews.PreviewTryOnItem(_item.DisplayName, _item.Resource, {}, -1, StageCenterX());
    RefreshLobbyHeader();
}

void ItemOffer::ToggleRing(int slot) const {
    RingBox& rings = _game.Player.Rings();
    // _ringSlot is the state from when the card was built and is not changed here; the panel
    // refresh at the end brings the new one. If equipping fails there is no sound or message, but
    // both refreshes still run.
    if (_ringSlot == slot) {
        rings.UnequipRingSlot(slot);
        PlayUiClick();
        ShowToast(format("Đã tháo [{0}] khỏi Ô Nhẫn {1}!", _title, slot + 1));
    } else if (rings.EquipRingToSlot(slot, _ringKey)) {
        PlayEquip();
        ShowToast(format("Đã đeo [{0}] vào Ô Nhẫn {1}!", _title, slot + 1));
    }
    _game.Showroom.Stage.RefreshShowroomHero();
    RefreshHeaderAndPanel();
}

// Meant for pets and badges only, since any kind but a pet writes the badge field. An empty
// resource takes the item off. The field is written before the profile sync and the showroom
// refresh, so that both run on the new value.
void ItemOffer::Wear(std::string resource) const {
    LumivexGameSystems& player = _game.Player;
    (_kind == ShopItemKind::Pet ? player.EquippedPetId : player.EquippedBadgeRes) = std::move(resource);
    player.SyncActiveCharacterProfile(true);
    _game.Showroom.Stage.RefreshShowroomHero();
}

void ItemOffer::ToggleWorn() const {
    Wear(_equipped ? "" : _item.Resource);
    PlayEquip();
    // Wear has changed the player but not this offer, so _equipped still tells the state before
    // the press. If it is true, the item has just been taken off.
    const char* verb = _equipped ? "Đã tháo " : _kind == ShopItemKind::Pet ? "Đã mang theo " : "Đã đeo ";
    ShowToast(verb + _title + "!");
    RefreshHeaderAndPanel();
}

// Passes on the price that the card shows, not one looked up at the press.
void ItemOffer::Buy() const { ReportPurchase(BuyForHero(_game.Player, _item, _title, _price)); }

// Medicine

/// -1 when it is in no slot.
int QuickSlotOf(const PlayerState& player, std::string_view itemId) {
    // An empty id finds the first empty slot, which is how EquipMedicine looks for room. Ids are
    // compared without regard to case.
    const auto& slots = player.EquippedBattleItems;
    const auto found =
        std::ranges::find_if(slots, [&](const std::string& id) { return equalCaseless(id, itemId); });
    return found == slots.end() ? -1 : static_cast<int>(found - slots.begin());
}

void EquipMedicine(LumivexGameSystems& player, const BattleQuickItemDef& item) {
    PlayEquip();
    if (const int slot = QuickSlotOf(player, item.Id); slot >= 0) {
        ShowToast(format("[{0}] đang trang bị ở Ô {1}!", item.Name, slot + kFirstBattleItemSlotNumber));
        return;
    }
    // With no empty slot the search gives -1, which is raised to 0, so the first slot becomes the
    // target although it is taken. If index 1 is the first empty one, it is used. The messages add
    // the number of the first battle slot to this index.
    const int freeSlot = std::max(0, QuickSlotOf(player, ""));
    player.BattleItems().EquipBattleQuickItem(freeSlot, item.Id);
    ShowToast(format("Đã gắn [{0}] vào Ô {1}!", item.Name, freeSlot + kFirstBattleItemSlotNumber));
    RebuildLobbyRightContent();
}

// Chests

std::string ChestPriceLine(const PcChestCatalogEntry& chest) {
    // The line is both shown and compared: BuyChests takes a difference as a sign that the chest
    // has changed. Whatever should stop an outdated purchase therefore belongs in this text. Wing
    // chests list the chances for 3 days, 7 days and permanent in place of the star and key
    // prices.
    if (chest.IsWingChest)
        return format("40 Cánh 3D (3N {0:0}% / 7N {1:0}% / VV {2:0}%) • {3:N0} V", chest.WingRateDays3,
                      chest.WingRateDays7, chest.WingRatePerm, ChestGoldPriceOf(chest));
    return format("Giá Rương: {0:N0} Vàng ({1:N0} Sao) • Khóa: {2:N0} V", ChestGoldPriceOf(chest),
                  ChestStarPriceOf(chest), chest.KeyGoldPrice);
}

// Looks the chest up by its code at the press, because its index may have changed since the card
// was built. If it is gone, or its price line differs from the one on the card, nothing is bought
// and the panel is rebuilt. The index is tested first, as a negative one must not reach ChestAt.
void BuyChests(LumivexGameSystems& player, const std::string& code, std::string_view shownPrice, int count) {
    const int chestIndex = FindPcChestCatalogIndexByCode(code);
    if (chestIndex < 0 || ChestPriceLine(ChestAt(*OfficialChestCatalog(), chestIndex)) != shownPrice) {
        RebuildLobbyRightContent();
        ShowToast("Rương vừa được cập nhật, hãy xem lại giá!");
        return;
    }
    // Kept to tell the currency afterwards: if gold falls from 5,000 to 4,000 the purchase is
    // reported as paid in gold, and if it has not fallen, in stars.
    const int goldBefore = player.LocalGold;
    const Outcome outcome = player.Chests().TryBuyPcChests(chestIndex, count);
    // The service's answer replaces both balances, so it has to charge the currency that was charged here.
    if (LumivexCloudOnlineService* cloud = SignedInCloud(); cloud && outcome)
        cloud->Shop().SyncOnlineChestPurchaseAsync(code, count,
                                                   player.LocalGold < goldBefore ? "gold" : "stars");
    ReportPurchase(outcome);
}

} // namespace

void BuildShopItemCard(Object& grid, const Anchors& at, const LobbyServices& game,
                       const ShopItemRecord& item) {
    // A copy, so that the adjusted grade reaches every part of the card while the caller's record
    // stays as it is.
    ShopItemRecord offered = item;
    const ShopItemKind kind = item.ShopTab;
    // Weapons and rings get their grade from the grade catalog. For other kinds 0 and 1 become 3,
    // 2 to 5 stay as they are, and 7 becomes 5.
    if (kind == ShopItemKind::Weapon || kind == ShopItemKind::Ring)
        offered.Grade = game.Content.Grades().ResolveItemAuthenticGrade(item.Resource, item.Grade);
    else
        offered.Grade = item.Grade < 2 ? 3 : std::min(item.Grade, 5);
    // The offer must be owned by a shared_ptr before Build runs, as shared_from_this throws
    // otherwise. After this statement only the handlers keep it alive, so it goes when they do.
    std::make_shared<ItemOffer>(game, offered)->Build(grid, at);
}

// The handlers keep references to the player and the item, so both must outlive the card; the item
// has to be a lasting record and not a temporary. Count and slot are read at the build, but
// EquipMedicine searches the slots again at the press.
void BuildShopMedicineCard(Object& grid, const Anchors& at, LumivexGameSystems& player,
                           const BattleQuickItemDef& item) {
    const int count = player.BattleItems().GetBattleMedicineCount(item.Id);
    const int slot = QuickSlotOf(player, item.Id);
    const bool equipped = slot >= 0;
    const Color& rarity = ResolveAuthenticRarityColor(item.Grade);

    Object& card = AddRarityCard(format("ShopMed_{0}", item.Id), grid, at, item.Grade, equipped, 1.3f);
    AddIconWell(card, item.Grade, {0.03f, 0.11f, 0.255f, 0.89f}, ResolveIconSprite(item));
    AddPill("CntPill", card, format("Đang có: x{0}", count),
            {.At = {0.73f, 0.66f, 0.964f, 0.89f},
             .Fill = {0.04f, 0.08f, 0.16f, 0.92f},
             .Outline = count >= 1 ? ColEmerald : rarity,
             .Ink = InkWhite});
    AddLine("Nm", card, format("{0} (Hồi {1:0}s)", item.Name, item.CooldownSec),
            {.At = {0.278f, 0.64f, 0.72f, 0.91f}, .Ink = GradientInk(rarity), .Fit = {9, 13}});
    AddLine("Eff", card, item.EffectSummaryVi,
            {.At = {0.278f, 0.36f, 0.964f, 0.63f}, .Size = 10, .Ink = kInfoInk, .Fit = {8, 11}});
    AddButton("QuickEq", &card,
              equipped ? format("ĐANG Ô {0}", slot + kFirstBattleItemSlotNumber) : "GẮN Ô 4-6",
              {.At = Anchors::Spans({0.278f, 0.555f}, kPackButtonRow),
               .Fill = equipped ? ColEmerald : ColCardActive,
               .Border = equipped ? kWhite : ColCyan,
               .Size = 10,
               .Fit = {7, 10},
               .Subject = std::string(item.Id)},
              [&player, &item] { EquipMedicine(player, item); });
    AddButton("BuyMed", &card, format("MUA x{0} ({1:N0}V)", item.ShopPackQuantity, item.ShopPackGoldPrice),
              {.At = Anchors::Spans({0.572f, 0.964f}, kPackButtonRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 11,
               .Fit = {8, 11},
               .Subject = std::string(item.Id)},
              [&player, &item] { ReportPurchase(player.BattleItems().TryBuyBattleMedicinePack(item.Id)); });
}

// Numbers below kBosses stand for the boss books, any higher one for the common book. The number
// must not be negative, because it indexes the skill table and the counts.
void BuildShopBookCard(Object& grid, LumivexGameSystems& player, int book) {
    const BossSkillDef* boss = book < kBosses ? &AllBossSkills[book] : nullptr;
    Object* card = &AddCard(format("ShopBook_{0}", book), &grid,
                            {.Outline = boss ? ColGold : ColCyan, .Thickness = 1.8f})
                        ->object();
    AddIcon("Icon", card, ArchiveSprite({boss ? boss->BookIconPath : CommonBossBookIconPath}),
            {0.03f, 0.14f, 0.28f, 0.88f});
    AddLabel("Nm", card, boss ? boss->BookName : "Sách Viễn Chinh (Chung)",
             {.At = {0.3f, 0.58f, 0.97f, 0.92f}, .Size = 15, .Align = Align::UpperLeft});
    AddLine("Sub", *card,
            boss ? format("Nâng [{0}] • Đang có: {1}", boss->Name, player.BossSkillBookCounts[book])
                 : format("Nguyên liệu chung nâng 4 Skill Boss • Đang có: {0}", player.CommonBossBookCount),
            {.At = {0.3f, 0.34f, 0.97f, 0.58f}, .Size = 12, .Font = FontStyle::Normal});
    AddButton("BuyBk", card,
              format("MUA 1 QUYỂN ({0:N0} V)", boss ? boss->ShopBookPrice : CommonBossBookPrice),
              {.At = {0.3f, 0.06f, 0.96f, 0.32f},
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 13,
               .Subject = std::to_string(book)},
              [&player, book] { ReportPurchase(player.Bosses().TryBuyBossBook(book, 1)); });
}

void BuildShopChestCard(Object& grid, const Anchors& at, LumivexGameSystems& player, int chestIndex,
                        const PcChestCatalogEntry& chest) {
    // Decides the colours of the card. A wing chest is always shown as 5; for the others a minimum
    // grade of 0 or 1 becomes 2.
    const int grade = chest.IsWingChest ? 5 : std::clamp(chest.MinGrade, 2, 5);
    const Color& rarity = ResolveAuthenticRarityColor(grade);
    // Keeps the code rather than the index, which is looked up at the tap so that it fits the
    // catalog of that moment.
    const auto openMachine = [code = chest.Code] {
        PlayUiClick();
        OpenPcChestMachineModal(FindPcChestCatalogIndexByCode(code));
    };
    // The outer lambda runs during the build and may use references. The handler it returns owns
    // the code and the price line of this card, which BuyChests compares later, and so does not
    // need the chest record any more. The player is held by reference and must outlive the card.
    const auto buy = [&](int count) {
        return [&player, code = chest.Code, price = ChestPriceLine(chest), count] {
            BuyChests(player, code, price, count);
        };
    };

    Object& card = AddRarityCard("ShopChest_" + chest.Code, grid, at, grade, false, 1.4f);
    // If the closed picture gives no sprite, the drawer icon and then a fixed picture are offered
    // instead.
    Ref<Sprite> art = TrimmedArchiveSprite(chest.ClosedSpritePath);
    if (!art) art = ArchiveSprite({chest.DrawerIconPath, "ui/skinf/skin_baoxiang_jin_02.tga"});
    MakeTappable(AddIconWell(card, grade, kIconWell, art), openMachine);
    AddPill("OwnPill", card,
            format("Có: x{0} • Khóa: x{1}", CountAt(player.OwnedChestCounts, chestIndex),
                   player.Chests().UsableKeys(chestIndex)),
            {.At = {0.695f, 0.66f, 0.966f, 0.89f},
             .Fill = {0.05f, 0.09f, 0.16f, 0.92f},
             .Outline = rarity,
             .Ink = GradientInk(rarity),
             .Size = 8});
    AddLine("Nm", card, chest.DisplayName,
            {.At = {0.278f, 0.62f, 0.685f, 0.91f}, .Size = 14, .Ink = GradientInk(rarity), .Fit = {10, 14}});
    // Both shrink rather than wrap, which would part a price from its currency.
    AddLine("Sub", card, ChestPriceLine(chest),
            {.At = {0.278f, 0.37f, 0.966f, 0.6f}, .Size = 11, .Ink = kInfoInk, .Fit = {8, 11}})
        ->setWraps(false);
    AddButton("Buy1", &card, format("Mua x1 ({0:N0} V)", ChestGoldPriceOf(chest)),
              {.At = Anchors::Spans({0.278f, 0.562f}, kPackButtonRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 11,
               .Fit = {8, 11},
               .Subject = chest.Code},
              buy(1))
        .Label->setWraps(false);
    AddButton("Buy10", &card, "Mua x10",
              {.At = Anchors::Spans({0.574f, 0.774f}, kPackButtonRow),
               .Fill = ColCardActive,
               .Size = 11,
               .Fit = {8, 11},
               .Subject = chest.Code},
              buy(10));
    AddActionButton("OpenNow", &card, "Mở",
                    {.At = Anchors::Spans({0.786f, 0.968f}, kPackButtonRow), .Size = 11}, openMachine);
}

} // namespace lumivex
