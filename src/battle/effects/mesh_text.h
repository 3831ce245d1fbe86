#pragma once

#include "engine/mesh.h"

#include <string_view>

namespace lumivex {

/// Reads a mesh from JSON with the keys "vertexCount", "positions", "indices" and, optionally, "normals" and
/// "uvs". None for a text that is empty, malformed or inconsistent.
eng::Ref<eng::Mesh> ParseMeshText(std::string_view json, std::string_view meshName,
                                  const glm::vec3& missingNormal);

} // namespace lumivex
