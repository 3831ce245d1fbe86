/*
 * Turns pointer events into clicks and shows the button's state on its target graphic, as a tint
 * or as a sprite. The pointer handlers store hover and press flags; `lateUpdate` derives a single
 * state from them, and `show` moves the graphic towards it. Clicks also pass through `click`,
 * which raises `clicked`. A guard, created by the first `setSubject`, hears of presses and clicks
 * and can refuse a press.
 */
#include "engine/canvas/pointers.h"
#include "engine/canvas/press_guard.h"
#include "engine/canvas/text_input.h"
#include "engine/clock.h"
#include "engine/ui_widgets.h"

namespace eng {
namespace {

// Shared by all buttons, so a click on one ends the Selected state of the previous one. Never
// freed, so no destructor runs for it at exit.
Ref<Button>& lastClicked() {
    static auto& button = *new Ref<Button>;
    return button;
}

} // namespace

Button::Button() = default;
Button::~Button() = default;

void Button::click() {
    // Within one nonzero release this button fires once at most, whoever calls. The number is
    // stored before `clicked` runs, so a handler that calls `click` again gets nowhere.
    const int release = canvas::runningRelease();
    if (release != 0 && release == _clickedInRelease) return;
    _clickedInRelease = release;
    clicked.call();
}

bool Button::usable() const { return _interactable && canvas::usableByGroups(object()); }

void Button::setInteractable(bool interactable) {
    _interactable = interactable;
    // Before the first showing there is nothing to fade from; later changes are left to
    // `lateUpdate`.
    if (!_seen) show(true);
}

void Button::setSubject(std::string_view subject) {
    if (_guard)
        _guard->setSubject(subject);
    else
        _guard = std::make_unique<canvas::PressGuard>(*this, subject);
}

bool Button::takesPress(const glm::vec2& pixel) const { return !_guard || _guard->takesPress(pixel); }

Ref<Graphic> Button::target() const {
    if (_target) return _target;
    const canvas::Access::Parts* parts = canvas::Access::partsIfAny(object());
    return parts ? parts->graphic : nullptr;
}

void Button::setTarget(Graphic* target) {
    // Read before `_target` changes, so that a graphic found through the object's parts also loses
    // its tint.
    if (const Ref<Graphic> old = this->target(); old && old.get() != target) old->setTint({});
    _target = target;
    // With both forgotten, the next `show` takes the new graphic's own sprite as the normal one.
    _normalSprite = _shownSprite = nullptr;
}

void Button::setTransition(Transition transition) {
    _transition = transition;
    if (const Ref<Graphic> graphic = target(); graphic && transition != Transition::Tint)
        graphic->setTint({});
}

void Button::setSprites(const ButtonSprites& sprites) {
    _sprites = sprites;
    setTransition(Transition::Sprites);
}

// Touches have no hover state.
void Button::pointerEnter(PointerEvent& event) { _hovered = event.pointer < 0; }
void Button::pointerExit(PointerEvent&) { _hovered = false; }
void Button::pointerDown(PointerEvent&) {
    _pressed = true;
    if (_guard) _guard->notePress();
}
void Button::pointerUp(PointerEvent&) { _pressed = false; }
void Button::pointerCancel(PointerEvent&) { _pressed = false; }
void Button::pointerClick(PointerEvent&) {
    if (!usable()) return;
    lastClicked() = this;
    if (_guard) _guard->noteClick();
    click();
}

void Button::becameDisabled() {
    // Clearing `_seen` makes the first showing after re-enabling skip the fade.
    _hovered = _pressed = _seen = false;
    if (_guard) _guard->leave();
}

Button::State Button::state() const {
    if (!usable()) return State::Disabled;
    if (_pressed) return State::Pressed;
    if (_hovered) return State::Highlighted;
    return lastClicked().id() == id() ? State::Selected : State::Normal;
}

void Button::lateUpdate() {
    show(!_seen);
    if (_guard) _guard->look();
}

void Button::show(bool immediately) {
    if (_transition == Transition::None) return;
    const Ref<Graphic> graphic = target();
    if (!graphic) return;
    const State shown = state();
    _seen = true;

    if (_transition == Transition::Tint) {
        // The state is the index, so the order must be that of `State`; the sprite table below
        // depends on it too.
        const std::array<const Color*, 5> tints{&_colors.normal, &_colors.highlighted, &_colors.pressed,
                                                &_colors.selected, &_colors.disabled};
        const Color& wanted = *tints[static_cast<std::size_t>(shown)];
        const Color& now = graphic->tint();
        if (now == wanted) return;
        // The remaining difference shrinks by the same fraction each frame, until an imperceptible final
        // step.
        const float fraction =
            immediately || _colors.fade <= 0 ? 1 : 1 - std::exp(-4 * unscaledDeltaTime() / _colors.fade);
        // With a fade of 0.1 s and a frame of 1/60 s the fraction is 1 - exp(-0.67), about 0.49.
        // After the whole fade time about 98 % of the difference is gone.
        const auto step = [&](float from, float to) {
            return std::abs(to - from) < 0.004f ? to : from + (to - from) * fraction;
        };
        graphic->setTint(
            {step(now.r, wanted.r), step(now.g, wanted.g), step(now.b, wanted.b), step(now.a, wanted.a)});
        return;
    }

    auto* image = dynamic_cast<Image*>(graphic.get());
    if (!image) return;
    // A sprite that we didn't set came from the game, and becomes the normal sprite.
    if (image->sprite().get() != _shownSprite.get()) _normalSprite = image->sprite();
    const std::array<const Ref<Sprite>*, 5> stateSprites{
        &_normalSprite, &_sprites.highlighted, &_sprites.pressed, &_sprites.selected, &_sprites.disabled};
    const Ref<Sprite>& wanted = *stateSprites[static_cast<std::size_t>(shown)];
    // A state without its own sprite shows the normal one.
    _shownSprite = wanted ? wanted : _normalSprite;
    image->setSprite(_shownSprite);
}

} // namespace eng
