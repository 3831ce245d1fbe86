/*
 * Books kills and assists. A kill by the local player goes from the counters through sounds and
 * mission progress to the feed and banner events, so listeners see the new streak. The free
 * functions serve bots: one adds to a killer's tally, the other turns a name from a room message
 * into an actor.
 */
#include "battle/combat/kill_credit.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/weapon_titles.h"
#include "content/teams.h"
#include "engine/clock.h"
#include "engine/object.h"
#include "progression/game_systems.h"
#include "progression/growth/mission_log.h"

#include <limits>
#include <utility>

namespace lumivex {

namespace {
constexpr double kAssistWindowSeconds = 6;
constexpr int kFanfareStreak = 5;
} // namespace

void CreditBotKill(const ActorRef& killer) {
    if (const auto bot = killer.lock()) ++bot->Kills;
}

// Returns an empty reference when nobody fits, which `CreditBotKill` accepts. The name must match
// exactly, case included.
ActorRef FindReportedBot(BattleState& state, std::string_view name, const eng::Object* victim) {
    ActorRef found;
    float nearest = std::numeric_limits<float>::max();
    for (BotActor& actor : *state.Actors) {
        // The victim is skipped, or he would win at distance 0 when he shares the attacker's name.
        if (actor.IsRemoteOnlinePlayer || actor.Name != name || !actor.Root || actor.Root.get() == victim)
            continue;
        // Without a victim every distance is 0, and since only a smaller one replaces the find,
        // the first match in the list stays.
        const float distance = victim ? glm::distance(actor.Root->position(), victim->position()) : 0;
        if (distance >= nearest) continue;
        nearest = distance;
        found = actor.Ref();
    }
    return found;
}

void KillCredit::CreditLocalKill(const LocalKill& kill) {
    MatchProgress& match = *_state.Match;
    ++match.Kills;
    ++match.KillStreak;
    _actors.Buffs().TriggerBattleRefreshCooldownReduction();

    // `exchange` returns the old flag and sets it in one step, so only the first kill to get here
    // sees false.
    const bool firstBlood = !std::exchange(match.FirstBloodTriggered, true);
    const bool revenge = !kill.ReportedByHost && !match.LastKillerBotName.empty() &&
                         match.LastKillerBotName == kill.VictimName;
    // One death gives one revenge: killing the same bot again is an ordinary kill until he gets
    // the hero once more.
    if (revenge) match.LastKillerBotName.clear();

    if (auto* sound = MobileSoundSynthesizer::Instance()) {
        sound->PlayKillStreak(match.KillStreak, firstBlood);
        // Tests for exactly 5, so the sixth kill of a streak doesn't repeat the fanfare.
        if (match.KillStreak == kFanfareStreak && !kill.ReportedByHost) sound->PlayUiRankUp();
    }
    if (auto* systems = LumivexGameSystems::Instance())
        systems->MissionProgress().RecordMissionProgress("kill_10", 1);

    BattleEvents& events = *_state.Events;
    events.OnKillFeed.raise(kill.KillerName, kill.VictimName, BattleTeam::Local, kill.WeaponIconPath);
    events.OnKillStreakBanner.raise(match.KillStreak);
    events.OnKillBannerDetailed.raise({.Streak = match.KillStreak,
                                       .IsFirstBlood = firstBlood,
                                       .IsHeadshot = kill.IsHeadshot,
                                       .IsRevenge = revenge,
                                       .VictimName = kill.VictimName,
                                       .WeaponIconPath = kill.WeaponIconPath});
}

void KillCredit::CreditAssistIfEarned(const BotActor& victim) {
    if (victim.IsAlly() || !victim.LastDamagedByPlayer) return;
    // A hit exactly 6 seconds old still counts. The time is game time, not wall-clock time.
    if (eng::gameTime() - victim.LastDamagedByPlayerTime > kAssistWindowSeconds) return;
    ++_state.Match->Assists;
    _actors.Buffs().TriggerBattleRefreshCooldownReduction();
}

std::string_view KillCredit::ActiveWeaponKillIcon() const {
    const std::string& icon = _state.Loadout->ActiveWeapon().KillIconPath;
    return icon.empty() ? kKillIconDefault : icon;
}

} // namespace lumivex
