/*
 * Models the small items that heroes wear and picks one for each costume token. A token's class
 * word and number select a Trinket, whose function fills an SdfModel with up to three material
 * parts; WornMesh then turns that into a mesh hung on the trinket's bone. Tokens that share item
 * and image are modelled once, in parallel, and the finished mesh is copied for each of them. The
 * two images that the meshes refer to are written separately, under the same path constants.
 */
#include "tools/sample_content/hero/hero_skeleton.h"
#include "tools/sample_content/hero/worn_mesh.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/paint/tinted_art.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace sample {

namespace {

const std::string kFolder = "mesh/character/thirdperson/avatar/trinket/";
// Built from kFolder, which must stay defined above: globals of one source file are initialised in
// order of definition.
const std::string kImage = kFolder + "tex_trinket", kChemistImage = kFolder + "tex_tank";

/// The parts of the model, named after their material on most cards.
enum { kMain, kDark, kBright };

/// A point on the coat at the height of the belt, `yaw` degrees around from the front to the right.
glm::vec3 OnBelt(float yaw, float height = 0.475f, float out = 0) {
    // The coat widens by 0.36 per metre below the belt: height 0.425 with out 0.014 gives 0.118 +
    // 0.018 + 0.014 = 0.15. Above 0.475 the same term makes it narrower.
    const float radius = 0.118f + (0.475f - height) * 0.36f + out;
    return {std::sin(glm::radians(yaw)) * radius, height, std::cos(glm::radians(yaw)) * radius * 0.93f};
}

void Pouch(SdfModel& sdf, float yaw, float size) {
    // In the coat's colour the lower part would not be seen, and the lid would seem to float.
    const glm::vec3 at = OnBelt(yaw, 0.474f, 0.004f);
    // Turned by the same yaw as its place on the belt, so the thin side points away from the body.
    // The size scales the dimensions but not the rounding.
    sdf.Part(kDark).Block(at, glm::vec3(0.036f, 0.034f, 0.022f) * size, 0.011f, {0, yaw, 0});
    sdf.Part(kMain).Block(at + glm::vec3(0, 0.021f * size, 0), glm::vec3(0.039f, 0.015f, 0.025f) * size,
                          0.007f, {0, yaw, 0});
    // Height and distance grow with the size to keep the clasp on the lid; its radius stays the
    // same.
    sdf.Part(kBright).Ball(OnBelt(yaw, 0.474f + 0.012f * size, 0.002f + 0.025f * size), glm::vec3(0.0125f));
}

// One wearable item, modelled in the coordinates of the whole body rather than relative to its
// bone. The model is a plain function pointer, so the lambdas below can't capture anything. With
// leftBone null the whole mesh stays on the one bone.
struct Trinket {
    const char* bone;
    void (*model)(SdfModel&);
    const char* leftBone = nullptr; ///< moves the left one of a pair
};

const Trinket kHipPlates{
    "back_a", [](SdfModel& sdf) {
        // The sign mirrors both place and tilt: yaw ±90 puts the plates at x = ±0.15.
        for (const float side : {-1.0f, 1.0f}) {
            const glm::vec3 at = OnBelt(side * 90, 0.425f, 0.014f);
            sdf.Part(kMain).Block(at, {0.016f, 0.062f, 0.062f}, 0.013f, {0, 0, side * 20});
            sdf.Part(kDark).Block(at + glm::vec3(side * 0.006f, 0.002f, 0), {0.014f, 0.04f, 0.038f}, 0.01f,
                                  {0, 0, side * 20});
            sdf.Part(kBright).Ball(OnBelt(side * 90, 0.43f, 0.032f), {0.01f, 0.019f, 0.019f});
        }
    }};
const Trinket kPouches{"back_a", [](SdfModel& sdf) {
                           Pouch(sdf, 62, 1);
                           Pouch(sdf, 100, 0.85f);
                       }};
// Negative yaw is the hero's left side.
const Trinket kPouchLeft{"back_a", [](SdfModel& sdf) { Pouch(sdf, -68, 1.1f); }};
const Trinket kHolster{
    "leg_r", [](SdfModel& sdf) {
        sdf.Part(kDark).Block({0.128f, 0.262f, 0.004f}, {0.018f, 0.045f, 0.028f}, 0.012f);
        sdf.Part(kMain).Block({0.13f, 0.30f, 0.012f}, {0.014f, 0.018f, 0.018f}, 0.008f, {-20, 0, 0});
        sdf.Part(kBright).Ball({0.148f, 0.262f, 0.004f}, {0.006f, 0.012f, 0.012f});
    }};
const Trinket kBackpack{
    "chest", [](SdfModel& sdf) {
        sdf.Part(kMain).Block({0, 0.635f, -0.122f}, {0.076f, 0.085f, 0.042f}, 0.028f);
        sdf.Part(kDark).Block({0, 0.69f, -0.127f}, {0.08f, 0.036f, 0.047f}, 0.02f);
        sdf.Part(kBright).Block({0, 0.655f, -0.172f}, {0.014f, 0.018f, 0.009f}, 0.006f);
        sdf.Part(kDark).Limb({-0.07f, 0.745f, -0.11f}, 0.024f, {0.07f, 0.745f, -0.11f}, 0.024f);
    }};
const Trinket kAmmoBox{
    "back_b", [](SdfModel& sdf) {
        sdf.Part(kMain).Block({0, 0.57f, -0.135f}, {0.085f, 0.07f, 0.05f}, 0.016f);
        sdf.Part(kDark).Block({0, 0.642f, -0.135f}, {0.09f, 0.014f, 0.055f}, 0.008f);
        // Six short stubs form a curved strip from the box forward along the right side. Dividing
        // by 5 makes the last one reach t = 1: the start points run from (0.085, 0.6, -0.12) to
        // (0.105, 0.525, 0.01).
        for (int i = 0; i < 6; ++i) {
            const float t = static_cast<float>(i) / 5;
            sdf.Part(kBright).Limb(
                {0.085f + 0.05f * t - 0.03f * t * t, 0.6f - 0.075f * t, -0.12f + 0.13f * t}, 0.011f,
                {0.11f + 0.05f * t - 0.03f * t * t, 0.605f - 0.075f * t, -0.12f + 0.13f * t}, 0.009f);
        }
    }};
const Trinket kGrenades{"back_a", [](SdfModel& sdf) {
                            for (const float yaw : {-40.0f, -62.0f, -84.0f}) {
                                sdf.Part(kMain).Ball(OnBelt(yaw, 0.462f, 0.012f), {0.02f, 0.025f, 0.02f});
                                sdf.Part(kBright).Ball(OnBelt(yaw, 0.49f, 0.012f), {0.01f, 0.009f, 0.01f});
                            }
                        }};
const Trinket kCanteen{"back_a", [](SdfModel& sdf) {
                           const glm::vec3 at = OnBelt(-130, 0.45f, 0.022f);
                           sdf.Part(kMain).Ball(at, {0.034f, 0.046f, 0.03f}, {0, -130, 0});
                           sdf.Part(kBright).Limb(at + glm::vec3(0, 0.045f, 0), 0.013f,
                                                  at + glm::vec3(0, 0.058f, 0), 0.013f);
                           sdf.Part(kDark).Ring(at, 0.034f, 0.006f);
                       }};
// Both pads are one model. They keep well clear of x = 0, which lets MoveLeftHalf tell them apart
// by the sign of x alone.
const Trinket kShoulderPads{
    "shoulder_r",
    [](SdfModel& sdf) {
        for (const float side : {-1.0f, 1.0f}) {
            sdf.Part(kMain).Ball({side * 0.118f, 0.755f, 0}, {0.05f, 0.03f, 0.055f}, {0, 0, side * 16});
            sdf.Part(kBright).Ball({side * 0.135f, 0.775f, 0}, {0.014f, 0.012f, 0.014f});
        }
    },
    "shoulder_l"};
const Trinket kBow{"back_a", [](SdfModel& sdf) {
                       sdf.Part(kBright).Ball({0, 0.51f, -0.115f}, {0.02f, 0.022f, 0.018f});
                       for (const float side : {-1.0f, 1.0f}) {
                           sdf.Part(kMain).Ball({side * 0.052f, 0.528f, -0.122f}, {0.046f, 0.034f, 0.016f},
                                                {0, side * -18, side * 22});
                           // The list of radii is as long as the list of points, as in the other
                           // Strand calls here.
                           sdf.Part(kDark).Strand({{side * 0.012f, 0.5f, -0.122f},
                                                   {side * 0.034f, 0.42f, -0.158f},
                                                   {side * 0.05f, 0.345f, -0.178f}},
                                                  {0.012f, 0.018f, 0.022f});
                       }
                   }};
const Trinket kSword{
    "chest", [](SdfModel& sdf) {
        sdf.Part(kDark).Limb({-0.15f, 0.47f, -0.125f}, 0.015f, {0.085f, 0.79f, -0.118f}, 0.019f);
        // The guard's tilt follows from the blade, which rises 0.32 while going 0.235 to the
        // right: about 36 degrees from upright. Change the blade's ends and this angle has to
        // change too.
        sdf.Part(kBright).Ball({0.094f, 0.802f, -0.118f}, {0.034f, 0.01f, 0.024f}, {0, 0, -36});
        sdf.Part(kMain).Limb({0.1f, 0.81f, -0.118f}, 0.0135f, {0.152f, 0.88f, -0.117f}, 0.0135f);
        sdf.Part(kBright).Ball({0.156f, 0.886f, -0.117f}, glm::vec3(0.017f));
    }};
const Trinket kSashTails{
    "back_a", [](SdfModel& sdf) {
        sdf.Part(kBright).Ball({0.05f, 0.508f, -0.095f}, {0.024f, 0.026f, 0.018f});
        sdf.Part(kMain).Strand({{0.045f, 0.5f, -0.105f}, {0.062f, 0.4f, -0.155f}, {0.095f, 0.28f, -0.175f}},
                               {0.013f, 0.022f, 0.018f});
        sdf.Part(kDark).Strand({{0.06f, 0.5f, -0.1f}, {0.1f, 0.41f, -0.135f}, {0.14f, 0.31f, -0.145f}},
                               {0.012f, 0.019f, 0.015f});
    }};
const Trinket kScarf{
    "neck", [](SdfModel& sdf) {
        // Replaces the small blend set in TrinketMeshes, so that the ring and the tail flow into
        // each other. The Strand after it names no part and relies on kMain still being selected.
        sdf.Blend(0.014f).Part(kMain).Ring({0, 0.815f, -0.006f}, 0.074f, 0.03f, {-8, 0, 0});
        sdf.Strand(
            {{0.03f, 0.81f, -0.09f}, {0.06f, 0.76f, -0.17f}, {0.1f, 0.66f, -0.21f}, {0.12f, 0.56f, -0.23f}},
            {0.022f, 0.03f, 0.032f, 0.016f});
        sdf.Part(kBright).Strand({{0.0f, 0.81f, -0.095f}, {0.0f, 0.74f, -0.16f}, {-0.02f, 0.67f, -0.18f}},
                                 {0.02f, 0.026f, 0.014f});
    }};
/// One bottle or two on the back, with a hose to the front.
void Tanks(SdfModel& sdf, bool two) {
    // A pair uses thinner bottles: centres 0.092 apart with a radius of 0.038 leave a gap of
    // 0.016.
    for (const float at : two ? std::vector<float>{-0.046f, 0.046f} : std::vector<float>{0}) {
        const float wide = two ? 0.038f : 0.054f;
        sdf.Part(kMain).Limb({at, 0.56f, -0.135f}, wide, {at, 0.7f, -0.135f}, wide);
        sdf.Part(kDark).Ring({at, 0.61f, -0.135f}, wide, 0.009f);
        sdf.Part(kDark).Ring({at, 0.665f, -0.135f}, wide, 0.009f);
        sdf.Part(kBright).Limb({at, 0.75f, -0.135f}, 0.015f, {at, 0.775f, -0.135f}, 0.019f);
    }
    // Shared by both forms: it starts at the height of the bottle necks and passes over the right
    // shoulder to the front.
    sdf.Part(kDark).Strand(
        {{0.02f, 0.775f, -0.13f}, {0.105f, 0.785f, -0.07f}, {0.115f, 0.79f, 0.005f}, {0.07f, 0.8f, 0.07f}},
        {0.012f, 0.012f, 0.012f, 0.012f});
}
// The wrapper lambda fixes the flag, since a Trinket's function takes only the model.
const Trinket kTank{"chest", [](SdfModel& sdf) { Tanks(sdf, false); }};
const Trinket kTwinTanks{"chest", [](SdfModel& sdf) { Tanks(sdf, true); }};
const Trinket kVials{"back_a", [](SdfModel& sdf) {
                         for (int i = 0; i < 4; ++i) {
                             // Yaws 48, 65, 82 and 99, with the two materials alternating.
                             const float yaw = 48 + 17 * static_cast<float>(i);
                             const glm::vec3 at = OnBelt(yaw, 0.465f, 0.012f);
                             sdf.Part(i % 2 ? kMain : kBright)
                                 .Limb(at - glm::vec3(0, 0.022f, 0), 0.013f, at + glm::vec3(0, 0.014f, 0),
                                       0.013f);
                             sdf.Part(kDark).Ball(at + glm::vec3(0, 0.032f, 0), {0.011f, 0.009f, 0.011f});
                         }
                     }};

/// The items that a class's token numbers map to; further forms ("guardmans…") are offset by one.
struct ClassKit {
    std::string_view word;
    std::vector<const Trinket*> items;
};
// The words are compared with the start of a token and none is the start of another, so the order
// of rows doesn't matter. A row needs at least one item, because TrinketOf divides by their
// number. The order of items within a row decides who wears what.
const std::vector<ClassKit>& Kits() {
    static const std::vector<ClassKit> kits{
        {"guardwoman", {&kBow, &kPouches, &kBackpack}},
        {"guardman", {&kHipPlates, &kPouches, &kBackpack, &kHolster}},
        {"heavywoman", {&kAmmoBox, &kPouchLeft, &kHolster, &kGrenades, &kShoulderPads, &kPouches}},
        {"heavyman", {&kAmmoBox, &kPouches, &kGrenades, &kShoulderPads, &kHolster, &kCanteen, &kHipPlates}},
        {"femalecommandos", {&kSword, &kSashTails, &kHolster}},
        {"malecommandos", {&kSword, &kScarf, &kHolster, &kSashTails}},
        {"shenghuanan", {&kTwinTanks, &kTank, &kTwinTanks}},
        {"shenghuanv", {&kVials, &kTank, &kVials}},
    };
    return kits;
}

// Finds the item for a token such as "guardmans02": the word leaves "s02", the "s" gives form 1,
// the number 2 counts as 1 from zero, and (1 + 1) % 4 picks the backpack. Unknown words get the
// pouches. The result refers to one of the constants above, so its address can serve as identity.
const Trinket& TrinketOf(std::string_view token) {
    for (const ClassKit& kit : Kits()) {
        if (!token.starts_with(kit.word)) continue;
        std::string_view rest = token.substr(kit.word.size());
        std::size_t form = 0;
        while (rest.starts_with('s')) {
            ++form;
            rest.remove_prefix(1);
        }
        // Reads only numbers written with a leading zero, "00" to "09"; anything else, or no
        // number, counts as 1.
        const int number =
            rest.size() > 1 && rest[0] == '0' && rest[1] >= '0' && rest[1] <= '9' ? rest[1] - '0' : 1;
        // These two classes count from 0, the others from 1.
        const std::size_t first = kit.word.starts_with("sheng") ? 0 : 1;
        // The maximum keeps "00" from going below zero, which would become a huge index once
        // unsigned. Numbers past the end wrap around: "guardman05" gets the hip plates again, like
        // "guardman01".
        return *kit.items[(static_cast<std::size_t>(std::max<int>(number - static_cast<int>(first), 0)) +
                           form) %
                          kit.items.size()];
    }
    return kPouches;
}

// Hands the vertices with negative x to another bone. Only the first bone slot is replaced and the
// weights stay, so it relies on that slot carrying the vertex.
void MoveLeftHalf(MeshFile& mesh, const char* bone) {
    const auto index = static_cast<std::uint16_t>(HeroBoneIndex(bone));
    for (MeshPiece& piece : mesh.pieces) {
        for (std::size_t i = 0; i < piece.shape.positions.size(); ++i) {
            if (piece.shape.positions[i].x < 0) piece.shape.weights[i].bone[0] = index;
        }
    }
}

} // namespace

// Returns one mesh per token, in the order of the tokens.
std::vector<MeshFile> TrinketMeshes(std::span<const std::string> tokens) {
    // Many tokens map to the same item.
    std::vector<std::pair<const Trinket*, const std::string*>> kinds;
    // For each token, its index in kinds: "guardman01", "guardman02", "guardman05" give 0, 1, 0.
    std::vector<std::size_t> kindOf;
    for (const std::string& token : tokens) {
        const std::pair kind(&TrinketOf(token), token.starts_with("sheng") ? &kChemistImage : &kImage);
        const auto at = std::ranges::find(kinds, kind);
        // Must come before push_back, which may invalidate the iterator. For a new kind the
        // distance to the end is already the index it is about to get.
        kindOf.push_back(static_cast<std::size_t>(at - kinds.begin()));
        if (at == kinds.end()) kinds.push_back(kind);
    }
    // The jobs only read kinds, which is complete by now, and each has its own SdfModel.
    const auto made = InParallel(kinds.size(), [&](std::size_t i) {
        const auto& [trinket, image] = kinds[i];
        SdfModel sdf;
        // Set before the model runs, so that an item can still choose its own blend, as the scarf
        // does.
        sdf.Blend(0.004f);
        trinket->model(sdf);
        MeshFile mesh = WornMesh(sdf, 0.0115f, *image, trinket->bone);
        if (trinket->leftBone) MoveLeftHalf(mesh, trinket->leftBone);
        return mesh;
    });
    std::vector<MeshFile> meshes;
    // Copied, not moved, because several tokens may share a kind.
    for (const std::size_t kind : kindOf) meshes.push_back(*made[kind]);
    return meshes;
}

void WriteTrinketImages(Package& package) {
    // Passes tint numbers alone, while the other image gives each number a colour of its own.
    WriteWornImage(package, kImage, Tint(1), Tint(2), Tint(3));
    WriteWornImage(package, kChemistImage, {1, {0.50f, 0.86f, 0.40f}}, {2, {0.24f, 0.29f, 0.28f}},
                   {3, {0.98f, 0.80f, 0.26f}});
}

} // namespace sample
