/*
 * Supplies the address handling, progress texts and speed measurement that downloads share.
 * Unknown totals and numbers out of range are clamped or get a text of their own, so callers can
 * pass on what a server reports. `TransferRate` is the part with state: each sample sets the bytes
 * gained since the last one against real time and blends the result into the speed.
 */
#include "updates/transfer.h"

#include "engine/clock.h"
#include "engine/network.h"
#include "engine/text.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::string_view kFileScheme = "file://";
constexpr double kKiB = 1024, kMiB = 1024 * 1024;

std::string SizeText(double done, double total) {
    // The unit follows the announced total, and a total that was set too low is raised to what has
    // arrived: 3 MiB of an announced 2 MiB read "3.00 / 3.00 MB".
    const double shownTotal = std::max(done, total);
    if (total >= kMiB) return eng::format("{0:F2} / {1:F2} MB", done / kMiB, shownTotal / kMiB);
    if (total > 0) return eng::format("{0:F1} / {1:F1} KB", done / kKiB, shownTotal / kKiB);
    return done < kMiB ? eng::format("{0:F1} KB", done / kKiB) : eng::format("{0:F2} MB", done / kMiB);
}

std::string SpeedText(double bytesPerSec) {
    // A slow transfer shows at least 1 KB/s, so 100 bytes per second do not read as a standstill.
    return bytesPerSec >= kMiB ? eng::format("{0:F2} MB/s", bytesPerSec / kMiB)
                               : eng::format("{0:F0} KB/s", std::max(bytesPerSec / kKiB, 1.0));
}

} // namespace

bool IsLocalFileUrl(std::string_view url) { return eng::startsWithCaseless(url, kFileScheme); }

std::string LocalPathOfUrl(std::string_view url) {
    return eng::percentDecoded(url.substr(kFileScheme.size()));
}

std::string AppendCacheBuster(std::string_view url) {
    if (eng::blank(url) || IsLocalFileUrl(url)) return std::string(url);
    return eng::format("{0}{1}t={2}", url, url.find('?') == std::string_view::npos ? "?" : "&",
                       eng::unixMillis());
}

std::string FailureText(const eng::HttpRequest& request) {
    return request.complete() ? eng::format("HTTP {0}", request.status()) : request.error();
}

std::int64_t ContentLength(const eng::HttpRequest& request) {
    // The cap of 2^40 bytes leaves ample room for adding up lengths in 64 bits. Missing,
    // unreadable and negative lengths become 0.
    constexpr std::int64_t kMaxLength = std::int64_t{1} << 40;
    const auto length = eng::parseInt64(request.header("Content-Length").value_or(""));
    return std::clamp<std::int64_t>(length.value_or(0), 0, kMaxLength);
}

std::string FormatDownloadStatsText(std::int64_t downloadedBytes, std::int64_t totalBytes,
                                    float bytesPerSec) {
    std::string text = SizeText(std::max(static_cast<double>(downloadedBytes), 0.0),
                                std::max(static_cast<double>(totalBytes), 0.0));
    if (bytesPerSec > 1) text += "   •   " + SpeedText(bytesPerSec);
    return text;
}

float FractionOf(std::int64_t bytes, std::int64_t totalBytes, float otherwise) {
    if (totalBytes < 1) return otherwise;
    return static_cast<float>(
        std::clamp(static_cast<double>(bytes) / static_cast<double>(totalBytes), 0.0, 1.0));
}

TransferRate::TransferRate(float weight, std::int64_t startBytes)
    : _weight(weight), _sampledBytes(startBytes), _sampledAt(eng::realSeconds()) {}

void TransferRate::Sample(std::int64_t bytes) {
    constexpr double kMinSampleSeconds = 0.04;
    const double now = eng::realSeconds();
    // A byte count that has fallen back gains 0, not a negative speed.
    const double gained = std::max(static_cast<double>(bytes - _sampledBytes), 0.0);
    // Samples in quick succession are treated as 0.04 seconds apart: 4000 bytes after one
    // millisecond count as 100,000 bytes per second, not 4,000,000.
    const auto sample = static_cast<float>(gained / std::max(now - _sampledAt, kMinSampleSeconds));
    // While no speed above 1 is known, the sample is taken whole. Later ones are blended: at a
    // weight of 0.42, a speed of 100 and a sample of 200 give 142.
    _bytesPerSecond = IsRunning() ? _bytesPerSecond + (sample - _bytesPerSecond) * _weight : sample;
    _sampledBytes = bytes;
    _sampledAt = now;
}

void TransferRate::SampleEvery(float seconds, std::int64_t bytes) {
    if (eng::realSeconds() - _sampledAt >= seconds) Sample(bytes);
}

} // namespace lumivex
