#pragma once

#include "content/catalogs/avatar_card.h"
#include "content/occupation.h"

#include <memory>
#include <string>

namespace lumivex {

/// A card that the player designed and bought.
struct CustomCreatedAvatarCardRecord {
    /// The same object as in the content store's card list.
    std::shared_ptr<AvatarCardDefinition> Card;
    int EmotionIndex = 0; ///< 0 to 8
    Occupation OwnerOccupation = Occupation::None;
    std::string CreatedIso; ///< of the last save
};
ENG_RECORD(CustomCreatedAvatarCardRecord, Card, EmotionIndex, OwnerOccupation, CreatedIso)

} // namespace lumivex
