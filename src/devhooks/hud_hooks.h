#pragma once

#include "engine/ui.h"
#include "engine/ui_widgets.h"

#include <optional>
#include <string_view>

/// Stages and inspects the battle HUD.
namespace lumivex {

class AimFireHoldWidget;
class MobileUIManager;
class VirtualJoystickWidget;
enum class BattleTeam;

void DebugStepBattleHudForVerification(MobileUIManager& ui, float dt);
void DebugSetTabScoreboardForVerification(MobileUIManager& ui, bool open);
void DebugPushKillFeedForVerification(MobileUIManager& ui, std::string_view killer, std::string_view victim,
                                      BattleTeam team, std::string_view iconPath);
void DebugOpenGesturePopupForVerification(MobileUIManager& ui);
/// Ends the match if it still runs, then takes 1 to 5 cards; with more than one it reveals the rest.
void DebugShowMatchEndCardFlipForVerification(MobileUIManager& ui, bool win, int revealChosenCount);
/// Presses the button at one point and drags it to another within one frame.
void DebugSimulate360DragForVerification(AimFireHoldWidget& button, const glm::vec2& screenStart,
                                         const glm::vec2& screenDragTo, bool releaseAfter);

/// A widget of the battle screen by its name, shown or not: "FpsPing", "JoystickZone", "HudWpn_0"...
eng::Ref<eng::Object> DebugHudWidget(MobileUIManager& ui, std::string_view name);
eng::Ref<AimFireHoldWidget> DebugFireBtnWidget(MobileUIManager& ui);
eng::Ref<AimFireHoldWidget> DebugLeftFireBtnWidget(MobileUIManager& ui);
eng::Ref<AimFireHoldWidget> DebugAdsBtnWidget(MobileUIManager& ui);
eng::Ref<VirtualJoystickWidget> DebugJoystickWidget(MobileUIManager& ui);
eng::Ref<eng::Button> DebugSwapWeaponBtn(MobileUIManager& ui);
eng::Ref<eng::Button> DebugBattleEmoteHudBtn(MobileUIManager& ui);
eng::Ref<eng::Text> DebugHudFpsPingTxt(MobileUIManager& ui);
eng::Ref<eng::Rectangle> DebugGetRightClusterRect(MobileUIManager& ui);
/// None but for 0 to 2.
eng::Ref<eng::Rectangle> DebugGetHudWeaponCardRect(MobileUIManager& ui, int idx);
/// None while the popup is closed.
eng::Ref<eng::Object> DebugGesturePopupGo(MobileUIManager& ui);
/// How far the button's image follows the finger.
glm::vec2 DebugCurrentVisualDragOffset(const AimFireHoldWidget& button);
/// None for a key that is not registered.
eng::Ref<eng::Rectangle> DebugGetHudControlRect(MobileUIManager& ui, std::string_view key);
int DebugActiveOverheadPlateCount(MobileUIManager& ui);
int DebugActiveEnemyOverheadPlateCount(MobileUIManager& ui);
int DebugActiveDamagePopupCount(MobileUIManager& ui);

void ResetDirectionalHitIndicatorsForTest(MobileUIManager& ui);
/// 0 for a hidden image.
struct DirectionalHitAlphas {
    float Top = 0, Bottom = 0, Left = 0, Right = 0, FullScreen = 0;
};
DirectionalHitAlphas DebugGetDirectionalHitAlphas(MobileUIManager& ui);

/// In pixels.
struct ReticlePositions {
    glm::vec2 Crosshair{0}, Scope{0};
};
/// None before the interface is built.
std::optional<ReticlePositions> TryGetRenderedReticlePhysicalScreenPositions(MobileUIManager& ui);

} // namespace lumivex
