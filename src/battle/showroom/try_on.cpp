/*
 * Dresses the showroom hero in shop items by writing overrides into the shared ShowroomState and
 * rebuilding him, without touching his equipment. The overrides and the front view flag live
 * together in TryOnState, so assigning an empty one ends both. State is written before the rebuild
 * that reads it, and camera and yaw are set after it.
 */
#include "battle/showroom/try_on.h"

#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"

#include <algorithm>
#include <array>
#include <string>

namespace lumivex {

namespace {

// Number 07 is absent, so a position in the list is not the number in the key: index 6 gives
// card_08.
constexpr std::array<std::string_view, 8> kCardReactions{"card_01", "card_02", "card_03", "card_04",
                                                         "card_05", "card_06", "card_08", "card_09"};
constexpr float kOutfitDistance = 4.35f, kCardDistance = 4.05f;
/// Turns the hero's back to the camera far enough to show a wing.
constexpr float kWingViewTurn = 142;

ShowroomFraming CloseFraming(float targetScreenX, float distance) {
    return {.TargetScreenX = targetScreenX, .Distance = distance, .LookY = 0.42f, .Fov = 35};
}

} // namespace

void TryOn::PreviewTryOnItem(std::string_view label, std::string_view weaponId, std::string_view wingId,
                             int cardIdx, float targetScreenX) {
    if (_battle.Match->InBattle) return;
    _stage.ClearShowroomInspection(false);
    const bool showsWing = !wingId.empty();
    const bool showsGear = showsWing || !weaponId.empty();
    // A card counts as shown alone only without a weapon or wing. It then gets a reaction and the
    // nearer camera; otherwise the hero takes the armed pose and stands farther off.
    const bool showsCardAlone = cardIdx >= 0 && !showsGear;
    _shown.TryOn = {.IsFrontPreviewActive = true,
                    .PreviewTryOnLabel = std::string(label),
                    .PreviewOverrideWeaponId = std::string(weaponId),
                    .PreviewOverrideWingId = std::string(wingId),
                    .PreviewOverrideCardIdx = std::max(cardIdx, -1)};
    _shown.ShowroomPoseKey = showsGear ? kPoseArmedIdle : kPoseOutfit;
    _stage.RefreshShowroomHero();
    // The remainder keeps a card index of any size inside the list: card 10 gives 10 % 8 = 2,
    // hence card_03. The cast is sound because a negative index never gets here.
    if (showsCardAlone)
        _stage.PlayTryOnReaction(kCardReactions[static_cast<std::size_t>(cardIdx) % kCardReactions.size()]);
    _stage.SetShowroomCameraNormalized(
        CloseFraming(targetScreenX, showsCardAlone ? kCardDistance : kOutfitDistance));
    _stage.SetShowroomYaw(Showroom::kCenteredFacingYaw + (showsWing ? kWingViewTurn : 0));
}

void TryOn::ClearFrontPreviewState(bool refreshHero) {
    // Must be read before the reset below, which would make the answer false. The state is cleared
    // even in battle; just the rebuild is left out.
    const bool wasShown = _shown.TryOn.IsFrontPreviewActive || _shown.TryOn.HasTemporaryTryOnPreview();
    _shown.TryOn = {};
    _shown.ShowroomHoldRotateDir = 0;
    if (refreshHero && wasShown && !_battle.Match->InBattle) _stage.RefreshShowroomHero();
}

void TryOn::TogglePcFrontPreview(float targetScreenX, bool unarmedOutfitPose) {
    if (_battle.Match->InBattle) return;
    ShowroomFraming framing;
    // The first call opens the front view and keeps any overrides, the next one closes it and
    // drops them. On closing, character creation returns to the armed pose with its own framing,
    // while otherwise the hero sits down.
    if (!_shown.TryOn.IsFrontPreviewActive) {
        _shown.TryOn.IsFrontPreviewActive = true;
        _stage.ClearShowroomInspection(false);
        _shown.ShowroomPoseKey = unarmedOutfitPose ? kPoseUnarmedIdle : kPoseArmedIdle;
        framing = CloseFraming(targetScreenX, kOutfitDistance);
    } else if (_shown.ForceHideWingsForCharCreate) {
        _shown.TryOn = {};
        _shown.ShowroomPoseKey = kPoseArmedIdle;
        framing = {.TargetScreenX = targetScreenX, .Distance = 3.85f, .LookY = 0.58f, .CamY = 0.66f};
    } else {
        _shown.TryOn = {};
        _shown.ShowroomPoseKey = kPoseSeated;
        framing = {.TargetScreenX = targetScreenX, .LookY = 0.34f, .CamY = 0.50f};
    }
    _stage.RefreshShowroomHero();
    _stage.SetShowroomCameraNormalized(framing);
    _stage.AlignShowroomToCenteredFacingYaw();
}

} // namespace lumivex
