#pragma once

#include "ui/widgets/builders.h"
#include "ui/widgets/cell_grid.h"

#include <string>

/// The pieces that the depot and the workshops are laid out with.
namespace lumivex {

inline constexpr eng::Color kItemBoxFill{0.105f, 0.114f, 0.133f, 0.98f};
inline constexpr eng::Color kItemWellFill{0.055f, 0.062f, 0.078f, 0.98f};
inline constexpr eng::Color kItemBronze{0.46f, 0.37f, 0.22f, 0.85f};
/// The colour of a count or a fee that the player can't afford.
inline constexpr eng::Color kShortageRed{1, 0.36f, 0.3f, 1};

/// A dark card to put widgets into.
eng::Object* AddDarkBox(std::string_view name, eng::Object* parent, const Anchors& at,
                        const eng::Color& outline = kItemBronze, float thickness = 1.1f);
/// A darker card without an outline, behind a bar or a number.
eng::Object* AddWell(std::string_view name, eng::Object* parent, const Anchors& at);
/// The largest square image within the area, whose holder is named `name` + "_SqHolder". Without a sprite it
/// is a dark card.
eng::Ref<eng::Image> AddSquare(std::string_view name, eng::Object* parent, eng::Sprite* sprite,
                               const Anchors& at);
/// The badge of a refit level in a slot's corner; nothing below level 1.
void AddRefitShield(std::string_view name, eng::Object* slot, int refitLevel, const Anchors& at);
/// A balance for a narrow place: "9,999,999", and from there on in millions, rounded down, as "12.3M".
std::string ShortAmount(int amount);
/// A gold coin and an amount.
void AddFeeBox(std::string_view name, eng::Object* parent, std::string_view text, const Anchors& at,
               const eng::Color& ink = ColGold);

/// The anchors of a cell in a grid that is filled row by row from the top.
Anchors GridSlot(int index, const glm::ivec2& columnsAndRows, const Anchors& grid, const glm::vec2& gap);

} // namespace lumivex
