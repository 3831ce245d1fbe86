#include "battle/sync/remote_actions.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/hero_hands.h"
#include "battle/actors/peer_input.h"
#include "battle/actors/remote_players.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/explosions.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/ordnance/zones.h"
#include "battle/skills/area_skills.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/skill_steps.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/battle_tables.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "battle/sync/room_rules.h"
#include "engine/geometry.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "models/model_factory.h"
#include "net/battle_room.h"
#include "net/match_claims.h"
#include "net/room_actions.h"
#include "net/room_host.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

using eng::kUp;

namespace {

constexpr float kSpeedSeconds = 5;
constexpr float kDashEffectSeconds = 0.78f, kDashEffectScale = 0.88f;
constexpr int kVolleyRingArrows = 3;

glm::vec3 DirectionOf(const BotActor& actor, const glm::vec3& direction) {
    return eng::lengthSquared(direction) > 0.01f ? glm::normalize(direction) : actor.Root->forward();
}

std::string SafeModel(std::string_view name, std::string_view fallback) {
    return !name.empty() && IsSafePeerAssetName(name) ? std::string(name) : std::string(fallback);
}

/// Arrow number `index` of the ring around the straight one.
glm::vec3 VolleyRingDirection(const BotActor& actor, const glm::vec3& aim, int index) {
    constexpr float kSpreadDegrees = 0.82f;
    const glm::vec3 across = glm::cross(kUp, aim);
    const glm::vec3 side = glm::length(across) < 0.1f ? actor.Root->right() : glm::normalize(across);
    const glm::vec3 lift = eng::normalizeSafe(glm::cross(aim, side));
    const float angle = static_cast<float>(index) / kVolleyRingArrows * eng::kTwoPi + 0.35f;
    return eng::normalizeSafe(eng::angleAxis(kSpreadDegrees * std::cos(angle), lift) *
                              eng::angleAxis(-kSpreadDegrees * std::sin(angle), side) * aim);
}

} // namespace

void RemoteActions::HandleRemotePlayerWorldActionVfx(const RoomActionVfx& action) {
    const BattleRoom* room = RoomOfBattle(_state);
    if (!room || action.slotId == room->LocalRoomSlotId()) return;
    BotActor* actor = _state.Actors->FindRemotePlayer(action.slotId);
    if (!actor || !IsUsablePeerValue(action.pos.value_or(eng::kZero)) ||
        !IsUsablePeerValue(action.dir.value_or(eng::kZero)))
        return;
    if (const auto assists = ReadAction<AssistsAction>(action)) {
        if (IsPossibleKillCount(assists->Count, SecondsPlayed(_state)))
            actor->Assists = std::max(assists->Count, 0);
        return;
    }
    // The bots of a host who has fallen fight on.
    const bool isOfField = IsAction<FieldAction, StandingAction, BlastAction, DeployableHitAction,
                                    DeployableDestroyedAction, BotBuffAction>(action);
    if (!isOfField && !actor->IsPresent()) return;
    if (!_players.Allowance().Take(isOfField ? PeerActivity::Field : PeerActivity::Action, action.slotId))
        return;

    if (isOfField) {
        ShowOnField(*actor, action);
    } else if (const auto swap = ReadAction<SwapAction>(action)) {
        _players.EquipRemotePlayerWeaponSlot(*actor, swap->WeaponSlot, true);
    } else if (IsAction<ReloadAction>(action)) {
        constexpr float kSpeed = 1.05f;
        if (actor->Animator) actor->Animator->TriggerActionOverlay("stdreload", {.speedMultiplier = kSpeed});
        TriggerEquippedWeaponPropClip(actor->RightWeaponSocket, "reload", false, kSpeed);
    } else if (IsAction<RollAction>(action)) {
        Roll(*actor);
    } else if (const auto grenade = ReadAction<GrenadeAction>(action)) {
        ThrowGrenade(*actor, *grenade);
    } else if (const auto cast = ReadAction<SkillAction>(action)) {
        CastSkill(*actor, *cast);
    } else if (const auto gesture = ReadAction<GestureAction>(action)) {
        const auto gestures = OfficialOriginalAvatarGestures();
        if (actor->Animator && gesture->Index >= 0 && gesture->Index < std::ssize(gestures))
            actor->Animator->PlayOriginalGesture(gestures[gesture->Index].ClipKey);
    }
}

void RemoteActions::ShowOnField(const BotActor& sender, const RoomActionVfx& action) {
    const bool isHost = sender.RemoteOnlineSlotId == HostSlotOf(*_state.Outside->Room);
    if (const auto buff = ReadAction<BotBuffAction>(action)) {
        BotActor* bot = isHost && buff->BotId >= 0 ? _state.Actors->FindSyncedNpc(buff->BotId) : nullptr;
        if (bot) _skills.OfBots().RepeatBuff(*bot, buff->SkillId);
        return;
    }
    if (!action.pos) return;
    const std::optional byTeam = isHost ? std::nullopt : std::optional(sender.Team);
    if (const auto hit = ReadAction<DeployableHitAction>(action)) {
        _ordnance.Placed().TakeHit(hit->Target, byTeam, hit->Damage);
    } else if (const auto destroyed = ReadAction<DeployableDestroyedAction>(action)) {
        _ordnance.Placed().TakeHit(destroyed->Target, byTeam, std::nullopt);
    } else if (const auto blast = ReadAction<BlastAction>(action)) {
        constexpr float kRadius = 2.95f;
        if (blast->Explosion >= 0 && blast->Explosion <= static_cast<int>(ExplosionKind::SmokeArrow))
            _effects.Shots().SpawnExplosionFx(blast->Position, kRadius, false,
                                              ExplosionKind{blast->Explosion}, {});
    } else if (const auto placed = ReadAction<FieldAction>(action)) {
        Place(sender, *placed);
    } else if (const auto standing = ReadAction<StandingAction>(action)) {
        ShowStanding(sender, *standing);
    }
}

/// A free-for-all has no sides: whatever the others or the bots place is hostile.
BattleTeam RemoteActions::SideOfBots(RoomTeam team) const {
    const bool isAllied = _state.Setup->SelectedGameMode != GameMode::FreeForAll &&
                          team == RoomTeamOfSide(_state, BattleTeam::Local);
    return isAllied ? BattleTeam::Local : BattleTeam::Opponents;
}

void RemoteActions::Place(const BotActor& sender, const FieldAction& placed) {
    const DeployablePlacement placement{.Owner = DeployableOwner::RemoteBot,
                                        .OwnerTeam = SideOfBots(placed.OwnerTeam),
                                        .Position = placed.Position,
                                        .FromSlot = sender.RemoteOnlineSlotId};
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
    const bool isOfBot = told.BotTeam != RoomTeam::None;
    _ordnance.Placed().ShowStanding(
        told, {.Owner = isOfBot ? DeployableOwner::RemoteBot : DeployableOwner::RemotePlayer,
               .OwnerTeam = isOfBot ? SideOfBots(told.BotTeam) : sender.Team,
               .Position = told.Position,
               .SkillLevel = told.Level,
               .HealingAegisLevel = told.AegisLevel,
               .FromSlot = sender.RemoteOnlineSlotId});
}

void RemoteActions::Roll(BotActor& actor) {
    if (actor.Animator) {
        actor.Animator->TriggerActionOverlay("stdrollfront", {.fullBody = true,
                                                              .speedMultiplier = 1.12f,
                                                              .lockLegsWhenMoving = true,
                                                              .blendIn = 0.035f,
                                                              .blendOut = 0.06f});
    }
    _effects.Fx().SpawnAuthenticPcVfx(kRollSmokeVfx, actor.Root->position(),
                                      {.Rotation = actor.Root->rotation(), .Scale = 0.95f});
}

void RemoteActions::ThrowGrenade(BotActor& actor, const GrenadeAction& grenade) {
    if (actor.Animator) actor.Animator->TriggerGrenadeThrowAction(actor.Occupation);
    const std::string model = eng::lower(SafeModel(grenade.Model, "grenade_01"));
    const bool isVelocity = eng::lengthSquared(grenade.Velocity) > 1.5f;
    _ordnance.Flying().SpawnProjectile(AsReplicaOf(
        actor, {.Kind = ExplosionKind::Grenade,
                .Start = actor.RightWeaponSocket ? actor.RightWeaponSocket->position() + kUp * 0.14f
                                                 : actor.Root->position() + kUp * 1.15f,
                .Velocity =
                    isVelocity ? grenade.Velocity : DirectionOf(actor, grenade.Velocity) * 18.0f + kUp * 4.5f,
                .Gravity = -16,
                .SplashRadius = 4.8f,
                .KillIconPath = std::string(kKillIconGrenade),
                .ProjectileMeshPath =
                    ResolveProjectileMeshPath(model).value_or("mesh/weapon/" + model + "/rv1_lod0"),
                .WeaponModelKey = model}));
}

void RemoteActions::CastSkill(BotActor& actor, const SkillAction& cast) {
    _skills.Area().Repeat(actor, cast);
    if (cast.SkillId == kSkillRegenerationField) return; // It has no gesture.
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlaySkillById(cast.SkillId);
    eng::Object& root = *actor.Root;
    Vfx& fx = _effects.Fx();
    switch (cast.SkillId) {
    case kSkillArrowRain:
        return ShootVolley(actor, cast);
    case kSkillDash:
        return Dash(actor, cast);
    case kSkillTrap:
    case kSkillHealingBeacon:
        return Deploy(actor, cast);
    case kSkillShockwave:
        _effects.Clips().PlayHumanPcSkillAnimation(actor.Animator, "shock_pulse", false);
        ShowEffectOn(_effects, root, kShockwaveVfx, 1, 0.35f);
        return;
    case kSkillTransfer:
        if (actor.Animator) {
            actor.Animator->TriggerActionClipPath(
                "animation/character/lx_chibi/pt_transfer_custom.anim.cache",
                {.speedMultiplier = 1.25f, .blendIn = 0.05f, .blendOut = 0.12f});
        }
        fx.SpawnAuthenticPcVfx(kTransferReleaseVfx, root.position() + kUp * 0.45f, {.Scale = 1.05f});
        return;
    case kSkillOverreaction:
        _effects.Clips().PlayHumanPcSkillAnimation(actor.Animator, "bio_overreaction", false);
        actor.OverdriveTimer = kOverreactionSeconds;
        fx.AttachTimedPcBuffVfx(&root, kOverreactionVfx, kOverreactionSeconds, 0.95f);
        fx.AttachTimedPcBuffVfx(&root, kOverreactionGlowVfx, kOverreactionSeconds, 0.92f, kUp * 0.45f);
        ShowEffectOn(_effects, root, kClawScratchVfx, 1, 0.65f);
        return;
    default:
        return ShowBuff(actor, cast);
    }
}

void RemoteActions::ShowBuff(BotActor& actor, const SkillAction& cast) {
    _effects.Clips().PlayHumanPcSkillAnimation(actor.Animator, "stance_buff", false);
    eng::Object& root = *actor.Root;
    Vfx& fx = _effects.Fx();
    switch (cast.SkillId) {
    case kSkillCure:
        ShowEffectOn(_effects, root, kHealVfx);
        return;
    case kSkillShield:
        actor.BeginShield(std::max(actor.ShieldHp, 800.0f), kShieldSeconds);
        fx.AttachTimedPcBuffVfx(&root, kShieldVfx, kShieldSeconds, 0.95f, kShieldVfxOffset);
        return;
    case kSkillStealth:
        actor.StealthSkillLevel = cast.Level;
        // His next frame says so, too.
        actor.RemoteNetActionFlags |= kActionStealth;
        _effects.Stealth().BeginBotStealth(actor, 20);
        fx.SpawnAuthenticPcVfx(kStealthVfx, root.position() + kUp * 0.25f,
                               {.Rotation = root.rotation(), .Scale = 0.92f, .Life = 0.85f});
        return;
    case kSkillGallop:
        actor.SpeedTimer = std::max(actor.SpeedTimer, kSpeedSeconds);
        fx.AttachTimedPcBuffVfx(&root, kSpeedBoostVfx, kSpeedSeconds, 0.95f);
        return;
    case kSkillConduction:
        fx.AttachTimedPcBuffVfx(&root, kConductionVfx, 10, 0.95f);
        return;
    default:
        fx.SpawnAuthenticPcVfx(kHealVfx, root.position() + kUp * 0.4f,
                               {.Rotation = root.rotation(), .Parent = &root, .Scale = 0.88f, .Life = 1});
    }
}

void RemoteActions::ShootVolley(BotActor& actor, const SkillAction& cast) {
    constexpr float kArrowSpeed = 70;
    _players.EquipRemotePlayerWeaponSlot(actor, cast.WeaponSlot, false);
    _effects.Clips().PlayHumanPcSkillAnimation(actor.Animator, "bow_volley", false);
    if (eng::Object* hand = actor.RightWeaponSocket) {
        _effects.Fx().SpawnAuthenticPcVfx(kBowGlowVfx, hand->position(),
                                          {.Rotation = hand->rotation(), .Parent = hand});
    }

    const std::string bow =
        SafeModel(cast.Bow, actor.WeaponModelId.empty() ? kDefaultBowModel : actor.WeaponModelId);
    const glm::vec3 aim = DirectionOf(actor, cast.Direction);
    ProjectileLaunch arrow = AsReplicaOf(
        actor, {.Kind = ExplosionKind::Bow,
                .Start = actor.MuzzleTip ? actor.MuzzleTip->position()
                                         : actor.Root->position() + kUp * 1.12f + aim * 0.45f,
                .Velocity = aim * kArrowSpeed,
                .Gravity = -36,
                .SplashRadius = 5,
                .KillIconPath = std::string(kKillIconArrow),
                .ProjectileMeshPath = ResolveProjectileMeshPath(bow).value_or("mesh/weapon/bow_01/arrow_01"),
                .WeaponModelKey = bow});
    _ordnance.Flying().SpawnProjectile(arrow);
    for (int index = 0; index < kVolleyRingArrows; ++index) {
        arrow.Velocity = VolleyRingDirection(actor, aim, index) * kArrowSpeed;
        _ordnance.Flying().SpawnProjectile(arrow);
    }
}

/// Until his next frame comes, the last one would hide him again.
void RemoteActions::EndStealth(BotActor& actor) {
    actor.RemoteNetActionFlags &= static_cast<std::uint8_t>(~kActionStealth);
    _effects.Stealth().BreakBotStealth(actor, true);
}

void RemoteActions::Dash(BotActor& actor, const SkillAction& cast) {
    _players.EquipRemotePlayerWeaponSlot(actor, cast.WeaponSlot, false);
    EndStealth(actor);
    if (PdeSkeletonAnimator* animator = actor.Animator) {
        animator->TriggerActionClipPath(ResolveLxChibiSpurtAnimPath(animator, actor.WeaponModelId),
                                        {.fullBody = true,
                                         .speedMultiplier = 1.3f,
                                         .lockLegsWhenMoving = true,
                                         .blendIn = 0.02f,
                                         .blendOut = 0.1f});
    }
    Vfx& fx = _effects.Fx();
    eng::Object* root = actor.Root;
    fx.SpawnAuthenticPcVfx(kDashCastVfx, root->position() + kUp * 0.58f,
                           {.Rotation = root->rotation(),
                            .Parent = root,
                            .Scale = kDashEffectScale,
                            .Life = kDashEffectSeconds});
    fx.AttachTimedPcBuffVfx(root, kDashAccelerateVfx, kDashEffectSeconds, kDashEffectScale, kUp * 0.12f);
    eng::Object* blade = actor.RightWeaponSocket ? actor.RightWeaponSocket.get() : root;
    fx.SpawnAuthenticPcVfx(kKnifeTrailVfx, blade->position(),
                           {.Rotation = blade->rotation(),
                            .Parent = blade,
                            .Scale = kDashEffectScale,
                            .Loop = true,
                            .Life = kDashEffectSeconds});
}

void RemoteActions::Deploy(BotActor& actor, const SkillAction& cast) {
    const bool isTrap = cast.SkillId == kSkillTrap;
    if (isTrap) EndStealth(actor);
    _effects.Clips().PlayHumanPcSkillAnimation(actor.Animator, "throw_item", false);
    const glm::vec3 origin =
        eng::lengthSquared(cast.Position) > 0.01f ? cast.Position : actor.Root->position();
    const DeployablePlacement placement{.Owner = DeployableOwner::RemotePlayer,
                                        .OwnerTeam = actor.Team,
                                        .Position = origin + DirectionOf(actor, cast.Direction) *
                                                                 (isTrap ? 1.55f : 1.65f),
                                        .Rotation = actor.Root->rotation(),
                                        .SkillLevel = cast.Level,
                                        .HealingAegisLevel = cast.Detail,
                                        .FromSlot = actor.RemoteOnlineSlotId};
    if (isTrap)
        _ordnance.Placed().PlaceTrap(placement);
    else
        _ordnance.Placed().PlaceHealingBeacon(placement);
}

} // namespace lumivex
