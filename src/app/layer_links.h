#pragma once

#include "engine/object.h"

#include <vector>

namespace lumivex {

/// Tells higher layers what happens in lower ones, for as long as the game runs.
class LayerLinks final : public eng::Component {
public:
    void wake() override;

private:
    std::vector<eng::Subscription> _links;
};

} // namespace lumivex
