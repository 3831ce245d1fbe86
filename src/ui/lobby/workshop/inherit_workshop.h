#pragma once

#include "ui/lobby/workshop/workshop_types.h"

namespace lumivex {

/// Moves the refit experience of one weapon to another, or the gems and sockets of one card to another.
class InheritWorkshop {
public:
    InheritWorkshop(MobileUIManager& ui, CardChoice& cards) : _ui(ui), _cards(cards) {}

    void BuildV532SymmetricInheritWorkshop(const LobbyServices& game, eng::Object& panel,
                                           const WeaponList& classWeapons);

private:
    enum class Mode { WeaponLevel, CardGems };

    void BuildModeButtons(eng::Object& panel);
    void BuildWeaponMode(const LobbyServices& game, eng::Object* machine, const WeaponList& classWeapons);
    void BuildCardMode(const LobbyServices& game, eng::Object* machine);

    MobileUIManager& _ui;
    CardChoice& _cards;
    Mode _mode = Mode::WeaponLevel;
    int _sourcePage = 0, _destinationPage = 0, _sourceCardPage = 0;
};

} // namespace lumivex
