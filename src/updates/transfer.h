#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace eng {
class HttpRequest;
}

/// What all downloads of content share: addresses, speeds and progress texts.
namespace lumivex {

bool IsLocalFileUrl(std::string_view url);
/// The path that a "file://" address names.
std::string LocalPathOfUrl(std::string_view url);
/// Adds the time to the query, so that no cache answers. Blank and "file://" addresses stay as they are.
std::string AppendCacheBuster(std::string_view url);
/// Why a finished request failed.
std::string FailureText(const eng::HttpRequest& request);
/// 0 while the response names no length.
std::int64_t ContentLength(const eng::HttpRequest& request);

/// "0.50 / 1.00 MB   •   2 KB/s". A total of 0 is unknown; a speed of at most 1 is left out.
std::string FormatDownloadStatsText(std::int64_t downloadedBytes, std::int64_t totalBytes, float bytesPerSec);
/// From 0 to 1; `otherwise` when the total is unknown.
float FractionOf(std::int64_t bytes, std::int64_t totalBytes, float otherwise);

/// A smoothed download speed.
class TransferRate {
public:
    /// `weight` is that of the newest sample.
    explicit TransferRate(float weight, std::int64_t startBytes = 0);

    void Sample(std::int64_t bytes);
    /// Samples when at least that many seconds have passed since the last sample.
    void SampleEvery(float seconds, std::int64_t bytes);

    float BytesPerSecond() const { return _bytesPerSecond; }
    bool IsRunning() const { return _bytesPerSecond > 1; }
    std::int64_t SampledBytes() const { return _sampledBytes; }

private:
    float _weight;
    float _bytesPerSecond = 0;
    std::int64_t _sampledBytes;
    double _sampledAt;
};

/// The smoothing of everything that is downloaded into memory.
inline constexpr float kMemoryRateWeight = 0.42f;
inline constexpr float kStreamSampleSeconds = 0.16f;

} // namespace lumivex
