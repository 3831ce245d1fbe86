#pragma once

#include "content/pde_mini_json.h"
#include "engine/network.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The manifest that lists the files of the current content version. Nothing in it is trusted.
namespace lumivex {

enum class OtaFileKind { Base, Patch, HotBundle, HotConfig };

/// One file of the manifest.
struct PendingOtaFile {
    OtaFileKind Kind = OtaFileKind::Patch;
    std::string FileName; ///< never names a folder
    std::string Url;
    std::string DestPath;          ///< in the kind's folder of the player's data
    std::int64_t ExpectedSize = 0; ///< 0 when unknown
    std::string Sha256;            ///< empty when unknown
    std::string Label;             ///< for messages
};

struct PatchManifest {
    std::optional<int> AssetVersion;
    std::optional<std::string> PatchTitle;
    std::string PatchNotes;
    /// Base archives, patches, bundles and configurations, each in the manifest's order.
    std::vector<PendingOtaFile> Files;

    /// Its own title, else one made from the version.
    std::string TitleFor(int assetVersion) const;
};

/// None for anything but an object, and when a version or size is no number. Entries without a usable name or
/// address are left out. Only a manifest that is itself a local file may name local files.
std::optional<PatchManifest> ReadPatchManifest(const JsonValue& root, std::string_view manifestUrl);

struct ClientRequirement {
    std::string Version;
    int Build = 0;
};
/// What the manifest demands, when this client is too old for it.
std::optional<ClientRequirement> FindUnmetClientRequirement(const JsonValue& root);
/// -1, 0 or 1. A missing or unreadable part counts as 0.
int CompareSemVer(std::string_view vA, std::string_view vB);

/// Fetches the manifest from the network or from a "file://" address. Destroying it cancels the request.
class ManifestRequest {
public:
    ManifestRequest(std::string url, float timeoutSeconds);

    eng::Task<> Finished() const;
    // Once it has finished:
    bool Succeeded() const;
    std::string Error() const;
    /// The absent value after a failure.
    JsonValue Parse() const;

private:
    std::optional<eng::HttpRequest> _request;
    std::optional<std::string> _localText;
};

} // namespace lumivex
