/*
 * Works out who stands in an objective's circle, moves an idle gauge, adds capped points and turns
 * a button press into a timed channel. The functions keep nothing themselves: scores, the prompt
 * and the queued press live in the battle state. A channel is started once, advanced with the
 * frame time until it reports completion, and then ended by the caller.
 */
#include "battle/modes/objective_zone.h"

#include "audio/sound_synthesizer.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/teams.h"
#include "engine/geometry.h"

#include <algorithm>
#include <utility>

namespace lumivex {

ZoneCount CountInZone(const BattleState& state, const glm::vec3& center, float radius) {
    ZoneCount zone;
    zone.HasPlayer = state.Vitals->PlayerAlive && eng::flatDistance(state.Body->Position(), center) <= radius;
    zone.Blue = zone.HasPlayer ? 1 : 0;
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsPresent() && eng::flatDistance(actor.Root->position(), center) <= radius)
            ++(actor.IsAlly() ? zone.Blue : zone.Red);
    }
    return zone;
}

float GaugeEndOf(GoalOwner ownerTeam) {
    if (ownerTeam == GoalOwner::Nobody) return 0;
    return ownerTeam == GoalOwner::Local ? 1.0f : -1.0f;
}

float DriftGauge(float gauge, GoalOwner ownerTeam, float dt) {
    // At 0.14 a second, a gauge at 0 needs about 7 seconds to reach an owner's end, and one at the
    // far end twice that.
    return eng::moveTowards(gauge, GaugeEndOf(ownerTeam), 0.14f * dt);
}

void AddObjectiveScore(BattleState& state, GoalOwner ownerTeam, int points) {
    int& score = ownerTeam == GoalOwner::Local ? state.Match->ScoreBlue : state.Match->ScoreRed;
    score = std::min(score + points, kObjectiveWinScore);
}

bool OfferObjectiveButton(BattleState& state, std::string_view label, std::string_view iconPath) {
    ObjectivePrompt& prompt = state.Goals->Prompt;
    prompt.CanPlayerInteractObjective = true;
    prompt.ObjectiveInteractLabel = label;
    prompt.ObjectiveInteractIconPath = iconPath;
    // Reading and clearing the press in one step keeps a single tap from counting again in the
    // next frame.
    return std::exchange(state.Input->ObjectiveInteractQueued, false);
}

void StartObjectiveChannel(ObjectivePrompt& prompt, ObjectiveChannel kind, float seconds) {
    prompt.ObjectiveChannelKind = kind;
    prompt.ObjectiveChannelElapsed = 0;
    prompt.ObjectiveChannelDuration = seconds;
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayUiClick();
}

bool AdvanceObjectiveChannel(ObjectivePrompt& prompt, float dt) {
    prompt.IsPlayerChannelingObjective = true;
    prompt.ObjectiveChannelElapsed += dt;
    // The floor of 0.1 only guards the division. Completion is judged by the real duration, so a
    // channel of 0 seconds ends on its first advance.
    prompt.ObjectiveChannelProgress01 =
        eng::clamp01(prompt.ObjectiveChannelElapsed / std::max(prompt.ObjectiveChannelDuration, 0.1f));
    return prompt.ObjectiveChannelElapsed >= prompt.ObjectiveChannelDuration;
}

void EndObjectiveChannel(ObjectivePrompt& prompt) {
    prompt.ObjectiveChannelKind = ObjectiveChannel::None;
    prompt.IsPlayerChannelingObjective = false;
}

} // namespace lumivex
