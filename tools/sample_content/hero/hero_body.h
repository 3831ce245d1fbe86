#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/shapes/sdf_model.h"

#include <glm/glm.hpp>

/// The base body that all heroes share. Clothes are painted onto its skin texture, so their painters need
/// each limb's UV region.
namespace sample {

/// Limbs in the skin texture. Each has a region that wraps once around it, with the seam at the back; left
/// and right limbs share one.
enum class Limb { Head, Torso, Arm, Hand, Leg, Foot };
struct SkinArea {
    float left, top, right, bottom; ///< fractions of the texture, from its upper left
    /// The range that the region covers: heights above the ground; arms and hands by their distance from the
    /// body's centre.
    float from, to;
};
const SkinArea& AreaOf(Limb limb);

const SdfModel& HeroHead();
MeshFile HeroBodyMesh();
MeshFile HeroHeadMesh();

/// A part of the face: a patch on the head that shows one frame of a painted face.
struct FacePatch {
    glm::vec2 middle;
    float half; ///< its size
    /// The v coordinate of its centre, as card faces expect it.
    float v;
    float perMetre = 2.2f; ///< by which v falls upward
};
MeshFile FacePatchMesh(const FacePatch& patch);

/// Binds the whole shape to one bone.
MeshFile OnBone(MeshFile mesh, const char* bone);

} // namespace sample
