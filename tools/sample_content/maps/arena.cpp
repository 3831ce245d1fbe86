/*
 * Holds the hand-placed layouts of the battle arenas. PlanOf picks a function that starts from the
 * defaults of ArenaPlan, overrides what differs and adds the blocks. Nearly all blocks go through
 * AddTwice, which keeps the half-turn symmetry, so the tables list one block of each pair. Capture
 * circles aren't mirrored by any helper and have to be listed in full.
 */
#include "tools/sample_content/maps/arena.h"

#include <array>
#include <initializer_list>
#include <utility>

namespace sample {

namespace {

using Kind = ArenaBlock::Kind;

// The block is a copy, so its centre can be negated after the first push: a block at (-14.5, 6.5)
// gets a twin at (14.5, -6.5). The turn stays as it is, since a box looks the same after half a
// turn. A block at the origin would land on itself, so it must not come through here.
void AddTwice(ArenaPlan& plan, ArenaBlock block) {
    plan.blocks.push_back(block);
    block.center = -block.center;
    plan.blocks.push_back(block);
}

struct CratePlace {
    float x, z, side, turn;
};
// Crates are cubes: the side serves as width, depth and height.
void AddCrates(ArenaPlan& plan, std::initializer_list<CratePlace> places) {
    for (const CratePlace& place : places)
        AddTwice(plan, {Kind::Crate, {place.x, place.z}, {place.side, place.side}, place.side, place.turn});
}

struct BlockPlace {
    float x, z, length;
};
// Walls are 0.8 thick and 2.2 high, and their length runs along z.
void AddWalls(ArenaPlan& plan, std::initializer_list<BlockPlace> places) {
    for (const BlockPlace& place : places)
        AddTwice(plan, {Kind::Wall, {place.x, place.z}, {0.8f, place.length}, 2.2f});
}

ArenaPlan Tutorial() {
    ArenaPlan plan;
    plan.halfX = 30;
    plan.base.x = -25;
    plan.circles = {{0, 32}, {0, 0}, {0, -32}};
    // These two mirror each other but only one has a roof, so they are pushed singly instead of
    // through AddTwice.
    plan.blocks.push_back({Kind::RoofedDeck, {0, 18}, {16, 10}, 2.4f});
    plan.blocks.push_back({Kind::Deck, {0, -18}, {16, 10}, 2.4f});
    // The first two walls cover z from -10 to -3 and from 3 to 10, which leaves a lane 6 wide in
    // front of the base.
    AddWalls(plan, {{-14.5f, -6.5f, 7}, {-14.5f, 6.5f, 7}, {-14.5f, 30, 9}});
    AddCrates(plan, {{20.5f, 12.5f, 1.8f, 8},
                     {22.6f, 13.2f, 1.4f, -14},
                     {9.2f, 8.6f, 1.6f, 20},
                     {14, 36, 2.2f, 4},
                     {-20, 21, 2, -9},
                     {-18.2f, 19.4f, 1.5f, 30}});
    return plan;
}

ArenaPlan Yard() {
    // Builds on the finished tutorial plan, so a change to its blocks or circles shows up here
    // too.
    ArenaPlan plan = Tutorial();
    plan.halfX = 35;
    // The screen added at x = -7.6 has its near face at -8, which is 20.5 from this base. Moving
    // either one closer breaks the clear distance that PlanOf promises.
    plan.base.x = -28.5f;
    // Screens between the bases and on the flanks.
    AddWalls(plan, {{-7.6f, 0, 7.6f}, {-22, -30, 8}, {-22, 30, 8}});
    return plan;
}

/// Houses around a market square.
ArenaPlan Streets() {
    ArenaPlan plan;
    plan.circles = {{0, 33}, {0, 0}, {0, -33}};
    AddTwice(plan, {Kind::House, {-13.5f, 14}, {10, 8}, 3.6f});
    AddTwice(plan, {Kind::House, {-13.5f, -14}, {8, 10}, 4.2f});
    AddTwice(plan, {Kind::House, {-17, -31}, {9, 7}, 3.4f});
    AddTwice(plan, {Kind::Deck, {-17, 30}, {8, 7}, 2.4f});
    // The near face is at x = -8.3, 20.2 from the default base at -28.5.
    AddTwice(plan, {Kind::Stall, {-7.4f, 0}, {1.8f, 7.2f}, 2.3f});
    AddTwice(plan, {Kind::Stall, {0, 20}, {1.8f, 5}, 2.3f});
    AddTwice(plan, {Kind::Tree, {-24, 20}, {1.4f, 1.4f}, 0.7f});
    AddTwice(plan, {Kind::Tree, {-23, -22}, {1.4f, 1.4f}, 0.7f});
    AddCrates(
        plan,
        {{5.6f, 9.4f, 1.7f, 12}, {-20.5f, 7.6f, 1.8f, 8}, {-7, -27.5f, 2, -14}, {-9, -25.6f, 1.4f, 30}});
    return plan;
}

/// Broken columns and statues between two terraces.
ArenaPlan Ruins() {
    ArenaPlan plan;
    plan.circles = {{0, 32}, {0, 0}, {0, -32}};
    AddTwice(plan, {Kind::RoofedDeck, {-13, 20}, {10, 9}, 2.4f});
    // Statues 2.5 long at steps of 2.5 form a row without gaps. Their heights climb with z: 2.65,
    // 3.4 and 4.15.
    for (const float z : {-2.5f, 0.0f, 2.5f})
        AddTwice(plan, {Kind::Statue, {-7.4f, z}, {2.4f, 2.5f}, 3.4f + 0.3f * z});
    for (const auto& [x, z, height] : {std::array{-18.0f, -12.0f, 4.5f}, std::array{-12.0f, -12.0f, 5.5f},
                                       std::array{-18.0f, -20.0f, 5.5f}, std::array{-12.0f, -20.0f, 2.6f},
                                       std::array{-7.0f, 11.0f, 4.8f}, std::array{-24.0f, 10.0f, 3.2f}})
        AddTwice(plan, {Kind::Pillar, {x, z}, {1.7f, 1.7f}, height});
    AddTwice(plan, {Kind::Statue, {-15, -16}, {2.6f, 2.6f}, 4.4f});
    AddTwice(plan, {Kind::Tree, {-23.5f, -25}, {1.6f, 1.6f}, 0.7f});
    AddWalls(plan, {{-16, 7.5f, 5}, {-16, -7, 4}, {-20, -31, 8}, {-20, 32, 8}, {-8, 31, 6}});
    return plan;
}

/// Fountains and hedges.
ArenaPlan Park() {
    ArenaPlan plan;
    plan.circles = {{0, 34}, {0, 0}, {0, -34}};
    AddTwice(plan, {Kind::Fountain, {0, 18}, {8, 8}, 4.2f});
    AddTwice(plan, {Kind::Hedge, {-7.4f, 0}, {1.5f, 7.6f}, 1.9f});
    // AddTwice flips x and z together, so both signs of z are needed to get hedges in all four
    // quarters.
    for (const float z : {-10.5f, 10.5f}) AddTwice(plan, {Kind::Hedge, {-12, z}, {1.5f, 8}, 1.9f});
    for (const float z : {-24.0f, 24.0f}) AddTwice(plan, {Kind::Hedge, {-10, z}, {1.5f, 7}, 1.9f});
    for (const float z : {-30.0f, 30.0f}) AddTwice(plan, {Kind::Hedge, {-21, z}, {1.5f, 9}, 1.9f});
    for (const auto& [x, z] : {std::pair(-18.0f, 17.0f), std::pair(-18.0f, -17.0f), std::pair(-25.0f, 12.0f),
                               std::pair(-25.0f, -12.0f), std::pair(-10.0f, 34.5f)})
        AddTwice(plan, {Kind::Tree, {x, z}, {1.4f, 1.4f}, 0.7f});
    AddTwice(plan, {Kind::Stall, {-15.5f, -34}, {5, 1.8f}, 2.3f});
    return plan;
}

/// The pavilions hide the bases from each other.
ArenaPlan Treasure(const glm::vec2& base, const glm::vec2& pavilion) {
    // Serves two layouts, which differ only in where the bases and the pavilions stand.
    ArenaPlan plan;
    plan.halfX = 68;
    plan.halfZ = 52;
    plan.base = base;
    plan.circles = {{0, 0}};
    AddTwice(plan, {Kind::RoofedDeck, pavilion, {18, 12}, 2.4f});
    AddTwice(plan, {Kind::Deck, {-34, 28}, {14, 10}, 2.4f});
    AddTwice(plan, {Kind::Deck, {-34, -28}, {14, 10}, 2.4f});
    AddWalls(plan,
             {{-16, 0, 12}, {-28, 12, 9}, {-28, -12, 9}, {-34.5f, -2, 10}, {-56, 24, 12}, {-56, -26, 12}});
    AddCrates(plan, {{10, 9.5f, 1.8f, 8},
                     {12, 10.4f, 1.4f, -14},
                     {24, 3, 2, 20},
                     {30, 42, 2.2f, 4},
                     {-30, 44, 2, -9},
                     {46, 14, 1.6f, 30},
                     {47, 40, 2.2f, 12},
                     {-48, 38, 1.8f, -20}});
    return plan;
}

// Sets no circles, so this plan has no capture points, and it keeps the default floor size.
ArenaPlan Pillars() {
    ArenaPlan plan;
    plan.base.x = -25.2f;
    // They leave the view from base to base open.
    for (const glm::vec2& at : {glm::vec2(17.5f, 17.5f), glm::vec2(17.5f, -17.5f), glm::vec2(3.5f, 4.5f),
                                glm::vec2(11, -8), glm::vec2(2, -16)})
        AddTwice(plan, {Kind::Pillar, at, {2.2f, 2.2f}, 5.5f});
    return plan;
}

} // namespace

ArenaPlan PlanOf(Layout layout) {
    switch (layout) {
    case Layout::Tutorial:
        return Tutorial();
    case Layout::Yard:
        return Yard();
    case Layout::Streets:
        return Streets();
    case Layout::Ruins:
        return Ruins();
    case Layout::Park:
        return Park();
    case Layout::Treasure:
        return Treasure({-56, 0}, {0, 26});
    case Layout::Quays:
        return Treasure({22, -41}, {-6, 14});
    case Layout::Pillars:
        // Leads to the return below the switch, which also answers for a value outside the enum.
        break;
    }
    return Pillars();
}

} // namespace sample
