#pragma once

#include "engine/object.h"

#include <vector>

namespace lumivex {

/// Forwards events from lower layers to higher ones for the lifetime of the game.
class LayerLinks final : public eng::Component {
public:
    void wake() override;

private:
    std::vector<eng::Subscription> _links;
};

} // namespace lumivex
