#pragma once

#include "engine/ui_events.h"

#include <functional>
#include <limits>
#include <optional>

/// Components that turn pointer events into stick values, look deltas and held buttons. They know nothing of
/// the battle. Each follows one pointer at a time, and lets go when it is cancelled or hidden.
namespace lumivex {

inline constexpr int kNoPointer = std::numeric_limits<int>::min();

/// What all widgets share: a drag begins with the first movement, and the owning pointer is tracked.
class SinglePointerWidget : public eng::Component,
                            public eng::HandlesPotentialDrag,
                            public eng::HandlesDown,
                            public eng::HandlesDrag,
                            public eng::HandlesUp,
                            public eng::HandlesCancel {
public:
    eng::Ref<eng::Canvas> RootCanvas; ///< converts pixels to canvas units

    bool IsPressed() const { return _activePointerId != kNoPointer; }
    /// Lets go of the pointer, if there is one, and reports the idle value.
    virtual void Release() = 0;

    void potentialDrag(eng::PointerEvent& event) final { event.dragThreshold = false; }
    void pointerDown(eng::PointerEvent& event) final;
    void drag(eng::PointerEvent& event) final;
    void pointerUp(eng::PointerEvent& event) final;
    void pointerCancel(eng::PointerEvent& event) final;
    void becameDisabled() final { Release(); }

protected:
    virtual bool Accepts(const glm::vec2& /*screenPos*/) const { return true; }
    virtual void Pressed(const glm::vec2& screenPos) = 0;
    /// `delta` is in canvas units, and zero for a movement that is too small to count.
    virtual void Moved(const glm::vec2& screenPos, const glm::vec2& delta) = 0;
    /// Follows the finger through the platform's touch list while no drag events arrive.
    void PollTouch();

    int _activePointerId = kNoPointer;
    glm::vec2 _pressScreenPos{0};

private:
    void Sample(const glm::vec2& screenPos, const glm::vec2& pixels);

    int _lastSampleFrame = -1;
};

class VirtualJoystickWidget final : public SinglePointerWidget {
public:
    /// The background's position is measured from the lower left corner of the touch zone.
    eng::Ref<eng::Rectangle> TouchZone, Background, Knob;
    float MaxRadius = 72;
    float Deadzone = 0.08f;    ///< a fraction of the radius
    bool FloatingMode = false; ///< the base jumps to where the thumb lands
    glm::vec2 DefaultCenter{126, 122};
    std::function<void(glm::vec2)> OnValueChanged;
    std::function<bool(glm::vec2)> IsScreenPointBlockedByHudButton;

    bool IsTrackingPointer() const { return IsPressed(); }
    /// Takes the position that a layout has just given the base as `DefaultCenter`. A floating stick that is
    /// held stays under the thumb.
    void SyncRestPose();
    void Release() override;

private:
    bool Accepts(const glm::vec2& screenPos) const override;
    void Pressed(const glm::vec2& screenPos) override;
    void Moved(const glm::vec2& screenPos, const glm::vec2& delta) override;

    std::optional<glm::vec2> _floatingCenter; ///< while it is held in floating mode
};

class SwipeLookWidget final : public SinglePointerWidget {
public:
    std::function<void(glm::vec2)> OnSwipeDelta;

    /// Pixels of one frame to canvas units, limited on each axis so that a glitch cannot spin the view. A
    /// long frame allows more.
    static glm::vec2 NormalizeDelta(const glm::vec2& rawPixelDelta, const eng::Canvas* canvas);

    void Release() override { _activePointerId = kNoPointer; }
    void update() override { PollTouch(); }

private:
    void Pressed(const glm::vec2&) override {}
    void Moved(const glm::vec2& screenPos, const glm::vec2& delta) override;
};

/// A button that is held, aims while it is dragged, and follows the finger a little way.
class AimFireHoldWidget final : public SinglePointerWidget {
public:
    bool ForwardDragAim = true;
    bool Enable360VisualButtonFollow = true;
    float MaxVisualDragRadius = 52;
    float DragAimMultiplier = 1;
    std::function<bool()> IsButtonPositionLocked;
    std::function<void(bool)> OnHoldChanged;
    std::function<void(glm::vec2)> OnAimDragDelta;

    /// Takes the pose that a layout has just given the button as the one to return to. A press goes on.
    void SyncRestPose();
    void ApplyVisual360Follow(const glm::vec2& currentScreenPos, bool immediate);
    /// Where the button is heading, from its rest position.
    const glm::vec2& TargetVisualOffset() const { return _targetVisualOffset; }
    /// Whether the finger of the running or last press has gone too far for a tap.
    bool WasDragged() const { return _longestDrag > kMaxTapDrag; }

    void Release() override;
    void update() override;

private:
    void Pressed(const glm::vec2& screenPos) override;
    void Moved(const glm::vec2& screenPos, const glm::vec2& delta) override;
    bool IsLocked() const;
    void EaseTowards(const glm::vec2& position, float rate);

    static constexpr float kMaxTapDrag = 10; // canvas units

    float _longestDrag = 0;
    glm::vec2 _restAnchoredPos{0}, _targetVisualOffset{0};
    glm::vec3 _restLocalScale{1};
    bool _hasCapturedRest = false;
};

/// A button that reports press and release, and passes drags on as look input.
class HoldButtonWidget final : public SinglePointerWidget {
public:
    std::function<void(bool)> OnHoldChanged;
    std::function<void(glm::vec2)> OnAimDragDelta;

    void Release() override;

private:
    void Pressed(const glm::vec2& screenPos) override;
    void Moved(const glm::vec2& screenPos, const glm::vec2& delta) override;
};

/// Clicks the button on its object when a tap slid into a drag and ended on or close to the button.
class HudActionTapDragGuard final : public eng::Component,
                                    public eng::HandlesPotentialDrag,
                                    public eng::HandlesDrag,
                                    public eng::HandlesEndDrag {
public:
    void potentialDrag(eng::PointerEvent& event) override { event.dragThreshold = false; }
    void drag(eng::PointerEvent&) override {}
    void endDrag(eng::PointerEvent& event) override;
};

void AttachHudTapDragGuard(const eng::Component* component);
/// `pad` is in the rectangle's own units, so it grows with the rectangle's scale. Edges count as inside.
bool RectContainsScreenPointWithPadding(const eng::Rectangle* rectangle, const glm::vec2& screenPos,
                                        float pad);

} // namespace lumivex
