/*
 * Synthesises the game's short sounds and stores them as WAV files under Audio/. Four functions
 * return tables of cues, each a key with a list of strokes. MakeCues mixes the strokes of a cue
 * into samples and hands them to AddSound, which sets the loudness by the key's prefix, encodes
 * the samples and stores them. The countdown draws its strokes into a buffer of its own but leaves
 * through the same AddSound. Burst, Notes and Clicks build recurring patterns, and + lays them
 * over other strokes.
 */
#include "engine/sound.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/sounds/strokes.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

/// One recording per cue. They are distinguished by their shape first (a click, a double note, a sweep, a
/// burst) and by their pitch second, since phones have small speakers.
namespace sample {
namespace {

using enum Timbre;

struct Cue {
    // Serves twice: it becomes the file's name, and its beginning selects a row of kWeights. It is
    // only a view, so it must point to text that outlives the cue, as the literals in the tables
    // do.
    std::string_view key;
    // The values of a stroke are, in order: start and length in seconds, pitch at the start and at
    // the end in hertz, share of noise, timbre, volume, and one more that many strokes omit.
    // Values left off at the end take the defaults of Stroke. Volumes only balance the strokes
    // within a cue, because Level sets the loudness of the whole afterwards.
    std::vector<Stroke> strokes;
};

/// A hit: falling noise over a low thump.
std::vector<Stroke> Burst(float length, float bright, float dark, float thump, float thumpVolume = 1) {
    // Both strokes start together, but the thump ends earlier and falls to 0.4 of its pitch. For
    // wpn_smg that is 0.11 seconds of noise from 4200 down to 900, over 0.088 seconds of tone from
    // 210 down to 84.
    return {{0, length, bright, dark, 1, Soft, 1},
            {0, length * 0.8f, thump, thump * 0.4f, 0, Soft, thumpVolume}};
}

/// Notes one after the other, each ringing into the next.
std::vector<Stroke> Notes(std::initializer_list<int> notes, float step, float ring, Timbre timbre) {
    std::vector<Stroke> strokes;
    for (const int note : notes) {
        const float hertz = NoteHertz(note);
        // The number of strokes so far serves as the note's index. The two notes of ui_buy, with a
        // step of 0.08 and a ring of 0.4, start at 0 and 0.08 and so overlap for 0.32 seconds; a
        // step longer than the ring would leave silence between them.
        strokes.push_back({step * static_cast<float>(strokes.size()), ring, hertz, hertz, 0, timbre, 1});
    }
    return strokes;
}

/// Metal on metal at these times; later hits are heavier.
std::vector<Stroke> Clicks(std::initializer_list<float> times, float height) {
    std::vector<Stroke> strokes;
    for (const float at : times) {
        // Each click adds two strokes, so half the size is the number of clicks before this one.
        const std::size_t earlierClicks = strokes.size() / 2;
        // Lowers the pitch by 12 % of `height` per click: the seventh click of wpn_reload_mg is at
        // 1 - 0.72 = 0.28. Keep a list to nine times at most, since the tenth would bring the
        // factor below zero.
        const float heavier = 1 - 0.12f * static_cast<float>(earlierClicks);
        // A short, noisy knock that falls to a third of its pitch, followed 12 milliseconds later
        // by a quieter ring. The first click of wpn_reload_pistol, with a height of 1900, knocks
        // from 5700 to 1900 and rings from 1900 to 1520.
        strokes.push_back({at, 0.05f, height * 3 * heavier, height * heavier, 0.8f, Wood, 0.8f});
        strokes.push_back({at + 0.012f, 0.09f, height * heavier, height * 0.8f * heavier, 0.25f, Bell, 0.5f});
    }
    return strokes;
}

// Joins the lists without shifting any times, so the strokes of `b` sound along with those of `a`
// unless their own start is later. A bare braced list cannot be an operand of +, which is why the
// tables spell out std::vector<Stroke>.
std::vector<Stroke> operator+(std::vector<Stroke> a, const std::vector<Stroke>& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// Each call of Notes counts from 0, so the bell of ui_rank_up sounds together with the first
// string note, not after the last one. In ui_equip the added bell has its own start, 0.1, and
// therefore follows the second click.
std::vector<Cue> InterfaceCues() {
    return {
        {"ui_click", {{0, 0.07f, 1250, 1050, 0, Wood}}},
        {"ui_cancel", {{0, 0.08f, 820, 760, 0, Wood}, {0.07f, 0.12f, 560, 500, 0, Wood}}},
        {"ui_tab", {{0, 0.05f, 900, 980, 0, Wood}, {0.045f, 0.09f, 1350, 1400, 0, Soft, 0.6f}}},
        {"ui_hover", {{0, 0.05f, 1700, 1750, 0, Soft, 0.5f}}},
        {"ui_equip", Clicks({0, 0.09f}, 900) + std::vector<Stroke>{{0.1f, 0.25f, 660, 660, 0, Bell, 0.6f}}},
        {"ui_buy", Notes({83, 88}, 0.08f, 0.4f, Bell)},
        {"ui_char_change",
         {{0, 0.22f, 500, 1900, 0.7f, Soft, 0.7f, 0.7f}, {0.14f, 0.25f, 880, 880, 0, Wood}}},
        {"ui_refit_up", Clicks({0, 0.12f}, 700) + Notes({72, 76, 79, 84}, 0.09f, 0.5f, Bell)},
        {"ui_gem_embed", {{0, 0.06f, 2400, 1800, 0.6f, Wood}, {0.04f, 0.5f, 1568, 1568, 0, Bell}}},
        {"ui_gem_compound",
         {{0, 0.4f, 400, 1600, 0.3f, Soft, 0.5f, 1},
          {0.36f, 0.6f, 1318, 1318, 0, Bell},
          {0.36f, 0.6f, 1976, 1976, 0, Bell, 0.5f}}},
        {"ui_skill_up", Notes({67, 74, 79}, 0.1f, 0.45f, String)},
        {"ui_rank_up", Notes({60, 64, 67, 72, 76, 79}, 0.1f, 0.9f, String) + Notes({84}, 0.1f, 1.3f, Bell)},
        {"ui_chest_open",
         {{0, 0.3f, 130, 210, 0.5f, Reed, 0.5f, 0.8f},
          {0.3f, 0.06f, 700, 400, 0.7f, Wood},
          {0.34f, 0.6f, 1046, 1046, 0, Bell, 0.7f},
          {0.42f, 0.6f, 1568, 1568, 0, Bell, 0.6f}}},
    };
}

// Most shots are a Burst told apart by length and brightness: the pistol takes 0.15 seconds from
// 5200, the shotgun 0.42 from 3000. A later stroke can lengthen a cue: the sniper's burst lasts
// 0.3 seconds, but its tail runs from 0.12 to 0.82. Reload keys must keep the prefix wpn_reload,
// or Level would make them as loud as shots.
std::vector<Cue> WeaponCues() {
    return {
        {"wpn_smg", Burst(0.11f, 4200, 900, 210)},
        {"wpn_mg", Burst(0.17f, 2600, 500, 150, 1.4f)},
        {"wpn_pistol", Burst(0.15f, 5200, 1300, 320)},
        {"wpn_shotgun", Burst(0.42f, 3000, 220, 120, 1.5f)},
        {"wpn_sniper",
         Burst(0.3f, 6000, 700, 170, 1.2f) + std::vector<Stroke>{{0.12f, 0.7f, 1500, 300, 1, Soft, 0.35f}}},
        {"wpn_gl", {{0, 0.24f, 260, 90, 0, Soft, 1}, {0, 0.1f, 1200, 400, 1, Soft, 0.5f}}},
        {"wpn_grenade", {{0, 0.28f, 500, 1500, 1, Soft, 0.7f, 1}, {0, 0.04f, 2600, 2200, 0.3f, Bell, 0.5f}}},
        {"wpn_rpg",
         Burst(0.2f, 2200, 300, 100) + std::vector<Stroke>{{0.05f, 0.85f, 2400, 500, 1, Soft, 0.7f, 0.5f}}},
        {"wpn_bow", {{0, 0.3f, 196, 174, 0, String, 1}, {0.02f, 0.22f, 2600, 1100, 1, Soft, 0.35f, 0.7f}}},
        {"wpn_crossbow", {{0, 0.05f, 1500, 700, 0.8f, Wood, 1}, {0.01f, 0.2f, 330, 300, 0, String, 0.9f}}},
        {"wpn_sprayer", {{0, 0.34f, 5200, 3600, 1, Soft, 1, 0.6f}}},
        {"wpn_shield", {{0, 0.45f, 392, 386, 0, Bell, 1}, {0, 0.06f, 1800, 700, 0.9f, Wood, 0.8f}}},
        {"wpn_knife",
         {{0, 0.18f, 1400, 4800, 1, Soft, 0.9f, 0.9f}, {0.1f, 0.16f, 2900, 2900, 0, Bell, 0.25f}}},
        {"wpn_scope",
         {{0, 0.03f, 2100, 1900, 0.3f, Wood, 0.8f}, {0.03f, 0.22f, 380, 1500, 0.1f, Soft, 0.7f, 0.7f}}},
        {"wpn_swap",
         {{0, 0.16f, 700, 1800, 1, Soft, 0.5f, 1},
          {0.15f, 0.06f, 1500, 900, 0.5f, Wood, 1},
          {0.2f, 0.08f, 1000, 800, 0.3f, Wood, 0.7f}}},
        {"wpn_reload_smg", Clicks({0.08f, 0.5f, 0.82f, 0.92f}, 1100)},
        {"wpn_reload_mg", Clicks({0.1f, 0.5f, 0.62f, 0.74f, 1.3f, 1.7f, 1.82f}, 620)},
        {"wpn_reload_shotgun", Clicks({0.1f, 0.45f, 0.8f, 1.2f, 1.34f}, 780)},
        {"wpn_reload_rpg",
         {{0.1f, 0.6f, 300, 700, 0.9f, Soft, 0.4f, 1},
          {0.72f, 0.2f, 240, 160, 0.4f, Wood, 1},
          {1.3f, 0.1f, 900, 600, 0.5f, Bell, 0.7f}}},
        {"wpn_reload_sniper", Clicks({0.1f, 0.32f, 0.95f, 1.15f}, 1500) +
                                  std::vector<Stroke>{{0.14f, 0.18f, 1600, 2600, 1, Soft, 0.3f, 1}}},
        {"wpn_reload_pistol", Clicks({0.05f, 0.45f, 0.8f}, 1900)},
        {"wpn_reload_gl", Clicks({0.1f, 0.4f, 0.7f, 1}, 480) +
                              std::vector<Stroke>{{1.15f, 0.25f, 500, 900, 0.8f, Wood, 0.6f}}},
        {"wpn_reload_sprayer",
         {{0.1f, 0.5f, 900, 2600, 1, Soft, 0.5f, 0.9f},
          {0.65f, 0.1f, 700, 500, 0.5f, Wood, 1},
          {0.85f, 0.25f, 3800, 2400, 1, Soft, 0.5f}}},
    };
}

// Two strokes close in pitch make a rough, throbbing tone: those of sfx_boss_roar, at 120 and 127
// hertz, beat about 7 times a second at first and 4 times at the end, at 65 and 69. In
// sfx_match_win the last of the seven notes starts at 6 * 0.15 = 0.9, and the bell enters one step
// later, at 1.05.
std::vector<Cue> BattleCues() {
    return {
        {"sfx_hit_body", {{0, 0.09f, 520, 200, 0.6f, Wood}}},
        {"sfx_hit_crit", {{0, 0.08f, 900, 300, 0.6f, Wood}, {0.01f, 0.22f, 1760, 1740, 0, Bell, 0.7f}}},
        {"sfx_hit_shield", {{0, 0.25f, 620, 600, 0.15f, Bell}}},
        {"sfx_hit_crossbow",
         {{0, 0.06f, 1100, 300, 0.7f, Wood}, {0.04f, 0.25f, 500, 1200, 0.4f, Soft, 0.4f, 0.8f}}},
        {"sfx_bullet_impact",
         {{0, 0.07f, 3200, 1200, 0.9f, Wood}, {0.02f, 0.1f, 1900, 900, 0.5f, Soft, 0.3f}}},
        {"sfx_footstep", {{0, 0.08f, 260, 110, 0.55f, Soft}, {0.01f, 0.04f, 1500, 900, 1, Soft, 0.25f}}},
        {"sfx_jump", {{0, 0.18f, 260, 560, 0.15f, Soft}}},
        {"sfx_jump_land", {{0, 0.14f, 200, 70, 0.3f, Soft}, {0, 0.06f, 900, 400, 1, Soft, 0.4f}}},
        {"sfx_roll", {{0, 0.16f, 400, 900, 1, Soft, 0.8f, 1}, {0.14f, 0.2f, 800, 300, 1, Soft, 1, 0.9f}}},
        {"sfx_glide", {{0, 0.7f, 500, 1100, 1, Soft, 1, 1}}},
        {"sfx_exp_grenade", Burst(0.8f, 1600, 90, 95, 1.4f)},
        {"sfx_exp_rpg",
         Burst(1.1f, 2200, 70, 75, 1.8f) + std::vector<Stroke>{{0.2f, 0.8f, 500, 120, 1, Soft, 0.6f}}},
        {"sfx_exp_gl", Burst(0.55f, 1200, 140, 130, 1.2f)},
        {"sfx_exp_bow",
         Burst(0.4f, 3400, 400, 180) + std::vector<Stroke>{{0, 0.3f, 880, 440, 0, String, 0.4f}}},
        {"sfx_exp_trap",
         {{0, 0.06f, 1800, 900, 0.6f, Bell},
          {0.06f, 0.4f, 900, 150, 0.8f, Soft, 1},
          {0.08f, 0.35f, 110, 60, 0, Reed, 0.8f}}},
        {"sfx_player_dead", Notes({64, 60, 57, 52}, 0.16f, 0.6f, Reed)},
        {"sfx_revive", Notes({57, 64, 69, 76}, 0.11f, 0.7f, Soft)},
        {"sfx_dom_capture", Notes({67, 67, 74}, 0.14f, 0.5f, String)},
        {"sfx_flag_pickup", Notes({74, 79}, 0.12f, 0.35f, Reed)},
        {"sfx_flag_score", Notes({67, 72, 76, 79, 76, 84}, 0.1f, 0.5f, Reed)},
        {"sfx_match_win", Notes({60, 64, 67, 72, 67, 72, 76}, 0.15f, 0.9f, String) +
                              std::vector<Stroke>{{1.05f, 1.4f, 1046, 1046, 0, Bell, 0.8f}}},
        {"sfx_match_lose", Notes({67, 63, 60, 58, 55}, 0.24f, 0.9f, String)},
        {"sfx_boss_attack", {{0, 0.5f, 90, 220, 0.3f, Reed, 1, 0.6f}, {0.4f, 0.4f, 1400, 200, 1, Soft, 1}}},
        {"sfx_boss_roar",
         {{0, 1.3f, 120, 65, 0.2f, Reed, 1, 0.9f},
          {0, 1.3f, 127, 69, 0.2f, Reed, 1, 0.9f},
          {0.1f, 1.1f, 700, 300, 1, Soft, 0.6f, 1}}},
        {"sfx_stimulant",
         {{0, 0.07f, 2600, 3400, 0.8f, Soft, 0.7f}, {0.08f, 0.4f, 440, 1320, 0, Reed, 0.6f, 0.5f}}},
        {"sfx_cure_food",
         {{0, 0.07f, 900, 500, 0.8f, Wood},
          {0.16f, 0.07f, 800, 450, 0.8f, Wood},
          {0.32f, 0.07f, 950, 500, 0.8f, Wood},
          {0.42f, 0.3f, 523, 659, 0, Soft, 0.6f}}},
        {"sfx_cure_bandage",
         {{0, 0.35f, 1800, 3200, 1, Soft, 0.7f, 1}, {0.3f, 0.4f, 587, 587, 0, Soft, 0.8f}}},
        {"sfx_first_blood",
         Notes({62, 62, 69, 74}, 0.11f, 0.8f, Reed) + std::vector<Stroke>{{0, 0.5f, 110, 60, 0.2f}}},
        {"sfx_kill_1", Notes({76, 81}, 0.07f, 0.35f, Bell)},
        {"sfx_kill_2", Notes({76, 81, 76, 81}, 0.08f, 0.35f, Bell)},
        {"sfx_kill_3", Notes({76, 81, 85}, 0.09f, 0.5f, Bell) + Notes({64}, 0.1f, 0.6f, Reed)},
        {"sfx_kill_4", Notes({76, 81, 85, 88, 93}, 0.08f, 0.7f, Bell) + Notes({57, 64}, 0.16f, 0.8f, Reed)},
    };
}

// The hum of sk_shield is again a pair, at 330 and 331.5 hertz, which swells 1.5 times a second
// from 0.3 to 5 seconds. Opposite events mirror each other: sk_cloak_on sweeps from 1800 down to
// 300, sk_cloak_off from 300 up to 1800.
std::vector<Cue> SkillCues() {
    return {
        {"sk_cure", Notes({72, 76, 79}, 0.09f, 0.7f, Soft)},
        {"sk_shield",
         {{0, 0.6f, 220, 440, 0.1f, Soft, 1, 0.8f},
          {0.3f, 4.7f, 330, 330, 0, Soft, 0.35f, 1},
          {0.3f, 4.7f, 331.5f, 331.5f, 0, Soft, 0.35f, 1}}},
        {"sk_cloak_on", {{0, 0.7f, 1800, 300, 0.6f, Soft, 1, 0.9f}}},
        {"sk_cloak_off", {{0, 0.45f, 300, 1800, 0.6f, Soft, 1, 0.9f}}},
        {"sk_shock",
         {{0, 0.12f, 3000, 600, 0.7f, Reed},
          {0.13f, 0.1f, 2600, 500, 0.7f, Reed},
          {0.25f, 0.35f, 2200, 200, 0.7f, Reed}}},
        {"sk_gallop",
         {{0, 0.1f, 240, 120, 0.4f, Wood},
          {0.14f, 0.1f, 300, 150, 0.4f, Wood},
          {0.28f, 0.12f, 240, 120, 0.4f, Wood},
          {0.56f, 0.1f, 240, 120, 0.4f, Wood},
          {0.7f, 0.1f, 300, 150, 0.4f, Wood},
          {0.84f, 0.12f, 240, 120, 0.4f, Wood},
          {0, 1.4f, 600, 1400, 1, Soft, 0.35f, 1}}},
        {"sk_vitals",
         {{0, 0.16f, 95, 60, 0, Soft},
          {0.22f, 0.2f, 80, 50, 0, Soft},
          {0.3f, 0.5f, 523, 784, 0, Soft, 0.5f, 0.7f}}},
        {"sk_tenacity",
         {{0, 0.5f, 165, 165, 0, Reed, 1, 0.3f}, {0.08f, 0.5f, 247, 247, 0, Reed, 0.7f, 0.3f}}},
        {"sk_plague",
         {{0, 0.2f, 300, 180, 0.2f, Soft},
          {0.14f, 0.18f, 420, 230, 0.2f, Soft},
          {0.27f, 0.2f, 260, 150, 0.2f, Soft},
          {0, 0.7f, 3600, 2400, 1, Soft, 0.3f, 1}}},
        {"sk_rain",
         {{0, 0.5f, 900, 2800, 1, Soft, 0.7f, 0.8f},
          {0.3f, 0.5f, 1318, 659, 0, String, 0.5f},
          {0.38f, 0.5f, 1175, 587, 0, String, 0.5f},
          {0.46f, 0.5f, 1046, 523, 0, String, 0.5f}}},
        {"sk_spurt", {{0, 0.4f, 500, 3600, 1, Soft, 1, 0.6f}, {0, 0.35f, 180, 420, 0, Reed, 0.4f, 0.6f}}},
        {"sk_spurt_impact",
         {{0, 0.1f, 4200, 900, 0.9f, Soft}, {0.02f, 0.35f, 1200, 1150, 0, Bell, 0.7f}, {0, 0.2f, 160, 70}}},
        {"sk_transfer",
         {{0, 0.3f, 440, 1760, 0, Soft, 1, 0.8f}, {0.25f, 0.35f, 1760, 440, 0, Soft, 1, 0.8f}}},
        {"sk_transfer_ready", Notes({81, 81}, 0.1f, 0.3f, Soft)},
        {"sk_trap", Clicks({0, 0.14f, 0.2f}, 420)},
        {"sk_energy", {{0, 0.8f, 110, 440, 0, Reed, 0.8f, 0.7f}, {0.5f, 0.5f, 880, 880, 0, Bell, 0.5f}}},
        {"sk_energy_pulse1", {{0, 0.35f, 587, 580, 0, Soft, 1, 0.4f}}},
        {"sk_energy_pulse2", {{0, 0.35f, 494, 488, 0, Soft, 1, 0.4f}}},
        {"sk_energy_exhausted", {{0, 0.8f, 440, 90, 0, Reed, 1}}},
        {"sk_energy_destroy",
         Burst(0.5f, 2600, 200, 220) + std::vector<Stroke>{{0, 0.5f, 700, 90, 0, Reed, 0.7f}}},
        {"sk_toughness_hit", {{0, 0.14f, 240, 200, 0.2f, Wood}, {0, 0.2f, 480, 470, 0, Bell, 0.4f}}},
        {"sk_conduction",
         {{0, 0.08f, 1600, 3200, 0.5f, Reed},
          {0.09f, 0.08f, 1900, 3600, 0.5f, Reed},
          {0.18f, 0.3f, 2200, 4200, 0.5f, Reed, 0.8f}}},
        {"sk_overreaction",
         {{0, 0.7f, 140, 330, 0.25f, Reed, 1, 0.8f}, {0.5f, 0.3f, 1500, 300, 1, Soft, 0.8f}}},
        {"sk_overreaction_claw1", {{0, 0.2f, 2800, 900, 1, Soft, 1, 0.7f}}},
        {"sk_overreaction_claw2", {{0, 0.2f, 1100, 3200, 1, Soft, 1, 0.7f}}},
    };
}

/// How far a cue stays below the shots and hits, which matter most. The first matching row counts.
struct Weight {
    // The beginning of a key, not a whole key.
    std::string_view key;
    float decibels;
};
// Narrow prefixes must stand before wide ones: wpn_reload_smg stops at the first row with -6, but
// would get 0 if wpn_ came earlier. The rows wpn_, sfx_, sk_ and ui_ catch whatever is left of
// their families. Every key needs a row that matches, because Level uses the row it finds without
// a check, so a new family of cues needs its own row here.
constexpr Weight kWeights[] = {
    {"wpn_reload", -6},
    {"wpn_swap", -6},
    {"wpn_scope", -6},
    {"wpn_", 0},
    {"sfx_hit_", 0},
    {"sfx_exp_", 2},
    {"sfx_boss_", 0},
    {"sfx_match_start", 0},
    {"sfx_bullet_impact", -4},
    {"sfx_footstep", -8},
    {"sfx_glide", -10},
    {"sfx_jump", -7},
    {"sfx_roll", -7},
    {"sfx_", -2},
    {"sk_shield", -11},
    {"sk_energy_pulse", -11},
    {"sk_", -4},
    {"ui_", -4},
};

/// Brings a cue to its loudness. Peaks alone would let a long hum drown a short shot; those of shots are
/// rounded off instead.
void Level(std::vector<float>& samples, std::string_view key) {
    constexpr float kLoudness = 0.13f, kHighestPeak = 0.95f, kMostDriven = 5;
    const auto* weight =
        std::ranges::find_if(kWeights, [&](const Weight& row) { return key.starts_with(row.key); });
    // Turns decibels into a factor: 0 keeps 0.13, -6 gives about 0.13 * 0.501 = 0.065, and 2 gives
    // about 0.13 * 1.259 = 0.164.
    const float wanted = kLoudness * std::pow(10.0f, weight->decibels / 20);
    // With every cue at the same peak, a given drive bends all of them equally, and the limit on
    // it means the same for each.
    Normalize(samples, 1);
    // Every try starts from this copy. Shaping the already shaped samples again would pile up
    // distortion and make the drive meaningless.
    const std::vector<float> plain = samples;
    float drive = 1;
    // The curve is not linear, so the right drive is approached by trial: shape, measure, then
    // correct by the ratio of wanted to measured loudness. If a drive of 1 gives 0.2 and 0.13 is
    // wanted, the next try uses 0.65.
    for (int tries = 0; tries < 12; ++tries) {
        // tanh stays within 1, so no sample passes 0.95 however hard it is driven. Small values
        // remain almost proportional, while large ones are rounded off: at a drive of 5, a sample
        // of 0.5 becomes about 0.937.
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = kHighestPeak * std::tanh(drive * plain[i]);
        // The limit matters for cues with a brief peak and little else: they would ask for more
        // and more drive, and stay somewhat quieter than wanted instead.
        drive = std::min(drive * wanted / LoudnessOf(samples), kMostDriven);
    }
}

// The samples are taken by value because Level rewrites them in place; callers with a buffer of
// their own can move it in.
void AddSound(Package& package, std::string_view key, std::vector<float> samples) {
    Level(samples, key);
    package.Resource("Audio/" + std::string(key) + ".wav",
                     eng::encodeWav(eng::makeWave(samples, 1, kSoundRate)));
}

/// A substitute for the announcer: three equal calls and a higher one, a second apart.
void AddCountdown(Package& package) {
    // Starts as silence, into which the strokes are drawn. The last call ends at 3.2 + 0.6 = 3.8
    // seconds, so the buffer leaves 0.7 seconds after it; later or longer calls need a larger one.
    std::vector<float> samples(static_cast<std::size_t>(4.5f * kSoundRate));
    // A call is a reed tone with a quieter, soft one at 1.5 times its frequency, a fifth above,
    // both with the same start and length.
    const auto call = [&](float at, float length, int note) {
        const float hertz = NoteHertz(note);
        AddStroke(samples, {at, length, hertz, hertz, 0, Reed, 1, 0.5f});
        AddStroke(samples, {at, length, hertz * 1.5f, hertz * 1.5f, 0, Soft, 0.4f, 0.5f});
    };
    for (const float at : {0.2f, 1.2f, 2.2f}) call(at, 0.4f, 69);
    call(3.2f, 0.6f, 81);
    // This key has a row of its own in kWeights, ahead of sfx_, so the countdown is levelled at 0
    // decibels and not at -2.
    AddSound(package, "sfx_match_start", std::move(samples));
}

} // namespace

void MakeCues(Package& package) {
    // The list keeps all four tables alive until the loop ends, so the references into them stay
    // valid. A new table of cues has to be added here to be stored.
    for (const auto& cues : {InterfaceCues(), WeaponCues(), BattleCues(), SkillCues()}) {
        for (const Cue& cue : cues) AddSound(package, cue.key, Mix(cue.strokes));
    }
    AddCountdown(package);
}

} // namespace sample
