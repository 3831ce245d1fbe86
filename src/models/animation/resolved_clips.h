#pragma once

#include "engine/text.h"
#include "models/animation/animation_library.h"

#include <utility>

namespace lumivex {

/// The results of clip searches, shared by all animators.
class ResolvedClips {
public:
    /// Emptied first when a search might now find something else.
    eng::OrderedMap<ClipRecord>& Current() {
        const int version = AnimationContentVersion();
        if (std::exchange(_version, version) != version) _clips.clear();
        return _clips;
    }

private:
    eng::OrderedMap<ClipRecord> _clips;
    int _version = 0;
};

} // namespace lumivex
