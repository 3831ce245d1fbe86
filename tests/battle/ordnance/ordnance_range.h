/*
 * Gives ordnance tests a quiet range where time passes through Step. The constructor starts a
 * match without bots, makes damage exact and puts the hero out of reach. A test then adds dummies,
 * launches or bursts shots, steps, and reads the damage and the lists of flying and stuck
 * projectiles.
 */
#pragma once

#include "battle/effects/effects_facade.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/explosions.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/ordnance/zones.h"
#include "battle/state/actor_list.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "tests/support/battle_match.h"

#include <gtest/gtest.h>

namespace lumivex {

/// A flat floor on which only ordnance and effects move: the hero and the dummies stay where they are put.
class OrdnanceRange : public testing::Test {
protected:
    static constexpr float kDummyHp = 10000;
    // More than 56 m from the origin, above which the shots start, so a splash of 4 m there cannot
    // reach the hero.
    static constexpr glm::vec3 kFarAway{-40, 0, -40};

    OrdnanceRange() {
        match.Start({.Map = kFlatFloor, .Bots = 0});
        match.MakeDamageExact();
        BattleMatch::Player().EquippedBadgeRes.clear(); // The first badge has some defence.
        match.PlaceHero(kFarAway);
    }

    // Tests keep the returned reference while they add more dummies, so they rely on the actor
    // list not moving its elements.
    BotActor& AddDummy(const glm::vec3& feet, BattleTeam team = BattleTeam::Opponents) {
        BotActor& dummy = state.Actors->Add();
        dummy.Name = "Dummy";
        dummy.Team = team;
        dummy.Root = eng::Object::create("Dummy", state.Match->BattleRoot);
        dummy.Root->setPosition(feet);
        dummy.Alive = true;
        dummy.Hp = dummy.MaxHp = kDummyHp;
        dummy.HitRadius = 0.34f;
        dummy.HitHeight = 1.5f;
        return dummy;
    }

    /// Spheres of radius 0.4 one above the other: armor at height 1, body at 3, a weak point at 5.
    BotActor& AddBoss(const glm::vec3& feet) {
        BotActor& boss = AddDummy(feet);
        boss.IsBoss = boss.BossHitboxesCached = true;
        boss.BossFamilyCached = static_cast<int>(ResolveActiveBossFamilyIndex(*state.Setup));
        // The spheres span heights 0.6 to 1.4, 2.6 to 3.4 and 4.6 to 5.4, so a level line at 1, 3
        // or 5 meets just one part.
        boss.BossArmorSpheres = {{boss.Root, {0, 1, 0}, 0.4f}};
        boss.BossDamageSpheres = {{boss.Root, {0, 3, 0}, 0.4f}};
        boss.BossWeakpointSpheres = {{boss.Root, {0, 5, 0}, 0.4f}};
        return boss;
    }

    /// The local player's, flying straight along +z from above the origin.
    static ProjectileLaunch Shot(ExplosionKind kind, int damage = 100, float height = 0.6f) {
        return {.Kind = kind,
                .Start = {0, height, 0},
                .Velocity = {0, 0, 30},
                .SplashRadius = 4,
                .Damage = damage,
                .CritMult = 2,
                .OwnerTeam = BattleTeam::Local,
                .Explosive = !IsBoltKind(kind),
                .IsFromLocalPlayer = true};
    }
    // Changes a copy, so the caller's shot stays the player's. Team and flag have to change
    // together.
    static ProjectileLaunch ByEnemy(ProjectileLaunch shot) {
        shot.OwnerTeam = BattleTeam::Opponents;
        shot.IsFromLocalPlayer = false;
        return shot;
    }

    void Launch(ProjectileLaunch shot) { ordnance.Flying().SpawnProjectile(std::move(shot)); }
    void Explode(ProjectileLaunch shot, const glm::vec3& pos) {
        ordnance.Bursts().ExplodeProjectileNow(ActiveProjectile(std::move(shot)), pos);
    }
    void Step(float seconds, float dt = 1 / 60.0f) {
        // At least one step is made, so Step(0) advances by exactly one dt, while Step(0.1) makes
        // 6 steps of 1/60.
        for (long left = std::max(std::lround(seconds / dt), 1L); left > 0; --left) {
            ordnance.StepField(dt);
            ordnance.Areas().UpdateTacticalBombZones(dt);
            ordnance.Flying().UpdateProjectiles(dt);
            effects.UpdateTracers(dt);
        }
    }

    static int DamageOf(const BotActor& dummy) { return eng::roundEven(dummy.MaxHp - dummy.Hp); }
    int HeroDamage() const { return eng::roundEven(state.Vitals->PlayerMaxHp - state.Vitals->PlayerHp); }
    // The view holds only until the list changes, so take it anew after a launch or a step.
    std::span<const ActiveProjectile> Flying() { return ordnance.Flying().Active(); }
    std::span<const EmbeddedArrowVisual> Stuck() { return ordnance.Arrows().Active(); }

    // Must stay above the references, which are bound in the order of declaration. That happens
    // before the constructor body calls Start, so Start has to keep these objects in place.
    BattleMatch match;
    BattleState& state = match.State();
    OrdnanceFacade& ordnance = match.Battle().Ordnance();
    EffectsFacade& effects = match.Battle().Effects();
};

} // namespace lumivex
