/*
 * Advances the battle by one frame. Step limits the frame time, follows the room, switches the
 * scene's pause and then runs either the countdown, or the clock and after it the features.
 * LateStep moves look, camera and crosshair once everything stands in its place. Both do nothing
 * to the match unless it is running, and they share MatchProgress with the rest of the battle,
 * while overtime, ping timer and the park's next reward are kept here between frames.
 */
#include "battle/match/match_frame.h"

#include "audio/sound_synthesizer.h"
#include "audio/voice_chat_controller.h"
#include "battle/arena/visibility.h"
#include "battle/bots/bot_frame.h"
#include "battle/bots/bots_facade.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objectives.h"
#include "battle/modes/pickups.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/zones.h"
#include "battle/player/player_facade.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/free_for_all.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/sync/outbound.h"
#include "battle/sync/room_events.h"
#include "battle/sync/sync_facade.h"
#include "battle/view/battle_camera.h"
#include "battle/view/crosshair.h"
#include "battle/view/touch_look.h"
#include "battle/view/view_facade.h"
#include "models/animation/skeleton_animator.h"
#include "models/effects/vfx_instance.h"
#include "net/match_claims.h"
#include "net/network_manager.h"
#include "net/sockets/channel_socket.h"
#include "progression/game_systems.h"
#include "progression/wallet.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

namespace {

constexpr int kParkRewardGold = 500, kParkRewardExp = 1000;
constexpr float kPingIntervalSeconds = 4;

/// Whom the simulated callouts could come from. Nobody fights in the park.
bool HasTeammates(const BattleState& state) {
    if (IsSocialParkMode(*state.Setup)) return false;
    for (const BotActor& actor : *state.Actors) {
        if (!IsEnemyOfLocalPlayer(state, actor)) return true;
    }
    return false;
}

} // namespace

void MatchFrame::ResetForMatch() {
    _overtime = 0;
    // Periods already spent are not paid again: after 2.4 periods in the park the floor is 2, and
    // the next reward is due at the end of the third.
    const double periodsSpent = std::floor(_state.Setup->ParkStayElapsedSeconds / kParkPeriodSeconds);
    _parkNextPeriodAnchorSec = (periodsSpent + 1) * kParkPeriodSeconds;
}

/// The others play on behind the pause card, and a host who stood still would stop their bots too.
bool MatchFrame::IsPaused() const { return _state.Match->IsPaused && !IsSharedRoom(_state); }

bool MatchFrame::IsRunning() const {
    return _state.Match->InBattle && !IsPaused() && !_state.Match->IsMatchEnded;
}

/// Effects and animators step themselves. The looks of running buffs would end before the buffs, and
/// everybody would run on the spot.
void MatchFrame::PauseScene() {
    const bool paused = IsPaused();
    // Acts only when the pause begins or ends, so the search through the whole scene does not run
    // in every frame.
    if (std::exchange(_sceneIsPaused, paused) == paused || !_state.Match->BattleRoot) return;
    for (const auto& effect : _state.Match->BattleRoot->getAllInSubtree<PdeVfxInstance>(true))
        effect->setEnabled(!paused);
    for (const auto& animator : _state.Match->BattleRoot->getAllInSubtree<PdeSkeletonAnimator>(true))
        animator->setEnabled(!paused);
}

void MatchFrame::Step(float frameSeconds) {
    // Everything below is stepped with the limited time. The full time is needed only for the
    // clock in a connected room.
    const float dt = std::min(frameSeconds, kMaxStep);
    if (!_state.Match->InBattle) _folders.Showroom.Stage().Step(dt);
    // Before the match, too, it listens for who plays in it.
    _folders.Sync.Receiver().EnsureOnlineBattleEventsBound();
    // Behind the pause card too: a match that stands still without its room goes on when the room is back.
    if (_state.Match->InBattle) _folders.Sync.Receiver().FollowRoom();
    // Must come before the return below, since a paused match is not running and its effects would
    // never be switched off.
    PauseScene();
    if (!IsRunning()) return;
    CountFreeForAllScores(_state);
    _folders.Sync.Sender().StepOnlineRoomStateSync(dt);

    MatchProgress& match = *_state.Match;
    if (ConnectedRoom(_state)) {
        // The other members' clocks went on during a long frame or a pause.
        float& clock =
            match.IsInPreMatchCountdown() ? match.PreMatchCountdownRemaining : match.MatchTimeRemaining;
        // Takes off what the limit cut away. In a frame of 0.3 s, dt is 0.05, so 0.25 goes here
        // and 0.05 in the clock's own step. The lower bound leaves up to one dt on the clock: from
        // 0.1 it falls to 0.05, not to 0, so that StepCountdown or StepMatchClock still makes the
        // last step and handles the end.
        clock = std::max(clock - (frameSeconds - dt), std::min(clock, dt));
    }
    // The match clock, objectives and bots wait until the countdown is over.
    if (match.IsInPreMatchCountdown()) {
        StepCountdown(dt);
        return;
    }
    // The park's clock cannot end the match. In other modes a match that has just ended skips the
    // features in the same frame.
    if (IsSocialParkMode(*_state.Setup))
        StepParkClock(dt);
    else if (!StepMatchClock(dt))
        return;
    StepChannelPing(dt);
    StepFeatures(dt);
    LumivexVoiceChatController::EnsureInstance()->StepVoiceSimulation(dt, HasTeammates(_state));
}

void MatchFrame::LateStep(float frameSeconds) {
    if (!IsRunning() || !_state.Aim->MainCamera || !_state.Body->PlayerGo) return;
    // The lower limit keeps a frame without measurable time from passing a zero step to the
    // smoothing.
    const float dt = std::clamp(frameSeconds, 0.001f, kMaxStep);
    // The order counts: the look turns the aim, the camera follows it, and the crosshair then
    // searches with the camera in its new place.
    _folders.View.Look().ConsumeAndSmoothTouchLook(dt, false);
    _folders.View.Camera().UpdateCamera(dt);
    _folders.View.Targeting().RefreshCrosshairEnemyTarget(dt);
}

/// The bots stand and idle meanwhile: their animators step themselves.
void MatchFrame::StepCountdown(float dt) {
    MatchProgress& match = *_state.Match;
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    match.PreMatchCountdownRemaining = std::max(0.0f, match.PreMatchCountdownRemaining - dt);
    const int digit = match.PreMatchCountdownSecondsDisplay();
    // Remembering the last digit makes each one sound once, although it is shown for many frames.
    if (digit >= 1 && digit != match.LastPreMatchTickSec) {
        match.LastPreMatchTickSec = digit;
        if (sound) sound->PlayCountdownTick(digit);
    }
    // Reached once per match, because the next frame finds the countdown over and takes the other
    // branch in Step.
    if (!match.IsInPreMatchCountdown()) {
        match.PreMatchCountdownRemaining = 0;
        if (sound) sound->PlayMatchStart();
        _state.Events->OnSupplyPickupToast.raise("KHAI CHIẾN! XUNG PHONG!");
    }
    // The hero is stepped during the countdown too, and with him the tracers. The other features
    // follow with StepFeatures.
    _folders.Player.UpdatePlayer(dt);
    _folders.Effects.UpdateTracers(dt);
}

void MatchFrame::StepParkClock(float dt) {
    MatchSetup& park = *_state.Setup;
    // Set back to the full period in every frame, so it never runs out.
    _state.Match->MatchTimeRemaining = kParkPeriodSeconds;
    park.ParkStayElapsedSeconds += dt;
    // A step is at most kMaxStep long, far less than a period, so no more than one reward can fall
    // due in it.
    if (park.ParkStayElapsedSeconds < _parkNextPeriodAnchorSec) return;

    _parkNextPeriodAnchorSec += kParkPeriodSeconds;
    ++park.ParkPeriodicRewardsEarned;
    if (auto* systems = LumivexGameSystems::Instance()) {
        Earn(systems->LocalGold, kParkRewardGold);
        Earn(systems->PlayerExp, kParkRewardExp);
        systems->NotifyChanged();
    }
    _state.Events->OnSupplyPickupToast.raise("★ Thưởng Công Viên 30 phút: +500 Vàng + 1,000 EXP!");
}

// With time left it only counts down and clears the overtime. At 0 it is called on in every frame
// until FinishMatch has really ended the match, and as long as it returns true the features keep
// running.
bool MatchFrame::StepMatchClock(float dt) {
    MatchProgress& match = *_state.Match;
    match.MatchTimeRemaining = std::max(0.0f, match.MatchTimeRemaining - dt);
    if (match.MatchTimeRemaining > 0) {
        _overtime = 0;
        return true;
    }
    // True in the first frame at 0 only, since dt is added right after. A clock that gets time
    // again starts a new overtime.
    const bool isFirstFrame = _overtime == 0;
    _overtime += dt;
    // The last points may still be under way, so the room decides who has won, or in an outbreak its host.
    constexpr float kMaxOvertime = 3, kMaxOvertimeWithoutLine = 30;
    const GameMode mode = _state.Setup->SelectedGameMode;
    const bool othersDecide = IsWonByPoints(mode) || (mode == GameMode::Zombie && !IsRoomAuthority(_state));
    // Here the match plays on for 3 seconds after the clock has run out, so that the others' last
    // messages can arrive. The own final state is sent once, at the beginning of that time.
    if (IsSharedRoom(_state) && othersDecide) {
        if (isFirstFrame) _folders.Sync.Sender().SendFinalState();
        if (_overtime < kMaxOvertime) return true;
    }
    // FinishMatch can leave the match open, so it is tried again in each frame. After 30 seconds
    // of overtime LastCompanyAt is reset before the attempt.
    if (_overtime > kMaxOvertimeWithoutLine) match.LastCompanyAt = kNever;
    // A draw counts as a win, but a boss that outlasts the clock has not been beaten.
    _folders.Combat.End().FinishMatch(!IsBossMode(*_state.Setup) && match.ScoreBlue >= match.ScoreRed);
    // Shown once, and only in matches that did not take the 3 seconds of waiting above, since
    // those come here later than the first frame.
    if (!match.IsMatchEnded && isFirstFrame)
        _state.Events->OnSupplyPickupToast.raise("Hết giờ — đang kết nối lại để nhận kết quả của phòng...");
    return !match.IsMatchEnded;
}

void MatchFrame::StepChannelPing(float dt) {
    // Counts running match time only, not the countdown or a pause. It also runs on outside a
    // channel room, where no ping is sent.
    _pingTimer += dt;
    if (_pingTimer < kPingIntervalSeconds) return;
    _pingTimer = 0;
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    if (network && network->IsInChannelRoom()) network->Channel().SendChannelPingAsync();
}

// Projectiles move after the hero and the bots, so what they launch in this frame already flies in
// it. Tracers and beams come last and see where everybody has ended up.
void MatchFrame::StepFeatures(float dt) {
    _folders.Player.UpdatePlayer(dt);
    _folders.Modes.Rules().UpdateModeObjectives(dt);
    _folders.Modes.Supplies().UpdateMapSupplyItems(dt);
    _folders.Ordnance.StepField(dt);
    _folders.Ordnance.Areas().UpdateTacticalBombZones(dt);
    _folders.Bots.Frame().UpdateBots(dt);
    _folders.Ordnance.Flying().UpdateProjectiles(dt);
    _folders.Effects.UpdateTracers(dt);
    _folders.Effects.Siphon().UpdateBloodSiphonBeams(dt);
}

} // namespace lumivex
