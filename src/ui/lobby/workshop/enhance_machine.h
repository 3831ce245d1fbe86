#pragma once

#include "ui/lobby/workshop/workshop_types.h"

namespace lumivex {

/// Raises a weapon's refit level, with a second weapon as optional material.
class EnhanceMachine {
public:
    explicit EnhanceMachine(MobileUIManager& ui) : _ui(ui) {}

    void BuildUp01EnhanceMachine(const ItemAccess& items, eng::Object& panel, const WeaponList& classWeapons,
                                 const WeaponRef& target);

private:
    void BuildWeaponGrids(const ItemAccess& items, eng::Object* machine, const WeaponList& classWeapons,
                          const WeaponList& candidates);
    void BuildCosts(const ItemAccess& items, eng::Object* forge);
    void ToggleMaterial(const ItemAccess& items, const OwnedWeaponInstance& weapon);
    void Enhance(const ItemAccess& items);

    MobileUIManager& _ui;
    bool _useLuckGear = false, _useTransGear = false;
    int _targetPage = 0, _materialPage = 0;
};

} // namespace lumivex
