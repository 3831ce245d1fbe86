#pragma once

#include "engine/object.h"
#include "engine/task.h"

#include <chrono>
#include <stdexcept>
#include <thread>

/// Runs frames until the condition holds. False when it still does not after that many real seconds.
template <class Condition> bool RunUntil(Condition&& condition, double seconds = 20) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        eng::runFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

/// Runs frames until the task has ended, and gives its result or throws its failure.
template <class T> T Await(eng::Task<T> task) {
    if (!RunUntil([&] { return task.done(); })) throw std::runtime_error("the task did not end");
    return task.result();
}
