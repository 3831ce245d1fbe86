/*
 * Times the flight step of a volley of rockets over a row of actors. Volleys are launched again
 * with the timer paused, before the old ones have flown far. Each step checks that the number of
 * projectiles is unchanged, since a lost one would mean that an impact was measured or that less
 * work was left.
 */
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/state/actor_list.h"
#include "benchmarks/target.h"
#include "tests/support/battle_match.h"

namespace {

using namespace lumivex;

const Target ordnanceTarget{"Ordnance/projectiles:64/actors:16", 4};

/// One flight step on the first map. Every projectile closely passes an actor and hits nothing, so the step
/// has its rays and body tests but no explosion.
void Ordnance(benchmark::State& state) {
    constexpr float kFrame = 1 / 60.0f;
    // At 30 units a second a step covers 0.5, so eight steps lead from z = -2 to z = 2, across the
    // actors at z = 0.
    constexpr int kStepsPerVolley = 8;
    const auto projectileCount = static_cast<std::size_t>(state.range(0));
    const auto actorCount = static_cast<int>(state.range(1));

    BattleMatch match;
    match.Start({.Mode = GameMode::TeamBattle, .Players = actorCount});
    ActorList& actors = *match.State().Actors;
    // The list holds one fewer than the players asked for: 16 players give 15 actors.
    if (actors.Count() != actorCount - 1) {
        state.SkipWithError("the room is not full");
        return;
    }
    // A row across the free centre of the map.
    const auto placeOf = [](int actor) { return glm::vec3(0.6f * static_cast<float>(actor) - 4.5f, 0, 0); };
    // With 15 actors, x runs from -4.5 to 3.9. Projectile 15 starts over actor 0 again, as the
    // volley wraps round the row.
    for (int i = 0; i < actors.Count(); ++i) actors[i].Root->setPosition(placeOf(i));

    Projectiles& projectiles = match.Battle().Ordnance().Flying();
    const auto launchVolley = [&] {
        projectiles.Clear();
        match.Battle().SetPaused(true);
        match.Frames(); // Frees the last volley's objects.
        for (std::size_t i = 0; i < projectileCount; ++i) {
            projectiles.SpawnProjectile(
                {.Kind = ExplosionKind::Rocket,
                 .Start = placeOf(static_cast<int>(i) % actors.Count()) + glm::vec3(0, 2, -2),
                 .Velocity = {0, 0, 30},
                 .OwnerTeam = i % 2 == 0 ? BattleTeam::Local : BattleTeam::Opponents,
                 .Explosive = true,
                 .ProjectileMeshPath = "mesh/weapon/rpg_01/rpgbullet_01"});
        }
    };

    int step = 0;
    for (auto _ : state) {
        // The counter is compared before it grows, so the first iteration launches a volley too,
        // then the ninth.
        if (step++ % kStepsPerVolley == 0) {
            state.PauseTiming();
            launchVolley();
            state.ResumeTiming();
        }
        projectiles.UpdateProjectiles(kFrame);
        if (projectiles.Active().size() != projectileCount) {
            state.SkipWithError("a projectile hit something");
            break;
        }
    }
}
BENCHMARK(Ordnance)->ArgNames({"projectiles", "actors"})->Args({64, 16})->Unit(benchmark::kMicrosecond);

} // namespace
