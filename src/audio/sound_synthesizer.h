#pragma once

#include "audio/countdown_voice.h"
#include "content/occupation.h"
#include "engine/object.h"
#include "engine/sound.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace lumivex {

enum class WeaponClass : std::uint8_t;

/// All game audio: music, ambience, and one operation per sound event. A missing clip, channel or device
/// results in silence. Times are in real time, even while the game is paused.
class MobileSoundSynthesizer final : public eng::Component {
public:
    /// Null before startup and after shutdown.
    static MobileSoundSynthesizer* Instance();

    void wake() override;
    void update() override;

    /// Creates missing channels and applies the player's volume settings.
    void EnsureAudioSources();
    void ApplySettingsVolumes();
    void SetMuted(bool muted);
    bool Muted = false;

    /// Returns the recorded clip for a key, or null. Clips are loaded once and cached.
    eng::Ref<eng::SoundClip> GetClip(std::string_view key);
    /// Loads, synthesizes and uploads every battle sound, so that no cue does that work during a match.
    void PrepareBattleCues();

    /// Continues if the track is already playing. An unknown key plays fallback music under that name.
    void PlayBgm(std::string_view bgmKey);
    static std::string NormalizeBgmKey(std::string_view bgmKey);
    /// The lobby and battles have no ambience.
    void PlayEnvironmentAmbience(std::string_view mode);
    const std::string& CurrentBgmKey() const { return _currentBgmKey; }
    const std::string& CurrentAmbientKey() const { return _currentAmbientKey; }
    bool IsBgmPlaying() const;
    eng::Ref<eng::SoundClip> CurrentBgmClip() const;
    float CurrentBgmVolume() const;
    bool IsAmbientPlaying() const;

    /// Stops all sound effects; music and ambience continue. Called at battle start, so it also prepares the
    /// battle's cues.
    void StopSfxCleanly();
    /// Stops all audio, including other components' channels.
    void StopBattleAudioCleanly();
    void CancelReloadAudio();
    /// Fades out the sound of that skill, or of any for a negative id.
    void StopTimedSkillAudio(int onlyIfSkillId = -1);

    /// Plays any recorded cue, mixed over the others. The distance from the listener, in metres here and
    /// below, makes it quieter, but never silent: one's own far hits are heard.
    void PlaySfx(std::string_view key, float volume, float distance = 0);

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
    void PlayBulletImpact(float distance) { PlaySfx("sfx_bullet_impact", 0.45f, distance); }
    void PlaySkill() { PlaySfx("sk_cure", 0.75f); }
    void PlayStealthOff() { PlaySfx("sk_cloak_off", 0.8f); }
    void PlayEnergyBeaconExhausted(float distance) { PlaySfx("sk_energy_exhausted", 0.78f, distance); }
    void PlayEnergyBeaconDestroyed(float distance) { PlaySfx("sk_energy_destroy", 0.82f, distance); }
    void PlayTenacityHitMitigated() { PlaySfx("sk_toughness_hit", 0.62f); }
    void PlayTransferReady() { PlaySfx("sk_transfer_ready", 0.8f); }
    void PlaySpurtSliceImpact() { PlaySfx("sk_spurt_impact", 0.85f); }
    void PlayCrossbowSyringeHit(float distance) { PlaySfx("sfx_hit_crossbow", 0.74f, distance); }
    /// Stops any reload sound that is playing.
    void PlayPlayerDead();
    void PlayRevive() { PlaySfx("sfx_revive", 0.78f); }
    void PlayDomCapture() { PlaySfx("sfx_dom_capture", 0.78f); }
    /// Stops any reload sound that is playing.
    void PlayMatchResult(bool win);
    void PlayFlagEvent(bool scored) { PlaySfx(scored ? "sfx_flag_score" : "sfx_flag_pickup", 0.85f); }
    void PlayBossCue(bool isAttack) { PlaySfx(isAttack ? "sfx_boss_attack" : "sfx_boss_roar", 0.88f); }
    void PlayMedicineUse(bool isFood, bool isStimulant);

    void PlayKillStreak(int streak, bool firstBlood);
    void PlayHit(bool isCrit, bool isShieldHit);
    void PlayArrowRainVolleyHit(float distance = 0);
    void PlayEnergyBeaconPulse();
    /// Attenuated by distance; silent beyond 16 metres.
    void PlayEnergyBeaconPulse(const glm::vec3& beaconPos, const glm::vec3& listenerPos);
    void PlayOverreactionClawSwipe();
    void PlayExplosion(std::string_view kind, float distance = 0);

    void PlayShot(Occupation occupation, bool isRocket);
    void PlayWeaponFire(WeaponClass weapon, float distance = 0);
    void PlayWeaponSwap() { PlayWeaponSwapByClass("smg", {}); }
    /// Stops any reload sound that is playing.
    void PlayWeaponSwapByClass(std::string_view weaponClass, std::string_view weaponModelId);
    void PlayReload(bool heavy);
    /// The playback speed is scaled to fit the reload duration.
    void PlayReloadByClass(std::string_view weaponClass, float targetReloadDurationSec,
                           std::string_view weaponModelId);

    /// Some skills play for as long as they are active: `activeDurationSec`, or their default duration if it
    /// is -1.
    void PlaySkillById(int skillId, float activeDurationSec = -1);
    /// Somebody else's skill. It leaves the sound of the own one alone.
    void PlaySkillOfOther(int skillId, float distance);

    /// The pre-match countdown: a voice for the last three seconds, a tick before that.
    void PlayCountdownTick(int secRemaining);
    void PlayMatchStart();

    /// Debug counter of requested cues, including inaudible ones.
    int DebugSfxPlayedCount = 0;
    std::string DebugLastSfxKey, DebugLastCountdownCuePlayed;
    const std::string& DebugCountdownSegmentTimes() const { return _countdownVoice.SegmentTimes(); }
    void ResetDebugAudioCounters();

private:
    using Channel = eng::Ref<eng::SoundChannel>;

    std::array<Channel*, 7> Channels() {
        return {&_sfxSource,  &_bgmSource,        &_ambientSource,  &_reloadSource,
                &_swapSource, &_skillTimedSource, &_countdownSource};
    }
    /// Music and ambience, as opposed to effects.
    bool IsBackground(const Channel* channel) const {
        return channel == &_bgmSource || channel == &_ambientSource;
    }
    void PlayEnergyBeaconPulse(float volume);
    eng::Ref<eng::SoundClip> GetOrBuildBowStringFoleyClip(bool isCrossbow, bool isReload);
    eng::Ref<eng::SoundClip> GetCountdownVoiceClip(int secOrZero);
    void PlayManagedTimedSkill(int skillId, std::string_view key, float volume, float activeDurationSec,
                               float longest);
    /// Stops the channel and plays this clip from the start.
    static void Play(eng::SoundChannel& channel, eng::SoundClip* clip, float volume, float pitch = 1);
    void StartLoop(eng::SoundChannel& channel, eng::SoundClip* clip);
    static void StopAndEmpty(eng::SoundChannel* channel);

    Channel _sfxSource, _bgmSource, _ambientSource, _reloadSource, _swapSource, _skillTimedSource,
        _countdownSource;
    int _activeTimedSkillId = -1;
    float _skillTimedRemaining = 0;
    double _lastCritHitSfxTime = -10, _lastArrowRainHitSfxTime = -10;
    struct SfxStart {
        int Frame = -1;
        float Volume = 0;
    };
    std::map<std::string, SfxStart, std::less<>> _sfxStarts; ///< of each cue, the last
    eng::Ref<eng::SoundClip> _bowReloadClip, _crossbowReloadClip, _bowSwapClip, _crossbowSwapClip;
    CountdownVoice _countdownVoice;
    std::map<std::string, eng::Ref<eng::SoundClip>, std::less<>> _clips, _ambientLoops;
    std::string _currentBgmKey, _currentAmbientKey = "none";
    int _energyPulseToggle = 0, _overreactionClawToggle = 0;
};

} // namespace lumivex
