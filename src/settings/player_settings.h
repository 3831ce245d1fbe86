#pragma once

#include "engine/object.h"
#include "engine/platform.h"
#include "settings/hud_control_layout.h"

#include <map>
#include <string>
#include <string_view>

namespace lumivex {

/// The player's settings and their defaults. Storage keys and ranges are in the table in player_settings.cpp.
struct SettingValues {
    int TargetFps = 120;     ///< 30, 60, 90 or 120
    int GraphicsQuality = 3; ///< 0 to 4
    bool AutoAdaptiveFps = true;
    int RuntimeAdaptiveTierDrop = 0; ///< tiers dropped while a battle runs too slowly; never stored
    bool ShowFpsCounter = true;
    float LookSensitivity = 1.4f, FiringSensitivity = 0.7f, AdsSensitivity = 0.34f;
    bool InvertY = false;
    bool JoystickFloating = false;
    bool RotateWhileFiring = true;
    bool VibrationEnabled = true;
    int AutoWeaponSwitchMode = 0; ///< 0 toggles back and forth, 1 cycles, 2 reloads instead
    int WeaponSwitcherStyle = 1;
    int GyroMode = 2; ///< 0 always, 1 while aiming or firing, 2 off
    float GyroVerticalSens = 0.5f, GyroHorizontalSens = 0.5f;
    bool GyroInvertHorizontal = false, GyroInvertVertical = false;
    float HudButtonScale = 1, FireButtonScale = 1, HudButtonAlpha = 0.96f;
    int HudLayoutPreset = 0; ///< 0 default, 1 and 2 fixed layouts, 3 the player's own
    bool AutoFire = false;
    bool AimAssist = true;
    bool SniperHoldToScopeReleaseToFire = true;
    bool FixedAimScopeButton = true;
    float BgmVolume = 0.75f, SfxVolume = 0.9f;
    bool RememberLoginAccount = true;
};

/// The player's settings on this device. Screens change the fields and call `SaveAndApply`; all other code
/// reads them. Main thread only.
class LumivexSettings : public SettingValues {
public:
    /// Loaded from the preferences on first use.
    static LumivexSettings& Instance();
    /// Starts with the default values.
    LumivexSettings();

    /// Reloads the preferences, clamping out-of-range values.
    void Load();
    /// Stores and applies all settings, then notifies listeners.
    void SaveAndApply();
    void ApplyAll();
    /// Undoes the adaptive drop. Every match loads and starts at the player's own quality.
    void RestoreQuality();
    /// Restores, stores and applies the defaults. The setting for remembering accounts is preserved, and the
    /// player's own HUD layout is put aside.
    void ResetToDefaults();

    /// The player's chosen tier minus the adaptive drop of a running battle.
    int EffectiveQualityTier() const;
    /// Sets the render resolution for a quality tier, keeping the display's aspect ratio.
    void ApplyMobileResolutionScale(int qualityTier) const;
    /// The render resolution for a display in landscape orientation.
    static glm::ivec2 RenderSize(const glm::ivec2& display, int qualityTier, int targetFps);
    static int DetectOptimalPhoneQualityTier(const eng::Device& device = eng::device());
    static std::string_view GetQualityDisplayName(int tier);

    eng::Event<> OnSettingsChanged{"OnSettingsChanged"};

    /// The default layout for an unknown id.
    HudControlLayout GetHudControl(std::string_view id) const;
    /// Clamps the layout and holds it in memory until `SaveAndApply` stores it.
    void SetHudControl(std::string_view id, float offsetX, float offsetY, float scale, float alpha,
                       bool markCustomPreset = true);
    void ResetHudControls();
    /// Keeps the player's own layout aside.
    void ApplyHudLayoutPreset(int preset);
    /// Makes the layout the player's own: the one put aside, else the one in use.
    void TakeUpOwnHudLayout();

private:
    void LoadHudControls();
    void SaveHudControls() const;
    void PutOwnHudLayoutAside() const;
    std::map<std::string, HudControlLayout, std::less<>> _customHudControls;
};

} // namespace lumivex
