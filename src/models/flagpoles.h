#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>
#include <vector>

/// Flag poles of the levels. One mesh holds all poles of a level; the battle queries their positions, and
/// instantiates a single one to place at a flag.
namespace lumivex {

/// True when at least one pole was found. The id names the mesh that was searched; it is empty if there is
/// none.
bool TryExtractNativeFlagpoleClusters(std::string_view levelCode, std::string& poleMeshId,
                                      std::vector<eng::Bounds>& poles);

/// One pole, with its base at the object's position; extracted from the given mesh, else from those of known
/// levels. Null if no level has poles.
eng::Ref<eng::Object> InstantiateSingleFlagpoleFallback(std::string_view poleMeshId = {});

} // namespace lumivex
