#pragma once

#include "engine/object.h"

#include <vector>

namespace lumivex {

/// Tells higher rooms what happens in lower ones, for as long as the game runs.
class RoomLinks final : public eng::Component {
public:
    void wake() override;

private:
    std::vector<eng::Subscription> _links;
};

} // namespace lumivex
