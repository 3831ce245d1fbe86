#pragma once

#include "tools/sample_content/shapes/shape.h"

/// Houses, towers and other structures, in the tones that a place's palette gives to them. They stand on
/// y = 0, their front towards +z.
namespace sample {

/// `size` without the roof, whose ridge runs along z.
Shape House(const glm::vec3& size);
Shape Fountain(float radius, float height);
/// A long face cut from one block.
Shape StoneHead(const glm::vec3& size);
Shape MarketStall(const glm::vec3& size);

// Landmarks outside the arenas.
Shape FerrisWheel();   ///< 25 high, its axis along z
Shape Lighthouse();    ///< 17 high
Shape Ship();          ///< 15 long, afloat at y = 0
Shape Pagoda();        ///< 15 high
Shape ClockTower();    ///< 18 high
Shape Windmill();      ///< 13 high
Shape MushroomHouse(); ///< 6 high
Shape StepPyramid();   ///< 13 high
Shape Snowman();       ///< 3.4 high
Shape GlassDome();     ///< 8 high
Shape SpaceRocket();   ///< 17 high
Shape Volcano();       ///< 30 high
Shape Tent();          ///< 6 high
/// A fir with baubles and a star, 14 high.
Shape FestiveTree();

} // namespace sample
