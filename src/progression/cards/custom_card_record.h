#pragma once

#include <memory>
#include <string>

namespace lumivex {

struct AvatarCardDefinition;

/// A card that the player designed and bought.
struct CustomCreatedAvatarCardRecord {
    /// The same object as in the content store's card list.
    std::shared_ptr<AvatarCardDefinition> Card;
    int EmotionIndex = 0;     ///< 0 to 8
    int OwnerOccupation = -1; ///< -1 for none
    std::string CreatedIso;   ///< of the last save
};

} // namespace lumivex
