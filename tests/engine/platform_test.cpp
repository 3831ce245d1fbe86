/*
 * Tests the layer between the engine and the system: frame timing, the life of a run from start to
 * exit code, and what the screen shows across resizing, hiding and a lost graphics context. The
 * Run tests call run() with a small scene or none and judge it by its exit code, the log and what
 * components left in static members, since the components are gone by then. The Screen tests drive
 * single frames themselves and look at pixels.
 */
#include "engine/platform.h"

#include "engine/display.h"
#include "engine/input.h"
#include "engine/log.h"
#include "engine/mesh.h"
#include "engine/platform/window.h"
#include "engine/scene/frame_hooks.h"
#include "engine/sound.h"
#include "engine/store.h"
#include "engine/task.h"
#include "engine/ui.h"
#include "tests/support/expected_failures.h"
#include "tests/support/pictures.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <utility>
#include <vector>

namespace {

using namespace eng;
using testing::HasSubstr;

TEST(FramePacer, KeepsAnEvenRateAndIgnoresLongStalls) {
    window::FramePacer pace;
    std::int64_t now = 1000;
    const auto frame = [&](std::int64_t work) {
        now += work;
        const std::int64_t wait = pace.wait(now, 100);
        now += wait;
        return wait;
    };
    frame(0);
    const std::int64_t start = now;
    // The frames are due at 100, 200, 300 and 400. The second one ends at 230 and does not wait,
    // the third ends at 270 and waits only 30, so the rhythm is back by 300.
    for (const int work : {30, 130, 40, 10}) frame(work);
    EXPECT_EQ(now - start, 400) << "a late frame is made up for";
    frame(5000);
    frame(0);
    // If the 5000 were made up for as well, this frame would not wait at all.
    EXPECT_EQ(frame(20), 80) << "a long stop is not";
    EXPECT_EQ(pace.wait(now, 0), 0);
}

TEST(Pace, EndsAtTheDisplaysRate) {
    struct Case {
        const char* name;
        int verticalSync, target, display;
        window::Pace expected;
    };
    // The flag is set where the display sets the pace, and the rate is then 5 percent above the
    // display's: 60 gives 63, and 90 gives 94.5, rounded to 95. A lower target is kept as it is,
    // vertical sync overrides the target, and without a known display rate only the target counts.
    for (const Case& c : {Case{"120 wanted at 60 Hz", 0, 120, 60, {true, 63}},
                          Case{"120 wanted at 120 Hz", 0, 120, 120, {true, 126}},
                          Case{"30 wanted at 60 Hz", 0, 30, 60, {false, 30}},
                          Case{"unlimited at 90 Hz", 0, -1, 90, {true, 95}},
                          Case{"a display of unknown rate", 0, 120, 0, {false, 120}},
                          Case{"unlimited without a display", 0, -1, 0, {false, 0}},
                          Case{"vertical sync", 1, 30, 60, {true, 63}}}) {
        Display wanted;
        wanted.verticalSync = c.verticalSync;
        wanted.targetFrameRate = c.target;
        EXPECT_EQ(window::paceFor(wanted, c.display), c.expected) << c.name;
    }
}

struct Farewell : Component {
    static inline std::string said;
    void update() override {
        quit(3);
        quit(4);
    }
    void destroyedNow() override {
        said += "destroyed, ";
        // The task goes on after the component is gone, so it captures nothing and touches only
        // the static string.
        auto goodbye = []() -> Task<> {
            co_await delayMs(30);
            said += "goodbye";
        };
        runBackground(goodbye);
    }
};

TEST(Run, EndsTheSceneThenWaitsForBackgroundTasks) {
    const TempFolder folder;
    StartOptions options;
    options.offscreen = true;
    options.dataFolder = folder.path();
    options.picture = folder / "last.png";
    options.width = 320;
    options.height = 180;
    // The string is complete only if run() waited for the 30 ms task, which starts while the scene
    // is being taken down.
    EXPECT_EQ(run(options, [] { Object::create("o")->add<Farewell>(); }), 3) << "the first quit counts";
    EXPECT_EQ(Farewell::said, "destroyed, goodbye");
    const Bitmap picture = decodeBitmap(files::read(options.picture).value_or(Bytes()));
    EXPECT_EQ(picture.width, 320);
    EXPECT_EQ(picture.height, 180);
}

/// Speaks into the microphone before, during and after a stay in the background.
struct Speaker : Component {
    static inline std::vector<int> positions;
    bool started = false, resumed = false;

    static void speak() {
        microphone::feedTest(std::vector<float>(100, 0.5f));
        positions.push_back(microphone::position("Test"));
    }
    void update() override {
        // Third and last recording, one update after the resume; it must count again and bring the
        // position to 200.
        if (resumed) {
            speak();
            quit();
        }
        // Lets only the first update go on to start the microphone and ask for the pause.
        if (std::exchange(started, true)) return;
        microphone::start("Test", 1, 16'000);
        speak();
        feed::pause(true);
    }
    void pauseChanged(bool paused) override {
        // Ends the pause as soon as it is announced, which leads to a second call with false.
        if (paused) return feed::pause(false);
        // The sound goes on only after this callback.
        speak();
        resumed = true;
    }
};

TEST(Run, RecordsNothingInTheBackground) {
    const TempFolder folder;
    StartOptions options;
    options.offscreen = true;
    options.dataFolder = folder.path();
    microphone::setTestDevice();
    EXPECT_EQ(run(options, [] { Object::create("o")->add<Speaker>(); }), 0);
    // The middle value has not moved: the 100 samples fed before the sound resumed were dropped.
    EXPECT_EQ(Speaker::positions, (std::vector{100, 100, 200}));
    microphone::setTestDevice(false);
}

TEST(Run, ReportsStartupErrors) {
    ExpectEngineFailure("no content");
    const TempFolder folder;
    const LogCapture log;
    StartOptions options;
    options.offscreen = true;
    options.dataFolder = folder.path();
    options.frames = 1;
    EXPECT_EQ(run(options, [] { throw std::runtime_error("no content"); }), 1);
    EXPECT_THAT(log.text(), HasSubstr("no content"));
    // The scene is fine this time, but the picture's folder does not exist. Failing to write it
    // must also end in exit code 1.
    options.picture = folder / "missing/last.png";
    EXPECT_EQ(run(options, nullptr), 1);
    EXPECT_THAT(log.text(), HasSubstr("missing/last.png"));
}

TEST(Run, RefusesADataFolderThatIsInUse) {
    const TempFolder folder;
    // Keeps the database of this folder open during the run, as a second copy of the game would.
    // Declared after the folder, it is closed before the folder goes away.
    const Preferences other(folder / "preferences.db");
    const LogCapture log;
    StartOptions options;
    options.offscreen = true;
    options.dataFolder = folder.path();
    options.frames = 1;
    EXPECT_EQ(run(options, [] { ADD_FAILURE() << "the game started"; }), 1);
    EXPECT_THAT(log.text(), HasSubstr("already running"));
}

TEST(Run, SaysThatItRunsOffscreenWhenTheDisplayIsUnusable) {
    stopPlatform();
    // Neither X11 nor Wayland may lead to a real display here. Unlike in the other runs, offscreen
    // is not asked for, so run() has to fall back to it by itself.
    setenv("DISPLAY", "/no/such/display:0", 1);
    unsetenv("WAYLAND_DISPLAY");
    const TempFolder folder;
    const LogCapture log;
    StartOptions options;
    options.dataFolder = folder.path();
    options.frames = 1;
    EXPECT_EQ(run(options, nullptr), 0);
    EXPECT_THAT(log.text(), HasSubstr("running offscreen"));
}

struct Screen : PictureTest {};

TEST_F(Screen, IsNotDrawnWhileHiddenButTheGameStepsOn) {
    struct Counter : Component {
        int updates = 0;
        void update() override { ++updates; }
    };
    const Ref<Camera> camera = Object::create("eye")->add<Camera>();
    const Ref<Counter> counter = camera->object().add<Counter>();
    camera->clear = Clear::Color;
    camera->background = {1, 0, 0, 1};
    frame("hidden_before");
    const int updates = counter->updates;

    camera->background = {0, 1, 0, 1};
    // Makes the engine believe its window is hidden for one frame. The old hook is put back before
    // the checks, so a failing one can't leave it in place.
    const auto hidden = std::exchange(detail::frameHooks().hidden, [] { return true; });
    runFrame();
    detail::frameHooks().hidden = hidden;
    // Still red from the frame before, although the camera has changed to green: nothing was
    // drawn, yet the update below was counted.
    EXPECT_EQ(screenshot().at(9, 9).r, 255);
    EXPECT_EQ(counter->updates, updates + 1);
    EXPECT_EQ(frame("hidden_after").at(9, 9).g, 255);
}

TEST_F(Screen, HasTheSizeItIsGiven) {
    EXPECT_TRUE(headless());
    EXPECT_EQ(screenSize(), glm::ivec2(kWidth, kHeight));
    EXPECT_EQ(displayModeSize(), screenSize());
    EXPECT_EQ(safeArea(), Rect(0, 0, kWidth, kHeight));
    setSafeArea({40, 0, 560, 360});
    EXPECT_EQ(safeArea().x, 40);
    resetSafeArea();
    setResolution(300, 200, true);
    // A width of 0 is ignored, and the 300 x 200 from the line before stays.
    setResolution(0, 200, true);
    EXPECT_EQ(safeArea(), Rect(0, 0, 300, 200));
    const Ref<Camera> camera = Object::create("eye")->add<Camera>();
    camera->clear = Clear::Color;
    camera->background = {1, 0, 0, 1};
    const Bitmap picture = frame("screen_size");
    EXPECT_EQ(picture.width, 300);
    EXPECT_EQ(picture.height, 200);
    // Column 100 of row 150, as rows are 300 pixels long.
    EXPECT_EQ(picture.pixels[150 * 300 + 100].r, 255);
}

TEST_F(Screen, FollowsASplitScreenWithoutDistortion) {
    setResolution(kWidth / 2, kHeight / 2, true);
    window::resizedBySystem({kWidth / 2, kHeight});
    // The resolution was half the window's size. When the window shrinks to half its width, that
    // scale stays, so the width becomes a quarter and the height remains a half.
    EXPECT_EQ(screenSize(), glm::ivec2(kWidth / 4, kHeight / 2));
    const Bitmap picture = frame("split_screen");
    EXPECT_EQ(glm::ivec2(picture.width, picture.height), screenSize());
}

/// On a phone the context may be lost while the app is in the background.
TEST_F(Screen, ALostContextLosesNoTexture) {
    const Ref<Camera> camera = Object::create("eye")->add<Camera>();
    camera->clear = Clear::Color;
    camera->background = {0, 0, 1, 1};
    camera->orthographic = true;
    camera->object().setPosition({0, 0, -5});
    const auto wear = [](float x, const Ref<Texture>& texture) {
        const Ref<Material> look = Material::create("Lumivex/UnlitTexture");
        look->setMainTexture(texture);
        const Ref<Object> object = createShape(Shape::Quad);
        object->get<MeshRenderer>()->setMaterial(look);
        object->setLocalScale(4);
        // At x = -3 and 3, the 4 m wide quads leave a gap from -1 to 1, where the background
        // shows.
        object->setPosition({x, 0, 0});
    };
    const Ref<Texture> readable = Texture::create(Bitmap(8, 8, {255, 0, 0, 255}));
    const Ref<Texture> final = Texture::create(Bitmap(8, 8, {0, 255, 0, 255}), true);
    // A final texture gives up its pixels in main memory, so after a lost context it can't simply
    // be uploaded again like the readable one.
    final->makeFinal();
    wear(-3, readable);
    wear(3, final);
    const Ref<Object> screen = Object::create("screen");
    screen->add<Canvas>();
    Object::create("name", screen)->add<Text>("Đội Xanh", 40);
    Object::create("badge", screen)
        ->add<Image>(Color(1, 1, 1, 1), Sprite::create(final))
        ->rectangle()
        .setAnchoredPosition({0, 120});
    const auto expectAll = [&](const Bitmap& seen) {
        const auto at = [&](float x) {
            const glm::vec3 pixel = camera->worldToScreen({x, 0, 0});
            return seen.at(static_cast<int>(pixel.x), static_cast<int>(pixel.y));
        };
        EXPECT_EQ(at(-3), (Pixel{255, 0, 0, 255}));
        EXPECT_EQ(at(0), (Pixel{0, 0, 255, 255}));
        EXPECT_EQ(at(3), (Pixel{0, 255, 0, 255}));
    };
    const Bitmap before = frame("context_before");
    expectAll(before);
    feed::pause(true);
    // The frame between pause and loss gives the engine its chance to copy final textures back.
    // After the context is lost it would be too late.
    runFrame();
    window::loseContext();
    feed::pause(false);
    const Bitmap after = frame("context_after");
    expectAll(after);
    // Comparing all pixels also covers the text and the sprite, which expectAll does not look at.
    EXPECT_EQ(after.pixels, before.pixels);
    EXPECT_TRUE(final->bitmap().empty()) << "its copy was for the pause only";
    EXPECT_FALSE(final->readable());
    // A pause without a loss must leave the textures intact as well.
    feed::pause(true);
    runFrame();
    feed::pause(false);
    expectAll(frame("context_kept"));
}

} // namespace
