#pragma once

#include "tools/sample_content/formats/mesh_file.h"

#include <glm/glm.hpp>

#include <vector>

/// Battle arenas: a walled floor between two bases, blue to the left and orange to the right. The layout has
/// 180-degree rotational symmetry, so that neither side has an advantage.
namespace sample {

struct ArenaBlock {
    enum class Kind {
        Crate,
        Wall, ///< brick with a coloured cap
        Deck, ///< with a ramp at both ends, along x
        RoofedDeck,
        Pillar
    };
    Kind kind = Kind::Crate;
    glm::vec2 center{0}; ///< x and z
    glm::vec2 size{1};
    float height = 1;
    float turn = 0; ///< degrees; of crates only
};

struct ArenaPlan {
    float halfX = 30, halfZ = 40;
    std::vector<ArenaBlock> blocks; ///< all of them, both sides
    std::vector<glm::vec2> circles; ///< capture points, marked on the floor
    /// Of the -x side, away from its base, so that fights also start on the flanks.
    std::vector<glm::vec2> flankSpawns;
    float baseX = 25;         ///< of the bases, on both sides; 0 for none
    bool surroundings = true; ///< an island with trees outside the walls
};

enum class ArenaKind { Start, Treasure, Boss };
/// The arena that is used for the maps of a game type.
constexpr ArenaKind ArenaOfGameType(int gameType) {
    return gameType == 9 ? ArenaKind::Boss : gameType == 3 ? ArenaKind::Treasure : ArenaKind::Start;
}

/// Open from base to base, where the tutorial sets up its course.
ArenaPlan TutorialArena();
/// The arena of the start map: the same, with walls between the two sides' spawn points.
ArenaPlan StartArena();
/// A larger arena, kept clear around all possible treasure chest positions.
ArenaPlan TreasureArena();
/// Pillars only.
ArenaPlan PillarArena(float halfX, float halfZ);

inline constexpr float kRampLength = 4.157f; ///< 30 degrees up to a deck of 2.4 metres

MeshFile ArenaMesh(const ArenaPlan& plan);
/// The surrounding sea.
MeshPiece Sea();

} // namespace sample
