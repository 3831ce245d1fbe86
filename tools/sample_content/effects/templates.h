#pragma once

#include "tools/sample_content/formats/effect_file.h"

/// Templates for all of the game's effects. Sizes are metres; +z is the direction of a shot, or out of the
/// wall that it hit.
///
/// They must be readable on a bright map: their bodies are alpha-blended in full colour, with additive light
/// only on top. Every effect starts immediately and fades out.
namespace sample {

using Effect = std::vector<Emitter>;

Effect Flash(const eng::Color& color, float size = 1);                   ///< at a muzzle
Effect Shell(const eng::Color& color, float size = 1);                   ///< ejected to the right
Effect Spark(const eng::Color& color, float size = 1);                   ///< off something hard
Effect Dust(const eng::Color& color, float size = 1, bool chips = true); ///< off something soft, or from feet
Effect Smoke(float radius);                                              ///< hides what is in it
Effect Trail(const eng::Color& color, float size = 1, bool puffs = false); ///< behind a flying object
Effect Spray(const eng::Color& color);                 ///< a jet of mist, about twelve metres long
Effect Slash(const eng::Color& color, float size = 1); ///< follows a blade
Effect Sweep(float size = 1);                          ///< the arc that a blade cuts
Effect Haste(const eng::Color& color);                 ///< rising arrows and ribbons, as long as it lasts
Effect Cure(const eng::Color& color);                  ///< a sign on the ground, then rising crosses
Effect Slipstream(const eng::Color& color, float size = 1); ///< speed lines behind a hero
Effect Surge(const eng::Color& color, float size = 1);      ///< rises around a hero, as long as it lasts
Effect Blast(const eng::Color& color, float size = 1);
Effect Ring(const eng::Color& color, float size = 1, bool lasting = false); ///< over the ground
Effect Shockwave(const eng::Color& color);             ///< spreads from a hero in all directions
Effect Halo(const eng::Color& color, float size = 1);  ///< around a hero, as long as it lasts
Effect Cross(const eng::Color& color, float size = 1); ///< healing
Effect Drip(const eng::Color& color, float size = 1, bool lasting = false);
Effect Glow(const eng::Color& color, float size = 1, bool lasting = false);
Effect Cloud(const eng::Color& color, float radius);      ///< of gas: low above the ground, and thin
Effect Rise(const eng::Color& color, float size = 1);     ///< healing crosses that rise once
Effect Dizzy(const eng::Color& color);                    ///< stars around a hero's head
Effect Confetti(const eng::Color& color, float size = 1); ///< stars that fly far and fall

/// Combines two effects.
Effect operator+(Effect first, const Effect& second);

} // namespace sample
