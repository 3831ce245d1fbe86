/*
 * Computes world bounds for rigid and skinned renderers, and bakes a skinned pose into a plain
 * mesh. The skinned paths get the list of used bones from MeshDevice and let Pose::take() combine
 * the current bone transforms with the bind poses. bake() then repeats on the CPU the blending
 * that the packed weights describe.
 */
#include "engine/graphics/mesh_device.h"
#include "engine/mesh.h"

#include <cmath>

namespace eng {

MeshRenderer::MeshRenderer(Mesh* mesh, std::vector<Ref<Material>> materials)
    : Renderer(RendererKind::Mesh, std::move(materials)), _mesh(mesh) {}
void MeshRenderer::setMesh(Mesh* mesh) { _mesh = mesh; }

Bounds MeshRenderer::worldBounds() const {
    const Mesh* mesh = _mesh;
    // Without a mesh the box has no size and sits at the object's position.
    return mesh ? gfx::transformed(object().localToWorld(), mesh->bounds()) : Bounds(object().position(), {});
}

SkinnedRenderer::SkinnedRenderer(Mesh* mesh, std::vector<Ref<Material>> materials)
    : Renderer(RendererKind::SkinnedMesh, std::move(materials)), _mesh(mesh) {}
void SkinnedRenderer::setMesh(Mesh* mesh) { _mesh = mesh; }

// Bone numbers from 256 on are ignored when the used bones are collected, so a longer list would
// have no effect.
void SkinnedRenderer::setBones(std::vector<Ref<Object>> bones) {
    if (bones.size() > 256) bones.resize(256);
    _bones = std::move(bones);
}

Bounds SkinnedRenderer::worldBounds() const {
    const Mesh* mesh = _mesh;
    if (!mesh) return {object().position(), {}};
    const gfx::SkinUse& skin = gfx::MeshDevice::of(*mesh).skin();
    if (skin.bones.empty()) return gfx::transformed(object().localToWorld(), mesh->bounds());
    // Kept between calls to reuse its matrix storage. All renderers share it, so calls must not
    // overlap on several threads.
    static gfx::Pose& pose = *new gfx::Pose;
    return pose.take(*this, *mesh, skin);
}

Ref<Mesh> SkinnedRenderer::bake() const {
    const Mesh* mesh = _mesh;
    if (!mesh) return {};
    const gfx::SkinUse& skin = gfx::MeshDevice::of(*mesh).skin();
    gfx::Pose pose;
    pose.take(*this, *mesh, skin);
    // Maps a bone number to its matrix in the pose; -1 marks bones that move no vertex.
    std::vector<int> boneIndices(65536, -1);
    for (std::size_t i = 0; i < skin.bones.size(); ++i) boneIndices[skin.bones[i]] = static_cast<int>(i);

    // Without the renderer's scale, so that the copy is correct on an object that has none.
    const glm::mat4 toRenderer = glm::inverse(trs(object().position(), object().rotation(), kOne));
    // The copy loses its weights, so the baked mesh counts as rigid. The loop below reads them
    // from the source mesh.
    Mesh::Data data = mesh->data();
    data.weights.clear();
    data.bindPoses.clear();
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        glm::mat4 blended(0);
        float sum = 0;
        if (!mesh->data().weights.empty()) {
            const BoneWeight& weight = mesh->data().weights[i];
            for (std::size_t k = 0; k < 4; ++k) {
                const int boneIndex = boneIndices[weight.bone[k]];
                if (boneIndex < 0 || !(weight.weight[k] > 0)) continue;
                blended += pose.matrices()[static_cast<std::size_t>(boneIndex)] * weight.weight[k];
                sum += weight.weight[k];
            }
            const int first = boneIndices[weight.bone[0]];
            // Weights need not add up to 1: 0.5 and 0.25 are scaled by 1 / 0.75. With no positive
            // weight the first bone moves the vertex, as in the packed vertices.
            if (sum > 0)
                blended = blended * (1 / sum);
            else if (first >= 0)
                blended = pose.matrices()[static_cast<std::size_t>(first)];
        } else {
            blended = object().localToWorld();
        }
        const glm::mat4 toCopy = toRenderer * blended;
        data.positions[i] = transformPoint(toCopy, data.positions[i]);
        if (!data.normals.empty()) {
            const glm::mat3 turn(toCopy);
            // Cofactors keep normals perpendicular under uneven scale without an inverse, but flip
            // them under a mirroring. Scaling x by -1 turns the normal (0, 1, 0) into (0, -1, 0),
            // which the sign change below undoes.
            const glm::mat3 cofactors(glm::cross(turn[1], turn[2]), glm::cross(turn[2], turn[0]),
                                      glm::cross(turn[0], turn[1]));
            const glm::vec3 normal = normalizeSafe(cofactors * data.normals[i]);
            data.normals[i] = gfx::mirrors(toCopy) ? -normal : normal;
        }
    }
    // Triangles of a mirrored pose would have reversed winding.
    if (pose.mirrored()) {
        for (auto& triangles : data.submeshes) {
            for (std::size_t i = 0; i + 3 <= triangles.size(); i += 3)
                std::swap(triangles[i + 1], triangles[i + 2]);
        }
    }
    // Creating the mesh from the moved positions also computes its new bounds.
    return Mesh::create(std::move(data), mesh->name());
}

} // namespace eng
