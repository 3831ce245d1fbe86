/*
 * Fills the package with the effects of weapons and skills. Each call takes a template such as
 * Glow or Drip, gives it a colour and sometimes further settings, and registers the result under
 * the effect's name. Where two templates are added with +, they go out together as one effect
 * under a single name.
 */
#include "tools/sample_content/effects/colors.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <string>

namespace sample {

namespace {

using namespace effect_colors;
using eng::Color;

// Colours particular to these effects; those not defined here, such as kRed and kTeal, come from
// effect_colors. Several effects share an entry, so changing kBlood recolours four of the
// chemist's effects at once.
constexpr Color kAcid{0.56f, 0.90f, 0.16f}, kBlood{0.92f, 0.12f, 0.34f}, kOrange{1, 0.48f, 0.10f};
constexpr Color kSteel{0.50f, 0.78f, 1}, kWhite{0.93f, 0.94f, 0.97f};

} // namespace

// Each name is written once, so the order of the calls carries no meaning.
void MakeSkillEffects(Package& package) {
    // Weapons.
    package.Effect("knives_trail", Slash(kSteel) + Sweep());
    package.Effect("knives_08_smoke", Dust({0.52f, 0.52f, 0.56f}, 0.7f, false));
    package.Effect("shield_trail", Slash(kOrange, 1.3f));
    package.Effect("shield_glow", Glow(kBlue));
    package.Effect("s_sniper_trail", Trail(kWhite, 0.22f));
    package.Effect("shenghua_atomizing_attack1_3rd", Spray(kAcid));
    package.Effect("crossbow_pestilence2", Drip(kAcid));

    // The guardian.
    package.Effect("s_vitals", Glow(kRed, 1.1f));
    package.Effect("s_shock_receive", Ring(kTeal, 0.6f));
    package.Effect("s_huoli_red", Cross(kRed));
    package.Effect("s_huoli_smoke", Dust(kWhite, 1.1f, false));

    // The assassin.
    package.Effect("t_accelerate", Slipstream(kSteel));
    package.Effect("t_snare_red", Ring(kRed, 0.7f, true));

    // The chemist.
    package.Effect("biochemistry_effect_transmission1", Surge(kGreen, 1.1f));
    package.Effect("biochemistry_effect_transmission2", Ring(kGreen) + Rise(kGreen, 1.2f));
    package.Effect("biochemistry_lifebiood", Glow(kBlood));
    package.Effect("biochemistry_effect_excite1", Surge(kBlood, 1.35f));
    package.Effect("biochemistry_effect_excite2", Drip({0.58f, 0.52f, 0.66f}, 0.8f, true));
    package.Effect("biochemistry_effect_excite3", Drip(kBlood, 0.9f, true));
    package.Effect("biochemistry_effect_excite_scratch", Spark(kBlood, 2.2f));
}

} // namespace sample
