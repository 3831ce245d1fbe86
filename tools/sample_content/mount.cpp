/*
 * Hands the entries of a package's archive one by one to the running data manager's in-memory
 * archive; the package's resources are not mounted.
 */
#include "tools/sample_content/mount.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "tools/sample_content/package.h"

namespace sample {

void Mount(const Package& package) {
    auto& archive = lumivex::LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted();
    for (const auto& [path, bytes] : package.Archive().Entries())
        archive.MountVirtualRaw("sample", path, bytes);
}

} // namespace sample
