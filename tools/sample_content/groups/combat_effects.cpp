/*
 * Builds the effects of weapons, flight trails, explosions and skills from coloured templates and
 * stores each under its name. MakeCombatEffects calls one function per group; none of them reads
 * what another has stored. Many entries are a single template call, and + joins several into one
 * effect. Sparkles and SetGlow go deeper: they take single emitters out of the Glow template and
 * change their fields.
 */
#include "tools/sample_content/effects/colors.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

#include <string>
#include <vector>

namespace sample {

namespace {

using namespace effect_colors;
using eng::Color;

constexpr Color kPink{1, 0.38f, 0.62f}, kPoison{0.46f, 0.80f, 0.16f}, kSmoke{0.92f, 0.92f, 0.94f};

/// Small lights left along a flight path.
Effect Sparkles(const Color& color) {
    // Glow is built just for its last emitter. Here and in SetGlow, front() and back() rely on the
    // order in which the template lists its emitters, so a change there would change these effects
    // too.
    Emitter motes = Glow(color, 0.3f, true).back();
    motes.world = true;
    motes.box = glm::vec3(1);
    motes.gravity = 0;
    motes.lifetime = 0.35f;
    motes.interval = 0.025f;
    // Equals 0.35 / 0.025, the number of motes alive at once if one is born per interval. Adjust
    // it together with the lifetime and the interval.
    motes.quota = 14;
    return {motes};
}

/// The glow of a weapon whose set has effects of its own: lights along the line between two points, and small
/// stars around it. `step` is 0 for a new weapon and 3 for a fully refitted one.
Effect SetGlow(const Color& light, const Color& stars, const glm::vec3& from, const glm::vec3& to, int step) {
    const auto strength = static_cast<float>(step);
    // One light for each full 0.15 of the distance and one more, so two equal points still get a
    // light. A distance of 1 gives 1 + 6 = 7.
    const int lights = 1 + static_cast<int>(glm::distance(from, to) / 0.15f);
    Effect effect;
    for (int i = 0; i < lights; ++i) {
        Emitter glow = Glow(light, 0.22f + 0.05f * strength, true).front();
        // Puts each light in the middle of its share of the line: three lights sit at 1/6, 1/2 and
        // 5/6, and a single one halfway.
        glow.offset = glm::mix(from, to, (static_cast<float>(i) + 0.5f) / static_cast<float>(lights));
        glow.alpha = 0.4f + 0.07f * strength;
        effect.push_back(glow);
    }
    Emitter motes = Glow(stars, 0.5f, true).back();
    motes.kind = Emitter::Kind::Streak; // the game spreads no others over a box here
    motes.pitch = 0;                    // it would turn the box
    motes.offset = (from + to) / 2.0f;
    // The points may come in either order, hence the absolute value. The added margin keeps the
    // box from shrinking to nothing when both points are equal, as they are for the grenade: it is
    // then 0.1 wide at step 0 and 0.19 at step 3.
    motes.box = glm::abs(to - from) + 0.1f + 0.03f * strength;
    motes.size = 0.07f + 0.02f * strength;
    motes.gravity = 0.4f;
    // Interval and quota change together: from 0.16 and 8 at step 0 to 0.04 and 32 at step 3. A
    // shorter interval alone could run into the old quota.
    motes.interval = 0.16f / (1 + strength);
    motes.quota = 8 * static_cast<std::uint32_t>(step + 1);
    effect.push_back(motes);
    return effect;
}

void AddSetGlows(Package& package) {
    for (const WeaponFamily& family : WeaponFamilies()) {
        // From the joint to which the game attaches the effect: mostly the muzzle, or a blade's tip.
        glm::vec3 from(0), to(0, 0, -0.9f * family.muzzle.z);
        // For these two the line stands upright, 0.9 long for the bow and 0.6 for the shield,
        // instead of running along z from the joint.
        if (family.name == "bow") {
            from = {0, -0.45f, -0.1f};
            to = {0, 0.45f, -0.1f};
        } else if (family.name == "shield") {
            from = {0, -0.3f, 0.1f};
            to = {0, 0.3f, 0.1f};
        }
        // Steps count from 0 but names from 1, so the new weapon's glow ends in _88_1 and the
        // fully refitted one's in _88_4.
        for (int step = 0; step < 4; ++step)
            package.Effect(fmt::format("{}_88_{}", family.name, step + 1),
                           SetGlow(kViolet, kGold, from, to, step));
    }
    // This set starts with its last effect.
    for (int step = 0; step < 4; ++step)
        package.Effect(fmt::format("ichigoz1_grenade_{}", step == 0 ? 4 : step),
                       SetGlow(kRed, kFire, glm::vec3(0), glm::vec3(0), step));
}

void AddWeaponEffects(Package& package) {
    Effect flash = Flash(kViolet, 1.2f);
    // The game stands the effects of this set upright.
    std::erase_if(flash, [](const Emitter& emitter) { return emitter.name == "tongue"; });
    package.Effect("hachau_mzflash_3rd", flash);
    package.Effect("mk18_muzzle_flash_3rd", Flash(kGold, 1.1f));
    package.Effect("machinegun_08_mzflash_3rd", Flash(kBlue, 1.25f));
    package.Effect("hachau_bul_3rd", Shell({0.82f, 0.64f, 1}));
    for (const char* name : {"smg_ak74_bullets_out_3rd", "machinegun_02_bullout_3rd", "mk18_bullets_out_3rd"})
        package.Effect(name, Shell(kBrass, 1.15f));
    package.Effect("bullet_own_body", Drip(kRed, 0.8f));
}

// The lights along a path come in two forms. hachau_arr_trail holds the trail and the sparkles in
// one effect, while the s_bow and s_crossbow trails keep their sparkles in a second effect whose
// name ends in 2.
void AddTrails(Package& package) {
    package.Effect("rpg_smoke_trail_08", Trail(kBlue, 1, true));
    package.Effect("rpg_smoke_trail_22", Trail(kRed, 1, true));
    package.Effect("rpg10_smoke_trail", Trail(kFire, 1, true));
    package.Effect("hachau_proj_trail", Trail(kViolet, 1, true));
    package.Effect("hachau_arr_trail", Trail(kViolet, 0.5f) + Sparkles(kViolet));
    package.Effect("grenade_trail", Trail(kSmoke, 0.5f));
    package.Effect("grenade_52_trail", Trail(kTeal, 0.6f));
    package.Effect("grenade_88_trail", Trail(kViolet, 0.6f));
    package.Effect("ichigoz1_grenade_trail", Trail(kRed, 0.6f));
    package.Effect("s_bow_trail", Trail(kGold, 0.45f));
    package.Effect("s_bow_trail2", Sparkles(kGold));
    package.Effect("s_crossbow_trail", Trail(kGreen, 0.4f));
    package.Effect("s_crossbow_trail2", Sparkles(kGreen));
}

// Themed grenades are a blast with confetti or dust joined to it, so each stays one effect under
// one name. For poison the blast is reduced to 0.6 and the dust raised to 1.6, so the dust
// dominates; the mephitis and pestilence clouds have no blast at all.
void AddExplosions(Package& package) {
    package.Effect("grenade_52_explosion", Blast(kTeal));
    package.Effect("grenade_explosion_firework", Blast(kRed, 0.8f) + Confetti(kGold) + Confetti(kTeal, 0.8f));
    package.Effect("grenade_explosion_heart", Blast(kPink, 0.9f) + Confetti(kPink));
    package.Effect("grenade_explosion_turkey", Blast(kGold, 0.9f) + Confetti({0.76f, 0.48f, 0.24f}));
    package.Effect("grenade_explosion_poison", Blast(kPoison, 0.6f) + Dust(kPoison, 1.6f, false));
    package.Effect("grenadelauncher_effect_mephitis", Cloud(kPoison, 3.4f));
    package.Effect("s_grenade_explosion_22", Blast(kRed) + Confetti(kGold));
    package.Effect("s_bow_22_explosion", Blast(kRed, 0.85f));
    package.Effect("hachau_star_exp", Confetti(kViolet));
    package.Effect("ichigoz1_bow_3", Confetti(kRed));
    package.Effect("crossbow_pestilence", Cloud(kGreen, 1.4f));
    package.Effect("guardian_smoke_arrow", Smoke(2.2f));
    package.Effect("skill_spark", Spark(kTeal, 1.4f));
    package.Effect("concuss_head", Dizzy(kGold));
}

// Effects of one skill share a colour and differ by template: the three p_transfer effects are all
// kFire, with a glow for absorbing, a ring for releasing and a spark for receiving.
void AddSkillEffects(Package& package) {
    // Guardian.
    package.Effect("s_huoli_blue_cross", Rise(kBlue));
    package.Effect("aureole", Ring(kGold, 1.2f, true));
    package.Effect("new_arrows", Ring(kGold, 1.8f));
    package.Effect("skill_revengeanger", Glow(kFire, 0.3f, true));
    // Gunner.
    package.Effect("p_tenacity", Rise(kGold));
    package.Effect("p_transfer_absorb", Glow(kFire, 0.7f, true));
    package.Effect("p_transfer_release", Ring(kFire, 1.9f));
    package.Effect("p_transfer_receive", Spark(kFire, 1.8f));
    // Assassin.
    package.Effect("t_hiding_end", Dust({0.72f, 0.62f, 0.92f}, 1.2f, false));
    // Chemist.
    package.Effect("biochemistry_effect_puppet", Glow(kViolet, 0.6f, true));
    package.Effect("cross_first", Rise(kGreen, 0.7f));
    package.Effect("cross_bloodserum", Drip(kRed, 0.7f));
    package.Effect("s_crossbow_attack_r_red", Flash(kRed, 2));
    // All classes.
    package.Effect("halo_life", Cross(kGreen, 0.8f));
    package.Effect("hero_birth", Ring(kGold, 1.2f) + Confetti(kGold, 0.6f));
    package.Effect("pet_arouse", Rise(kPink, 0.8f));
    // Mutants.
    package.Effect("ringleader_tread", Ring(kPoison, 1.6f) + Dust({0.60f, 0.50f, 0.34f}, 1.5f, false));
    package.Effect("ringleader_frenzy", Ring(kRed, 1.3f));
    package.Effect("gardener_shriek", Spark(kViolet, 2.6f));
    package.Effect("fisherman_eatfish", Rise(kTeal));
}

} // namespace

void MakeCombatEffects(Package& package) {
    AddSetGlows(package);
    AddWeaponEffects(package);
    AddTrails(package);
    AddExplosions(package);
    AddSkillEffects(package);
}

} // namespace sample
