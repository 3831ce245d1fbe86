#pragma once

#include "engine/object.h"
#include "ui/widgets/anchors.h"

#include <string_view>

namespace lumivex {

struct AvatarCardDefinition;

struct AvatarCardTileStyle {
    Anchors At;
    bool ApplyCustomOverrides = false; ///< the portrait shows the player's own appearance over the card
    int LevelBadge = 0;                ///< 0 shows no badge
    bool ShowPricePill = false;        ///< "in use", "owned" or the price, by the two flags below
    bool IsOwned = false, IsEquipped = false;
};

/// The image of an avatar card: frame, portrait and level badge, centred in its area at a card's aspect. A
/// null card gives an empty frame. It ignores touches, so put a button behind or over it. Of the portraits
/// that are not cached yet, one is rendered in each frame; the others show a placeholder until their turn.
eng::Ref<eng::Object> CreateAuthenticAvatarCardWidget(std::string_view name, eng::Object* parent,
                                                      const AvatarCardDefinition* card,
                                                      const AvatarCardTileStyle& style);

} // namespace lumivex
