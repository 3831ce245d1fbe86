#pragma once

#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/paint/board.h"

namespace sample {

inline constexpr int kSkinSide = 1024;

/// A limb's region of a skin texture, in metres. x runs around the limb to the right, seen from outside, from
/// the centre of the named side; y is the height above the ground, for arms and hands the distance from the
/// end of the region.
enum class Side { Front, Back, Outer };
Board SkinBoard(TintedArt& art, Limb limb, Side side = Side::Front);

} // namespace sample
