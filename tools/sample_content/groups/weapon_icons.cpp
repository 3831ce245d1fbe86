/*
 * Gives weapons without a drawn icon one that is rendered from their mesh. MakeWeaponIcons picks
 * the meshes, and Render frames one with ViewOf, rasterizes it at twice the icon's size and lays a
 * pale rim around it. It reads the meshes and the archive as they stand, so it has to run after
 * both the weapons and the drawn icons have been added.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/rasterizer.h"

#include "engine/text.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

/// The icons of the weapons, rendered from their meshes. A light rim keeps dark weapons visible in dark
/// slots.
namespace sample {

namespace {

using glm::vec2;
using glm::vec3;

constexpr int kWidth = 160, kHeight = 112, kSamples = 2, kRimPixels = 3;

/// From the side with the muzzle to the right and slightly raised, filling the icon. Shields face the viewer.
View ViewOf(const MeshFile& mesh, std::string_view token) {
    const vec3 eye = token.starts_with("shield") ? vec3(0.8f, 0.3f, 3) : vec3(3, 0.4f, 0.6f);
    View view = View::LookingAt(eye, vec3(0), vec2(1), false);
    // Rolls the camera, not the mesh: right and up turn together about forward, so the axes stay
    // perpendicular.
    const glm::quat tilt =
        glm::angleAxis(glm::radians(token.starts_with("bow") ? -55.0f : -16.0f), view.forward);
    view.right = tilt * view.right;
    view.up = tilt * view.up;

    vec2 low(1e9f), high(-1e9f);
    for (const MeshPiece& piece : mesh.pieces) {
        for (const vec3& position : piece.shape.positions) {
            const vec2 seen(view.Project(position));
            low = glm::min(low, seen);
            high = glm::max(high, seen);
        }
    }
    const vec2 center = (low + high) / 2.0f, size(kWidth, kHeight);
    // Keeps 5 pixels free on each side, which leaves 150 by 102 and room for the rim. The larger
    // scale wins so that both directions fit: 0.9 by 0.3 m needs 0.006 and 0.0029 metres per
    // pixel, and 0.006 makes the half extents 0.48 by 0.336.
    const vec2 metresPerPixel = (high - low) / (size - 2.0f * (kRimPixels + 2));
    view.eye += view.right * center.x + view.up * center.y;
    view.halfExtent = size / 2.0f * std::max(metresPerPixel.x, metresPerPixel.y);
    return view;
}

/// How much of the pixel a rim around the image's shape covers.
float RimCoverage(const eng::Bitmap& image, int x, int y) {
    float coverage = 0;
    for (int row = std::max(y - kRimPixels, 0); row <= std::min(y + kRimPixels, kHeight - 1); ++row) {
        for (int column = std::max(x - kRimPixels, 0); column <= std::min(x + kRimPixels, kWidth - 1);
             ++column) {
            // Full up to 2.5 pixels and nothing from 3.5 on: a neighbour 3 pixels away counts
            // half. The maximum, unlike a sum, cannot exceed 1.
            const float reach = eng::clamp01(kRimPixels + 0.5f - glm::length(vec2(column - x, row - y)));
            coverage = std::max(coverage, reach * static_cast<float>(image.at(column, row).a) / 255);
        }
    }
    return coverage;
}

eng::Bitmap Render(const MeshFile& mesh, std::string_view token) {
    const View view = ViewOf(mesh, token);
    const vec3 light = glm::normalize(view.up - view.forward);
    const auto shade = [&](const Fragment& fragment, vec2) {
        if (!fragment.piece) return eng::Color(0, 0, 0, 0);
        return PaletteColor(fragment).scaled(0.9f + 0.45f * glm::dot(fragment.normal, light)).withAlpha(1);
    };
    const eng::Bitmap weapon =
        Raster(mesh, view, kWidth * kSamples, kHeight * kSamples).Resolve(kSamples, shade);

    constexpr vec3 kRim(255, 246, 222);
    eng::Bitmap icon(kWidth, kHeight);
    for (int y = 0; y < kHeight; ++y) {
        for (int x = 0; x < kWidth; ++x) {
            const eng::Pixel own = weapon.at(x, y);
            // Soft edges blend into the rim instead of darkening; a fully transparent pixel takes
            // the pure rim colour.
            const glm::u8vec3 color =
                glm::mix(kRim, vec3(own.r, own.g, own.b), static_cast<float>(own.a) / 255);
            icon.at(x, y) = {color.r, color.g, color.b,
                             static_cast<std::uint8_t>(255 * RimCoverage(weapon, x, y))};
        }
    }
    return icon;
}

std::string IconPath(const std::string& token) { return "ui/skinf/lobby/" + token + ".tga"; }

} // namespace

void MakeWeaponIcons(Package& package) {
    std::vector<std::pair<std::string, const MeshFile*>> weapons;
    for (const auto& [id, mesh] : package.Meshes()) {
        const std::vector<std::string> path = eng::split(id, '/');
        // Accepts bodies such as stick_sh01/rv1_lod0 or a shield's rvr1_lod0, and passes over
        // magazines (mz1_lod0) and arrows.
        if (!id.starts_with("mesh/weapon/") || !path.back().starts_with("rv")) continue;
        // Some grenades are items and have a drawn icon.
        if (!package.Archive().Entries().contains(IconPath(path[2]))) weapons.emplace_back(path[2], &mesh);
    }
    // The list holds pointers to the meshes, so these must stay in place until rendering ends; the
    // package is written to afterwards.
    const auto icons = InParallel(
        weapons.size(), [&](std::size_t i) { return Render(*weapons[i].second, weapons[i].first); });
    for (std::size_t i = 0; i < weapons.size(); ++i) package.Image(IconPath(weapons[i].first), *icons[i]);
}

} // namespace sample
