/*
 * Turns an arrow or bolt that has struck into an object that rides on its target, burns a fuse,
 * and ends in a blast or simply vanishes. Spawning builds the object, lights the fuse unless the
 * arrow is a decoration, and appends it to one list, oldest first. Update then moves, blinks and
 * ages the entries. A burnt fuse, the local player's detonation and a copy's reported blast all
 * pass through End, which takes the entry out before it detonates. Replicas wait beyond their fuse
 * for that report, and their blast deals no damage here.
 */
#include "battle/ordnance/stuck_arrows.h"

#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/combat/damage_rolls.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/blasts.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/ordnance/projectile_models.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/catalogs/name_parts.h"
#include "engine/geometry.h"
#include "engine/text.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::Color;
using eng::Object;
using eng::Ref;
using eng::roundEven;

namespace {

// Decorations and live arrows share this limit.
constexpr std::size_t kMaxStuckArrows = 46;
constexpr LevelTable<float> kSmokeArrowSeconds{5, 6, 7, 8, 10};

// A vector shorter than 0.1 (0.01 squared) gives the fallback, because normalizing a zero vector
// yields no usable direction. ArrowContact starts with zero vectors, so a caller that leaves one
// out ends up here: (0, 0, 2) becomes (0, 0, 1), while (0, 0, 0) becomes the fallback.
glm::vec3 DirectionOr(const glm::vec3& direction, const glm::vec3& fallback) {
    return eng::lengthSquared(direction) > 0.01f ? glm::normalize(direction) : fallback;
}

// Stands in when no model can be built. The quarter turn about x lays the cylinder's long y axis
// along the root's z axis, and the offset of -0.42 lets the stick trail behind the root, which
// BuildObject puts at the contact point.
Ref<Object> BuildStandByStick(bool isBolt) {
    const Ref<Object> root = Object::create();
    const Ref<Object> stick = CreateColoredShape(eng::Shape::Cylinder, "Stick", root,
                                                 isBolt ? Color(0.28f, 1, 0.55f) : Color(1, 0.84f, 0.24f));
    stick->setLocal({0, 0, -0.42f}, eng::euler(90, 0, 0));
    stick->setLocalScale({0.032f, 0.44f, 0.032f});
    return root;
}

// Joins both names in lower case, so one search finds a marker in either. The bar stops a marker
// from arising across the seam: a key ending in "_8" and a path starting with "8" would otherwise
// read as "_88".
std::string ModelTextOf(const ArrowCharge& arrow) {
    return eng::lower(arrow.WeaponModelKey + '|' + arrow.ProjectileMeshPath);
}

} // namespace

void StuckArrows::SpawnEmbeddedSurfaceArrow(const ArrowContact& struck, ArrowCharge charge,
                                            float customDecorLife) {
    if (!_state.Match->BattleRoot) return;
    // Room is made before the new arrow is added, so the list does not grow past the limit. New
    // entries go to the back, hence the front is the oldest.
    if (_embeddedArrows.size() >= kMaxStuckArrows) {
        eng::destroy(_embeddedArrows.front().Go);
        _embeddedArrows.erase(_embeddedArrows.begin());
    }

    // The charge is moved from here; everything below must read the arrow instead.
    EmbeddedArrowVisual arrow(std::move(charge));
    // Must be filled in before BuildObject and ModelTextOf read the path.
    if (arrow.ProjectileMeshPath.empty()) {
        arrow.ProjectileMeshPath =
            arrow.IsBolt ? "mesh/weapon/crossbow_01/crossbowbullet_01" : "mesh/weapon/bow_01/arrow_01";
    }
    // The longer fuse leaves the local player time to set off his bow arrow. With no custom life,
    // his explosive arrow and any replica get 1.65 s, but his own bolt gets 0.95 s. A custom life
    // replaces either value, for explosive arrows as well as decorations.
    const float defaultFuse = arrow.IsRemoteOrdnance() || arrow.IsReplica ? 1.65f : 0.95f;
    arrow.Life = arrow.MaxFuse = customDecorLife > 0.1f ? customDecorLife : defaultFuse;

    // Both directions scale offsets further on, so they must have unit length.
    const ArrowContact contact{.HitPos = struck.HitPos,
                               .HitNormal = DirectionOr(struck.HitNormal, eng::kUp),
                               .FlightDir = DirectionOr(struck.FlightDir, eng::kForward)};
    BuildObject(arrow, contact);
    if (!arrow.IsNonExplosiveDecor) LightFuse(arrow, contact);
    // Keeps the pose in the target's space, which needs the world pose that BuildObject has just
    // set. For the rotation, a target at yaw 90 and an arrow at yaw 120 store 30; once the target
    // turns to 180, Update puts the arrow at 210.
    if (Object* target = struck.StuckTarget) {
        arrow.StuckTarget = target;
        arrow.StuckLocalPos = target->pointToLocal(arrow.Go->position());
        arrow.StuckLocalRot = glm::inverse(target->rotation()) * arrow.Go->rotation();
    }
    _embeddedArrows.push_back(std::move(arrow));
}

void StuckArrows::BuildObject(EmbeddedArrowVisual& arrow, const ArrowContact& contact) const {
    const bool isChibiArrow = !arrow.IsBolt && eng::equalCaseless(arrow.ProjectileMeshPath, kChibiArrowMesh);
    arrow.Go =
        isChibiArrow
            ? _uses.Models.BuildLxLegendsChibiArrowObject(!arrow.IsNonExplosiveDecor, false)
            : BuildAuthenticAlignedArrowOrBoltObject(arrow.ProjectileMeshPath, arrow.IsBolt, true).Root;
    // Has to be decided before the stick takes the empty place, or the stick would pass for an
    // archive model and get the wrong offset and scale.
    const bool isArchiveModel = arrow.Go && !isChibiArrow;
    if (!arrow.Go) arrow.Go = BuildStandByStick(arrow.IsBolt);

    arrow.Go->setName(arrow.IsBolt ? "EmbeddedCrossbowBolt" : "EmbeddedBowArrow");
    arrow.Go->setParent(_state.Match->BattleRoot, eng::Keep::Local);
    // Pulls the arrow back along its flight and lifts it off the surface. In a head-on hit both
    // add up: an archive model's origin ends 0.01 + 0.018 = 0.028 in front of the surface, the
    // others' 0.058.
    const float setBack = isArchiveModel ? 0.01f : 0.04f;
    arrow.Go->setPositionAndRotation(contact.HitPos - contact.FlightDir * setBack +
                                         contact.HitNormal * 0.018f,
                                     eng::lookRotation(contact.FlightDir));
    arrow.Go->setLocalScale(!isArchiveModel ? 1.15f : arrow.IsBolt ? 1.28f : 1.02f);
}

// Needs the arrow's object in its final pose, since glow and spark become its children and so
// travel with it when the target moves.
void StuckArrows::LightFuse(EmbeddedArrowVisual& arrow, const ArrowContact& contact) const {
    const std::string model = ModelTextOf(arrow);
    const bool isHachau = Contains(model, "_88");
    const std::string_view glow = arrow.IsBolt ? kCrossbowGlowVfx
                                  : isHachau   ? kHachauArrowTrailVfx
                                               : kBowGlowVfx;
    _uses.Effects.Fx().SpawnAuthenticPcVfx(glow, contact.HitPos + contact.HitNormal * 0.04f,
                                           {.Rotation = arrow.Go->rotation(),
                                            .Parent = arrow.Go,
                                            .Scale = 0.88f,
                                            .Loop = true,
                                            .Life = arrow.MaxFuse});
    // Bolts glow but have no spark, so Blink returns at once for them.
    if (arrow.IsBolt) return;

    const Color tint = isHachau                          ? Color(0.84f, 0.36f, 1)
                       : Contains(model, "ichigoz1_bow") ? Color(1, 0.28f, 0.12f)
                                                         : Color(1, 0.38f, 0.16f);
    arrow.FuseSpark = CreateBareShape(eng::Shape::Quad, "ArrowheadBlinkBeacon", arrow.Go,
                                      ProjectileModels::CreateFuseMaterial(tint.withAlpha(0.98f)));
    arrow.FuseSpark->setPosition(contact.HitPos + contact.HitNormal * 0.045f - contact.FlightDir * 0.025f);
    arrow.FuseSpark->setLocalScale(0.36f);
    // Update turns the spark again in each step; this covers the time until the first one.
    FaceBattleCamera(_state, arrow.FuseSpark);
}

void StuckArrows::Update(float dt) {
    // Runs backwards because End erases the entry: only arrows already handled move down, and none
    // is skipped.
    for (std::size_t i = _embeddedArrows.size(); i-- > 0;) {
        EmbeddedArrowVisual& arrow = _embeddedArrows[i];
        if (arrow.Go) {
            // When the target is gone or inactive, the arrow stays where it was last put and its
            // fuse burns on.
            if (const Object* target = arrow.StuckTarget; target && target->activeInHierarchy()) {
                arrow.Go->setPositionAndRotation(target->pointToWorld(arrow.StuckLocalPos),
                                                 target->rotation() * arrow.StuckLocalRot);
            }
            Blink(arrow, dt);
            arrow.Life -= dt;
        }
        const bool awaitsBlast = arrow.IsReplica && !arrow.IsNonExplosiveDecor;
        // A copy's life may run below zero, down to -kMaxWaitForBlast, so that DetonateCopy can
        // still find it when the report comes late. Other arrows end at zero. An arrow that has
        // lost its object ends at once, without a blast.
        if (arrow.Go && arrow.Life > (awaitsBlast ? -kMaxWaitForBlast : 0)) continue;
        // The original has missed whom the copy has hit, and has flown on.
        if (awaitsBlast) arrow.IsNonExplosiveDecor = true;
        // Erases the entry, so the reference taken above must not be used after this call. A copy
        // whose wait is over has just become a decoration and vanishes quietly.
        End(i);
    }
}

void StuckArrows::Blink(EmbeddedArrowVisual& arrow, float dt) const {
    if (!arrow.FuseSpark) return;
    FaceBattleCamera(_state, arrow.FuseSpark);
    // The floor of 0.15 keeps a very short fuse from dividing by almost nothing: a fuse of 0.12 s
    // starts at 1 - 0.12 / 0.15 = 0.2. The clamp holds the value at 1 for a copy that waits with a
    // negative life.
    const float burnt = eng::clamp01(1 - arrow.Life / std::max(arrow.MaxFuse, 0.15f));
    // Rises with the square, so the hurry comes late: 7.5 blinks a second at first, about 12.1 at
    // half the fuse and 26 at its end.
    const float blinksPerSecond = 7.5f + 18.5f * burnt * burnt;
    // The phase is summed step by step because the rate changes; rate times elapsed time would
    // make the spark jump.
    arrow.BlinkPhase += eng::kTwoPi * blinksPerSecond * dt;
    // The threshold just below zero keeps the spark large for about 55% of each cycle. Its large
    // size grows from 0.32 to 0.54 as the fuse burns, and the small one stays at 0.07.
    arrow.FuseSpark->setLocalScale(std::sin(arrow.BlinkPhase) > -0.15f ? 0.32f + 0.22f * burnt : 0.07f);
}

bool StuckArrows::DetonateCopy(const BotActor& shooter, const glm::vec3& pos) {
    std::optional<std::size_t> nearest;
    float distance = 0;
    for (std::size_t i = 0; i < _embeddedArrows.size(); ++i) {
        const EmbeddedArrowVisual& arrow = _embeddedArrows[i];
        // Once the shooter no longer exists, his weak reference yields null and matches nobody.
        if (!arrow.IsReplica || arrow.IsNonExplosiveDecor || !arrow.Go ||
            arrow.Credit.Bot.lock().get() != &shooter)
            continue;
        const float offset = glm::distance(arrow.Go->position(), pos);
        // On equal distances the older arrow stays chosen.
        if (nearest && offset >= distance) continue;
        nearest = i;
        distance = offset;
    }
    if (!nearest) return false;
    // The blast takes its center from the object, so the object moves to the reported place first.
    _embeddedArrows[*nearest].Go->setPosition(pos);
    End(*nearest);
    return true;
}

int StuckArrows::CountRemoteOrdnance() const {
    return static_cast<int>(std::ranges::count_if(_embeddedArrows, [](const EmbeddedArrowVisual& arrow) {
        // An arrow without its object is not counted, as End would drop it without a blast.
        return arrow.IsRemoteOrdnance() && arrow.Go;
    }));
}

void StuckArrows::DetonateRemoteOrdnance() {
    for (std::size_t i = _embeddedArrows.size(); i-- > 0;) {
        if (_embeddedArrows[i].IsRemoteOrdnance()) End(i);
    }
}

void StuckArrows::End(std::size_t index) {
    // The entry is moved out before the blast, so whatever the blast sets in motion no longer
    // finds this arrow in the list, and changes to the list cannot touch the data in use. The
    // object goes last because the blast reads its position.
    const EmbeddedArrowVisual arrow = std::move(_embeddedArrows[index]);
    _embeddedArrows.erase(_embeddedArrows.begin() + static_cast<std::ptrdiff_t>(index));
    if (arrow.Go && !arrow.IsNonExplosiveDecor) DetonateEmbeddedArrow(arrow);
    eng::destroy(arrow.Go);
}

void StuckArrows::DetonateEmbeddedArrow(const EmbeddedArrowVisual& arrow) {
    const glm::vec3 center = arrow.Go->position();
    const float radius = std::max(arrow.BlastRadius, kMinArrowBlastRadius);
    _uses.Effects.Shots().SpawnExplosionFx(center, radius, false,
                                           arrow.IsBolt ? ExplosionKind::Crossbow : ExplosionKind::Bow,
                                           ModelTextOf(arrow));
    // A copy's blast is not passed on, or one arrow would be announced twice.
    if (!arrow.IsReplica)
        ShowBlastToOthers(_state, ExplosionKind::Bow, arrow.Credit.Bot, arrow.IsFromLocalPlayer, center);
    if (arrow.SmokeArrowSkillLv >= 1) {
        ShowSmoke(center, arrow.SmokeArrowSkillLv);
        _uses.Placed.ShowToOthers(kSkillSmokeArrow, arrow.OwnerTeam, center, arrow.SmokeArrowSkillLv);
    }
    _uses.Blast.ApplyExplosionBlastImpulse({.Position = center,
                                            .Radius = radius,
                                            .BaseUpVel = 10.6f,
                                            .BaseRadialVel = 5.4f,
                                            .OwnerTeam = arrow.OwnerTeam,
                                            .IsFromLocalPlayer = arrow.IsFromLocalPlayer});
    ++_state.Probes->DebugDetonatedArrowCount;

    // The local team's arrows do not hurt or slow the hero; zero skips the whole block below.
    const float onHero =
        arrow.OwnerTeam != BattleTeam::Local ? BlastFalloffOnHero(_state, center, radius) : 0;
    if (onHero > 0) {
        if (!arrow.IsReplica) {
            // The hero takes 55% of the faded damage, but at least 10. With 100 blast damage, a
            // falloff of 0.5 gives 27.5, rounded to 28; a falloff of 0.1 gives 5.5 and is raised
            // to 10.
            _uses.Combat.ToHero().ApplyDamageToPlayer(
                std::max(10, roundEven(onHero * arrow.BlastDamage * 0.55f)), "Bẫy Mũi Tên",
                arrow.KillIconPath, center, arrow.Credit.Bot);
        }
        // Outside the replica check, so a copy slows the hero without hurting him.
        _uses.Combat.HeroConditions().InflictPlayerSlow(3.5f);
    }
    // A copy has now shown its effects, pushed and slowed; damage to actors and deployables
    // belongs to arrows that are not replicas.
    if (arrow.IsReplica) return;
    HurtActors(arrow, center, radius);
    _uses.Placed.DamageInBlast(center, arrow.BlastRadius, roundEven(arrow.BlastDamage), arrow.OwnerTeam,
                               arrow.IsFromLocalPlayer);
}

// Plays the effect only, and adds no smoke cover zone to the field.
void StuckArrows::ShowSmoke(const glm::vec3& center, int skillLevel) {
    _uses.Effects.Fx().SpawnAuthenticPcVfx(kSmokeArrowVfx, center + eng::kUp * 0.06f,
                                           {.Scale = 0.92f, .Life = AtLevel(kSmokeArrowSeconds, skillLevel)});
}

void StuckArrows::HurtActors(const EmbeddedArrowVisual& arrow, const glm::vec3& center, float radius) {
    for (BotActor& actor : *_state.Actors) {
        if (!IsBlastVictim(actor, arrow.OwnerTeam)) continue;
        const SplashFraction fraction = SplashOnActor(_state, center, radius, actor);
        if (fraction.Factor <= 0) continue;
        // Rolled anew for each victim, so one blast can be critical for one actor and ordinary for
        // the next.
        const Strike strike = ResolveStrike(RollWeaponStatCritical(_state, arrow.CritChance), arrow.CritMult,
                                            fraction.OnWeakPoint);
        // Whoever is within reach loses at least 1. A factor of 0.5, 80 blast damage and a
        // multiplier of 1.5 make 60.
        const int damage = std::max(1, roundEven(fraction.Factor * arrow.BlastDamage * strike.Multiplier));
        ActorHit hit = HitWithCredit(damage, arrow.IsFromLocalPlayer, arrow.Credit);
        hit.Crit = strike.Crit;
        hit.IsHeadshot = strike.IsHeadshot;
        hit.HitWorldPos = center;
        _uses.Combat.ToActors().ApplyBotDamage(actor, hit);
        // Gets the damage computed above, not what the actor really lost.
        TryStealLife(_state, _uses.Effects, actor,
                     {.Ratio = arrow.LifestealRatio,
                      .IsFromLocalPlayer = arrow.IsFromLocalPlayer,
                      .Damage = damage,
                      .MinHeal = 22,
                      .HitPos = center});
    }
}

} // namespace lumivex
