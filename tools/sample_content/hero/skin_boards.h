#pragma once

#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/paint/board.h"

namespace sample {

inline constexpr int kSkinSide = 1024;

/// A limb's area of a skin picture in metres. x runs round the limb to the right, seen from outside, from the
/// middle of the side that is named; y is the height above the ground, for arms and hands the distance from
/// the end of the area.
enum class Side { Front, Back, Outer };
Board SkinBoard(TintedArt& art, Limb limb, Side side = Side::Front);

} // namespace sample
