#include "battle/combat/kill_credit.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/state/battle_state.h"
#include "battle/state/weapon_titles.h"
#include "engine/clock.h"
#include "progression/game_systems.h"
#include "progression/growth/mission_log.h"

#include <utility>

namespace lumivex {

namespace {
constexpr double kAssistWindowSeconds = 6;
constexpr int kFanfareStreak = 5;
} // namespace

void KillCredit::CreditLocalKill(const LocalKill& kill) {
    MatchProgress& match = _state.Match;
    ++match.Kills;
    ++match.KillStreak;
    _actors.Buffs().TriggerBattleRefreshCooldownReduction();

    const bool firstBlood = !std::exchange(match.FirstBloodTriggered, true);
    const bool revenge = !kill.ReportedByHost && !match.LastKillerBotName.empty() &&
                         match.LastKillerBotName == kill.VictimName;
    if (revenge) match.LastKillerBotName.clear();

    if (auto* sound = MobileSoundSynthesizer::Instance()) {
        sound->PlayKillStreak(match.KillStreak, firstBlood);
        if (match.KillStreak == kFanfareStreak && !kill.ReportedByHost) sound->PlayUiRankUp();
    }
    if (auto* systems = LumivexGameSystems::Instance())
        systems->MissionProgress().RecordMissionProgress("kill_10", 1);

    BattleEvents& events = _state.Events;
    events.OnKillFeed.raise(kill.KillerName, kill.VictimName, kTeamLocal, kill.WeaponIconPath);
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
    if (eng::gameTime() - victim.LastDamagedByPlayerTime > kAssistWindowSeconds) return;
    ++_state.Match.Assists;
    _actors.Buffs().TriggerBattleRefreshCooldownReduction();
}

std::string_view KillCredit::ActiveWeaponKillIcon() const {
    const std::string& icon = _state.Loadout.ActiveWeapon().KillIconPath;
    return icon.empty() ? kKillIconDefault : icon;
}

} // namespace lumivex
