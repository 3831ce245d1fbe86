#pragma once

#include "engine/object.h"

#include <vector>

namespace lumivex {

class LumivexDataManager;

/// Connects the content updates with the layers around them, for as long as the game runs.
class UpdateLinks final : public eng::Component {
public:
    void wake() override;
    void destroyedNow() override;

    /// Call it before the content store's first load: every load of the configuration ends with the rules.
    void ApplyRulesAfterEachLoad(LumivexDataManager& content);
    /// Call it once the pack streamer exists.
    void ShowStreamedArtInShowroom();

private:
    std::vector<eng::Subscription> _links;
};

} // namespace lumivex
