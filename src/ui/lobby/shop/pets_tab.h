#pragma once

#include "engine/object.h"
#include "ui/widgets/kept_scroll.h"

namespace lumivex {

class ChestMachinePanel;

/// The lobby tab with the chest machine and the pets.
class PetsTab {
public:
    enum class Page { Chests, Pets };

    explicit PetsTab(ChestMachinePanel& machine) : _machine(machine) {}

    void BuildTab5PetsAndChests(eng::Object& panel);

    /// Takes effect with the next build.
    Page SubTab = Page::Chests;

private:
    ChestMachinePanel& _machine;
    KeptScroll _scroll;
};

} // namespace lumivex
