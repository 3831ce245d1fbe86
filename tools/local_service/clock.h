#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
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
    /// As HTTP headers have it.
    std::string NowHeader() const;
    void Advance(double seconds) { _offset += static_cast<std::int64_t>(seconds * 1000); }

private:
    std::int64_t _offset = 0;
};

/// How long a client has been silent, in real time: one that runs can't know that a test has moved the
/// service's clock.
class Silence {
public:
    void End() { _heardAt = std::chrono::steady_clock::now(); }
    double Seconds() const {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - _heardAt).count();
    }

private:
    std::chrono::steady_clock::time_point _heardAt = std::chrono::steady_clock::now();
};

/// Bounds how often a client may do something: so many at once, and a steady rate beyond that.
class Allowance {
public:
    constexpr Allowance(double perSecond, int atOnce) : _seconds(1 / perSecond), _atOnce(atOnce) {}

    /// False when it is used up. What costs more than usual takes several at once.
    bool Take(std::size_t count = 1) {
        const double now =
            std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
        if (_usedUntil - now > _seconds * (_atOnce - 1)) return false;
        _usedUntil = std::max(_usedUntil, now) + _seconds * static_cast<double>(count);
        return true;
    }

private:
    double _seconds;
    int _atOnce;
    double _usedUntil = 0;
};

} // namespace local_service
