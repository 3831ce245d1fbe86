/*
 * Holds which class the character screen shows and turns that choice into showroom state: outfit,
 * pose, wings and camera. Whether a class has a character is asked of the game systems at each
 * call and not cached here. Methods that raise Changed set the fields and move the hero first and
 * raise it last, so listeners read finished state. A missing showroom only skips the work on the
 * hero or, for the pose toggle, the whole call.
 */
#include "ui/screens/class_choice.h"

#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "net/network_manager.h"
#include "net/network_state.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/routes/lobby.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/ui_cues.h"

namespace lumivex {
namespace {

constexpr ShowroomFraming kWholeBody{
    .TargetScreenX = CharPodiumCenterX, .Distance = 3.85f, .LookY = 0.58f, .CamY = 0.66f, .Fov = 36};
constexpr ShowroomFraming kFaceCloseUp{
    .TargetScreenX = CharPodiumCenterX, .Distance = 1.92f, .LookY = 0.86f, .CamY = 0.89f, .Fov = 34};
// Replaces only the distance of kWholeBody while the unarmed pose is shown: 3.55 in place of 3.85,
// so the camera comes nearer at the same height and angle.
constexpr float kOutfitDistance = 3.55f;

Occupation LowestCreatedClass() {
    for (const Occupation occ : kOccupations) {
        if (HasCharacter(occ)) return occ;
    }
    // Reached when no class has a character, so the result alone doesn't prove that one exists.
    return Occupation::Guardian;
}

} // namespace

bool HasCharacter(Occupation occ) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // Without the game systems the answer is false, the same as for an empty slot.
    return systems && systems->Slots().GetSavedClassSlot(occ).Created;
}

bool HasAnyCharacter() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return systems && systems->Slots().HasAnyCreatedCharacter();
}

void ClassChoice::Choose() {
    CharUnarmedPreviewPose = CharFaceZoom = false;
    IsCreatingNewCharSlot = !HasAnyCharacter();
    // CharSelectOcc keeps its value here. Past this return the game systems must exist, since
    // HasAnyCharacter is false without them; that is why the next step uses the instance
    // unchecked.
    if (IsCreatingNewCharSlot) return;
    // Signing in has loaded the hero that was played last; the battle learns of it when it is shown.
    const Occupation played = LumivexGameSystems::Instance()->ActiveProfileOccupation();
    if (HasCharacter(played))
        CharSelectOcc = played;
    else if (!HasCharacter(CharSelectOcc))
        CharSelectOcc = LowestCreatedClass();
}

void ClassChoice::ShowChosenClass() const {
    const auto showroom = FindShowroom();
    if (!showroom) return;
    showroom->Shown.ForceHideWingsForCharCreate = IsCreatingNewCharSlot;
    showroom->Battle.ApplyOccupationDefaults(CharSelectOcc);
    ApplyCharSelectShowroomFraming();
    showroom->Stage.AlignShowroomToCenteredFacingYaw();
}

void ClassChoice::ApplyCharSelectShowroomFraming() const {
    const auto showroom = FindShowroom();
    if (!showroom) return;
    showroom->Shown.UseRankThroneInShowroom = false;
    showroom->Shown.ForceHideWingsForCharCreate = IsCreatingNewCharSlot;
    // The close-up needs both flags: a CharFaceZoom left on while the roster is shown still gives
    // the whole body.
    showroom->Stage.SetShowroomCameraNormalized(IsCreatingNewCharSlot && CharFaceZoom ? kFaceCloseUp
                                                                                      : kWholeBody);
}

void ClassChoice::TogglePreviewPose() {
    const auto showroom = FindShowroom();
    if (!showroom) return;
    // This method always frames the whole body, so the zoom flag is dropped to agree with the
    // camera.
    CharFaceZoom = false;
    CharUnarmedPreviewPose = !CharUnarmedPreviewPose;
    showroom->Shown.ShowroomPoseKey = CharUnarmedPreviewPose ? kPoseUnarmedIdle : kPoseArmedIdle;
    showroom->Stage.RefreshShowroomHero();
    ShowroomFraming framing = kWholeBody;
    if (CharUnarmedPreviewPose) framing.Distance = kOutfitDistance;
    showroom->Stage.SetShowroomCameraNormalized(framing);
    showroom->Stage.AlignShowroomToCenteredFacingYaw();
    Changed.raise();
}

void ClassChoice::ResetView() {
    CharFaceZoom = CharUnarmedPreviewPose = false;
    // The flags are cleared and Changed is raised even without a showroom, unlike in
    // TogglePreviewPose.
    if (const auto showroom = FindShowroom()) {
        showroom->Shown.ShowroomPoseKey = kPoseArmedIdle;
        showroom->Stage.RefreshShowroomHero();
        ApplyCharSelectShowroomFraming();
        showroom->Stage.AlignShowroomToCenteredFacingYaw();
    }
    Changed.raise();
}

bool ClassChoice::SelectCharacter(Occupation targetOcc) {
    CharSelectOcc = ClampOccupation(targetOcc);
    IsCreatingNewCharSlot = !HasCharacter(CharSelectOcc);
    // The hero is left as he was for an empty slot. Changed is raised here because both callers
    // return at once on false; on true, raising it is left to them.
    if (IsCreatingNewCharSlot) {
        Changed.raise();
        return false;
    }
    PlayUiCharChange();
    CharFaceZoom = false;
    RenameActiveCharacter(LumivexGameSystems::Instance()->Slots().GetSavedClassSlot(CharSelectOcc).Name,
                          CharSelectOcc);
    return true;
}

void ClassChoice::PreviewCharacterSlotInCharSelect(Occupation targetOcc) {
    if (!SelectCharacter(targetOcc)) return;
    ShowChosenClass();
    Changed.raise();
}

void ClassChoice::SwitchClassAndEnterCleanMainLobby(Occupation targetOcc) {
    if (!SelectCharacter(targetOcc)) return;
    ResetLobbyUiStateForCleanClassEntry();
    if (const auto showroom = FindShowroom()) {
        // ShowChosenClass would set this flag but also frame the hero for the character screen, so
        // the lobby route clears it by itself.
        showroom->Shown.ForceHideWingsForCharCreate = false;
        showroom->Battle.ApplyOccupationDefaults(CharSelectOcc);
    }
    ShowScreen(ScreenState::Lobby);
}

void ClassChoice::BeginCreating(Occupation occ) {
    CharSelectOcc = ClampOccupation(occ);
    // Must be set before ShowChosenClass, which reads it to hide the wings and to permit the
    // close-up.
    IsCreatingNewCharSlot = true;
    // Chests and auctions deliver weapons to classes without a character too, so the profile must stay.
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
        systems->Slots().ResetAppearanceOfEmptySlot(CharSelectOcc);
    ShowChosenClass();
    Changed.raise();
}

void ClassChoice::BackToRoster() {
    IsCreatingNewCharSlot = CharFaceZoom = false;
    // The class shown before the form isn't remembered, so the roster returns to the first class
    // in kOccupations that has a character.
    CharSelectOcc = LowestCreatedClass();
    ShowChosenClass();
    Changed.raise();
}

void SwitchHeldWeapon(int slot) {
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        battle->Weapons().Slots().SwitchToWeaponSlot(slot, true);
}

void RenameActiveCharacter(const std::string& name, Occupation occ) {
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    if (!network || !network->State().ActiveCharacter) return;
    network->State().ActiveCharacter->Name = name;
    network->State().ActiveCharacter->Occupation = occ;
}

} // namespace lumivex
