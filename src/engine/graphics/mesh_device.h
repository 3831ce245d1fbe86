#pragma once

#include "engine/graphics/device.h"
#include "engine/mesh.h"
#include "engine/space.h"

#include <memory>
#include <vector>

/// Cached data for a mesh: its GPU buffers and the bones that it actually uses.
namespace eng::gfx {

struct View;

struct SkinUse {
    std::vector<std::uint16_t> bones; ///< indices into the renderer's bone list; vertices index this list
    std::vector<Bounds> boneBounds;   ///< bounds of the vertices that each bone moves, in mesh space
};

class MeshDevice {
public:
    /// Created on first use, and recreated when the mesh's data changes.
    static MeshDevice& of(const Mesh& mesh);

    const SkinUse& skin() const { return _skin; }
    int number() const { return _number; } ///< for sorting
    struct Part {
        int firstIndex = 0, indexCount = 0;
        /// The normal cone of its triangles in mesh space: axis and max angle. An angle of half a turn
        /// carries no information.
        glm::vec3 facing{0};
        float spread = kPi;

        /// Whether only back faces are visible from the eye.
        bool facesAway(const glm::mat4& transform, const Bounds& bounds, const View& view) const;
    };
    const std::vector<Part>& parts() const { return _parts; }

    /// Uploads the buffers if needed.
    const Geometry& geometry(const Mesh& mesh);

    explicit MeshDevice(const Mesh& mesh);

private:
    SkinUse _skin;
    std::vector<Part> _parts;
    int _number;
    std::unique_ptr<Geometry> _geometry;
    int _generation = 0;
};

/// A renderer's current bone matrices, multiplied by the bind poses.
class Pose {
public:
    /// Bounds of the posed mesh.
    Bounds take(const SkinnedRenderer& renderer, const Mesh& mesh, const SkinUse& skin);
    const std::vector<glm::mat4>& matrices() const { return _matrices; } ///< one for each used bone
    bool mirrored() const { return _mirrored; }

private:
    std::vector<glm::mat4> _matrices;
    bool _mirrored = false;
};

struct Vertex;
Vertex vertexOf(const Mesh::Data& data, std::size_t i);
/// The layout of `Vertex`.
const VertexLayout& surfaceLayout();

Bounds transformed(const glm::mat4& matrix, const Bounds& bounds);
inline bool mirrors(const glm::mat4& m) {
    return glm::dot(glm::vec3(m[0]), glm::cross(glm::vec3(m[1]), glm::vec3(m[2]))) < 0;
}

} // namespace eng::gfx
