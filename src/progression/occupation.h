#pragma once

namespace lumivex {

/// The classes: 0 guardian, 1 gunner, 2 assassin, 3 chemist.
inline constexpr int kOccupations = 4;

/// Every class index from outside goes through here: whatever is no class counts as the first one, also 4 and
/// above.
constexpr int ClampOcc0To3(int occ) { return occ >= 0 && occ < kOccupations ? occ : 0; }

} // namespace lumivex
