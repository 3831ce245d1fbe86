/*
 * Assembles item boxes, badges and fee displays from cards, icons and labels, placed in fractions
 * of their parent. The box functions return the card's object so that further widgets can go
 * inside, as `AddFeeBox` does; `ShortAmount` and `GridSlot` only compute.
 */
#include "ui/widgets/item_widgets.h"

#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/text_effects.h"
#include "ui/widgets/weapon_slot_visuals.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

Object* AddDarkBox(std::string_view name, Object* parent, const Anchors& at, const Color& outline,
                   float thickness) {
    return &AddCard(name, parent,
                    {.At = at, .Fill = kItemBoxFill, .Outline = outline, .Thickness = thickness})
                ->object();
}

Object* AddWell(std::string_view name, Object* parent, const Anchors& at) {
    return &AddCard(name, parent, {.At = at, .Fill = kItemWellFill})->object();
}

Ref<Image> AddSquare(std::string_view name, Object* parent, Sprite* sprite, const Anchors& at) {
    const Ref<Object> holder = CreateFullscreenPanel(std::string(name) + "_SqHolder", parent);
    // The area goes to the holder, because the fitter on the image resizes the image's own
    // rectangle within it.
    SetAnchors(holder.get(), at);
    const Ref<Image> square =
        sprite ? CreateSprite(name, holder, sprite) : AddCard(name, holder, {.Fill = kItemWellFill});
    square->rectangle().stretch();
    square->object().add<AspectFitter>();
    return square;
}

void AddRefitShield(std::string_view name, Object* slot, int refitLevel, const Anchors& at) {
    constexpr float kCornerBadgeSize = 28;
    if (refitLevel < 1) return;
    // Only the loaded badge uses `at`; the fallback is given a fixed size instead.
    if (const Ref<Sprite> badge = LoadWeaponEnhanceLevelBadge(refitLevel))
        AddIcon(name, slot, badge, at);
    else
        UpdateOrAttachWeaponLvBadge(slot, refitLevel, kCornerBadgeSize);
}

std::string ShortAmount(int amount) {
    constexpr int kMillion = 1'000'000, kFirstShort = 10 * kMillion, kFirstWithoutTenths = 1000 * kMillion;
    if (amount < kFirstShort) return format("{0:N0}", amount);
    if (amount >= kFirstWithoutTenths) return format("{0:N0}M", amount / kMillion);
    // 12,345,678 gives 12 and, from 123 % 10, the digit 3: "12.3M". Cutting instead of rounding
    // never shows more than the player has. Negative amounts were already printed in full above.
    return format("{0}.{1}M", amount / kMillion, amount / (kMillion / 10) % 10);
}

void AddFeeBox(std::string_view name, Object* parent, std::string_view text, const Anchors& at,
               const Color& ink) {
    Object* box = AddDarkBox(name, parent, at);
    AddIcon("Coin", box, ArchiveSprite({"ui/skinf/skin_common_jinbi.tga"}), {0.05f, 0.2f, 0.27f, 0.8f});
    AddLabel("Fee", box, text, {.At = {0.29f, 0.08f, 0.96f, 0.92f}, .Ink = ink, .Fit = {9, 13}});
}

Anchors GridSlot(int index, const glm::ivec2& columnsAndRows, const Anchors& grid, const glm::vec2& gap) {
    const int columns = columnsAndRows.x, rows = columnsAndRows.y;
    Anchors slot = RailCell(index % columns, columns, grid, gap.x);
    // Rails count upwards from the lower edge but rows from the top, so the row is flipped. With 4
    // columns and 3 rows, index 9 is column 1 of row 2 and lands on rail 0, the lowest.
    GetSymmetricalRailAnchors(rows - 1 - index / columns, rows, grid.Y0, grid.Y1, gap.y, slot.Y0, slot.Y1);
    return slot;
}

} // namespace lumivex
