#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <optional>
#include <thread>
#include <vector>

namespace sample {

/// Runs `make(i)` for every i below `count` on all cores and returns the results in order.
template <class Make> auto InParallel(std::size_t count, const Make& make) {
    using Result = decltype(make(std::size_t{0}));
    std::vector<std::optional<Result>> made(count);
    std::atomic<std::size_t> next{0};
    const auto work = [&] {
        for (std::size_t i = next++; i < count; i = next++) made[i] = make(i);
    };
    std::vector<std::thread> helpers;
    for (unsigned i = 1; i < std::min<std::size_t>(std::thread::hardware_concurrency(), count); ++i)
        helpers.emplace_back(work);
    work();
    for (std::thread& helper : helpers) helper.join();
    return made;
}

} // namespace sample
