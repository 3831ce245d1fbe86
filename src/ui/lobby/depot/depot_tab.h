#pragma once

#include "ui/lobby/depot/bag_panel.h"
#include "ui/lobby/depot/boss_reactor.h"
#include "ui/widgets/kept_scroll.h"

namespace lumivex {

/// The lobby tab with the bag, the skills and the boss mastery.
class DepotTab {
public:
    explicit DepotTab(MobileUIManager& ui) : _ui(ui), _bag(ui), _reactor(ui) {}

    void BuildTab1DepotAndSkills(eng::Object& panel);
    BagPanel& Bag() { return _bag; }

private:
    void BuildSubTabStrip(eng::Object& panel);

    MobileUIManager& _ui;
    BagPanel _bag;
    BossReactor _reactor;
    KeptScroll _skillScroll;
};

} // namespace lumivex
