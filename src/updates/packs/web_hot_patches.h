#pragma once

#include "engine/task.h"

#include <functional>
#include <string_view>

namespace lumivex {

struct PatchState;

using BootProgressCallback =
    std::function<void(std::string_view stage, std::string_view detail, float pct01, bool showRetry)>;

/// The boot stream's patch step: fetches the manifest's configurations and bundles into memory and applies
/// them. What fails is skipped. The callback may be empty.
eng::Routine CoSyncWebGlHotPatches(PatchState& state, BootProgressCallback bootProgressCb);

} // namespace lumivex
