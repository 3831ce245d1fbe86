/*
 * Shows a grid of gestures over the battle or the lobby and plays the one that is tapped. Opening
 * removes any earlier popup and builds a dimming layer, a box on it and a card for each gesture;
 * `_overlay` refers to that layer and so stands for the whole popup. The cards lead to `Play`,
 * which closes the popup before it starts the gesture.
 */
#include "ui/hud/gesture_popup.h"

#include "battle/battle_controller.h"
#include "battle/player/avatar_gestures.h"
#include "battle/player/player_facade.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/try_on.h"
#include "battle/state/battle_tables.h"
#include "ui/hud/hud_label.h"
#include "ui/hud/hud_sprites.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/sprites/frosted.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex::hud {

namespace {

Placement GridCell(int index, int count) {
    constexpr int kColumns = 7;
    constexpr float kCellWidth = 0.12742858f, kColumnStep = 0.13742858f, kRowGap = 0.022f;
    const float rows = Number(std::max(2, (count + kColumns - 1) / kColumns));
    const float height = (0.81f - kRowGap * (rows - 1)) / rows;
    const float left = 0.024f + kColumnStep * Number(index % kColumns);
    const float top = 0.852f - Number(index / kColumns) * (height + kRowGap);
    return {left, top - height, left + kCellWidth, top};
}

// Clears a leftover inspection or preview first, then frames and turns the hero for the current
// tab, so that the gesture is seen from the front.
void PrepareShowroom(ShowroomFacade& showroom, LobbyTab tab) {
    showroom.Stage().ClearShowroomInspection(true);
    showroom.Previews().ClearFrontPreviewState(true);
    ApplyShowroomFramingForTab(tab);
    showroom.Stage().AlignShowroomToCenteredFacingYaw();
    RefreshLobbyHeader();
}

} // namespace

void GesturePopup::ToggleOriginalGesturePopup() {
    if (_overlay)
        CloseOriginalGesturePopup();
    else
        OpenOriginalGesturePopup();
}

// Without a safe area nothing is built, though an earlier popup is already gone by then.
void GesturePopup::OpenOriginalGesturePopup() {
    CloseOriginalGesturePopup();
    const eng::Ref<eng::Rectangle> safeArea = _ui.Root().SafeAreaRect();
    if (!safeArea) return;
    const auto dismiss = [this] {
        PlayUiClick();
        CloseOriginalGesturePopup();
    };
    const ImageRef dim =
        AddImage("OriginalGesturePopupOverlay", ObjectOf(safeArea), {}, {0.01f, 0.04f, 0.12f, 0.42f});
    DimPastSafeArea(*dim);
    // The dimming layer is itself a button, so a tap beside the box closes the popup just as the
    // close button does.
    MakeButton(*dim, dismiss, eng::Button::Transition::None);
    _overlay = _ui.Season().Cover = ObjectOf(dim);

    // In the lobby the box keeps to the right, so that the hero stays in view.
    const Placement placement = _ui.Screen() == ScreenState::Lobby
                                    ? Placement(0.382f, 0.145f, 0.986f, 0.855f)
                                    : Placement(0.165f, 0.155f, 0.835f, 0.845f);
    eng::Object& box = Blocking(AddSliced("GestureWheelBox", _overlay, placement, kWhite,
                                          GetV50FrostedMovementPanelSprite(true)))
                           ->object();
    const auto gestures = OfficialOriginalAvatarGestures();
    const int count = static_cast<int>(gestures.size());
    AddText("GestureHdr", &box, {0.035f, 0.875f, 0.895f, 0.972f},
            eng::format("ĐỘNG TÁC & BIỂU CẢM CHAT GỐC ({0} ĐỘNG TÁC)", count),
            {.Size = 16, .Tint = InkGold, .Align = eng::Align::MiddleLeft, .FitMin = 11, .FitMax = 16});
    const ButtonRef close = CreateCleanCloseButton("CloseGesturePopup", &box, false, dismiss);
    Place(*close->object().rectangle(), {0.918f, 0.878f, 0.974f, 0.97f});
    for (int i = 0; i < count; ++i) AddGestureButton(box, gestures[i], GridCell(i, count));
}

void GesturePopup::AddGestureButton(eng::Object& box, const OfficialGestureOption& gesture,
                                    const Placement& placement) {
    const ImageRef card = AddHudCard(eng::format("GestureBtn_{0}", gesture.ClipKey), &box, placement,
                                     {0.08f, 0.2f, 0.44f, 0.92f});
    Outlined(card, {0.45f, 0.88f, 1, 0.78f}, 1.4f);
    // The gesture table is static, so the handler may keep a reference into it.
    MakeButton(*card, [this, &gesture] { Play(gesture); });
    const SpriteRef icon = ArchiveSprite(gesture.IconPath);
    // A gesture whose icon can't be found shows the emblem instead of an empty card.
    AddHudIcon("Ic", ObjectOf(card), {0.14f, 0.28f, 0.86f, 0.93f}, icon ? icon : GetLumivexEmblemSprite());
    AddText("Lbl", ObjectOf(card), {0.04f, 0.03f, 0.96f, 0.27f}, gesture.DisplayName,
            {.Size = 11, .FitMin = 8, .FitMax = 11});
}

// `gesture` stays valid after the popup is closed, because it refers to the static table and not
// to the card. Without a battle controller the popup just closes; the toast appears only if the
// gesture was really triggered.
void GesturePopup::Play(const OfficialGestureOption& gesture) {
    PlayUiClick();
    CloseOriginalGesturePopup();
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!battle) return;
    if (_ui.Screen() == ScreenState::Lobby) PrepareShowroom(battle->Showroom(), _ui.Lobby().Tab);
    if (battle->Player().Gestures().TriggerOriginalAvatarGesture(gesture.ClipKey))
        ShowToast(eng::format("Động tác gốc: {0}", gesture.DisplayName));
}

// `_overlay` is not reset here: the toggle and `Root` rely on the reference reading as empty once
// its object is destroyed. Opening calls this even when no popup exists, so the pointer passed on
// may be null.
void GesturePopup::CloseOriginalGesturePopup() { eng::destroy(_overlay.get()); }

} // namespace lumivex::hud
