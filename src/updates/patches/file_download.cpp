/*
 * Brings single files of the manifest to disk or into memory and accepts them only after checking
 * them against the size or digest given. Disk downloads write to a part file, which is checked and
 * then moved over the destination, so an interrupted transfer leaves the old file alone and can be
 * continued. The network thread writes chunks through a handler shared with the main-thread
 * routine, which polls it once a frame for progress and stalls. Copying, hashing and moving run in
 * the background after the request has ended. Memory downloads have no part file and start from
 * the beginning each time.
 */
#include "updates/patches/file_download.h"

#include "content/archive_store.h"
#include "content/configuration.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/network.h"
#include "engine/text.h"
#include "updates/transfer.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <optional>
#include <span>
#include <utility>

namespace lumivex {
namespace {

namespace files = eng::files;

constexpr std::int64_t kMiB = std::int64_t{1} << 20;
constexpr std::int64_t kSmallestUnhashedFile = 120 * kMiB;
constexpr int kHttpOk = 200, kHttpPartialContent = 206, kHttpRangeNotSatisfiable = 416;

// Reads in 64 KiB steps to keep memory use flat: 150000 bytes are hashed as 65536, 65536 and
// 18928. An empty file skips the loop and gets the digest of no input. A failed read gives no
// digest at all.
std::optional<std::string> DigestOf(const files::Reader& reader) {
    eng::Sha256 digest;
    eng::Bytes buffer(std::size_t{64} << 10);
    for (std::int64_t at = 0; at < reader.length(); at += std::ssize(buffer)) {
        const auto count =
            static_cast<std::size_t>(std::min<std::int64_t>(std::ssize(buffer), reader.length() - at));
        const std::span<std::uint8_t> chunk(buffer.data(), count);
        if (!reader.read(at, chunk)) return std::nullopt;
        digest.add(chunk);
    }
    return eng::hex(digest.finish());
}

std::string PartPathOf(const PendingOtaFile& file) { return file.DestPath + ".part"; }

bool CreateFolderOf(const std::string& path) {
    return files::createFolders(path.substr(0, path.find_last_of('/')));
}

/// Moves a verified part file into place and deletes any other. Gives the installed length.
std::optional<std::int64_t> InstallPartFile(const PendingOtaFile& file) {
    const std::string part = PartPathOf(file);
    if (!IsFileSatisfied(part, file.ExpectedSize, file.Sha256)) {
        eng::logWarning("[Patch] {} arrived with a wrong size or digest", file.FileName);
        // Removal matters beyond tidiness: ContinueOrStartOver takes a missing part file after a
        // failure as the sign that a fresh download is worth trying.
        files::remove(part);
        return std::nullopt;
    }
    // The length is taken first, as the part path no longer exists after the move.
    const std::int64_t length = files::length(part);
    if (!files::moveOver(part, file.DestPath)) return std::nullopt;
    return length;
}

/// Writes a response's body to the part file. `Receive` runs on the network thread.
class StreamingFileDownloadHandler {
public:
    StreamingFileDownloadHandler(const FileDownload& download, std::int64_t heldBytes)
        : _partPath(PartPathOf(download.File)),
          _maxBytes(download.File.ExpectedSize > 0 ? download.File.ExpectedSize : download.MaxUnsizedBytes),
          _fileBytes(heldBytes) {}

    // The file is opened at the first chunk, when the status is known. The length is tested before
    // writing: with a limit of 100 and 60 bytes held, a chunk of 50 would make 110, so none of it
    // is written and the download counts as too long. _fileBytes grows only after a successful
    // write.
    bool Receive(int status, eng::ByteView chunk) {
        if (!_stream && !Open(status)) return false;
        const std::int64_t fileBytes = _fileBytes + std::ssize(chunk);
        _tooLong = fileBytes > _maxBytes;
        if (_tooLong || !_stream->write(chunk)) return false;
        _fileBytes = fileBytes;
        return true;
    }
    /// What the part file holds, with the bytes of earlier attempts.
    std::int64_t FileBytes() const { return _fileBytes; }

    // Once the request has ended:
    /// An empty body arrives without a chunk, but its file must exist as well.
    bool EnsureStream(int status) { return _stream || Open(status); }
    /// True when there is a file and all of the body reached it.
    bool CloseStream() { return _stream && _stream->close(); }
    bool BodyWasTooLong() const { return _tooLong; }

private:
    bool Open(int status) {
        // Refusing other statuses before opening keeps an error page from overwriting or extending
        // the held part file.
        if (status != kHttpOk && status != kHttpPartialContent) return false;
        // A server may ignore the range and send the whole file.
        if (status == kHttpOk) _fileBytes = 0;
        if (!CreateFolderOf(_partPath)) return false;
        using Mode = files::Writer::Mode;
        // With 300 bytes held, a 206 answer appends after them, while a 200 answer has just set
        // the count to 0 and so truncates.
        _stream = files::Writer::open(_partPath, _fileBytes > 0 ? Mode::Append : Mode::Truncate);
        return _stream != nullptr;
    }

    const std::string _partPath;
    const std::int64_t _maxBytes;
    // Atomic because the main thread reads it for progress while the network thread adds to it.
    std::atomic<std::int64_t> _fileBytes;
    std::unique_ptr<files::Writer> _stream;
    bool _tooLong = false;
};

struct FileProgress {
    std::int64_t Bytes = 0;
    std::int64_t Size = 0; ///< 0 when unknown
    float RequestFraction = 0;
    float BytesPerSecond = 0;
};

void ShowProgress(const FileDownload& download, const FileProgress& file) {
    if (!download.ShowProgress) return;
    const std::int64_t bytes = download.BatchCompletedBytes + file.Bytes;
    // Without a batch total the file's own size stands in. Otherwise the total is raised to what
    // has arrived, so the text never shows more bytes than the total: 90 completed plus 20 now
    // against a total of 100 shows 110 of 110.
    const std::int64_t total =
        download.BatchTotalBytes < 1 ? file.Size : std::max(bytes, download.BatchTotalBytes);
    // Index counts from 1, so the third of 4 files at half its request gives (2 + 0.5) / 4 =
    // 0.625.
    const float byFileCount = (static_cast<float>(download.Index - 1) + file.RequestFraction) /
                              static_cast<float>(std::max(download.TotalCount, 1));
    download.ShowProgress(FormatDownloadStatsText(bytes, total, file.BytesPerSecond),
                          FractionOf(bytes, total, byFileCount));
}

/// The first speed is shown as soon as bytes arrive; later ones follow at a calmer pace.
void SampleDiskRate(TransferRate& rate, std::int64_t bytes, double secondsSinceStart) {
    constexpr float kFirstSampleSeconds = 0.06f, kSampleSeconds = 0.22f;
    if (!rate.IsRunning() && secondsSinceStart >= kFirstSampleSeconds && bytes > rate.SampledBytes())
        rate.Sample(bytes);
    else
        rate.SampleEvery(kSampleSeconds, bytes);
}

/// Notices a transfer that has stopped without its connection failing.
class StallWatch {
public:
    // Each change of the byte count restarts the clock, which first starts at construction, so
    // waiting for the first byte counts towards the limit too.
    bool HasStalled(std::int64_t receivedBytes, float limitSeconds) {
        const std::int64_t now = eng::nanoTicks();
        if (std::exchange(_receivedBytes, receivedBytes) != receivedBytes) _lastChange = now;
        return static_cast<double>(now - _lastChange) * 1e-9 > limitSeconds;
    }

private:
    std::int64_t _receivedBytes = 0, _lastChange = eng::nanoTicks();
};

eng::Routine CopyLocalFile(FileDownload& download) {
    // The job owns a copy of the file entry, so the background work doesn't touch `download`. The
    // copy goes through the part file to get the same check as a network download.
    auto copy = [file = download.File]() -> std::optional<std::int64_t> {
        const std::string part = PartPathOf(file);
        if (!CreateFolderOf(part) || !files::copyOver(LocalPathOfUrl(file.Url), part)) return std::nullopt;
        return InstallPartFile(file);
    };
    const std::optional<std::int64_t> length = co_await eng::runBackground(copy);
    if (!length) co_return;
    download.Ok = true;
    download.Bytes = *length;
    // ShowProgress adds the completed bytes to Bytes, so Size includes them as well and the file
    // shows as finished when there is no batch total. The speed is a nominal figure, not a
    // measurement: eight times the length, and at least 1 MiB per second.
    ShowProgress(download, {.Bytes = *length,
                            .Size = download.BatchCompletedBytes + *length,
                            .RequestFraction = 1,
                            .BytesPerSecond = static_cast<float>(std::max(kMiB, 8 * *length))});
}

/// What an earlier attempt left, after discarding a part file that cannot be continued.
std::int64_t ResumableBytes(const PendingOtaFile& file) {
    // A missing part file has a negative length and counts as 0. With an expected size of 1000,
    // 400 held bytes are continued, but 1000 or more are deleted, as there is nothing left to
    // request. When the size is unknown, whatever is held is continued.
    const std::int64_t held = std::max<std::int64_t>(files::length(PartPathOf(file)), 0);
    if (file.ExpectedSize < 1 || held < file.ExpectedSize) return held;
    files::remove(PartPathOf(file));
    return 0;
}

eng::Routine DownloadFromNetwork(FileDownload& download) {
    constexpr float kRateWeight = 0.4f;
    const PendingOtaFile& file = download.File;
    const std::int64_t held = ResumableBytes(file);
    // Shared ownership, because the chunk callback and the background job at the end both hold the
    // handler.
    const auto handler = std::make_shared<StreamingFileDownloadHandler>(download, held);
    eng::HttpOptions options(file.Url);
    // Byte offsets start at 0, so with 400 bytes held, "bytes=400-" asks for the first byte that
    // is missing.
    if (held > 0) options.headers.emplace_back("Range", eng::format("bytes={0}-", held));
    options.maxBodyBytes = kMiB; // Only error pages are kept in memory.
    options.onChunk = [handler](int status, eng::ByteView chunk) { return handler->Receive(status, chunk); };

    bool transferred = false;
    // Status and outcome are copied out of the block below, whose end destroys the request before
    // the finishing job closes the file. A stalled request is dropped the same way.
    int status = 0;
    {
        const eng::HttpRequest request(std::move(options));
        const double start = eng::realSeconds();
        TransferRate rate(kRateWeight, held);
        StallWatch watch;
        std::int64_t size = file.ExpectedSize;
        while (!request.done() && !watch.HasStalled(request.receivedBytes(), download.StallSeconds)) {
            // The length of a 206 answer covers only the remainder: 400 held and 600 announced
            // make 1000. Once the size is known it is not looked up again.
            if (const std::int64_t rest = size < 1 ? ContentLength(request) : 0; rest > 0)
                size = rest + (request.status() == kHttpPartialContent ? held : 0);
            const std::int64_t bytes = handler->FileBytes();
            SampleDiskRate(rate, bytes, eng::realSeconds() - start);
            ShowProgress(download, {bytes, size, request.progress(), rate.BytesPerSecond()});
            co_await eng::nextFrame();
        }
        status = request.status();
        transferred = request.complete() && (status == kHttpOk || status == kHttpPartialContent);
        if (!transferred)
            eng::logWarning("[Patch] Failed to download {}: {}", file.FileName,
                            request.done() ? FailureText(request) : "the transfer has stalled");
    }

    auto finish = [handler, file, transferred, status]() -> std::optional<std::int64_t> {
        const bool complete = transferred && handler->EnsureStream(status);
        // CloseStream comes first in the condition so that the file is closed after a failed
        // transfer too.
        if (handler->CloseStream() && complete) return InstallPartFile(file);
        // Other failures keep the part file for a later attempt. These two delete it, since
        // continuing from the same bytes would fail again.
        if (status == kHttpRangeNotSatisfiable || handler->BodyWasTooLong()) files::remove(PartPathOf(file));
        return std::nullopt;
    };
    const std::optional<std::int64_t> length = co_await eng::runBackground(finish);
    download.Ok = length.has_value();
    download.Bytes = length.value_or(0);
}

eng::Routine ContinueOrStartOver(FileDownload& download) {
    // Must be read before the download, which changes or moves the part file.
    const bool continues = ResumableBytes(download.File) > 0;
    co_await DownloadFromNetwork(download);
    // A part file that is gone after a failure was damaged.
    const bool damaged = !download.Ok && files::length(PartPathOf(download.File)) < 0;
    if (continues && damaged) co_await DownloadFromNetwork(download);
}

} // namespace

bool IsFileSatisfied(const std::string& path, std::int64_t expectedSize, const std::string& expectedSha256) {
    const auto reader = files::Reader::open(path);
    if (!reader || (reader->length() < 1 && expectedSha256.empty())) return false;
    if (expectedSize > 0 && expectedSize != reader->length()) return false;
    if (expectedSha256.empty() || reader->length() >= kSmallestUnhashedFile) return true;
    // A failed read yields an empty optional, which equals no string, so the file is rejected.
    return DigestOf(*reader) == eng::lower(expectedSha256);
}

// Not a coroutine itself: the outcome is reset at the call, and the routine that fits the URL is
// handed back.
eng::Routine DownloadWithRangeResume(FileDownload& download) {
    download.Ok = false;
    download.Bytes = 0;
    return IsLocalFileUrl(download.File.Url) ? CopyLocalFile(download) : ContinueOrStartOver(download);
}

eng::Routine DownloadToMemoryForWebGl(FileDownload& download) {
    constexpr float kTimeoutSeconds = 45, kSampleSeconds = 0.12f;
    download.Ok = false;
    download.Bytes = 0;
    eng::HttpOptions options(download.File.Url);
    options.timeoutSeconds = kTimeoutSeconds;
    const eng::HttpRequest request(std::move(options));
    TransferRate rate(kMemoryRateWeight);
    std::int64_t size = download.File.ExpectedSize;
    while (!request.done()) {
        if (size < 1) size = ContentLength(request);
        const std::int64_t bytes = request.receivedBytes();
        if (bytes > rate.SampledBytes()) rate.SampleEvery(kSampleSeconds, bytes);
        ShowProgress(download, {bytes, size, request.progress(), rate.BytesPerSecond()});
        co_await eng::nextFrame();
    }
    if (!request.succeeded()) co_return;
    download.Body = request.body();
    const eng::Task<bool> check = MatchesDigestAsync(download.Body, download.File.Sha256);
    // Body stays filled even when the digest is wrong, so callers must look at Ok before using it.
    download.Ok = co_await check;
    if (download.Ok) download.Bytes = std::ssize(download.Body);
}

// Both strings are taken by value, so the coroutine doesn't depend on the caller's buffers during
// the wait. The shared pointer lets the job be copied without copying the body.
eng::Task<bool> MatchesDigestAsync(std::string body, std::string expectedSha256) {
    if (expectedSha256.empty()) co_return true;
    auto hash = [bytes = std::make_shared<const std::string>(std::move(body))] {
        return eng::sha256(eng::bytesOf(*bytes));
    };
    const std::string digest = co_await eng::runBackground(hash);
    co_return eng::equalCaseless(digest, expectedSha256);
}

// Every kind other than HotConfig is treated as a bundle, so callers must filter first. A bundle
// "a.pde" is registered as "ota_a.pde", and is dropped when there is no data manager.
void InstallInMemory(const PendingOtaFile& file, const std::string& body) {
    if (file.Kind == OtaFileKind::HotConfig)
        SetVirtualConfigText(file.FileName, body);
    else if (LumivexDataManager* const content = LumivexDataManager::Instance())
        content->Archives().RegisterInMemoryOtaHotBundle("ota_" + file.FileName, {body.begin(), body.end()});
}

} // namespace lumivex
