/*
 * Turns the other players' binary state frames into actors that move smoothly. A frame is checked,
 * finds or creates its actor and starts a curve from where the actor is shown to where the frame
 * puts him. The step then moves him along that curve and derives stealth, shield, wings, animation
 * and shots from the last reported action flags. The two halves meet in the actor's RemoteNet and
 * RemoteInterp fields: StartCurve fills them and the step reads them, also while no new frame
 * arrives.
 */
#include "battle/sync/remote_motion.h"

#include "avatar/wings/wing_flap.h"
#include "battle/actors/actor_life.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/remote_players.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/sync/room_rules.h"
#include "battle/weapons/launch.h"
#include "content/catalogs/weapon_classes.h"
#include "content/occupation.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "engine/store.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

namespace {

/// Everything up to the maximum health.
constexpr std::size_t kShortFrameSize = PlayerStateLayout::Pitch;
// A longer distance counts as a teleport: the actor is put there at once, and no speed is derived
// from it.
constexpr float kJumpDistance = 7;
// The default duration serves when the gap between two frames is too short or too long to go by.
constexpr float kDefaultCurveSeconds = 0.032f, kMaxExtrapolationSeconds = 0.085f;
// A speed worked out from two positions is held lower than one that the frame reports.
constexpr float kMaxSpeed = 16, kMaxEstimatedSpeed = 14, kMaxPitch = 65;
constexpr eng::Color kAllyTracer{0.35f, 0.88f, 1, 0.95f}, kOpponentTracer{1, 0.52f, 0.24f, 0.95f};

struct ReceivedFrame : PlayerStateFrame {
    int slotId = 0;
    RoomTeam roomTeam = RoomTeam::None;
    bool hasVelocity = false; ///< and pitch
};

// Accepts a short frame, which ends before the pitch, and a full one. Anything shorter, of another
// kind or with an unusable position or yaw gives nullopt.
std::optional<ReceivedFrame> ReadFrame(std::span<const std::uint8_t> packet) {
    using At = PlayerStateLayout;
    const eng::ByteReader bytes(packet);
    // The length is tested first: the kind byte and the fixed offsets below lie inside the packet
    // only because of it.
    if (packet.size() < kShortFrameSize || packet[0] != kFrameKindPlayerState) return std::nullopt;
    ReceivedFrame frame;
    frame.slotId = packet[At::Slot];
    frame.roomTeam = RoomTeam{packet[At::Team]};
    const int classAndSlot = packet[At::ClassAndWeapon];
    // One byte holds both: the upper four bits are the class, the lower three the weapon slot.
    // 0x2B gives class 2 and slot 3, before both are limited to what exists.
    frame.occ = ClampOccupation(Occupation{classAndSlot >> 4});
    frame.wpnSlot = std::min(classAndSlot & 7, kBattleWeaponSlots - 1);
    frame.actionFlags = packet[At::ActionFlags];
    for (int axis = 0; axis < 3; ++axis)
        frame.pos[axis] = bytes.at<float>(At::Position + axis * sizeof(float));
    frame.yaw = bytes.at<float>(At::Yaw);
    frame.hp = bytes.at<std::uint16_t>(At::Health);
    frame.maxHp = bytes.at<std::uint16_t>(At::MaxHealth);
    // A length between the two sizes is read as a short frame, so a cut velocity is never used.
    frame.hasVelocity = packet.size() >= kPlayerStateFrameSize;
    if (frame.hasVelocity) {
        // Sent in half degrees: -30 means -15 degrees, and the byte reaches from -64 to 63.5.
        frame.aimPitchDeg = static_cast<float>(bytes.at<std::int8_t>(At::Pitch)) * 0.5f;
        for (int axis = 0; axis < 3; ++axis)
            frame.velocity[axis] =
                static_cast<float>(bytes.at<std::int16_t>(At::Velocity + axis * sizeof(std::int16_t))) *
                0.01f;
    }
    // Position and yaw travel as raw floats, which can hold NaN or infinity. The other fields are
    // integers and can't.
    if (!IsUsablePeerValue(frame.pos) || !IsUsablePeerValue(frame.yaw)) return std::nullopt;
    return frame;
}

/// Starts the curve from where the actor is shown to where the frame has it.
void StartCurve(BotActor& actor, const ReceivedFrame& frame) {
    const double now = eng::realSeconds();
    // Has to be read before the packet time is overwritten at the end, like the previous target
    // and velocity used below.
    const auto gap = static_cast<float>(now - actor.RemoteNetLastPacketTime);
    glm::vec3 velocity = frame.velocity;
    // A short frame brings no velocity, so it is estimated from the last two positions: 0.5 units
    // in 0.05 s give 10, while 1 unit would give 20 and is cut to 14. Too small a gap would
    // inflate the result, and too long a one says little about the present speed.
    if (!frame.hasVelocity && gap > 0.008f && gap < 0.35f)
        velocity = eng::clampLength((frame.pos - actor.RemoteNetTargetPos) / gap, kMaxEstimatedSpeed);
    const glm::vec3 limited = eng::clampLength(velocity, kMaxSpeed);

    const glm::vec3 shown = actor.Root ? actor.Root->position() : frame.pos;
    actor.RemoteInterpToPos = frame.pos;
    // The first frame and a teleport have nothing to glide from. Elapsed equals duration, so the
    // curve counts as finished and the next step extrapolates from the new position.
    if (!actor.HasRemoteInterpSnapshot || glm::distance(frame.pos, shown) > kJumpDistance) {
        actor.RemoteInterpFromPos = frame.pos;
        actor.RemoteInterpFromVel = actor.RemoteInterpToVel = velocity;
        actor.RemoteInterpElapsed = actor.RemoteInterpDuration = kDefaultCurveSeconds;
        actor.HasRemoteInterpSnapshot = true;
    } else {
        actor.RemoteInterpFromPos = shown;
        // Starts with the speed he is shown at, so the new curve joins the old movement without a
        // kink. The smoothed velocity is horizontal, so the height's share comes from the previous
        // frame.
        actor.RemoteInterpFromVel = actor.SmoothedHorizVel + eng::kUp * actor.RemoteNetVel.y;
        actor.RemoteInterpToVel = limited;
        // Lasts 12 percent longer than the gap, so that the next frame tends to arrive before the
        // curve ends: 0.05 s gives 0.056 s. A gap of 0.1 s would give 0.112 s and is cut to 0.095
        // s.
        actor.RemoteInterpDuration =
            gap > 0.01f && gap < 0.14f ? std::clamp(gap * 1.12f, 0.018f, 0.095f) : kDefaultCurveSeconds;
        actor.RemoteInterpElapsed = 0;
    }

    actor.RemoteNetTargetPos = frame.pos;
    actor.RemoteNetVel = limited;
    actor.RemoteNetPitchDeg = std::clamp(frame.aimPitchDeg, -kMaxPitch, kMaxPitch);
    actor.RemoteNetTargetYaw = frame.yaw;
    actor.RemoteNetActionFlags = frame.actionFlags;
    actor.RemoteNetLastPacketTime = now;
    actor.RemoteNetPacketAgeSec = 0;
}

/// A cubic Hermite curve, then a short extrapolation that slows down.
glm::vec3 AdvanceOnCurve(BotActor& actor, float dt) {
    // Without a curve he moves straight on from the last target, at most 0.09 s ahead.
    if (!actor.HasRemoteInterpSnapshot) {
        actor.RemoteNetPacketAgeSec = std::clamp(actor.RemoteNetPacketAgeSec + dt, 0.0f, 0.09f);
        return actor.RemoteNetTargetPos + actor.RemoteNetVel * actor.RemoteNetPacketAgeSec;
    }
    actor.RemoteInterpElapsed += dt;
    // Keeps the division below away from zero.
    const float duration = std::max(actor.RemoteInterpDuration, 0.014f);
    if (actor.RemoteInterpElapsed > duration) {
        const float over = std::min(actor.RemoteInterpElapsed - duration, kMaxExtrapolationSeconds);
        // The damping falls from 1 to 0.35 at the limit of 0.085 s. At speed 16 he then stands
        // about 0.48 units past the target and waits there for the next frame.
        const float damping = 1 - 0.65f * over / kMaxExtrapolationSeconds;
        return actor.RemoteInterpToPos + actor.RemoteNetVel * (damping * over);
    }
    const float t = actor.RemoteInterpElapsed / duration;
    const float squared = t * t, cubed = squared * t;
    // At t = 0 this is the start and at t = 1 the target. Velocities are per second while t runs
    // from 0 to 1, hence the factor duration. Halfway, both positions weigh 0.5 and the two
    // velocities count with plus and minus an eighth of the duration.
    return actor.RemoteInterpFromPos * (2 * cubed - 3 * squared + 1) +
           actor.RemoteInterpFromVel * (duration * (cubed - 2 * squared + t)) +
           actor.RemoteInterpToPos * (3 * squared - 2 * cubed) +
           actor.RemoteInterpToVel * (duration * (cubed - squared));
}

// Eases from the shown position towards the curve, which hides small corrections. If the curve is
// too far away, he is put on the reported target.
glm::vec3 NextPosition(BotActor& actor, const glm::vec3& current, float dt) {
    const glm::vec3 goal = AdvanceOnCurve(actor, dt);
    if (glm::distance(goal, current) <= kJumpDistance)
        return eng::lerp(current, goal, eng::smoothing(34, dt));
    // Both ends move to the target, or the rest of the old curve would lead him back.
    actor.RemoteInterpFromPos = actor.RemoteInterpToPos = actor.RemoteNetTargetPos;
    actor.SmoothedHorizVel = eng::kZero;
    return actor.RemoteNetTargetPos;
}

// One matching bit is enough, so a call with two flags asks for either of them.
bool Reports(const BotActor& actor, std::uint8_t actions) {
    return (actor.RemoteNetActionFlags & actions) != 0;
}

void SmoothVelocity(BotActor& actor, const glm::vec3& from, const glm::vec3& to, float dt) {
    // A jump is no movement: the next curve would start with its speed.
    const glm::vec3 moved = glm::distance(from, to) > kJumpDistance ? eng::kZero : eng::flat(to - from);
    glm::vec3& velocity = actor.SmoothedHorizVel;
    // Divides by dt, which the step has raised to at least 0.0005.
    velocity = eng::lerp(velocity, moved / dt, eng::smoothing(18, dt));
    // Rest takes all three signs: no moving flag, a reported speed below 0.2 and a distance to the
    // target under 0.05. The extra pull to zero then ends the leftover of the smoothing sooner.
    const bool resting = !Reports(actor, kActionMoving) && eng::lengthSquared(actor.RemoteNetVel) < 0.04f &&
                         glm::distance(to, actor.RemoteNetTargetPos) < 0.05f;
    if (resting) velocity = eng::lerp(velocity, eng::kZero, eng::smoothing(26, dt));
}

void MoveWings(const BotActor& actor, bool inBattle, float dt) {
    WingFlapAnimator* flap = actor.WingFlap;
    if (!flap) return;
    flap->IsActiveWingFlight = Reports(actor, kActionFlying);
    flap->IsInBattle = inBattle;
    flap->IsGlidingOrAirborne = Reports(actor, kActionAirborne | kActionFlying);
    // Reads the flight flag set above, so it has to come after it.
    flap->IsRisePhase = flap->IsActiveWingFlight && actor.RemoteNetVel.y > 1.2f;
    flap->IsOwnerMoving = eng::lengthSquared(actor.SmoothedHorizVel) > 0.15f;
    flap->OwnerVerticalVelocity = actor.RemoteNetVel.y;
    // In the game the wing steps itself.
    if (!eng::playing()) flap->StepFlap(dt);
}

void Animate(const BotActor& actor, bool inBattle, float yawRate, float dt) {
    PdeSkeletonAnimator* animator = actor.Animator;
    if (!animator) return;
    animator->StepThrottleInterval = 0;
    animator->SetInCombatStance(inBattle);
    // Outside a battle the firing flag doesn't raise the weapon, but the aiming flag does.
    animator->InAimReadyPosture =
        Reports(actor, kActionAiming) || (inBattle && Reports(actor, kActionFiring));
    animator->AimPitchDeg = eng::lerp(animator->AimPitchDeg, actor.RemoteNetPitchDeg, eng::smoothing(20, dt));
    animator->IsActivelyWingFlying = Reports(actor, kActionFlying);
    // Flight has its own clip, and the return keeps the walking code from replacing it.
    if (animator->IsActivelyWingFlying) {
        animator->PlayFlyState(actor.WingFlap ? std::string_view(actor.WingFlap->OwnerFlyClip) : "fly");
        return;
    }

    const float speed = glm::length(actor.SmoothedHorizVel);
    // The moving flag may arrive before the smoothed speed has built up. Until then he walks
    // forwards at 0.65 instead of sliding with still legs.
    glm::vec2 direction{0, Reports(actor, kActionMoving) ? 0.65f : 0};
    if (speed > 0.08f) {
        // Turned into the hero's own axes, so that sideways and backward steps can be told from
        // forward ones. A speed of 3.95 gives a direction of length 1.
        const glm::vec3 local = actor.Root->directionToLocal(actor.SmoothedHorizVel) / 3.95f;
        direction = {local.x, local.z};
    }
    const bool airborne = Reports(actor, kActionAirborne);
    animator->UpdateLocomotion({.localMoveDir = direction,
                                .grounded = !airborne,
                                .jumping = airborne && actor.RemoteNetVel.y > 1,
                                .verticalVel = actor.RemoteNetVel.y,
                                .worldSpeedMps = speed,
                                .yawTurnRateDegPerSec = yawRate});
}

} // namespace

// Falls back from the muzzle itself to the weapon socket and then to a point in front of the
// chest. Without a MuzzleTip the actor must have a Root.
glm::vec3 MuzzleOf(const BotActor& actor) {
    if (actor.MuzzleTip) return actor.MuzzleTip->position();
    const glm::vec3 forward = actor.Root->forward();
    if (actor.RightWeaponSocket) return actor.RightWeaponSocket->position() + forward * 0.35f;
    return actor.Root->position() + eng::kUp * 0.95f + forward * 0.45f;
}

void RemoteMotion::HandleRemotePlayerBinaryPacket(std::span<const std::uint8_t> packet) {
    const std::optional<ReceivedFrame> frame = ReadFrame(packet);
    if (!frame) return;
    // Noted before the room is looked at, so this also happens for frames that are dropped below.
    _players.NoteFrame(frame->slotId);
    const BattleRoom* room = RoomOfBattle(_state);
    // Slot 0 stands for the host's bots in damage messages.
    if (!room || frame->slotId == 0 || frame->slotId == room->LocalRoomSlotId()) return;

    const BattleTeam side = SideOfMember(_state, frame->slotId, frame->roomTeam);
    const CloudRoomMemberDto* member = FindRoomMember(*room, frame->slotId);
    BotActor* actor = _state.Actors->FindRemotePlayer(frame->slotId);
    // A player missing from the roster is known by his frames alone, so a changed class there
    // means a new body. For a listed member the frame's class doesn't cause one.
    if (!actor || (!member && frame->occ != actor->Occupation)) {
        actor = _players.SpawnOrRefreshRemoteOnlinePlayerActor({.SlotId = frame->slotId,
                                                                .Team = side,
                                                                .Spawn = frame->pos,
                                                                .Member = member,
                                                                .FrameOccupation = frame->occ,
                                                                .FrameWeaponSlot = frame->wpnSlot});
        // The request may yield no actor, and then the frame is dropped.
        if (!actor) return;
    }

    // With his first frame he is in the match, and sees nothing of what was placed before.
    if (!actor->HasRemoteInterpSnapshot) _ordnance.Placed().TellStanding();

    // Sets HasRemoteInterpSnapshot, so the test for the first frame has to stand above it. It also
    // stores the action flags that are read for the alive bit below.
    StartCurve(*actor, *frame);
    actor->Team = side;
    // Set before Hp, which is capped by it.
    actor->MaxHp = std::max(static_cast<float>(frame->maxHp), kMinRemoteMaxHp);
    _players.EquipRemotePlayerWeaponSlot(*actor, frame->wpnSlot, true);
    // A frame can revive an actor but not kill him: without a confirmed alive flag, or with 0
    // health, Hp and Alive stay as they are. Deaths come with the damage messages.
    if (_players.ConfirmsAlive(frame->slotId, Reports(*actor, kActionAlive)) && frame->hp != 0) {
        actor->Hp = std::min(actor->MaxHp, static_cast<float>(frame->hp));
        if (!actor->Alive) _players.Revive(*actor, frame->pos);
    }
    RefreshOverheadBar(*actor);
}

void RemoteMotion::StepRemoteOnlinePlayerActor(BotActor& actor, float dt) {
    eng::Object* root = actor.Root;
    if (!root) return;
    // The movement and the turn are divided by dt further down.
    dt = std::max(dt, 0.0005f);
    // Kept from before the move, because the smoothed velocity is measured from what is shown, not
    // from what was reported.
    const glm::vec3 previous = root->position();
    const glm::vec3 position = NextPosition(actor, previous, dt);
    const float previousYaw = eng::yawOf(root->forward());
    // Turns by a part of the remaining angle. The same part divided by dt becomes the turn rate
    // for the animation.
    const float turn = eng::deltaAngle(previousYaw, actor.RemoteNetTargetYaw) * eng::smoothing(32, dt);
    const float yaw = actor.RemotePrevYaw = previousYaw + turn;
    root->setPositionAndRotation(position, eng::euler(0, yaw, 0));

    const bool inBattle = !IsSocialParkMode(*_state.Setup);
    const bool stealthed = inBattle && Reports(actor, kActionStealth);
    ShowStealth(actor, stealthed);
    // Stealth hides the shield too, as its glow would give him away.
    ShowShield(actor, inBattle && !stealthed && Reports(actor, kActionShielded));

    // In the air the last standing height is kept.
    if (!Reports(actor, kActionAirborne | kActionFlying)) {
        actor.GroundBaseY = position.y;
        actor.HasGroundBaseY = true;
    }
    UpdateContactShadow(_state, actor.ContactShadow, root, position, 1.42f);
    // Has to run before the wings and the animation, which both read the smoothed velocity.
    SmoothVelocity(actor, previous, position, dt);
    MoveWings(actor, inBattle, dt);
    // A turn of 9 degrees in 0.016 s would be 562 degrees a second and is passed on as 360.
    Animate(actor, inBattle, std::clamp(turn / dt, -360.0f, 360.0f), dt);

    if (actor.RemoteShootFxTimer > 0) actor.RemoteShootFxTimer -= dt;
    // The flag stays set while he keeps firing. PullTrigger restarts the timer, which spaces the
    // shots by the weapon's interval.
    if (inBattle && Reports(actor, kActionFiring) && actor.RemoteShootFxTimer <= 0) ShowShot(actor, yaw);
}

// Called in every step: it ends the stealth, begins it or extends one that runs. The timer is set
// back to 0.45 s each time, so the look doesn't depend on a message that ends it.
void RemoteMotion::ShowStealth(BotActor& actor, bool stealthed) {
    constexpr float kUntilNextFrame = 0.45f;
    StealthLook& look = _effects.Stealth();
    if (!stealthed) return look.BreakBotStealth(actor, true);
    if (actor.StealthTimer <= 0.01f) return look.BeginBotStealth(actor, kUntilNextFrame);
    actor.StealthTimer = kUntilNextFrame;
    look.RefreshEnemyStealthProximityVisual(actor);
}

/// Only his own client knows how much his shield holds. A friend's may be on its way to him.
void RemoteMotion::ShowShield(BotActor& actor, bool shielded) {
    constexpr float kUntilNextFrame = 0.45f, kPoints = 800;
    if (!shielded) {
        // No aura means this method has no shield running here, so points and time that something
        // else gave him are left alone.
        if (!actor.RemoteShieldAuraGo) return;
        eng::destroy(actor.RemoteShieldAuraGo);
        actor.ShieldHp = actor.ShieldTimer = 0;
        return;
    }
    if (!actor.RemoteShieldAuraGo) {
        // Chooses the look once, when the aura appears. The timer must be read before BeginShield
        // below sets it, or each shield would look like the skill's.
        const bool isSkill =
            actor.Occupation == Occupation::Gunner || actor.ShieldTimer > kConditionActiveAbove;
        actor.RemoteShieldAuraGo = _effects.Fx().SpawnAuthenticPcVfx(
            isSkill ? kShieldVfx : "vfx/vfx_aureole_defense.vfx.cache",
            actor.Root->position() + eng::kUp * (isSkill ? kShieldVfxHeight : 0),
            {.Parent = actor.Root, .Scale = 0.92f, .Loop = true, .Life = 30});
    }
    actor.BeginShield(kPoints, kUntilNextFrame);
}

void RemoteMotion::ShowShot(BotActor& actor, float yaw) {
    const WeaponClass weapon = ClassifyWeapon(actor.WeaponModelId);
    if (LaunchesProjectiles(weapon)) return; // A message tells of each.
    // Comes before the melee check because a blow needs its clip and its timer too; just the
    // bullet is left out.
    PullTrigger(actor, weapon);
    if (TraitsOf(weapon).IsMelee) return;

    // Follows the last reported pitch and the yaw shown now, so the tracer agrees with the body.
    const eng::Ray shot{MuzzleOf(actor), eng::euler(actor.RemoteNetPitchDeg, yaw, 0) * eng::kForward};
    eng::Hit hit;
    // The tracer ends at what the ray meets within 34 units, or 28 units out if it meets nothing.
    const glm::vec3 target = eng::raycast(shot, 34, hit, {.layerMask = ~0u}) ? hit.point : shot.at(28);
    _effects.Shots().SpawnTravellingSingleBulletRound(shot.origin, target, weapon, kGunTrailTexture,
                                                      actor.IsAlly() ? kAllyTracer : kOpponentTracer);
}

void PullTrigger(BotActor& actor, WeaponClass weapon) {
    const WeaponTraits& traits = TraitsOf(weapon);
    // The timers are set before the animator is looked at, so the firing rate also holds for an
    // actor without one.
    actor.RemoteShootFxTimer = traits.RemoteShotInterval;
    actor.RadarFireTimer = 0.65f;
    // A grenade has a throwing action that depends on the class. Other weapons get a short
    // overlay, a blow or a shot.
    if (actor.Animator && weapon == WeaponClass::Grenade) {
        actor.Animator->TriggerGrenadeThrowAction(actor.Occupation);
    } else if (actor.Animator) {
        actor.Animator->TriggerActionOverlay(
            traits.IsMelee ? "stdattack1" : "stdshoot",
            {.speedMultiplier = 1.08f, .blendIn = 0.025f, .blendOut = 0.11f});
    }
    // The weapon's own clip is for guns and the like, and needs a socket that holds the weapon.
    if (!traits.IsMelee && actor.RightWeaponSocket)
        TriggerEquippedWeaponPropClip(actor.RightWeaponSocket, "shoot", false, 1.1f);
}

} // namespace lumivex
