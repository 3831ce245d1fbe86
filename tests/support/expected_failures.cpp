/*
 * Picks the engine's failure lines out of a log, except those that a test has announced. The
 * announced parts lie in one list for the whole process, so without clearing they would excuse
 * failures in later tests too.
 */
#include "tests/support/expected_failures.h"

#include "engine/text.h"

#include <algorithm>

namespace {

std::vector<std::string> expected;

} // namespace

void ExpectEngineFailure(std::string_view partOfLine) { expected.emplace_back(partOfLine); }
void ForgetExpectedEngineFailures() { expected.clear(); }

std::vector<std::string> UnexpectedEngineFailures(std::string_view log) {
    std::vector<std::string> failures;
    for (const std::string& line : eng::split(log, '\n')) {
        // Also the predicate for the announced parts: one part excuses every line that contains
        // it.
        const auto has = [&](std::string_view part) { return line.find(part) != std::string::npos; };
        if (line.starts_with("[Engine] ") && has(" failed") && std::ranges::none_of(expected, has))
            failures.push_back(line);
    }
    return failures;
}
