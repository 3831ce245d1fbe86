#include "battle/sync/objective_sync.h"

#include "battle/actors/peer_allowance.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/treasure_carry.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/sync/room_rules.h"
#include "net/battle_room.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace lumivex {

namespace {

constexpr float kCheckIntervalSeconds = 0.25f;
constexpr std::size_t kMinPayloadSize = 5;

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
    if (payload.domOwner == GoalOwner::Local)
        payload.domOwner = GoalOwner::Opponents;
    else if (payload.domOwner == GoalOwner::Opponents)
        payload.domOwner = GoalOwner::Local;
    payload.domGauge = -payload.domGauge;
    std::swap(payload.domBlueRem, payload.domRedRem);
}

/// The last second is left to each client's own rules, which end the match.
void LowerClocks(DominationGoal& zone, const OnlineObjectiveStatePayload& local) {
    const auto lower = [](float& clock, float reported) {
        if (reported > 1 && reported < clock) clock = reported;
    };
    lower(zone.DomBlueRemainingSeconds, local.domBlueRem);
    lower(zone.DomRedRemainingSeconds, local.domRedRem);
}

} // namespace

int ObjectiveSync::TreasureCarrierSlot(const BattleRoom& room) const {
    const TreasureGoal& treasure = _state.Goals.Treasure;
    if (treasure.PlayerCarryingTreasure) return room.LocalRoomSlotId();
    const auto carrier = treasure.TreasureCarrierBot.lock();
    return carrier && carrier->Alive && carrier->IsRemoteOnlinePlayer ? carrier->RemoteOnlineSlotId : 0;
}

bool ObjectiveSync::HasCarrierChanged(const BattleRoom& room) const {
    return _state.Setup.SelectedGameMode == GameMode::Treasure &&
           TreasureCarrierSlot(room) != _room.TreasureCarrierSlot;
}

void ObjectiveSync::Step(BattleRoom& room, float dt) {
    _room.SinceCheck += dt;
    if (_room.SinceCheck < kCheckIntervalSeconds && !HasCarrierChanged(room)) return;
    _room.SinceCheck = 0;
    SendChanges(room);
}

void ObjectiveSync::SendChanges(BattleRoom& room) {
    const GameMode mode = _state.Setup.SelectedGameMode;
    const BossGoal& boss = _state.Goals.Boss;
    int blue = _state.Match.ScoreBlue, red = _state.Match.ScoreRed;
    if (IsMirrored(_state)) std::swap(blue, red);
    const bool hasChanges = HasCarrierChanged(room) || blue > _room.ScoreBlue || red > _room.ScoreRed ||
                            (mode == GameMode::Domination && room.IsLocalPlayerAuthoritativeRoomHost()) ||
                            (IsBossMode(_state.Setup) && boss.BossCurrentStage > _room.BossStage);
    if (!hasChanges) return;

    _room.TreasureCarrierSlot = TreasureCarrierSlot(room);
    _room.BossStage = boss.BossCurrentStage;
    _room.ScoreBlue = std::max(_room.ScoreBlue, blue);
    _room.ScoreRed = std::max(_room.ScoreRed, red);
    const bool hasPayload = mode == GameMode::Domination || mode == GameMode::Treasure;
    room.SendRoomObjectiveSync({.scoreBlue = blue,
                                .scoreRed = red,
                                .bossStage = boss.BossCurrentStage,
                                .bossHpRatio = boss.ActiveBossHpRatio,
                                .objectiveJson = hasPayload ? eng::toJson(DescribeObjectives(room)) : ""});
}

OnlineObjectiveStatePayload ObjectiveSync::DescribeObjectives(const BattleRoom& room) const {
    const DominationGoal& zone = _state.Goals.Domination;
    const eng::Object* chest = _state.Goals.Treasure.TreasureChestGo;
    const glm::vec3 chestPosition = chest ? chest->position() : eng::kZero;
    OnlineObjectiveStatePayload payload{.domOwner = zone.DomOwnerTeam,
                                        .domGauge = zone.DomCaptureGauge,
                                        .domBlueRem = zone.DomBlueRemainingSeconds,
                                        .domRedRem = zone.DomRedRemainingSeconds,
                                        .treasureCarrierSlot = TreasureCarrierSlot(room),
                                        .treasureX = chestPosition.x,
                                        .treasureY = chestPosition.y,
                                        .treasureZ = chestPosition.z,
                                        .hasTreasureCoords =
                                            chest && _state.Setup.SelectedGameMode == GameMode::Treasure};
    if (room.LocalRoomTeam() != RoomTeam::Blue) SwapSides(payload);
    return payload;
}

void ObjectiveSync::TakeRoomScores(int roomBlue, int roomRed) {
    const MatchProgress& match = _state.Match;
    const int localBefore = match.ScoreBlue, opponentsBefore = match.ScoreRed;
    RaiseScoresFromRoom(_state, roomBlue, roomRed);
    ForgetPointsUnderWay(BattleTeam::Local, match.ScoreBlue - localBefore);
    ForgetPointsUnderWay(BattleTeam::Opponents, match.ScoreRed - opponentsBefore);
    RaiseToReported(_room.ScoreBlue, roomBlue);
    RaiseToReported(_room.ScoreRed, roomRed);
}

/// Every client earns the same points by its own rules. Those that another one has reported first must not be
/// earned here once more.
void ObjectiveSync::ForgetPointsUnderWay(BattleTeam team, int reportedPoints) {
    if (reportedPoints <= 0) return;
    FlagGoal& flags = _state.Goals.Flags;
    (team == BattleTeam::Local ? flags.CtfBlueScoreAccum : flags.CtfRedScoreAccum) = 0;

    // A member announces his own delivery; that of a bot shows only in the score.
    const auto carrier = _state.Goals.Treasure.TreasureCarrierBot.lock();
    if (!carrier || carrier->IsRemoteOnlinePlayer || carrier->Team != team ||
        reportedPoints < kDeliveryPoints)
        return;
    _treasure.ReleaseBotCarrier(carrier.get());
    _treasure.ReturnChest();
}

void ObjectiveSync::TakeDominationClocks(std::string_view objectiveJson) {
    if (_state.Setup.SelectedGameMode != GameMode::Domination) return;
    std::optional<OnlineObjectiveStatePayload> payload = ReadPayload(objectiveJson);
    if (!payload) return;
    if (IsMirrored(_state)) SwapSides(*payload);
    LowerClocks(_state.Goals.Domination, *payload);
}

void ObjectiveSync::HandleRemoteObjectiveFullSyncPacket(const RoomObjectiveSync& message) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room) return;
    TakeRoomScores(message.scoreBlue, message.scoreRed);
    std::optional<OnlineObjectiveStatePayload> payload = ReadPayload(message.objectiveJson);
    if (!payload) return;
    if (room->LocalRoomTeam() != RoomTeam::Blue) SwapSides(*payload);

    if (_state.Setup.SelectedGameMode == GameMode::Treasure) TakeTreasure(*payload, *room);
    if (_state.Setup.SelectedGameMode != GameMode::Domination) return;
    DominationGoal& zone = _state.Goals.Domination;
    LowerClocks(zone, *payload);
    const bool usable = payload->domOwner >= GoalOwner::Nobody && payload->domOwner <= GoalOwner::Opponents &&
                        IsUsablePeerValue(payload->domGauge);
    if (!usable || room->IsLocalPlayerAuthoritativeRoomHost()) return;
    zone.DomOwnerTeam = payload->domOwner;
    zone.DomCaptureGauge = std::clamp(payload->domGauge, -1.0f, 1.0f);
}

void ObjectiveSync::TakeTreasure(const OnlineObjectiveStatePayload& payload, const BattleRoom& room) {
    const int slotId = _room.TreasureCarrierSlot = payload.treasureCarrierSlot;
    if (slotId > 0 && slotId != room.LocalRoomSlotId()) HandChestTo(slotId);
    TreasureGoal& treasure = _state.Goals.Treasure;
    if (slotId != 0 || treasure.PlayerCarryingTreasure) return;

    // Bots have no slot, so "no member carries it" doesn't take the chest from one.
    const auto carrier = treasure.TreasureCarrierBot.lock();
    if (carrier && !carrier->IsRemoteOnlinePlayer) return;
    _treasure.ReleaseBotCarrier(carrier.get());
    if (!treasure.TreasureChestGo) return;
    const glm::vec3 position{payload.treasureX, payload.treasureY, payload.treasureZ};
    if (payload.hasTreasureCoords && IsUsablePeerValue(position))
        treasure.TreasureChestGo->setPosition(position);
    treasure.TreasureChestGo->setActive(true);
}

void ObjectiveSync::HandChestTo(int slotId) {
    BotActor* actor = _state.Actors.FindRemotePlayer(slotId);
    if (!actor || !actor->Root || actor->CarryingTreasure) return;
    TreasureGoal& treasure = _state.Goals.Treasure;
    _treasure.ReleaseBotCarrier(treasure.TreasureCarrierBot.lock().get());
    if (treasure.TreasureChestGo) treasure.TreasureChestGo->setActive(false);
    treasure.TreasureCarrierBot = actor->Ref();
    treasure.TreasureCarrierTeam = OwnerOfTeam(actor->Team);
    treasure.TreasureCarrierDisplayName = actor->Name;
    actor->CarryingTreasure = true;
    if (!actor->CarriedObjectiveVisual && _allowance.Take(PeerActivity::Treasure, slotId))
        actor->CarriedObjectiveVisual =
            _treasure.AttachCarriedTreasureToActor(actor->Root, "RemoteOnlineCarriedChest3D");
}

} // namespace lumivex
