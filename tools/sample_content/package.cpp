/*
 * Collects generated files in memory and writes them out as a package folder. The typed methods
 * build a name, encode their input and end in Entry for the archive or Resource for loose files. A
 * repeated resource or mesh id replaces the earlier one. Nothing reaches the disk until Write,
 * which pads a copy of the archive and so can run on a const package.
 */
#include "tools/sample_content/package.h"

#include "engine/text.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/image_file.h"

#include <fmt/format.h>

#include <stdexcept>

namespace sample {
namespace {

/// The game treats a smaller base archive as a broken download.
constexpr std::size_t kSmallestArchive = 1'048'577;

// The archive is taken by value, so the filler goes into this copy and the caller's entries stay
// as they were. The filler alone holds as many bytes as the minimum, however little else there is.
eng::Bytes PaddedToMinSize(ArchiveWriter archive) {
    eng::Bytes file = archive.Build();
    if (file.size() >= kSmallestArchive) return file;
    archive.Add("filler.bin", eng::Bytes(kSmallestArchive));
    return archive.Build();
}

} // namespace

void Package::Cached(std::string_view path, eng::ByteView payload) { Entry(path, PackedCache(payload)); }

// The cache entry comes first: if Entry rejects the path, no mesh is remembered for it.
void Package::Mesh(std::string_view id, const MeshFile& mesh) {
    Cached(fmt::format("{}.mesh.cache", id), mesh.Bytes());
    _meshes.insert_or_assign(std::string(id), mesh);
}
void Package::Skeleton(std::string_view id, eng::ByteView file) {
    Cached(fmt::format("{}.skel.cache", id), file);
}
void Package::Clip(std::string_view id, eng::ByteView file) {
    Cached(fmt::format("{}.anim.cache", id), file);
}
void Package::Effect(std::string_view name, const std::vector<Emitter>& emitters) {
    Cached(fmt::format("vfx/vfx_{}.vfx.cache", name), EffectFile(emitters));
}
void Package::Image(std::string_view path, const eng::Bitmap& image) {
    Entry(path, TgaFile(OptimizedForRle(image)));
}

void Package::Entry(std::string_view path, eng::Bytes bytes) {
    if (eng::lower(path) != path) throw std::invalid_argument(fmt::format("{} isn't in lower case", path));
    if (path.find("lx2") != std::string_view::npos) {
        throw std::invalid_argument(
            fmt::format("the game passes over loading pictures from \"lx2\": {}", path));
    }
    // Entry and Add are the only ways into the archive, so Add can merge another package's paths
    // without repeating these checks.
    _archive.Add(path, std::move(bytes));
}

void Package::Resource(std::string_view path, eng::Bytes bytes) {
    _resources[std::string(path)] = std::move(bytes);
}
void Package::ResourceText(std::string_view path, std::string_view text) {
    const eng::ByteView bytes = eng::bytesOf(text);
    Resource(path, {bytes.begin(), bytes.end()});
}
void Package::ResourceImage(std::string_view path, const eng::Bitmap& image) {
    Resource(fmt::format("{}.png", path), eng::encodePng(image));
}

void Package::Add(const Package& other) {
    for (const auto& [path, bytes] : other._archive.Entries()) _archive.Add(path, bytes);
    for (const auto& [id, mesh] : other._meshes) _meshes.insert_or_assign(id, mesh);
    for (const auto& [path, bytes] : other._resources) _resources.insert_or_assign(path, bytes);
}

void Package::Write(const std::string& folder) const {
    const std::string list = eng::files::path(folder, "generated.txt");
    // The old list has to be read before it is overwritten below. If it named a.png and b.png and
    // only b.png is generated now, a.png is deleted.
    const auto before = eng::split(eng::files::readText(list).value_or(""), '\n', true);
    std::string now;

    ArchiveWriter vietnamese;
    vietnamese.Add("filler.bin", eng::Bytes(kSmallestArchive));
    WriteFile(folder, "data/Lumivex.pde", PaddedToMinSize(_archive));
    WriteFile(folder, "data/Lumivex_vi_vn.pde", vietnamese.Build());
    for (const auto& [path, bytes] : _resources) {
        WriteFile(folder, "resources/" + path, bytes);
        now += path + "\n";
    }
    for (const std::string& path : before) {
        if (!_resources.contains(path)) eng::files::remove(eng::files::path(folder, "resources/" + path));
    }
    // The list is written last, so a run that throws earlier leaves the old one in place and the
    // next run still knows which files may be stale.
    WriteFile(folder, "generated.txt", eng::bytesOf(now));
}

void WriteFile(const std::string& folder, std::string_view name, eng::ByteView bytes) {
    const std::string file = eng::files::path(folder, name);
    if (!eng::files::createFolders(file.substr(0, file.find_last_of('/'))) ||
        !eng::files::write(file, bytes)) {
        throw std::runtime_error("can't write " + file);
    }
}

} // namespace sample
