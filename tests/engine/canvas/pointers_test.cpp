/*
 * Feeds touches and mouse presses to a canvas and compares the events that arrive, in order, with
 * a list. Handlers append to one shared log, and take() returns and empties it, so each call sees
 * only what happened since the last one. Many tests cover routing: which object is hit, and what a
 * drag, a cancel or a removal does. Another group covers buttons with a subject, which refuse
 * presses on what has only just appeared, changed or moved; waits of half a second there let
 * earlier presses and changes grow old.
 */
#include "tests/engine/canvas/canvas_fixture.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "tests/support/expected_failures.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using testing::ElementsAre;
using testing::IsEmpty;

struct PointerTest : CanvasTest {
    std::vector<std::string> said;
    std::vector<std::string> take() { return std::exchange(said, {}); }

    /// Records every kind of event that it handles.
    EventTrigger& listen(Image& image, std::initializer_list<PointerKind> kinds) {
        // Indexed by the numeric value of PointerKind, so the order must follow that enum, and a
        // new kind needs a name here.
        static constexpr std::array<const char*, 11> kNames{
            "enter", "exit", "potential", "down", "up", "click", "begin", "drag", "end", "cancel", "wheel"};
        EventTrigger& trigger = *image.object().getOrAdd<EventTrigger>();
        for (const PointerKind kind : kinds) {
            trigger.on(kind, [this, kind, name = image.object().name()](PointerEvent&) {
                said.push_back(name + " " + kNames[static_cast<std::size_t>(kind)]);
            });
        }
        return trigger;
    }
    // The click logs the bare name, without an event. Of two buttons that overlap on one parent,
    // the one made later lies on top.
    Ref<Button> button(const char* name, const glm::vec2& corner, const glm::vec2& size,
                       Object* parent = nullptr) {
        const Ref<Button> made = box(name, corner, size, parent)->object().add<Button>();
        made->clicked.add([this, name = std::string(name)] { said.push_back(name); });
        return made;
    }
};

// The wheel is left out. At namespace scope the array behind this list lives as long as the
// program.
constexpr auto kAllKinds = {PointerKind::Enter,     PointerKind::Exit, PointerKind::PotentialDrag,
                            PointerKind::Down,      PointerKind::Up,   PointerKind::Click,
                            PointerKind::BeginDrag, PointerKind::Drag, PointerKind::EndDrag,
                            PointerKind::Cancel};

TEST_F(PointerTest, ReportsEveryEventOfATouch) {
    listen(*box("a", {0, 0}, {100, 100}), kAllKinds);
    press({50, 50});
    EXPECT_THAT(take(), ElementsAre("a enter", "a potential", "a down"));
    // One unit of travel still counts as a resting finger, three as a drag, and the first drag
    // event comes together with the begin.
    move({51, 50});
    EXPECT_THAT(take(), IsEmpty());
    move({53, 50});
    EXPECT_THAT(take(), ElementsAre("a begin", "a drag"));
    // Beyond the edge it still gets drags, and the end, but no click.
    move({150, 50});
    EXPECT_THAT(take(), ElementsAre("a exit", "a drag"));
    lift({150, 50});
    EXPECT_THAT(take(), ElementsAre("a up", "a end"));
    press({50, 50});
    take();
    touch(TouchPhase::Cancelled, {50, 50});
    EXPECT_THAT(take(), ElementsAre("a cancel", "a exit"));
}

TEST_F(PointerTest, EventsGoToTheNearestHandlerNeverToGraphicsBeneath) {
    const Ref<Button> below = button("below", {0, 0}, {200, 200});
    const Ref<Button> above = button("above", {0, 0}, {200, 200});
    const auto picture = box("picture", {0, 0}, {100, 100}, &above->object());
    const Ref<Button> inner = button("inner", {0, 0}, {50, 50}, &picture->object());
    // (75, 75) lies on the picture, which has no handler, so the click climbs to its parent
    // "above" and does not fall through to "below".
    tap({75, 75});
    tap({25, 25});
    EXPECT_THAT(take(), ElementsAre("above", "inner"));
    inner->setInteractable(false);
    tap({25, 25}); // it still takes the touch
    EXPECT_THAT(take(), IsEmpty());
    // A graphic that is no touch target lets touches through. Both must be switched off, for
    // either would still lead to "above".
    picture->setTouchTarget(false);
    above->object().get<Image>()->setTouchTarget(false);
    tap({75, 75});
    EXPECT_THAT(take(), ElementsAre("below"));
}

TEST_F(PointerTest, DisabledClippedAndPassThroughGraphicsAreNotHit) {
    const auto view = box("view", {100, 100}, {100, 100});
    // Reaches from 50 to 250 on the screen, beyond the view's 100 to 200: (80, 80) is on the
    // button but outside the view, (120, 120) inside both.
    const Ref<Button> list = button("b", {-50, -50}, {200, 200}, &view->object());
    tap({80, 80});
    EXPECT_THAT(take(), ElementsAre("b"));
    const Ref<RectangleMask> mask = view->object().add<RectangleMask>();
    tap({80, 80});
    tap({120, 120});
    EXPECT_THAT(take(), ElementsAre("b"));
    mask->setEnabled(false);
    tap({80, 80});
    EXPECT_THAT(take(), ElementsAre("b"));
    view->object().add<ShapeMask>(false);
    tap({80, 80});
    tap({120, 120});
    EXPECT_THAT(take(), ElementsAre("b"));

    const Ref<CanvasGroup> group = view->object().add<CanvasGroup>();
    group->interactable = false;
    tap({120, 120});
    EXPECT_THAT(take(), IsEmpty());
    group->interactable = true;
    group->alpha = 0; // invisible zones are touched too
    tap({120, 120});
    EXPECT_THAT(take(), ElementsAre("b"));
    group->takesTouches = false;
    EXPECT_FALSE(objectAt({120, 120}));
}

TEST_F(PointerTest, HigherCanvasesAreTouchedFirst) {
    button("root", {0, 0}, {100, 100});
    const Ref<Canvas> over = Object::create("over")->add<Canvas>();
    over->setSortingOrder(10);
    button("over", {0, 0}, {50, 50}, &over->object());
    tap({25, 25});
    tap({75, 75});
    // The first canvas now sorts above "over" and wins at the spot where it lost before.
    canvas->setSortingOrder(20);
    tap({25, 25});
    EXPECT_THAT(take(), ElementsAre("over", "root", "root"));
}

TEST_F(PointerTest, ATapThatWobblesClicksAndADragInAListScrolls) {
    const auto view = box("view", {0, 0}, {200, 200});
    const auto content = box("content", {0, 0}, {200, 600}, &view->object());
    // Hung from the top left, the content is 600 high in a view of 200, so it can scroll by 400,
    // and position 1 is the top.
    content->rectangle().setAnchors({0, 1}, {0, 1});
    content->rectangle().setPivot({0, 1});
    const Ref<ScrollView> list = view->object().add<ScrollView>();
    list->setContent(&content->rectangle());
    button("row", {0, 0}, {200, 600}, &content->object());

    press({100, 100});
    // Eight units are too few to scroll this list, and the row still gets its click.
    move({100, 108});
    lift({100, 108});
    EXPECT_THAT(take(), ElementsAre("row"));
    EXPECT_EQ(list->position(), 1);

    press({100, 50});
    for (int y = 60; y <= 150; y += 10) move({100, static_cast<float>(y)});
    lift({100, 150});
    EXPECT_THAT(take(), IsEmpty());
    // The position falls from 1 to 0 over 400 units, so a pull of 100 should leave it near 0.75,
    // give or take 15 units.
    EXPECT_NEAR((1 - list->position()) * 400, 100, 15);
    const float left = list->position();
    runFrame();
    EXPECT_LT(list->position(), left) << "it has weight";
    // By then the glide must have stopped entirely, hence the exact comparison below.
    for (int i = 0; i < 240; ++i) runFrame();
    const float rest = list->position();
    runFrame();
    EXPECT_EQ(list->position(), rest);
}

TEST_F(PointerTest, AFailingOrRebuildingHandlerDoesNotAffectOthers) {
    ExpectEngineFailure("broken");
    const Ref<Button> panel = button("panel", {0, 0}, {100, 100});
    // The handler rebuilds its panel, as most do, and keeps using its captures.
    panel->clicked.add([this, panel, text = std::string("a text too long for a small buffer")] {
        destroy(&panel->object());
        button("panel", {0, 0}, {100, 100});
        // Destroying the button empties the Ref to it, but the running handler must stay alive.
        // The text is too long for std::string to keep inside itself, so captures freed too early
        // would likely lose it.
        EXPECT_FALSE(panel);
        said.push_back(text.substr(0, 6));
    });
    panel->clicked.add([] { throw std::runtime_error("broken"); });
    panel->clicked.add([this] { said.push_back("last"); });
    const LogCapture log;
    tap({50, 50});
    EXPECT_THAT(take(), ElementsAre("panel", "a text", "last"));
    EXPECT_TRUE(log.contains("\"panel\" failed: broken")) << log.text();
    tap({50, 50});
    EXPECT_THAT(take(), ElementsAre("panel"));
}

TEST_F(PointerTest, AMousePressThatTheAppLosesIsNoClick) {
    listen(*box("a", {0, 0}, {100, 100}), {PointerKind::Down, PointerKind::Click, PointerKind::Cancel});
    feed::mouse({50, 50});
    feed::key(Key::MouseLeft, true);
    runFrame();
    // Losing the focus ends the press with a cancel. The frames in between let each step be
    // handled by itself, and coming back must bring no late click.
    feed::focus(false);
    runFrame();
    feed::focus(true);
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a down", "a cancel"));
}

TEST_F(PointerTest, AnObjectRemovedWhilePressedIsReleased) {
    const auto turn = box("turn", {0, 0}, {100, 100});
    listen(*turn, {PointerKind::Down, PointerKind::Up, PointerKind::Exit, PointerKind::Click});
    const Ref<Button> enter = button("enter", {200, 0}, {100, 100});
    bool destroys = false;
    // Finger 1 clicks this while finger 0 still holds "turn", which is thus hidden or destroyed in
    // the midst of a press. It must get its up and exit, but no click, and nothing more when
    // finger 0 lifts.
    enter->clicked.add([&] { destroys ? destroy(&turn->object()) : turn->object().setActive(false); });
    press({50, 50}, 0);
    press({250, 50}, 1);
    lift({250, 50}, 1);
    EXPECT_THAT(take(), ElementsAre("turn down", "enter", "turn up", "turn exit"));
    lift({50, 50}, 0);
    EXPECT_THAT(take(), IsEmpty());

    turn->object().setActive(true);
    destroys = true;
    press({50, 50}, 0);
    press({250, 50}, 1);
    lift({250, 50}, 1);
    EXPECT_THAT(take(), ElementsAre("turn down", "enter", "turn up", "turn exit"));
}

TEST_F(PointerTest, OneTapOneAction) {
    const Ref<Button> fire = button("fire", {0, 0}, {100, 100});
    // The stick's zone takes a release just outside for a click.
    EventTrigger& zone = *fire->object().add<EventTrigger>();
    zone.on(PointerKind::Drag, [](PointerEvent&) {});
    // A release inside raises both the button's own click and this one, of which one may count. At
    // x = 110 the button itself does not click, and this call supplies it.
    zone.on(PointerKind::EndDrag, [&](PointerEvent&) { fire->click(); });
    press({50, 50});
    move({60, 50});
    lift({60, 50});
    EXPECT_THAT(take(), ElementsAre("fire"));
    press({50, 50});
    move({110, 50});
    lift({110, 50});
    EXPECT_THAT(take(), ElementsAre("fire"));
    fire->setInteractable(false);
    // Calls from code work on a button that refuses touches, and two in a row are not merged.
    fire->click();
    fire->click();
    EXPECT_THAT(take(), ElementsAre("fire", "fire"));
}

// Runs whole frames until at least that much unscaled time has passed; zero or less runs none.
void wait(float seconds) {
    for (float waited = 0; waited < seconds; waited += unscaledDeltaTime()) runFrame();
}

TEST_F(PointerTest, OnlyAButtonWithASubjectRefusesPresses) {
    button("next", {0, 0}, {100, 100});
    const Ref<Button> buy = button("buy", {200, 0}, {100, 100});
    buy->setSubject("apple");
    wait(0.5f);
    for (int i = 0; i < 3; ++i) tap({50, 50});
    EXPECT_THAT(take(), ElementsAre("next", "next", "next"));
    tap({250, 50});
    // Too soon after the last click on this subject, while the button without one took three such
    // taps.
    tap({255, 50});
    EXPECT_THAT(take(), ElementsAre("buy"));
    wait(0.5f);
    tap({250, 50});
    EXPECT_THAT(take(), ElementsAre("buy"));
}

TEST_F(PointerTest, SteadyTapsCountEachAndDoubleTapsOnce) {
    Ref<Button> buy;
    // The button is replaced after each release, so what is remembered about earlier presses must
    // outlive the Button object.
    const auto rebuild = [&] {
        if (buy) destroy(&buy->object());
        buy = button("buy", {0, 0}, {100, 100});
        buy->setSubject("apple");
    };
    rebuild();
    const struct {
        float secondsDown, secondsUp;
        std::size_t clicks;
    } kPaces[]{{0.03f, 0.22f, 12}, {0.17f, 0.08f, 12}, {0.2f, 0.2f, 12},
               {0.03f, 0.05f, 4},  {0.08f, 0.1f, 6},   {0.3f, 0.03f, 6}};
    // A cycle of 0.03 + 0.05 = 0.08 s lets 4 of 12 taps count. The last pace is slower, 0.33 s,
    // yet only 6 count, for the finger is up for a mere 0.03 s.
    for (const auto& pace : kPaces) {
        wait(0.5f);
        for (int i = 0; i < 12; ++i) {
            press({50, 50});
            // One frame less, since press() has already used one.
            wait(pace.secondsDown - unscaledDeltaTime());
            lift({50, 50});
            rebuild();
            wait(pace.secondsUp - unscaledDeltaTime());
        }
        EXPECT_EQ(take().size(), pace.clicks) << pace.secondsDown << " s down, " << pace.secondsUp << " s up";
    }
}

TEST_F(PointerTest, APressIsRefusedUntilTheSubjectWasSeenAtItsPlace) {
    Ref<Button> remove = button("remove", {0, 0}, {100, 40});
    remove->setSubject("card 1");
    tap({50, 20});
    EXPECT_THAT(take(), IsEmpty()) << "new on the screen";
    wait(0.5f);
    remove->setSubject("card 2");
    tap({50, 20});
    EXPECT_THAT(take(), IsEmpty()) << "another subject";
    wait(0.5f);
    remove->object().rectangle()->setAnchoredPosition({0, 60});
    runFrame();
    tap({50, 80});
    EXPECT_THAT(take(), IsEmpty()) << "moved up in its list";

    // Replaces the button, shows it for a single frame and taps its middle. The press counts only
    // if the same subject stood at the same place before, whichever object showed it.
    const auto rebuild = [&](const char* subject, float y) {
        destroy(&remove->object());
        remove = button("remove", {0, y}, {100, 40});
        remove->setSubject(subject);
        runFrame();
        tap({50, y + 20});
        return take();
    };
    wait(0.5f);
    EXPECT_THAT(rebuild("card 2", 60), ElementsAre("remove")) << "what was there before";
    wait(0.5f);
    EXPECT_THAT(rebuild("card 3", 60), IsEmpty());
    wait(0.5f);
    EXPECT_THAT(rebuild("card 3", 0), IsEmpty());
}

TEST_F(PointerTest, ADoubleTapDoesNotReachWhatLiesBehindAClosedDialog) {
    button("behind", {0, 0}, {100, 100})->setSubject("weapon");
    const Ref<Button> close = button("close", {0, 0}, {100, 100});
    close->clicked.add([close] { destroy(&close->object()); });
    // Both buttons have existed long enough by now, but "behind" was covered all the while, so the
    // second tap must not count for it.
    wait(0.5f);
    tap({50, 50});
    tap({50, 50});
    EXPECT_THAT(take(), ElementsAre("close"));
}

TEST_F(PointerTest, WhatChangesUnderTheFingerIsNotClicked) {
    const Ref<Button> bid = button("bid", {0, 0}, {100, 100});
    bid->setSubject("lot 7 at 100");
    wait(0.5f);
    press({50, 50});
    // The press was valid when it began; the other subject at the release is what prevents the
    // click.
    bid->setSubject("lot 7 at 200");
    lift({50, 50});
    EXPECT_THAT(take(), IsEmpty());
}

TEST_F(PointerTest, ARestingFingerNeitherDragsNorLeavesWhenTheResolutionChanges) {
    listen(*box("a", {500, 300}, {100, 50}), kAllKinds);
    press({550, 325});
    take();
    setSize(kWidth / 2, kHeight / 2);
    runFrame();
    EXPECT_THAT(take(), IsEmpty());
    // This was (554, 325) at the old resolution: four units from the press and so a drag, but
    // still on the box, which is why a click comes too.
    move({277, 162.5f});
    EXPECT_THAT(take(), ElementsAre("a begin", "a drag"));
    lift({277, 162.5f});
    EXPECT_THAT(take(), ElementsAre("a up", "a click", "a end", "a exit"));
}

TEST_F(PointerTest, FingersOnACoverPressWhatItHid) {
    listen(*box("below", {0, 0}, {200, 100}), {PointerKind::Down, PointerKind::Up});
    const auto cover = box("cover", {0, 0}, {100, 100});
    press({150, 50}, 0);
    press({50, 50}, 1);
    EXPECT_THAT(take(), ElementsAre("below down"));
    cover->object().setActive(false);
    // The cover has no handler, so finger 1 had pressed nothing until now. Finger 0 already holds
    // "below" and must not press it twice.
    pressBeneath(cover->object());
    EXPECT_THAT(take(), ElementsAre("below down")) << "only the finger on the cover";
    lift({50, 50}, 1);
    lift({150, 50}, 0);
    EXPECT_THAT(take(), ElementsAre("below up", "below up"));
}

TEST_F(PointerTest, ButtonsShowTheirState) {
    const Ref<Button> one = button("one", {0, 0}, {100, 100});
    const Ref<Image> image = one->object().get<Image>();
    runFrame();
    press({50, 50});
    for (int i = 0; i < 30; ++i) runFrame();
    EXPECT_EQ(image->tint(), one->colors().pressed);
    // Disabled wins over pressed though the finger is still down. Thirty frames let the colour
    // settle, so it compares exactly.
    one->setInteractable(false);
    for (int i = 0; i < 30; ++i) runFrame();
    EXPECT_EQ(image->tint(), one->colors().disabled);
    lift({50, 50});

    const Ref<Texture> texture = Texture::create(Bitmap(4, 4));
    const Ref<Sprite> normal = Sprite::create(texture), pressed = Sprite::create(texture);
    image->setSprite(normal);
    one->setInteractable(true);
    ButtonSprites sprites;
    sprites.pressed = pressed;
    one->setSprites(sprites);
    press({50, 50});
    EXPECT_EQ(image->sprite().get(), pressed.get());
    lift({50, 50});
    EXPECT_EQ(image->sprite().get(), normal.get());
}

} // namespace
