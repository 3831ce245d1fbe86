/*
 * Runs a boss's raid skills: a timer picks the next one, which plays a clip and effects, launches
 * rockets or raises a shield, and may hurt the local hero. UpdateBossRaidCombatSkills chooses the
 * skill, CastSkillAt works out the points it plays between, and a Cast carries them to the method
 * for that kind. Family and stage select the looks and the strength. In a shared room the
 * authority reports its casts, while a guest's client is a copy: it marks its rockets as replicas
 * and gives the boss no shield points.
 */
#include "battle/skills/boss_skills.h"

#include "battle/arena/boss_hit_shapes.h"
#include "battle/arena/ground.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/mode_goals.h"
#include "battle/state/weapon_titles.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "models/model_factory.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <span>
#include <string>

namespace lumivex {

namespace {

constexpr float kEffectScale = 0.95f;
constexpr float kMaxTargetDistance = 60;

// Clips in order of preference; the first one found in the archives is played. The arrays are
// static, so the returned span stays valid after the call.
std::span<const std::string_view> ClipCandidates(BossSkillKind kind) {
    static constexpr std::string_view kVolley[] = {"stdshoot01", "stdshoot", "stdattack01", "stdskill001",
                                                   "stdattack"};
    static constexpr std::string_view kShockwave[] = {"stdshockwave", "stdskill001", "stdjumpshot",
                                                      "stdshoot02",   "stdconjure",  "stdattack01"};
    static constexpr std::string_view kUltimate[] = {"stdfinalfire",     "stdskill002", "stdbombclear",
                                                     "stdskillattack01", "stdconjure",  "stdshoot"};
    static constexpr std::string_view kShield[] = {"stdshield",  "stdskill003", "stdfix",
                                                   "stdconjure", "stdheadon",   "stdshoot"};
    switch (kind) {
    case BossSkillKind::Volley:
        return kVolley;
    case BossSkillKind::Shockwave:
        return kShockwave;
    case BossSkillKind::Ultimate:
        return kUltimate;
    default:
        return kShield;
    }
}

struct VolleyLook {
    std::string_view Effect, Weapon;
};

VolleyLook VolleyLookOf(BossFamily family, int stage) {
    switch (family) {
    case BossFamily::LavaLord:
        return {"vfx/vfx_boss4_crazyshoot.vfx.cache", "ba04armlt_001"};
    case BossFamily::HeatSlayer:
        return {"vfx/vfx_b2_attack_grenade_1.vfx.cache", "ba02arm_grenade_001"};
    case BossFamily::EnergyCore:
    case BossFamily::DepotLeader:
        return {"vfx/vfx_boss_shock_ball_b.vfx.cache", "ba03armhlt_001"};
    default:
        // The remaining family changes its look and weapon with stage 3.
        if (stage >= 3) return {"vfx/vfx_boss_attack_rocket_2.vfx.cache", "ba01armlt_003"};
        return {"vfx/vfx_boss_attack_rocket.vfx.cache", "ba01armlt_001"};
    }
}

struct BossRocket {
    std::string_view WeaponKey, LaunchVfx;
    float Gravity = -1.2f;
};

BossRocket RocketOf(BossFamily family, int stage) {
    switch (family) {
    case BossFamily::LavaLord:
        return {"ba04armrt_001", "vfx/vfx_boss4_attack_missile.vfx.cache"};
    case BossFamily::EnergyCore:
        return {"ba03armlt_001", "vfx/vfx_b3_attack_rpg.vfx.cache"};
    case BossFamily::HeatSlayer:
        return {stage <= 1 ? "ba02armrt_001" : "ba02armrt_002", "vfx/vfx_b2_attack_rpg1.vfx.cache", -3.5f};
    // DepotLeader takes these rockets too, although its volley and shield look like those of
    // EnergyCore.
    default:
        return {stage <= 2 ? "ba01armlt_001" : "ba01armlt_003", "vfx/vfx_boss_attack_rocket.vfx.cache"};
    }
}

std::string_view ShieldEffectOf(BossFamily family) {
    switch (family) {
    case BossFamily::HeatSlayer:
        return kBossShieldVfx;
    case BossFamily::EnergyCore:
    case BossFamily::DepotLeader:
        return kLightningAuraVfx;
    case BossFamily::LavaLord:
        return "vfx/vfx_boss4_shield_rongyan.vfx.cache";
    default:
        return "vfx/vfx_aureole_defense.vfx.cache";
    }
}

/// Just above the ground under a point.
glm::vec3 GroundEffectPoint(const BattleState& state, const glm::vec3& point) {
    // The lift of 0.14 keeps a flat effect from lying exactly in the ground.
    return SnapGroundLocal(state, point, state.Arena->FloorY, kFreeGroundSearch) + eng::kUp * 0.14f;
}

} // namespace

/// The points between which one skill plays.
struct BossSkills::Cast {
    // A reference, like the local Cast that holds it, meant for the length of one CastSkillAt
    // call.
    BotActor& Boss;
    BossFamily Family;
    glm::vec3 Origin; ///< on the ground below the boss's body
    glm::vec3 Target;
    glm::vec3 Ground; ///< below the target
    glm::vec3 Arm;    ///< where shots leave
};

// Looks for each candidate in the boss's animation set. Without a data manager, or when none
// exists, the answer is "stdshoot", which is then not checked. The views point at literals and so
// outlive the call.
std::string_view ResolveAuthenticBossSkillClip(const PdeSkeletonAnimator* anim, BossSkillKind kind) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return "stdshoot";
    // The animator may be null or have no set yet; the first boss's set stands in.
    const std::string set = anim && !anim->WeaponAnimSet.empty() ? anim->WeaponAnimSet : "boss_01_01";
    for (const std::string_view clip : ClipCandidates(kind)) {
        if (content->Archives().HasPdeEntry(
                eng::format("animation/character/thirdperson/male/{0}/{1}.anim.cache", set, clip)))
            return clip;
    }
    return "stdshoot";
}

glm::vec3 BossMuzzle(const BotActor& boss) {
    return boss.Root->position() + eng::kUp * 2.1f + boss.Root->forward() * 0.35f;
}

void BossSkills::UpdateBossRaidCombatSkills(BotActor& boss, const eng::Object* target, float bestDist,
                                            float dt) {
    if (!boss.IsPresent()) return;
    BossGoal& raid = _state.Goals->Boss;
    raid.BossRaidSkillTimer -= dt;
    // The timer keeps falling while there is no target in reach, so a skill that is due starts as
    // soon as one comes within 60.
    if (raid.BossRaidSkillTimer > 0 || !target || bestDist > kMaxTargetDistance) return;

    // The shield joins the cycle with the second stage.
    const bool firstStage = raid.BossCurrentStage < 2;
    // Set afresh, not added to, so time spent waiting for a target is not made up by quick casts.
    raid.BossRaidSkillTimer = firstStage ? 4.6f : 4;
    // The remainder is used as the enum's value, so Shield must stay at 3 to be left out of the
    // first stage. A counter of 7 gives 7 % 3 = 1 there and 7 % 4 = 3 later.
    const auto kind = static_cast<BossSkillKind>(raid.BossRaidSkillCycle++ % (firstStage ? 3 : 4));
    CastBossRaidSkillVisual(boss, target, kind);
    Report(BossSkillAction{static_cast<int>(kind), target->position()});
}

// False outside a shared room as well, so a lone player's client acts with full effect.
bool BossSkills::IsCopy() const { return IsSharedRoom(_state) && !IsRoomAuthority(_state); }

void BossSkills::Report(const RoomActionVfx& action) const {
    // Silent for guests and outside a shared room, so callers need no test of their own.
    if (IsSharedRoom(_state) && IsRoomAuthority(_state)) _state.Outside->Room->SendRoomWorldActionVfx(action);
}

void BossSkills::LaunchRocket(BotActor& boss, const glm::vec3& muzzle, const glm::vec3& target) {
    const int stage = _state.Goals->Boss.BossCurrentStage;
    const BossRocket rocket = RocketOf(ResolveActiveBossFamilyIndex(*_state.Setup), stage);
    const glm::vec3 direction = eng::normalizeSafe(target - muzzle);
    Show(rocket.LaunchVfx, muzzle, 0.9f);
    // Starts 0.45 ahead of the muzzle at a speed of 27. Damage grows by 22 a stage: stage 2 deals
    // 165 + 44 = 209. A weapon without a projectile mesh falls back to the common rocket.
    _projectiles.SpawnProjectile(
        {.Kind = ExplosionKind::Rocket,
         .Start = muzzle + direction * 0.45f,
         .Velocity = direction * 27.0f,
         .Gravity = rocket.Gravity,
         .SplashRadius = 3.35f,
         .Damage = 165 + 22 * stage,
         .CritChance = 0.08f,
         .CritMult = 1.8f,
         .OwnerTeam = boss.Team,
         .OwnerName = boss.Name,
         .OwnerBot = boss.Ref(),
         .KillIconPath = std::string(kKillIconRocket),
         .Explosive = true,
         .ProjectileMeshPath =
             ResolveProjectileMeshPath(rocket.WeaponKey).value_or("mesh/weapon/rpg_01/rpgbullet_01"),
         .IsReplica = IsCopy()});
    // The target is all that is sent; the look and strength above come from family and stage.
    Report(BossRocketAction{target});
}

void BossSkills::CastBossRaidSkillVisual(BotActor& boss, const eng::Object* target, BossSkillKind kind) {
    // Passes on the target's position at this moment; no target becomes an empty option.
    CastSkillAt(boss, target ? std::optional(target->position()) : std::nullopt, kind);
}

void BossSkills::CastSkillAt(BotActor& boss, const std::optional<glm::vec3>& target, BossSkillKind kind) {
    eng::Object* model = boss.Root;
    if (!model) return;
    glm::vec3 origin = model->position();
    if (boss.IsBoss) {
        // The boss's body may stand away from his root, so the origin takes the horizontal place
        // of the closest vulnerable point and keeps the height of the root.
        const glm::vec3 body = GetClosestBossVulnerablePoint(_state, boss, origin).Point;
        origin = {body.x, origin.y, body.z};
    }
    // Without a target the skill aims 14 units straight ahead.
    const glm::vec3 aimed = target.value_or(origin + model->forward() * 14.0f);
    // An almost empty horizontal offset has no usable direction, so within about 0.22 units the
    // boss keeps his facing. The turn must come before the Cast is built, because the arm's place
    // depends on where his right side is.
    if (const glm::vec3 offset = eng::flat(aimed - origin); eng::lengthSquared(offset) > 0.05f)
        model->setForward(offset);

    const std::string_view clip = ResolveAuthenticBossSkillClip(boss.Animator, kind);
    _state.Probes->DebugLastBossSkillAnimClip = clip;
    if (boss.Animator) boss.Animator->TriggerActionOverlay(clip, {.fullBody = true});

    // The arm lies 2.55 above the origin and 1.05 to the boss's left.
    const Cast cast{.Boss = boss,
                    .Family = ResolveActiveBossFamilyIndex(*_state.Setup),
                    .Origin = origin,
                    .Target = aimed,
                    .Ground = GroundEffectPoint(_state, aimed),
                    .Arm = origin + eng::kUp * 2.55f - model->right() * 1.05f};
    switch (kind) {
    case BossSkillKind::Volley:
        return CastVolley(cast);
    case BossSkillKind::Shockwave:
        return CastShockwave(cast);
    case BossSkillKind::Ultimate:
        return CastUltimate(cast);
    case BossSkillKind::Shield:
        return CastShield(cast);
    }
}

void BossSkills::CastVolley(const Cast& cast) {
    const int stage = _state.Goals->Boss.BossCurrentStage;
    const VolleyLook look = VolleyLookOf(cast.Family, stage);
    const bool lobbed = cast.Family == BossFamily::HeatSlayer;
    Show(look.Effect, cast.Arm, kEffectScale);

    // Shared by the three rockets; the loop below fills in just the velocity. Stage 3 deals 155 +
    // 54 = 209 damage. The lobbed volley falls much faster, which bends its path into an arc.
    ProjectileLaunch launch{
        .Kind = ExplosionKind::Rocket,
        .Start = cast.Arm,
        .Gravity = lobbed ? -12.5f : -1.8f,
        .SplashRadius = 3.6f,
        .Damage = 155 + 18 * stage,
        .CritChance = 0.08f,
        .CritMult = 1.6f,
        .OwnerTeam = cast.Boss.Team,
        .OwnerName = cast.Boss.Name,
        .OwnerBot = cast.Boss.Ref(),
        .KillIconPath = std::string(kKillIconRocket),
        .Explosive = true,
        .ProjectileMeshPath =
            ResolveProjectileMeshPath(look.Weapon).value_or("mesh/weapon/rpg_01/rpgbullet_01"),
        .IsReplica = IsCopy(),
    };
    // One rocket goes at the target and one to either side of it, 1.65 away along the boss's right
    // axis and 0.6 above the ground.
    for (const float side : {-1.65f, 0.0f, 1.65f}) {
        const glm::vec3 aim = cast.Ground + cast.Boss.Root->right() * side + eng::kUp * 0.6f;
        glm::vec3 direction = eng::normalizeSafe(aim - cast.Arm);
        // Tilts the shot upwards and normalises again, so that the speed stays 24. A level shot
        // rises by about 12 degrees.
        if (lobbed) direction = eng::normalizeSafe(direction + eng::kUp * 0.22f);
        launch.Velocity = direction * 24.0f;
        _projectiles.SpawnProjectile(launch);
    }
}

void BossSkills::CastShockwave(const Cast& cast) {
    switch (cast.Family) {
    case BossFamily::HeatSlayer:
        Show("vfx/vfx_b2_scorching.vfx.cache", cast.Origin, 0.92f);
        Show("vfx/vfx_b2_lava_1.vfx.cache", cast.Ground, kEffectScale);
        break;
    case BossFamily::LavaLord:
        Show(kBossShockwaveVfx, cast.Origin, kEffectScale);
        Show("vfx/vfx_boss4_finalfire_bom.vfx.cache", cast.Ground, kEffectScale);
        break;
    case BossFamily::EnergyCore:
    case BossFamily::DepotLeader:
        Show("vfx/vfx_boss_crack_energy.vfx.cache", cast.Origin, kEffectScale);
        Show("vfx/vfx_boss_shock_ball_b_by.vfx.cache", cast.Ground, kEffectScale);
        break;
    case BossFamily::DurableSlayer:
        Show("vfx/vfx_boss_erupt.vfx.cache", cast.Origin + eng::kUp * 0.2f, kEffectScale);
        Show("vfx/vfx_boss_crack_tempest.vfx.cache", cast.Origin, 0.92f);
        break;
    }
    // The wave hurts around the boss himself, wherever he aimed. Radius and damage are the same
    // for each family.
    HurtHeroNear(cast, cast.Origin, 10.5f, 180);
}

void BossSkills::CastUltimate(const Cast& cast) {
    const glm::quat facing = cast.Boss.Root->rotation();
    switch (cast.Family) {
    case BossFamily::HeatSlayer:
        Show("vfx/vfx_b2_energyjar.vfx.cache", cast.Origin + eng::kUp * 2.6f, 1);
        // Three meteors: one on the target and two at 3.4 units from it, at fixed yaws that do not
        // turn with the boss. Each finds its own ground, so they also fit a slope or a step.
        for (const glm::vec3& offset :
             {eng::kZero, eng::forwardOfYaw(120) * 3.4f, eng::forwardOfYaw(240) * 3.4f})
            Show("vfx/vfx_b2_meteor.vfx.cache", GroundEffectPoint(_state, cast.Target + offset),
                 kEffectScale);
        break;
    case BossFamily::LavaLord:
        Show("vfx/vfx_boss4_spray_fire.vfx.cache", cast.Arm, kEffectScale, facing);
        Show("vfx/vfx_boss4_bombclear_xuli_bom.vfx.cache", cast.Ground, kEffectScale);
        break;
    case BossFamily::EnergyCore:
    case BossFamily::DepotLeader:
        Show("vfx/vfx_boss_energy.vfx.cache", cast.Origin + eng::kUp * 2.4f, kEffectScale);
        Show("vfx/vfx_boss_hefushe_guangbo.vfx.cache", cast.Arm, kEffectScale, facing);
        break;
    case BossFamily::DurableSlayer:
        Show("vfx/vfx_boss_energy.vfx.cache", cast.Arm, kEffectScale);
        Show("vfx/vfx_boss_shock_ball_r.vfx.cache", cast.Arm, kEffectScale, facing);
        Show("vfx/vfx_boss_delay_ycbz.vfx.cache", cast.Ground, kEffectScale);
        break;
    }
    // Unlike the shockwave this hurts around the target, so a hero who has left that spot since
    // the cast began is measured from where it was aimed.
    HurtHeroNear(cast, cast.Target, 5.5f, 155);
}

void BossSkills::CastShield(const Cast& cast) {
    constexpr float kSeconds = 6.5f;
    // A guest's hits reach the host in full, and its shield there absorbs them.
    if (!IsCopy()) cast.Boss.BeginShield(kBossShieldHp, kSeconds);
    // The visible buff and the effect appear on copies too, for the same 6.5 seconds as the host's
    // shield.
    _actions.GiveBuff(cast.Boss, VisibleBuff::BossShield, kSeconds);
    // Parented to the boss so that it moves with him, unlike what Show spawns.
    _vfx.SpawnAuthenticPcVfx(ShieldEffectOf(cast.Family), cast.Origin + eng::kUp * 1.1f,
                             {.Parent = cast.Boss.Root, .Scale = kEffectScale});
}

void BossSkills::Show(std::string_view effect, const glm::vec3& point, float scale,
                      const glm::quat& rotation) {
    // No parent is given, so the effect is not tied to the boss.
    _vfx.SpawnAuthenticPcVfx(effect, point, {.Rotation = rotation, .Scale = scale});
}

void BossSkills::HurtHeroNear(const Cast& cast, const glm::vec3& center, float radius, int damage) {
    // Each client tests its own hero alone, and copies do so as well, because there is no IsCopy
    // test. A hero exactly on the radius is hit; without a hero object nothing happens. The damage
    // is given the boss's origin as its source, even when the centre is the target.
    if (_state.Body->PlayerGo && glm::distance(_state.Body->Position(), center) <= radius)
        _heroDamage.ApplyDamageToPlayer(damage, cast.Boss.Name, kKillIconRocket, cast.Origin,
                                        cast.Boss.Ref());
}

} // namespace lumivex
