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
/// a leading "/" and in any case. Assets built from files are cached and shared; a missing effect gives null.
namespace lumivex::PdeVfxPlayer {

/// Returns the effect's root object, with a `PdeVfxInstance`. Position and rotation are in world space, even
/// with a parent.
///
/// A non-looping effect destroys itself. A looping one is destroyed with its root or, if a lifetime is given,
/// fades out at that age. The scale multiplies sizes, offsets and speeds; the root's own scale stays 1.
eng::Ref<eng::Object> Spawn(std::string_view vfxVirtualPath, const glm::vec3& worldPos,
                            const glm::quat& worldRot, eng::Object* parent = nullptr,
                            float scaleMultiplier = 1, bool loopOverride = false, float lifeOverrideSec = 0);
eng::Ref<eng::Object> Spawn(std::string_view vfxVirtualPath, const glm::vec3& worldPos,
                            eng::Object* parent = nullptr, float scaleMultiplier = 1,
                            bool loopOverride = false, float lifeOverrideSec = 0);

/// Seeds all trails of an effect with a path, so that it shows immediately.
void SeedRibbonTrailArc(eng::Object* vfxRoot, std::span<const glm::vec3> worldPoints);

/// Steps every effect manually when automatic stepping is off.
void StepAllActiveInstances(float dt);

// Overrides from content updates, by path or by bare effect name. The path takes precedence.
void SetHotfixOverride(std::string_view keyOrPath, const HotfixVfxOverride& spec);
/// Null if there is no override.
const HotfixVfxOverride* FindHotfixOverride(std::string_view vfxVirtualPath);
void ClearHotfixOverrides();

/// Running effects keep their assets, but `StepAllActiveInstances` no longer steps them.
void ClearCaches();

// Effect resources.

std::shared_ptr<const ParsedPdeVfxAsset> LoadVfx(std::string_view vfxVirtualPath);
/// Cached per set of arguments. A missing image becomes a soft disc.
eng::Ref<eng::Material> GetOrCreateParticleMaterial(std::string_view texPath, bool alphaBlended,
                                                    float hdrBoost, bool luminanceTint, int queueOffset,
                                                    float viewZPull);
eng::Ref<eng::Mesh> GetOrLoadVfxMesh(std::string_view rawMeshPath);

} // namespace lumivex::PdeVfxPlayer
