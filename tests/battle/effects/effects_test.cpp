/*
 * Spawns visual effects on the ordnance range and checks their choice, size, limits and end. Time
 * moves when a test calls Step, Run or an update itself, so positions and colours can be compared
 * at an exact moment. An effect that has ended is recognised by its Ref, which turns false once
 * the object is destroyed, or by the children left under BattleRoot. The stealth tests also
 * compare materials by identity, because a hidden figure must get back the very ones it wore.
 */
#include "battle/effects/boss_aura.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/mesh_text.h"
#include "battle/effects/props.h"
#include "battle/effects/shockwave_instance.h"
#include "battle/effects/shot_effect_tables.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/wave_rings.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "engine/trail.h"
#include "models/effects/vfx_instance.h"
#include "models/effects/vfx_player.h"
#include "models/material_factory.h"
#include "progression/growth/skill_ids.h"
#include "tests/battle/ordnance/ordnance_range.h"

namespace lumivex {
namespace {

using eng::Object;
using eng::Ref;
using BattleEffects = OrdnanceRange;
using StealthLooks = OrdnanceRange;

constexpr std::string_view kPoison = "vfx/vfx_t_poison.vfx.cache", kHalo = "vfx/vfx_halo_defend.vfx.cache";

// An empty name stays empty, which lets the tables below say that no effect is expected.
std::string Path(std::string_view name) {
    return name.empty() ? "" : "vfx/vfx_" + std::string(name) + ".vfx.cache";
}

// A count above the three given positions is padded with zero vertices, and missing normals take
// the direction passed in. Padding has its limit, as the huge count shows.
TEST(MeshText, RefusesWhatWouldReadOutsideItsVertices) {
    const auto parse = [](std::string_view count, std::string_view indices) {
        const std::string json = R"({"positions":[0,0,0, 1,0,0, 0,1,0],"vertexCount":)" + std::string(count) +
                                 R"(,"indices":)" + std::string(indices) + "}";
        return ParseMeshText(json, "mesh", eng::kUp);
    };
    const Ref<eng::Mesh> padded = parse("4", "[0,1,2]");
    ASSERT_TRUE(padded);
    EXPECT_EQ(padded->data().positions[3], eng::kZero);
    EXPECT_EQ(padded->data().normals[0], eng::kUp);
    // In order: an index past the end, a negative one, an incomplete triangle, no triangle, a
    // count below the given positions, an absurd count and text that breaks off.
    const std::pair<const char*, const char*> broken[] = {
        {"3", "[0,1,3]"}, {"3", "[0,-1,2]"},         {"3", "[0,1]"}, {"3", "[]"},
        {"2", "[0,1,1]"}, {"2000000000", "[0,1,2]"}, {"3", "[0,1,2"}};
    for (const auto& [count, indices] : broken)
        EXPECT_FALSE(parse(count, indices)) << count << " " << indices;
}

TEST(ShotEffects, TheFirstMatchingModelMarkerWins) {
    using Kind = ExplosionKind;
    struct Case {
        Kind What;
        bool Gas;
        const char *Model, *Main, *Extra;
    };
    // Where a model carries two markers, order decides: the arrow's 88 goes before the bow's 22,
    // and 52 before 22 on a grenade. An unadorned default differs from silence: an empty grenade
    // model still gets an explosion, grenade_92 gets none.
    const Case cases[] = {
        {Kind::Bow, false, "bow_22|arrow_88", "s_bow_explosion", "hachau_star_exp"},
        {Kind::Bow, true, "bow_22", "s_bow_22_explosion", "grenade_explosion_firework"},
        {Kind::Rocket, true, "rpg_229", "grenade_explosion_firework", ""},
        {Kind::LauncherShell, true, "grenade_52", "grenadelauncher_effect_mephitis",
         "grenade_explosion_poison"},
        {Kind::LauncherShell, false, "launcher_22", "grenade_explosion_firework", ""},
        {Kind::Grenade, false, "grenade_22", "s_grenade_explosion_22", ""},
        {Kind::Grenade, false, "grenade_52_22", "grenade_52_explosion", ""},
        {Kind::Grenade, false, "grenade_92", "", ""},
        {Kind::Grenade, false, "", "s_bow_explosion", ""},
    };
    for (const Case& expected : cases) {
        const ExplosionEffects chosen = ChooseExplosionEffects(expected.What, expected.Gas, expected.Model);
        EXPECT_EQ(chosen.Main.Path, Path(expected.Main)) << expected.Model;
        EXPECT_EQ(chosen.Extra.Path, Path(expected.Extra)) << expected.Model;
    }
    EXPECT_EQ(ChooseMuzzleEffects(WeaponClass::Smg, "mk18_88").Flash, Path("hachau_mzflash_3rd"));
    EXPECT_EQ(ChooseMuzzleEffects(WeaponClass::Rpg, "rpg_01").Shell, "");
    // The 88 that gives the gun above its flash has no say here, since knives don't fire.
    EXPECT_EQ(ChooseMuzzleEffects(WeaponClass::Knives, "knives_88").Flash, "");
}

// The first search follows the order of the names and accepts a bone that is deeper or inactive.
// The second returns the other bone for the same names, so the two can't be exchanged. An empty
// name matches nothing, and a null root gives no bone.
TEST_F(BattleEffects, BoneSearchesDifferInWhatWins) {
    const Ref<Object> root = Object::create("root");
    const Ref<Object> preferred = Object::create("HAND_R", Object::create("arm", root));
    const Ref<Object> last = Object::create("Bip01 R Hand", root);
    preferred->setActive(false);
    EXPECT_EQ(FindBoneByNames(root, {"", "hand_r", "bip01 r hand"}), preferred);
    EXPECT_EQ(FindBoneCaseInsensitive(root, {"hand_r", "bip01 r hand"}), last);
    EXPECT_FALSE(FindBoneByNames(nullptr, {"hand_r"}));
}

// The box ends at height 1 and the disc lies 0.045 above it. The water surface in between must be
// ignored, or the shadow would float near 2. At two units above the ground the disc has shrunk and
// faded.
TEST_F(BattleEffects, AContactShadowStaysOnTheGroundAndFadesWithHeight) {
    match.AddBox({0, 0.5f, 0}, {2, 1, 2});
    match.AddBox({0, 2, 0}, {2, 0.1f, 2}, "Water");
    const Ref<Object> actor = AddDummy({0, 3, 0}).Root;
    const Ref<Object> disc = AttachContactShadowDisc(actor, 1.5f);
    UpdateContactShadow(state, disc, actor, actor->position(), 1);
    EXPECT_NEAR(disc->position().y, 1.045f, 1e-4f);
    EXPECT_NEAR(disc->localScale().x, 0.72f, 1e-4f);
    EXPECT_NEAR(disc->get<eng::Renderer>()->material()->mainColor().a, 0.68f, 1e-4f);
}

TEST_F(BattleEffects, ATimedEffectReplacesItsTwinAndAPurgeSparesOtherHosts) {
    Vfx& vfx = effects.Fx();
    const Ref<Object> host = AddDummy({}).Root, other = AddDummy({}).Root;
    host->setRotation(eng::euler(0, 90, 0));
    const Ref<Object> first = vfx.AttachTimedPcBuffVfx(host, kPoison, 5);
    const Ref<Object> second =
        vfx.AttachTimedPcBuffVfx(host, "VFX/vfx_t_poison.vfx.cache", 0.1f, 1, {0, 0, 1});
    ASSERT_TRUE(second);
    EXPECT_FALSE(first);
    EXPECT_EQ(second->get<PdeVfxInstance>()->HardLifeLimitSec, 0.25f);
    // The host is turned by 90 degrees, yet the offset stays on the world's z axis. Turned along
    // with the host, z would be near 0.
    EXPECT_NEAR(second->position().z, 1, 1e-4f);

    // Parented to the host but never registered as a timed effect, and the purge has to find it
    // all the same.
    const Ref<Object> unregistered = vfx.SpawnAuthenticPcVfx(kHalo, {}, {.Parent = host});
    const Ref<Object> others = vfx.AttachTimedPcBuffVfx(other, kPoison, 5);
    vfx.PurgeAllTimedBuffVfxForHost(host);
    EXPECT_TRUE(host && others && !second && !unregistered);
    vfx.ClearTimedPcBuffVfx(other, kPoison);
    EXPECT_FALSE(others);
}

// The same halo falls to the purge in the test above. Here it is spawned directly by the player
// with the last argument true, and that keeps it.
TEST_F(BattleEffects, APurgeSparesTheGlowOfWingsAndWeapons) {
    const Ref<Object> host = AddDummy({}).Root;
    const Ref<Object> glow = PdeVfxPlayer::Spawn(kHalo, {}, host, 1, true);
    effects.Fx().PurgeAllTimedBuffVfxForHost(host);
    EXPECT_TRUE(glow);
}

TEST_F(BattleEffects, QuadsGrowAndEndWithTheirLife) {
    effects.Fx().SpawnVfxRing({}, {.Scale = 3}, 1);
    effects.Fx().SpawnBillboardFx({}, {.Texture = "vfx/textures/vfx_Cross.dds", .Scale = 3}, 1);
    // The ring is taken by position, so it must be spawned just before the billboard, which is the
    // last child.
    const Ref<Object> ring = state.Match->BattleRoot->children().end()[-2],
                      cross = eng::findObject("VfxBillboard");
    Step(0.5f);
    EXPECT_NEAR(ring->localScale().x, 1.8f, 1e-3f);
    // Halfway through its life the cross is midway between 0.5 and 1.15 of its base size 1.05,
    // about 0.87.
    EXPECT_NEAR(cross->localScale().x, 1.05f * (0.5f + 1.15f) / 2, 1e-3f);
    // Together 1.05 seconds, just past the life of one.
    Step(0.55f);
    EXPECT_TRUE(!ring && !cross);
}

// The mark reaches 1.5 to each side, while the wall's top is 0.8 wide. On the open floor at x 16
// it ends at 17.5, well before the wall at 19.6.
TEST_F(BattleEffects, ScorchMarksNeedFloorOnAllSides) {
    ShotVisuals& shots = effects.Shots();
    const DecalLook scorch{.Texture = "decal/textures/shothole_explosion.dds", .Size = 3};
    match.AddBox({20, 1, 0}, {0.8f, 2, 12}, "Wall");
    shots.SpawnPcSurfaceDecal({20, 1.9f, 0}, eng::kUp, scorch);
    EXPECT_EQ(shots.ActiveDecalCount(), 0) << "it would float beside the wall's top";
    shots.SpawnPcSurfaceDecal({16, 0.2f, 0}, eng::kUp, scorch);
    EXPECT_EQ(shots.ActiveDecalCount(), 1);
}

// The wall ends at height 2 and at z 6. A hole of 0.34 needs 0.17 around its centre, so it is
// moved back to 1.83 and 5.83 while it stays on the face at x 19.6.
TEST_F(BattleEffects, BulletHolesDontReachOverAnEdge) {
    match.AddBox({20, 1, 0}, {0.8f, 2, 12}, "Wall");
    effects.Shots().SpawnPcSurfaceDecal({19.6f, 1.95f, 5.95f}, -eng::kRight,
                                        {.Texture = "decal/textures/shothole_stone.dds", .Size = 0.34f});
    const glm::vec3 hole = eng::findObject("PcSurfaceDecal")->position();
    EXPECT_LE(hole.y, 1.83f);
    EXPECT_LE(hole.z, 5.83f);
    EXPECT_NEAR(hole.x, 19.6f, 0.05f);
}

TEST_F(BattleEffects, StreaksAndDecalsAreCappedAndEnd) {
    ShotVisuals& shots = effects.Shots();
    // Counts what the range has put there already, so the caps can be checked as a difference.
    const int objectsBefore = state.Match->BattleRoot->childCount();
    for (int i = 0; i < 70; ++i) {
        shots.SpawnTravellingSingleBulletRound({}, {0, 0, 100}, WeaponClass::SniperRifle, "", {});
        shots.SpawnPcSurfaceDecal({0, 0.5f, 0}, eng::kUp, {.Texture = "decal/textures/shothole_stone.dds"});
    }
    shots.SpawnTexturedTracer({}, {}, kGunTrailTexture, {}, 0.1f, 0.5f);
    // Of 70 each, 64 decals and 48 streaks remain. A tracer added on top doesn't raise the number.
    EXPECT_EQ(state.Match->BattleRoot->childCount(), objectsBefore + 64 + 48);
    EXPECT_NEAR(eng::findObject("PcSurfaceDecal")->position().y, 0.026f, 1e-3f) << "it snaps to the floor";
    // Small frames bring the bullet halfway along its 100 units after 0.17 seconds.
    Step(0.17f, 0.01f);
    EXPECT_NEAR(eng::findObject("TravellingBullet_sniperrifle")->position().z, 50, 0.5f);

    shots.SpawnBulletVisual({}, {0, 0, 5}, WeaponClass::MachineGun);
    shots.SpawnTexturedTracer({}, {0, 0, 5}, kGunTrailTexture, {}, 0.1f, 0.5f);
    // All kinds of streak used here share the one cap, so a different weapon or a tracer doesn't
    // open a second allowance.
    EXPECT_EQ(shots.ActiveBulletVisualCount(), 48);
    Step(1);
    EXPECT_EQ(state.Match->BattleRoot->childCount(), objectsBefore);
}

// The first point lies on the positive x side, so its x is the centre plus the radius. At phase
// 0.54 about 1.01 of the 2.2 seconds are left: the ring is nearly full after one second and gone
// 0.05 later.
TEST_F(BattleEffects, AWaveRingFollowsItsAnchorThenItsOrigin) {
    const Ref<Object> anchor = AddDummy({10, 0, 0}).Root;
    effects.Rings().EmitHealingSoundWavePulse(
        {.FollowAnchor = anchor, .MaxRadius = 5, .InitialPhase01 = 0.54f, .Duration = 2.2f});
    const auto line = eng::findObject("HealingSoundWaveRing")->get<eng::LineRenderer>();
    EXPECT_NEAR(line->points[0].x, 10 + 3.57f, 0.01f);
    // Without its anchor the ring carries on around its origin, here zero, instead of vanishing or
    // failing.
    eng::destroy(anchor);
    Step(1);
    EXPECT_NEAR(line->points[0].x, 5, 0.01f);
    Step(0.05f);
    EXPECT_FALSE(line);
}

// The middle point lies halfway at z -5, lifted by 1.1 and pushed 0.29 sideways, while the last
// one meets the chest at 1.05. The caller supplies a line that already has its three points.
TEST_F(BattleEffects, ASiphonBeamArchesFromTheEnemyToTheChest) {
    match.PlaceHero({0, 0, 0});
    const Ref<Object> root = Object::create("Beam", state.Match->BattleRoot);
    const auto line = root->add<eng::LineRenderer>();
    line->points.resize(3);
    effects.Siphon().AddBeam({.Go = root, .Line = line, .EnemyStartPos = {0, 1.05f, -10}});
    effects.Siphon().UpdateBloodSiphonBeams(0.1f);
    EXPECT_LT(glm::distance(line->points[1], glm::vec3(0.29f, 1.05f + 1.1f, -5)), 1e-3f);
    EXPECT_LT(glm::distance(line->points[2], glm::vec3(0, 1.05f, 0)), 1e-3f);
    // After half a second in all the beam is over and takes the object handed to AddBeam with it.
    effects.Siphon().UpdateBloodSiphonBeams(0.4f);
    EXPECT_FALSE(root);
}

TEST_F(BattleEffects, ShockwavesEndByThemselvesOrWithTheirParent) {
    using Shockwave = LxLegendsShockwaveVfxInstance;
    const Ref<Object> enemy = Object::create("Enemy");
    const auto push = Shockwave::SpawnPushBackFx({}, nullptr, state.Match->BattleRoot);
    // A weaken effect spawned with 9 still lasts 2.5 seconds, long enough to outlive the push-back
    // below.
    EXPECT_EQ(Shockwave::SpawnWeakenFx(enemy, {}, 9)->TotalDuration(), 2.5f);
    EXPECT_EQ(Shockwave::GetOrLoadCurvedRingMesh()->triangleCount(), 128);
    EXPECT_FALSE(push->object().find("ChannelRings_3D_1")->active()) << "it has a delay";

    // Steps this one instance by hand to a known point of its fade, so the colour can be checked
    // without moving the other shockwave.
    push->StepInstance(0.45f * 0.68f, true);
    const eng::Color color =
        push->object().find("ChannelRings_3D_0")->get<eng::Renderer>()->material()->mainColor();
    EXPECT_NEAR(color.g, 0.78f, 1e-3f);
    EXPECT_NEAR(color.a, 0.786f, 1e-3f);
    match.Run(0.8f);
    EXPECT_EQ(Shockwave::ActivePushBackCount(), 0);
    EXPECT_EQ(Shockwave::ActiveWeakenCount(), 1);
    // The count drops at once, with no further frame, so destroying the parent is enough.
    eng::destroy(enemy);
    EXPECT_EQ(Shockwave::ActiveWeakenCount(), 0);
}

// Switching off hides the rig and switching on shows the same one again. Another skill destroys it
// and builds its own, which for the barrier hangs on the back bone.
TEST_F(BattleEffects, TheBossAuraIsBuiltOncePerSkill) {
    effects.Aura().UpdatePlayerBossSkillProcVfx(true, kBossSkillIronWall);
    const Ref<Object> rig = eng::findObject("BossSkillProcVfx3D_0");
    effects.Aura().UpdatePlayerBossSkillProcVfx(false, kBossSkillIronWall);
    EXPECT_FALSE(rig->active());
    effects.Aura().UpdatePlayerBossSkillProcVfx(true, kBossSkillIronWall);
    EXPECT_TRUE(rig->active());
    EXPECT_EQ(state.Probes->DebugActiveBossProcVfxPath, Path("aureole_defense"));
    effects.Aura().UpdatePlayerBossSkillProcVfx(true, kBossSkillBarrier);
    EXPECT_FALSE(rig);
    EXPECT_EQ(eng::findObject("BossSkillProcVfx3D_3")->parent()->name(), "back_b");
}

// A seventh ghost doesn't raise the count above six.
TEST_F(BattleEffects, DashGhostsAreCappedAndEndWithTheTrails) {
    DashTrails& trails = effects.Trails();
    for (int i = 0; i < 7; ++i) trails.SpawnSpurtAfterimageGhost();
    EXPECT_EQ(trails.DebugActiveSpurtGhostCount(), 6);
    Step(0.3f);
    EXPECT_EQ(trails.DebugActiveSpurtGhostCount(), 0);

    trails.SpawnSpurtAfterimageGhost();
    trails.RegisterSpurtTrailVfx(effects.Fx().SpawnAuthenticPcVfx(kHalo, {}));
    // Never registered by hand, but the dash effect on the hero still counts as a trail and must
    // be cleared with the rest.
    effects.Fx().AttachTimedPcBuffVfx(state.Body->PlayerGo, kDashAccelerateVfx, 1);
    EXPECT_EQ(trails.DebugActiveSpurtTrailVfxCount(), 2);
    trails.StopAndClearAllSpurtTrailingEffects();
    EXPECT_EQ(trails.DebugActiveSpurtTrailVfxCount(), 0);
    EXPECT_FALSE(eng::findObject("AssassinSpurtAfterimage"));
}

// The choice is read from the path left in the probes, so a null figure will do.
TEST_F(BattleEffects, SkillClipsFallBackToTheGenericOnes) {
    const std::pair<const char*, const char*> cases[] = {{"skill_eat", "skill_anim/stdeat"},
                                                         {"stance_buff", "skill_anim/stdcatch"},
                                                         {"bow_volley", "smg_01/stdshoot"},
                                                         {"assassin_spurt", "knives_01/stdspurt1"}};
    for (const auto& [mode, clip] : cases) {
        effects.Clips().PlayHumanPcSkillAnimation(nullptr, mode, true);
        EXPECT_EQ(state.Probes->DebugLastSkillAnimClip,
                  std::string("animation/character/thirdperson/male/") + clip + ".anim.cache");
    }
}

TEST_F(StealthLooks, TheHeroGetsHisOwnMaterialsBackHoweverOftenItWasApplied) {
    const Ref<Object> hero = state.Body->PlayerGo;
    // A disabled renderer is listed as null, so one comparison covers both what is switched on and
    // which material it wears. Plain pointers are compared, so an equal copy would not pass.
    const auto materialsOfHero = [&] {
        std::vector<const eng::Material*> all;
        for (const auto& renderer : hero->getAllInSubtree<eng::Renderer>(true))
            all.push_back(renderer->enabled() ? renderer->material().get() : nullptr);
        return all;
    };
    const auto before = materialsOfHero();
    state.Status->StealthTimer = 20;
    effects.Stealth().SetPlayerStealthVisual(true, true);
    // Applied twice on purpose: if the second call took the transparent copies for the hero's own
    // materials, he would never get the real ones back.
    effects.Stealth().SetPlayerStealthVisual(true, true);
    EXPECT_FLOAT_EQ(hero->getInSubtree<eng::SkinnedRenderer>()->material()->mainColor().a, 0.3f);
    EXPECT_FALSE(state.Body->PlayerContactShadow->active());
    // While he is hidden, an effect on his weapon would give him away, so none is spawned.
    EXPECT_FALSE(effects.Fx().SpawnAuthenticPcVfx(kHalo, {}, {.Parent = state.Body->PlayerWeaponSocket}));

    effects.Stealth().BreakPlayerStealth(true, true);
    EXPECT_EQ(materialsOfHero(), before);
    EXPECT_TRUE(state.Body->PlayerContactShadow->active());
    EXPECT_EQ(state.Probes->DebugLastSpawnedPcVfxPath, Path("t_hiding_end"));
    const int spawned = state.Probes->DebugTotalPcVfxSpawnCount;
    // Stealth is over already, so a second break must not play the ending effect again.
    effects.Stealth().BreakPlayerStealth(true, true);
    EXPECT_EQ(state.Probes->DebugTotalPcVfxSpawnCount, spawned);
}

// At level 5 the assassin can't be seen from 7 units, while from 5 he shows as a red ghost.
TEST_F(StealthLooks, AnEnemyTurnsFromInvisibleToAGhostNearby) {
    BotActor& assassin = AddDummy({0, 0, 0});
    const Ref<eng::Material> red = CreateUnlitTextureMaterial(GetSoftRadialVfxTexture(), {1, 0, 0});
    const auto body = CreateBareShape(eng::Shape::Capsule, "Body", assassin.Root, red)->get<eng::Renderer>();
    const auto glow =
        CreateBareShape(eng::Shape::Quad, "RefitGlow", assassin.Root, red)->get<eng::Renderer>();
    assassin.StealthTimer = 10;
    assassin.StealthSkillLevel = 5;
    match.PlaceHero({7, 0, 0});
    effects.Stealth().SetBotStealthVisual(assassin, true, true);
    EXPECT_FALSE(body->enabled());

    match.PlaceHero({5, 0, 0});
    // Moving the hero changes nothing by itself, so the distance has to be judged again here.
    effects.Stealth().RefreshEnemyStealthProximityVisual(assassin);
    // The glow stays off even for the ghost and returns when stealth ends.
    EXPECT_TRUE(body->enabled() && !glow->enabled());
    EXPECT_EQ(body->material()->mainColor(), eng::Color(1, 0.1f, 0.14f, 0.3f));

    effects.Stealth().SetBotStealthVisual(assassin, false, true);
    // The original object itself is back, not a material that merely looks like it.
    EXPECT_EQ(body->material(), red);
    EXPECT_TRUE(glow->enabled());
}

// Asking twice for the same source gives the same copy, so repeated use doesn't pile up materials.
TEST_F(StealthLooks, CopiesGoWithTheirSources) {
    Ref<eng::Material> source = CreateUnlitTextureMaterial(GetSoftRadialVfxTexture(), {});
    const Ref<eng::Material> copy = effects.Stealth().GetOrCreateTexturedStealthMaterial(source);
    EXPECT_EQ(effects.Stealth().GetOrCreateTexturedStealthMaterial(source), copy.get());
    // Let go before the reset, so nothing in this test keeps the source in use.
    source = nullptr;
    effects.Stealth().ResetForMatch();
    // The one remaining owner is the test itself, so the cache has released its copy.
    EXPECT_EQ(eng::useCount(copy), 1);
}

} // namespace
} // namespace lumivex
