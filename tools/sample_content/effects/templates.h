#pragma once

#include "tools/sample_content/formats/effect_file.h"

/// The kinds of effects that everything in the game is dressed with. Sizes are metres; +z is where a
/// shot goes, or out of the wall that it hit.
///
/// They must read on a bright map: bodies cover what is behind them in full colours, light is only added on
/// top. Everything begins at once and ends softly.
namespace sample {

using Effect = std::vector<Emitter>;

Effect Flash(const eng::Color& color, float size = 1);                   ///< at a muzzle
Effect Shell(const eng::Color& color, float size = 1);                   ///< thrown out to the right
Effect Spark(const eng::Color& color, float size = 1);                   ///< off something hard
Effect Dust(const eng::Color& color, float size = 1, bool chips = true); ///< off something soft, or from feet
Effect Smoke(float radius);                                              ///< hides what is in it
Effect Trail(const eng::Color& color, float size = 1, bool puffs = false); ///< behind something that flies
Effect Spray(const eng::Color& color);                      ///< a jet of mist, about twelve metres long
Effect Slash(const eng::Color& color, float size = 1);      ///< follows a blade
Effect Slipstream(const eng::Color& color, float size = 1); ///< speed lines behind a hero
Effect Surge(const eng::Color& color, float size = 1);      ///< rises around a hero, as long as it lasts
Effect Blast(const eng::Color& color, float size = 1);
Effect Ring(const eng::Color& color, float size = 1, bool lasting = false); ///< over the ground
Effect Halo(const eng::Color& color, float size = 1);  ///< round a hero, as long as it lasts
Effect Cross(const eng::Color& color, float size = 1); ///< healing
Effect Drip(const eng::Color& color, float size = 1, bool lasting = false);
Effect Glow(const eng::Color& color, float size = 1, bool lasting = false);
Effect Cloud(const eng::Color& color, float radius);      ///< of gas, thin enough to see through
Effect Rise(const eng::Color& color, float size = 1);     ///< healing crosses that rise once
Effect Dizzy(const eng::Color& color);                    ///< stars around a hero's head
Effect Confetti(const eng::Color& color, float size = 1); ///< stars that fly far and fall

/// Both at once.
Effect operator+(Effect first, const Effect& second);

} // namespace sample
