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
    Emitter glints = Glow(color, 1, true).back();
    glints.box = {2.4f, 1.1f, 0.2f};
    glints.offset = {0, 0.05f, -0.15f};
    glints.gravity = 0.4f;
    glints.size = 0.28f;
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
        if (style.kind != WingStyle::Cape) effect("idle", Glints(glow));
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
