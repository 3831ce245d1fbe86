/*
 * Builds a sample content update in two independent forms. One is a small set of loose files: a
 * release description, a patch archive that replaces one image, a bundle that adds another, and
 * hotfix rules. The other takes the archive of a package that is already on disk, sorts its
 * entries into groups and writes each group as a pack, followed by a manifest that lists the
 * packs. That archive must therefore exist before the packs are written.
 */
#include "tools/sample_content/release.h"

#include "content/pde_archive_reader.h"
#include "engine/text.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/bundle_file.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/image_file.h"
#include "tools/sample_content/package.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace sample {
namespace {

constexpr std::string_view kRelease = R"({"assetVersion":3,"patchTitle":"Bản Thử"})";
constexpr std::string_view kHotfixRules = R"({
  "version": 3,
  "patch_title": "Bản Thử",
  "weapon_overrides": {"smg_01": {"price": 500}},
  "chest_catalog": [
    {"code": "jin", "chestGoldPrice": 0},
    {"code": "ruong_thu", "name": "Rương Thử", "iconStyle": "yin"}
  ]
}
)";

/// A coin with a bright rim, in a colour that is easy to tell from the base archive's gold.
eng::Bitmap RoseCoin() {
    constexpr int kSize = 48;
    constexpr float kRadius = kSize / 2.0f, kRimWidth = 5;
    eng::Bitmap coin(kSize, kSize);
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < kSize; ++x) {
            // Distance inside the circle, measured from the pixel's centre. Pixel (0, 24) is
            // 23.505 from the middle, so its depth is 0.495 and its alpha 126, which smooths the
            // outline. Outside the circle the depth is negative and clamps to transparent.
            const float depth = kRadius - glm::length(glm::vec2(x, y) + 0.5f - kRadius);
            const auto alpha = static_cast<std::uint8_t>(std::clamp(depth, 0.0f, 1.0f) * 255);
            coin.at(x, y) =
                depth < kRimWidth ? eng::Pixel{255, 214, 190, alpha} : eng::Pixel{236, 120, 140, alpha};
        }
    }
    return coin;
}

// Scene meshes get a pack for each folder below the prefix: "mesh/scene/a/b" goes to "map_a".
std::string GroupOf(std::string_view path) {
    constexpr std::string_view kScenes = "mesh/scene/";
    if (path.starts_with(kScenes)) return "map_" + eng::split(path.substr(kScenes.size()), '/').front();
    return path.starts_with("vfx/") || path.starts_with("decal/") ? "02_combat_core" : "01_boot_lobby";
}

} // namespace

void WriteReleasePatches(const std::string& folder) {
    ArchiveWriter patch;
    patch.Add(kPatchedImage, TgaFile(RoseCoin()));
    WriteFile(folder, "release.json", eng::bytesOf(kRelease));
    WriteFile(folder, "patches/patch_001.pde", patch.Build());
    WriteFile(folder, "bundles/news.bundle",
              PlainBundle({{kNewsImage, TgaFile(eng::Bitmap(64, 16, {40, 90, 170, 255}))}}));
    WriteFile(folder, "configs/hotfix_rules.json", eng::bytesOf(kHotfixRules));
}

void WriteReleasePacks(const std::string& packageFolder, const std::string& folder) {
    const lumivex::PdeArchiveReader archive(eng::files::path(packageFolder, "data/Lumivex.pde"));
    std::vector<std::pair<std::string, std::uint32_t>> catalog;
    std::map<std::string, NamedBytes> groups;
    for (const lumivex::PdeEntry& entry : archive.Entries()) {
        eng::Bytes bytes = archive.ReadEntryUnpacked(&entry, false).value();
        catalog.emplace_back(entry.Path, entry.Size);
        // Cache entries are stored in another form, while the catalog above keeps the size that
        // the archive states.
        groups[GroupOf(entry.Path)].emplace_back(
            entry.Path, entry.Path.ends_with(".cache") ? StoredCache(bytes) : std::move(bytes));
    }

    std::vector<std::string> shards;
    // Writes a pack and notes its manifest entry together, so "bytes" is the size of the file as
    // written, after any compression.
    const auto writePack = [&](const std::string& group, eng::ByteView pack) {
        WriteFile(folder, fmt::format("packs/{}.lxpk", group), pack);
        shards.push_back(
            fmt::format(R"(  {{"group":"{0}","file":"{0}.lxpk","part":1,"totalParts":1,"bytes":{1}}})", group,
                        pack.size()));
    };
    // The catalog covers the entries of all groups, so this pack can only be built after the loop.
    // It is the only one compressed as a whole here.
    writePack("00_index_configs", eng::gzip(ContainerBundle({}, {}, catalog)));
    for (const auto& [group, entries] : groups) writePack(group, ContainerBundle({}, entries));
    WriteFile(folder, "packs/pack_manifest.json",
              eng::bytesOf("{\"shards\":[\n" + eng::join(shards, ",\n") + "\n]}\n"));
}

} // namespace sample
