#pragma once

#include "engine/object.h"
#include "ui/shell/screen_state.h"

#include <array>
#include <span>

namespace lumivex {

class MobileUIManager;

/// The four top-level screens. They are built once and then only shown and hidden; `ShowScreen` is the one
/// place that switches between them.
class ScreenSwitch {
public:
    explicit ScreenSwitch(MobileUIManager& ui) : _ui(ui) {}

    ScreenState Current() const { return _screen; }
    /// The login screen replaces any other while the player isn't signed in.
    void ShowScreen(ScreenState state);
    /// Plays the screen's music, or the battle's.
    void PlayScreenMusic();

    void BuildScreens(eng::Object& safeArea);
    // At the end of a sign-in, before and after its features are replaced.
    void RemoveSessionScreens();
    void BuildSessionScreens();
    /// Builds the menus again when the archives with their icons have arrived since.
    void RebuildWithArrivedArchives();
    /// Null before the screens are built.
    eng::Ref<eng::Object> Panel(ScreenState state) const { return _panels[static_cast<std::size_t>(state)]; }

private:
    void Build(ScreenState state, eng::Object& safeArea);
    /// Replaces panels that were built before.
    void Rebuild(std::span<const ScreenState> screens);
    void ShowPanels();
    void ResetBattleControls();
    void EnterScreen();

    MobileUIManager& _ui;
    ScreenState _screen = ScreenState::Login;
    std::array<eng::Ref<eng::Object>, 4> _panels;
    bool _builtWithoutArchives = false;
};

} // namespace lumivex
