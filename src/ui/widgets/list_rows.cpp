#include "ui/widgets/list_rows.h"

#include "engine/text.h"
#include "engine/ui_layout.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

namespace {

class ListPositionKeeper final : public Component {
public:
    ListPositionKeeper(ScrollView* scroll, float* position) : _scroll(scroll), _position(position) {}

    void lateUpdate() override {
        // A new list has no height before the end of its first frame.
        if (_laidOut) *_position = _scroll->position();
        _laidOut = true;
    }

private:
    Ref<ScrollView> _scroll;
    float* _position;
    bool _laidOut = false;
};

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

void KeepListPosition(Object& list, float& position) {
    const Ref<ScrollView> scroll = list.parent()->get<ScrollView>();
    scroll->setPosition(position);
    scroll->object().add<ListPositionKeeper>(scroll.get(), &position);
}

Anchors SlotOfRail(int index, int count, const Anchors& rail, float gap) {
    Anchors slot = rail;
    GetSymmetricalRailAnchors(index, count, rail.X0, rail.X1, gap, slot.X0, slot.X1);
    return slot;
}

std::string InlineLiteral(std::string_view text) {
    std::u32string letters = toUtf32(text);
    for (char32_t& letter : letters) {
        if (BreaksLine(letter)) letter = U' ';
    }
    return literal(fromUtf32(letters));
}

} // namespace lumivex
