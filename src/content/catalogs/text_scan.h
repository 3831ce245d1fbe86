#pragma once

#include <optional>
#include <string_view>

namespace lumivex {

/// Reads the few configuration texts that are searched for what they hold, whatever its nesting, instead of
/// being parsed. Always moves forward, so that a text of any kind costs one pass.
class TextScan {
public:
    explicit TextScan(std::string_view text) : _rest(text) {}

    /// Moves behind the next occurrence; false, at the end, without one.
    bool Find(std::string_view what) {
        const std::size_t at = _rest.find(what);
        _rest.remove_prefix(at == std::string_view::npos ? _rest.size() : at + what.size());
        return at != std::string_view::npos;
    }
    /// Passes over white space and takes the letter if it stands behind it.
    bool Take(char letter) {
        SkipSpaces();
        if (_rest.empty() || _rest.front() != letter) return false;
        _rest.remove_prefix(1);
        return true;
    }
    void SkipSpaces() { TakeAll(" \t\r\n\f\v"); }
    /// As many of these letters as follow.
    std::string_view TakeAll(std::string_view letters) {
        const std::size_t end = _rest.find_first_not_of(letters);
        return Cut(end == std::string_view::npos ? _rest.size() : end);
    }
    /// Behind white space; empty for anything else.
    std::string_view Digits() {
        SkipSpaces();
        return TakeAll("0123456789");
    }
    /// What lies before the letter, which is taken too; none, without a move, when it doesn't come.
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
