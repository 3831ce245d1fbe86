#include "content/maps/map_table.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/maps/arena.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/rasterizer.h"

#include <fmt/format.h>

#include <cmath>
#include <set>
#include <string>

namespace sample {

namespace {

using namespace figure;
using eng::Color;
using glm::vec2;
using glm::vec3;

constexpr int kSamples = 2, kPreviewWidth = 306, kPreviewHeight = 172;
constexpr vec3 kToSun{-0.453f, 0.785f, 0.423f};
constexpr Color kSea{0.16f, 0.6f, 0.86f}, kHaze{0.76f, 0.91f, 1}, kSky{0.24f, 0.6f, 0.92f};

/// An arena with its shadow map.
class ArenaStudio {
public:
    explicit ArenaStudio(ArenaPlan plan)
        : _plan(std::move(plan)), _mesh(ArenaMesh(_plan)), _reach(std::max(_plan.halfX, _plan.halfZ)),
          _shadows(_mesh, View::LookingAt(kToSun * 200.0f, vec3(0), vec2(1.7f * _reach), false), 900, 900) {}

    /// Exactly the floor, with +x to the left and +z down, as the HUD places its markers.
    eng::Bitmap Minimap() const {
        constexpr int kWidth = 256;
        const int height = static_cast<int>(std::lround(kWidth * _plan.halfZ / _plan.halfX));
        const View above{{0, 60, 0}, {-1, 0, 0}, {0, 0, -1}, {0, -1, 0}, {_plan.halfX, _plan.halfZ}};
        return Raster(_mesh, above, kWidth * kSamples, height * kSamples)
            .Resolve(kSamples, [&](const Fragment& fragment, vec2) {
                if (!fragment.piece) return kSea;
                // A dark, plain floor lets the markers stand out.
                if (IsFloor(fragment) && fragment.position.y < 0.1f)
                    return Color(0.3f, 0.38f, 0.44f).scaled(Light(fragment));
                return Surface(fragment).scaled(0.86f * Light(fragment));
            });
    }

    /// An aerial view; `yaw` and `pitch` in degrees, `distance` in half lengths of the arena.
    eng::Bitmap Aerial(int width, int height, float yaw, float pitch, float distance) const {
        const float turn = glm::radians(yaw), tilt = glm::radians(pitch);
        const vec3 eye =
            distance * _reach *
            vec3(std::sin(turn) * std::cos(tilt), std::sin(tilt), std::cos(turn) * std::cos(tilt));
        const vec2 extent = 0.62f * vec2(1, static_cast<float>(height) / static_cast<float>(width));
        const View view = View::LookingAt(eye, vec3(0), extent, true);
        return Raster(_mesh, view, width * kSamples, height * kSamples)
            .Resolve(kSamples, [&](const Fragment& fragment, vec2 position) {
                if (fragment.piece) return Surface(fragment).scaled(Light(fragment));
                const float rise = (view.forward + view.up * position.y * extent.y).y;
                return rise > 0 ? eng::lerp(kHaze, kSky, eng::clamp01(rise * 7))
                                : eng::lerp(kHaze, kSea, eng::clamp01(-rise * 9));
            });
    }

private:
    static bool IsFloor(const Fragment& fragment) {
        return fragment.piece->texture.ends_with("floor_stone.dds");
    }

    static Color Surface(const Fragment& fragment) {
        if (fragment.piece->texture == kPalettePath) return PaletteColor(fragment);
        if (!IsFloor(fragment)) return {0.8f, 0.62f, 0.47f};
        const vec2 tile = glm::floor(fragment.uv);
        return Color(0.88f, 0.79f, 0.64f).scaled(static_cast<int>(tile.x + tile.y) % 2 ? 1 : 0.95f);
    }

    /// Quantized to a few levels, which also keeps the image file's runs long.
    float Light(const Fragment& fragment) const {
        const float facing = glm::dot(fragment.normal, kToSun);
        if (facing < 0.05f || _shadows.Hides(fragment.position + fragment.normal * 0.25f, 0.3f)) return 0.68f;
        return facing < 0.5f ? 0.88f : 1.04f;
    }

    ArenaPlan _plan;
    MeshFile _mesh;
    float _reach;
    Raster _shadows;
};

/// A tag in the lower right corner distinguishes maps that share an arena.
eng::Bitmap Tagged(const eng::Bitmap& preview, std::string_view text) {
    const float half = 6 + 7 * static_cast<float>(text.size()), x = 130 - half, y = -54;
    return Drawing(preview, 1, 1.5f)
        .Solid(ink::kGold, Box(x, y, half + 2, 15, 9))
        .Lit(ink::kSlate, Box(x, y, half, 13, 7))
        .Flat(ink::kWhite, Lettering(text, 0.24f).Scaled(7).Moved(x, y))
        .Finish();
}

/// Spreads the views of the maps around the arena.
float YawFor(std::size_t index) { return 35 + 137.5f * static_cast<float>(index); }

} // namespace

void MakeMapImages(Package& package) {
    const ArenaStudio start(StartArena()), treasure(TreasureArena()), boss(PillarArena(35, 35));
    std::set<std::string> made;
    const auto add = [&](const std::string& name, const auto& draw) {
        if (made.insert(name).second) package.Image("ui/mapsandbg/" + name, draw());
    };
    for (std::size_t i = 0; i < std::size(lumivex::kMaps); ++i) {
        const lumivex::MapRow& map = lumivex::kMaps[i];
        const ArenaKind kind = ArenaOfGameType(map.gameType);
        const ArenaStudio& studio = kind == ArenaKind::Boss       ? boss
                                    : kind == ArenaKind::Treasure ? treasure
                                                                  : start;
        add(fmt::format("maptextures/level{}_map_image.dds", map.minimap), [&] { return studio.Minimap(); });
        add(fmt::format("loading/skind_loadingmap_level{}.dds", map.loading),
            [&] { return studio.Aerial(512, 288, YawFor(i), 15, 1.9f); });
        if (map.preview.empty()) continue;
        add(fmt::format("previewmaps/skinc_smallmap_level{}.tga", map.preview), [&] {
            const float pitch = 24 + 6 * static_cast<float>(i % 3);
            return Tagged(studio.Aerial(kPreviewWidth, kPreviewHeight, YawFor(i), pitch, 1.6f), map.preview);
        });
    }
    const eng::Bitmap overview = start.Aerial(kPreviewWidth, kPreviewHeight, 60, 30, 3.2f);
    package.Image("ui/mapsandbg/previewmaps/area/area_01.tga", overview);
    package.Image("ui/mapsandbg/previewmaps/skinc_smallmap_level_random.tga",
                  Drawing(overview, 1, 3)
                      .Flat({0.05f, 0.1f, 0.25f, 0.6f}, Box(0, 0, kPreviewWidth, kPreviewHeight))
                      .Solid(ink::kGold, Glyph('?', 0.22f).Scaled(42))
                      .Finish());
}

} // namespace sample
