/*
 * Provides the two building blocks of the glow effects: a shadowless quad with its own additive
 * material, and a lookup that tries texture names in order of preference.
 */
#include "avatar/companions/effect_quad.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/mesh.h"
#include "models/material_factory.h"

#include <fmt/format.h>

namespace lumivex {

eng::Ref<eng::Object> AddEffectQuad(eng::Object& parent, std::string_view name, eng::Texture* texture,
                                    const eng::Color& tint) {
    const auto quad = eng::Object::create(name, &parent);
    const auto renderer = quad->add<eng::MeshRenderer>(
        eng::shapeMesh(eng::Shape::Quad),
        std::vector<eng::Ref<eng::Material>>{CreateAdditiveVfxMaterial(texture, tint)});
    renderer->setCastsShadow(false);
    renderer->setReceivesShadow(false);
    return quad;
}

// The order of names is the preference, and null means that none loaded. The data manager must
// exist before this call.
eng::Ref<eng::Texture> FindEffectTexture(std::initializer_list<std::string_view> names) {
    SpriteLibrary& images = LumivexDataManager::Instance()->Sprites();
    for (const std::string_view name : names) {
        if (auto image = images.LoadTexture(fmt::format("vfx/textures/{}.dds", name), {.maxDim = 256}))
            return image;
    }
    return {};
}

} // namespace lumivex
