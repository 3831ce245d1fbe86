#pragma once

#include "content/catalogs/avatar_card.h"
#include "content/occupation.h"

#include <optional>

namespace lumivex {

struct CustomAvatarDiyProfile;

/// Returns the class's card merged with the player's custom appearance, which is all that other clients need
/// to draw the hero. A player-created card is returned unchanged. Never null; the caller owns the result.
AvatarCardRef BuildEffectiveCardDefinition(Occupation occupation, int gender, int formIdx,
                                           int selectedCardIndex, const CustomAvatarDiyProfile* diy,
                                           const std::optional<eng::Color>& customDye);

} // namespace lumivex
