#pragma once

#include <fmt/format.h>

#include <string>

namespace lumivex {

/// The root folder of all avatar art.
inline constexpr const char* kAvatarFolder = "mesh/character/thirdperson/avatar/";

/// `AvatarArt("head/hair/mesh_", name)`: appends the arguments to the folder path.
template <class... Parts> std::string AvatarArt(const Parts&... parts) {
    std::string path = kAvatarFolder;
    (path.append(parts), ...);
    return path;
}

} // namespace lumivex
