#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <optional>

namespace lumivex {

struct CustomAvatarDiyProfile;

/// The skin with everything painted on it: clothes and decals for the body, decals only for the head.
/// Composed once for each distinct look; two heroes with the same card number and other clothes get textures
/// of their own. Never none.
eng::Ref<eng::Texture> BuildBodyAndHeadSkinTexture(const AvatarCardDefinition& card, bool includeDress,
                                                   const CustomAvatarDiyProfile* diy,
                                                   const std::optional<eng::Color>& customDye);

} // namespace lumivex
