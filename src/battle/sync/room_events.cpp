#include "battle/sync/room_events.h"

#include "battle/actors/actor_life.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/boss_stages.h"
#include "battle/actors/remote_players.h"
#include "battle/actors/treasure_carry.h"
#include "battle/arena/spawns.h"
#include "battle/combat/match_end.h"
#include "battle/modes/roster.h"
#include "battle/ordnance/deployables.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/free_for_all.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/sync/npc_snapshots.h"
#include "battle/sync/objective_sync.h"
#include "battle/sync/outbound.h"
#include "battle/sync/remote_actions.h"
#include "battle/sync/remote_combat.h"
#include "battle/sync/remote_motion.h"
#include "battle/sync/room_rules.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "net/battle_room.h"
#include "net/match_claims.h"
#include "net/room_host.h"
#include "net/service_clock.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <utility>

namespace lumivex {

namespace {
constexpr float kMinCountdownSeconds = 0.35f, kMinMatchSeconds = 2;
constexpr double kMembersCheckSeconds = 1;
} // namespace

void RoomEvents::EnsureOnlineBattleEventsBound() {
    BattleRoom* room = _state.Outside->Room;
    if (!room || room == _boundRoom) return;
    _boundRoom = room;
    _subscriptions.clear();
    const auto bind = [this](auto& event, auto handler, auto& feature) {
        _subscriptions.push_back(event.subscribe(std::bind_front(handler, &feature)));
    };
    bind(room->OnRemotePlayerBinaryState, &RemoteMotion::HandleRemotePlayerBinaryPacket, _uses.Motion);
    bind(room->OnRemoteNpcBinarySnapshot, &NpcSnapshots::HandleRemoteNpcBinarySnapshot, _uses.Npcs);
    bind(room->OnRemoteCombatDamage, &RemoteCombat::HandleRemoteCombatDamagePacket, _uses.Combat);
    bind(room->OnRemotePlayerRespawned, &RemotePlayers::HandleRemotePlayerRespawned, _uses.Actors.Peers());
    bind(room->OnRemoteNpcDamaged, &NpcSnapshots::HandleRemoteNpcDamaged, _uses.Npcs);
    bind(room->OnRemoteNpcKilled, &NpcSnapshots::HandleRemoteNpcKilled, _uses.Npcs);
    bind(room->OnRemotePlayerKnockback, &RemoteCombat::HandleRemotePlayerKnockback, _uses.Combat);
    bind(room->OnRemoteAllySkillBuff, &RemoteCombat::HandleRemoteAllySkillBuff, _uses.Combat);
    bind(room->OnRoomMatchResult, &RoomEvents::HandleOnlineMatchResult, *this);
    bind(room->OnRemoteObjectiveFullSync, &ObjectiveSync::HandleRemoteObjectiveFullSyncPacket,
         _uses.Objectives);
    bind(room->OnRemotePlayerWorldActionVfx, &RemoteActions::HandleRemotePlayerWorldActionVfx, _uses.Actions);
    bind(room->OnRemotePlayerWorldActionVfx, &NpcSnapshots::HandleRemoteBossAction, _uses.Npcs);
    bind(room->OnRoomRosterUpdated, &RoomEvents::HandleOnlineRoomRosterUpdatedInBattle, *this);
}

void RoomEvents::ApplyOnlineRoomSnapshotToBattle(const CloudRoomDto& meta, bool isInitialBattleLoad) {
    if (!RoomOfFight(_state) || _state.Match->IsNoviceTutorialBattle) return;
    // A waiting room's record still holds the result of its previous match.
    if (meta.status == RoomStatus::Waiting || _state.Match->Room.IsOverIn(meta)) return;
    if (isInitialBattleLoad)
        TakeClocks(meta);
    else
        CorrectClocks(meta);
    _uses.Objectives.TakeRoomScores(meta.scoreBlue, meta.scoreRed);
    TakeBossStage(meta.bossStage);
    _uses.Objectives.TakeHoldingTimes(meta.objectiveJson);
    if (!isInitialBattleLoad) return;
    TakeOwnTally();
    _uses.Objectives.TakeObjectives(meta.objectiveJson);
}

/// A guest takes only the number: the stage's actors come with the host's snapshots. Whoever has become the
/// host may never have got one.
void RoomEvents::TakeBossStage(int stage) {
    BossGoal& boss = _state.Goals->Boss;
    if (!IsBossMode(*_state.Setup)) return;
    if (stage > boss.BossCurrentStage && stage <= boss.BossMaxStages) boss.BossCurrentStage = stage;
    if (IsRoomAuthority(_state) && !_state.Match->IsMatchEnded)
        _uses.Actors.Bosses().CatchUpWithStage(boss.BossCurrentStage);
}

/// The room counts them, and shows them to the others.
void RoomEvents::TakeOwnTally() {
    const BattleRoom& room = *_state.Outside->Room;
    const CloudRoomMemberDto* self = FindRoomMember(room, room.LocalRoomSlotId());
    if (!self) return;
    _state.Match->Kills = std::max(self->kills, 0);
    _state.Match->Deaths = std::max(self->deaths, 0);
}

void RoomEvents::EnterMatch() {
    const BattleRoom* room = _state.Outside->Room;
    if (!room || _state.Match->IsNoviceTutorialBattle) return;
    const CloudRoomDto* record = room->LastRecord();
    if (!record) return;
    MatchProgress& match = *_state.Match;
    match.Room = RoomMatch::Of(*record);
    if (record->curPlayers > 1) match.LastCompanyAt = eng::realSeconds();
    for (BotActor& actor : *_state.Actors) actor.IsGreeted = true;
    if (room->LostRecord() || record->status == RoomStatus::Waiting) return;
    _isInRoom = true;
    ApplyOnlineRoomSnapshotToBattle(*record, true);
}

void RoomEvents::FollowRoom() {
    MatchProgress& match = *_state.Match;
    if (match.IsNoviceTutorialBattle || !_state.Outside->Room) return;
    BattleRoom& room = *_state.Outside->Room;
    const CloudRoomDto* record = room.IsRoomWsConnected() ? room.ActiveRoomMeta() : nullptr;
    if (!match.IsMatchEnded) {
        if (!record) {
            if (std::exchange(_isInRoom, false)) PlayOnAlone();
            return;
        }
        // The room has answered only after the start.
        if (match.Room.roomId != record->roomId) match.Room = RoomMatch::Of(*record);
        const bool isOver = match.Room.IsOverIn(*record);
        if (!isOver && record->status == RoomStatus::Waiting) return room.RepeatStart();
        if (!isOver && !std::exchange(_isInRoom, true)) JoinMatch(*record);
        EndWithRoom(*record);
    }
    GreetNewcomers();
    if (RoomOfBattle(_state) && record && eng::realSeconds() - _membersShownAt > kMembersCheckSeconds)
        ShowMembers(room);
}

/// The other players of a lost room would stand still and take no damage, so they leave as if they had quit.
void RoomEvents::PlayOnAlone() {
    _reportedWinner.reset();
    if (!HadCompany(_state)) return;
    if (_state.Goals->Treasure.PlayerCarryingTreasure)
        _uses.Actors.Carry().DropTreasureFromPlayer(_state.Body->Position());
    RemoveAbsentMembers(*_state.Outside->Room);
    _state.Events->OnSupplyPickupToast.raise("Mất kết nối với phòng — bạn tiếp tục chơi trên máy này.");
}

/// Whoever returns to a match, or begins it late, takes the room's word, and only his hero stays. But if he
/// was alone in it, nobody has played on without him.
void RoomEvents::JoinMatch(const CloudRoomDto& record) {
    if (!RoomOfFight(_state)) return;
    _uses.Sender.TellState();
    const bool wasAlone = !HadCompany(_state) && !_state.Outside->Room->HasOtherMembers();
    if (wasAlone)
        _uses.Objectives.TellAnew();
    else
        ForgetMatch();
    ApplyOnlineRoomSnapshotToBattle(record, !wasAlone);
}

void RoomEvents::ForgetMatch() {
    while (_state.Actors->Count() > 0) _uses.Actors.Life().Remove(_state.Actors[0]);
    _state.Match->ScoreBlue = _state.Match->ScoreRed = 0;
    _uses.Objectives.Forget();
    _uses.Placed.RemoveOthers();
    _uses.Participants.SpawnBots();
}

void RoomEvents::TakeClocks(const CloudRoomDto& meta) {
    const bool playing = meta.status == RoomStatus::Playing;
    if (!playing && meta.status != RoomStatus::Countdown) return;
    // The room's clocks have gone on while this client was loading.
    const float age = SecondsSinceServiceTime(meta.serverNowMs);
    const float countdown =
        (meta.countdownRemainingSec > 0.1f ? meta.countdownRemainingSec : kCountdownSeconds) - age;
    MatchProgress& match = *_state.Match;
    if (!playing && countdown > 0) {
        match.PreMatchCountdownRemaining = std::clamp(countdown, kMinCountdownSeconds, kCountdownSeconds);
        match.LastPreMatchTickSec = static_cast<int>(std::ceil(match.PreMatchCountdownRemaining));
        if (meta.matchDurationSec > 30) match.MatchTimeRemaining = meta.matchDurationSec;
        return;
    }
    match.PreMatchCountdownRemaining = 0;
    match.LastPreMatchTickSec = 0;
    const float remaining = playing ? meta.matchRemainingSec - age : meta.matchDurationSec + countdown;
    // Whoever joins at the very end would otherwise play a whole match of his own.
    match.MatchTimeRemaining = std::max(remaining, kMinMatchSeconds);
}

/// The room's clocks go on while a match is paused, for instance.
void RoomEvents::CorrectClocks(const CloudRoomDto& meta) {
    constexpr float kTolerance = 1;
    const MatchProgress& match = *_state.Match;
    if (meta.status == RoomStatus::Playing &&
        (match.PreMatchCountdownRemaining > kTolerance ||
         std::abs(match.MatchTimeRemaining - meta.matchRemainingSec) > kTolerance))
        TakeClocks(meta);
}

void RoomEvents::HandleOnlineRoomRosterUpdatedInBattle() {
    if (!RoomOfBattle(_state) || !ConnectedRoom(_state)) return;
    // Whoever returns has to join the match before he takes what has changed in it.
    FollowRoom();
    const BattleRoom* room = RoomOfBattle(_state);
    if (!room) return;
    MatchSetup& setup = *_state.Setup;
    const bool isOver = _state.Match->IsMatchEnded;
    if (const CloudRoomDto* meta = room->ActiveRoomMeta(); meta && !isOver) {
        ApplyOnlineRoomSnapshotToBattle(*meta, false);
        if (meta->botCount > 0 || meta->botFallback) {
            setup.CustomPracticeBotCount = std::clamp(meta->botCount, 0, kMaxRoomSize - 1);
        } else if (!IsSocialParkMode(setup) && !IsBossMode(setup)) {
            setup.CustomPracticeBotCount = 0;
            if (room->IsLocalPlayerAuthoritativeRoomHost()) RemoveBots();
        }
    }
    ShowMembers(*room);
    // Somebody may have come back after the end, and see the match as he has left it.
    if (isOver && room->IsLocalPlayerAuthoritativeRoomHost()) _uses.Sender.SendFinalState();
}

void RoomEvents::RemoveBots() {
    for (int index = _state.Actors->Count() - 1; index >= 0; --index) {
        BotActor& actor = _state.Actors[index];
        if (!actor.IsRemoteOnlinePlayer && !actor.IsBoss) _uses.Actors.Life().Remove(actor);
    }
}

void RoomEvents::RemoveAbsentMembers(const BattleRoom& room) {
    const MatchSetup& setup = *_state.Setup;
    const bool park = IsSocialParkMode(setup), connected = room.IsRoomWsConnected();
    const bool botsStepIn = setup.CustomPracticeBotCount > 0 && !park && !IsBossMode(setup) &&
                            setup.SelectedGameMode != GameMode::Zombie &&
                            room.IsLocalPlayerAuthoritativeRoomHost();
    for (int index = _state.Actors->Count() - 1; index >= 0; --index) {
        BotActor& actor = _state.Actors[index];
        const int slotId = actor.RemoteOnlineSlotId;
        const bool present = connected && slotId != room.LocalRoomSlotId() && FindRoomMember(room, slotId) &&
                             _uses.Actors.Peers().TakesPart(slotId);
        if (!actor.IsRemoteOnlinePlayer || present) continue;
        const BattleTeam team = actor.Team;
        const std::string name = actor.Name;
        const bool isMissed = connected && !park && actor.IsGreeted && !name.empty();
        _uses.Actors.Life().Remove(actor);
        _uses.Placed.RemoveThoseFrom(slotId);
        if (isMissed)
            _state.Events->OnSupplyPickupToast.raise("⚡ " + name +
                                                     " đã rời trận — Đã mở vị trí ghép người mới!");
        if (botsStepIn) _uses.Participants.SpawnReplacementBot(team);
    }
}

void RoomEvents::ShowMembers(const BattleRoom& room) {
    _membersShownAt = eng::realSeconds();
    // The table of the result keeps whoever goes first.
    if (!_state.Match->IsMatchEnded) RemoveAbsentMembers(room);
    for (const CloudRoomMemberDto& member : room.ActiveRoomMembers()) {
        if (member.slotId == room.LocalRoomSlotId() || !_uses.Actors.Peers().TakesPart(member.slotId))
            continue;
        _uses.Actors.Peers().SpawnOrRefreshRemoteOnlinePlayerActor(
            {.SlotId = member.slotId,
             .Team = SideOfMember(_state, member.slotId, member.team),
             .Spawn = StartPointOfMember(_state, member),
             .Member = &member});
    }
}

void RoomEvents::GreetNewcomers() {
    for (BotActor& actor : *_state.Actors) {
        if (!actor.IsRemoteOnlinePlayer) continue;
        _state.Match->LastCompanyAt = eng::realSeconds();
        // Until he is heard, he may still look at the result of the previous match.
        if (!actor.HasRemoteInterpSnapshot) continue;
        if (std::exchange(actor.IsGreeted, true) || IsSocialParkMode(*_state.Setup)) continue;
        _state.Events->OnSupplyPickupToast.raise("⚡ Chiến binh [" + actor.Name +
                                                 "] vừa tham chiến trực tuyến!");
    }
}

void RoomEvents::HandleOnlineMatchResult(const RoomMatchResult& result) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room || _state.Match->IsMatchEnded) return;
    _uses.Objectives.TakeRoomScores(result.scoreBlue, result.scoreRed);
    _reportedWinner = result.winnerTeam;
    CloudRoomDto record = room->ActiveRoomMeta() ? *room->ActiveRoomMeta() : CloudRoomDto{};
    record.scoreBlue = result.scoreBlue;
    record.scoreRed = result.scoreRed;
    EndWithRoom(record);
}

/// The room may only repeat what one member claims. An end that can't be true here is true once the others
/// have stopped.
void RoomEvents::EndWithRoom(const CloudRoomDto& record) {
    MatchProgress& match = *_state.Match;
    const GameMode mode = _state.Setup->SelectedGameMode;
    const bool isOver = match.Room.IsOverIn(record), hasResult = match.Room.HasResultIn(record);
    if (!isOver && !_reportedWinner) return;
    CountFreeForAllScores(_state);
    const int best = std::max(match.ScoreBlue, match.ScoreRed);
    if (!CanBeOver(mode, best, match.MatchTimeRemaining) && OthersPlayOn()) return;
    // Whoever was away for the end finds it in the record.
    if (hasResult && !_isInRoom) {
        ForgetMatch();
        TakeOwnTally();
        _uses.Objectives.TakeObjectives(record.objectiveJson);
        CountFreeForAllScores(_state);
    }
    // Points that never reached the room count for nobody, or the members would read different results.
    if (hasResult || !isOver) {
        if (IsWonByPoints(mode)) match.ScoreBlue = match.ScoreRed = 0;
        _uses.Objectives.TakeRoomScores(record.scoreBlue, record.scoreRed);
    }
    _uses.End.FinishMatch(HasLocalSideWon(record));
}

/// A draw is everybody's victory. In a free-for-all the room doesn't know what the bots have scored.
bool RoomEvents::HasLocalSideWon(const CloudRoomDto& record) const {
    const GameMode mode = _state.Setup->SelectedGameMode;
    if (_reportedWinner && ScoreToWin(mode) == 0)
        return RoomTeam{*_reportedWinner} == RoomTeamOfSide(_state, BattleTeam::Local);
    // The record of another raid doesn't tell, but only a victory ends one before its time.
    if (IsBossMode(*_state.Setup))
        return _state.Match->Room.HasResultIn(record) ? record.bossHpRatio <= 0
                                                      : _state.Match->MatchTimeRemaining > 0;
    return _state.Match->ScoreBlue >= _state.Match->ScoreRed;
}

bool RoomEvents::OthersPlayOn() const {
    constexpr double kMaxSilence = 3; // Even a hero who stands still sends several frames a second.
    // Without the host there is nobody left to fight.
    const bool hostPlaysEnemies =
        IsBossMode(*_state.Setup) || _state.Setup->SelectedGameMode == GameMode::Zombie;
    const int needed = hostPlaysEnemies && !IsRoomAuthority(_state) ? HostSlotOf(*_state.Outside->Room) : 0;
    for (const BotActor& actor : *_state.Actors) {
        if (actor.IsRemoteOnlinePlayer && (needed == 0 || actor.RemoteOnlineSlotId == needed) &&
            eng::realSeconds() - actor.RemoteNetLastPacketTime < kMaxSilence)
            return true;
    }
    return false;
}

} // namespace lumivex
