#include "audio/sound_synthesizer.h"
#include "settings/player_settings.h"

#include <algorithm>

/// Skills, and the countdown before a match.
namespace lumivex {
namespace {

struct SkillCue {
    int skillId;
    std::string_view key;
    float volume;
    float longest; ///< duration in seconds of a sound that lasts as long as the skill; 0 for a one-shot
    std::string_view second;
    float secondVolume;
};
constexpr SkillCue kSkills[] = {
    {0, "sk_cure", 0.85f, 0, {}, 0},
    {1, "sk_shield", 0.84f, 9.8f, {}, 0},
    {2, "sk_cloak_on", 0.86f, 0, {}, 0},
    {3, "sk_shock", 0.88f, 0, {}, 0},
    {4, "sk_gallop", 0.84f, 6.2f, {}, 0},
    {6, "sk_vitals", 0.78f, 0, {}, 0},
    {7, "sk_tenacity", 0.78f, 0, {}, 0},
    {8, "sk_plague", 0.72f, 0, {}, 0},
    {9, "sk_rain", 0.9f, 0, "wpn_bow", 0.78f},
    {11, "sk_spurt", 0.86f, 1.35f, {}, 0},
    {12, "sk_transfer", 0.86f, 0, {}, 0},
    {13, "sk_trap", 0.84f, 0, {}, 0},
    {14, "sk_energy", 0.85f, 0, {}, 0},
    {38, "sk_conduction", 0.85f, 0, {}, 0},
    {39, "sfx_hit_crossbow", 0.74f, 0, {}, 0},
    {40, "sk_plague", 0.75f, 0, {}, 0},
    {41, "sfx_exp_gl", 0.82f, 0, {}, 0},
    {42, "sk_overreaction", 0.86f, 0, {}, 0},
    {80, "wpn_knife", 0.9f, 0, "sk_spurt", 0.65f},
    {81, "sk_spurt", 0.88f, 0.95f, "wpn_knife", 0.82f},
    {82, "wpn_knife", 0.86f, 0, "wpn_bow", 0.72f},
    {83, "sk_shield", 0.8f, 5.2f, "wpn_knife", 0.68f},
    {84, "sk_vitals", 0.82f, 0, {}, 0},
    {203, "sk_cloak_on", 0.74f, 0, {}, 0},
    {206, "sk_rain", 0.84f, 0, "wpn_bow", 0.78f},
};
constexpr SkillCue kOtherSkill{-1, "sk_cure", 0.75f, 0, {}, 0};

} // namespace

void MobileSoundSynthesizer::PlaySkillById(int skillId, float activeDurationSec) {
    EnsureAudioSources();
    if (Muted) return;
    const auto found = std::find_if(std::begin(kSkills), std::end(kSkills),
                                    [&](const SkillCue& c) { return c.skillId == skillId; });
    const SkillCue& cue = found != std::end(kSkills) ? *found : kOtherSkill;
    if (cue.longest > 0)
        PlayManagedTimedSkill(skillId, cue.key, cue.volume, activeDurationSec, cue.longest);
    else
        PlaySfx(cue.key, cue.volume);
    if (!cue.second.empty()) PlaySfx(cue.second, cue.secondVolume);
}

void MobileSoundSynthesizer::PlayManagedTimedSkill(int skillId, std::string_view key, float volume,
                                                   float activeDurationSec, float longest) {
    constexpr float kShortestDuration = 0.2f;
    const eng::Ref<eng::SoundClip> clip = GetClip(key);
    if (!clip || !_skillTimedSource) return PlaySfx(key, volume);
    _activeTimedSkillId = skillId;
    _skillTimedRemaining =
        std::min(clip->seconds(), activeDurationSec > kShortestDuration ? activeDurationSec : longest);
    Play(*_skillTimedSource, clip, LumivexSettings::Instance().SfxVolume * volume);
}

eng::Ref<eng::SoundClip> MobileSoundSynthesizer::GetCountdownVoiceClip(int secOrZero) {
    if (!_countdownVoice.Sliced()) _countdownVoice.EnsureSegments(GetClip("sfx_match_start"));
    return _countdownVoice.Clip(secOrZero);
}

void MobileSoundSynthesizer::PlayCountdownTick(int secRemaining) {
    EnsureAudioSources();
    if (!_countdownSource) return;
    _countdownSource->stop();
    const bool voice = secRemaining >= 1 && secRemaining <= 3;
    eng::Ref<eng::SoundClip> clip;
    if (voice) clip = GetCountdownVoiceClip(secRemaining);
    if (!clip) clip = GetClip(voice ? "ui_hover" : "ui_tab");
    if (!clip) clip = GetClip(voice ? "ui_tab" : "ui_hover");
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
