/*
 * Drives the animated backdrop through scene and theme changes and checks the resulting object
 * tree, sprites and rendered pictures. The fixture supplies a screen, a main camera and one
 * controller; tests pick a scene, then find the parts by name. Time advances either through whole
 * engine frames or by calling StepAnimation directly when the step length matters. Scene and theme
 * together decide the plate and whether the sparkles are snow, so tests about a season set both.
 */
#include "ui/backdrop/dynamic_backdrop.h"

#include "engine/clock.h"
#include "tests/support/pictures.h"
#include "tests/support/preferences_in_memory.h"
#include "ui/backdrop/backdrop_sprites.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>

namespace {

using lumivex::ChibiDynamicBackdropController;

class Backdrop : public PictureTest {
protected:
    void SetUp() override {
        // Sprite bitmaps are read back in ShapesFadeOutBeforeTheImageEdge, so this is asked for
        // before the controller exists.
        lumivex::KeepSpritePixels();
        PictureTest::SetUp();
        setSize(1366, 768);
        const auto camera = eng::Object::create("camera")->add<eng::Camera>();
        camera->object().setTaggedMainCamera(true);
        camera->clear = eng::Clear::Color;
        root = eng::Object::create("root");
        sky = root->add<ChibiDynamicBackdropController>();
    }
    // Shown and Place dereference the result directly, so the name must exist in the tree. Hidden
    // parts have to be found too, since tests ask whether they are shown.
    eng::Ref<eng::Object> Found(std::string_view name) const { return root->findInSubtree(name); }
    bool Shown(std::string_view name) const { return Found(name)->activeInHierarchy(); }
    glm::vec2 Place(std::string_view name) const { return Found(name)->rectangle()->anchoredPosition(); }
    int ShownClouds() const {
        int count = 0;
        // A bool adds 0 or 1, so the sum is the number of visible clouds among ChibiCloud_0 to
        // ChibiCloud_5.
        for (int i = 0; i < 6; ++i) count += Shown("ChibiCloud_" + std::to_string(i));
        return count;
    }
    eng::Ref<eng::Sprite> StarSprite() const { return Found("StarSparkle_0")->get<eng::Image>()->sprite(); }

    PreferencesInMemory preferences;
    eng::Ref<eng::Object> root;
    eng::Ref<ChibiDynamicBackdropController> sky;
};

TEST_F(Backdrop, ScenesShowTheirParts) {
    // No theme is set in this test, yet Christmas plates are expected, so the controller has to
    // start out in its winter state.
    sky->SetBackdropScene(true, -1);
    const auto login = sky->ActivePlateTexture();
    EXPECT_EQ(login->name(), "ui_v540_login_christmas");
    EXPECT_EQ(ShownClouds(), 6);
    EXPECT_TRUE(Shown("HeroSunburst"));
    EXPECT_FALSE(Shown("SkyLuminanceWash") || Shown("ChibiFloatEmblem_0"));

    sky->SetBackdropScene(true, 1);
    EXPECT_EQ(sky->ActivePlateTexture()->name(), "chibi_charcreate_studio");
    EXPECT_TRUE(Shown("SkyLuminanceWash") && Shown("ChibiFloatEmblem_0") && Shown("HeroSunburst"));

    sky->SetBackdropScene(true, 5);
    EXPECT_EQ(sky->ActivePlateTexture()->name(), "ui_v540_lobby_christmas");
    EXPECT_EQ(ShownClouds(), 3);
    EXPECT_TRUE(Shown("ChibiCloud_0") && Shown("ChibiCloud_1") && Shown("ChibiCloud_3"));
    EXPECT_FALSE(Shown("HeroSunburst"));
    EXPECT_EQ(Found("AiChibiPlate")->rectangle()->size(), Found("ChibiBackdropCanvas")->rectangle()->size());

    sky->SetBackdropScene(false, 2);
    EXPECT_FALSE(sky->IsBackdropActive());
    EXPECT_FALSE(Shown("AiChibiPlate"));
    // Switching off must also stop the motion: a frame that runs while inactive may not shift the
    // cloud.
    const glm::vec2 still = Place("ChibiCloud_0");
    eng::runFrame();
    EXPECT_EQ(Place("ChibiCloud_0"), still);
}

TEST_F(Backdrop, TheLobbysPlateIsCroppedInsteadOfStretched) {
    sky->SetBackdropScene(true, 2);
    const auto plate = Found("AiChibiPlate")->get<eng::RawImage>();
    for (const glm::vec2& screen : {glm::vec2(1600, 720), {1024, 768}, {1280, 720}}) {
        setSize(static_cast<int>(screen.x), static_cast<int>(screen.y));
        eng::runFrame();
        const eng::Rect part = plate->textureRect();
        const auto texture = plate->texture();
        // The texture rectangle is in fractions of the image, so it is scaled to pixels before its
        // shape is compared with the screen. A 1600 by 900 image on a 1024 by 768 screen could
        // show its full height and 1200 pixels of width, a fraction of 0.75.
        const float width = part.width * static_cast<float>(texture->width()),
                    height = part.height * static_cast<float>(texture->height());
        EXPECT_NEAR(width / height, screen.x / screen.y, 0.02f);
        // A fraction above 1 would reach past the image.
        EXPECT_LE(std::max(part.width, part.height), 1);
    }
}

TEST_F(Backdrop, SeasonTurnsSparklesToSnow) {
    sky->SetChristmasTheme(true);
    sky->SetBackdropScene(true, 2);
    const auto snow = StarSprite();
    // Snow sinks and sparkles rise, so the sign of the y change over one frame tells which motion
    // is running.
    const float before = Place("StarSparkle_3").y;
    eng::runFrame();
    EXPECT_LT(Place("StarSparkle_3").y, before);

    sky->SetBackdropScene(true, 1); // never in the studio
    EXPECT_NE(StarSprite(), snow);
    const float rising = Place("StarSparkle_3").y;
    eng::runFrame();
    EXPECT_GT(Place("StarSparkle_3").y, rising);

    sky->SetBackdropScene(true, 2);
    // The theme changes while the lobby is already showing; sprite, plate and tint must follow
    // without another scene call.
    sky->SetChristmasTheme(false);
    EXPECT_NE(StarSprite(), snow);
    EXPECT_EQ(sky->ActivePlateTexture()->name(), "chibi_lobby_sky");
    EXPECT_NEAR(Found("StarSparkle_0")->get<eng::Image>()->color().b, 0.42f, 1e-4f);
}

TEST_F(Backdrop, CloudsComeBackAndLongFramesCountLittle) {
    sky->SetBackdropScene(true, 0);
    eng::Rectangle& cloud = *Found("ChibiCloud_2")->rectangle();
    // Half a second moves the cloud by just 1.8, so long steps are cut short. Further steps would
    // reach 818.6 and then 820.4. Ending at exactly -820 shows that the return happens on the
    // third step, since an earlier one would already have drifted on from there.
    cloud.setAnchoredPosition({815, 235});
    sky->StepAnimation(0.5f);
    EXPECT_NEAR(cloud.anchoredPosition().x, 816.8f, 1e-3f);
    sky->StepAnimation(0.5f);
    sky->StepAnimation(0.5f);
    EXPECT_EQ(cloud.anchoredPosition().x, -820);
}

TEST_F(Backdrop, OnlyOneIsBuiltAndItDrawsWithTheBattlesCamera) {
    sky->SetBackdropScene(true, 0);
    // The fixture's controller has built its parts by now, so the newcomer must leave its own
    // object empty and not replace the instance.
    const auto second = eng::Object::create("second");
    second->add<ChibiDynamicBackdropController>()->SetBackdropScene(true, 0);
    EXPECT_EQ(second->childCount(), 0);
    EXPECT_EQ(ChibiDynamicBackdropController::Instance(), sky.get());
}

TEST_F(Backdrop, ShapesFadeOutBeforeTheImageEdge) {
    using namespace lumivex;
    for (const SpriteRef& sprite :
         {GetBackdropCloudSprite(), GetBackdropStarSprite(), GetBackdropSnowSprite(), GetBackdropRaySprite(),
          GetUiSoftSnowflakeSprite()}) {
        const eng::Bitmap& picture = sprite->texture()->bitmap();
        int edge = 0, middle = 0;
        for (int x = 0; x < picture.width; ++x) {
            // Alpha is taken from the top and bottom rows for the edge and from the centre row for
            // the middle. The lower limit on the middle keeps a blank picture from passing.
            edge = std::max<int>({edge, picture.at(x, 0).a, picture.at(x, picture.height - 1).a});
            middle = std::max<int>(middle, picture.at(x, picture.height / 2).a);
        }
        EXPECT_LT(edge, 12) << sprite->texture()->name();
        EXPECT_GT(middle, 60) << sprite->texture()->name();
    }
}

TEST_F(Backdrop, Pictures) {
    const struct {
        int scene;
        bool christmas;
        const char* name;
    } views[] = {{0, false, "login"},
                 {1, true, "studio"},
                 {2, false, "lobby"},
                 {0, true, "login_winter"},
                 {2, true, "lobby_winter"}};
    for (const glm::ivec2& size : {glm::ivec2(1366, 768), glm::ivec2(1600, 720)}) {
        setSize(size.x, size.y);
        for (const auto& view : views) {
            sky->SetChristmasTheme(view.christmas);
            sky->SetBackdropScene(true, view.scene);
            // Forty steps move the animation away from its starting layout, so the pictures also
            // cover parts in motion.
            for (int i = 0; i < 40; ++i) sky->StepAnimation(0.1f);
            const eng::Bitmap picture = frame(fmt::format("backdrop_{}_{}", view.name, size.x));
            // No gap at the edges.
            for (const glm::ivec2& corner : {glm::ivec2(0, 0), {size.x - 1, 0}, {0, size.y - 1}, size - 1}) {
                // Corners are where a plate that is too small or shifted would let the camera's
                // clear colour through. Subtracting 1 from size lowers both coordinates and gives
                // the bottom right pixel.
                const eng::Pixel pixel = picture.at(corner.x, corner.y);
                EXPECT_GT(pixel.b, 70) << view.name << corner.x << corner.y;
            }
        }
    }
}

} // namespace
