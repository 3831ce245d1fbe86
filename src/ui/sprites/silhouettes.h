#pragma once

#include "ui/sprites/sprite_kit.h"

/// White silhouettes with a soft shadow for the actions of the HUD.
namespace lumivex {

/// "eye", "padlock", "pause", "gear", "heart", "wing", "reload_bullet", "bullet45", "speaker", "mic",
/// "kd_bars", "swap_arrows", "ads_scope", "roll_boot", "jump_boot" or "report_shield". An unknown kind gives
/// a blank sprite, and an empty kind gives null.
SpriteRef GetV48ActionSilhouetteSprite(std::string_view kind);
/// Whether the point lies in the shape; both axes run from -1 to 1, y up.
bool EvalV48SilhouetteHit(std::string_view kind, float nx, float ny);

} // namespace lumivex
