#pragma once

#include "engine/object.h"

#include <string_view>

/// The scenery of a map: its models under one root object, which belongs to the caller. Colliders are created
/// for solid geometry, not for skies and waters.
namespace lumivex {

struct MapLevelRecord; // content/maps/map_level.h

/// Null for a null map, or when none of its models can be created.
eng::Ref<eng::Object> InstantiateMapLevel(const MapLevelRecord* map, bool addColliders);
/// By a scene's model path, its folder, or a level's code.
eng::Ref<eng::Object> InstantiateCompleteScene(std::string_view scenePathOrFolder, bool addColliders);

/// Frees everything cached for maps when a different scene is loaded, such as "mesh/scene/level13/". The
/// lobby's scenes are kept.
void ReleasePreviousSceneMemory(std::string_view newScenePrefix);

} // namespace lumivex
