#pragma once

#include "tools/sample_content/formats/mesh_file.h"
#include "tools/sample_content/formats/skeleton_file.h"
#include "tools/sample_content/shapes/sdf_model.h"

#include <functional>
#include <span>

/// Creature modelling helpers: soft bodies and lofted parts, lightly shaded by their normals and skinned to a
/// small skeleton.
namespace sample {

/// A part that is lofted along a line: a feather, a horn, a tail. Each section has a half width and a half
/// thickness.
struct Section {
    glm::vec3 at;
    float wide, thick;
};
/// Closed at both ends. Widths point to `across`. u runs over the width, v from the first ring to the last.
Shape Loft(std::span<const Section> rings, const glm::vec3& across, int sides = 8);
/// A round loft whose radius varies linearly from ring to ring.
Shape Horn(const std::vector<glm::vec3>& line, const std::vector<float>& radii, int sides = 8);

/// One column of the palette, lighter where the shape faces up and toward its top.
Shape Toned(Shape shape, Tone tone, float light = 0);
/// The model's surface in one tone per part, darker in its creases.
Shape ShadedSurface(const SdfModel& sdf, float cell, std::span<const Tone> tones);

/// A bone's region of influence: a capsule around a segment.
struct Reach {
    int bone;
    glm::vec3 from, to;
    float radius = 0;
};
/// Skins every vertex to the nearest bones, blending between them over `soft` metres.
Shape Skinned(Shape shape, std::span<const Reach> reaches, float soft = 0.03f);
Shape Skinned(Shape shape, int bone);
/// Mirrors a right-side shape to both sides. The left side's bones are given by `mirrored`.
Shape Mirrored(const Shape& right, const std::function<int(int bone)>& mirrored);

/// Bones with root-space positions and no rest rotation.
struct CreatureBone {
    const char* name;
    int parent;
    glm::vec3 position;
};
/// Relative to their parents, as skeleton files hold them.
std::vector<Bone> Relative(std::span<const CreatureBone> bones, float scale = 1);
std::vector<std::string> NamesOf(std::span<const CreatureBone> bones);
MeshFile SkinnedMesh(Shape shape, std::span<const CreatureBone> bones,
                     const std::string& texture = kPalettePath);

/// The bones' offsets from the rest pose, in skeleton order.
struct CreaturePose {
    std::vector<glm::vec3> turn, shift; ///< degrees; metres
    explicit CreaturePose(std::size_t bones) : turn(bones, glm::vec3(0)), shift(bones, glm::vec3(0)) {}
};
/// `pose` gets 0 for the first and 1 for the last frame. A loop must end as it begins.
eng::Bytes CreatureClip(std::span<const CreatureBone> bones, int frames,
                        const std::function<void(float t, CreaturePose& pose)>& pose, float scale = 1);

/// From 0 to 1 and back within a clip, eased at both ends.
float Hump(float t, float from, float to);

} // namespace sample
