#pragma once

#include "engine/log.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_set>

namespace lumivex {

/// Logs each asset that can't be loaded once, however often a match asks for it.
class MissingAssets {
public:
    void Report(std::string_view problem, const std::string& path) {
        if (_reported.size() < kMaxPaths && _reported.insert(path).second)
            eng::logWarning("{} {}", problem, path);
    }

private:
    /// Model names also come from other players, so the set must not grow without a limit.
    static constexpr std::size_t kMaxPaths = 1024;
    std::unordered_set<std::string> _reported;
};

} // namespace lumivex
