/*
 * Holds the sound channels and the clip cache that the cue methods share, and runs music, ambience
 * and the end of timed skills. Operations that need their channels to exist first call
 * EnsureAudioSources, which creates the missing ones and sets volumes from the settings. Loop
 * volumes depend on the current music and ambience keys, so a key is stored before its loop
 * starts. While a timed skill plays, update() counts down its remaining time, fades the end and
 * stops it.
 */
#include "audio/sound_synthesizer.h"

#include "audio/cue_keys.h"
#include "audio/procedural_clips.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <algorithm>

namespace lumivex {
namespace {

eng::Ref<MobileSoundSynthesizer> instance;

constexpr float kSkillFade = 0.18f;

// Names are lower case to match the lowered key. bgm_fortress and bgm_boss need entries because
// NormalizeBgmKey would otherwise keep them as they are.
constexpr struct {
    std::string_view key, clip;
} kBgmNames[] = {
    {"login", "bgm_login"},     {"char", "bgm_charselect"},  {"charselect", "bgm_charselect"},
    {"lobby", "bgm_lobby"},     {"room", "bgm_room"},        {"battle", "bgm_battle"},
    {"battle2", "bgm_battle2"}, {"fortress", "bgm_battle2"}, {"bgm_fortress", "bgm_battle2"},
    {"boss", "bgm_battle2"},    {"bgm_boss", "bgm_battle2"},
};

} // namespace

MobileSoundSynthesizer* MobileSoundSynthesizer::Instance() { return instance; }

void MobileSoundSynthesizer::wake() {
    if (instance && instance != this) {
        // A second instance removes its own object and returns before it creates channels or loads
        // clips.
        eng::destroy(&object());
        return;
    }
    instance = this;
    EnsureAudioSources();
    for (const std::string_view key : kUiCues) GetClip(key);
}

void MobileSoundSynthesizer::EnsureAudioSources() {
    const auto channels = Channels();
    if (std::ranges::any_of(channels, [](const Channel* channel) { return !*channel; })) {
        const std::vector<Channel> present = object().getAll<eng::SoundChannel>();
        for (Channel* channel : channels) {
            if (*channel) continue;
            // Adopts a channel that is on the object but in no member yet. The check sees
            // assignments made earlier in this loop, so two members can't share one. With two
            // channels present and no member set, effects and music take them and five are added.
            const auto unused = std::ranges::find_if(present, [&](const Channel& one) {
                return std::ranges::none_of(channels, [&](const Channel* used) { return one == *used; });
            });
            *channel = unused != present.end() ? *unused : object().add<eng::SoundChannel>();
            (*channel)->setLooping(IsBackground(channel));
        }
    }
    if (!instance) instance = this;
    ApplySettingsVolumes();
}

void MobileSoundSynthesizer::ApplySettingsVolumes() {
    const float sfx = LumivexSettings::Instance().SfxVolume, bgm = LumivexSettings::Instance().BgmVolume;
    const auto set = [](eng::SoundChannel* channel, float volume) {
        if (channel) channel->setVolume(volume);
    };
    set(_sfxSource, sfx);
    set(_bgmSource, bgm * (_currentBgmKey.starts_with("bgm_battle") ? 0.68f : 0.42f));
    set(_ambientSource, _currentAmbientKey == "lobby" ? bgm * 0.08f : sfx * 0.13f);
    set(_reloadSource, sfx * 0.84f);
    set(_swapSource, sfx * 0.76f);
    // In the last 0.18 seconds update() controls this volume; setting it here would make the
    // fading sound jump back up.
    if (_skillTimedRemaining > kSkillFade) set(_skillTimedSource, sfx * 0.85f);
    set(_countdownSource, sfx * 0.86f);
}

void MobileSoundSynthesizer::SetMuted(bool muted) {
    EnsureAudioSources();
    Muted = muted;
    for (Channel* channel : Channels()) (*channel)->setMuted(muted);
}

eng::Ref<eng::SoundClip> MobileSoundSynthesizer::GetClip(std::string_view key) {
    if (key.empty()) return nullptr;
    const auto known = _clips.find(key);
    if (known != _clips.end() && known->second) {
        known->second->preload();
        return known->second;
    }
    eng::Ref<eng::SoundClip> clip = eng::resourceClip("Audio/" + std::string(key));
    // A failed load isn't cached, so a missing key is looked up again on each call.
    if (!clip) return nullptr;
    clip->preload();
    // Also replaces an entry whose reference has become empty, which emplace would keep.
    _clips.insert_or_assign(std::string(key), clip);
    return clip;
}

void MobileSoundSynthesizer::PrepareBattleCues() {
    for (const std::string_view key : kBattleCues) GetClip(key);
    for (const bool isCrossbow : {false, true}) {
        for (const bool isReload : {false, true}) GetOrBuildBowStringFoleyClip(isCrossbow, isReload);
    }
    // Any number would do, as one call slices all four words.
    GetCountdownVoiceClip(0);
}

std::string MobileSoundSynthesizer::NormalizeBgmKey(std::string_view bgmKey) {
    const std::string key = eng::lower(eng::trim(bgmKey));
    if (bgmKey.empty()) return {};
    for (const auto& name : kBgmNames) {
        if (key == name.key) return std::string(name.clip);
    }
    return key.starts_with("bgm_") ? key : "bgm_" + key;
}

void MobileSoundSynthesizer::PlayBgm(std::string_view bgmKey) {
    EnsureAudioSources();
    if (bgmKey.empty()) return;
    const std::string key = NormalizeBgmKey(bgmKey);
    // Compared after normalizing, so a request for "boss" lets the music of "fortress" run on.
    if (key == _currentBgmKey && IsBgmPlaying()) return;
    eng::Ref<eng::SoundClip> clip = GetClip(key);
    if (!clip && key != "bgm_lobby") clip = GetClip("bgm_battle");
    if (!clip && key != "bgm_lobby") clip = GetClip("bgm_lobby");
    if (!clip) return;
    // The requested key is kept even if a fallback plays, so asking again doesn't restart it.
    // StartLoop reads it for the volume: 0.68 for keys that start with bgm_battle, 0.42 for
    // others.
    _currentBgmKey = key;
    StartLoop(*_bgmSource, clip);
}

void MobileSoundSynthesizer::PlayEnvironmentAmbience(std::string_view mode) {
    EnsureAudioSources();
    const std::string wanted = mode.empty() ? "none" : eng::lower(eng::trim(mode));
    if (wanted == _currentAmbientKey && (wanted == "none" || (_ambientSource->clip() && IsAmbientPlaying())))
        return;
    _currentAmbientKey = wanted;
    if (wanted == "none" || wanted == "lobby" || wanted.starts_with("battle")) {
        StopAndEmpty(_ambientSource);
        return;
    }
    // A reference into the map, so that a newly built loop is stored for later calls with this
    // mode.
    eng::Ref<eng::SoundClip>& loop = _ambientLoops[wanted];
    if (!loop) loop = BuildSeamlessAmbientLoop(wanted);
    StartLoop(*_ambientSource, loop);
}

void MobileSoundSynthesizer::StartLoop(eng::SoundChannel& channel, eng::SoundClip* clip) {
    channel.stop();
    channel.setClip(clip);
    channel.setLooping(true);
    channel.setMuted(Muted);
    ApplySettingsVolumes();
    channel.play();
}

void MobileSoundSynthesizer::Play(eng::SoundChannel& channel, eng::SoundClip* clip, float volume,
                                  float pitch) {
    channel.stop();
    // Set on each start, so that the speed of an earlier clip doesn't carry over.
    channel.setPitch(pitch);
    channel.setVolume(volume);
    channel.setClip(clip);
    channel.play();
}

void MobileSoundSynthesizer::StopAndEmpty(eng::SoundChannel* channel) {
    if (!channel) return;
    channel->stop();
    channel->setClip(nullptr);
}

bool MobileSoundSynthesizer::IsBgmPlaying() const {
    return _bgmSource && _bgmSource->playing() && _bgmSource->clip();
}
eng::Ref<eng::SoundClip> MobileSoundSynthesizer::CurrentBgmClip() const {
    return _bgmSource ? _bgmSource->clip() : nullptr;
}
float MobileSoundSynthesizer::CurrentBgmVolume() const { return _bgmSource ? _bgmSource->volume() : 0; }
bool MobileSoundSynthesizer::IsAmbientPlaying() const { return _ambientSource && _ambientSource->playing(); }

void MobileSoundSynthesizer::StopSfxCleanly() {
    EnsureAudioSources();
    for (Channel* channel : Channels()) {
        if (!IsBackground(channel)) (*channel)->stop();
    }
    _countdownSource->setPitch(1);
    _activeTimedSkillId = -1;
    _skillTimedRemaining = 0;
    PrepareBattleCues();
}

void MobileSoundSynthesizer::StopBattleAudioCleanly() {
    EnsureAudioSources();
    StopAndEmpty(_bgmSource);
    StopAndEmpty(_ambientSource);
    _countdownSource->setPitch(1);
    _currentBgmKey.clear();
    _currentAmbientKey = "none";
    // Also stops the effect channels, which the lines above leave playing.
    for (const Channel& channel : eng::findComponents<eng::SoundChannel>(true)) channel->stop();
}

void MobileSoundSynthesizer::CancelReloadAudio() {
    if (_reloadSource) _reloadSource->stop();
}

void MobileSoundSynthesizer::StopTimedSkillAudio(int onlyIfSkillId) {
    constexpr float kRest = 0.14f;
    if (!_skillTimedSource || !_skillTimedSource->playing()) return;
    // Since 0.14 is below kSkillFade, the next update() starts the fade at no more than 0.14 /
    // 0.18 = 78%. The minimum keeps a sound that is already nearer its end from being prolonged.
    if (onlyIfSkillId < 0 || onlyIfSkillId == _activeTimedSkillId)
        _skillTimedRemaining = std::min(_skillTimedRemaining, kRest);
}

void MobileSoundSynthesizer::update() {
    if (!_skillTimedSource || !_skillTimedSource->playing() || _skillTimedRemaining <= 0) return;
    _skillTimedRemaining -= eng::unscaledDeltaTime();
    // With 0.09 seconds left the fade factor is 0.5. It is clamped because a frame can take the
    // remaining time below 0.
    if (_skillTimedRemaining <= kSkillFade)
        _skillTimedSource->setVolume(LumivexSettings::Instance().SfxVolume *
                                     eng::clamp01(_skillTimedRemaining / kSkillFade) * 0.84f);
    if (_skillTimedRemaining <= 0) {
        _skillTimedSource->stop();
        _activeTimedSkillId = -1;
    }
}

// Clears only the debug record. Cooldowns and same-frame marks stay, so what is heard doesn't
// change.
void MobileSoundSynthesizer::ResetDebugAudioCounters() {
    DebugSfxPlayedCount = 0;
    DebugLastSfxKey.clear();
    DebugLastCountdownCuePlayed.clear();
}

} // namespace lumivex
