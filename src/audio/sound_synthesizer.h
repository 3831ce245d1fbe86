#pragma once

#include "audio/countdown_voice.h"
#include "engine/object.h"
#include "engine/sound.h"

#include <array>
#include <map>
#include <string>
#include <string_view>

namespace lumivex {

/// Everything that the game lets be heard: music, ambience, and one operation per event that makes a sound.
/// Whatever is missing (a clip, a channel, the device) is silent. Times are real, also while the game is
/// paused.
class MobileSoundSynthesizer final : public eng::Component {
public:
    /// None before the start and after the end of the game.
    static MobileSoundSynthesizer* Instance();

    void wake() override;
    void update() override;

    /// Makes missing channels and takes over the player's volumes.
    void EnsureAudioSources();
    void ApplySettingsVolumes();
    void SetMuted(bool muted);
    bool Muted = false;

    /// A recorded clip by its key, or none. It is read once and kept.
    eng::Ref<eng::SoundClip> GetClip(std::string_view key);
    /// Reads, makes and uploads all that a battle can let sound, so that no cue does so in a running match.
    void PrepareBattleCues();

    /// Goes on where it plays already. An unknown key plays other music under its name.
    void PlayBgm(std::string_view bgmKey);
    static std::string NormalizeBgmKey(std::string_view bgmKey);
    /// Lobby and battles have none.
    void PlayEnvironmentAmbience(std::string_view mode);
    const std::string& CurrentBgmKey() const { return _currentBgmKey; }
    const std::string& CurrentAmbientKey() const { return _currentAmbientKey; }
    bool IsBgmPlaying() const;
    eng::Ref<eng::SoundClip> CurrentBgmClip() const;
    float CurrentBgmVolume() const;
    bool IsAmbientPlaying() const;

    /// Ends all effects; music and ambience go on. A battle begins with it, so it prepares the battle's cues.
    void StopSfxCleanly();
    /// Ends everything, other components' channels too.
    void StopBattleAudioCleanly();
    void CancelReloadAudio();
    /// Fades out the sound of that skill, or of any for a negative id.
    void StopTimedSkillAudio(int onlyIfSkillId = -1);

    /// Any recorded cue, over all others.
    void PlaySfx(std::string_view key, float volume);

    void PlayUiClick() { PlaySfx("ui_click", 0.7f); }
    void PlayUiCancel() { PlaySfx("ui_cancel", 0.7f); }
    void PlayUiBuy() { PlaySfx("ui_buy", 0.8f); }
    void PlayUiEquip() { PlaySfx("ui_equip", 0.75f); }
    void PlayUiCharChange() { PlaySfx("ui_char_change", 0.75f); }
    void PlayUiTab() { PlaySfx("ui_tab", 0.65f); }
    void PlayUiRefitSuccess() { PlaySfx("ui_refit_up", 0.9f); }
    void PlayUiGemEmbed() { PlaySfx("ui_gem_embed", 0.82f); }
    void PlayUiGemCompound() { PlaySfx("ui_gem_compound", 0.85f); }
    void PlayUiSkillUpgrade() { PlaySfx("ui_skill_up", 0.8f); }
    void PlayUiRankUp() { PlaySfx("ui_rank_up", 0.88f); }
    void PlayUiChestOpen() { PlaySfx("ui_chest_open", 0.85f); }
    void PlayBattleReady() { PlaySfx("ui_equip", 0.78f); }
    void PlayCardFlip() { PlaySfx("ui_chest_open", 0.88f); }
    void PlayItemPickup() { PlaySfx("ui_equip", 0.88f); }
    void PlayMapSelect() { PlaySfx("ui_tab", 0.85f); }
    void PlayScope() { PlaySfx("wpn_scope", 0.75f); }
    void PlayFootstep() { PlaySfx("sfx_footstep", 0.28f); }
    void PlayJump() { PlaySfx("sfx_jump", 0.55f); }
    void PlayJumpLand() { PlaySfx("sfx_jump_land", 0.42f); }
    void PlayRoll() { PlaySfx("sfx_roll", 0.6f); }
    void PlayGlide() { PlaySfx("sfx_glide", 0.5f); }
    void PlayBulletImpact() { PlaySfx("sfx_bullet_impact", 0.45f); }
    void PlaySkill() { PlaySfx("sk_cure", 0.75f); }
    void PlayStealthOff() { PlaySfx("sk_cloak_off", 0.8f); }
    void PlayEnergyBeaconExhausted() { PlaySfx("sk_energy_exhausted", 0.78f); }
    void PlayEnergyBeaconDestroyed() { PlaySfx("sk_energy_destroy", 0.82f); }
    void PlayTenacityHitMitigated() { PlaySfx("sk_toughness_hit", 0.62f); }
    void PlayTransferReady() { PlaySfx("sk_transfer_ready", 0.8f); }
    void PlaySpurtSliceImpact() { PlaySfx("sk_spurt_impact", 0.85f); }
    void PlayCrossbowSyringeHit() { PlaySfx("sfx_hit_crossbow", 0.74f); }
    void PlayPlayerDead() { PlaySfx("sfx_player_dead", 0.82f); }
    void PlayRevive() { PlaySfx("sfx_revive", 0.78f); }
    void PlayDomCapture() { PlaySfx("sfx_dom_capture", 0.78f); }
    void PlayMatchResult(bool win) { PlaySfx(win ? "sfx_match_win" : "sfx_match_lose", 0.9f); }
    void PlayFlagEvent(bool scored) { PlaySfx(scored ? "sfx_flag_score" : "sfx_flag_pickup", 0.85f); }
    void PlayBossCue(bool isAttack) { PlaySfx(isAttack ? "sfx_boss_attack" : "sfx_boss_roar", 0.88f); }
    void PlayMedicineUse(bool isFood, bool isStimulant);

    void PlayKillStreak(int streak, bool firstBlood);
    void PlayHit(bool isCrit, bool isShieldHit);
    void PlayArrowRainVolleyHit();
    void PlayEnergyBeaconPulse();
    /// Softer with the distance, nothing beyond 16 metres.
    void PlayEnergyBeaconPulse(const glm::vec3& beaconPos, const glm::vec3& listenerPos);
    void PlayOverreactionClawSwipe();
    void PlayExplosion(std::string_view kind);

    void PlayShot(int occupation, bool isRocket);
    void PlayWeaponFire(std::string_view weaponModelId);
    void PlayWeaponSwap() { PlayWeaponSwapByClass("smg", {}); }
    /// Ends a reload that is heard.
    void PlayWeaponSwapByClass(std::string_view weaponClass, std::string_view weaponModelId);
    void PlayReload(bool heavy);
    /// Played faster or slower to fit the reload's seconds.
    void PlayReloadByClass(std::string_view weaponClass, float targetReloadDurationSec,
                           std::string_view weaponModelId);

    /// Some skills sound as long as they work: `activeDurationSec`, or their usual time where it is -1.
    void PlaySkillById(int skillId, float activeDurationSec = -1);

    /// The seconds before a match: a voice for the last three, a tick before.
    void PlayCountdownTick(int secRemaining);
    void PlayMatchStart();

    /// For inspection: cues asked for, also those that were not heard.
    int DebugSfxPlayedCount = 0;
    std::string DebugLastSfxKey, DebugLastCountdownCuePlayed;
    const std::string& DebugCountdownSegmentTimes() const { return _countdownVoice.SegmentTimes(); }
    void ResetDebugAudioCounters();

private:
    using Channel = eng::Ref<eng::SoundChannel>;

    void PlayEnergyBeaconPulse(float volume);
    eng::Ref<eng::SoundClip> GetOrBuildBowStringFoleyClip(bool isCrossbow, bool isReload);
    eng::Ref<eng::SoundClip> GetCountdownVoiceClip(int secOrZero);
    void PlayManagedTimedSkill(int skillId, std::string_view key, float volume, float activeDurationSec,
                               float longest);
    /// Ends what the channel plays and plays this from the beginning.
    static void Play(eng::SoundChannel& channel, eng::SoundClip* clip, float volume, float pitch = 1);
    void StartLoop(eng::SoundChannel& channel, eng::SoundClip* clip);
    static void StopAndEmpty(eng::SoundChannel* channel);

    Channel _sfxSource, _bgmSource, _ambientSource, _reloadSource, _swapSource, _skillTimedSource,
        _countdownSource;
    int _activeTimedSkillId = -1;
    float _skillTimedRemaining = 0;
    double _lastCritHitSfxTime = -10, _lastArrowRainHitSfxTime = -10;
    eng::Ref<eng::SoundClip> _bowReloadClip, _crossbowReloadClip, _bowSwapClip, _crossbowSwapClip;
    CountdownVoice _countdownVoice;
    std::map<std::string, eng::Ref<eng::SoundClip>, std::less<>> _clips, _ambientLoops;
    std::string _currentBgmKey, _currentAmbientKey = "none";
    int _energyPulseToggle = 0, _overreactionClawToggle = 0;
};

} // namespace lumivex
