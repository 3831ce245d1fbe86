/*
 * Stages one ordnance effect at a time in a paused match and checks that it visibly changes the
 * picture. A bare picture of hero and map comes first. Then the scene adds its projectiles, blasts
 * or deployables, the test's own loop steps them for the scene's time, and a second picture is
 * taken from the same camera position. The test passes when enough pixels differ clearly between
 * the two.
 */
#include "battle/effects/effects_facade.h"
#include "battle/effects/shockwave_instance.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/arrow_rain.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/explosions.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/zones.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "engine/platform.h"
#include "engine/render.h"
#include "models/animation/skeleton_animator.h"
#include "tests/support/battle_match.h"
#include "tests/support/pictures.h"

namespace lumivex {
namespace {

using Kind = ExplosionKind;

struct Scene {
    const char* Name;
    float Seconds; ///< until its best moment
    // A plain function pointer, so the lambdas in the table cannot capture anything.
    void (*Stage)(OrdnanceFacade& ordnance);
};
// GoogleTest finds this overload through the parameter's type and prints the name instead of raw
// bytes.
void PrintTo(const Scene& scene, std::ostream* out) { *out << scene.Name; }

ProjectileLaunch Shot(Kind kind, std::string mesh, const glm::vec3& start = {},
                      const glm::vec3& velocity = {}) {
    return {.Kind = kind,
            .Start = start,
            .Velocity = velocity,
            .SplashRadius = 4,
            .OwnerTeam = BattleTeam::Local,
            .Explosive = true,
            .ProjectileMeshPath = std::move(mesh),
            .IsFromLocalPlayer = true};
}

// Bursts the shot just above the origin without launching it. The model name goes in as the mesh
// path and is all that sets the four grenade scenes apart.
void Explode(OrdnanceFacade& ordnance, Kind kind, std::string model, bool gas = false) {
    ActiveProjectile shot(Shot(kind, std::move(model)));
    shot.AppliesGasPoison = gas;
    ordnance.Bursts().ExplodeProjectileNow(shot, {0, 0.1f, 0});
}

const Scene kScenes[] = {
    {"projectiles", 0.3f,
     [](OrdnanceFacade& ordnance) {
         // At 24 m/s, 0.3 seconds carry a model 7.2 m, from x = -5 to x = 2.2. The heights run
         // from 0.4 to 2.9 in steps of 0.5, which keeps the models apart.
         const std::pair<Kind, const char*> models[] = {
             {Kind::Rocket, "mesh/weapon/rpg_01/rpgbullet_01"},
             {Kind::LauncherShell, "mesh/weapon/grenadelauncherbullet_01/rv1_lod0"},
             {Kind::Grenade, "mesh/weapon/grenade_01/rv1_lod0"},
             {Kind::Bow, "mesh/weapon/bow_01/arrow_01"},
             {Kind::CrossbowBolt, "mesh/weapon/crossbow_01/crossbowbullet_01"},
             {Kind::Bow, "lxlegends_chibi_arrow"}};
         float height = 0.4f;
         for (const auto& [kind, mesh] : models) {
             ordnance.Flying().SpawnProjectile(Shot(kind, mesh, {-5, height, -1.5f}, {24, 0, 0}));
             height += 0.5f;
         }
     }},
    {"stuck_arrows", 0.6f,
     [](OrdnanceFacade& ordnance) {
         // From a height of 2 at 20 m/s the floor is about 0.1 seconds away, and the arrow moves
         // 1.2 m along x meanwhile. The first one lands near x = -1.8 and has about 0.5 seconds
         // left to be seen stuck.
         const glm::vec3 down{12, -20, 0};
         ordnance.Flying().SpawnProjectile(Shot(Kind::Bow, "mesh/weapon/bow_01/arrow_01", {-3, 2, -3}, down));
         ordnance.Flying().SpawnProjectile(Shot(Kind::Bow, "lxlegends_chibi_arrow", {-1, 2, -3}, down));
         ordnance.Flying().SpawnProjectile(Shot(Kind::CrossbowBolt, "", {0.5f, 2, -3}, down));
     }},
    {"rocket_blast", 0.2f, [](OrdnanceFacade& ordnance) { Explode(ordnance, Kind::Rocket, ""); }},
    {"firework", 0.35f, [](OrdnanceFacade& ordnance) { Explode(ordnance, Kind::Grenade, "grenade_29"); }},
    {"gas_cloud", 2.3f, [](OrdnanceFacade& ordnance) { Explode(ordnance, Kind::LauncherShell, "", true); }},
    {"concussion", 0.7f, [](OrdnanceFacade& ordnance) { Explode(ordnance, Kind::Grenade, "grenade_91"); }},
    {"smoke", 1.5f, [](OrdnanceFacade& ordnance) { Explode(ordnance, Kind::Grenade, "grenade_92"); }},
    {"magnetic_field", 1.2f,
     [](OrdnanceFacade& ordnance) { Explode(ordnance, Kind::Grenade, "grenade_93"); }},
    {"beacon", 2.5f, [](OrdnanceFacade& ordnance) { ordnance.Placed().PlaceHealingBeacon({}); }},
    {"traps", 1,
     [](OrdnanceFacade& ordnance) {
         // Only the second trap names an owner, a bot of the opponents; the first keeps the
         // defaults.
         ordnance.Placed().PlaceTrap({.Position = {-1.5f, 0, -2}});
         ordnance.Placed().PlaceTrap(
             {.Owner = DeployableOwner::Bot, .OwnerTeam = BattleTeam::Opponents, .Position = {1.5f, 0, -2}});
     }},
    {"arrow_rain", 0.8f,
     [](OrdnanceFacade& ordnance) {
         ordnance.Rain().SpawnOverheadArrowRainZone({}, 4, 5, "mesh/weapon/bow_01/arrow_01");
     }},
    {"shockwaves", 0.25f,
     [](OrdnanceFacade&) {
         LxLegendsShockwaveVfxInstance::SpawnPushBackFx({-2, 0.6f, 0}, nullptr, nullptr);
         LxLegendsShockwaveVfxInstance::SpawnWeakenFx(nullptr, {3, 0.8f, -1}, 2);
     }},
};

class OrdnancePictures : public PictureTest, public testing::WithParamInterface<Scene> {};

/// Each on the centre of the first map, beside the hero for scale.
TEST_P(OrdnancePictures, StandOutOnABrightMap) {
    constexpr float kFrame = 1 / 30.0f;
    BattleMatch match(1, kFrame);
    match.Start({.Bots = 0});
    match.PlaceHero({2.5f, 0, -2}, 200);
    // Only what the scene adds may differ between the two pictures.
    match.Battle().Effects().Fx().PurgeAllTimedBuffVfxForHost(match.State().Body->PlayerGo);
    match.Frames();
    // Set before the bare picture, since a hero who moved on would count as changed pixels.
    match.State().Body->PlayerAnimator->DisableAutoLateUpdate = true;
    match.Battle().SetPaused(true); // The test moves the camera and steps the ordnance.
    eng::Camera& camera = *match.State().Aim->MainCamera;
    camera.object().setPosition({0, 3.2f, -6.8f});
    camera.object().lookAt({0, 0.8f, 0});
    eng::runFrame();
    const eng::Bitmap bare = eng::screenshot();

    OrdnanceFacade& ordnance = match.Battle().Ordnance();
    GetParam().Stage(ordnance);
    // Frames on the way need no picture, so the camera stays off until the scene's best moment.
    camera.setEnabled(false);
    // Rounded because the quotient is rarely exact: 0.2 seconds give 6 steps and 2.3 give 69,
    // where cutting off could lose one.
    for (long left = std::lround(GetParam().Seconds / kFrame); left > 0; --left) {
        ordnance.StepField(kFrame);
        ordnance.Areas().UpdateTacticalBombZones(kFrame);
        ordnance.Flying().UpdateProjectiles(kFrame);
        match.Battle().Effects().UpdateTracers(kFrame);
        // The last step runs no frame here, as the camera must be on again first.
        if (left > 1) eng::runFrame();
    }
    camera.setEnabled(true);
    const eng::Bitmap shown = frame(std::string("ordnance_") + GetParam().Name);

    int changed = 0;
    for (std::size_t i = 0; i < shown.pixels.size(); ++i) {
        const eng::Pixel &now = shown.pixels[i], &before = bare.pixels[i];
        // Adds 1 when the channel differences sum to more than 60: 30 + 20 + 10 does not count, 30
        // + 20 + 11 does. Absolute values keep a brighter red from cancelling a darker blue. One
        // index serves both pictures, so they must have the same size.
        changed += std::abs(now.r - before.r) + std::abs(now.g - before.g) + std::abs(now.b - before.b) > 60;
    }
    EXPECT_GT(changed, 600);
}

// The scene names become part of the test names, so they must be unique and hold only letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Ordnance, OrdnancePictures, testing::ValuesIn(kScenes),
                         [](const auto& scene) { return std::string(scene.param.Name); });

} // namespace
} // namespace lumivex
