#pragma once

#include "content/occupation.h"
#include "engine/texture.h"

#include <string_view>

/// Images of items, weapons and pets, and small badges, by the names that the player's items carry. Each
/// tries the candidate archive paths; the result is null only when even the generic one is missing.
namespace lumivex {

inline constexpr std::string_view kSteelIconPath = "ui/skinf/lobby/wim_steel.tga";

struct BattleQuickItemDef;

eng::Ref<eng::Sprite> ResolveItemIconSprite(std::string_view resource);
/// A weapon without an icon gets one rendered from its model.
eng::Ref<eng::Sprite> ResolveWeaponIconSprite(std::string_view weapon);
eng::Ref<eng::Sprite> ResolvePetIconSprite(std::string_view pet);
/// The icon of a battle item.
eng::Ref<eng::Sprite> ResolveIconSprite(const BattleQuickItemDef& item);

eng::Ref<eng::Sprite> LoadOfficialClassBadgeSprite(Occupation occupation);
eng::Ref<eng::Sprite> LoadOfficialClassPortraitSprite(Occupation occupation);
/// Null below level 1.
eng::Ref<eng::Sprite> LoadWeaponEnhanceLevelBadge(int refitLevel);
eng::Ref<eng::Sprite> LoadItemGradeSlotBgSprite(int grade);

/// A side view of the weapon's model, by its folder token; rendered once, then cached with the sprites. Null
/// without a model.
eng::Ref<eng::Sprite> RenderOffscreenWeaponThumbnailSprite(std::string_view weaponToken);

} // namespace lumivex
