/*
 * Checks how pictures in an archive become textures, sprites and raw pixels. Add writes a picture
 * into a package on disk and mounts it again, after which the library under test loads it by path.
 * The expected rectangles tell which part of the picture a sprite shows, as left, bottom, width
 * and height, with y counted from the bottom. Loaded textures are shared between calls, so several
 * tests ask twice for the same path.
 */
#include "content/sprites/sprite_library.h"

#include "content/archive_store.h"
#include "settings/player_settings.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tools/sample_content/package.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

constexpr eng::Pixel kInk{200, 100, 50, 255};

class Sprites : public testing::Test {
protected:
    // The package keeps its earlier pictures and is written anew as a whole, so a test can add
    // several. The old readers go before mounting, so that the new ones cover the file just
    // written.
    void Add(const std::string& path, const eng::Bitmap& picture) {
        package.Image(path, picture);
        package.Write(eng::files::packageFolder());
        archives.DisposePdeReaders();
        archives.MountPdeArchivesIfPresent();
    }
    /// An image with one block of colour.
    static eng::Bitmap Block(int width, int height, int left, int bottom, int size) {
        eng::Bitmap picture(width, height);
        for (int y = bottom; y < bottom + size; ++y) {
            for (int x = left; x < left + size; ++x) picture.at(x, y) = kInk;
        }
        return picture;
    }

    // Members are built from top to bottom and destroyed in reverse. The library is constructed
    // with the archives, so it has to stay below them.
    GameFolders folders;
    PreferencesInMemory stored;
    sample::Package package;
    ArchiveStore archives;
    SpriteLibrary sprites{archives};
};

TEST_F(Sprites, TexturesAreMadeOncePerPathAndOptions) {
    Add("ui/a.tga", eng::Bitmap(64, 32, kInk));
    const auto texture = sprites.LoadTexture("ui/a.tga");
    ASSERT_TRUE(texture);
    // Case, backslashes and a leading slash don't matter to the cache, but the options are part of
    // its key.
    EXPECT_EQ(sprites.LoadTexture("/UI\\A.tga"), texture);
    EXPECT_NE(sprites.LoadTexture("ui/a.tga", {.maxDim = 16}), texture);
    // The longer side shrinks from 64 to 16, and the height follows from 32 to 8.
    EXPECT_EQ(sprites.LoadTexture("ui/a.tga", {.maxDim = 16})->height(), 8);
    EXPECT_FALSE(sprites.LoadTexture("ui/b.tga"));
    EXPECT_FALSE(sprites.LoadTexture(" "));
}

TEST_F(Sprites, FilteringFollowsThePlayersQuality) {
    Add("mesh/scene/a.dds", eng::Bitmap(8, 8, kInk));
    LumivexSettings& settings = LumivexSettings::Instance();
    const int before = settings.GraphicsQuality;
    settings.GraphicsQuality = 4;
    const auto texture = sprites.LoadTexture("mesh/scene/a.dds", {.mipChain = true});
    // The settings are shared by the whole process, so the old quality returns at once. The
    // texture keeps what it was given while loading.
    settings.GraphicsQuality = before;
    EXPECT_EQ(texture->filter(), eng::Filter::Trilinear);
    EXPECT_EQ(texture->anisotropy(), 16);
    EXPECT_FLOAT_EQ(texture->mipBias(), -0.45f);
    // Reaches textures that are already loaded: anisotropy falls from 16 to 4.
    sprites.ApplyRuntimeTextureQuality(2);
    EXPECT_EQ(texture->anisotropy(), 4);
    EXPECT_FLOAT_EQ(texture->mipBias(), 0);
    sprites.DestroyTexturesBelow("mesh/scene/");
    // The handle itself turns empty, and the next load has to make a new texture instead of
    // finding the destroyed one.
    EXPECT_FALSE(texture);
    EXPECT_TRUE(sprites.LoadTexture("mesh/scene/a.dds", {.mipChain = true}));
}

TEST_F(Sprites, AreTrimmedToTheirVisiblePixels) {
    Add("ui/a.tga", Block(64, 64, 5, 5, 10));
    Add("ui/empty.tga", eng::Bitmap(20, 10));
    // The block covers 5 to 14 on both axes; a margin of 1 makes that 4 to 15, hence a size of 12.
    EXPECT_EQ(sprites.LoadTrimmedUiSprite("ui/a.tga", 1)->rect(), (eng::Rect{4, 4, 12, 12}));
    EXPECT_EQ(sprites.LoadTrimmedUiSprite("ui/a.tga", 2)->rect(), (eng::Rect{3, 3, 14, 14}))
        << "after the texture has released its pixels";
    // With nothing visible there are no bounds to trim to, so the whole picture remains.
    EXPECT_EQ(sprites.LoadTrimmedUiSprite("ui/empty.tga")->rect(), (eng::Rect{0, 0, 20, 10}));
}

TEST_F(Sprites, MapArtworkLosesItsBars) {
    eng::Bitmap bars(200, 100, {0, 0, 0, 255});
    for (int y = 20; y < 80; ++y) {
        for (int x = 0; x < 200; ++x) bars.at(x, y) = kInk;
    }
    Add("ui/a.tga", bars);
    Add("ui/framed.tga", eng::Bitmap(306, 172));
    Add("ui/black.tga", eng::Bitmap(10, 10, {0, 0, 0, 255}));
    // Rows 0 to 19 and 80 to 99 are black, which leaves 60 rows starting at 20.
    EXPECT_EQ(sprites.LoadMapPreviewArtworkSprite("ui/a.tga")->rect(), (eng::Rect{0, 20, 200, 60}));
    EXPECT_EQ(sprites.LoadMapPreviewArtworkSprite("ui/framed.tga")->rect(), (eng::Rect{0, 0, 306, 172}));
    // Never beyond the image.
    EXPECT_EQ(sprites.LoadMapPreviewArtworkSprite("ui/black.tga")->rect(), (eng::Rect{0, 0, 10, 10}));
}

TEST_F(Sprites, DigitsAreCutFromTheirStrip) {
    Add("ui/digits.tga", eng::Bitmap(300, 20, kInk));
    // Ten digits of 30 pixels each. Digit 12 is held at the last one, 9 * 30 = 270. A count of 0
    // is taken as one slice, and 301 slices of 300 pixels would have no width, so there is no
    // sprite.
    EXPECT_EQ(sprites.LoadSlicedDigitSprite("ui/digits.tga", 12, 10)->rect(), (eng::Rect{270, 0, 30, 20}));
    EXPECT_EQ(sprites.LoadSlicedDigitSprite("ui/digits.tga", 0, 0)->rect(), (eng::Rect{0, 0, 300, 20}));
    EXPECT_FALSE(sprites.LoadSlicedDigitSprite("ui/digits.tga", 0, 301));
}

TEST_F(Sprites, BuiltInImagesReplaceMissingOnes) {
    // Found by the bare name "star", whatever folder and extension the request has.
    folders.Package("resources/CustomIcons/star.png", eng::encodePng(eng::Bitmap(12, 12, kInk)));
    const auto whole = sprites.LoadUiSprite("ui/any/star.tga");
    ASSERT_TRUE(whole);
    EXPECT_EQ(sprites.LoadUiSprite("ui/any/star.tga"), whole);
    const auto sliced = sprites.LoadUiSprite("ui/any/star.tga", {4, 4, 4, 4});
    ASSERT_TRUE(sliced);
    EXPECT_EQ(sliced->border(), (eng::Border{4, 4, 4, 4}));
    EXPECT_FALSE(sprites.LoadUiSprite("ui/any/moon.tga"));
}

TEST_F(Sprites, RawPixelsShrinkWithoutMixing) {
    eng::Bitmap picture(3, 100, kInk);
    picture.at(0, 99) = {1, 2, 3, 255};
    Add("ui/a.tga", picture);
    const eng::Bitmap small = sprites.LoadRawPixels("ui/a.tga", 10);
    // The height shrinks tenfold; a width of 3 would fall below one pixel and is held at 1.
    EXPECT_EQ(small.width, 1);
    EXPECT_EQ(small.height, 10);
    EXPECT_EQ(small.at(0, 0), kInk);
    EXPECT_EQ(sprites.LoadRawPixels("ui/a.tga").at(0, 99), (eng::Pixel{1, 2, 3, 255}));
    EXPECT_TRUE(sprites.LoadRawPixels("ui/b.tga").empty());
}

} // namespace
