#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/shapes/clay.h"

#include <glm/glm.hpp>

/// The naked figure that all heroes share. Clothes are pictures on its skin; whoever paints them needs to
/// know where each limb lies in a picture.
namespace sample {

/// Limbs in the skin's picture. Each has an area that runs once round it, beginning and ending at the back;
/// left and right limbs share one.
enum class Limb { Head, Torso, Arm, Hand, Leg, Foot };
struct SkinArea {
    float left, top, right, bottom; ///< shares of the picture, from its upper left
    /// What lies there: heights above the ground; arms and hands by their distance from the body's middle.
    float from, to;
};
const SkinArea& AreaOf(Limb limb);

const Clay& HeroHead();
MeshFile HeroBodyMesh();
MeshFile HeroHeadMesh();

/// A part of the face: a patch on the head that shows one frame of a painted face.
struct FacePatch {
    glm::vec2 middle;
    float half; ///< its size
    /// Where its middle lies in the picture's height, as the faces of cards expect it.
    float v;
};
MeshFile FacePatchMesh(const FacePatch& patch);

/// Hangs the whole shape on one bone.
MeshFile OnBone(MeshFile mesh, const char* bone);

} // namespace sample
