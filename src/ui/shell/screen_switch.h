#pragma once

#include "engine/object.h"
#include "ui/shell/screen_state.h"

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class MobileUIManager;

/// What happens when screens change, in this order.
enum class SwitchStep {
    Bind,     ///< before anything changes: subscribing to the cloud service, once
    Leave,    ///< the open dialog is closed; what belonged to the screen before ends
    Panels,   ///< the right panel is shown: snow, the reticle's place, fire buttons let go, hidden wings
    Prepare,  ///< the new screen's state: saved accounts closed, the class chosen, rooms left
    Showroom, ///< the backdrop is set: the hero is posed and framed
    Fill      ///< texts, lists and icons are brought up to date
};

/// The four top-level screens. They are built once and then only shown and hidden; `ShowScreen` is the one
/// place that switches between them.
class ScreenSwitch {
public:
    using Builder = std::function<eng::Ref<eng::Object>(eng::Object& safeArea)>;
    using Step = std::function<void(const ScreenChange&)>;

    explicit ScreenSwitch(MobileUIManager& ui) : _ui(ui) {}

    ScreenState Current() const { return _screen; }
    /// The login screen takes the place of any other while the player isn't signed in.
    void ShowScreen(ScreenState state);
    /// The screen's own, or that of the battle.
    void PlayScreenMusic();

    /// Makes the screen's panel below the safe area.
    void SetBuilder(ScreenState state, Builder build) { At(_builders, state) = std::move(build); }
    void BuildScreens(eng::Object& safeArea);
    /// None where nobody builds it.
    eng::Ref<eng::Object> Panel(ScreenState state) const { return _panels[static_cast<std::size_t>(state)]; }

    /// Within a step in order of adding.
    void On(SwitchStep when, Step run) { _steps.emplace_back(when, std::move(run)); }
    /// Only on the way to that screen.
    void OnEnter(ScreenState state, SwitchStep when, Step run);

    /// The music of the map and mode that is fought; filled by the battle.
    std::function<std::string()> ActiveBattleBgmKey;

private:
    template <class T> static T& At(std::array<T, 4>& all, ScreenState state) {
        return all[static_cast<std::size_t>(state)];
    }
    void Run(SwitchStep step, const ScreenChange& change);
    void ShowPanels();

    MobileUIManager& _ui;
    ScreenState _screen = ScreenState::Login;
    std::array<Builder, 4> _builders;
    std::array<eng::Ref<eng::Object>, 4> _panels;
    std::vector<std::pair<SwitchStep, Step>> _steps;
};

} // namespace lumivex
