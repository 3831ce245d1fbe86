/*
 * Pairs fixed effect names with effects built from shared templates such as Flash, Dust and Ring,
 * and stores them in the package it is given. A template call usually takes a colour followed by
 * numbers or flags, while Smoke takes a number alone. Where one template is not enough, two
 * results are joined with +, as skill_25 does with Haste and Slipstream. No state is kept between
 * the calls, so a look is changed either through its arguments here or, for its whole family, in
 * the template.
 */
#include "tools/sample_content/effects/colors.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <array>

namespace sample {

namespace {

using namespace effect_colors;
using eng::Color;

// Colours for bullet hits, used by the stone, wood and grass effects in that order; grass throws
// up kEarth, not a green.
constexpr Color kStone{0.82f, 0.76f, 0.66f}, kWood{0.76f, 0.54f, 0.32f}, kEarth{0.60f, 0.50f, 0.34f};

} // namespace

// Arguments left out fall back to the template's defaults. A colour written in braces belongs to
// one effect alone, whereas a named one such as kGold is shared by flashes, sparks and flags.
void MakeEffects(Package& package) {
    // Shots.
    package.Effect("smg_01_mzflash_3rd", Flash(kFire));
    package.Effect("sniperrifle_01_mzflash_3rd", Flash({1, 0.66f, 0.24f}, 1.5f));
    package.Effect("shotgun_01_mzflash_3rd", Flash(kFire, 1.45f));
    package.Effect("pistol_01_mzflash_3rd", Flash(kGold, 0.8f));
    package.Effect("machinegun_01_mzflash_3rd", Flash({1, 0.46f, 0.10f}, 1.25f));
    package.Effect("rpg_01_mzflash_3rd", Flash(kFire, 1.8f));
    // Out of the tube's back, so between the player and what he aims at.
    package.Effect("rpg_gun_backfire", Dust({0.92f, 0.90f, 0.88f}, 0.7f, false));
    // These three names get identical shells. The sniper rifle and the shotgun have their own
    // calls because they pass their own number, 1.4 and 1.5, and the shotgun its own colour too.
    for (const char* name :
         {"smg_01_bullets_out_3rd", "pistol_01_bullets_out_3rd", "machinegun_01_bullets_out_3rd"})
        package.Effect(name, Shell(kBrass));
    package.Effect("sniperrifle_01_bullets_out_3rd", Shell(kBrass, 1.4f));
    package.Effect("shotgun_bullets_out_3rd", Shell({1, 0.42f, 0.34f}, 1.5f));
    package.Effect("s_bow_glow", Glow(kTeal, 0.7f));
    package.Effect("s_crossbow_glow", Glow(kGold, 0.7f));
    package.Effect("rpg_smoke_trail", Trail({0.80f, 0.80f, 0.84f}, 1, true));
    package.Effect("roll_trail", Trail({0.36f, 0.62f, 0.96f}, 0.9f));
    package.Effect("roll_smoke", Dust({0.94f, 0.92f, 0.88f}, 1, false));

    // Hits.
    package.Effect("bullet_stone", Dust(kStone));
    package.Effect("bullet_wood", Dust(kWood));
    package.Effect("bullet_grass", Dust(kEarth));
    package.Effect("bullet_metal", Spark(kGold));
    package.Effect("bullet_shield", Spark(kBlue, 1.2f));
    package.Effect("bullet_body", Drip({0.95f, 0.22f, 0.26f}));
    package.Effect("bullet_head", Drip({1, 0.30f, 0.12f}, 1.35f));
    package.Effect("grenade_explosion", Blast(kFire));
    package.Effect("s_bow_explosion", Blast(kGold, 0.85f));
    package.Effect("grenade_smoke_cover", Smoke(2.6f));
    package.Effect("grenade_magnetic_field", Ring(kViolet, 3.4f, true));

    // Skills and their lingering effects.
    package.Effect("skill_1_cast_effect", Cure(kGreen));
    package.Effect("skill_7_cast_effect", Halo(kBlue));
    package.Effect("skill_13_cast_effect", Ring(kViolet));
    package.Effect("skill_19_cast_effect", Shockwave(kBlue));
    package.Effect("skill_25_cast_effect", Haste(kGold) + Slipstream(kBlue));
    package.Effect("skill_31_cast_effect", Trail(kViolet, 1.6f));
    package.Effect("t_poison", Drip(kGreen, 0.9f, true));
    package.Effect("t_snare_blue", Ring(kBlue, 0.7f, true));
    package.Effect("halo_defend", Halo(kGold));
    package.Effect("s_huoli_blue", Cross(kBlue));

    // Flags and treasure.
    package.Effect("s_flag_normal", Ring({0.62f, 0.68f, 0.76f}, 1, true));
    package.Effect("s_flag_blue", Ring(kBlue, 1, true));
    package.Effect("s_flag_red", Ring(kRed, 1, true));
    package.Effect("s_flag_top", Glow(kGold, 1, true));
    package.Effect("s_flag_middle", Glow(kSilver, 0.8f, true));
    package.Effect("s_flag_change", Ring(kGold, 1.6f));
    package.Effect("s_bao", Glow(kGold, 1.1f, true));
    package.Effect("s_bao_gold", Ring(kGold, 0.9f, true));
    package.Effect("s_bao_circleb", Ring(kBlue, 1.1f, true));
    package.Effect("s_bao_circler", Ring(kRed, 1.1f, true));
}

} // namespace sample
