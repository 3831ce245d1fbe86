/*
 * Writes the meshes, images, effects and rigs of wings, capes and flight devices. The token of a
 * style or device ties its mesh and effects together by name. The images are painted in parallel
 * first and then stored by index beside their styles; the rigs come last, for a fixed set of
 * tokens.
 */
#include "tools/sample_content/creatures/wings.h"
#include "tools/sample_content/creatures/flight_devices.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"

#include <fmt/format.h>

namespace sample {

namespace {

/// Glints that rise from the feathers, for as long as the wings are worn.
Effect Glints(const eng::Color& color) {
    // Borrows the last emitter of Glow and changes its box, offset, gravity and size, so Glow has
    // to return at least one emitter.
    Emitter glints = Glow(color, 1, true).back();
    glints.box = {2.4f, 1.1f, 0.2f};
    glints.offset = {0, 0.05f, -0.15f};
    glints.gravity = 0.4f;
    glints.size = 0.28f;
    return {glints};
}

std::string MeshOf(std::string_view token) {
    return fmt::format("mesh/character/thirdperson/avatar/indie/wing/mesh_{}_indie_lod0", token);
}

} // namespace

/// Wings, capes, and their trails.
void MakeWings(Package& package) {
    const auto styles = WingStyles();
    const auto images = InParallel(styles.size(), [&](std::size_t i) { return WingImage(styles[i]); });
    for (std::size_t i = 0; i < styles.size(); ++i) {
        const WingStyle& style = styles[i];
        package.Mesh(MeshOf(style.token), WingMesh(style));
        package.Image(WingImagePath(style), *images[i]);
        // Halfway between the two colours of the style. Both strings must parse as hex colours,
        // because the results are dereferenced here.
        const eng::Color glow =
            eng::lerp(*eng::parseHexColor(style.main), *eng::parseHexColor(style.tips), 0.5f);
        const auto effect = [&](const char* name, const Effect& what) {
            package.Effect(fmt::format("{}_{}", style.token, name), what);
        };
        if (style.kind != WingStyle::Cape) effect("idle", Glints(glow));
        effect("trail", Trail(glow, 0.5f));
        effect("explosion", Ring(glow, 1.1f));
    }
    for (const FlightDevice& device : FlightDevices()) {
        package.Mesh(MeshOf(device.token),
                     PaletteMesh(device.make(device.body, device.accent, device.variant)));
        Effect trail = Trail(ColorOf(device.accent), 0.5f, true);
        constexpr float kScaleInGame = 0.75f; // of a trail that begins at no bone
        // Cancels the scale that the game applies, so that the trail starts at the exhaust: 0.3
        // becomes 0.4, and 0.4 times 0.75 is 0.3 again.
        for (Emitter& emitter : trail) emitter.offset += ExhaustOf(device) / kScaleInGame;
        package.Effect(fmt::format("{}_trail", device.token), trail);
        package.Effect(fmt::format("{}_explosion", device.token), Ring(ColorOf(device.accent), 1.1f));
    }
    // The others borrow the rig of one of these.
    for (const WingStyle& style : styles) {
        for (const std::string_view token :
             {"wing01", "wing02", "wing03", "wing04", "wing17", "wing19", "wing20", "wing24", "wing29"}) {
            // A token that no style carries gets no rig, since the size comes from the style.
            if (style.token == token) WriteWingRig(package, token, style.size);
        }
    }
    for (const char* token : {"wing12", "wing42"}) WriteCapeRig(package, token);
}

} // namespace sample
