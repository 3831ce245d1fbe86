#include "content/pde_archive_reader.h"
#include "content/pde_format.h"

#include <stdexcept>
#include <string>

#include <unistd.h>

/// For any file, the entries can be listed and read, or fail with an error.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    eng::Bytes bytes(data, data + size);
    try {
        lumivex::PdeArchiveReader::UnpackCache(bytes, size % 2);
    } catch (const std::runtime_error&) {
    }

    // The first 32 bytes say how blocks follow each other, the rest is their content from the root on.
    eng::Bytes rest(bytes.begin() + static_cast<std::ptrdiff_t>(std::min<std::size_t>(size, 32)),
                    bytes.end());
    bytes.resize(std::min<std::size_t>(size, 32));
    bytes.resize(lumivex::pde::kBlockSize);
    bytes.insert(bytes.end(), rest.begin(), rest.end());
    bytes.resize(8 * lumivex::pde::kBlockSize);

    static const std::string file = "/dev/shm/lumivex-archive-fuzz-" + std::to_string(getpid());
    lumivex::pde::ApplyKeystream(bytes, 0);
    eng::files::write(file, bytes);
    try {
        const lumivex::PdeArchiveReader archive(file);
        for (const lumivex::PdeEntry& entry : archive.Entries()) {
            try {
                archive.ReadEntryUnpacked(&entry, true);
            } catch (const std::runtime_error&) {
            }
        }
    } catch (const std::runtime_error&) {
    }
    eng::files::remove(file);
    return 0;
}
