#pragma once

#include "content/catalogs/avatar_card.h"

#include <optional>

namespace lumivex {

struct CustomAvatarDiyProfile;

/// One card that shows a hero as its player dressed it: the class's card with the player's own look merged
/// in. Others can draw the hero from it alone. A card that a player made comes back as it is. Never none, and
/// the caller's own.
AvatarCardRef BuildEffectiveCardDefinition(int occupation, int gender, int formIdx, int selectedCardIndex,
                                           const CustomAvatarDiyProfile* diy,
                                           const std::optional<eng::Color>& customDye);

} // namespace lumivex
