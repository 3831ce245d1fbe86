#include "content/archive_store.h"
#include "fuzz/sample_game.h"
#include "updates/packs/pack_files.h"

#include <stdexcept>

using namespace lumivex;

/// Any bytes are mounted as a pack or refused, and what was mounted can be read and evicted.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    ArchiveStore& archives = SampleContent().Archives();
    archives.DisposePdeReaders();
    try {
        MountPackBytes("group", {data, size});
    } catch (const std::runtime_error&) {
        // The records before the fault are mounted all the same.
    }
    PdeArchiveReader& archive = archives.EnsureVirtualPdeMounted();
    for (const PdeEntry& entry : archive.Entries()) archives.LoadRawUnpacked(entry.Path, false);
    archive.EvictVirtualGroup("group");
    return 0;
}
