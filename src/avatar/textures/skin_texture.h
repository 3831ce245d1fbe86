#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <optional>

namespace lumivex {

struct CustomAvatarDiyProfile;

/// The skin with everything painted on it: clothes and decals for the body, decals only for the head.
/// Composed once for each distinct appearance; two heroes with the same card number and different clothes get
/// separate textures. Never null.
eng::Ref<eng::Texture> BuildBodyAndHeadSkinTexture(const AvatarCardDefinition& card, bool includeDress,
                                                   const CustomAvatarDiyProfile* diy,
                                                   const std::optional<eng::Color>& customDye);

} // namespace lumivex
