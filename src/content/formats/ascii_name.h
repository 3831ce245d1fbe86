#pragma once

#include <algorithm>
#include <string>

namespace lumivex {

/// A name in a model or effect file, with '?' for every byte outside ASCII.
inline std::string AsciiName(std::string name) {
    std::ranges::replace_if(
        name, [](unsigned char c) { return c > 127; }, '?');
    return name;
}

} // namespace lumivex
