/*
 * Checks how effect files become live objects, from reading and building to ending, without
 * drawing a picture. Put writes emitters into a virtual archive under an effect name, Spawn lets
 * the player build a root with its particle systems and trails from that file, and Frames moves
 * time on in fixed steps of 0.05 s. Some tests then read the settings that were built, others
 * count particles or watch the reference turn false when the effect ends itself. The settings,
 * caches, overrides and clock are shared by the whole process, so the fixture sets up what it
 * needs before each test and undoes nearly all of it afterwards.
 */
#include "models/effects/vfx_player.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/particles.h"
#include "engine/scene/frame_hooks.h"
#include "engine/trail.h"
#include "models/effects/vfx_instance.h"
#include "settings/player_settings.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/effect_file.h"

#include <gtest/gtest.h>

namespace {

using namespace lumivex;
using eng::Object;
using eng::Ref;
using sample::Emitter;

class VfxPlayer : public testing::Test {
protected:
    // With a frame fixed at 0.05 s, 20 frames make one second, and the frame counts in the tests
    // rest on that. Quality is set here for each test because some of the parameterized cases
    // lower it and TearDown does not put it back.
    void SetUp() override {
        Object::create("content")->add<LumivexDataManager>();
        LumivexSettings::Instance().GraphicsQuality = 3;
        eng::detail::installParticles();
        eng::clocks::fixFrameTime(0.05f);
    }
    // Overrides and caches are static in the player and would carry over into the next test.
    // Playing is switched on again for the test that steps by hand, and a frame time of 0 ends the
    // fixed one. The time scale is not restored here, so a test that changes it has to set it back
    // itself.
    void TearDown() override {
        PdeVfxPlayer::ClearHotfixOverrides();
        PdeVfxPlayer::ClearCaches();
        eng::clearScene();
        eng::setPlaying(true);
        eng::clocks::fixFrameTime(0);
        eng::detail::frameHooks().advanceParticles = nullptr;
    }

    // Mounts a complete stored file, so the player goes through its normal reading path. The name
    // is given without folder or ending; both are added here and again in Spawn, and the two have
    // to match.
    static void Put(const std::string& name, const std::vector<Emitter>& emitters) {
        auto& archive = LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted();
        archive.MountVirtualRaw("check", "vfx/" + name + ".vfx.cache",
                                sample::StoredCache(sample::EffectFile(emitters)));
    }
    // Places the root at (1, 2, 3) without a parent. A life of 0 sets no limit, so a looping
    // effect then goes on until something else ends it.
    static Ref<Object> Spawn(const std::string& name, bool loop = false, float life = 0, float scale = 1) {
        return PdeVfxPlayer::Spawn("vfx/" + name + ".vfx.cache", {1, 2, 3}, nullptr, scale, loop, life);
    }
    /// The particles of an effect with one emitter.
    static eng::ParticleSettings Settings(const std::string& name, const Emitter& emitter, bool loop = false,
                                          float life = 0, float scale = 1) {
        Put(name, {emitter});
        // Tests put the same name again with a changed emitter. Without dropping the caches, the
        // player could answer with the file it read before.
        PdeVfxPlayer::ClearCaches();
        const Ref<Object> root = Spawn(name, loop, life, scale);
        return root->getInSubtree<eng::ParticleSystem>()->settings;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) eng::runFrame();
    }
    // The sum over the bursts, so a test can ask for the total without fixing how it is split up
    // in time.
    static int Emitted(const eng::ParticleSettings& settings) {
        int count = 0;
        for (const auto& burst : settings.bursts) count += burst.count;
        return count;
    }
};

TEST_F(VfxPlayer, BuildsARootWithOneChildForEachEmitter) {
    Emitter trail;
    trail.kind = Emitter::Kind::Trail;
    trail.name = "Ribbon";
    Emitter sparks;
    sparks.offset = {1, 0, 0};
    Put("vfx_hit", {sparks, trail});
    const Ref<Object> parent = Object::create("hero");
    parent->setPosition({5, 0, 0});
    // The parent is moved and scaled to show that Spawn takes its position and rotation in world
    // space: the root still has to stand at (1, 2, 3), not at a place shifted by 5 or stretched by
    // 3.
    parent->setLocalScale(3);
    const Ref<Object> root =
        PdeVfxPlayer::Spawn("\\VFX\\Vfx_Hit.vfx.cache", {1, 2, 3}, eng::euler(0, 90, 0), parent);
    ASSERT_TRUE(root);
    EXPECT_EQ(root->name(), "PdeVfx_vfx_hit");
    EXPECT_EQ(root->parent(), parent);
    EXPECT_LT(glm::distance(root->position(), glm::vec3(1, 2, 3)), 1e-4f);
    EXPECT_LT(eng::angleBetween(root->rotation(), eng::euler(0, 90, 0)), 0.1f);
    // Children carry the emitter's index in two digits and then its name, which keeps emitters
    // with equal names apart.
    ASSERT_TRUE(root->find("00_p"));
    EXPECT_TRUE(root->find("00_p")->get<eng::ParticleSystem>());
    EXPECT_TRUE(root->find("01_Ribbon")->get<eng::TrailRenderer>());
    EXPECT_EQ(root->get<PdeVfxInstance>()->EmitterCount(), 2);

    EXPECT_FALSE(Spawn("vfx_missing"));
    // A failed spawn must not leave an empty root behind in the scene.
    EXPECT_EQ(eng::findObject("PdeVfx_vfx_missing"), nullptr);
}

TEST_F(VfxPlayer, DamagedFilesYieldNothingAndALogLine) {
    auto& archive = LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted();
    // The wrapping is that of a proper stored file and the 900 equal bytes inside are no effect,
    // so it is the reading of the content that has to fail, with a null result and the name in the
    // log.
    archive.MountVirtualRaw("check", "vfx/vfx_bad.vfx.cache", sample::StoredCache(eng::Bytes(900, 7)));
    const eng::LogCapture log;
    EXPECT_FALSE(Spawn("vfx_bad"));
    EXPECT_TRUE(log.contains("vfx_bad"));
}

TEST_F(VfxPlayer, OneShotsEndByThemselvesLoopingOnesStopSoftly) {
    Emitter emitter;
    emitter.lifetime = 0.5f;
    Put("vfx_once", {emitter});
    Ref<Object> once = Spawn("vfx_once");
    Frames(2);
    EXPECT_GT(once->getInSubtree<eng::ParticleSystem>()->count(), 0);
    // Now at 0.8 s, past the particle's life of 0.5 s but below the minimum; two more frames reach
    // 0.9 s and the root is gone.
    Frames(14); // 0.85 s is the minimum
    EXPECT_TRUE(once);
    Frames(2);
    EXPECT_FALSE(once);

    emitter.once = false;
    Put("vfx_loop", {emitter});
    Ref<Object> loop = Spawn("vfx_loop", true, 3);
    const auto system = loop->getInSubtree<eng::ParticleSystem>();
    // 58 frames are 2.9 s, just inside the life of 3 s. At 3.05 s emission has stopped while
    // particles are still in the air, and the root stays for them. At 3.65 s the last of them,
    // living 0.5 s, have gone and so has the root.
    Frames(58);
    EXPECT_TRUE(system->emitting());
    Frames(3);
    ASSERT_TRUE(loop);
    EXPECT_FALSE(system->emitting());
    EXPECT_GT(system->count(), 0);
    Frames(12);
    EXPECT_FALSE(loop);

    loop = Spawn("vfx_loop", true);
    Frames(200);
    EXPECT_TRUE(loop);
    // 100 frames would be 5 s, far more than a one-shot lasts, so both effects survive only if
    // they follow the scaled time. The count is taken after the halt so that it can be compared
    // exactly.
    eng::setTimeScale(0);
    const int live = loop->getInSubtree<eng::ParticleSystem>()->count();
    once = Spawn("vfx_once");
    Frames(100);
    eng::setTimeScale(1);
    EXPECT_TRUE(once) << "a paused game freezes them";
    EXPECT_EQ(loop->getInSubtree<eng::ParticleSystem>()->count(), live);
}

TEST_F(VfxPlayer, LoopingOneShotsAreFiredAgainAndAgain) {
    Emitter emitter;
    // Shorter than the replay interval of 1.15 s, so there are gaps without particles between the
    // firings, and the counts can tell a new firing from a steady stream.
    emitter.lifetime = 0.4f;
    Put("vfx_pulse", {emitter});
    const Ref<Object> root = Spawn("vfx_pulse", true);
    const auto instance = root->get<PdeVfxInstance>();
    EXPECT_FLOAT_EQ(instance->OneShotReplayIntervalSec, 1.15f);
    const auto system = root->getInSubtree<eng::ParticleSystem>();
    std::vector<int> counts;
    for (int i = 0; i < 5; ++i) {
        Frames(i == 0 ? 3 : 12);
        counts.push_back(system->count());
    }
    // At 0.15, 0.75, 1.35, 1.95 and 2.55 s: after 0, 1.15 and 2.3 s it shows.
    EXPECT_EQ(counts, (std::vector<int>{1, 0, 1, 0, 1}));
}

// The speeds vary at random, so equal bounds mean that both spawns drew the same random numbers.
// The material has to be the same object too, not an equal copy.
TEST_F(VfxPlayer, SpawnedTwiceItLooksTheSame) {
    Emitter emitter;
    emitter.count = emitter.quota = 20;
    emitter.speed = 2;
    emitter.speedVaries = 1;
    Put("vfx_same", {emitter});
    const Ref<Object> a = Spawn("vfx_same"), b = Spawn("vfx_same");
    Frames(3);
    const auto one = a->getInSubtree<eng::ParticleSystem>(), other = b->getInSubtree<eng::ParticleSystem>();
    EXPECT_EQ(one->count(), 20);
    EXPECT_EQ(one->worldBounds().center, other->worldBounds().center);
    EXPECT_EQ(one->worldBounds().extents, other->worldBounds().extents);
    EXPECT_EQ(one->material(), other->material());
}

TEST_F(VfxPlayer, ScaleMultipliesSizesOffsetsAndSpeeds) {
    Emitter emitter;
    emitter.size = 0.5f;
    emitter.speed = 2;
    emitter.offset = {1, 1, 0};
    Put("vfx_scaled", {emitter});
    const Ref<Object> root = Spawn("vfx_scaled", false, 0, 2);
    const auto system = root->getInSubtree<eng::ParticleSystem>();
    EXPECT_EQ(system->settings.size, eng::Range(1));
    EXPECT_EQ(system->settings.speed, eng::Range(4));
    EXPECT_EQ(system->object().localPosition(), glm::vec3(2, 2, 0));
    // The scale goes into the numbers of each emitter and not into the root's transform; doing
    // both would apply it twice.
    EXPECT_EQ(root->localScale(), glm::vec3(1));
}

// One emitter, the conditions it is spawned under, and what the particle settings should then
// hold: the sum of the bursts, the particles per second and the limit.
struct Amount {
    const char* name;
    std::string effect;
    std::function<void(Emitter&)> set;
    bool loop;
    int quality;
    int burst;
    float rate;
    int limit;
};
void PrintTo(const Amount& amount, std::ostream* out) { *out << amount.name; }

class Amounts : public VfxPlayer, public testing::WithParamInterface<Amount> {};
TEST_P(Amounts, MatchTheFile) {
    const Amount& want = GetParam();
    LumivexSettings::Instance().GraphicsQuality = want.quality;
    Emitter emitter;
    want.set(emitter);
    const eng::ParticleSettings settings = Settings(want.effect, emitter, want.loop);
    EXPECT_EQ(Emitted(settings), want.burst);
    EXPECT_NEAR(settings.rate, want.rate, 1e-3f);
    EXPECT_EQ(settings.limit, want.limit);
    // A burst reduced to nothing has to be left out of the list instead of being kept with a count
    // of 0.
    for (const auto& burst : settings.bursts) EXPECT_GT(burst.count, 0);
}
// Quality 2 takes amounts down to 0.65: a quota of 20 gives a burst of 13, and a stream of 10 a
// second gives 6.5. The limit is not reduced and stays at 20 for that burst. The effect's name
// matters as well: the same quota of 20 yields one particle for the muzzle flash and 20 for the
// plain name.
INSTANTIATE_TEST_SUITE_P(VfxPlayer, Amounts,
                         testing::Values(Amount{"one shot after another", "vfx_a",
                                                [](Emitter& e) {
                                                    e.count = e.quota = 4;
                                                    e.interval = 0.1f;
                                                },
                                                false, 3, 4, 0, 4},
                                         Amount{"one flash for each shot", "vfx_smg_mzflash",
                                                [](Emitter& e) { e.quota = 20; }, false, 3, 1, 0, 20},
                                         Amount{"otherwise the quota", "vfx_a",
                                                [](Emitter& e) { e.quota = 20; }, false, 3, 20, 0, 20},
                                         Amount{"fewer on weak phones", "vfx_a",
                                                [](Emitter& e) { e.quota = 20; }, false, 2, 13, 0, 20},
                                         Amount{"a looping stream on a weak phone", "vfx_a",
                                                [](Emitter& e) {
                                                    e.once = false;
                                                    e.count = 10;
                                                },
                                                true, 2, 1, 6.5f, 1},
                                         Amount{"looping on the ground", "vfx_a",
                                                [](Emitter& e) {
                                                    e.stand = Emitter::Stand::Flat;
                                                    e.once = false;
                                                    // Such a short interval would ask for a great many
                                                    // flat particles on top of each other; the rate is
                                                    // held at 8 a second.
                                                    e.interval = 0.01f;
                                                    e.quota = 8;
                                                },
                                                true, 3, 1, 8, 8},
                                         Amount{"smoke that covers", "vfx_smoke_cover", [](Emitter&) {},
                                                false, 3, 8, 0, 10},
                                         Amount{"a stream that ends", "vfx_a",
                                                [](Emitter& e) {
                                                    e.once = false;
                                                    // The expected burst of 2 and 6 a second for half a
                                                    // second come to 5, which equals the expected limit.
                                                    e.duration = 0.5f;
                                                    e.count = 6;
                                                },
                                                false, 3, 2, 6, 5}),
                         [](const auto& amount) {
                             std::string name = amount.param.name;
                             // googletest accepts letters, digits and underscores in test names,
                             // so the spaces of the readable names are replaced.
                             for (char& c : name) c = c == ' ' ? '_' : c;
                             return name;
                         });

// One emitter is changed step by step and keeps what was set before, so the order of the checks
// matters. Values that would disturb later checks, such as the width, the height and the size of
// 10, are set back to 1 on the way.
TEST_F(VfxPlayer, LooksFollowTheFile) {
    Emitter e;
    e.size = 1;
    e.width = 1;
    e.height = 3;
    // A separate height exists just for particles that are not square. With width and height both
    // 3 it is empty, and the size alone carries the 3.
    EXPECT_EQ(*Settings("vfx_b", e).height, eng::Range(3));
    e.width = 3;
    EXPECT_FALSE(Settings("vfx_b", e).height);
    EXPECT_EQ(Settings("vfx_b", e).size, eng::Range(3));
    e.width = e.height = 1;

    e.turn = 360;
    // A full turn stands for a random start angle, so the range is open. Any smaller turn, like 90
    // degrees, is one fixed angle, in radians and with the sign reversed.
    EXPECT_NE(Settings("vfx_b", e).rotation.low, Settings("vfx_b", e).rotation.high);
    e.turn = 90;
    EXPECT_EQ(Settings("vfx_b", e).rotation, eng::Range(-glm::radians(90.0f)));

    // The engine takes gravity as a multiple of 9.81 pointing down, so -9.81 in the file becomes
    // 1.
    e.gravity = -9.81f;
    EXPECT_FLOAT_EQ(Settings("vfx_b", e).gravity, 1);
    // Very large sizes are drawn in, 10 to 7.76, while a size of 1 is enlarged to 1.75 for one
    // skill by its name.
    e.size = 10;
    EXPECT_NEAR(Settings("vfx_b", e).size.low, 7.76f, 1e-3f);
    e.size = 1;
    EXPECT_NEAR(Settings("vfx_skill_19_cast_effect", e).size.low, 1.75f, 1e-3f);

    e.kind = Emitter::Kind::Streak;
    e.speed = 2;
    EXPECT_EQ(Settings("vfx_b", e).renderMode, eng::ParticleRenderMode::Stretched);
    e.kind = Emitter::Kind::Mesh;
    e.mesh = "mesh/missing.mesh";
    EXPECT_EQ(Settings("vfx_b", e).renderMode, eng::ParticleRenderMode::Facing)
        << "a missing mesh leaves a picture";
    e.kind = Emitter::Kind::Image;
    // The sheet holds 16 pictures. At 30 a second for a life of 1 s it would run 30 / 16 = 1.875
    // times, which is rounded to 2 whole cycles.
    e.columns = e.rows = 4;
    e.framesPerSecond = 30;
    e.lifetime = 1;
    EXPECT_EQ(Settings("vfx_b", e).sheetCycles, 2);

    e.offset = {0, 4.8f, 0};
    const eng::ColorRange smoke = Settings("vfx_smoke_cover", e).color;
    EXPECT_NEAR(smoke.low.a, 0.40f, 1e-3f);
    EXPECT_NEAR(smoke.high.r, 0.98f, 1e-3f);
}

// With a duration of 0 the curve would have no length to run over, so the particles' life of 2 s
// takes its place. A duration given in the file goes first.
TEST_F(VfxPlayer, ACurveOfAmountsRunsAsLongAsTheParticles) {
    Emitter e;
    e.once = false;
    e.duration = 0;
    e.lifetime = 2;
    e.countOverTime = {{0, 1}, {1, 0}};
    EXPECT_EQ(Settings("vfx_b", e).duration, 2);
    e.duration = 1;
    EXPECT_EQ(Settings("vfx_b", e).duration, 1);
}

// The override wins over the caller: the spaces around the path are trimmed, the redirected file
// gives the root its name, looping is refused although it was asked for, and a life of 2 s
// replaces the 5. The offset of 1 is added to the spawn height of 2, hence 3.
TEST_F(VfxPlayer, UpdatesChangeEffects) {
    Emitter emitter;
    emitter.once = false;
    Put("vfx_old", {emitter});
    emitter.name = "new";
    Put("vfx_new", {emitter});
    HotfixVfxOverride change;
    change.RedirectPath = " vfx/vfx_new.vfx.cache ";
    change.ScaleMul = 2;
    change.HardLifeSec = 2;
    change.ForceOneShot = true;
    change.YOffset = 1;
    change.AlphaMul = 0.5f;
    PdeVfxPlayer::SetHotfixOverride("vfx_old", change);
    const Ref<Object> root = Spawn("vfx_old", true, 5);
    EXPECT_EQ(root->name(), "PdeVfx_vfx_new");
    EXPECT_FLOAT_EQ(root->position().y, 3);
    EXPECT_FALSE(root->get<PdeVfxInstance>()->IsLooping);
    EXPECT_EQ(root->get<PdeVfxInstance>()->HardLifeLimitSec, 2);
    const auto system = root->getInSubtree<eng::ParticleSystem>();
    EXPECT_FLOAT_EQ(system->settings.size.low, 0.6f);
    EXPECT_FLOAT_EQ(system->settings.color.low.a, 0.5f);

    // One override is stored under the bare name and one under the full path. Asking by path has
    // to return the second, with its untouched scale of 1, and not the 2 of the first.
    HotfixVfxOverride exact;
    PdeVfxPlayer::SetHotfixOverride("\\VFX\\vfx_old.vfx.cache", exact);
    EXPECT_EQ(PdeVfxPlayer::FindHotfixOverride("vfx/vfx_old.vfx.cache")->ScaleMul, 1)
        << "the path goes first";
    PdeVfxPlayer::SetHotfixOverride(" ", change);
    PdeVfxPlayer::ClearHotfixOverrides();
    EXPECT_EQ(PdeVfxPlayer::FindHotfixOverride("vfx_old"), nullptr);
}

// In this effect one emitter is dropped for its name and one for its texture. The one left keeps
// its index from the file, so it is 01 and not 00.
TEST_F(VfxPlayer, SomeRingsAreLeftOut) {
    Emitter ring, inside, ripples;
    ring.name = "Ring01";
    ripples.texture = "vfx/textures/vfx_anim_ripples.dds";
    Put("vfx_hachau_star_exp", {ring, inside, ripples});
    const Ref<Object> root = Spawn("vfx_hachau_star_exp");
    EXPECT_EQ(root->childCount(), 1);
    EXPECT_TRUE(root->find("01_p"));
}

TEST_F(VfxPlayer, TrailsCanShowAPathAtOnce) {
    Emitter trail;
    trail.kind = Emitter::Kind::Trail;
    Put("vfx_tracer_trail", {trail});
    const Ref<Object> root = Spawn("vfx_tracer_trail");
    const std::vector<glm::vec3> path{{0, 0, 0}, {0, 0, 5}, {0, 0, 10}};
    PdeVfxPlayer::SeedRibbonTrailArc(root, path);
    const auto ribbon = root->getInSubtree<eng::TrailRenderer>();
    EXPECT_EQ(ribbon->pointCount(), 3);
    // One point makes no line, and a null root has no ribbon; both calls must leave the three
    // points as they are.
    PdeVfxPlayer::SeedRibbonTrailArc(root, std::span(path).first(1));
    PdeVfxPlayer::SeedRibbonTrailArc(nullptr, path);
    EXPECT_EQ(ribbon->pointCount(), 3);
}

// The boosts are limited or rounded before they go into the key: 0.5 counts as 1, and 2.4 shares
// with 2.35, but 1.25 and 1.31 stay apart. The order of 34 is added to the transparent queue at
// 3000.
TEST_F(VfxPlayer, MaterialsAreSharedByTheirKey) {
    const auto make = [](float boost) {
        return PdeVfxPlayer::GetOrCreateParticleMaterial("x.dds", false, boost, false, 34, 0);
    };
    EXPECT_EQ(make(0.5f), make(1));
    EXPECT_EQ(make(2.4f), make(2.35f));
    EXPECT_NE(make(1.25f), make(1.31f));
    EXPECT_EQ(make(1)->queue(), 3034);
}

TEST_F(VfxPlayer, SteppedByHandWhileNothingPlays) {
    eng::setPlaying(false);
    Emitter emitter;
    emitter.lifetime = 0.6f;
    Put("vfx_preview", {emitter});
    const Ref<Object> first = Spawn("vfx_preview"), hidden = Spawn("vfx_preview"),
                      second = Spawn("vfx_preview");
    hidden->setActive(false);
    EXPECT_GT(first->getInSubtree<eng::ParticleSystem>()->count(), 0) << "its first moment shows at once";
    // A negative step must neither run time backwards nor end an effect. The steps after it add up
    // to 0.3 s, when both still live, and then to 1.3 s, past their end.
    PdeVfxPlayer::StepAllActiveInstances(-1);
    PdeVfxPlayer::StepAllActiveInstances(0.3f);
    EXPECT_TRUE(first && second);
    for (int i = 0; i < 10; ++i) PdeVfxPlayer::StepAllActiveInstances(0.1f);
    // Two effects end in the same step, so removing the first while the list is walked must not
    // skip the second. The hidden one is inactive, is not stepped and therefore remains.
    EXPECT_FALSE(first || second) << "they end while the list is walked";
    EXPECT_TRUE(hidden);
}

TEST_F(VfxPlayer, PulledChildrenStandBetweenEffectAndCamera) {
    const Ref<Object> root = Object::create("effect"), child = Object::create("column", root),
                      plain = Object::create("other", root);
    const auto instance = root->add<PdeVfxInstance>();
    root->setPosition({0, 1, 0});
    const Ref<Object> eye = Object::create("camera");
    eye->add<eng::Camera>();
    eye->setTaggedMainCamera(true);
    eye->setPosition({10, 5, 0});
    // Configuring also applies the pull at once. The camera lies towards +x and its height is
    // ignored, so both children move 0.36 along x. The first gets its listed height, 1 + 0.86; the
    // second has none listed and ends 0.72 above the root.
    instance->ConfigureHorizontalCameraPull({child, plain}, {0.86f}, 0.36f);
    EXPECT_LT(glm::distance(child->position(), glm::vec3(0.36f, 1.86f, 0)), 1e-4f);
    EXPECT_LT(glm::distance(plain->position(), glm::vec3(0.36f, 1.72f, 0)), 1e-4f);
    // Straight above the effect there is no horizontal direction to normalize, so the pull falls
    // back to -z. The camera's move takes effect with the explicit call.
    eye->setPosition({0, 9, 0});
    instance->ApplyHorizontalCameraPull();
    EXPECT_LT(glm::distance(child->position(), glm::vec3(0, 1.86f, -0.36f)), 1e-4f);
}

} // namespace
