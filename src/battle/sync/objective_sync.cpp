/*
 * Exchanges scores, boss stage and the goals of domination, flags, treasure and zombies between
 * the members of a room. Outgoing, Step looks for changes and SendChanges sends them, described
 * from the blue team's side. Incoming texts pass through Take, which turns them to the own side
 * and hands them to the code for the current mode. The host's word decides the zone and the
 * outbreak, while flags and the chest are also reported by the members who handle them. The room's
 * last known scores, carrier and zone owner are kept in _room, which tells news from what is known
 * already.
 */
#include "battle/sync/objective_sync.h"

#include "battle/actors/peer_allowance.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/treasure_carry.h"
#include "battle/combat/match_end.h"
#include "battle/modes/domination.h"
#include "battle/modes/flags.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/treasure.h"
#include "battle/modes/zombies.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/sync/room_rules.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "net/battle_room.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace lumivex {

namespace {

constexpr float kCheckIntervalSeconds = 0.25f;
constexpr std::size_t kMinPayloadSize = 5;
/// Longer than a report takes to the host and back. Older ones of his may still be under way.
constexpr double kOwnFlagSeconds = 1.5;

// Gives nothing for a text that is too short, broken or not an object, so callers need just one
// check and a bad message changes no objective.
std::optional<OnlineObjectiveStatePayload> ReadPayload(std::string_view json) {
    if (json.size() < kMinPayloadSize) return std::nullopt;
    try {
        const eng::json::Document document(json);
        if (!document.root().isObject()) return std::nullopt;
        OnlineObjectiveStatePayload payload;
        eng::json::readValue(document.root(), payload);
        return payload;
    } catch (const eng::JsonError&) {
        return std::nullopt;
    }
}

/// Turns the room's view into the view of a member of its red team, and back.
void SwapSides(OnlineObjectiveStatePayload& payload) {
    // Nobody stays as it is, so swapping twice gives back the original.
    const auto swap = [](GoalOwner& owner) {
        if (owner == GoalOwner::Local)
            owner = GoalOwner::Opponents;
        else if (owner == GoalOwner::Opponents)
            owner = GoalOwner::Local;
    };
    // The gauge's sign says which side it leans to, so it turns with the owner: Local at 0.4
    // becomes Opponents at -0.4.
    swap(payload.domOwner);
    for (FlagReport& flag : payload.flags) swap(flag.owner);
    payload.domGauge = -payload.domGauge;
    std::swap(payload.domBlueRem, payload.domRedRem);
}

// The value comes out of a message and may be a number that no enumerator has. The check relies on
// Nobody being the lowest enumerator and Opponents the highest.
bool IsKnownOwner(GoalOwner owner) { return owner >= GoalOwner::Nobody && owner <= GoalOwner::Opponents; }

/// Bots have no slot of the room, so they get the numbers below 0: -1 for the synced id 0, and so on. The
/// same call turns them back.
constexpr int SlotOfBot(int syncedNpcId) { return -1 - syncedNpcId; }

/// The last second is left to each client's own rules, which end the match. Nobody has held the zone for
/// longer than the match has run.
void LowerClocks(DominationGoal& zone, const OnlineObjectiveStatePayload& local, float secondsPlayed) {
    constexpr float kTolerance = 5;
    // If the hold time were 180, then 60 seconds into the match the limit would be 180 - 60 - 5 =
    // 115, and a report of 115 or less would be ignored.
    const float lowest = std::max(kDominationHoldSeconds - secondsPlayed - kTolerance, 1.0f);
    // A clock can only go down here, so late or repeated reports do no harm. NaN fails the
    // comparison and is ignored as well.
    const auto lower = [lowest](float& clock, float reported) {
        if (reported > lowest && reported < clock) clock = reported;
    };
    lower(zone.DomBlueRemainingSeconds, local.domBlueRem);
    lower(zone.DomRedRemainingSeconds, local.domRedRem);
}

} // namespace

/// Each client speaks for its own hero, and the host for the bots too. What the others carry is known to them
/// sooner.
int ObjectiveSync::OwnCarrierSlot(const BattleRoom& room) const {
    const TreasureGoal& treasure = _state.Goals->Treasure;
    if (treasure.PlayerCarryingTreasure) return room.LocalRoomSlotId();
    const auto carrier = treasure.TreasureCarrierBot.lock();
    const bool isOwnBot =
        carrier && !carrier->IsRemoteOnlinePlayer && room.IsLocalPlayerAuthoritativeRoomHost();
    // A bot with the synced id 3 is reported as -4. 0 means that this client has no carrier to
    // speak for, not that nobody carries the chest.
    return isOwnBot ? SlotOfBot(carrier->SyncedNpcId) : 0;
}

bool ObjectiveSync::HasTreasureNews(const BattleRoom& room) const {
    if (_state.Setup->SelectedGameMode != GameMode::Treasure) return false;
    const int known = _room.TreasureCarrierSlot;
    // An own carrier is news until SendChanges has stored him as the known one. If a report then
    // names somebody else while he still holds the chest, he becomes news again.
    if (const int own = OwnCarrierSlot(room); own != 0) return own != known;
    // With no own carrier left, the room's belief that the own hero has the chest is outdated and
    // must be corrected. Another member's slot is left for him to correct, save for the case
    // below.
    if (known == 0 || known == room.LocalRoomSlotId()) return known != 0;
    // The host also reports where a member who has left dropped the chest.
    return room.IsLocalPlayerAuthoritativeRoomHost() && (known < 0 || !FindRoomMember(room, known));
}

void ObjectiveSync::Forget() {
    _room = {};
    _rules.Flagpoles.ForgetNews();
    ModeGoals& goals = *_state.Goals;
    goals.Domination.DomOwnerTeam = GoalOwner::Nobody;
    goals.Domination.DomCaptureGauge = 0;
    // The clocks have to be raised here, since LowerClocks can only bring them down.
    goals.Domination.DomBlueRemainingSeconds = goals.Domination.DomRedRemainingSeconds =
        kDominationHoldSeconds;
    for (CtfFlagpoleState& pole : goals.Flags.CtfPoles)
        _rules.Flagpoles.TakeReport(pole, GoalOwner::Nobody, false);
    if (goals.Treasure.PlayerCarryingTreasure) _rules.Carry.ReleasePlayerCarrier();
    _rules.Carry.ReturnChest();
    goals.Zombies.ZombieInfectionStarted = false;
    goals.Zombies.ZombieSurvivorMoraleStacks = 0;
}

// News of this kind doesn't wait for the next check: Step sends it in the same frame.
bool ObjectiveSync::HasNews(const BattleRoom& room) const {
    return HasTreasureNews(room) || !_rules.Flagpoles.News().empty();
}

void ObjectiveSync::Step(BattleRoom& room, float dt) {
    // Whoever carries the chest may have come into the match after the message about him.
    const int carrier = _room.TreasureCarrierSlot;
    // Trying every frame costs little: HandChestTo returns early while the actor is missing and
    // once he carries the chest.
    if (carrier != 0 && carrier != room.LocalRoomSlotId()) HandChestTo(carrier, room);
    _room.SinceCheck += dt;
    if (_room.SinceCheck < kCheckIntervalSeconds && !HasNews(room)) return;
    _room.SinceCheck = 0;
    SendChanges(room);
}

void ObjectiveSync::SendChanges(BattleRoom& room) {
    const GameMode mode = _state.Setup->SelectedGameMode;
    // Everybody counts the kills of a free-for-all himself.
    if (mode == GameMode::FreeForAll) return;
    const BossGoal& boss = _state.Goals->Boss;
    int blue = _state.Match->ScoreBlue, red = _state.Match->ScoreRed;
    // ScoreBlue holds the own side's points, whichever team that is in the room. The room counts
    // by real colour, so a mirrored client trades the two before comparing and sending.
    if (IsMirrored(_state)) std::swap(blue, red);
    const bool hasNews = HasNews(room);
    // In these modes the host sends at every check, even if nothing has changed, because the
    // gauge, the clocks and the counts of survivors move on without being news.
    const bool keepsObjectives =
        room.IsLocalPlayerAuthoritativeRoomHost() &&
        (mode == GameMode::Domination || mode == GameMode::CaptureTheFlag || mode == GameMode::Zombie);
    // A score counts as a change only above the highest one known to the room, so a client that
    // lags behind stays silent.
    const bool hasChanges = hasNews || keepsObjectives || blue > _room.ScoreBlue || red > _room.ScoreRed ||
                            (IsBossMode(*_state.Setup) && boss.BossCurrentStage > _room.BossStage);
    if (!hasChanges) return;

    // The room keeps the last text for late joiners, so nothing stale may replace it.
    const bool hasPayload = hasNews || keepsObjectives;
    _room.BossStage = boss.BossCurrentStage;
    _room.ScoreBlue = std::max(_room.ScoreBlue, blue);
    _room.ScoreRed = std::max(_room.ScoreRed, red);
    room.SendRoomObjectiveSync({.scoreBlue = blue,
                                .scoreRed = red,
                                .bossStage = boss.BossCurrentStage,
                                .bossHpRatio = boss.ActiveBossHpRatio,
                                .objectiveJson = hasPayload ? eng::toJson(DescribeObjectives(room)) : ""});
    if (!hasNews) return;
    // Has to come after the sending: until then the old slot and the list of poles tell
    // DescribeObjectives and HasNews what is new.
    _room.TreasureCarrierSlot = OwnCarrierSlot(room);
    if (!room.IsLocalPlayerAuthoritativeRoomHost()) {
        // Reports that the host sent before he heard of this flag would turn it back, so TakeFlags
        // holds them off for a while.
        for (const int pole : _rules.Flagpoles.News())
            _room.OwnFlagsUntil[pole] = eng::realSeconds() + kOwnFlagSeconds;
    }
    // Clearing this list before the text is built would leave a guest's flags out of it.
    _rules.Flagpoles.ForgetNews();
}

OnlineObjectiveStatePayload ObjectiveSync::DescribeObjectives(const BattleRoom& room) const {
    const DominationGoal& zone = _state.Goals->Domination;
    const eng::Object* chest = _state.Goals->Treasure.TreasureChestGo;
    const glm::vec3 chestPosition = chest ? chest->position() : eng::kZero;
    // Filled in from the own side first. Survivors and mutants are not sides of the room, so
    // SwapSides leaves them alone.
    OnlineObjectiveStatePayload payload{.domOwner = zone.DomOwnerTeam,
                                        .domGauge = zone.DomCaptureGauge,
                                        .domBlueRem = zone.DomBlueRemainingSeconds,
                                        .domRedRem = zone.DomRedRemainingSeconds,
                                        .treasureCarrierSlot = OwnCarrierSlot(room),
                                        .treasureX = chestPosition.x,
                                        .treasureY = chestPosition.y,
                                        .treasureZ = chestPosition.z,
                                        .hasTreasureCoords =
                                            chest && _state.Setup->SelectedGameMode == GameMode::Treasure,
                                        .survivors = _state.Match->ScoreBlue,
                                        .mutants = _state.Match->ScoreRed,
                                        .outbreak = _state.Goals->Zombies.ZombieInfectionStarted,
                                        .outbreakIsOver = _state.Match->IsMatchEnded,
                                        .survivorsWon = _state.Match->HasWon};
    for (const CtfFlagpoleState& pole : _state.Goals->Flags.CtfPoles) {
        // The host describes all poles, a guest just those he has changed himself. Otherwise his
        // older view of the rest would compete with the host's.
        if (room.IsLocalPlayerAuthoritativeRoomHost() ||
            std::ranges::count(_rules.Flagpoles.News(), pole.Index) > 0)
            payload.flags.push_back({pole.Index, pole.OwnerTeam, pole.IsHoistedTop});
    }
    // Must stay last, as it turns the flags added above too.
    if (room.LocalRoomTeam() != RoomTeam::Blue) SwapSides(payload);
    return payload;
}

void ObjectiveSync::TakeRoomScores(int roomBlue, int roomRed) {
    roomBlue = PossibleScore(_state, roomBlue);
    roomRed = PossibleScore(_state, roomRed);
    const MatchProgress& match = *_state.Match;
    // Remembered to find out how many points the room's report really adds, which may be none.
    const int localBefore = match.ScoreBlue, opponentsBefore = match.ScoreRed;
    RaiseScoresFromRoom(_state, roomBlue, roomRed);
    ForgetPointsUnderWay(BattleTeam::Local, match.ScoreBlue - localBefore);
    ForgetPointsUnderWay(BattleTeam::Opponents, match.ScoreRed - opponentsBefore);
    // Without this, SendChanges would take the points just received for own ones and send them
    // back.
    RaiseToReported(_room.ScoreBlue, roomBlue);
    RaiseToReported(_room.ScoreRed, roomRed);
}

/// Every client earns the same points by its own rules. Those that another one has reported first must not be
/// earned here once more.
void ObjectiveSync::ForgetPointsUnderWay(BattleTeam team, int reportedPoints) {
    // A report that is level with the own score or behind it adds nothing, so what has been
    // gathered towards the next point stays.
    if (reportedPoints <= 0) return;
    FlagGoal& flags = _state.Goals->Flags;
    (team == BattleTeam::Local ? flags.CtfBlueScoreAccum : flags.CtfRedScoreAccum) = 0;
}

void ObjectiveSync::HandleRemoteObjectiveFullSyncPacket(const RoomObjectiveSync& message) {
    if (!RoomOfFight(_state)) return;
    // Scores count even when the message carries no readable objectives.
    TakeRoomScores(message.scoreBlue, message.scoreRed);
    Take(message.objectiveJson, Source::Member);
}

// A record differs from a member's message: the host accepts the zone and the outbreak from it
// too, flags need no member at the pole, and a zone capture isn't announced.
void ObjectiveSync::TakeObjectives(std::string_view objectiveJson) { Take(objectiveJson, Source::Record); }

// Takes nothing but the clocks. Owner and gauge in the text are ignored.
void ObjectiveSync::TakeHoldingTimes(std::string_view objectiveJson) {
    if (_state.Setup->SelectedGameMode != GameMode::Domination) return;
    if (const auto payload = ReadFromOwnSide(objectiveJson))
        LowerClocks(_state.Goals->Domination, *payload, SecondsPlayed(_state));
}

std::optional<OnlineObjectiveStatePayload>
ObjectiveSync::ReadFromOwnSide(std::string_view objectiveJson) const {
    const BattleRoom* room = RoomOfFight(_state);
    std::optional<OnlineObjectiveStatePayload> payload = room ? ReadPayload(objectiveJson) : std::nullopt;
    // Senders write from the blue team's side, so members of the other team turn the text round
    // here, once for all modes.
    if (payload && room->LocalRoomTeam() != RoomTeam::Blue) SwapSides(*payload);
    return payload;
}

void ObjectiveSync::Take(std::string_view objectiveJson, Source source) {
    const BattleRoom* room = RoomOfFight(_state);
    // Empty without a room, so past the next check the room pointer is not null.
    const std::optional<OnlineObjectiveStatePayload> payload = ReadFromOwnSide(objectiveJson);
    if (!payload) return;
    switch (_state.Setup->SelectedGameMode) {
    case GameMode::Domination:
        // The host runs the zone himself and must not let a member's message overrule it.
        if (source == Source::Record || !IsRoomAuthority(_state)) TakeDomination(*payload, source);
        return;
    case GameMode::CaptureTheFlag:
        return TakeFlags(payload->flags, source);
    case GameMode::Treasure:
        return TakeTreasure(*payload, *room);
    case GameMode::Zombie:
        if (source == Source::Record || !IsRoomAuthority(_state)) TakeOutbreak(*payload);
        return;
    default:
        return;
    }
}

void ObjectiveSync::TakeDomination(const OnlineObjectiveStatePayload& payload, Source source) {
    DominationGoal& zone = _state.Goals->Domination;
    // Checked before anything is written, so a bad report leaves the zone untouched as a whole.
    if (!IsKnownOwner(payload.domOwner) || !IsUsablePeerValue(payload.domGauge)) return;
    LowerClocks(zone, payload, SecondsPlayed(_state));
    zone.DomOwnerTeam = payload.domOwner;
    // Compared with the last reported owner, as the zone's own field has just been overwritten.
    // Nobody is stored too: reports of Local, Nobody, Local announce the capture twice, while
    // Local, Local announces it once.
    const GoalOwner known = std::exchange(_room.ZoneOwner, payload.domOwner);
    if (source == Source::Member && payload.domOwner != known && payload.domOwner != GoalOwner::Nobody)
        AnnounceZoneCapture(_state, payload.domOwner);
    zone.DomCaptureGauge = std::clamp(payload.domGauge, -1.0f, 1.0f);
}

/// A guest reports what he has done at a pole with his own hands.
bool ObjectiveSync::IsMemberAt(const CtfFlagpoleState& pole, GoalOwner side) const {
    constexpr float kReach = 12; // He runs on while his report is under way.
    for (const BotActor& actor : *_state.Actors) {
        if (actor.IsRemoteOnlinePlayer && OwnerOfTeam(actor.Team) == side &&
            eng::flatDistance(actor.RemoteNetTargetPos, pole.Position) < kReach)
            return true;
    }
    return false;
}

void ObjectiveSync::TakeFlags(const std::vector<FlagReport>& flags, Source source) {
    std::vector<CtfFlagpoleState>& poles = _state.Goals->Flags.CtfPoles;
    // Only the host asks for a member at the pole. Guests follow the reports without that check.
    const bool fromGuest = source == Source::Member && IsRoomAuthority(_state);
    for (const FlagReport& flag : flags) {
        const auto pole = std::ranges::find(poles, flag.pole, &CtfFlagpoleState::Index);
        if (pole == poles.end() || !IsKnownOwner(flag.owner)) continue;
        if (fromGuest && !IsMemberAt(*pole, flag.owner)) continue;
        // A pole without an owner can't have its flag at the top, whatever the report says.
        const bool hoisted = flag.hoisted && flag.owner != GoalOwner::Nobody;
        const bool isKnown = pole->OwnerTeam == flag.owner && pole->IsHoistedTop == hoisted;
        // A flag reported at second 10 is guarded until 11.5. A differing report at 10.2 is
        // skipped. One that agrees, say at 10.4, shows that the news has arrived and ends the
        // guard early, so later changes count at once.
        if (const auto own = _room.OwnFlagsUntil.find(flag.pole); own != _room.OwnFlagsUntil.end()) {
            if (!isKnown && eng::realSeconds() < own->second) continue;
            _room.OwnFlagsUntil.erase(own);
        }
        // The next report comes in a moment.
        if (!isKnown && _rules.Allowance.Take(PeerActivity::Flag, flag.pole))
            _rules.Flagpoles.TakeReport(*pole, flag.owner, hoisted);
    }
}

void ObjectiveSync::TakeOutbreak(const OnlineObjectiveStatePayload& payload) {
    if (payload.outbreak) _rules.Infection.TriggerAuthenticZombieOutbreak();
    // Set outright instead of raised, because the number of survivors falls. This comes before
    // FinishMatch so that the match ends with the room's counts.
    _state.Match->ScoreBlue = std::clamp(payload.survivors, 0, kMaxRoomSize);
    _state.Match->ScoreRed = std::clamp(payload.mutants, 0, kMaxRoomSize);
    if (payload.outbreakIsOver) _rules.End.FinishMatch(payload.survivorsWon);
}

void ObjectiveSync::TakeTreasure(const OnlineObjectiveStatePayload& payload, const BattleRoom& room) {
    // Stored even if the handover fails now, for Step to try again.
    const int slotId = _room.TreasureCarrierSlot = payload.treasureCarrierSlot;
    if (slotId != 0 && slotId != room.LocalRoomSlotId()) HandChestTo(slotId, room);
    TreasureGoal& treasure = _state.Goals->Treasure;
    // If the own hero holds the chest, he keeps it. The stored 0 then differs from his slot, so
    // HasTreasureNews has him reported again.
    if (slotId != 0 || treasure.PlayerCarryingTreasure) return;

    // Nobody but the host takes the chest from his bots.
    const auto carrier = treasure.TreasureCarrierBot.lock();
    if (carrier && !carrier->IsRemoteOnlinePlayer && room.IsLocalPlayerAuthoritativeRoomHost()) return;
    const glm::vec3 position{payload.treasureX, payload.treasureY, payload.treasureZ};
    // A chest that lies at its starting place while somebody is still its carrier here has been
    // delivered, not dropped. This must run before the carrier is released.
    if (carrier && glm::distance(position, treasure.TreasureResetPos) < 0.1f)
        _rules.Chest.AnnounceDelivery(*carrier);
    _rules.Carry.ReleaseBotCarrier(carrier.get());
    if (!treasure.TreasureChestGo) return;
    if (payload.hasTreasureCoords && IsUsablePeerValue(position))
        treasure.TreasureChestGo->setPosition(position);
    treasure.TreasureChestGo->setActive(true);
}

/// Of two members who have taken the chest at the same time, the one in the lower slot keeps it. Every member
/// comes before a bot.
void ObjectiveSync::HandChestTo(int slotId, const BattleRoom& room) {
    const bool isBot = slotId < 0;
    if (isBot && room.IsLocalPlayerAuthoritativeRoomHost()) return;
    BotActor* actor =
        isBot ? _state.Actors->FindSyncedNpc(SlotOfBot(slotId)) : _state.Actors->FindRemotePlayer(slotId);
    // A dead or missing actor gets nothing for now. One who carries the chest already needs
    // nothing, which makes repeated calls harmless.
    if (!actor || !actor->Root || !actor->Alive || actor->CarryingTreasure) return;
    const TreasureGoal& treasure = _state.Goals->Treasure;
    const auto carrier = treasure.TreasureCarrierBot.lock();
    // A holder in slot 2 keeps the chest against slot 5 but loses it to slot 1. Against a bot, any
    // member keeps it.
    const auto comesBefore = [&](int holder) { return isBot || holder < slotId; };
    if (treasure.PlayerCarryingTreasure && comesBefore(room.LocalRoomSlotId())) return;
    // A bot that holds the chest isn't protected here and gives way to whomever the room names.
    if (carrier && carrier->IsRemoteOnlinePlayer && comesBefore(carrier->RemoteOnlineSlotId)) return;
    // Bots have negative slots and share the entry 0. Asking after the other checks keeps refused
    // handovers from using up the allowance.
    if (!_rules.Allowance.Take(PeerActivity::Treasure, std::max(slotId, 0))) return;
    // The old holder lets go first, so that there are never two carriers.
    if (treasure.PlayerCarryingTreasure) {
        _rules.Carry.ReleasePlayerCarrier();
    } else if (carrier) {
        _rules.Carry.ReleaseBotCarrier(carrier.get());
    }
    _rules.Chest.GiveChestTo(*actor);
}

} // namespace lumivex
