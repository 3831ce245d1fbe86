/*
 * Builds one material per parsed submesh, in submesh order. A maker lives for a single call and
 * carries the model id, the scene test, the texture size limit and the cache. Each submesh first
 * gets a texture path; scene models then look in the cache, while other models go straight to
 * building. Building branches on the shader name into terrain, water or a general surface, and all
 * three load their maps through the same helpers.
 */
#include "models/surface_materials.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "models/material_factory.h"
#include "settings/player_settings.h"

namespace lumivex {

namespace {

constexpr int kSmallMap = 1024; ///< masks, decals and bumps
constexpr float kLightMapIntensity = 1.95f;

// Above quality 2 a scene gets 2048 and other models 1024. Qualities 1 and 2 give 1024 to both,
// and 0 or less gives 512.
int MaxTextureSize(bool scene) {
    const int quality = LumivexSettings::Instance().GraphicsQuality;
    if (quality > 2) return scene ? 2048 : 1024;
    return quality > 0 ? 1024 : 512;
}

class SurfaceMaker {
public:
    explicit SurfaceMaker(std::string_view modelId)
        : _id(modelId), _scene(modelId.starts_with("mesh/scene/")), _maxSize(MaxTextureSize(_scene)) {}

    // Outside scenes each submesh gets a material of its own, so a later change to one does not
    // show on another. A null result is not cached, so the next equal submesh tries again.
    eng::Ref<eng::Material> Make(const ParsedSubmeshData& piece) {
        const std::string texture = TexturePath(piece);
        if (!_scene) return MakeUncached(piece, texture);
        // The shader name goes in trimmed and in lower case, so spelling variants share an entry.
        // The speed is rounded to two decimals: 0.121 and 0.124 both become 0.12 and share the
        // material that was made first.
        const std::string key =
            eng::format("{0}|{1}|{2}|{3}|{4}|{5}|{6:F2}", ShaderOf(piece), piece.BlendMode, texture,
                        piece.LightMapPath, piece.MaskMapPath, piece.DecalMapPath, piece.UvAnimSpeed);
        if (const auto* cached = _cache.find(key)) return *cached;
        eng::Ref<eng::Material> material = MakeUncached(piece, texture);
        if (material) _cache.set(key, material);
        return material;
    }

private:
    static std::string ShaderOf(const ParsedSubmeshData& piece) {
        return eng::lower(eng::trim(piece.PixelShaderName));
    }

    // The normal map stands in for a missing colour map. With neither, the path is empty and Load
    // yields a null texture.
    std::string TexturePath(const ParsedSubmeshData& piece) const {
        std::string path = piece.ColorMapPath.empty() ? piece.NormalMapPath : piece.ColorMapPath;
        // This bow references another bow's texture.
        if (_id.starts_with("mesh/weapon/ichigoz1_bow/") && eng::containsCaseless(path, "bow_39") &&
            LumivexDataManager::Instance()->Archives().HasPdeEntry(
                "mesh/weapon/ichigoz1_bow/ichigoz1_bow_d.dds.cache")) {
            path = "mesh/weapon/ichigoz1_bow/ichigoz1_bow_d.dds";
        }
        return path;
    }

    static eng::Ref<eng::Texture> Load(std::string_view path, int maxSize, bool opaque) {
        if (path.empty()) return {};
        return LumivexDataManager::Instance()->Sprites().LoadTexture(path, {maxSize, true, opaque});
    }

    static eng::Ref<eng::Texture> Load(std::string_view path, int maxSize, bool opaque, eng::Wrap wrap) {
        eng::Ref<eng::Texture> texture = Load(path, maxSize, opaque);
        if (texture) texture->setWrap(wrap);
        return texture;
    }

    eng::Ref<eng::Material> MakeUncached(const ParsedSubmeshData& piece, std::string_view texturePath) const {
        const std::string shader = ShaderOf(piece);
        // Terrain needs both a scene and the shader name; a weapon with such a name falls through
        // to the branches below.
        if (_scene && (Contains(shader, "s_terri") || Contains(shader, "s_terrian"))) return Terrain(piece);
        if (shader.starts_with("s_water")) {
            return CreateRealisticWaterMaterial(Load(texturePath, kSmallMap, false), piece.WaterShallowColor,
                                                piece.WaterDeepColor, piece.WaterWaveDir, piece.WaterBumpPow);
        }
        const eng::Ref<eng::Texture> texture =
            Load(texturePath, _maxSize, eng::startsWithCaseless(piece.PixelShaderName, "w_cartoon"));
        // Outside scenes the light map stays null even if the submesh names one.
        const eng::Ref<eng::Texture> lightMap =
            _scene ? Load(piece.LightMapPath, _maxSize, true) : eng::Ref<eng::Texture>();
        SceneSurface surface;
        surface.BlendMode = piece.BlendMode;
        surface.PixelShaderName = piece.PixelShaderName;
        surface.ColorMapPath = piece.ColorMapPath;
        surface.HasExplicitAlpha = HasExplicitAlpha(texture);
        surface.LightMap = lightMap;
        surface.LightMapIntensity = kLightMapIntensity;
        surface.UvAnimSpeed = piece.UvAnimSpeed;
        return CreateSceneAwareMaterial(texture, surface);
    }

    // Mask and decal keep their fixed limit of 1024 at every quality, so at quality 0 they may be
    // larger than the 512 colour map. Clamping stops the mask and light map from bleeding in from
    // the opposite edge, while the decal is tiled.
    eng::Ref<eng::Material> Terrain(const ParsedSubmeshData& piece) const {
        const auto color = Load(piece.ColorMapPath, _maxSize, true);
        const auto mask = Load(piece.MaskMapPath, kSmallMap, false, eng::Wrap::Clamp);
        const auto decal = Load(piece.DecalMapPath, kSmallMap, true, eng::Wrap::Repeat);
        const auto lightMap = Load(piece.LightMapPath, _maxSize, true, eng::Wrap::Clamp);
        return CreateTerrainSplatMaterial({color, mask, decal, lightMap}, piece.TerrainRepeats,
                                          kLightMapIntensity);
    }

    // A view, not a copy: the maker must not outlive the text that its creator passed in.
    std::string_view _id;
    // Must stay declared before the size limit, because members are initialised in this order and
    // the limit is computed from this flag.
    bool _scene;
    int _maxSize;
    eng::OrderedMap<eng::Ref<eng::Material>> _cache;
};

} // namespace

std::vector<eng::Ref<eng::Material>> MakeSurfaceMaterials(std::string_view modelId,
                                                          const ParsedMeshAsset& parsed) {
    SurfaceMaker maker(modelId);
    std::vector<eng::Ref<eng::Material>> materials;
    // Null materials are pushed too, so index i in the result still belongs to submesh i.
    for (const ParsedSubmeshData& piece : parsed.Submeshes) materials.push_back(maker.Make(piece));
    return materials;
}

} // namespace lumivex
