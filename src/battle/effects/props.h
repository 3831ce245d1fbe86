#pragma once

#include "engine/mesh.h"

#include <initializer_list>
#include <string_view>

/// Scene objects that only show something: nothing made here has a collider.
namespace lumivex {

struct BattleState;

/// An archive model without a parent; none when it is missing.
eng::Ref<eng::Object> InstantiatePropNoCollider(std::string_view pdePath);
/// The first of the models that exists.
eng::Ref<eng::Object> InstantiateFirstProp(std::initializer_list<std::string_view> pdePaths);

/// A built-in shape that casts and receives no shadows.
eng::Ref<eng::Object> CreateBareShape(eng::Shape shape, std::string_view name, eng::Object* parent,
                                      eng::Material* material);
/// The same with an unlit material of its own.
eng::Ref<eng::Object> CreateColoredShape(eng::Shape shape, std::string_view name, eng::Object* parent,
                                         const eng::Color& color);
/// An archive texture without mipmaps; none when it or the content store is missing.
eng::Ref<eng::Texture> LoadEffectTexture(std::string_view path, int maxDim = 256);

// Both searches ignore case and include the root and inactive objects.

/// An earlier name wins wherever its bone lies in the tree.
eng::Ref<eng::Object> FindBoneByNames(eng::Object* root, std::initializer_list<std::string_view> names);
/// The first bone with any of the names, depth first and the last child first.
eng::Ref<eng::Object> FindBoneCaseInsensitive(eng::Object* root,
                                              std::initializer_list<std::string_view> names);

inline constexpr std::string_view kStealthGhostMaterialName = "StealthGhostCloakMat";

/// A soft dark disc under an actor's feet; none without a root.
eng::Ref<eng::Object> AttachContactShadowDisc(eng::Object* actorRoot, float diameter);
/// Finds the ground with one ray, then places the disc on it.
void UpdateContactShadow(const BattleState& state, eng::Object* shadow, const eng::Object* actorRoot,
                         const glm::vec3& actorPos, float baseDiameter);
/// The disc shrinks and fades with the actor's height above the ground.
void UpdateContactShadowWithKnownGround(eng::Object* shadow, const glm::vec3& actorPos, float knownGroundY,
                                        float baseDiameter);
/// Without ground below, the lower of the actor's height and `fallbackY`.
float RaycastStaticGroundBelowFeet(const BattleState& state, const eng::Object* actorRoot,
                                   const glm::vec3& actorPos, float fallbackY);

} // namespace lumivex
