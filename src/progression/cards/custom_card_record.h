#pragma once

#include "content/occupation.h"

#include <memory>
#include <string>

namespace lumivex {

struct AvatarCardDefinition;

/// A card that the player designed and bought.
struct CustomCreatedAvatarCardRecord {
    /// The same object as in the content store's card list.
    std::shared_ptr<AvatarCardDefinition> Card;
    int EmotionIndex = 0; ///< 0 to 8
    Occupation OwnerOccupation = Occupation::None;
    std::string CreatedIso; ///< of the last save
};

} // namespace lumivex
