#pragma once

#include "engine/asset.h"
#include "engine/object.h"
#include "engine/texture.h"

#include <functional>
#include <optional>
#include <vector>

/// Cameras, lights, renderers, render targets, and fog and ambient light.
///
/// Cameras draw by depth, low first. Cameras AND lights have layer masks: bit n is layer n.
namespace eng::gfx {
class DrawList;
}
namespace eng {

inline constexpr std::uint32_t kAllLayers = 0xffffffffu;
constexpr std::uint32_t layerBit(int layer) { return 1u << layer; }

/// Reserved layers.
namespace layers {
inline constexpr int kIgnoredByQueries = 2, kBackdrop = 4, kUi = 5, kPortraitStudio = 30, kThumbnails = 31;
}

enum class RendererKind { Mesh, SkinnedMesh, Particles, Trail, Line };

/// Anything drawn in the world.
class Renderer : public Component {
public:
    RendererKind rendererKind() const { return _kind; }
    const std::vector<Ref<Material>>& materials() const { return _materials; }
    void setMaterials(std::vector<Ref<Material>> materials);
    Ref<Material> material(int index = 0) const;
    void setMaterial(Material* material, int index = 0);
    /// The material at that index, copied first if it is still shared.
    Ref<Material> ownMaterial(int index = 0);
    PropertyOverrides& overrides() { return _overrides; }
    const PropertyOverrides& overrides() const { return _overrides; }

    bool castsShadow() const { return _castsShadow; }
    void setCastsShadow(bool casts) { _castsShadow = casts; }
    bool receivesShadow() const { return _receivesShadow; }
    void setReceivesShadow(bool receives) { _receivesShadow = receives; }

    /// Valid right after a move and on inactive objects; has size 0 when nothing is visible.
    virtual Bounds worldBounds() const = 0;
    /// Called for each render of a camera that sees the bounds. Renderers other than meshes add their
    /// geometry here; see graphics/draw_list.h.
    virtual void draw(gfx::DrawList&) const {}

protected:
    explicit Renderer(RendererKind kind, std::vector<Ref<Material>> materials = {});
    ~Renderer() override;

private:
    RendererKind _kind;
    std::vector<Ref<Material>> _materials;
    std::vector<int> _ownMaterials;
    PropertyOverrides _overrides;
    bool _castsShadow = true, _receivesShadow = true;
};

enum class TargetFormat { Rgba8, HalfFloat };

/// A texture that cameras draw into. Clearing to (0, 0, 0, 0) leaves a transparent background.
class RenderTarget final : public Texture {
public:
    struct Settings {
        int width = 256, height = 256;
        int depthBits = 24; ///< 0, 16 or 24
        TargetFormat format = TargetFormat::Rgba8;
        int samples = 1;
        Filter filter = Filter::Bilinear;
    };
    static Ref<RenderTarget> create(const Settings& settings, std::string_view name = {});
    /// Takes a target from a pool; `release` returns it.
    static Ref<RenderTarget> temporary(const Settings& settings);
    static void release(RenderTarget* target);

    const Settings& settings() const { return _settings; }
    void resize(int width, int height);
    /// Reads the pixels back: bottom row first, straight alpha.
    Bitmap read() const;
    Bitmap read(const Rect& pixels) const;

private:
    explicit RenderTarget(const Settings& settings, std::string_view name);
    Settings _settings;
};

/// The target of `blit` and immediate drawing; null is the screen. Callers save and restore it.
Ref<RenderTarget> activeTarget();
void setActiveTarget(RenderTarget* target);
/// Draws the source over the whole destination (null: the screen), through a material pass if one is given.
void blit(Texture* source, RenderTarget* destination, Material* material = nullptr, int pass = 0);

enum class Clear { Sky, Color, DepthOnly };

class Camera final : public Component {
public:
    // Changes take effect in the next render.
    float depth = 0;
    std::uint32_t layerMask = kAllLayers;
    Clear clear = Clear::Sky;
    Color background{0.19f, 0.30f, 0.47f, 0};
    float fieldOfView = 60; ///< vertical, degrees
    bool orthographic = false;
    float orthographicHalfHeight = 5;
    float nearPlane = 0.3f, farPlane = 1000;
    float ownAspect = 0; ///< 0 takes the target's
    bool hdr = false;    ///< image effects see colours beyond white
    bool multisampled =
        true; ///< MSAA on the screen, per the quality settings; a render target has its own sample count.

    Ref<RenderTarget> target() const { return _target; }
    void setTarget(RenderTarget* target) { _target = target; }

    /// Renders immediately, even when disabled.
    void render();

    float aspect() const;
    /// The size of its render target.
    glm::vec2 pixelSize() const;
    /// View space looks along -z.
    glm::mat4 worldToView() const;
    glm::mat4 projection() const;
    void setProjection(const glm::mat4& projection) { _ownProjection = projection; }
    void resetProjection() { _ownProjection.reset(); }

    /// x and y in 0..1 from the bottom left, z the depth along the view.
    glm::vec3 worldToViewport(const glm::vec3& point) const;
    /// The same in pixels.
    glm::vec3 worldToScreen(const glm::vec3& point) const;
    glm::vec3 viewportToWorld(const glm::vec3& point) const;
    glm::vec3 screenToWorld(const glm::vec3& point) const;
    Ray screenRay(const glm::vec2& pixel) const;
    Ray viewportRay(const glm::vec2& point) const;

    Camera();
    ~Camera() override;

private:
    Ref<RenderTarget> _target;
    std::optional<glm::mat4> _ownProjection;
};

/// The active camera tagged "MainCamera", or null.
Ref<Camera> mainCamera();

enum class LightKind { Directional, Point };
enum class ShadowKind { None, Hard, Soft };

class Light final : public Component {
public:
    LightKind kind = LightKind::Directional;
    Color color;
    float intensity = 1;
    float range = 10;
    std::uint32_t layerMask = kAllLayers;
    ShadowKind shadows = ShadowKind::None;
    float shadowStrength = 1, shadowBias = 0.05f, shadowNormalBias = 0.4f;

    Light();
    ~Light() override;
};

enum class FogKind { Off, Linear, ExponentialSquared };

/// Fog, ambient light and sky; may be changed at any time.
struct Environment {
    Color skyLight{0.60f, 0.68f, 0.80f}, equatorLight{0.52f, 0.53f, 0.56f}, groundLight{0.34f, 0.30f, 0.28f};
    FogKind fog = FogKind::Off;
    Color fogColor{0.7f, 0.8f, 0.9f};
    float fogStart = 0, fogEnd = 300, fogDensity = 0.01f;
    Ref<Material> sky;
};
Environment& environment();

} // namespace eng
