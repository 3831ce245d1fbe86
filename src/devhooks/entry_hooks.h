#pragma once

#include "engine/ui_widgets.h"

/// The widgets of the entry screens and the lobby frame that stagings read. Each is none while it doesn't
/// exist.
namespace lumivex {

class MobileUIManager;

eng::Ref<eng::Sprite> DebugActiveLoginBackdropSprite(MobileUIManager& ui);
eng::Ref<eng::Button> DebugCharFrontPreviewBtn(MobileUIManager& ui);
/// Of form 0 to 2; none while the roster is shown.
eng::Ref<eng::Button> DebugCharPresetBtn(MobileUIManager& ui, int form);
bool DebugConfirmClassChangeModalActive(MobileUIManager& ui);

/// How many of the eight tabs, and of the nine shortcuts, have an icon.
int DebugVerifiedNavIconCount(MobileUIManager& ui);
int DebugVerifiedHdrIconCount(MobileUIManager& ui);
eng::Ref<eng::Button> DebugStageFrontPreviewBtn(MobileUIManager& ui);
eng::Ref<eng::Button> DebugLobbyEmoteBtn(MobileUIManager& ui);
eng::Ref<eng::Rectangle> DebugGetStageWeaponSlotRect(MobileUIManager& ui, int slot);
eng::Ref<eng::Text> DebugLobbyPingTxt(MobileUIManager& ui);

} // namespace lumivex
