/*
 * Runs the mode with a single capture point around one signed gauge, where positive values belong
 * to blue (Local) and negative ones to red (Opponents). Each Update counts who stands in the zone,
 * moves the gauge unless the zone is contested, and copies the result into the values for the
 * display. Owner and gauge are worked out on every member of a room, but only the authority turns
 * holding time into score. Each member ends the match by itself once a score is full.
 */
#include "battle/modes/domination.h"

#include "audio/sound_synthesizer.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/objective_zone.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "content/teams.h"
#include "net/match_claims.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

// Lower limit for the radius in DominationGoal, so a zero or tiny value still leaves a zone to
// stand in.
constexpr float kMinZoneRadius = 3.5f;
constexpr int kWinScore = ScoreToWin(GameMode::Domination);
constexpr float kPointsPerSecond = 0.8333333f;

/// Gauge per second for a side alone in the zone. Up to three more allies speed it up.
float CaptureRate(GoalOwner side, int count) {
    // One blue player fills the gauge from the middle in about 4.3 s (0.23 per second), four or
    // more in about 2.3 s (0.44). Red is slightly slower, with 0.21 to 0.39.
    const auto helpers = static_cast<float>(std::min(count - 1, 3));
    return side == GoalOwner::Local ? 0.23f + 0.07f * helpers : 0.21f + 0.06f * helpers;
}

} // namespace

void Domination::Update(float dt) {
    // The last point may have come from another member of the room.
    const MatchProgress& match = *_state.Match;
    if (std::max(match.ScoreBlue, match.ScoreRed) >= kWinScore)
        return _combat.End().FinishMatch(match.ScoreBlue >= kWinScore);

    DominationGoal& point = _state.Goals->Domination;
    const ZoneCount zone = CountInZone(_state, _state.Arena->CaptureCenter,
                                       std::max(point.DominationZoneRadius, kMinZoneRadius));
    // A contested zone freezes the gauge and, further down, the holding time as well.
    point.DomIsContested = zone.IsContested();
    if (!point.DomIsContested) MoveGauge(zone, dt);

    point.DomBlueBarFill01 = eng::clamp01(point.DomCaptureGauge);
    point.DomRedBarFill01 = eng::clamp01(-point.DomCaptureGauge);
    // Maps the gauge from -1..1 to 0..1, so -0.5 becomes 0.25 and an even gauge 0.5.
    point.DominationProgress = eng::clamp01(0.5f + 0.5f * point.DomCaptureGauge);
    if (point.DominationHollowRingMat) point.DominationHollowRingMat->setMainColor(kDominationRingColor);

    ShowStatus(zone);
    // The others take the time and the score from the host.
    if (!point.DomIsContested && IsRoomAuthority(_state)) CountHoldingTime(dt);
}

void Domination::MoveGauge(const ZoneCount& zone, float dt) {
    DominationGoal& point = _state.Goals->Domination;
    if (zone.IsEmpty()) {
        point.DomCaptureGauge = DriftGauge(point.DomCaptureGauge, point.DomOwnerTeam, dt);
        return;
    }
    const GoalOwner side = zone.Blue > 0 ? GoalOwner::Local : GoalOwner::Opponents;
    const float end = GaugeEndOf(side);
    // Only one side is present here, so the sum is that side's count.
    point.DomCaptureGauge =
        eng::moveTowards(point.DomCaptureGauge, end, dt * CaptureRate(side, zone.Blue + zone.Red));
    if (point.DomOwnerTeam == side) return;

    // Multiplying by the side's end makes progress positive on its own half, whichever side it is.
    // A lone blue player facing a full red gauge needs about 4.3 s to reach the middle, where red
    // loses the point, and as long again to capture it. Until the middle, red stays the owner.
    const float progress = point.DomCaptureGauge * end;
    if (progress >= 0) point.DomOwnerTeam = GoalOwner::Nobody;
    if (progress >= 0.999f) Capture(side);
}

void Domination::Capture(GoalOwner owner) {
    _state.Goals->Domination.DomCaptureGauge = GaugeEndOf(owner);
    _state.Goals->Domination.DomOwnerTeam = owner;
    // A guest hears it from the host, whose word counts.
    if (!IsSharedRoom(_state) || IsRoomAuthority(_state)) AnnounceZoneCapture(_state, owner);
}

void AnnounceZoneCapture(BattleState& state, GoalOwner owner) {
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayDomCapture();
    state.Events->OnSupplyPickupToast.raise(owner == GoalOwner::Local
                                                ? "Đội Xanh đã chiếm cứ điểm! Hãy bảo vệ điểm chiếm!"
                                                : "Đội Đỏ đã chiếm cứ điểm! Mau phản công giành lại!");
}

void Domination::ShowStatus(const ZoneCount& zone) {
    const DominationGoal& point = _state.Goals->Domination;
    ObjectivePrompt& prompt = _state.Goals->Prompt;
    // A side that merely guards its own point isn't worth showing unless the local player is
    // there. When this is false the other prompt fields keep old values, so they mean something
    // only while it is true.
    prompt.HasActiveCtfZoneHudStatus = zone.HasPlayer || zone.IsContested() ||
                                       (zone.Blue > 0 && point.DomOwnerTeam != GoalOwner::Local) ||
                                       (zone.Red > 0 && point.DomOwnerTeam != GoalOwner::Opponents);
    if (!prompt.HasActiveCtfZoneHudStatus) return;
    prompt.ActiveCtfZoneLabel = "CỨ ĐIỂM";
    prompt.ActiveCtfZoneBlueCount = zone.Blue;
    prompt.ActiveCtfZoneRedCount = zone.Red;
    prompt.ActiveCtfZoneContested = zone.IsContested();
    prompt.ActiveCtfZoneOwnerTeam = point.DomOwnerTeam;
    prompt.ActiveCtfZoneProgress01 = std::min(std::abs(point.DomCaptureGauge), 1.0f);
}

// Each side has its own clock, which runs down only while it owns the point and never refills. The
// score is derived from the time held, not added up, so rounding errors can't pile up: 60 s held
// give 50 points.
void Domination::CountHoldingTime(float dt) {
    DominationGoal& point = _state.Goals->Domination;
    if (point.DomOwnerTeam == GoalOwner::Nobody) return;
    const bool blue = point.DomOwnerTeam == GoalOwner::Local;
    float& remaining = blue ? point.DomBlueRemainingSeconds : point.DomRedRemainingSeconds;
    int& score = blue ? _state.Match->ScoreBlue : _state.Match->ScoreRed;

    remaining = std::max(remaining - dt, 0.0f);
    score = std::clamp(eng::roundEven((kDominationHoldSeconds - remaining) * kPointsPerSecond), 0, kWinScore);
    if (remaining > 0.01f && score < kWinScore) return;
    // Time may run out while the rounded score is still short. Filling it up makes the final score
    // agree with the result.
    score = kWinScore;
    _combat.End().FinishMatch(blue);
}

} // namespace lumivex
