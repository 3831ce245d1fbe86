/*
 * Keeps the player's settings for the refit screen between builds, while services, weapons and
 * target are handed in anew with each build call.
 */
#pragma once

#include "ui/lobby/workshop/workshop_types.h"

namespace lumivex {

/// Raises a weapon's refit level, with a second weapon as optional material.
class EnhanceMachine {
public:
    explicit EnhanceMachine(MobileUIManager& ui) : _ui(ui) {}

    void BuildUp01EnhanceMachine(const LobbyServices& game, eng::Object& panel,
                                 const WeaponList& classWeapons, const WeaponRef& target);

private:
    void BuildWeaponGrids(const LobbyServices& game, eng::Object* machine, const WeaponList& classWeapons,
                          const WeaponList& candidates);
    void BuildCosts(const LobbyServices& game, eng::Object* forge);
    void ToggleMaterial(const LobbyServices& game, const OwnedWeaponInstance& weapon);
    void Enhance(const LobbyServices& game);

    // A reference, so the manager has to outlive this object, and the object cannot be assigned
    // to.
    MobileUIManager& _ui;
    bool _useLuckGear = false;
    int _targetPage = 0, _materialPage = 0;
};

} // namespace lumivex
