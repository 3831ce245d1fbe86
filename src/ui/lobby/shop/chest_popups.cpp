/*
 * Shows the outcome of opened chests in modal dialogs. A plain weapon list is first turned into
 * drop descriptions, so both kinds of result run through one popup: a banner, a grid with a
 * tappable cell for each drop, and a row of buttons. The reveal of a single weapon and the preview
 * of a tier's pool build their own bodies. Nothing is kept between calls; what a button needs
 * later is copied into its handler, because the arguments may be gone by the time it is pressed.
 */
#include "ui/lobby/shop/chest_popups.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/chests/chest_rewards.h"
#include "progression/items/timed_wings.h"
#include "progression/weapons/arsenal.h"
#include "ui/lobby/shop/chest_art.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// Weapons count as rare from grade 4, everything else from grade 5. A grade 4 weapon therefore
// brings the gold frame and the sound, a grade 4 item does not.
bool IsRare(const PcChestDropResult& drop) { return drop.Grade >= (drop.IsWeapon ? 4 : 5); }

// A tier out of range is pulled to the nearest name instead of reading past the array: -1 gives
// the bronze name and 7 the gold one.
std::string UpperTierName(int tier) {
    constexpr std::array<std::string_view, 3> kNames{"Rương Đồng", "Rương Bạc", "Rương Vàng"};
    return upper(kNames[std::clamp(tier, 0, 2)]);
}

void BuildBanner(Object& body, const ChestResult& result, bool hasDrops) {
    Object* banner = &AddCard("ResultBanner", &body,
                              {.At = {0.03f, 0.69f, 0.97f, 0.97f},
                               .Fill = {0.11f, 0.08f, 0.22f, 0.92f},
                               .Outline = ColGold,
                               .Thickness = 1.4f})
                          ->object();
    AddIcon("Rays", banner,
            ArchiveSprite({"ui/skinf/skin_hecheng_success_03.tga", "ui/skinf/skin_common_xingbi.tga"}),
            {0.01f, 0.02f, 0.25f, 0.98f})
        ->setColor({1, 0.85f, 0.3f, 0.35f});
    // The art is optional. A result without a chest shows just the rays, and a chest whose open
    // picture yields no sprite falls back to its closed one.
    if (result.Chest) {
        Ref<Sprite> art = TrimmedArchiveSprite(result.Chest->OpenSpritePath);
        if (!art) art = TrimmedArchiveSprite(result.Chest->ClosedSpritePath);
        AddIcon("ChestArt", banner, art, {0.03f, 0.08f, 0.23f, 0.92f});
    }
    AddLabel("Summary", banner, result.Summary,
             {.At = {0.24f, 0.36f, 0.97f, 0.9f},
              .Size = 15,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {11, 16}});
    if (!hasDrops) return;
    AddLabel("Tip", banner, "Chạm vào biểu tượng vật phẩm hoặc vũ khí bên dưới để xem chi tiết",
             {.At = {0.24f, 0.08f, 0.97f, 0.36f}, .Size = 11, .Align = Align::MiddleLeft});
}

// Positions are fractions of the dialog's body. Up to five drops share one row: three get a pitch
// of 0.9 / 3 = 0.3 and a width of 0.284, the same as a lone drop's cell. Seven make two rows with
// a pitch of 0.18; the second runs from 0.395 down to 0.15, just above the buttons, whose top is
// at 0.135. A count of zero is raised to one column, which keeps the division defined.
CellGrid DropGrid(int count) {
    constexpr int kMaxColumns = 5;
    if (count == 1) return {.Left = 0.35f, .Top = 0.65f, .Width = 0.284f, .Height = 0.46f};
    const int columns = std::clamp(count, 1, kMaxColumns);
    const float pitch = 0.9f / static_cast<float>(columns);
    const bool oneRow = count <= kMaxColumns;
    return {.Columns = columns,
            .Left = 0.058f,
            .Top = oneRow ? 0.65f : 0.655f,
            .PitchX = pitch,
            .PitchY = 0.26f,
            .Width = pitch - 0.016f,
            .Height = oneRow ? 0.46f : 0.245f};
}

// The texts are put together at the tap, so the remaining wing time and the stock total are those
// of that moment, not of the opening.
void ShowDropDetails(const PcChestDropResult& drop) {
    PlayUiClick();
    // It may be null. The wing text then says permanent, and the stock total is just the quantity
    // of this drop.
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    // Both the flag and the pointer are needed, since the tooltip gets the bare pointer. A drop
    // flagged as a weapon but without one goes on to the branches below.
    if (drop.IsWeapon && drop.Weapon) {
        OpenWeaponDetailTooltipModal(drop.Weapon.get(), nullptr);
    } else if (drop.IsWing) {
        ShowToast("★ " + drop.DisplayName + " — " + drop.DetailSummary + " • Hiện còn: " +
                  (player ? player->Wings().GetWingRemainingLabelVi(drop.ItemId) : "Vĩnh Viễn"));
    } else {
        ShowToast(format(
            "{0} (+{1}) — {2} • Tổng trong kho: {3:N0}", drop.DisplayName, drop.Quantity, drop.DetailSummary,
            player ? player->ChestPools().GetPcChestBonusItemOwnedCount(drop.ItemId) : drop.Quantity));
    }
}

Ref<Sprite> DropIcon(const PcChestDropResult& drop) {
    if (drop.IsWeapon && drop.Weapon) return ResolveWeaponIconSprite(drop.Weapon->Resource);
    const Ref<Sprite> own = ArchiveSprite({drop.IconPath});
    return own ? own : ResolveItemIconSprite(drop.ItemId);
}

void BuildDropCell(std::string_view name, Object& body, const Anchors& at, const PcChestDropResult& drop) {
    const Ref<Image> face = AddGradeCell(name, body, drop.Grade, at);
    Object* cell = &face->object();
    AddIcon("Icon", cell, DropIcon(drop), {0.14f, 0.27f, 0.86f, 0.83f});
    // Only plain items carry a count, and only from two up: three of an item read as its name with
    // x3, a single one as the bare name.
    const bool stack = !drop.IsWeapon && !drop.IsWing && drop.Quantity >= 2;
    AddLabel("Nm", cell, stack ? format("{0} x{1}", drop.DisplayName, drop.Quantity) : drop.DisplayName,
             {.At = {0.07f, 0.06f, 0.93f, 0.27f},
              .Size = 10,
              .Ink = GradientInk(ResolveGradeColor(drop.Grade)),
              .Fit = {7, 10}});
    if (drop.IsWing) {
        // Zero days stands for a wing without expiry; 7 gives a cyan badge with the number of
        // days.
        const bool permanent = drop.DurationDays == 0;
        const Ref<Image> badge = AddCard("Duration", cell,
                                         {.At = {0.34f, 0.78f, 0.93f, 0.93f},
                                          .Fill = {0.06f, 0.1f, 0.18f, 0.94f},
                                          .Outline = permanent ? ColGold : ColCyan,
                                          .Thickness = 1});
        AddLabel("Tx", &badge->object(), permanent ? "VĨNH VIỄN" : format("{0} NGÀY", drop.DurationDays),
                 {.Size = 9, .Ink = permanent ? InkGold : InkWhite, .Fit = {7, 9}});
    }
    // The handler owns a copy of the drop. The list can be a local of the caller, as in
    // OpenChestResultPopup, and is then destroyed while the popup is still open.
    MakeTappable(*face, [drop] { ShowDropDetails(drop); })->setSubject(drop.DisplayName);
}

// Closing comes first: a follow-up may open another dialog, and closing afterwards would take that
// one down as the active modal. An empty follow-up is allowed and has to be tested for, because
// calling an empty std::function throws.
std::function<void()> CloseThen(std::function<void()> followUp) {
    return [followUp = std::move(followUp)] {
        CloseActiveModal();
        if (followUp) followUp();
    };
}

// Puts the weapon into the slot that is active in the battle's loadout. The message appears only
// if the equip call succeeds, while the header is refreshed in either case, even without a battle
// controller.
void EquipReward(const WeaponRef& reward) {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (battle && battle->Weapons().Slots().EquipWeaponInstanceToSlot(
                      battle->State().Loadout->ActiveWeaponSlot, reward.get(), true))
        ShowToast("Đã trang bị " + (reward->DisplayName.empty() ? "phần thưởng" : reward->DisplayName) + "!");
    RefreshLobbyHeader();
}

// Moves nothing; it just names the store of the weapon's primary occupation. A null reward is
// accepted and gets the Guardian store and a general word for the weapon.
void ShowRewardLocation(const WeaponRef& reward) {
    const Occupation occupation =
        reward ? ResolvePrimaryOccupationForWeapon(reward->Resource) : Occupation::Guardian;
    ShowToast(format("Đã cất {0} vào kho {1}!", reward ? reward->DisplayName : "vũ khí",
                     GetOccupationShortName(occupation)));
}

} // namespace

void OpenChestRichResultPopup(ModalShell& modals, const ChestResult& result,
                              const std::vector<PcChestDropResult>& drops) {
    const bool rare = std::ranges::any_of(drops, IsRare);
    if (rare) PlayCue(&MobileSoundSynthesizer::PlayUiRefitSuccess);
    const Ref<Object> body = modals.CreateModalShell("MỞ RƯƠNG BÁU: " + upper(result.Title),
                                                     Anchors::Spans({0.14f, 0.86f}, {0.09f, 0.91f}));
    if (!body) return;
    AddCard("ResultBg", body,
            {.Fill = {0.07f, 0.09f, 0.15f, 0.98f}, .Outline = rare ? ColGold : ColCyan, .Thickness = 2});
    BuildBanner(*body, result, !drops.empty());

    const int count = static_cast<int>(drops.size());
    const CellGrid cells = DropGrid(count);
    for (int i = 0; i < count; ++i) BuildDropCell(format("Drop_{0}", i), *body, cells[i], drops[i]);

    constexpr Anchors::Span kButtonRow{0.025f, 0.135f};
    // Alone, the confirm button is centred on 0.5. With a second button the two take 0.18 to 0.48
    // and 0.52 to 0.82, again even around the middle.
    Anchors::Span confirm{0.34f, 0.66f};
    if (result.OnOpenAgain) {
        AddButton("BtnOpenAgain", body, "MỞ TIẾP",
                  {.At = Anchors::Spans({0.18f, 0.48f}, kButtonRow),
                   .Fill = ColCardActive,
                   .Border = ColCyan,
                   .Size = 14,
                   .Subject = result.Title},
                  CloseThen(result.OnOpenAgain));
        confirm = {0.52f, 0.82f};
    }
    AddButton("BtnConfirm", body, "XÁC NHẬN",
              {.At = Anchors::Spans(confirm, kButtonRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 14,
               .Subject = result.Summary},
              CloseThen(result.OnDone));
}

// Describes each weapon as a drop and leaves the drawing to the rich popup. If every entry is null
// the list stays empty, and the popup shows its banner without the tap hint.
void OpenChestResultPopup(ModalShell& modals, const ChestResult& result, const WeaponList& drops) {
    std::vector<PcChestDropResult> described;
    for (const WeaponRef& weapon : drops) {
        if (!weapon) continue;
        PcChestDropResult& drop = described.emplace_back();
        drop.IsWeapon = true;
        drop.Weapon = weapon;
        drop.DisplayName = weapon->DisplayName;
        drop.Grade = weapon->Grade;
        drop.DetailSummary = format("Vũ khí phẩm {0}★", weapon->Grade);
    }
    OpenChestRichResultPopup(modals, result, described);
}

void OpenChestRewardRevealModal(ModalShell& modals, const WeaponRef& reward, int tier,
                                std::string_view summary) {
    const Ref<Object> body = modals.CreateModalShell("CHÚC MỪNG MỞ " + UpperTierName(tier) + "!",
                                                     Anchors::Spans({0.24f, 0.76f}, {0.16f, 0.84f}));
    if (!body) return;
    const Color accent = reward ? ResolveGradeColor(reward->Grade) : ColGold;
    Object* card = &AddCard("RevealCard", body,
                            {.At = {0.08f, 0.28f, 0.92f, 0.82f},
                             .Fill = ColCardActive,
                             .Outline = accent,
                             .Thickness = 2.8f})
                        ->object();
    AddIcon("Sunburst", card, GetForgeGlowSprite(), {0.1f, 0.2f, 0.9f, 1})->setColor(accent.withAlpha(0.24f));
    AddIcon("Icon", card,
            reward ? ResolveWeaponIconSprite(reward->Resource)
                   : ArchiveSprite({"ui/skinf/lobby/baoxiang_jin.tga"}),
            {0.24f, 0.32f, 0.76f, 0.92f});
    AddLabel("RevealName", card,
             reward ? format("{0} ({1}★)", reward->DisplayName, reward->Grade) : std::string(summary),
             {.At = {0.04f, 0.04f, 0.96f, 0.3f}, .Size = 20, .Ink = GradientInk(accent), .Fit = {12, 20}});

    // Decided once, while the dialog is built, so that the button's label, colours and action
    // agree. Without a battle controller the weapon counts as not usable, and the button only
    // tells where it is stored.
    LumivexBattleController* battle = LumivexBattleController::Instance();
    const bool usable =
        battle && CanOccupationEquipOwnedWeapon(battle->Setup().SelectedOccupation, reward.get());
    const std::string subject = reward ? reward->InstanceId : "none";
    constexpr Anchors::Span kButtonRow{0.06f, 0.22f};
    AddButton("BtnEquipNow", body, usable ? "TRANG BỊ NGAY" : "LƯU ĐÚNG CLASS",
              {.At = Anchors::Spans({0.08f, 0.56f}, kButtonRow),
               .Fill = usable ? ColEmerald : ColCardGlass,
               .Border = usable ? kWhite : ColTextDim,
               .Size = 16,
               .Subject = subject},
              [reward, usable] {
                  if (usable)
                      EquipReward(reward);
                  else
                      ShowRewardLocation(reward);
                  CloseActiveModal();
              });
    // The weapon already belongs to the player, so keeping it needs no more than closing the
    // dialog.
    AddButton("BtnKeep", body, "CẤT VÀO KHO",
              {.At = Anchors::Spans({0.6f, 0.92f}, kButtonRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Size = 16,
               .Subject = subject},
              CloseThen({}));
}

// Lists the tier's pool for the occupation that the lobby gives at this moment, one card for each
// entry. Entries are read without a null test, so the pool must contain none.
void OpenChestPreviewModal(ModalShell& modals, int tier) {
    const auto game = FindLobbyServices();
    if (!game) return;
    const Ref<Object> body = modals.CreateModalShell("DANH SÁCH VŨ KHÍ TRONG " + UpperTierName(tier),
                                                     Anchors::Spans({0.14f, 0.86f}, {0.1f, 0.9f}));
    if (!body) return;
    const Ref<Object> grid = CreateScrollGrid(body, {0.03f, 0.04f, 0.97f, 0.84f}, 3, {280, 96}, {10, 10});
    for (const ShopItemRef& item :
         game->Player.ChestPools().GetOfficialChestPreviewPool(tier, game->Occupation())) {
        const Color& rarity = ResolveGradeColor(item->Grade);
        Object* card =
            &AddCard(format("Preview_{0}", item->Sid), grid, {.Outline = rarity, .Thickness = 1.6f})
                 ->object();
        AddIcon("Icon", card, ResolveWeaponIconSprite(item->Resource), {0.04f, 0.14f, 0.36f, 0.86f});
        AddLabel("Nm", card, item->DisplayName,
                 {.At = {0.38f, 0.44f, 0.96f, 0.9f}, .Align = Align::UpperLeft, .Fit = {9, 13}});
        AddLabel("Grade", card, format("Phẩm {0}★ • Chính Hãng", item->Grade),
                 {.At = {0.38f, 0.1f, 0.96f, 0.42f},
                  .Size = 11,
                  .Ink = GradientInk(rarity),
                  .Align = Align::LowerLeft});
    }
}

} // namespace lumivex
