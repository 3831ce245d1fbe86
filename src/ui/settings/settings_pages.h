#pragma once

#include <functional>

namespace eng {
class Object;
}

/// The pages that edit `LumivexSettings`. A choice saves at once and calls `rebuild`; a slider only saves.
namespace lumivex {

using RebuildSettingsPage = std::function<void()>;

/// Fills the content box with the three layout cards.
void BuildHudLayoutPage(eng::Object& box, const RebuildSettingsPage& rebuild,
                        const std::function<void()>& openCustomizer);

// These fill a scroll list.
void BuildControlsPage(eng::Object& list, const RebuildSettingsPage& rebuild);
void BuildSensitivityPage(eng::Object& list);
void BuildSoundAndGraphicsPage(eng::Object& list, const RebuildSettingsPage& rebuild);

/// Gives the cached textures the quality of the chosen graphics tier.
void ApplyChosenTextureQuality();

} // namespace lumivex
