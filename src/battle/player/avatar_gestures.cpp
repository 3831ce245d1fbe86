/*
 * Finds the gesture that a chat text names and plays it on the right animator. In battle, a
 * gesture that starts is also announced to a shared room; in the showroom it stays local. Both
 * halves use the official gesture table, whose row order decides which match wins and which number
 * is sent.
 */
#include "battle/player/avatar_gestures.h"

#include "battle/showroom/showroom.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <algorithm>
#include <string>

namespace lumivex {

std::string_view ResolveGestureClipFromChatText(std::string_view chatText) {
    // The text is put in lower case but the table isn't, so a key or trigger with capitals would
    // never match.
    const std::string text = eng::lower(eng::composed(eng::trim(chatText)));
    if (text.empty()) return {};

    // Whole texts go first, or "/hi" of an earlier row would take "/hiphop".
    const auto equals = [&](std::string_view alias) { return text == alias; };
    for (const OfficialGestureOption& gesture : OfficialOriginalAvatarGestures()) {
        if (equals("/" + std::string(gesture.ClipKey)) || std::ranges::any_of(gesture.ChatTriggers, equals))
            return gesture.ClipKey;
    }
    // The second pass looks inside longer messages. A clip key needs its square brackets there,
    // while a trigger counts anywhere, even within a word. The first matching row wins.
    const auto contains = [&](std::string_view alias) { return text.find(alias) != std::string::npos; };
    for (const OfficialGestureOption& gesture : OfficialOriginalAvatarGestures()) {
        if (contains("[" + std::string(gesture.ClipKey) + "]") ||
            std::ranges::any_of(gesture.ChatTriggers, contains))
            return gesture.ClipKey;
    }
    return {};
}

bool AvatarGestures::TriggerOriginalAvatarGesture(std::string_view gestureClipKey) {
    if (gestureClipKey.empty()) return false;
    if (!_state.Match->InBattle) {
        const eng::Ref<PdeSkeletonAnimator> animator = _showroom.Animator();
        return animator && animator->PlayOriginalGesture(gestureClipKey);
    }
    const HeroMotion& motion = *_state.Motion;
    const bool busy = motion.Wing.IsWingFlying || motion.RollTimer > 0 || motion.Dash.SpurtDashTimer > 0;
    if (busy || !_state.Vitals->PlayerAlive || !_state.Body->PlayerAnimator) return false;
    // Aim ends before the clip is tried, so it stays cancelled even if the clip can't play.
    if (_state.Aim->SniperHoldAimActive || _state.Input->AimToggled) _scope.CancelAim();
    if (!_state.Body->PlayerAnimator->PlayOriginalGesture(gestureClipKey)) return false;
    const auto gestures = OfficialOriginalAvatarGestures();
    const auto played = std::ranges::find(gestures, gestureClipKey, &OfficialGestureOption::ClipKey);
    // The room receives the row number, so reordering the table changes what is sent. A clip
    // outside the table plays here, returns true and is not sent.
    if (played != gestures.end() && IsSharedRoom(_state))
        ConnectedRoom(_state)->Send<RoomActionVfx>(
            GestureAction{static_cast<int>(played - gestures.begin()), _state.Loadout->ActiveWeaponSlot});
    return true;
}

} // namespace lumivex
