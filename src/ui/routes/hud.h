#pragma once

#include "engine/ref.h"

#include <string_view>

namespace eng {
class Sprite;
}

/// What other folders call of the battle's controls. Without an interface nothing happens.
namespace lumivex {

struct HudControl;

void ToggleOriginalGesturePopup();
void CloseOriginalGesturePopup();
void ApplySettingsToHud();
void ApplyResponsiveHudLayout();
/// A control that the player may move; null for an unknown key.
const HudControl* FindHudControl(std::string_view key);
/// What a slot of the hotbar shows; none before the first battle and for an empty slot.
eng::Ref<eng::Sprite> HudWeaponSlotIcon(int slot);
eng::Ref<eng::Sprite> HudItemSlotIcon(int slot);

} // namespace lumivex
