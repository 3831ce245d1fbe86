/*
 * Gives list rows a fixed height through a `RowHeight` component, and flattens foreign text to one
 * line before escaping its tags.
 */
#include "ui/widgets/list_rows.h"

#include "engine/text.h"
#include "engine/ui_layout.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

namespace {

// Everything below a space counts, tabs included; the other three are Unicode's next line, line
// separator and paragraph separator. Each becomes one space, so a CR LF pair leaves two.
bool BreaksLine(char32_t letter) {
    return letter < U' ' || letter == U'\u0085' || letter == U'\u2028' || letter == U'\u2029';
}

} // namespace

Ref<Image> AddListCard(std::string_view name, Object* list, float height, const CardStyle& style) {
    const Ref<Image> card = AddCard(name, list, style);
    card->object().add<RowHeight>(height, height);
    return card;
}

Ref<Object> AddListPanel(std::string_view name, Object* list, float height) {
    const Ref<Object> panel = CreateFullscreenPanel(name, list);
    panel->add<RowHeight>(height, height);
    return panel;
}

std::string InlineLiteral(std::string_view text) {
    std::u32string letters = toUtf32(text);
    for (char32_t& letter : letters) {
        if (BreaksLine(letter)) letter = U' ';
    }
    return literal(fromUtf32(letters));
}

} // namespace lumivex
