/*
 * Draws a small figure for each row of a pose table and stores the picture in the package under a
 * name made from the row. A row picks ready-made limbs, a mood, a sign and a lean, and GestureIcon
 * turns these into shapes painted one after another on a single Drawing. DrawSign adds the symbol
 * beside the figure partway through, because the arms have to come after it. Limbs are written for
 * the right side only and are flipped when used on the left.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"

#include <fmt/format.h>

#include <string_view>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;
using glm::vec2;

// Selects the mouth; Stern also adds a brow line to the eyes.
enum class Mood { Happy, Stern, Sad };
enum class Sign { None, Note, Stars, Alarm, Tears, Flag, Fan };

/// An arm or a leg.
struct Limb {
    // The root is not stored, since GestureIcon supplies it: a limb runs from root to joint to
    // end. Coordinates are those of the image, not offsets from the root, so moving a root changes
    // the first segment only.
    vec2 joint, end;
    Limb Mirrored() const { return {{-joint.x, joint.y}, {-end.x, end.y}}; }
};

// Limbs of the image's right side; the left side mirrors them.
constexpr Limb kHanging{{0.3f, -0.22f}, {0.34f, -0.42f}}, kOnHip{{0.48f, -0.2f}, {0.24f, -0.38f}},
    kRaised{{0.48f, 0.08f}, {0.66f, 0.44f}}, kSaluting{{0.62f, 0.1f}, {0.34f, 0.46f}},
    kPointing{{0.46f, -0.04f}, {0.8f, 0}}, kFlexed{{0.62f, -0.08f}, {0.64f, 0.26f}},
    kFolded{{0.34f, -0.26f}, {-0.12f, -0.24f}}, kShrugging{{0.42f, -0.26f}, {0.72f, -0.08f}},
    kAtEyes{{0.44f, -0.14f}, {0.26f, 0.16f}}, kLow{{0.44f, -0.2f}, {0.7f, -0.44f}};
// Legs start at y -0.4, so these joints and ends lie below that.
constexpr Limb kStanding{{0.13f, -0.62f}, {0.14f, -0.82f}}, kApart{{0.24f, -0.6f}, {0.36f, -0.8f}},
    kSquatting{{0.42f, -0.56f}, {0.34f, -0.8f}}, kKicking{{0.42f, -0.52f}, {0.76f, -0.5f}},
    kLifted{{0.38f, -0.48f}, {0.26f, -0.68f}};

// The left limbs hold right-side coordinates as well, and GestureIcon mirrors them. A table entry
// for the left arm that was already negated would end up on the right.
struct GesturePose {
    std::string_view name;
    Color clothes;
    Limb leftArm, rightArm, leftLeg, rightLeg;
    Mood mood = Mood::Happy;
    Sign sign = Sign::None;
    float lean = 0;       ///< degrees
    bool builtIn = false; ///< a resource instead of an archive entry
};

// Fields left out at the end of a row take their defaults: "charge" is happy, without a sign,
// upright and not built in. As builtIn comes last, a row that sets it must spell out sign and lean
// too, even when they are None and 0.
constexpr GesturePose kPoses[] = {
    {"salute", kGreen, kHanging, kSaluting, kStanding, kStanding, Mood::Stern},
    {"beck", kSky, kHanging, kRaised, kStanding, kApart, Mood::Happy, Sign::None, 8},
    {"congratulate", kGold, kRaised, kRaised, kApart, kApart, Mood::Happy, Sign::Stars},
    {"charge", kOrange, kOnHip, kFlexed, kApart, kLifted},
    {"charge02", kRed, kOnHip, kRaised, kApart, kSquatting, Mood::Stern, Sign::Flag, 0, true},
    {"defiance", kRed, kOnHip, kPointing, kApart, kApart, Mood::Stern},
    {"defiance02", kViolet, kFolded, kPointing, kSquatting, kApart, Mood::Stern, Sign::Alarm, -8, true},
    {"defiance03", kOrange, kFlexed, kFlexed, kApart, kApart, Mood::Stern, Sign::None, 0, true},
    {"disdain", kViolet, kOnHip, kLow, kStanding, kApart, Mood::Stern, Sign::None, 10},
    {"disdain02", kGrey, kFolded, kFolded, kStanding, kStanding, Mood::Stern, Sign::None, -8, true},
    {"help", kWhite, kRaised, kRaised, kSquatting, kSquatting, Mood::Sad, Sign::Alarm},
    {"pity", kTeal, kShrugging, kShrugging, kStanding, kStanding, Mood::Sad},
    {"pity02", kBlue, kAtEyes, kAtEyes, kStanding, kStanding, Mood::Sad, Sign::Tears, 0, true},
    {"kv", kLime, kLow, kRaised, kLifted, kApart, Mood::Happy, Sign::Note, -10},
    {"ride", kBlue, kFolded, kFlexed, kSquatting, kSquatting, Mood::Happy, Sign::Note},
    {"nobody", kPink, kOnHip, kPointing, kStanding, kLifted, Mood::Happy, Sign::Note, 8},
    {"street1", kGold, kPointing, kLow, kKicking, kSquatting, Mood::Stern, Sign::Note, -22},
    {"russia", kRed, kFolded, kFolded, kSquatting, kKicking, Mood::Happy, Sign::Note},
    {"ancient", kTeal, kShrugging, kFlexed, kStanding, kLifted, Mood::Happy, Sign::Fan, 6},
};

// Signs use fixed image coordinates and ignore the lean. One that is meant to be held must
// therefore fit the hand: the flag's pole at x 0.66 runs through the end of kRaised at (0.66,
// 0.44), and "charge02" has a lean of 0.
void DrawSign(Drawing& icon, Sign sign) {
    switch (sign) {
    case Sign::None:
        break;
    case Sign::Note:
        icon.Solid(kWhite, Disc(-0.76f, 0.46f, 0.12f) |
                               Line({{-0.67f, 0.46f}, {-0.67f, 0.86f}, {-0.52f, 0.76f}}, 0.035f));
        break;
    case Sign::Stars:
        icon.Solid(kGold, Star(0.72f, 0.76f, 0.17f, 0.08f).Mirrored());
        break;
    case Sign::Alarm:
        icon.Solid(kRed, Taper({-0.82f, 0.82f}, {-0.82f, 0.58f}, 0.08f, 0.04f) | Disc(-0.82f, 0.38f, 0.06f));
        break;
    case Sign::Tears:
        icon.Solid(kSky, Drop(0.17f).Turned(40).Moved(0.68f, 0.24f).Mirrored());
        break;
    case Sign::Flag:
        icon.Solid(kGold, Line({{0.66f, 0.2f}, {0.66f, 0.9f}}, 0.025f) |
                              Polygon({{0.66f, 0.9f}, {0.66f, 0.6f}, {0.93f, 0.75f}}));
        break;
    case Sign::Fan:
        icon.Solid(kPink,
                   Disc(0.62f, 0.36f, 0.42f) & Polygon({{0.62f, 0.36f}, {1.05f, 0.85f}, {0.36f, 0.95f}}));
        break;
    }
}

eng::Bitmap GestureIcon(const GesturePose& pose) {
    Drawing icon;
    // Applies the lean to a part, so that the parts tilt together. The hair and the face use other
    // drawing methods and have to repeat the turn themselves.
    const auto draw = [&](const Color& color, const Figure& part) {
        icon.Solid(color, part.Turned(pose.lean));
    };
    const auto limb = [](vec2 root, const Limb& of, float halfWidth) {
        return Line({root, of.joint, of.end}, halfWidth);
    };
    draw(kSlate.scaled(1.7f),
         limb({-0.1f, -0.4f}, pose.leftLeg.Mirrored(), 0.1f) | limb({0.1f, -0.4f}, pose.rightLeg, 0.1f));
    draw(pose.clothes, Box(0, -0.22f, 0.23f, 0.26f, 0.12f));
    draw(kSkin, Disc(0, 0.38f, 0.39f));
    // The hair is a disc slightly larger than the head, with an oval cut out where the face shows.
    icon.Lit(kWood.scaled(0.8f), (Disc(0, 0.4f, 0.41f) - Oval(0.04f, 0.18f, 0.48f, 0.38f)).Turned(pose.lean));

    const Figure open = Oval(0.15f, 0.34f, 0.045f, 0.07f);
    // The brow joins the eye before mirroring, so the mirrored figure carries it as well.
    const Figure eye = pose.mood == Mood::Stern ? open | Line({{0.07f, 0.42f}, {0.23f, 0.48f}}, 0.02f) : open;
    // The happy mouth is a disc of which the box keeps only the lower part.
    const Figure mouth = pose.mood == Mood::Happy ? Disc(0, 0.22f, 0.12f) & Box(0, 0.1f, 1, 0.11f)
                         : pose.mood == Mood::Sad ? Bow({0, 0.1f}, {0.1f, 0.09f}, 20, 160, 0.025f)
                                                  : Line({{-0.07f, 0.16f}, {0.08f, 0.18f}}, 0.025f);
    icon.Flat(kOutline, (eye.Mirrored() | mouth).Turned(pose.lean));
    DrawSign(icon, pose.sign);
    // Arms come last so that hands cover what they touch. With kAtEyes the hand's centre at (0.26,
    // 0.16) lies inside the head's disc and would vanish beneath it if drawn earlier; the same
    // order puts a raised hand over the flag's pole.
    for (const auto& [side, arm] :
         {std::pair(-1.0f, pose.leftArm.Mirrored()), std::pair(1.0f, pose.rightArm)}) {
        draw(pose.clothes, limb({0.2f * side, -0.08f}, arm, 0.075f));
        draw(kSkin, Disc(arm.end.x, arm.end.y, 0.1f));
    }
    return icon.Finish();
}

} // namespace

void MakeGestureIcons(Package& package) {
    for (const GesturePose& pose : kPoses) {
        // The two kinds differ in name as well as in method: a resource has no file extension, an
        // archive entry ends in .tga.
        if (pose.builtIn)
            package.ResourceImage(fmt::format("CustomIcons/gesture_{}", pose.name), GestureIcon(pose));
        else
            package.Image(fmt::format("ui/skinf/lobby/gesture_{}.tga", pose.name), GestureIcon(pose));
    }
}

} // namespace sample
