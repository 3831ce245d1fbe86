#pragma once

#include <benchmark/benchmark.h>

#include <string>

/// Every benchmark is judged as a multiple of C, the calibration that runs first in the same program, so that
/// the figure holds on any machine. A file says once per benchmark what it must stay under:
///
///     const Target raycast{"Raycast/triangles:100000", 0.12};
struct Target {
    Target(std::string name, double multipleOfC);
};
