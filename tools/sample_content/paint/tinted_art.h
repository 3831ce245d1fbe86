#pragma once

#include "engine/space.h"
#include "engine/texture.h"

#include <functional>
#include <string>

/// Art tinted by an avatar card: a colour image and a mask that selects where each of the card's three
/// colours applies.
namespace sample {

class Package;

/// A paint colour. `tint` 1 to 3 takes a colour of the card, 0 uses its own colour untinted. Mid grey shows a
/// card's colour exactly, darker and lighter greys its shades.
struct Ink {
    int tint = 0;
    eng::Color base{0.5f, 0.5f, 0.5f};

    Ink Lit(float factor) const { return {tint, base.scaled(factor)}; }
};
inline Ink Tint(int number, float light = 1) { return {number, {0.5f * light, 0.5f * light, 0.5f * light}}; }
inline Ink Own(const eng::Color& color) { return {0, color}; }

class TintedArt {
public:
    TintedArt(int width, int height) : _image(width, height), _mask(width, height) {}

    int width() const { return _image.width; }
    int height() const { return _image.height; }

    /// Paints a pixel with coverage `fraction`, 0 to 1; x from the left, y from the TOP.
    void Cover(int x, int y, const Ink& ink, float fraction);
    /// Multiplies what is painted there.
    void Shade(int x, int y, float factor);

    /// Writes `path` + "_c.dds" and "_m.dds".
    void Write(Package& package, const std::string& path) const;
    const eng::Bitmap& Image() const { return _image; }

private:
    eng::Bitmap _image, _mask;
};

} // namespace sample
