#pragma once

#include "engine/ui_events.h"
#include "engine/ui_layout.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Interactive widgets: buttons, sliders, inputs and scroll views. Their handlers may destroy them.
namespace eng {

namespace canvas {
class PressGuard;
class TextInput;
} // namespace canvas

/// A widget's listeners, called in the order they were added. A running listener stays alive even if it
/// destroys the widget.
template <class... Args> class Listeners {
public:
    using Function = std::function<void(Args...)>;
    /// The widget's name appears in the log when a listener fails.
    explicit Listeners(Component* widget) : _widget(widget) {}
    void add(Function function) {
        if (function) _all.push_back(std::make_shared<Function>(std::move(function)));
    }
    void clear() { _all.clear(); }
    bool empty() const { return _all.empty(); }
    void call(Args... args) const {
        const auto now = _all;
        const Component* const widget =
            _widget; // If a listener destroys it, its memory stays valid for this frame.
        for (const auto& one : now) detail::guarded(widget, [&] { (*one)(args...); });
    }

private:
    Ref<Component> _widget;
    std::vector<std::shared_ptr<Function>> _all;
};

/// Tints for a button's states, multiplied with its image; values above 1 brighten it.
struct ButtonColors {
    Color normal{1, 1, 1, 1};
    Color highlighted{0.96f, 0.96f, 0.96f, 1}; ///< the mouse is over it
    Color pressed{0.78f, 0.78f, 0.78f, 1};
    Color selected{0.96f, 0.96f, 0.96f, 1}; ///< clicked last
    Color disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float fade = 0.1f; ///< seconds
};
/// Sprites for a button's states; a missing one shows the normal sprite.
struct ButtonSprites {
    Ref<Sprite> highlighted, selected, pressed, disabled;
};

class Button final : public Component,
                     public HandlesEnter,
                     public HandlesExit,
                     public HandlesDown,
                     public HandlesUp,
                     public HandlesClick,
                     public HandlesCancel {
public:
    enum class Transition { None, Tint, Sprites };

    Button();
    ~Button() override;

    /// Called by a tap and by `click`.
    Listeners<> clicked{this};

    /// Runs the same handlers as a tap, also when it isn't interactable. Within the release that already
    /// clicked it, it does nothing: one tap, one action.
    void click();

    /// When false, it still blocks touches but is not clicked.
    bool interactable() const { return _interactable; }
    void setInteractable(bool interactable);
    /// The flag, and that of all groups above.
    bool usable() const;

    /// For a button that destroys, spends or can't be undone: what it acts on, with the state that the player
    /// decides by, such as the id of a lot and its price. A press is refused for 0.4 s after that has
    /// changed, after something else has taken this place, and after a click here on anything else. Repeated
    /// taps count, but the second of a double tap doesn't. All other buttons take every press.
    ///
    /// A button that a rebuild puts in the place of one with the same name and subject continues it.
    void setSubject(std::string_view subject);
    bool hasSubject() const { return _guard != nullptr; }
    bool takesPress(const glm::vec2& pixel) const;

    /// The graphic that shows its states; by default that of its own object.
    Ref<Graphic> target() const;
    void setTarget(Graphic* target);
    Transition transition() const { return _transition; }
    void setTransition(Transition transition);
    const ButtonColors& colors() const { return _colors; }
    void setColors(const ButtonColors& colors) { _colors = colors; }
    const ButtonSprites& sprites() const { return _sprites; }
    /// Also sets the transition.
    void setSprites(const ButtonSprites& sprites);

    void pointerEnter(PointerEvent& event) override;
    void pointerExit(PointerEvent& event) override;
    void pointerDown(PointerEvent& event) override;
    void pointerUp(PointerEvent& event) override;
    void pointerClick(PointerEvent& event) override;
    void pointerCancel(PointerEvent& event) override;
    void becameDisabled() override;
    void lateUpdate() override;

private:
    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };
    State state() const;
    void show(bool immediately);

    bool _interactable = true, _hovered = false, _pressed = false;
    bool _seen = false; ///< The first state is applied at once; later ones fade in.
    Transition _transition = Transition::Tint;
    Ref<Graphic> _target; ///< none for its own object's
    ButtonColors _colors;
    ButtonSprites _sprites;
    Ref<Sprite> _normalSprite, _shownSprite;
    int _clickedInRelease = -1;
    std::unique_ptr<canvas::PressGuard> _guard; ///< only with a subject
};

class ScrollView;

/// A value on a track. It moves the right anchor of `fill` and both x anchors of `handle` within their
/// parents. In a list it takes taps and drags along the track; other drags scroll the list.
class Slider final : public Component,
                     public HandlesPotentialDrag,
                     public HandlesDown,
                     public HandlesClick,
                     public HandlesDrag,
                     public HandlesEndDrag {
public:
    /// Called for every change, also by code: attach listeners after the first value.
    Listeners<float> changed{this};

    void setParts(Rectangle* fill, Rectangle* handle);
    void setRange(float min, float max, bool wholeNumbers = false);
    float min() const { return _min; }
    float max() const { return _max; }
    float value() const { return _value; }
    /// Kept within the range.
    void setValue(float value);
    bool interactable() const { return _interactable; }
    void setInteractable(bool interactable) { _interactable = interactable; }

    void potentialDrag(PointerEvent& event) override;
    void pointerDown(PointerEvent& event) override;
    void pointerClick(PointerEvent& event) override;
    void drag(PointerEvent& event) override;
    void endDrag(PointerEvent& event) override;

private:
    enum class Press { Undecided, Slides, Scrolls };
    void slide(const PointerEvent& event);
    /// The pointer's position as a fraction of the track's width.
    std::optional<float> along(const PointerEvent& event) const;
    void updateAnchors();
    float _min = 0, _max = 1, _value = 0;
    bool _wholeNumbers = false, _interactable = true;
    float _grabbed = 0; ///< From the handle's centre to the finger, as a fraction of the track.
    Ref<Rectangle> _fill, _handle;
    Press _press = Press::Undecided;
    Ref<ScrollView> _list; ///< that it was in when the touch began
};

/// A single-line text field, using the system's text input and clipboard.
///
/// Return, keypad Enter or a touch elsewhere ends editing. A rebuild that creates an input of the same name
/// in the same frame hands it the focus and caret, and the old one then raises no end-edit event.
class InputField final : public Component, public HandlesDown, public HandlesClick {
public:
    /// Called for every edit.
    Listeners<const std::string&> changed{this};
    /// Called when editing ends, in the frame in which the key went down.
    Listeners<const std::string&> ended{this};

    InputField();
    /// Both are objects of the caller; the placeholder shows while the text is empty.
    void setParts(Text* text, Text* placeholder);

    const std::string& text() const { return _value; }
    /// Without an event.
    void setText(std::string_view text);
    bool masked() const { return _masked; }
    void setMasked(bool masked);
    bool integersOnly() const { return _integersOnly; }
    void setIntegersOnly(bool only) { _integersOnly = only; }
    /// In UTF-16 units; 0 is none.
    int characterLimit() const { return _characterLimit; }
    void setCharacterLimit(int limit) { _characterLimit = limit; }
    bool interactable() const { return _interactable; }
    void setInteractable(bool interactable) { _interactable = interactable; }

    bool focused() const;
    void focus();
    /// Ends editing.
    void blur();

    void pointerDown(PointerEvent& event) override;
    void pointerClick(PointerEvent& event) override;
    void becameDisabled() override;
    void resized() override;

private:
    friend class canvas::TextInput;
    /// What fits between two characters of the value, as far as kind and limit allow.
    std::string allowed(std::string_view letters, std::size_t at) const;
    /// With the caret at that byte of the value, or without one.
    void show(std::optional<std::size_t> caret, std::string_view composing = {});
    void blink(float seconds);
    std::size_t offsetAt(const glm::vec2& pixel) const;

    std::string _value;
    Ref<Text> _text, _placeholder;
    Ref<Image> _caret;
    bool _masked = false, _integersOnly = false, _interactable = true;
    int _characterLimit = 0;
    std::size_t _firstShown = 0; ///< characters that are scrolled out to the left
};

/// Scrolls its content vertically. The content is aligned to the top, and stays there while it is shorter
/// than the viewport, which is the content's parent. Add a `RectangleMask` to clip it.
class ScrollView final : public LayoutPart,
                         public HandlesPotentialDrag,
                         public HandlesBeginDrag,
                         public HandlesDrag,
                         public HandlesEndDrag,
                         public HandlesWheel {
public:
    Ref<Rectangle> content() const { return _content; }
    void setContent(Rectangle* content);
    /// Canvas units for one notch of the wheel.
    float sensitivity = 28;

    /// 1 is the top, 0 the bottom. What is set holds also when the content gets its height later in the
    /// frame.
    float position() const;
    void setPosition(float position);

    // May also be called by code that gives it the drag of another object.
    void potentialDrag(PointerEvent& event) override;
    void beginDrag(PointerEvent& event) override;
    void drag(PointerEvent& event) override;
    void endDrag(PointerEvent& event) override;
    void pointerWheel(PointerEvent& event) override;
    void becameDisabled() override;
    void lateUpdate() override;

private:
    /// Applies the position once the content's height is known.
    void setHeights() override;
    /// The scroll range; 0 when all of the content is visible.
    float scrollRange() const;
    /// The scroll offset; outside the range it springs back.
    float offset() const;
    void setOffset(float offset);
    float within(float offset) const { return clampLow(offset, 0.0f, scrollRange()); }
    std::optional<float> height(const glm::vec2& pixel) const;
    /// Measures the speed that it keeps when the finger lifts.
    void followFinger();

    Ref<Rectangle> _content;
    float _wanted = -1; ///< A position that was set, until the next layout applies it.
    bool _laidOut = false;
    float _speed = 0;     ///< units a second, upwards
    float _grabbed = 0;   ///< from the finger to the offset
    float _offset = 0;    ///< The offset that was last applied.
    float _lastSeen = 0;  ///< one frame ago
    float _lastRange = 0; ///< The scroll range at that time.
    int _pointer = kNoPointer;
    static constexpr int kNoPointer = -100;
};

} // namespace eng
