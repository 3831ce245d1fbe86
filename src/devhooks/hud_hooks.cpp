/*
 * Steps the battle HUD, triggers its popups and feeds, imitates touches and measures what is
 * displayed. Actions go straight to the HUD's groups, while most probes find widgets by object
 * name in the battle screen's panel. A few search the whole canvas instead, because what they look
 * for isn't looked up through that panel. Probes read the current state, so step the HUD first if
 * a change has to show.
 */
#include "devhooks/hud_hooks.h"

#include "battle/battle_controller.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/state/battle_state.h"
#include "engine/text.h"
#include "ui/features.h"
#include "ui/hud/hud_groups.h"
#include "ui/hud/touch_widgets.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/screen_switch.h"

#include <algorithm>

namespace lumivex {

namespace {

hud::Groups& GroupsOf(MobileUIManager& ui) { return ui.Features().Hud.Groups(); }

template <class T> eng::Ref<T> HudComponent(MobileUIManager& ui, std::string_view name) {
    const eng::Ref<eng::Object> widget = DebugHudWidget(ui, name);
    return widget ? widget->get<T>() : nullptr;
}

// Counts the layer's own children that are active and whose name starts with the prefix. Hidden
// ones are left out, so the number is what is displayed and not what exists.
int CountShownOverhead(MobileUIManager& ui, std::string_view namePrefix) {
    const auto children = DebugHudWidget(ui, "OverheadWorldLayer")->children();
    return static_cast<int>(std::ranges::count_if(children, [&](const auto& child) {
        return child->active() && child->name().starts_with(namePrefix);
    }));
}

} // namespace

void DebugStepBattleHudForVerification(MobileUIManager& ui, float dt) {
    ui.Features().Hud.UpdateBattleHudLive(dt);
}

void DebugSetTabScoreboardForVerification(MobileUIManager& ui, bool open) {
    GroupsOf(ui).Scoreboard.SetPinned(open);
}

void DebugPushKillFeedForVerification(MobileUIManager& ui, std::string_view killer, std::string_view victim,
                                      BattleTeam team, std::string_view iconPath) {
    GroupsOf(ui).Kills.HandleKillFeed(killer, victim, team, iconPath);
}

void DebugOpenGesturePopupForVerification(MobileUIManager& ui) {
    GroupsOf(ui).Gestures.OpenOriginalGesturePopup();
}

void DebugShowMatchEndCardFlipForVerification(MobileUIManager& ui, bool win, int revealChosenCount) {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!battle) return;
    battle->Combat().End().FinishMatch(win);
    hud::Settlement& settlement = GroupsOf(ui).Result;
    // Ending the match may already have brought up the settlement. The check keeps the result from
    // being handled twice.
    if (!settlement.IsShown()) settlement.HandleMatchFinished(battle->State(), win);
    // Takes cards from 0 upwards, and at least one. A count of 0 takes card 0, a count of 2 takes
    // cards 0 and 1, and a count above `kMatchCards` takes them all.
    for (int card = 0; card < std::clamp(revealChosenCount, 1, kMatchCards); ++card)
        settlement.TakeCard(card);
    // With a single chosen card the others stay unrevealed, so that state can be staged too.
    if (revealChosenCount > 1) settlement.RevealRemainingMatchCards();
}

void DebugSimulate360DragForVerification(AimFireHoldWidget& button, const glm::vec2& screenStart,
                                         const glm::vec2& screenDragTo, bool releaseAfter) {
    // The press position stays at the start throughout, while the position moves on below.
    eng::PointerEvent event{.pointer = 9001, .position = screenStart, .pressPosition = screenStart};
    button.pointerDown(event);
    event.position = screenDragTo;
    // The whole path is one drag step: from (100, 100) to (160, 100) the delta is (60, 0).
    event.delta = screenDragTo - screenStart;
    button.drag(event);
    button.ApplyVisual360Follow(screenDragTo, true);
    // Without the release the button stays pressed after the call, which allows the held state to
    // be inspected. The caller then has to end the press.
    if (releaseAfter) button.pointerUp(event);
}

// The base of the named HUD probes. It is none while the battle panel doesn't exist or holds no
// object of that name.
eng::Ref<eng::Object> DebugHudWidget(MobileUIManager& ui, std::string_view name) {
    const eng::Ref<eng::Object> panel = ui.Screens().Panel(ScreenState::Battle);
    return panel ? panel->findInSubtree(name) : nullptr;
}

eng::Ref<AimFireHoldWidget> DebugFireBtnWidget(MobileUIManager& ui) {
    return HudComponent<AimFireHoldWidget>(ui, "FireBtn");
}
eng::Ref<AimFireHoldWidget> DebugLeftFireBtnWidget(MobileUIManager& ui) {
    return HudComponent<AimFireHoldWidget>(ui, "LeftFireBtn");
}
eng::Ref<AimFireHoldWidget> DebugAdsBtnWidget(MobileUIManager& ui) {
    return HudComponent<AimFireHoldWidget>(ui, "AdsBtn");
}
eng::Ref<VirtualJoystickWidget> DebugJoystickWidget(MobileUIManager& ui) {
    return HudComponent<VirtualJoystickWidget>(ui, "JoystickZone");
}
eng::Ref<eng::Button> DebugSwapWeaponBtn(MobileUIManager& ui) {
    return HudComponent<eng::Button>(ui, "SwapBtn");
}
eng::Ref<eng::Button> DebugBattleEmoteHudBtn(MobileUIManager& ui) {
    return HudComponent<eng::Button>(ui, "EmoteHudBtn");
}
eng::Ref<eng::Text> DebugHudFpsPingTxt(MobileUIManager& ui) { return HudComponent<eng::Text>(ui, "FpsPing"); }
eng::Ref<eng::Rectangle> DebugGetRightClusterRect(MobileUIManager& ui) {
    return HudComponent<eng::Rectangle>(ui, "RightThumbCluster");
}
eng::Ref<eng::Rectangle> DebugGetHudWeaponCardRect(MobileUIManager& ui, int idx) {
    return HudComponent<eng::Rectangle>(ui, eng::format("HudWpn_{0}", idx));
}

eng::Ref<eng::Object> DebugGesturePopupGo(MobileUIManager& ui) {
    // Searched from the canvas down, so the overlay is found wherever it hangs in the tree.
    return ui.Root().CanvasObject()->findInSubtree("OriginalGesturePopupOverlay");
}

glm::vec2 DebugCurrentVisualDragOffset(const AimFireHoldWidget& button) {
    return button.TargetVisualOffset();
}

eng::Ref<eng::Rectangle> DebugGetHudControlRect(MobileUIManager& ui, std::string_view key) {
    // The key is the one under which the HUD's controls are registered, which needn't be an object
    // name.
    const HudControl* control = GroupsOf(ui).Controls.Find(key);
    return control ? control->Rect : nullptr;
}

int DebugActiveOverheadPlateCount(MobileUIManager& ui) { return CountShownOverhead(ui, "OverheadPlate_"); }
int DebugActiveEnemyOverheadPlateCount(MobileUIManager& ui) {
    // Asks the overhead group for its own count, unlike the probes beside it, which count objects
    // by name.
    return GroupsOf(ui).Overhead.EnemyPlateCount();
}
int DebugActiveDamagePopupCount(MobileUIManager& ui) { return CountShownOverhead(ui, "DmgPop_"); }

void ResetDirectionalHitIndicatorsForTest(MobileUIManager& ui) { GroupsOf(ui).Hits.Reset(); }

DirectionalHitAlphas DebugGetDirectionalHitAlphas(MobileUIManager& ui) {
    const auto alpha = [&](std::string_view name) {
        const eng::Ref<eng::Object> image = ui.Root().CanvasObject()->findInSubtree(name);
        // An image that is missing or switched off counts as 0, even if its colour still holds an
        // alpha from earlier.
        return image && image->active() ? image->get<eng::Image>()->color().a : 0.0f;
    };
    return {alpha("DirHitEdge_Top"), alpha("DirHitEdge_Bottom"), alpha("DirHitEdge_Left"),
            alpha("DirHitEdge_Right"), alpha("DamageVig")};
}

std::optional<ReticlePositions> TryGetRenderedReticlePhysicalScreenPositions(MobileUIManager& ui) {
    const eng::Ref<eng::Canvas> canvas = ui.Root().Canvas();
    if (!canvas) return std::nullopt;
    // The reticle is aligned and the layout forced before any position is read. Without this the
    // positions could date from before the alignment.
    ui.Features().Hud.AlignBattleReticleToPhysicalScreenCenter();
    eng::forceLayout();
    // Converts canvas pixels to physical screen pixels. For a canvas of 960 x 540 on a screen of
    // 1920 x 1080 the scale is 2, so (480, 270) becomes (960, 540). The lower limit of 1 prevents
    // a division by zero while the canvas has no size.
    const glm::vec2 scale =
        glm::vec2(ui.SafeArea().GetEffectiveScreenSize()) / glm::max(canvas->pixelSize(), 1.0f);
    const auto pixelOf = [&](std::string_view name) {
        return eng::worldToScreen(DebugHudWidget(ui, name)->position(), canvas->camera()) * scale;
    };
    return ReticlePositions{pixelOf("Crosshair"), pixelOf("ScopeLens")};
}

} // namespace lumivex
