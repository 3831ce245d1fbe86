/*
 * Turns a JSON manifest into a list of files to fetch and works out whether this client is too old
 * for it. ManifestRequest gets the text from a local file or over HTTP behind one interface, and
 * its parsed result goes to ReadPatchManifest or FindUnmetClientRequirement, which work
 * independently. Unusable entries are skipped one by one, whereas a runtime error while reading
 * discards the whole manifest.
 */
#include "updates/patches/patch_manifest.h"

#include "content/archive_store.h"
#include "engine/log.h"
#include "engine/text.h"
#include "net/net_settings.h"
#include "updates/json_fields.h"
#include "updates/transfer.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

namespace lumivex {
namespace {

// 16 MiB, applied to network requests; a local manifest is read whole.
constexpr std::int64_t kMaxManifestBytes = std::int64_t{16} << 20;

struct FileList {
    std::string_view Key;
    OtaFileKind Kind;
    std::string (*Folder)();
    std::string_view LabelPrefix;
};
// The order of this table is the order of PatchManifest::Files, whatever order the keys have in
// the JSON. Folder is a function, so the path is worked out when an entry is read.
constexpr std::array<FileList, 4> kFileLists{{
    {"basePdes", OtaFileKind::Base, PersistentPdeDir, "Gói dữ liệu gốc "},
    {"patches", OtaFileKind::Patch, PersistentPdeDir, "Bản vá nội dung "},
    {"hotBundles", OtaFileKind::HotBundle, HotBundleDir, "Gói vá lỗi trực tuyến "},
    {"hotConfigs", OtaFileKind::HotConfig, HotConfigDir, "Cấu hình vá lỗi "},
}};

bool IsPlainFileName(std::string_view name) {
    // The cast matters where char is signed: a UTF-8 byte such as 0xC4 would be -60 and pass for a
    // control character, so accented names would be refused.
    const auto isControl = [](char byte) { return static_cast<unsigned char>(byte) < ' '; };
    return !eng::blank(name) && name != "." && name != ".." &&
           std::none_of(name.begin(), name.end(), isControl);
}

bool IsAllowedUrl(std::string_view url, bool allowLocalFiles) {
    // Local addresses are accepted only from a manifest that is itself local.
    if (IsLocalFileUrl(url)) return allowLocalFiles;
    const std::optional<eng::Url> parsed = eng::parseUrl(url);
    return parsed && (parsed->scheme == "http" || parsed->scheme == "https");
}

std::optional<PendingOtaFile> ReadFile(const JsonValue& entry, const FileList& list, bool allowLocalFiles) {
    const std::string path = entry["name"].TextForm().value_or("");
    const std::string url = entry["url"].TextForm().value_or("");
    if (path.empty() || url.empty()) return std::nullopt;
    // Keeps what follows the last slash or backslash, so the destination stays in the list's
    // folder: "packs/a.pde" becomes "a.pde", and "packs/" becomes empty and is refused below.
    // Without a separator, npos + 1 wraps to 0 and the whole name stays.
    const std::string name = path.substr(path.find_last_of("/\\") + 1);
    if (!IsPlainFileName(name) || !IsAllowedUrl(url, allowLocalFiles)) {
        eng::logWarning("[Patch] Skipped an entry of {}: its name or address is not allowed", list.Key);
        return std::nullopt;
    }
    return PendingOtaFile{.Kind = list.Kind,
                          .FileName = name,
                          .Url = url,
                          .DestPath = eng::files::path(list.Folder(), name),
                          .ExpectedSize = ReadByteCount(entry["size"]).value_or(0),
                          .Sha256 = entry["sha256"].TextForm().value_or(""),
                          .Label = std::string(list.LabelPrefix) + name};
}

// "v1.4.0" becomes 1, 4, 0. A part that isn't a number counts as 0.
std::vector<int> VersionParts(std::string_view version) {
    std::string text = eng::trim(version);
    text.erase(0, text.find_first_not_of("vV"));
    std::vector<int> parts;
    for (const std::string& part : eng::split(text, '.')) parts.push_back(eng::parseInt(part).value_or(0));
    return parts;
}

} // namespace

std::string PatchManifest::TitleFor(int assetVersion) const {
    return PatchTitle.value_or(eng::format("Bản Vá Tự Cập Nhật Live #{0}", assetVersion));
}

std::optional<PatchManifest> ReadPatchManifest(const JsonValue& root, std::string_view manifestUrl) {
    if (!root.IsObject()) return std::nullopt;
    try {
        PatchManifest manifest{.AssetVersion = ReadInteger(root["assetVersion"]),
                               .PatchTitle = root["patchTitle"].TextForm(),
                               .PatchNotes = root["patchNotes"].TextForm().value_or("")};
        for (const FileList& list : kFileLists) {
            for (const JsonValue& entry : root[list.Key].Items()) {
                if (auto file = ReadFile(entry, list, IsLocalFileUrl(manifestUrl)))
                    manifest.Files.push_back(std::move(*file));
            }
        }
        return manifest;
    } catch (const std::runtime_error& error) {
        eng::logWarning("[Patch] The manifest is malformed: {}", error.what());
        return std::nullopt;
    }
}

// A blank version ranks below any other, and two blank ones are equal. Parts compare as numbers,
// so 1.10 is above 1.9. Padding with zeros makes 1.2 equal to 1.2.0, where a plain vector
// comparison would put the shorter one first.
int CompareSemVer(std::string_view vA, std::string_view vB) {
    if (eng::blank(vA) || eng::blank(vB))
        return static_cast<int>(eng::blank(vB)) - static_cast<int>(eng::blank(vA));
    std::vector<int> first = VersionParts(vA), second = VersionParts(vB);
    const std::size_t length = std::max(first.size(), second.size());
    first.resize(length);
    second.resize(length);
    if (first == second) return 0;
    return first < second ? -1 : 1;
}

std::optional<ClientRequirement> FindUnmetClientRequirement(const JsonValue& root) {
    // A manifest without this flag counts as enforcing its minimums.
    if (!root["forceClientUpdate"].Flag().value_or(true)) return std::nullopt;
    // Missing minimums default to the client's own version and build, so they can't trigger a
    // lock. Falling short of either one is enough.
    ClientRequirement required{.Version = ReadTrimmedText(root["minSupportedClientVersion"]),
                               .Build = root["minBuildNumber"].Integer().value_or(kClientBuild)};
    if (required.Version.empty()) required.Version = kClientVersion;
    if (required.Build > kClientBuild || CompareSemVer(kClientVersion, required.Version) < 0) return required;
    return std::nullopt;
}

ManifestRequest::ManifestRequest(std::string url, float timeoutSeconds) {
    if (IsLocalFileUrl(url)) {
        // Local text is read here, during construction, so Finished has nothing to wait for.
        _localText = eng::files::readText(LocalPathOfUrl(url));
        return;
    }
    eng::HttpOptions options(std::move(url));
    options.timeoutSeconds = timeoutSeconds;
    options.maxBodyBytes = kMaxManifestBytes;
    _request.emplace(std::move(options));
}

eng::Task<> ManifestRequest::Finished() const {
    if (_request) return _request->finished();
    // An already complete coroutine. The lambda captures nothing, so it may vanish before the task
    // is awaited.
    return []() -> eng::Task<> { co_return; }();
}

bool ManifestRequest::Succeeded() const { return _request ? _request->succeeded() : _localText.has_value(); }

std::string ManifestRequest::Error() const {
    return _request ? FailureText(*_request) : "The file cannot be read";
}

JsonValue ManifestRequest::Parse() const {
    // Needed before the dereference below, as _localText is empty when the file couldn't be read.
    if (!Succeeded()) return {};
    return PdeMiniJson::Deserialize(_request ? _request->body() : *_localText);
}

} // namespace lumivex
