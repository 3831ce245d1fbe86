#include "battle/sync/outbound.h"

#include "battle/actors/hero_buffs.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/sync/npc_snapshots.h"
#include "battle/sync/objective_sync.h"
#include "battle/view/scope.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "net/match_claims.h"
#include "net/room_actions.h"

#include <cmath>

namespace lumivex {

namespace {

constexpr float kSnapshotIntervalSeconds = 0.04f;
/// Longer than the gap between two shots of automatic fire, and between two frames of this client.
constexpr float kShotSeconds = 0.2f;
constexpr float kMinFrameIntervalSeconds = 0.02f, kIdleFrameIntervalSeconds = 0.2f;

bool HasMoved(const glm::vec3& from, const glm::vec3& to) {
    return eng::distanceSquared(from, to) > 0.00025f;
}

bool DiffersVisibly(const PlayerStateFrame& a, const PlayerStateFrame& b) {
    return HasMoved(a.pos, b.pos) || std::abs(eng::deltaAngle(a.yaw, b.yaw)) > 0.5f ||
           std::abs(a.aimPitchDeg - b.aimPitchDeg) > 0.8f || a.hp != b.hp || a.wpnSlot != b.wpnSlot ||
           a.actionFlags != b.actionFlags;
}

bool HasObjectives(const BattleState& state) {
    return !IsSocialParkMode(*state.Setup) && !state.Match->IsNoviceTutorialBattle;
}

} // namespace

void Outbound::StepOnlineRoomStateSync(float dt) {
    BattleRoom* room = ConnectedRoom(_state);
    // Until the record has come, this client may still show a match of its own.
    if (!room || !room->ActiveRoomMeta() || !_state.Match->InBattle || !_state.Body->PlayerGo) return;
    if (HasObjectives(_state)) _uses.Objectives.Step(*room, dt);

    // The park's visitors are each client's own, and its heroes are announced even to an empty room.
    const bool isPark = IsSocialParkMode(*_state.Setup), isShared = room->HasOtherMembers();
    if (!isPark && isShared && room->IsLocalPlayerAuthoritativeRoomHost()) {
        _sent.SinceSnapshot += dt;
        if (_sent.SinceSnapshot >= kSnapshotIntervalSeconds) {
            _sent.SinceSnapshot = 0;
            _uses.Npcs.BroadcastAuthoritativeNpcBinarySnapshot(*room);
        }
    }
    // The room counts the deaths of whoever is alone in it, too.
    const bool wasAlive = (_sent.Frame.actionFlags & kActionAlive) != 0;
    if (isPark || isShared || wasAlive != _state.Vitals->PlayerAlive) StepHeroState(*room, dt);
    if (isShared) TellAssists(*room, dt);
}

/// The room counts kills and deaths, but only this client knows whom the hero has helped to beat.
void Outbound::TellAssists(BattleRoom& room, float dt) {
    constexpr float kRepeatSeconds = 5; // For those who have joined since.
    const int assists = _state.Match->Assists;
    _sent.SinceAssists += dt;
    if (assists == _sent.Assists && (assists == 0 || _sent.SinceAssists < kRepeatSeconds)) return;
    _sent.SinceAssists = 0;
    _sent.Assists = assists;
    room.Send<RoomActionVfx>(AssistsAction{assists, _state.Loadout->ActiveWeaponSlot});
}

void Outbound::SendFinalState() {
    BattleRoom* room = ConnectedRoom(_state);
    if (!room || !HasObjectives(_state)) return;
    if (room->HasOtherMembers() && room->IsLocalPlayerAuthoritativeRoomHost())
        _uses.Npcs.BroadcastAuthoritativeNpcBinarySnapshot(*room);
    _uses.Objectives.SendChanges(*room);
    // Where points decide, everybody waits for the room's word on who has won. After any other match, which
    // is over for all once it is for the host, the room must send nobody else into it.
    const MatchProgress& match = *_state.Match;
    const bool isOver = IsWonByPoints(_state.Setup->SelectedGameMode) || match.IsMatchEnded;
    if (isOver && room->IsLocalPlayerAuthoritativeRoomHost()) room->Send(RoomMatchEnded{match.Room.matchNo});
}

void Outbound::StepHeroState(BattleRoom& room, float dt) {
    const glm::vec3 position = _state.Body->Position();
    const glm::vec3 velocity = SampleVelocity(position);
    _sent.SinceFrame += dt;
    if (_sent.SinceFrame < kMinFrameIntervalSeconds) return;

    const PlayerStateFrame frame{.occ = _state.Setup->SelectedOccupation,
                                 .wpnSlot = _state.Loadout->ActiveWeaponSlot,
                                 .actionFlags = ActionFlags(HasMoved(_sent.Frame.pos, position)),
                                 .pos = position,
                                 .yaw = _state.Aim->Yaw,
                                 .hp = eng::roundEven(_state.Vitals->PlayerHp),
                                 .maxHp = eng::roundEven(_state.Vitals->PlayerMaxHp),
                                 .aimPitchDeg = _state.Aim->Pitch,
                                 .velocity = velocity};
    if (_sent.SinceFrame < kIdleFrameIntervalSeconds && !DiffersVisibly(frame, _sent.Frame)) return;
    // Whoever is alone in the room sends a single frame when he dies, so one that was dropped is sent again.
    if (!room.SendBinaryBattleState(frame)) return;
    _sent.SinceFrame = 0;
    _sent.Frame = frame;
}

glm::vec3 Outbound::SampleVelocity(const glm::vec3& position) {
    const double now = eng::realSeconds();
    const auto seconds = static_cast<float>(now - _sent.SampleTime);
    const glm::vec3 moved = position - _sent.SamplePosition;
    _sent.SamplePosition = position;
    _sent.SampleTime = now;
    return seconds > 0.004f && seconds < 0.5f ? moved / seconds : eng::kZero;
}

std::uint8_t Outbound::ActionFlags(bool hasMoved) const {
    const MobileTouchInputState& input = *_state.Input;
    const HeroStatus& status = *_state.Status;
    const eng::CharacterController* controller = _state.Body->PlayerCc;
    const bool armed = !IsSocialParkMode(*_state.Setup);
    const bool shielded = (_state.Vitals->PlayerShield > 1 && status.ShieldTimer > kConditionActiveAbove) ||
                          status.BossBarrierArmed ||
                          (_uses.Buffs.IsIronWallArmorActive() && _uses.Buffs.IsIronWallVfxVisible());
    std::uint8_t flags = 0;
    if (_state.Vitals->PlayerAlive) flags |= kActionAlive;
    if (hasMoved || glm::dot(input.JoystickMove, input.JoystickMove) > 0.01f) flags |= kActionMoving;
    if (controller && !controller->grounded()) flags |= kActionAirborne;
    if (_state.Motion->Wing.IsWingFlying) flags |= kActionFlying;
    // Of the weapon in hand: an emptied one may have been put away in the frame of its shot.
    if (armed && _state.Loadout->ActiveWeapon().SlotIdleTimeSinceShot < kShotSeconds) flags |= kActionFiring;
    if (armed && (input.FireHeld || _uses.Sights.IsAimingDownSightsOrScoped())) flags |= kActionAiming;
    if (status.StealthTimer > 0) flags |= kActionStealth;
    if (shielded) flags |= kActionShielded;
    return flags;
}

} // namespace lumivex
