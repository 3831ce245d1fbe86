#pragma once

#include "engine/ui_mesh.h"
#include "engine/ui_widgets.h"

#include <string>
#include <vector>

namespace lumivex {

/// Lets the player drag a weapon card onto a slot. In a scroll view, a mostly vertical drag scrolls instead.
class DepotWeaponDragWidget final : public eng::Component,
                                    public eng::HandlesBeginDrag,
                                    public eng::HandlesDrag,
                                    public eng::HandlesEndDrag {
public:
    eng::Ref<eng::Canvas> RootCanvas; ///< hosts the ghost; null means the canvas above the card
    eng::Ref<eng::Sprite> IconSprite;
    std::string LabelText;
    eng::Color AccentColor{1, 0.84f, 0.24f, 1};
    std::vector<eng::Ref<eng::Rectangle>> DropTargets;
    std::vector<int> DropSlotIndices; ///< what a drop on the target at the same index reports
    eng::Event<bool> OnDragStateChanged{"OnDragStateChanged"};
    eng::Event<int> OnDroppedToSlot{"OnDroppedToSlot"};

    void beginDrag(eng::PointerEvent& event) override;
    void drag(eng::PointerEvent& event) override;
    void endDrag(eng::PointerEvent& event) override;
    void becameDisabled() override { CleanupGhost(); }

private:
    void StartGhost(const eng::PointerEvent& event);
    void UpdateGhostPos(const eng::PointerEvent& event);
    /// -1 outside every target.
    int ResolveDropSlot(const eng::PointerEvent& event) const;
    void CleanupGhost();

    eng::Ref<eng::ScrollView> _parentScroll;
    bool _draggingCard = false, _forwardingScroll = false;
    eng::Ref<eng::Object> _ghostGo;
    eng::Ref<eng::Outline> _ghostOutline;
};

} // namespace lumivex
