/*
 * Holds four constant looks of the sky: day, sunset, night and a dusk for bosses. Each is a
 * complete SkyLook, covering sun position, sky colours, clouds, stars, two lights, ambient light,
 * fog and particles. The initialisers name their members and must keep the order of the struct, so
 * moving a member means moving it in each look. A member left out of an initialiser becomes zero
 * without an error.
 */
#pragma once

#include "engine/particles.h"
#include "engine/space.h"

namespace lumivex {

/// The colours and lights of one time of day.
struct SkyLook {
    // A lower sun throws longer shadows: a post of height 1 casts about 2 at 27 degrees and 3.5 at
    // 16.
    float sunElevation, sunYawOffset; ///< degrees; the yaw counts from the blue side's view of the centre
    eng::Color skyTop, skyHorizon, skyGround, sunDisc;
    float sunSize, sunCorona;
    eng::Color cloud, cloudShadow;
    // The star intensity is not limited to 1; the night look uses 1.5.
    float cloudDensity, nightFactor, starIntensity;
    eng::Color sunLight;
    float sunIntensity, shadowStrength;
    eng::Color fillLight;
    float fillIntensity;
    eng::Color ambientSky, ambientEquator, ambientGround, fog;
    // UltraPostProcessController shows no sun glow once the scene's fog density reaches 0.002. The
    // looks here range from 0.0008 to 0.0014, so raising one past that mark also costs it the
    // glow.
    float fogDensity;
    eng::Color background;
    eng::ColorRange particles;
};

namespace sky_looks {

// The strongest sunlight and the thinnest fog of the four looks.
inline constexpr SkyLook kDay{
    .sunElevation = 27,
    .sunYawOffset = 18,
    .skyTop{0.14f, 0.52f, 0.96f},
    .skyHorizon{0.68f, 0.88f, 1},
    .skyGround{0.46f, 0.58f, 0.70f},
    .sunDisc{1, 0.96f, 0.82f},
    .sunSize = 0.04f,
    .sunCorona = 1.65f,
    .cloud{1, 0.99f, 0.98f},
    .cloudShadow{0.62f, 0.76f, 0.92f},
    .cloudDensity = 0.44f,
    .nightFactor = 0,
    .starIntensity = 0,
    .sunLight{1, 0.94f, 0.78f},
    .sunIntensity = 1.18f,
    .shadowStrength = 0.42f,
    .fillLight{0.56f, 0.80f, 1},
    .fillIntensity = 0.36f,
    .ambientSky{0.76f, 0.86f, 0.98f},
    .ambientEquator{0.70f, 0.78f, 0.90f},
    .ambientGround{0.54f, 0.60f, 0.70f},
    .fog{0.64f, 0.84f, 0.99f},
    .fogDensity = 0.0008f,
    .background{0.30f, 0.68f, 0.96f},
    .particles{{1, 0.96f, 0.64f, 0.70f}, {0.68f, 0.94f, 1, 0.70f}},
};
// Keeps the day's yaw and cloud density but lowers the sun from 27 to 16 degrees and turns
// horizon, fog and background to orange tones.
inline constexpr SkyLook kSunset{
    .sunElevation = 16,
    .sunYawOffset = 18,
    .skyTop{0.20f, 0.36f, 0.72f},
    .skyHorizon{0.96f, 0.68f, 0.44f},
    .skyGround{0.48f, 0.34f, 0.30f},
    .sunDisc{1, 0.84f, 0.52f},
    .sunSize = 0.042f,
    .sunCorona = 1.75f,
    .cloud{1, 0.86f, 0.72f},
    .cloudShadow{0.58f, 0.46f, 0.50f},
    .cloudDensity = 0.44f,
    .nightFactor = 0,
    .starIntensity = 0,
    .sunLight{1, 0.86f, 0.68f},
    .sunIntensity = 1,
    .shadowStrength = 0.36f,
    .fillLight{0.64f, 0.72f, 0.96f},
    .fillIntensity = 0.34f,
    .ambientSky{0.76f, 0.70f, 0.84f},
    .ambientEquator{0.76f, 0.66f, 0.58f},
    .ambientGround{0.56f, 0.50f, 0.54f},
    .fog{0.80f, 0.62f, 0.50f},
    .fogDensity = 0.001f,
    .background{0.72f, 0.52f, 0.42f},
    .particles{{1, 0.84f, 0.36f, 0.72f}, {1, 0.58f, 0.32f, 0.72f}},
};
// The sun members still apply at night, here with a pale blue disc and a bluish light of 0.74. The
// negative yaw puts it on the other side of the view's centre from the other looks.
inline constexpr SkyLook kNight{
    .sunElevation = 25,
    .sunYawOffset = -14,
    .skyTop{0.04f, 0.09f, 0.26f},
    .skyHorizon{0.14f, 0.28f, 0.56f},
    .skyGround{0.08f, 0.14f, 0.28f},
    .sunDisc{0.88f, 0.94f, 1},
    .sunSize = 0.044f,
    .sunCorona = 1.45f,
    .cloud{0.36f, 0.48f, 0.72f},
    .cloudShadow{0.14f, 0.22f, 0.40f},
    .cloudDensity = 0.34f,
    .nightFactor = 1,
    .starIntensity = 1.5f,
    .sunLight{0.55f, 0.74f, 1},
    .sunIntensity = 0.74f,
    .shadowStrength = 0.40f,
    .fillLight{0.40f, 0.60f, 0.95f},
    .fillIntensity = 0.36f,
    .ambientSky{0.36f, 0.48f, 0.78f},
    .ambientEquator{0.30f, 0.40f, 0.66f},
    .ambientGround{0.24f, 0.32f, 0.52f},
    .fog{0.12f, 0.22f, 0.44f},
    .fogDensity = 0.0014f,
    .background{0.06f, 0.14f, 0.34f},
    .particles{{0.55f, 0.85f, 1, 0.78f}, {1, 0.86f, 0.42f, 0.85f}},
};
inline constexpr SkyLook kBossDusk{
    .sunElevation = 27,
    .sunYawOffset = 18,
    .skyTop{0.18f, 0.16f, 0.42f},
    .skyHorizon{0.56f, 0.34f, 0.64f},
    .skyGround{0.24f, 0.18f, 0.30f},
    .sunDisc{1, 0.72f, 0.50f},
    .sunSize = 0.04f,
    .sunCorona = 1.55f,
    .cloud{0.82f, 0.62f, 0.78f},
    .cloudShadow{0.34f, 0.24f, 0.44f},
    .cloudDensity = 0.48f,
    .nightFactor = 0.25f,
    .starIntensity = 0.75f,
    .sunLight{1, 0.90f, 0.94f},
    .sunIntensity = 1,
    .shadowStrength = 0.36f,
    .fillLight{0.62f, 0.70f, 0.96f},
    .fillIntensity = 0.36f,
    .ambientSky{0.68f, 0.64f, 0.86f},
    .ambientEquator{0.62f, 0.56f, 0.76f},
    .ambientGround{0.50f, 0.46f, 0.62f},
    .fog{0.36f, 0.26f, 0.48f},
    .fogDensity = 0.0011f,
    .background{0.28f, 0.20f, 0.40f},
    .particles{{1, 0.96f, 0.64f, 0.70f}, {0.68f, 0.94f, 1, 0.70f}},
};

} // namespace sky_looks
} // namespace lumivex
