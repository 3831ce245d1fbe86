#pragma once

namespace eng::detail {

/// Logs the broken invariant and returns false.
bool assertionFailed(const char* condition, const char* file, int line);

inline bool asserted(bool holds, const char* condition, const char* file, int line) {
    return holds || assertionFailed(condition, file, line);
}

} // namespace eng::detail

/// States an invariant, in every build. The game logs a broken one and goes on; a test that meets it fails.
/// The value is the condition's, so that the caller can step back: `if (!ENG_ASSERT(slot < kSlots)) return;`
#define ENG_ASSERT(condition)                                                                                \
    ::eng::detail::asserted(static_cast<bool>(condition), #condition, __FILE__, __LINE__)
