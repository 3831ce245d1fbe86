#pragma once

#include "engine/graphics/programs.h"
#include "tests/support/address_sanitizer.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <malloc.h>
#include <string>

/// A base for fixtures whose tests measure the peak; it comes before the one that starts the game. With
/// threads of its own, the software renderer holds on to deleted textures and render targets until it reuses
/// the scenes that drew with them, at times to more than 100 MB.
struct DrawsOnMainThread {
    DrawsOnMainThread() { setenv("LP_NUM_THREADS", "0", 1); }
    ~DrawsOnMainThread() { unsetenv("LP_NUM_THREADS"); }
    DrawsOnMainThread(const DrawsOnMainThread&) = delete;
    DrawsOnMainThread& operator=(const DrawsOnMainThread&) = delete;
};

/// The resident kilobytes of the shader compiler's library. They are mapped from its file.
inline long ShaderCompilerKilobytes() {
    std::ifstream mappings("/proc/self/smaps");
    std::string line;
    bool compiler = false;
    long kilobytes = 0;
    while (std::getline(mappings, line)) {
        // A mapping begins with its addresses in lower case, its properties with a name in upper case.
        if (line.front() < 'A' || line.front() > 'Z')
            compiler = line.find("libLLVM") != std::string::npos;
        else if (compiler && line.starts_with("Rss:"))
            kilobytes += std::atol(line.c_str() + 4);
    }
    return kilobytes;
}

/// Frees the compiled shaders and returns how many kilobytes they took. Nothing can be drawn afterwards.
inline long FreeShaders() {
    const auto used = [] {
        const struct mallinfo2 heap = mallinfo2();
        return static_cast<long>((heap.uordblks + heap.hblkhd) / 1024);
    };
    const long before = used();
    eng::gfx::stopPrograms();
    return std::max(0L, before - used());
}

/// Fails the test if this process has ever held more memory than the game may. The software renderer's
/// compiler and shaders don't count, since a phone has neither. Call it last: nothing can be drawn
/// afterwards. The address sanitizer multiplies the memory, so nothing is checked under it.
inline void ExpectPeakMemoryWithinBudget() {
#ifndef LUMIVEX_ADDRESS_SANITIZER
    constexpr long kBudgetMegabytes = 700;
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmHWM:") {
    }
    long peak = 0;
    ASSERT_TRUE(status >> peak);
    const long compiler = ShaderCompilerKilobytes(), shaders = FreeShaders();
    const long counted = (peak - compiler - shaders) / 1024;
    fmt::print("peak resident memory: {} MB, and {} MB for the shader compiler and {} MB for its shaders\n",
               counted, compiler / 1024, shaders / 1024);
    EXPECT_LT(counted, kBudgetMegabytes);
#endif
}
