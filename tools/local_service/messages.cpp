/*
 * Turns client text into a JSON object that can be read leniently, and cleans or writes the texts
 * that pass through. Raw input is escaped first, since the parser would otherwise meet invalid
 * strings.
 */
#include "tools/local_service/messages.h"

#include "engine/text.h"

#include <fmt/format.h>

namespace local_service {
namespace {

/// The game leaves tabs raw inside its strings, which is not valid JSON.
std::string EscapeControlCharacters(std::string_view text) {
    std::string escaped;
    escaped.reserve(text.size());
    bool inString = false, afterBackslash = false;
    for (const char c : text) {
        if (inString && static_cast<unsigned char>(c) < ' ')
            escaped += fmt::format("\\u{:04x}", static_cast<int>(c));
        else
            escaped += c;
        if (c == '"' && !afterBackslash) inString = !inString;
        // A second backslash clears the flag, so the quote in \\" ends the string while the one in
        // \" does not.
        afterBackslash = c == '\\' && !afterBackslash;
    }
    return escaped;
}

} // namespace

Incoming::Incoming(std::string_view text) : _size(text.size()), _document(EscapeControlCharacters(text)) {
    if (!_document.root().isObject()) throw eng::JsonError("not a JSON object");
}

std::string Incoming::Text(std::string_view key, int maxLength, std::string fallback) const {
    return CleanText(Get(key, std::move(fallback)), maxLength);
}

void Outgoing::AddKey(std::string_view key) {
    // The text starts as a lone brace, so the first key gets no comma.
    if (_text.size() > 1) _text += ',';
    eng::json::write(_text, key);
    _text += ':';
}

std::string CleanText(std::string_view text, int maxLength) {
    return eng::left16(eng::trim(eng::fromUtf32(eng::toUtf32(text))), maxLength);
}

} // namespace local_service
