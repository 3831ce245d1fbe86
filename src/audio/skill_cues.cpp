/*
 * Maps skill ids to cues and plays them, and plays the voice and ticks of the countdown. A skill's
 * table entry decides its path: with `longest` above 0, the player's own skill goes to the timed
 * channel, where update() ends it. Other entries are one-shots through PlaySfx, as are second
 * sounds and the skills of other players. The countdown has its own channel, on which each new cue
 * replaces the previous one.
 */
#include "audio/sound_synthesizer.h"
#include "progression/growth/skill_ids.h"
#include "settings/player_settings.h"

#include <algorithm>

/// Skills, and the countdown before a match.
namespace lumivex {
namespace {

struct SkillCue {
    int skillId;
    std::string_view key;
    float volume;
    float longest = 0; ///< duration in seconds of a sound that lasts as long as the skill; 0 for a one-shot
    std::string_view second;
    float secondVolume = 0;
};
constexpr SkillCue kSkills[] = {
    {.skillId = kSkillCure, .key = "sk_cure", .volume = 0.85f},
    {.skillId = kSkillShield, .key = "sk_shield", .volume = 0.84f, .longest = 9.8f},
    {.skillId = kSkillStealth, .key = "sk_cloak_on", .volume = 0.86f},
    {.skillId = kSkillShockwave, .key = "sk_shock", .volume = 0.88f},
    {.skillId = kSkillGallop, .key = "sk_gallop", .volume = 0.84f, .longest = 6.2f},
    {.skillId = kSkillVitals, .key = "sk_vitals", .volume = 0.78f},
    {.skillId = kSkillTenacity, .key = "sk_tenacity", .volume = 0.78f},
    {.skillId = kSkillPoisonBlade, .key = "sk_plague", .volume = 0.72f},
    {.skillId = kSkillArrowRain,
     .key = "sk_rain",
     .volume = 0.9f,
     .second = "wpn_bow",
     .secondVolume = 0.78f},
    {.skillId = kSkillDash, .key = "sk_spurt", .volume = 0.86f, .longest = 1.35f},
    {.skillId = kSkillTransfer, .key = "sk_transfer", .volume = 0.86f},
    {.skillId = kSkillTrap, .key = "sk_trap", .volume = 0.84f},
    {.skillId = kSkillHealingBeacon, .key = "sk_energy", .volume = 0.85f},
    {.skillId = kSkillConduction, .key = "sk_conduction", .volume = 0.85f},
    {.skillId = kSkillLifeSteal, .key = "sfx_hit_crossbow", .volume = 0.74f},
    {.skillId = kSkillPlague, .key = "sk_plague", .volume = 0.75f},
    {.skillId = kSkillGasShell, .key = "sfx_exp_gl", .volume = 0.82f},
    {.skillId = kSkillOverreaction, .key = "sk_overreaction", .volume = 0.86f},
    {.skillId = 80, .key = "wpn_knife", .volume = 0.9f, .second = "sk_spurt", .secondVolume = 0.65f},
    {.skillId = 81,
     .key = "sk_spurt",
     .volume = 0.88f,
     .longest = 0.95f,
     .second = "wpn_knife",
     .secondVolume = 0.82f},
    {.skillId = 82, .key = "wpn_knife", .volume = 0.86f, .second = "wpn_bow", .secondVolume = 0.72f},
    {.skillId = 83,
     .key = "sk_shield",
     .volume = 0.8f,
     .longest = 5.2f,
     .second = "wpn_knife",
     .secondVolume = 0.68f},
    {.skillId = 84, .key = "sk_vitals", .volume = 0.82f},
    {.skillId = kSkillCounterRecon, .key = "sk_cloak_on", .volume = 0.74f},
    {.skillId = kSkillSmokeArrow,
     .key = "sk_rain",
     .volume = 0.84f,
     .second = "wpn_bow",
     .secondVolume = 0.78f},
};
constexpr SkillCue kOtherSkill{.skillId = -1, .key = "sk_cure", .volume = 0.75f};

// The first entry with the id wins, so ids in the table should be unique. An unknown id gets
// kOtherSkill. The reference stays valid because both are static data.
const SkillCue& CueOf(int skillId) {
    const auto* found = std::ranges::find(kSkills, skillId, &SkillCue::skillId);
    return found != std::end(kSkills) ? *found : kOtherSkill;
}

} // namespace

void MobileSoundSynthesizer::PlaySkillById(int skillId, float activeDurationSec) {
    // This resets the channels' volumes, so it must come before the cue sets its own.
    EnsureAudioSources();
    if (Muted) return;
    const SkillCue& cue = CueOf(skillId);
    if (cue.longest > 0)
        PlayManagedTimedSkill(skillId, cue.key, cue.volume, activeDurationSec, cue.longest);
    else
        PlaySfx(cue.key, cue.volume);
    if (!cue.second.empty()) PlaySfx(cue.second, cue.secondVolume);
}

void MobileSoundSynthesizer::PlaySkillOfOther(int skillId, float distance) {
    if (Muted) return;
    const SkillCue& cue = CueOf(skillId);
    PlaySfx(cue.key, cue.volume, distance);
    if (!cue.second.empty()) PlaySfx(cue.second, cue.secondVolume, distance);
}

void MobileSoundSynthesizer::PlayManagedTimedSkill(int skillId, std::string_view key, float volume,
                                                   float activeDurationSec, float longest) {
    constexpr float kShortestDuration = 0.2f;
    const eng::Ref<eng::SoundClip> clip = GetClip(key);
    // Without the timed channel the sound plays as a one-shot, which StopTimedSkillAudio can't
    // end.
    if (!clip || !_skillTimedSource) return PlaySfx(key, volume);
    // There is one timed channel, so a new timed skill takes over both the sound and the id that
    // StopTimedSkillAudio compares.
    _activeTimedSkillId = skillId;
    // A duration of 0.2 or less, such as the default -1, means `longest`. With 9.8 for the shield
    // and a clip of 8 seconds, -1 gives 8 and a duration of 6 gives 6. A duration above `longest`
    // is limited only by the clip.
    _skillTimedRemaining =
        std::min(clip->seconds(), activeDurationSec > kShortestDuration ? activeDurationSec : longest);
    Play(*_skillTimedSource, clip, LumivexSettings::Instance().SfxVolume * volume);
}

eng::Ref<eng::SoundClip> MobileSoundSynthesizer::GetCountdownVoiceClip(int secOrZero) {
    // Once slicing has succeeded, the recording isn't fetched again. Until then the result can be
    // null, so callers need a fallback.
    if (!_countdownVoice.Sliced()) _countdownVoice.EnsureSegments(GetClip("sfx_match_start"));
    return _countdownVoice.Clip(secOrZero);
}

void MobileSoundSynthesizer::PlayCountdownTick(int secRemaining) {
    EnsureAudioSources();
    if (!_countdownSource) return;
    // The previous cue stops even if muting or a missing clip means that nothing follows it.
    _countdownSource->stop();
    const bool voice = secRemaining >= 1 && secRemaining <= 3;
    eng::Ref<eng::SoundClip> clip;
    if (voice) clip = GetCountdownVoiceClip(secRemaining);
    // Without a voice clip, 3 to 1 fall back to ui_hover and then ui_tab; ticks try the two in the
    // opposite order.
    if (!clip) clip = GetClip(voice ? "ui_hover" : "ui_tab");
    if (!clip) clip = GetClip(voice ? "ui_tab" : "ui_hover");
    // Recorded before the mute check and by the kind of cue requested: 3 gives voice_3 even if
    // ui_hover plays, 10 gives tick_10.
    DebugLastCountdownCuePlayed = (voice ? "voice_" : "tick_") + std::to_string(secRemaining);
    DebugLastSfxKey = DebugLastCountdownCuePlayed;
    ++DebugSfxPlayedCount;
    if (Muted || !clip) return;
    Play(*_countdownSource, clip, LumivexSettings::Instance().SfxVolume * (voice ? 0.9f : 0.56f));
}

void MobileSoundSynthesizer::PlayMatchStart() {
    EnsureAudioSources();
    DebugLastCountdownCuePlayed = DebugLastSfxKey = "voice_go";
    ++DebugSfxPlayedCount;
    if (Muted || !_countdownSource) return;
    eng::Ref<eng::SoundClip> clip = GetCountdownVoiceClip(0);
    if (!clip) clip = GetClip("ui_equip");
    if (clip) Play(*_countdownSource, clip, LumivexSettings::Instance().SfxVolume * 0.92f);
}

} // namespace lumivex
