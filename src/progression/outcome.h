#pragma once

#include <string>

namespace lumivex {

/// The result of a request that game rules may refuse: whether it succeeded, and the message to show either
/// way. Operations that return more data derive from it.
struct Outcome {
    bool Success = false;
    std::string Message;

    explicit operator bool() const { return Success; }
};

inline Outcome Refused(std::string message) { return {false, std::move(message)}; }
inline Outcome Done(std::string message) { return {true, std::move(message)}; }

} // namespace lumivex
