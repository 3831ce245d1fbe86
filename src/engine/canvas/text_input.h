#pragma once

#include "engine/canvas/access.h"
#include "engine/ui_widgets.h"

#include <string>
#include <string_view>
#include <vector>

namespace eng::canvas {

/// The one place that letters go to: which field has the focus, where its caret stands, and what happens to
/// it when the field's panel is built anew.
class TextInput {
public:
    /// Letters and keys of this frame, before its touches.
    void step();
    /// A touch went down on that object, or on nothing: elsewhere it ends editing.
    void pressed(const Object* object);
    /// Once everything destroyed is gone: a field that went with the focus hands it to one that came under
    /// its name.
    void endFrame();

    const InputField* field() const { return _field; }
    void focus(InputField& field, std::size_t caret);
    void blur();
    void came(InputField& field) { _new.push_back(&field); }
    void left(InputField& field);
    /// Its text was set by code, or its rectangle is another one.
    void refresh(InputField& field);

private:
    bool edit(std::string_view typed);
    void moveCaret();
    void show();

    Ref<InputField> _field;
    std::size_t _caret = 0; ///< bytes from the start, always between two letters
    std::string _composing;
    double _blinkFrom = 0;

    std::vector<Ref<InputField>> _new;
    struct Orphan {
        std::string name, value;
        std::size_t caret = 0;
        Listeners<const std::string&> ended{nullptr};
        bool waits = false;
    } _orphan;
};

TextInput& textInput();

/// Whether no group above switches it off.
bool usableByGroups(const Object& object);

} // namespace eng::canvas
