#include "audio/procedural_clips.h"
#include "audio/sound_synthesizer.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <algorithm>

/// Shots, swaps and reloads.
namespace lumivex {
namespace {

struct FireCue {
    std::string_view part, key;
    float volume;
};
/// The first substring that the model id contains wins.
constexpr FireCue kFire[] = {
    {"machinegun", "wpn_mg", 0.55f},   {"sniper", "wpn_sniper", 0.8f},      {"shotgun", "wpn_shotgun", 0.75f},
    {"pistol", "wpn_pistol", 0.65f},   {"grenadelauncher", "wpn_gl", 0.8f}, {"grenade", "wpn_grenade", 0.72f},
    {"rpg", "wpn_rpg", 0.85f},         {"crossbow", "wpn_crossbow", 0.7f},  {"bow", "wpn_bow", 0.7f},
    {"sprayer", "wpn_sprayer", 0.72f}, {"shield", "wpn_shield", 0.76f},     {"knive", "wpn_knife", 0.74f},
    {"stick", "wpn_knife", 0.74f},
};

struct SwapCue {
    std::string_view weaponClass;
    float pitch, volume;
    std::string_view layer; ///< layered on top
    float layerVolume;
};
constexpr SwapCue kSwaps[] = {
    {"machinegun", 0.82f, 0.82f, {}, 0},
    {"rpg", 0.86f, 0.8f, {}, 0},
    {"grenadelauncher", 0.86f, 0.8f, {}, 0},
    {"sniperrifle", 0.93f, 0.78f, {}, 0},
    {"shotgun", 0.93f, 0.78f, {}, 0},
    {"pistol", 1.18f, 0.7f, {}, 0},
    {"sprayer", 0.95f, 0.74f, {}, 0},
    {"knives", 1.24f, 0.68f, "wpn_knife", 0.34f},
    {"shield", 0.9f, 0.76f, "wpn_shield", 0.38f},
};
constexpr SwapCue kOtherSwap{{}, 1, 0.72f, {}, 0};

constexpr struct {
    std::string_view weaponClass, key;
} kReloads[] = {
    {"machinegun", "wpn_reload_mg"},   {"shotgun", "wpn_reload_shotgun"},
    {"rpg", "wpn_reload_rpg"},         {"sniperrifle", "wpn_reload_sniper"},
    {"pistol", "wpn_reload_pistol"},   {"grenadelauncher", "wpn_reload_gl"},
    {"sprayer", "wpn_reload_sprayer"},
};

/// The weapon properties that select its cues.
struct Weapon {
    Weapon(std::string_view givenClass, std::string_view givenModel)
        : kind(eng::lower(eng::trim(givenClass))), model(eng::lower(eng::trim(givenModel))) {}
    bool Is(std::string_view part) const { return kind == part || model.find(part) != std::string::npos; }
    bool IsCrossbow() const { return Is("crossbow"); }
    bool IsBow() const {
        return kind == weapon_class::kBow ||
               (model.find("bow") != std::string::npos && model.find("crossbow") == std::string::npos);
    }
    std::string kind, model;
};

} // namespace

eng::Ref<eng::SoundClip> MobileSoundSynthesizer::GetOrBuildBowStringFoleyClip(bool isCrossbow,
                                                                              bool isReload) {
    eng::Ref<eng::SoundClip>& clip = isReload ? (isCrossbow ? _crossbowReloadClip : _bowReloadClip)
                                              : (isCrossbow ? _crossbowSwapClip : _bowSwapClip);
    if (!clip) {
        clip = BuildBowStringFoley(isCrossbow, isReload);
        clip->preload();
    }
    return clip;
}

void MobileSoundSynthesizer::PlayShot(Occupation occupation, bool isRocket) {
    if (isRocket)
        PlaySfx("wpn_rpg", 0.75f);
    else if (occupation == Occupation::Assassin)
        PlaySfx("wpn_sniper", 0.7f);
    else
        PlaySfx(occupation == Occupation::Gunner ? "wpn_mg" : "wpn_smg", 0.52f);
}

void MobileSoundSynthesizer::PlayWeaponFire(std::string_view weaponModelId) {
    if (Muted || !_sfxSource) return;
    const std::string model = eng::lower(weaponModelId);
    for (const FireCue& cue : kFire) {
        if (model.find(cue.part) != std::string::npos) return PlaySfx(cue.key, cue.volume);
    }
    PlaySfx("wpn_smg", 0.58f);
}

void MobileSoundSynthesizer::PlayWeaponSwapByClass(std::string_view weaponClass,
                                                   std::string_view weaponModelId) {
    EnsureAudioSources();
    CancelReloadAudio();
    if (Muted || !_swapSource) return;
    const Weapon weapon(weaponClass, weaponModelId);
    const float v = LumivexSettings::Instance().SfxVolume;
    if (weapon.IsBow()) return Play(*_swapSource, GetOrBuildBowStringFoleyClip(false, false), v * 0.78f);
    if (weapon.IsCrossbow())
        return Play(*_swapSource, GetOrBuildBowStringFoleyClip(true, false), v * 0.8f, 1.04f);

    SwapCue cue = kOtherSwap;
    for (const SwapCue& row : kSwaps) {
        if (weapon.kind != row.weaponClass &&
            !(row.weaponClass == weapon_class::kMachineGun && weapon.Is("machinegun")))
            continue;
        cue = row;
        break;
    }
    if (_sfxSource) _sfxSource->playOnce(GetClip(cue.layer), v * cue.layerVolume);
    Play(*_swapSource, GetClip("wpn_swap"), v * cue.volume, cue.pitch);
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
    const Weapon weapon(weaponClass, weaponModelId);
    _reloadSource->stop();
    eng::Ref<eng::SoundClip> clip;
    if (weapon.IsBow() || weapon.IsCrossbow()) {
        clip = GetOrBuildBowStringFoleyClip(!weapon.IsBow(), true);
    } else {
        const auto row = std::find_if(std::begin(kReloads), std::end(kReloads),
                                      [&](const auto& r) { return r.weaponClass == weapon.kind; });
        clip = GetClip(row != std::end(kReloads) ? row->key : "wpn_reload_smg");
    }
    if (!clip) return;
    const float target =
        targetReloadDurationSec > kShortestTarget ? targetReloadDurationSec : clip->seconds();
    const float pitch = eng::clampLow(clip->seconds() / std::max(target, kShortestFit), kSlowest, kFastest);
    Play(*_reloadSource, clip, LumivexSettings::Instance().SfxVolume * 0.84f, pitch);
}

} // namespace lumivex
