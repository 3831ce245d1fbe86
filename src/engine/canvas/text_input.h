#pragma once

#include "engine/canvas/access.h"
#include "engine/ui_widgets.h"

#include <string>
#include <string_view>
#include <vector>

namespace eng::canvas {

/// Routes text input: tracks the focused field and its caret, and preserves them when the field's panel is
/// rebuilt.
class TextInput {
public:
    /// Processes this frame's characters and keys, before its touches.
    void step();
    /// A touch began on that object, or on nothing. A touch outside the field ends editing.
    void pressed(const Object* object);
    /// Runs after pending destruction: if the focused field was destroyed, focus passes to a new field with
    /// the same name.
    void endFrame();

    const InputField* field() const { return _field; }
    /// Also shows the system keyboard.
    void focus(InputField& field, std::size_t caret);
    /// In the focused field.
    void placeCaret(std::size_t caret);
    void blur();
    void onFieldCreated(InputField& field) { _new.push_back(&field); }
    void left(InputField& field);
    /// Call when the field's text was set by code or its rectangle changed.
    void refresh(InputField& field);

private:
    bool edit(std::string_view typed);
    void moveCaret();
    void showKeyboard() const;
    void show();

    Ref<InputField> _field;
    std::size_t _caret = 0; ///< byte offset, always on a character boundary
    std::string _composing;
    double _blinkFrom = 0;

    std::vector<Ref<InputField>> _new;
    struct SavedFocus {
        std::string name, value;
        std::size_t caret = 0;
        Listeners<const std::string&> ended{nullptr};
        bool waits = false;
    } _savedFocus;
};

TextInput& textInput();

/// Whether no group above disables it.
bool usableByGroups(const Object& object);

} // namespace eng::canvas
