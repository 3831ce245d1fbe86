/*
 * Drives PdeSkeletonAnimator with small clips from an archive in memory and reads back bone poses,
 * clip names and debug values. A test puts its skeletons and clips under the paths that the
 * animator will ask for, then makes a hero, then feeds it time. Move sends locomotion input and
 * time together, frame by frame, while the fixture's Step lets time pass without new input, which
 * suits actions and blends. Most poses are simple offsets of one bone, so its position tells how
 * far a clip has run or how strongly it is blended in.
 */
#include "engine/clock.h"
#include "models/animation/face_expression.h"
#include "tests/models/animation_fixture.h"

#include <cmath>
#include <limits>

using namespace lumivex;

namespace {

// Fixes the engine clock at a 60th of a second, the same step that Move passes to StepAnimation,
// so that code reading the clock and code given a step agree on the time. The setting belongs to
// the clock and not to the test object, so the destructor has to replace it with 0, or it would
// reach the tests that run afterwards.
class Animator : public AnimationTest {
protected:
    Animator() { eng::clocks::fixFrameTime(1 / 60.0f); }
    ~Animator() override { eng::clocks::fixFrameTime(0); }

    /// The usual clips of the base set.
    static void PutBaseSet() {
        // Clips run at 30 frames a second: 31 frames span 30 intervals, one second, and the 16 of
        // the forward run span half a second. The expected playback speed and the number of foot
        // plants further down rest on that half second. TurnsOnTheSpot also needs this set to stay
        // without a turning clip.
        for (const char* name :
             {"stdidle", "stdrunforward", "stdrunforwardright", "stdrunright", "stdrunbackright", "stdjumpup",
              "stdjump", "stdjumpdown", "stdshoot", "stdreload", "stdrollback"})
            PutWeaponClip("smg_01", name, name == std::string_view("stdrunforward") ? 16 : 31);
    }
    // Runs whole frames in a fixed order: the clock moves on, locomotion takes its input, and the
    // step then poses the bones. The same input goes in on every frame, so a velocity given here
    // acts for frames / 60 seconds.
    static void Move(PdeSkeletonAnimator& hero, const LocomotionInput& input, int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            eng::clocks::beginFrame();
            hero.UpdateLocomotion(input);
            hero.StepAnimation(1 / 60.0f);
        }
    }
    // Cuts off the folder and the extensions, so "a/b/stdidle.anim.cache" gives "stdidle". Without
    // a slash, npos + 1 wraps to 0 and the name starts at the front; an empty path gives an empty
    // name. The dot is searched from the front of the whole path, so folder names must not hold
    // one.
    static std::string Clip(const PdeSkeletonAnimator& hero) {
        const std::string path(hero.ActiveClipName());
        const std::size_t start = path.find_last_of('/') + 1;
        return path.substr(start, path.find('.') - start);
    }
};

TEST_F(Animator, BuildsTheBonesOfAHero) {
    const auto hero = MakeHero();
    const BoneRig& rig = hero->Rig;
    EXPECT_EQ(rig.SkinnedRendererBones.size(), 75u);
    EXPECT_TRUE(rig.HasSecondaryClothRig());
    EXPECT_NEAR(glm::distance(rig.HeadRestBindRootPos, glm::vec3(0, 0.9f, -0.02f)), 0, 1e-5f);
    EXPECT_EQ(rig.RightWeaponBone->name(), "handweapon_r");
    // Both borders of the upper body are tested from both sides: 15 and 67 lie outside, 16 and 66
    // inside.
    EXPECT_FALSE(rig.IsUpperBodyBone(15));
    EXPECT_TRUE(rig.IsUpperBodyBone(16));
    EXPECT_TRUE(rig.IsUpperBodyBone(66));
    EXPECT_FALSE(rig.IsUpperBodyBone(67));
    // Bind poses bring the bone back to the root's frame wherever the hero stands.
    const glm::mat4 skin = rig.BoneTransforms[33]->localToWorld() * rig.BindPoses[33];
    // Column 3 of a glm matrix holds the translation, so this compares where the skinned origin
    // lands with the root.
    EXPECT_NEAR(glm::distance(glm::vec3(skin[3]), rig.SkeletonRoot->position()), 0, 1e-5f);

    // The same bones go in under another path, so the path alone accounts for the 6 bones fewer
    // (69 against 75) and the absent cloth rig.
    Put("skeleton/wing03.skel.cache", sample::SkeletonFile(sample::HeroBones()));
    const auto wing = MakeHero("skeleton/wing03.skel.cache");
    EXPECT_EQ(wing->Rig.SkinnedRendererBones.size(), 69u);
    EXPECT_FALSE(wing->Rig.HasSecondaryClothRig());
}

TEST_F(Animator, BonesWithInvalidParentsAttachToTheRoot) {
    // Bone a names b, which comes after it, and b names 900 in a list of three; both must end at
    // the root. Bone c points back to an earlier bone and keeps its parent.
    Put("skeleton/odd.skel.cache", sample::SkeletonFile({{"a", 1}, {"b", 900}, {"c", 0}}));
    const auto odd = MakeHero("skeleton/odd.skel.cache");
    EXPECT_EQ(odd->Rig.BoneTransforms[0]->parent(), odd->Rig.SkeletonRoot);
    EXPECT_EQ(odd->Rig.BoneTransforms[1]->parent(), odd->Rig.SkeletonRoot);
    EXPECT_EQ(odd->Rig.BoneTransforms[2]->parent(), odd->Rig.BoneTransforms[0]);
    EXPECT_TRUE(odd->Rig.IsUpperBodyBone(2)) << "without a chest everything is upper body";
}

TEST_F(Animator, TheFirstClipShowsAtOnceAndTheNextFadesIn) {
    PutWeaponClip("smg_01", "stdidle");
    PutClip(AvatarClipPath("pose"), 2, "chest", 0.5f);
    const auto hero = MakeHero();
    hero->PlayWeaponState("stdidle");
    const auto chest = hero->Rig.BoneTransforms[static_cast<std::size_t>(hero->Rig.ChestBoneIndex)];
    EXPECT_FLOAT_EQ(chest->localPosition().x, 0);
    EXPECT_FLOAT_EQ(chest->localPosition().y, 0) << "the clip says so, not the rest pose";

    hero->PlayDirectVirtualClip(AvatarClipPath("pose"), false, false);
    // The pose clip covers its 0.5 in one interval, 1/30 s, so at 0.07 s it is already at its end.
    // A chest still below 0.4 therefore shows the fade and not the clip's own motion.
    Step(*hero, 0.07f);
    EXPECT_GT(chest->localPosition().x, 0.02f);
    EXPECT_LT(chest->localPosition().x, 0.4f);
    Step(*hero, 0.4f);
    EXPECT_NEAR(chest->localPosition().x, 0.5f, 0.01f);
}

TEST_F(Animator, TheSameClipAgainChangesNothing) {
    PutWeaponClip("smg_01", "stdidle");
    const auto hero = MakeHero();
    hero->PlayWeaponState("stdidle");
    Step(*hero, 0.5f);
    const auto chest = hero->Rig.BoneTransforms[static_cast<std::size_t>(hero->Rig.ChestBoneIndex)];
    const float x = chest->localPosition().x;
    hero->PlayWeaponState("stdidle");
    // The chest stands near 0.15 here, halfway through the one-second clip, and a restart would
    // pull it towards 0. The tiny step has the bones posed again while time hardly moves.
    hero->StepAnimation(0.0001f);
    EXPECT_NEAR(chest->localPosition().x, x, 0.01f);
}

TEST_F(Animator, TheRunClipFollowsTheMoveDirection) {
    PutBaseSet();
    // Measured from straight ahead, the directions lie at about 0, 60, 100 and 135 degrees. 60 is
    // nearer to the diagonal at 45 than to 90, and 100 is nearer to 90 than to 135, so the two
    // uneven rows test the rounding to the nearest clip.
    const struct {
        float x, y;
        const char* clip;
    } cases[] = {{0, 1, "stdrunforward"},
                 {0.87f, 0.5f, "stdrunforwardright"},
                 {0.98f, -0.17f, "stdrunright"},
                 {0.7f, -0.7f, "stdrunbackright"},
                 {0, 0, "stdidle"}};
    for (const auto& [x, y, clip] : cases) {
        // Each row gets a new hero, so that no direction or blend carries over from the row
        // before.
        const auto hero = MakeHero();
        Move(*hero, {.localMoveDir = {x, y}, .worldSpeedMps = 3}, 30);
        EXPECT_EQ(Clip(*hero), clip);
    }
    const auto hero = MakeHero();
    Move(*hero, {.localMoveDir = {0, 1}, .worldSpeedMps = 3.24f}, 5);
    EXPECT_NEAR(hero->DebugPlaybackSpeed(), 1, 0.01f)
        << "two strides of 1.62 m in a second, each half a second long";
    // Unlimited, the speed would be 10 / 1.62 * 0.5, about 3.1. The limit of 1.55 must hold from
    // the first frame at the new speed.
    Move(*hero, {.localMoveDir = {0, 1}, .worldSpeedMps = 10});
    EXPECT_FLOAT_EQ(hero->DebugPlaybackSpeed(), 1.55f);
}

TEST_F(Animator, KeepsRunningAfterNonFiniteInput) {
    PutBaseSet();
    const auto hero = MakeHero();
    hero->SetInCombatStance(true);
    const float none = std::numeric_limits<float>::quiet_NaN();
    hero->AimPitchDeg = none;
    // NaN goes in on the ground and then in the air, to reach the inputs of both states. A
    // smoothed value that took it in once would stay NaN, since each new value builds on the last,
    // so the valid frames afterwards must still give the right clip and a finite head rotation.
    Move(*hero, {.localMoveDir = {none, 1}, .worldSpeedMps = none, .yawTurnRateDegPerSec = none}, 3);
    Move(*hero, {.grounded = false, .jumping = true, .verticalVel = none, .bodyYawLagDeg = none}, 3);
    hero->AimPitchDeg = 10;
    Move(*hero, {.localMoveDir = {0, 1}, .worldSpeedMps = 3}, 30);
    EXPECT_EQ(Clip(*hero), "stdrunforward");
    EXPECT_TRUE(eng::isFinite(hero->Rig.HeadBone->rotation()));
}

TEST_F(Animator, TurnsOnTheSpot) {
    PutBaseSet();
    const auto hero = MakeHero();
    Move(*hero, {.yawTurnRateDegPerSec = 300}, 3);
    EXPECT_EQ(hero->ActiveRunClipName(), "stdrunright") << "without a turning clip";
    EXPECT_FLOAT_EQ(hero->DebugPlaybackSpeed(), 1.12f);
    EXPECT_FLOAT_EQ(hero->Motion().targetLowerBodyYawDeg, 18);
}

TEST_F(Animator, JumpsFallsAndLands) {
    PutBaseSet();
    PutWeaponClip("fly", "jumpfly");
    const auto hero = MakeHero();
    // One frame on the ground comes first, so that the jump starts from a standing hero.
    Move(*hero, {});
    Move(*hero, {.grounded = false, .jumping = true, .verticalVel = 4});
    EXPECT_EQ(Clip(*hero), "stdjumpup");
    Move(*hero, {.grounded = false, .verticalVel = -1}, 12);
    EXPECT_EQ(Clip(*hero), "stdjump");
    // The hero's object never moves, so the depth of the fall has to come from the velocity: 12
    // frames at 1 m/s give 0.2 m and 30 frames at 6 m/s give 3 m, together 3.2 m.
    Move(*hero, {.grounded = false, .verticalVel = -6}, 30);
    EXPECT_EQ(Clip(*hero), "jumpfly") << "after more than two and a half metres";
    EXPECT_EQ(hero->Rig.RightWeaponBone->localScale().x, 0) << "no weapon in a high fall";
    // An input left empty means standing on the ground, so this frame is the landing. Its clip
    // plays as an action over the base clip and is read from ActiveActionClipName.
    Move(*hero, {});
    EXPECT_NE(hero->ActiveActionClipName().find("stdjumpdown"), std::string_view::npos);
    EXPECT_FLOAT_EQ(hero->DebugActionSpeed(), 1.12f);

    const auto hopper = MakeHero();
    // Four frames are about 0.07 s in the air.
    Move(*hopper, {.grounded = false, .jumping = true, .verticalVel = 2}, 4);
    Move(*hopper, {});
    EXPECT_EQ(hopper->ActiveActionClipName(), "") << "too short a hop for a landing";
}

TEST_F(Animator, PlantsEachFootOncePerCycle) {
    PutBaseSet();
    const auto hero = MakeHero();
    std::vector<int> feet;
    const auto subscription = hero->OnFootPlant.subscribe([&](int foot) { feet.push_back(foot); });
    // At 3.24 m/s the half-second clip plays at normal speed, so 120 frames hold four cycles and
    // eight plants. Seven are enough, because the run has to start from standing. The loop below
    // then demands that the feet alternate.
    Move(*hero, {.localMoveDir = {0, 1}, .worldSpeedMps = 3.24f}, 120);
    ASSERT_GE(feet.size(), 7u);
    for (std::size_t i = 1; i < feet.size(); ++i) EXPECT_NE(feet[i], feet[i - 1]) << i;
}

TEST_F(Animator, ContinuousFireLoopsAndStops) {
    PutBaseSet();
    const auto hero = MakeHero();
    // The shots go on for two seconds, twice the length of the stdshoot clip, so the action must
    // outlast a single pass at full weight. Once they stop, it has to end by itself within 1.6 s.
    for (int shot = 0; shot < 20; ++shot) {
        hero->TriggerWeaponShootOverlay(WeaponClass::Smg, 0.1f, 1);
        Step(*hero, 0.1f);
    }
    EXPECT_NE(hero->ActiveActionClipName(), "");
    EXPECT_FLOAT_EQ(hero->DebugActionBlend(), 1);
    Step(*hero, 1.6f);
    EXPECT_EQ(hero->ActiveActionClipName(), "");

    hero->TriggerWeaponShootOverlay(WeaponClass::Pistol, 0.1f, 2);
    EXPECT_FLOAT_EQ(hero->DebugActionSpeed(), 1.24f);
}

TEST_F(Animator, AWholeBodyActionLeavesRunningLegsAlone) {
    PutBaseSet();
    PutClip(GestureClipPath("stretch"), 61, "knee_l", 0.8f);
    // Uses the sample's bone index on the rig, which works because the rig keeps the bones in file
    // order.
    const auto knee = [](PdeSkeletonAnimator& hero) {
        return hero.Rig.BoneTransforms[static_cast<std::size_t>(sample::HeroBoneIndex("knee_l"))]
            ->localPosition()
            .x;
    };
    // The blends are short so that, one second in, the gesture has its full weight and the knee
    // shows the clip's value unmixed.
    const ActionBlend whole{.fullBody = true, .blendIn = 0.01f, .blendOut = 0.01f};
    const auto standing = MakeHero(), running = MakeHero();
    Move(*standing, {}, 5);
    // Step sends no new locomotion input, so the hero still counts as running while the gesture
    // plays, even with a direction only 0.15 long.
    Move(*running, {.localMoveDir = {0, 0.15f}}, 20);
    standing->TriggerActionClipPath(GestureClipPath("stretch"), whole);
    running->TriggerActionClipPath(GestureClipPath("stretch"), whole);
    Step(*standing, 1);
    Step(*running, 1);
    // The clip lasts two seconds and moves the knee by 0.8, so after one second a standing hero
    // shows half of that, 0.4.
    EXPECT_NEAR(knee(*standing), 0.4f, 0.03f);
    EXPECT_NEAR(knee(*running), 0, 0.001f);
}

// Keeps the last expression it was given, so that a test can see what a gesture asks of the face.
// The -1 in both frames means that no call has come yet.
class Face final : public FaceExpression {
public:
    void SetExpressionState(int eyeFrameIdx, int mouthFrameIdx, float holdSeconds) override {
        eyes = eyeFrameIdx, mouth = mouthFrameIdx, hold = holdSeconds;
    }
    int eyes = -1, mouth = -1;
    float hold = 0;
};

TEST_F(Animator, AGestureFromElsewherePlaysAsAGesture) {
    PutWeaponClip("smg_01", "stdidle");
    PutClip(AvatarClipPath("gesture_pity"), 61);
    const auto hero = MakeHero();
    const auto face = hero->object().add<Face>();
    // The clip lies in the avatar folder and not among the gestures, and the name comes with
    // spaces and capitals, so both the cleaning of the name and the search in another folder must
    // work.
    ASSERT_TRUE(hero->PlayOriginalGesture(" Gesture_Pity "));
    EXPECT_TRUE(hero->IsGestureActionActive());
    EXPECT_EQ(face->eyes, 2);
    EXPECT_FLOAT_EQ(face->hold, 2);
    EXPECT_EQ(LoadOrGetClip(AvatarClipPath("gesture_pity"))->Name, AvatarClipPath("gesture_pity"))
        << "the shared clip keeps its name";
    // The two-second clip is far from its end here, so the empty action name can only come from
    // the cancel, which must act without a further step.
    Step(*hero, 0.3f);
    hero->CancelActiveGestureIfInterrupted();
    EXPECT_EQ(hero->ActiveActionClipName(), "");
    EXPECT_FALSE(hero->PlayOriginalGesture("gesture_unknown"));
}

TEST_F(Animator, DeathFollowsTheWeapon) {
    // A fall outranks the weapon, and the weapon's name is matched regardless of case. The
    // smallest int is a seed of its own kind: it has no positive counterpart, so negating it would
    // overflow.
    const struct {
        const char* killer;
        bool byFall;
        int seed;
        const char* clip;
    } cases[] = {{"smg_01", false, -9, "dead_by_smg"},
                 {"smg_01", false, 10, "death_style_4"},
                 {"knives_01", true, 1, "dead_by_fall"},
                 {"Knives_01", false, 1, "dead_by_knife"},
                 {"smg_01", false, std::numeric_limits<int>::min(), "death_style_3"}};
    for (const auto& row : cases) {
        // Clips of earlier rows stay in the archive, so the knife row must pass over the fall clip
        // that is already there.
        PutClip(ChibiClipPath(row.clip));
        const auto hero = MakeHero();
        EXPECT_TRUE(hero->PlayLxChibiDeathClip(row.killer, row.byFall, row.seed));
        EXPECT_EQ(Clip(*hero), row.clip);
    }
}

TEST_F(Animator, ANewWeaponTakesItsOwnClipInStep) {
    PutBaseSet();
    PutWeaponClip("smg_02", "stdidle");
    // The new clip is twice as long as the forward run of smg_01, so the two differ in length when
    // the weapon changes in mid-run.
    PutWeaponClip("smg_02", "stdrunforward", 31);
    const auto hero = MakeHero();
    Move(*hero, {.localMoveDir = {0, 1}, .worldSpeedMps = 3}, 20);
    // No frame passes between the change and the check: the call itself has to swap the running
    // clip.
    hero->SetWeaponAnimFolderFromModel("smg_02");
    EXPECT_EQ(hero->ActiveClipName(), WeaponClipPath("smg_02", "stdrunforward"));
}

TEST_F(Animator, HairSwingsInCombatOnly) {
    PutBaseSet();
    const auto hero = MakeHero();
    Move(*hero, {}, 3);
    const auto turn = [&] {
        // 20 frames of 4 degrees make a turn of 80 degrees in a third of a second.
        for (int i = 0; i < 20; ++i) {
            hero->object().turn({0, 4, 0});
            Move(*hero, {});
        }
    };
    turn();
    EXPECT_EQ(hero->Springs().DebugMaxSecondarySpringAngleDeg, 0);
    hero->SetInCombatStance(true);
    turn();
    EXPECT_LT(hero->Springs().DebugHairSpringEulerDeg.y, -3) << "hair stays behind a turn to the right";
    // Taken as motion, 50 m in one frame would be 3000 m/s and throw the hair far out.
    hero->object().setPosition({50, 0, 0});
    const float before = hero->Springs().DebugHairSpringEulerDeg.z;
    Move(*hero, {});
    EXPECT_NEAR(hero->Springs().DebugHairSpringEulerDeg.z, before, 1.5f) << "a teleport is no motion";
    hero->SetInCombatStance(false);
    // One frame out of combat must bring back the exact rest rotation, without a slow return.
    Move(*hero, {});
    EXPECT_EQ(hero->Rig.SecondarySpringTransforms[0]->localRotation(),
              hero->Rig.SecondarySpringRestLocalRots[0]);
}

TEST_F(Animator, TheSpineFollowsTheAim) {
    PutBaseSet();
    const auto hero = MakeHero();
    hero->SetInCombatStance(true);
    // The pose settles before the level rotation is taken, as the later angle is measured against
    // it.
    Move(*hero, {}, 10);
    const auto head = hero->Rig.HeadBone;
    const glm::quat level = head->rotation();
    hero->AimPitchDeg = 60;
    Move(*hero, {}, 90);
    // The head turns by 24 of the 60 degrees asked for. That tilts its forward vector to about
    // -sin 24, or -0.41, well below the limit of -0.3.
    EXPECT_NEAR(eng::angleBetween(head->rotation(), level), 24, 0.5f);
    EXPECT_LT(head->forward().y, -0.3f) << "a positive pitch looks down";
}

TEST_F(Animator, AWeaponChangesHandsWithoutAJump) {
    // Two poses: the bow lies in the right hand, then in the left one.
    const auto put = [](const std::string& name, std::string_view hand) {
        // Clip positions are relative to the parent bone, so the parent's place is taken off the
        // hand's place.
        const auto weapon = static_cast<std::size_t>(sample::HeroBoneIndex("handweapon_r"));
        const auto parent = static_cast<std::size_t>(sample::kHeroSkeleton[weapon].parent);
        const glm::vec3 place = sample::HeroBonePosition(hand) - sample::kHeroSkeleton[parent].position;
        Put(name, sample::ClipFile({{"handweapon_r", {{place}}}}));
    };
    put(AvatarClipPath("right"), "hand_r");
    put(AvatarClipPath("left"), "hand_l");
    const auto hero = MakeHero();
    hero->WeaponAnimSet = "bow_01";
    hero->PlayDirectVirtualClip(AvatarClipPath("right"), true, true);
    Step(*hero, 0.2f);
    hero->PlayDirectVirtualClip(AvatarClipPath("left"), true, false);
    // Read before time passes, so that a jump in the very first step counts too.
    const glm::vec3 start = hero->Rig.RightWeaponBone->position();
    glm::vec3 last = start;
    float widest = 0;
    for (int i = 0; i < 60; ++i) {
        Step(*hero, 1 / 60.0f);
        const glm::vec3 now = hero->Rig.RightWeaponBone->position();
        widest = std::max(widest, glm::distance(now, last));
        last = now;
    }
    const float way = glm::distance(last, start);
    EXPECT_GT(way, 0.2f);
    // A jump would cover nearly the whole way in one frame, while a blend spreads it over several.
    // The check on the way itself makes sure that the weapon did change hands.
    EXPECT_LT(widest, 0.5f * way);
}

TEST_F(Animator, PropsPlayTheirOwnFolder) {
    PutWeaponClip("smg_01", "stdidle");
    PutClip("animation/prop/thirdperson/male/smg_02/idle.anim.cache");
    PutClip("animation/prop/thirdperson/male/smg_02/stdreload.anim.cache");
    Put("skeleton/smg_02.skel.cache",
        sample::SkeletonFile({{"Gun_RV", -1}, {"Gun_Fire", 0, {0, 0.1f, 0.5f}}}));
    const auto hero = MakeHero();
    const auto prop = eng::Object::create("rv1_lod0", hero->Rig.RightWeaponBone)->add<PdeSkeletonAnimator>();
    ASSERT_TRUE(prop->InitializeFromPde("skeleton/smg_02.skel.cache"));
    // The call gets only the hand bone and has to find the prop among its children.
    TriggerEquippedWeaponPropClip(hero->Rig.RightWeaponBone, "stdreload", false, 1.5f);
    EXPECT_EQ(prop->ActiveClipName(), "") << "without the mark nothing plays";
    // The text after the mark names the prop's folder, smg_02, though the hero's clips come from
    // smg_01.
    prop->object().setName("rv1_PropKey_smg_02");
    TriggerEquippedWeaponPropClip(hero->Rig.RightWeaponBone, "stdreload", false, 1.5f);
    // The idle becomes the base clip, and the reload runs over it as an action that takes the
    // speed of 1.5.
    EXPECT_EQ(prop->ActiveClipName(), "animation/prop/thirdperson/male/smg_02/idle.anim.cache");
    EXPECT_FLOAT_EQ(prop->DebugActionSpeed(), 1.5f);
}

} // namespace
