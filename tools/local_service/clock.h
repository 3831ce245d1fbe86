#pragma once

#include <cstdint>
#include <string>

namespace local_service {

/// The service's own time, which tests move forward.
class Clock {
public:
    /// Unix milliseconds.
    std::int64_t Now() const;
    double SecondsSince(std::int64_t time) const { return static_cast<double>(Now() - time) / 1000; }
    /// ISO 8601 in UTC.
    std::string NowText() const;
    void Advance(double seconds) { _offset += static_cast<std::int64_t>(seconds * 1000); }

private:
    std::int64_t _offset = 0;
};

} // namespace local_service
