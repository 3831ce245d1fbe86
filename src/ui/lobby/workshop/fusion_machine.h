/*
 * Holds what has to survive between builds of the fusion screen, the lock switch and the grid
 * page; the chosen weapon lives in the shared lobby state instead.
 */
#pragma once

#include "ui/lobby/workshop/workshop_types.h"

namespace lumivex {

/// Rolls a secondary attribute for a weapon.
class FusionMachine {
public:
    explicit FusionMachine(MobileUIManager& ui) : _ui(ui) {}

    void BuildUp02FusionMachine(const LobbyServices& game, eng::Object& panel, const WeaponList& classWeapons,
                                const WeaponRef& target);

private:
    void BuildCosts(const LobbyServices& game, eng::Object* chamber, const OwnedWeaponInstance& target);
    void Fuse(const LobbyServices& game);

    MobileUIManager& _ui;
    bool _useFusionLock = false;
    int _page = 0;
};

} // namespace lumivex
