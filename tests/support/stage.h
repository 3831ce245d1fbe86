/*
 * Builds small scenes out of engine objects and checks the pictures drawn of them. A test makes
 * materials, things, a camera and lights, lets the engine draw, then looks up the pixel under a
 * world position and compares its colour or brightness. The helpers keep no state of their own;
 * what they create is handed back as references, apart from the second light.
 */
#pragma once

#include "engine/mesh.h"
#include "engine/render.h"

#include <ostream>
#include <vector>

/// Helpers for tests that draw.
namespace stage {

inline eng::Ref<eng::Material> material(std::string_view shader, const eng::Color& color,
                                        eng::Texture* texture = nullptr) {
    // Without a texture the material keeps whatever the shader starts with.
    const eng::Ref<eng::Material> made = eng::Material::create(shader);
    made->setMainColor(color);
    if (texture) made->setMainTexture(texture);
    return made;
}

inline eng::Ref<eng::Object> thing(eng::Mesh* mesh, eng::Material* look, const glm::vec3& at = {},
                                   const glm::vec3& scale = glm::vec3(1)) {
    const eng::Ref<eng::Object> object = eng::Object::create("thing");
    object->add<eng::MeshRenderer>(mesh, std::vector<eng::Ref<eng::Material>>{look});
    object->setPosition(at);
    object->setLocalScale(scale);
    return object;
}

inline eng::Ref<eng::Camera> camera(const glm::vec3& at, const glm::vec3& toward) {
    const eng::Ref<eng::Object> object = eng::Object::create("camera");
    object->setTaggedMainCamera(true);
    object->setPosition(at);
    object->lookAt(toward);
    return object->add<eng::Camera>();
}

/// A warm sun with shadows, and a cool light against it.
inline eng::Ref<eng::Light> sun(const glm::vec3& angles = {38, 30, 0}) {
    const eng::Ref<eng::Object> object = eng::Object::create("sun");
    object->setRotation(eng::euler(angles));
    const eng::Ref<eng::Light> light = object->add<eng::Light>();
    light->color = {1, 0.95f, 0.82f};
    light->intensity = 1.15f;
    light->shadows = eng::ShadowKind::Soft;
    light->shadowStrength = 0.6f;
    light->shadowBias = 0.025f;
    light->shadowNormalBias = 0.22f;
    // The caller gets only the first light. This second one is turned 140 degrees further about
    // the vertical, so the default 30 becomes 170, and it follows when a test passes other angles.
    const eng::Ref<eng::Object> against = eng::Object::create("rim");
    against->setRotation(eng::euler(22, angles.y + 140, 0));
    const eng::Ref<eng::Light> rim = against->add<eng::Light>();
    rim->color = {0.56f, 0.80f, 1};
    rim->intensity = 0.36f;
    return light;
}

/// The pixel at which a world position appears.
inline eng::Pixel at(const eng::Bitmap& picture, const eng::Camera& camera, const glm::vec3& place) {
    const glm::vec3 seen = camera.worldToScreen(place);
    const int x = static_cast<int>(seen.x), y = static_cast<int>(seen.y);
    // A place behind the camera or outside the picture gives a fully transparent black pixel
    // instead of a read out of bounds.
    if (seen.z <= 0 || x < 0 || y < 0 || x >= picture.width || y >= picture.height) return {0, 0, 0, 0};
    return picture.at(x, y);
}

// The weights add up to 10, so white stays 255, while pure green gives 1530 / 10 = 153.
inline int brightness(const eng::Pixel& p) { return (p.r * 3 + p.g * 6 + p.b) / 10; }

/// As 8-bit colours may differ between devices.
inline bool near(const eng::Pixel& a, const eng::Pixel& b, int tolerance = 3) {
    // Both differences are tested because either value may be the larger: with a tolerance of 3,
    // 100 matches 97 to 103.
    const auto close = [&](int x, int y) { return x - y <= tolerance && y - x <= tolerance; };
    return close(a.r, b.r) && close(a.g, b.g) && close(a.b, b.b) && close(a.a, b.a);
}

} // namespace stage

namespace eng {
// GoogleTest finds this by argument-dependent lookup, so it has to stand in the namespace of
// `Pixel`. The casts print channels as numbers, not as characters.
inline void PrintTo(const Pixel& p, std::ostream* out) {
    *out << '(' << int(p.r) << ", " << int(p.g) << ", " << int(p.b) << ", " << int(p.a) << ')';
}
} // namespace eng
