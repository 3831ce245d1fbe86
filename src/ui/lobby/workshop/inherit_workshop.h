#pragma once

#include "ui/lobby/workshop/workshop_types.h"

namespace lumivex {

/// Moves the refit experience of one weapon to another, or the gems and sockets of one card to another.
class InheritWorkshop {
public:
    explicit InheritWorkshop(MobileUIManager& ui) : _ui(ui) {}

    void BuildV532SymmetricInheritWorkshop(const LobbyServices& game, eng::Object& panel,
                                           const WeaponList& classWeapons);

private:
    enum class Mode { WeaponLevel, CardGems };

    void BuildModeButtons(eng::Object& panel);
    void BuildWeaponMode(const LobbyServices& game, eng::Object* machine, const WeaponList& classWeapons);
    void BuildWeaponTransfer(const LobbyServices& game, eng::Object* machine, const WeaponRef& source,
                             const WeaponRef& destination);
    void TransferExp(const LobbyServices& game, const std::string& sourceId,
                     const std::string& destinationId);
    void BuildCardMode(const LobbyServices& game, eng::Object* machine);

    MobileUIManager& _ui;
    Mode _mode = Mode::WeaponLevel;
    std::string _sourceId; ///< of the chosen weapon; empty for none
    int _sourcePage = 0, _destinationPage = 0, _sourceCardPage = 0;
};

} // namespace lumivex
