#pragma once

#include "ui/widgets/builders.h"

#include <string>
#include <string_view>

/// Rows of scroll lists and slots of rails.
namespace lumivex {

/// A card of a fixed height in a vertical list; `style.At` is not used.
eng::Ref<eng::Image> AddListCard(std::string_view name, eng::Object* list, float height,
                                 const CardStyle& style);
/// The same without a background.
eng::Ref<eng::Object> AddListPanel(std::string_view name, eng::Object* list, float height);

/// The scroll position of a list that nobody has scrolled.
inline constexpr float kListTop = 1;
/// Scrolls a new list to `position` and keeps that variable up to date, so that the list of the next rebuild
/// starts where this one stood. The variable must outlive the list.
void KeepListPosition(eng::Object& list, float& position);

/// Slot `index` of `count` equal ones that share the width of `rail`.
Anchors SlotOfRail(int index, int count, const Anchors& rail, float gap);

/// For a name or message from outside that is shown within a line: its tags print as they were written, and
/// it cannot start a line of its own.
std::string InlineLiteral(std::string_view text);

} // namespace lumivex
