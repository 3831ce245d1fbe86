#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <array>

namespace sample {

namespace {

/// The grip lies at the origin, the barrel ends at (0, 0.14, 0.52). Everything is a little too thick: heroes
/// are small.
Shape SubmachineGun(Tone accent) {
    Shape gun;
    gun.Add(Box({0.075f, 0.095f, 0.30f}).Move({0, 0.13f, 0.10f}).Paint(Tone::Slate));
    gun.Add(Box({0.05f, 0.03f, 0.26f}, 0.01f).Move({0, 0.185f, 0.10f}).Paint(Tone::Steel));
    gun.Add(Box({0.082f, 0.035f, 0.14f}, 0.01f).Move({0, 0.125f, 0.13f}).Paint(accent));

    gun.Add(Box({0.055f, 0.16f, 0.07f}).Turn({12, 0, 0}).Move({0, 0.02f, -0.01f}).Paint(Tone::Slate));
    gun.Add(Cylinder(0.032f, 0.015f, 12).Turn({0, 0, 90}).Move({0, 0.07f, 0.055f}).Paint(Tone::Steel));

    // The magazine bends forward in three pieces.
    for (int i = 0; i < 3; ++i) {
        const auto step = static_cast<float>(i);
        gun.Add(Box({0.045f, 0.075f, 0.065f}, 0.012f)
                    .Turn({-8 - 9 * step, 0, 0})
                    .Move({0, 0.06f - 0.062f * step, 0.155f + 0.012f * step * (step + 1)})
                    .Paint(i == 2 ? accent : Tone::Steel));
    }

    const std::array<glm::vec2, 8> barrel{{{0.028f, 0},
                                           {0.028f, 0.10f},
                                           {0.022f, 0.105f},
                                           {0.022f, 0.20f},
                                           {0.033f, 0.205f},
                                           {0.036f, 0.215f},
                                           {0.036f, 0.255f},
                                           {0.020f, 0.265f}}};
    gun.Add(Lathe(barrel, 14).Turn({90, 0, 0}).Move({0, 0.14f, 0.255f}).Paint(Tone::Steel));

    const std::array<glm::vec2, 6> stock{{{-0.20f, 0.06f},
                                          {-0.03f, 0.105f},
                                          {-0.03f, 0.155f},
                                          {-0.18f, 0.165f},
                                          {-0.21f, 0.15f},
                                          {-0.215f, 0.07f}}};
    gun.Add(Plate(stock, 0.05f, 0.012f).Turn({0, -90, 0}).Paint(Tone::Slate));
    gun.Add(Box({0.02f, 0.03f, 0.02f}, 0.006f).Move({0, 0.21f, 0.21f}).Paint(accent));
    return gun;
}

} // namespace

void MakeWeapons(Package& package) {
    package.Mesh("mesh/weapon/smg_01/rv1_lod0", PaletteMesh(SubmachineGun(Tone::Blue)));
}

} // namespace sample
