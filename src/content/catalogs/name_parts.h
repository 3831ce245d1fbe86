#pragma once

#include "engine/text.h"

#include <algorithm>
#include <string>
#include <string_view>

/// String helpers that turn ids, resources and paths into tokens. All expect lower-case input.
namespace lumivex {

/// Trims whitespace, uses "/" as separator, strips a leading one and converts to lower case.
inline std::string NormalName(std::string_view text) {
    std::string name = eng::lower(eng::trim(text));
    std::replace(name.begin(), name.end(), '\\', '/');
    name.erase(0, std::min(name.find_first_not_of('/'), name.size()));
    return name;
}

inline bool DropEnd(std::string& text, std::string_view end) {
    if (!text.ends_with(end)) return false;
    text.resize(text.size() - end.size());
    return true;
}

inline bool DropStart(std::string& text, std::string_view start) {
    if (!text.starts_with(start)) return false;
    text.erase(0, start.size());
    return true;
}

/// "pistol_12_0a1b2c3d" becomes "pistol_12".
inline void DropHexSuffix(std::string& text) {
    if (text.size() < 9 || text[text.size() - 9] != '_') return;
    const bool hex = std::all_of(text.end() - 8, text.end(),
                                 [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'); });
    if (hex) text.resize(text.size() - 9);
}

/// The number after the last "_" if only digits follow it, otherwise -1. Overlong numbers saturate.
inline int TrailingNumber(std::string_view text) {
    const std::size_t from = text.rfind('_');
    if (from == std::string_view::npos || from + 1 == text.size()) return -1;
    int number = 0;
    for (const char c : text.substr(from + 1)) {
        if (c < '0' || c > '9') return -1;
        number = std::min(number * 10 + (c - '0'), 100'000'000);
    }
    return number;
}

/// What follows the last "/".
inline std::string_view FileName(std::string_view path) {
    return path.substr(path.rfind('/') + 1); // npos + 1 is 0
}

/// Strips the last extension.
inline std::string_view WithoutExtension(std::string_view name) { return name.substr(0, name.rfind('.')); }

inline bool Contains(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

} // namespace lumivex
