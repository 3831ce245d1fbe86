#pragma once

#include <optional>
#include <string_view>

namespace lumivex {

/// Scans the few configuration files that are searched regardless of nesting instead of being parsed. It only
/// moves forward, so any input costs a single pass.
class TextScan {
public:
    explicit TextScan(std::string_view text) : _rest(text) {}

    /// Advances past the next occurrence; if there is none, moves to the end and returns false.
    bool Find(std::string_view what) {
        const std::size_t at = _rest.find(what);
        _rest.remove_prefix(at == std::string_view::npos ? _rest.size() : at + what.size());
        return at != std::string_view::npos;
    }
    /// Skips whitespace and consumes the character if it is next.
    bool Take(char letter) {
        SkipSpaces();
        if (_rest.empty() || _rest.front() != letter) return false;
        _rest.remove_prefix(1);
        return true;
    }
    void SkipSpaces() { TakeAll(" \t\r\n\f\v"); }
    /// Consumes the longest run of these characters.
    std::string_view TakeAll(std::string_view letters) {
        const std::size_t end = _rest.find_first_not_of(letters);
        return Cut(end == std::string_view::npos ? _rest.size() : end);
    }
    /// Skips whitespace and consumes digits; empty if none follow.
    std::string_view Digits() {
        SkipSpaces();
        return TakeAll("0123456789");
    }
    /// Consumes up to and including the character and returns what precedes it. Returns nullopt without
    /// advancing if it is not found.
    std::optional<std::string_view> Until(char letter) {
        const std::size_t end = _rest.find(letter);
        if (end == std::string_view::npos) return std::nullopt;
        const std::string_view part = Cut(end);
        _rest.remove_prefix(1);
        return part;
    }
    /// Skips whitespace and reads a quoted string.
    std::optional<std::string_view> Quoted(char quote = '"') {
        return Take(quote) ? Until(quote) : std::nullopt;
    }

    /// The unread remainder; the scanner can be rewound to it.
    std::string_view Rest() const { return _rest; }
    void Return(std::string_view rest) { _rest = rest; }

private:
    std::string_view Cut(std::size_t length) {
        const std::string_view part = _rest.substr(0, length);
        _rest.remove_prefix(length);
        return part;
    }

    std::string_view _rest;
};

} // namespace lumivex
