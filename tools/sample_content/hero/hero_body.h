#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/shapes/clay.h"

#include <glm/glm.hpp>

/// The naked figure that all heroes share. Clothes are pictures on its skin; whoever paints them needs to
/// know where each limb lies in a picture.
namespace sample {

/// Bands of the skin's picture from its top down. Each runs once round its limb, beginning and ending at the
/// back; left and right limbs share one.
struct SkinBand {
    float top, bottom;
    float At(float share) const { return top + (bottom - top) * share; }
};
inline constexpr SkinBand kHeadBand{0, 0.30f};      ///< crown to chin
inline constexpr SkinBand kTorsoBand{0.30f, 0.58f}; ///< collar to hem
inline constexpr SkinBand kArmBand{0.58f, 0.72f};   ///< shoulder to wrist
inline constexpr SkinBand kHandBand{0.72f, 0.80f};  ///< wrist to fingertips
inline constexpr SkinBand kLegBand{0.80f, 0.92f};   ///< hip to ankle
inline constexpr SkinBand kFootBand{0.92f, 1};      ///< top of the shoe to its sole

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
