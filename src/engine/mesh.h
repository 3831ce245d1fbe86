#pragma once

#include "engine/render.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

/// Meshes and mesh renderers.
///
/// A triangle's front face is the side that (P1-P0) x (P2-P0) points to. Mesh data stays readable on the CPU.
namespace eng {

struct BoneWeight {
    std::array<std::uint16_t, 4> bone{};
    std::array<float, 4> weight{};
    bool operator==(const BoneWeight&) const = default;
};

class Mesh final : public Asset {
public:
    struct Data {
        std::vector<glm::vec3> positions;
        std::vector<glm::vec3> normals;                    ///< empty or one per position
        std::vector<glm::vec2> uv, uv2;                    ///< empty or one per position
        std::vector<Color> colors;                         ///< empty or one per position
        std::vector<BoneWeight> weights;                   ///< empty or one per position
        std::vector<glm::mat4> bindPoses;                  ///< one per bone of the renderer's list
        std::vector<std::vector<std::uint32_t>> submeshes; ///< triangle lists; they may share vertices
    };
    /// Drops attribute arrays whose length differs from the positions', and triangles with an index out of
    /// range.
    static Ref<Mesh> create(Data data, std::string_view name = {});

    const Data& data() const { return _data; }
    int vertexCount() const { return static_cast<int>(_data.positions.size()); }
    int submeshCount() const { return static_cast<int>(_data.submeshes.size()); }
    int triangleCount() const;
    const Bounds& bounds() const { return _bounds; }
    /// Replaces everything; renderers and colliders that share the mesh follow.
    void setData(Data data);
    void setWeights(std::vector<BoneWeight> weights, std::vector<glm::mat4> bindPoses);
    /// Computes smooth normals from the triangles.
    static void computeNormals(Data& data);

    /// GPU buffers and collision data cached for this mesh; replaced together with the data.
    std::shared_ptr<void>& graphicsCache() const { return _graphicsCache; }
    std::shared_ptr<void>& physicsCache() const { return _physicsCache; }

private:
    explicit Mesh(std::string_view name) : Asset(name) {}
    Data _data;
    Bounds _bounds;
    mutable std::shared_ptr<void> _graphicsCache, _physicsCache;
};

/// Draws a mesh, one material per submesh; a submesh without one is not drawn.
class MeshRenderer final : public Renderer {
public:
    explicit MeshRenderer(Mesh* mesh = nullptr, std::vector<Ref<Material>> materials = {});
    const Ref<Mesh>& mesh() const { return _mesh; }
    void setMesh(Mesh* mesh);
    Bounds worldBounds() const override;

private:
    Ref<Mesh> _mesh;
};

/// Draws a skinned mesh: vertex = sum of weight x bone.localToWorld x bindPose. The object's own transform is
/// ignored. Bones are scene objects and are read at draw time.
class SkinnedRenderer final : public Renderer {
public:
    explicit SkinnedRenderer(Mesh* mesh = nullptr, std::vector<Ref<Material>> materials = {});
    const Ref<Mesh>& mesh() const { return _mesh; }
    void setMesh(Mesh* mesh);
    /// At most 256, in the order of the mesh's bone numbers.
    const std::vector<Ref<Object>>& bones() const { return _bones; }
    void setBones(std::vector<Ref<Object>> bones);
    const Ref<Object>& rootBone() const { return _rootBone; }
    void setRootBone(Object* bone) { _rootBone = bone; }
    /// 0 follows the quality settings, 2 keeps the two strongest.
    int bonesPerVertex() const { return _bonesPerVertex; }
    void setBonesPerVertex(int count) { _bonesPerVertex = count; }
    /// Stored only: the pose is evaluated whenever it is drawn or measured.
    bool updateOffScreen() const { return _updateOffScreen; }
    void setUpdateOffScreen(bool on) { _updateOffScreen = on; }
    /// Follows the pose.
    Bounds worldBounds() const override;
    /// Bakes the current pose into a static mesh with all submeshes, relative to this object's position and
    /// rotation, with its scale applied.
    Ref<Mesh> bake() const;
    /// For culling: how far the pose reached from its first bone when it was last taken, or -1.
    float reach() const { return _reach; }
    void setReach(float metres) const { _reach = metres; }

private:
    Ref<Mesh> _mesh;
    std::vector<Ref<Object>> _bones;
    Ref<Object> _rootBone;
    int _bonesPerVertex = 0;
    bool _updateOffScreen = false;
    mutable float _reach = -1;
};

enum class Shape {
    Quad,     ///< 1 x 1, its face toward -z
    Cube,     ///< 1
    Sphere,   ///< 1 wide
    Capsule,  ///< 1 wide, 2 high
    Cylinder, ///< 1 wide, 2 high
    Plane     ///< 10 x 10, facing up
};
/// One shared mesh for each primitive.
Ref<Mesh> shapeMesh(Shape shape);
/// An object with the shape, a white lit material and a collider.
Ref<Object> createShape(Shape shape, std::string_view name = {}, Object* parent = nullptr);

} // namespace eng
