/*
 * Holds the sprite cache, the step from bitmap to sprite, and two geometry tests for shapes. A
 * request looks up its key and draws only on a miss. The cache and the pixel flag are shared
 * without a lock, so calls must not overlap across threads.
 */
#include "ui/sprites/sprite_kit.h"

#include <unordered_map>

namespace lumivex {

namespace {

bool keepAllPixels = false;

/// Never destroyed: sprites are requested until process exit, after other statics are destroyed.
std::unordered_map<std::string, SpriteRef>& cache() {
    static auto* const sprites = new std::unordered_map<std::string, SpriteRef>;
    return *sprites;
}

} // namespace

void KeepSpritePixels() {
    // Sprites that released their pixels must be redrawn.
    if (!keepAllPixels) cache().clear();
    keepAllPixels = true;
}

SpriteRef CutSprite(const eng::Bitmap& image, std::string_view name, const SpriteCut& cut) {
    const eng::Rect whole(0, 0, static_cast<float>(image.width), static_cast<float>(image.height));
    const eng::Ref<eng::Texture> texture = eng::Texture::create(image, false, name);
    SpriteRef sprite = eng::Sprite::create(texture, whole, {0.5f, 0.5f}, cut.pixelsPerUnit, cut.border);
    sprite->setName(name);
    if (!cut.keepPixels && !keepAllPixels) texture->makeFinal();
    return sprite;
}

SpriteRef CachedSprite(std::string_view key, const std::function<SpriteRef()>& draw) {
    const std::string name(key);
    if (const auto found = cache().find(name); found != cache().end() && found->second) return found->second;
    SpriteRef made = draw();
    // Looks the key up again because draw may request other sprites and so invalidate the
    // iterator. A null result is not stored, so the next request tries again.
    if (made) cache()[name] = made;
    return made;
}

float EvalSegmentDist(float px, float py, float ax, float ay, float bx, float by) {
    const float dx = bx - ax, dy = by - ay, length2 = dx * dx + dy * dy;
    // The clamp gives strokes round ends; a segment of almost no length counts as its first point.
    const float t = length2 > 0.000001f ? clamp01(((px - ax) * dx + (py - ay) * dy) / length2) : 0;
    const float x = px - (ax + dx * t), y = py - (ay + dy * t);
    return std::sqrt(x * x + y * y);
}

bool EvalTriangleHit(float px, float py, float ax, float ay, float bx, float by, float cx, float cy) {
    const auto side = [px, py](float ux, float uy, float vx, float vy) {
        return (px - vx) * (uy - vy) - (ux - vx) * (py - vy);
    };
    const float d1 = side(ax, ay, bx, by), d2 = side(bx, by, cx, cy), d3 = side(cx, cy, ax, ay);
    // Inside, the three signs never disagree, and zero on an edge counts as neither.
    return !((d1 < 0 || d2 < 0 || d3 < 0) && (d1 > 0 || d2 > 0 || d3 > 0));
}

} // namespace lumivex
