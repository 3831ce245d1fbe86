/*
 * Drives objects and components through `runFrame` and compares the callbacks, in order, with what
 * is expected. `Speaker` and `Doer` are the probes: one reports each callback to the shared list
 * `said`, the other runs code of the test inside a callback, where adding, destroying and throwing
 * are hardest to get right. `take` empties the list, so each check sees only what happened since
 * the previous one. Other tests cover transforms, searches, events and the lifetime of assets. The
 * `Scene` fixture puts the global state back after each test.
 */
#include "engine/object.h"

#include "engine/asset.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/scene/frame_hooks.h"
#include "tests/support/expected_failures.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> said;
void say(const std::string& what) { said.push_back(what); }
// The exchange leaves an empty list behind. Calling it without using the result drops messages
// that a test doesn't care about, such as those of `wake`.
std::vector<std::string> take() { return std::exchange(said, {}); }

struct Speaker : Component {
    explicit Speaker(std::string n = "a") : name(std::move(n)) {}
    std::string name;
    void wake() override { say(name + " wake"); }
    void becameEnabled() override { say(name + " enabled"); }
    void becameDisabled() override { say(name + " disabled"); }
    void start() override { say(name + " start"); }
    void update() override { say(name + " update"); }
    void lateUpdate() override { say(name + " late"); }
    void destroyedNow() override { say(name + " destroyed"); }
};

/// Runs a function at the callback of its choice.
struct Doer : Component {
    std::function<void()> onWake, onStart, onUpdate, onLate, onDestroyed;
    Doer(std::function<void()> w, std::function<void()> u) : onWake(std::move(w)), onUpdate(std::move(u)) {}
    explicit Doer(std::function<void()> u) : onUpdate(std::move(u)) {}
    static void call(const std::function<void()>& f) {
        // Calling an empty `std::function` throws, and most probes set just one or two of them.
        if (f) f();
    }
    void wake() override { call(onWake); }
    void start() override { call(onStart); }
    void update() override { call(onUpdate); }
    void lateUpdate() override { call(onLate); }
    void destroyedNow() override { call(onDestroyed); }
};

// The scene, the playing state and the frame hooks are global, so a test could spoil the next one.
// Callbacks that run during the cleanup may still add to `said`, which is why the constructor
// empties it.
struct Scene : testing::Test {
    Scene() { said.clear(); }
    ~Scene() override {
        setPlaying(true);
        clearScene();
        detail::frameHooks() = _hooks;
    }

private:
    // Copied before the test body runs, so it holds the hooks as they were before the test
    // replaced them.
    detail::FrameHooks _hooks = detail::frameHooks();
};

TEST_F(Scene, CallsBackInOrder) {
    const Ref<Object> object = Object::create("o");
    Ref<Speaker> a = object->add<Speaker>("a");
    // Both run inside `add`, while `start` waits for the next frame.
    EXPECT_THAT(take(), ElementsAre("a wake", "a enabled"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a start", "a update", "a late"));
    object->setActive(false);
    EXPECT_THAT(take(), ElementsAre("a disabled"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
    object->setActive(true);
    runFrame();
    // No second "a start": a component starts once, however often its object is switched off and
    // on.
    EXPECT_THAT(take(), ElementsAre("a enabled", "a update", "a late"));
    destroy(object);
    // The reference reads as null at once, but the last callbacks wait for the next frame, which
    // no longer updates the component.
    EXPECT_FALSE(a);
    EXPECT_THAT(take(), ElementsAre());
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a disabled", "a destroyed"));
}

TEST_F(Scene, WakesInactiveOnesButStartsThemOnlyOnceActive) {
    const Ref<Object> object = Object::create("o");
    object->setActive(false);
    object->add<Speaker>("a");
    runFrame();
    // `wake` doesn't depend on the object being active. Enabling and starting do, and follow once
    // it is.
    EXPECT_THAT(take(), ElementsAre("a wake"));
    object->setActive(true);
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a enabled", "a start", "a update", "a late"));
}

struct Early : Speaker {
    using Speaker::Speaker;
    // The smaller number goes first, so this one updates before a plain `Speaker` and comes after
    // it in the late update.
    static constexpr int updateOrder = -20, lateUpdateOrder = 10;
};

TEST_F(Scene, StepsByOrderNumberThenByAge) {
    const Ref<Object> object = Object::create("o");
    object->add<Speaker>("a");
    object->add<Early>("early");
    object->add<Speaker>("b");
    take();
    runFrame();
    // All starts come before the first update, and they follow the update order as well. "a" and
    // "b" have equal numbers and go by age.
    EXPECT_THAT(take(), ElementsAre("early start", "a start", "b start", "early update", "a update",
                                    "b update", "a late", "b late", "early late"));
}

TEST_F(Scene, ComponentsAddedDuringUpdateStepInTheNextFrame) {
    const Ref<Object> object = Object::create("o");
    bool done = false;
    object->add<Doer>([&] {
        // The exchange returns the old value, so the component is added in the first update only.
        if (!std::exchange(done, true)) object->add<Speaker>("a");
    });
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a wake", "a enabled"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a start", "a update", "a late"));
}

TEST_F(Scene, OnesAddedWhileOthersStartStartTogetherWithThem) {
    const Ref<Object> object = Object::create("o");
    // The callback is set after `add`, which is early enough because `start` runs only in the
    // frame.
    object->add<Doer>(nullptr)->onStart = [&] { object->add<Speaker>("a"); };
    runFrame();
    // The round of starts also takes in components that are added during it, so "a" misses nothing
    // of this frame. One added during the updates has to wait for the next.
    EXPECT_THAT(take(), ElementsAre("a wake", "a enabled", "a start", "a update", "a late"));
}

TEST_F(Scene, GoesThroughTheFrameInItsOrder) {
    detail::FrameHooks& hooks = detail::frameHooks();
    hooks.readPlatform = [] { say("platform"); };
    hooks.pointerEvents = [] { say("pointers"); };
    hooks.advanceParticles = [](float) { say("particles"); };
    hooks.layoutCanvases = [] { say("layout"); };
    hooks.drawCameras = [] { say("cameras"); };
    hooks.drawOverlays = [] { say("overlays"); };
    hooks.present = [] { say("present"); };
    const Ref<Object> object = Object::create("o");
    object->add<Speaker>("a");
    const Ref<Object> leaving = Object::create("leaving");
    // Destroys its own object during the update. "freed" then shows at which point of the frame
    // destroyed objects go: after the particles and before the layout.
    leaving->add<Doer>([&] { destroy(leaving); })->onDestroyed = [] { say("freed"); };
    take();
    runFrame();
    EXPECT_THAT(take(), ElementsAre("platform", "pointers", "a start", "a update", "a late", "particles",
                                    "freed", "layout", "cameras", "overlays", "present"));
}

TEST_F(Scene, AFailingCallbackIsLoggedWithItsOwnerAndTheFrameGoesOn) {
    ExpectEngineFailure("no ammunition");
    const LogCapture log;
    // Added before the `Speaker`, so it throws first, and "a update" proves that the others still
    // got their turn.
    Object::create("broken")->add<Doer>([] { throw std::runtime_error("no ammunition"); });
    Object::create("fine")->add<Speaker>("a");
    take();
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a start", "a update", "a late"));
    EXPECT_THAT(log.text(), HasSubstr("no ammunition"));
    EXPECT_THAT(log.text(), HasSubstr("broken"));
}

TEST_F(Scene, ASecondManagerMayDestroyItselfWhileItWakes) {
    const Ref<Object> object = Object::create("second");
    // `wake` runs inside `add`, so the object is already destroyed when `add` returns, and its
    // update must never run.
    object->add<Doer>([&] { destroy(object); }, [] { say("update"); });
    EXPECT_FALSE(object);
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
}

TEST_F(Scene, DestroyedObjectsReadAsNullAtOnceAndAreFreedLastChildFirst) {
    const Ref<Object> root = Object::create("root"), first = Object::create("first", root),
                      second = Object::create("second", root);
    root->add<Speaker>("root");
    first->add<Speaker>("first");
    second->add<Speaker>("second");
    // Remembered because the number must stay readable from a reference whose object is gone.
    const int id = first.id();
    take();
    destroy(first);
    // The count, the search and the references leave a destroyed object out at once, although it
    // is freed only in the next frame.
    EXPECT_EQ(root->childCount(), 1);
    EXPECT_FALSE(findObject("first", true));
    EXPECT_FALSE(first);
    EXPECT_EQ(first.id(), id);
    // Another of the same name takes its place in the same frame.
    const Ref<Object> again = Object::create("first", root);
    EXPECT_EQ(root->find("first"), again.get());
    destroy(root);
    // Destroyed a second time on purpose: each callback may still appear just once below.
    destroy(root.get());
    EXPECT_FALSE(again);
    runFrame();
    // "first" leads because it was destroyed on its own before. Then the tree of `root` goes,
    // children before their parent.
    EXPECT_THAT(take(), ElementsAre("first disabled", "first destroyed", "second disabled",
                                    "second destroyed", "root disabled", "root destroyed"));
    EXPECT_FALSE(first);
    destroy(static_cast<Object*>(nullptr));
}

TEST_F(Scene, DestroyNowRunsTheLastCallbacksInsideTheCall) {
    const Ref<Object> object = Object::create("o");
    object->add<Speaker>("a");
    take();
    destroyNow(object);
    // Nothing waits for a frame here, and the frame that follows must not repeat the callbacks.
    EXPECT_THAT(take(), ElementsAre("a disabled", "a destroyed"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
}

TEST_F(Scene, AHandlerOutlivesTheObjectThatItDestroys) {
    const Ref<Object> object = Object::create("o");
    const std::string captured(100, 'x');
    // The function lives in the component that it destroys. Its captures are read after that, so
    // they must stay alive until the call returns. A text of 100 characters is too long to be
    // stored inside the string object in the common libraries.
    object->add<Doer>([object, captured] {
        destroyNow(object);
        say(captured.substr(0, 3));
    });
    runFrame();
    EXPECT_THAT(take(), ElementsAre("xxx"));
}

TEST_F(Scene, NothingStepsByItselfWhileNotPlaying) {
    setPlaying(false);
    const Ref<Object> object = Object::create("o");
    object->add<Speaker>("a");
    runFrame();
    // Without playing, components still wake and become enabled, but a frame neither starts nor
    // updates them.
    EXPECT_THAT(take(), ElementsAre("a wake", "a enabled"));
    destroy(object);
    // Destroying takes effect inside the call here, while during play it waits for the frame.
    EXPECT_THAT(take(), ElementsAre("a disabled", "a destroyed"));
}

TEST_F(Scene, ReparentingKeepsTheRequestedTransform) {
    const Ref<Object> parent = Object::create("parent"), child = Object::create("child");
    parent->setPosition({1, 2, 3});
    parent->setRotation(euler(0, 90, 0));
    parent->setLocalScale(2);
    child->setPosition({5, 0, 0});
    // The world position stays at (5, 0, 0) and the world scale at 1, although the parent is
    // moved, turned and twice as large.
    child->setParent(parent, Keep::World);
    EXPECT_NEAR(glm::distance(child->position(), glm::vec3(5, 0, 0)), 0, 1e-5f);
    EXPECT_NEAR(child->worldScale().x, 1, 1e-5f);
    // Local (0, 0, 1) is doubled to (0, 0, 2), turned by 90 degrees about y to (2, 0, 0) and moved
    // by (1, 2, 3), which gives (3, 2, 3).
    child->setLocal({0, 0, 1}, glm::quat(1, 0, 0, 0));
    // Forward of the parent, which looks along +x and is twice as large.
    EXPECT_NEAR(glm::distance(child->position(), glm::vec3(3, 2, 3)), 0, 1e-5f);
    // Keeps the local numbers instead, so the child jumps: without a parent, local (0, 0, 1) is
    // also its world position.
    child->setParent(nullptr, Keep::Local);
    EXPECT_EQ(child->position(), glm::vec3(0, 0, 1));
    // An object can't be its own ancestor.
    parent->setParent(parent, Keep::World);
    EXPECT_FALSE(parent->parent());
}

TEST_F(Scene, TransformChangesAreVisibleAtOnce) {
    const Ref<Object> a = Object::create("a"), b = Object::create("b", a), c = Object::create("c", b);
    c->setLocalPosition({0, 0, 1});
    EXPECT_EQ(c->position(), glm::vec3(0, 0, 1));
    // Moves the grandparent only. The position of `c` must follow without a frame in between.
    a->setPosition({10, 0, 0});
    EXPECT_EQ(c->position(), glm::vec3(10, 0, 1));
    // Half a turn about y sends the offset (0, 0, 1) to (0, 0, -1), so `c` lands on (10, 0, -1).
    b->turn({0, 180, 0});
    EXPECT_NEAR(glm::distance(c->position(), glm::vec3(10, 0, -1)), 0, 1e-5f);
    // The point is (0, 0, -1) away from `c` in the world, and undoing the half turn makes that (0,
    // 0, 1).
    EXPECT_NEAR(glm::distance(c->pointToLocal({10, 0, -2}), glm::vec3(0, 0, 1)), 0, 1e-5f);
    // A hidden bone still has a finite transform.
    b->setLocalScale(0);
    // Turning a world position into a local one would divide by the zero scale of the parent,
    // which must not leave infinity or NaN behind.
    c->setPosition({3, 3, 3});
    const glm::vec3 place = c->position();
    EXPECT_TRUE(std::isfinite(place.x) && std::isfinite(place.y) && std::isfinite(place.z));
}

TEST_F(Scene, SearchesFindInactiveOnesOnlyOnRequest) {
    const Ref<Object> root = Object::create("root"), a = Object::create("A", root),
                      b = Object::create("B", a), other = Object::create("B", root);
    other->setActive(false);
    EXPECT_EQ(root->find("A/B"), b.get());
    // Names are case-sensitive, and a path that ends in a slash asks for a child without a name,
    // so neither finds "A".
    EXPECT_FALSE(root->find("a"));
    EXPECT_FALSE(root->find("A/"));
    EXPECT_EQ(root->findInSubtree("B"), b.get());
    // An `Early` is also found when its base type `Speaker` is asked for.
    const Ref<Early> hidden = other->add<Early>("hidden");
    EXPECT_FALSE(root->getInSubtree<Speaker>());
    EXPECT_EQ(root->getInSubtree<Speaker>(true), hidden.get());
    EXPECT_TRUE(findComponents<Speaker>().empty());
    EXPECT_EQ(findComponents<Speaker>(true).size(), 1u);
    const Ref<Speaker> above = root->add<Speaker>("above");
    // The search climbs over "A", which has no `Speaker`, up to the root.
    EXPECT_EQ(b->getInParents<Speaker>(), above.get());
    EXPECT_EQ(findObject("B"), b.get());
    destroy(b);
    EXPECT_FALSE(findObject("B"));
    // With `b` destroyed, the only "B" left is inactive and has to be asked for.
    EXPECT_EQ(findObject("B", true), other.get());
}

TEST_F(Scene, SeveralComponentsOfOneTypeKeepTheirOrder) {
    const Ref<Object> object = Object::create("o");
    for (const char* name : {"a", "b", "c"}) object->add<Speaker>(name);
    const auto all = object->getAll<Speaker>();
    ASSERT_EQ(all.size(), 3u);
    EXPECT_EQ(all[2]->name, "c");
    EXPECT_EQ(object->get<Speaker>()->name, "a");
    // Returns the oldest one that exists and adds no fourth.
    EXPECT_EQ(object->getOrAdd<Speaker>()->name, "a");
    take();
    // Disables one component, not the object, so its neighbours report nothing.
    all[1]->setEnabled(false);
    EXPECT_THAT(take(), ElementsAre("b disabled"));
    EXPECT_FALSE(all[1]->activeAndEnabled());
}

TEST_F(Scene, EventsCallOnlyCurrentSubscribers) {
    ExpectEngineFailure("A handler of an event failed");
    Event<int> event;
    Subscription second, late;
    // Raise 1 says "first 1", drops `second` before its turn and adds `late`. The nested raise 2
    // runs to its end first: "first 2", "last 2", "late". Back in raise 1 only "last 1" follows,
    // because `late` was added while that raise was already under way. The handler that throws
    // stops neither of them.
    const Subscription first = event.subscribe([&](int n) {
        say("first " + std::to_string(n));
        second.reset();
        if (!late) late = event.subscribe([](int) { say("late"); });
        if (n == 1) event.raise(2);
    });
    second = event.subscribe([](int) { say("second"); });
    const Subscription failing = event.subscribe([](int) { throw std::runtime_error("x"); });
    const Subscription last = event.subscribe([](int n) { say("last " + std::to_string(n)); });
    event.raise(1);
    EXPECT_THAT(take(), ElementsAre("first 1", "first 2", "last 2", "late", "last 1"));
}

struct Paper : Asset {
    Paper() : Asset("paper") {}
    ~Paper() override { say("paper freed"); }
};

TEST_F(Scene, AssetsLiveWhileReferenced) {
    Ref<Paper> paper = new Paper;
    const Ref<Object> object = Object::create("o");
    // The capture is the second reference, so the asset must outlive the test's own one and go
    // with the component.
    object->add<Doer>([held = paper] {});
    EXPECT_EQ(useCount(paper), 2);
    paper = nullptr;
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
    destroy(object);
    runFrame();
    runFrame();
    EXPECT_THAT(take(), ElementsAre("paper freed"));
    // Destroying an asset invalidates every reference to it.
    const Ref<Paper> mine = new Paper, yours = mine;
    // Unlike dropping a reference, this ends the asset for `yours` too, although `yours` still
    // refers to it.
    destroy(mine);
    EXPECT_FALSE(yours);
}

} // namespace
