#pragma once

#include "engine/task.h"
#include "updates/patches/patch_manifest.h"

#include <cstdint>
#include <functional>
#include <string>

/// Downloads of single files of the manifest. Their arguments must outlive the routines.
namespace lumivex {

/// Whether the file has that size and digest, as far as they are given. Files of 120 MiB and more are judged
/// by size alone, and an empty file needs a digest. It reads the whole file, so call it off the main thread.
bool IsFileSatisfied(const std::string& path, std::int64_t expectedSize, const std::string& expectedSha256);

/// One file on its way, and its place in the batch that the progress display shows.
struct FileDownload {
    PendingOtaFile File;
    int Index = 1; ///< from 1
    int TotalCount = 1;
    std::int64_t BatchCompletedBytes = 0, BatchTotalBytes = 0;
    /// Gets the transfer text and the batch's progress once a frame.
    std::function<void(const std::string& detail, float fraction)> ShowProgress;
    /// A disk download fails when no byte has arrived for this long.
    float StallSeconds = 30;
    /// A disk download whose size the manifest doesn't give fails when it gets longer.
    std::int64_t MaxUnsizedBytes = std::int64_t{2} << 30;

    // The outcome.
    bool Ok = false;
    std::int64_t Bytes = 0;
    std::string Body; ///< of a download into memory
};

/// Streams the file into a ".part" file beside its destination, continuing one that an earlier attempt left,
/// or starting over once if that one was damaged. The destination is replaced only by a complete file of the
/// right size and digest.
eng::Routine DownloadWithRangeResume(FileDownload& download);

/// Fetches a configuration or a bundle into `Body`, and checks its digest.
eng::Routine DownloadToMemoryForWebGl(FileDownload& download);
/// Hashes off the main thread. True when no digest is given.
eng::Task<bool> MatchesDigestAsync(std::string body, std::string expectedSha256);
/// Hands a configuration or a bundle to the content store, which mounts a bundle at once.
void InstallInMemory(const PendingOtaFile& file, const std::string& body);

} // namespace lumivex
