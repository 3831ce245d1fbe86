/*
 * Shows the hero on the left and, on the right, either the roster of existing characters or the
 * form for a new one. Both work on one shared class choice and never call each other: whatever
 * changes the choice raises its signal, and the screen answers by updating the preview button and
 * building the right side anew. The screen has to be built before it is entered. Entering settles
 * the choice first, then prepares the showroom, then draws.
 */
#include "ui/screens/char_select_screen.h"

#include "net/cloud_service.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/showroom_access.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/showroom_turn.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

namespace {

/// The hero's stage ends here and the right panel begins.
constexpr float kStageRight = 0.44f;

constexpr Anchors InViewBar(float x0, float x1) { return {x0, 0.095f, x1, 0.15f}; }

// The online connections are closed before the login screen appears. Without a cloud service the
// screen changes all the same.
void BackToLogin() {
    if (LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance())
        cloud->DisconnectAllOnlineSockets();
    ShowScreen(ScreenState::Login);
}

} // namespace

CharSelectScreen::CharSelectScreen(MobileUIManager& ui) : _roster(ui.Modals(), _choice), _form(ui, _choice) {
    _choiceChanged = _choice.Changed.subscribe([this] {
        RefreshCharPreviewBarUi();
        RebuildCharRightPanel();
    });
}

Ref<Object> CharSelectScreen::BuildCharSelectScreen(Object& safeArea) {
    const Ref<Object> panel = CreateFullscreenPanel("CharSelectScreen", &safeArea);
    // The touch area ends where the right panel begins, so dragging over the form or the roster
    // doesn't turn the hero.
    AttachDragRotate(&AddTouchArea("CharDragStage", panel, {0, 0, kStageRight, 1})->object());
    AddButton("BackLoginBtn", panel, "Đăng Nhập",
              {.At = {0.02f, 0.9f, 0.16f, 0.97f},
               .Border = ColTextDim,
               .Size = 14,
               .Icon = "ui/skinf/skin_button_icon_back.tga"},
              BackToLogin);
    BuildViewControls(*panel);
    AddLabel("SwipeHint", panel, "Kéo trái / phải hoặc bấm << >> để xoay 3D",
             {.At = {0.08f, 0.036f, 0.42f, 0.088f}, .Ink = InkGold});
    // Only the children of this card are replaced later. The card itself stays, and with it
    // whatever is attached to it.
    _charRightContainer = &AddCard("CharRightPanel", panel,
                                   {.At = {kStageRight, 0.04f, 0.98f, 0.96f},
                                    .Fill = ColBgDeep,
                                    .Outline = ColGold,
                                    .Thickness = 2.2f})
                               ->object();
    return panel;
}

void CharSelectScreen::BuildViewControls(Object& panel) {
    const auto togglePose = [this] {
        PlayUiClick();
        _choice.TogglePreviewPose();
    };
    const auto resetView = [this] {
        PlayUiClick();
        _choice.ResetView();
    };
    // The two buttons differ in the sign of the direction: 1 here, -1 for the one on the right.
    AttachHoldRotateButton(AddButton("CharRotLeft", &panel, "<<",
                                     {.At = InViewBar(0.09f, 0.138f), .Border = ColCyan, .Size = 14})
                               .Button,
                           1);
    _charPreviewBtn = AddButton("CharFrontPreviewBtn", &panel, "Xem Trước",
                                {.At = InViewBar(0.146f, 0.292f),
                                 .Fill = ColCardActive,
                                 .Border = ColGold,
                                 .Size = 13,
                                 .Fit = {9, 13},
                                 .Icon = "ui/skinf/skin_common_camera_normal.tga"},
                                togglePose);
    AddButton("CharResetViewBtn", &panel, "Gốc",
              {.At = InViewBar(0.3f, 0.354f), .Border = ColTextDim, .Size = 13}, resetView);
    AttachHoldRotateButton(AddButton("CharRotRight", &panel, ">>",
                                     {.At = InViewBar(0.362f, 0.41f), .Border = ColCyan, .Size = 14})
                               .Button,
                           -1);
}

void CharSelectScreen::Enter() {
    // Comes first, because the wings below depend on whether a character is being created.
    // Forgetting the name keeps text from an earlier visit out of the form.
    _choice.Choose();
    _form.ForgetTypedName();
    if (const auto showroom = FindShowroom()) {
        showroom->ClearPreviews();
        showroom->ChooseStandingPose();
        showroom->Shown.ForceHideWingsForCharCreate = _choice.IsCreatingNewCharSlot;
        showroom->Stage.SetShowroomVisible(true);
        showroom->Battle.EnterShowroomMode();
    }
    _choice.ShowChosenClass();
    // Drawn directly, so the first view doesn't depend on a change being signalled.
    RefreshCharPreviewBarUi();
    RebuildCharRightPanel();
}

void CharSelectScreen::RefreshCharPreviewBarUi() {
    // The choice can change before the screen is built, when there is no button yet.
    if (!_charPreviewBtn.Button) return;
    const bool previewing = _choice.CharUnarmedPreviewPose;
    _charPreviewBtn.Label->setText(previewing ? "Đang Xem Trang Phục" : "Xem Trước");
    _charPreviewBtn.Face->setSprite(
        GetLuxuryGlassButtonSprite(previewing ? OmbreTheme::GoldSolar : OmbreTheme::SkySapphire));
}

void CharSelectScreen::RebuildCharRightPanel() {
    if (!_charRightContainer) return;
    ClearChildren(_charRightContainer);
    // The class is used as an index throughout the panel, so it is brought into range before
    // anything reads it.
    _choice.CharSelectOcc = ClampOccupation(_choice.CharSelectOcc);
    // A class that has its character can't be created again. This also leads from the form to the
    // roster once a new character is saved.
    if (HasCharacter(_choice.CharSelectOcc)) _choice.IsCreatingNewCharSlot = false;
    if (const auto showroom = FindShowroom())
        showroom->Shown.ForceHideWingsForCharCreate = _choice.IsCreatingNewCharSlot;
    // Without a single character the form appears even if nobody asked for a new one, since the
    // roster would be empty.
    if (!_choice.IsCreatingNewCharSlot && HasAnyCharacter())
        _roster.Build(*_charRightContainer);
    else
        _form.Build(*_charRightContainer);
}

} // namespace lumivex
