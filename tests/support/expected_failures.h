#pragma once

#include <string>
#include <string_view>
#include <vector>

/// The engine logs an exception that leaves a callback, handler or task, and a broken `ENG_ASSERT`, and goes
/// on. Such a line fails the running test, unless the test has named a part of it here beforehand.
void ExpectEngineFailure(std::string_view partOfLine);

/// The lines of `log` that report a failure which the running test has not announced.
std::vector<std::string> UnexpectedEngineFailures(std::string_view log);

/// Called by the main function between tests.
void ForgetExpectedEngineFailures();
