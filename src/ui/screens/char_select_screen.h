#pragma once

#include "ui/screens/char_create_form.h"
#include "ui/screens/class_choice.h"
#include "ui/screens/class_roster.h"
#include "ui/widgets/builders.h"

namespace lumivex {

class MobileUIManager;

/// The screen between login and lobby: the hero on the left, the roster or the creation form on the right.
class CharSelectScreen {
public:
    explicit CharSelectScreen(MobileUIManager& ui);

    eng::Ref<eng::Object> BuildCharSelectScreen(eng::Object& safeArea);
    /// Each time the screen is shown.
    void Enter();
    void RefreshCharPreviewBarUi();
    void RebuildCharRightPanel();

    ClassChoice& Choice() { return _choice; }
    CharCreateForm& Form() { return _form; }

private:
    void BuildViewControls(eng::Object& panel);

    ClassChoice _choice;
    ClassRoster _roster;
    CharCreateForm _form;
    eng::Subscription _choiceChanged;
    eng::Ref<eng::Object> _charRightContainer;
    LabeledButton _charPreviewBtn;
};

} // namespace lumivex
