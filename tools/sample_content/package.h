#pragma once

#include "engine/store.h"
#include "engine/texture.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/effect_file.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace sample {

/// The generators' output: the base archive and the built-in resources. Everything is named as the game
/// requests it, in lower case.
class Package {
public:
    // The archive holds everything under mesh/ skeleton/ animation/ vfx/ decal/ ui/.

    /// Without ".mesh.cache", ".skel.cache", ".anim.cache".
    void Mesh(std::string_view id, const MeshFile& mesh);
    void Skeleton(std::string_view id, eng::ByteView file);
    void Clip(std::string_view id, eng::ByteView file);
    /// Without "vfx/vfx_" and ".vfx.cache".
    void Effect(std::string_view name, const std::vector<Emitter>& emitters);
    /// The path includes the extension, ".tga" or ".dds": the bytes are the same.
    void Image(std::string_view path, const eng::Bitmap& image);
    /// Adds an entry unchanged.
    void Entry(std::string_view path, eng::Bytes bytes);
    const ArchiveWriter& Archive() const { return _archive; }
    /// Meshes as they were given, for generators that render them.
    const std::map<std::string, MeshFile, std::less<>>& Meshes() const { return _meshes; }

    // Built-in resources are named with their extension.

    void Resource(std::string_view path, eng::Bytes bytes);
    void ResourceText(std::string_view path, std::string_view text);
    /// Adds ".png".
    void ResourceImage(std::string_view path, const eng::Bitmap& image);
    const std::map<std::string, eng::Bytes>& Resources() const { return _resources; }

    /// Merges another package into this one.
    void Add(const Package& other);

    /// Writes both archives and all resources into a package folder, and removes stale files from earlier
    /// runs. Throws std::runtime_error when a file can't be written.
    void Write(const std::string& folder) const;

private:
    void Cached(std::string_view path, eng::ByteView payload);
    ArchiveWriter _archive;
    std::map<std::string, MeshFile, std::less<>> _meshes;
    std::map<std::string, eng::Bytes> _resources;
};

/// Everything that the sample content consists of.
Package MakeSampleContent();

/// Makes the folders on its way too. Throws std::runtime_error when it can't be written.
void WriteFile(const std::string& folder, std::string_view name, eng::ByteView bytes);

} // namespace sample
