#include "tools/sample_content/effects/colors.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <array>

namespace sample {

namespace {

using namespace effect_colors;
using eng::Color;

constexpr Color kStone{0.82f, 0.76f, 0.66f}, kWood{0.76f, 0.54f, 0.32f}, kEarth{0.60f, 0.50f, 0.34f};

} // namespace

void MakeEffects(Package& package) {
    const auto add = [&](const char* name, const Effect& effect) {
        package.Effect(std::string("vfx/vfx_") + name, EffectFile(effect));
    };
    // Shots.
    add("smg_01_mzflash_3rd", Flash(kFire));
    add("sniperrifle_01_mzflash_3rd", Flash({1, 0.66f, 0.24f}, 1.5f));
    add("shotgun_01_mzflash_3rd", Flash(kFire, 1.45f));
    add("pistol_01_mzflash_3rd", Flash(kGold, 0.8f));
    add("machinegun_01_mzflash_3rd", Flash({1, 0.46f, 0.10f}, 1.25f));
    add("rpg_01_mzflash_3rd", Flash(kFire, 1.8f));
    // Out of the tube's back, so between the player and what he aims at.
    add("rpg_gun_backfire", Dust({0.92f, 0.90f, 0.88f}, 0.7f, false));
    for (const char* name :
         {"smg_01_bullets_out_3rd", "pistol_01_bullets_out_3rd", "machinegun_01_bullets_out_3rd"})
        add(name, Shell(kBrass));
    add("sniperrifle_01_bullets_out_3rd", Shell(kBrass, 1.4f));
    add("shotgun_bullets_out_3rd", Shell({1, 0.42f, 0.34f}, 1.5f));
    add("s_bow_glow", Glow(kTeal, 0.7f));
    add("s_crossbow_glow", Glow(kGold, 0.7f));
    add("rpg_smoke_trail", Trail({0.80f, 0.80f, 0.84f}, 1, true));
    add("roll_trail", Trail({0.36f, 0.62f, 0.96f}, 0.9f));
    add("roll_smoke", Dust({0.94f, 0.92f, 0.88f}, 1, false));

    // Hits.
    add("bullet_stone", Dust(kStone));
    add("bullet_wood", Dust(kWood));
    add("bullet_grass", Dust(kEarth));
    add("bullet_metal", Spark(kGold));
    add("bullet_shield", Spark(kBlue, 1.2f));
    add("bullet_body", Drip({0.95f, 0.22f, 0.26f}));
    add("bullet_head", Drip({1, 0.30f, 0.12f}, 1.35f));
    add("grenade_explosion", Blast(kFire));
    add("s_bow_explosion", Blast(kGold, 0.85f));
    add("grenade_smoke_cover", Smoke(2.6f));
    add("grenade_magnetic_field", Ring(kViolet, 3.4f, true));

    // Skills and their lingering effects.
    add("skill_1_cast_effect", Cure(kGreen));
    add("skill_7_cast_effect", Halo(kBlue));
    add("skill_13_cast_effect", Ring(kViolet));
    add("skill_19_cast_effect", Shockwave(kBlue));
    add("skill_25_cast_effect", Haste(kGold) + Slipstream(kBlue));
    add("skill_31_cast_effect", Trail(kViolet, 1.6f));
    add("t_poison", Drip(kGreen, 0.9f, true));
    add("t_snare_blue", Ring(kBlue, 0.7f, true));
    add("halo_defend", Halo(kGold));
    add("s_huoli_blue", Cross(kBlue));

    // Flags and treasure.
    add("s_flag_normal", Ring({0.62f, 0.68f, 0.76f}, 1, true));
    add("s_flag_blue", Ring(kBlue, 1, true));
    add("s_flag_red", Ring(kRed, 1, true));
    add("s_flag_top", Glow(kGold, 1, true));
    add("s_flag_middle", Glow(kSilver, 0.8f, true));
    add("s_flag_change", Ring(kGold, 1.6f));
    add("s_bao", Glow(kGold, 1.1f, true));
    add("s_bao_gold", Ring(kGold, 0.9f, true));
    add("s_bao_circleb", Ring(kBlue, 1.1f, true));
    add("s_bao_circler", Ring(kRed, 1.1f, true));
}

} // namespace sample
