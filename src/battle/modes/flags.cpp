/*
 * Runs the flag mode, in which several poles can be captured, hoisted and held for points. Each
 * pole has a signed CaptureBalance, positive for blue (Local), and a separate hoist progress that
 * counts only for its owner. A frame updates the poles from the people around them, then the
 * prompt and button for the local player, then a running channel, and last the score. Standing in
 * a zone changes owners only on the room's authority, while a finished channel changes the pole at
 * once and notes its index in _news.
 */
#include "battle/modes/flags.h"

#include "audio/sound_synthesizer.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/match_end.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/objective_zone.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/teams.h"
#include "engine/geometry.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace lumivex {

namespace {

constexpr std::string_view kFlagIconPath = "ui/ingamef/skin_ingame_duoqi.tga";
/// A little more than the zone, so that a step on its edge doesn't cancel the action.
constexpr float kChannelReach = 5.2f;

void PlayFlagCue(bool scored) {
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayFlagEvent(scored);
}

// Keeps the number and the flag's height together: 0 is the middle of the pole, 1 the top. Without
// a slider the progress still counts.
void SetHoistProgress(CtfFlagpoleState& pole, float progress) {
    pole.HoistProgress01 = progress;
    if (pole.FlagSlider)
        pole.FlagSlider->setLocalPosition({0, eng::lerp(pole.MidSliderY, pole.TopSliderY, progress), 0});
}

// The first test that fits wins, so contested beats owned. A neutral pole takes on a side's colour
// once that side stands there with a balance beyond 0.1.
eng::Color ZoneRingColor(const CtfFlagpoleState& pole) {
    if (pole.IsContestedInZone) return {1, 0.78f, 0.2f, 0.56f};
    if (pole.OwnerTeam == GoalOwner::Local || (pole.LastBlueInZone > 0 && pole.CaptureBalance > 0.1f))
        return {0.22f, 0.84f, 1, 0.52f};
    if (pole.OwnerTeam == GoalOwner::Opponents || (pole.LastRedInZone > 0 && pole.CaptureBalance < -0.1f))
        return {1, 0.3f, 0.24f, 0.52f};
    return {0.75f, 0.9f, 1, 0.36f};
}

float PointsPerSecond(const FlagGoal& flags, GoalOwner side) {
    float rate = 0;
    std::size_t owned = 0;
    for (const CtfFlagpoleState& pole : flags.CtfPoles) {
        if (pole.OwnerTeam != side) continue;
        rate += pole.IsHoistedTop ? 7.0f : 3.5f;
        ++owned;
    }
    // The bonus needs every pole, and at least three of them. Owning three, two of them hoisted,
    // earns 7 + 7 + 3.5 + 4 = 21.5 per second.
    const bool ownsAll = owned >= 3 && owned == flags.CtfPoles.size();
    return ownsAll ? rate + 4 : rate;
}

} // namespace

void Flags::UpdateCtfDuoQiObjectives(float dt) {
    // Starts every frame as false, so an offer doesn't outlast the player's stay in the zone.
    _state.Goals->Prompt.CanPlayerInteractObjective = false;
    for (CtfFlagpoleState& pole : _state.Goals->Flags.CtfPoles) UpdatePole(pole, dt);
    const int nearestPole = NearestPoleToPlayer();
    ShowStatus(nearestPole);
    OfferButton(nearestPole);
    // After OfferButton, so a channel that has just started gets its first dt in the same frame.
    RunChannel(dt);
    Score(dt);
}

void Flags::UpdatePole(CtfFlagpoleState& pole, float dt) {
    const ZoneCount zone = CountInZone(_state, pole.Position, kFlagZoneRadius);
    pole.LastBlueInZone = zone.Blue;
    pole.LastRedInZone = zone.Red;
    pole.IsContestedInZone = zone.IsContested();

    // With nobody around the balance drifts and a half-raised flag sinks, from the top in about 8
    // s. In a contested zone neither moves.
    if (zone.IsEmpty()) {
        pole.CaptureBalance = DriftGauge(pole.CaptureBalance, pole.OwnerTeam, dt);
        if (!pole.IsHoistedTop && pole.HoistProgress01 > 0)
            SetHoistProgress(pole, std::max(pole.HoistProgress01 - 0.12f * dt, 0.0f));
    } else if (!zone.IsContested()) {
        Advance(pole, zone.Blue > 0 ? GoalOwner::Local : GoalOwner::Opponents, zone.Blue + zone.Red, dt);
    }

    if (eng::Material* ring = pole.GroundZoneRingMat)
        ring->setColor(ring->has("_TintColor") ? "_TintColor" : "_Color", ZoneRingColor(pole));
}

void Flags::Advance(CtfFlagpoleState& pole, GoalOwner side, int count, float dt) {
    const int helpers = std::min(count - 1, 3);
    const bool ownedByOthers = pole.OwnerTeam != GoalOwner::Nobody && pole.OwnerTeam != side;
    // One player moves the balance by 0.3 per second, four or more by 0.6. Against a hoisted enemy
    // flag a lone player has only 0.195, about 5.1 s to the middle. There the pole turns neutral
    // and its flag comes down, so the remaining 3.3 s run at full speed.
    float rate = 0.3f + 0.1f * static_cast<float>(helpers);
    if (ownedByOthers && pole.IsHoistedTop) rate *= 0.65f;
    const float end = GaugeEndOf(side);
    pole.CaptureBalance = eng::moveTowards(pole.CaptureBalance, end, dt * rate);

    const float progress = pole.CaptureBalance * end;
    // Guests move the balance for display but leave the owner alone; it reaches them through
    // TakeReport or their own channel.
    if (IsRoomAuthority(_state)) {
        // Tested first because a progress of 0.99 would also satisfy the second condition.
        if (pole.OwnerTeam != side && progress >= 0.99f)
            Capture(pole, side);
        else if (ownedByOthers && progress >= 0)
            SetOwner(pole, GoalOwner::Nobody);
    }
    if (pole.OwnerTeam == side && !pole.IsHoistedTop) HoistByPresence(pole, helpers, dt);
}

void Flags::Capture(CtfFlagpoleState& pole, GoalOwner side) {
    PlayFlagCue(side == GoalOwner::Local);
    _state.Events->OnSupplyPickupToast.raise(side == GoalOwner::Local
                                                 ? "Đội Xanh đã chiếm " + pole.Label +
                                                       "! Tiếp tục giữ vòng hoặc bấm [KÉO CỜ] để thăng đỉnh!"
                                                 : "Đội Đỏ đã chiếm " + pole.Label + "!");
    SetOwner(pole, side);
}

// A new owner is announced just like a capture made here. A pole that became neutral, or has its
// old owner but a lowered flag, is set without sound or toast.
void Flags::TakeReport(CtfFlagpoleState& pole, GoalOwner owner, bool hoisted) {
    if (owner != GoalOwner::Nobody && owner != pole.OwnerTeam)
        Capture(pole, owner);
    else if (owner == GoalOwner::Nobody || !hoisted)
        SetOwner(pole, owner); // It may have been lost and retaken since the last report.
    // Comes last, since SetOwner lowers the flag.
    if (hoisted) HoistToTop(pole);
}

void Flags::HoistByPresence(CtfFlagpoleState& pole, int helpers, float dt) {
    const bool blue = pole.OwnerTeam == GoalOwner::Local;
    const auto extra = static_cast<float>(helpers);
    // Helpers were already capped at three by Advance. Blue alone needs about 2.2 s for the whole
    // way, with three helpers about 1.15 s.
    const float rate = blue ? 0.45f + 0.14f * extra : 0.42f + 0.12f * extra;
    SetHoistProgress(pole, std::min(pole.HoistProgress01 + dt * rate, 1.0f));
    // A guest's flag waits at the top without counting as hoisted until the authority says so.
    if (pole.HoistProgress01 >= 1 && IsRoomAuthority(_state)) HoistToTop(pole);
}

// Expects the owner to be set already: only a flag of the local side gets the sound and the toast.
void Flags::HoistToTop(CtfFlagpoleState& pole) {
    pole.IsHoistedTop = true;
    pole.HoistProgress01 = 1;
    if (pole.OwnerTeam == GoalOwner::Local) {
        PlayFlagCue(true);
        _state.Events->OnSupplyPickupToast.raise("★ " + pole.Label +
                                                 " đã thăng lên đỉnh cột (Tăng gấp đôi tốc độ nhảy điểm)!");
    }
    _props.RefreshCtfFlagpoleVisual(pole, false);
}

void Flags::SetOwner(CtfFlagpoleState& pole, GoalOwner owner) {
    pole.OwnerTeam = owner;
    // Snaps the balance to the owner's end so that both agree. For a neutral pole it stays where
    // it is, and the capture goes on from there.
    if (owner != GoalOwner::Nobody) pole.CaptureBalance = GaugeEndOf(owner);
    pole.IsHoistedTop = false;
    pole.HoistProgress01 = 0;
    _props.RefreshCtfFlagpoleVisual(pole, true);
}

int Flags::NearestPoleToPlayer() const {
    if (!_state.Vitals->PlayerAlive) return -1;
    const auto& poles = _state.Goals->Flags.CtfPoles;
    int nearest = -1;
    // Doubles as the range limit: a pole at exactly this distance is out, and -1 means that none
    // is near. Of two equally near poles the first is kept.
    float best = kFlagZoneRadius;
    for (int i = 0; i < std::ssize(poles); ++i) {
        const float distance = eng::flatDistance(_state.Body->Position(), poles[i].Position);
        if (distance >= best) continue;
        nearest = i;
        best = distance;
    }
    return nearest;
}

void Flags::ShowStatus(int nearestPole) {
    const auto& poles = _state.Goals->Flags.CtfPoles;
    const auto isOccupied = [](const CtfFlagpoleState& pole) {
        return pole.LastBlueInZone > 0 || pole.LastRedInZone > 0;
    };
    // The pole the player stands at takes precedence; otherwise the first one with anybody in its
    // zone is shown.
    const auto pole =
        nearestPole >= 0 ? poles.begin() + nearestPole : std::find_if(poles.begin(), poles.end(), isOccupied);
    ObjectivePrompt& prompt = _state.Goals->Prompt;
    prompt.HasActiveCtfZoneHudStatus = pole != poles.end();
    if (pole == poles.end()) return;

    prompt.ActiveCtfZoneLabel = pole->Label;
    prompt.ActiveCtfZoneBlueCount = pole->LastBlueInZone;
    prompt.ActiveCtfZoneRedCount = pole->LastRedInZone;
    prompt.ActiveCtfZoneContested = pole->IsContestedInZone;
    prompt.ActiveCtfZoneOwnerTeam = pole->OwnerTeam;
    const bool hoisting = pole->OwnerTeam == GoalOwner::Local && !pole->IsHoistedTop;
    // While our flag is on its way up the bar uses only its upper half, so a hoist progress of 0.4
    // shows as 0.7. Otherwise it shows how far the balance is from the middle.
    prompt.ActiveCtfZoneProgress01 =
        eng::clamp01(hoisting ? 0.5f + 0.5f * pole->HoistProgress01 : std::abs(pole->CaptureBalance));
}

void Flags::OfferButton(int nearestPole) {
    const CtfFlagpoleState* pole = nearestPole >= 0 ? &_state.Goals->Flags.CtfPoles[nearestPole] : nullptr;
    const bool ours = pole && pole->OwnerTeam == GoalOwner::Local;
    if (!pole || (ours && pole->IsHoistedTop)) {
        // Drops a press made where there is nothing to do, so it can't start an action at the next
        // pole.
        _state.Input->ObjectiveInteractQueued = false;
        return;
    }
    if (!OfferObjectiveButton(_state, ours ? "KÉO CỜ" : "CƯỚP CỜ", kFlagIconPath)) return;

    ObjectivePrompt& prompt = _state.Goals->Prompt;
    prompt.ObjectiveChannelPoleIdx = nearestPole;
    if (ours) {
        StartObjectiveChannel(prompt, ObjectiveChannel::HoistFlag, 1.15f);
        prompt.ObjectiveChannelText = "Đang kéo " + pole->Label + " lên đỉnh...";
    } else {
        // Only an enemy flag at the top gets the higher value; a neutral pole is treated like an
        // enemy one that isn't hoisted.
        const bool fortified = pole->OwnerTeam == GoalOwner::Opponents && pole->IsHoistedTop;
        StartObjectiveChannel(prompt, ObjectiveChannel::StealFlag, fortified ? 1.35f : 0.85f);
        prompt.ObjectiveChannelText = "Đang cướp " + pole->Label + "...";
    }
}

void Flags::RunChannel(float dt) {
    ObjectivePrompt& prompt = _state.Goals->Prompt;
    auto& poles = _state.Goals->Flags.CtfPoles;
    const ObjectiveChannel kind = prompt.ObjectiveChannelKind;
    if (kind == ObjectiveChannel::None) return;

    // The pole stored when the channel began, which needn't be the nearest one by now. Death, a
    // foreign kind of channel, a bad index or walking out of reach cancels it.
    const int index = prompt.ObjectiveChannelPoleIdx;
    if (kind == ObjectiveChannel::EquipTreasure || !_state.Vitals->PlayerAlive || index < 0 ||
        index >= std::ssize(poles) ||
        eng::flatDistance(_state.Body->Position(), poles[index].Position) > kChannelReach) {
        EndObjectiveChannel(prompt);
        return;
    }

    CtfFlagpoleState& pole = poles[index];
    const bool done = AdvanceObjectiveChannel(prompt, dt);
    // Checked anew each frame. If the pole is lost during the hoist, the channel still runs to its
    // end but changes nothing.
    const bool hoistsOwnFlag = kind == ObjectiveChannel::HoistFlag && pole.OwnerTeam == GoalOwner::Local;
    // Replaces what HoistByPresence wrote earlier in this frame.
    if (hoistsOwnFlag && !pole.IsHoistedTop) SetHoistProgress(pole, prompt.ObjectiveChannelProgress01);
    if (!done) return;

    if (hoistsOwnFlag) {
        pole.IsHoistedTop = true;
        pole.HoistProgress01 = 1;
        _news.push_back(pole.Index);
        PlayFlagCue(true);
        _state.Events->OnSupplyPickupToast.raise("★ Kéo " + pole.Label +
                                                 " lên đỉnh thành công (Tốc độ điểm x2)!");
        _props.RefreshCtfFlagpoleVisual(pole, false);
    } else if (kind == ObjectiveChannel::StealFlag) {
        PlayFlagCue(true);
        _state.Events->OnSupplyPickupToast.raise("Cướp " + pole.Label +
                                                 " thành công! Bấm [KÉO CỜ] để thăng đỉnh!");
        // The balance jumps to our end at once, without the usual wait in the zone, and the flag
        // starts from the middle.
        SetOwner(pole, GoalOwner::Local);
        _news.push_back(pole.Index);
    }
    EndObjectiveChannel(prompt);
    prompt.ObjectiveChannelProgress01 = 0;
}

// Everybody checks for the end, but only the authority adds points, so a room doesn't count them
// several times.
void Flags::Score(float dt) {
    if (IsRoomAuthority(_state)) EarnPoints(dt);
    const MatchProgress& match = *_state.Match;
    if (match.ScoreBlue >= kObjectiveWinScore || match.ScoreRed >= kObjectiveWinScore)
        _combat.End().FinishMatch(match.ScoreBlue >= kObjectiveWinScore);
}

void Flags::EarnPoints(float dt) {
    FlagGoal& flags = _state.Goals->Flags;
    for (const GoalOwner side : {GoalOwner::Local, GoalOwner::Opponents}) {
        float& earned = side == GoalOwner::Local ? flags.CtfBlueScoreAccum : flags.CtfRedScoreAccum;
        earned += dt * PointsPerSecond(flags, side);
        // Scores are whole numbers, and one frame usually earns less than a point. The fraction is
        // carried over: at 3.5 per second and steps of 0.1 s, the third step reaches 1.05, which
        // pays one point and keeps 0.05.
        const float whole = std::floor(earned);
        earned -= whole;
        AddObjectiveScore(_state, side, static_cast<int>(whole));
    }
}

} // namespace lumivex
