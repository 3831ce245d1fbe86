/*
 * Cuts strings into pieces, joins them, replaces parts and converts to and from percent encoding.
 * The functions work on bytes and keep no state; `split` is `splitAny` with a single separator.
 */
#include "engine/text.h"

namespace eng {

std::vector<std::string> split(std::string_view text, char separator, bool dropEmpty) {
    return splitAny(text, std::string_view(&separator, 1), dropEmpty);
}

std::vector<std::string> splitAny(std::string_view text, std::string_view separators, bool dropEmpty) {
    std::vector<std::string> pieces;
    for (std::size_t from = 0;;) {
        const std::size_t end = text.find_first_of(separators, from);
        // At the last piece `end` is `npos`, and `substr` cuts the oversized length to the rest.
        const std::string_view piece = text.substr(from, end - from);
        if (!piece.empty() || !dropEmpty) pieces.emplace_back(piece);
        if (end == std::string_view::npos) return pieces;
        // May equal the size, so "a," gives "a" and an empty piece unless those are dropped.
        from = end + 1;
    }
}

std::string join(const std::vector<std::string>& pieces, std::string_view separator) {
    std::string out;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (i) out += separator;
        out += pieces[i];
    }
    return out;
}

std::string replaceAll(std::string_view text, std::string_view what, std::string_view with) {
    std::string out;
    std::size_t from = 0;
    // An empty `what` would match everywhere without advancing, so the text is returned unchanged.
    while (!what.empty()) {
        const std::size_t at = text.find(what, from);
        if (at == std::string_view::npos) break;
        out.append(text, from, at - from).append(with);
        // Continues behind the match, so inserted text is not searched: "aaa" with "aa" replaced
        // by "b" gives "ba".
        from = at + what.size();
    }
    return out.append(text, from);
}

std::string percentEncoded(std::string_view text) {
    constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string out;
    out.reserve(text.size());
    for (const char c : text) {
        if (kPlain.find(c) != std::string_view::npos) {
            out += c;
        } else {
            // Unsigned, since a negative `char` would index outside the digits.
            const auto byte = static_cast<std::uint8_t>(c);
            out += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
        }
    }
    return out;
}

std::string percentDecoded(std::string_view text) {
    const auto digit = [](char c) {
        if (c >= '0' && c <= '9') return c - '0';
        if (c >= 'A' && c <= 'F') return c - 'A' + 10;
        if (c >= 'a' && c <= 'f') return c - 'a' + 10;
        return -1;
    };
    std::string out;
    out.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Incomplete or invalid escapes are copied literally: "%41" gives "A", "%4" stays.
        const int high = text[i] == '%' && i + 2 < text.size() ? digit(text[i + 1]) : -1;
        const int low = high >= 0 ? digit(text[i + 2]) : -1;
        if (low >= 0) {
            out += static_cast<char>(high << 4 | low);
            i += 2;
        } else {
            out += text[i];
        }
    }
    return out;
}

} // namespace eng
