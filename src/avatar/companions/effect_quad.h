#pragma once

#include "engine/object.h"
#include "engine/texture.h"

#include <initializer_list>
#include <string_view>

namespace lumivex {

/// A glowing quad parented to an object, without collider or shadow.
eng::Ref<eng::Object> AddEffectQuad(eng::Object& parent, std::string_view name, eng::Texture* texture,
                                    const eng::Color& tint);
/// The first texture in "vfx/textures/…" that exists.
eng::Ref<eng::Texture> FindEffectTexture(std::initializer_list<std::string_view> names);

} // namespace lumivex
