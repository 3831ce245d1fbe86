#pragma once

#include "engine/space.h"
#include "engine/store.h"
#include "engine/text.h"
#include "models/animation/clip_traits.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Skeletons and animation clips as their files hold them, in the scene's handedness. The records are shared
/// by everyone who plays them and never change after parsing.
namespace lumivex {

struct ParsedSkeletonData {
    std::vector<std::string> BoneNames;
    std::vector<int> ParentIndices; ///< as stored: negative for a root, anything else untested
    std::vector<glm::vec3> RestLocalPositions;
    std::vector<glm::quat> RestLocalRotations;
    eng::OrderedMap<int> NameToIndex; ///< the first bone of each name

    int BoneCount() const { return static_cast<int>(BoneNames.size()); }
    /// -1 without one.
    int BoneIndex(std::string_view name) const { return NameToIndex.get(name, -1); }
};

/// A bone's place relative to its parent, frame by frame.
struct ParsedAnimTrack {
    std::string BoneName;
    std::vector<glm::vec3> Positions;
    std::vector<glm::quat> Rotations;
};
using AnimTracks = eng::OrderedMap<ParsedAnimTrack>;

struct ParsedAnimClip {
    std::string Name;  ///< the archive path
    ClipTraits Traits; ///< what follows from the name
    int MaxFrames = 0;
    float Fps = 120;
    std::shared_ptr<const AnimTracks> Tracks;

    float Duration() const { return MaxFrames >= 2 ? static_cast<float>(MaxFrames - 1) / Fps : 0.016f; }
    bool Is(ClipTrait trait) const { return Traits.Has(trait); }
    bool Moves(std::string_view boneName) const { return Tracks && Tracks->contains(boneName); }
};

using SkeletonRecord = std::shared_ptr<const ParsedSkeletonData>;
using ClipRecord = std::shared_ptr<const ParsedAnimClip>;

/// None for what is no skeleton; throws std::runtime_error when the bone list breaks off.
std::shared_ptr<ParsedSkeletonData> ParseSkeletonBytes(eng::ByteView raw);
/// None without a single whole track.
std::shared_ptr<ParsedAnimClip> ParseAnimBytes(eng::ByteView raw, std::string_view clipName);

/// The same clip under another name.
ClipRecord RenamedClip(const ParsedAnimClip& clip, std::string_view name);

/// The shortest way between two rotations, t within 0..1; quick, and exact to about a hundredth of a degree.
glm::quat BlendRotation(const glm::quat& from, const glm::quat& to, float t);
/// A track's pose at a fractional frame; before the first and after the last frame that one holds.
void SampleTrack(const ParsedAnimTrack& track, float frame, glm::vec3& position, glm::quat& rotation);

/// A bone's transform in the skeleton's root space, from local poses indexed like the skeleton.
glm::mat4 ComputeChainMatrix(const ParsedSkeletonData& skeleton, int boneIndex,
                             const std::vector<glm::vec3>& localPos, const std::vector<glm::quat>& localRot);
glm::quat ComputeChainRotation(const ParsedSkeletonData& skeleton, int boneIndex,
                               const std::vector<glm::quat>& localRot);

} // namespace lumivex
