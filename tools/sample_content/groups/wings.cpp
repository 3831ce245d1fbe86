#include "tools/sample_content/creatures/wings.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"

#include <fmt/format.h>

namespace sample {

namespace {

/// Glints that rise from the feathers, for as long as the wings are worn.
Effect Glints(const eng::Color& color) {
    Emitter glints;
    glints.name = "glints";
    glints.texture = "vfx/textures/vfx_star01.dds";
    glints.color = color;
    glints.covers = true;
    glints.once = false;
    glints.duration = 0;
    glints.interval = 0.28f;
    glints.quota = 6;
    glints.box = {1.0f, 0.5f, 0.12f};
    glints.offset = {0, 0.08f, -0.16f};
    glints.lifetime = 1;
    glints.size = 0.13f;
    glints.sizeVaries = 0.6f;
    glints.gravity = 0.25f;
    glints.sizeOverLife = {{0, 0.1f, 0, 5}, {0.3f, 1}, {1, 0}};
    return {glints};
}

} // namespace

/// Wings, capes, and what they leave in the air.
void MakeWings(Package& package) {
    const auto styles = WingStyles();
    const auto pictures = InParallel(styles.size(), [&](std::size_t i) { return WingPicture(styles[i]); });
    for (std::size_t i = 0; i < styles.size(); ++i) {
        const WingStyle& style = styles[i];
        package.Mesh(
            fmt::format("mesh/character/thirdperson/avatar/indie/wing/mesh_{}_indie_lod0", style.token),
            WingMesh(style));
        package.Picture(WingPicturePath(style), *pictures[i]);
        const eng::Color glow =
            eng::lerp(*eng::parseHexColor(style.main), *eng::parseHexColor(style.tips), 0.5f);
        const auto effect = [&](const char* name, const Effect& what) {
            package.Effect(fmt::format("vfx/vfx_{}_{}", style.token, name), EffectFile(what));
        };
        if (style.kind != WingStyle::Cape) effect("idle", Glints(eng::lerp(glow, {1, 1, 1}, 0.4f)));
        effect("trail", Trail(glow, 0.5f));
        effect("explosion", Ring(glow, 1.1f));
    }
    // Others borrow these: most wings that of the third, capes that of the twelfth.
    for (const WingStyle& style : styles) {
        if (style.token != "wing07" && style.token != "wing12" && style.kind != WingStyle::Cape)
            WriteWingRig(package, style.token, style.size);
    }
    WriteCapeRig(package, "wing12");
}

} // namespace sample
