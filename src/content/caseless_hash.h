#pragma once

#include "engine/text.h"

#include <cstdint>
#include <string_view>

namespace lumivex {

/// Strings that `eng::equalCaseless` considers equal character by character hash equally. Fast for ASCII,
/// which covers nearly all keys and paths.
inline std::uint32_t CaselessHash(std::string_view text) {
    std::uint32_t hash = 2166136261u, marks = 0;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        marks |= byte;
        hash = (hash ^ (byte >= 'A' && byte <= 'Z' ? byte + 32u : byte)) * 16777619u;
    }
    if (marks < 0x80) return hash;
    hash = 2166136261u;
    for (const char c : eng::lower(text)) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash;
}

} // namespace lumivex
