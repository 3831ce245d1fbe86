#pragma once

#include "engine/object.h"
#include "engine/texture.h"

#include <memory>
#include <optional>
#include <vector>

namespace lumivex {

class HudControlRegistry;
class LumivexBattleController;
class MobileUIManager;

namespace hud {
struct Frame;
struct Groups;
} // namespace hud

/// The battle screen. One tree of widgets, built once, serves every mode; each frame shows and fills what the
/// running match needs. `BuildBattleHudScreen` lists the order of building, which is also that of drawing and
/// the reverse of that of touches, and `UpdateBattleHudLive` the order of a frame.
///
/// Everything but `BuildBattleHudScreen` and the gesture popup does nothing before the build.
class BattleHud {
public:
    explicit BattleHud(MobileUIManager& ui);
    ~BattleHud();

    /// Returns the screen's panel. Called again, it replaces the one before.
    eng::Ref<eng::Object> BuildBattleHudScreen(eng::Object& safeArea);
    /// Resubscribes to the battle, the settings and the shell.
    void HookEvents();
    /// On every screen switch: no shot goes on from one screen to the next.
    void ReleaseFireButtons();
    /// Clears what the last match left, and shows the running one.
    void Enter();
    /// `dt` is unscaled.
    void UpdateBattleHudLive(float dt);

    /// After a change of weapons, items, skills or map.
    void SyncBattleSkillIconsAndWeaponCards();
    void ApplySettingsToHud();
    /// Places, scales and fades every control for the screen's shape and the player's layout.
    void ApplyResponsiveHudLayout();
    /// Keeps the reticle in the middle of the screen where the safe area is off centre.
    void AlignBattleReticleToPhysicalScreenCenter();
    bool IsScreenPointOverAnyBattleActionControl(const glm::vec2& screenPos) const;
    /// In pixels; none outside the battle screen.
    std::optional<glm::vec2> TryGetCrosshairScreenPoint() const;

    void ToggleOriginalGesturePopup();
    void CloseOriginalGesturePopup();

    // For the editor of the layout.
    const HudControlRegistry& Controls() const;
    /// What a slot of the hotbar shows; none before the first battle and for an empty slot.
    eng::Ref<eng::Sprite> WeaponSlotIcon(int slot) const;
    eng::Ref<eng::Sprite> ItemSlotIcon(int slot) const;

    /// For staging hooks and tests (`hud_groups.h`).
    hud::Groups& Groups() { return *_groups; }

private:
    void RemoveWidgets();
    void BuildControls(eng::Object& panel);
    void RaiseControlsAbovePanels();
    void BuildOverlays(eng::Object& panel);
    void HookBattleEvents(LumivexBattleController& battle);
    void SyncTopScoreboardForMode(const hud::Frame& frame);
    void SwitchScopeLayout(bool scoped);
    void RefreshWeaponSwitcherHudStyle();
    void ReturnToLobby();

    MobileUIManager& _ui;
    std::unique_ptr<hud::Groups> _groups;
    eng::Ref<eng::Object> _panel; ///< none until the build is complete
    std::vector<eng::Subscription> _subscriptions;
    bool _lastScopedHudSuppressed = false;
    float _lowEndPassiveStripTimer = 0, _lowEndRadarStepTimer = 0;
};

} // namespace lumivex
