#pragma once

#include "engine/object.h"
#include "engine/texture.h"

/// The throne on which the ranking stage and the showroom present a player; its colour follows the rank.
namespace lumivex {

/// Null when the archives hold no throne.
eng::Ref<eng::Object> InstantiateRankThrone(int militaryRankTier);

/// 0 to 3.
int ThroneBracket(int militaryRankTier);
/// The throne's texture, sharpened and tinted for the bracket through the mask.
eng::Bitmap ComposeThroneImage(const eng::Bitmap& diffuse, const eng::Bitmap& mask, int bracket);

/// Animates the glow around the throne. Each part may be missing.
class LobbyThroneVisualAnimator final : public eng::Component {
public:
    void update() override;
    eng::Ref<eng::Object> GoldRing, CyanRing, CrownStar, OrbitRoot;
};

} // namespace lumivex
