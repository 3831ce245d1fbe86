/*
 * Derives the list of avatar parts from the file names in the package instead of keeping it by
 * hand. Each archive path under the avatar folder is compared with a table of prefixes and
 * suffixes, and what remains between them is the part's token. Tokens are collected by type and
 * then written as JSON objects with numbered keys.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <fmt/format.h>

#include <map>
#include <string>
#include <vector>

namespace sample {

namespace {

/// The path prefix and suffix around each part type's token, relative to the avatar folder.
constexpr struct {
    // Types must match those in the part templates. Ears are recognised by their left mesh alone,
    // so a pair is listed once.
    int type;
    std::string_view before, after;
} kLocations[] = {
    {1, "skin/tex_", "_c.dds"},
    {2, "head/eye/tex_", "_c.dds"},
    {3, "head/mouth/tex_", "_c.dds"},
    {4, "head/nose/tex_", "_c.dds"},
    {5, "head/ear/mesh_", "_left.mesh.cache"},
    {6, "head/beard/mesh_", ".mesh.cache"},
    {7, "head/hair/mesh_", ".mesh.cache"},
    {8, "head/helmet/mesh_", ".mesh.cache"},
    {10, "dress/outerwear/tex_", "_c.dds"},
    {11, "dress/trousers/tex_", "_c.dds"},
    {12, "dress/glove/tex_", "_c.dds"},
    {13, "dress/shoes/tex_", "_c.dds"},
    {14, "decal/tex_", "_c.dds"},
    {15, "trinket/movable/mesh_", ".mesh.cache"},
    {16, "trinket/aboveneck/mesh_", ".mesh.cache"},
    {17, "trinket/upperbody/mesh_", ".mesh.cache"},
    {18, "trinket/lowerbody/mesh_", ".mesh.cache"},
};
constexpr std::string_view kAvatarFolder = "mesh/character/thirdperson/avatar/";

} // namespace

/// The list of parts that players may choose from: every part that has art here.
void MakeAvatarPartList(Package& package) {
    std::map<int, std::vector<std::string>> tokens;
    for (const auto& [path, bytes] : package.Archive().Entries()) {
        std::string_view rest = path;
        if (!rest.starts_with(kAvatarFolder)) continue;
        rest.remove_prefix(kAvatarFolder.size());
        for (const auto& location : kLocations) {
            if (rest.starts_with(location.before) && rest.ends_with(location.after)) {
                // What is left is the token: "head/hair/mesh_a_lod0.mesh.cache" gives "a_lod0"
                // under type 7.
                rest.remove_prefix(location.before.size());
                rest.remove_suffix(location.after.size());
                tokens[location.type].emplace_back(rest);
                break;
            }
        }
    }
    std::string json = "{";
    for (const auto& [type, names] : tokens) {
        // A length of 1 means that only the opening brace is there, so no comma is due. Types
        // without art do not appear at all.
        json += fmt::format("{}\n  \"{}\": {{", json.size() > 1 ? "," : "", type);
        for (std::size_t i = 0; i < names.size(); ++i) {
            // Numbers start at 1 and follow the order of the archive's entries, so a new file can
            // shift the numbers after it.
            json += fmt::format("{}\"{}\": \"{}\"", i ? ", " : "", i + 1, names[i]);
        }
        json += "}";
    }
    package.ResourceText("ServerConfig/avatar_parts.json", json + "\n}\n");
}

} // namespace sample
