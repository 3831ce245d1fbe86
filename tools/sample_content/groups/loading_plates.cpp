/*
 * Paints four wide background scenes and stores each as a resource image. A scene starts from a
 * Sky, then adds layers from the farthest to the nearest, so the order of the statements decides
 * what hides what. Larger motifs are drawn through a Stamp, which places and scales them and
 * paints straight into the plate it was made from.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/motifs.h"
#include "tools/sample_content/paint/symbols.h"

#include <string>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;

using namespace scenery;

constexpr int kWidth = 1024, kHeight = 576;

Drawing BossArena() {
    Drawing plate = Sky(kWidth, kHeight, {1, 0.42f, 0.14f}, {0.14f, 0.04f, 0.16f}, {0, 0.2f}, kGold);
    plate.Lit({0.36f, 0.12f, 0.18f}, Hills(-0.1f, 0.16f, 4.4f));
    plate.Solid(kSlate, Oval(0, -0.55f, 0.9f, 0.5f))
        .Solid(kRed.scaled(0.6f), Disc(0.78f, -0.3f, 0.28f).Mirrored());
    motif::BossHead(Stamp(plate, 0, 0.18f, 0.58f));
    // Glow and ground use the same outline: the solid ground covers the inside of the glow and
    // leaves a rim of light above the ridge. It also hides the lower body, so it must follow the
    // boss.
    plate.Glow(kOrange, Hills(-0.62f, 0.03f, 1), 0.25f).Solid({0.18f, 0.1f, 0.14f}, Hills(-0.62f, 0.03f, 1));
    // Each torch is drawn in its stamp's own coordinates, with the light beneath the flame and the
    // bowl over the flame's foot.
    for (const float x : {-1.4f, 1.4f})
        Stamp(plate, x, 0, 1)
            .Glow(kOrange, Disc(0, 0.1f, 0.1f), 0.4f)
            .Solid(kGold, Flame(0.18f).Moved(0, 0.12f))
            .Solid(kSlate, Box(0, -0.45f, 0.1f, 0.4f) | Box(0, -0.06f, 0.17f, 0.05f, 0.03f));
    return plate;
}

Drawing Oriental() {
    Drawing plate = Sky(kWidth, kHeight, {1, 0.86f, 0.66f}, {0.5f, 0.46f, 0.86f}, {-0.7f, 0.42f}, kCream);
    plate.Lit({0.66f, 0.6f, 0.84f}, Hills(0.08f, 0.17f, 2));
    CloudBank(Stamp(plate, -1.1f, 0.06f, 0.26f), {1, 0.8f, 0.82f});
    plate.Lit({0.36f, 0.62f, 0.6f}, Hills(-0.24f, 0.1f, 5));
    Pagoda(Stamp(plate, -0.75f, -0.32f, 0.48f));
    plate.Solid({0.46f, 0.74f, 0.38f}, Hills(-0.52f, 0.04f, 0.5f));
    Pagoda(Stamp(plate, 0.5f, -0.56f, 1.2f));
    // The second number is the tree's scale, not its height; every tree stands at y = -0.68.
    // Typing the first element lets the others be plain braces.
    for (const glm::vec2& tree : {glm::vec2(-1.45f, 1), {-0.25f, 0.5f}, {1.45f, 0.85f}})
        Tree(Stamp(plate, tree.x, -0.68f, tree.y), kPink);
    return plate;
}

Drawing SkyFortress() {
    constexpr Color kShade{0.72f, 0.86f, 1}, kMeadow{0.48f, 0.82f, 0.34f}, kRock{0.6f, 0.48f, 0.44f};
    Drawing plate = Sky(kWidth, kHeight, {0.85f, 0.96f, 1}, {0.14f, 0.5f, 0.94f}, {1.1f, 0.66f}, kCream);
    CloudBank(Stamp(plate, -1.1f, 0.62f, 0.26f), kShade);
    for (const Stamp& island : {Stamp(plate, -1.25f, 0, 0.3f), Stamp(plate, 1.3f, -0.12f, 0.26f)}) {
        // The tree's position counts from the island's stamp, so it follows the island.
        Island(island, kMeadow, kRock);
        Tree(island.At(0, 0, 1), kGreen);
    }
    const Stamp fortress(plate, 0, -0.12f, 0.82f);
    Island(fortress, kMeadow, kRock);
    Castle(fortress.At(0, -0.06f, 1.12f), kRed);
    // These clouds come last to lie in front of the fortress.
    for (const float x : {-1.5f, 1.5f, -0.6f, 0.6f}) CloudBank(Stamp(plate, x, -0.88f, 0.5f), kShade);
    return plate;
}

Drawing Caribbean() {
    Drawing plate = Sky(kWidth, kHeight, {1, 0.96f, 0.8f}, {0.12f, 0.62f, 0.96f}, {-0.3f, 0.6f}, kCream);
    CloudBank(Stamp(plate, 1.2f, 0.55f, 0.3f), {0.8f, 0.92f, 1});
    // The sea's top edge, the horizon, is at -1.15 + 1 = -0.15.
    plate.Gradient({0.4f, 0.98f, 0.86f}, {0, 0.2f, 0.8f}, Box(0, -1.15f, 9, 1));
    Ship(Stamp(plate, 0.62f, -0.42f, 1));
    for (const glm::vec2& wave :
         {glm::vec2(0.3f, -0.43f), {0.9f, -0.44f}, {1.4f, -0.62f}, {-0.2f, -0.28f}, {0.45f, -0.72f}})
        plate.Flat(kWhite.withAlpha(0.7f), Oval(wave.x, wave.y, 0.24f, 0.012f));
    // The white oval is wider by 0.1 and taller by 0.05 than the sand, which leaves a line of foam
    // around the beach.
    plate.Flat(kWhite.withAlpha(0.8f), Oval(-1.3f, -1, 1.36f, 0.54f))
        .Lit({1, 0.88f, 0.58f}, Oval(-1.3f, -1, 1.26f, 0.49f));
    Palm(Stamp(plate, -1.55f, -0.62f, 1.2f));
    Palm(Stamp(plate, -1.05f, -0.66f, 0.8f));
    motif::Chest(Stamp(plate, -0.62f, -0.64f, 0.17f), kWood, kGold, true);
    return plate;
}

} // namespace

void MakeLoadingPlates(Package& package) {
    const auto add = [&](const char* name, const Drawing& plate) {
        package.ResourceImage(std::string(kArtFolder) + "UI_v533/ui_v533_load_" + name, plate.Finish());
    };
    add("boss_arena", BossArena());
    add("oriental", Oriental());
    add("skyfortress", SkyFortress());
    add("caribbean", Caribbean());
}

} // namespace sample
