#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>

namespace lumivex {

class PdeSkeletonAnimator;

/// Puts a wing, cape, jet or board on the upper back, with its skeleton, its effects and the
/// `WingFlapAnimator` that animates it. Returns the mount, or null for a wing without any mesh.
eng::Ref<eng::Object> AttachWingToUpperBack(eng::Object& characterRoot, PdeSkeletonAnimator& charSkel,
                                            std::string_view wingMeshId);

/// Several wings share the skeleton and the clips of another.
struct WingRigMapping {
    std::string SkelToken, AnimFolder;
};
WingRigMapping ResolveWingRigMapping(std::string_view wingToken);
bool IsHoverboardWingToken(std::string_view wingToken);

} // namespace lumivex
