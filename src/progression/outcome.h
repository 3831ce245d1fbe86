#pragma once

#include <string>

namespace lumivex {

/// What a rule answers to a request that may be refused for a reason of the game: whether it was done, and
/// the text to show either way. Operations that hand back more derive from it.
struct Outcome {
    bool Success = false;
    std::string Message;

    explicit operator bool() const { return Success; }
};

inline Outcome Refused(std::string message) { return {false, std::move(message)}; }
inline Outcome Done(std::string message) { return {true, std::move(message)}; }

} // namespace lumivex
