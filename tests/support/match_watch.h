/*
 * Measures symptoms of a broken match from outside, by polling the actors and the kill list of a
 * BattleMatch. Every few frames it follows how long each bot has stayed in place or inside
 * something solid, and on every frame it sorts the new kills. The worst value of each kind is kept
 * with a text that tells who, where and when. The match must outlive the watch, which holds
 * references to it and its state.
 */
#pragma once

#include "battle/actors/actor_kinds.h"
#include "battle/arena/navigation.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/bot_actor.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/weapon_titles.h"
#include "engine/geometry.h"
#include "tests/support/battle_match.h"

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <string>
#include <vector>

namespace lumivex {

/// Looks for what a player would call broken in a match, whoever plays it. Call `Observe` after each frame.
class MatchWatch {
public:
    struct Worst {
        float Value = 0;
        std::string Where;
    };

    explicit MatchWatch(BattleMatch& match) : _match(match), _state(match.State()) {}

    void Observe() {
        // Ray casts for each bot are costly, so bots are looked at on every fourth frame.
        if (++_frames % kFramesPerLook == 0) {
            for (const BotActor& bot : *_state.Actors) ObserveBot(bot);
        }
        // Each kill is handled once and in the frame it is first seen, while the actors are still
        // near the place where it happened. The index relies on a list that only grows.
        for (; _killsSeen < _match.Kills.size(); ++_killsSeen) ObserveKill(_match.Kills[_killsSeen]);
    }

    Worst Stuck;     ///< seconds that a living bot stayed on one spot although it had no reason to
    Worst Buried;    ///< seconds that a living bot stood inside something solid
    Worst KnifeKill; ///< metres between a knife's owner and its victim
    int ActorKills = 0, UncreditedKills = 0, Falls = 0;

private:
    struct Spot {
        glm::vec3 Where{0};
        float Seconds = 0, BuriedSeconds = 0;
    };

    void ObserveBot(const BotActor& bot) {
        // The actor's address is the key, so an actor must not move in memory while it is watched.
        Spot& spot = _spots[&bot];
        if (!bot.IsPresent()) {
            spot = {};
            // Forgets the old times, so that a bot that returns doesn't carry on from before its
            // absence.
            return;
        }
        const glm::vec3 position = bot.Root->position();
        const float dt = _match.FrameSeconds() * kFramesPerLook;
        const bool moves = eng::flatDistance(position, spot.Where) > kSpotRadius;
        // The spot is fixed until the bot is more than 1.5 away from it, so slow progress counts
        // as well: at 0.5 per look, the fourth look resets the time. The buried time is kept,
        // since walking about inside a wall is no way out.
        if (moves || HasReasonToStay(bot)) spot = {position, 0, spot.BuriedSeconds};
        spot.Seconds += dt;
        spot.BuriedSeconds = IsBuried(position) ? spot.BuriedSeconds + dt : 0;
        Note(Stuck, spot.Seconds, bot.Name, position);
        Note(Buried, spot.BuriedSeconds, bot.Name, position);
    }

    void ObserveKill(const BattleMatch::Kill& kill) {
        if (kill.Icon == kKillIconFall) {
            ++Falls;
            return;
        }
        ++ActorKills;
        if (!IsActor(kill.Killer) && kill.Killer != LocalPlayerName()) {
            // The hero is told what killed him where it was gas, a trap or an arrow.
            if (kill.Victim != LocalPlayerName()) ++UncreditedKills;
        } else if (kill.Icon == kKillIconClaw || kill.Icon == kKillIconKnife) {
            // Minions share their names, so the nearest pair counts.
            float distance = std::numeric_limits<float>::max();
            for (const glm::vec3& killer : PositionsOf(kill.Killer)) {
                for (const glm::vec3& victim : PositionsOf(kill.Victim))
                    distance = std::min(distance, glm::distance(killer, victim));
            }
            // PositionsOf gives at least one position, so front() has an element and the distance
            // is a real one.
            Note(KnifeKill, distance, kill.Killer, PositionsOf(kill.Killer).front());
        }
    }

    void Note(Worst& worst, float value, const std::string& who, const glm::vec3& where) const {
        // An equal value doesn't replace the old one, so the text describes the first time the
        // maximum was reached.
        if (value <= worst.Value) return;
        worst = {value,
                 eng::format("{0} at {1:F1}, {2:F1}, {3:F1} after {4} s", who, where.x, where.y, where.z,
                             static_cast<int>(static_cast<float>(_frames) * _match.FrameSeconds()))};
    }

    /// An infected survivor keeps his name behind a title.
    static bool IsCalled(const BotActor& actor, const std::string& name) {
        return actor.Name == name || (actor.IsMutant && actor.Name.ends_with("] " + name));
    }
    bool IsActor(const std::string& name) const {
        for (const BotActor& actor : *_state.Actors) {
            if (IsCalled(actor, name)) return true;
        }
        return false;
    }

    /// Of all actors with that name; the hero's if there is none.
    std::vector<glm::vec3> PositionsOf(const std::string& name) const {
        std::vector<glm::vec3> positions;
        for (const BotActor& actor : *_state.Actors) {
            if (IsCalled(actor, name) && actor.Root) positions.push_back(actor.Root->position());
        }
        if (positions.empty()) positions.push_back(_match.HeroPosition());
        return positions;
    }

    /// More surfaces that face up lie above it than ceilings.
    bool IsBuried(const glm::vec3& feet) const {
        constexpr float kReach = 40;
        const glm::vec3 chest = feet + eng::kUp * 0.6f;
        // Under a bridge both rays meet it once, and 1 > 1 is false. Inside a closed crate only
        // the ray from above meets a face turned towards it, and 1 > 0 tells that the bot is
        // buried. The upper ray stops at the chest, so the floor isn't counted.
        return CountSurfaces({chest + eng::kUp * kReach, -eng::kUp}, kReach) >
               CountSurfaces({chest, eng::kUp}, kReach);
    }
    int CountSurfaces(const eng::Ray& ray, float length) const {
        // Surfaces beyond 32 are not counted.
        std::array<eng::Hit, 32> hits;
        const auto end = hits.begin() + eng::raycastAll(ray, length, hits);
        return static_cast<int>(std::count_if(hits.begin(), end, [&](const eng::Hit& hit) {
            return IsSolidBotMovementCollider(_state, hit.collider);
        }));
    }

    bool HasReasonToStay(const BotActor& bot) const {
        constexpr float kObjectiveRadius = 6;
        const glm::vec3 position = bot.Root->position();
        const auto isNear = [&](const glm::vec3& point) {
            return eng::flatDistance(position, point) < kObjectiveRadius;
        };
        if (bot.Name.starts_with("[NPC]")) return true;
        // Flagpoles count in every mode, whichever team the bot is on, while the capture center
        // below counts only in domination.
        for (const CtfFlagpoleState& pole : _state.Goals->Flags.CtfPoles) {
            if (isNear(pole.Position)) return true;
        }
        // A bot may guard the vault of its own team; the pointer may be null, and then this reason
        // drops out.
        const eng::Object* vault = bot.IsAlly() ? _state.Goals->Treasure.BlueTreasureVaultGo
                                                : _state.Goals->Treasure.RedTreasureVaultGo;
        return (_state.Setup->SelectedGameMode == GameMode::Domination &&
                isNear(_state.Arena->CaptureCenter)) ||
               (vault && isNear(vault->position()));
    }

    static constexpr int kFramesPerLook = 4;
    static constexpr float kSpotRadius = 1.5f;

    BattleMatch& _match;
    BattleState& _state;
    std::map<const BotActor*, Spot> _spots;
    std::size_t _killsSeen = 0;
    int _frames = 0;
};

} // namespace lumivex
