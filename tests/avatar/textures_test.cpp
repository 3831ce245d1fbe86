/*
 * Checks how part textures are coloured and how finished ones are kept. The tinting tests run
 * TintPixels on small bitmaps, which it changes in place, and compare the result with fixed pixels
 * or with a pixel by pixel run. The cache tests fill a CompositedTextures beyond its limits and
 * look at which names can still be found. There a texture counts as worn as long as the test holds
 * a reference to it, so dropping references is what makes entries evictable.
 */
#include "avatar/textures/composited_textures.h"
#include "avatar/textures/tinting.h"

#include <gtest/gtest.h>

#include <limits>

namespace lumivex {
namespace {

TEST(Tinting, PutsColoursWhereTheMaskSays) {
    struct Case {
        eng::Pixel art, mask;
        eng::Color tint;
        int count;
        eng::Pixel body, face;
    };
    // Only the first row changes its art. The others pin down what leaves it alone: a middle grey
    // tint, an empty mask, a green mask with just one colour, a count of zero, transparent art,
    // and white on white.
    const Case cases[] = {
        {{128, 128, 128, 255}, {255, 0, 0, 255}, {1, 0, 0}, 1, {255, 0, 0, 255}, {255, 1, 1, 255}},
        {{90, 60, 30, 255}, {255, 0, 0, 255}, {0.5f, 0.5f, 0.5f}, 1, {90, 60, 30, 255}, {90, 60, 30, 255}},
        {{90, 60, 30, 255}, {0, 0, 0, 255}, {1, 0, 0}, 1, {90, 60, 30, 255}, {90, 60, 30, 255}},
        {{90, 60, 30, 255}, {0, 255, 0, 255}, {1, 0, 0}, 1, {90, 60, 30, 255}, {90, 60, 30, 255}},
        {{90, 60, 30, 255}, {255, 0, 0, 255}, {1, 0, 0}, 0, {90, 60, 30, 255}, {90, 60, 30, 255}},
        {{90, 60, 30, 0}, {255, 0, 0, 255}, {1, 0, 0}, 1, {90, 60, 30, 0}, {90, 60, 30, 0}},
        {{255, 255, 255, 255}, {255, 0, 0, 255}, {1, 1, 1}, 1, {255, 255, 255, 255}, {255, 255, 255, 255}},
    };
    for (const Case& c : cases) {
        AvatarPartSpec spec;
        spec.ColorCount = c.count;
        spec.C1 = c.tint;
        for (const auto& [mode, expected] : {std::pair(TintMode::Body, c.body), {TintMode::Face, c.face}}) {
            // The mask is half as wide and high as the art, so reading pixel (3, 3) also checks
            // that it is stretched to fit. Each mode needs fresh art.
            eng::Bitmap art(4, 4, c.art);
            TintPixels(art, eng::Bitmap(2, 2, c.mask), spec, mode);
            const eng::Pixel got = art.at(3, 3);
            // Colour may be off by 3 in total over the three channels, which leaves room for
            // rounding; alpha must match exactly.
            EXPECT_LE(
                std::abs(got.r - expected.r) + std::abs(got.g - expected.g) + std::abs(got.b - expected.b), 3)
                << int{got.r} << " " << int{got.g} << " " << int{got.b};
            EXPECT_EQ(got.a, expected.a);
        }
    }
}

TEST(Tinting, SurvivesHostileColours) {
    AvatarPartSpec spec;
    // A count this large must not be used as a loop or index bound. The two calls below only have
    // to return, as their pixels aren't checked.
    spec.ColorCount = 2'000'000'000;
    spec.C1 = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), -1e30f};
    spec.C2 = {1e30f, 0, 0};
    eng::Bitmap art(2, 2, {100, 100, 100, 255});
    TintPixels(art, eng::Bitmap(2, 2, {255, 255, 0, 255}), spec, TintMode::Body);
    TintPixels(art, eng::Bitmap(2, 2, {255, 255, 0, 255}), spec, TintMode::Face);
    // Keys limit huge values to 999 and print three decimals, so 206 / 255 = 0.8078 becomes 0.808,
    // while a small negative value stays as it is.
    EXPECT_EQ(ColorKey(spec.C2), "RGBA(999.000, 0.000, 0.000, 1.000)");
    EXPECT_EQ(ColorKey({206 / 255.0f, 165 / 255.0f, -0.25f}), "RGBA(0.808, 0.647, -0.250, 1.000)");
}

TEST(Tinting, FlatAreasGiveTheSamePixelsAsSingleOnes) {
    AvatarPartSpec spec;
    spec.ColorCount = 1;
    spec.C1 = {1, 0.2f, 0};
    // Blocks that are flat, empty, flat with an uneven mask and uneven themselves, then a partial one.
    eng::Bitmap art(4 * kPixelBlock + 3, 1, {120, 120, 120, 255}), mask(art.width, 1, {255, 0, 0, 255});
    std::fill_n(&art.at(kPixelBlock, 0), kPixelBlock, eng::Pixel{9, 9, 9, 0});
    // The odd pixel is the last of its block here and the first of its block in the next line, so
    // a flatness test that looks at only one end would fail.
    mask.at(3 * kPixelBlock - 1, 0).r = 40;
    art.at(3 * kPixelBlock, 0).a = 0;

    eng::Bitmap tinted = art;
    TintPixels(tinted, mask, spec, TintMode::Body);
    for (int x = 0; x < art.width; ++x) {
        // A bitmap of one pixel serves as the reference, and the match must be exact, without the
        // tolerance used above.
        eng::Bitmap single(1, 1, art.at(x, 0));
        TintPixels(single, eng::Bitmap(1, 1, mask.at(x, 0)), spec, TintMode::Body);
        EXPECT_EQ(tinted.at(x, 0), single.at(0, 0)) << x;
    }
}

TEST(CompositedTextures, EvictsUnusedTextures) {
    CompositedTextures cache;
    // Room for three textures of 64 * 64 * 4 = 16384 bytes.
    cache.SetLimits({.TotalBytes = 3 * 64 * 64 * 4});
    const auto texture = [] { return eng::Texture::create(eng::Bitmap(64, 64)); };
    const auto worn = texture();
    cache.Keep("worn", worn.get());
    for (int i = 0; i < 10; ++i) {
        // The temporary reference ends with this statement, so from then on nothing but the cache
        // knows the texture.
        cache.Keep("edit" + std::to_string(i), texture().get());
        // Looking it up in capitals shows that names ignore case, and each lookup also marks the
        // entry as recently used. A miss is accepted in the last round.
        EXPECT_TRUE(cache.Find("EDIT0") || i > 8) << "asked for all the time";
        EXPECT_LE(cache.Bytes(), 3u * 64 * 64 * 4);
    }
    EXPECT_EQ(cache.Find("worn"), worn);
    EXPECT_FALSE(cache.Find("edit5"));
    // The test still holds its reference here, so the cache must notice the destruction itself
    // instead of relying on the reference being gone.
    eng::destroyNow(worn.get());
    EXPECT_FALSE(cache.Find("worn"));

    auto shared = texture();
    for (const char* name : {"one name", "another"}) cache.Keep(name, shared.get());
    EXPECT_EQ(cache.Bytes(), 3u * 64 * 64 * 4) << "two names of one texture cost no third one its place";
    shared = {};
    // With the last outside reference gone, four newer textures are enough to push the shared one
    // out.
    for (int i = 0; i < 4; ++i) cache.Keep("later" + std::to_string(i), texture().get());
    EXPECT_FALSE(cache.Find("another"));
}

TEST(CompositedTextures, UnusedTexturesHaveALimitOfTheirOwn) {
    CompositedTextures cache;
    cache.SetLimits({.UnusedBytes = 64 * 64 * 4});
    std::vector<eng::Ref<eng::Texture>> worn;
    for (const char* name : {"first", "second", "third", "fourth"})
        cache.Keep(name, worn.emplace_back(eng::Texture::create(eng::Bitmap(64, 64))).get());
    EXPECT_EQ(cache.Bytes(), 4u * 64 * 64 * 4);

    worn.resize(1);
    // Eviction happens in Keep, not when references are dropped. The new texture is still held by
    // its temporary while Keep runs, so "fourth" alone fills the limit of 16384 bytes exactly.
    cache.Keep("small", eng::Texture::create(eng::Bitmap(1, 1)).get());
    EXPECT_TRUE(cache.Find("first")) << "still worn";
    EXPECT_FALSE(cache.Find("second"));
    EXPECT_FALSE(cache.Find("third"));
    EXPECT_TRUE(cache.Find("fourth")) << "the newest unused one";

    cache.DropUnused();
    EXPECT_EQ(cache.Bytes(), 64u * 64 * 4);
    EXPECT_TRUE(cache.Find("first"));
}

} // namespace
} // namespace lumivex
