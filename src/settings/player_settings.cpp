/*
 * Loads, stores and applies the player's settings. One table of keys and ranges,
 * `ForStoredSettings`, drives both loading and saving, so the two can't drift apart.
 * `SaveAndApply` writes the values, flushes them, pushes them to the engine and then notifies
 * listeners. Applying picks a row of `kTiers` from the chosen quality minus the adaptive drop, and
 * the column from the target frame rate. The device's memory, graphics memory and processor count
 * decide the default quality.
 */
#include "settings/player_settings.h"

#include "engine/display.h"
#include "engine/platform.h"
#include "engine/store.h"

#include <algorithm>
#include <array>
#include <type_traits>

namespace lumivex {

namespace {

/// Calls `visit(key, field, low, high)` for every stored setting; flags have no range.
template <class Visit> void ForStoredSettings(SettingValues& s, Visit&& visit) {
    // The type of a field selects how it is read and written, and its limits must have that same
    // type, hence `0.0f` for floats. A setting without a row here is neither stored nor loaded.
    visit("LX_FPS_V50", s.TargetFps, 30, 120);
    visit("LX_GFX_V538", s.GraphicsQuality, 0, 4);
    visit("LX_AUTO_ADAPT_FPS", s.AutoAdaptiveFps, 0, 1);
    visit("LX_SHOW_FPS", s.ShowFpsCounter, 0, 1);
    visit("LX_SENS_LOOK", s.LookSensitivity, 0.02f, 3.0f);
    visit("LX_SENS_FIRE", s.FiringSensitivity, 0.02f, 3.0f);
    visit("LX_SENS_ADS", s.AdsSensitivity, 0.02f, 3.0f);
    visit("LX_INVERT_Y", s.InvertY, 0, 1);
    visit("LX_JOY_FLOAT", s.JoystickFloating, 0, 1);
    visit("LX_ROT_WHILE_FIRE", s.RotateWhileFiring, 0, 1);
    visit("LX_VIBRATION", s.VibrationEnabled, 0, 1);
    visit("LX_AUTO_WPN_SW", s.AutoWeaponSwitchMode, 0, 2);
    visit("LX_WPN_SW_STYLE", s.WeaponSwitcherStyle, 0, 1);
    visit("LX_GYRO_MODE", s.GyroMode, 0, 2);
    visit("LX_GYRO_SENS_V", s.GyroVerticalSens, 0.01f, 1.0f);
    visit("LX_GYRO_SENS_H", s.GyroHorizontalSens, 0.01f, 1.0f);
    visit("LX_GYRO_INV_H", s.GyroInvertHorizontal, 0, 1);
    visit("LX_GYRO_INV_V", s.GyroInvertVertical, 0, 1);
    visit("LX_BTN_SCALE", s.HudButtonScale, 0.75f, 1.35f);
    visit("LX_FIRE_SCALE", s.FireButtonScale, 0.75f, 1.5f);
    visit("LX_HUD_ALPHA", s.HudButtonAlpha, 0.4f, 1.0f);
    visit("LX_HUD_PRESET", s.HudLayoutPreset, 0, 3);
    visit("LX_AUTO_FIRE", s.AutoFire, 0, 1);
    visit("LX_AIM_ASSIST", s.AimAssist, 0, 1);
    visit("LX_SNIPER_HOLD_FIRE", s.SniperHoldToScopeReleaseToFire, 0, 1);
    visit("LX_FIXED_AIM_SCOPE_BTN", s.FixedAimScopeButton, 0, 1);
    visit("LX_VOL_BGM", s.BgmVolume, 0.0f, 1.0f);
    visit("LX_VOL_SFX", s.SfxVolume, 0.0f, 1.0f);
    visit("LX_REMEMBER_ACC", s.RememberLoginAccount, 0, 1);
}

/// The engine settings for each quality tier. "Fast" means a target of 90 frames per second or more.
struct Tier {
    // The render height in pixels. `RenderSize` derives the width from the display's shape.
    int height, heightFast;
    eng::ShadowQuality shadows, shadowsFast;
    std::optional<eng::ShadowResolution> shadowResolution, shadowResolutionFast; ///< unchanged if empty
    float shadowDistance, shadowDistanceFast;
    int antiAliasing, antiAliasingFast;
    int bonesPerVertex;
    int pixelLights, pixelLightsFast;
    int mipLimit;
    eng::Anisotropy anisotropy;
    bool softParticles;
    int particleRayBudget;
    float levelOfDetailBias;
};
using enum eng::ShadowQuality;
using enum eng::ShadowResolution;
constexpr auto kNoFilter = eng::Anisotropy::Off, kFilter = eng::Anisotropy::On;
// Indexed by quality tier, lowest first, in the same order as the names in
// `GetQualityDisplayName`.
constexpr std::array<Tier, 5> kTiers{{
    {648, 648, Off, Off, {}, {}, 0, 0, 0, 0, 2, 0, 0, 1, kNoFilter, false, 16, 0.65f},
    {780, 720, Off, Off, {}, {}, 0, 0, 0, 0, 2, 1, 1, 0, kNoFilter, false, 32, 0.9f},
    {900, 864, Hard, Off, Low, Low, 36, 36, 2, 0, 2, 1, 1, 0, kFilter, false, 64, 1.15f},
    {1080, 1080, All, Hard, Medium, Medium, 72, 48, 4, 2, 4, 2, 2, 0, kFilter, true, 128, 1.5f},
    {1200, 1080, All, All, High, Medium, 100, 60, 4, 2, 4, 3, 2, 0, kFilter, true, 256, 1.85f},
}};
// Clamping keeps the index inside the table whatever tier is passed.
const Tier& TierAt(int tier) { return kTiers[static_cast<std::size_t>(std::clamp(tier, 0, 4))]; }

bool IsFast(int fps) { return fps >= 90; }
// Turns 1733 into 1732 and leaves even lengths alone.
int EvenBelow(int length) { return length - length % 2; }

/// The larger of window and monitor, in landscape. Read once, because later queries return the resolution
/// that was set.
glm::ivec2 NativeSize() {
    static glm::ivec2 native{0};
    // Asks again on each call until both sides are known, then keeps the answer. A portrait size
    // of 1080 by 2400 is kept as 2400 by 1080.
    if (native.x < 1 || native.y < 1) {
        native = glm::max(eng::screenSize(), eng::displayModeSize());
        if (native.x < native.y) std::swap(native.x, native.y);
    }
    return native;
}

} // namespace

LumivexSettings::LumivexSettings() {
    // Replaces the fixed default tier with one that suits the device. No preferences are read
    // here.
    GraphicsQuality = DetectOptimalPhoneQualityTier();
    ResetHudControls();
}

LumivexSettings& LumivexSettings::Instance() {
    // Loading is part of the static initialization, so it runs once and no caller sees the object
    // before its values are loaded. `Load` must not call `Instance`, which would re-enter this
    // initialization.
    static LumivexSettings& settings = []() -> LumivexSettings& {
        static LumivexSettings made;
        made.Load();
        return made;
    }();
    return settings;
}

void LumivexSettings::Load() {
    const eng::Preferences& stored = eng::preferences();
    // Starts from fresh defaults, so a missing key yields the default and not the value in memory.
    // This also resets the adaptive drop to 0.
    SettingValues values;
    values.GraphicsQuality = DetectOptimalPhoneQualityTier();
    ForStoredSettings(values, [&](const char* key, auto& field, auto low, auto high) {
        using Field = std::remove_reference_t<decltype(field)>;
        if constexpr (std::is_same_v<Field, bool>)
            field = stored.getFlag(key, field);
        else if constexpr (std::is_same_v<Field, int>)
            field = std::clamp(stored.getInt(key, field), low, high);
        else
            field = std::clamp(stored.getFloat(key, field), low, high);
    });
    // Clamping alone would let a value such as 45 through, so the rate is read again and anything
    // but 30, 60 or 90 becomes 120.
    const int fps = stored.getInt("LX_FPS_V50", 120);
    values.TargetFps = fps == 30 || fps == 60 || fps == 90 ? fps : 120;
    // Assigns the plain values only; the listeners and the HUD map of this object are untouched.
    static_cast<SettingValues&>(*this) = values;
    LoadHudControls();
}

void LumivexSettings::SaveAndApply() {
    eng::Preferences& stored = eng::preferences();
    // The limits are ignored here, since `Load` does the clamping.
    ForStoredSettings(*this, [&](const char* key, auto& field, auto, auto) {
        using Field = std::remove_reference_t<decltype(field)>;
        if constexpr (std::is_same_v<Field, bool>)
            stored.setFlag(key, field);
        else if constexpr (std::is_same_v<Field, int>)
            stored.setInt(key, field);
        else
            stored.setFloat(key, field);
    });
    // For earlier versions of the game on the same device.
    stored.setInt("LX_FPS", TargetFps);
    stored.setInt("LX_GFX_V3", GraphicsQuality);
    SaveHudControls();
    stored.flush();
    // Comes after the flush and before the event, so listeners find the settings both stored and
    // applied.
    ApplyAll();
    OnSettingsChanged.raise();
}

void LumivexSettings::ResetToDefaults() {
    // Has to run while the old preset number and HUD map are still in place.
    PutOwnHudLayoutAside();
    SettingValues values;
    values.GraphicsQuality = DetectOptimalPhoneQualityTier();
    // Copied from the current settings before the assignment below overwrites them.
    values.RememberLoginAccount = RememberLoginAccount;
    static_cast<SettingValues&>(*this) = values;
    ResetHudControls();
    SaveAndApply();
}

int LumivexSettings::EffectiveQualityTier() const {
    // A negative drop counts as none, so it can't raise the tier above the player's choice. Tier 3
    // with a drop of 1 gives 2, and tier 1 with a drop of 3 gives 0.
    return std::clamp(GraphicsQuality - std::max(0, RuntimeAdaptiveTierDrop), 0, 4);
}

void LumivexSettings::ApplyAll() {
    eng::Display& display = eng::display();
    display.sleepNever = true;
    display.verticalSync = 0;
    display.targetFrameRate = TargetFps;
    display.renderInterval = 1;

    ApplyMobileResolutionScale(EffectiveQualityTier());

    const Tier& tier = TierAt(EffectiveQualityTier());
    const bool fast = IsFast(TargetFps);
    eng::Quality& quality = eng::quality();
    quality.shadows = fast ? tier.shadowsFast : tier.shadows;
    // The two lowest tiers have no resolution because their shadows are off. Both the resolution
    // and the distance then keep their previous values.
    if (const auto& resolution = fast ? tier.shadowResolutionFast : tier.shadowResolution) {
        quality.shadowResolution = *resolution;
        quality.shadowDistance = fast ? tier.shadowDistanceFast : tier.shadowDistance;
    }
    quality.antiAliasing = fast ? tier.antiAliasingFast : tier.antiAliasing;
    quality.bonesPerVertex = tier.bonesPerVertex;
    quality.pixelLights = fast ? tier.pixelLightsFast : tier.pixelLights;
    quality.mipLimit = tier.mipLimit;
    quality.anisotropy = tier.anisotropy;
    quality.softParticles = tier.softParticles;
    quality.particleRayBudget = tier.particleRayBudget;
    quality.levelOfDetailBias = tier.levelOfDetailBias;
    quality.reflectionProbes = false;
    quality.uploadTimeSlice = 2;
    quality.uploadBufferSize = 16;
    quality.physicsSyncsTransforms = false;
}

// Nothing is stored and no listener is called, because the drop isn't one of the player's stored
// choices.
void LumivexSettings::RestoreQuality() {
    RuntimeAdaptiveTierDrop = 0;
    ApplyAll();
}

void LumivexSettings::ApplyMobileResolutionScale(int qualityTier) const {
    const glm::ivec2 native = NativeSize();
    // While the display size is unknown, the resolution stays as it is. This also keeps
    // `RenderSize` from dividing by zero.
    if (native.y < 1) return;
    const glm::ivec2 size = RenderSize(native, qualityTier, TargetFps);
    const glm::ivec2 difference = glm::abs(eng::screenSize() - size);
    // A difference of up to 8 pixels is tolerated, so repeated calls don't set a nearly identical
    // resolution again.
    if (difference.x > 8 || difference.y > 8) eng::setResolution(size.x, size.y, true);
}

// Never renders higher than the display. On 2400 by 1080, tier 2 at 60 frames per second gives
// 2000 by 900, and at 120 it gives 1920 by 864. Tier 1 at 60 computes a width of 1733, which
// becomes 1732. `display.y` must be positive.
glm::ivec2 LumivexSettings::RenderSize(const glm::ivec2& display, int qualityTier, int targetFps) {
    const Tier& tier = TierAt(qualityTier);
    const int height = std::min(display.y, IsFast(targetFps) ? tier.heightFast : tier.height);
    const int width = eng::roundEven(static_cast<float>(height) / static_cast<float>(display.y) *
                                     static_cast<float>(display.x));
    return {EvenBelow(std::max(width, 640)), EvenBelow(height)};
}

int LumivexSettings::DetectOptimalPhoneQualityTier(const eng::Device& device) {
    const int memory = device.memoryMegabytes, graphics = device.graphicsMegabytes,
              processors = device.processors;
    // Without a memory figure the device can't be judged, so it gets the default tier.
    if (memory <= 0) return 3;
    // The tests run from the lowest tier up and the first match wins, so the weakest component
    // decides: 8000 MB of memory with 1500 MB of graphics memory gives tier 1. A graphics figure
    // of 0 or less matches neither range and is ignored.
    if (memory < 3801 || processors < 5 || (graphics >= 1 && graphics <= 1150)) return 0;
    if ((graphics >= 1151 && graphics <= 1900) || memory < 5801 || processors < 7) return 1;
    if (memory < 7401) return 2;
    return memory < 9500 ? 3 : 4;
}

std::string_view LumivexSettings::GetQualityDisplayName(int tier) {
    static constexpr std::array<std::string_view, 5> kNames{"Thấp", "Trung Bình", "Đẹp", "Siêu Đẹp",
                                                            "Ultra Nét"};
    return kNames[static_cast<std::size_t>(std::clamp(tier, 0, 4))];
}

} // namespace lumivex
