#pragma once

#include "tests/support/address_sanitizer.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>
#include <string>

/// Fails the test if this process has ever held more memory than the game may on the software renderer.
/// The address sanitizer multiplies the memory, so nothing is checked under it.
inline void ExpectPeakMemoryWithinBudget() {
#ifndef LUMIVEX_ADDRESS_SANITIZER
    constexpr long kBudgetMegabytes = 700;
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmHWM:") {
    }
    long kilobytes = 0;
    ASSERT_TRUE(status >> kilobytes);
    fmt::print("peak resident memory: {} MB\n", kilobytes / 1024);
    EXPECT_LT(kilobytes / 1024, kBudgetMegabytes);
#endif
}
