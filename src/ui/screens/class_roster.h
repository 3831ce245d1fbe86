/*
 * Declares the roster side of the character screen, which keeps no state of its own: it draws what
 * the class choice and the game systems hold and passes taps back to the choice.
 */
#pragma once

#include "content/occupation.h"

#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

class ClassChoice;
class LumivexGameSystems;
class ModalShell;

/// The account's four character slots, one for each class.
class ClassRoster {
public:
    ClassRoster(ModalShell& modals, ClassChoice& choice) : _modals(modals), _choice(choice) {}

    /// Needs the game systems.
    void Build(eng::Object& panel);
    void OpenConfirmDeleteCharacterSlotModal(Occupation occ, std::string_view charName);

private:
    void AddClassCard(eng::Object& panel, LumivexGameSystems& systems, Occupation occ);
    void FillCreatedCard(eng::Object& card, LumivexGameSystems& systems, Occupation occ, bool selected);
    void FillEmptyCard(eng::Object& card, Occupation occ);
    void AddWeaponButtons(eng::Object& panel);
    void AddEnterButton(eng::Object& panel, LumivexGameSystems& systems);

    // Both are borrowed and must outlive the roster, as the handlers on its buttons reach them
    // through it.
    ModalShell& _modals;
    ClassChoice& _choice;
};

} // namespace lumivex
