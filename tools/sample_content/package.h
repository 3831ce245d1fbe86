#pragma once

#include "engine/store.h"
#include "engine/texture.h"
#include "tools/sample_content/formats/archive_writer.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <map>
#include <string>
#include <string_view>

namespace sample {

/// What the generators fill: the base archive and the built-in resources. Everything is named as the game
/// asks for it, in lower case.
class Package {
public:
    // The archive holds what lies below mesh/ skeleton/ animation/ vfx/ decal/ ui/.

    /// Without ".mesh.cache", ".skel.cache", ".anim.cache", ".vfx.cache".
    void Mesh(std::string_view id, const MeshFile& mesh);
    void Skeleton(std::string_view id, eng::ByteView file);
    void Clip(std::string_view id, eng::ByteView file);
    void Effect(std::string_view id, eng::ByteView file);
    /// With its ending, ".tga" or ".dds": the bytes are the same.
    void Picture(std::string_view path, const eng::Picture& picture);
    /// An entry as it is.
    void Entry(std::string_view path, eng::Bytes bytes);
    const ArchiveWriter& Archive() const { return _archive; }
    /// Meshes as they were given, for generators that draw pictures of them.
    const std::map<std::string, MeshFile, std::less<>>& Meshes() const { return _meshes; }

    // Built-in resources are named with their ending.

    void Resource(std::string_view path, eng::Bytes bytes);
    void ResourceText(std::string_view path, std::string_view text);
    /// Adds ".png".
    void ResourcePicture(std::string_view path, const eng::Picture& picture);
    const std::map<std::string, eng::Bytes>& Resources() const { return _resources; }

    /// Takes in everything of another package.
    void Add(const Package& other);

    /// Writes both archives and all resources into a package folder, and removes what an earlier run wrote
    /// and this one doesn't. Throws std::runtime_error when a file can't be written.
    void Write(const std::string& folder) const;

private:
    void Cached(std::string_view path, eng::ByteView payload);
    ArchiveWriter _archive;
    std::map<std::string, MeshFile, std::less<>> _meshes;
    std::map<std::string, eng::Bytes> _resources;
};

/// Everything that the sample content consists of.
Package MakeSampleContent();

} // namespace sample
