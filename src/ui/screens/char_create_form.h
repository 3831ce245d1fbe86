#pragma once

#include "engine/object.h"
#include "ui/screens/char_part_editor.h"

#include <optional>
#include <string>

namespace lumivex {

class ClassChoice;
class MobileUIManager;

/// The form that creates the character of one class, and the way into the game from there.
class CharCreateForm {
public:
    CharCreateForm(MobileUIManager& ui, ClassChoice& choice) : _ui(ui), _choice(choice), _parts(choice) {}

    void Build(eng::Object& panel);
    /// The next build offers the account's name again.
    void ForgetTypedName() { _name.reset(); }
    /// Saves the character here and in the cloud, then enters the game. Does nothing while a submit runs.
    eng::Routine SubmitCharCreationAndEnterLobbyAsync();

    CharPartEditor& Parts() { return _parts; }

private:
    void AddHeader(eng::Object& panel);
    void AddClassTabs(eng::Object& panel);
    void AddGenderButtons(eng::Object& panel);
    void AddPresetButtons(eng::Object& panel);
    void AddWeaponButtons(eng::Object& panel);
    void AddNameAndSubmit(eng::Object& panel);
    void ChooseClass(Occupation occ);
    void ChooseGender(int gender);
    void ChoosePreset(int form);
    void ShowWeapon(int slot);

    MobileUIManager& _ui;
    ClassChoice& _choice;
    CharPartEditor _parts;
    eng::Ref<eng::Object> _panel;
    std::optional<std::string> _name; ///< the text of the name field, which survives rebuilds
    bool _submitting = false;
};

} // namespace lumivex
