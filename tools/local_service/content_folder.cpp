/*
 * Builds the JSON manifest of the downloadable files and answers downloads, whole or from an
 * offset, out of one root folder. Both go by a fresh listing of the fixed sections, so a request
 * can only reach a file that such a listing contains. Hashes are kept per path and computed again
 * when a file's write time or size changes, which makes the first manifest slow and later ones
 * cheap.
 */
#include "tools/local_service/content_folder.h"

#include "engine/store.h"
#include "engine/text.h"
#include "tools/local_service/messages.h"

#include <fmt/format.h>

#include <array>

namespace local_service {
namespace {

struct ManifestFile {
    std::string name, url;
    std::int64_t size = 0;
    std::string sha256;
};
ENG_RECORD(ManifestFile, name, url, size, sha256)

struct Section {
    std::string_view folder, manifestKey;
};
// The key names the manifest list that a section fills. The empty key keeps packs out of the
// manifest, though they can still be downloaded.
constexpr std::array<Section, 5> kSections{{{"base", "basePdes"},
                                            {"patches", "patches"},
                                            {"bundles", "hotBundles"},
                                            {"configs", "hotConfigs"},
                                            {"packs", ""}}};

std::string NameOf(const std::string& file) { return std::filesystem::path(file).filename(); }

std::string Sha256Of(const std::string& file) {
    eng::Sha256 digest;
    eng::Bytes chunk(64 << 10);
    const auto reader = eng::files::Reader::open(file);
    for (std::int64_t at = 0; reader && at < reader->length(); at += std::ssize(chunk)) {
        // The last piece shrinks to what is left: 150000 bytes are read as 65536, 65536 and 18928.
        chunk.resize(
            static_cast<std::size_t>(std::min<std::int64_t>(std::ssize(chunk), reader->length() - at)));
        if (!reader->read(at, chunk)) break;
        digest.add(chunk);
    }
    return eng::hex(digest.finish());
}

/// The N of "bytes=N-".
std::optional<std::int64_t> RangeStart(std::string_view range) {
    constexpr std::string_view kUnit = "bytes=";
    // "bytes=100-" gives 100, while "bytes=100-199" gives none. Passing both tests takes at least
    // seven characters, so the length computed below can't wrap around.
    if (!range.starts_with(kUnit) || !range.ends_with('-')) return std::nullopt;
    const auto start = eng::parseInt64(range.substr(kUnit.size(), range.size() - kUnit.size() - 1));
    // An empty optional compares less than 0, so a failed parse gives none as well.
    return start >= 0 ? start : std::nullopt;
}

} // namespace

std::string ContentFolder::Manifest(const std::string& origin) {
    Outgoing lists;
    for (const Section& section : kSections) {
        if (section.manifestKey.empty()) continue;
        std::vector<ManifestFile> files;
        for (const std::string& file : FilesOf(section.folder)) {
            const Digest& digest = DigestOf(file);
            const std::string name = NameOf(file);
            files.push_back({name,
                             fmt::format("{}/dl/{}/{}", origin, section.folder, eng::percentEncoded(name)),
                             digest.size, digest.sha256});
        }
        lists.Add(section.manifestKey, files);
    }

    // The release's keys are passed on as they are written, whichever they are.
    std::string release =
        _root.empty() ? "" : eng::files::readText(eng::files::path(_root, "release.json")).value_or("");
    // Without a colon there is no key to keep, and the comma added below needs one before it.
    if (release.find(':') == std::string::npos) release = R"({"assetVersion":0})";
    // Joins two objects by dropping the last brace of one and the first of the other: {"a":1} and
    // {"b":[]} become {"a":1,"b":[]}.
    return release.substr(0, release.rfind('}')) + ',' + lists.Text().substr(1);
}

Response ContentFolder::Download(std::string_view folder, std::string_view name,
                                 const std::string& range) const {
    const std::vector<std::string> files = FilesOf(folder);
    const auto file = std::ranges::find(files, name, NameOf);
    if (file == files.end()) throw Refusal("Không tìm thấy tệp.", kNotFound);

    const std::int64_t size = eng::files::length(*file);
    const std::optional<std::int64_t> start = RangeStart(range);
    if (!start) return {.file = *file, .fileBytes = size};
    // Of 100 bytes, start 99 still yields one, while 100 has nothing to send.
    if (*start >= size)
        return {.status = 416, .headers = {{"Content-Range", fmt::format("bytes */{}", size)}}};
    // The last position is inclusive: start 40 of 100 gives "bytes 40-99/100" and 60 bytes.
    return {.status = 206,
            .headers = {{"Content-Range", fmt::format("bytes {}-{}/{}", *start, size - 1, size)}},
            .file = *file,
            .fileOffset = *start,
            .fileBytes = size - *start};
}

std::vector<std::string> ContentFolder::FilesOf(std::string_view folder) const {
    if (_root.empty() || std::ranges::find(kSections, folder, &Section::folder) == kSections.end()) return {};
    return eng::files::list(eng::files::path(_root, folder), "*");
}

const ContentFolder::Digest& ContentFolder::DigestOf(const std::string& file) {
    const auto written = std::filesystem::last_write_time(file);
    const std::int64_t size = eng::files::length(file);
    // A new entry has size -1, which no real length equals, so the first look computes the hash.
    Digest& digest = _digests[file];
    if (digest.written != written || digest.size != size) digest = {written, size, Sha256Of(file)};
    return digest;
}

} // namespace local_service
