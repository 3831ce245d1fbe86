#pragma once

#include "engine/space.h"
#include "engine/store.h"

#include <string>
#include <vector>

namespace sample {

struct Bone {
    std::string name;
    int parent = -1;
    glm::vec3 position{0}; ///< relative to the parent, in the scene's axes
    glm::quat rotation = eng::kIdentity;
};

/// An unpacked ".skel.cache" file; 256 bones at most.
eng::Bytes SkeletonFile(const std::vector<Bone>& bones);

struct Pose {
    glm::vec3 position{0};
    glm::quat rotation = eng::kIdentity;
};

struct Track {
    std::string bone;
    std::vector<Pose> frames; ///< the same count in every track of a clip; a loop ends as it begins
};

/// An unpacked ".anim.cache" file of 30 frames per second.
eng::Bytes ClipFile(const std::vector<Track>& tracks);

} // namespace sample
