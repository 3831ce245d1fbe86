/*
 * Supplies the parts that the workshop pages are put together from: weapon slots and grids,
 * material cells, frames, pagers, result overlays and lookups of weapons and cards. Nothing is
 * remembered here between builds. The caller passes its page numbers and toggles by reference or
 * pointer, a tap writes to them, and the rebuild that follows draws the panel again from the new
 * values. The card lookups expect a list without null entries, which is what `ListWorkshopCards`
 * returns.
 */
#include "ui/lobby/workshop/workshop_widgets.h"

#include "battle/state/battle_queries.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/item_grades.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "progression/weapons/weapon_workshop.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/item_slots.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/weapon_slot_visuals.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// `action` must not be empty, since the wrapper calls it unchecked. It runs after the sound and
// may rebuild the panel.
std::function<void()> WithClick(std::function<void()> action) {
    return [action = std::move(action)] {
        PlayUiClick();
        action();
    };
}

void AddCheckBox(Object* cell, bool& value) {
    const Ref<Image> box = AddSquare("Chk", cell, nullptr, {0.4f, 0.52f, 0.57f, 0.94f});
    box->setColor(value ? ColEmerald : Color(0.2f, 0.21f, 0.24f, 1));
    AddOutline(&box->object(), ColGold, 1);
    if (value) AddLabel("Mark", &box->object(), "✓", {.Size = 12});
    // The box alone is too small for a finger.
    const Ref<Image> reach = AddTouchArea("Reach", &box->object(), {-0.3f, -0.1f, 1.6f, 1.3f});
    // The anchors run from -0.3 to 1.6 across and from -0.1 to 1.3 upwards, so the area is 1.9
    // times as wide and 1.4 times as high as the box.
    reach->object().moveToFirst();
    MakeTappable(*box, WithClick([&value] {
        value = !value;
        RebuildLobbyRightContent();
    }));
}

} // namespace

// Weapons

WeaponRef FindListed(const WeaponList& weapons, std::string_view instanceId) {
    // The projection reads the id through each pointer, so the list must hold no null.
    const auto found = std::ranges::find(weapons, instanceId, &OwnedWeaponInstance::InstanceId);
    return found == weapons.end() ? nullptr : *found;
}

std::string InstanceIdOf(const WeaponRef& weapon) { return weapon ? weapon->InstanceId : ""; }

// Experience counts by itself: a weapon at level 0 with 10 experience has progress.
bool HasRefitProgress(const OwnedWeaponInstance& weapon) {
    return weapon.RefitLevel > 0 || weapon.RefitExp > 0;
}

std::string NameWithLevel(const OwnedWeaponInstance& weapon, int level) {
    return format("{0} (+{1})", literal(weapon.DisplayName), level);
}

void AddWeaponImage(Object* slot, const OwnedWeaponInstance& weapon, int level, float badgeSize) {
    AddIcon("Icon", slot, ResolveWeaponIconSprite(weapon.Resource), {0.08f, 0.1f, 0.92f, 0.9f});
    UpdateOrAttachWeaponLvBadge(slot, level, badgeSize);
}

// Shows `style.Level`, not the weapon's own level. Without a weapon the slot takes grade 0 and a
// grey outline, and `style.Border` and `style.Level` go unused.
Ref<Image> CreateSquareFittedWeaponPedestal(std::string_view name, Object* parent,
                                            const OwnedWeaponInstance* weapon, const PedestalStyle& style,
                                            std::function<void()> onClick) {
    const int grade = weapon ? weapon->Grade : 0;
    const Ref<Image> pedestal =
        AddSquare(name, parent, GetHarmonizedBattlefieldRaritySlotSprite(grade, style.Selected), style.At);
    Object* slot = &pedestal->object();
    AddOutline(slot, weapon ? style.Border : Color(0.36f, 0.38f, 0.44f, 0.72f), style.Selected ? 2.4f : 1.4f);
    if (weapon) {
        AddWeaponImage(slot, *weapon, style.Level, 20);
    } else {
        pedestal->setColor({0.55f, 0.58f, 0.65f, 0.65f});
        AddLabel("Plus", slot, "+", {.Size = 22, .Ink = {0.7f, 0.76f, 0.86f, 0.55f}});
    }
    // The test has to come before the wrapping: `WithClick` gives a callable result even for an
    // empty function, and a tap would then throw.
    if (onClick) MakeTappable(*pedestal, WithClick(std::move(onClick)));
    return pedestal;
}

void BuildWorkshopWeaponGridPage(Object* box, const WeaponList& weapons, const WeaponGridStyle& style,
                                 int& page, const std::function<void(const OwnedWeaponInstance&)>& onSelect) {
    const int pageSize = style.Columns * style.Rows;
    // Clamping comes first because the indices below and the pager rely on a page in range, and
    // the list may have shrunk since the page was stored.
    const int pages = ClampPage(page, static_cast<int>(weapons.size()), pageSize).PageCount;
    for (int i = 0; i < pageSize; ++i) {
        // With 3 columns and 3 rows, slot 4 of page 1 is weapon 1 * 9 + 4 = 13, in row 1 and
        // column 1.
        const int index = page * pageSize + i, row = i / style.Columns, column = i % style.Columns;
        const WeaponRef weapon = index < std::ssize(weapons) ? weapons[index] : nullptr;
        const bool selected = weapon && weapon->InstanceId == style.SelectedId;
        const int grade = weapon ? weapon->Grade : 0;
        const Ref<Object> cell = CreateFullscreenPanel(format("WCell_{0}_{1}", row, column), box);
        // The cells keep between 0.14 and 0.89 of the height, clear of the pager, which ends at
        // 0.115, and of the column title, which starts at 0.905.
        SetAnchors(cell.get(),
                   GridSlot(i, {style.Columns, style.Rows}, {0.03f, 0.14f, 0.97f, 0.89f}, {0.008f, 0.012f}));
        const Ref<Image> slot =
            AddSquare(format("WSlot_{0}_{1}", row, column), cell,
                      GetHarmonizedBattlefieldRaritySlotSprite(grade, selected), {0.03f, 0, 0.97f, 1});
        // Slots past the last weapon are drawn dimmed and take no taps, so a short page keeps the
        // shape of the grid.
        if (!weapon) {
            slot->setColor({0.5f, 0.54f, 0.6f, 0.52f});
            AddOutline(&slot->object(), {0.28f, 0.3f, 0.35f, 0.5f}, 1);
            continue;
        }
        AddOutline(&slot->object(), selected ? style.SelectedOutline : ResolveAuthenticRarityColor(grade),
                   selected ? 2.3f : 1);
        AddWeaponImage(&slot->object(), *weapon, weapon->RefitLevel, kSmallBadgeSize);
        // Both captures are copies: `onSelect` is only a reference to the caller's function, and
        // the shared pointer keeps the weapon alive until the tap.
        MakeTappable(*slot, WithClick([onSelect, weapon] {
            onSelect(*weapon);
            RebuildLobbyRightContent();
        }));
    }
    AddColumnPager(box, page, pages);
}

// Materials

void BuildWorkshopMaterialCell(const LobbyServices& game, Object* parent, const Anchors& at,
                               const MaterialCell& cell) {
    // `sold` means that the material can be bought here, not that it is gone. A need of 0 counts
    // as enough even with none in stock.
    const bool enough = cell.Have >= cell.Need, sold = !cell.BuyKey.empty();
    Object* card = AddDarkBox(cell.Name, parent, at,
                              enough ? Color(0.46f, 0.68f, 0.48f, 0.85f) : Color(0.48f, 0.38f, 0.28f, 0.85f));
    Object* frame = &AddSquare("Frame", card, nullptr, {0.03f, 0.08f, 0.37f, 0.92f})->object();
    AddOutline(frame, enough ? ColEmerald : ColGoldDark, 1);
    AddIcon("Icon", frame, ArchiveSprite({cell.IconPath}), {0.12f, 0.24f, 0.88f, 0.96f});
    AddLabel("Count", frame, format("{0}/{1}", cell.Have, cell.Need),
             {.At = {-0.04f, 0, 1.04f, 0.32f},
              .Size = 10,
              .Ink = enough ? ColRarityGreen : kShortageRed,
              .Fit = {7, 10}});
    // The label makes way for its neighbours: it starts at 0.6 beside a check box, which ends at
    // 0.57, and at 0.5 of the height above the buy button, which ends at 0.47.
    AddLabel("Lbl", card, cell.Label,
             {.At = {cell.Toggle ? 0.6f : 0.4f, sold ? 0.5f : 0.08f, 0.98f, 0.95f},
              .Size = 11,
              .Align = Align::MiddleLeft,
              .Fit = {8, 11}});
    if (cell.Toggle) AddCheckBox(card, *cell.Toggle);
    if (!sold) return;
    // The handler copies only the view of the key, not its characters, so the text must outlive
    // the button; a literal does.
    AddButton("Buy", card, "Mua",
              {.At = {0.4f, 0.08f, 0.96f, 0.47f},
               .Fill = ColCrimson,
               .Size = 9,
               .Subject = std::string(cell.BuyKey)},
              WithClick([game, key = cell.BuyKey] {
                  ReportAndRefresh(game.Player.Workshop().TryBuyWorkshopMaterial(key));
              }));
}

// Frames

Object* AddMachineFrame(std::string_view name, Object& panel, float top, float forgeAlpha) {
    Object* frame = &AddCard(name, &panel,
                             {.At = {0.016f, 0.016f, 0.984f, top},
                              .Fill = {0.09f, 0.098f, 0.114f, 0.98f},
                              .Outline = ColGold,
                              .Thickness = 1.4f})
                         ->object();
    const Ref<Image> forge = AddIcon("ForgeBg", frame, LoadV508UiSprite("ui_v532_forge_pedestal_bg"),
                                     {0.006f, 0.01f, 0.994f, 0.99f});
    // Lets the backdrop stretch to the frame, whatever `top` makes of its height.
    forge->setKeepsAspect(false);
    forge->setAlpha(forgeAlpha);
    return frame;
}

Object* AddTitledColumn(std::string_view name, Object* machine, const Anchors& at, const ColumnTitle& title) {
    // The forge shows through a little; an outline would tint it.
    Object* column = &AddCard(name, machine, {.At = at, .Fill = kItemWellFill.withAlpha(0.8f)})->object();
    SetTextColor(
        AddLabel(title.Name, column, title.Text, {.At = {0.03f, 0.905f, 0.97f, 0.985f}, .Fit = title.Fit}),
        title.Accent);
    return column;
}

void AddColumnPager(Object* column, int& page, int pages) {
    const Ref<Object> strip = CreateFullscreenPanel("GridPagStrip", column);
    SetAnchors(strip.get(), {0.04f, 0.022f, 0.96f, 0.115f});
    // The wanted page is fixed when the strip is built, so a second tap before the rebuild sets
    // the same page again and doesn't skip one.
    const auto turnTo = [&page](int wanted) {
        return [&page, wanted] {
            page = wanted;
            RebuildLobbyRightContent();
        };
    };
    // Switching the buttons off at the ends keeps the stored page in range. On page 0 of 3 the
    // label reads 1/3, the left button is off and the right one leads to page 1.
    AddButton("PgL", strip, "◀", {.At = {0, 0, 0.28f, 1}, .Border = ColGold}, turnTo(page - 1))
        .Button->setInteractable(page > 0);
    AddLabel("PgT", strip, format("{0}/{1}", page + 1, pages), {.At = {0.3f, 0, 0.7f, 1}, .Ink = InkGold});
    AddButton("PgR", strip, "▶", {.At = {0.72f, 0, 1, 1}, .Fill = ColCardActive, .Border = ColGold},
              turnTo(page + 1))
        .Button->setInteractable(page < pages - 1);
}

// `style` is a copy whose fill and border are overwritten, so the caller's values for those two
// have no effect.
void AddChoiceButton(std::string_view name, Object* parent, std::string_view label, bool chosen,
                     ButtonStyle style, std::function<void()> onClick) {
    style.Fill = chosen ? ColCardActive : ColCardGlass;
    style.Border = chosen ? ColGold : ColTextDim;
    AddButton(name, parent, label, style, std::move(onClick));
}

// Without art a plain card carries the text instead; it lets touches through to the controls
// beneath.
void BuildSuccessOverlay(ResultPopup& popup, Object* parent, const SuccessOverlay& overlay) {
    if (popup.Kind() != overlay.Kind) return;
    const Ref<Sprite> art = ArchiveSprite({overlay.Art, overlay.FallbackArt});
    const Ref<Image> image =
        art ? AddIcon(overlay.Name, parent, art, overlay.At)
            : AddCard(overlay.Name, parent, {.At = overlay.At, .Fill = ColCardActive, .TakesTouches = false});
    if (!art) AddLabel("Txt", &image->object(), overlay.Text, {.Size = overlay.TextSize, .Ink = InkGold});
    popup.Attach(&image->object());
}

// Cards

int ResolveActiveAvatarCardSid(const LobbyServices& game) {
    return GemCardOf(SelectedCardSid(game.Showroom.Battle.Setup()));
}

// Works on a copy of the catalog's list. The active card stays even if it isn't among the owned
// ones, so `FindTargetCard` can fall back on it.
CardList ListWorkshopCards(const LobbyServices& game) {
    CardList cards = game.Content.Cards().AvatarCards;
    std::erase_if(cards, [&, active = ResolveActiveAvatarCardSid(game)](const AvatarCardRef& card) {
        return !card || (card->Sid != active && !game.Player.OwnedCardSids.contains(card->Sid));
    });
    return cards;
}

// The pointer doesn't own the card; it is good only while the list or another holder keeps the
// card alive.
const AvatarCardDefinition* FindListed(const CardList& cards, int sid) {
    const auto found = std::ranges::find(cards, sid, &AvatarCardDefinition::Sid);
    return found == cards.end() ? nullptr : found->get();
}

// Still null if the active card isn't listed either, as with an empty list, so callers have to
// check.
const AvatarCardDefinition* FindTargetCard(const LobbyServices& game, const CardList& cards, int chosenSid) {
    const AvatarCardDefinition* chosen = FindListed(cards, chosenSid);
    return chosen ? chosen : FindListed(cards, ResolveActiveAvatarCardSid(game));
}

// In a list with the sids 7, 9 and 12, asking for 7 gives 9, and asking for 9 gives 7.
const AvatarCardDefinition* FirstOtherCard(const CardList& cards, int sid) {
    const auto found =
        std::ranges::find_if(cards, [sid](const AvatarCardRef& card) { return card->Sid != sid; });
    return found == cards.end() ? nullptr : found->get();
}

} // namespace lumivex
