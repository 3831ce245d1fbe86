#pragma once

#include "models/animation/animation_data.h"

namespace lumivex {

/// A clip sampled at one time for one skeleton; inactive without a clip.
struct ClipSample {
    const ParsedAnimClip* clip = nullptr;
    const std::vector<const ParsedAnimTrack*>* tracks =
        nullptr; ///< one per bone, null for an unanimated bone
    float frame = 0;
    float weight = 0;

    explicit operator bool() const { return clip != nullptr; }
    bool Is(ClipTrait trait) const { return clip && clip->Is(trait); }
    const ParsedAnimTrack* Track(int bone) const {
        return clip && bone >= 0 && bone < static_cast<int>(tracks->size())
                   ? (*tracks)[static_cast<std::size_t>(bone)]
                   : nullptr;
    }
    bool Moves(int bone) const { return Track(bone) != nullptr; }
    /// Returns false and writes nothing if the clip doesn't animate the bone.
    bool Sample(int bone, glm::vec3& position, glm::quat& rotation) const {
        const ParsedAnimTrack* track = Track(bone);
        if (track) SampleTrack(*track, frame, position, rotation);
        return track != nullptr;
    }
};

} // namespace lumivex
