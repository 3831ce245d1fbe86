#include "content/maps/map_table.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/maps/arena_mesh.h"
#include "tools/sample_content/maps/atlas.h"
#include "tools/sample_content/maps/scenery.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/rasterizer.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace sample {

namespace {

using namespace figure;
using eng::Color;
using glm::vec2;
using glm::vec3;

constexpr int kSamples = 2, kPreviewWidth = 306, kPreviewHeight = 172;

/// The colours behind a map, and of the light on it, at one hour.
struct Air {
    Color sea, haze, sky, light;
};
Air AirOf(Hour hour) {
    switch (hour) {
    case Hour::Sunset:
        return {{0.3f, 0.42f, 0.62f}, {0.98f, 0.72f, 0.48f}, {0.36f, 0.42f, 0.72f}, {1.05f, 0.86f, 0.74f}};
    case Hour::Night:
        return {{0.08f, 0.2f, 0.4f}, {0.18f, 0.32f, 0.6f}, {0.05f, 0.1f, 0.3f}, {0.46f, 0.58f, 0.9f}};
    case Hour::Dusk:
        return {{0.3f, 0.24f, 0.46f}, {0.6f, 0.4f, 0.66f}, {0.24f, 0.18f, 0.44f}, {0.86f, 0.76f, 0.92f}};
    case Hour::Day:
        break;
    }
    return {{0.16f, 0.6f, 0.86f}, {0.76f, 0.91f, 1}, {0.24f, 0.6f, 0.92f}, {1, 1, 1}};
}

MeshFile WholeMap(const MapDesign& design, const ArenaPlan& plan) {
    MeshFile map = ArenaMesh(plan, design.arena);
    for (MeshPiece& piece : Scenery(design.scenery, {plan.halfX, plan.halfZ}).pieces)
        map.pieces.push_back(std::move(piece));
    return map;
}

/// A map with its shadows.
class MapStudio {
public:
    explicit MapStudio(const MapDesign& design)
        : _design(design), _air(AirOf(design.hour)), _plan(PlanOf(design.layout)),
          _mesh(WholeMap(design, _plan)), _reach(std::max(_plan.halfX, _plan.halfZ)),
          _toSun(glm::normalize(RowOf(design.scenery).toSun)),
          _shadows(_mesh, View::LookingAt(_toSun * 200.0f, vec3(0), vec2(1.7f * _reach), false), 900, 900) {}

    /// Exactly the floor, with +x to the left and +z down, as the HUD places its markers.
    eng::Bitmap Minimap() const {
        constexpr int kWidth = 256;
        const int height = static_cast<int>(std::lround(kWidth * _plan.halfZ / _plan.halfX));
        const View above{{0, 60, 0}, {-1, 0, 0}, {0, 0, -1}, {0, -1, 0}, {_plan.halfX, _plan.halfZ}};
        return Raster(_mesh, above, kWidth * kSamples, height * kSamples)
            .Resolve(kSamples, [&](const Fragment& fragment, vec2) {
                if (!fragment.piece) return _air.sea;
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
                if (fragment.piece) return (Surface(fragment) * _air.light).scaled(Light(fragment));
                const float rise = (view.forward + view.up * position.y * extent.y).y;
                return rise > 0 ? eng::lerp(_air.haze, _air.sky, eng::clamp01(rise * 7))
                                : eng::lerp(_air.haze, _air.sea, eng::clamp01(-rise * 9));
            });
    }

private:
    bool IsFloor(const Fragment& fragment) const {
        return fragment.piece->texture == FloorPath(_design.arena);
    }

    Color Surface(const Fragment& fragment) const {
        for (const Look look : {_design.arena, _design.scenery}) {
            if (fragment.piece->texture == PalettePath(look)) return ColorOf(ToneOf(fragment), look);
        }
        if (!IsFloor(fragment)) return RowOf(_design.arena).wall.stone;
        const vec2 tile = glm::floor(fragment.uv);
        return RowOf(_design.arena).floor.stone.scaled(static_cast<int>(tile.x + tile.y) % 2 ? 1.06f : 1);
    }

    /// Quantized to a few levels, which also keeps the image file's runs long.
    float Light(const Fragment& fragment) const {
        const float facing = glm::dot(fragment.normal, _toSun);
        if (facing < 0.05f || _shadows.Hides(fragment.position + fragment.normal * 0.25f, 0.3f)) return 0.68f;
        return facing < 0.5f ? 0.88f : 1.04f;
    }

    MapDesign _design;
    Air _air;
    ArenaPlan _plan;
    MeshFile _mesh;
    float _reach;
    vec3 _toSun;
    Raster _shadows;
};

/// A tag in the lower right corner distinguishes maps that share an arena. It lies in the bottom strip that
/// most screens crop.
eng::Bitmap Tagged(const eng::Bitmap& preview, std::string_view text) {
    const float half = 6 + 7 * static_cast<float>(text.size()), x = 130 - half, y = -64;
    return Drawing(preview, 1, 1.5f)
        .Solid(ink::kGold, Box(x, y, half + 2, 15, 9))
        .Lit(ink::kSlate, Box(x, y, half, 13, 7))
        .Flat(ink::kWhite, Lettering(text, 0.24f).Scaled(7).Moved(x, y))
        .Finish();
}

/// From behind one of the bases, so that the landmarks beyond the other one are in the picture.
float YawFor(std::size_t index) {
    return (index % 2 ? 90.0f : 270.0f) + 17 * (static_cast<float>(index % 5) - 2);
}

/// The view for a map's preview. The volcanoes are so high that it has to be a low one from further away.
eng::Bitmap Preview(const MapStudio& studio, Look scenery, float yaw) {
    if (scenery != Look::Lava) return studio.Aerial(kPreviewWidth, kPreviewHeight, yaw, 19, 1.35f);
    return studio.Aerial(kPreviewWidth, kPreviewHeight, yaw < 180 ? 86.0f : 274.0f, 7, 1.7f);
}

struct Picture {
    std::string name;
    eng::Bitmap image;
};

/// The pictures of one map. Maps can share a minimap or a loading screen; the first one draws it.
std::vector<Picture> PicturesOf(std::size_t index) {
    const lumivex::MapRow& map = lumivex::kMaps[index];
    const auto isFirst = [&](std::string_view lumivex::MapRow::*picture) {
        return std::ranges::find(lumivex::kMaps, map.*picture, picture) == &map;
    };
    const MapDesign& design = DesignOf(map);
    const MapStudio studio(design);
    std::vector<Picture> pictures;
    if (isFirst(&lumivex::MapRow::minimap))
        pictures.push_back({fmt::format("maptextures/level{}_map_image.dds", map.minimap), studio.Minimap()});
    if (isFirst(&lumivex::MapRow::loading))
        pictures.push_back({fmt::format("loading/skind_loadingmap_level{}.dds", map.loading),
                            studio.Aerial(512, 288, YawFor(index), 15, 1.3f)});
    const std::string_view number = map.preview.empty() ? map.minimap : map.preview;
    pictures.push_back({fmt::format("previewmaps/skinc_smallmap_level{}.tga", number),
                        Tagged(Preview(studio, design.scenery, YawFor(index)), number)});
    return pictures;
}

} // namespace

void MakeMapImages(Package& package) {
    const auto pictures = InParallel(std::size(lumivex::kMaps), PicturesOf);
    for (const auto& ofMap : pictures) {
        for (const Picture& picture : *ofMap) package.Image("ui/mapsandbg/" + picture.name, picture.image);
    }
    const MapStudio start({"", Layout::Yard, Look::Harbour, Look::Harbour});
    const eng::Bitmap overview = start.Aerial(kPreviewWidth, kPreviewHeight, 60, 30, 3.2f);
    package.Image("ui/mapsandbg/previewmaps/area/area_01.tga", overview);
    package.Image("ui/mapsandbg/previewmaps/skinc_smallmap_level_random.tga",
                  Drawing(overview, 1, 3)
                      .Flat({0.05f, 0.1f, 0.25f, 0.6f}, Box(0, 0, kPreviewWidth, kPreviewHeight))
                      .Solid(ink::kGold, Glyph('?', 0.22f).Scaled(42))
                      .Finish());
}

} // namespace sample
