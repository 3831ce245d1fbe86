/*
 * Feeds touches, keys, text and focus changes into the engine's input and checks what the next
 * frame sees. The feed calls only queue events; a step, or input::read() in the last test, takes
 * them in, so each expectation about input comes after one of these. The touches of a frame are
 * squeezed into a short string, which lets one comparison cover fingers and phases together. Input
 * state and display are global, so the fixture resets them.
 */
#include "engine/input.h"

#include "engine/display.h"
#include "engine/input/input_state.h"
#include "engine/object.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using testing::ElementsAre;

struct Input : testing::Test {
    Input() { input::state() = {}; }
    ~Input() override { display() = {}; }
    static void step() { input::state().step(); }
    /// "0B 1M": finger and the first letter of its phase.
    static std::string shown() {
        std::string all;
        for (const Touch& touch : touches()) {
            if (!all.empty()) all += ' ';
            // The phase's number picks the letter, so the string has to follow the order of the
            // enum's values.
            all += std::to_string(touch.finger) + "BMSEC"[static_cast<int>(touch.phase)];
        }
        return all;
    }
};

TEST_F(Input, FingersGoThroughTheirPhases) {
    feed::touch(0, TouchPhase::Began, {10, 20});
    EXPECT_EQ(shown(), "") << "it holds from the next frame on";
    step();
    EXPECT_EQ(shown(), "0B");
    step();
    EXPECT_EQ(shown(), "0S");
    feed::touch(1, TouchPhase::Began, {5, 5});
    feed::touch(0, TouchPhase::Moved, {13, 20});
    // Both moves fall into one frame and add up: from (10, 20) to (15, 21) is a delta of (5, 1).
    feed::touch(0, TouchPhase::Moved, {15, 21});
    step();
    EXPECT_EQ(shown(), "0M 1B");
    EXPECT_EQ(touches()[0].delta, glm::vec2(5, 1));
    feed::touch(0, TouchPhase::Ended, {15, 21});
    feed::touch(1, TouchPhase::Cancelled, {5, 5});
    step();
    EXPECT_EQ(shown(), "0E 1C");
    step();
    EXPECT_EQ(shown(), "");
}

TEST_F(Input, TapsBetweenTwoFramesAreSeenWhole) {
    for (int tap = 0; tap < 2; ++tap) {
        feed::touch(0, TouchPhase::Began, {1, 1});
        // The move gets no frame of its own: a tap shows as a begin and an end, and the second tap
        // waits its turn.
        feed::touch(0, TouchPhase::Moved, {4, 1});
        feed::touch(0, TouchPhase::Ended, {4, 1});
    }
    std::vector<std::string> frames;
    for (int i = 0; i < 5; ++i) {
        step();
        frames.push_back(shown());
    }
    EXPECT_THAT(frames, ElementsAre("0B", "0E", "0B", "0E", ""));
    feed::key(Key::F, true);
    // Press and release before the same step still count as down and held for one frame.
    feed::key(Key::F, false);
    step();
    EXPECT_TRUE(wentDown(Key::F) && held(Key::F));
    step();
    EXPECT_FALSE(wentDown(Key::F) || held(Key::F));
}

TEST_F(Input, AFingerWhoseEndWasLostIsCancelledBeforeItBeginsAgain) {
    feed::touch(0, TouchPhase::Began, {1, 1});
    step();
    // No end came for the first touch, so this begin waits a frame while the old touch is
    // cancelled.
    feed::touch(0, TouchPhase::Began, {9, 9});
    step();
    EXPECT_EQ(shown(), "0C");
    step();
    EXPECT_EQ(shown(), "0B");
    EXPECT_EQ(touches()[0].position, glm::vec2(9, 9));
}

TEST_F(Input, AFingerStaysWhereItIsWhenTheResolutionChanges) {
    const glm::ivec2 full = screenSize();
    feed::touch(0, TouchPhase::Began, glm::vec2(full) * 0.25f);
    feed::mouse(glm::vec2(full) * 0.5f);
    step();
    setResolution(full.x / 2, full.y / 2, false);
    // Positions scale with the new size, but that is no movement: the phase stays S, and the next
    // delta is 3, without the jump.
    step();
    EXPECT_EQ(shown(), "0S");
    EXPECT_EQ(touches()[0].position, glm::vec2(screenSize()) * 0.25f);
    EXPECT_EQ(mousePosition(), glm::vec2(screenSize()) * 0.5f);
    feed::touch(0, TouchPhase::Moved, touches()[0].position + glm::vec2(3, 0));
    step();
    EXPECT_EQ(touches()[0].delta, glm::vec2(3, 0));
    setResolution(full.x, full.y, false);
}

TEST_F(Input, WithoutMultiTouchOnlyTheFirstFingerCounts) {
    display().multiTouch = false;
    feed::touch(0, TouchPhase::Began, {1, 1});
    feed::touch(1, TouchPhase::Began, {2, 2});
    step();
    feed::touch(1, TouchPhase::Ended, {2, 2});
    step();
    EXPECT_EQ(shown(), "0S");
}

TEST_F(Input, KeysAreHeldRepeatedAndReadAsAxes) {
    feed::key(Key::A, true);
    feed::key(Key::Up, true);
    step();
    EXPECT_TRUE(wentDown(Key::A));
    EXPECT_EQ(horizontalAxis(), -1);
    EXPECT_EQ(verticalAxis(), 1);
    feed::key(Key::A, true);
    feed::key(Key::D, true);
    step();
    EXPECT_TRUE(held(Key::A) && typed(Key::A));
    EXPECT_FALSE(wentDown(Key::A)) << "a repeat is no new press";
    // A pulls to -1 and D to +1, so both together cancel out.
    EXPECT_EQ(horizontalAxis(), 0);
}

TEST_F(Input, TextKeepsTheOrderOfLettersAndBackspaces) {
    feed::text("vie");
    // The key lands in the text as \b between the two pieces, which keeps the edits in order.
    feed::key(Key::Backspace, true);
    feed::text("ệt");
    step();
    EXPECT_EQ(typedText(), "vie\bệt");
    step();
    EXPECT_EQ(typedText(), "");
}

TEST_F(Input, LosingTheFocusReleasesEverything) {
    feed::touch(2, TouchPhase::Began, {1, 1});
    feed::key(Key::W, true);
    step();
    feed::focus(false);
    step();
    EXPECT_EQ(shown(), "2C");
    EXPECT_FALSE(held(Key::W));
    // The finger is already cancelled, so a late move must not bring it back.
    feed::touch(2, TouchPhase::Moved, {2, 2});
    step();
    EXPECT_EQ(shown(), "");
}

std::vector<std::string> told;
struct Listener : Component {
    void focusChanged(bool gained) override { told.push_back(gained ? "gained" : "lost"); }
    void pauseChanged(bool paused) override { told.push_back(paused ? "paused" : "resumed"); }
};

TEST_F(Input, FocusIsGainedOnlyAfterALoss) {
    const Ref<Object> object = Object::create("o");
    object->add<Listener>();
    feed::focus(true);
    input::read();
    EXPECT_THAT(std::exchange(told, {}), ElementsAre());
    feed::focus(false);
    feed::pause(true);
    input::read();
    feed::focus(true);
    feed::pause(false);
    input::read();
    // Pause is told before focus in both reads, although focus was fed first.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("paused", "lost", "resumed", "gained"));
    // The fixture does not clear the scene, so the listener has to go here.
    clearScene();
}

} // namespace
