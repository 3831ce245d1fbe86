#pragma once

#include "engine/mesh.h"

#include <functional>
#include <string>

namespace lumivex {

/// The mesh of a part as one kind of hero wears it.
struct PartMesh {
    eng::Ref<eng::Mesh> Mesh;
    int SwingingVertices = 0; ///< that follow a spring bone
};
/// Heroes with equal parts share their meshes: they are drawn together, and dressed sooner. The key holds
/// everything that `build` depends on; what nobody wears any more is forgotten in the end.
PartMesh SharedPartMesh(const std::string& key, const std::function<PartMesh()>& build);

} // namespace lumivex
