/*
 * Textures and sprites are kept here as CPU-side assets. Creating or changing a texture only
 * stores pixels and raises flags in its Device; the GL work waits until textureName() in the
 * upload code needs a name. Built-in images are found through two path maps that hold plain
 * pointers, so they don't keep an asset alive, and an asset's destructor takes its own entry out.
 * makeFinal() gives up the CPU copy, at once or after the pending upload.
 */
#include "engine/texture.h"

#include "engine/graphics/half_float.h"
#include "engine/graphics/texture_device.h"
#include "engine/log.h"
#include "engine/store.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace eng {
namespace {

/// Built-in images by their path; each entry is removed with its asset.
template <class T> class Shared {
public:
    // Null for an unknown path and also for an asset that is destroyed but still listed, so that
    // the caller loads it anew.
    Ref<T> find(std::string_view path) const {
        const auto found = _byPath.find(std::string(path));
        return found == _byPath.end() || found->second->destroyed() ? nullptr : found->second;
    }
    void keep(std::string_view path, T* asset) { _byPath[std::string(path)] = asset; }
    // Searches by pointer, since an asset doesn't store its path. An entry that meanwhile points
    // to a newer asset under the same path therefore stays.
    void forget(const T* asset) {
        std::erase_if(_byPath, [&](const auto& entry) { return entry.second == asset; });
    }

private:
    std::unordered_map<std::string, T*> _byPath;
};
// Never destroyed: the last textures are destroyed after all statics.
Shared<Texture>& sharedTextures() {
    static auto& all = *new Shared<Texture>;
    return all;
}
Shared<Sprite>& sharedSprites() {
    static auto& all = *new Shared<Sprite>;
    return all;
}

} // namespace

Texture::Texture(std::string_view name) : Asset(name), _device(std::make_unique<Device>()) {}
Texture::~Texture() {
    if (_device->shared) sharedTextures().forget(this);
    if (_device->backedUpOnPause) gfx::finalTextures().remove(this);
    // For a render target textureName() returns the surface's texture and leaves the device's own
    // name unused, so there is nothing to delete here.
    if (!_device->surface) gfx::deleteTexture(_device->name, _device->generation);
}

Ref<Texture> Texture::create(Bitmap bitmap, bool mipChain, std::string_view name) {
    const Ref<Texture> texture = new Texture(name);
    texture->_mips = mipChain;
    texture->setBitmap(std::move(bitmap));
    return texture;
}

Ref<Texture> Texture::createFloat(int width, int height, std::span<const float> rgba, std::string_view name) {
    const Ref<Texture> texture = new Texture(name);
    texture->_width = std::max(width, 1);
    texture->_height = std::max(height, 1);
    auto& halfs = texture->_device->halfFloats;
    // Four values per pixel, all zero at first: a span that is too short leaves the rest at zero,
    // and surplus values are ignored. A 2x1 texture takes 8 floats.
    halfs.assign(static_cast<std::size_t>(texture->_width) * static_cast<std::size_t>(texture->_height) * 4,
                 0);
    std::transform(rgba.begin(),
                   rgba.begin() + static_cast<std::ptrdiff_t>(std::min(rgba.size(), halfs.size())),
                   halfs.begin(), &gfx::toHalfFloat);
    return texture;
}

void Texture::setWrap(Wrap wrap) {
    _wrap = wrap;
    // Makes the next textureName() apply the sampling parameters again, without uploading the
    // pixels.
    _device->settingsChanged = true;
}
void Texture::setFilter(Filter filter) {
    _filter = filter;
    _device->settingsChanged = true;
}
void Texture::setAnisotropy(int level) {
    _anisotropy = level;
    _device->settingsChanged = true;
}
void Texture::setMipBias(float bias) { _mipBias = bias; }

// Also false for float textures and render targets, whose bitmap stays empty.
bool Texture::readable() const { return !_device->final && !_device->bitmap.empty(); }
const Bitmap& Texture::bitmap() const {
    static const Bitmap none;
    return readable() ? _device->bitmap : none;
}

void Texture::setBitmap(Bitmap bitmap) {
    if (_device->surface) return;
    // There is always at least one pixel, so width and height are never 0 after this.
    if (bitmap.empty()) bitmap = Bitmap(1, 1, {255, 255, 255, 255});
    _width = bitmap.width;
    _height = bitmap.height;
    _device->bitmap = std::move(bitmap);
    // uploadPixels() prefers half floats when there are some, so old ones would hide the new
    // bitmap.
    _device->halfFloats.clear();
    // New pixels are readable again until the next makeFinal(), but the registration for the
    // backup on pause remains.
    _device->final = false;
    _device->pixelsChanged = true;
}

void Texture::makeFinal() {
    // Pixels that are not uploaded yet are released after the upload.
    _device->final = true;
    // The exchange registers the texture once, however often makeFinal() is called; the destructor
    // relies on the same flag to remove it.
    if (!std::exchange(_device->backedUpOnPause, true)) gfx::finalTextures().add(this);
    if (!_device->pixelsChanged) _device->bitmap = {};
}

Sprite::Sprite(Texture* texture, const Rect& rect, const glm::vec2& pivot, float pixelsPerUnit,
               const Border& border)
    : Asset({}), _texture(texture), _rect(rect), _pivot(pivot), _pixelsPerUnit(pixelsPerUnit),
      _border(border) {}
Sprite::~Sprite() {
    if (_shared) sharedSprites().forget(this);
}

Ref<Sprite> Sprite::create(Texture* texture, const Rect& pixels, const glm::vec2& pivot, float pixelsPerUnit,
                           const Border& border) {
    if (!texture) return {};
    const auto width = static_cast<float>(texture->width()), height = static_cast<float>(texture->height());
    const float left = clampLow(pixels.x, 0.0f, width), bottom = clampLow(pixels.y, 0.0f, height);
    // The far edges are clamped from the near ones up, so the size can't become negative. On a
    // texture 100 pixels wide, a rect from -10 to 40 becomes 0 to 40, and one from 120 to 150
    // becomes empty at 100.
    const float right = clampLow(pixels.right(), left, width), top = clampLow(pixels.top(), bottom, height);
    const Ref<Sprite> sprite = new Sprite(texture, {left, bottom, right - left, top - bottom}, pivot,
                                          pixelsPerUnit > 0 ? pixelsPerUnit : 100, border);
    sprite->setName(texture->name());
    return sprite;
}
Ref<Sprite> Sprite::create(Texture* texture) {
    if (!texture) return {};
    return create(texture,
                  {0, 0, static_cast<float>(texture->width()), static_cast<float>(texture->height())});
}

Ref<Texture> resourceTexture(std::string_view path) {
    if (Ref<Texture> known = sharedTextures().find(path)) return known;
    const auto file = resources::bytes(path, resources::Kind::Image);
    if (!file) return {};
    Bitmap bitmap = decodeBitmap(*file);
    if (bitmap.empty()) {
        logWarning("[Render] The built-in picture \"{}\" can't be read", path);
        return {};
    }
    // The name is the part after the last slash: "ui/icon.png" gives "icon.png". Without a slash
    // rfind() returns npos, npos + 1 wraps to 0, and the whole path is used.
    const Ref<Texture> texture = Texture::create(std::move(bitmap), false, path.substr(path.rfind('/') + 1));
    // Has to accompany keep(): the destructor only removes the map's plain pointer if this flag is
    // set.
    texture->device().shared = true;
    sharedTextures().keep(path, texture);
    return texture;
}

Ref<Sprite> resourceSprite(std::string_view path) {
    if (Ref<Sprite> known = sharedSprites().find(path)) return known;
    const Ref<Texture> texture = resourceTexture(path);
    // A failure isn't remembered, so the next request tries to load the picture again.
    if (!texture) return {};
    const Ref<Sprite> sprite = Sprite::create(texture);
    sprite->_shared = true;
    sharedSprites().keep(path, sprite);
    return sprite;
}

} // namespace eng
