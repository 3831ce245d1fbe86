/*
 * Replays on this client what another member's messages say that he, or the bots of the host, has
 * done. One entry method finds the sender's actor, drops unusable values, charges his allowance
 * and then hands the message to one of three paths: the fight, the field, or the actions of his
 * own hero. The fight path launches copies of projectiles and later sets off their blasts, so a
 * launch should come before its blast. Bots are spoken for by the host alone, and whether the
 * sender is the host is looked up anew for each message of the fight or the field.
 */
#include "battle/sync/remote_actions.h"

#include "battle/actors/peer_input.h"
#include "battle/actors/remote_players.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/ordnance/zones.h"
#include "battle/player/dodge_roll.h"
#include "battle/skills/area_skills.h"
#include "battle/skills/skill_steps.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/match_setup.h"
#include "battle/sync/remote_motion.h"
#include "battle/sync/room_rules.h"
#include "content/catalogs/weapon_classes.h"
#include "engine/geometry.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/match_claims.h"
#include "net/room_actions.h"
#include "net/room_host.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <optional>
#include <string>

namespace lumivex {

using eng::kUp;

namespace {

/// What another member can launch. The limits lie above those of every weapon.
ProjectileLaunch CopyOf(BotActor& shooter, const LaunchAction& launch) {
    constexpr float kMaxGravity = 60, kMaxSpeed = 120, kMaxRadius = 12;
    // The name comes from another client and ends up in an asset path, so an empty or refused one
    // is replaced by a stock model.
    const std::string model(!launch.Model.empty() && IsSafePeerAssetName(launch.Model) ? launch.Model
                                                                                       : "grenade_01");
    // These values stand when the message names no explosion kind. With one, the branch below
    // takes the sender's own figures, held within the limits.
    ProjectileLaunch copy{.Start = launch.Start,
                          .Velocity = launch.Velocity,
                          .Gravity = -16,
                          .SplashRadius = 4.8f,
                          .OwnerTeam = shooter.Team,
                          .OwnerName = shooter.Name,
                          .OwnerBot = shooter.Ref(),
                          .Explosive = true,
                          .WeaponModelKey = eng::lower(model),
                          .IsReplica = true};
    // Each figure is clamped, not refused, so an odd launch still flies. A gravity of -80 becomes
    // -60 and one of 5 becomes 0, so a copy never falls upwards; a radius of 20 becomes 12.
    if (launch.Explosion) {
        const int last = static_cast<int>(ExplosionKind::CrossbowBolt);
        // Clamped before the conversion, so that the enum never holds a value past its last kind:
        // 99 turns into CrossbowBolt, -3 into the kind numbered 0.
        copy.Kind = ExplosionKind{std::clamp(*launch.Explosion, 0, last)};
        copy.Velocity = eng::clampLength(launch.Velocity, kMaxSpeed);
        copy.Gravity = std::clamp(launch.Gravity, -kMaxGravity, 0.0f);
        copy.SplashRadius = std::clamp(launch.Radius, 0.0f, kMaxRadius);
        copy.AppliesGasPoison = launch.Poisons;
        copy.AwaitsBlast = true;
    } else if (eng::lengthSquared(launch.Velocity) <= 1.5f) { // Only a direction.
        // A length of up to about 1.22 counts as a bare direction. It is stretched to a speed of
        // 18 with a lift of 4.5, so a level direction starts in a shallow arc.
        copy.Velocity = eng::normalizeSafe(launch.Velocity) * 18.0f + kUp * 4.5f;
    }
    // Comes last because the mesh depends on the kind, which the branch above may have changed.
    copy.ProjectileMeshPath = ProjectileMeshOf(copy.Kind, copy.WeaponModelKey);
    return copy;
}

} // namespace

void RemoteActions::HandleRemotePlayerWorldActionVfx(const RoomActionVfx& action) {
    const BattleRoom* room = RoomOfBattle(_state);
    // The hero of this client has already acted here, so his own message must not be played a
    // second time.
    if (!room || action.slotId == room->LocalRoomSlotId()) return;
    BotActor* actor = _state.Actors->FindRemotePlayer(action.slotId);
    // Fields that are absent are tested as zero. A path that can't do without a position has to
    // check for it itself, as ShowOnField does.
    if (!actor || !IsUsablePeerValue(action.pos.value_or(eng::kZero)) ||
        !IsUsablePeerValue(action.dir.value_or(eng::kZero)) ||
        !IsUsablePeerValue(action.gravity.value_or(0)) || !IsUsablePeerValue(action.radius.value_or(0)))
        return;
    // Handled ahead of the presence check and the allowance, so the count of a fallen member still
    // arrives and uses up nothing. It is a total that the sender repeats, so it replaces the old
    // one instead of being added.
    if (const auto assists = ReadAction<AssistsAction>(action)) {
        if (IsPossibleKillCount(assists->Count, SecondsPlayed(_state)))
            actor->Assists = std::max(assists->Count, 0);
        return;
    }
    // The bots of a host who has fallen fight on, and what somebody has launched flies on.
    const bool isOfFight = IsAction<LaunchAction, BlastAction, VisibleAction>(action);
    const bool isOfField =
        IsAction<FieldAction, StandingAction, DeployableHitAction, DeployableDestroyedAction>(action);
    // Reloads, rolls, skills and the like need a hero who is there to perform them.
    if (!isOfFight && !isOfField && !actor->IsPresent()) return;
    const PeerActivity activity = isOfFight   ? PeerActivity::Fight
                                  : isOfField ? PeerActivity::Field
                                              : PeerActivity::Action;
    // Charged only now, so a message that was dropped above costs the sender nothing.
    if (!_players.Allowance().Take(activity, action.slotId)) return;

    if (isOfFight) {
        ShowFight(*actor, action);
    } else if (isOfField) {
        ShowOnField(*actor, action);
    } else if (const auto swap = ReadAction<SwapAction>(action)) {
        _players.EquipRemotePlayerWeaponSlot(*actor, swap->WeaponSlot, true);
    } else if (IsAction<ReloadAction>(action)) {
        // The body and the weapon's own clip run at the same speed, otherwise hands and magazine
        // would drift apart.
        constexpr float kSpeed = 1.05f;
        if (actor->Animator) actor->Animator->TriggerActionOverlay("stdreload", {.speedMultiplier = kSpeed});
        TriggerEquippedWeaponPropClip(actor->RightWeaponSocket, "reload", false, kSpeed);
    } else if (const auto roll = ReadAction<RollAction>(action)) {
        Roll(*actor, roll->Direction);
    } else if (const auto cast = ReadAction<SkillAction>(action)) {
        CastSkill(*actor, *cast);
    } else if (const auto gesture = ReadAction<GestureAction>(action)) {
        // The index is the sender's, so both ends are checked: with 8 gestures, 7 plays and 8 or
        // -1 does nothing.
        const auto gestures = OfficialOriginalAvatarGestures();
        if (actor->Animator && gesture->Index >= 0 && gesture->Index < std::ssize(gestures))
            actor->Animator->PlayOriginalGesture(gestures[gesture->Index].ClipKey);
    }
}

void RemoteActions::ShowFight(BotActor& sender, const RoomActionVfx& action) {
    const bool isHost = sender.RemoteOnlineSlotId == HostSlotOf(*_state.Outside->Room);
    // The hero or one of his bots. Null for a bot that this client lacks.
    const auto actorOf = [&](int botId) {
        // From a guest, -1 gives his own hero and 3 gives null, even if a bot 3 exists. From the
        // host, 3 gives that bot.
        return botId < 0 ? &sender : isHost ? _state.Actors->FindSyncedNpc(botId) : nullptr;
    };
    if (const auto blast = ReadAction<BlastAction>(action)) {
        constexpr float kRadius = 2.95f;
        // An unknown kind drops the whole blast, whereas CopyOf clamps the kind of a launch.
        if (blast->Explosion < 0 || blast->Explosion > static_cast<int>(ExplosionKind::SmokeArrow)) return;
        const ExplosionKind kind{blast->Explosion};
        const BotActor* shooter = actorOf(blast->BotId);
        // If the shooter is missing here or ExplodeCopy returns false, the blast is still shown as
        // a bare effect at the reported place.
        if (!shooter || !_ordnance.Flying().ExplodeCopy(*shooter, kind, blast->Position))
            _effects.Shots().SpawnExplosionFx(blast->Position, kRadius, false, kind, {});
    } else if (const auto launch = ReadAction<LaunchAction>(action)) {
        if (BotActor* shooter = actorOf(launch->BotId)) Launch(*shooter, *launch);
    } else if (const auto act = ReadAction<VisibleAction>(action)) {
        if (BotActor* actor = actorOf(act->BotId)) _effects.Actions().Repeat(*actor, act->What, act->Target);
    }
}

void RemoteActions::ShowOnField(const BotActor& sender, const RoomActionVfx& action) {
    const bool isHost = sender.RemoteOnlineSlotId == HostSlotOf(*_state.Outside->Room);
    if (!action.pos) return;
    // A guest's hits carry his side, while those reported by the host carry none, since he speaks
    // for more than his own team.
    const std::optional byTeam = isHost ? std::nullopt : std::optional(sender.Team);
    if (const auto hit = ReadAction<DeployableHitAction>(action)) {
        _ordnance.Placed().TakeHit(hit->Target, byTeam, hit->Damage);
    } else if (const auto destroyed = ReadAction<DeployableDestroyedAction>(action)) {
        // No damage figure is passed: the thing is gone, however much it could still have taken
        // here.
        _ordnance.Placed().TakeHit(destroyed->Target, byTeam, std::nullopt);
    } else if (const auto placed = ReadAction<FieldAction>(action)) {
        Place(sender, *placed);
    } else if (const auto standing = ReadAction<StandingAction>(action)) {
        ShowStanding(sender, *standing);
    }
}

/// A free-for-all has no sides: whatever the others or the bots place is hostile.
BattleTeam RemoteActions::SideOfBots(RoomTeam team) const {
    // Room teams are the same for all members, but Local and Opponents depend on who is looking.
    // If this client plays for blue, a blue bot's mine is Local here and Opponents on a red
    // member's client.
    const bool isAllied = _state.Setup->SelectedGameMode != GameMode::FreeForAll &&
                          team == RoomTeamOfSide(_state, BattleTeam::Local);
    return isAllied ? BattleTeam::Local : BattleTeam::Opponents;
}

void RemoteActions::Place(const BotActor& sender, const FieldAction& placed) {
    // The team is taken from the message, not from the sender, because the bots he reports may
    // stand on either side.
    const DeployablePlacement placement{.Owner = DeployableOwner::RemoteBot,
                                        .OwnerTeam = SideOfBots(placed.OwnerTeam),
                                        .Position = placed.Position,
                                        .FromSlot = sender.RemoteOnlineSlotId};
    // The named kinds are tested first and whatever is left goes to PlaceReplica, so a new kind
    // with its own handling belongs before the last branch.
    if (placed.What == kSkillSmokeArrow)
        _ordnance.Arrows().ShowSmoke(placement.Position, placed.Level);
    else if (placed.What == FieldAction::kSmoke)
        _ordnance.Areas().TrySpawnSmokeCoverZone(placement.Position, kGrenadeZoneRadius, kSmokeSeconds,
                                                 false);
    else if (placed.What == FieldAction::kMagnetic)
        _ordnance.Areas().SpawnMagneticFieldZone(placement.Position, kGrenadeZoneRadius,
                                                 kMagneticFieldSeconds, placement.OwnerTeam);
    else
        _ordnance.Placed().PlaceReplica(placed.What, placement);
}

void RemoteActions::ShowStanding(const BotActor& sender, const StandingAction& told) {
    // None means that the thing is the member's own, and then his actor's team counts. Otherwise
    // the named team is translated by SideOfBots.
    const bool isOfBot = told.BotTeam != RoomTeam::None;
    _ordnance.Placed().ShowStanding(
        told, {.Owner = isOfBot ? DeployableOwner::RemoteBot : DeployableOwner::RemotePlayer,
               .OwnerTeam = isOfBot ? SideOfBots(told.BotTeam) : sender.Team,
               .Position = told.Position,
               .SkillLevel = told.Level,
               .HealingAegisLevel = told.AegisLevel,
               .FromSlot = sender.RemoteOnlineSlotId});
}

void RemoteActions::Roll(BotActor& actor, const glm::vec3& direction) {
    // The clip is chosen by the angle between the actor's facing and the roll. Facing 30 degrees
    // and rolling towards 120 makes a quarter turn; a direction of almost no length counts as
    // straight ahead.
    const float ahead = eng::yawOf(actor.Root->forward());
    const float angle =
        eng::lengthSquared(direction) > 0.01f ? eng::deltaAngle(ahead, eng::yawOf(direction)) : 0;
    if (actor.Animator) {
        actor.Animator->TriggerActionOverlay(RollClipFor(angle).Name, {.fullBody = true,
                                                                       .speedMultiplier = 1.12f,
                                                                       .lockLegsWhenMoving = true,
                                                                       .blendIn = 0.035f,
                                                                       .blendOut = 0.06f});
    }
    if (actor.StealthTimer > 0) return; // The dust would give him away.
    _effects.Fx().SpawnAuthenticPcVfx(kRollSmokeVfx, actor.Root->position(),
                                      {.Rotation = actor.Root->rotation(), .Scale = 0.95f});
}

void RemoteActions::Launch(BotActor& shooter, const LaunchAction& launch) {
    const ProjectileLaunch copy = CopyOf(shooter, launch);
    // Uses the key of the copy, not of the message, so a replaced model name also gets the
    // matching weapon class.
    const WeaponClass weapon = ClassifyWeapon(copy.WeaponModelKey);
    // The arrows of a volley leave at once.
    if (shooter.IsRemoteOnlinePlayer && shooter.IsPresent() && shooter.RemoteShootFxTimer <= 0) {
        PullTrigger(shooter, weapon);
        _effects.Shots().SpawnWeaponMuzzleAndShellPcVfx(weapon, copy.WeaponModelKey, MuzzleOf(shooter),
                                                        eng::normalizeSafe(copy.Velocity),
                                                        shooter.RightWeaponSocket);
    }
    // Stands outside the condition: arrows later in a volley, and the shots of bots and of the
    // fallen, fly without a muzzle flash.
    _ordnance.Flying().SpawnProjectile(copy);
}

void RemoteActions::CastSkill(BotActor& actor, const SkillAction& cast) {
    _skills.Area().Repeat(actor, cast);
    VisibleActions& actions = _effects.Actions();
    // Stealth ends before the skill is shown, so that the actor is visible while he performs it.
    if (cast.SkillId == kSkillDash || cast.SkillId == kSkillTrap) EndStealth(actor);
    if (cast.SkillId == kSkillDash || cast.SkillId == kSkillArrowRain)
        _players.EquipRemotePlayerWeaponSlot(actor, cast.WeaponSlot, false);
    actions.Repeat(actor, cast.SkillId);
    switch (cast.SkillId) {
    case kSkillStealth:
        // The level is kept on the actor, as BeginBotStealth is handed only him and a duration.
        actor.StealthSkillLevel = cast.Level;
        // His next frame says so, too.
        actor.RemoteNetActionFlags |= kActionStealth;
        return _effects.Stealth().BeginBotStealth(actor, 20);
    case kSkillGallop:
        return actions.GiveBuff(actor, VisibleBuff::Speed, SpeedBoostSeconds(cast.Level));
    case kSkillConduction:
        return actions.GiveBuff(actor, VisibleBuff::Conduction, kConductionSeconds);
    case kSkillOverreaction:
        return actions.GiveBuff(actor, VisibleBuff::Rage, kOverreactionSeconds);
    case kSkillTrap:
    case kSkillHealingBeacon:
        return Deploy(actor, cast);
    // Other skills are done with the two Repeat calls above.
    default:
        return;
    }
}

/// Until his next frame comes, the last one would hide him again.
void RemoteActions::EndStealth(BotActor& actor) {
    // The complement is an int, hence the cast back to a byte. The other flags stay as they were.
    actor.RemoteNetActionFlags &= static_cast<std::uint8_t>(~kActionStealth);
    _effects.Stealth().BreakBotStealth(actor, true);
}

void RemoteActions::Deploy(BotActor& actor, const SkillAction& cast) {
    const bool isTrap = cast.SkillId == kSkillTrap;
    // Flattened, so that looking steeply up or down doesn't change how far ahead the thing is
    // placed.
    const glm::vec3 facing = eng::normalizeSafe(eng::flat(cast.Direction));
    const DeployablePlacement placement{
        .Owner = DeployableOwner::RemotePlayer,
        .OwnerTeam = actor.Team,
        .Position = PlaceAhead(_state, {cast.Position, facing}, isTrap ? kTrapPlacement : kBeaconPlacement),
        .Rotation = actor.Root->rotation(),
        .SkillLevel = cast.Level,
        .HealingAegisLevel = cast.Detail,
        .FromSlot = actor.RemoteOnlineSlotId};
    // CastSkill calls this for two skills only, so whatever isn't a trap is a beacon. A third one
    // would need its own branch and placement distance.
    if (isTrap)
        _ordnance.Placed().PlaceTrap(placement);
    else
        _ordnance.Placed().PlaceHealingBeacon(placement);
}

} // namespace lumivex
