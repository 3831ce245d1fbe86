#pragma once

#include "engine/asset.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

/// Images in CPU memory, textures on the GPU, and sprites cut from them.
///
/// Row 0 is the BOTTOM row everywhere, alpha is straight.
namespace eng {

struct Pixel {
    std::uint8_t r = 0, g = 0, b = 0, a = 255;
    constexpr bool operator==(const Pixel&) const = default;
};

/// A decoded, editable image; the source of textures.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<Pixel> pixels;

    Bitmap() = default;
    /// Reuses the buffer of a large bitmap that was destroyed recently, which saves its page faults.
    Bitmap(int w, int h, Pixel fill = {0, 0, 0, 0});
    ~Bitmap();
    Bitmap(const Bitmap&) = default;
    Bitmap(Bitmap&&) = default;
    Bitmap& operator=(const Bitmap&) = default;
    Bitmap& operator=(Bitmap&&) = default;

    bool empty() const { return pixels.empty(); }
    Pixel& at(int x, int y) {
        return pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(width) +
                      static_cast<std::size_t>(x)];
    }
    const Pixel& at(int x, int y) const { return const_cast<Bitmap*>(this)->at(x, y); }
};

/// PNG or JPEG by their first bytes. Empty for anything unreadable, also for a side above 4,096: the header
/// is checked before any pixel buffer is made.
Bitmap decodeBitmap(std::span<const std::uint8_t> file);
std::vector<std::uint8_t> encodePng(const Bitmap& bitmap);

enum class Wrap { Clamp, Repeat };
enum class Filter { Point, Bilinear, Trilinear };

class Texture : public Asset {
public:
    static Ref<Texture> create(Bitmap bitmap, bool mipChain = false, std::string_view name = {});
    /// Float RGBA, kept as half floats; four numbers a pixel.
    static Ref<Texture> createFloat(int width, int height, std::span<const float> rgba,
                                    std::string_view name = {});

    int width() const { return _width; }
    int height() const { return _height; }
    Wrap wrap() const { return _wrap; }
    void setWrap(Wrap wrap);
    Filter filter() const { return _filter; }
    void setFilter(Filter filter);
    int anisotropy() const { return _anisotropy; }
    void setAnisotropy(int level);
    float mipBias() const { return _mipBias; }
    void setMipBias(float bias);
    bool hasMips() const { return _mips; }

    /// False after `makeFinal`, and for render targets.
    bool readable() const;
    /// The pixels, or an empty image when they can't be read.
    const Bitmap& bitmap() const;
    /// Replaces the pixels; the size may change.
    void setBitmap(Bitmap bitmap);
    /// Frees the CPU copy; the texture can no longer be read.
    void makeFinal();
    /// Caches whether the texture has an explicit alpha channel; set by the first caller that finds out.
    bool explicitAlpha() const { return _explicitAlpha; }
    void setExplicitAlpha(bool has) { _explicitAlpha = has; }

    struct Device; ///< for the renderer
    Device& device() const { return *_device; }

protected:
    explicit Texture(std::string_view name);
    ~Texture() override;

    int _width = 0, _height = 0;
    Wrap _wrap = Wrap::Clamp;
    Filter _filter = Filter::Bilinear;
    int _anisotropy = 1;
    float _mipBias = 0;
    bool _mips = false, _explicitAlpha = false;
    std::unique_ptr<Device> _device;
};

/// Widths of the four borders, in pixels of the image.
struct Border {
    float left = 0, bottom = 0, right = 0, top = 0;
    constexpr bool operator==(const Border&) const = default;
};

/// A rectangle of a texture, drawn as a full rectangle. Several share one texture.
class Sprite final : public Asset {
public:
    /// The rectangle counts from the bottom left and is cut to the texture. Pivot in fractions of the
    /// rectangle.
    static Ref<Sprite> create(Texture* texture, const Rect& pixels, const glm::vec2& pivot = {0.5f, 0.5f},
                              float pixelsPerUnit = 100, const Border& border = {});
    /// The whole texture.
    static Ref<Sprite> create(Texture* texture);

    Ref<Texture> texture() const { return _texture; }
    const Rect& rect() const { return _rect; }
    const glm::vec2& pivot() const { return _pivot; }
    float pixelsPerUnit() const { return _pixelsPerUnit; }
    const Border& border() const { return _border; }

private:
    friend Ref<Sprite> resourceSprite(std::string_view path);
    ~Sprite() override;
    Sprite(Texture* texture, const Rect& rect, const glm::vec2& pivot, float pixelsPerUnit,
           const Border& border);
    Ref<Texture> _texture;
    Rect _rect;
    glm::vec2 _pivot;
    float _pixelsPerUnit;
    Border _border;
    bool _shared = false;
};

/// Built-in images by path without extension; readable, and cached while referenced. Null for a missing one.
Ref<Texture> resourceTexture(std::string_view path);
/// The whole image, with a centre pivot and no border.
Ref<Sprite> resourceSprite(std::string_view path);

} // namespace eng
