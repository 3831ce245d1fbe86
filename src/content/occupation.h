#pragma once

#include <array>

namespace lumivex {

// The four character classes. The numbers are stored in profiles and sent to the service.
inline constexpr int kGuardian = 0;
inline constexpr int kGunner = 1;
inline constexpr int kAssassin = 2;
inline constexpr int kChemist = 3;
inline constexpr int kOccupations = 4;

/// The max health of each class without any bonus.
inline constexpr std::array<int, kOccupations> kClassBaseHp{2300, 2800, 1900, 2100};

/// Every class index from outside goes through here: anything that is not a class maps to the guardian.
constexpr int ClampOcc0To3(int occ) { return occ >= 0 && occ < kOccupations ? occ : kGuardian; }

} // namespace lumivex
