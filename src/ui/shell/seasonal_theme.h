#pragma once

#include "engine/ui.h"

#include <vector>

namespace lumivex {

class MobileUIManager;

/// The Christmas season, switched as a whole: art and title of the login screen, decorations, the sky behind
/// the menus, the showroom, and snow over login and lobby.
class SeasonalTheme {
public:
    explicit SeasonalTheme(MobileUIManager& ui) : _ui(ui) {}

    bool IsChristmasThemeEnabled = true;

    /// Applies the stored choice, once the screens are built.
    void ApplyStoredState();
    /// Also persists the choice.
    void ApplyChristmasThemeState(bool enabled);
    void EnsureUiChristmasSnowOverlayBuilt();
    void SyncChristmasSnowOverlayVisibility();
    void StepUiChristmasSnowfall(float dt);

    // Set by the screens that have them.
    eng::Ref<eng::Image> LoginHdrStripImg;
    eng::Ref<eng::Text> LoginHdrStripTxt;
    eng::Ref<eng::Object> LoginChristmasCrestGo, LobbyChristmasFrostStripGo;
    /// No snow falls while this exists. For what lies over the screen like a dialog but isn't one.
    eng::Ref<eng::Object> Cover;

private:
    void ApplyLoginArt();
    bool OnSnowyScreen() const;

    MobileUIManager& _ui;
    eng::Ref<eng::Object> _snowOverlay;
    std::vector<eng::Ref<eng::Rectangle>> _snowFlakes;
    float _snowTime = 0;
};

} // namespace lumivex
