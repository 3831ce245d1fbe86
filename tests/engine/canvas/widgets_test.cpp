/*
 * Plays touches, keys and typed text into input fields, sliders and scroll views, and checks the
 * events they raise and where their parts end up. Input is fed first and takes effect when a frame
 * runs, so the order of feeding and running frames is part of each test. Field events are
 * collected in one list that is emptied whenever it is checked. The scroll tests build a list of
 * rows in a view 200 units high and follow the top edge of its content, which is at 200 when the
 * list is at its start.
 */
#include "engine/input/input_state.h"
#include "engine/ui_focus.h"
#include "tests/engine/canvas/canvas_fixture.h"
#include "tests/support/finger.h"

#include <gmock/gmock.h>

#include <map>

namespace {

using namespace eng;
using testing::ElementsAre;
using testing::IsEmpty;

struct WidgetTest : CanvasTest {
    std::vector<std::string> said;
    std::vector<std::string> take() { return std::exchange(said, {}); }

    // The child has to be called Text, because later tests look the shown text up by that name.
    // Edits are recorded as the bare value, the end of editing with a prefix.
    Ref<InputField> input(const char* name = "input") {
        const auto back = box(name, {0, 0}, {200, 30});
        const auto text = Object::create("Text", &back->object())->add<Text>("", 16);
        text->rectangle().stretch();
        const Ref<InputField> field = back->object().add<InputField>();
        field->setParts(text, nullptr);
        field->changed.add([this](const std::string& value) { said.push_back(value); });
        field->ended.add([this](const std::string& value) { said.push_back("end " + value); });
        return field;
    }
    static void type(const char* letters) {
        feed::text(letters);
        runFrame();
    }
    static void strike(Key key) {
        feed::key(key, true);
        runFrame();
        feed::key(key, false);
        runFrame();
    }
};

TEST_F(WidgetTest, AFieldTakesTextUntilReturnOrATouchElsewhere) {
    const Ref<InputField> field = input();
    type("a");
    EXPECT_THAT(take(), IsEmpty());
    tap({50, 15});
    ASSERT_TRUE(field->focused());
    type("Đội");
    // Letters fed in one frame raise one event: two backspaces leave Đ, the rest makes Đội 1, and
    // the steps between aren't reported. Home moves the caret without an event, so the bracket
    // goes in front and Delete then takes the Đ.
    type("\b\bội 1");
    strike(Key::Home);
    type("<");
    strike(Key::Delete);
    EXPECT_THAT(take(), ElementsAre("Đội", "Đội 1", "<Đội 1", "<ội 1"));
    // Fed by hand instead of through strike, so that the end of editing is seen on the press,
    // before the key is released.
    feed::key(Key::Return, true);
    runFrame();
    EXPECT_THAT(take(), ElementsAre("end <ội 1"));
    feed::key(Key::Return, false);
    tap({50, 15});
    tap({400, 300});
    EXPECT_THAT(take(), ElementsAre("end <ội 1"));
    EXPECT_FALSE(field->focused());
}

TEST_F(WidgetTest, TappingTheFocusedFieldBringsTheKeyboardBack) {
    const Ref<InputField> field = input();
    tap({50, 15});
    EXPECT_TRUE(input::state().keyboardShown);
    input::state().keyboardShown = false; // put away by the player
    press({50, 15});
    EXPECT_FALSE(input::state().keyboardShown) << "the touch may scroll";
    lift({50, 15});
    EXPECT_TRUE(input::state().keyboardShown && field->focused());
    tap({400, 300});
    EXPECT_FALSE(input::state().keyboardShown);
}

TEST_F(WidgetTest, AFieldEnforcesItsTypeAndLimit) {
    const Ref<InputField> field = input();
    field->setIntegersOnly(true);
    field->setCharacterLimit(4);
    field->focus();
    // Refused characters don't use up the limit: the letter, the line break and a minus after
    // digits are dropped, 1234 fills the four places, and 5 and 6 no longer fit. The line break
    // doesn't end editing either, as no end event follows.
    type("1a2\n-3456");
    EXPECT_EQ(field->text(), "1234");
    field->setIntegersOnly(false);
    // The line break becomes a space, which counts as the third of the four characters, so the
    // text is cut after c.
    field->setText("ab\ncđe"); // no event
    EXPECT_EQ(field->text(), "ab c");
    EXPECT_THAT(take(), ElementsAre("1234"));
    field->setMasked(true);
    EXPECT_EQ(field->object().find("Text")->get<Text>()->text(), "••••");
}

TEST_F(WidgetTest, ALongTextShowsThePartWithTheCaret) {
    const Ref<InputField> field = input();
    const Ref<Text> shown = field->object().find("Text")->get<Text>();
    field->focus();
    type("một hai ba bốn năm sáu bảy tám chín mười");
    // The Text child holds just the stretch that fits the field's 200 units, while the field keeps
    // the whole text. Which stretch it is depends on the caret, so Home brings the beginning back.
    EXPECT_TRUE(shown->text().ends_with("mười"));
    EXPECT_LE(shown->preferredWidth(), 200);
    strike(Key::Home);
    EXPECT_TRUE(shown->text().starts_with("một"));
    EXPECT_LE(shown->preferredWidth(), 200);
}

TEST_F(WidgetTest, ARebuiltPanelKeepsThePlayerTyping) {
    Ref<InputField> field = input("Chat");
    field->focus();
    type("xin ch");
    const std::string draft = field->text();
    destroy(&field->object());
    // The new field has the old one's name and exists before the next frame runs, so it takes over
    // the focus. The draft is set by hand, and typing goes on at its end.
    field = input("Chat");
    field->setText(draft);
    runFrame();
    take();
    EXPECT_TRUE(field->focused());
    type("ào");
    EXPECT_THAT(take(), ElementsAre("xin chào"));
    // Without a successor field, editing ends with the panel.
    destroy(&field->object());
    runFrame();
    EXPECT_THAT(take(), ElementsAre("end xin chào"));
}

TEST_F(WidgetTest, LeavingAFieldMayRemoveTheNextOne) {
    const Ref<InputField> first = input("first"), second = input("second");
    // Focusing the second field first ends the first one, and this handler then destroys the
    // second in the middle of its own focus call. Afterwards the reference must test false and no
    // field may hold the focus.
    first->ended.add([&](const std::string&) { destroyNow(&second->object()); });
    first->focus();
    second->focus();
    EXPECT_FALSE(second);
    EXPECT_EQ(focusedInput(), nullptr);
}

TEST_F(WidgetTest, SlidersFollowTheFingerAndMoveTheirParts) {
    const auto track = box("track", {100, 100}, {200, 20});
    const auto fill = box("fill", {}, {0, 0}, &track->object());
    const auto handle = box("handle", {-10, 0}, {20, 20}, &track->object());
    const Ref<Slider> slider = track->object().add<Slider>();
    slider->setParts(&fill->rectangle(), &handle->rectangle());
    slider->setRange(0, 10, true);
    slider->setValue(20);
    EXPECT_EQ(slider->value(), 10);
    std::vector<float> values;
    slider->changed.add([&](float value) { values.push_back(value); });
    // The track runs from x 100 to 300 for values 0 to 10, so 160 gives 3. 161 gives 3.05, which
    // rounds to 3 again and raises no event; 202 gives 5 although the finger has left the track,
    // and 0 is clamped to the lowest value.
    press({160, 110});
    move({161, 110});
    move({202, 300});
    lift({0, 110});
    slider->setValue(7);
    EXPECT_THAT(values, ElementsAre(3, 5, 0, 7));
    EXPECT_NEAR(fill->rectangle().anchorMax().x, 0.7f, 1e-5f);
    EXPECT_NEAR(handle->rectangle().anchorMin().x, 0.7f, 1e-5f);
    // Taken by its edge, the handle doesn't jump.
    press({248, 110});
    lift({248, 110});
    EXPECT_EQ(slider->value(), 7);
}

// Lists of rows 50 units high, of which the view shows four. Position 1 is the start of the list
// and 0 its end, so ten rows put the content's top at 200 + (1 - position) * 300.
struct ScrollTest : WidgetTest {
    Ref<ScrollView> list;
    void fill(int rows, float position) {
        if (list) destroy(&list->object());
        const auto view = box("view", {0, 0}, {200, 200});
        const auto content = box("content", {0, 0}, {0, 10}, &view->object());
        content->rectangle().stretch({0, 1}, {1, 1});
        content->rectangle().setPivot({0.5f, 1});
        content->object().add<VerticalLayout>()->controlsWidth = true;
        content->object().add<ContentFitter>();
        list = view->object().add<ScrollView>();
        list->setContent(&content->rectangle());
        for (int i = 0; i < rows; ++i) box("row", {}, {200, 50}, &content->object());
        // Set before a layout has given the content its height, so the view has to keep the
        // position until the next frame.
        list->setPosition(position);
    }
    float top() const { return list->content()->worldCorners()[1].y; }
};

TEST_F(ScrollTest, ShortContentIsTopAlignedAndAPositionSurvivesARebuild) {
    fill(2, 0);
    runFrame();
    // Two rows are 100 units high and can't scroll, so position 0 must not pull them down to the
    // lower edge.
    EXPECT_NEAR(top(), 200, 0.01f);
    fill(10, 0);
    runFrame();
    EXPECT_NEAR(top(), 500, 0.01f);
    runFrame();
    EXPECT_NEAR(top(), 500, 0.01f);
    fill(10, 0.5f);
    runFrame();
    EXPECT_NEAR(top(), 350, 0.01f);
    EXPECT_NEAR(list->position(), 0.5f, 1e-4f);
    feed::mouse({100, 100});
    feed::wheel(1);
    runFrame();
    // One step of the wheel moves the list 28 units back towards its start, from 350.
    EXPECT_NEAR(top(), 322, 0.01f);
}

TEST_F(ScrollTest, AFlickGoesEquallyFarAtEveryFrameRate) {
    for (const float seconds : {0.08f, 0.15f, 0.3f}) {
        std::map<float, float> distances;
        for (const float framesPerSecond : {20.0f, 30.0f, 60.0f}) {
            fill(100, 1);
            runFrame();
            Finger{.FramesPerSecond = framesPerSecond}.Swipe({100, 20}, {100, 140}, seconds);
            // The finger itself moves the list at most 120 units; what goes beyond that is the
            // glide, which gets these frames to play out. A hundred rows are long enough for it
            // not to run into the end.
            for (int i = 0; i < 200; ++i) runFrame();
            distances[framesPerSecond] = top() - 200;
        }
        EXPECT_GT(distances[60], 200) << seconds;
        EXPECT_NEAR(distances[20] / distances[60], 1, 0.15f) << seconds;
        EXPECT_NEAR(distances[30] / distances[60], 1, 0.15f) << seconds;
    }
}

TEST_F(ScrollTest, TheTouchThatStopsAGlidingListPressesNothing) {
    for (const float framesPerSecond : {20.0f, 30.0f, 60.0f}) {
        fill(100, 1);
        int clicks = 0;
        list->content()->object().forSubtree([&](Object& row) {
            if (row.name() == "row") row.add<Button>()->clicked.add([&] { ++clicks; });
        });
        runFrame();
        Finger{.FramesPerSecond = framesPerSecond}.Swipe({100, 20}, {100, 140}, 0.15f);
        const float gliding = top();
        press({100, 100});
        const float stopped = top();
        // The press must hold the list where it is, without a jump back. The one unit is
        // tolerance.
        EXPECT_GT(stopped, gliding - 1);
        lift({100, 100});
        EXPECT_EQ(clicks, 0) << framesPerSecond;
        EXPECT_NEAR(top(), stopped, 0.1f);
        tap({100, 100});
        EXPECT_EQ(clicks, 1) << framesPerSecond;
    }
}

TEST_F(ScrollTest, ASliderInAListLeavesItUpAndDownDrags) {
    fill(10, 1);
    const auto track = box("track", {0, 10}, {200, 30}, list->content()->object().child(0));
    const auto handle = box("handle", {-10, 0}, {20, 30}, &track->object());
    const Ref<Slider> slider = track->object().add<Slider>();
    slider->setParts(nullptr, &handle->rectangle());
    runFrame();
    // The touch lands on the slider inside the first row, but the value waits until the direction
    // of the drag is known. Going up hands the drag to the list.
    press({100, 175});
    EXPECT_EQ(slider->value(), 0);
    for (int y = 180; y <= 196; y += 4) move({101, static_cast<float>(y)});
    lift({101, 196});
    EXPECT_EQ(slider->value(), 0);
    EXPECT_GT(top(), 215);

    list->setPosition(1);
    runFrame();
    press({100, 175});
    for (int x = 105; x <= 150; x += 5) move({static_cast<float>(x), 180});
    // Sideways the slider keeps the drag, 150 of 200 units being 0.75, and lifting 15 units higher
    // no longer moves the list. A tap without a drag sets the value as well.
    EXPECT_NEAR(slider->value(), 0.75f, 0.001f);
    lift({150, 195});
    EXPECT_NEAR(slider->value(), 0.75f, 0.001f);
    tap({40, 175});
    EXPECT_NEAR(slider->value(), 0.2f, 0.001f);
    EXPECT_NEAR(top(), 200, 0.01f);
}

TEST_F(ScrollTest, OverscrollSpringsBack) {
    fill(10, 1);
    runFrame();
    press({100, 150});
    for (int y = 140; y >= 20; y -= 20) move({100, static_cast<float>(y)});
    // The finger goes 130 units down, which would put the top at 70 if the list followed fully.
    // Past its start it follows less, so the top stays above 100.
    EXPECT_LT(top(), 195);
    EXPECT_GT(top(), 100);
    lift({100, 20});
    for (int i = 0; i < 120; ++i) runFrame();
    EXPECT_NEAR(top(), 200, 0.01f);
}

} // namespace
