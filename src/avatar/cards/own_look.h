#pragma once

#include "content/catalogs/card_catalog.h"
#include "progression/cards/diy_profile.h"

#include <optional>
#include <string>
#include <vector>

/// How the look that a player built part by part lies over a card. A part counts as chosen when it has a
/// token.
namespace lumivex {

/// Cards that players made are whole looks already.
bool IsMadeByPlayer(const AvatarCardDefinition& card);

/// None when there is no own look, or it leaves this part to the card.
const DiyPartChannelConfig* ChosenPart(const CustomAvatarDiyProfile* diy, AvatarPart part);
/// With at least one colour. A dye takes the place of the first one.
AvatarPartSpec MakeSpecFromDiy(const DiyPartChannelConfig& part, const std::optional<eng::Color>& dye = {});
/// "a|b": trimmed, without empty ones.
std::vector<std::string> SplitPartTokens(std::string_view token);

/// Where face parts lie when the card has none.
AvatarPartSpec DefaultEyePlace(float rotation);
AvatarPartSpec DefaultMouthPlace();
/// Some noses are drawn smaller and need more scale.
AvatarPartSpec DefaultNosePlace(std::string_view noseToken);

// Where `base` lies, moved as the player moved that part. The right eye mirrors the left.
void PlaceEye(AvatarPartSpec& eye, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy);
void PlaceMouth(AvatarPartSpec& mouth, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy);
void PlaceNose(AvatarPartSpec& nose, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy);

/// Chosen clothes and decals take the place of the card's. The layers are not sorted afterwards.
void ReplaceDressLayers(std::vector<AvatarPartSpec>& layers, const CustomAvatarDiyProfile& diy,
                        const std::optional<eng::Color>& dye);

} // namespace lumivex
