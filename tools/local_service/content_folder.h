#pragma once

#include "tools/local_service/transport.h"

#include <filesystem>
#include <map>
#include <string>

namespace local_service {

/// Serves base archives, patches, bundles, configurations and packs from a folder, as it is at each request.
class ContentFolder {
public:
    explicit ContentFolder(std::string root) : _root(std::move(root)) {}

    /// `origin` goes in front of the download paths.
    std::string Manifest(const std::string& origin);
    /// Throws a `Refusal` unless the name is in the folder's listing.
    Response Download(std::string_view folder, std::string_view name, const std::string& range) const;

private:
    struct Digest {
        std::filesystem::file_time_type written;
        std::int64_t size = -1;
        std::string sha256;
    };

    std::vector<std::string> FilesOf(std::string_view folder) const;
    const Digest& DigestOf(const std::string& file);

    std::string _root;
    std::map<std::string, Digest> _digests;
};

} // namespace local_service
