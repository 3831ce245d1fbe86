/*
 * Cuts buttons, frames, joystick parts and sky islands out of larger painted pictures. For the
 * skins, cutSkins loads each sheet's pixels, divides it into rows, halves or quarters, and hands
 * these to the two extractors, which find the shape by its contrast with a plain background and
 * make a new sprite of it. The skins are cut on first use and kept. The islands take another path:
 * their sprites refer to fixed regions of the loaded texture, with no pixels copied.
 */
#include "ui/sprites/art_sheets.h"

#include "engine/log.h"
#include "ui/sprites/ui_art.h"

namespace lumivex {

namespace {

int brightest(const eng::Pixel& p) { return std::max({p.r, p.g, p.b}); }
int darkest(const eng::Pixel& p) { return std::min({p.r, p.g, p.b}); }
int nearest(float x) { return static_cast<int>(std::lrint(x)); }
// Clamped before the conversion, because callers pass values outside 0 to 1 that would otherwise
// wrap around in a byte.
std::uint8_t alphaByte(float a) { return static_cast<std::uint8_t>(std::lrint(clamp01(a) * 255)); }

// White must be nearly grey as well as bright, so that pale colours of the shape survive: (255,
// 250, 225) is bright enough, but green and blue differ by 25, so it counts as part of the shape.
bool isBackground(const eng::Pixel& p, bool white) {
    if (!white) return brightest(p) < 29;
    return darkest(p) > 223 && std::max(std::abs(p.r - p.g), std::abs(p.g - p.b)) < 23;
}

/// The bounding box of the pixels that a predicate accepts.
struct Box {
    int minX, minY, maxX, maxY;

    // Starts inside out, so the first included pixel sets all four edges. If none is included, the
    // extents stay negative and largerThan is false.
    explicit Box(const SheetRegion& region)
        : minX(region.x1), minY(region.y1), maxX(region.x0 - 1), maxY(region.y0 - 1) {}
    void include(int x, int y) {
        minX = std::min(minX, x), maxX = std::max(maxX, x);
        minY = std::min(minY, y), maxY = std::max(maxY, y);
    }
    // Both directions must exceed the limit, so a long thin line is rejected as well.
    bool largerThan(int pixels) const { return maxY - minY > pixels && maxX - minX > pixels; }
};

template <class Test> Box boxAround(const eng::Bitmap& sheet, const SheetRegion& region, Test&& test) {
    Box box(region);
    for (int y = region.y0; y < region.y1; ++y) {
        for (int x = region.x0; x < region.x1; ++x) {
            if (test(sheet.at(x, y))) box.include(x, y);
        }
    }
    return box;
}

/// The region, clamped to the sheet.
SheetRegion inside(const eng::Bitmap& sheet, const SheetRegion& r) {
    return {std::max(r.x0, 0), std::max(r.y0, 0), std::min(r.x1, sheet.width), std::min(r.y1, sheet.height)};
}

/// One flag per pixel: background that is connected to the image's border.
std::vector<bool> outerBackground(const eng::Bitmap& image, bool white) {
    const int w = image.width, h = image.height;
    std::vector<bool> reached(image.pixels.size());
    std::vector<int> open;
    open.reserve(static_cast<std::size_t>(w) * 4);
    const auto offer = [&](int x, int y) {
        if (x < 0 || y < 0 || x >= w || y >= h) return;
        const auto index = static_cast<std::size_t>(y) * w + x;
        if (reached[index] || !isBackground(image.pixels[index], white)) return;
        // Marked when queued rather than when visited, so no pixel enters the queue twice.
        reached[index] = true;
        open.push_back(static_cast<int>(index));
    };
    for (int x = 0; x < w; ++x) offer(x, 0), offer(x, h - 1);
    for (int y = 0; y < h; ++y) offer(0, y), offer(w - 1, y);
    // The list grows while it is being read, hence the index: an iterator would be invalidated
    // when the vector reallocates.
    for (std::size_t next = 0; next < open.size(); ++next) {
        const int x = open[next] % w, y = open[next] / w;
        offer(x - 1, y), offer(x + 1, y), offer(x, y - 1), offer(x, y + 1);
    }
    return reached;
}

/// Clears the background and softens the pixels beside it, without the fringe that a white sheet leaves.
void clearBackground(eng::Bitmap& image, bool white) {
    // Decided for the whole image before any pixel changes, so the softened edge can't spread
    // inwards.
    const std::vector<bool> outside = outerBackground(image, white);
    const int w = image.width, h = image.height;
    const auto at = [&](int x, int y) {
        return x >= 0 && y >= 0 && x < w && y < h && outside[static_cast<std::size_t>(y) * w + x];
    };
    for (int y = 0; y < h; ++y) {
        for (int x = 0; x < w; ++x) {
            eng::Pixel& p = image.at(x, y);
            if (at(x, y)) {
                p.a = 0;
            } else if (at(x - 1, y) || at(x + 1, y) || at(x, y - 1) || at(x, y + 1)) {
                const int low = darkest(p);
                // The closer an edge pixel is to the background colour, the more transparent it
                // gets. On white, a darkest channel of 242 gives 0, 220 gives 0.4, and 187 or less
                // is opaque; on black, a brightest channel of 36 gives one half.
                p.a = alphaByte(white ? Number(242 - low) / 55 : Number(brightest(p) - 12) / 48);
                // Edge pixels that are still pale carry the sheet's white, which would show as a
                // light rim on a dark screen. A grey of 200 becomes (80, 90, 110).
                if (white && low >= 151) {
                    p.r = static_cast<std::uint8_t>(Number(p.r) * 0.4f);
                    p.g = static_cast<std::uint8_t>(Number(p.g) * 0.45f);
                    p.b = static_cast<std::uint8_t>(Number(p.b) * 0.55f);
                }
            }
        }
    }
}

/// The pixels of the first sheet that exists and can be read, or nothing.
eng::Bitmap firstSheet(std::initializer_list<std::string_view> names) {
    for (const std::string_view name : names) {
        const eng::Ref<eng::Texture> texture = eng::resourceTexture(std::string(kUiArtFolder).append(name));
        if (texture) return texture->readable() ? texture->bitmap() : eng::Bitmap();
    }
    return {};
}

void cutSkins(AiUiSkins& skins) {
    // A full-width strip between two fractions of the height, counted from the bottom. The strips
    // overlap a little: on a sheet 300 high, gold starts at 198 and blue ends at 201.
    const auto row = [](const eng::Bitmap& sheet, float from, float to) {
        return SheetRegion{0, nearest(from * Number(sheet.height)), sheet.width,
                           nearest(to * Number(sheet.height))};
    };
    if (const eng::Bitmap sheet = firstSheet({"UI_v29/ui_v29_cta_buttons", "UI_v28/ui_v28_cta_buttons"});
        !sheet.empty()) {
        skins._aiCtaGoldSprite = ExtractRectPillSprite(sheet, row(sheet, 0.66f, 1), "AiCtaGold", true);
        skins._aiCtaBlueSprite = ExtractRectPillSprite(sheet, row(sheet, 0.33f, 0.67f), "AiCtaBlue", true);
        skins._aiCtaGreenSprite = ExtractRectPillSprite(sheet, row(sheet, 0, 0.34f), "AiCtaGreen", true);
    }
    // Red has a single source sheet, so it can be missing while the other colours exist.
    if (const eng::Bitmap sheet = firstSheet({"UI_v28/ui_v28_cta_buttons"}); !sheet.empty()) {
        skins._aiCtaRedSprite = ExtractRectPillSprite(sheet, row(sheet, 0, 0.34f), "AiCtaRed", true);
    }
    if (const eng::Bitmap sheet = firstSheet({"UI_v29/ui_v29_window_frame", "UI_v28/ui_v28_panel_banner"});
        !sheet.empty()) {
        skins._aiPanelFrameSprite = ExtractRectPillSprite(sheet, row(sheet, 0, 1), "AiPanelFrame", false);
    }
    if (const eng::Bitmap sheet =
            firstSheet({"UI_v29/ui_v29_hud_round_buttons", "UI_v28/ui_v28_hud_round_buttons"});
        !sheet.empty()) {
        const int w = sheet.width, h = sheet.height;
        // With y pointing upward, h / 2 to h is the upper half: fire and cyan lie above emerald
        // and gold.
        skins._aiHudFireSprite = ExtractCircularSprite(sheet, {0, h / 2, w / 2, h}, "AiHudFire", false);
        skins._aiHudCyanSprite = ExtractCircularSprite(sheet, {w / 2, h / 2, w, h}, "AiHudCyan", false);
        skins._aiHudEmeraldSprite = ExtractCircularSprite(sheet, {0, 0, w / 2, h / 2}, "AiHudEmerald", false);
        skins._aiHudGoldSprite = ExtractCircularSprite(sheet, {w / 2, 0, w, h / 2}, "AiHudGold", false);
    }
    if (const eng::Bitmap sheet = firstSheet({"UI_v29/ui_v29_joystick", "UI_v28/ui_v28_joystick"});
        !sheet.empty()) {
        skins._aiJoyRingSprite =
            ExtractCircularSprite(sheet, {0, 0, sheet.width / 2, sheet.height}, "AiJoyRing", true);
        skins._aiJoyPuckSprite =
            ExtractCircularSprite(sheet, {sheet.width / 2, 0, sheet.width, sheet.height}, "AiJoyPuck", false);
    }
}

} // namespace

SpriteRef ExtractRectPillSprite(const eng::Bitmap& sheet, const SheetRegion& wanted, std::string_view name,
                                bool isPill) {
    const SheetRegion region = inside(sheet, wanted);
    if (region.x0 >= region.x1 || region.y0 >= region.y1) return {};
    // The region's lower left pixel decides whether the background is treated as white or black,
    // so the shape mustn't cover that corner.
    const eng::Pixel corner = sheet.at(region.x0, region.y0);
    const bool white = darkest(corner) > 205;
    const Box box =
        boxAround(sheet, region, [white](const eng::Pixel& p) { return !isBackground(p, white); });
    if (!box.largerThan(16)) return {};

    // A margin of two pixels gives the flood fill some background to start from. It stays within
    // the region, so the next button on the sheet isn't included.
    const int x0 = std::max(box.minX - 2, region.x0), x1 = std::min(box.maxX + 2, region.x1 - 1);
    const int y0 = std::max(box.minY - 2, region.y0), y1 = std::min(box.maxY + 2, region.y1 - 1);
    eng::Bitmap crop(x1 - x0 + 1, y1 - y0 + 1);
    for (int y = 0; y < crop.height; ++y) {
        for (int x = 0; x < crop.width; ++x) crop.at(x, y) = sheet.at(x0 + x, y0 + y);
    }
    clearBackground(crop, white);

    const float w = Number(crop.width), h = Number(crop.height);
    const auto rounded = [](float x) { return std::nearbyint(x); };
    SpriteCut cut;
    if (isPill) {
        // A pill's borders derive from its height alone, since its round ends scale with that and
        // not with its length. pixelsPerUnit grows along with them, so the ratio hardly depends on
        // the sheet's resolution: a height of 110 gives 53 pixels at 500, a height of 220 gives
        // 106 at 1000.
        cut.border = {rounded(0.48f * h), rounded(0.24f * h), rounded(0.48f * h), rounded(0.24f * h)};
        cut.pixelsPerUnit = std::max(100.0f, h / 22 * 100);
    } else {
        cut.border = {rounded(0.14f * w), rounded(0.16f * h), rounded(0.14f * w), rounded(0.3f * h)};
        cut.pixelsPerUnit = std::max(100.0f, h / 520 * 100);
    }
    return CutSprite(crop, name, cut);
}

SpriteRef ExtractCircularSprite(const eng::Bitmap& sheet, const SheetRegion& wanted, std::string_view name,
                                bool translucentDarkWell) {
    const SheetRegion whole = inside(sheet, wanted);
    // Trims 2% from every side, 10 pixels of a region 500 wide, so stray pixels at the seam to a
    // neighbour can't stretch the box.
    const int ix = nearest(0.02f * Number(whole.x1 - whole.x0)),
              iy = nearest(0.02f * Number(whole.y1 - whole.y0));
    const SheetRegion region{whole.x0 + ix, whole.y0 + iy, whole.x1 - ix, whole.y1 - iy};
    // Expects a black background; there is no test for a white one here.
    const Box box = boxAround(sheet, region, [](const eng::Pixel& p) { return brightest(p) >= 29; });
    if (!box.largerThan(20)) return {};

    const float cx = Number(box.minX + box.maxX) / 2, cy = Number(box.minY + box.maxY) / 2;
    const int width = box.maxX - box.minX, height = box.maxY - box.minY;
    // If the box isn't square, the translucent kind takes the longer side and keeps the whole
    // ring, while the others take the shorter one and leave out what sticks out. A box of 200 by
    // 190 gives 100 or about 96.
    const float radius = translucentDarkWell ? 0.5f * Number(std::max(width, height))
                                             : 0.505f * Number(std::min(width, height));
    eng::Bitmap out(224, 224);
    for (int j = 0; j < 224; ++j) {
        for (int i = 0; i < 224; ++i) {
            // 111.5 is the middle of pixels 0 to 223, so the first maps to exactly -1 and the last
            // to 1.
            const float nx = (Number(i) - 111.5f) / 111.5f, ny = (Number(j) - 111.5f) / 111.5f;
            const float d = std::sqrt(nx * nx + ny * ny);
            if (d >= 0.992f) continue;
            // The sampled circle may reach past the sheet when the shape lies close to its edge,
            // hence the clamping.
            eng::Pixel p = sheet.at(eng::clampLow(nearest(cx + radius * nx), 0, sheet.width - 1),
                                    eng::clampLow(nearest(cy + radius * ny), 0, sheet.height - 1));
            const float light = Number(brightest(p));
            // The rim fades out over the last 0.03 of the radius, about three pixels.
            float alpha = clamp01((0.992f - d) * 34);
            if (translucentDarkWell) {
                // In the outer ring, dark pixels fade with their brightness, so a light of 45
                // halves the alpha. Dark pixels near the centre keep 78%, which lets the scene
                // shine through.
                if (d > 0.88f) alpha *= std::min(light / 90, 1.0f);
                if (light < 105 && d < 0.64f) alpha *= 0.78f;
            } else if (d > 0.85f && light <= 43) {
                // Removes dark background caught inside the rim: a light of 16 vanishes and 30 is
                // halved. At 44 the factor would reach 1, so there is no visible step to the
                // untouched pixels.
                alpha *= clamp01((light - 16) / 28);
            }
            p.a = alphaByte(alpha);
            out.at(i, j) = p;
        }
    }
    return CutSprite(out, name);
}

const AiUiSkins& EnsureAiUiV28SkinsLoaded() {
    // The static's initialiser runs once, even with several threads calling. After an exception
    // the sprites cut so far are kept, the others stay null, and no later call tries again.
    static const AiUiSkins* const skins = [] {
        auto* made = new AiUiSkins; // never destroyed, like all procedural sprites
        try {
            cutSkins(*made);
        } catch (const std::exception& error) {
            eng::logWarning("[UI_v29] AI UI skin slicing fallback: {}", error.what());
        }
        return made;
    }();
    return *skins;
}

std::vector<SpriteRef> GetV525SlicedSkyIslandSprites() {
    // Kept between calls, but filled once the sheet has loaded. Until then callers get an empty
    // list and the next call tries again.
    static auto* const islands = new std::vector<SpriteRef>;
    if (islands->size() == 6 && islands->front()) return *islands;

    constexpr std::string_view name = "ui_v512_lumivex_5islands";
    eng::Ref<eng::Texture> sheet = eng::resourceTexture(UiArtPath(name));
    if (!sheet || sheet->width() < 64 || sheet->height() < 64) return {};
    // Fractions of the sheet, so a picture of another resolution works too. On 1600 x 900 the
    // first region starts at (620, 540) and measures 294 x 340.
    static constexpr eng::Rect regions[] = {
        {0.3875f, 0.6f, 0.18375f, 0.3777778f},          {0.03f, 0.6266667f, 0.16875f, 0.2888889f},
        {0.75625f, 0.5866666f, 0.1575f, 0.3088889f},    {0.5825f, 0.4488889f, 0.15375f, 0.3022222f},
        {0.203125f, 0.4488889f, 0.178125f, 0.2911111f}, {0.755f, 0.14f, 0.18f, 0.3577778f}};
    const int w = sheet->width(), h = sheet->height();
    islands->clear();
    for (const eng::Rect& region : regions) {
        // The start leaves at least 4 pixels to the far edge, so the limits for width and height
        // below can't cross.
        const int x = eng::clampLow(nearest(region.x * Number(w)), 0, w - 4),
                  y = eng::clampLow(nearest(region.y * Number(h)), 0, h - 4);
        const int width = eng::clampLow(nearest(region.width * Number(w)), 4, w - x);
        const int height = eng::clampLow(nearest(region.height * Number(h)), 4, h - y);
        islands->push_back(eng::Sprite::create(sheet, {Number(x), Number(y), Number(width), Number(height)}));
    }
    return *islands;
}

} // namespace lumivex
