/*
 * Stages a hero other than the equipped one: a player from the leaderboard or the draft of an
 * avatar card. Each staging first writes the shared ShowroomState, then has the stage rebuild the
 * hero from it and moves the camera. Clearing a draft undoes its fields in the same order.
 */
#include "battle/showroom/showroom_stagings.h"

#include "avatar/card_portraits.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "progression/social/leaderboard.h"

#include <algorithm>
#include <string>
#include <utility>

namespace lumivex {

void ShowroomStagings::InspectLeaderboardEntry(const LeaderboardEntryInfo& entry) {
    if (entry.IsLocalPlayer) {
        _stage.ClearShowroomInspection(false);
        _stage.StepDownFromThroneToHoldWeapon(_battle.Loadout->ActiveWeaponSlot);
        return;
    }
    // The whole inspection is replaced, so nothing of the player inspected before remains. A
    // non-empty name is what makes it count as an inspection. Without a gender the lowest bit of
    // the card index decides: card 4 gives 0, card 7 gives 1.
    _shown.Inspection = {.InspectedPlayerName = entry.PlayerName,
                         .InspectedWeaponId = entry.WeaponId,
                         .InspectedWingId = entry.WingMeshId,
                         .InspectedRefitLevel = entry.WeaponRefitLevel,
                         .InspectedCardIndex = entry.CardIndex,
                         .InspectedOcc = entry.Occupation,
                         .InspectedRankTier = std::max(entry.RankTier, 1),
                         .InspectedGender = entry.Gender >= 0 ? entry.Gender : entry.CardIndex & 1,
                         .InspectedForm = entry.FormIndex};
    _shown.ShowroomPoseKey = kPoseBattleIdle;
    _stage.RefreshShowroomHero(true);
    _stage.SetShowroomYaw(146);
    _stage.SetShowroomCameraNormalized({.Distance = 4.88f, .LookY = 0.3f, .CamY = 0.48f});
}

void ShowroomStagings::PreviewDraftAvatarCard(AvatarCardRef draft, float targetScreenX, bool zoomHead,
                                              std::string_view reactionKey) {
    if (!draft || _battle.Match->InBattle) return;
    // The pose is read from the draft before the next statement moves the draft away. An emotion
    // index below 1 falls back to the outfit pose.
    _shown.ShowroomPoseKey =
        draft->EmotionIndex >= 1 ? ResolveEmotionPoseKey(draft->EmotionIndex) : std::string(kPoseOutfit);
    _shown.PreviewDraftCard = std::move(draft);
    _shown.IsAvatarWorkshopHeadZoom = zoomHead;
    _shown.UseRankThroneInShowroom = false;
    _stage.RefreshShowroomHero();

    const ShowroomFraming head{
        .TargetScreenX = targetScreenX, .Distance = 2.38f, .LookY = 0.88f, .CamY = 0.95f, .Fov = 32};
    const ShowroomFraming body{.TargetScreenX = targetScreenX, .LookY = 0.4f};
    _stage.SetShowroomCameraNormalized(zoomHead ? head : body);
    if (!reactionKey.empty()) _stage.PlayTryOnReaction(reactionKey);
}

void ShowroomStagings::ClearDraftAvatarCardPreview(bool refreshHero, float targetScreenX) {
    // Noted before the fields are cleared, since afterwards nothing tells whether a preview was
    // up.
    const bool wasShown = _shown.PreviewDraftCard || _shown.IsAvatarWorkshopHeadZoom;
    _shown.PreviewDraftCard = nullptr;
    _shown.IsAvatarWorkshopHeadZoom = false;
    // In battle the draft is still dropped, but camera and hero are left alone.
    if (!wasShown || _battle.Match->InBattle) return;
    _stage.SetShowroomCameraNormalized({.TargetScreenX = targetScreenX});
    if (!refreshHero) return;
    _stage.RefreshShowroomHero();
    _stage.AlignShowroomToCenteredFacingYaw();
}

} // namespace lumivex
