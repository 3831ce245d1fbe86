#include "content/pde_mini_json.h"

#include "content/caseless_hash.h"
#include "engine/log.h"
#include "engine/space.h"
#include "engine/store.h"

#include <cmath>

namespace lumivex {

namespace {

constexpr int kDepthLimit = 256;
/// The member count from which a table is faster than comparing hashes.
constexpr std::size_t kHashTableThreshold = 24;
constexpr std::size_t kNotFound = static_cast<std::size_t>(-1);

/// Rounds ties to even, in 64 bits.
std::optional<std::int64_t> Rounded(double value) {
    const double whole = std::nearbyint(value);
    if (!(whole >= -9223372036854775808.0 && whole < 9223372036854775808.0)) return std::nullopt;
    return static_cast<std::int64_t>(whole);
}

/// The number of bytes of the whitespace that starts here; 0 where there is none.
std::size_t SpaceAt(std::string_view text, std::size_t at) {
    const auto byte = [&](std::size_t i) {
        return at + i < text.size() ? static_cast<unsigned char>(text[at + i]) : 0u;
    };
    const unsigned first = byte(0);
    if (first == ' ' || (first >= 9 && first <= 13)) return 1;
    if (first < 0xC2) return 0;
    if (first == 0xC2) return byte(1) == 0x85 || byte(1) == 0xA0 ? 2 : 0;
    if (first == 0xE1) return byte(1) == 0x9A && byte(2) == 0x80 ? 3 : 0;
    if (first == 0xE2) {
        if (byte(1) == 0x80) {
            const unsigned last = byte(2);
            return (last >= 0x80 && last <= 0x8A) || last == 0xA8 || last == 0xA9 || last == 0xAF ? 3 : 0;
        }
        return byte(1) == 0x81 && byte(2) == 0x9F ? 3 : 0;
    }
    if (first == 0xE3) return byte(1) == 0x80 && byte(2) == 0x80 ? 3 : 0;
    return 0;
}

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

/// `count` hexadecimal digits from here, or -1.
int HexNumber(std::string_view text, std::size_t at, std::size_t count) {
    if (text.size() < count || at > text.size() - count) return -1;
    int value = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const int digit = HexDigit(text[at + i]);
        if (digit < 0) return -1;
        value = value * 16 + digit;
    }
    return value;
}

/// Appends UTF-16 code units, supplied one at a time by escapes, to a UTF-8 string.
class UnitWriter {
public:
    explicit UnitWriter(std::string& out) : _out(out) {}
    void Unit(int unit) {
        if (_high && unit >= 0xDC00 && unit <= 0xDFFF) {
            eng::appendUtf8(_out,
                            static_cast<char32_t>(0x10000 + ((_high - 0xD800) << 10) + (unit - 0xDC00)));
            _high = 0;
            return;
        }
        Finish();
        if (unit >= 0xD800 && unit <= 0xDBFF)
            _high = unit;
        else
            eng::appendUtf8(_out, unit >= 0xDC00 && unit <= 0xDFFF ? U'\uFFFD' : static_cast<char32_t>(unit));
    }
    void Bytes(std::string_view bytes) {
        Finish();
        _out += bytes;
    }
    /// A high surrogate without its low surrogate.
    void Finish() {
        if (_high) eng::appendUtf8(_out, U'\uFFFD');
        _high = 0;
    }

private:
    std::string& _out;
    int _high = 0;
};

class Parser {
public:
    explicit Parser(std::string_view text) : _text(text) {}

    JsonValue Value(int depth) {
        SkipSpace();
        if (AtEnd()) return {};
        switch (_text[_at]) {
        case '"':
            return JsonValue(Text());
        case '[':
            return depth < kDepthLimit ? List(depth + 1) : SkipNested();
        case '{':
            return depth < kDepthLimit ? Object(depth + 1) : SkipNested();
        case 't':
            if (Take("true")) return JsonValue(true);
            break;
        case 'f':
            if (Take("false")) return JsonValue(false);
            break;
        case 'n':
            if (Take("null")) return {};
            break;
        default:
            break;
        }
        return Number();
    }

private:
    bool AtEnd() const { return _at >= _text.size(); }

    void SkipSpace() {
        while (!AtEnd()) {
            if (const std::size_t space = SpaceAt(_text, _at))
                _at += space;
            else if (_text.substr(_at, 3) == "\xEF\xBB\xBF")
                _at += 3;
            else
                return;
        }
    }

    bool Take(std::string_view word) {
        if (_text.substr(_at, word.size()) != word) return false;
        _at += word.size();
        return true;
    }

    JsonValue Object(int depth) {
        ++_at;
        JsonValue object = JsonValue::EmptyObject();
        for (;;) {
            SkipSpace();
            if (AtEnd()) break;
            if (_text[_at] == '}') {
                ++_at;
                break;
            }
            if (_text[_at] == ',') {
                ++_at;
                continue;
            }
            std::string key = Text();
            SkipSpace();
            if (!AtEnd() && _text[_at] == ':') ++_at;
            object.Set(std::move(key), Value(depth));
        }
        return object;
    }

    JsonValue List(int depth) {
        ++_at;
        std::vector<JsonValue> items;
        for (;;) {
            SkipSpace();
            if (AtEnd()) break;
            if (_text[_at] == ']') {
                ++_at;
                break;
            }
            if (_text[_at] == ',') {
                ++_at;
                continue;
            }
            items.push_back(Value(depth));
        }
        return JsonValue(std::move(items));
    }

    /// Skips an array or object and all its contents.
    JsonValue SkipNested() {
        int open = 0;
        while (!AtEnd()) {
            const char c = _text[_at];
            if (c == '"') {
                Text();
                continue;
            }
            ++_at;
            if (c == '[' || c == '{') ++open;
            if ((c == ']' || c == '}') && --open == 0) break;
        }
        return {};
    }

    std::string Text() {
        std::string out;
        UnitWriter writer(out);
        if (!AtEnd() && _text[_at] == '"') ++_at;
        while (!AtEnd()) {
            const std::size_t special = _text.find_first_of("\"\\", _at);
            if (special != _at) {
                const std::string_view plain = _text.substr(_at, special - _at);
                writer.Bytes(plain);
                _at += plain.size();
                continue;
            }
            ++_at;
            if (_text[special] == '"') break;
            if (AtEnd()) {
                writer.Bytes("\\");
                break;
            }
            Escape(writer);
        }
        writer.Finish();
        return out;
    }

    void Escape(UnitWriter& writer) {
        const char c = _text[_at++];
        switch (c) {
        case 'b':
            writer.Bytes("\b");
            break;
        case 'f':
            writer.Bytes("\f");
            break;
        case 'n':
            writer.Bytes("\n");
            break;
        case 'r':
            writer.Bytes("\r");
            break;
        case 't':
            writer.Bytes("\t");
            break;
        case 'u':
            if (const int unit = HexNumber(_text, _at, 4); unit >= 0) {
                _at += 4;
                writer.Unit(unit);
            }
            break;
        default:
            writer.Bytes({&c, 1});
            break;
        }
    }

    JsonValue Number() {
        const std::size_t start = _at;
        bool real = false;
        while (!AtEnd()) {
            const char c = _text[_at];
            const bool marks = c == '.' || c == 'e' || c == 'E';
            if (!marks && c != '+' && c != '-' && (c < '0' || c > '9')) break;
            real = real || marks;
            ++_at;
        }
        const std::string_view token = _text.substr(start, _at - start);
        if (token.empty()) {
            // The whole character, not a byte of it.
            do ++_at;
            while (!AtEnd() && (static_cast<unsigned char>(_text[_at]) & 0xC0) == 0x80);
            return JsonValue(std::int64_t{0});
        }
        if (!real) {
            if (const auto whole = eng::parseInt64(token)) return JsonValue(*whole);
        }
        return JsonValue(eng::parseDouble(token).value_or(0.0));
    }

    std::string_view _text;
    std::size_t _at = 0;
};

const JsonValue kAbsent;
const std::vector<JsonValue::Member> kNoMembers;
const std::vector<JsonValue> kNoItems;
const std::string kNoText;

/// Decodes the escapes that patterns support; nullopt for an invalid escape.
std::optional<std::string> Unescaped(std::string_view text) {
    std::string out;
    UnitWriter writer(out);
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t slash = text.find('\\', at);
        if (slash != at) {
            const std::string_view plain = text.substr(at, slash - at);
            writer.Bytes(plain);
            at += plain.size();
            continue;
        }
        if (slash + 1 >= text.size()) return std::nullopt;
        const char c = text[slash + 1];
        at = slash + 2;
        int unit = -1;
        if (c >= '0' && c <= '7') {
            unit = c - '0';
            for (int more = 0; more < 2 && at < text.size() && text[at] >= '0' && text[at] <= '7'; ++more) {
                unit = unit * 8 + (text[at++] - '0');
            }
            writer.Unit(unit & 0xFF);
            continue;
        }
        switch (c) {
        case 'a':
            unit = 7;
            break;
        case 'b':
            unit = 8;
            break;
        case 't':
            unit = 9;
            break;
        case 'n':
            unit = 10;
            break;
        case 'v':
            unit = 11;
            break;
        case 'f':
            unit = 12;
            break;
        case 'r':
            unit = 13;
            break;
        case 'e':
            unit = 27;
            break;
        case 'x':
            unit = HexNumber(text, at, 2);
            at += 2;
            break;
        case 'u':
            unit = HexNumber(text, at, 4);
            at += 4;
            break;
        case 'c':
            if (at < text.size()) {
                const char letter = text[at++];
                const int code = (letter >= 'a' && letter <= 'z' ? letter - 32 : letter) - '@';
                if (code >= 0 && code < 32) unit = code;
            }
            break;
        default: {
            // Non-ASCII characters count as letters, and no escape uses one.
            const bool word =
                (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_';
            if (word || (static_cast<unsigned char>(c) >= 0x80 && !SpaceAt(text, slash + 1)))
                return std::nullopt;
            writer.Bytes({&c, 1});
            continue;
        }
        }
        if (unit < 0) return std::nullopt;
        writer.Unit(unit);
    }
    writer.Finish();
    return out;
}

std::size_t SkipSpaces(std::string_view text, std::size_t at) {
    while (const std::size_t space = at < text.size() ? SpaceAt(text, at) : 0) at += space;
    return at;
}

} // namespace

std::size_t JsonValue::Object::find(std::string_view key, std::uint32_t hash) const {
    const auto matches = [&](std::size_t i) {
        return hashes[i] == hash && (members[i].Key == key || eng::equalCaseless(members[i].Key, key));
    };
    if (table.empty()) {
        for (std::size_t i = 0; i < hashes.size(); ++i) {
            if (matches(i)) return i;
        }
        return kNotFound;
    }
    const std::size_t mask = table.size() - 1;
    for (std::size_t at = hash & mask; table[at]; at = (at + 1) & mask) {
        if (matches(table[at] - 1)) return table[at] - 1;
    }
    return kNotFound;
}

void JsonValue::Object::insertIntoTable(std::uint32_t member) {
    const std::size_t mask = table.size() - 1;
    std::size_t at = hashes[member] & mask;
    while (table[at]) at = (at + 1) & mask;
    table[at] = member + 1;
}

JsonValue JsonValue::EmptyObject() {
    JsonValue value;
    value._value.emplace<Object>();
    return value;
}

void JsonValue::Set(std::string key, JsonValue value) {
    if (!IsObject()) _value.emplace<Object>();
    auto& object = std::get<Object>(_value);
    const std::uint32_t hash = CaselessHash(key);
    if (const std::size_t at = object.find(key, hash); at != kNotFound) {
        object.members[at].Value = std::move(value);
        return;
    }
    object.members.push_back(Member{std::move(key), std::move(value)});
    object.hashes.push_back(hash);
    const std::size_t count = object.members.size();
    if (count < kHashTableThreshold) return;
    if (object.table.size() < count * 2) {
        object.table.assign(object.table.empty() ? 128 : object.table.size() * 4, 0);
        for (std::uint32_t i = 0; i < count; ++i) object.insertIntoTable(i);
    } else {
        object.insertIntoTable(static_cast<std::uint32_t>(count - 1));
    }
}

const JsonValue& JsonValue::operator[](std::string_view key) const& {
    const auto* object = std::get_if<Object>(&_value);
    if (!object) return kAbsent;
    const std::size_t at = object->find(key, CaselessHash(key));
    return at == kNotFound ? kAbsent : object->members[at].Value;
}

const std::vector<JsonValue::Member>& JsonValue::Members() const& {
    const auto* object = std::get_if<Object>(&_value);
    return object ? object->members : kNoMembers;
}

const std::vector<JsonValue>& JsonValue::Items() const& {
    const auto* items = std::get_if<std::vector<JsonValue>>(&_value);
    return items ? *items : kNoItems;
}

std::optional<double> JsonValue::Number() const {
    if (const auto* flag = std::get_if<bool>(&_value)) return *flag ? 1.0 : 0.0;
    if (const auto* whole = std::get_if<std::int64_t>(&_value)) return static_cast<double>(*whole);
    if (const auto* real = std::get_if<double>(&_value)) return *real;
    if (const auto* text = std::get_if<std::string>(&_value)) return eng::parseDouble(eng::trim(*text));
    return std::nullopt;
}

std::optional<std::int64_t> JsonValue::Integer64() const {
    if (const auto* whole = std::get_if<std::int64_t>(&_value)) return *whole;
    if (const auto* text = std::get_if<std::string>(&_value)) {
        if (const auto whole = eng::parseInt64(eng::trim(*text))) return whole;
    }
    const auto number = Number();
    return number ? Rounded(*number) : std::nullopt;
}

std::optional<int> JsonValue::Integer() const {
    const auto wide = Integer64();
    if (!wide || !std::in_range<int>(*wide)) return std::nullopt;
    return static_cast<int>(*wide);
}

std::optional<bool> JsonValue::Flag() const {
    const auto* flag = std::get_if<bool>(&_value);
    return flag ? std::optional<bool>(*flag) : std::nullopt;
}

const std::string& JsonValue::Text() const& {
    const auto* text = std::get_if<std::string>(&_value);
    return text ? *text : kNoText;
}

std::optional<std::string> JsonValue::TextForm() const {
    if (const auto* flag = std::get_if<bool>(&_value)) return *flag ? "True" : "False";
    if (const auto* whole = std::get_if<std::int64_t>(&_value)) return std::to_string(*whole);
    if (const auto* real = std::get_if<double>(&_value)) return eng::shortest(*real);
    if (const auto* text = std::get_if<std::string>(&_value)) return *text;
    return std::nullopt;
}

JsonValue PdeMiniJson::Deserialize(std::string_view json) { return Parser(json).Value(0); }

void ParseSimpleJsonDictionaryText(std::string_view json, eng::OrderedMap<std::string>& target,
                                   bool overwrite) {
    int skipped = 0;
    std::string firstSkipped;
    std::size_t quote = json.find('"');
    while (quote != std::string_view::npos) {
        // A pair may begin at any quote, even the closing quote of a failed match.
        const std::size_t keyEnd = json.find_first_of("\"\\", quote + 1);
        if (keyEnd == std::string_view::npos) break;
        const std::size_t next = json[keyEnd] == '"' ? keyEnd : json.find('"', keyEnd);
        const std::string_view key = json.substr(quote + 1, keyEnd - quote - 1);
        quote = next;
        if (json[keyEnd] != '"' || key.empty()) continue;

        std::size_t at = SkipSpaces(json, keyEnd + 1);
        if (at >= json.size() || json[at] != ':') continue;
        at = SkipSpaces(json, at + 1);
        if (at >= json.size() || json[at] != '"') continue;
        const std::size_t start = ++at;
        while ((at = json.find_first_of("\"\\", at)) != std::string_view::npos && json[at] == '\\') at += 2;
        if (at == std::string_view::npos) continue;

        quote = json.find('"', at + 1);
        if (!overwrite && target.contains(key)) continue;
        if (auto text = Unescaped(json.substr(start, at - start))) {
            target.set(key, std::move(*text));
        } else if (skipped++ == 0) {
            firstSkipped = key;
        }
    }
    if (skipped > 0) {
        eng::logWarning("[Data] Passed over {} texts with an unknown escape, the first is \"{}\"", skipped,
                        firstSkipped);
    }
}

void LoadSimpleJsonDictionary(const std::string& path, eng::OrderedMap<std::string>& target, bool overwrite) {
    if (const auto text = eng::files::readText(path)) ParseSimpleJsonDictionaryText(*text, target, overwrite);
}

int ExtractJsonVersionInt(std::string_view json) {
    constexpr std::string_view key = "\"version\"";
    for (std::size_t at = json.find(key); at != std::string_view::npos; at = json.find(key, at + 1)) {
        std::size_t from = SkipSpaces(json, at + key.size());
        if (from >= json.size() || json[from] != ':') continue;
        from = SkipSpaces(json, from + 1);
        std::size_t to = from;
        while (to < json.size() && json[to] >= '0' && json[to] <= '9') ++to;
        if (to == from) continue;
        return eng::parseInt(json.substr(from, to - from)).value_or(0);
    }
    return 0;
}

} // namespace lumivex
