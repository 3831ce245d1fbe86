#pragma once

#include "content/catalogs/card_catalog.h"
#include "progression/cards/diy_profile.h"

#include <optional>
#include <string>
#include <vector>

/// Applies a player's custom appearance over a card. A part is chosen if it has a token.
namespace lumivex {

/// Player-created cards are already complete appearances.
bool IsMadeByPlayer(const AvatarCardDefinition& card);

/// Null if there is no custom appearance or it leaves this part to the card.
const DiyPartChannelConfig* ChosenPart(const CustomAvatarDiyProfile* diy, AvatarPart part);
/// The result has at least one colour. A dye replaces the first.
AvatarPartSpec MakeSpecFromDiy(const DiyPartChannelConfig& part, const std::optional<eng::Color>& dye = {});

/// What a hero wears on the head. Each may be absent.
struct HeadWear {
    AvatarPartSpec Hair, Helmet;
    bool HidesFace = false;
};
/// The player's own hair or helmet replaces both of the card's, and any own part of the head takes off a
/// mask.
HeadWear ResolveHeadWear(const AvatarCardDefinition& card, const CustomAvatarDiyProfile* diy,
                         const std::optional<eng::Color>& dye);

/// Splits "a|b" into trimmed, non-empty tokens.
std::vector<std::string> SplitPartTokens(std::string_view token);

/// The default placement of face parts that the card lacks.
AvatarPartSpec DefaultEyePlacement();
AvatarPartSpec DefaultMouthPlacement();
/// Some noses are drawn smaller and need more scale.
AvatarPartSpec DefaultNosePlacement(std::string_view noseToken);

// Applies the player's adjustments to the placement of `base`. The right eye mirrors the left.
void PlaceEye(AvatarPartSpec& eye, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy);
void PlaceMouth(AvatarPartSpec& mouth, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy);
void PlaceNose(AvatarPartSpec& nose, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy);

/// Chosen clothes and decals replace the card's. The layers are not sorted afterwards.
void ReplaceDressLayers(std::vector<AvatarPartSpec>& layers, const CustomAvatarDiyProfile& diy,
                        const std::optional<eng::Color>& dye);

} // namespace lumivex
