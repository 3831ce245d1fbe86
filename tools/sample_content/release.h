#pragma once

#include <string>

/// A sample content update, as folders that the local service offers with `--content`. Both functions throw
/// std::runtime_error when a file can't be read or written.
namespace sample {

/// The image that the patch replaces, and the one that the bundle adds.
inline constexpr const char* kPatchedImage = "ui/skinf/skin_common_jinbi.tga";
inline constexpr const char* kNewsImage = "ui/news/banner.tga";

/// "release.json", a patch, a bundle and hotfix rules.
void WriteReleasePatches(const std::string& folder);
/// The archive of a written package as streamed packs, with their manifest.
void WriteReleasePacks(const std::string& packageFolder, const std::string& folder);

} // namespace sample
