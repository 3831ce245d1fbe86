#pragma once

#include "engine/space.h"

/// The colours that the combat and skill effects share.
namespace sample::effect_colors {

inline constexpr eng::Color kFire{1, 0.56f, 0.12f}, kGold{1, 0.72f, 0.08f}, kBrass{1, 0.92f, 0.72f};
inline constexpr eng::Color kBlue{0.10f, 0.56f, 1}, kRed{0.96f, 0.18f, 0.16f}, kGreen{0.24f, 0.82f, 0.28f};
inline constexpr eng::Color kViolet{0.62f, 0.28f, 0.98f}, kTeal{0.05f, 0.78f, 0.82f};
inline constexpr eng::Color kSilver{0.72f, 0.80f, 0.92f};

} // namespace sample::effect_colors
