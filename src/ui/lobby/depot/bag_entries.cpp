/*
 * Turns the player's belongings and the content catalogs into the flat list of entries that the
 * bag shows for one folder. Each folder runs its builders in a fixed order, and they append to the
 * same list, so the call order is the display order. Texts, equipped flags and slot numbers are
 * worked out at build time and go stale when the player state changes, while icons are callables
 * that look up their sprite when invoked. Several builders first tidy the state they read, such as
 * expired wings or unregistered custom cards, so building a list is not free of side effects. The
 * file also gives entries their identity strings and draws the corner mark for equipped ones.
 */
#include "ui/lobby/depot/bag_entries.h"

#include "avatar/card_portraits.h"
#include "battle/state/battle_tables.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/wing_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/cards/avatar_cards.h"
#include "progression/cards/card_gems.h"
#include "progression/chests/chest_catalog.h"
#include "progression/game_systems.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/items/timed_wings.h"
#include "progression/profiles/class_profiles.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/showroom_access.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/builders.h"

#include <algorithm>
#include <array>
#include <tuple>

namespace lumivex {

using namespace eng;
using Kind = V539BagEntryKind;

namespace {

constexpr std::string_view kPetIconPath = "ui/skinf/skin_pet_icon01.tga";

auto ItemIcon(const std::string& resource) {
    // The callable holds its own copy of the name, so it may outlive the string it was made from.
    return [resource] { return ResolveItemIconSprite(resource); };
}

// Equipment

V539BagSlotItem WeaponEntry(const LobbyServices& game, const WeaponRef& weapon) {
    const Occupation occ = game.Occupation();
    const bool usable = CanOccupationEquipOwnedWeapon(occ, weapon.get());
    // A weapon of another class gets -1 without a lookup, so it is never shown as equipped for the
    // current class.
    const int slot = usable ? game.Player.Weapons().FindEquippedSlotForInstance(occ, weapon->InstanceId) : -1;
    const std::string owner = WeaponClassLabel(weapon->Resource, "4 Phái");
    V539BagSlotItem entry{
        .Kind = Kind::Weapon,
        .Title = weapon->DisplayName,
        .SubInfo = format("{0} • ST: {1} • {2} • Độ bền: {3}/100",
                          usable ? "[" + owner + "]" : "<color=#FF8E7A>[Khác Phái: " + owner + "]</color>",
                          game.Player.Stats().ComputeWeaponEffectiveDisplayDamage(weapon.get()),
                          ResolveAuthenticRarityLabelVi(weapon->Grade), weapon->Durability),
        .Icon = [weapon] { return ResolveWeaponIconSprite(weapon->Resource); },
        .Grade = weapon->Grade,
        .IsEquipped = slot >= 0,
        .EquippedSlotHint = slot,
        .RefitLevel = weapon->RefitLevel,
        .WeaponInst = weapon,
        .ResourceId = weapon->Resource};
    // Added to the title after the entry is built, so an unrefitted weapon keeps its plain name
    // and one at level 3 ends in (+3).
    if (weapon->RefitLevel > 0) entry.Title += format(" (+{0})", weapon->RefitLevel);
    // The no-break space keeps the slot label and its number on one line. Slot 0 is shown as 1.
    if (slot >= 0) entry.SubInfo += format(" • Đang gắn Ô\u00A0{0}", slot + 1);
    return entry;
}

void AddWeapons(const LobbyServices& game, BagEntries& entries) {
    // Any number above the real slot indices would do for kUnequipped; it sorts weapons that are
    // in no slot behind the equipped ones.
    constexpr int kUnequipped = 99, kFullDurability = 100;
    const Occupation occ = game.Occupation();
    // Has to run before the slot lookups below, because both the order and the labels are built
    // from them.
    game.Player.Profiles().EnsureUniqueEquippedSlots(occ);
    const Arsenal& arsenal = game.Player.Weapons();

    struct Ranked {
        // Compared from left to right: slot, then usable before unusable (false sorts before
        // true), then grade, refit level and subtype. Grade and refit level are negated so that
        // high values come first: an unequipped grade 5 at +0 gives -5 and beats a grade 4 at +9
        // with -4, since the refit level is compared only when the grades tie.
        std::tuple<int, bool, int, int, int> Key; ///< the smallest comes first
        WeaponRef Weapon;
    };
    std::vector<Ranked> ranked;
    for (const WeaponRef& weapon : arsenal.GetAllOwnedWeaponsAcrossAllClasses()) {
        if (!weapon) continue;
        // Writes to the owned weapon itself, not to a copy for display, so a weapon at 0 or less
        // is back at 100 once the bag has been listed. It happens before WeaponEntry prints the
        // durability.
        if (weapon->Durability <= 0) weapon->Durability = kFullDurability;
        const int slot = arsenal.FindEquippedSlotForInstance(occ, weapon->InstanceId);
        ranked.push_back({{slot < 0 ? kUnequipped : slot, !CanOccupationEquipOwnedWeapon(occ, weapon.get()),
                           -weapon->Grade, -weapon->RefitLevel, weapon->Subtype},
                          weapon});
    }
    // Stable, so weapons with equal keys keep the arsenal's order and don't jump about between
    // rebuilds.
    std::ranges::stable_sort(ranked, {}, &Ranked::Key);
    for (const Ranked& one : ranked) entries.push_back(WeaponEntry(game, one.Weapon));
}

void AddWings(const LobbyServices& game, BagEntries& entries) {
    TimedWings& wings = game.Player.Wings();
    // Runs before the ownership checks, so that wings whose time is up are not listed.
    wings.PruneExpiredWings();
    const std::string worn = ExtractWingToken(game.Player.EquippedWingId);
    for (const ModelCatalogItem& model : game.Content.Models().WingModels) {
        // Ownership and wearing are compared by this token instead of the full model id. When the
        // id yields no token, the model's name takes its place.
        std::string token = ExtractWingToken(model.Id);
        if (token.empty()) token = model.Name;
        if (!wings.HasOwnedWingByToken(token)) continue;
        const WingFlightSpec flight = game.Content.Wings().ResolveWingFlightSpec(model.Id);
        // The title falls back to the upper-case token when no canonical name is found. An empty
        // worn token is ruled out before the comparison, so no wing is marked while none is worn.
        entries.push_back(
            {.Kind = Kind::Wing,
             .Title = TryResolveCanonicalWingVietnameseName(model.Id).value_or("Cánh " + upper(token)),
             .SubInfo = format("[{0}] • {1} ({2:0.#}s / Hồi {3:0}s) • +{4} HP",
                               wings.GetWingRemainingLabelVi(token), flight.MechanismLabelVi, flight.Duration,
                               flight.Cooldown, GetWingStatBonuses(model.Id).Hp),
             .Icon = ItemIcon(model.Id),
             .Grade = game.Content.Grades().ResolveItemAuthenticGrade(model.Id, 4),
             .IsEquipped = !worn.empty() && equalCaseless(worn, token),
             .ResourceId = model.Id});
    }
}

void AddRings(const LobbyServices& game, BagEntries& entries) {
    const RingBox& rings = game.Player.Rings();
    // Walks the catalog, not the owned set, so rows follow the catalog's order and an owned ring
    // that the catalog lacks gets no row.
    for (const std::string& ring : game.Content.Models().RingResources) {
        if (ring.empty() || !game.Player.OwnedRings.contains(ring)) continue;
        // The first slot is asked first, so a ring found in both is shown in slot 0. ToggleRing
        // later takes the ring off the slot stored here.
        const int slot = rings.IsRingEquippedInSlot(0, ring)   ? 0
                         : rings.IsRingEquippedInSlot(1, ring) ? 1
                                                               : -1;
        const RingBonuses bonus = GetRingStatBonuses(ring);
        // Crit chance and damage are fractions, so they are multiplied by 100 for display: 0.05
        // reads as 5%. The HP bonus is printed as it is.
        entries.push_back({.Kind = Kind::Ring,
                           .Title = game.Content.Texts().ResolveShopItemDisplayByResource(
                               ring, "Nhẫn " + upper(replaceAll(ring, "_indie", ""))),
                           .SubInfo = format("+{0} HP • +{1:F1}% Bạo • +{2:F1}% ST", bonus.Hp,
                                             bonus.CritChance * 100, bonus.Damage * 100),
                           .Icon = ItemIcon(ring),
                           .Grade = game.Content.Grades().ResolveItemAuthenticGrade(ring, 3),
                           .IsEquipped = slot >= 0,
                           .EquippedSlotHint = slot,
                           .ResourceId = ring});
    }
}

void AddBadges(const LobbyServices& game, BagEntries& entries) {
    for (const std::string& badge : game.Content.Models().BadgeResources) {
        // Skips blank catalog rows as well as badges the player doesn't own.
        if (badge.empty() || !game.Player.OwnedBadges.contains(badge)) continue;
        const BadgeBonuses bonus = GetBadgeStatBonuses(badge);
        // Defence and speed are fractions like the ring bonuses, and the grade is the same for all
        // badges. There is one badge at a time, so no slot hint is set.
        entries.push_back({.Kind = Kind::Badge,
                           .Title = game.Content.Texts().ResolveShopItemDisplayByResource(
                               badge, "Huy Hiệu " + upper(badge)),
                           .SubInfo = format("+{0} HP • +{1:F1}% Giáp • +{2:F1}% Tốc chạy", bonus.Hp,
                                             bonus.Defence * 100, bonus.Speed * 100),
                           .Icon = ItemIcon(badge),
                           .Grade = 3,
                           .IsEquipped = equalCaseless(game.Player.EquippedBadgeRes, badge),
                           .ResourceId = badge});
    }
}

void AddPets(const LobbyServices& game, BagEntries& entries) {
    for (const ModelCatalogItem& model : game.Content.Models().PetModels) {
        if (!game.Player.OwnedPets.contains(model.Id)) continue;
        // Copies the id instead of holding on to the loop's model. A pet without a sprite of its
        // own gets the shared pet icon.
        const auto icon = [id = model.Id] {
            const Ref<Sprite> own = ResolveItemIconSprite(id);
            return own ? own : ArchiveSprite({kPetIconPath});
        };
        // The level belongs to the player, not to the pet, so all pets show the same one.
        entries.push_back({.Kind = Kind::Pet,
                           .Title = TryResolveCanonicalPetVietnameseName(model.Id, model.Name),
                           .SubInfo = format("Cấp Pet Lv.{0} • Đồng hành 3D theo sau", game.Player.PetLevel),
                           .Icon = icon,
                           .Grade = 4,
                           .IsEquipped = equalCaseless(game.Player.EquippedPetId, model.Id),
                           .ResourceId = model.Id});
    }
}

// Items

void AddBattleItems(const LobbyServices& game, BagEntries& entries) {
    const auto& slots = game.Player.EquippedBattleItems;
    // Taken by reference on purpose: the icon callable and MedicineDef both keep pointing at the
    // table's element after this function returns, so the table must outlive the entries.
    for (const BattleQuickItemDef& item : AllBattleQuickItems) {
        const int count = game.Player.BattleItems().GetBattleMedicineCount(item.Id);
        // Ignores case, and the first matching slot wins.
        const auto found =
            std::ranges::find_if(slots, [&](const std::string& id) { return equalCaseless(id, item.Id); });
        const int slot = found == slots.end() ? -1 : static_cast<int>(found - slots.begin());
        // An item that has run out stays listed while it sits in a slot, so that the player can
        // still take it off.
        if (count <= 0 && slot < 0) continue;
        std::string info = format("{0} • Hồi {1:0}s", item.EffectSummaryVi, item.CooldownSec);
        if (slot >= 0) info += format(" • Đang ở Ô {0}", slot + kFirstBattleItemSlotNumber);
        // The stack count is at least 1: a slotted item with 0 left is shown as 1, the case let
        // through by the check above.
        entries.push_back({.Kind = Kind::BattleMedicine,
                           .Title = std::string(item.Name),
                           .SubInfo = info,
                           .Icon = [&item] { return ResolveIconSprite(item); },
                           .Grade = item.Grade,
                           .IsEquipped = slot >= 0,
                           .EquippedSlotHint = slot,
                           .StackCount = std::max(count, 1),
                           .ResourceId = std::string(item.Id),
                           .MedicineDef = &item});
    }
}

void AddChests(const PlayerState& player, BagEntries& entries) {
    constexpr std::size_t kTreasureChests = 3;
    // The shared pointer keeps the catalog alive for the whole loop, in which chest refers into
    // it.
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    // Catalog and counts are matched by index, and either may be the longer one, so the loop stops
    // at the shorter.
    for (std::size_t i = 0; i < std::min(catalog->size(), player.OwnedChestCounts.size()); ++i) {
        const PcChestCatalogEntry& chest = (*catalog)[i];
        if (player.OwnedChestCounts[i] <= 0) continue;
        // Captures the two paths and not the chest, because this function's hold on the catalog
        // ends when it returns.
        const auto icon = [closed = chest.ClosedSpritePath, drawer = chest.DrawerIconPath] {
            return ArchiveSprite({closed, drawer, "ui/skinf/lobby/baoxiang_jin.tga"});
        };
        // Indices 0 to 2 get grade 4 and later ones grade 5, so reordering the catalog changes the
        // colours. ChestIndex is the catalog position that the chest window is opened with.
        entries.push_back({.Kind = Kind::Chest,
                           .Title = chest.DisplayName,
                           .SubInfo = "Bấm [⬆ Mở Rương] để quay thưởng vũ khí & vật phẩm hiếm!",
                           .Icon = icon,
                           .Grade = i < kTreasureChests ? 4 : 5,
                           .StackCount = player.OwnedChestCounts[i],
                           .ChestIndex = static_cast<int>(i)});
    }
}

// One kind of material. Count points to the PlayerState member that holds the amount, so a single
// loop can read them all.
struct MaterialRow {
    std::string_view Title, Description, IconPath;
    int PlayerState::*Count;
    int Grade;
};
// The order here is the order in the bag. A new material needs a row here and an int counter in
// PlayerState.
constexpr std::array<MaterialRow, 9> kMaterials{{
    {"Chìa Khóa Rương Báu", "Dùng mở các loại Rương Báu Lumivex", "ui/skinf/skin_baoxiang_yaoshi_jin_02.tga",
     &PlayerState::ChestKeys, 4},
    {"Thép Xịn Cường Hóa", "Nguyên liệu Cường Hóa (UP-01) & Ghép Vũ Khí (UP-02)", kSteelIconPath,
     &PlayerState::SteelCount, 3},
    {"Hợp Kim Composite", "Nguyên liệu nâng cấp vũ khí công nghệ cao", "ui/skinf/lobby/wim_composite.tga",
     &PlayerState::CompositeCount, 3},
    {"Bánh Răng May Mắn", "Tăng tỷ lệ bạo kích EXP khi Cường Hóa vũ khí", "ui/skinf/lobby/intensify_luck.tga",
     &PlayerState::LuckGearCount, 4},
    {"Dầu Kế Thừa Kinh Nghiệm", "Chuyển 100% cấp Cường Hóa sang vũ khí khác",
     "ui/skinf/lobby/intensify_translation.tga", &PlayerState::TranslationGearCount, 5},
    {"Đá Mài Thuộc Tính", "Dùng tẩy & ghép dòng thuộc tính phụ UP-02",
     "ui/skinf/lobby/intensify_abrasive.tga", &PlayerState::AbrasiveCount, 3},
    {"Khóa Thuộc Tính", "Giữ cố định dòng thuộc tính quý khi Ghép Vũ Khí",
     "ui/skinf/lobby/intensify_lock.tga", &PlayerState::PropertyLockCount, 4},
    {"Mũi Khoan Khảm Ngọc", "Đục lỗ khảm Ngọc trên Thẻ Avatar", "ui/skinf/lobby/gem_drill.tga",
     &PlayerState::SocketDrillCount, 4},
    {"Sách Tinh Thông Viễn Chinh", "Dùng nâng cấp Kỹ Năng Boss tại bảng Tinh Thông",
     "ui/skinf/lobby/skillbook_common.tga", &PlayerState::CommonBossBookCount, 4},
}};

void AddMaterials(const PlayerState& player, BagEntries& entries) {
    for (const MaterialRow& row : kMaterials) {
        // Reads the counter that the row names: the row for SteelCount yields player.SteelCount.
        const int count = player.*row.Count;
        if (count <= 0) continue;
        entries.push_back({.Kind = Kind::Material,
                           .Title = std::string(row.Title),
                           .SubInfo = format("{0} • Số lượng: x{1}", row.Description, count),
                           .Icon =
                               [&row] {
                                   // The reference to the row stays valid after the loop because
                                   // kMaterials lives as long as the program.
                                   return ArchiveSprite({row.IconPath, kSteelIconPath});
                               },
                           .Grade = row.Grade,
                           .StackCount = count});
    }
}

// Gestures and cards

void AddGestures(const LobbyServices& game, BagEntries& entries) {
    constexpr std::array<std::string_view, 4> kSpareIcons{kPetIconPath, "ui/skinf/skin_common_xunzhang.tga",
                                                          "ui/skinf/skin_sign_icon03.tga",
                                                          "ui/skinf/skin_common_online_award.tga"};
    // The pose the showroom hero holds now; the gesture with the same clip key is marked as
    // equipped.
    const std::string& pose = game.Showroom.Shown.ShowroomPoseKey;
    const std::span<const OfficialGestureOption> gestures = OfficialOriginalAvatarGestures();
    for (std::size_t i = 0; i < gestures.size(); ++i) {
        const OfficialGestureOption& gesture = gestures[i];
        // Spare icons are dealt out in turn by position: with four of them, gesture 5 gets the one
        // at index 1.
        const auto icon = [own = gesture.IconPath, spare = kSpareIcons[i % kSpareIcons.size()]] {
            return ArchiveSprite({own, spare});
        };
        // Shows the first chat trigger, or a general one if the gesture has none; front() must not
        // be called on an empty list.
        const std::string trigger(gesture.ChatTriggers.empty() ? "/emote" : gesture.ChatTriggers.front());
        // The grade depends on position alone: indices 0, 3, 6 and so on get 4, the others 3.
        // There is no ResourceId, so Id() tells gestures apart by clip key.
        entries.push_back(
            {.Kind = Kind::Emotion,
             .Title = std::string(kGestureTitlePrefix).append(gesture.DisplayName),
             .SubInfo = "Lệnh chat nhanh: " + trigger + " • Chạm để nhân vật biểu diễn 3D ngay!",
             .Icon = icon,
             .Grade = i % 3 == 0 ? 4 : 3,
             .IsEquipped = equalCaseless(pose, gesture.ClipKey),
             .GestureClipKey = std::string(gesture.ClipKey)});
    }
}

void AddCards(const LobbyServices& game, BagEntries& entries) {
    // Must come before the loop, so that the player's own cards are in the store's list when it is
    // read.
    game.Player.Cards().EnsureCustomAvatarCardsRegistered(&game.Content);
    const std::vector<AvatarCardRef>& cards = game.Content.Cards().AvatarCards;
    // The index counts skipped cards too, because it is kept as the position in the store's list
    // and not in the bag. If cards 0 and 1 are skipped, the first row carries index 2, which is
    // what wearing the card needs.
    for (int index = 0; index < std::ssize(cards); ++index) {
        const AvatarCardRef& card = cards[index];
        if (!card) continue;
        const bool custom = IsCustomCreatedAvatarCard(card->Sid);
        // Custom cards are listed without an ownership record; the others need their Sid in the
        // owned set.
        if (!custom && !game.Player.OwnedCardSids.contains(card->Sid)) continue;
        // Rounded to the nearest whole number with halves going to the even one, so 0.5 becomes 0
        // and the row shows the hint about sockets instead of a bonus, while 1.5 becomes 2.
        const int hp = roundEven(game.Player.Gems().GetCardGemStatBonuses(card->Sid).Hp);
        // Holds its own reference to the card, so the card stays alive as long as the icon does. A
        // generic card sprite stands in when no portrait comes back.
        const auto icon = [card] {
            const Ref<Sprite> portrait = RenderAvatarCardPortraitSprite(card.get(), false);
            return portrait ? portrait : ArchiveSprite({"ui/skinf/skin_avatarcard.tga"});
        };
        // Grades below 2 are shown as 3, grades 2 to 5 stay as they are, and higher ones are
        // capped at 5: 1 gives 3, 2 gives 2, 7 gives 5.
        entries.push_back(
            {.Kind = Kind::AvatarCard,
             .Title = card->DisplayName.empty() ? format("Thẻ Avatar #{0}", card->Sid) : card->DisplayName,
             .SubInfo = (custom ? "Thẻ Avatar Tự Tạo (DIY) • " : "Thẻ Avatar Bản Gốc • ") +
                        (hp >= 1 ? format("+{0} HP Ngọc Khảm", hp) : "Có thể khảm 5 Ngọc"),
             .Icon = icon,
             .Grade = card->Grade < 2 ? 3 : std::min(card->Grade, 5),
             .IsEquipped = index == game.WornCardIndex(),
             .AvatarCardListIdx = index,
             .AvatarCardDef = card});
    }
}

// Colour of one point of the corner mark, with both coordinates from 0 to 1. The triangle fills
// the corner at (0, 0) and ends at the diagonal from (1, 0) to (0, 1).
Color TrianglePixel(float fx, float fy) {
    constexpr float kOutside = -0.025f, kRim = 0.03f, kBevel = 0.085f;
    // 1 at the corner, 0 on the diagonal and negative beyond it. The point (0.5, 0.4) has depth
    // 0.1 and lies just inside the bevel.
    const float depth = 1 - (fx + fy);
    // Keeps a thin strip beyond the diagonal, down to -0.025, to leave room for the soft edge.
    if (depth < kOutside) return kTransparent;
    // From the diagonal inwards: a dark rim up to 0.03, a bright bevel up to 0.085, then gold that
    // gets lighter as fy grows and fx shrinks. At (0, 0) the blend is 0.3, at (0, 0.9) it is 0.93.
    const Color band = depth < kRim     ? Color(0.16f, 0.09f, 0.02f, 0.96f)
                       : depth < kBevel ? Color(1, 0.95f, 0.62f, 1)
                                        : Mix({0.76f, 0.44f, 0.06f, 0.98f}, {1, 0.84f, 0.28f, 0.98f},
                                              clamp01(0.7f * fy + 0.3f * (1 - fx)));
    // Smooths the slanted edge: the factor is 0 at depth -0.025, 0.7 on the diagonal, and reaches
    // 1 at about 0.011, so the inside keeps its full colour.
    return Faded(band, clamp01((depth - kOutside) * 28));
}

} // namespace

std::string V539BagSlotItem::Id() const {
    // Takes the first name that is set. An instance id comes before the resource, so two weapons
    // of the same model stay distinct; chests and materials have neither resource nor clip key and
    // fall back to the title.
    const std::string& own = WeaponInst                ? WeaponInst->InstanceId
                             : !ResourceId.empty()     ? ResourceId
                             : !GestureClipKey.empty() ? GestureClipKey
                                                       : Title;
    // Kind is the member here, not the alias of that name at the top. The number is the card's Sid
    // if there is a card and the chest index otherwise.
    return format("{0} {1} {2}", static_cast<int>(Kind), AvatarCardDef ? AvatarCardDef->Sid : ChestIndex,
                  own);
}

std::string V539BagSlotItem::Subject() const {
    // Adds what can change while the entry stays the same one, so equipping or refitting a weapon
    // alters this string but not Id().
    return format("{0} +{1} {2} {3}", Id(), RefitLevel, IsEquipped, EquippedSlotHint);
}

// Returns a fresh list with the groups in the order called below.
BagEntries BuildV539BagEntriesForTab(BagFolder folder, const LobbyServices& game) {
    BagEntries entries;
    // Just saves regrowing the list; more than 64 entries are fine.
    entries.reserve(64);
    switch (folder) {
    case BagFolder::Equipment:
        AddWeapons(game, entries);
        AddWings(game, entries);
        AddRings(game, entries);
        AddBadges(game, entries);
        AddPets(game, entries);
        break;
    case BagFolder::Items:
        AddBattleItems(game, entries);
        AddChests(game.Player, entries);
        AddMaterials(game.Player, entries);
        break;
    case BagFolder::Emotions:
        AddGestures(game, entries);
        break;
    // Any folder not named above shows the avatar cards.
    default:
        AddCards(game, entries);
    }
    return entries;
}

Ref<Sprite> GetV539EquippedCornerTriangleSprite() {
    static constexpr std::string_view kName = "v539_eq_corner_triangle";
    // The same name serves as the cache key and as the sprite's name, so the bitmap needn't be
    // drawn for each equipped entry.
    return CachedSprite(kName, [] {
        constexpr int kSize = 64;
        const auto pixel = [](int x, int y) {
            // Divides by 63, not 64, so the pixels 0 and 63 land exactly on 0 and 1. The
            // conversion comes before the division, since whole numbers would give 0 for all but
            // the last pixel.
            return TrianglePixel(Number(x) / (kSize - 1), Number(y) / (kSize - 1));
        };
        return CutSprite(DrawBitmap(kSize, kSize, pixel), kName);
    });
}

} // namespace lumivex
