/*
 * Gives mode tests a match without bots and with the hero set aside, so that a test adds the
 * actors it needs. Time then moves in fixed steps through one updater, objectives or bots, rather
 * than through the whole match frame.
 */
#pragma once

#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/bots/bot_frame.h"
#include "battle/bots/bots_facade.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objectives.h"
#include "battle/state/actor_list.h"
#include "content/game_mode.h"
#include "content/teams.h"
#include "tests/support/battle_match.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

namespace lumivex {

/// A match in which the test places the actors and steps one feature at a time.
class ModeTest : public testing::Test {
protected:
    static constexpr float kDt = 0.01f;
    /// Far from every objective of the flat floor.
    static constexpr glm::vec3 kAside{45, 0.14f, -45};

    void StartAlone(GameMode mode, std::string_view map = kFlatFloor) {
        match.Start({.Map = map, .Mode = mode, .Bots = 0});
        match.PlaceHero(kAside);
    }

    BotActor& AddBot(BattleTeam team, const glm::vec3& position, int index = 0) {
        // The number is the current actor count, so the first bot of an empty match is "Bot 0", a
        // name that toast checks rely on.
        const std::string name = eng::format("Bot {0}", state.Actors->Count());
        return match.Battle().Actors().Factory().CreateBot(
            {.Name = name, .Team = team, .Spawn = position, .Index = index});
    }

    void StepObjectives(float seconds) {
        // Rounding gives whole steps, 325 for 3.25 seconds. Stepping ends early once the match is
        // decided.
        for (long i = std::lround(seconds / kDt); i > 0 && !match.Won; --i)
            modes.Rules().UpdateModeObjectives(kDt);
    }
    void StepBots(float seconds, float dt = kDt) {
        for (long i = std::lround(seconds / dt); i > 0; --i) match.Battle().Bots().Frame().UpdateBots(dt);
    }

    void Kill(BotActor& actor, bool byHero = false) {
        // Cleared first so that protection after spawning cannot hold off the damage.
        actor.SpawnProtection = 0;
        match.Battle().Combat().ToActors().ApplyBotDamage(actor,
                                                          {.Damage = 1'000'000, .FromLocalPlayer = byHero});
    }

    long ToastCount(std::string_view text) const {
        return std::count(match.Toasts.begin(), match.Toasts.end(), text);
    }

    // Must stay above the two references below, which are initialised from it in declaration
    // order.
    BattleMatch match;
    BattleState& state = match.State();
    ModesFacade& modes = match.Battle().Modes();
};

} // namespace lumivex
