/*
 * Models beards, trinkets and decals and writes them below the avatar folder. WriteWornParts runs
 * each modelling function of kWornParts on a fresh SdfModel and turns the result into a mesh that
 * uses one of two shared images. WriteDecals paints flat figures on the skin board of a limb and
 * writes each as a tinted texture, together with an item icon that carries the same token.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/hero/skin_boards.h"
#include "tools/sample_content/hero/worn_mesh.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/figure.h"
#include "tools/sample_content/paint/tinted_art.h"

#include <array>
#include <cmath>
#include <fmt/format.h>
#include <string>

/// Parts that no official card wears and only the avatar workshop offers.
namespace sample {

namespace {

using glm::vec3;
using Colors = std::array<eng::Color, 3>;

const std::string kFolder = "mesh/character/thirdperson/avatar/";
// Has to stay below kFolder: objects in one source file are initialised in the order of their
// definitions.
const std::string kBeardImage = kFolder + "head/beard/tex_beard", kCharmImage = kFolder + "trinket/tex_charm";
constexpr Colors kCharmColors{{{0.94f, 0.3f, 0.42f}, {1, 0.82f, 0.3f}, {0.98f, 0.94f, 0.86f}}};
constexpr std::array kSides{-1.0f, 1.0f};

void Moustache(SdfModel& sdf) {
    for (const float side : kSides) {
        sdf.Strand({{side * 0.012f, 0.992f, 0.178f},
                    {side * 0.05f, 0.982f, 0.172f},
                    {side * 0.09f, 0.985f, 0.155f},
                    {side * 0.115f, 1.005f, 0.145f}},
                   {0.014f, 0.018f, 0.013f, 0.007f});
    }
}

void FullBeard(SdfModel& sdf) {
    // Replaces the 0.004 that WriteWornParts sets before the call, so that chin, tip and cheeks
    // flow into one another.
    sdf.Blend(0.025f).Ball({0, 0.878f, 0.125f}, {0.075f, 0.052f, 0.052f});
    sdf.Limb({0, 0.87f, 0.135f}, 0.04f, {0, 0.8f, 0.165f}, 0.012f);
    for (const float side : kSides)
        sdf.Strand(
            {{side * 0.05f, 0.89f, 0.115f}, {side * 0.125f, 0.915f, 0.085f}, {side * 0.175f, 0.975f, 0.055f}},
            {0.036f, 0.032f, 0.018f});
}

void Crown(SdfModel& sdf) {
    constexpr int kPoints = 6;
    sdf.Part(1).Ring({0, 1.29f, -0.01f}, 0.085f, 0.02f);
    for (int i = 0; i < kPoints; ++i) {
        const float angle = eng::kTwoPi * static_cast<float>(i) / kPoints;
        // Angle 0 points to +z, so the first point stands at the front and the others follow every
        // 60 degrees. The feet share the ring's radius of 0.085, and the tips lean out to 0.107.
        const vec3 out(std::sin(angle), 0, std::cos(angle)), foot = vec3(0, 1.3f, -0.01f) + out * 0.085f;
        const vec3 tip = foot + out * 0.022f + vec3(0, 0.075f, 0);
        sdf.Part(1).Limb(foot, 0.026f, tip, 0.009f);
        sdf.Part(0).Ball(tip, vec3(0.016f));
    }
}

void CatEars(SdfModel& sdf) {
    for (const float side : kSides) {
        sdf.Part(2).Limb({side * 0.125f, 1.235f, 0}, 0.06f, {side * 0.175f, 1.36f, 0}, 0.012f);
        sdf.Part(0).Limb({side * 0.132f, 1.262f, 0.028f}, 0.032f, {side * 0.168f, 1.34f, 0.009f}, 0.009f);
    }
}

// Movable trinkets are modelled round the origin; the game puts them on the chest or the forehead.

void Bow(SdfModel& sdf) {
    for (const float side : kSides) {
        sdf.Part(0).Ball({side * 0.045f, 0.004f, 0}, {0.042f, 0.03f, 0.016f}, {0, 0, side * 14});
        sdf.Limb({side * 0.008f, -0.008f, 0}, 0.011f, {side * 0.034f, -0.058f, 0}, 0.014f);
    }
    sdf.Part(1).Ball({0, 0, 0.008f}, vec3(0.018f));
}

void Blossom(SdfModel& sdf) {
    constexpr int kPetals = 5;
    for (int i = 0; i < kPetals; ++i) {
        const float angle = eng::kTwoPi * static_cast<float>(i) / kPetals;
        // The centres of neighbouring petals are 0.033 apart and the petals 0.02 in radius, so
        // they overlap into one flower.
        sdf.Part(0).Ball({0.028f * std::sin(angle), 0.028f * std::cos(angle), 0.035f},
                         {0.02f, 0.02f, 0.012f});
    }
    sdf.Part(1).Ball({0, 0, 0.044f}, vec3(0.015f));
}

struct WornPart {
    const char* path; ///< below the avatar folder
    void (*model)(SdfModel&);
    // Points at one of the two strings above; another image would also need its own WriteWornImage
    // call in WriteWornParts.
    const std::string* image;
    bool onHead;
};
const WornPart kWornParts[] = {
    {"head/beard/mesh_sample01_beard", Moustache, &kBeardImage, true},
    {"head/beard/mesh_sample02_beard", FullBeard, &kBeardImage, true},
    {"trinket/aboveneck/mesh_crown_trinket", Crown, &kCharmImage, true},
    {"trinket/aboveneck/mesh_catears_trinket", CatEars, &kCharmImage, true},
    {"trinket/movable/mesh_hudiejie01", Bow, &kCharmImage, false},
    {"trinket/movable/mesh_blossom01", Blossom, &kCharmImage, false},
};

void WriteWornParts(Package& package) {
    WriteWornImage(package, kBeardImage, Tint(1), Tint(2), Tint(3));
    WriteWornImage(package, kCharmImage, {1, kCharmColors[0]}, {2, kCharmColors[1]}, {3, kCharmColors[2]});
    for (const WornPart& part : kWornParts) {
        SdfModel sdf;
        sdf.Blend(0.004f);
        part.model(sdf);
        MeshFile mesh = WornMesh(sdf, 0.007f, *part.image, "head");
        // WornMesh is given the head for all parts, but a movable trinket must not stay bound to
        // it, since the game chooses its place.
        if (!part.onHead) mesh.bones.clear();
        package.Mesh(kFolder + part.path, mesh);
    }
}

void WriteDecals(Package& package) {
    using namespace figure;
    struct Decal {
        Figure shape; ///< within -1 to 1
        Limb limb;
        // The centre on the limb's board; size is what one unit of the shape measures there.
        glm::vec2 at;
        float size;
        bool mirrored;
    };
    const Figure whiskers = Line({{-0.9f, 0.35f}, {0.9f, 0.7f}}, 0.13f) |
                            Line({{-0.9f, 0}, {0.9f, 0}}, 0.13f) |
                            Line({{-0.9f, -0.35f}, {0.9f, -0.7f}}, 0.13f);
    const Decal decals[] = {
        {Star(0, 0, 0.95f, 0.42f), Limb::Head, {0.125f, 0.975f}, 0.03f, false},
        {Heart(0.85f), Limb::Head, {-0.125f, 0.975f}, 0.026f, false},
        {whiskers, Limb::Head, {0.135f, 0.98f}, 0.032f, true},
        {Drop(0.85f), Limb::Head, {0, 1.125f}, 0.024f, false},
        {Bolt(0.9f), Limb::Torso, {0, 0.66f}, 0.06f, false},
        {Skull(0.85f), Limb::Torso, {0, 0.5f}, 0.05f, false},
        {Plus(0, 0, 0.8f, 0.22f).Turned(45), Limb::Head, {0, 1.02f}, 0.02f, false},
    };
    int number = 0;
    for (const Decal& decal : decals) {
        // The numbers follow the table, sample01_decal to sample07_decal, so a new decal belongs
        // at the end if the existing tokens are to stay.
        const std::string token = fmt::format("sample{:02}_decal", ++number);
        TintedArt art(kSkinSide, kSkinSide);
        SkinBoard(art, decal.limb).Paint(Tint(1), [&](glm::vec2 p) {
            // Folds the negative half onto the positive one, so the whiskers at x = 0.135 appear
            // on both cheeks.
            if (decal.mirrored) p.x = std::fabs(p.x);
            // Converts the point to the units of the shape and the distance back to those of the
            // board. For the star, 0.015 beside its centre becomes 0.015 / 0.03 = 0.5, and a
            // distance of 0.2 there counts as 0.006 on the board.
            return decal.shape((p - decal.at) / decal.size) * decal.size;
        });
        art.Write(package, kFolder + "decal/tex_" + token);
        package.Image("ui/avatarui/itemicons/" + token + ".tga",
                      Drawing()
                          .Solid(ink::kSkin, Disc(0, 0, 0.88f))
                          .Flat(ink::kRed, decal.shape.Scaled(0.58f))
                          .Finish());
    }
}

} // namespace

void MakeWorkshopParts(Package& package) {
    WriteWornParts(package);
    WriteDecals(package);
}

} // namespace sample
