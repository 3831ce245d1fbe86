/*
 * Drives coroutines, cancellation and cross-thread queues one frame at a time and compares the
 * order of their side effects. Most tests let coroutines push strings into the fixture's shared
 * list, call runFrame(), and take() what was added since the last check. Frame time is fixed at
 * 0.01 s, so waits can be counted in frames; where other threads or an unknown number of frames
 * are involved, comes() polls instead. Coroutines refer to the fixture and to test locals by
 * reference or through this, so those must outlive whatever was started on them.
 */
#include "engine/task.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "tests/support/expected_failures.h"

#include <gmock/gmock.h>

#include <chrono>
#include <numeric>
#include <thread>

namespace {

using namespace eng;
using testing::ElementsAre;

struct Owner : Component {};

struct Tasks : testing::Test {
    // The step is global state, so the destructor resets it. At 0.01 s per frame, a wait of 0.025
    // s is over in the third frame.
    Tasks() : owner(Object::create("owner")->add<Owner>()) { clocks::fixFrameTime(0.01f); }
    ~Tasks() override {
        // A destructor's body runs before the members are destroyed, so a Scope that ends during
        // clearScene() can still write to said.
        clearScene();
        setPlaying(true);
        clocks::fixFrameTime(0);
    }
    // Leaves the list empty, so each check sees just what was added since the previous one.
    std::vector<std::string> take() { return std::exchange(said, {}); }
    void say(std::string what) { said.push_back(std::move(what)); }
    /// Runs frames until the condition holds, with time for other threads; false after a second.
    static bool comes(const std::function<bool()>& holds) {
        // The condition is tested before the frame, so one that already holds runs no frame. The
        // bound counts rounds, so the real limit is a second plus the time the frames take.
        for (int i = 0; i < 1000; ++i) {
            if (holds()) return true;
            runFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }
    Ref<Owner> owner;
    std::vector<std::string> said;
};

/// Records when it is destroyed.
struct Scope {
    // A reference, so the list has to outlive the coroutine frame that holds the Scope.
    std::vector<std::string>& said;
    std::string name;
    ~Scope() { said.push_back("end of " + name); }
};

// The name is taken by value because the coroutine outlives the call; a reference to a temporary
// would dangle after the first suspension. With frames = 2 it pushes name0 at the start and name1
// one frame later, and its scope ends in the frame after that.
Routine flip(std::vector<std::string>& said, std::string name, int frames) {
    const Scope scope{said, name};
    for (int i = 0; i < frames; ++i) {
        said.push_back(name + std::to_string(i));
        co_await nextFrame();
    }
}
Routine flips(std::vector<std::string>& said) {
    const Scope scope{said, "flips"};
    co_await flip(said, "a", 2);
    co_await flip(said, "b", 1);
    said.push_back("all");
}

TEST_F(Tasks, ARoutineStartsEagerlyAndContinuesInTheSameFrame) {
    const RoutineHandle handle = owner->run(flips(said));
    // run() executes the routine up to its first suspension, so a0 is there before any frame.
    EXPECT_THAT(take(), ElementsAre("a0"));
    EXPECT_TRUE(handle.running());
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a1"));
    runFrame();
    // The end of one awaited routine and the start of the next fall into the same frame: the
    // awaiting routine resumes as soon as the inner one is done, without losing a frame.
    EXPECT_THAT(take(), ElementsAre("end of a", "b0"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre("end of b", "all", "end of flips"));
    EXPECT_FALSE(handle.running());
}

TEST_F(Tasks, StoppingARoutineCleansUpItsScopes) {
    RoutineHandle handle = owner->run(flips(said));
    take();
    handle.stop();
    // Stopping the outer routine also ends the inner one it is suspended on. The scopes close from
    // the inside out and within the call to stop(), not in the next frame.
    EXPECT_THAT(take(), ElementsAre("end of a", "end of flips"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
}

TEST_F(Tasks, ARoutineEndsWithItsComponentNotWithItsActivity) {
    owner->run(flip(said, "a", 9));
    // Neither switch pauses the routine: a1 still arrives in the next frame. Destroying the
    // component does end it, and the scope closes before destroy() returns.
    owner->object().setActive(false);
    owner->setEnabled(false);
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a0", "a1"));
    destroy(owner);
    EXPECT_THAT(take(), ElementsAre("end of a"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
}

TEST_F(Tasks, ARoutineMayEndItsOwnComponent) {
    owner->run([this]() -> Routine {
        const Scope scope{said, "it"};
        co_await nextFrame();
        // The routine is executing while its owner goes away, so it can't be torn down at this
        // point. The code up to the next co_await still runs; what follows that co_await doesn't.
        destroy(owner);
        say("still here");
        co_await nextFrame();
        say("never");
    });
    runFrame();
    runFrame();
    EXPECT_THAT(take(), ElementsAre("still here", "end of it"));
}

TEST_F(Tasks, WaitsForRealSecondsWhateverTheTimeScale) {
    // Scaled time stands still at 0, so the wait has to count unscaled frame time: 0.01, 0.02,
    // then 0.03, which is the first sum past 0.025.
    setTimeScale(0);
    owner->run([this]() -> Routine {
        co_await waitSeconds(0.025f);
        say("over");
    });
    runFrame();
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
    runFrame();
    setTimeScale(1);
    EXPECT_THAT(take(), ElementsAre("over"));
}

// Throws after a suspension, so the exception arises in a later frame, when run() has already
// returned and can't pass it to its caller.
Routine fails() {
    co_await nextFrame();
    throw std::runtime_error("torn card");
}

TEST_F(Tasks, AFailureGoesToTheAwaitingRoutineElseIntoTheLog) {
    ExpectEngineFailure("torn card");
    owner->run([this]() -> Routine {
        try {
            co_await fails();
        } catch (const std::exception& e) {
            say(e.what());
        }
    });
    runFrame();
    EXPECT_THAT(take(), ElementsAre("torn card"));

    // Capturing starts after the first failure was caught, so a match can come only from the
    // second, which no routine awaits. The entry must also name the owning object, in quotes.
    const LogCapture log;
    const RoutineHandle handle = owner->run(fails());
    runFrame();
    EXPECT_TRUE(log.contains("torn card"));
    EXPECT_TRUE(log.contains("\"owner\"")) << log.text();
    EXPECT_FALSE(handle.running());
}

TEST_F(Tasks, OneRoutineWaitsForAnotherByItsHandle) {
    const RoutineHandle first = owner->run(flip(said, "a", 2));
    const RoutineHandle second = owner->run([this, first]() -> Routine {
        // The waiter resumes after the first routine's scope has ended, so "then" follows "end of
        // a".
        co_await first;
        say("then");
    });
    EXPECT_TRUE(comes([&] { return !second.running(); }));
    EXPECT_THAT(take(), ElementsAre("a0", "a1", "end of a", "then"));
}

// Tasks

Task<std::string> name(std::string first) {
    // The parameter is a value for the sake of this suspension: it is read again after the
    // caller's argument may be gone.
    co_await delayMs(10);
    co_return first + "!";
}

TEST_F(Tasks, ATaskRunsOnWhetherOrNotItIsAwaited) {
    // A coroutine lambda reads its captures through the closure, not from its own frame. The
    // closure is therefore a named local that lives until the task has finished.
    const auto work = [this]() -> Task<> {
        say("connecting");
        const std::string got = co_await name("Mai");
        say(got);
    };
    // The returned task is dropped at once, yet the work goes on.
    work();
    EXPECT_THAT(take(), ElementsAre("connecting"));
    EXPECT_TRUE(comes([&] { return !said.empty(); }));
    EXPECT_THAT(take(), ElementsAre("Mai!"));
}

TEST_F(Tasks, BackgroundWorkComesBackToTheMainThread) {
    // Both start with the failing value, so the test can't pass unless the task reaches its last
    // two lines.
    bool wasMain = true, isMain = false;
    const auto work = [&]() -> Task<> {
        const std::size_t length = co_await runBackground(
            [text = std::string(40, 'x')] { return text.size() + (onMainThread() ? 1000 : 0); });
        // The work returns 40 off the main thread and would return 1040 on it, so any other length
        // than 40 means it ran in the wrong place.
        wasMain = length != 40;
        isMain = onMainThread();
    };
    const Task<> task = work();
    EXPECT_TRUE(comes([&] { return task.done(); }));
    EXPECT_FALSE(wasMain);
    EXPECT_TRUE(isMain);
}

TEST_F(Tasks, ABackgroundTaskThatWaitsHoldsNoThread) {
    std::atomic<int> waiting{0}, over{0};
    // If a waiting task held its thread, the count could reach 64 only with that many threads in
    // the pool.
    Reply<> goOn[64];
    for (Reply<>& reply : goOn) {
        // The reply is captured by value, but copies share one state: setting the array's element
        // wakes the task that waits on the copy.
        const auto loop = [&, reply]() -> Task<> {
            ++waiting;
            co_await reply;
            // The reply is set on the main thread, yet the waiter must continue in the background,
            // where it was started.
            EXPECT_FALSE(onMainThread());
            ++over;
        };
        runBackground(loop);
    }
    EXPECT_TRUE(comes([&] { return waiting == 64; }));
    for (Reply<>& reply : goOn) reply.set();
    EXPECT_TRUE(comes([&] { return over == 64; }));
}

TEST_F(Tasks, OnlyAFailureThatNobodyAwaitsIsLogged) {
    ExpectEngineFailure("unheard");
    // The pointer is read after a suspension. That works with string literals, which live as long
    // as the program; the buffer of a temporary string would be gone.
    const auto broken = [](const char* why) -> Task<int> {
        co_await nextFrame();
        throw std::runtime_error(why);
    };
    const auto awaits = [&]() -> Task<> {
        try {
            co_await broken("heard");
        } catch (const std::exception& e) {
            say(e.what());
        }
    };
    const LogCapture log;
    awaits();
    broken("unheard");
    runFrame();
    EXPECT_THAT(take(), ElementsAre("heard"));
    EXPECT_TRUE(log.contains("unheard"));
    // "heard" is also the end of "unheard", so the prefix is needed to tell the two messages
    // apart.
    EXPECT_FALSE(log.contains("failed: heard"));
}

TEST_F(Tasks, TheFirstOfReplyAndTimeoutWins) {
    std::optional<std::string> quick, slow;
    const auto ask = [&]() -> Task<> {
        // name() needs 10 ms: well within 500, so the reply wins, but more than the 5 allowed
        // next, so that result is nullopt.
        quick = co_await withTimeout(name("quick"), 500);
        slow = co_await withTimeout(name("slow"), 5);
        say("asked");
    };
    ask();
    EXPECT_TRUE(comes([&] { return !said.empty(); }));
    EXPECT_EQ(quick, "quick!");
    EXPECT_EQ(slow, std::nullopt);
}

Task<int> one() { co_return 1; }

TEST_F(Tasks, LongChainsOfAwaitsNeedNoStack) {
    int sum = 0;
    const auto later = []() -> Task<int> {
        co_await nextFrame();
        co_return co_await one();
    };
    const auto count = [&]() -> Task<> {
        // one() finishes without suspending. If each of these rounds left something on the stack,
        // 200,000 of them would overflow it.
        for (int i = 0; i < 200'000; ++i) sum += co_await one();
        sum += co_await later();
    };
    count();
    runFrame();
    EXPECT_EQ(sum, 200'001);

    // Each of these ends by the end of the one before.
    struct Chain {
        // Each link takes its predecessor by value and so owns it; the last task holds the whole
        // chain.
        static Task<int> link(Task<int> before) { co_return 1 + co_await before; }
    };
    Reply<int> start;
    // The lambda captures nothing and receives the reply as a parameter, so the temporary closure
    // may die while the coroutine is suspended.
    Task<int> last = [](Reply<int> first) -> Task<int> { co_return co_await first; }(start);
    for (int i = 0; i < 100'000; ++i) last = Chain::link(std::move(last));
    // The 0 passes through 100,000 links that add 1 each, all within one frame. Resuming each link
    // from inside the one before would need stack for every step.
    start.set(0);
    runFrame();
    ASSERT_TRUE(last.done());
    EXPECT_EQ(last.result(), 100'000);
}

TEST_F(Tasks, AStoppedRoutineReleasesWhatItAwaits) {
    Reply<int> reply;
    RoutineHandle handle = owner->run([this, reply]() -> Routine {
        const Scope scope{said, "request"};
        co_await reply;
        say("never");
    });
    // The value is already there when the routine is stopped, but its continuation has not run
    // yet. stop() must call off that pending resumption too, or "never" would appear.
    reply.set(1);
    handle.stop();
    runFrame();
    EXPECT_THAT(take(), ElementsAre("end of request"));
}

TEST_F(Tasks, OneAtATimeWaitsForAReply) {
    Reply<int> reply;
    const auto waiting = [this, reply](const std::string& name) {
        return [this, reply, name]() -> Routine {
            try {
                const int given = co_await reply;
                say(name + " got " + std::to_string(given));
            } catch (const std::logic_error&) {
                say(name + " was refused");
            }
        };
    };
    RoutineHandle first = owner->run(waiting("first"));
    owner->run(waiting("second"));
    // A reply admits one waiter at a time, so the second routine gets a logic_error while the
    // first waits. Stopping the first frees the place, and the third receives the 7.
    first.stop();
    owner->run(waiting("third"));
    reply.set(7);
    runFrame();
    EXPECT_THAT(take(), ElementsAre("second was refused", "third got 7"));

    const Reply<int> late;
    Task<int> running = [](Reply<int> given) -> Task<int> { co_return co_await given; }(late);
    // Asking for a result too early throws instead of blocking; the same task answers 8 once the
    // reply is set and a frame has run.
    EXPECT_THROW(running.result(), std::logic_error);
    late.set(8);
    runFrame();
    EXPECT_EQ(running.result(), 8);
}

TEST_F(Tasks, AHandlerKeepsItsCapturedValues) {
    // Observes the value without keeping it alive, so expired() shows when the handler's last copy
    // is gone.
    std::weak_ptr<int> watched;
    {
        auto value = std::make_shared<int>(7);
        watched = value;
        // The value is read through the closure after the suspension, so keep() must hold the
        // closure until the task ends, and must then let go of it within that frame.
        keep([this, value]() -> Task<> {
            co_await nextFrame();
            say(std::to_string(*value));
        });
    }
    EXPECT_FALSE(watched.expired());
    runFrame();
    EXPECT_THAT(take(), ElementsAre("7"));
    EXPECT_TRUE(watched.expired());
}

// Between threads

TEST_F(Tasks, TheQueueKeepsTheOrderOfEachWriter) {
    MainQueue queue("a test");
    constexpr int kWriters = 4, kEach = 5000;
    std::array<int, kWriters> next{};
    bool ordered = true;
    std::vector<std::thread> writers;
    for (int w = 0; w < kWriters; ++w) {
        writers.emplace_back([&, w] {
            // Each action compares its writer's counter with i and raises it, so they agree only
            // if that writer's actions run in the order of posting. The &= doesn't short-circuit,
            // so the count goes on after a mismatch.
            for (int i = 0; i < kEach; ++i)
                queue.post([&, w, i] { ordered &= next[static_cast<std::size_t>(w)]++ == i; });
        });
    }
    // Drains while the writers are still posting, to exercise both sides at once. The joins come
    // before the last loop, so by then all 20,000 actions are queued.
    for (int i = 0; i < 100; ++i) queue.drain();
    for (auto& writer : writers) writer.join();
    const auto ranAll = [&] { return std::accumulate(next.begin(), next.end(), 0) == kWriters * kEach; };
    while (!ranAll()) queue.drain();
    EXPECT_TRUE(ordered);
    EXPECT_THAT(next, testing::Each(kEach));
}

TEST_F(Tasks, SlowActionsAreSpreadOverFramesInTheirOrder) {
    constexpr int kActions = 20;
    MainQueue queue("a test");
    std::vector<int> ran, expected(kActions);
    std::iota(expected.begin(), expected.end(), 0);
    for (const int i : expected) {
        queue.post([&, i] {
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            ran.push_back(i);
        });
    }
    int frames = 0;
    // Ends only because each call makes progress, even when a single action uses up its time.
    for (; ran.size() < kActions; ++frames) queue.drain();
    // Integer division gives 6, so 20 actions of 3 ms must not average more than about three per
    // call.
    EXPECT_GE(frames, kActions / 3);
    EXPECT_EQ(ran, expected);
}

TEST_F(Tasks, DrainingLeavesWhatIsAddedMeanwhileToTheNextFrame) {
    MainQueue queue("a test");
    int rounds = 0;
    const std::function<void()> again = [&] {
        ++rounds;
        // Each action posts its successor, so a drain that also ran new arrivals would never
        // return.
        queue.post(again);
    };
    queue.post(again);
    for (int frame = 1; frame <= 3; ++frame) {
        queue.drain();
        EXPECT_EQ(rounds, frame);
    }
}

TEST_F(Tasks, DrainingWorksFromInsideAnActionAndGoesOnAfterAFailure) {
    ExpectEngineFailure("bad packet");
    MainQueue queue("a test");
    const LogCapture log;
    bool done = false;
    // The nested calls run "2", whose exception is logged rather than thrown into this action, and
    // then "3", posted from here. Both happen before "end of 1".
    queue.post([&] {
        say("1");
        queue.post([&] {
            say("3");
            done = true;
        });
        // On a slow machine the exception alone takes more than one call's time.
        for (int i = 0; i < 3 && !done; ++i) queue.drain();
        say("end of 1");
    });
    queue.post([&] {
        say("2");
        throw std::runtime_error("bad packet");
    });
    queue.drain();
    EXPECT_THAT(take(), ElementsAre("1", "2", "3", "end of 1"));
    EXPECT_TRUE(log.contains("bad packet"));
}

TEST_F(Tasks, OneAtATimeHoldsThePermit) {
    const AsyncLock lock;
    const auto send = [&](std::string what) -> Task<> {
        // The permit is held until this object is destroyed at the end of the coroutine, so it
        // spans the suspension below.
        const auto held = co_await lock.wait();
        say(what + " begins");
        co_await nextFrame();
        say(what + " ends");
    };
    send("a");
    // A waiter that is stopped must not keep the permit.
    RoutineHandle handle = owner->run([&]() -> Routine { const auto held = co_await lock.wait(); });
    send("b");
    EXPECT_FALSE(lock.tryTake());
    handle.stop();
    EXPECT_TRUE(comes([&] { return said.size() == 4; }));
    EXPECT_THAT(take(), ElementsAre("a begins", "a ends", "b begins", "b ends"));
    // Succeeds only if b gave the permit back and the stopped waiter left no claim on it.
    EXPECT_TRUE(lock.tryTake());
}

TEST_F(Tasks, CancellingEndsAWaitAtOnceAndReachesJoinedSources) {
    CancelSource outer;
    // A limit of 60,000 ms is out of the test's reach, so what ends the wait is the cancellation
    // passed on from outer to inner.
    const CancelSource inner = CancelSource::joined(outer.token(), 60'000);
    Task<bool> wait = delayMs(60'000, inner.token());
    runFrame();
    EXPECT_FALSE(wait.done());
    outer.cancel();
    runFrame();
    ASSERT_TRUE(wait.done());
    EXPECT_FALSE(wait.result());

    // With an empty token the time limit is the sole trigger. It counts frame time: 10 ms after
    // one frame is below 15, 20 ms after the second is past it.
    const CancelSource timed = CancelSource::joined({}, 15);
    runFrame();
    EXPECT_FALSE(timed.cancelled());
    runFrame();
    EXPECT_TRUE(timed.cancelled());
}

} // namespace
