#pragma once

#include "content/catalogs/card_catalog.h"

#include <fmt/format.h>

#include <string>

namespace lumivex {

/// `AvatarArt("head/hair/mesh_", name)`: appends the arguments to the folder path.
template <class... Parts> std::string AvatarArt(const Parts&... parts) {
    std::string path = kAvatarFolder;
    (path.append(parts), ...);
    return path;
}

} // namespace lumivex
