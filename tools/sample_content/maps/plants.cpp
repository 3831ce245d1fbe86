/*
 * Builds trees from a few lathed, flat and rounded parts. Tree picks a maker by look, and the
 * makers share Trunk, Crown and LeavesOf. Parts are painted, turned and moved before they are
 * merged, because the same calls on the merged tree would change all of it. Trunks start at y = 0,
 * so a caller can scale and turn a tree about its foot.
 */
#include "tools/sample_content/maps/plants.h"

#include "engine/space.h"

#include <array>
#include <cmath>

namespace sample {

namespace {

Tone LeavesOf(int variant) { return variant == 2 ? Tone::Violet : Tone::Green; }

// Tapers to half its radius: a trunk of 0.34 by 2.6 has a radius of 0.21 at a height of 1.04, and
// 0.17 at the top.
Shape Trunk(float radius, float height, Tone tone = Tone::Wood) {
    const std::array<glm::vec2, 3> profile{
        {{radius, 0}, {radius * 0.62f, height * 0.4f}, {radius * 0.5f, height}}};
    return Lathe(profile, 6).Paint(tone);
}

Shape Crown(const glm::vec3& radii, Tone leaves) {
    Shape crown = Ellipsoid(radii, 8);
    SmoothNormals(crown, 80);
    return crown.Paint(leaves);
}

Shape RoundTree(int variant) {
    Shape tree = Trunk(0.34f, 2.6f);
    // This crown spans 1.8 to 4.4, which hides the trunk's end at 2.6 and overlaps the crown
    // above.
    tree.Add(Crown({1.7f, 1.3f, 1.7f}, LeavesOf(variant)).Move({0, 3.1f, 0}));
    return tree.Add(Crown({1.2f, 1, 1.2f}, LeavesOf(variant)).Move({0.5f, 4.1f, 0.2f}));
}

/// Leaves that bend down from the top of a leaning trunk.
Shape Palm(int variant) {
    Shape palm = Trunk(0.26f, 4.4f).Turn({0, 0, variant == 1 ? 9.0f : -7.0f});
    // The end of the leaning trunk: 4.4 sin 9° = 0.69 and 4.4 cos 9° = 4.35. If the trunk's length
    // or angle changes, this point must change too, or the leaves come loose.
    const glm::vec3 top(variant == 1 ? -0.69f : 0.54f, 4.35f, 0);
    for (int i = 0; i < 6; ++i) {
        const std::array<glm::vec2, 4> leaf{{{0, 0}, {1.35f, 0.32f}, {2.5f, -0.85f}, {1.1f, 0.66f}}};
        palm.Add(Plate(leaf, 0.62f, 0.16f)
                     .Paint(Tone::Green)
                     .Turn({0, 60 * static_cast<float>(i) + 12, 0})
                     .Move(top));
    }
    return palm.Add(Ellipsoid({0.26f, 0.22f, 0.26f}, 6).Paint(Tone::Wood).Move(top));
}

/// Three tiers; in the snow their tops are white.
Shape Pine(int variant, bool snowy) {
    Shape pine = Trunk(0.26f, 1.2f);
    const float width = variant == 1 ? 1.25f : 1.5f;
    for (int tier = 0; tier < 3; ++tier) {
        // Tiers start at 0.8, 1.95 and 3.1 and are 1.9 high, so neighbouring ones overlap by 0.75.
        const float at = 0.8f + 1.15f * static_cast<float>(tier),
                    radius = width * (1 - 0.24f * static_cast<float>(tier));
        const std::array<glm::vec2, 3> skirt{{{radius, at}, {radius * 0.52f, at + 0.95f}, {0, at + 1.9f}}};
        pine.Add(Lathe(skirt, 8).Paint(Tone::Green));
        if (!snowy) continue;
        // The cap lies just outside the skirt, or green would show through: 0.72 above the tier's
        // start, the skirt has 0.64 of its radius and the cap 0.66.
        const std::array<glm::vec2, 3> cap{
            {{radius * 0.66f, at + 0.72f}, {radius * 0.54f, at + 1}, {0, at + 2}}};
        pine.Add(Lathe(cap, 8).Paint(Tone::White));
    }
    return pine;
}

/// A high trunk with flat layers of leaves.
Shape JungleTree(int variant) {
    Shape tree = Trunk(0.5f, 4.6f);
    tree.Add(Crown({2.3f, 0.85f, 2.3f}, Tone::Green).Move({0, 4.7f, 0}));
    tree.Add(Crown({1.5f, 0.7f, 1.5f}, LeavesOf(variant)).Move({0.7f, 5.6f, -0.3f}));
    return tree.Add(Crown({1.1f, 0.5f, 1.1f}, Tone::Green).Move({-1.1f, 3.7f, 0.5f}));
}

/// A cluster of pointed crystals.
Shape Crystals(int variant) {
    Shape cluster;
    for (int i = 0; i < 4; ++i) {
        const float height = 4.4f - 0.9f * static_cast<float>(i),
                    radius = 0.55f - 0.08f * static_cast<float>(i);
        const std::array<glm::vec2, 3> crystal{{{radius * 0.7f, 0}, {radius, height * 0.7f}, {0, height}}};
        // The tilt comes before the spin, so the crystals lean in different directions; the other
        // way round, they would all lean the same way.
        cluster.Add(Lathe(crystal, 6)
                        .Paint(LeavesOf(variant))
                        .Turn({i ? 24.0f : 4.0f, 0, 0})
                        .Turn({0, 125.0f * static_cast<float>(i), 0}));
    }
    return cluster;
}

/// Burnt wood with glowing tips.
Shape DeadTree(int variant) {
    Shape tree = Trunk(0.4f, 3.4f);
    for (int i = 0; i < 4; ++i) {
        // The variant is the index of the branch that is violet along its whole length.
        Shape branch =
            Trunk(0.17f, 1.7f - 0.2f * static_cast<float>(i), i == variant ? Tone::Violet : Tone::Wood);
        tree.Add(branch.Turn({48, 0, 0})
                     .Turn({0, 97.0f * static_cast<float>(i), 0})
                     .Move({0, 1.7f + 0.5f * static_cast<float>(i), 0}));
    }
    return tree;
}

} // namespace

Shape Tree(Look look, int variant) {
    switch (look) {
    case Look::Harbour:
        return Palm(variant);
    case Look::Plaza:
        return variant == 0 ? Palm(variant) : RoundTree(variant);
    case Look::Town:
        return Pine(variant, false);
    case Look::Snow:
        return Pine(variant, true);
    case Look::Jungle:
        return JungleTree(variant);
    case Look::Station:
        return Crystals(variant);
    case Look::Lava:
        return DeadTree(variant);
    // These share the round tree after the switch. As there is no default, compilers can warn when
    // a new look is left out.
    case Look::Blossom:
    case Look::Village:
    case Look::Autumn:
        break;
    }
    return RoundTree(variant);
}

} // namespace sample
