/*
 * Turns a table of named boss effects into particle effects and stores them in the package.
 * MakeBossEffects walks the rows, Make picks the template that belongs to the row's kind and gives
 * it the row's colour and size, and the result is stored under the row's name. A new effect
 * usually needs just a new row; a new kind also needs a case in Make.
 */
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <array>
#include <string>

namespace sample {

namespace {

using eng::Color;

/// Each boss has its own colours: fire and steel, poison, lightning, lava.
constexpr Color kFire{1, 0.50f, 0.14f}, kPoison{0.35f, 0.88f, 0.30f}, kBolt{0.36f, 0.62f, 1},
    kLava{1, 0.32f, 0.10f}, kViolet{0.72f, 0.34f, 1}, kGold{1, 0.74f, 0.16f}, kIce{0.40f, 0.86f, 0.95f};

// Stars has no case of its own in Make: it takes the default branch, and so would a kind added
// here without a case.
enum Kind { Launch, Blow, Wave, Field, Dome, Charge, Slime, Stars };
struct Row {
    const char* name;
    Kind kind;
    Color color;
    float size; ///< 1 suits a hero
};
constexpr Row kRows[] = {
    {"boss_attack_rocket", Launch, kFire, 3},
    {"boss_attack_rocket_2", Launch, kGold, 3.6f},
    {"b2_attack_rpg1", Launch, kPoison, 3},
    {"b2_attack_grenade_1", Launch, kPoison, 2.6f},
    {"b3_attack_rpg", Launch, kBolt, 3},
    {"boss4_attack_missile", Launch, kLava, 3.2f},
    {"boss4_crazyshoot", Launch, kViolet, 3.4f},
    {"boss_shock_ball_b", Launch, kBolt, 3.2f},
    {"boss_shock_ball_r", Launch, kFire, 3.4f},
    {"boss_hefushe_guangbo", Launch, kIce, 3.6f},
    {"boss4_spray_fire", Launch, kLava, 3.8f},

    {"boss_shockwave", Wave, kFire, 2.6f},
    {"boss_erupt", Wave, kFire, 2.4f},
    {"boss_crack_tempest", Wave, kGold, 3},
    {"boss_crack_energy", Wave, kBolt, 3},
    {"boss4_shockwave", Wave, kLava, 3},
    {"boss4_shockwave_receive", Wave, kLava, 1.2f},
    {"boss4_earthquake", Wave, kLava, 2.8f},
    {"b2_shock_1", Wave, kPoison, 2.6f},
    {"b2_scorching", Wave, kPoison, 2.8f},
    {"b3_electric_field", Wave, kBolt, 2.8f},
    {"boss_changed_2", Wave, kViolet, 1.9f},
    {"boss4_embattle", Wave, kLava, 1.9f},

    {"b2_lava_1", Blow, kPoison, 1.5f},
    {"b2_meteor", Blow, kFire, 1.5f},
    {"boss4_finalfire_bom", Blow, kLava, 1.6f},
    {"boss4_bombclear_xuli_bom", Blow, kLava, 1.7f},
    {"boss4_bomself", Blow, kViolet, 1.6f},
    {"boss_shock_ball_b_by", Blow, kBolt, 1.4f},
    {"boss_delay_ycbz", Blow, kFire, 1.6f},

    {"b2_shield", Dome, kPoison, 2.9f},
    {"boss_jingtong_ele", Dome, kBolt, 2.9f},
    {"boss4_shield_rongyan", Dome, kLava, 2.9f},
    {"aureole_defense", Dome, kGold, 2.9f},

    {"b2_energyjar", Charge, kPoison, 3},
    {"boss_energy", Charge, kGold, 3},
    {"boss_jingtong_ele_by", Stars, kBolt, 1},
    {"aureole_fire", Field, kFire, 1},
    {"b2_fire1", Field, kFire, 1.1f},
    {"b2_decelerate", Slime, kPoison, 1},
};

/// A dome around a whole machine. It is offset above the feet, where the game puts it.
Effect MachineDome(const Color& color, float size) {
    Effect effect = Halo(color, size);
    // The shift is subtracted from the offset that Halo gave and grows with the dome: at size 2.9
    // each emitter moves down by 0.45 * 2.9 = 1.305.
    for (Emitter& emitter : effect) emitter.offset.y -= 0.45f * size;
    return effect;
}

Effect Make(const Row& row) {
    switch (row.kind) {
    case Launch:
        // A flash is made half as large again as the row says: boss_attack_rocket, with size 3,
        // asks for 4.5.
        return Flash(row.color, 1.5f * row.size);
    case Blow:
        return Blast(row.color, row.size);
    case Wave:
        return Ring(row.color, row.size);
    case Field:
        // Field and Wave share the Ring template; only this last argument separates them.
        return Ring(row.color, row.size, true);
    case Dome:
        return MachineDome(row.color, row.size);
    case Charge:
        return Glow(row.color, row.size);
    case Slime:
        return Drip(row.color, row.size, true);
    default:
        return Cross(row.color, row.size);
    }
}

} // namespace

void MakeBossEffects(Package& package) {
    for (const Row& row : kRows) package.Effect(row.name, Make(row));
}

} // namespace sample
