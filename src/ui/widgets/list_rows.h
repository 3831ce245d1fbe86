#pragma once

#include "ui/widgets/builders.h"

#include <string>
#include <string_view>

/// Rows of scroll lists, and the texts of other players in them.
namespace lumivex {

/// A card of a fixed height in a vertical list; `style.At` is not used.
eng::Ref<eng::Image> AddListCard(std::string_view name, eng::Object* list, float height,
                                 const CardStyle& style);
/// The same without a background.
eng::Ref<eng::Object> AddListPanel(std::string_view name, eng::Object* list, float height);

/// For a name or message from outside that is shown within a line: its tags print as they were written, and
/// it cannot start a line of its own.
std::string InlineLiteral(std::string_view text);

} // namespace lumivex
