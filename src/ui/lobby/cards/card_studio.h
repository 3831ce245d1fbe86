#pragma once

#include "content/catalogs/card_catalog.h"
#include "engine/object.h"

#include <functional>
#include <string_view>

/// The earlier form of the cards tab, and its controls for the player's own face. The lobby shows the deck
/// instead; these remain as entry points.
namespace lumivex {

struct LobbyState;

/// Every card as a row with a gold price.
void BuildTab2AvatarStudio(eng::Object& panel, LobbyState& lobby);
/// "-", the title and "+", starting at `x` of the parent.
void BuildUvStepper(eng::Object& parent, float x, std::string_view title, std::function<void()> onMinus,
                    std::function<void()> onPlus);
/// Nudges the eyes, mouth or nose of the player's own appearance. Only eyes rotate.
void AdjustFaceUv(AvatarPart partType, float dx, float dy, float dScale, float dRot);

} // namespace lumivex
