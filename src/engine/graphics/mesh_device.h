#pragma once

#include "engine/graphics/device.h"
#include "engine/mesh.h"
#include "engine/space.h"

#include <memory>
#include <vector>

/// What is worked out once for a mesh: its buffers on the device, and the bones that it really uses.
namespace eng::gfx {

struct View;

struct SkinUse {
    std::vector<std::uint16_t> bones; ///< numbers in the renderer's list; vertices count in this one
    std::vector<Bounds> reach;        ///< of the vertices that each of them moves, in the mesh's space
};

class MeshDevice {
public:
    /// Made when first asked for, anew when the mesh's data has changed.
    static MeshDevice& of(const Mesh& mesh);

    const SkinUse& skin() const { return _skin; }
    int number() const { return _number; } ///< for sorting
    struct Part {
        int firstIndex = 0, indexCount = 0;
        /// The way that its triangles face in the mesh's space, none further from it than this angle; half a
        /// turn says nothing.
        glm::vec3 facing{0};
        float spread = kPi;

        /// Whether an eye sees nothing but backs.
        bool facesAway(const glm::mat4& place, const Bounds& bounds, const View& view) const;
    };
    const std::vector<Part>& parts() const { return _parts; }

    /// With the buffers uploaded.
    const Geometry& geometry(const Mesh& mesh);

    explicit MeshDevice(const Mesh& mesh);

private:
    SkinUse _skin;
    std::vector<Part> _parts;
    int _number;
    std::unique_ptr<Geometry> _geometry;
    int _generation = 0;
};

/// The bones' matrices, times the bind poses, of one renderer as it stands now.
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

/// Of `Vertex`.
const VertexLayout& surfaceLayout();

Bounds transformed(const glm::mat4& matrix, const Bounds& bounds);
inline bool mirrors(const glm::mat4& m) {
    return glm::dot(glm::vec3(m[0]), glm::cross(glm::vec3(m[1]), glm::vec3(m[2]))) < 0;
}

} // namespace eng::gfx
