/*
 * Settles at the start of a drag whether the gesture scrolls the list or carries a ghost of the
 * card, and keeps to that until the end. Scrolling passes the events on to the parent scroll view.
 * Otherwise the ghost follows the pointer, its outline shows whether a drop would count, and the
 * release reports the slot.
 */
#include "ui/widgets/weapon_drag.h"

#include "ui/widgets/builders.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kOverTarget{0.22f, 0.94f, 0.56f, 1};

bool IsMostlyVertical(const glm::vec2& delta) {
    constexpr float kMinSlope = 1.45f, kMinPixels = 2.5f;
    // A delta of (2, 3) scrolls, as 3 exceeds 2.9. For (1, 2) the minimum of 2.5 pixels applies,
    // and the card is dragged.
    return std::abs(delta.y) > std::max(kMinSlope * std::abs(delta.x), kMinPixels);
}

} // namespace

void DepotWeaponDragWidget::beginDrag(PointerEvent& event) {
    CleanupGhost();
    _parentScroll = object().getInParents<ScrollView>();
    _forwardingScroll = _parentScroll && IsMostlyVertical(event.delta);
    if (_forwardingScroll)
        _parentScroll->beginDrag(event);
    else
        StartGhost(event);
}

void DepotWeaponDragWidget::drag(PointerEvent& event) {
    if (_forwardingScroll && _parentScroll) _parentScroll->drag(event);
    if (_draggingCard) UpdateGhostPos(event);
}

void DepotWeaponDragWidget::endDrag(PointerEvent& event) {
    if (std::exchange(_forwardingScroll, false) && _parentScroll) _parentScroll->endDrag(event);
    if (!_draggingCard) return;
    // Resolved first and kept in a local. The drag state is cleared before the events, so
    // listeners that rebuild the list find the drag already over.
    const int slot = ResolveDropSlot(event);
    CleanupGhost();
    OnDragStateChanged.raise(false);
    if (slot >= 0) OnDroppedToSlot.raise(slot);
}

void DepotWeaponDragWidget::StartGhost(const PointerEvent& event) {
    _draggingCard = true;
    OnDragStateChanged.raise(true);
    // A listener that rebuilt the list has already ended the drag.
    if (!_draggingCard) return;
    const Ref<Canvas> canvas = RootCanvas ? RootCanvas : object().getInParents<Canvas>();
    // Without a canvas there is no ghost, but the drag goes on and can still end in a drop.
    if (!canvas) return;
    const Ref<Image> ghost = CreateImage("WeaponDragGhost", &canvas->object(), {0.08f, 0.2f, 0.44f, 0.94f});
    // The ghost lies under the pointer and must not take touches itself.
    ghost->setTouchTarget(false);
    ghost->rectangle().setSizeDelta({180, 64});
    _ghostGo = &ghost->object();
    _ghostOutline = AddOutline(_ghostGo, AccentColor, 2);
    if (IconSprite) AddIcon("Icon", _ghostGo, IconSprite, {0.05f, 0.12f, 0.38f, 0.88f});
    AddLabel("Lbl", _ghostGo, LabelText.empty() ? "Thả vào Ô 1/2/3" : LabelText,
             {.At = {0.4f, 0.08f, 0.95f, 0.92f}, .Align = Align::MiddleLeft});
    UpdateGhostPos(event);
}

void DepotWeaponDragWidget::UpdateGhostPos(const PointerEvent& event) {
    if (!_ghostGo) return;
    Rectangle& ghost = *_ghostGo->rectangle();
    if (const auto local = screenToLocal(ghost.parent(), event.position)) ghost.setAnchoredPosition(*local);
    _ghostOutline->setColor(ResolveDropSlot(event) >= 0 ? kOverTarget : AccentColor);
}

int DepotWeaponDragWidget::ResolveDropSlot(const PointerEvent& event) const {
    // The shorter list sets the limit, and the first active target under the pointer wins. With
    // indices {2, 0}, a drop on the second target reports 0.
    for (std::size_t i = 0; i < std::min(DropTargets.size(), DropSlotIndices.size()); ++i) {
        const Rectangle* target = DropTargets[i];
        if (target && target->object().activeInHierarchy() && containsScreenPoint(target, event.position))
            return DropSlotIndices[i];
    }
    return -1;
}

void DepotWeaponDragWidget::CleanupGhost() {
    _draggingCard = false;
    if (_ghostGo) destroy(_ghostGo.get());
}

} // namespace lumivex
