/*
 * Makes the materials for a parsed mesh. A texture comes from the override, from tinting the
 * submesh's art or from the plain art, in that order, and a failed tint falls through to the plain
 * art. Tinted textures go into a shared cache, so characters with the same art and colours use the
 * same one.
 */
#include "avatar/parts/part_materials.h"

#include "avatar/textures/composited_textures.h"
#include "avatar/textures/tinting.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "content/pde_archive_reader.h"
#include "content/sprites/sprite_library.h"
#include "models/material_factory.h"

#include <fmt/format.h>

#include <utility>

namespace lumivex {

namespace {

constexpr int kMaxTextureSize = 1024;

eng::Ref<eng::Texture> TintedTexture(const ParsedSubmeshData& submesh, const AvatarPartSpec& tint) {
    const std::string color = NormalArchivePath(submesh.ColorMapPath);
    // A submesh that names no mask gets the path derived from its colour map.
    const std::string mask =
        submesh.MaskMapPath.empty() ? MaskPathOf(color) : NormalArchivePath(submesh.MaskMapPath);
    const std::string key = fmt::format("mesh_tint_{}_{}_{}_{}_{}", color, tint.ColorCount, ColorKey(tint.C1),
                                        ColorKey(tint.C2), ColorKey(tint.C3));
    if (const auto known = CompositedCache().Find(key)) return known;
    eng::Bitmap image = DecodeAndTintPixels(color, mask, tint, kMaxTextureSize, TintMode::Body);
    // Nothing is cached on failure, so the next call tries again.
    if (image.empty()) return {};
    const auto texture = eng::Texture::create(std::move(image), true, key);
    ApplyUltraSharpSampling(texture, true);
    texture->makeFinal();
    CompositedCache().Keep(key, texture);
    return texture;
}

eng::Ref<eng::Texture> TextureOf(const ParsedSubmeshData& submesh, const PartPaint& paint) {
    // Without a colour map the override is returned even if it is null, and the material then has
    // no texture.
    if (paint.OverrideTexture || submesh.ColorMapPath.empty()) return paint.OverrideTexture;
    eng::Ref<eng::Texture> texture;
    if (paint.Tint.ColorCount > 0) texture = TintedTexture(submesh, paint.Tint);
    if (texture) return texture;
    return LumivexDataManager::Instance()->Sprites().LoadTexture(
        submesh.ColorMapPath, {.maxDim = kMaxTextureSize, .mipChain = true});
}

} // namespace

std::vector<eng::Ref<eng::Material>> MakePartMaterials(const ParsedMeshAsset& mesh, const PartPaint& paint) {
    std::vector<eng::Ref<eng::Material>> materials;
    for (const ParsedSubmeshData& submesh : mesh.Submeshes) {
        // Materials match submeshes by index, so none may be skipped. An override blend of 0
        // counts too, since `value_or` tests for presence, not for zero.
        materials.push_back(CreateLumivexMaterial(TextureOf(submesh, paint),
                                                  paint.OverrideBlend.value_or(submesh.BlendMode), {},
                                                  paint.QueueOffset));
    }
    return materials;
}

} // namespace lumivex
