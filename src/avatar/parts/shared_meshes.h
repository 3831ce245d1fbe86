#pragma once

#include "engine/mesh.h"

#include <functional>
#include <string>

namespace lumivex {

/// The mesh of a part as one kind of hero wears it.
struct PartMesh {
    eng::Ref<eng::Mesh> Mesh;
    int SwingingVertices = 0; ///< vertices weighted to a spring bone
};
/// Heroes with identical parts share meshes, which allows batching and speeds up dressing. The key must
/// include everything that `build` depends on; unused meshes are eventually evicted.
PartMesh SharedPartMesh(const std::string& key, const std::function<PartMesh()>& build);

} // namespace lumivex
