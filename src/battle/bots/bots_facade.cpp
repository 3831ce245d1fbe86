/*
 * Builds the bot features, wires them to each other and to the lower facades, and owns them behind
 * one pointer. Outside callers reach only the targets and the frame; the frame gets references to
 * the features that it runs.
 */
#include "battle/bots/bots_facade.h"

#include "battle/actors/actors_facade.h"
#include "battle/bots/actor_status.h"
#include "battle/bots/bot_body.h"
#include "battle/bots/bot_choices.h"
#include "battle/bots/bot_fire.h"
#include "battle/bots/bot_frame.h"
#include "battle/bots/bot_moves.h"
#include "battle/bots/bot_shots.h"
#include "battle/bots/bot_targets.h"
#include "battle/bots/mutant_claws.h"
#include "battle/effects/effects_facade.h"
#include "battle/skills/skills_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct BotsFacade::Features {
    // Members are constructed in the order of their declaration, whatever the order here. BotFire
    // takes botShots and BotFrame takes seven of the others, so those must be declared earlier.
    Features(BattleState& state, const Lower& lower)
        : actorStatus(state, lower.Effects, lower.Combat), botTargets(state),
          botShots(state, lower.Effects, lower.Combat, lower.Ordnance, lower.Skills.OfBosses()),
          botFire(state, lower.Effects, lower.Actors.Factory(), botShots), botChoices(state, lower.Skills),
          mutantClaws(state, lower.Effects, lower.Actors.Factory(), lower.Combat),
          botMoves(state, lower.Effects.Actions(), lower.Actors.Factory(), lower.Combat),
          botBody(state, lower.Actors.Life()),
          botFrame(state, lower.Actors.Life(), lower.Skills, lower.Sync,
                   {actorStatus, botTargets, botFire, botChoices, mutantClaws, botMoves, botBody}) {}

    ActorStatus actorStatus;
    BotTargets botTargets;
    BotShots botShots;
    BotFire botFire;
    BotChoices botChoices;
    MutantClaws mutantClaws;
    BotMoves botMoves;
    BotBody botBody;
    BotFrame botFrame;
};

BotsFacade::BotsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because unique_ptr needs the complete Features type to delete it.
BotsFacade::~BotsFacade() = default;

// Only these two features are reset; the candidate list in BotTargets is cleared on each use.
void BotsFacade::ResetForMatch() {
    _features->botFire.ResetForMatch();
    _features->botFrame.ResetForMatch();
}

BotTargets& BotsFacade::Targets() { return _features->botTargets; }
BotFrame& BotsFacade::Frame() { return _features->botFrame; }

} // namespace lumivex
