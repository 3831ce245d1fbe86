/*
 * Places healing beacons, traps and gas clouds, and keeps the copies on the clients of a shared
 * room in step. The placing methods build a scene object, fill a record and pass it to Add, which
 * numbers originals and limits replicas. Damage travels from ReportDamage to TakeHit on the other
 * clients, which find the deployable by kind, owner slot and position. To describe what already
 * stands, TellStanding marks the originals, TellNext sends them one by one, and ShowStanding
 * matches a message to a copy or places a new one. The list in the battle field is the state they
 * all share.
 */
#include "battle/arena/ground.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/deployables.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "engine/geometry.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <utility>

namespace lumivex {

using eng::kUp;
using eng::Object;
using eng::Ref;
using eng::Shape;

namespace {

// Read through AtLevel with the skill level of the placement. Bots' beacons use neither of the two
// beacon tables, and bots' traps always read the trap table at level 1.
constexpr LevelTable<int> kBeaconHealPerTick{150, 200, 250, 300, 350};
constexpr LevelTable<float> kBeaconHealPool{3000, 4250, 5500, 6750, 8000};
constexpr LevelTable<int> kTrapDamage{450, 500, 560, 630, 700};

// Covers the bots this client runs and the copies of bots run elsewhere, so both are built with
// the same lesser values.
bool IsOfBot(DeployableOwner owner) {
    return owner == DeployableOwner::Bot || owner == DeployableOwner::RemoteBot;
}

/// A player's beacon, of which a bot's is a lesser kind.
struct BeaconSpec {
    std::string_view ObjectName, DisplayName;
    float Life = 20, FirstTick = 0, FirstWave = 0.72f;
    int HealPerTick = 0;
    // Stays at -1 for a bot's beacon, which is given no pool.
    float HealPool = -1;
    float MaxHp = 1200;
    float ModelScale = 1.18f, GlowScale = 0.88f;
    VfxOptions Smoke{.Scale = 0.85f, .Life = 1.6f};
};

BeaconSpec BeaconSpecOf(const DeployablePlacement& placement) {
    const bool allied = placement.OwnerTeam == BattleTeam::Local;
    const int heal = AtLevel(kBeaconHealPerTick, placement.SkillLevel);
    const float pool = AtLevel(kBeaconHealPool, placement.SkillLevel);
    if (placement.Owner == DeployableOwner::LocalPlayer) {
        return {.ObjectName = "HealingBeacon3D",
                .DisplayName = placement.HealingAegisLevel > 0 ? "Bình Máu Cường Hóa" : "Bình Hồi Máu",
                .FirstTick = 0.2f,
                .HealPerTick = heal,
                .HealPool = pool};
    }
    if (placement.Owner == DeployableOwner::RemotePlayer) {
        return {.ObjectName = "RemoteHealingBeacon3D",
                .DisplayName = allied ? "Bình Hồi Máu Đồng Đội" : "Bình Hồi Máu Địch",
                .FirstTick = 0.4f,
                .HealPerTick = heal,
                .HealPool = pool};
    }
    // Weaker than a player's beacon: 9 of life against 20, 520 health against 1200, and 140 per
    // tick whatever the skill level. Its smoke loops for its whole life instead of puffing once.
    return {.ObjectName = "BotHealingBeacon3D",
            .DisplayName = allied ? "Bình Máu Đồng Đội" : "Bình Máu Địch",
            .Life = 9,
            .FirstTick = 0.5f,
            .FirstWave = 0,
            .HealPerTick = 140,
            .MaxHp = 520,
            .ModelScale = 1,
            .GlowScale = 0.95f,
            .Smoke = {.Scale = 0.9f, .Loop = true, .Life = 9}};
}

// PlaceTrap uses the result without a null test, so the choices end in a plain cylinder. The
// grenade meshes are tried for the local player's trap alone.
Ref<Object> CreateTrapModel(DeployableOwner owner) {
    Ref<Object> model = InstantiatePropNoCollider("mesh/prop/snare/snare");
    if (!model && owner == DeployableOwner::LocalPlayer)
        model = InstantiateFirstProp({"mesh/weapon/grenade_08/rv1_lod0", "mesh/weapon/grenade_01/rv1_lod0"});
    return model ? model : CreateColoredShape(Shape::Cylinder, "Snare", nullptr, {});
}

glm::vec3 GroundBelow(const BattleState& state, const glm::vec3& pos) {
    return SnapGroundLocal(state, pos, state.Arena->FloorY, kFreeGroundSearch);
}

// Carries over who placed it and at which level. Life, power and radius are left for the placing
// method to set.
PlacedDeployable RecordOf(const DeployablePlacement& placement, Object* object) {
    return {.Go = object,
            .OwnerTeam = placement.OwnerTeam,
            .Credit = placement.Credit,
            .Owner = placement.Owner,
            .FromSlot = placement.FromSlot,
            .SkillLevel = placement.SkillLevel};
}

// A beacon is whatever has neither flag set, so a new kind needs its own flag and its own case
// here, or it would be matched and reported as a beacon.
int SkillOf(const PlacedDeployable& deployable) {
    return deployable.IsTrap ? kSkillTrap : deployable.IsGasCloud ? kSkillGasShell : kSkillHealingBeacon;
}

} // namespace

template <class Test> void Deployables::RemoveAll(Test isMeant) {
    // Walks a copy of the list, whose shared pointers keep the entries alive, so that Remove may
    // change the original list during the loop.
    for (const DeployablePtr& placed : std::vector(_state.Field->Deployables)) {
        if (isMeant(*placed)) Remove(*placed);
    }
}

DeployablePtr Deployables::PlaceHealingBeacon(const DeployablePlacement& placement) {
    // Without a battle root nothing can be placed and the result is empty, which callers such as
    // ShowStanding have to test.
    if (!_state.Match->BattleRoot) return {};
    const bool isOfBot = IsOfBot(placement.Owner);
    // A player has one beacon at a time: a new one replaces the earlier one of the same owner kind
    // and slot. Bots' beacons are not limited here.
    if (!isOfBot) {
        RemoveAll([&](const PlacedDeployable& earlier) {
            return earlier.Owner == placement.Owner && earlier.FromSlot == placement.FromSlot &&
                   SkillOf(earlier) == kSkillHealingBeacon;
        });
    }

    BeaconSpec spec = BeaconSpecOf(placement);
    const Ref<Object> root = Object::create(spec.ObjectName, _state.Match->BattleRoot);
    root->setPositionAndRotation(GroundBelow(_state, placement.Position), placement.Rotation);
    const Ref<Object> model = InstantiateFirstProp({"mesh/prop/energy/energy", "mesh/prop/energy/capsule"});
    if (model) {
        model->setParent(root, eng::Keep::Local);
        model->setLocalScale(spec.ModelScale);
    }
    _effects.Fx().SpawnAuthenticPcVfx(
        placement.OwnerTeam == BattleTeam::Local ? kBlueGlowVfx : "vfx/vfx_s_huoli_red.vfx.cache",
        root->position(), {.Parent = root, .Scale = spec.GlowScale, .Loop = true, .Life = spec.Life});
    spec.Smoke.Parent = root;
    _effects.Fx().SpawnAuthenticPcVfx(kSmokePuffVfx, root->position(), spec.Smoke);

    PlacedDeployable beacon = RecordOf(placement, root);
    beacon.Life = spec.Life;
    beacon.TickTimer = spec.FirstTick;
    beacon.WavePulseTimer = spec.FirstWave;
    beacon.PowerValue = spec.HealPerTick;
    beacon.RemainingHealPool = spec.HealPool;
    beacon.Radius = 5;
    // A bot's beacon never gets the aegis, even if its placement names a level.
    beacon.HealingAegisLevel = isOfBot ? 0 : placement.HealingAegisLevel;
    beacon.HasHealingAegis = beacon.HealingAegisLevel > 0;
    // Needs the object and the team, which RecordOf has filled in. If no model could be loaded, a
    // bottle made of plain shapes stands in for it.
    AttachDeployableVisualAndHpBar(beacon, spec.DisplayName, spec.MaxHp, 0.85f, !model);
    if (!isOfBot) _effects.Rings().AttachHealingBeaconPerimeterAndInitialWaves(beacon);
    // Tests for Bot and not for isOfBot: a RemoteBot beacon is itself a copy, and sending it on
    // would make the others place it again.
    if (placement.Owner == DeployableOwner::Bot)
        ShowToOthers(kSkillHealingBeacon, placement.OwnerTeam, placement.Position);
    return Add(std::move(beacon));
}

DeployablePtr Deployables::PlaceTrap(const DeployablePlacement& placement) {
    if (!_state.Match->BattleRoot) return {};
    const bool byBot = IsOfBot(placement.Owner);
    const Ref<Object> model = CreateTrapModel(placement.Owner);
    model->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    model->setPosition(GroundBelow(_state, placement.Position) + kUp * 0.06f);
    model->setLocalScale(byBot ? 1.25f : 1.35f);

    PlacedDeployable trap = RecordOf(placement, model);
    trap.IsTrap = true;
    trap.ArmTimer = 1.5f;
    trap.Life = byBot ? 45 : 180;
    // The damage of a bot's trap is that of level 1, although the record keeps the level of the
    // placement.
    trap.PowerValue = AtLevel(kTrapDamage, byBot ? 1 : placement.SkillLevel);
    trap.Radius = 8;
    _effects.Fx().SpawnAuthenticPcVfx(
        placement.OwnerTeam == BattleTeam::Local ? "vfx/vfx_t_snare_blue.vfx.cache"
                                                 : "vfx/vfx_t_snare_red.vfx.cache",
        model->position(), {.Parent = model, .Scale = byBot ? 0.85f : 0.9f, .Loop = true, .Life = trap.Life});
    AttachDeployableVisualAndHpBar(trap, kTrapName, 220, 0.72f, false);
    if (placement.Owner == DeployableOwner::Bot)
        ShowToOthers(kSkillTrap, placement.OwnerTeam, placement.Position);
    return Add(std::move(trap));
}

DeployablePtr Deployables::SpawnGasPoisonCloud(const glm::vec3& pos, int dmgPerTick, BattleTeam ownerTeam,
                                               bool fromLocalPlayer, const DamageCredit& credit) {
    constexpr float kLife = 12;
    if (!_state.Match->BattleRoot) return {};
    const glm::vec3 ground = GroundBelow(_state, pos);
    const Ref<Object> cloud = Object::create("PoisonGasCloud3D", _state.Match->BattleRoot);
    cloud->setPosition(ground + kUp * 0.16f);
    _effects.Fx().SpawnAuthenticPcVfx(kPoisonExplosionVfx, ground + kUp * 0.22f,
                                      {.Parent = cloud, .Scale = 1.05f, .Life = 4.5f});
    _effects.Fx().SpawnAuthenticPcVfx(kPoisonVfx, ground + kUp * 0.25f,
                                      {.Parent = cloud, .Scale = 1.15f, .Loop = true, .Life = kLife});
    using enum DeployableOwner;
    // Damage of 0 or less marks a copy, whatever fromLocalPlayer says. PlaceReplica passes 0, so
    // the copy carries no damage of its own and is not sent on.
    const DeployableOwner owner = dmgPerTick <= 0 ? RemoteBot : fromLocalPlayer ? LocalPlayer : Bot;
    if (owner != RemoteBot) ShowToOthers(kSkillGasShell, ownerTeam, pos);
    // AttachDeployableVisualAndHpBar is not called for a cloud, so it gets no health bar here and
    // is not made destructible.
    return Add({.Go = cloud,
                .OwnerTeam = ownerTeam,
                .Life = kLife,
                .TickTimer = 0.25f,
                .PowerValue = dmgPerTick,
                .Radius = 4.6f,
                .IsGasCloud = true,
                .Credit = credit,
                .Owner = owner});
}

/// The skills of players are replayed by their clients, but bots and shells belong to one client alone.
void Deployables::ShowToOthers(int what, BattleTeam ownerTeam, const glm::vec3& pos, int level) const {
    if (!IsSharedRoom(_state)) return;
    // Local and opposing sides are relative to this client, so the side is turned into a team of
    // the room before it is sent.
    _state.Outside->Room->SendRoomWorldActionVfx(
        FieldAction{what, RoomTeamOfSide(_state, ownerTeam), level, pos});
}

/// The room slot of the player who has placed it; 0 for a bot.
int Deployables::OwnerSlotOf(const PlacedDeployable& deployable) const {
    // Bots give 0 even when their record holds a slot, so that an original and its copies yield
    // the same target.
    if (deployable.IsFromLocalPlayer()) return _state.Outside->Room->LocalRoomSlotId();
    return deployable.Owner == DeployableOwner::RemotePlayer ? deployable.FromSlot : 0;
}

// Each client has its own objects, so a target names the kind, the owner's slot and the place
// instead of an object. The deployable must still have its object.
DeployableTarget Deployables::TargetOf(const PlacedDeployable& deployable) const {
    return {.SkillId = SkillOf(deployable),
            .OwnerSlot = OwnerSlotOf(deployable),
            .Position = deployable.Go->position()};
}

/// Automatic fire hits more often than the others need to know.
void Deployables::ReportDamage(PlacedDeployable& deployable, float dt) const {
    constexpr float kIntervalSeconds = 0.2f;
    // Time is counted without damage too, so the first hit after a pause is reported at once.
    deployable.SinceDamageReport += dt;
    if (deployable.UnreportedDamage <= 0 || deployable.SinceDamageReport < kIntervalSeconds) return;
    deployable.SinceDamageReport = 0;
    // The sum is rounded, not each hit: three hits of 10.4 are sent as 31. It is cleared outside a
    // shared room as well, so nothing piles up there.
    const int damage = eng::roundEven(std::exchange(deployable.UnreportedDamage, 0.0f));
    if (IsSharedRoom(_state))
        _state.Outside->Room->SendRoomWorldActionVfx(DeployableHitAction{TargetOf(deployable), damage});
}

/// The nearest. A copy may stand a few steps away from its original.
template <class Test> DeployablePtr Deployables::FindNear(const glm::vec3& position, Test isMeant) const {
    DeployablePtr nearest;
    // Starts as the search limit and shrinks to the best offset so far. Height plays no part, as
    // the offset is measured on the ground plane.
    float distance = 3;
    for (const DeployablePtr& placed : _state.Field->Deployables) {
        if (!placed->Go || !isMeant(*placed)) continue;
        const float offset = eng::flatDistance(placed->Go->position(), position);
        if (offset > distance) continue;
        distance = offset;
        nearest = placed;
    }
    return nearest;
}

void Deployables::TakeHit(const DeployableTarget& target, std::optional<BattleTeam> byTeam,
                          std::optional<int> damage) {
    // An empty byTeam is unequal to every team and so rules out no owner; a given team cannot hit
    // its own deployables.
    const DeployablePtr placed = FindNear(target.Position, [&](const PlacedDeployable& each) {
        return each.Destructible && OwnerSlotOf(each) == target.OwnerSlot &&
               SkillOf(each) == target.SkillId && each.OwnerTeam != byTeam;
    });
    if (!placed) return;
    // A hit without an amount is the last blow and destroys the deployable whatever health the
    // copy shows.
    if (!damage) return Destroy(*placed);
    // Only whoever deals the last blow destroys it, or two reports could destroy two.
    placed->Hp = std::max(placed->Hp - static_cast<float>(std::max(*damage, 0)), 1.0f);
    RefreshHpFill(*placed);
}

void Deployables::TellStanding() {
    // Replicas are left out, because the client that owns the original tells of it. Calling this
    // again starts the round over with everything that stands.
    for (const DeployablePtr& placed : _state.Field->Deployables) placed->IsToTell = !placed->IsReplica();
    _sinceTold = 0;
}

/// Slowly enough for what the others accept from one member, who goes on acting meanwhile. The first one
/// waits, too, until a newcomer knows its sender.
void Deployables::TellNext(float dt) {
    constexpr float kIntervalSeconds = 0.25f;
    _sinceTold += dt;
    if (_sinceTold < kIntervalSeconds || !IsSharedRoom(_state)) return;
    // Takes the first marked one in list order and clears its mark, so ten deployables need ten
    // intervals, 2.5 in all.
    const auto next = std::ranges::find_if(
        _state.Field->Deployables, [](const DeployablePtr& each) { return each->IsToTell && each->Go; });
    if (next == _state.Field->Deployables.end()) return;
    PlacedDeployable& placed = **next;
    placed.IsToTell = false;
    _sinceTold = 0;
    // The others count gas among what bots place.
    const bool isOwn = placed.IsFromLocalPlayer() && !placed.IsGasCloud;
    _state.Outside->Room->SendRoomWorldActionVfx(
        StandingAction{.SkillId = SkillOf(placed),
                       .BotTeam = isOwn ? RoomTeam::None : RoomTeamOfSide(_state, placed.OwnerTeam),
                       .Level = placed.SkillLevel,
                       .AegisLevel = placed.HealingAegisLevel,
                       .Number = placed.Number,
                       .Life = placed.Life,
                       .Hp = placed.Hp,
                       .Position = placed.Go->position()});
}

void Deployables::ShowStanding(const StandingAction& told, const DeployablePlacement& placement) {
    const auto find = [&](int number) {
        return FindNear(told.Position, [&](const PlacedDeployable& each) {
            return each.Owner == placement.Owner && each.FromSlot == placement.FromSlot &&
                   each.Number == number && SkillOf(each) == told.SkillId;
        });
    };
    // Looks first for the copy that already bears this number, then for one nearby without a
    // number, as Add leaves replicas unnumbered. Only when both fail is a new copy placed, so
    // repeated messages do not double it.
    DeployablePtr copy = find(told.Number);
    if (!copy) copy = find(0);
    if (!copy) copy = PlaceReplica(told.SkillId, placement);
    if (!copy) return;
    copy->Number = told.Number;
    // Life and health can only go down: a new beacon with 20 of life that is told 7.5 drops to
    // 7.5, while a late message cannot prolong or heal a copy. Health stays at 1 or more, since
    // destroying is left to TakeHit.
    copy->Life = std::min(told.Life, copy->Life);
    copy->Hp = std::min(std::max(told.Hp, 1.0f), copy->Hp);
    RefreshHpFill(*copy);
}

DeployablePtr Deployables::PlaceReplica(int skillId, const DeployablePlacement& placement) {
    if (skillId == kSkillTrap) return PlaceTrap(placement);
    if (skillId == kSkillHealingBeacon) return PlaceHealingBeacon(placement);
    if (skillId != kSkillGasShell) return {};
    const DeployablePtr cloud = SpawnGasPoisonCloud(placement.Position, 0, placement.OwnerTeam, false);
    // SpawnGasPoisonCloud takes no slot, so it is stamped on afterwards. Without it
    // RemoveThoseFrom could not find the clouds of that slot.
    if (cloud) cloud->FromSlot = placement.FromSlot;
    return cloud;
}

void Deployables::RemoveOthers() {
    // Takes away the deployables of this client's own bots too, not just the replicas.
    RemoveAll([](const PlacedDeployable& placed) { return !placed.IsFromLocalPlayer(); });
}

void Deployables::RemoveThoseFrom(int slotId) {
    // The replica test protects originals of this client, whatever slot their records hold.
    RemoveAll(
        [&](const PlacedDeployable& placed) { return placed.IsReplica() && placed.FromSlot == slotId; });
}

void Deployables::AttachDeployableVisualAndHpBar(PlacedDeployable& deployable, std::string_view displayName,
                                                 float maxHp, float hitRadius, bool addMedicalBottle) {
    using eng::Color;
    if (!deployable.Go) return;
    deployable.DisplayName = displayName;
    // Health is at least 100 and the hit radius at least 0.45, however small the values asked for.
    // Once marked destructible, the deployable can be found by TakeHit.
    deployable.Hp = deployable.MaxHp = std::max(maxHp, 100.0f);
    deployable.Destructible = true;
    deployable.HitRadius = std::max(hitRadius, 0.45f);

    const bool allied = deployable.OwnerTeam == BattleTeam::Local;
    if (addMedicalBottle) {
        const Ref<Object> bottle =
            CreateColoredShape(Shape::Capsule, "MedicalBottleCore", deployable.Go,
                               allied ? Color(0.56f, 0.86f, 1) : Color(1, 0.36f, 0.24f));
        bottle->setLocalPosition(kUp * 0.62f);
        bottle->setLocalScale(0.42f);
        const Ref<Object> cap = CreateColoredShape(Shape::Cylinder, "MedicalBottleCap", bottle, {});
        // The cap hangs on the bottle and shrinks with it: 0.85 * 0.42 puts it about 0.36 above
        // the bottle's middle. The health bar is raised to 1.55 to clear both.
        cap->setLocalPosition(kUp * 0.85f);
        cap->setLocalScale({0.55f, 0.28f, 0.55f});
    }

    deployable.HpBarBg =
        CreateColoredShape(Shape::Quad, "DepHpBarBg", deployable.Go, {0.05f, 0.08f, 0.14f, 0.95f});
    deployable.HpBarBg->setLocalPosition(kUp * (addMedicalBottle ? 1.55f : 0.95f));
    deployable.HpBarBg->setLocalScale({1.1f, 0.14f, 1});
    deployable.HpFill = CreateColoredShape(Shape::Quad, "DepHpFill", deployable.HpBarBg,
                                           allied ? Color(0.24f, 0.95f, 0.58f) : Color(1, 0.3f, 0.24f));
    RefreshHpFill(deployable);
    // The HUD's overhead plates show the health instead.
    deployable.HpBarBg->setActive(false);
    FaceBattleCamera(_state, deployable.HpBarBg);
}

void Deployables::RefreshHpFill(const PlacedDeployable& deployable) {
    // Gas clouds have no bar, yet ShowStanding calls this for them as well.
    if (!deployable.HpFill) return;
    const float fraction = eng::clamp01(deployable.Hp / std::max(deployable.MaxHp, 1.0f));
    deployable.HpFill->setLocalScale({0.96f * fraction, 0.72f, 1});
    // Shifts the bar so that it empties towards one side. At half health it is 0.48 wide and
    // centred at -0.24, so its left end stays at -0.48 as when full.
    deployable.HpFill->setLocalPosition({(fraction - 1) * 0.48f, 0, -0.01f});
}

DeployablePtr Deployables::Add(PlacedDeployable deployable) {
    // More than a full room places. A hostile member's go on replacing each other.
    constexpr std::ptrdiff_t kMaxReplicas = 64;
    const auto isReplica = [](const DeployablePtr& placed) { return placed->IsReplica(); };
    auto& all = _state.Field->Deployables;
    // The list grows at its end, so the first replica found is the oldest. The copied pointer
    // keeps it alive while Remove takes it out, and the count guarantees that there is one.
    if (deployable.IsReplica() && std::ranges::count_if(all, isReplica) >= kMaxReplicas)
        Remove(*DeployablePtr(*std::ranges::find_if(all, isReplica)));
    // Numbers originals alone; a replica receives the number of its original later, in
    // ShowStanding.
    if (!deployable.IsReplica()) deployable.Number = ++_lastNumber;
    return _state.Field->Deployables.emplace_back(std::make_shared<PlacedDeployable>(std::move(deployable)));
}

} // namespace lumivex
