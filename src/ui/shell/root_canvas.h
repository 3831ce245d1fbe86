#pragma once

#include "engine/ui.h"

namespace lumivex {

/// All UI is on this layer, so that the world's cameras never draw it. The widget factory puts its objects
/// there; screens and dialogs call this for any others.
void EnsureUiLayerRecursive(eng::Object* root);

/// The canvas of the whole interface. From back to front: the login backdrop, the safe area with all screens
/// and dialogs, the battle's full-bleed effects, then the overlays that others add.
class RootCanvas {
public:
    /// Does nothing if it is already built.
    void BuildRootCanvas(eng::Object& manager);

    /// Null before it is built, like everything below.
    eng::Ref<eng::Canvas> Canvas() const { return _canvas; }
    eng::Ref<eng::Object> CanvasObject() const;
    /// Screens and dialogs are built under it.
    eng::Ref<eng::Rectangle> SafeAreaRect() const { return _safeAreaRect; }
    /// Extends under notches and rounded corners; only visible on the login screen.
    eng::Ref<eng::Object> LoginFullBleedBg() const { return _loginFullBleedBg; }
    /// Null without a built-in image.
    eng::Ref<eng::Image> LoginScenicArt() const { return _loginScenicArt; }
    /// Shown in battle; it ignores touches.
    eng::Ref<eng::Rectangle> BattleFullBleedFx() const { return _battleFullBleedFx; }

private:
    void BuildLoginBackdrop(eng::Object& canvas);
    eng::Ref<eng::Canvas> _canvas;
    eng::Ref<eng::Rectangle> _safeAreaRect, _battleFullBleedFx;
    eng::Ref<eng::Object> _loginFullBleedBg;
    eng::Ref<eng::Image> _loginScenicArt;
};

} // namespace lumivex
