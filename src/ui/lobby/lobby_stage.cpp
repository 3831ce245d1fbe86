/*
 * Builds the controls over the left part of the lobby and keeps the showroom's pose and camera in
 * step with the open tab. Build must run first: it creates the touch area under which the banner,
 * the pose bar and the slots hang, and until then Refresh and SetVisible do nothing. The button
 * handlers look the showroom up on each press, change its shared Shown state through it, and then
 * apply the tab's framing again. That framing first settles the pose, then derives the camera from
 * the screen's shape, the safe area, and whether another player, the cards or the front preview is
 * shown.
 */
#include "ui/lobby/lobby_stage.h"

#include "battle/state/weapon_titles.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/hud.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/social.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/safe_area_fit.h"
#include "ui/shell/showroom_access.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/showroom_turn.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

// ComputeShowroomStageViewportCenterX derives the hero's place from this rectangle too, so moving
// the touch area also moves the hero.
constexpr Anchors kStageArea{0.008f, 0.13f, 0.352f, 0.874f};

// The five controls of the bar share this vertical band. Their horizontal ranges leave gaps of
// 0.006, as from 0.246 to 0.252, so widening one means shifting its neighbours.
constexpr Anchors InPoseBar(float x0, float x1) { return {x0, 0.156f, x1, 0.242f}; }

void RebuildHeroFacingCamera(const ShowroomAccess& showroom) {
    showroom.Stage.RefreshShowroomHero();
    showroom.Stage.AlignShowroomToCenteredFacingYaw();
}

/// The cards tab shows the outfit; every other tab the armed hero, off the throne.
void ChoosePoseForTab(const ShowroomAccess& showroom, LobbyTab tab) {
    // A reference into the shared showroom state: assigning to it below changes the pose that the
    // rebuild uses.
    std::string& pose = showroom.Shown.ShowroomPoseKey;
    // Clears the throne flag and remembers whether it was set, so a hero who was on the throne is
    // rebuilt even if his pose key stays the same.
    bool changed = std::exchange(showroom.Shown.UseRankThroneInShowroom, false);
    if (changed && (pose.empty() || startsWithCaseless(pose, "gaddi"))) pose = kPoseArmedIdle;
    const bool wantsOutfit = tab == LobbyTab::Cards, showsOutfit = equalCaseless(pose, kPoseOutfit);
    const bool posesForCard = startsWithCaseless(pose, "card_");
    // Outside the cards tab only the outfit pose and the "card_" poses are replaced. With
    // "victory" set, for example, the Arena tab leaves the pose alone, while the Cards tab changes
    // it to the outfit.
    if (wantsOutfit ? !showsOutfit : showsOutfit || posesForCard) {
        if (wantsOutfit && showroom.Shown.TryOn.IsFrontPreviewActive)
            showroom.Previews.ClearFrontPreviewState(false);
        pose = wantsOutfit ? kPoseOutfit : kPoseArmedIdle;
        changed = true;
    }
    // Without a change the hero is neither rebuilt nor turned, so applying the framing again, as
    // after a resize, keeps the angle the player has dragged him to.
    if (changed) RebuildHeroFacingCamera(showroom);
}

} // namespace

LobbyStage::LobbyStage(MobileUIManager& ui) : _ui(ui), _slots(ui.Lobby()) {}

// The parts are children of one area and their anchors are fractions of it, so SetVisible can
// switch them together.
void LobbyStage::Build(Object& panel) {
    _lobbyStageArea = &AddTouchArea("LobbyStageArea", &panel, kStageArea)->object();
    AttachDragRotate(_lobbyStageArea);
    BuildInspectBanner(*_lobbyStageArea);
    BuildPoseBar(*_lobbyStageArea);
    AddButton("BtnWorldChat", _lobbyStageArea, "Chat",
              {.At = {0.8f, 0.805f, 0.98f, 0.88f},
               .Fill = ColCardActive,
               .Border = ColGold,
               .Icon = "ui/skinf/skin_menu_2_message.tga",
               .IconRight = 0.4f},
              [] {
                  PlayUiClick();
                  OpenV511ExpandedWorldChatModal();
              });
    _slots.Build(*_lobbyStageArea);
}

void LobbyStage::BuildInspectBanner(Object& stage) {
    const Ref<Image> banner = CreateImage("InspectBanner", &stage, {0.11f, 0.12f, 0.15f, 0.96f});
    _inspectBannerGo = &banner->object();
    // Below the ping badge and the pill of the waiting room, above the chat button.
    SetAnchors(banner, {0.16f, 0.882f, 0.98f, 0.95f});
    AddOutline(_inspectBannerGo, ColGold, 1.5f);
    _inspectBannerTxt =
        AddLabel("InspTxt", _inspectBannerGo, "Đang xem 3D",
                 {.At = {0.04f, 0.05f, 0.68f, 0.95f}, .Align = Align::MiddleLeft, .Fit = {9, 13}});
    // The banner shows another player's name, so tag reading is off and markup typed into a name
    // appears as plain characters.
    _inspectBannerTxt->setReadsTags(false);
    AddButton("BackSelfBtn", _inspectBannerGo, "Về Nhân Vật",
              {.At = {0.7f, 0.12f, 0.97f, 0.88f}, .Fill = ColGoldDark, .Border = ColGold},
              [this] { BackToOwnHero(); });
    _inspectBannerGo->setActive(false);
}

void LobbyStage::BuildPoseBar(Object& stage) {
    AttachHoldRotateButton(AddButton("StageRotLeft", &stage, "<<",
                                     {.At = InPoseBar(0.148f, 0.246f), .Border = ColCyan, .Size = 15})
                               .Button,
                           1);
    // Kept in a member because Refresh changes its label and face with the preview state.
    _stagePreviewBtn = AddButton("StageFrontPreviewBtn", &stage, "Đối Diện",
                                 {.At = InPoseBar(0.252f, 0.476f),
                                  .Fill = ColCardActive,
                                  .Border = ColGold,
                                  .Fit = {9, 13},
                                  .Icon = "ui/skinf/skin_common_camera_normal.tga",
                                  .IconRight = 0.3f},
                                 [this] { StrikePose(Pose::Front); });
    AddButton("Pose_Victory", &stage, "Ăn Mừng",
              {.At = InPoseBar(0.482f, 0.688f),
               .Border = ColGold,
               .Fit = {9, 13},
               .Icon = "ui/skinf/skin_common_xunzhang.tga",
               .IconRight = 0.31f},
              [this] { StrikePose(Pose::Victory); });
    const auto toggleGestures = [] {
        PlayUiClick();
        ToggleOriginalGesturePopup();
    };
    AddButton("StageEmoteBtn", &stage, "Động Tác",
              {.At = InPoseBar(0.694f, 0.896f),
               .Border = ColCyan,
               .Fit = {9, 13},
               .Icon = "ui/skinf/skin_pet_icon01.tga",
               .IconRight = 0.31f},
              toggleGestures);
    // The opposite sign to the left button turns the hero the other way.
    AttachHoldRotateButton(AddButton("StageRotRight", &stage, ">>",
                                     {.At = InPoseBar(0.902f, 0.998f), .Border = ColCyan, .Size = 15})
                               .Button,
                           -1);
}

void LobbyStage::SetVisible(bool visible) {
    if (_lobbyStageArea) _lobbyStageArea->setActive(visible);
}

void LobbyStage::Refresh(LumivexGameSystems& systems, const ShowroomAccess& showroom) {
    if (!_lobbyStageArea) return;
    const TryOnState& tryOn = showroom.Shown.TryOn;
    const bool tryingOn = tryOn.HasTemporaryTryOnPreview();
    // A try-on takes precedence in the label, but the face below follows the front preview alone:
    // with both active the button reads "Đang Thử Đồ" on gold.
    _stagePreviewBtn.Label->setText(tryingOn                     ? "Đang Thử Đồ"
                                    : tryOn.IsFrontPreviewActive ? "Thu Gọn"
                                                                 : "Đối Diện");
    _stagePreviewBtn.Face->setSprite(GetLuxuryGlassButtonSprite(
        tryOn.IsFrontPreviewActive ? OmbreTheme::GoldSolar : OmbreTheme::SkySapphire));

    const InspectionState& other = showroom.Shown.Inspection;
    // One banner serves both cases. Inspecting another player wins over a try-on, and a negative
    // refit level is shown as +0.
    _inspectBannerGo->setActive(other.IsInspectingRemote() || tryingOn);
    if (other.IsInspectingRemote())
        _inspectBannerTxt->setText(format("Đang xem 3D: {0} • {1} (+{2})", other.InspectedPlayerName,
                                          ShortWeaponTitle(other.InspectedWeaponId),
                                          std::max(other.InspectedRefitLevel, 0)));
    else if (tryingOn)
        _inspectBannerTxt->setText("Xem Trước: " + tryOn.PreviewTryOnLabel);

    if (LumivexDataManager* content = LumivexDataManager::Instance())
        _slots.Refresh(systems, *content, showroom.Battle.State());
}

// The inspection, the preview and the level override are reset before the hero is rebuilt. The
// framing comes last because it reads the inspection and try-on state. The header is refreshed
// even when there is no showroom.
void LobbyStage::BackToOwnHero() {
    if (const auto showroom = FindShowroom()) {
        showroom->Stage.ClearShowroomInspection(false);
        showroom->Previews.ClearFrontPreviewState(false);
        if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
            systems->PreviewRefitLevelOverride = -1;
        showroom->Stage.RefreshShowroomHero();
        ApplyShowroomFramingForTab(_ui.Lobby().Tab);
    }
    RefreshLobbyHeader();
}

// The two poses need opposite orders. Victory is set after the framing, while the front pose is
// chosen and built before it.
void LobbyStage::StrikePose(Pose pose) {
    PlayUiClick();
    CloseOriginalGesturePopup();
    const auto showroom = FindShowroom();
    if (!showroom) return;
    showroom->Stage.ClearShowroomInspection(false);
    showroom->Previews.ClearFrontPreviewState(false);
    if (pose == Pose::Victory) {
        // The framing chooses a pose of the tab's own.
        ApplyShowroomFramingForTab(_ui.Lobby().Tab);
        showroom->Stage.SetShowroomAnimationPose("victory");
    } else {
        showroom->ChooseStandingPose();
        showroom->Stage.RefreshShowroomHero();
        ApplyShowroomFramingForTab(_ui.Lobby().Tab);
        // The framing turns the hero only when it changes his pose, so he is aligned here to face
        // the camera on every press.
        showroom->Stage.AlignShowroomToCenteredFacingYaw();
    }
    RefreshLobbyHeader();
}

void LobbyStage::ApplyShowroomFramingForTab(LobbyTab tab) const {
    const auto showroom = FindShowroom();
    if (!showroom) return;
    // Must come before the camera is set up, since it may clear the front preview that is tested
    // below.
    ChoosePoseForTab(*showroom, tab);
    ShowroomFraming framing{.TargetScreenX = ComputeShowroomStageViewportCenterX(kDefaultStageCenterX),
                            .Distance = FittingDistance(),
                            .LookY = 0.43f,
                            .CamY = 0.7f,
                            .Fov = 36};
    // The distance is still the one computed for 36°, so this narrower field enlarges the hero as
    // well.
    constexpr float kCloserFov = 35;
    // The first matching case wins, so inspecting another player in the cards tab uses the
    // inspection framing. The changes apply after FittingDistance has clamped its result: a
    // distance of 5.45 becomes about 6.0 here, beyond that function's upper limit.
    if (showroom->Shown.Inspection.IsInspectingRemote()) {
        // The banner lies across the top of the stage.
        framing.Distance *= 1.1f;
        framing.LookY = 0.5f;
    } else if (tab == LobbyTab::Cards) {
        framing.Fov = kCloserFov;
        framing.Distance *= 0.93f;
        framing.LookY = 0.44f;
    } else if (showroom->Shown.TryOn.IsFrontPreviewActive) {
        framing.Fov = kCloserFov;
        framing.Distance -= 0.08f;
    }
    showroom->Stage.SetShowroomCameraNormalized(framing);
}

void LobbyStage::Refit() const {
    const auto showroom = FindShowroom();
    // Without a draft card the tab's framing is enough. With one, the card is staged again at the
    // new centre with its current head zoom, and FittingDistance plays no part.
    if (!showroom || !showroom->Shown.PreviewDraftCard) return ApplyShowroomFramingForTab(_ui.Lobby().Tab);
    showroom->Stagings.PreviewDraftAvatarCard(showroom->Shown.PreviewDraftCard,
                                              ComputeShowroomStageViewportCenterX(kDefaultStageCenterX),
                                              showroom->Shown.IsAvatarWorkshopHeadZoom, {});
}

// At distance d the view is aspect * kViewHeightPerMeter * d wide, and the stage takes
// stageFraction of that. Setting this equal to the hero's width and solving for d gives the
// result.
float LobbyStage::FittingDistance() const {
    constexpr float kViewHeightPerMeter = 0.6498394f; // 2 tan(18°), for a field of view of 36°
    constexpr float kHeroWidth = 1.66f;               // meters, with wings and weapon
    const glm::vec2 screen(_ui.SafeArea().GetEffectiveScreenSize());
    // A screen without a usable size counts as 16:9, which also avoids dividing by zero.
    const float aspect = screen.x >= 1 && screen.y >= 1 ? screen.x / screen.y : 16 / 9.0f;
    const Ref<Rectangle> safeArea = _ui.Root().SafeAreaRect();
    const float safeWidth = safeArea ? std::max(safeArea->anchorMax().x - safeArea->anchorMin().x, 0.55f) : 1;
    const float stageFraction = std::clamp(safeWidth * 0.32f, 0.22f, 0.34f);
    const float stageWidthPerMeter = std::max(aspect * kViewHeightPerMeter * stageFraction, 0.2f);
    // At 16:9 with a full safe area, 1.66 / (1.778 * 0.65 * 0.32) gives about 4.49. A 20:9 screen
    // gives 3.59, raised to 4.18, and a 4:3 screen gives 5.99, lowered to 5.45.
    return std::clamp(kHeroWidth / stageWidthPerMeter, 4.18f, 5.45f);
}

float LobbyStage::ComputeShowroomStageViewportCenterX(float fallbackX) const {
    const Ref<Rectangle> safeArea = _ui.Root().SafeAreaRect();
    if (_ui.Screen() != ScreenState::Lobby || !_lobbyStageArea || !safeArea) return fallbackX;
    // The hero stands right of the middle, clear of the accessory slots.
    constexpr float kAcrossStage = 0.56f;
    const float safeLeft = safeArea->anchorMin().x;
    const float safeWidth = std::max(safeArea->anchorMax().x - safeLeft, 0.25f);
    // With a full safe area this is 0.008 + 0.344 * 0.56, about 0.2. With a safe area from 0.05 to
    // 0.95 it is about 0.23.
    return std::clamp(safeLeft + safeWidth * (kStageArea.X0 + kStageArea.Width() * kAcrossStage), 0.16f,
                      0.3f);
}

bool LobbyStage::IsInEnhanceWorkshopPreview() const {
    const LobbyState& lobby = _ui.Lobby();
    // Relies on the order of WorkshopPage: Enhance, Fusion and Inherit pass, GemInlay and Salvage
    // do not. A page inserted before Inherit would pass as well.
    return _ui.Screen() == ScreenState::Lobby && lobby.Tab == LobbyTab::Workshop &&
           lobby.Workshop.SubTab <= WorkshopPage::Inherit;
}

} // namespace lumivex
