#pragma once

#include <glm/glm.hpp>

/// Window and rendering quality settings. Every value reads back as it was set, even where it has no effect.
namespace eng {

struct Display {
    bool sleepNever = false;
    int verticalSync = 1;
    int targetFrameRate = -1; ///< Used without vertical sync; -1 is unlimited.
    bool runInBackground = false;
    bool multiTouch = true;

    // Stored only; these have no effect.
    int renderInterval = 1;
    bool mouseFromTouches = false; ///< Touches never generate mouse events.
};
/// Changes take effect in the next frame.
Display& display();

/// The render resolution, which is stretched to the window. Pointers and cameras use the same pixels.
glm::ivec2 screenSize();
/// The monitor's mode is never changed.
void setResolution(int width, int height, bool fullScreen);
/// The monitor's size; without a display the window's.
glm::ivec2 displayModeSize();
/// True without a display, or when started offscreen.
bool headless();

enum class ShadowQuality { Off, Hard, All };
enum class ShadowResolution { Low, Medium, High };
enum class Anisotropy { Off, On, Forced };

struct Quality {
    ShadowQuality shadows = ShadowQuality::All;
    ShadowResolution shadowResolution = ShadowResolution::High;
    float shadowDistance = 60;
    int antiAliasing = 4; ///< MSAA samples: 0, 2 or 4.
    int bonesPerVertex = 4;
    int pixelLights = 4; ///< besides the sun; further lights are computed per vertex
    int mipLimit = 0;    ///< 1 is half size
    Anisotropy anisotropy = Anisotropy::On;
    int anisotropyLevel = 4;
    bool softParticles = true;

    // Stored only; these have no effect.
    float levelOfDetailBias = 1;
    int particleRayBudget = 256;
    bool reflectionProbes = false;
    int uploadTimeSlice = 2, uploadBufferSize = 16;
    bool physicsSyncsTransforms = false;
};
Quality& quality();

} // namespace eng
