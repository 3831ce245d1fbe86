#pragma once

#include "engine/object.h"

#include <initializer_list>
#include <string_view>

/// Choosing among the models of a prop, and centring one whose mesh doesn't lie around its own origin.
namespace lumivex {

inline constexpr std::string_view kTreasureChestModel = "mesh/prop/treasurechest/treasurechest_01";
inline constexpr std::string_view kStaticChestModel = "mesh/prop/treasurechest/statictreasurechest_01";

/// The first of the models that exists and is no wider or deeper than the footprint. Some maps keep all their
/// flags in one mesh, which is skipped this way.
eng::Ref<eng::Object> InstantiateCompactSingleProp(float maxFootprintXZ,
                                                   std::initializer_list<std::string_view> paths);

/// World bounds of all renderers below the object, inactive ones too; empty at the origin without any.
eng::Bounds ComputeHierarchyRendererBounds(const eng::Object& object);

/// The height of a prop that lands on its parent's.
enum class PropAnchor { Center, Bottom };
/// Puts the prop below the parent, centred on it. Returns its world bounds there.
eng::Bounds CenterPropAtWorldOrigin(eng::Object& prop, eng::Object& parent, PropAnchor anchor,
                                    float uniformScale);

} // namespace lumivex
