#pragma once

#include "ui/lobby/workshop/enhance_machine.h"
#include "ui/lobby/workshop/fusion_machine.h"
#include "ui/lobby/workshop/gem_inlay_panel.h"
#include "ui/lobby/workshop/inherit_workshop.h"
#include "ui/widgets/kept_scroll.h"

namespace lumivex {

/// The lobby tab with the weapon and card workshops and the salvage of weapons.
class WorkshopTab {
public:
    explicit WorkshopTab(MobileUIManager& ui) : _ui(ui) {}

    void BuildTab4EnhanceAndRefit(eng::Object& panel);

private:
    void BuildSubTabStrip(eng::Object& panel);
    /// Stores the choice too. None when the class has no weapon.
    WeaponRef ChooseTarget(const LobbyServices& game, const WeaponList& classWeapons);

    MobileUIManager& _ui;
    EnhanceMachine _enhance{_ui};
    FusionMachine _fusion{_ui};
    InheritWorkshop _inherit{_ui};
    GemInlayPanel _gems{_ui};
    KeptScroll _salvageScroll;
};

} // namespace lumivex
