/*
 * Carries the bots and the boss of a room's host to the other clients as small binary records and
 * shows them there. The host packs its actors with Describe; a receiver matches each record to an
 * actor with FindOrCreate, and Apply stores its health, state and goal position.
 * StepSyncedRemoteNpcActor then moves the actor towards that goal between snapshots. Hits go the
 * other way, and only the host acts on them. Kills and boss actions come as messages of their own,
 * so a kill may arrive before or after the snapshot that shows the same death.
 */
#include "battle/sync/npc_snapshots.h"

#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_life.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/boss_stages.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/remote_players.h"
#include "battle/arena/navigation.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/kill_credit.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/stealth_look.h"
#include "battle/modes/roster.h"
#include "battle/skills/boss_skills.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/synced_id.h"
#include "battle/sync/room_rules.h"
#include "battle/weapons/launch.h"
#include "content/catalogs/weapon_classes.h"
#include "content/weapon_class.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "engine/store.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/match_claims.h"
#include "net/room_actions.h"
#include "net/room_host.h"
#include "progression/player_limits.h"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <iterator>
#include <string>

namespace lumivex {

namespace {

// The bits of a record's flags. Two in the middle tell which weapon a bot holds, and the two highest how a
// mutant was infected.
constexpr std::uint8_t kNpcAlive = 1, kNpcBoss = 2, kNpcFiring = 16, kNpcStealthed = 32;
// The weapon takes bits 2 and 3, the infection bits 6 and 7. A living, firing bot with its melee
// weapon has 1 + 16 + (2 << 2) = 25.
constexpr int kWeaponShift = 2, kInfectionShift = 6;
// 63: the flags without the infection, which Apply reads straight from the record.
constexpr std::uint8_t kNpcStateBits = (1 << kInfectionShift) - 1;
// The position in this table is what gets sent, so all clients need the same order. Two bits leave
// room for one more entry.
constexpr std::string BotActor::*kBotWeapons[] = {
    &BotActor::PrimaryWeaponModelId, &BotActor::SecondaryWeaponModelId, &BotActor::MeleeWeaponModelId};

// A full turn is 360 * 80 = 28800 steps, which still fits a signed 16-bit number; 100 steps per
// degree would not.
constexpr float kYawSteps = 80; // per degree
/// A boss has more health than 16 bits hold, so its record carries a fraction of this.
constexpr int kBossHealthScale = 60000;
// The count limit is also the mask for the lower byte of a tally, so it has to stay 255.
constexpr int kMaxRecordHealth = 65000, kMaxRecordStage = 10, kMaxRecordCount = 255;
/// No flag is left to tell that a dead mutant won't come back, so its record carries this max health.
constexpr int kExecutedMaxHealth = 1;

constexpr float kJumpDistance = 8;
/// Less than between two of a boss. Whatever a host sends, no more is shown.
constexpr double kMinBossSkillGap = 1, kMinBossRocketGap = 0.3;
constexpr eng::Color kAllyTracer{0.32f, 0.82f, 1, 0.94f}, kOpponentTracer{1, 0.44f, 0.32f, 0.94f};

// Copies the bytes because a field may lie at an odd address. The type of the argument decides how
// many bytes are written and how far the caller's pointer moves, so changing a field's type
// changes the format.
template <class T> void Put(std::uint8_t*& at, T value) {
    std::memcpy(at, &value, sizeof value);
    at += sizeof value;
}

/// Its place in `kBotWeapons`: the first for whoever never changes his weapon.
int WeaponInHand(const BotActor& actor) {
    const auto* held =
        std::ranges::find_if(kBotWeapons, [&](auto weapon) { return actor.*weapon == actor.WeaponModelId; });
    return held == std::end(kBotWeapons) ? 0 : static_cast<int>(held - kBotWeapons);
}

/// It lasts a little longer than the gap between two snapshots, so that the actor never waits for the next.
float InterpolationSeconds(double sinceLastSnapshot) {
    const auto gap = static_cast<float>(sinceLastSnapshot);
    // A gap of 0.1 s gives 0.11 s and one of 0.15 s is cut to 0.12 s. A gap outside 0.01 to 0.2 s,
    // such as the first one or one after a pause, says nothing about the usual rate and gives
    // 0.045 s.
    return gap > 0.01f && gap < 0.2f ? std::clamp(gap * 1.1f, 0.025f, 0.12f) : 0.045f;
}

// Acts only on a change, so that repeated snapshots neither restart the idle animation nor hide
// the body again.
void SetAlive(BotActor& actor, bool alive) {
    if (alive == actor.Alive) return;
    actor.Alive = alive;
    if (!actor.Root) return;
    if (!alive) {
        // While a death animation still has time left, the body stays visible.
        if (actor.DeathVisualTimer <= 0.01f) actor.Root->setActive(false);
        return;
    }
    actor.DeathVisualTimer = 0;
    actor.Root->setActive(true);
    SetOverheadBarShown(actor, true);
    if (actor.Animator && !actor.IsBoss) actor.Animator->PlayWeaponState("stdidle");
}

// Smooths twice: the goal runs along the line between the last two positions, and the actor eases
// towards that goal. An actor further than kJumpDistance from the goal is put on the newest
// position instead of sliding across the map.
glm::vec3 NextPosition(BattleState& state, BotActor& actor, float dt) {
    actor.RemoteInterpElapsed += dt;
    const float progress = actor.RemoteInterpElapsed / std::max(actor.RemoteInterpDuration, 0.02f);
    const glm::vec3 goal = eng::lerp(actor.RemoteInterpFromPos, actor.RemoteInterpToPos, progress);
    const glm::vec3 current = actor.Root->position();
    const glm::vec3 next = glm::distance(goal, current) > kJumpDistance
                               ? actor.RemoteNetTargetPos
                               : eng::lerp(current, goal, eng::smoothing(26, dt));
    constexpr glm::vec3 kWaist{0, 0.8f, 0};
    // Only short steps are tested for walls. A step of 2 or more is a jump to catch up, and a wall
    // must not stop it.
    if (glm::distance(next, current) < 2 && IsBotWallBetweenPoints(state, current + kWaist, next + kWaist))
        return MoveBotAvoidingWalls(state, current, next - current, actor.IsBoss);
    return next;
}

void Animate(const BotActor& actor) {
    if (!actor.Animator) return;
    const float speed = glm::length(actor.SmoothedHorizVel);
    // Below 0.08 the actor counts as standing, so leftovers of the smoothing don't make the legs
    // twitch. The division scales the direction: a speed of 1.9 gives a length of 0.5.
    const glm::vec3 local =
        speed > 0.08f ? actor.Root->directionToLocal(actor.SmoothedHorizVel) / 3.8f : eng::kZero;
    actor.Animator->UpdateLocomotion({.localMoveDir = {local.x, local.z}, .worldSpeedMps = speed});
}

} // namespace

// One actor in a frame. The fields take 1 + 1 + 12 + 2 + 2 + 2 + 2 = 22 bytes without padding, and
// kNpcRecordSize has to agree with that.
struct NpcSnapshots::Record {
    std::int8_t Id = 0;
    std::uint8_t Flags = 0;
    glm::vec3 Position{0};
    std::int16_t Yaw = 0;
    std::uint16_t Health = 0, MaxHealth = 0;
    std::uint16_t StageOrTally = 0; ///< the raid's stage; in other modes the actor's kills and, above, deaths

    // Values in braces are evaluated from left to right, so the reads happen in the order of the
    // bytes. As arguments of a function call they would have no fixed order.
    static Record Read(eng::ByteReader& reader) {
        return {.Id = reader.i8(),
                .Flags = reader.u8(),
                .Position = {reader.f32(), reader.f32(), reader.f32()},
                .Yaw = reader.i16(),
                .Health = reader.u16(),
                .MaxHealth = reader.u16(),
                .StageOrTally = reader.u16()};
    }

    // Must write the fields in the order in which Read takes them. The caller provides room for a
    // whole record.
    void Write(std::uint8_t* at) const {
        Put(at, Id);
        Put(at, Flags);
        for (int axis = 0; axis < 3; ++axis) Put(at, Position[axis]);
        Put(at, Yaw);
        Put(at, Health);
        Put(at, MaxHealth);
        Put(at, StageOrTally);
    }

    bool Has(std::uint8_t flag) const { return (Flags & flag) != 0; }
};

// Needs an actor with a Root; the broadcast skips those without one.
NpcSnapshots::Record NpcSnapshots::Describe(const BotActor& actor) const {
    int flags = static_cast<int>(actor.InfectedAs) << kInfectionShift | WeaponInHand(actor) << kWeaponShift;
    if (actor.Alive) flags |= kNpcAlive;
    if (actor.IsBoss) flags |= kNpcBoss;
    // ShowStealthAndShots sets this timer to 2.2, just below the limit, so a client that becomes
    // the host doesn't report shots that it merely displayed.
    if (actor.RadarFireTimer > 2.25f) flags |= kNpcFiring;
    if (actor.StealthTimer > 0.05f) flags |= kNpcStealthed;

    int health = std::clamp(eng::roundEven(actor.Hp), 0, kMaxRecordHealth);
    int maxHealth = std::clamp(eng::roundEven(actor.MaxHp), 1, kMaxRecordHealth);
    if (actor.IsBoss) {
        // A boss with half its health left is sent as 30000 of 60000. The receiver applies the
        // ratio to its own MaxHp.
        health = eng::roundEven(eng::clamp01(actor.Hp / std::max(actor.MaxHp, 1.0f)) * kBossHealthScale);
        maxHealth = kBossHealthScale;
    }
    // Comes last, so that it also replaces the max health set for a boss.
    if (actor.PermanentlyExecuted) maxHealth = kExecutedMaxHealth;
    const float yaw = eng::repeat(eng::yawOf(actor.Root->forward()), 360);
    // Deaths go into the upper byte and kills into the lower: 3 deaths and 5 kills give 3 * 256 +
    // 5 = 773. Each stops at 255, so kills can't spill into the deaths.
    const int tally = std::min(actor.Deaths, kMaxRecordCount) << 8 | std::min(actor.Kills, kMaxRecordCount);
    const int stage = std::clamp(_state.Goals->Boss.BossCurrentStage, 1, kMaxRecordStage);
    return {.Id = static_cast<std::int8_t>(actor.SyncedNpcId),
            .Flags = static_cast<std::uint8_t>(flags),
            .Position = actor.Root->position(),
            .Yaw = static_cast<std::int16_t>(eng::roundEven(yaw * kYawSteps)),
            .Health = static_cast<std::uint16_t>(health),
            .MaxHealth = static_cast<std::uint16_t>(maxHealth),
            .StageOrTally = static_cast<std::uint16_t>(IsBossMode(*_state.Setup) ? stage : tally)};
}

// When the actors don't fit into one frame, the next call goes on where this one stopped. If a
// frame held 10 of 14 bots, the first would carry 0 to 9 and the second 10 to 13 and 0 to 5. A
// frame without records is sent too; outside a raid it tells receivers that no bots are left.
void NpcSnapshots::BroadcastAuthoritativeNpcBinarySnapshot(BattleRoom& room) {
    const int actors = _state.Actors->Count();
    std::size_t count = 0;
    int turn = 0;
    for (; turn < actors && count < kMaxNpcRecords; ++turn) {
        const BotActor& actor = _state.Actors[(_nextToSend + turn) % actors];
        if (actor.IsRemoteOnlinePlayer || !actor.Root || actor.SyncedNpcId < 0) continue;
        Describe(actor).Write(&_onlineNpcSnapshotBuf[kNpcSnapshotHeaderSize + count++ * kNpcRecordSize]);
    }
    // Counts the skipped actors as well, because it is a place in the list and not a number of
    // records. With an empty list it becomes 0 and no remainder is taken.
    _nextToSend = turn < actors ? (_nextToSend + turn) % actors : 0;
    _onlineNpcSnapshotBuf[0] = kFrameKindNpcSnapshot;
    _onlineNpcSnapshotBuf[1] = static_cast<std::uint8_t>(room.LocalRoomSlotId());
    _onlineNpcSnapshotBuf[2] = static_cast<std::uint8_t>(count);
    room.SendBinaryNpcSnapshot(
        std::span(_onlineNpcSnapshotBuf).first(kNpcSnapshotHeaderSize + count * kNpcRecordSize));
}

void NpcSnapshots::HandleRemoteNpcDamaged(const RoomNpcHit& hit) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room || !room->IsLocalPlayerAuthoritativeRoomHost() || hit.npcIndex < 0) return;
    // Number 0 means the boss in any stage of a raid. The boss of stage 2 has the id (2 - 1) * 16
    // + 0 = 16, so comparing ids alone would miss it.
    const bool meansBoss = hit.npcIndex == 0 && IsBossMode(*_state.Setup);
    for (BotActor& actor : *_state.Actors) {
        if (actor.IsRemoteOnlinePlayer || !actor.Alive) continue;
        if (actor.SyncedNpcId != hit.npcIndex && !(meansBoss && actor.IsBoss)) continue;
        _combat.ToActors().ApplyBotDamage(actor, {.Damage = std::max(hit.damage, 1),
                                                  .Crit = hit.isCrit,
                                                  .IsHeadshot = hit.isHeadshot,
                                                  .RemoteAttackerSlot = hit.attackerSlot,
                                                  .AttackerName = hit.attackerName,
                                                  .WeaponRes = hit.weaponRes});
        return;
    }
}

void NpcSnapshots::HandleRemoteNpcBinarySnapshot(std::span<const std::uint8_t> packet) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room || room->IsLocalPlayerAuthoritativeRoomHost()) return;
    eng::ByteReader reader(packet);
    if (reader.u8() != kFrameKindNpcSnapshot) return;
    const std::uint8_t sender = reader.u8();
    if (const int host = HostSlotOf(*room); host > 0 && sender != static_cast<std::uint8_t>(host)) return;

    const std::size_t count = reader.u8();
    // The count has to match the remaining bytes exactly, so a cut or overlong frame is dropped
    // before it changes any actor.
    if (reader.remaining() != count * kNpcRecordSize) return;
    std::bitset<256> listed;
    for (std::size_t i = 0; i < count; ++i) {
        const Record record = Record::Read(reader);
        // Marked before the position is checked: an actor whose record can't be used was still
        // listed and must not be removed below. The cast turns a negative id into 128 to 255,
        // inside the bitset.
        listed.set(static_cast<std::uint8_t>(record.Id));
        if (!IsUsablePeerValue(record.Position)) continue;
        if (BotActor* actor = FindOrCreate(record)) Apply(record, *actor);
    }
    // A raid's actors stay to its end, and may be more than a frame holds.
    if (IsBossMode(*_state.Setup) || count >= kMaxNpcRecords) return;
    // A frame with room left names each bot of the host that has a body and an id, so a bot
    // missing from it is gone there. The loop runs backwards so that a removal doesn't shift
    // actors that are still to be checked.
    for (int index = _state.Actors->Count() - 1; index >= 0; --index) {
        BotActor& actor = _state.Actors[index];
        if (!actor.IsRemoteOnlinePlayer && !listed.test(static_cast<std::uint8_t>(actor.SyncedNpcId)))
            _actors.Life().Remove(actor);
    }
}

BotActor* NpcSnapshots::FindOrCreate(const Record& record) {
    // Has to come before the lookup, which searches for the ids of the stage that the host has
    // reached.
    if (record.Has(kNpcBoss) && IsBossMode(*_state.Setup))
        _actors.Bosses().CatchUpWithStage(record.StageOrTally);
    BotActor* found = record.Id >= 0 ? _state.Actors->FindSyncedNpc(record.Id) : nullptr;
    // In a raid a record never creates an actor; one without a match is skipped.
    if (found || IsBossMode(*_state.Setup) || !IsSyncedIdOfBot(record.Id)) return found;
    // New bots draw on a limited allowance. When it is used up the record is skipped, and a later
    // snapshot can try again.
    if (!_actors.Peers().Allowance().Take(PeerActivity::Bot, 0)) return nullptr;
    return &_participants.CreateBot(record.Id, record.Position);
}

void NpcSnapshots::Apply(const Record& record, BotActor& actor) {
    const double now = eng::realSeconds();
    // Starts from where the actor is shown now and not from the previous goal, so a snapshot that
    // comes early causes no jerk.
    actor.RemoteInterpFromPos = actor.Root ? actor.Root->position() : record.Position;
    actor.RemoteInterpToPos = actor.RemoteNetTargetPos = record.Position;
    // Needs the time of the previous packet, so it must run before that time is overwritten below.
    actor.RemoteInterpDuration = InterpolationSeconds(now - actor.RemoteNetLastPacketTime);
    actor.RemoteInterpElapsed = 0;
    actor.RemoteNetTargetYaw = static_cast<float>(record.Yaw) / kYawSteps;
    actor.RemoteNetLastPacketTime = now;
    actor.RemoteNetActionFlags = record.Flags & kNpcStateBits;
    actor.HasRemoteInterpSnapshot = true;

    // The shift binds tighter than the mask. Flags of 9 give 9 >> 2 & 3 = 2, the melee weapon. The
    // value 3 names no weapon and changes nothing.
    const std::size_t held = record.Flags >> kWeaponShift & 3;
    if (held < std::size(kBotWeapons))
        _actors.Factory().SwitchBotActiveWeapon(actor, actor.*kBotWeapons[held]);

    if (!IsBossMode(*_state.Setup)) {
        const Infection infection{record.Flags >> kInfectionShift};
        // The infection is repeated in each snapshot, so IsMutant keeps a mutant from being
        // infected again.
        if (infection != Infection::None && !actor.IsMutant &&
            _state.Setup->SelectedGameMode == GameMode::Zombie)
            _actors.Factory().InfectSurvivor(actor, infection);
        actor.Kills = record.StageOrTally & kMaxRecordCount;
        actor.Deaths = record.StageOrTally >> 8;
    }

    const float health = record.Health, maxHealth = record.MaxHealth;
    if (record.Has(kNpcBoss)) {
        const float ratio = std::min(health / std::max(maxHealth, 1.0f), 1.0f);
        // The boss keeps its local MaxHp; only the ratio is taken from the record.
        actor.Hp = ratio * actor.MaxHp;
        _state.Goals->Boss.ActiveBossHpRatio = ratio;
    } else {
        actor.MaxHp = std::max(maxHealth, kMinRemoteMaxHp);
        actor.Hp = std::min(health, actor.MaxHp);
    }
    RefreshOverheadBar(actor);
    // Remembered because protection is due only when a dead actor comes back, not with each
    // snapshot of a living one.
    const bool wasAlive = actor.Alive;
    SetAlive(actor, record.Has(kNpcAlive));
    if (actor.Alive && !wasAlive) _actors.Life().Protect(actor);
    // A max health of 1 has this meaning only for a dead actor, since Describe may also send it
    // for a living one with very little health.
    actor.PermanentlyExecuted = !actor.Alive && record.MaxHealth == kExecutedMaxHealth;
}

// Moves the actor one step and derives its walking animation from the distance covered, as records
// carry no velocity. The old position must be read before the root is moved.
void NpcSnapshots::StepSyncedRemoteNpcActor(BotActor& actor, float dt) {
    eng::Object* root = actor.Root;
    if (!root) return;
    // Keeps the division by dt below finite in a step without time.
    dt = std::max(dt, 0.0005f);
    const glm::vec3 previous = root->position();
    const glm::vec3 position = NextPosition(_state, actor, dt);
    const float yaw =
        eng::lerpAngle(eng::yawOf(root->forward()), actor.RemoteNetTargetYaw, eng::smoothing(22, dt));
    root->setPositionAndRotation(position, eng::euler(0, yaw, 0));
    UpdateContactShadow(_state, actor.ContactShadow, root, position, actor.IsBoss ? 2.4f : 1.42f);
    // The bot walks on from this height when this client becomes the host.
    actor.GroundBaseY = position.y;
    actor.BlastKnockbackVel = eng::kZero;

    ShowStealthAndShots(actor, dt);
    actor.SmoothedHorizVel =
        eng::lerp(actor.SmoothedHorizVel, eng::flat(position - previous) / dt, eng::smoothing(16, dt));
    Animate(actor);
}

void NpcSnapshots::ShowStealthAndShots(BotActor& actor, float dt) {
    const bool stealthed = (actor.RemoteNetActionFlags & kNpcStealthed) != 0;
    // Refilled in each step while the flag is set, so the host's flag and not this timer ends the
    // stealth.
    constexpr float kUntilNextSnapshot = 3;
    if (!stealthed)
        _effects.Stealth().BreakBotStealth(actor, true);
    else if (actor.StealthTimer <= 0)
        _effects.Stealth().BeginBotStealth(actor, kUntilNextSnapshot);
    else
        actor.StealthTimer = kUntilNextSnapshot;

    if (actor.RemoteShootFxTimer > 0) actor.RemoteShootFxTimer -= dt;
    const bool firing = (actor.RemoteNetActionFlags & kNpcFiring) != 0;
    if (!firing || !actor.Alive || actor.IsBoss || actor.RemoteShootFxTimer > 0) return;
    // The flag stays set from one snapshot to the next, so this timer spaces the shots: at most
    // about six a second.
    actor.RemoteShootFxTimer = 0.16f;
    actor.RadarFireTimer = 2.2f;
    if (actor.Animator) actor.Animator->TriggerActionOverlay("stdshoot", {});
    // What flies is told by itself.
    if (LaunchesProjectiles(ClassifyWeapon(actor.WeaponModelId))) return;
    const glm::vec3 forward = actor.Root->forward();
    // Without a muzzle the shot starts at about chest height, a little in front of the body.
    const glm::vec3 muzzle = actor.MuzzleTip ? actor.MuzzleTip->position()
                                             : actor.Root->position() + eng::kUp * 0.98f + forward * 0.35f;
    _effects.Shots().SpawnTravellingSingleBulletRound(muzzle, muzzle + forward * 22.0f, WeaponClass::Smg,
                                                      kGunTrailTexture,
                                                      actor.IsAlly() ? kAllyTracer : kOpponentTracer);
}

// Replays a skill or rocket of the host's boss. The host ignores it, as do clients outside a raid,
// and it counts only when it comes from the host's slot with a usable position.
void NpcSnapshots::HandleRemoteBossAction(const RoomActionVfx& action) {
    const BattleRoom* room = RoomOfFight(_state);
    const auto skill = ReadAction<BossSkillAction>(action);
    if (!room || !IsBossMode(*_state.Setup) || (!skill && !IsAction<BossRocketAction>(action))) return;
    if (room->IsLocalPlayerAuthoritativeRoomHost() || action.slotId != HostSlotOf(*room)) return;
    if (!action.pos || !IsUsablePeerValue(*action.pos)) return;
    BotActor* boss = nullptr;
    for (BotActor& actor : *_state.Actors) {
        if (actor.IsBoss && actor.IsPresent()) boss = &actor;
    }
    // A reference, so that the assignment below updates the member. Skills and rockets have
    // separate times, and a rocket doesn't delay a skill.
    double& next = skill ? _nextBossSkill : _nextBossRocket;
    const double now = eng::realSeconds();
    if (!boss || now < next) return;
    // After a rocket at 10 s the next is shown from 10.3 s on. An action that comes earlier is
    // dropped, not queued.
    next = now + (skill ? kMinBossSkillGap : kMinBossRocketGap);

    if (skill) {
        const int last = static_cast<int>(BossSkillKind::Shield);
        // The number comes from the network, so its range is checked before it becomes a
        // BossSkillKind.
        if (skill->Skill >= 0 && skill->Skill <= last)
            _bosses.CastSkillAt(*boss, skill->Target, BossSkillKind{skill->Skill});
        return;
    }
    if (boss->Animator) boss->Animator->TriggerActionOverlay("stdshoot", {});
    _bosses.LaunchRocket(*boss, BossMuzzle(*boss), *action.pos);
}

void NpcSnapshots::HandleRemoteNpcKilled(const RoomNpcKill& kill) {
    const BattleRoom* room = RoomOfFight(_state);
    if (!room) return;
    // Stands before the host check because the host takes over the scores as well.
    RaiseScoresFromRoom(_state, kill.scoreBlue, kill.scoreRed);
    if (room->IsLocalPlayerAuthoritativeRoomHost()) return;

    BotActor* killer = kill.killerSlot > 0 ? _state.Actors->FindRemotePlayer(kill.killerSlot) : nullptr;
    // A host could name himself until the match is won.
    const bool isLocalKill = kill.killerSlot > 0 && kill.killerSlot == room->LocalRoomSlotId();
    const int killsBefore = killer ? killer->Kills : isLocalKill ? _state.Match->Kills : 0;
    // Tests the count that this kill would lead to. A refused kill changes no counters, kills no
    // victim and shows nothing in the feed.
    if (DoKillsDecide(_state.Setup->SelectedGameMode) &&
        !IsPossibleKillCount(killsBefore + 1, SecondsPlayed(_state)))
        return;
    if (killer) {
        ++killer->Kills;
        ++killer->KillStreak;
    }
    BotActor* victim = kill.npcIndex >= 0 ? _state.Actors->FindSyncedNpc(kill.npcIndex) : nullptr;
    if (victim) Kill(*victim, kill);

    const std::string icon = KillIconOfRemoteWeapon(kill.weaponRes);
    const auto killerName = [&](const char* unnamed) {
        return kill.killerName.empty() ? unnamed : kill.killerName;
    };
    // The victim is already dead at this point. Returning here keeps the local player from getting
    // an assist for his own kill.
    if (isLocalKill) {
        _combat.Credit().CreditLocalKill({.KillerName = killerName(kDefaultPlayerName),
                                          .VictimName = kill.victimName,
                                          .WeaponIconPath = icon,
                                          .IsHeadshot = kill.isHeadshot,
                                          .ReportedByHost = true});
        return;
    }
    if (victim) _combat.Credit().CreditAssistIfEarned(*victim);
    const bool byAlly = kill.killerTeam == room->LocalRoomTeam();
    _state.Events->OnKillFeed.raise(killerName(byAlly ? "Đồng Đội" : "Kẻ Địch"), kill.victimName,
                                    byAlly ? BattleTeam::Local : BattleTeam::Opponents, icon);
}

// Counts the death even if a snapshot has already marked the actor dead; outside a raid the next
// snapshot sets the host's number again. The effects and the animation run only for an actor that
// was still alive here.
void NpcSnapshots::Kill(BotActor& actor, const RoomNpcKill& kill) {
    actor.KillStreak = 0;
    ++actor.Deaths;
    if (!actor.Alive) return;
    actor.Alive = false;
    _actors.Life().CleanupBotEffectsOnDeath(actor);
    if (!actor.Root) return;
    const std::string_view weapon = kill.weaponRes.empty() ? weapon_class::kSmg : kill.weaponRes;
    // With a death animation the body stays and only its bar is hidden. A boss, or an actor
    // without a matching clip, disappears at once.
    if (!actor.IsBoss && actor.Animator &&
        actor.Animator->PlayLxChibiDeathClip(weapon, false, actor.Deaths)) {
        actor.DeathVisualTimer = kRemoteCorpseSeconds;
        SetOverheadBarShown(actor, false);
    } else {
        actor.Root->setActive(false);
    }
}

} // namespace lumivex
