/*
 * Edits one-line UTF-8 text fields and draws their text and caret. One TextInput, shared by the
 * fields, holds the focused field, the caret as a byte offset and the unfinished composition; each
 * InputField holds its own value and its visible part. step() applies typed characters and keys to
 * the focused value, then show() redraws the field from that state. Listeners run in the middle of
 * these calls and may destroy or unfocus the field, so the focus is tested again after them. A
 * focused field that is disabled leaves its state behind, and endFrame() then hands it to a new
 * field or reports the end of editing.
 */
#include "engine/canvas/text_input.h"

#include "engine/clock.h"
#include "engine/input.h"
#include "engine/text.h"
#include "engine/ui_focus.h"

#include <algorithm>
#include <cmath>

namespace eng {

using canvas::textInput;

namespace {

// UTF-8 continuation bytes have the form 10xxxxxx; every other byte begins a character.
bool startsCharacter(char byte) { return (static_cast<unsigned char>(byte) & 0xc0) != 0x80; }

/// The character boundaries next to that offset.
std::size_t previousBoundary(std::string_view text, std::size_t at) {
    while (at > 0) {
        if (startsCharacter(text[--at])) break;
    }
    return at;
}
std::size_t nextBoundary(std::string_view text, std::size_t at) {
    if (at < text.size()) ++at;
    while (at < text.size() && !startsCharacter(text[at])) ++at;
    return at;
}
// Clamps to the end of the text, then moves back out of a character: in "é", which has two bytes,
// offset 1 becomes 0 and offset 9 becomes 2.
std::size_t snapToCharacter(std::string_view text, std::size_t at) {
    at = std::min(at, text.size());
    while (at > 0 && at < text.size() && !startsCharacter(text[at])) --at;
    return at;
}
std::size_t countCharacters(std::string_view text) {
    return static_cast<std::size_t>(std::count_if(text.begin(), text.end(), startsCharacter));
}

constexpr std::string_view kMaskSign = "•";
constexpr float kCaretWidth = 1.5f;
/// The seconds for which the caret is visible, and then hidden.
constexpr double kBlink = 0.53;

} // namespace

// Registered so that endFrame() can find this field as the successor of one destroyed in the same
// frame.
InputField::InputField() { textInput().onFieldCreated(*this); }

void InputField::setParts(Text* text, Text* placeholder) {
    _text = text;
    _placeholder = placeholder;
    if (text) {
        text->setWraps(false);
        text->setOverflowsDown(true);
        text->setReadsTags(false);
    }
    show({});
}

void InputField::setText(std::string_view text) {
    // Cleared first because allowed() counts the present value against the limit and looks for its
    // minus sign; otherwise the old text would restrict the new one.
    _value.clear();
    _value = allowed(text, 0);
    textInput().refresh(*this);
}

void InputField::setMasked(bool masked) {
    _masked = masked;
    textInput().refresh(*this);
}

const Object* focusedInput() {
    const InputField* const field = textInput().field();
    return field ? &field->object() : nullptr;
}

bool InputField::focused() const { return textInput().field() == this; }
void InputField::focus() {
    if (activeAndEnabled() && !focused()) textInput().focus(*this, _value.size());
}
void InputField::blur() {
    if (focused()) textInput().blur();
}

void InputField::pointerDown(PointerEvent& event) {
    // Only moves the caret of a field that already has the focus; gaining the focus waits for the
    // click.
    if (focused()) textInput().placeCaret(offsetAt(event.position));
}

// Not on touch down: it may be about to scroll the list that the field is in.
void InputField::pointerClick(PointerEvent& event) {
    if (_interactable && canvas::usableByGroups(object())) textInput().focus(*this, offsetAt(event.position));
}

// Not blur(): the end-edit event waits until endFrame(), as a rebuilt panel may continue the
// editing.
void InputField::becameDisabled() { textInput().left(*this); }
void InputField::resized() { textInput().refresh(*this); }

// Returns the part of the letters that may be inserted at that offset, without changing the value.
// Setting the text and typing both pass through here.
std::string InputField::allowed(std::string_view letters, std::size_t at) const {
    std::string taken;
    int available = _characterLimit > 0 ? _characterLimit - length16(_value) : 1 << 30;
    const std::string whole = composed(letters);
    for (std::size_t i = 0; i < whole.size(); i = nextBoundary(whole, i)) {
        const std::string_view letter = std::string_view(whole).substr(i, nextBoundary(whole, i) - i);
        const auto first = static_cast<unsigned char>(letter[0]);
        // Fields have one line, so line breaks in pasted text become spaces.
        const bool gap = first == '\n' || first == '\t';
        // Other control characters vanish, including the carriage return, so "a\r\nb" becomes "a
        // b" with a single space.
        if ((first < 0x20 && !gap) || first == 0x7f) continue;
        if (_integersOnly) {
            // A minus sign is taken only as the first character of a value without one: "-1-2"
            // entered into an empty field gives "-12".
            const bool sign = first == '-' && at == 0 && taken.empty() && !_value.starts_with('-');
            if (!sign && (first < '0' || first > '9')) continue;
        }
        available -= length16(letter);
        // Stops instead of skipping, so that a shorter character further on can't slip in after
        // one that was left out.
        if (available < 0) break;
        taken += gap ? " " : letter;
    }
    return taken;
}

// Without a caret the field is drawn as unfocused, from its beginning. The composition is inserted
// for display only and never enters the value.
void InputField::show(std::optional<std::size_t> caret, std::string_view composing) {
    if (_placeholder) _placeholder->setEnabled(_value.empty() && composing.empty());
    if (_caret) _caret->setEnabled(caret.has_value());
    if (!_text) return;

    std::string all = _value;
    std::size_t at = snapToCharacter(all, caret.value_or(0));
    all.insert(at, composing);
    at += composing.size();
    // Counted in characters, before masking: a mask sign has three bytes whatever it replaces, so
    // byte offsets wouldn't survive the exchange.
    std::size_t caretIndex = countCharacters(std::string_view(all).substr(0, at));
    if (_masked) {
        std::string signs;
        for (std::size_t i = countCharacters(all); i > 0; --i) signs += kMaskSign;
        all = std::move(signs);
    }

    // The part that fits and holds the caret. Characters are measured on the full text.
    std::vector<std::size_t> letters{0};
    // Offsets of all character boundaries: "aé" gives 0, 1, 3, so character i spans letters[i] to
    // letters[i + 1] and count is 2.
    for (std::size_t i = 0; i < all.size();) letters.push_back(i = nextBoundary(all, i));
    const std::size_t count = letters.size() - 1;
    _text->setText(all);
    const float available = _text->rectangle().width() - kCaretWidth;
    std::size_t first = 0, end = count;
    if (available > 0 && _text->preferredWidth() > available) {
        // The x position of each boundary, read while the text object still holds the full text.
        // The caret takes UTF-16 units, in which a character of four UTF-8 bytes counts as two.
        std::vector<float> x;
        x.reserve(count + 1);
        int units = 0;
        for (std::size_t i = 0; i <= count; ++i) {
            x.push_back(_text->caret(units).x);
            if (i < count) units += letters[i + 1] - letters[i] == 4 ? 2 : 1;
        }
        // Starts from the part shown last, so the text stays still while the caret moves within
        // it. With five characters 10 wide and 30 available, a caret at the end moves first from 0
        // to 2, showing characters 2 to 4. Moving the caret to 1 then gives first 1 and end 4.
        first = caret ? std::min(_firstShown, caretIndex) : 0;
        while (first < caretIndex && x[caretIndex] - x[first] > available) ++first;
        // No empty space on the right while characters are hidden on the left.
        while (first > 0 && x[count] - x[first - 1] <= available) --first;
        while (end > first && x[end] - x[first] > available) --end;
        _text->setText(std::string_view(all).substr(letters[first], letters[end] - letters[first]));
    }
    // offsetAt() needs this to map a touch on the visible part back to the whole value.
    _firstShown = first;

    if (!caret) return;
    if (!_caret) {
        const Ref<Object> object = Object::create("Caret", &_text->object());
        object->setLayer(_text->object().layer());
        _caret = object->add<Image>(_text->color());
        // A touch that hit the caret would reach pressed() with another object than the field and
        // end the editing.
        _caret->setTouchTarget(false);
        _caret->rectangle().setAnchors({0, 0}, {0, 0});
        _caret->rectangle().setPivot({0, 0});
    }
    // Measured again from the first visible character, since the text object may now hold only the
    // visible part.
    int units = 0;
    for (std::size_t i = first; i < std::min(caretIndex, end); ++i)
        units += letters[i + 1] - letters[i] == 4 ? 2 : 1;
    const glm::vec3 line = _text->caret(units);
    const Rect box = _text->rectangle().rect();
    // The caret's position is relative to the corner of the text's rectangle, hence the
    // subtraction of the box origin. In line, y and z are the two ends of the caret's height.
    _caret->rectangle().setAnchoredPosition({line.x - box.x, line.y - box.y});
    _caret->rectangle().setSizeDelta({kCaretWidth, line.z - line.y});
    _caret->setColor(_text->color());
}

void InputField::blink(float seconds) {
    // A cycle lasts 1.06 seconds: at 0.6 the caret is hidden, at 1.2 it is visible again. Zero
    // shows it, which show() uses after each change.
    if (_caret) _caret->setAlpha(std::fmod(seconds, 2 * kBlink) < kBlink && _text ? _text->color().a : 0);
}

std::size_t InputField::offsetAt(const glm::vec2& pixel) const {
    const auto local = _text ? screenToLocal(&_text->rectangle(), pixel) : std::nullopt;
    if (!local) return _value.size();
    // Maps from displayed characters, masked or not, to those of the value.
    const std::string shown = left16(_text->text(), _text->positionAt(*local));
    std::size_t at = 0;
    // Steps by characters because the displayed bytes may be mask signs. For a masked "aé" touched
    // at its end, two signs lead to offset 1, then 3. Surplus steps stop at the end of the value.
    for (std::size_t i = _firstShown + countCharacters(shown); i > 0; --i) at = nextBoundary(_value, at);
    return at;
}

namespace canvas {

TextInput& textInput() {
    // Never deleted, so that fields destroyed during program exit can still call it.
    static auto& one = *new TextInput;
    return one;
}

bool usableByGroups(const Object& object) {
    // Begins with the object itself, so a group on the field counts too.
    for (Ref<Object> at = const_cast<Object*>(&object); at; at = at->parent()) {
        const Access::Parts* parts = Access::partsIfAny(*at);
        if (parts && on(parts->group) && !parts->group->interactable) return false;
    }
    return true;
}

void TextInput::focus(InputField& field, std::size_t caret) {
    if (_field.get() != &field) {
        // Blurring runs listeners that may destroy the new field. The Ref reveals that, while the
        // plain reference would dangle.
        const Ref<InputField> next = &field;
        blur();
        if (!next) return; // the other field's end-edit event rebuilt the panel
        _field = next;
        _composing.clear();
    }
    // Also for a field that has the focus: the player may have put the keyboard away.
    showKeyboard();
    placeCaret(caret);
}

void TextInput::showKeyboard() const {
    const Ref<Rectangle> box = _field->object().rectangle();
    const std::vector<glm::vec3> corners = box ? box->worldCorners() : std::vector<glm::vec3>(4);
    const Ref<Canvas> canvas = box ? box->canvas() : nullptr;
    const Ref<Camera> camera = canvas ? canvas->camera() : nullptr;
    const glm::vec2 low = worldToScreen(corners[0], camera), high = worldToScreen(corners[2], camera);
    startTextInput({low.x, low.y, high.x - low.x, high.y - low.y});
}

void TextInput::placeCaret(std::size_t caret) {
    // Requires a focused field. Snapping also covers offsets beyond the end, such as a saved caret
    // in a shorter text.
    _caret = snapToCharacter(_field->_value, caret);
    show();
}

void TextInput::blur() {
    if (!_field) return;
    // The focus is cleared and the keyboard stopped before the event, so a listener can focus
    // another field without this call undoing it. The listener gets a copy of the value, which
    // stays valid if it changes the field.
    const Ref<InputField> field = std::exchange(_field, nullptr);
    stopTextInput();
    field->show({});
    field->ended.call(std::string(field->_value));
}

void TextInput::left(InputField& field) {
    // Compared by id because the field may already be destroyed here.
    if (_field.id() != field.id()) return;
    _field = nullptr;
    if (!field.destroyed()) field.show({});
    // Keeps the listeners and the value as well, so the event can still be sent once the field is
    // gone.
    _savedFocus = {field.object().name(), field._value, _caret, field.ended, true};
}

void TextInput::endFrame() {
    if (std::exchange(_savedFocus.waits, false)) {
        const auto successor = std::find_if(_new.begin(), _new.end(), [&](const Ref<InputField>& field) {
            return field && field->activeAndEnabled() && field->object().name() == _savedFocus.name;
        });
        // Taken out before the listener runs, so that nothing it does to the saved focus is
        // overwritten afterwards. With a successor the editing simply continues and no end-edit
        // event is sent.
        const SavedFocus saved = std::exchange(_savedFocus, {});
        if (successor != _new.end() && !_field) {
            // The keyboard stays as it is, shown or put away.
            _field = *successor;
            placeCaret(saved.caret);
        } else {
            // If another field has gained the focus meanwhile, the keyboard belongs to it and must
            // stay.
            if (!_field) stopTextInput();
            saved.ended.call(saved.value);
        }
    }
    // Emptied every frame, so older fields of the same name can't become successors.
    _new.clear();
}

void TextInput::pressed(const Object* object) {
    if (_field && &_field->object() != object) blur();
}

void TextInput::refresh(InputField& field) {
    if (_field.get() != &field) {
        field.show({});
        return;
    }
    // The new text may be shorter, or have a character where the caret stood inside it.
    _caret = snapToCharacter(field._value, _caret);
    show();
}

void TextInput::show() {
    // Restarts the blinking, so the caret stays visible while the player types or moves it.
    _blinkFrom = realSeconds();
    _field->show(_caret, _composing);
    _field->blink(0);
}

/// The next or the previous usable field among the siblings of that one, wrapping around.
static InputField* fieldAfter(const InputField& field, bool backwards) {
    const Ref<Object> form = field.object().parent();
    if (!form) return nullptr;
    std::vector<Ref<InputField>> fields = form->getAllInSubtree<InputField>();
    if (backwards) std::ranges::reverse(fields);
    const auto at = std::ranges::find(fields, &field, &Ref<InputField>::get);
    // Puts the given field first, so the search runs onwards and wraps. From B in A, B, C the
    // order is B, C, A and finds C; backwards it is B, A, C and finds A.
    std::rotate(fields.begin(), at, fields.end());
    const auto next = std::ranges::find_if(fields, [&](const Ref<InputField>& other) {
        return other.get() != &field && other->interactable() && usableByGroups(other->object());
    });
    return next == fields.end() ? nullptr : next->get();
}

void TextInput::step() {
    if (!_field) return;
    const bool edited = edit(typedText());
    if (edited) {
        // Holds the field during its own event, whose listener may clear the focus.
        const Ref<InputField> field = _field;
        field->changed.call(std::string(field->_value));
    }
    if (!_field) return;
    if (_composing != composingText()) {
        _composing = composingText();
        show();
    }
    // During a composition, arrows, Return and Tab belong to the input method and must not move
    // the caret or end editing.
    if (_composing.empty()) {
        moveCaret();
        if (wentDown(Key::Return) || wentDown(Key::KeypadEnter) || wentDown(Key::Escape)) {
            blur();
            return;
        }
        if (wentDown(Key::Tab)) {
            // Focusing the next field blurs this one, and its listeners may leave no field
            // focused.
            if (InputField* next = fieldAfter(*_field, held(Key::LeftShift))) next->focus();
            if (!_field) return;
        }
    }
    _field->blink(static_cast<float>(realSeconds() - _blinkFrom));
}

bool TextInput::edit(std::string_view typed) {
    std::string& value = _field->_value;
    const std::string old = value;
    // Characters and backspaces are applied in the order typed: "c\bd" after "ab" gives "abc",
    // "ab", then "abd". A backspace at offset 0 erases nothing.
    while (!typed.empty()) {
        if (typed[0] == '\b') {
            const std::size_t from = previousBoundary(value, _caret);
            value.erase(from, _caret - from);
            _caret = from;
            typed.remove_prefix(1);
            continue;
        }
        const std::string_view letters = typed.substr(0, typed.find('\b'));
        const std::string taken = _field->allowed(letters, _caret);
        value.insert(_caret, taken);
        _caret += taken.size();
        // Removes the letters offered, not those taken; otherwise rejected ones would be offered
        // again forever.
        typed.remove_prefix(letters.size());
    }
    if (eng::typed(Key::Delete)) value.erase(_caret, nextBoundary(value, _caret) - _caret);
    // Compares the results, so typing a letter and erasing it in one frame sends no change event.
    if (value == old) return false;
    show();
    return true;
}

void TextInput::moveCaret() {
    const std::string& value = _field->_value;
    // The keys apply in turn, so End wins over Home when both arrive in one frame.
    std::size_t to = _caret;
    if (typed(Key::Left)) to = previousBoundary(value, to);
    if (typed(Key::Right)) to = nextBoundary(value, to);
    if (typed(Key::Home)) to = 0;
    if (typed(Key::End)) to = value.size();
    if (to == _caret) return;
    _caret = to;
    show();
}

} // namespace canvas
} // namespace eng
