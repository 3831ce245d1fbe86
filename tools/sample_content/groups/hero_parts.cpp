/*
 * Gathers the names of avatar parts from the official appearances and the class part tables, makes
 * a texture or mesh for each name and stores it in the package under a path built from that name.
 * Faces collect their tokens into sets before painting, while ears and trinkets follow the
 * appearances directly. The larger batches are computed by index through InParallel and written
 * afterwards in a plain loop, so the parallel work does not touch the package.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/face_art.h"
#include "tools/sample_content/hero/hair.h"
#include "tools/sample_content/hero/outfits.h"
#include "tools/sample_content/hero/worn_mesh.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"

#include "avatar/cards/part_pool_table.h"
#include "content/catalogs/avatar_card_builder.h"
#include "content/catalogs/official_cards_table.h"
#include "engine/text.h"

#include <fmt/format.h>

namespace sample {

namespace {

const std::string kFolder = "mesh/character/thirdperson/avatar/";

/// The token of a part as cards write it: {'guardman_eye',2,…}.
std::string_view TokenOf(std::string_view spec) {
    // Takes what lies between the first two quotes, so {'guardman_eye',2} yields guardman_eye.
    // Without a quote the whole text is the token. With an opening quote only, the count runs past
    // the end and substr clips it. The result is a view into spec and must not outlive it.
    const std::size_t from = spec.find('\'');
    return from == std::string_view::npos ? spec
                                          : spec.substr(from + 1, spec.find('\'', from + 1) - from - 1);
}

// Collects tokens in a set, because several appearances and class tables may name the same part,
// which needs painting once. Add takes a single token as well as a list separated by spaces.
class Tokens {
public:
    void Add(std::string_view tokens) {
        for (const std::string& token : eng::split(tokens, ' ', true)) _all.add(token);
    }
    std::vector<std::string> All() const { return _all.values(); }

private:
    eng::OrderedSet _all;
};

void WriteFaces(Package& package) {
    Tokens eyes, mouths, noses;
    for (const auto& appearance : lumivex::kOfficialAppearances) {
        noses.Add(TokenOf(appearance.nose));
        for (const auto& form : appearance.forms) {
            eyes.Add(TokenOf(form.eye));
            mouths.Add(TokenOf(form.mouth));
        }
    }
    for (const auto& genders : lumivex::kClassParts) {
        for (const auto& parts : genders) {
            eyes.Add(parts.eyes);
            mouths.Add(parts.mouths);
        }
    }
    noses.Add(lumivex::kNoses);
    const auto write = [&](const Tokens& tokens, const char* folder, TintedArt (*paint)(std::string_view)) {
        // One fixed vector serves both loops, so painted[i] belongs to all[i]. The token
        // guardman_eye ends up as head/eye/tex_guardman_eye below the avatar folder.
        const std::vector<std::string> all = tokens.All();
        const auto painted = InParallel(all.size(), [&](std::size_t i) { return paint(all[i]); });
        for (std::size_t i = 0; i < all.size(); ++i)
            painted[i]->Write(package, fmt::format("{}head/{}/tex_{}", kFolder, folder, all[i]));
    };
    write(eyes, "eye", EyeArt);
    write(mouths, "mouth", MouthArt);
    write(noses, "nose", NoseArt);
}

eng::Bitmap EarIcon(EarStyle style) {
    using namespace figure;
    const Figure lobe = Disc(-0.14f, -0.46f, 0.3f);
    // These two figures are the plain ear, and the other styles scale or replace them. LongLobe
    // leaves out the separate lobe, because its tapered stroke already forms one.
    Figure outline = Oval(0, 0.16f, 0.5f, 0.62f) | lobe;
    Figure fold = Bow({0, 0.14f}, {0.26f, 0.38f}, -90, 170, 0.06f);
    switch (style) {
    case EarStyle::Plain:
        break;
    case EarStyle::Small:
        outline = outline.Scaled(0.68f);
        fold = fold.Scaled(0.68f);
        break;
    case EarStyle::LongLobe:
        outline = Oval(0, 0.36f, 0.42f, 0.48f) | Taper({-0.08f, 0}, {-0.1f, -0.56f}, 0.2f, 0.28f);
        fold = fold.Scaled(0.8f).Moved(0, 0.24f);
        break;
    case EarStyle::Pointed:
        outline = Taper({-0.16f, -0.14f}, {0.6f, 0.78f}, 0.44f, 0.04f) | lobe.Moved(-0.14f, -0.06f);
        fold = Taper({-0.14f, -0.14f}, {0.3f, 0.42f}, 0.17f, 0.03f);
        break;
    case EarStyle::Round:
        outline = Disc(0.04f, 0.14f, 0.7f) | lobe.Moved(-0.2f, -0.06f);
        fold = Bow({0.04f, 0.14f}, {0.42f, 0.42f}, -90, 170, 0.07f);
        break;
    }
    return Drawing().Solid(ink::kSkin, outline).Flat(ink::kWood.withAlpha(0.5f), fold).Finish();
}

void WriteEars(Package& package) {
    WriteEarImage(package);
    const auto write = [&](const std::string& token, const lumivex::AvatarEarSpec& ear) {
        const std::string path = kFolder + "head/ear/mesh_" + token;
        const EarStyle style = EarStyleOf(token);
        package.Mesh(path + "_left", EarMesh(style, -1, ear.LeftRot));
        package.Mesh(path + "_right", EarMesh(style, 1, ear.RightRot));
        package.Image("ui/avatarui/itemicons/" + token + ".tga", EarIcon(style));
    };
    // This ear is written with a default spec, independently of the appearances.
    write("avatar_ear", {});
    for (const auto& appearance : lumivex::kOfficialAppearances) {
        if (!appearance.ear.empty()) {
            // The table keeps the token and its numbers apart, so they are joined into the card
            // notation that the parser reads: token a with numbers 1,2 becomes {'a',1,2}.
            write(std::string(appearance.ear),
                  lumivex::ParseEarSpec(fmt::format("{{'{}',{}}}", appearance.ear, appearance.earNumbers)));
        }
    }
}

void WriteTrinkets(Package& package) {
    WriteTrinketImages(package);
    // Both lists grow by one entry per trinket, so that index i gives the mesh name and its folder
    // together.
    std::vector<std::string> tokens, folders;
    for (const auto& appearance : lumivex::kOfficialAppearances) {
        for (const auto& form : appearance.forms) {
            for (std::string token : eng::split(form.trinkets, ' ', true)) {
                // A short token is completed to the full mesh name, so bag becomes
                // bag_trinket_lod0. A token that already contains trinket stays as it is.
                if (token.find("trinket") == std::string::npos) token += "_trinket_lod0";
                tokens.push_back(std::move(token));
                folders.emplace_back(appearance.trinketsOnUpperBody ? "upperbody" : "lowerbody");
            }
        }
    }
    // The meshes are made in one call and matched by index, so the result must hold one mesh per
    // token in the same order.
    const std::vector<MeshFile> meshes = TrinketMeshes(tokens);
    for (std::size_t i = 0; i < tokens.size(); ++i)
        package.Mesh(fmt::format("{}trinket/{}/mesh_{}", kFolder, folders[i], tokens[i]), meshes[i]);
}

} // namespace

/// Everything that the official cards and the appearance editors name: skins, clothes, faces, hair and masks.
void MakeHeroParts(Package& package) {
    BareSkin(1).Write(package, kFolder + "skin/tex_onecolor_skin");
    BareSkin(2).Write(package, kFolder + "skin/tex_twocolor_skin");
    const auto& garments = Garments();
    const auto clothes = InParallel(garments.size(), [&](std::size_t i) {
        TintedArt art(1024, 1024);
        garments[i].paint(art);
        return art;
    });
    for (std::size_t i = 0; i < garments.size(); ++i)
        clothes[i]->Write(package, kFolder + "dress/" + std::string(garments[i].path));

    WriteFaces(package);
    WriteEars(package);
    WriteTrinkets(package);

    WriteHairImage(package);
    const auto styles = HairStyles();
    const auto hair = InParallel(styles.size(), [&](std::size_t i) { return HairMesh(styles[i]); });
    for (std::size_t i = 0; i < styles.size(); ++i)
        package.Mesh(kFolder + "head/hair/mesh_" + std::string(styles[i].token), *hair[i]);
    // Counts through the helmet list, so the position of a token selects its mask: the first gets
    // variant 0, the second variant 1. Reordering the list changes which helmet has which look.
    int mask = 0;
    for (const std::string& token : eng::split(lumivex::kChemistHelmets, ' ', true))
        package.Mesh(kFolder + "head/helmet/mesh_" + token, GasMaskMesh(mask++));
}

} // namespace sample
