#pragma once

#include "engine/ui.h"

#include <functional>
#include <string_view>

namespace lumivex {

class RootCanvas;

/// Short messages in two lanes: a new one appears on top, the one it displaces stays briefly below it.
class ToastStack {
public:
    explicit ToastStack(RootCanvas& root) : _root(root) {}

    void BuildToastOverlay();
    /// A message that repeats or continues a visible one refreshes that toast.
    void ShowToast(std::string_view message);
    /// Hides expired toasts, and keeps the stack clear of the battle's banners.
    void Step(float dt);
    /// Hides all toasts immediately, for UI that needs the whole screen.
    void Hide();

    // When the battle shows something at the top, the stack moves below it. Queried while a message is shown.
    std::function<bool()> InBattle;
    std::function<bool()> TopBannerShown, KillBannerShown; ///< filled by the battle's HUD
    /// The title of the open dialog, or null. The stack moves below it on every screen.
    std::function<eng::Ref<eng::Rectangle>()> DialogTitle;

    struct Lane {
        eng::Ref<eng::Object> Pill;
        eng::Ref<eng::Text> Message;
        float Timer = 0;
        bool Visible() const { return Pill && Pill->active(); }
        void Show(std::string_view text, float seconds);
        void Step(float dt);
    };
    const Lane& Upper() const { return _upper; }
    const Lane& Lower() const { return _lower; }
    eng::Ref<eng::Rectangle> Stack() const { return _stack; }

private:
    Lane MakePill(std::string_view name, float y);
    void UpdateToastStackLanePosition();
    float HeightBelow(const eng::Rectangle& title) const;

    RootCanvas& _root;
    eng::Ref<eng::Rectangle> _stack;
    Lane _upper, _lower;
};

} // namespace lumivex
