#pragma once

#include <glm/glm.hpp>

#include <vector>

/// Battle arenas: a walled floor with two bases. The layout has 180-degree rotational symmetry, so that
/// neither side has an advantage.
namespace sample {

struct ArenaBlock {
    enum class Kind {
        Crate,
        Wall, ///< brick with a coloured cap
        Deck, ///< with a ramp at both ends, along x
        RoofedDeck,
        Pillar,
        House,
        Stall, ///< a market stall whose closed back hides who is behind it
        Hedge,
        Fountain,
        Tree,
        Statue
    };
    Kind kind = Kind::Crate;
    glm::vec2 center{0}; ///< x and z
    glm::vec2 size{1};
    float height = 1;
    float turn = 0; ///< degrees; of crates only

    bool IsDeck() const { return kind == Kind::Deck || kind == Kind::RoofedDeck; }
};

struct ArenaPlan {
    /// Wider than the bases need: the camera stands behind the players who start there.
    float halfX = 35, halfZ = 40;
    glm::vec2 base{-28.5f, 0};      ///< the blue one; the red one lies opposite
    std::vector<ArenaBlock> blocks; ///< all of them, both sides
    std::vector<glm::vec2> circles; ///< capture points, marked on the floor
};

enum class Layout {
    Tutorial, ///< open from base to base
    Yard,
    Streets,
    Ruins,
    Park,
    Treasure, ///< larger, and kept clear around all possible treasure chest positions
    Quays,    ///< the same with its bases at the other two walls, where this map has its vaults
    Pillars
};

/// From a base, nothing blocks the first 20 metres towards the enemy's: the game would turn a player who
/// starts there away from the fight.
ArenaPlan PlanOf(Layout layout);

inline constexpr float kRampLength = 4.157f; ///< 30 degrees up to a deck of 2.4 metres

} // namespace sample
