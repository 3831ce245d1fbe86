#include "benchmarks/target.h"

#include "engine/display.h"
#include "engine/log.h"
#include "engine/platform.h"
#include "tests/support/expected_failures.h"

#include <fmt/format.h>
#include <glm/glm.hpp>

#include <unistd.h>

#include <algorithm>
#include <map>
#include <random>
#include <vector>

namespace {

std::map<std::string, double>& targets() {
    static std::map<std::string, double> all;
    return all;
}

/// Without the suffixes by which the library tells how a benchmark was timed.
std::string PlainName(const std::string& name) {
    return name.substr(
        0, std::min({name.find("/iterations:"), name.find("/manual_time"), name.find("/real_time")}));
}

/// C: one pass of matrix products over three arrays of 10,000.
void Calibration(benchmark::State& state) {
    std::mt19937 source(1);
    std::uniform_real_distribution<float> number(-1.0f, 1.0f);
    std::vector<glm::mat4> a(10'000), b(10'000), c(10'000);
    for (auto* matrices : {&a, &b}) {
        for (auto& matrix : *matrices) {
            for (int column = 0; column < 4; ++column) {
                for (int row = 0; row < 4; ++row) matrix[column][row] = number(source);
            }
        }
    }
    for (auto _ : state) {
        for (std::size_t i = 0; i < c.size(); ++i) c[i] = a[i] * b[i];
        benchmark::DoNotOptimize(c.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(Calibration)->Unit(benchmark::kMicrosecond);

/// Releases of the library since 1.8 tell errors and skipped runs apart in another field.
template <class Run> bool HasFailed(const Run& run) {
    if constexpr (requires { run.error_occurred; }) {
        return run.error_occurred;
    } else {
        return run.skipped != 0;
    }
}

class MultiplesOfC : public benchmark::ConsoleReporter {
public:
    MultiplesOfC() : ConsoleReporter(isatty(STDOUT_FILENO) ? OO_Defaults : OO_Tabular) {}
    void ReportRuns(const std::vector<Run>& runs) override {
        ConsoleReporter::ReportRuns(runs);
        // What one benchmark leaves behind must not make the frames of the next one draw or sleep.
        eng::stopPlatform();
        eng::display() = {};
        for (const Run& run : runs) {
            _failed = _failed || HasFailed(run);
            if (HasFailed(run) || run.run_type == Run::RT_Aggregate) continue;
            const double seconds = run.real_accumulated_time / static_cast<double>(run.iterations);
            _results.emplace_back(PlainName(run.benchmark_name()), seconds);
        }
    }

    void Finalize() override {
        ConsoleReporter::Finalize();
        double c = 0;
        for (const auto& [name, seconds] : _results) {
            if (name == "Calibration") c = seconds;
        }
        if (c <= 0) return;
        fmt::print("\n{:<44} {:>12} {:>12}\n", "as a multiple of C", "measured", "stays under");
        for (const auto& [name, seconds] : _results) {
            const auto target = targets().find(name);
            if (target == targets().end()) {
                fmt::print("{:<44} {:>12.3f}\n", name, seconds / c);
            } else {
                const bool over = seconds / c > target->second;
                _failed = _failed || over;
                fmt::print("{:<44} {:>12.3f} {:>12.3f}{}\n", name, seconds / c, target->second,
                           over ? "  OVER" : "");
            }
        }
    }

    /// A benchmark reported an error or missed its target.
    bool Failed() const { return _failed; }

private:
    bool _failed = false;
    std::vector<std::pair<std::string, double>> _results;
};

} // namespace

Target::Target(std::string name, double multipleOfC) { targets()[PlainName(name)] = multipleOfC; }

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    MultiplesOfC reporter;
    // Whatever is selected, the calibration runs too: nothing can be judged without it.
    const std::string filter = benchmark::GetBenchmarkFilter();
    const bool selects = !filter.empty() && filter != "all" && !filter.starts_with('-');
    const eng::LogCapture log;
    benchmark::RunSpecifiedBenchmarks(&reporter, selects ? "^Calibration$|" + filter : filter);
    // Work that a swallowed error cut short is not measured.
    const std::vector<std::string> failures = UnexpectedEngineFailures(log.text());
    for (const std::string& line : failures) fmt::print("Unexpected in the log: {}\n", line);
    return reporter.Failed() || !failures.empty() ? 1 : 0;
}
