#pragma once

#include "engine/space.h"
#include "engine/store.h"
#include "engine/text.h"
#include "models/animation/clip_traits.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Skeletons and animation clips as stored in their files, in the scene's handedness. The records are shared
/// by all animators and immutable after parsing.
namespace lumivex {

/// A transform in another bone's space, or in the skeleton's root space.
struct BoneTransform {
    glm::vec3 position{0};
    glm::quat rotation = eng::kIdentity;
};

struct ParsedSkeletonData {
    std::vector<std::string> BoneNames;
    std::vector<int> ParentIndices; ///< as stored: negative for a root, otherwise unvalidated
    std::vector<glm::vec3> RestLocalPositions;
    std::vector<glm::quat> RestLocalRotations;
    eng::OrderedMap<int> NameToIndex; ///< the first bone of each name

    int BoneCount() const { return static_cast<int>(BoneNames.size()); }
    /// -1 if not found.
    int BoneIndex(std::string_view name) const { return NameToIndex.get(name, -1); }
    /// Relative to its parent.
    BoneTransform RestTransform(int bone) const {
        const auto i = static_cast<std::size_t>(bone);
        return {RestLocalPositions[i], RestLocalRotations[i]};
    }
};

/// A bone's transform relative to its parent, frame by frame.
struct ParsedAnimTrack {
    std::string BoneName;
    std::vector<glm::vec3> Positions;
    std::vector<glm::quat> Rotations;
};
using AnimTracks = eng::OrderedMap<ParsedAnimTrack>;

struct ParsedAnimClip {
    std::string Name;  ///< the archive path
    ClipTraits Traits; ///< derived from the name
    int MaxFrames = 0;
    float Fps = 120;
    std::shared_ptr<const AnimTracks> Tracks;

    float Duration() const { return MaxFrames >= 2 ? static_cast<float>(MaxFrames - 1) / Fps : 0.016f; }
    bool Is(ClipTrait trait) const { return Traits.Has(trait); }
    bool Moves(std::string_view boneName) const { return Tracks && Tracks->contains(boneName); }
};

using SkeletonRecord = std::shared_ptr<const ParsedSkeletonData>;
using ClipRecord = std::shared_ptr<const ParsedAnimClip>;

/// Null if the data is not a skeleton; throws std::runtime_error if the bone list is truncated.
std::shared_ptr<ParsedSkeletonData> ParseSkeletonBytes(eng::ByteView raw);
/// Null unless there is at least one complete track.
std::shared_ptr<ParsedAnimClip> ParseAnimBytes(eng::ByteView raw, std::string_view clipName);

/// The same clip under another name.
ClipRecord RenamedClip(const ParsedAnimClip& clip, std::string_view name);

/// Shortest-path interpolation between two rotations, t within 0..1; fast, and accurate to about a hundredth
/// of a degree.
glm::quat BlendRotation(const glm::quat& from, const glm::quat& to, float t);
/// A track's pose at a fractional frame; the frame is clamped to the track's range.
void SampleTrack(const ParsedAnimTrack& track, float frame, glm::vec3& position, glm::quat& rotation);

/// A bone's transform in the skeleton's root space. `localPose(bone)` returns a bone's transform relative to
/// its parent. Parent indices come from files and may form cycles.
template <class LocalPose>
BoneTransform ComputeChain(const ParsedSkeletonData& skeleton, int boneIndex, const LocalPose& localPose) {
    constexpr int kMaxChain = 32;
    BoneTransform transform;
    for (int step = 0; step < kMaxChain && boneIndex >= 0 && boneIndex < skeleton.BoneCount(); ++step) {
        const BoneTransform local = localPose(boneIndex);
        transform = {local.position + local.rotation * transform.position,
                     local.rotation * transform.rotation};
        boneIndex = skeleton.ParentIndices[static_cast<std::size_t>(boneIndex)];
    }
    return transform;
}

} // namespace lumivex
