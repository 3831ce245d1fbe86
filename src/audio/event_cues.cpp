/*
 * Turns game events into recorded cues by choosing a key and a volume and handing both to PlaySfx,
 * which mixes the clip into the effects channel. PlaySfx notes the request for the debug counters,
 * lowers the volume with distance and drops repeated cues within a frame. Critical hits and arrow
 * volleys also pass a real-time cooldown first, and the pulse and claw sounds alternate between
 * two recordings.
 */
#include "audio/sound_synthesizer.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "settings/player_settings.h"

/// Cues for events that affect the player or happen nearby.
namespace lumivex {
namespace {

struct Cue {
    std::string_view word, key;
    float volume;
};

// Words must be lower case, since PlayExplosion lowers the kind before it compares whole words.
constexpr Cue kExplosions[] = {
    {"rpg", "sfx_exp_rpg", 0.88f},
    {"gl", "sfx_exp_gl", 0.84f},
    {"grenadelauncher", "sfx_exp_gl", 0.84f},
    {"bow", "sfx_exp_bow", 0.78f},
    {"arrow", "sfx_exp_bow", 0.78f},
    {"crossbow", "sfx_exp_bow", 0.78f},
    {"trap", "sfx_exp_trap", 0.88f},
    {"snare", "sfx_exp_trap", 0.88f},
};

/// Returns true and records the time if the cooldown has elapsed.
bool MayPlay(double& last, double pause) {
    const double now = eng::realSeconds();
    // A refused request leaves the time alone, so a steady stream of requests can't keep the
    // cooldown from ending.
    if (now - last < pause) return false;
    last = now;
    return true;
}

} // namespace

void MobileSoundSynthesizer::PlaySfx(std::string_view key, float volume, float distance) {
    constexpr float kFadeDistance = 25, kFarLoudness = 0.25f;
    ++DebugSfxPlayedCount;
    DebugLastSfxKey = key;
    if (Muted || !_sfxSource) return;
    // At 10 metres the factor is 1 - 0.75 * 10 / 25 = 0.7, at 25 metres 0.25.
    volume *= eng::lerp(1.0f, kFarLoudness, distance / kFadeDistance);
    // A blast hits several actors in one frame. Equal sounds that start together would only be louder.
    auto started = _sfxStarts.find(key);
    if (started == _sfxStarts.end()) started = _sfxStarts.emplace(key, SfxStart{}).first;
    SfxStart& last = started->second;
    // The volumes compared include the distance. After 0.5, a 0.4 in the same frame is dropped,
    // but a 0.6 still plays on top and becomes the new mark.
    if (last.Frame == eng::frameNumber() && volume <= last.Volume) return;
    last = {eng::frameNumber(), volume};
    _sfxSource->playOnce(GetClip(key), volume * LumivexSettings::Instance().SfxVolume);
}

void MobileSoundSynthesizer::PlayPlayerDead() {
    CancelReloadAudio();
    PlaySfx("sfx_player_dead", 0.82f);
}

void MobileSoundSynthesizer::PlayMatchResult(bool win) {
    CancelReloadAudio();
    PlaySfx(win ? "sfx_match_win" : "sfx_match_lose", 0.9f);
}

void MobileSoundSynthesizer::PlayMedicineUse(bool isFood, bool isStimulant) {
    PlaySfx(isStimulant ? "sfx_stimulant" : isFood ? "sfx_cure_food" : "sfx_cure_bandage", 0.78f);
}

void MobileSoundSynthesizer::PlayKillStreak(int streak, bool firstBlood) {
    if (firstBlood)
        PlaySfx("sfx_first_blood", 0.9f);
    else if (streak >= 4)
        PlaySfx("sfx_kill_4", 0.88f);
    else if (streak == 3)
        PlaySfx("sfx_kill_3", 0.85f);
    else if (streak == 2)
        PlaySfx("sfx_kill_2", 0.82f);
    else
        PlaySfx("sfx_kill_1", 0.75f);
}

void MobileSoundSynthesizer::PlayHit(bool isCrit, bool isShieldHit) {
    // A shield hit outranks a critical one. Only unshielded critical hits use the cooldown; within
    // 0.15 seconds of the last critical sound they get the body sound instead.
    if (isShieldHit)
        PlaySfx("sfx_hit_shield", 0.7f);
    else if (!isCrit)
        PlaySfx("sfx_hit_body", 0.6f);
    else if (MayPlay(_lastCritHitSfxTime, 0.15))
        PlaySfx("sfx_hit_crit", 0.68f);
    else
        PlaySfx("sfx_hit_body", 0.58f);
}

void MobileSoundSynthesizer::PlayArrowRainVolleyHit(float distance) {
    // Muted is tested first so that an unheard volley doesn't start the cooldown.
    if (Muted || !MayPlay(_lastArrowRainHitSfxTime, 0.085)) return;
    PlaySfx("wpn_bow", 0.42f, distance);
    PlaySfx("sfx_bullet_impact", 0.48f, distance);
}

void MobileSoundSynthesizer::PlayEnergyBeaconPulse(float volume) {
    PlaySfx(_energyPulseToggle++ % 2 == 0 ? "sk_energy_pulse1" : "sk_energy_pulse2", volume);
}

void MobileSoundSynthesizer::PlayEnergyBeaconPulse() { PlayEnergyBeaconPulse(0.72f); }

void MobileSoundSynthesizer::PlayEnergyBeaconPulse(const glm::vec3& beaconPos, const glm::vec3& listenerPos) {
    constexpr float kAudibleRange = 16;
    const float distance = glm::distance(beaconPos, listenerPos);
    // The fade is already in the volume, 0.46 at 8 metres and 0.16 at 16, so no distance goes to
    // PlaySfx.
    if (distance <= kAudibleRange) PlayEnergyBeaconPulse(0.76f - 0.6f * distance / kAudibleRange);
}

void MobileSoundSynthesizer::PlayOverreactionClawSwipe() {
    PlaySfx(_overreactionClawToggle++ % 2 == 0 ? "sk_overreaction_claw1" : "sk_overreaction_claw2", 0.84f);
}

void MobileSoundSynthesizer::PlayExplosion(std::string_view kind, float distance) {
    const std::string word = eng::lower(kind);
    for (const Cue& cue : kExplosions) {
        if (word == cue.word) return PlaySfx(cue.key, cue.volume, distance);
    }
    PlaySfx("sfx_exp_grenade", 0.85f, distance);
}

} // namespace lumivex
