/*
 * Checks that the queue runs actions in the order of posting over several calls of Drain, goes on
 * after one has thrown, and leaves what an action posts to a later call.
 */
#include "net/cloud/cloud_context.h"
#include "tests/support/expected_failures.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <stdexcept>
#include <thread>
#include <vector>

namespace lumivex {
namespace {

using testing::ElementsAre;

TEST(CloudActionQueue, LeavesWhatIsAddedMeanwhileToTheNextFrame) {
    ExpectEngineFailure("a bad message");
    CloudActionQueue queue;
    std::vector<int> ran;
    queue.Post([&] {
        ran.push_back(1);
        queue.Post([&] { ran.push_back(3); });
        throw std::runtime_error("a bad message");
    });
    queue.Post([&] { ran.push_back(2); });
    queue.Drain(CloudActionQueue::Failures::Log);
    // Whether 2 has run yet is left open, since a drain may stop early; the loop below drains
    // until all three have.
    EXPECT_THAT(ran, testing::Not(testing::Contains(3)));
    while (ran.size() < 3) queue.Drain(CloudActionQueue::Failures::Log);
    EXPECT_THAT(ran, ElementsAre(1, 2, 3));
}

TEST(CloudActionQueue, SpreadsSlowMessagesOverFramesInTheirOrder) {
    constexpr int kMessages = 20;
    CloudActionQueue queue;
    std::vector<int> ran, expected;
    for (int i = 0; i < kMessages; ++i) {
        expected.push_back(i);
        queue.Post([&, i] {
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            ran.push_back(i);
        });
    }
    int frames = 0;
    for (; ran.size() < kMessages; ++frames) queue.Drain(CloudActionQueue::Failures::Log);
    // Twenty messages of 3 ms need at least 60 ms. At least 20 / 3 = 6 frames means little more
    // than three messages per frame on average.
    EXPECT_GE(frames, kMessages / 3);
    EXPECT_EQ(ran, expected);
}

} // namespace
} // namespace lumivex
