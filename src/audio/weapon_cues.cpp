/*
 * Plays the sounds of firing, swapping and reloading on separate sources of the synthesizer. Swaps
 * and reloads first resolve a class name or model id to a weapon class, whose traits name the
 * clips and volumes. Bows and crossbows take built string sounds instead, which are cached after
 * first use. Reload clips are also sped up or slowed down to fit the reload time.
 */
#include "audio/procedural_clips.h"
#include "audio/sound_synthesizer.h"
#include "content/catalogs/weapon_classes.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <algorithm>

/// Shots, swaps and reloads.
namespace lumivex {
namespace {

/// A model tells more than a class name, which may be that of another weapon.
WeaponClass ClassOf(std::string_view weaponClass, std::string_view modelId) {
    const std::optional<WeaponClass> named = FindWeaponClass(eng::trim(weaponClass));
    // The name counts only without a model id. If it is unknown, the raw name goes to
    // ClassifyWeapon instead.
    return modelId.empty() && named ? *named : ClassifyWeapon(modelId.empty() ? weaponClass : modelId);
}

bool IsStringed(WeaponClass weapon) { return weapon == WeaponClass::Bow || weapon == WeaponClass::Crossbow; }

} // namespace

eng::Ref<eng::SoundClip> MobileSoundSynthesizer::GetOrBuildBowStringFoleyClip(bool isCrossbow,
                                                                              bool isReload) {
    // A reference to one of four cache fields, so the assignment below fills that field and later
    // calls reuse the clip.
    eng::Ref<eng::SoundClip>& clip = isReload ? (isCrossbow ? _crossbowReloadClip : _bowReloadClip)
                                              : (isCrossbow ? _crossbowSwapClip : _bowSwapClip);
    if (!clip) {
        clip = BuildBowStringFoley(isCrossbow, isReload);
        clip->preload();
    }
    return clip;
}

void MobileSoundSynthesizer::PlayShot(Occupation occupation, bool isRocket) {
    // A rocket overrides the occupation.
    if (isRocket)
        PlaySfx("wpn_rpg", 0.75f);
    else if (occupation == Occupation::Assassin)
        PlaySfx("wpn_sniper", 0.7f);
    else
        PlaySfx(occupation == Occupation::Gunner ? "wpn_mg" : "wpn_smg", 0.52f);
}

void MobileSoundSynthesizer::PlayWeaponFire(WeaponClass weapon, float distance) {
    if (Muted || !_sfxSource) return;
    const WeaponSound& sound = TraitsOf(weapon).Sound;
    PlaySfx(sound.Fire, sound.FireVolume, distance);
}

void MobileSoundSynthesizer::PlayWeaponSwapByClass(std::string_view weaponClass,
                                                   std::string_view weaponModelId) {
    EnsureAudioSources();
    // Comes before the mute check, so a swap cuts off a running reload sound even when muted.
    CancelReloadAudio();
    if (Muted || !_swapSource) return;
    const WeaponClass weapon = ClassOf(weaponClass, weaponModelId);
    const float v = LumivexSettings::Instance().SfxVolume;
    if (weapon == WeaponClass::Bow)
        return Play(*_swapSource, GetOrBuildBowStringFoleyClip(false, false), v * 0.78f);
    if (weapon == WeaponClass::Crossbow)
        return Play(*_swapSource, GetOrBuildBowStringFoleyClip(true, false), v * 0.8f, 1.04f);

    const WeaponSound& sound = TraitsOf(weapon).Sound;
    // Two sounds overlap here: a class-specific layer on the effects source and the common swap
    // clip on its own source. Without the effects source just the layer is lost.
    if (_sfxSource) _sfxSource->playOnce(GetClip(sound.SwapLayer), v * sound.SwapLayerVolume);
    Play(*_swapSource, GetClip("wpn_swap"), v * sound.SwapVolume, sound.SwapPitch);
}

void MobileSoundSynthesizer::PlayReload(bool heavy) {
    if (heavy)
        PlayReloadByClass("machinegun", 2.08f, {});
    else
        PlayReloadByClass("smg", 1.04f, {});
}

void MobileSoundSynthesizer::PlayReloadByClass(std::string_view weaponClass, float targetReloadDurationSec,
                                               std::string_view weaponModelId) {
    constexpr float kShortestTarget = 0.25f, kShortestFit = 0.42f, kSlowest = 0.9f, kFastest = 1.92f;
    EnsureAudioSources();
    if (Muted || !_reloadSource) return;
    const WeaponClass weapon = ClassOf(weaponClass, weaponModelId);
    _reloadSource->stop();
    const eng::Ref<eng::SoundClip> clip =
        IsStringed(weapon) ? GetOrBuildBowStringFoleyClip(weapon == WeaponClass::Crossbow, true)
                           : GetClip(TraitsOf(weapon).Sound.Reload);
    if (!clip) return;
    // A target of 0.25 seconds or less means "no wish": the clip's own length is used.
    const float target =
        targetReloadDurationSec > kShortestTarget ? targetReloadDurationSec : clip->seconds();
    // A clip of 1.5 seconds for a 2-second reload asks for 0.75, which is raised to 0.9, so it
    // ends early. The 0.42 floor keeps tiny targets from inflating the ratio.
    const float pitch = eng::clampLow(clip->seconds() / std::max(target, kShortestFit), kSlowest, kFastest);
    Play(*_reloadSource, clip, LumivexSettings::Instance().SfxVolume * 0.84f, pitch);
}

} // namespace lumivex
