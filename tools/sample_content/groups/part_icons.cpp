/*
 * Draws icons from what the package already holds, so the meshes and textures must have been added
 * before. Eyes, mouths and noses are flat and are painted straight from their textures. For the
 * others, three functions list jobs, each a mesh with its texture, colours and camera, and colours
 * known from the official cards then replace the defaults. The jobs are rendered in parallel,
 * which merely reads the package, and the finished icons are stored afterwards.
 */
#include "content/catalogs/official_cards_table.h"
#include "content/formats/image_decoder.h"
#include "engine/text.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/hero_skeleton.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/rasterizer.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// The icons of avatar parts, pets and wings, rendered from their meshes. Clothes and skins are shown on the
/// body.
namespace sample {

namespace {

using glm::vec3;
using Colors = std::array<vec3, 3>;

const std::string kFolder = "mesh/character/thirdperson/avatar/";
constexpr std::string_view kPartIconFolder = "ui/avatarui/itemicons/";
// Icons are rasterised at 96 * 2 = 192 pixels a side and resolved to 96, which smooths their
// edges.
constexpr int kSide = 96, kSamples = 2;
constexpr vec3 kSkin{1, 0.82f, 0.66f};
// In all these sets the three colours belong to the red, green and blue channels of a tint mask,
// in that order.
constexpr Colors kSkinColors{{kSkin, {0.86f, 0.6f, 0.48f}, kSkin}};
constexpr Colors kHairColors{{{0.55f, 0.33f, 0.18f}, {0.9f, 0.3f, 0.26f}, {1, 0.82f, 0.3f}}};
constexpr Colors kGearColors{{{0.3f, 0.62f, 0.9f}, {0.62f, 0.66f, 0.72f}, {1, 0.8f, 0.26f}}};

/// What an icon shows: a square of `half` metres to each side of `center`.
struct Framing {
    vec3 center;
    float half;
};

// Owns copies of its mesh and strings, so it doesn't depend on the package's containers. The
// folder is a view and must point to a constant.
struct Job {
    std::string token;
    MeshFile mesh;
    std::string image; ///< empty for meshes in the palette's colours
    Colors colors;
    // Counts from the front of the mesh, so pieces that are to look like skin have to be appended
    // at the end.
    std::size_t paintedPieces = 0; ///< the pieces after them are bare skin
    // Without one, the icon is framed around the whole mesh.
    std::optional<Framing> framing;
    vec3 eye{0.9f, 0.5f, 3}; ///< from the centre of the framing
    std::string_view folder = kPartIconFolder;
};

/// An image and its tint mask, as the game combines them.
class TintedImage {
public:
    // A missing image or mask is no error, it stays an empty bitmap. A path that doesn't end in
    // _c.dds has no mask.
    TintedImage(const Package& package, const std::string& path)
        : _image(Read(package, path)),
          _mask(Read(package, path.ends_with("_c.dds") ? eng::replaceAll(path, "_c.dds", "_m.dds") : "")) {}

    /// Over bare skin.
    vec3 At(glm::vec2 uv, const Colors& colors) const {
        // An empty mask samples as 0 and leaves the image untinted. An empty image has alpha 0 and
        // gives plain skin.
        const glm::vec4 base = Sample(_image, uv), fraction = Sample(_mask, uv);
        vec3 color(base);
        // Inks with a colour of their own are meant to be worn untinted.
        const bool grey =
            std::max({color.r, color.g, color.b}) - std::min({color.r, color.g, color.b}) < 0.15f;
        // Doubling makes a middle grey take on the tint itself: 2 * 0.5 * 0.62 = 0.62, while
        // darker and lighter greys shade it. The channels are applied in turn, so a later one
        // covers an earlier one where its mask is full. Brighter greys can exceed 1, hence the
        // limit below.
        for (int i = 0; grey && i < 3; ++i)
            color = glm::mix(color, 2.0f * vec3(base) * colors[i], fraction[i]);
        return glm::mix(kSkin, glm::min(color, vec3(1)), base.a);
    }

private:
    // The entries are decoded as TGA whatever their extension says.
    static eng::Bitmap Read(const Package& package, const std::string& path) {
        const auto& entries = package.Archive().Entries();
        const auto found = entries.find(path);
        return found == entries.end() ? eng::Bitmap() : lumivex::TryDecodeTga(found->second);
    }
    // Takes the nearest pixel without filtering.
    static glm::vec4 Sample(const eng::Bitmap& image, glm::vec2 uv) {
        if (image.empty()) return glm::vec4(0);
        const auto position = [](float fraction, int size) {
            return std::clamp(static_cast<int>(fraction * static_cast<float>(size)), 0, size - 1);
        };
        // Texture coordinates count v from the bottom and bitmaps count rows from the top, so v is
        // flipped. A coordinate of exactly 1 would be one past the last pixel, which is why
        // positions are clamped.
        const eng::Pixel pixel = image.at(position(uv.x, image.width), position(1 - uv.y, image.height));
        return glm::vec4(pixel.r, pixel.g, pixel.b, pixel.a) / 255.0f;
    }

    eng::Bitmap _image, _mask;
};

Framing Around(const MeshFile& mesh) {
    vec3 low(1e9f), high(-1e9f);
    for (const MeshPiece& piece : mesh.pieces) {
        for (const vec3& position : piece.shape.positions) {
            low = glm::min(low, position);
            high = glm::max(high, position);
        }
    }
    const vec3 size = high - low;
    return {(low + high) / 2.0f, 0.56f * std::max({size.x, size.y, size.z})};
}

eng::Bitmap Render(const Package& package, const Job& job) {
    const Framing framing = job.framing ? *job.framing : Around(job.mesh);
    const View view =
        View::LookingAt(framing.center + job.eye, framing.center, glm::vec2(framing.half), false);
    const vec3 light = glm::normalize(vec3(0.4f, 0.7f, 0.7f));
    const TintedImage image(package, job.image);
    const auto shade = [&](const Fragment& fragment, glm::vec2) {
        if (!fragment.piece) return eng::Color(0, 0, 0, 0);
        // Ranges from 0.4 on surfaces facing away from the light to 1 on those facing it, so no
        // side turns black.
        const float lit = 0.7f + 0.3f * glm::dot(fragment.normal, light);
        // The fragment points into the job's own piece array, so comparing addresses tells whether
        // its piece comes before the bare ones. This holds as long as the raster works on this
        // very mesh and not on a copy.
        const bool painted = fragment.piece < job.mesh.pieces.data() + job.paintedPieces;
        if (painted && job.image.empty()) return PaletteColor(fragment).scaled(lit).withAlpha(1);
        const vec3 color = lit * (painted ? image.At(fragment.uv, job.colors) : kSkin);
        return eng::Color(color.r, color.g, color.b, 1);
    };
    return Raster(job.mesh, view, kSide * kSamples, kSide * kSamples).Resolve(kSamples, shade);
}

// Takes the first mesh by value and appends the other's pieces, so the first one's pieces keep
// their places at the front.
MeshFile Joined(MeshFile mesh, const MeshFile& other) {
    mesh.pieces.insert(mesh.pieces.end(), other.pieces.begin(), other.pieces.end());
    return mesh;
}

/// By token: the colours in which the official cards wear a part.
std::map<std::string, Colors> OfficialColors() {
    std::map<std::string, Colors> known;
    const auto add = [&](std::string_view part) {
        // {'token',type,order,count,r,g,b,r,g,b,r,g,b}
        const std::vector<std::string> values = eng::splitAny(part, "{},'", true);
        // Four leading values and nine colour channels make 13. Anything else, such as an empty
        // part, is skipped.
        if (values.size() != 13) return;
        // Value 4 + i is channel i % 3 of colour i / 3, so i = 5 is the blue of the second colour.
        // Unreadable numbers count as 128, about half. A token that occurs again overwrites the
        // earlier colours.
        for (int i = 0; i < 9; ++i)
            known[values[0]][i / 3][i % 3] = eng::parseFloat(values[4 + i]).value_or(128) / 255;
    };
    for (const lumivex::OfficialAppearance& appearance : lumivex::kOfficialAppearances) {
        for (const std::string_view part :
             {appearance.outerwear, appearance.trousers, appearance.glove, appearance.shoes})
            add(part);
        for (const lumivex::OfficialForm& form : appearance.forms) add(form.hair);
    }
    return known;
}

/// Empty unless the path is that of a tinted image with this prefix below the avatar folder.
std::string TokenOf(const std::string& path, std::string_view kindPrefix) {
    constexpr std::string_view kSuffix = "_c.dds";
    const std::string prefix = kFolder + std::string(kindPrefix);
    if (!path.starts_with(prefix) || !path.ends_with(kSuffix)) return {};
    // What is left between prefix and suffix: for the prefix head/eye/tex_, a file named
    // tex_01_c.dds gives 01.
    return path.substr(prefix.size(), path.size() - prefix.size() - kSuffix.size());
}

// Hair, beards, helmets and other things worn on the head are shown on the bare base head, which
// must be in the package by now. The rest are shown alone.
void ListMeshParts(const Package& package, std::vector<Job>& jobs) {
    constexpr struct {
        std::string_view folder;
        bool onHead;
        Colors colors;
    } kKinds[] = {{"head/hair/", true, kHairColors},          {"head/beard/", true, kHairColors},
                  {"head/helmet/", true, kGearColors},        {"trinket/aboveneck/", true, kGearColors},
                  {"trinket/movable/", false, kGearColors},   {"trinket/upperbody/", false, kGearColors},
                  {"trinket/lowerbody/", false, kGearColors}, {"indie/pet/", false, kGearColors}};
    constexpr std::string_view kPrefix = "/mesh_";
    const MeshFile& head = package.Meshes().at(kFolder + "basemodel/head01");
    for (const auto& [id, mesh] : package.Meshes()) {
        for (const auto& kind : kKinds) {
            if (!id.starts_with(kFolder + std::string(kind.folder))) continue;
            const std::string& texture = mesh.pieces.front().texture;
            // The token follows the last /mesh_ of the id, so pet/bird/mesh_bird gives bird.
            jobs.push_back({.token = id.substr(id.rfind(kPrefix) + kPrefix.size()),
                            .mesh = kind.onHead ? Joined(mesh, head) : mesh,
                            .image = texture.ends_with("_c.dds") ? texture : "",
                            .colors = kind.colors,
                            .paintedPieces = mesh.pieces.size()});
        }
    }
}

// Wings are seen from higher up than other parts and go to a folder of their own. A texture
// outside the avatar folder is taken for the palette.
void ListWings(const Package& package, std::vector<Job>& jobs) {
    const std::string prefix = kFolder + "indie/wing/mesh_";
    for (const auto& [id, mesh] : package.Meshes()) {
        if (!id.starts_with(prefix)) continue;
        const std::string& texture = mesh.pieces.front().texture;
        jobs.push_back({.token = eng::replaceAll(id.substr(prefix.size()), "_lod0", ""),
                        .mesh = mesh,
                        .image = texture.starts_with(kFolder) ? texture : "",
                        .colors = kGearColors,
                        .paintedPieces = mesh.pieces.size(),
                        .eye = {0.9f, 1.7f, 3},
                        .folder = "ui/skinf/lobby/"});
    }
}

// These parts are textures without a mesh, so they are shown on the base body and head.
// Transparent texels let the skin show through.
void ListPaintedParts(const Package& package, std::vector<Job>& jobs) {
    const struct {
        std::string_view prefix;
        Framing framing;
        Colors colors;
    } kinds[] = {{"skin/tex_", {{0, 0.86f, 0}, 0.44f}, kSkinColors},
                 {"dress/outerwear/tex_", {{0, 0.58f, 0}, 0.27f}, kGearColors},
                 {"dress/trousers/tex_", {{0, 0.3f, 0}, 0.24f}, kGearColors},
                 {"dress/glove/tex_", {HeroBonePosition("hand_r"), 0.12f}, kGearColors},
                 {"dress/shoes/tex_", {{0, 0.12f, 0}, 0.17f}, kGearColors}};
    const MeshFile figure = Joined(package.Meshes().at(kFolder + "basemodel/body01"),
                                   package.Meshes().at(kFolder + "basemodel/head01"));
    for (const auto& [path, bytes] : package.Archive().Entries()) {
        for (const auto& kind : kinds) {
            const std::string token = TokenOf(path, kind.prefix);
            if (token.empty()) continue;
            jobs.push_back({.token = token,
                            .mesh = figure,
                            .image = path,
                            .colors = kind.colors,
                            .paintedPieces = figure.pieces.size(),
                            .framing = kind.framing});
        }
    }
}

/// The first frame of each eye, mouth and nose, tinted, on a disc of skin. As stored they are grey, and
/// hardly visible on a dark tile.
void WriteFaceIcons(Package& package) {
    constexpr vec3 kLash{0.16f, 0.12f, 0.14f}, kLip{0.5f, 0.18f, 0.18f};
    constexpr struct {
        std::string_view prefix;
        glm::vec2 frame; ///< its size in texture coordinates
        // Scales the frame against the icon: at 0.85 it covers 96 * 0.85 = 81.6 pixels, at 1.3 it
        // would cover 124.8, so its margins are cut off.
        float zoom;
        Colors colors;
    } kKinds[] = {{"head/eye/tex_", {0.25f, 0.25f}, 0.85f, {{kLash, kLash, {0.14f, 0.58f, 0.88f}}}},
                  {"head/mouth/tex_", {0.5f, 0.25f}, 1.3f, {{kLip, {0.9f, 0.36f, 0.4f}, kLip}}},
                  {"head/nose/tex_", {1, 1}, 0.8f, {{kLip, kLip, kLip}}}};
    constexpr float kRadius = kSide / 2.0f;
    // Collected first and stored after the loop, so that the package isn't written to while its
    // entries are being walked.
    std::map<std::string, eng::Bitmap> icons;
    for (const auto& [path, bytes] : package.Archive().Entries()) {
        for (const auto& kind : kKinds) {
            const std::string token = TokenOf(path, kind.prefix);
            if (token.empty()) continue;
            const TintedImage art(package, path);
            eng::Bitmap icon(kSide, kSide);
            for (int y = 0; y < kSide; ++y) {
                for (int x = 0; x < kSide; ++x) {
                    // The pixel's centre relative to the middle of the disc, with y pointing up:
                    // both coordinates run from -47.5 to 47.5.
                    const glm::vec2 offset = glm::vec2(x, kSide - 1 - y) + 0.5f - kRadius;
                    // Outside the frame the border texels repeat. The limit of 0.99 keeps the
                    // lookup from reaching the neighbouring frame.
                    const glm::vec2 inFrame = glm::clamp(offset / (kSide * kind.zoom) + 0.5f, 0.0f, 0.99f);
                    const glm::vec4 color(art.At(inFrame * kind.frame, kind.colors),
                                          eng::clamp01(kRadius - glm::length(offset)));
                    const glm::u8vec4 channels(color * 255.0f);
                    icon.at(x, y) = {channels.r, channels.g, channels.b, channels.a};
                }
            }
            icons[token] = icon;
        }
    }
    for (const auto& [token, icon] : icons)
        package.Image(std::string(kPartIconFolder) + token + ".tga", icon);
}

} // namespace

void MakePartIcons(Package& package) {
    WriteFaceIcons(package);
    std::vector<Job> jobs;
    ListMeshParts(package, jobs);
    ListPaintedParts(package, jobs);
    ListWings(package, jobs);
    const std::map<std::string, Colors> official = OfficialColors();
    // Parts that no official card wears keep the default colours of their kind.
    for (Job& job : jobs) {
        if (const auto found = official.find(job.token); found != official.end()) job.colors = found->second;
    }
    const auto icons = InParallel(jobs.size(), [&](std::size_t i) { return Render(package, jobs[i]); });
    for (std::size_t i = 0; i < jobs.size(); ++i)
        package.Image(std::string(jobs[i].folder) + jobs[i].token + ".tga", *icons[i]);
}

} // namespace sample
