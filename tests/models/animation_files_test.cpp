/*
 * Builds small skeleton and clip files in memory, then checks how they are parsed, how damage is
 * handled, and which clip or skeleton is picked for a weapon. The first tests call the parsers and
 * sampling functions directly. Those on the AnimationLibrary fixture put files in place first and
 * then ask an animator or a lookup function to resolve them. Answers are remembered between calls
 * and redirects outlive a cache clear, so the order of putting, resolving and clearing matters.
 */
#include "engine/log.h"
#include "tests/models/animation_fixture.h"

#include <limits>

using namespace lumivex;

namespace {

// Makes one pose per number, moving along x alone, so a position between frames is easy to
// predict.
std::vector<sample::Pose> Line(std::initializer_list<float> xs) {
    std::vector<sample::Pose> frames;
    for (const float x : xs) frames.push_back({{x, 0, 0}});
    return frames;
}

TEST(AnimationFiles, ReadsBackWhatWasWritten) {
    const glm::quat turned = eng::euler(20, 30, 40);
    const auto skeleton = ParseSkeletonBytes(
        sample::SkeletonFile({{"root", -1, {1, 2, 3}, turned}, {"", 0}, {"Arm", 1}, {"arm", 1}}));
    ASSERT_TRUE(skeleton);
    // A bone without a name is called after its index, here 1.
    EXPECT_EQ(skeleton->BoneNames, (std::vector<std::string>{"root", "bone_1", "Arm", "arm"}));
    // Lookup ignores case, so bones 2 and 3 both match.
    EXPECT_EQ(skeleton->BoneIndex("ARM"), 2) << "the first of a name counts";
    EXPECT_NEAR(glm::distance(skeleton->RestLocalPositions[0], glm::vec3(1, 2, 3)), 0, 1e-6f);
    EXPECT_LT(eng::angleBetween(skeleton->RestLocalRotations[0], turned), 0.1f);

    const auto clip = ParseAnimBytes(
        sample::ClipFile({{"arm", Line({0, 1, 2, 3})}, {"ARM", Line({5, 6, 7, 8})}}), "x/stdrollback");
    ASSERT_TRUE(clip);
    EXPECT_FLOAT_EQ(clip->Duration(), 0.1f);
    // The trait follows from the path given to the parser; the tracks themselves say nothing of a
    // roll.
    EXPECT_TRUE(clip->Is(ClipTrait::Roll));
    // Both tracks belong to one bone because names ignore case, so x starts at 5 and not at 0.
    EXPECT_FLOAT_EQ(clip->Tracks->find("Arm")->Positions[0].x, 5) << "the last track of a bone counts";
}

TEST(AnimationFiles, DamageYieldsNothingOrTheDataBeforeIt) {
    const eng::Bytes skeleton = sample::SkeletonFile({{"root", -1}, {"arm", 0}});
    const eng::Bytes clip = sample::ClipFile({{"root", Line({0, 1})}, {"arm", Line({0, 1})}});
    // Tries each shorter length. The parser may return null or throw, but a skeleton it does
    // return must have both bones.
    for (std::size_t size = 0; size < skeleton.size(); ++size) {
        const eng::ByteView part(skeleton.data(), size);
        try {
            const auto read = ParseSkeletonBytes(part);
            if (read) {
                EXPECT_EQ(read->RestLocalPositions.size(), 2u);
            }
        } catch (const std::runtime_error&) {
            // Throwing is accepted from 16 bytes on; anything shorter has to end in a null result.
            EXPECT_GE(size, 16u);
        }
    }
    EXPECT_FALSE(ParseAnimBytes(eng::ByteView(clip.data(), 30), "x"));
    // One missing byte spoils the last track only, so the complete one before it is kept.
    const auto half = ParseAnimBytes(eng::ByteView(clip.data(), clip.size() - 1), "x");
    ASSERT_TRUE(half);
    EXPECT_EQ(half->Tracks->size(), 1u);

    // 400 million frames of 28 bytes overflow 32 bits.
    eng::Bytes huge = clip;
    // The product is 12,880,000,000. Cut down to a signed 32-bit number it would be -4,901,888,
    // which slips under any check against the file's size.
    const std::uint32_t frames = 460'000'000;
    std::memcpy(huge.data() + 8 + 4 + 4, &frames, 4);
    EXPECT_FALSE(ParseAnimBytes(huge, "x"));

    const float nan = std::numeric_limits<float>::quiet_NaN();
    const auto broken =
        ParseAnimBytes(sample::ClipFile({{"root", {{{nan, 0, 0}, glm::quat(nan, 0, 0, 1)}}}}), "x");
    // NaN would spread through any later blending, so such a key becomes the zero position and the
    // identity rotation.
    EXPECT_EQ(broken->Tracks->find("root")->Positions[0], glm::vec3(0));
    EXPECT_EQ(broken->Tracks->find("root")->Rotations[0], eng::kIdentity);
}

TEST(AnimationFiles, ATrackHoldsItsLastFrame) {
    const auto clip = ParseAnimBytes(sample::ClipFile({{"a", Line({0, 1, 2, 3})}}), "x");
    // Frames outside 0 to 3 take the nearest end, so -5 gives 0 and 60 gives 3. 1.5 lies halfway
    // between two poses, and NaN counts as the first frame.
    const struct {
        float frame, x;
    } cases[] = {{-5, 0}, {0, 0},  {1.5f, 1.5f},
                 {3, 3},  {60, 3}, {std::numeric_limits<float>::quiet_NaN(), 0}};
    for (const auto& [frame, x] : cases) {
        glm::vec3 position;
        glm::quat rotation;
        SampleTrack(*clip->Tracks->find("a"), frame, position, rotation);
        EXPECT_NEAR(position.x, x, 1e-5f) << frame;
    }
}

TEST(AnimationFiles, RotationsBlendAlongTheShortestArc) {
    const glm::quat from = eng::euler(10, 20, 30), to = eng::euler(-100, 70, 15);
    for (const float t : {0.0f, 0.2f, 0.5f, 0.9f, 1.0f}) {
        EXPECT_LT(eng::angleBetween(BlendRotation(from, to, t), eng::slerp(from, to, t)), 0.05f) << t;
        // The negated quaternion is the same rotation. A blend that didn't choose the nearer sign
        // would go the long way round and miss the reference.
        EXPECT_LT(eng::angleBetween(BlendRotation(from, -to, t), eng::slerp(from, to, t)), 0.05f) << t;
    }
}

class AnimationLibrary : public AnimationTest {};

TEST_F(AnimationLibrary, ADamagedSkeletonIsNullAndIsRetried) {
    const eng::Bytes whole = sample::SkeletonFile({{"root", -1}, {"arm", 0}});
    Put("skeleton/pet.skel.cache", eng::ByteView(whole.data(), 30));
    eng::LogCapture log;
    const auto animator = eng::Object::create("pet")->add<PdeSkeletonAnimator>();
    EXPECT_FALSE(animator->InitializeFromPde("skeleton/pet.skel.cache"));
    EXPECT_TRUE(log.contains("skeleton/pet"));
    // No cache is cleared in between: the failure itself must not be remembered, or the repaired
    // file would never be read under this path.
    Put("skeleton/pet.skel.cache", whole);
    EXPECT_TRUE(animator->InitializeFromPde("skeleton/pet.skel.cache"));
}

TEST_F(AnimationLibrary, RedirectsSubstituteAnotherClip) {
    // The frame counts 11 and 21 serve to tell which of the two clips was chosen.
    PutWeaponClip("smg_01", "stdidle", 11);
    PutWeaponClip("smg_02", "stdidle", 21);
    const auto hero = MakeHero();
    EXPECT_EQ(hero->ResolveWeaponStateClip("stdidle")->MaxFrames, 11);
    // The leading space and slash and the backslash have to be normalised before the path can
    // match. The clip was already resolved once, so the redirect must also win over a remembered
    // answer.
    SetHotfixAnimRedirect(" /animation\\character/thirdperson/male/smg_01/stdidle",
                          WeaponClipPath("smg_02", "stdidle"));
    EXPECT_EQ(hero->ResolveWeaponStateClip("stdidle")->MaxFrames, 21);
    PdeSkeletonAnimator::ClearAllCaches();
    EXPECT_EQ(hero->ResolveWeaponStateClip("stdidle")->MaxFrames, 21) << "redirects outlive the caches";
    ClearHotfixAnimRedirects();
    EXPECT_EQ(hero->ResolveWeaponStateClip("stdidle")->MaxFrames, 11);
}

TEST_F(AnimationLibrary, WeaponsFindTheirSetAndFamily) {
    // The files put here decide some of the rows: bow_13 gets the set bow_08 because that has
    // clips, and chainsaw ends up with knives_08.
    PutWeaponClip("bow_08", "stdidle");
    PutWeaponClip("knives_08", "stdidle");
    PutWeaponClip("smg_06", "stdshoot");
    const struct {
        const char *model, *set, *family, *skeleton;
    } cases[] = {
        {"mesh/weapon/bow_13/bow_13.mesh.cache", "bow_08", "bow_01", "bow_08"},
        {"bow_10", "bow_01", "bow_01", "bow_08"}, // its set has no clips here
        {"machinegun_77", "machinegun_01", "machinegun_01", "machinegun_77"},
        {"SMG_06", "smg_06", "smg_01", "smg_06"},
        {"chainsaw", "knives_08", "knives_01", "chainsaw"},
        {"rpg_16", "rpg_01", "rpg_01", "rpg_09"},
        {"crossbow_07", "crossbow_03", "crossbow_03", "crossbow_03"},
        {"grenadelauncher_51", "grenadelauncher_01", "grenadelauncher_01", "grenadelauncher_01"},
        {"", "smg_01", "smg_01", "smg_01"},
    };
    for (const auto& [model, set, family, skeleton] : cases) {
        EXPECT_EQ(ResolveWeaponAnimFolder(model), set) << model;
        // Starts from the set rather than the model, so each row follows the chain from model to
        // set to family.
        EXPECT_EQ(ResolveWeaponFamily8WayFallback(set), family) << model;
        EXPECT_EQ(ResolveAuthoritativeWeaponSkeletonKey(model), skeleton) << model;
    }
    // Two sets that don't lead to an _01 family: the first maps to knives_sh03, the second to
    // itself.
    EXPECT_EQ(ResolveWeaponFamily8WayFallback("knives_sh02"), "knives_sh03");
    EXPECT_EQ(ResolveWeaponFamily8WayFallback("grenade_52"), "grenade_52");

    // In these rows a foregrip implies two hands, but not the reverse: bow_08 has two hands
    // without one. grenadelauncher_01 and grenade_09 begin alike and differ in both answers, so
    // matching on "grenade" alone would be wrong.
    const struct {
        const char* set;
        bool foregrip, any;
    } grips[] = {{"grenadelauncher_01", true, true}, {"crossbow_03", true, true},
                 {"grenade_09", false, false},       {"bow_08", false, true},
                 {"machinegun_09", false, true},     {"", false, false}};
    for (const auto& [set, foregrip, any] : grips) {
        EXPECT_EQ(IsTwoHandedForegripWeaponSet(set), foregrip) << set;
        EXPECT_EQ(IsTwoHandedAnyWeaponSet(set), any) << set;
    }
}

TEST_F(AnimationLibrary, ASetWithoutDiagonalRunsUsesTheStraightOne) {
    PutWeaponClip("rpg_01", "stdrunforward");
    const auto hero = MakeHero();
    hero->WeaponAnimSet = "rpg_01";
    // The flag has to be stored along with the clip. Otherwise the second call would return the
    // forward run without telling the caller that it replaces a diagonal one.
    for (int time = 0; time < 2; ++time) {
        bool straight = false;
        const ClipRecord clip = hero->ResolveWeaponStateClip("stdrunleft", &straight);
        ASSERT_TRUE(clip);
        EXPECT_EQ(clip->Name, WeaponClipPath("rpg_01", "stdrunforward"));
        EXPECT_TRUE(straight) << "the second answer comes from memory";
    }
    const auto other = MakeHero();
    other->WeaponAnimSet = "rpg_01";
    // A new hero with a flag reset to false, so a true can come only from this lookup.
    bool straight = false;
    other->ResolveWeaponStateClip("stdrunleft", &straight);
    EXPECT_TRUE(straight) << "and so does another hero's";
}

TEST_F(AnimationLibrary, RollsDependOnClassAndWeapon) {
    const auto hero = MakeHero();
    // Set and class decide together: the same grenade roll gives a different clip for each of
    // three classes. The left and right shotgun clips are spelled differently, and the lookup must
    // produce each name exactly.
    const struct {
        const char* set;
        Occupation occupation;
        const char *roll, *clip;
    } cases[] = {
        {"grenade_01", Occupation::Guardian, "stdrollback", "hv_smg_spinback"},
        {"grenade_01", Occupation::Gunner, "stdrollback", "pt_grenade_spinback"},
        {"grenade_01", Occupation::Assassin, "stdrollback", "st_spinback"},
        {"shotgun_01", Occupation::Guardian, "stdrollleft", "hv_shogun_spinleft"},
        {"shotgun_01", Occupation::Guardian, "stdrollright", "hv_shotgun_spinright"},
        {"machinegun_62", Occupation::Gunner, "stdrollfront", "pt_mg2_spinforward"},
    };
    for (const auto& row : cases) {
        // Clips from earlier rows stay in place, so a wrong pick among them would still be found;
        // comparing the name catches that.
        PutClip(ChibiClipPath(row.clip));
        hero->WeaponAnimSet = row.set;
        hero->CharacterOccupation = row.occupation;
        const ClipRecord clip = hero->ResolveLxChibiSpinClip(row.roll);
        ASSERT_TRUE(clip) << row.clip;
        EXPECT_EQ(clip->Name, ChibiClipPath(row.clip));
    }
}

} // namespace
