#pragma once

#include <fmt/format.h>

#include <string>

namespace lumivex {

/// All avatar art lies below it.
inline constexpr const char* kAvatarFolder = "mesh/character/thirdperson/avatar/";

/// `AvatarArt("head/hair/mesh_", name)`: the pieces behind the folder.
template <class... Parts> std::string AvatarArt(const Parts&... parts) {
    std::string path = kAvatarFolder;
    (path.append(parts), ...);
    return path;
}

} // namespace lumivex
