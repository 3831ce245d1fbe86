#include "updates/packs/pack_files.h"
#include "updates/patches/patch_manifest.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

using namespace lumivex;

/// Any text reads as a patch manifest and a pack manifest or is refused, and no file of it leaves the game's
/// folders or comes from a local address.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    eng::files::setFolders("/data", "/package");
    const JsonValue root = PdeMiniJson::Deserialize(eng::textOf({data, size}));
    FindUnmetClientRequirement(root);
    if (const auto manifest = ReadPatchManifest(root, "https://example.com/manifest.json")) {
        for (const PendingOtaFile& file : manifest->Files) {
            const std::filesystem::path path = std::filesystem::path(file.DestPath).lexically_normal();
            if (!path.has_filename() || path.parent_path().parent_path() != "/data") std::abort();
            if (!eng::startsWithCaseless(file.Url, "http") || file.ExpectedSize < 0) std::abort();
        }
    }
    try {
        ReadPackManifest(root);
    } catch (const std::runtime_error&) {
        // Refusing it is the expected answer to most inputs.
    }
    return 0;
}
