#pragma once

#include "engine/object.h"
#include "models/effects/effect_file.h"
#include "models/effects/effect_overrides.h"

#include <span>
#include <string_view>

namespace eng {
class Material;
class Mesh;
} // namespace eng

/// Plays the effects of the archives. A path such as "vfx/vfx_roll_smoke.vfx.cache" may be written with "\",
/// a leading "/" and in any case. Everything it makes from files is kept and shared; a missing effect gives
/// none.
namespace lumivex::PdeVfxPlayer {

/// The effect's root object, with a `PdeVfxInstance`. Place and rotation are the world's, also below a
/// parent.
///
/// One that doesn't loop ends by itself. A looping one ends with its root, or, where a life is given, fades
/// out at that age. The scale multiplies sizes, offsets and speeds; the root's own scale stays 1.
eng::Ref<eng::Object> Spawn(std::string_view vfxVirtualPath, const glm::vec3& worldPos,
                            const glm::quat& worldRot, eng::Object* parent = nullptr,
                            float scaleMultiplier = 1, bool loopOverride = false, float lifeOverrideSec = 0);
eng::Ref<eng::Object> Spawn(std::string_view vfxVirtualPath, const glm::vec3& worldPos,
                            eng::Object* parent = nullptr, float scaleMultiplier = 1,
                            bool loopOverride = false, float lifeOverrideSec = 0);

/// Lets all trails of an effect show a path at once.
void SeedRibbonTrailArc(eng::Object* vfxRoot, std::span<const glm::vec3> worldPoints);

/// Steps every effect by hand, while nothing steps by itself.
void StepAllActiveInstances(float dt);

// What content updates change, by path or by bare effect name. The path goes first.
void SetHotfixOverride(std::string_view keyOrPath, const HotfixVfxOverride& spec);
/// None without one.
const HotfixVfxOverride* FindHotfixOverride(std::string_view vfxVirtualPath);
void ClearHotfixOverrides();

/// Running effects go on with what they have, but `StepAllActiveInstances` forgets them.
void ClearCaches();

// What effects are made of.

std::shared_ptr<const ParsedPdeVfxAsset> LoadVfx(std::string_view vfxVirtualPath);
/// One for each set of arguments. A missing picture becomes a soft disc.
eng::Ref<eng::Material> GetOrCreateParticleMaterial(std::string_view texPath, bool alphaBlended,
                                                    float hdrBoost, bool luminanceTint, int queueOffset,
                                                    float viewZPull);
eng::Ref<eng::Mesh> GetOrLoadVfxMesh(std::string_view rawMeshPath);

} // namespace lumivex::PdeVfxPlayer
